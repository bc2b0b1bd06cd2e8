using System.Diagnostics;
using System.Globalization;
using System.Text.Json.Nodes;
using Microsoft.Data.Sqlite;
using Velmora.Server;

namespace Server.Tests;

public sealed class TournamentTests
{
    private const int Level8Xp = 430;

    internal static Task<JsonObject> Request(
        Player player,
        string action,
        string descriptor = "",
        string room = "",
        JsonObject? arguments = null
    ) =>
        player.Ask(
            "TournamentRequest",
            new()
            {
                ["action"] = action,
                ["descriptor"] = descriptor,
                ["roomId"] = room,
                ["params"] = arguments ?? [],
            }
        );

    internal static async Task<JsonObject> Room(Task<JsonObject> reply) => (JsonObject)(await reply)["room"]!;

    /// <summary>Those on offer now, by the name of their cup.</summary>
    internal static async Task<Dictionary<string, JsonObject>> Offers(Player player) =>
        (await Request(player, "List"))["tournaments"]!
            .AsArray()
            .OfType<JsonObject>()
            .ToDictionary(offer => offer.Need("id").Split('.')[0]);

    internal static JsonObject Entry(JsonObject offer, string room, int score)
    {
        var games = offer["games"]!.AsArray().Select(game => game!["gameKey"]!.GetValue<string>()).ToList();
        return new()
        {
            ["id"] = offer.Need("id"),
            ["room"] = room,
            ["msTaken"] = games.Count * score,
            ["gameTimes"] = new JsonObject(games.Select(game => KeyValuePair.Create(game, (JsonNode?)score))),
        };
    }

    /// <param name="score">Of what each game pays.</param>
    private static JsonObject Entry(JsonObject offer, string room, Func<(int Usual, int Highest), int> score)
    {
        var entry = Entry(offer, room, 0);
        var scores = (JsonObject)entry["gameTimes"]!;
        foreach (var game in scores.Select(game => game.Key).ToList())
            scores[game] = score(TestServer.Pays(game));
        entry["msTaken"] = scores.Sum(game => (int)game.Value!);
        return entry;
    }

    internal static async Task<List<JsonObject>> Standings(Player player, JsonObject offer, string room)
    {
        var page = await Request(player, "Leaderboard", offer.Need("id"), room, new() { ["entryCount"] = 60, ["offset"] = 0 });
        return [.. page["data"]!.AsArray().OfType<JsonObject>()];
    }

    internal static async Task<(int Coins, int Gems)> Balance(Player player)
    {
        var details = await player.Call("AccountDetailsRequest");
        return ((int)details["currency1"]!, (int)details["currency6"]!);
    }

    private static async Task Pass(TestServer server, TimeSpan time, params Player[] players)
    {
        server.Clock.Ahead += time;
        foreach (var player in players)
            player.Session = await player.Client.SessionRefreshAsync(player.Session);
    }

    // Early in a day, so that no test runs over its end.
    private static async Task<TestServer> Morning()
    {
        var server = await TestServer.Start();
        var now = server.Clock.GetUtcNow();
        server.Clock.Ahead = now.UtcDateTime.Date.AddDays(1).AddMinutes(1) - now.UtcDateTime;
        return server;
    }

    private static async Task<Player> Join(TestServer server, string device, string? from = null)
    {
        var player = await server.Join(device, from);
        using var database = server.OpenDatabase();
        database.Run($"UPDATE player SET xp = {Level8Xp} WHERE id = '{player.Id}'");
        return player;
    }

    [Fact]
    public async Task Each_cup_comes_once_a_day_also_when_the_machine_gets_another_language()
    {
        CultureInfo.CurrentCulture = new("th-TH");
        await using var server = await TestServer.Start();
        using (var database = server.OpenDatabase())
        {
            while (database.Value("SELECT max(id) FROM tournament") is not string)
                await Task.Delay(20);
        }
        CultureInfo.CurrentCulture = CultureInfo.InvariantCulture;
        server.Clock.Ahead = TimeSpan.FromDays(1);
        await server.Restart();
        Assert.NotEmpty(await Offers(await Join(server, "phone")));
    }

