/*
 * Shows one game's weekly board under a large header, with tabs for this week and last week.
 * Setup, OnShow and the tabs all end in Refresh, which passes the game key and the chosen week to
 * the list, and the list does the loading. The key and the active state can arrive in either
 * order, because Refresh does nothing until both are there.
 */
namespace Velmora;

/// <summary>The full leaderboard of a game, for this week or last week.</summary>
[Screen("Minigame")]
public sealed class MinigameLeaderboardPanel : AppPanel
{
    private const float SheetTop = 366;

    private BoardHead _miniGameWidget = null!;
    private MinigameWeeklyLeaderboard _minigameWeeklyLeaderboard = null!;
    private Toggle _lastWeekToggle = null!,
        _thisWeekToggle = null!;
    private string _minigameKey = "";

    public override bool wantsNavBar => false;
    public override bool wantsTopBar => false;

    protected override void OnCreate()
    {
        base.OnCreate();
        foreach (var toggle in new[] { _thisWeekToggle, _lastWeekToggle })
        {
            // A switch of tabs changes two toggles. Reacting only to the one that turns on gives
            // one refresh for each switch.
            toggle.Changed += on =>
            {
                if (on)
                    Refresh();
            };
        }
    }

    protected override void OnShow()
    {
        // The panel opens on this week whatever was chosen before. The toggles are set silently,
        // and the one Refresh below loads the board.
        _lastWeekToggle.SetSilently(false);
        _thisWeekToggle.SetSilently(true);
        Refresh();
    }

    public void Setup(string minigameKey)
    {
        _minigameKey = minigameKey;
        _miniGameWidget.MiniGameKey = minigameKey;
        Refresh();
    }

    private void Refresh()
    {
        if (_minigameKey.Length > 0 && ActiveAndEnabled)
            _minigameWeeklyLeaderboard.KickLeaderboard(_minigameKey, _lastWeekToggle.IsOn);
    }

    /// <summary>The game's picture, large, on the game's colour.</summary>
    private sealed class BoardHead : MiniGameWidget
    {
        private Box _ground = null!;

        protected override void Show(MinigameDetails details)
        {
            base.Show(details);
            // A game without a colour keeps the ground that On gave it. The "is var" part matches
            // any value and only names the converted colour.
            if (details.cellColor is { } color && VelmoraPrefs.hexToColor(color) is var tone)
            {
                _ground.Style = new BoxStyle { Fill = tone, FillTo = Shapes.Dusk(tone, 0.6f) };
                _gameTitle!.Raise(tone);
            }
        }

        public static BoardHead On(Node node)
        {
            var head = node.Add<BoardHead>();
            head._ground = node.AddBox(Styles.Ground(new("#E880FA", "#5B4FD0")));
            node.Fill("Rays").Add<TentRays>();
            head._icon = GamePicture.On(node.Put("Game", 112, 60, 270, 270), "");
            head._gameTitle = node.Text("", TextStyle.Hero.At(96), 416, 90, 310, 210).Shrink(44);
            return head;
        }
    }

    [Template]
    private static Node Build()
    {
        var page = new Node("MinigameLeaderboardPanel");
        page.Ground();
        page.Add<OpacityGroup>();
        var panel = page.Add<MinigameLeaderboardPanel>();
        // The header reaches 60 below the top of the sheet, so the two overlap and leave no gap.
        panel._miniGameWidget = BoardHead.On(page.Put("Head", 0, 0, Look.Width, SheetTop + 60));
        page.AddIconButton(Material.Icons.MaterialIconKind.ChevronLeft, ButtonKind.OnBright, Look.Margin, 24)
            .Leads(InjectedNavigationButton.ActionType.Pop);
        var sheet = page.PutSheet(SheetTop);
        // The order of the tabs matters: the first member becomes this week's toggle and the
        // second last week's.
        var tabs = sheet.AddTabs(Look.SheetMargin, 28, Look.Width - 2 * Look.SheetMargin, ("This week", null), ("Last week", null));
        (panel._thisWeekToggle, panel._lastWeekToggle) = (tabs.Members[0], tabs.Members[1]);
        panel._minigameWeeklyLeaderboard = MinigameWeeklyLeaderboard.On(
            sheet.Put("Board", 0, 104, Look.Width, Look.Height - SheetTop - 104)
        );
        return page;
    }
}
