using Nakama;

namespace Velmora.Tests;

/// <summary>Tests the gateway with a server that is unreachable, refuses calls or stops.</summary>
public sealed class ServiceTests : IDisposable
{
    private readonly AppHost _host = new();
    private readonly SignalBus _signals = new();
    private readonly MemorySecrets _secrets = new();
    private readonly StandInServer _server = new();
    private readonly LogLines _log = new();
    /// <summary>
    /// Receives what the service passes to OnServiceAuthenticate: a player id after a sign-in, and
    /// null after a logout. SignIn waits for its first entry.
    /// </summary>
    private readonly List<string?> _signedIn = [];
    private readonly NakamaService _service;

    public ServiceTests()
    {
        _signals.Declare<ProfileListSignal>();
        _signals.Declare<QueryAlertSignal>();
        _signals.Declare<MinigameDetailsUpdate>();
        _service = _server.NewService(_signals, _secrets, _host);
        _service.OnServiceAuthenticate = _signedIn.Add;
    }

    public void Dispose()
    {
        _log.Dispose();
        _service.Dispose();
        // This delegate is static, so listeners left in it would still be called in later tests.
        NakamaService.NakamaAuthenticated = null;
        _host.Dispose();
    }

    /// <summary>
    /// The answers are functions so that the throwing ones fail while the server handles a call,
    /// not while this list is built. An "error" key makes a refusal even if its value is null.
    /// Valid JSON that is no object, such as [1], counts as no reply. Shared records of the wrong
    /// shape, as in the last row, must not keep the reply from its callback.
    /// </summary>
    public static TheoryData<Func<string>, string> Answers =>
        new()
        {
            { () => """{"a":1}""", "reply" },
            { () => """{"error":null}""", "refusal" },
            { () => """{"error":{"DETAILS":"UNRECOGNISED"}}""", "refusal" },
            { () => throw new ApiResponseException(500, "broken", 13), "nothing" },
            { () => throw StandInServer.LostLine, "nothing" },
            { () => throw new TaskCanceledException("timed out"), "nothing" },
            { () => "[1]", "nothing" },
            { () => """{"scriptData":{"players":"none","miniGameList":[7]}}""", "reply" },
        };

    [Theory]
    [MemberData(nameof(Answers))]
    public void Every_request_ends_exactly_once(Func<string> answer, string expected)
    {
        SignIn();
        _server.On<LogEventRequest_PokePlayer>(_ => answer());
        var request = new LogEventRequest_PokePlayer();
        var ends = new List<string>();
        // Two Send calls follow, so a reply or refusal must be reported twice, once by each.
        // Without a usable answer neither calls back, and only the task of Ask ends, with null.
        string[] expectedEnds = expected == "nothing" ? [] : [expected, expected];

        var asked = _service.Ask(request);
        _service.Send(request, reply => ends.Add(reply.HasErrors ? "refusal" : "reply"));
        _service.Send(request, _ => ends.Add("reply"), _ => ends.Add("refusal"));
        // Three requests are started above, so the count of four includes one more that the
        // service sent itself. If no callback is expected, the last condition holds at once, which
        // is why another full request is awaited below.
        Until(() => asked.IsCompleted && _server.Asked.Count == 4 && ends.Count >= expectedEnds.Length);
        // Wait a little longer, so that a second end would be noticed.
        Until(_service.Ask(request));

        Assert.Equal(
            expected,
            asked.Result switch
            {
                null => "nothing",
                { HasErrors: true } => "refusal",
                _ => "reply",
            }
        );
        Assert.Equal(expectedEnds, ends);
        // The same request object was sent four times: three times above and once while waiting.
        // Each sending needs its own id, and the next assertion shows that the id is not left
        // behind in the caller's object.
        Assert.Equal(4, _server.All<LogEventRequest_PokePlayer>().Select(sent => sent.JSONData["requestId"]).Distinct().Count());
        Assert.DoesNotContain("requestId", request.JSONString);
    }

