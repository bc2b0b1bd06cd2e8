/*
 * Draws the navigation buttons in five equal places and highlights the one for the current area.
 * The first two places hold two buttons each, because Duels and Games change places when the
 * experiment makes games the home screen; Build creates both arrangements and OnStart picks one.
 * DisplayManager calls SetToggleState when it shows a panel that wants the bar, and moves the
 * bar's node in and out.
 */
using Engine;

namespace Velmora;

/// <summary>The bar at the lower edge with the main areas of the app.</summary>
[Screen("Nav")]
public sealed class BottomNavBar : BasePanel
{
    [Inject]
    private readonly ExperimentManager experimentManager = null!;

    private NavToggleButton _homeButton = null!,
        _gamesButton = null!,
        _matchesButton = null!,
        _altHomeButton = null!;
    private NavToggleButton.ToggleState _lastState = NavToggleButton.ToggleState.HOME;

    public NavToggleButton.ToggleState currentState => _lastState;
    public override string AnalyticsName => "BottomNavBar";

    // Unlike panels, the bar starts visible.
    protected override void OnCreate()
    {
        _chrome ??= Node.FindChild<OpacityGroup>()!;
        Node.On = true;
    }

    protected override void OnStart()
    {
        if (experimentManager.gamesAreHome)
        {
            // The start value HOME would highlight the second button here, so it becomes GAMES,
            // which is now the first. Another state set before the start is kept.
            if (_lastState == NavToggleButton.ToggleState.HOME)
                _lastState = NavToggleButton.ToggleState.GAMES;
            _gamesButton.Node.On = _homeButton.Node.On = false;
            _matchesButton.Node.On = _altHomeButton.Node.On = true;
        }
        // Applies the remembered state to the buttons, now that the right pair is visible.
        SetToggleState(_lastState);
    }

    /// <summary>Highlights the button of an area. Nothing changes when the area has no button.</summary>
    public void SetToggleState(NavToggleButton.ToggleState state)
    {
        var buttons = Node.FindChildren<NavToggleButton>();
        if (buttons.Exists(button => button.State == state))
        {
            foreach (var button in buttons)
                button.Active = button.State == state;
        }

        // Remembered even when no button matches. The old button then stays highlighted while
        // currentState already names the new area.
        _lastState = state;
    }

    [Template]
    private static Node Build()
    {
        var node = new Node("BottomNavBar");
        node.Box.AnchorMin = new(0, 0);
        node.Box.AnchorMax = new(1, 0);
        // A little larger than the screen, so that no gap shows at the lower edge.
        node.Box.InsetMin = new(0, -8);
        node.Box.InsetMax = new(0, Look.NavHeight);
        var bar = node.Add<BottomNavBar>();
        node.Add<OpacityGroup>();
        node.AddBox(new BoxStyle { Fill = Look.Night7, Shadow = Styles.CardShadow with { Y = -6 } });
        node.Put("Edge", 0, 0, Look.Width, 3).AddBox(new BoxStyle { Fill = "#343D97" });
        // One fifth of the width for each place: place 3 starts at three fifths.
        const float each = Look.Width / 5;
        NavToggleButton Button(int place, NavToggleButton.ToggleState state, string title, string sprite, Type? target) =>
            NavToggleButton.On(node.Put(title, place * each, 0, each, Look.NavHeight), state, title, "icons/nav-" + sprite, target);
        // The two pairs overlap: places 0 and 1 are Duels and Games here, and Games and Duels in
        // the next two lines. Only one pair may be on at a time.
        bar._homeButton = Button(0, NavToggleButton.ToggleState.HOME, "Duels", "duels", typeof(AsyncGamesPanel));
        bar._gamesButton = Button(1, NavToggleButton.ToggleState.GAMES, "Games", "games", typeof(PvpGameSelectorPanel));
        bar._altHomeButton = Button(0, NavToggleButton.ToggleState.GAMES, "Games", "games", typeof(PvpGameSelectorPanel));
        bar._matchesButton = Button(1, NavToggleButton.ToggleState.HOME, "Duels", "duels", typeof(AsyncGamesPanel));
        // Both Duels buttons get the badge, so it is there in either arrangement.
        foreach (var duels in new[] { bar._homeButton, bar._matchesButton })
            BadgedMatchButton.On(duels.Node, each / 2 + 18, 4);
        // The usual order is the default. OnStart reverses this choice for the experiment.
        bar._altHomeButton.Node.On = bar._matchesButton.Node.On = false;
        var friends = Button(2, NavToggleButton.ToggleState.SOCIAL, "Friends", "friends", typeof(SocialPanel));
        BadgedChatButton.On(friends.Node, each / 2 + 18, 4);
        BadgedStoreButton.On(Button(3, NavToggleButton.ToggleState.STORE, "Store", "store", typeof(StorePanel)).Node);
        // Has no target panel; the GameLabButton component is added to the same node.
        Button(4, NavToggleButton.ToggleState.GAMELAB, "Game Lab", "game-lab", null).Node.Add<GameLabButton>();
        return node;
    }
}
