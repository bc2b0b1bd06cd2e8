/*
 * Starts the game server on a temporary folder, fills its SQLite database directly and times calls
 * made through the Nakama client. RunRich measures how long one ordinary player waits while rich
 * players call, RunWeek how the server copes with the results of last week, and Run the speed of
 * many calls with 200 and with 100,000 players. In each case the server starts once to create the
 * database, stops while rows are inserted, and starts again on the full file. Numbers tie the
 * parts together: player i has the id i * 7919 in hexadecimal and logs in as bench-device-i.
 */
using System.Diagnostics;
using System.Globalization;
using Microsoft.Data.Sqlite;
using Nakama;
using Velmora.Server;

namespace Velmora.Bench;

/// <summary>
/// Measures calls to the game server over the real client library, with few and with many players, one at a time and from 200 clients at
/// once. A single call should take the same time for any number of players.
/// </summary>
internal static class ServerBench
{
    /// <summary>
    /// Run logs in as players 1 to 200, and these exist only if Fill has created at least as many.
    /// That is why the smaller measurement uses this same number as its player count.
    /// </summary>
    private const int Clients = 200,
        Many = 100_000;
    /// <summary>
    /// Fill writes the scores of this board and Run reads them, so both must use the same key.
    /// </summary>
    private const string XpBoard = "XPBoardGlobalMonthly.month.bench";
    /// <summary>
    /// This is the id of player 1, 7919 as 24 hexadecimal digits: twenty zeros and 1eef. Fill makes
    /// nearly all other players follow this one, which gives the calls about a star their long list
    /// of followers.
    /// </summary>
    private static readonly string Star = $"{7919:x24}";
    private static readonly string[] Games = ["reflex", "reflex2", "counting", "whichsign", "puzzle3x3"];

    /// <summary>
    /// Number of clients with nearly the maximum amount of data. None of their calls may delay other players by more than <see
    /// cref="LongestTurn"/> milliseconds.
    /// </summary>
    private const int Rich = 20,
        LongestTurn = 20;

    /// <summary>
    /// Without arguments all measurements run in turn; with "rich" or "week" only that one does.
    /// Any other argument matches no condition, so nothing is measured.
    /// </summary>
    [Bench("server", "the game server")]
    public static async Task Run(string[] words)
    {
        if (words is [] or ["rich"])
            await RunRich();
        if (words is [] or ["week"])
            await RunWeek(Many);
        if (words is [])
        {
            await Run(Clients);
            await Run(Many);
        }
    }