    [Fact]
    public void Shared_records_in_a_reply_are_processed_before_its_callback()
    {
        SignIn();
        var order = new List<string>();
        // Single throws if the signal carries more or fewer than one profile, so this also checks
        // that the record is published without duplicates.
        _signals.Subscribe<ProfileListSignal>(signal => order.Add(signal.profileList.Single().GetString("id")!));
        _server.On<LogEventRequest_PlayerProfiles>("""{"scriptData":{"players":[{"id":"p1"}]}}""");
        _service.Send(new LogEventRequest_PlayerProfiles(), _ => order.Add("callback"));
        Until(() => order.Count == 2);
        Assert.Equal(["p1", "callback"], order);
    }

    [Fact]
    public void Games_in_a_reply_are_already_parsed()
    {
        SignIn();
        RLData? game = null;
        _signals.Subscribe<MinigameDetailsUpdate>(update => game = update.minigameList.Single());
        _server.On<LogEventRequest_MinigameRequest>("""{"scriptData":{"miniGameList":[null,{"key":"made","title":"\u00E9t\u00E9"}]}}""");
        // No callback is given: shared records must be published even if the caller ignores the
        // reply.
        _service.Send(new LogEventRequest_MinigameRequest());
        Until(() => game != null);
        Assert.Equal("\u00E9t\u00E9", Assert.IsType<MinigameRecord>(game).Details!.title);
        Assert.Equal("made", game.GetString("key"));
    }

    [Fact]
    public void Secrets_are_never_logged()
    {
        SignIn();
        // The reply repeats the text of the password as a token, so incoming data has to be masked
        // in the log as well as outgoing data.
        _server.On<LogEventRequest_SocialConnect>("""{"token":"hush-hush"}""").On<ChangeUserDetailsRequest>("{}");
        AuthenticationResponse? signedIn = null,
            linked = null;
        _service.AuthWithEmail("a@b.c", "hush-hush", reply => signedIn = reply, null);
        Until(() => signedIn is not null);
        // The quote inside this password tests two things. It must be escaped in the request, and
        // masking must not stop at it, because the second "hush" would then appear in the log.
        _service.LinkWithEmail("a@b.c", "hush-\"hush", reply => linked = reply, null);
        Until(() => linked is not null);
        Until(_service.Ask(new ChangeUserDetailsRequest().SetNewPassword("hush-hush")));
        Until(_service.Logout());

        Assert.Contains(_server.All<LogEventRequest_SocialConnect>(), sent => sent.RequestDetails == "\"[a@b.c, hush-\\\"hush]\"");
        Assert.DoesNotContain(_log.All, line => line.Contains("hush") || line.Contains("secrettokentext"));
        Assert.Null(_secrets.Get("nakama.authToken"));
        // Logout reports null as the last sign-in, so listeners learn that no player is left.
        Assert.Null(_signedIn[^1]);
    }

    /// <summary>
    /// Two failures count as unreachable: a lost line, and a 403 with status code -1 from a proxy.
    /// Neither says anything about the session itself, so its tokens must survive. Compare the 401
    /// with code 16 in the next test, which ends the session.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_stored_session_is_kept_if_the_server_is_unreachable_at_the_start(bool behindProxy)
    {
        Store("old player");
        var available = 0;
        _service.OnServiceAvailable += () => available++;
        _server.SignIn = () => throw (behindProxy ? new ApiResponseException(403, "blocked", -1) : StandInServer.LostLine);
        Until(_service.Connect());
        // The service reports itself available although nobody is authenticated, so that the app
        // can start. sessionAwaitsServer tells this state apart from having no session.
        Assert.Equal((1, false, true), (available, _service.authenticated, _service.sessionAwaitsServer));

        _server.SignIn = () => { };
        _server.PlayerId = "old player";
        Until(_service.Connect());
        Assert.Equal((2, true, false), (available, _service.authenticated, _service.sessionAwaitsServer));
        // The failed first attempt must not have announced a player, so the list holds one entry
        // after two connects.
        Assert.Equal(["old player"], _signedIn);

        // Connecting again while signed in has nothing to do and must not raise OnServiceAvailable
        // a third time.
        Until(_service.Connect());
        Assert.Equal(2, available);
    }

