/*
 * Provokes failures in a running server and checks that nothing is lost, counted twice or blocked
 * for good. The nested Trouble service adds calls that tests use to cause faults on demand, while
 * locks and long reads come from a second database connection. Most tests follow one pattern:
 * cause the trouble, see the call fail or wait, end the trouble, and compare a total such as
 * currency5, which grows by 10 with each practice round.
 */
using System.Text.Json.Nodes;
using Velmora.Server;

namespace Server.Tests;

/// <summary>Failures of the server. The client sends its scores again after a failure, but not after a refusal.</summary>
public sealed class TroubleTests
{
    /// <summary>Adds calls that cause trouble: a full disk, an exception in a feature, a slow call.</summary>
    [Service]
    internal sealed class Trouble : ICalls, IPeriodic
    {
        /// <summary>
        /// Counts failed runs as well, so the difference between two readings shows whether a retry
        /// took place.
        /// </summary>
        private int _runs;
        /// <summary>
        /// Set by the call FailOnce and used up by the next run.
        /// </summary>
        private bool _fails;

        public TimeSpan Every => TimeSpan.FromDays(1);

        public void Run(Work work)
        {
            _runs++;
            if (!_fails)
                return;
            // Cleared before the exception, so that the retry succeeds.
            _fails = false;
            throw new InvalidOperationException("A fault");
        }

        public void AddTo(Functions functions)
        {
            functions.Add(
                "FailOnce",
                _ =>
                {
                    _fails = true;
                    // Returns the count from before the run that is going to fail.
                    return Reply.Data(new() { ["runs"] = _runs });
                }
            );
            functions.Add(
                "Room",
                call =>
                {
                    // Without a number the limit becomes the current size, so the database can't
                    // grow, as on a full disk. A larger number lifts it again. SQLite keeps this
                    // limit per connection, so it has to be set from within a call, on the
                    // server's own one.
                    var pages = call.Request.Number("pages") ?? call.Database.Number("PRAGMA page_count");
                    call.Database.Number($"PRAGMA max_page_count = {pages}");
                    return Reply.Done;
                }
            );
            functions.Add(
                "Wait",
                _ =>
                {
                    // Blocks its thread for two seconds, longer than the ping interval of one
                    // second in the test that uses it.
                    Thread.Sleep(2000);
                    return Reply.Done;
                }
            );
            // Fails in the call itself, unlike FailOnce, whose exception comes later in the daily
            // work.
            functions.Add("Fault", JsonObject (Call _) => throw new InvalidOperationException("A fault"));
        }
    }

    [Fact]
    public async Task Daily_work_that_fails_is_retried_after_a_second()
    {
        await using var server = await TestServer.Start();
        var before = (int)(await (await server.Join("phone")).Ask("FailOnce"))["runs"]!;
        // After a day the work runs and fails, and two seconds later it is retried.
        foreach (var later in new[] { TimeSpan.FromDays(1), TimeSpan.FromSeconds(2) })
        {
            server.Clock.Ahead += later;
            await (await server.Join("phone")).Ask("SetXPMultiplier");
        }
        // One failed run and its retry make 2. Without a retry it would be 1, and a retry that
        // kept repeating would exceed 3.
        Assert.InRange((int)(await (await server.Join("phone")).Ask("FailOnce"))["runs"]!, before + 2, before + 3);
    }