    /// <summary>Runs alone with the argument "rich".</summary>
    private static async Task RunRich()
    {
        var folder = Directory.CreateTempSubdirectory("velmora-bench-").FullName;
        // Fill inserts into existing tables, so the server has to run once before it. Waiting for
        // Stop keeps the server from using the file while the rows go in.
        await (await GameServer.Start(new() { DataFolder = folder })).Stop();
        // Enrich picks players up to number 221 from those created here, so it must come second,
        // and the count must not fall below that.
        Fill(Path.Combine(folder, "game.db"), 1000);
        Enrich(Path.Combine(folder, "game.db"));
        var server = await GameServer.Start(new() { DataFolder = folder });
        var players = new List<(Client Client, ISession Session)>();
        // Logs in 21 players: the first 20 are those that Enrich gives their data, and the last,
        // at index 20, is the ordinary player whose waiting time is measured. Enrich leaves number
        // 21 out of both of its groups for this reason.
        for (var i = 1; i <= Rich + 1; i++)
        {
            var client = new Client(server.Address, server.ServerKey);
            players.Add((client, await client.AuthenticateDeviceAsync("bench-device-" + i)));
            // An open socket also receives messages, as for a real player.
            await Socket.From(client).ConnectAsync(players[^1].Session);
        }
        var ids = string.Join(',', players.Take(10).Select(player => player.Session.UserId));
        // These are players 22 to 221, the same 200 contacts to whom Enrich gives duels with each
        // rich player. Both ranges depend on Rich and have to change together.
        var partners = string.Join(',', Enumerable.Range(Rich + 2, 200).Select(i => $"\"{i * 7919:x24}\""));
        (string Name, string Call, string Payload)[] calls =
        [
            ("account details", "AccountDetailsRequest", "{}"),
            ("suggested opponents", "RequestPVPMatches", """{"minigameInfo":{"minigame":"reflex"}}"""),
            ("ten profiles", "PlayerProfiles", $$"""{"playerIDs":"{{ids}}"}"""),
            ("duels", "PingPongRequest", """{"action":"ListRelationships","params":{"entries":50}}"""),
            ("duels by player", "PingPongRequest", $$$"""{"action":"ListPlayerRelationships","params":{"players":[{{{partners}}}]}}"""),
            ("chats", "ChatRequest", """{"action":"List"}"""),
            ("tournaments", "TournamentRequest", """{"action":"List"}"""),
            ("all tournaments", "TournamentRequest", """{"action":"Configs"}"""),
            ("own games", "GameLabRequest", """{"action":"List"}"""),
            ("own pictures", "AssetLibraryRequest", """{"action":"List"}"""),
            ("games to discover", "ListMinigameRequest", """{"type":"All"}"""),
            ("goals", "GetDailyAchievements", "{}"),
            ("whom one follows", "GetSocialList", $$"""{"listType":"FOLLOWING","targetId":"{{players[0].Session.UserId}}"}"""),
        ];
        // Warm up the code while the server finishes the last week.
        foreach (var (_, call, payload) in calls)
            await Time(players[0].Client, players[0].Session, call, payload);
        await Task.Delay(TimeSpan.FromSeconds(3));
        var (poor, poorSession) = players[Rich];
        Console.WriteLine($"what others wait for it while {Rich} players take turns:");
        foreach (var (name, call, payload) in calls)
        {
            // Only the background task adds to the waiting times, and only this loop adds to the
            // answer times. The flag is the one value that both touch while running, hence the
            // volatile access.
            var (waited, took, done) = (new List<TimeSpan>(), new List<TimeSpan>(), false);
            var others = Task.Run(async () =>
            {
                while (!Volatile.Read(ref done))
                {
                    // A small call from another player serves as the probe: when the server is
                    // busy with a rich player's request, this call takes longer. It repeats after
                    // a pause of at least a millisecond until the flag is set.
                    waited.Add(await Time(poor, poorSession, "SetXPMultiplier", "{}"));
                    await Task.Delay(1);
                }
            });
            // Sixty calls, one after the other, so each rich player has three turns. At any moment
            // at most one expensive call is under way, so the probe shows the effect of single
            // calls and not of a crowd.
            for (var i = 0; i < 3 * Rich; i++)
                took.Add(await Time(players[i % Rich].Client, players[i % Rich].Session, call, payload));
            Volatile.Write(ref done, true);
            // The list of waiting times may be read only after the task has ended, because it
            // could still be adding its last entry. An exception from a probe call also surfaces
            // here.
            await others;
            // Use the 95th percentile, because the machine itself may cause the longest wait.
            var wait = waited.Order().ElementAt(waited.Count * 95 / 100);
            // Of 200 waits, entry 190 in ascending order is the one compared with the limit of 20
            // ms. The answer time is the middle one of the 60 calls, entry 30.
            Console.WriteLine(
                $"{name, 20}: {wait.TotalMilliseconds.Within(LongestTurn)}; the answer after {took.Order().ElementAt(took.Count / 2).TotalMilliseconds:N1} ms"
            );
        }
        // The server must have stopped before its folder is deleted, since it works on the
        // database in there.
        await server.Stop();
        Directory.Delete(folder, recursive: true);
    }