    [Fact]
    public void A_session_that_the_server_refuses_is_deleted()
    {
        Store("old player");
        _server.SignIn = () => throw new ApiResponseException(401, "ended", 16);
        Until(_service.Connect());
        Assert.False(_service.authenticated || _service.sessionAwaitsServer);

        // A player who does not know the new password can still request one. This must not sign in another player.
        _server.SignIn = () => { };
        _server.On<LogEventRequest_ResetPassword>("{}");
        // The request is sent without a session. It must be answered, but authenticated has to
        // stay false afterwards, as the service may not create a device account just to send it.
        var asked = _service.Ask(new LogEventRequest_ResetPassword().Set_accountEmail("a@b.c"));
        Until(() => asked.IsCompleted);
        Assert.Equal((false, false), (asked.Result!.HasErrors, _service.authenticated));
    }

    [Fact]
    public void A_session_without_a_socket_is_set_up_later()
    {
        // The sign-in itself succeeds and its callback runs, but the player is not announced
        // through OnServiceAuthenticate until a socket is open.
        _server.OpenSocket = () => throw StandInServer.LostLine;
        Until(_service.Connect());
        AuthenticationResponse? reply = null;
        _service.AuthWithDevice(r => reply = r);
        Until(() => reply is not null);
        Assert.Empty(_signedIn);

        _server.OpenSocket = () => { };
        // The limits enclose the retry: after 2.4 seconds the failed socket is still the only one,
        // and 0.2 seconds later, at 2.6, the second try must have started.
        _host.StepFor(2.4);
        Assert.Single(_server.Sockets);
        _host.StepFor(0.2);
        Until(() => _signedIn.Count > 0);
        Assert.Equal(["player"], _signedIn);
    }

    [Fact]
    public void A_dropped_socket_reconnects_with_growing_pauses()
    {
        SignIn();
        _server.OpenSocket = () => throw StandInServer.LostLine;
        _server.Sockets[0].Drop();

        // Seconds of pause before each of the ten tries. Each try adds a socket to the list even
        // if it fails, so try 1 raises the count from 1 to 2 and try 10 raises it to 11.
        int[] waits = [0, 10, 10, 30, 30, 30, 60, 60, 60, 60];
        for (var attempt = 1; attempt <= waits.Length; attempt++)
        {
            // The first try starts at once. It may fail, and the next wait may begin, within one frame.
            Until(() => _log.All.Count(line => line.StartsWith("Waiting ")) >= attempt);
            if (waits[attempt - 1] > 0)
            {
                // Stops half a second early to prove that the try does not come too soon. For a
                // pause of 10 seconds, 9.5 pass without a new socket, and the next 0.6 must bring
                // it.
                _host.StepFor(waits[attempt - 1] - 0.5);
                Assert.Equal(attempt, _server.Sockets.Count);
            }
            // Run as few frames as possible, because each one after a failed try counts towards the next pause.
            Assert.True(_host.StepUntil(() => _server.Sockets.Count == attempt + 1, 0.6));
            // Wait until this try has failed, because the next pause cannot begin earlier. The
            // loop depends on the exact wording of these log lines, so changing them in the
            // service breaks this test.
            Until(() => _log.All.Count(line => line == "Socket Restore Success: False") == attempt);
        }
        // Twice the longest pause passes without a twelfth socket, so the tries have really ended.
        _host.StepFor(120);
        Assert.Equal(11, _server.Sockets.Count);

        // After all attempts have failed, only a reply of the server starts new ones.
        _server.OpenSocket = () => { };
        // A lost reply does not show that the server is back, so it must not start new tries. The
        // answered request below must.
        _server.On<LogEventRequest_PokePlayer>(Reply.Lost);
        Until(_service.Ask(new LogEventRequest_PokePlayer()));
        _host.StepFor(1);
        Assert.Equal(11, _server.Sockets.Count);
        _server.On<LogEventRequest_PokePlayer>("{}");
        Until(_service.Ask(new LogEventRequest_PokePlayer()));
        Until(() => _service.socketConnected);
        Assert.Equal(12, _server.Sockets.Count);
    }

