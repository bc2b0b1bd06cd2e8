/*
 * Checks that a player, or a crowd of them, cannot fill the server's storage, hold too many
 * connections or slow down other players. Each test gets its own running server with two joined
 * players, and the clock of that server moves only where a test pushes it ahead. Large amounts of
 * data are written straight into the database with SQL, because making them through calls would
 * take long and would run into the very limits under test. The test then makes ordinary calls as a
 * client and reads the outcome from the answers, from messages pushed over the socket, or from row
 * counts.
 */
using System.Diagnostics;
using System.Net;
using System.Net.Sockets;
using System.Net.WebSockets;
using System.Text;
using System.Text.Json.Nodes;
using System.Threading.Channels;
using Microsoft.AspNetCore.Connections;
using Microsoft.AspNetCore.Connections.Features;
using Microsoft.AspNetCore.Http;
using Microsoft.AspNetCore.Http.Features;
using Velmora.Server;

namespace Server.Tests;

/// <summary>The limits of a player: sessions, connections, calls at once, rows in the database.</summary>
public sealed class LimitTests : IAsyncLifetime
{
    /// <summary>
    /// Null only until InitializeAsync has run. The test framework makes a new instance of the
    /// class for each test, so no server or player is shared between tests.
    /// </summary>
    private TestServer _server = null!;
    private Player _player = null!,
        _friend = null!;

    public async ValueTask InitializeAsync()
    {
        _server = await TestServer.Start();
        (_player, _friend) = (await _server.Join("phone"), await _server.Join("tablet"));
    }

    public ValueTask DisposeAsync() => _server.DisposeAsync();

    /// <summary>
    /// Runs a query that must give one integer that is not null. The database returns integers as
    /// long, so text or NULL would fail in the cast and not count as zero.
    /// </summary>
    private long Number(string sql)
    {
        using var database = _server.OpenDatabase();
        return (long)database.Value(sql)!;
    }

    [Fact]
    public async Task The_latest_hundred_sessions_of_a_player_stay_open()
    {
        var open = new List<Player>();
        for (var i = 0; i < 130; i++)
        {
            // The sessions get start times one second apart, so it is clear which hundred are the
            // latest: of the indexes 0 to 129 these are 30 to 129.
            _server.Clock.Ahead += TimeSpan.FromSeconds(1);
            open.Add(await _server.Join("phone"));
            // The next device disconnects each of the first five. After that all sockets of the day stay open.
            await open[^1].OpenSocket();
        }
        using var patience = new CancellationTokenSource(TestServer.Patience);
        // Sockets are closed in the background, a little after the join that pushes a session out.
        // The token ends the wait with an exception, so a socket that is never closed fails the
        // test and does not hang it.
        while (open.Count(player => player.Socket!.IsConnected) > 100)
            await Task.Delay(10, patience.Token);
        Assert.Equal(401, await Player.Failure(() => open[0].Call("SetXPMultiplier")));
        foreach (var player in open[^100..])
        {
            await player.Ask("SetXPMultiplier");
            Assert.True(player.Socket!.IsConnected);
        }
    }

    /// <summary>The row is rewritten with every change of a balance, and read with many others in the search for opponents.</summary>
    [Fact]
    public async Task Long_texts_from_the_client_are_not_stored_in_the_players_row()
    {
        var text = new string('x', 300_000);
        await _player.Call(
            "PostAuthentication",
            new()
            {
                ["segments"] = new JsonObject { ["ClientVersion"] = text, ["platform"] = text },
                ["scriptData"] = new JsonObject { ["afid"] = text },
            }
        );
        // This text is shorter, 20,000 characters, and takes another way in: a request that stores
        // a value under a key of the client's choice.
        await _player.Ask("SetStringDataToMyProfile", new() { ["key"] = "afData", ["value"] = text[..20_000] });
        using var database = _server.OpenDatabase();
        // The column names come from the table itself, so a column added later is measured too.
        // SQLite's concat treats NULL as empty text, so unset columns do not spoil the sum. The
        // lower bound of 200 shows that a real row was measured, and one stored long text would
        // break the upper bound of 800.
        var columns = database.Value("SELECT group_concat(name) FROM pragma_table_info('player')");
        Assert.InRange(Number($"SELECT length(concat({columns})) FROM player WHERE id = '{_player.Id}'"), 200, 800);
    }

