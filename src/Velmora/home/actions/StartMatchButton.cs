using State = Velmora.PingPongRelationship.State;

namespace Velmora;

/// <summary>
/// Plays the shown game against the given opponent. It accepts an invitation, takes the player's turn, or picks the game for the next
/// one. Without a duel it creates one.
/// </summary>
public sealed class StartMatchButton : Component, IMinigameContextual
{
    [Inject]
    private readonly SignalBus _signalBus = null!;

    [Inject]
    private readonly DisplayManager _displayManager = null!;

    [Inject]
    private readonly PingPongManager _pingPongManager = null!;

    [Inject]
    private readonly MiniGameManager _miniGameManager = null!;

    private RaisedButton _button = null!;
    private string? _gameKey;
    private MinigameDetails? _gameDetails;
    private IPlayer? _opponent;
    private PingPongRelationship? _relationship;
    private MiniGameContext _context;

    public static StartMatchButton On(RaisedButton slab)
    {
        var button = slab.Node.Add<StartMatchButton>();
        button._button = slab;
        slab.Clicked += button.Press;
        return button;
    }

    public void ApplyContext(MiniGameContext context, MinigameDetails gameDetails, IPlayer? opponent, PingPongGame? pingPongGame)
    {
        (_gameKey, _gameDetails, _opponent, _context) = (gameDetails.key, gameDetails, opponent, context);
        _relationship =
            pingPongGame != null
                ? _pingPongManager.GetRelationship(pingPongGame.PingPongRelationshipId)
                : _pingPongManager.GetRelationshipByOpponent(opponent);
        // The opponent has invited the player but never played, so start a new duel.
        if (_relationship is { IsWithoutGame: true })
            _relationship = null;
    }

    protected override void OnHide()
    {
        _gameKey = null;
        _button.Busy = false;
    }

    private async void Press()
    {
        if (_gameKey is not { } key || _gameDetails is not { } details || _opponent is not { } opponent)
        {
            _signalBus.Fire(new AlertSignal("Error: Missing Game Info").SetTimer(2));
            return;
        }
        if (!await TutorialGate.Pass(key, details, opponent, _miniGameManager, _displayManager, _signalBus) || !ActiveAndEnabled)
            return;
        var games = _displayManager.CurrentPanel is PvpGameSelectorPanel picker && picker.Opponent == opponent ? picker : null;
        ForgetIfOver();
        // Only the player who picks the game can change its options.
        var picks = _relationship is not { CurrentState: State.PlayerTurn or State.Invited };
        var changes = picks ? await ModStep.ModGame(key, _context, _miniGameManager, _displayManager) : "";
        if (changes == null)
        {
            GoOnPicking(games, opponent);
            return;
        }
        // The panel with the options, if it was opened, now covers the button.
        var (screen, isCovered) = (_displayManager.CurrentPanel, !ActiveAndEnabled);
        if (!isCovered)
            _button.Busy = true;
        else if (screen is ModPanel options)
            options.Busy = true;
        Error? why = null;
        var (duel, placement) = await Prepare(details, opponent, changes, reason => why = reason);
        // The player has left meanwhile. The turn can still be played in the duel.
        if (_displayManager.CurrentPanel != screen || (!isCovered && !ActiveAndEnabled))
            return;
        _button.Busy = false;
        // If the reply to an earlier choice was lost, the server has kept that game. Show it before playing.
        if (duel != null && (!picks || duel.ActivePingPongGame?.Minigame == key))
        {
            PlayTurn(duel, placement);
            return;
        }
        // Close the options, so that the player can retry with the button.
        if (isCovered)
        {
            _displayManager.Pop();
            GoOnPicking(games, opponent);
        }
        // The opponent has started a game meanwhile.
        if (picks && _pingPongManager.GetRelationshipByOpponent(opponent) is { CurrentState: not State.PlayerChoice } running)
        {
            _displayManager.OpenPopup<ExistingRelationshipPopup>().Show(running);
            return;
        }
        // Close a tutorial that opened automatically, because it has no close button.
        Node.FindParent<TutorialSwipePopup>()?.Close();
        _signalBus.TellWhyNot(why);
    }

    /// <summary>Drops the duel if the opponent has declined or left. The player then starts a new one.</summary>
    private void ForgetIfOver()
    {
        if (_relationship is { RelationshipId: "" })
            _relationship = null;
    }

    /// <summary>After going back from the options, the player still picks a game for the same opponent.</summary>
    private void GoOnPicking(PvpGameSelectorPanel? games, IPlayer opponent)
    {
        if (games is { isOpenedFromBack: true } && _displayManager.CurrentPanel == games)
            games.SetOpponent(opponent, _pingPongManager.RelationshipPlacement);
    }

    /// <summary>
    /// Creates, accepts or continues the duel, so that the player can take a turn. Duel is null when the server refuses.
    /// </summary>
    private async Task<(PingPongRelationship? Duel, string? Placement)> Prepare(
        MinigameDetails details,
        IPlayer opponent,
        string changes,
        Action<Error> whyNot
    )
    {
        // The duel may have ended while the player chose the options.
        ForgetIfOver();
        switch (_relationship)
        {
            case { CurrentState: State.PlayerTurn } duel:
                return (duel, "RelationshipOtherPlayerChoice");
            case { CurrentState: State.Invited } duel:
                return (await _pingPongManager.AcceptRelationship(duel.RelationshipId, whyNot) ? duel : null, "RelationshipAcceptedInvite");
            case { CurrentState: State.PlayerChoice } duel:
                return (await PickGame(duel, details, changes, whyNot), null);
            default:
                var (_, created) = await _pingPongManager.CreateRelationship(
                    opponent.velmoraID,
                    _pingPongManager.RelationshipPlacement,
                    whyNot
                );
                _relationship = created ?? _relationship;
                return (created == null ? null : await PickGame(created, details, changes, whyNot), null);
        }
    }

    private async Task<PingPongRelationship?> PickGame(
        PingPongRelationship relationship,
        MinigameDetails gameDetails,
        string changes,
        Action<Error> whyNot
    ) => (await _pingPongManager.PickGame(new(gameDetails, relationship.RelationshipId, changes), whyNot)).success ? relationship : null;

    /// <param name="placement">Where the game was chosen, for analytics; null for the last place where a game was picked.</param>
    private void PlayTurn(PingPongRelationship relationship, string? placement)
    {
        placement ??= _displayManager.LastGameDiscoveryPlacement;
        _displayManager.SetRootPanelGeneric<PvpGameController>(
            animate: false,
            host =>
            {
                host.SetPlacement(placement);
                host.SetRelationshipAndGame(relationship);
            }
        );
    }
}