    /// <summary>
    /// Measures the first ten seconds after the end of a week in which everyone has played, and how long the server would need to
    /// calculate all results without requests. Runs alone with the argument "week".
    /// </summary>
    private static async Task RunWeek(int count)
    {
        var folder = Directory.CreateTempSubdirectory("velmora-bench-").FullName;
        await (await GameServer.Start(new() { DataFolder = folder })).Stop();
        Fill(Path.Combine(folder, "game.db"), count);
        var server = await GameServer.Start(new() { DataFolder = folder });
        var client = new Client(server.Address, server.ServerKey);
        var session = await client.AuthenticateDeviceAsync("bench-device-1");
        var times = new List<TimeSpan>();
        // The pause stands in the loop's last part, so it comes after each call and is not
        // included in its time. With at least 5 ms between calls, ten seconds give no more than
        // about 2,000 samples.
        for (var watch = Stopwatch.StartNew(); watch.Elapsed < TimeSpan.FromSeconds(10); await Task.Delay(5))
            times.Add(await Time(client, session, "SetXPMultiplier", "{}"));
        times.Sort();
        // Sorted times make the last entry the longest wait. It is printed without a limit, while
        // the 99% value has to stay within 20 ms: of 1,500 calls that is entry 1485.
        Console.WriteLine(
            $"a week of {count:N0} players ends: others wait {times[times.Count * 99 / 100].TotalMilliseconds.Within(LongestTurn)}, "
                + $"once {times[^1].TotalMilliseconds:N0} ms"
        );
        // The first count is taken before the stopwatch starts, so the query itself does not
        // lengthen the measured time. From here on this benchmark makes no calls, which leaves the
        // server to its own work.
        var (before, alone) = (Settled(), Stopwatch.StartNew());
        await Task.Delay(TimeSpan.FromSeconds(10));
        // Time per new row of duel_week_reward, scaled to all players below. If 5,000 rows appear
        // in ten seconds, one takes 2 ms and 100,000 players take 200 s, within the limit of 300.
        // The elapsed time is read before the second count runs. With no new rows, Max avoids a
        // division by zero and the result becomes a huge number that exceeds the limit.
        var each = alone.Elapsed.TotalSeconds / Math.Max(1, Settled() - before);
        Console.WriteLine($"when nobody calls, all have their result after {(each * count).Within(300, "s")}");
        await server.Stop();
        Directory.Delete(folder, recursive: true);

        long Settled()
        {
            // Reads the file beside the running server. Without pooling, disposing the connection
            // really closes it; a pooled one would keep the file open and could prevent the folder
            // from being deleted.
            using var database = new SqliteConnection($"Data Source={Path.Combine(folder, "game.db")};Pooling=False");
            database.Open();
            using var command = database.CreateCommand();
            command.CommandText = "SELECT count(*) FROM duel_week_reward";
            return (long)command.ExecuteScalar()!;
        }
    }

    /// <summary>
    /// Measures the whole round trip as a client sees it, including the client library and the
    /// connection. A failed call throws and ends the benchmark, so no failure is counted as a fast
    /// answer.
    /// </summary>
    private static async Task<TimeSpan> Time(Client client, ISession session, string call, string payload)
    {
        var begin = Stopwatch.GetTimestamp();
        await client.RpcAsync(session, call, payload);
        return Stopwatch.GetElapsedTime(begin);
    }