    /// <summary>
    /// Gives the player 2000 records, from game0000 with a best of 1 to game1999 with a best of
    /// 2000. The padded numbers make the order of names the same as the order of scores, which lets
    /// a test expect the scores one by one.
    /// </summary>
    private void PlayEverything()
    {
        using var database = _server.OpenDatabase();
        for (var i = 0; i < 2000; i++)
            database.Run($"INSERT INTO player_game (player, game, best) VALUES ('{_player.Id}', 'game{i:0000}', {i + 1})");
    }

    [Fact]
    public async Task A_player_with_2000_records_gets_them_all_and_stays_connected()
    {
        PlayEverything();
        // The records arrive over the socket and not in the answer, so it must be open before the
        // call.
        await _player.OpenSocket();
        await _player.Ask("AccountDetailsRequest");
        for (var i = 0; i < 2000; i++)
            Assert.Equal(i + 1, (int)(await _player.Pushed("PlayerMinigameInfoUpdate"))["data"]!["allTime"]!);
        Assert.True(_player.Socket!.IsConnected);
    }

    /// <summary>All remembered games are read when the player starts the game, while other calls wait.</summary>
    [Fact]
    public async Task At_most_2000_games_are_remembered_for_a_player()
    {
        // Creates the row of an ordinary game in the normal way. Its time of play is set to 0
        // below, which makes it the oldest row of all, yet it must survive with its best of 700.
        await _player.Play("reflex", 700);
        using (var database = _server.OpenDatabase())
        {
            // Adds 1999 levels, so that the player has exactly 2000 games with reflex. Level i was
            // last played at time i, and only levels 1 and 2 are liked. Each level also gets a
            // round count and a score, to show that these go together with it.
            database.Run(
                $"""
                WITH RECURSIVE n (i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 1999)
                INSERT INTO player_game (player, game, best, played, liked) SELECT '{_player.Id}', printf('01d%021x', i), 5, i, i < 3 FROM n;
                INSERT INTO round_count SELECT player, 'all', 'game.' || game, 1 FROM player_game WHERE game GLOB '01d*';
                INSERT INTO score SELECT game || '.week.1', player, 5, 1 FROM player_game WHERE game GLOB '01d*';
                UPDATE player_game SET played = 0 WHERE game = 'reflex';
                """
            );
        }
        // Three new levels bring the total to 2003, so three old ones must go. Levels 1 and 2 are
        // liked and reflex is no level, which leaves 3, 4 and 5.
        for (var i = 0; i < 3; i++)
        {
            var made = await _player.Ask("GameLabRequest", Player.Action("Create", new() { ["templateId"] = "brickbreaker" }));
            await _player.Play((string)made["miniGameList"]![0]!["key"]!, 700);
        }
        // The levels played longest ago are deleted with their scores and counts. Liked ones stay.
        Assert.Equal(2000, Number("SELECT count(*) FROM player_game"));
        // With levels 3 to 5 gone, the oldest level without a like is 6.
        Assert.Equal(6, Number("SELECT min(played) FROM player_game WHERE liked = 0 AND game <> 'reflex'"));
        // Of the 1999 inserted levels 1996 remain, here and in the scores.
        Assert.Equal(1996, Number("SELECT count(*) FROM round_count WHERE subject GLOB 'game.01d*'"));
        Assert.Equal(1996, Number("SELECT count(*) FROM score WHERE board GLOB '01d*'"));
        Assert.Equal(700, Number("SELECT best FROM player_game WHERE game = 'reflex'"));
        // Robots do not join the boards of unpublished levels, which would grow without end.
        Assert.Equal(0, Number("SELECT count(*) FROM score JOIN robot USING (player) JOIN lab_game ON board GLOB key || '*'"));
    }