    /// <summary>The clock was ahead for a moment: today's were over and forgotten, and those of the next days are there.</summary>
    [Fact]
    public async Task Todays_cups_come_back()
    {
        await using var server = await Morning();
        var player = await Join(server, "phone");
        var cups = (await Offers(player)).Keys.Order().ToList();
        var tonight = new DateTimeOffset(server.Clock.GetUtcNow().UtcDateTime.Date.AddDays(1), default).ToUnixTimeMilliseconds();
        using (var database = server.OpenDatabase())
        {
            database.Run($"DELETE FROM tournament WHERE ends = {tonight}");
            for (var time = Stopwatch.StartNew(); time.Elapsed.TotalSeconds < 10; await Task.Delay(50))
            {
                if (!Equals(database.Value($"SELECT count(*) FROM tournament WHERE ends = {tonight}"), 0L))
                    break;
            }
        }
        Assert.Equal(cups, (await Offers(player)).Keys.Order());
    }

    [Fact]
    public async Task An_entry_is_paid_played_and_claimed_once_whatever_is_sent_twice()
    {
        await using var server = await Morning();
        var player = await Join(server, "phone");
        var cup = (await Offers(player))["sunset-cup"];
        var before = await Balance(player);

        // The reply is lost, and the game asks again with the same purchase.
        JsonObject enter() =>
            new()
            {
                ["action"] = "Enter",
                ["descriptor"] = cup.Need("id"),
                ["purchaseId"] = "one",
            };
        var id = (await Room(player.Ask("TournamentRequest", enter()))).Need("roomId");
        Assert.Equal(id, (await Room(player.Ask("TournamentRequest", enter()))).Need("roomId"));
        Assert.Equal(before.Coins - 20, (await Balance(player)).Coins);
        Assert.All(await Standings(player, cup, id), entry => Assert.Null(entry["score"]));

        Assert.NotNull(await player.Refused("CommitTournamentTime", Entry(cup, "elsewhere", 900)));
        var wrong = Entry(cup, id, 900);
        wrong["msTaken"] = 9000;
        Assert.NotNull(await player.Refused("CommitTournamentTime", wrong));
        for (var time = 0; time < 2; time++)
            Assert.Equal(1, (int)(await Room(player.Ask("CommitTournamentTime", Entry(cup, id, 5000))))["entryCount"]!);
        Assert.NotNull(await player.Refused("CommitTournamentTime", Entry(cup, id, 5500)));

        // Robots have played too by now, and the others will.
        Assert.Equal(5, (await Standings(player, cup, id)).Count(entry => entry["score"] != null));
        await player.OpenSocket();
        using (var database = server.OpenDatabase())
            database.Run($"UPDATE score SET score = 90000 WHERE player = '{player.Id}' AND board = 'Tournament.{id}'");
        Assert.Single((await Request(player, "List"))["rooms"]!.AsArray());
        Assert.NotNull(await player.Refused("TournamentRequest", new() { ["action"] = "Claim", ["roomId"] = id }));
        await Pass(server, TimeSpan.FromDays(1), player);
        await player.Ask("SetXPMultiplier");
        Assert.Equal(id, (string?)(await player.Pushed("TournamentCompleted"))["data"]!["roomId"]);
        Assert.Equal(11, (await Standings(player, cup, id)).Count(entry => entry["score"] != null));

        var room = await Room(Request(player, "Update", room: id));
        Assert.Equal((3, 1, 120), ((int)room["status"]!, (int)room["rank"]!, (int)room["reward"]!["reward"]!["coins"]!));
        var poor = await Balance(player);
        await Task.WhenAll(Enumerable.Range(0, 4).Select(_ => Request(player, "Claim", room: id)));
        Assert.Equal((poor.Coins + 120, poor.Gems + 5), await Balance(player));
        Assert.Empty((await Request(player, "List"))["rooms"]!.AsArray());
    }

