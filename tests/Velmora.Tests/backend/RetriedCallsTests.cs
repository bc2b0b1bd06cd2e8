namespace Velmora.Tests;

public class RetriedCallsTests : TestApp
{
    private readonly StandInServer _server = new();

    /// <param name="lost">The replies that get lost.</param>
    /// <param name="other">Somebody else signs in after the first.</param>
    [Theory]
    [InlineData(0, false, 1, true)]
    [InlineData(2, false, 3, true)]
    [InlineData(3, false, 3, false)]
    [InlineData(1, true, 1, false)]
    public void A_lost_reply_is_made_good_for_the_player_who_asked(int lost, bool other, int calls, bool answered)
    {
        _server.On<LogEventRequest_GameLabRequest>(_ =>
        {
            if (other)
                _server.userId = "ann";
            return lost-- > 0 ? Reply.Lost : "{}";
        });
        var reply = _server.AskWithRetry(new LogEventRequest_GameLabRequest().Set_action("Save"));
        Host.StepFor(5);
        Assert.True(reply.IsCompleted);
        Assert.Equal((calls, answered), (_server.Asked.Count, reply.Result != null));
    }

    [Fact]
    public void A_line_that_hangs_is_waited_for_once()
    {
        _server.On<LogEventRequest_GameLabRequest>(Reply.Never);
        var reply = _server.AskWithRetry(new LogEventRequest_GameLabRequest().Set_action("Save"));
        Host.StepFor(NakamaService.LongestCall.TotalSeconds + 1);
        Assert.True(reply.IsCompleted);
        Assert.Single(_server.Asked);
    }
}
