using System.Diagnostics;
using Microsoft.Data.Sqlite;
using Nakama;
using Velmora.Server;

namespace Velmora.Bench;

/// <summary>
/// Calls of the game server over the real client library and loopback, among few players and among many, one at a time and from 200
/// clients at once. One at a time a call should take the same however many players there are.
/// </summary>
internal static class ServerBench
{
    private const int Clients = 200;
    private const string XpBoard = "XPBoardGlobalMonthly.month.bench";
    private static readonly string Star = $"{7919:x24}";
    private static readonly string[] Games = ["reflex", "reflex2", "counting", "whichsign", "puzzle3x3"];

    [Bench("server", "the game server")]
    public static async Task Run()
    {
        foreach (var players in new[] { Clients, 100_000 })
            await Run(players);
    }

    private static async Task Run(int count)
    {
        (string Name, string Call, Func<string> Payload)[] calls =
        [
            // As the game does: every round has an id of its own.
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
        var watch = Stopwatch.StartNew();
        var server = await GameServer.Start(new() { DataFolder = folder });
        Console.WriteLine($"{count:N0} players; server start: {watch.ElapsedMilliseconds} ms");
        watch.Restart();
        await new Client(server.Address, server.ServerKey).AuthenticateDeviceAsync("bench-device-1");
        await Task.Delay(1500);
        await new Client(server.Address, server.ServerKey).AuthenticateDeviceAsync("bench-device-1");
        Console.WriteLine($"everybody waited {watch.ElapsedMilliseconds - 1500} ms for the end of last week");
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
                await Measure(TimeSpan.FromSeconds(0.3));
                var time = TimeSpan.FromSeconds(1);
                var worked = Environment.CpuUsage.TotalTime;
                var times = await Measure(time);
                worked = Environment.CpuUsage.TotalTime - worked;
                Console.WriteLine(
                    $"{name, 20}, {atOnce, 3} at once: {times.Length / time.TotalSeconds, 7:N0} calls/s, "
                        + $"{worked.TotalMicroseconds / times.Length, 6:N0} µs of the processors each, "
                        + $"half within {times[times.Length / 2].TotalMilliseconds:N2} ms, "
                        + $"99% within {times[times.Length * 99 / 100].TotalMilliseconds:N2} ms"
                );

                // The players take turns, since nobody may finish more rounds than can be played.
                async Task<TimeSpan[]> Measure(TimeSpan time)
                {
                    var start = Stopwatch.GetTimestamp();
                    var times = await Task.WhenAll(
                        Enumerable
                            .Range(0, atOnce)
                            .Select(async first =>
                            {
                                var own = new List<TimeSpan>();
                                for (var turn = first; Stopwatch.GetElapsedTime(start) < time; turn += atOnce)
                                {
                                    var (client, session) = players[turn % players.Length];
                                    var begin = Stopwatch.GetTimestamp();
                                    await client.RpcAsync(session, call, payload());
                                    own.Add(Stopwatch.GetElapsedTime(begin));
                                }
                                return own;
                            })
                    );
                    return [.. times.SelectMany(t => t).Order()];
                }
            }
        }
        await server.Stop();
        Directory.Delete(folder, recursive: true);
    }

    /// <summary>
    /// Players who like the games and stand on this week's boards, write, follow a star and make games. Most were here long ago. Last
    /// week they played duels and in leagues, and nobody knows yet how that ended.
    /// </summary>
    private static void Fill(string path, int players)
    {
        using var database = new SqliteConnection($"Data Source={path};Pooling=False");
        database.Open();
        using var command = database.CreateCommand();
        var sunday = DateTime.UtcNow.Date.AddDays(-(int)DateTime.UtcNow.DayOfWeek);
        var lastWeek = new DateTimeOffset(sunday.AddDays(-7), TimeSpan.Zero).ToUnixTimeMilliseconds();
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
                INSERT INTO league_member SELECT (unixepoch() / 86400 - 4) / 7 - 1, one, 0, i / 30 FROM neighbour;
                INSERT INTO follow SELECT one, '{Star}', i FROM neighbour WHERE one <> '{Star}';
                INSERT INTO comment (game, player, at, message) SELECT 'reflex', one, i, 'Nice' FROM neighbour;
                INSERT INTO lab_game (key, creator, template, state, remixable, created, modified, published, record)
                    SELECT 'made' || i, one, iif(i % 50, 'reflex', 'counting'), 'Published', i % 2 = 0, i, i, i, json_object() FROM neighbour;
                INSERT INTO identity SELECT 'device', 'bench-device-' || substr(pvp_id, 2), id FROM player;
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
}