    private static async Task Run(int count)
    {
        (string Name, string Call, Func<string> Payload)[] calls =
        [
            // Each round needs its own id, as in the game.
            ("save a score", "SubmitPracticeEntry", () => $$"""{"minigameKey":"reflex","msTaken":1000,"roundId":"{{Guid.NewGuid()}}"}"""),
            ("top of a board", "MinigameRequest", () => """{"action":"GetLeaderboard","params":{"gameId":"reflex","entries":10}}"""),
            (
                "middle of a board",
                "MinigameRequest",
                () => $$$"""{"action":"GetLeaderboard","params":{"gameId":"reflex","entries":10,"pagingToken":"{{{count / 2}}}"}}"""
            ),
            (
                "middle of XP board",
                "LeaderboardDataRequest",
                () => $$"""{"leaderboardShortCode":"{{XpBoard}}","entryCount":60,"offset":{{count / 2}}}"""
            ),
            ("own place by XP", "GetLeaderboardEntriesRequest", () => $$"""{"leaderboards":["{{XpBoard}}"]}"""),
            ("counters of a game", "MinigameRequest", () => """{"action":"GetDynamicDetails","params":{"gameId":"reflex"}}"""),
            ("account details", "AccountDetailsRequest", () => "{}"),
            ("suggested opponents", "RequestPVPMatches", () => """{"minigameInfo":{"minigame":"reflex"}}"""),
            ("opponents of nowhere", "RequestPVPMatches", () => """{"filters":{"country":"ZZ"}}"""),
            (
                "ten profiles",
                "PlayerProfiles",
                () => $$"""{"playerIDs":"{{string.Join(',', Enumerable.Range(1, 10).Select(i => $"{i * 7919:x24}"))}}"}"""
            ),
            ("duels", "PingPongRequest", () => """{"action":"ListRelationships","params":{"entries":20}}"""),
            ("chats", "ChatRequest", () => """{"action":"List"}"""),
            ("games to discover", "ListMinigameRequest", () => """{"type":"All"}"""),
            ("tournaments", "TournamentRequest", () => """{"action":"List"}"""),
            ("comments", "MinigameRequest", () => """{"action":"GetComments","params":{"gameId":"reflex","entries":20}}"""),
            ("followers of a star", "GetSocialList", () => $$"""{"listType":"FOLLOWERS","targetId":"{{Star}}"}"""),
            ("a star's profile", "PlayerProfiles", () => $$"""{"playerIDs":"{{Star}}"}"""),
            ("games by players", "ListMinigameRequest", () => """{"type":"MadeByPlayers"}"""),
            ("games to remix", "ListMinigameRequest", () => """{"type":"Remix","subtype":"counting"}"""),
            ("own games", "GameLabRequest", () => """{"action":"List"}"""),
            ("own pictures", "AssetLibraryRequest", () => """{"action":"List"}"""),
        ];
        var folder = Directory.CreateTempSubdirectory("velmora-bench-").FullName;
        await (await GameServer.Start(new() { DataFolder = folder })).Stop();
        Fill(Path.Combine(folder, "game.db"), count);
        // Only the second start is timed. The first one worked on an empty folder and would say
        // nothing about the number of players.
        var watch = Stopwatch.StartNew();
        var server = await GameServer.Start(new() { DataFolder = folder });
        Console.WriteLine($"{count:N0} players; server start: {watch.ElapsedMilliseconds} ms");
        // All clients log in at the same time, but WhenAll returns them in the order of their
        // numbers, so index 0 is player 1. Each has its own Client object.
        var players = await Task.WhenAll(
            Enumerable
                .Range(1, Clients)
                .Select(async i =>
                {
                    var client = new Client(server.Address, server.ServerKey);
                    return (Client: client, Session: await client.AuthenticateDeviceAsync("bench-device-" + i));
                })
        );
        foreach (var (name, call, payload) in calls)
        {
            foreach (var atOnce in new[] { 1, Clients })
            {
                // A short run whose times are thrown away, so that the measured second does not
                // include first-time work for this call or this number of clients.
                await Measure(TimeSpan.FromSeconds(0.3));
                var time = TimeSpan.FromSeconds(1);
                // This is processor time of the whole process on all cores, so work of the client
                // library is included. It may exceed the elapsed time: 2 s of work for 4,000 calls
                // are 500 µs each.
                var worked = Environment.CpuUsage.TotalTime;
                var times = await Measure(time);
                worked = Environment.CpuUsage.TotalTime - worked;
                Console.WriteLine(
                    $"{name, 20}, {atOnce, 3} at once: {times.Length / time.TotalSeconds, 7:N0} calls/s, "
                        + $"{worked.TotalMicroseconds / times.Length, 6:N0} µs of the processors each, "
                        + $"half within {times[times.Length / 2].TotalMilliseconds:N2} ms, "
                        + $"99% within {times[times.Length * 99 / 100].TotalMilliseconds:N2} ms"
                );

                // The calls go through all players in turn, because the server limits the number of rounds per player.
                async Task<TimeSpan[]> Measure(TimeSpan time)
                {
                    // The loops share this start, so they all stop at about the same time. The
                    // time is checked only before a call; one that has begun is finished and still
                    // counted, even if it ends a little late.
                    var start = Stopwatch.GetTimestamp();
                    var times = await Task.WhenAll(
                        Enumerable
                            .Range(0, atOnce)
                            .Select(async first =>
                            {
                                var own = new List<TimeSpan>();
                                // Each loop strides by the number of loops, so no two take the
                                // same turn. A single loop visits players 0, 1, 2 and so on; with
                                // 200 loops, number 3 takes turns 3, 203 and 403, which are all
                                // player 3. A client therefore never has two of these calls open
                                // at once.
                                for (var turn = first; Stopwatch.GetElapsedTime(start) < time; turn += atOnce)
                                {
                                    var (client, session) = players[turn % players.Length];
                                    var begin = Stopwatch.GetTimestamp();
                                    // The payload is built anew for each call, because saving a
                                    // score needs a fresh round id. Building it counts as part of
                                    // the measured time.
                                    await client.RpcAsync(session, call, payload());
                                    own.Add(Stopwatch.GetElapsedTime(begin));
                                }
                                return own;
                            })
                    );
                    // Joins the lists of all loops in ascending order. The percentiles above are
                    // read by index and would be wrong without the sorting.
                    return [.. times.SelectMany(t => t).Order()];
                }
            }
        }
        await server.Stop();
        Directory.Delete(folder, recursive: true);
    }