    /// <summary>Without an answer the client would take the connection for lost and load everything again.</summary>
    [Fact]
    public async Task A_socket_answers_pings_while_its_calls_wait()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        // Opened directly instead of with OpenSocket, to set a ping interval shorter than the
        // waiting calls.
        var socket = Nakama.Socket.From(player.Client, new Nakama.WebSocketAdapter(keepAliveIntervalSec: 1));
        await socket.ConnectAsync(player.Session);
        // Three calls wait at once on one socket, so several pings fall due before they have
        // ended.
        await Task.WhenAll(Enumerable.Range(0, 3).Select(_ => socket.RpcAsync("Wait", "{}")));
        Assert.True(socket.IsConnected);
        await socket.CloseAsync();
    }

    [Fact]
    public async Task Scores_that_fail_on_a_full_disk_can_be_sent_again()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        await player.OpenSocket();
        server.Clock.Ahead = TimeSpan.FromMinutes(30);
        // Sent without pages, which freezes the database at its present size.
        await player.Ask("Room");

        var waiting = new List<JsonObject>();
        for (var i = 0; i < 200; i++)
        {
            // Long IDs fill the remaining space quickly.
            var round = Player.Round("reflex", i, $"{i}".PadLeft(64, 'r'));
            // Failure gives 0 when the call succeeds. A full disk must appear as 500, which the
            // client retries, and not as a refusal.
            var failure = await Player.Failure(() => player.Ask("SubmitPracticeEntry", round));
            Assert.True(failure is 0 or 500);
            if (failure != 0)
                waiting.Add(round);
        }
        // At least one round must fail and one succeed, or the test would show nothing about the
        // change between them.
        Assert.InRange(waiting.Count, 1, 199);
        await player.Ask("Room", new() { ["pages"] = 1_000_000 });
        // The same objects are sent again, with the same IDs as in the failed calls.
        foreach (var round in waiting)
            await player.Ask("SubmitPracticeEntry", round);

        // 200 rounds at 10 each: none was lost and none counted twice.
        Assert.Equal(2000, (int)(await player.Call("AccountDetailsRequest"))["currency5"]!);
    }

    /// <summary>A backup reads the database for minutes. Until it ends, all changes stay in the log.</summary>
    [Fact]
    public async Task Players_can_play_during_a_backup_and_the_log_is_emptied_after_it()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        var log = new FileInfo(Path.Combine(server.Folder, "data", "game.db-wal"));
        using (var backup = server.OpenDatabase())
        {
            backup.Run("BEGIN");
            // In SQLite a plain BEGIN does not start reading yet. The first SELECT fixes the state
            // that the backup sees and keeps the log from being emptied.
            backup.Value("SELECT count(*) FROM player");
            for (var i = 1; i <= 5; i++)
            {
                await player.Play("reflex", i);
                server.Clock.Ahead += TimeSpan.FromMinutes(1);
            }
            Assert.Equal(50, (int)(await player.Call("AccountDetailsRequest"))["currency5"]!);
            // FileInfo keeps the values it has read, so the length has to be refreshed.
            log.Refresh();
            Assert.True(log.Length > 0);
            // Ends the read. Until then the log can't be emptied, so the wait below has to come
            // after it.
            backup.Run("ROLLBACK");
        }
        await server.HasEmptiedLog();
    }

    [Fact]
    public async Task Calls_fail_while_the_database_is_locked()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        using (var other = server.OpenDatabase())
        {
            // Takes the write lock at once, without changing anything, so the server's own writes
            // can't begin.
            other.Run("BEGIN IMMEDIATE");
            Assert.Equal(500, await Player.Failure(() => player.Play("reflex", 100)));
            Assert.Equal(500, await Player.Failure(() => server.Join("tablet")));
            other.Run("ROLLBACK");
        }
        await player.Play("reflex", 100);
        // 10 stands for the round after the lock was released. The failed one has left nothing
        // behind.
        Assert.Equal(10, (int)(await player.Call("AccountDetailsRequest"))["currency5"]!);
    }

    /// <summary>A machine's clock may be wrong by a year for some hours.</summary>
    [Fact]
    public async Task Players_go_on_after_the_clock_was_a_year_ahead()
    {
        await using var server = await TestServer.Start();
        var (player, friend) = (await server.Join("phone"), await server.Join("tablet"));
        server.Grow(430);
        // Uses the variable player, as do Token and Enter, so the calls go out with the session of
        // the latest Join.
        Task<JsonObject> Duel(string action, JsonObject parameters) => player.Ask("PingPongRequest", Player.Action(action, parameters));
        async Task<string> Begin(string opponent) =>
            (string)(await Duel("CreateRelationship", new() { ["opponentId"] = opponent }))["relationships"]![0]!["relationshipId"]!;
        async Task Token()
        {
            var started = await player.Ask("RewardedVideo", new() { ["action"] = "Start", ["placement"] = "homescreen_dailyToken" });
            // Lets six seconds pass between the start of the video and the report that it was
            // watched.
            server.Clock.Ahead += TimeSpan.FromSeconds(6);
            await player.Ask("RewardedVideo", new() { ["action"] = "Watched", ["ticket"] = (string)started["ticket"]! });
        }
        async Task<string> Enter()
        {
            var cups = await TournamentTests.Offers(player);
            return (await TournamentTests.Room(TournamentTests.Request(player, "Enter", cups["open-air"].Need("id")))).Need("roomId");
        }

        await friend.Follow(player);
        server.Clock.Ahead = TimeSpan.FromDays(400);
        player = await server.Join("phone");
        await Token();
        var room = await Enter();
        // Messages dated 400 days ahead must not use up what the player may send after the clock
        // is right again.
        for (var i = 0; i < 30; i++)
        {
            await player.Ask(
                "ChatRequest",
                new()
                {
                    ["action"] = "Send",
                    ["recipientId"] = friend.Id,
                    ["text"] = "?",
                }
            );
        }
        // Comes last, so that the robot does not answer before the clock is set back.
        var robot = await Begin("b07000000000000000000001");
        var game = (string)
            (await Duel("PickGame", new() { ["relationshipId"] = robot, ["minigame"] = "reflex" }))["pingPongGames"]![0]![
                "pingPongGameId"
            ]!;
        await Duel("SubmitScore", new() { ["pingPongGameId"] = game, ["score"] = 900 });

        // Sets the clock back by over a year. From here on, the steps above are repeated and must
        // not be blocked by records from the future.
        server.Clock.Ahead = TimeSpan.FromMinutes(1);
        player = await server.Join("phone");
        Assert.NotEqual(room, await Enter());
        // The room entered in the future counts as ended, so a new entry goes to another one.
        Assert.Equal(3, (int)(await TournamentTests.Room(TournamentTests.Request(player, "Update", room: room)))["status"]!);
        await player.Ask(
            "ChatRequest",
            new()
            {
                ["action"] = "Send",
                ["recipientId"] = friend.Id,
                ["text"] = "?",
            }
        );
        await player.Ask("SetXPMultiplier");
        var duels = await Duel("ListRelationships", new() { ["entries"] = 10 });
        var played = duels["pingPongGames"]!.AsArray().Single(each => (string)each!["pingPongGameId"]! == game)!;
        // The robot has answered, although the duel was played at a date that now lies ahead.
        Assert.Equal(2, played["scores"]!.AsArray().Count);
        // The duels of this week still bring a weekly reward.
        server.Clock.Ahead = TimeSpan.FromDays(8);
        player = await server.Join("phone");
        // The token was last taken at day 400, and at day 8 it must be available again.
        await Token();
        Assert.NotEmpty((await Duel("ListRelationships", new() { ["entries"] = 10 }))["completedWeeks"]!.AsArray());
    }

    [Fact]
    public async Task A_fault_fails_the_call_and_the_socket_stays_open()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        await player.OpenSocket();

        Assert.Equal(500, await Player.Failure(() => player.Call("Fault")));
        // Over the socket the same fault arrives as an exception on the waiting call.
        await Assert.ThrowsAnyAsync<Exception>(() => player.Socket!.RpcAsync("Fault", "{}"));

        // An answer with an error in its payload is enough to show that the same socket still
        // works.
        Assert.Contains("error", (await player.Socket!.RpcAsync("ReplayMinigames", "{}")).Payload);

        // Repeated faults are not all logged, so that the log cannot fill the disk.
        for (var i = 0; i < 50; i++)
            await Player.Failure(() => player.Call("Fault"));
        // 52 faults were raised: one by the first call, one over the socket and 50 in the loop.
        Assert.InRange(server.Logged("A fault"), 1, 20);
    }
}