    [Fact]
    public void A_dropped_socket_reconnects_at_once_when_the_server_replies()
    {
        SignIn();
        _server.OpenSocket = () => throw StandInServer.LostLine;
        _server.Sockets[0].Drop();
        Until(() => _log.All.Contains("Waiting 10 seconds"));
        _server.OpenSocket = () => { };
        _server.On<LogEventRequest_PokePlayer>("{}");
        Until(_service.Ask(new LogEventRequest_PokePlayer()));
        _host.StepFor(1);
        Until(() => _service.socketConnected);
        // The three sockets are the first one, the try that failed at once, and the one opened by
        // the reply. Waiting out the pause of 10 seconds is not needed.
        Assert.Equal(3, _server.Sockets.Count);
    }

    [Fact]
    public void Socket_calls_of_one_frame_keep_their_order()
    {
        SignIn();
        var calls = Enumerable.Range(0, 1000).Select(i => $"{i}").ToList();
        // All 1000 calls are started before any is awaited and without a frame in between.
        // Comparing the whole list finds lost and repeated calls as well as swapped ones.
        Until(Task.WhenAll(calls.Select(data => _service.SendRTRequest("processEvent", data)).ToList()));
        Assert.Equal(calls, _server.Sockets[0].Calls);
    }

    [Fact]
    public void A_call_without_a_reply_times_out_after_30_seconds()
    {
        SignIn();
        _server.On<LogEventRequest_PokePlayer>(Reply.Never);
        var asked = _service.Ask(new LogEventRequest_PokePlayer());
        // The request must have reached the server first, otherwise the 30 seconds could pass
        // before the call has begun.
        Until(() => _server.All<LogEventRequest_PokePlayer>().Count == 1);
        Assert.False(asked.IsCompleted);
        _host.StepFor(30);
        Until(asked);
        // A timeout looks the same to the caller as a lost line: the task ends with null and does
        // not throw.
        Assert.Null(asked.Result);
    }

    [Fact]
    public void A_clock_that_is_months_ahead_does_not_end_a_new_session()
    {
        // Both the token and its renewal look expired to the local clock, yet the server has just
        // issued them. The service must therefore trust the sign-in, and must still be able to
        // reconnect after a drop.
        _server.TokenEnds = _server.RenewalEnds = 1000;
        SignIn();
        Assert.True(_service.authenticated);
        _server.Sockets[0].Drop();
        Until(() => _server.Sockets.Count == 2 && _service.socketConnected);
    }

    [Fact]
    public void A_player_with_an_expired_token_stays_signed_in()
    {
        // Here only the token has expired and the renewal is still valid, so the service has to
        // refresh the session instead of signing the player out.
        _server.TokenEnds = 1000;
        SignIn();
        Assert.True(_service.authenticated);
        _server.Sockets[0].Drop();
        Until(() => _server.Sockets.Count == 2 && _service.socketConnected);
        Assert.Equal(2, _server.SignIns.Count(call => call == "SessionRefreshAsync"));
    }

    [Fact]
    public void Reconnecting_stops_after_success_and_never_starts_after_a_deliberate_close()
    {
        SignIn();
        var restored = 0;
        _service.OnSocketConnect += () => restored++;
        _server.Sockets[0].Drop();
        Until(() => restored == 1);
        Assert.True(_service.socketConnected);

        // The late close event of the old socket must not affect the new one.
        _server.Sockets[0].Drop();
        _host.Step(3);
        Assert.True(_service.socketConnected);

        Until(_service.Logout());
        // After a deliberate close, 30 seconds would be ample for a reconnect, whose first try
        // normally starts at once. The count must stay at the two sockets opened before.
        _host.StepFor(30);
        Assert.Equal(2, _server.Sockets.Count);
    }

