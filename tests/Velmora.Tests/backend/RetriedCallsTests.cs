/*
 * Checks when AskWithRetry repeats a call: after a lost reply, up to three calls in all, but not
 * once the player has changed or the call has timed out. StandInServer records the calls in Asked,
 * and the time passes in steps of the host.
 */
namespace Velmora.Tests;

public class RetriedCallsTests : TestApp
{
    private readonly StandInServer _server = new();

    /// <param name="lost">Number of lost replies.</param>
    /// <param name="other">Another player signs in after the first call.</param>
    [Theory]
    [InlineData(0, false, 1, true)]
    [InlineData(2, false, 3, true)]
    [InlineData(3, false, 3, false)]
    [InlineData(1, true, 1, false)]
    public void A_lost_reply_is_requested_again_unless_the_player_has_changed(int lost, bool other, int calls, bool answered)
    {
        _server.On<LogEventRequest_GameLabRequest>(_ =>
        {
            // The player changes while the call is under way, so its lost reply must not lead to a
            // repeat under the new player.
            if (other)
                _server.userId = "ann";
            // Counts down with each call. With 2, two replies are lost and the third call gets
            // "{}"; with 3, all three attempts fail and the result is null.
            return lost-- > 0 ? Reply.Lost : "{}";
        });
        var reply = _server.AskWithRetry(new LogEventRequest_GameLabRequest().Set_action("Save"));
        Host.StepFor(5);
        Assert.True(reply.IsCompleted);
        Assert.Equal((calls, answered), (_server.Asked.Count, reply.Result != null));
    }

    [Fact]
    public void A_call_that_has_timed_out_is_not_repeated()
    {
        _server.On<LogEventRequest_GameLabRequest>(Reply.Never);
        var reply = _server.AskWithRetry(new LogEventRequest_GameLabRequest().Set_action("Save"));
        // One second past the limit, so the timeout has taken effect before the checks.
        Host.StepFor(NakamaService.LongestCall.TotalSeconds + 1);
        Assert.True(reply.IsCompleted);
        Assert.Single(_server.Asked);
    }
}
