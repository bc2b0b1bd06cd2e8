/*
 * Builds the slide-in menu of the editor and decides which of its rows apply to the current game.
 * On creates the rows through Row, which also collects their buttons, and OnStart then makes each
 * of them close the menu. UpdateConditionalButtons has to run again after currentMinigame changes,
 * because setting the property refreshes nothing.
 */
using Material.Icons;

namespace Velmora;

/// <summary>The side menu of an editor, with help and themes.</summary>
public sealed class GameLabSideMenu : SideMenuPopup
{
    private const float Width = 470,
        Time = 0.25f;

    [Inject]
    private readonly GameLabManager _gameLabManager = null!;

    private readonly List<ClickReaction> _buttonList = [];
    /// <summary>
    /// The node of the tutorial row itself, so turning it off hides the whole row.
    /// </summary>
    private Node _tutorialVideoButtonGroup = null!;

    public MinigameDetails? currentMinigame { get; set; }
    public ClickReaction TutorialButton { get; private set; } = null!;
    public ClickReaction? ThemesButton { get; private set; }

    protected override void OnStart()
    {
        base.OnStart();
        // Reads the list once, so a row added after this point would not close the menu.
        foreach (var button in _buttonList)
            button.Clicked += () => Close();
    }

    public override void UpdateConditionalButtons()
    {
        // Without a game the template is null, both patterns below fail and both rows are hidden.
        // An empty list of pages or themes hides its row too.
        var template = currentMinigame == null ? null : _gameLabManager.GetTemplate(currentMinigame.assetId);
        _tutorialVideoButtonGroup.On = template is { tutorialPages.Count: > 0 };
        ThemesButton!.Node.On = template is { themes.Count: > 0 };
    }

    /// <summary>
    /// Join runs the slide together with the fade, so opening takes 0.25 seconds in total.
    /// </summary>
    public override Tween OpenAnimation() => new Sequence(Node).Append(_chrome.FadeTo(1, Time)).Join(_slideTarget.PlaceTo(default, Time));

    internal static GameLabSideMenu On(Node node)
    {
        var popup = On<GameLabSideMenu>(node, Width, out var menu);
        menu.Text("Game Lab", TextStyle.Title.At(46), 32, 40, Width - 64, 60);
        var rows = menu.Put("Rows", 24, 130, Width - 48, 600);
        rows.Add<Column>().Spacing = 12;
        popup.TutorialButton = popup.Row(rows, "How it works", MaterialIconKind.HelpCircle);
        popup._tutorialVideoButtonGroup = popup.TutorialButton.Node;
        popup.ThemesButton = popup.Row(rows, "Themes", MaterialIconKind.Palette);
        menu.Put("Light", -45, 640, 560, 560).Add<Lamp>().Tone = "#FFB36B";
        menu.Sprite("icons/nav-game-lab", 55, 740, 360, 360);
        return popup;
    }

    private ClickReaction Row(Node rows, string text, MaterialIconKind sign)
    {
        var row = new Node(text, rows);
        row.Box.Size = new(Width - 48, 80);
        row.AddBox(Styles.Row);
        row.Sign(sign, Look.Mist, 20, 20, 40);
        row.Text(text, TextStyle.Name, 84, 0, 280, 80).OneLine();
        var click = row.Add<ClickReaction>();
        _buttonList.Add(click);
        return click;
    }
}