    /// <summary>The session was over, but the app still has its old data.</summary>
    [Fact]
    public void Signing_in_again_counts_as_a_reconnect()
    {
        var restored = 0;
        _service.OnSocketConnect += () => restored++;
        SignIn();
        Assert.Equal(0, restored);
        SignIn();
        // SignIn returns early the second time, because _signedIn already has an entry. The
        // reconnect must be awaited separately.
        Until(() => restored == 1);
    }

    /// <summary>
    /// A reply may contain a new e-mail address and password, which must not reach the next player. After deleting an account
    /// there is no session either, but the reply must still arrive.
    /// </summary>
    [Theory]
    [InlineData("logs out", false)]
    [InlineData("another signs in", false)]
    [InlineData("is signed out by the server", true)]
    public void A_reply_is_dropped_if_the_player_has_changed_meanwhile(string meanwhile, bool hears)
    {
        SignIn();
        using var answers = new ManualResetEventSlim();
        _server.On<ChangeUserDetailsRequest>(_ =>
        {
            // Holds the reply back until the test has changed the player. This blocks the thread
            // that answers, so it must not be the one that steps the frames.
            answers.Wait();
            return "{}";
        });
        var asked = _service.Ask(new ChangeUserDetailsRequest());
        Until(() => _server.All<ChangeUserDetailsRequest>().Count == 1);
        if (meanwhile == "logs out")
        {
            Until(_service.Logout());
        }
        else if (meanwhile == "another signs in")
        {
            _server.PlayerId = "another";
            SignIn();
            // _signedIn was filled by the first player, so SignIn does not wait for the second.
            // The user id shows when the change is complete.
            Until(() => _service.userId == "another");
        }
        else
        {
            // Dropping the socket makes the service renew its session, which the server now
            // refuses. The player is gone, but nobody has taken the place, so the reply may still
            // be delivered.
            _server.SignIn = () => throw new ApiResponseException(401, "ended", 16);
            _server.OpenSocket = () => throw StandInServer.LostLine;
            _server.Sockets[0].Drop();
            Until(() => _service.userId == null);
        }
        answers.Set();
        Until(asked);
        // A dropped reply must not leave the caller waiting: the task ends with null.
        Assert.Equal(hears, asked.Result != null);
    }

    [Fact]
    public void The_socket_stays_closed_when_another_device_uses_the_account()
    {
        SignIn();
        QueryAlertSignal? alert = null;
        _signals.Subscribe<QueryAlertSignal>(signal => alert = signal);
        // This notice has no content, so the service must recognise it by its code or subject. The
        // alert appears in the next frame, not during the call.
        _server.Sockets[0].Notify("", -7, "single_socket");
        Assert.Null(alert);
        _host.Step();
        Assert.StartsWith("Your account has been logged into on another device.", alert!.text);
        _server.Sockets[0].Drop();
        // A dropped socket normally reconnects at once. Here it must not, or two devices would
        // keep closing each other's sockets.
        _host.StepFor(30);
        Assert.Single(_server.Sockets);
    }

    [Fact]
    public void Each_frame_delivers_one_push_after_its_shared_records()
    {
        SignIn();
        var order = new List<string>();
        _signals.Subscribe<ProfileListSignal>(_ => order.Add("players"));
        Action<ScriptMessage_Poke> listener = message => order.Add(message.Data!.GetString("n")!);
        ScriptMessage_Poke.Listener += listener;
        _server.Sockets[0].Notify("""{"@class":".ScriptMessage","extCode":"Poke","data":{"n":"1","players":[]}}""");
        // The class name lacks its leading dot, so this message is rejected, as is the plain text
        // after it. Neither uses up a frame: "2" arrives in the second step, directly after "1".
        _server.Sockets[0].Notify("""{"@class":"ScriptMessage","extCode":"Poke","data":{"n":"dropped"}}""");
        _server.Sockets[0].Notify("no message at all");
        _server.Sockets[0].Notify("""{"@class":".ScriptMessage","extCode":"Poke","data":{"n":"2"}}""");
        Assert.Empty(order);
        _host.Step();
        Assert.Equal(["players", "1"], order);
        _host.Step();
        ScriptMessage_Poke.Listener -= listener;
        Assert.Equal(["players", "1", "2"], order);
    }