    /// <summary>The client would freeze while it reads ten profiles with thousands of games each.</summary>
    [Fact]
    public async Task Other_players_see_only_the_100_most_played_games_in_a_profile()
    {
        using (var database = _server.OpenDatabase())
        {
            // Level i was played i times, because the count is copied from the published column.
            // The doubled dollar sign lets the JSON text {} stand as it is, while values go in
            // double braces.
            database.Run(
                $$"""
                WITH RECURSIVE n (i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 300)
                INSERT INTO lab_game (key, creator, template, state, remixable, created, modified, published, record)
                SELECT 'made' || i, '{{_player.Id}}', 'brickbreaker', 'Published', 0, i, i, i, '{}' FROM n;
                INSERT INTO round_count SELECT creator, 'all', 'game.' || key, published FROM lab_game;
                """
            );
        }
        // The owner sees all 300 games, the friend 100. Both must get made300 first, which an
        // order by name would not give, since made99 sorts after it.
        foreach (var (viewer, shown) in new[] { (_player, 300), (_friend, 100) })
        {
            var profiles = await viewer.Ask("PlayerProfiles", new() { ["playerIDs"] = _player.Id });
            var games = profiles["profiles"]![0]!["detailedGameStats"]!["minigames"]!.AsObject();
            Assert.Equal(("made300", shown), (games.First().Key, games.Count));
        }
    }

    /// <summary>A program could play with the robots day and night.</summary>
    [Fact]
    public async Task Hundreds_of_thousands_of_duels_do_not_slow_calls_down()
    {
        const string robot = "b07000000000000000000001";
        var made = await _player.Ask("PingPongRequest", Player.Action("CreateRelationship", new() { ["opponentId"] = robot }));
        var duel = (string)made["relationships"]![0]!["relationshipId"]!;
        using (var database = _server.OpenDatabase())
        {
            // The ids start with "old", so the games played later in the test can be told from
            // these 300,000. Each game also gets a turn of the player.
            database.Run(
                $"""
                WITH RECURSIVE n (i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 300000)
                INSERT INTO duel_game SELECT 'old' || i, '{duel}', 'reflex', 'Stock', NULL, '{robot}', '{robot}', 1, i FROM n;
                INSERT INTO duel_turn SELECT id, '{_player.Id}', 500, 0, 1 FROM duel_game;
                """
            );
        }
        async Task<JsonObject> Duel(string action, JsonObject parameters)
        {
            // Every action on the duel needs its id, so it is added here to the caller's
            // parameters.
            parameters["relationshipId"] = duel;
            return await _player.Ask("PingPongRequest", Player.Action(action, parameters));
        }
        var picked = await Duel("PickGame", new() { ["minigame"] = "reflex" });
        await Duel("SubmitScore", new() { ["pingPongGameId"] = (string)picked["pingPongGames"]![0]!["pingPongGameId"]!, ["score"] = 500 });

        await Quick(5, () => _player.Ask("AccountDetailsRequest"));
        // The robot plays its turn, then picks the next game.
        await Quick(
            2,
            () =>
            {
                // Robots act once time has passed, so each measured call also includes the work
                // that came due in these 20 minutes.
                _server.Clock.Ahead += TimeSpan.FromMinutes(20);
                return _player.Ask("SetXPMultiplier");
            }
        );
        // One game was picked by the player and one by the robot. This proves that the quick calls
        // above really included the robot's work.
        Assert.Equal(2, Number("SELECT count(*) FROM duel_game WHERE id NOT GLOB 'old*'"));
    }

    // Takes the best of several times, because the machine may be busy.
    private static async Task Quick(int times, Func<Task> call)
    {
        var best = TimeSpan.MaxValue;
        for (var i = 0; i < times; i++)
        {
            var started = Stopwatch.StartNew();
            await call();
            best = started.Elapsed < best ? started.Elapsed : best;
        }
        Assert.InRange(best.TotalMilliseconds, 0, 100);
    }

