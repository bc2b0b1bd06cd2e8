namespace Velmora;

/// <summary>The whole board of a game, of this week or the last.</summary>
[Screen("Minigame")]
public sealed class MinigameLeaderboardPanel : AppPanel
{
    private const float SheetTop = 366;

    private MiniGameWidget _miniGameWidget = null!;
    private Label _title = null!;
    private Box _head = null!;
    private MinigameWeeklyLeaderboard _minigameWeeklyLeaderboard = null!;
    private Toggle _lastWeekToggle = null!, _thisWeekToggle = null!;
    private MinigameDetails? _game;

    public override bool wantsNavBar => false;
    public override bool wantsTopBar => false;

    protected override void OnCreate()
    {
        base.OnCreate();
        foreach (var toggle in new[] { _thisWeekToggle, _lastWeekToggle })
        {
            toggle.Changed += on =>
            {
                if (on) Refresh();
            };
        }
    }

    protected override void OnShow()
    {
        _lastWeekToggle.SetSilently(false);
        _thisWeekToggle.SetSilently(true);
        Refresh();
    }

    public void Setup(MinigameDetails game)
    {
        _game = game;
        _miniGameWidget.ShowGame(game);
        _title.Text = game.title ?? "";
        if (game.cellColor is { } color && VelmoraPrefs.hexToColor(color) is var tone)
            _head.Style = new BoxStyle { Fill = tone, FillTo = (tone * 0.6f).WithAlpha(1) };
        Refresh();
    }

    private void Refresh()
    {
        if (_game != null && ActiveAndEnabled) _minigameWeeklyLeaderboard.KickLeaderboard(_game.key, _lastWeekToggle.IsOn);
    }

    [Template("Injected/Panels/Minigame/MinigameLeaderboardPanel")]
    private static Node Build()
    {
        var page = new Node("MinigameLeaderboardPanel");
        page.Ground();
        page.Add<OpacityGroup>();
        var panel = page.Add<MinigameLeaderboardPanel>();
        var head = page.Put("Head", 0, 0, Look.Width, SheetTop + 60);
        panel._head = head.Dress(Styles.Ground(new("#E880FA", "#5B4FD0")));
        head.Fill("Rays").Add<TentRays>();
        panel._miniGameWidget = MiniGameWidget.On<MiniGameWidget>(head.Put("Game", 112, 60, 270, 270), 270, words: false);
        panel._title = head.Text("", TextStyle.Hero.At(96), 416, 90, 310, 210).Shrink(44);
        page.AddIconSlab(Material.Icons.MaterialIconKind.ChevronLeft, SlabKind.Secondary, Look.Margin, 24)
            .Leads(InjectedNavigationButton.ActionType.Pop);
        var sheet = page.Put("Sheet", 0, SheetTop, Look.Width, Look.Height - SheetTop);
        sheet.Dress(Styles.Sheet);
        var tabs = sheet.AddTabs(Look.SheetMargin, 28, Look.Width - 2 * Look.SheetMargin, ("This week", null), ("Last week", null));
        (panel._thisWeekToggle, panel._lastWeekToggle) = (tabs.Members[0], tabs.Members[1]);
        panel._minigameWeeklyLeaderboard = MinigameWeeklyLeaderboard.On(sheet.Put("Board", 0, 104, Look.Width, Look.Height - SheetTop - 104));
        return page;
    }
}