    /// <summary>
    /// A minimised window takes no messages, so they would fill the memory. The player's own game records are sent only at the
    /// start and must not be dropped.
    /// </summary>
    [Fact]
    public void Too_many_waiting_pushes_are_dropped_and_the_socket_reconnects()
    {
        SignIn();
        var (restored, heard, records) = (0, 0, 0);
        _service.OnSocketConnect += () => restored++;
        Action<ScriptMessage_Poke> listener = _ => heard++;
        ScriptMessage_Poke.Listener += listener;
        using var hearing = ScriptMessage_PlayerMinigameInfoUpdate.Subscribe(_ => records++);
        for (var i = 0; i < 800; i++)
            _server.Sockets[0].Notify("""{"@class":".ScriptMessage","extCode":"PlayerMinigameInfoUpdate","data":{}}""");
        // All 800 records arrive within one second, because they are not held to one push a frame
        // like the pokes in the test above.
        _host.StepFor(1);
        Assert.Equal(800, records);
        Assert.Single(_server.Sockets);
        _host.SetPaused(true);
        // These 700 pokes are fewer than the 800 records that got through, so the limit depends on
        // the kind of message and not just on the number.
        for (var i = 0; i < 700; i++)
            _server.Sockets[0].Notify("""{"@class":".ScriptMessage","extCode":"Poke","data":{}}""");
        _host.SetPaused(false);
        Until(() => restored == 1);
        // Gives pushes that are still waiting time to arrive, so that the count of heard pokes is
        // final. At most 100 of the 700 may get through.
        _host.StepFor(15);
        ScriptMessage_Poke.Listener -= listener;
        Assert.InRange(heard, 0, 100);
        Assert.Equal(800, records);
        Assert.True(_service.socketConnected);
    }

    [Fact]
    public void An_unknown_push_is_dropped_with_a_warning()
    {
        SignIn();
        // A known kind without a listener is no reason to warn. Only "Pokee" may cause a warning,
        // and it must do so on arrival, since no frame is stepped.
        _server.Sockets[0].Notify("""{"@class":".ScriptMessage","extCode":"Poke","data":{}}""");
        _server.Sockets[0].Notify("""{"@class":".ScriptMessage","extCode":"Pokee","data":{}}""");
        Assert.Contains("Pokee", Assert.Single(_log.Warnings, text => text.Contains("dropped")));
    }

    /// <summary>
    /// Writes the two entries from which Connect restores a session. Call it before Connect.
    /// </summary>
    private void Store(string player)
    {
        _secrets.Set("nakama.authToken", StandInServer.NewSession(player).AuthToken);
        _secrets.Set("nakama.refreshToken", StandInServer.NewSession(player).AuthToken);
    }

    /// <summary>
    /// Signs in with the device and waits for the first entry in _signedIn. Later calls in the same
    /// test do not wait for the new sign-in, so await its effect separately.
    /// </summary>
    private void SignIn()
    {
        Until(_service.Connect());
        _service.AuthWithDevice(null);
        Until(() => _signedIn.Count > 0);
    }

    /// <summary>
    /// A failed or cancelled task also counts as completed here. Read its result to notice a
    /// failure.
    /// </summary>
    private void Until(Task task) => Until(() => task.IsCompleted);

    /// <summary>
    /// Steps frames until the condition holds, and fails the test if it never does.
    /// </summary>
    private void Until(Func<bool> condition) => Assert.True(_host.StepWhileWaiting(condition));
}