    /// <summary>All players wait during the deletion, so it must be quick.</summary>
    [Fact]
    public async Task A_player_with_thousands_of_rows_is_deleted_in_one_call()
    {
        await _player.Ask("ChatRequest", new() { ["action"] = "List" });
        // A chat between two players is stored once, with the smaller id in the first column, so
        // the test must order the ids in the same way.
        var (one, two) = string.CompareOrdinal(_player.Id, _friend.Id) < 0 ? (_player.Id, _friend.Id) : (_friend.Id, _player.Id);
        using (var database = _server.OpenDatabase())
        {
            // The first statement fills counted_round with the ids 1 to 3000, and most of the
            // others use it as their source of numbers, so it must stay first. The players '~1' to
            // '~3000' are partners for the tables that link two players. In viewed_opponent, block
            // and invitation the deleted player stands in the second column, so the deletion must
            // find rows from that side too.
            database.Run(
                $"""
                WITH RECURSIVE n (i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 3000)
                INSERT INTO counted_round SELECT '{_player.Id}', i, 1 FROM n;
                INSERT INTO chat_message (one, two, at, sender, text) SELECT '{one}', '{two}', id, '{_friend.Id}', '?' FROM counted_round;
                INSERT INTO chat (player, partner, newest, unread) VALUES ('{_player.Id}', '{_friend.Id}', 3000, 3000);
                INSERT INTO score SELECT id, '{_player.Id}', 1, 1 FROM counted_round;
                INSERT INTO comment (game, player, at, message) SELECT 'reflex', '{_player.Id}', 1, '?' FROM counted_round;
                INSERT INTO payment SELECT '{_player.Id}', id FROM counted_round;
                INSERT INTO report (at, reported, explanation) SELECT 1, '{_player.Id}', id FROM counted_round;
                INSERT INTO report (at, player, reported, explanation) SELECT 1, '{_player.Id}', '{_friend.Id}', id FROM counted_round;
                INSERT INTO player (id, pvp_id, created, coins, gems, replay_tokens) SELECT '~' || id, '~' || id, 0, 0, 0, 0 FROM counted_round;
                INSERT INTO viewed_opponent SELECT '~' || id, '{_player.Id}' FROM counted_round;
                INSERT INTO block SELECT '~' || id, '{_player.Id}', 1, 0 FROM counted_round;
                INSERT INTO invitation SELECT '~' || id, '{_player.Id}', 0 FROM counted_round;
                INSERT INTO chat (player, partner, newest) SELECT '{_player.Id}', '~' || id, 1 FROM counted_round;
                """
            );
        }

        await _player.Ask("DeleteAccount");
        // Each entry is placed after FROM, so it may carry a condition. The scores need one
        // because robots have scores that stay.
        string[] tables =
        [
            "counted_round",
            "chat_message",
            "score WHERE player NOT IN (SELECT player FROM robot)",
            "comment",
            "payment",
            "viewed_opponent",
            "block",
            "invitation",
            "chat",
        ];
        foreach (var table in tables)
            Assert.Equal(0, Number($"SELECT count(*) FROM {table}"));
        // The player's reports about others stay.
        Assert.Equal(3000, Number("SELECT count(*) FROM report"));
    }

    [Fact]
    public async Task A_player_can_send_3000_messages_a_day()
    {
        _server.Grow();
        await _friend.Follow(_player);
        for (var i = 0; i < 3100; i++)
        {
            // The clock moves 11 seconds before every 30 messages, which makes 104 steps or about
            // 19 minutes in all. The messages are thus spread out, yet far from filling a day, so
            // the last 100 meet the daily limit.
            if (i % 30 == 0)
                _server.Clock.Ahead += TimeSpan.FromSeconds(11);
            await _player.Call(
                "ChatRequest",
                new()
                {
                    ["action"] = "Send",
                    ["recipientId"] = _friend.Id,
                    ["text"] = "?",
                }
            );
        }
        // The answers in the loop are not checked. This count shows that the last 100 messages
        // were not stored.
        Assert.Equal(3000, Number("SELECT count(*) FROM chat_message"));
        _server.Clock.Ahead += TimeSpan.FromDays(1);
        _player = await _server.Join("phone");
        await _player.Ask(
            "ChatRequest",
            new()
            {
                ["action"] = "Send",
                ["recipientId"] = _friend.Id,
                ["text"] = "?",
            }
        );
    }

