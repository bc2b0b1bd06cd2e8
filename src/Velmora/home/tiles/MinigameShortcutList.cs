/*
 * Keeps a strip of five fixed slots filled with the player's recent games and reports a tap by the
 * key of its game. The static On of the list builds the slots once; UpdateUI then only switches
 * them on or off and gives the shown ones their game. It runs when the strip is shown and, until
 * it is hidden, on each profile update of the local player.
 */
namespace Velmora;

/// <summary>Shortcuts to the games that the player played last. Hidden while few games are available.</summary>
public sealed class MinigameShortcutList : Component
{
    /// <summary>
    /// The grid must hold more than EnoughGames, so six games still hide the list and seven show
    /// it.
    /// </summary>
    private const int MaxGames = 5,
        EnoughGames = 6;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    [Inject]
    private readonly MiniGameManager _miniGameManager = null!;

    [Inject]
    private readonly SignalBus _signalBus = null!;

    private readonly MinigameShortcutWidget[] _shortcuts = new MinigameShortcutWidget[MaxGames];

    /// <summary>Whether the list has something to show. Reading it also shows or hides the list.</summary>
    public bool IsVisible =>
        Node.On =
            _miniGameManager.initComplete
            && _localUser.MiniGameShortCuts.Count > 0
            && _miniGameManager.MinigamesForGrid().Length > EnoughGames;

    protected override void OnShow()
    {
        _signalBus
            .Subscribe<PlayerProfileUpdateSignal>(signal =>
            {
                if (signal.player.isLocalPlayer)
                    UpdateUI();
            })
            .In(UntilHidden);
        // Profile updates are missed while the list is hidden, so it catches up here.
        UpdateUI();
    }

    public void UpdateUI()
    {
        var recent = _localUser.MiniGameShortCuts;
        // Slots past the end of the recent games are switched off and keep their old key; games
        // past the fifth are ignored.
        for (var i = 0; i < MaxGames; i++)
        {
            _shortcuts[i].Node.On = i < recent.Count;
            if (i < recent.Count)
                _shortcuts[i].Init(recent[i]);
        }
    }

    /// <param name="selected">Called with the key of the tapped game.</param>
    public static MinigameShortcutList On(Node node, Action<string> selected)
    {
        var strip = node.Add<MinigameShortcutList>();
        var side = node.Box.Size.Y;
        // The slots are squares as high as the node, and the last one ends at its right edge. At
        // 600 by 100 the step is (600 - 100) / 4 = 125, which leaves gaps of 25.
        var step = (node.Box.Size.X - side) / (MaxGames - 1);
        for (var i = 0; i < MaxGames; i++)
            strip._shortcuts[i] = MinigameShortcutWidget.On(node.Put("Shortcut", i * step, 0, side, side), selected);
        return strip;
    }
}

/// <summary>A small tile of a game, with a mark if it is a favourite or locked.</summary>
public sealed class MinigameShortcutWidget : Component
{
    [Inject]
    private readonly MiniGameManager _minigames = null!;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    private DuelGameWidget _miniGameWidget = null!;
    private Node _favoriteIcon = null!,
        _lockedIcon = null!;
    private string _miniGameKey = "";

    /// <summary>
    /// Can be called again for another game. The icons are read only here, so a changed favourite
    /// or lock shows after the next call.
    /// </summary>
    public void Init(string miniGameKey)
    {
        _miniGameKey = miniGameKey;
        _miniGameWidget.Show(miniGameKey);
        _favoriteIcon.On = _localUser.favMinigames().Contains(miniGameKey);
        _lockedIcon.On = _minigames.IsLocked(miniGameKey);
    }

    public static MinigameShortcutWidget On(Node node, Action<string> selected)
    {
        var side = node.Box.Size.X;
        var shortcut = node.Add<MinigameShortcutWidget>();
        shortcut._miniGameWidget = DuelGameWidget.On(node.Put("Game", 0, 0, side, side), null);
        shortcut._favoriteIcon = node.Sprite("icons/star", side * 0.68f, -side * 0.12f, side * 0.42f, side * 0.42f).Node;
        shortcut._lockedIcon = node.Sprite("icons/lock", side * 0.25f, side * 0.25f, side * 0.5f, side * 0.5f).Node;
        // The handler captures the tile and not the key, so a tap reports the game of the latest
        // Init.
        node.Add<ClickReaction>().Clicked += () => selected(shortcut._miniGameKey);
        return shortcut;
    }
}