    /// <summary>Its reply was lost, or the player had no time for its first game.</summary>
    [Theory]
    [InlineData(0)]
    [InlineData(1)]
    [InlineData(10)]
    [InlineData(40)]
    public async Task An_entry_that_is_not_begun_counts_in_the_next_room_when_its_own_has_ended(int days)
    {
        await using var server = await Morning();
        var player = await Join(server, "phone");
        var cup = (await Offers(player))["quick-eyes"];
        JsonObject enter() =>
            new()
            {
                ["action"] = "Enter",
                ["descriptor"] = cup.Need("id"),
                ["purchaseId"] = "one",
            };
        var first = (await Room(player.Ask("TournamentRequest", enter()))).Need("roomId");
        await server.Stop();
        server.Clock.Ahead += days == 0 ? TimeSpan.FromMilliseconds((double)cup["duration"]!) : TimeSpan.FromDays(days);
        await server.Restart();
        player = await server.Join("phone");
        cup = (await Offers(player))["quick-eyes"];
        var paid = await Balance(player);
        for (var tries = 0; tries < 2; tries++)
        {
            var id = (await Room(player.Ask("TournamentRequest", enter()))).Need("roomId");
            Assert.NotEqual(first, id);
            // After a month it may be forgotten, and the game can be played all the same.
            Assert.InRange(paid.Coins - (await Balance(player)).Coins, 0, days > 30 ? 10 : 0);
            if (tries == 0)
                continue;
            Assert.Equal(1, (int)(await Room(player.Ask("CommitTournamentTime", Entry(cup, id, 900))))["entryCount"]!);
            Assert.NotNull(await player.Refused("CommitTournamentTime", Entry(cup, id, 1800)));
        }
    }

    /// <summary>The player has two entries in the room to play for.</summary>
    private static async Task<(Player Player, JsonObject Cup, string Room)> PayTwice(TestServer server)
    {
        var player = await Join(server, "phone");
        var cup = (await Offers(player))["sunset-cup"];
        var id = "";
        for (var paid = 0; paid < 2; paid++)
            id = (await Room(Request(player, "Enter", cup.Need("id")))).Need("roomId");
        return (player, cup, id);
    }

    [Fact]
    public async Task Entries_that_were_kept_while_the_line_was_gone_all_count_once()
    {
        await using var server = await Morning();
        var (player, cup, id) = await PayTwice(server);
        async Task<int> Send(string entry)
        {
            var scores = Entry(cup, id, 900);
            scores["roundId"] = entry;
            return (int)(await Room(player.Ask("CommitTournamentTime", scores)))["entryCount"]!;
        }
        var entries = new List<int>();
        foreach (var entry in new[] { "one", "one", "two", "one", "two" })
            entries.Add(await Send(entry));
        Assert.Equal([1, 1, 2, 2, 2], entries);
        Assert.NotNull(await player.Refused("CommitTournamentTime", Entry(cup, id, 5500)));
        await Pass(server, TimeSpan.FromDays(1), player);
        Assert.Equal(2, await Send("one"));
    }

    /// <summary>The game has told the player that they are kept, or the room has ended between two games.</summary>
    [Fact]
    public async Task Scores_that_come_after_the_end_because_the_server_was_away_are_paid_back_once()
    {
        await using var server = await Morning();
        var (player, cup, id) = await PayTwice(server);
        await server.Stop();
        server.Clock.Ahead += TimeSpan.FromDays(1);
        await server.Restart();
        player = await server.Join("phone");
        var before = await Balance(player);
        var begun = Entry(cup, id, 1800);
        begun["gameTimes"]!.AsObject().RemoveAt(2);
        foreach (var entry in new[] { Entry(cup, id, 900), Entry(cup, id, 900), begun })
            Assert.NotNull(await player.Refused("CommitTournamentTime", entry));
        Assert.Equal(before.Coins + 2 * 20, (await Balance(player)).Coins);
    }

