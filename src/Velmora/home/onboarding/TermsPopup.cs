/*
 * Shows one of two fixed texts in a popup that fits its height to the text. Build lays out all
 * pages once, stacked in the same masked window. Show then switches on the page for the given
 * index, makes it the scroll content and resizes window and frame. AddParagraph measures each text
 * to find the height of its row, which in turn gives the height of the page.
 */
namespace Velmora;

/// <summary>The built-in terms and privacy policy, for a game without an operator.</summary>
[Screen("Popups")]
public sealed class TermsPopup : Popup
{
    private const float Width = 578,
        Side = 36,
        Top = 120,
        MaxHeight = 944;

    private sealed record Page(string Title, params (string Head, string Text)[] Parts);

    /// <summary>
    /// The order is a contract with Terms.Open, which passes the index from its own table: 0 for
    /// the terms, 1 for the privacy policy. Reordering one table alone would open the wrong text.
    /// </summary>
    private static readonly Page[] Pages =
    [
        new(
            "Terms",
            ("Play fair", "Win by playing well. Whoever cheats or spoils the fun of others can lose their place on the boards."),
            (
                "Be kind",
                "Names, pictures, chats and games of your own are seen by others. Post nothing that hurts or belongs to somebody else."
            ),
            ("What you make is yours", "Others may play, like and remix the games that you publish, until you take them down."),
            ("No real money", "Coins, gems and tokens are won by playing. They are worth nothing outside the game."),
            ("As it is", "The game is made with care, but nobody can promise that it always runs or that nothing is ever lost.")
        ),
        new(
            "Privacy policy",
            ("What is stored", "Your name and picture, your scores and duels, your messages, and the e-mail address if you give one."),
            (
                "Where",
                "With the game server: on this device when you play by yourself, else with whoever runs the server that you have joined."
            ),
            (
                "Who sees it",
                "Other players see your name, your picture, your games and your results. Your e-mail address is shown to nobody."
            ),
            ("Your say", "Delete My Account, in the settings under Account, removes all of it for good.")
        ),
    ];

    private readonly List<Node> _pages = [];
    private Label _title = null!;
    private ScrollView _scroll = null!;

    /// <summary>
    /// The index must be 0 or 1, as it is used unchecked for both the texts and the built nodes.
    /// </summary>
    public void Show(int index)
    {
        _title.Text = Pages[index].Title;
        // The pages share one place in the window, so the others have to be off.
        for (var i = 0; i < _pages.Count; i++)
            _pages[i].On = i == index;
        _scroll.Content = _pages[index];
        // Back to the top, or the page would open where the last one was left.
        _scroll.Offset = default;
        // The popup is as high as its text, up to a maximum.
        var height = MathF.Min(MaxHeight, _pages[index].Box.Size.Y);
        // A page 500 high gives a window of 500 and a frame of 120 + 500 + 36 = 656. A page 1500
        // high is held to 944, the frame becomes 1100, and the rest is reached by scrolling.
        _scroll.Node.At(Side, Top, Width, height);
        _chrome.Node.Box.Size = _chrome.Node.Box.Size with { Y = Top + height + Side };
    }

    [Template]
    private static Node Build()
    {
        var popup = PopupFrame.Build<TermsPopup>(Top + MaxHeight + Side, out var card);
        popup.AddClose(beside: true);
        popup._title = card.Text("", TextStyle.Title.At(48), 40, 36, 530, 64);
        var window = card.Put("Window", Side, Top, Width, MaxHeight);
        window.Add<TapArea>();
        window.Add<Mask>().Corner = 24;
        foreach (var page in Pages)
        {
            var list = new Node(page.Title, window);
            float y = 0;
            foreach (var (head, text) in page.Parts)
                y += list.AddParagraph(head, text, y, Width) + 12;
            // Takes off the gap that the loop adds after the last row: rows of 150 and 180 leave y
            // at 354, and the page is 342 high.
            list.At(0, 0, Width, y - 12);
            popup._pages.Add(list);
        }
        popup._scroll = window.Add<ScrollView>();
        popup._scroll.Content = popup._pages[0];
        return popup.Node;
    }
}

internal static class Paragraphs
{
    /// <summary>Adds a heading with a text, in a row that is high enough for both.</summary>
    /// <returns>The height of the row.</returns>
    public static float AddParagraph(this Node list, string head, string text, float y, float width)
    {
        // The height of 100 is provisional; the row gets its real height once the text is
        // measured.
        var row = list.Put(head, 0, y, width, 100);
        row.AddBox(Styles.RowOn(list));
        row.Text(head, TextStyle.Name, 24, 18, width - 48, 34).OneLine();
        var words = row.Text(text, TextStyle.Body, 24, 58, width - 48, 40).FromTop();
        // Measured at the width the text wraps to, and rounded up so that no fraction of the last
        // line is lost.
        var height = MathF.Ceiling(words.Measure(width - 48).Y);
        words.Node.At(24, 58, width - 48, height);
        // The 80 is 58 above the text, where the heading sits, plus 22 below it. A text 61.3 high
        // counts as 62 and gives a row of 142.
        row.At(0, y, width, height + 80);
        return height + 80;
    }
}
