/*
 * Turns a button into one that declines the duel invitation on display. ApplyContext looks up the
 * relationship and decides whether the button is visible, Press asks for confirmation, and Decline
 * sends the answer to PingPongManager. _relationship also tells Decline whether the player is
 * still on the same invitation once the reply arrives, since OnHide clears it.
 */
namespace Velmora;

/// <summary>Declines an invitation to a duel after the player has confirmed it.</summary>
public sealed class DeclineRelationshipInviteButton : Component, IMinigameContextual
{
    [Inject]
    private readonly SignalBus _signalBus = null!;

    [Inject]
    private readonly DisplayManager _displayManager = null!;

    [Inject]
    private readonly PingPongManager _pingPongManager = null!;

    [Inject]
    private readonly ISoundManager _soundManager = null!;

    private RaisedButton _button = null!;
    private PingPongRelationship? _relationship;

    public static DeclineRelationshipInviteButton On(RaisedButton slab)
    {
        var button = slab.Node.Add<DeclineRelationshipInviteButton>();
        button._button = slab;
        slab.Clicked += button.Press;
        return button;
    }

    /// <summary>Hidden for robots: their invitations cannot be declined.</summary>
    public void ApplyContext(MiniGameContext context, MinigameDetails gameDetails, IPlayer? opponent, PingPongGame? pingPongGame)
    {
        _relationship = _pingPongManager.GetRelationship(pingPongGame?.PingPongRelationshipId);
        Node.On = context == MiniGameContext.AcceptDuel && opponent is { isBot: false };
    }

    /// <summary>
    /// Clearing the relationship makes a pending Decline stop without moving the player to another
    /// screen.
    /// </summary>
    protected override void OnHide()
    {
        _relationship = null;
        _button.Busy = false;
    }

    private void Press()
    {
        // Needs both the relationship and its opponent. The matched duel is kept for the
        // confirmation, so a later ApplyContext does not change which one is declined.
        if (_relationship is not { Opponent: { } opponent } duel)
        {
            _signalBus.Fire(new AlertSignal("Error: Failed to decline Invite\r\nMissing Relationship Info"));
            return;
        }
        _signalBus.Fire(
            new QueryAlertSignal(
                $"Are you sure you don’t want to play with {Label.Literal(opponent.shortenedName)}?",
                "I am sure",
                "",
                answer =>
                {
                    // Answer 0 confirms; any other answer leaves the invitation as it is.
                    if (answer == 0)
                        Decline(duel);
                },
                popup =>
                {
                    popup.SetDismissable();
                    popup.Warn();
                }
            )
        );
    }

    private async void Decline(PingPongRelationship duel)
    {
        _button.Busy = true;
        Error? why = null;
        if (await _pingPongManager.DeclineRelationship(duel.RelationshipId, reason => why = reason))
        {
            // The player has left meanwhile, perhaps to play a round.
            if (_relationship != duel)
                return;
            _soundManager.PlayOneShot("decline");
            _displayManager.SetRootPanelGeneric<AsyncGamesPanel>();
            _displayManager.CurrentPopup?.Close();
            return;
        }
        // Frees the button so the player can try again after a failure.
        _button.Busy = false;
        _signalBus.TellWhyNot(why, "Failed to decline invite. Please try again later.");
    }
}