    [Fact]
    public async Task Rooms_fill_robots_leave_and_nobody_sees_into_another_room()
    {
        await using var server = await Morning();
        var players = await Task.WhenAll(Enumerable.Range(0, 20).Select(i => Join(server, "phone" + i, "198.51.100." + i)));
        var offers = await Offers(players[0]);
        foreach (var (cup, sizes) in new[] { ("quick-eyes", new[] { 8, 12 }), ("open-air", [20]) })
        {
            var rooms = new List<string>();
            foreach (var player in players)
                rooms.Add((await Room(Request(player, "Enter", offers[cup].Need("id")))).Need("roomId"));
            Assert.Equal(sizes, rooms.GroupBy(room => room).Select(room => room.Count()).Order());
            for (var i = 0; i < players.Length; i++)
                await players[i].Ask("CommitTournamentTime", Entry(offers[cup], rooms[i], 100 * i + 100));
            var standings = await Standings(players[0], offers[cup], rooms[0]);
            Assert.Equal(cup == "open-air" ? 30 : 15, standings.Count);
            var scores = standings.Select(entry => (int)entry["msTaken"]!).ToList();
            Assert.Equal(scores.OrderDescending(), scores);
            if (cup == "quick-eyes")
                Assert.NotNull(await players[19].Refused("TournamentRequest", new() { ["action"] = "Leaderboard", ["roomId"] = rooms[0] }));
        }
    }

    /// <summary>Elsewhere, or at home.</summary>
    [Theory]
    [InlineData("198.51.100.5")]
    [InlineData("203.0.113.5")]
    public async Task Two_who_play_a_cup_in_every_break_of_the_day_meet_each_time(string from)
    {
        await using var server = await Morning();
        var players = new[] { await server.Join("mei", "203.0.113.5"), await server.Join("ben", from) };
        server.Grow(Level8Xp);
        var cup = (await Offers(players[0]))["coffee-break"];
        for (var time = 0; time < 4; time++)
        {
            var rooms = new List<string>();
            foreach (var player in players)
                rooms.Add((await Room(Request(player, "Enter", cup.Need("id")))).Need("roomId"));
            Assert.Equal(rooms[0], rooms[1]);
            await Pass(server, TimeSpan.FromHours(1), players);
        }
    }

    [Fact]
    public async Task Who_may_not_enter_pays_nothing()
    {
        await using var server = await Morning();
        var (player, newcomer) = (await Join(server, "phone"), await server.Join("new"));
        var offers = await Offers(player);
        var before = await Balance(player);
        JsonObject Enter(string descriptor) => new() { ["action"] = "Enter", ["descriptor"] = descriptor };
        Assert.NotNull(await newcomer.Refused("TournamentRequest", Enter(offers["open-air"].Need("id"))));
        Assert.NotNull(await player.Refused("TournamentRequest", Enter(offers["masters-night"].Need("id"))));
        Assert.NotNull(await player.Refused("TournamentRequest", Enter("sunset-cup.2020-01-01")));
        var tomorrow = (await Request(player, "Configs"))["tournaments"]!.AsArray().Select(each => (string)each!["id"]!).Last();
        Assert.NotNull(await player.Refused("TournamentRequest", Enter(tomorrow)));
        using (var database = server.OpenDatabase())
            database.Run($"UPDATE player SET coins = 3 WHERE id = '{player.Id}'");
        Assert.NotNull(await player.Refused("TournamentRequest", Enter(offers["sunset-cup"].Need("id"))));
        Assert.Equal((3, before.Gems), await Balance(player));
        Assert.Empty((await Request(player, "List"))["rooms"]!.AsArray());
    }