    [Fact]
    public async Task Surrendered_duels_count_for_the_limit_of_rounds()
    {
        // The name of the id differs between actions, so it is passed along with its value.
        // Without a game, "minigame" is sent as null.
        static Task<JsonObject> Duel(Player player, string action, string name, string value, string? game = null) =>
            player.Ask("PingPongRequest", Player.Action(action, new() { [name] = value, ["minigame"] = game }));
        var duel = (string)(await Duel(_player, "CreateRelationship", "opponentId", _friend.Id))["relationships"]![0]!["relationshipId"]!;
        await Duel(_friend, "AcceptRelationship", "relationshipId", duel);
        var failure = 0L;
        // The players take turns to pick a game and give it up at once. The loop ends at the first
        // refusal, and the bound of 100 keeps it finite if no refusal comes.
        for (var i = 0; i < 100 && failure == 0; i++)
        {
            var player = i % 2 == 0 ? _player : _friend;
            var picked = await Duel(player, "PickGame", "relationshipId", duel, "reflex");
            var game = (string)picked["relationships"]![0]!["activePingPongGameId"]!;
            failure = await Player.Failure(() => Duel(player, "SurrenderGame", "pingPongGameId", game));
        }
        Assert.Equal(429, failure);
        // The game whose surrender was refused is counted too, since it had already been picked.
        Assert.InRange(Number("SELECT count(*) FROM duel_game"), 10, 30);
    }

    [Fact]
    public async Task Ids_of_rounds_are_remembered_for_90_days()
    {
        for (var day = 0; day < 100; day++)
        {
            _server.Clock.Ahead = TimeSpan.FromDays(day);
            _player = await _server.Join("phone");
            // Each day sends one new id and one used 80 days before: day 85 sends "85" and "5".
            // Until day 80 the second id is "0". No repeated id is older than 80 days, so each
            // must still be known and earn nothing.
            for (var again = 0; again < 2; again++)
                await _player.Ask("SubmitPracticeEntry", Player.Round("reflex", 100 * day, $"{Math.Max(day - again * 80, 0)}"));
            await _player.Call("AccountDetailsRequest");
        }
        // 100 different ids at 10 points each. A repeat that counted would raise the sum.
        Assert.Equal(1000, Number($"SELECT xp FROM player WHERE id = '{_player.Id}'"));
        // On day 99 the ids of days 9 to 99 are left, which are 91.
        Assert.Equal(91, Number("SELECT count(*) FROM counted_round"));
        Assert.Equal(91, Number("SELECT count(*) FROM solo_round"));
        Assert.Equal(3, Number("SELECT count(DISTINCT period) FROM round_count"));
        // 100 days touch at least 15 weeks, so a count of 10 to 12 shows that old weekly scores
        // are deleted. The next check covers the boards of all players, robots included.
        Assert.InRange(Number($"SELECT count(*) FROM score WHERE player = '{_player.Id}' AND board GLOB 'reflex.week.*'"), 10, 12);
        Assert.InRange(Number("SELECT count(DISTINCT board) FROM score WHERE board GLOB 'reflex.week.*'"), 10, 12);
    }

    [Fact]
    public async Task Long_calls_need_a_session_and_cannot_do_slow_work()
    {
        Assert.Equal(413, await Player.Failure(() => _server.Client().AuthenticateDeviceAsync(new string('x', 100_000))));
        // The same length that is rejected without a session passes here, as null means that the
        // call was not refused. The next request has a stricter limit of its own and is refused
        // with a message.
        Assert.Null(await _player.Refused("SetXPMultiplier", new() { ["x"] = new string('x', 100_000) }));
        Assert.Contains("too long", await _player.Refused("ChangeUserDetailsRequest", new() { ["x"] = new string('x', 100_000) }));
    }

    /// <summary>Bytes that the socket buffers while the test reads nothing.</summary>
    private const int LittleRoom = 8192;

    private async Task<ClientWebSocket> OpenNarrowSocket()
    {
        // ClientWebSocket has no setting for the receive buffer of its connection, so the socket
        // is made by hand in the callback. The size is set before connecting because TCP agrees on
        // its window at that moment.
        using var narrow = new HttpMessageInvoker(
            new SocketsHttpHandler
            {
                ConnectCallback = async (context, end) =>
                {
                    var connection = new Socket(SocketType.Stream, ProtocolType.Tcp) { ReceiveBufferSize = LittleRoom };
                    await connection.ConnectAsync(context.DnsEndPoint, end);
                    return new NetworkStream(connection, ownsSocket: true);
                },
            }
        );
        var socket = new ClientWebSocket();
        await socket.ConnectAsync(new($"ws://{_server.Address.Authority}/ws?token={_player.Session.AuthToken}"), narrow, default);
        return socket;
    }

