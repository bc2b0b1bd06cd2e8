/*
 * Turns a raised button into one that starts a duel or opens the running one. Refresh runs on
 * show, on a new player and on each relationship signal. It sets Free, which also picks the look,
 * and loads the running duel if the player has one. Challenge then acts on that stored state, so a
 * tap does not wait for a request.
 */
namespace Velmora;

/// <summary>
/// Challenges a player to the next game. While a duel with the player is running, the button is less prominent and opens that duel.
/// </summary>
public sealed class ChallengeButton : Component
{
    private const float AlertSeconds = 3;

    [Inject]
    private readonly PingPongManager _pingPongManager = null!;

    [Inject]
    private readonly DisplayManager _displayManager = null!;

    [Inject]
    private readonly SignalBus _signalBus = null!;

    private readonly Latest _latest;
    private RaisedButton _slab = null!;
    private PingPongCreateRelationshipPlacement _placement;
    /// <summary>
    /// The look that the slab had at the start, kept so that Free can restore it after the less
    /// prominent one.
    /// </summary>
    private ButtonKind _kind;
    private PingPongRelationship? _duel;
    private IPlayer? _player;
    private Error? _whyNoDuel;

    public ChallengeButton() => _latest = new(this);

    /// <summary>Source of the game choice for analytics, set by screens where players discover games.</summary>
    public string? GameSource { get; set; }

    public IPlayer? Player
    {
        set
        {
            _player = value;
            Refresh();
        }
    }

    private bool Free
    {
        get;
        set
        {
            field = value;
            _slab.Kind = value ? _kind : ButtonKind.Secondary;
        }
    }

    protected override void OnShow()
    {
        // The duel may change while the button is visible.
        _signalBus.Subscribe<PingPongRelationshipUpdateSignal>(Refresh).In(UntilHidden);
        Refresh();
    }

    private async void Refresh()
    {
        // Makes earlier requests stale. If a row moves from player A to B while A's duel is
        // loading, A's late answer is dropped at the check below and cannot end up on B's button.
        var token = _latest.Begin();
        (_duel, _whyNoDuel) = (null, null);
        // No player counts as free, so the code after the early return can rely on _player being
        // set.
        Free = _player is not { hasPingPongRelationship: true };
        if (Free)
            return;
        Error? why = null;
        var duel = await _pingPongManager.RequestPlayerRelationship(_player!, reason => why = reason);
        if (token.Stale)
            return;
        (_duel, _whyNoDuel) = (duel, why);
        // The flag on the player was only a first guess. With the relationship loaded, the manager
        // has the final say, and the button may become free again.
        Free = _pingPongManager.CanChallenge(_player!);
    }

    private void Challenge()
    {
        if (_player is not { } player)
            return;
        if (player.hasLeft)
        {
            _signalBus.Fire(new AlertSignal("This player has left the fair.").SetTimer(AlertSeconds));
        }
        else if (Free)
        {
            if (GameSource != null)
                _signalBus.Fire(new GameSelectionSourceSignal { PlacementId = GameSource });
            _displayManager.PushGeneric<PvpGameSelectorPanel>().SetOpponent(player, _placement);
        }
        else if (_duel != null)
        {
            _displayManager.OpenPopup<ExistingRelationshipPopup>().Show(_duel);
        }
        else
        {
            // A duel is expected but not at hand. The stored reason is passed on, and the lookup
            // starts again for the next tap.
            _signalBus.TellWhyNot(_whyNoDuel);
            Refresh();
        }
    }

    public static ChallengeButton On(RaisedButton slab, PingPongCreateRelationshipPlacement placement)
    {
        // The fields must be filled before the first Refresh, because setting Free writes to the
        // slab.
        var button = slab.Node.Add<ChallengeButton>();
        (button._slab, button._placement, button._kind) = (slab, placement, slab.Kind);
        slab.Clicked += button.Challenge;
        return button;
    }
}