    [Fact]
    public async Task A_server_that_was_off_finishes_what_is_over_and_each_day_has_its_own_games()
    {
        await using var server = await Morning();
        var player = await Join(server, "phone");
        var cup = (await Offers(player))["quick-eyes"];
        var id = (await Room(Request(player, "Enter", cup.Need("id")))).Need("roomId");
        await player.Ask("CommitTournamentTime", Entry(cup, id, 500));
        await server.Stop();
        server.Clock.Ahead += TimeSpan.FromDays(40);
        await server.Restart();
        player = await server.Join("phone");
        var rooms = (await Request(player, "List"))["rooms"]!.AsArray();
        var rank = (int)(await Room(Request(player, "Update", room: id)))["rank"]!;
        Assert.Equal(rank <= 10 ? 1 : 0, rooms.Count);
        var later = (await Offers(player))["quick-eyes"];
        Assert.NotEqual(cup["games"]!.ToJsonString(), later["games"]!.ToJsonString());
        // Without a prize that waits it may be forgotten by now.
        var known = (await Request(player, "Configs"))["tournaments"]!.AsArray().Select(each => (string)each!["id"]!);
        Assert.True(rooms.Count == 0 || known.Contains(cup.Need("id")));
    }

    private static async Task Until(SqliteConnection database, string condition)
    {
        while ((long)database.Value($"SELECT {condition}")! == 0)
            await Task.Delay(20);
    }

    /// <summary>Somebody may play on without end and take none: his friends would pass through all those rooms.</summary>
    [Fact]
    public async Task The_prizes_of_the_last_cups_wait_for_weeks_and_older_ones_are_paid()
    {
        await using var server = await Morning();
        var (player, mate) = (await Join(server, "phone"), await Join(server, "tablet"));
        var cup = (await Offers(player))["sunset-cup"];
        var room = "";
        foreach (var one in new[] { player, mate })
        {
            room = (await Room(Request(one, "Enter", cup.Need("id")))).Need("roomId");
            await one.Ask("CommitTournamentTime", Entry(cup, room, pays => pays.Highest));
        }
        await Pass(server, TimeSpan.FromDays(1), player);
        await player.Ask("SetXPMultiplier");
        using var database = server.OpenDatabase();
        // She has played thirty before it, and has not begun the first of them. The other one has played twenty since.
        database.Run(
            $$"""
            CREATE TEMP TABLE n AS WITH n (i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 50) SELECT i FROM n;
            INSERT INTO tournament_room (id, tournament, starts, ends, over)
                SELECT id || i, tournament, starts, ends + iif(i > 30, i, -i), 1 FROM tournament_room, n WHERE id = '{{room}}';
            INSERT INTO tournament_member (room, player, entries, paid, reward)
                SELECT '{{room}}' || i, iif(i > 30, '{{mate.Id}}', '{{player.Id}}'), i <> 30, i = 30, iif(i = 30, NULL, '{"coins":3}') FROM n;
            """
        );
        var before = await Balance(player);
        await server.Stop();
        server.Clock.Ahead += TimeSpan.FromDays(42);
        await server.Restart();
        player = await server.Join("phone");
        await Until(database, $"count(*) = 40 FROM tournament_member WHERE player IN ('{player.Id}', '{mate.Id}')");
        // A game that was open meanwhile still shows this one.
        await Request(player, "Claim", room: room + 25);
        Assert.Equal(before.Coins + 10 * 3 + 20, (await Balance(player)).Coins);

        var rooms = (await Request(player, "List"))["rooms"]!.AsArray();
        Assert.Equal((20, room), (rooms.Count, (string?)rooms[^1]!["roomId"]));
        Assert.NotNull((await Standings(player, cup, room)).Single(entry => entry.Need("userId") == mate.Id)["score"]);
        await Request(player, "Claim", room: room);
        Assert.True((await Balance(player)).Coins > before.Coins + 50);
    }

