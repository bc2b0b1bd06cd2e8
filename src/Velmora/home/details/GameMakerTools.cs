/*
 * Decides which maker buttons a game page offers, and lines up the visible ones at the right edge.
 * On creates all the buttons switched off. ApplyContext stores the game and wraps its arguments in
 * _arrange, which runs at once and again when the local player gains a level. The button handlers
 * work on the stored game and open popups through the display manager.
 */
using Material.Icons;

namespace Velmora;

/// <summary>Buttons for games made by players: edit or copy the player's own, remix others, and show the origin of a remix.</summary>
public sealed class GameMakerTools : Component, IMinigameContextual
{
    private const float Gap = 10,
        Height = 64;

    [Inject]
    private readonly DisplayManager _displayManager = null!;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    [Inject]
    private readonly Config _config = null!;

    [Inject]
    private readonly SignalBus _signalBus = null!;

    private RaisedButton _remixButton = null!,
        _duplicateButton = null!,
        _editButton = null!,
        _remixHistoryButton = null!;
    private MinigameDetails? _gameDetails;
    /// <summary>
    /// Null until the first ApplyContext, so a level gained before that changes nothing.
    /// </summary>
    private Action? _arrange;

    // Reaching a level on this page may unlock the Game Lab.
    protected override void OnShow() => _signalBus.Subscribe<LocalUserLevelUpSignal>(() => _arrange?.Invoke()).In(UntilHidden);

    public void ApplyContext(MiniGameContext context, MinigameDetails gameDetails, IPlayer? opponent, PingPongGame? pingPongGame)
    {
        _gameDetails = gameDetails;
        _arrange = () => Arrange(context, gameDetails, opponent);
        _arrange();
    }

    private void Arrange(MiniGameContext context, MinigameDetails gameDetails, IPlayer? opponent)
    {
        var shown = context == MiniGameContext.Discover && gameDetails.IsPlayerGame;
        var own = gameDetails.creatorId == _localUser.velmoraID;
        // Remixing, copying and editing need a published game and no opponent. The history button
        // needs only shown, so it can remain when the others are off.
        var open = shown && opponent == null && gameDetails.state == MinigameState.Published;
        // The remix button excludes the player's own games, which get the copy and edit buttons
        // instead, so the two sets never appear together.
        _remixButton.Node.On = open && !own && gameDetails.isRemixable && _localUser.iq >= _config.iqToUnlockGameLab;
        _duplicateButton.Node.On = _editButton.Node.On = open && own;
        _remixHistoryButton.Node.On = shown && gameDetails.remixHistory is { Length: > 0 };
        // Place the visible buttons from right to left.
        var x = Node.Box.Size.X;
        foreach (var slab in new[] { _remixHistoryButton, _duplicateButton, _editButton, _remixButton })
        {
            if (!slab.Node.On)
                continue;
            var width = slab.Node.Box.Size.X;
            slab.Node.At(x - width, 0, width, Height);
            x -= width + Gap;
        }
    }

    /// <summary>
    /// Serves both the remix and the copy button; the popup behind AskToRemix gets the same game
    /// either way.
    /// </summary>
    private void Remix()
    {
        if (_gameDetails != null)
            _displayManager.AskToRemix(_gameDetails);
    }

    private void Edit()
    {
        if (_gameDetails == null)
            return;
        // Read before the new popup opens, so that it means the popup that was there until now. It
        // may be null, and then closing leads nowhere else.
        var open = _displayManager.PopupToComeBack;
        var popup = _displayManager.OpenPopup<UpdatePublishedGamePopup>();
        popup.Setup(_gameDetails);
        popup.NotifyOnClose(() => open?.Open());
    }

    private void ShowHistory()
    {
        if (_gameDetails == null)
            return;
        var open = _displayManager.PopupToComeBack;
        // This popup receives the way back as an argument, where Edit registers it with
        // NotifyOnClose.
        _displayManager.OpenPopup<RemixHistoryToastPopup>().Setup(_gameDetails.key, open);
    }

    /// <param name="node">A node that is 64 high. The buttons are at its right end.</param>
    public static GameMakerTools On(Node node)
    {
        var tools = node.Add<GameMakerTools>();
        tools._remixButton = Add("Remix", MaterialIconKind.ShuffleVariant, 170, tools.Remix);
        tools._editButton = Add("Edit", MaterialIconKind.Pencil, 140, tools.Edit);
        tools._duplicateButton = Add("", MaterialIconKind.ContentCopy, Height, tools.Remix);
        tools._remixHistoryButton = Add("", MaterialIconKind.SourceBranch, Height, tools.ShowHistory);
        return tools;

        RaisedButton Add(string words, MaterialIconKind sign, float width, Action pressed)
        {
            var slab = node.AddButton(words, ButtonKind.Light, 0, 0, width, Height, sign);
            slab.Clicked += pressed;
            // Hidden until the game is known.
            slab.Node.On = false;
            return slab;
        }
    }
}