    /// <summary>
    /// Fills the database with players who have scores, comments, followers and games. Most have not logged in for a long time. Last week
    /// they had duels and leagues whose results are not calculated yet.
    /// </summary>
    private static void Fill(string path, int players)
    {
        // The connection is not pooled, so it is closed when this method returns, and the server
        // can then open the file without another user.
        using var database = new SqliteConnection($"Data Source={path};Pooling=False");
        database.Open();
        using var command = database.CreateCommand();
        // The last Sunday in UTC, or today if it is Sunday, because DayOfWeek counts from Sunday
        // as 0. On a Wednesday it goes back three days. The keys of the weekly score boards
        // contain this day.
        var sunday = DateTime.UtcNow.Date.AddDays(-(int)DateTime.UtcNow.DayOfWeek);
        // Duel weeks are stored as the millisecond at which they begin, so this is midnight UTC on
        // the Sunday before.
        var lastWeek = new DateTimeOffset(sunday.AddDays(-7), TimeSpan.Zero).ToUnixTimeMilliseconds();
        // Leagues count their weeks from Monday, unlike duels. Adding 6 modulo 7 turns the weekday
        // into days since Monday: Wednesday gives 2 and Sunday 6. Another seven days lead to the
        // Monday of last week, so a Wednesday goes back nine days.
        var monday = DateTime.UtcNow.Date.AddDays(-(((int)DateTime.UtcNow.DayOfWeek + 6) % 7) - 7);
        // The year comes from the ISO week too, because the last days of December can belong to
        // week 01 of the next year.
        var leagueWeek = $"{ISOWeek.GetYear(monday)}-{ISOWeek.GetWeekOfYear(monday):00}";
        // One transaction covers all rows. The padded ids sort like numbers, so the neighbour
        // table pairs player i with i + 1; the last has no partner and is dropped, which leaves
        // one duel fewer than players. Ids of duels join both players with a dot, the smaller
        // first. Dividing i by 30 puts 30 players into a league cohort, only 29 into the first
        // because i starts at 1. That week and the key of its score board must name the same
        // Monday week. Login days go back up to 499 days.
        command.CommandText =
            $"""
                BEGIN;
                WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < {players})
                INSERT INTO player (id, pvp_id, created, coins, gems, replay_tokens, name, login_day)
                SELECT printf('%024x', i * 7919), 'B' || i, 0, 0, 0, 0, 'Player ' || i, unixepoch() / 86400 - i % 500 FROM n;
                CREATE TEMP TABLE neighbour AS
                    SELECT id AS one, lead(id) OVER (ORDER BY id) AS two, row_number() OVER (ORDER BY id) AS i
                    FROM player WHERE pvp_id LIKE 'B%';
                DELETE FROM neighbour WHERE two IS NULL;
                INSERT INTO duel (id, one, two, selector, updated) SELECT one || '.' || two, one, two, one, i FROM neighbour;
                INSERT INTO duel_member (player, duel, accepted) SELECT one, one || '.' || two, 1 FROM neighbour;
                INSERT INTO duel_member (player, duel, accepted) SELECT two, one || '.' || two, 1 FROM neighbour;
                INSERT INTO duel_week (duel, week, player, wins) SELECT one || '.' || two, {lastWeek}, one, 1 FROM neighbour;
                INSERT INTO duel_week (duel, week, player, wins) SELECT one || '.' || two, {lastWeek}, two, 0 FROM neighbour;
                UPDATE duel_settled SET week = {lastWeek};
                INSERT INTO league_member (week, player, division, cohort) SELECT (unixepoch() / 86400 - 4) / 7 - 1, one, 0, i / 30 FROM neighbour;
                INSERT INTO score SELECT 'LeaguePoints.cohort.' || (i / 30) || '.division.0.week.{leagueWeek}', one, i * 7919 % 2000, 1 FROM neighbour;
                INSERT INTO follow (player, followed, since) SELECT one, '{Star}', i FROM neighbour WHERE one <> '{Star}';
                INSERT INTO comment (game, player, at, message, place) SELECT 'reflex', one, i, 'Nice', one FROM neighbour;
                INSERT INTO lab_game (key, creator, template, state, remixable, created, modified, published, record)
                    SELECT 'made' || i, one, iif(i % 50, 'reflex', 'counting'), 'Published', i % 2 = 0, i, i, i, json_object() FROM neighbour;
                INSERT INTO identity (kind, id, player) SELECT 'device', 'bench-device-' || substr(pvp_id, 2), id FROM player;
                """
            + string.Concat(
                Games.Select(game =>
                    $"""
                        INSERT INTO player_game (player, game, best, liked, played) SELECT id, '{game}', 1, 1, 1 FROM player;
                        INSERT INTO score SELECT '{game}.week.{sunday.Year}_{sunday.Month}_{sunday.Day}', id, abs(random()) % 6000, 1 FROM player;
                        """
                )
            )
            + $"INSERT INTO score SELECT '{XpBoard}', id, abs(random()) % 20000, 1 FROM player; COMMIT;";
        command.ExecuteNonQuery();
    }