    [Fact]
    public async Task Of_a_crowded_cup_only_the_first_stay_until_the_last_prize_is_taken()
    {
        await using var server = await Morning();
        var player = await Join(server, "phone");
        var cup = (await Offers(player))["open-air"];
        var room = (await Room(Request(player, "Enter", cup.Need("id")))).Need("roomId");
        await player.Ask("CommitTournamentTime", Entry(cup, room, pays => pays.Highest));
        using var database = server.OpenDatabase();
        database.Run(
            $"""
            CREATE TEMP TABLE n AS WITH n (i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 1000) SELECT 'guest' || i AS id FROM n;
            INSERT INTO player (id, pvp_id, created, coins, gems, replay_tokens) SELECT id, id, 0, 0, 0, 0 FROM n;
            INSERT INTO tournament_member (room, player) SELECT '{room}', id FROM n;
            INSERT INTO score SELECT 'Tournament.{room}', id, 1, 1 FROM n;
            """
        );
        await Pass(server, TimeSpan.FromDays(5), player);
        await Until(database, $"count(*) = 100 FROM score WHERE board = 'Tournament.{room}'");
        Assert.InRange((int)(await Room(Request(player, "Update", room: room)))["rank"]!, 1, 30);
        await Request(player, "Claim", room: room);
        await Pass(server, TimeSpan.FromDays(1), player);
        await Until(database, $"NOT EXISTS (SELECT 1 FROM tournament_room WHERE id = '{room}')");
        Assert.Equal(0L, database.Value($"SELECT count(*) FROM score WHERE board = 'Tournament.{room}'"));
    }

    [Fact]
    public async Task Nobody_pays_for_a_game_that_an_update_took_away()
    {
        await using var server = await Morning();
        var player = await Join(server, "phone");
        var before = await Offers(player);
        var gone = (string)before["sunset-cup"]["games"]![0]!["gameKey"]!;
        var room = (await Room(Request(player, "Enter", before["sunset-cup"].Need("id")))).Need("roomId");
        var records = server.CopyRecords();
        File.Delete(Path.Combine(records, "minigamesInventory", gone + ".json"));
        // Who has paid plays for what was promised.
        var cups = Path.Combine(records, "tournaments.json");
        File.WriteAllText(cups, File.ReadAllText(cups).Replace("\"coins\": ", "\"coins\": 1"));
        await server.Restart(options => options with { RecordFolder = records });

        player = await server.Join("phone");
        var now = await Offers(player);
        Assert.Equal(before["sunset-cup"]["prizeTiers"]!.ToJsonString(), now["sunset-cup"]["prizeTiers"]!.ToJsonString());
        Assert.All(now.Values, offer => Assert.DoesNotContain($"\"{gone}\"", offer.ToJsonString()));
        Assert.Equal(before["quick-eyes"].ToJsonString(), now["quick-eyes"].ToJsonString());
        Assert.Equal(1, (int)(await Room(player.Ask("CommitTournamentTime", Entry(now["sunset-cup"], room, 900))))["entryCount"]!);
    }

    /// <summary>After a night without the server thousands may be due.</summary>
    [Fact]
    public async Task Robots_wait_for_the_first_player_and_play_little_by_little()
    {
        await using var server = await Morning();
        var player = await Join(server, "phone");
        var cup = (await Offers(player))["sunset-cup"];
        var room = (await Room(Request(player, "Enter", cup.Need("id")))).Need("roomId");
        using var database = server.OpenDatabase();
        database.Run(
            $"""
            CREATE TEMP TABLE n AS WITH n (i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 1000) SELECT i FROM n;
            INSERT INTO tournament_room (id, tournament, starts, ends) SELECT id || i, tournament, starts, ends FROM tournament_room, n;
            INSERT INTO tournament_member (room, player, plays_at) SELECT '{room}' || i, player, 1 FROM robot, n;
            """
        );
        server.Clock.Ahead += TimeSpan.FromSeconds(2);
        await player.Ask("SetXPMultiplier");
        Assert.InRange((long)database.Value("SELECT count(*) FROM tournament_member WHERE entries > 0")!, 100, 9000);
        Assert.Equal(0L, database.Value($"SELECT sum(entries) FROM tournament_member WHERE room = '{room}'"));
    }

