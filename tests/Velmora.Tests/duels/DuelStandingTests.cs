/*
 * Checks how DuelStanding.Of turns stored records into the standing of one player. Each row
 * describes a duel in short strings of player names, and the test builds the relationship, the
 * active game and the finished game from them. It then compares the state and both reward flags in
 * one assertion. The method gets the records as arguments, so no app or server is started.
 */
using State = Velmora.PingPongRelationship.State;

namespace Velmora.Tests;

public sealed class DuelStandingTests
{
    private const string Me = "me",
        Other = "other";

    // accepted | picker of the current game, then players who have played | next to pick | game reward | unseen week
    [Theory]
    [InlineData("other", "other other", Other, "", "", State.Invited)]
    [InlineData("other", null, Other, "", "", State.Invited)]
    [InlineData("me", null, Me, "", "", State.PlayerChoice)]
    [InlineData("me", null, Other, "", "", State.PlayerChoice)]
    [InlineData("me", "me", Me, "", "", State.PlayerTurn)]
    [InlineData("me", "me me", Me, "", "", State.InvitePending)]
    [InlineData("me other", "me", Me, "", "", State.PlayerTurn)]
    [InlineData("me other", "me me", Me, "", "", State.OpponentTurn)]
    [InlineData("me other", "other", Other, "", "", State.OpponentTurn)]
    [InlineData("me other", "other other", Other, "", "", State.PlayerTurn)]
    [InlineData("me other", null, Me, "", "", State.PlayerChoice)]
    [InlineData("me other", null, Other, "", "", State.OpponentChoice)]
    [InlineData("me other", null, Me, "me other", "other", State.PlayerChoice)]
    [InlineData("me other", null, Other, "other", "me", State.OpponentChoice)]
    [InlineData("me other", "other other", Other, "me", "me other", State.PlayerTurn)]
    public void The_state_of_a_duel_follows_from_its_records(
        string accepted,
        string? game,
        string next,
        string reward,
        string week,
        State state
    )
    {
        // Removing empty entries makes "" an empty list instead of a list with one empty name.
        string[] Players(string names) => names.Split(' ', StringSplitOptions.RemoveEmptyEntries);
        var duel = new PingPongRelationshipData
        {
            acceptedPlayerIds = [.. Players(accepted)],
            nextGameSelector = next,
            weeklyTracking = [new() { weekId = "now" }, new() { weekId = "before", rewardAvailable = [.. Players(week)] }],
        };
        var active =
            game == null
                ? null
                : new PingPongGameData
                {
                    playerSelected = Players(game)[0],
                    scores = [.. Players(game).Skip(1).Select(player => new PingPongGameScore { playerId = player })],
                };
        var finished = new PingPongGameData { winner = Me, rewardAvailable = [.. Players(reward)] };

        // The finished game feeds the first flag and the week before the current one feeds the
        // second. The current week has no reward in any row.
        Assert.Equal(new DuelStanding(state, reward.Contains(Me), week.Contains(Me)), DuelStanding.Of(duel, active, finished, Me));
    }
}
