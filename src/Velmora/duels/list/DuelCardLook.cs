/*
 * Turns a duel's state and unclaimed reward into the text, button and colours that the home cards
 * and the chat banner show, so both word a duel alike.
 */
using State = Velmora.PingPongRelationship.State;

namespace Velmora;

/// <summary>How a duel looks in a list: text, button and colours.</summary>
public sealed record DuelCardLook(string Message, string Button, ButtonKind Kind, Rgba Tone, Rgba TextTone)
{
    public static readonly Rgba Results = "#E37DF5";

    /// <summary>
    /// Base for the duels that wait for the opponent; the arms below copy it and change only the
    /// message.
    /// </summary>
    private static readonly DuelCardLook Theirs = new("Their turn", "View", ButtonKind.Secondary, Look.Violet, Look.VioletText);

    /// <summary>
    /// The order of the arms matters: the player's own moves come before the reward check.
    /// PlayerTurn with a reward still gives "Your turn", while OpponentChoice with one gives "See
    /// who won" instead of "Their choice".
    /// </summary>
    public static DuelCardLook Of(State state, bool hasReward) =>
        state switch
        {
            State.Invited => new("Wants to play you", "Accept", ButtonKind.Positive, Look.Mint, Look.MintText),
            State.PlayerTurn => new("Your turn", "Open", ButtonKind.Primary, Look.Gold, Look.Gold),
            State.PlayerChoice => new("Pick the next game", "Open", ButtonKind.Primary, Look.Gold, Look.Gold),
            // An unclaimed result is more important than whose turn it is.
            _ when hasReward => new("See who won", "View", ButtonKind.Secondary, Results, "#F2B8FB"),
            State.OpponentChoice => Theirs with { Message = "Their choice" },
            State.InvitePending => Theirs with { Message = "Invite sent" },
            _ => Theirs,
        };
}
