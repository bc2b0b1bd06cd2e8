/*
 * Shows a scrolling list of questions with their answers. Build reads Entries once, stacks one
 * paragraph per entry in a list node and gives that node to a ScrollView inside a masked window.
 * Entries takes the account answers from OnAnotherDevice and Strangers, which both depend on
 * servesItself, so the choice is fixed when the popup is built.
 */
namespace Velmora;

/// <summary>Frequent questions and their answers.</summary>
[Screen("Popups")]
public sealed class FAQPopup : Popup
{
    /// <summary>
    /// Shared by the window, the list and the paragraphs, so that they all have the same width and
    /// only the height needs scrolling.
    /// </summary>
    private const float Width = 578;

    // Without a shared server, the account exists only on this device.
    private static string OnAnotherDevice =>
        NakamaSettings.Instance.servesItself
            ? "Yes. Close the game on both, and copy its folder to the same place there:\n" + AppFolders.PathForUser("Velmora")
            : "Yes. Add your e-mail address and a password under Account, and sign in with them there.";

    // Only for accounts on a shared server: a new password signs out all other devices.
    private static (string Question, string Answer)[] Strangers =>
        NakamaSettings.Instance.servesItself
            ? []
            :
            [
                (
                    "Does somebody else play as me?",
                    "Log out, ask for a new password by e-mail and sign in with that one. Then nobody else is in."
                ),
                (
                    "Somebody is rude. What can I do?",
                    "Tap the three dots on their page or in the chat, and block them: then they can't write to you or invite you. "
                        + "If they come back under another name, report them."
                ),
            ];

    /// <summary>
    /// The order here is the order on the screen. The spread adds two entries on a shared server
    /// and none otherwise, so there are nine or seven.
    /// </summary>
    private static (string Question, string Answer)[] Entries =>
        [
            ("How do I get coins?", "Win duels, reach your daily goals and come back every day. Every new level brings some too."),
            ("What are gems for?", "For replay tokens, gifts and decorations around your picture."),
            ("What does a replay token do?", "It gives you a second chance: play the same round again and keep the better score."),
            ("How do I reach the next level?", "Every round you play brings XP. When the bar at the top is full, you are one level up."),
            ("Can I play on another device?", OnAnotherDevice),
            .. Strangers,
            ("Who are the robots?", "They play when nobody else has time. They never chat, and they lose with dignity."),
            ("Does a duel wait for me?", "It does. Play your round whenever you like; the other player gets the same puzzles."),
        ];

    [Template]
    private static Node Build()
    {
        var popup = PopupFrame.Build<FAQPopup>(1100, out var card);
        popup.AddClose(beside: true);
        card.Text("Questions and answers", TextStyle.Title.At(48), 40, 36, 530, 64).Shrink(34);
        var window = card.Put("Window", 36, 120, Width, 944);
        window.Add<TapArea>();
        window.Add<Mask>().Corner = 24;
        var list = new Node("List", window);
        // Top of the next paragraph: each result of AddParagraph is added to it, plus a gap of 12.
        // The last gap is taken off again for the list. Results of 100 and 80 give 112, then 204,
        // and a list height of 192 plus Kit.ListEnd.
        float y = 0;
        foreach (var (question, answer) in Entries)
            y += list.AddParagraph(question, answer, y, Width) + 12;
        list.At(0, 0, Width, y - 12 + Kit.ListEnd);
        var scroll = window.Add<ScrollView>();
        scroll.Content = list;
        window.AddListEnd();
        return popup.Node;
    }
}