    /// <summary>Adds duels, chats, games and statistics for the first players and their contacts.</summary>
    private static void Enrich(string path)
    {
        using var database = new SqliteConnection($"Data Source={path};Pooling=False");
        database.Open();
        using var command = database.CreateCommand();
        // One entry has 13 characters, so the text has 19,500. Each of the 180 games of a rich
        // player carries it, which makes at least 3.5 MB per player that the server may have to
        // read for a list.
        var level = string.Concat(Enumerable.Repeat("{\\\"x\\\":12.5},", 1500));
        // The same Sunday as in Fill. The weekly and monthly counters below use it in their keys.
        var sunday = DateTime.UtcNow.Date.AddDays(-(int)DateTime.UtcNow.DayOfWeek);
        // Twenty rich players and 200 contacts make 4,000 pairs, each with ten finished games and
        // 50 messages, so 200,000 messages in all. Taking min and max of the two ids keeps the
        // smaller one first, as in Fill, so a duel has the same id whichever side is rich, and OR
        // IGNORE can skip one that exists. The counters multiply too: 220 players, 200 games,
        // three periods and three kinds give 396,000 rows. Adding 0 turns the text after the B
        // into a number, so that BETWEEN compares values and not letters.
        command.CommandText = $"""
            BEGIN;
            CREATE TEMP TABLE rich AS SELECT id FROM player WHERE substr(pvp_id, 2) + 0 BETWEEN 1 AND {Rich} AND pvp_id LIKE 'B%';
            CREATE TEMP TABLE known AS SELECT id FROM player WHERE substr(pvp_id, 2) + 0 BETWEEN {Rich + 2} AND {Rich
                + 201} AND pvp_id LIKE 'B%';
            CREATE TEMP TABLE pair AS SELECT r.id AS rich, k.id AS known, min(r.id, k.id) AS one, max(r.id, k.id) AS two FROM rich r, known k;
            CREATE TEMP TABLE n AS WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 500) SELECT i FROM n;

            INSERT OR IGNORE INTO duel (id, one, two, selector, updated) SELECT one || '.' || two, one, two, one, 1 FROM pair;
            INSERT OR IGNORE INTO duel_member (player, duel, accepted) SELECT one, one || '.' || two, 1 FROM pair;
            INSERT OR IGNORE INTO duel_member (player, duel, accepted) SELECT two, one || '.' || two, 1 FROM pair;
            INSERT INTO duel_game (id, duel, game, kind, picker, winner, week, updated)
                SELECT one || two || i, one || '.' || two, 'reflex', 'Stock', one, one, 1, i FROM pair, n WHERE i <= 10;
            INSERT INTO duel_turn SELECT one || two || i, one, 900, 0, 1 FROM pair, n WHERE i <= 10;
            INSERT INTO duel_turn SELECT one || two || i, two, 800, 0, 2 FROM pair, n WHERE i <= 10;
            UPDATE duel SET finished = one || two || 10, updated = abs(random()) % 1000000 WHERE id IN (SELECT one || '.' || two FROM pair);

            INSERT INTO chat (player, partner, newest) SELECT rich, known, 50 FROM pair;
            INSERT INTO chat_message (one, two, at, sender, text) SELECT one, two, i, known, 'Hello there' FROM pair, n WHERE i <= 50;
            INSERT OR IGNORE INTO follow (player, followed, since) SELECT r.id, p.id, 1 FROM rich r, player p WHERE p.id <> r.id;
            INSERT INTO lab_game (key, creator, template, state, remixable, created, modified, published, record)
                SELECT id || 'x' || i, id, 'racing', 'Published', 1, i, i, i, json_object('gameConfigs', json_object('Easy', $level)) FROM rich, n WHERE i <= 180;
            INSERT INTO library_asset (player, id, kind, created) SELECT id, 'p' || i, 'Image', i FROM rich, n;
            INSERT OR IGNORE INTO player_game (player, game, best, lowest, liked, played)
                SELECT id, 'made' || i, 900, 100, 1, 1 FROM (SELECT * FROM rich UNION ALL SELECT * FROM known), n WHERE i <= 200;
            INSERT INTO round_count SELECT id, period, kind || 'game.made' || i, i
                FROM (SELECT * FROM rich UNION ALL SELECT * FROM known), n,
                    (SELECT 'all' AS period UNION ALL SELECT 'week.{sunday.Year}_{sunday.Month}_{sunday.Day}' UNION ALL SELECT 'month.{sunday.Month}_{sunday.Year}'),
                    (SELECT '' AS kind UNION ALL SELECT 'won.' UNION ALL SELECT 'lost.')
                WHERE i <= 200;
            COMMIT;
            """;
        // The name $level stays in the text, since only braces are filled in there, and becomes a
        // parameter of the command. Bound this way, the long text needs no quoting in SQL, and its
        // backslashes and quotes arrive unchanged.
        command.Parameters.AddWithValue("$level", level);
        command.ExecuteNonQuery();
    }
}