    [Fact]
    public async Task A_first_entry_thrown_away_makes_no_robot_easy_to_beat()
    {
        await using var server = await Morning();
        var player = await Join(server, "phone");
        using (var database = server.OpenDatabase())
            database.Run("UPDATE player SET xp = 100000, coins = 500 WHERE id NOT IN (SELECT player FROM robot)");
        var cup = (await Offers(player))["masters-night"];
        var room = (await Room(Request(player, "Enter", cup.Need("id")))).Need("roomId");
        await player.Ask("CommitTournamentTime", Entry(cup, room, 0));
        await Pass(server, TimeSpan.FromHours(20), player);
        await player.Ask("SetXPMultiplier");
        async Task<Dictionary<string, int>> Robots() =>
            (await Standings(player, cup, room))
                .Where(entry => entry["score"] != null && entry.Need("userId") != player.Id)
                .ToDictionary(entry => entry.Need("userId"), entry => (int)entry["score"]!);
        var easy = await Robots();
        Assert.Equal(10, easy.Count);

        var best = Entry(cup, room, pays => pays.Highest);
        await Request(player, "Enter", cup.Need("id"));
        await player.Ask("CommitTournamentTime", best);
        var now = await Robots();
        // One player alone raises them no further than to the double.
        var usual = (int)Entry(cup, room, pays => pays.Usual)["msTaken"]!;
        var factor = Math.Min(2, (double)(int)best["msTaken"]! / usual);
        Assert.True(factor > 1.2);
        Assert.All(easy, robot => Assert.InRange(now[robot.Key], factor * robot.Value - 2, factor * robot.Value + 1));
    }

    /// <summary>Neither the best scores nor bad ones on purpose decide how well the robots play, from however many places they come.</summary>
    [Theory]
    [InlineData("sunset-cup", false)]
    [InlineData("sunset-cup", true)]
    [InlineData("masters-night", false)]
    public async Task Robots_play_as_people_usually_do(string name, bool best)
    {
        await using var server = await Morning();
        var player = await Join(server, "phone");
        var (cheat, friend) = (await server.Join("cheat", "203.0.113.9"), await server.Join("friend", "203.0.113.5"));
        using var database = server.OpenDatabase();
        database.Run("UPDATE player SET xp = 100000, coins = 500 WHERE id NOT IN (SELECT player FROM robot)");
        var cup = (await Offers(player))[name];
        var room = "";
        foreach (var one in new[] { player, cheat, friend })
            room = (await Room(Request(one, "Enter", cup.Need("id")))).Need("roomId");
        foreach (var score in new[] { int.MaxValue, 50_000 })
            Assert.NotNull(await cheat.Refused("CommitTournamentTime", Entry(cup, room, score)));
        foreach (var one in new[] { cheat, friend })
            await one.Ask("CommitTournamentTime", Entry(cup, room, pays => best ? pays.Highest : 0));
        async Task<List<int>> Robots()
        {
            var robots = new HashSet<string>(((string)database.Value("SELECT group_concat(player) FROM robot")!).Split(','));
            var standings = await Standings(player, cup, room);
            return
            [
                .. standings.Where(one => one["score"] != null && robots.Contains(one.Need("userId"))).Select(one => (int)one["score"]!),
            ];
        }
        var early = await Robots();
        Assert.Equal(4, early.Count);

        // With an honest player all of them go by what he gets, also those that have played.
        var honest = Entry(cup, room, pays => pays.Usual);
        await player.Ask("CommitTournamentTime", honest);
        var usual = (int)honest["msTaken"]!;
        var highest = (int)Entry(cup, room, pays => pays.Highest)["msTaken"]!;
        Assert.Equal(early.Select(score => best ? (int)((double)score * usual / highest) : score), await Robots());
        await Pass(server, TimeSpan.FromHours(23), player);
        await player.Ask("SetXPMultiplier");
        var all = await Robots();
        Assert.Equal(10, all.Count);
        Assert.All(all, score => Assert.InRange(score, usual * 0.3, usual * 0.85 * 1.6));
    }
}