    [Fact]
    public async Task A_socket_that_reads_nothing_is_closed()
    {
        PlayEverything();
        using var socket = await OpenNarrowSocket();
        // These calls go over HTTP, so they work while nobody reads the socket. Each one queues
        // updates for 2000 games, and the server can soon send no more.
        for (var i = 0; i < 10; i++)
            await _player.Ask("AccountDetailsRequest");
        var messages = 0;
        try
        {
            // Reads what had been sent before the end. A message may come in several parts, so
            // only its last part counts. If the server left the socket open and silent, WaitAsync
            // would throw a TimeoutException, which is not caught below and fails the test.
            while (
                (await socket.ReceiveAsync(new byte[LittleRoom], default).WaitAsync(TestServer.Patience))
                    is { MessageType: not WebSocketMessageType.Close } part
            )
            {
                messages += part.EndOfMessage ? 1 : 0;
            }
        }
        catch (WebSocketException)
        {
            // The server closed the socket in the middle of a message.
        }
        // Something must have arrived, but not everything.
        Assert.InRange(messages, 1, 399);
    }

    [Fact]
    public async Task Too_many_calls_of_one_player_do_not_delay_others()
    {
        // ToList starts all 400 calls at once. Without it the query would be lazy and no call
        // would run until WhenAll.
        var flood = Enumerable.Range(0, 400).Select(_ => Player.Failure(() => _player.Call("AccountDetailsRequest"))).ToList();
        for (var i = 0; i < 20; i++)
            Assert.Equal(0, await Player.Failure(() => _friend.Call("SetXPMultiplier")));
        var answers = await Task.WhenAll(flood);
        // The client retries after 429, but drops a score after a refusal.
        Assert.All(answers, failure => Assert.True(failure is 0 or 429));
        Assert.True(answers.Count(failure => failure == 0) >= 100);
        // The limit must not lock the player out: after the flood a single call works again.
        Assert.Equal(0, await Player.Failure(() => _player.Call("AccountDetailsRequest")));
    }

    [Fact]
    public async Task Wrong_passwords_from_one_address_do_not_delay_sign_ins_elsewhere()
    {
        const string Email = "ben@example.com",
            Password = "a long password 7";
        await _friend.Ask("ChangeUserDetailsRequest", new() { ["userName"] = Email, ["newPassword"] = Password });
        var guesser = _server.Client("203.0.113.3");
        // Each guess names another account, so only the shared address connects them.
        var guesses = Enumerable
            .Range(0, 40)
            .Select(i => Player.Failure(() => guesser.AuthenticateEmailAsync($"ann{i}@example.com", "a guess", create: false)))
            .ToList();
        // After the first guess has finished, the others are surely under way, so the sign-in
        // below competes with them.
        await Task.WhenAny(guesses);
        await _server.Client("198.51.100.7").AuthenticateEmailAsync(Email, Password, create: false);
        // The sign-in must finish while at least half of the guesses still wait, which shows that
        // it did not queue behind them.
        Assert.InRange(guesses.Count(guess => guess.IsCompleted), 1, 20);
        // The guesses are slowed down but not turned away: each gets the answer for a wrong
        // password.
        Assert.All(await Task.WhenAll(guesses), failure => Assert.Equal(401, failure));
    }

    [Fact]
    public async Task A_school_of_500_behind_one_address_starts_together()
    {
        // Nothing is asserted here, since a failed call throws and WhenAll passes the exception
        // on. Every pupil has a device of their own, so the 500 are different players, and the
        // details alone make 2500 calls.
        await Task.WhenAll(Enumerable.Range(0, 500).Select(Start));

        async Task Start(int i)
        {
            var pupil = await _server.Join("pc" + i);
            await pupil.OpenSocket();
            await Task.WhenAll(Enumerable.Range(0, 5).Select(_ => pupil.Ask("AccountDetailsRequest")));
            await pupil.Play("reflex", i);
        }
    }
}
