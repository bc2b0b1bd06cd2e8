/*
 * Checks the StandInServer on its own, so that a failing screen test can be traced to the screen
 * and not to its server. One test changes the configured replies between requests and reads each
 * outcome as a short text. The other pushes a message and follows it through the signal bus and
 * the static listener.
 */
namespace Velmora.Tests;

/// <summary>Tests the stand-in server that all screen tests use.</summary>
public sealed class StandInServerTests : TestApp
{
    private readonly StandInServer _server = new();

    /// <summary>
    /// Turns the outcome into a text after 0.1 seconds. A task that is still open gives "waits",
    /// and a null reply gives "lost".
    /// </summary>
    private string Ask(LogEventRequest_ChatRequest request)
    {
        var reply = _server.Ask(request);
        Host.StepFor(0.1);
        return !reply.IsCompleted
            ? "waits"
            : reply.Result switch
            {
                null => "lost",
                { HasErrors: true } refused => "refused: " + refused.Errors!.GetString("message"),
                { } answered => answered.ScriptData!.GetString("sent")!,
            };
    }

    [Fact]
    public void Each_type_of_request_gets_its_configured_reply()
    {
        LogEventRequest_ChatRequest Chat(string text) => new LogEventRequest_ChatRequest().Set_action("Send").Set_text(text);
        _server.On<LogEventRequest_PokePlayer>(Reply.Refused());
        // Only pokes have a reply so far. A request of a type without one is lost, not refused.
        Assert.Equal("lost", Ask(Chat("a")));
        _server.On<LogEventRequest_ChatRequest>(request => Reply.With(new { sent = request.Text + request.LastTimestamp }));
        Assert.Equal("b7", Ask(Chat("b").Set_lastTimestamp(7)));
        _server.On<LogEventRequest_ChatRequest>(Reply.Refused("muted"));
        Assert.Equal("refused: muted", Ask(Chat("c")));
        _server.On<LogEventRequest_ChatRequest>(Reply.Never);
        Assert.Equal("waits", Ask(Chat("d")));
        // Requests are recorded whatever becomes of them, including the lost and the unanswered
        // one.
        Assert.Equal(["a", "b", "c", "d"], _server.All<LogEventRequest_ChatRequest>().Select(request => request.Text));
        Assert.Empty(_server.All<LogEventRequest_PokePlayer>());
    }

    [Fact]
    public void Pushes_arrive_in_the_next_frame_after_their_profiles()
    {
        var heard = new List<string>();
        _server.Signals = new();
        _server.Signals.Declare<ProfileListSignal>();
        _server.Signals.Subscribe<ProfileListSignal>(signal => heard.Add(signal.profileList.Single().GetString("id")!));
        Action<ScriptMessage_Poke> listener = poke => heard.Add(poke.Data!.GetString("from")!);
        ScriptMessage_Poke.Listener += listener;
        _server.Push<ScriptMessage_Poke>(new { from = "Zola", players = new[] { new { id = "p3" } } });
        // Push only queues the message. Nothing may be heard before the next frame.
        Assert.Empty(heard);
        Host.Step();
        ScriptMessage_Poke.Listener -= listener;
        Assert.Equal(["p3", "Zola"], heard);
    }
}
