/*
 * Checks tournaments from the player's side: entering a cup, sending scores, reading standings and
 * claiming the prize, including retried calls, restarts and clock jumps. A typical test starts a
 * server just after midnight with Morning, joins a player who has enough xp, picks a cup from
 * Offers, enters it for a room id, and commits an Entry whose games come from that cup. Time
 * passes by moving the server's clock, after which sessions must be renewed with Pass or a new
 * Join. The internal helpers are also used by SiegeTests and TroubleTests.
 */
using System.Diagnostics;
using System.Globalization;
using System.Text.Json.Nodes;
using Microsoft.Data.Sqlite;
using Velmora.Server;

namespace Server.Tests;

public sealed class TournamentTests
{
    /// <summary>
    /// Join writes this to the player's row. It is enough for the cups entered here, except
    /// masters-night, which still refuses a player with it.
    /// </summary>
    private const int Level8Xp = 430;

    /// <summary>
    /// Sends the fields that a call does not need as empty strings or an empty object. It sends no
    /// purchaseId, so a test that retries a payment has to build its own request.
    /// </summary>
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

    /// <summary>
    /// Takes the unfinished task, so that it can wrap Request as well as a direct Ask for
    /// CommitTournamentTime.
    /// </summary>
    internal static async Task<JsonObject> Room(Task<JsonObject> reply) => (JsonObject)(await reply)["room"]!;

    /// <summary>The tournaments that players can enter now, by the key of their cup.</summary>
    internal static async Task<Dictionary<string, JsonObject>> Offers(Player player) =>
        (await Request(player, "List"))["tournaments"]!
            .AsArray()
            .OfType<JsonObject>()
            .ToDictionary(offer => offer.Need("id").Split('.')[0]);

    /// <summary>
    /// Gives the same score to each game of the cup. The total must equal their sum or the server
    /// refuses the entry: three games at 900 need 2700.
    /// </summary>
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

    /// <param name="score">The score in a game, from its usual and highest ones.</param>
    private static JsonObject Entry(JsonObject offer, string room, Func<(int Usual, int Highest), int> score)
    {
        // Starts from zeros to get the right games, then replaces each score and the total.
        var entry = Entry(offer, room, 0);
        var scores = (JsonObject)entry["gameTimes"]!;
        // The keys are copied to a list first, because the loop assigns to the object it would
        // otherwise be enumerating.
        foreach (var game in scores.Select(game => game.Key).ToList())
            scores[game] = score(TestServer.Pays(game));
        // Must follow the loop, as it adds up the final scores.
        entry["msTaken"] = scores.Sum(game => (int)game.Value!);
        return entry;
    }

    internal static async Task<List<JsonObject>> Standings(Player player, JsonObject offer, string room)
    {
        // One page of 60 holds a whole room: the largest one tested, of open-air, has 30 entries.
        var page = await Request(player, "Leaderboard", offer.Need("id"), room, new() { ["entryCount"] = 60, ["offset"] = 0 });
        return [.. page["data"]!.AsArray().OfType<JsonObject>()];
    }

    /// <summary>
    /// Reads the coins from currency1 and the gems from currency6. Tests compare two readings, so
    /// they don't depend on what a new player starts with.
    /// </summary>
    internal static async Task<(int Coins, int Gems)> Balance(Player player)
    {
        var details = await player.Call("AccountDetailsRequest");
        return ((int)details["currency1"]!, (int)details["currency6"]!);
    }

    private static async Task Pass(TestServer server, TimeSpan time, params Player[] players)
    {
        server.Clock.Ahead += time;
        // The jump has aged the sessions too, so they are renewed in place. The player objects,
        // and a socket opened before, stay in use.
        foreach (var player in players)
            player.Session = await player.Client.SessionRefreshAsync(player.Session);
    }

    // Begins early in a day, so that the day does not end during the test.
    private static async Task<TestServer> Morning()
    {
        var server = await TestServer.Start();
        var now = server.Clock.GetUtcNow();
        // At 15:00 UTC this sets the clock 9 h 1 min ahead, to 00:01 of the next day.
        server.Clock.Ahead = now.UtcDateTime.Date.AddDays(1).AddMinutes(1) - now.UtcDateTime;
        return server;
    }

    private static async Task<Player> Join(TestServer server, string device, string? from = null)
    {
        var player = await server.Join(device, from);
        using var database = server.OpenDatabase();
        // Written straight to the database, which saves playing for the xp. A test that needs a
        // beginner calls server.Join instead.
        database.Run($"UPDATE player SET xp = {Level8Xp} WHERE id = '{player.Id}'");
        return player;
    }

    [Fact]
    public async Task Each_cup_comes_once_a_day_even_when_the_machines_language_changes()
    {
        // The Thai culture counts years in the Buddhist calendar, where 2020 is 2563. It has to be
        // set before the server starts, so that the first tournaments are made under it.
        CultureInfo.CurrentCulture = new("th-TH");
        await using var server = await TestServer.Start();
        using (var database = server.OpenDatabase())
        {
            // Waits until the server has stored a tournament. Switching the culture earlier could
            // leave nothing made under the Thai one.
            while (database.Value("SELECT max(id) FROM tournament") is not string)
                await Task.Delay(20);
        }
        CultureInfo.CurrentCulture = CultureInfo.InvariantCulture;
        server.Clock.Ahead = TimeSpan.FromDays(1);
        await server.Restart();
        // Offers builds a dictionary by cup, which throws on a duplicate key. A cup offered twice
        // therefore fails the test here, before NotEmpty is checked.
        Assert.NotEmpty(await Offers(await Join(server, "phone")));
    }

    [Fact]
    public async Task An_entry_is_paid_played_and_claimed_once_even_with_retried_calls()
    {
        await using var server = await Morning();
        var player = await Join(server, "phone");
        var cup = (await Offers(player))["sunset-cup"];
        var before = await Balance(player);

        // The second call is a retry with the same purchase.
        JsonObject enter() =>
            new()
            {
                ["action"] = "Enter",
                ["descriptor"] = cup.Need("id"),
                ["purchaseId"] = "one",
            };
        var id = (await Room(player.Ask("TournamentRequest", enter()))).Need("roomId");
        // The same purchase leads to the same room, and the balance below has dropped by one price
        // of 20 coins, not by 40.
        Assert.Equal(id, (await Room(player.Ask("TournamentRequest", enter()))).Need("roomId"));
        Assert.Equal(before.Coins - 20, (await Balance(player)).Coins);
        Assert.All(await Standings(player, cup, id), entry => Assert.Null(entry["score"]));

        // The scores are refused for a room that the player has not entered.
        Assert.NotNull(await player.Refused("CommitTournamentTime", Entry(cup, "elsewhere", 900)));
        var wrong = Entry(cup, id, 900);
        // The games still have 900 each, so the total no longer matches their sum.
        wrong["msTaken"] = 9000;
        Assert.NotNull(await player.Refused("CommitTournamentTime", wrong));
        // The second round repeats the same scores, and the count stays at 1. Different scores
        // below are refused, since they would need a second paid entry.
        for (var time = 0; time < 2; time++)
            Assert.Equal(1, (int)(await Room(player.Ask("CommitTournamentTime", Entry(cup, id, 5000))))["entryCount"]!);
        Assert.NotNull(await player.Refused("CommitTournamentTime", Entry(cup, id, 5500)));

        // Four robots have played too. The others play later.
        Assert.Equal(5, (await Standings(player, cup, id)).Count(entry => entry["score"] != null));
        // The socket is opened before the room ends, so that the message about its end can reach
        // it.
        await player.OpenSocket();
        // Lifts the player above the robots, so that the rank and prize checked below are certain.
        using (var database = server.OpenDatabase())
            database.Run($"UPDATE score SET score = 90000 WHERE player = '{player.Id}' AND board = 'Tournament.{id}'");
        Assert.Single((await Request(player, "List"))["rooms"]!.AsArray());
        // The room is still open, so its prize can't be claimed yet.
        Assert.NotNull(await player.Refused("TournamentRequest", new() { ["action"] = "Claim", ["roomId"] = id }));
        await Pass(server, TimeSpan.FromDays(1), player);
        // Makes the server handle a call at the new time before the test looks for the pushed
        // message.
        await player.Ask("SetXPMultiplier");
        Assert.Equal(id, (string?)(await player.Pushed("TournamentCompleted"))["data"]!["roomId"]);
        // The player and ten robots, six more than the four that had played before.
        Assert.Equal(11, (await Standings(player, cup, id)).Count(entry => entry["score"] != null));

        var room = await Room(Request(player, "Update", room: id));
        // Status 3 is what an ended room reports. The prize for rank 1 is 120 coins here.
        Assert.Equal((3, 1, 120), ((int)room["status"]!, (int)room["rank"]!, (int)room["reward"]!["reward"]!["coins"]!));
        var poor = await Balance(player);
        // Four claims run at once, and the prize of 120 coins and 5 gems must arrive once. The
        // claimed room then leaves the list.
        await Task.WhenAll(Enumerable.Range(0, 4).Select(_ => Request(player, "Claim", room: id)));
        Assert.Equal((poor.Coins + 120, poor.Gems + 5), await Balance(player));
        Assert.Empty((await Request(player, "List"))["rooms"]!.AsArray());
    }

    /// <summary>The reply to the payment was lost, or the player had no time to play.</summary>
    [Theory]
    [InlineData(0)]
    [InlineData(1)]
    [InlineData(10)]
    [InlineData(40)]
    public async Task An_unplayed_entry_moves_to_the_next_room_when_its_own_has_ended(int days)
    {
        await using var server = await Morning();
        var player = await Join(server, "phone");
        var cup = (await Offers(player))["quick-eyes"];
        // Uses the variable cup, not a copy of it. After cup is read again below, the same
        // purchase "one" is sent with the id of the current tournament.
        JsonObject enter() =>
            new()
            {
                ["action"] = "Enter",
                ["descriptor"] = cup.Need("id"),
                ["purchaseId"] = "one",
            };
        var first = (await Room(player.Ask("TournamentRequest", enter()))).Need("roomId");
        await server.Stop();
        // For 0 days the clock moves by the cup's own duration in milliseconds, which is just
        // enough to end the room. The server is stopped meanwhile, so it finds the ended room when
        // it starts.
        server.Clock.Ahead += days == 0 ? TimeSpan.FromMilliseconds((double)cup["duration"]!) : TimeSpan.FromDays(days);
        await server.Restart();
        player = await server.Join("phone");
        cup = (await Offers(player))["quick-eyes"];
        // Read once, before both tries, so the limit below covers what the two cost together:
        // nothing, or at most 10 coins in the case of 40 days.
        var paid = await Balance(player);
        for (var tries = 0; tries < 2; tries++)
        {
            var id = (await Room(player.Ask("TournamentRequest", enter()))).Need("roomId");
            Assert.NotEqual(first, id);
            // After a month the purchase may be forgotten and paid again, but the player can always play.
            Assert.InRange(paid.Coins - (await Balance(player)).Coins, 0, days > 30 ? 10 : 0);
            // The first try only enters. The second repeats the purchase before anything is
            // played, and then commits.
            if (tries == 0)
                continue;
            Assert.Equal(1, (int)(await Room(player.Ask("CommitTournamentTime", Entry(cup, id, 900))))["entryCount"]!);
            // One payment allows one set of scores, so different scores are refused.
            Assert.NotNull(await player.Refused("CommitTournamentTime", Entry(cup, id, 1800)));
        }
    }

    /// <summary>Pays two entries in one room.</summary>
    private static async Task<(Player Player, JsonObject Cup, string Room)> PayTwice(TestServer server)
    {
        var player = await Join(server, "phone");
        var cup = (await Offers(player))["sunset-cup"];
        var id = "";
        // Without a purchaseId each request is a new payment. Only the last room id is kept, so
        // the tests rely on both entries being in that room.
        for (var paid = 0; paid < 2; paid++)
            id = (await Room(Request(player, "Enter", cup.Need("id")))).Need("roomId");
        return (player, cup, id);
    }

    [Fact]
    public async Task Entries_played_offline_all_count_once()
    {
        await using var server = await Morning();
        var (player, cup, id) = await PayTwice(server);
        async Task<int> Send(string entry)
        {
            var scores = Entry(cup, id, 900);
            // The scores are the same in each call, so roundId alone tells a new entry from a
            // repeated one.
            scores["roundId"] = entry;
            return (int)(await Room(player.Ask("CommitTournamentTime", scores)))["entryCount"]!;
        }
        var entries = new List<int>();
        foreach (var entry in new[] { "one", "one", "two", "one", "two" })
            entries.Add(await Send(entry));
        // The count rises at the first "one" and the first "two". Repeats return it unchanged,
        // even out of order.
        Assert.Equal([1, 1, 2, 2, 2], entries);
        // Both paid entries are used, so a third set of scores is refused.
        Assert.NotNull(await player.Refused("CommitTournamentTime", Entry(cup, id, 5500)));
        await Pass(server, TimeSpan.FromDays(1), player);
        // A repeat that arrives after the room has ended is still answered with the count, not
        // refused.
        Assert.Equal(2, await Send("one"));
    }

    /// <summary>The client has kept the scores while the server was off, or the room has ended between two games of an entry.</summary>
    [Fact]
    public async Task Entries_whose_scores_arrive_after_the_end_are_paid_back_once()
    {
        await using var server = await Morning();
        var (player, cup, id) = await PayTwice(server);
        // The room ends while the server is off, so no scores can reach it in time.
        await server.Stop();
        server.Clock.Ahead += TimeSpan.FromDays(1);
        await server.Restart();
        player = await server.Join("phone");
        var before = await Balance(player);
        var begun = Entry(cup, id, 1800);
        // Leaves out the third game, as in an entry that was broken off.
        begun["gameTimes"]!.AsObject().RemoveAt(2);
        foreach (var entry in new[] { Entry(cup, id, 900), Entry(cup, id, 900), begun })
            Assert.NotNull(await player.Refused("CommitTournamentTime", entry));
        // Three calls were refused but two entries were paid, so 40 coins come back, not 60.
        Assert.Equal(before.Coins + 2 * 20, (await Balance(player)).Coins);
    }

    [Fact]
    public async Task Rooms_fill_in_order_and_only_their_players_see_the_standings()
    {
        await using var server = await Morning();
        var players = await Task.WhenAll(Enumerable.Range(0, 20).Select(i => Join(server, "phone" + i, "198.51.100." + i)));
        var offers = await Offers(players[0]);
        // 20 players fill a quick-eyes room of 15 and leave 5 for the next, while open-air takes
        // them all in one. The sizes are in ascending order, as Order returns them.
        foreach (var (cup, sizes) in new[] { ("quick-eyes", new[] { 5, 15 }), ("open-air", [20]) })
        {
            var rooms = new List<string>();
            // The players enter one after another, so that the order in which rooms fill is known.
            foreach (var player in players)
                rooms.Add((await Room(Request(player, "Enter", offers[cup].Need("id")))).Need("roomId"));
            Assert.Equal(sizes, rooms.GroupBy(room => room).Select(room => room.Count()).Order());
            // Scores rise from 100 to 2000 in the order of sending, so standings left in that
            // order would fail the descending check.
            for (var i = 0; i < players.Length; i++)
                await players[i].Ask("CommitTournamentTime", Entry(offers[cup], rooms[i], 100 * i + 100));
            var standings = await Standings(players[0], offers[cup], rooms[0]);
            // The first quick-eyes room is full with 15 players. The open-air room holds 10
            // entries besides the 20 players.
            Assert.Equal(cup == "open-air" ? 30 : 15, standings.Count);
            var scores = standings.Select(entry => (int)entry["msTaken"]!).ToList();
            Assert.Equal(scores.OrderDescending(), scores);
            // The last player is in the second room and may not see the standings of the first.
            if (cup == "quick-eyes")
                Assert.NotNull(await players[19].Refused("TournamentRequest", new() { ["action"] = "Leaderboard", ["roomId"] = rooms[0] }));
        }
    }

    [Fact]
    public async Task A_refused_entry_costs_nothing()
    {
        await using var server = await Morning();
        // The newcomer joins without the helper and so lacks the xp for open-air.
        var (player, newcomer) = (await Join(server, "phone"), await server.Join("new"));
        var offers = await Offers(player);
        var before = await Balance(player);
        JsonObject Enter(string descriptor) => new() { ["action"] = "Enter", ["descriptor"] = descriptor };
        Assert.NotNull(await newcomer.Refused("TournamentRequest", Enter(offers["open-air"].Need("id"))));
        Assert.NotNull(await player.Refused("TournamentRequest", Enter(offers["masters-night"].Need("id"))));
        Assert.NotNull(await player.Refused("TournamentRequest", Enter("sunset-cup.2020-01-01")));
        // Relies on Configs listing a tournament that has not begun as its last one.
        var tomorrow = (await Request(player, "Configs"))["tournaments"]!.AsArray().Select(each => (string)each!["id"]!).Last();
        Assert.NotNull(await player.Refused("TournamentRequest", Enter(tomorrow)));
        // 3 coins are less than the price of 20, and must be left untouched by the refusal.
        using (var database = server.OpenDatabase())
            database.Run($"UPDATE player SET coins = 3 WHERE id = '{player.Id}'");
        Assert.NotNull(await player.Refused("TournamentRequest", Enter(offers["sunset-cup"].Need("id"))));
        Assert.Equal((3, before.Gems), await Balance(player));
        Assert.Empty((await Request(player, "List"))["rooms"]!.AsArray());
    }

    private static async Task Until(SqliteConnection database, string condition)
    {
        while ((long)database.Value($"SELECT {condition}")! == 0)
            await Task.Delay(20);
    }

    [Fact]
    public async Task A_removed_game_is_replaced_in_open_tournaments()
    {
        await using var server = await Morning();
        var player = await Join(server, "phone");
        var before = await Offers(player);
        // Taken from a tournament that is already open and that the player pays for before the
        // game disappears.
        var gone = (string)before["sunset-cup"]["games"]![0]!["gameKey"]!;
        var room = (await Room(Request(player, "Enter", before["sunset-cup"].Need("id")))).Need("roomId");
        // Works on a copy, so that deleting and rewriting records does not affect other tests.
        var records = server.CopyRecords();
        File.Delete(Path.Combine(records, "minigamesInventory", gone + ".json"));
        // The prizes in the record change too. Players who have paid still get the old ones.
        var cups = Path.Combine(records, "tournaments.json");
        // Puts a 1 before each number of coins, so 120 becomes 1120.
        File.WriteAllText(cups, File.ReadAllText(cups).Replace("\"coins\": ", "\"coins\": 1"));
        await server.Restart(options => options with { RecordFolder = records });

        player = await server.Join("phone");
        var now = await Offers(player);
        Assert.Equal(before["sunset-cup"]["prizeTiers"]!.ToJsonString(), now["sunset-cup"]["prizeTiers"]!.ToJsonString());
        // The quotes around the key keep a longer key that merely contains it from matching.
        Assert.All(now.Values, offer => Assert.DoesNotContain($"\"{gone}\"", offer.ToJsonString()));
        // This cup must come through the restart unchanged, down to the order of its games.
        Assert.Equal(before["quick-eyes"].ToJsonString(), now["quick-eyes"].ToJsonString());
        // The room entered before the restart accepts scores for the new set of games.
        Assert.Equal(1, (int)(await Room(player.Ask("CommitTournamentTime", Entry(now["sunset-cup"], room, 900))))["entryCount"]!);
    }

    [Fact]
    public async Task Tournaments_of_today_come_back_after_the_clock_was_ahead()
    {
        await using var server = await Morning();
        var right = server.Clock.Ahead;
        var player = await Join(server, "phone");
        var cups = (await Offers(player)).Keys.Order().ToList();
        server.Clock.Ahead += TimeSpan.FromDays(40);
        // The offers are requested at the later date, so the server has worked there before the
        // clock returns. Each jump is followed by a new Join for a session that fits the time.
        Assert.Equal(cups, (await Offers(await server.Join("phone"))).Keys.Order());
        server.Clock.Ahead = right;
        Assert.Equal(cups, (await Offers(await server.Join("phone"))).Keys.Order());
    }

    [Fact]
    public async Task Two_players_meet_each_time_they_enter_the_same_cup()
    {
        await using var server = await Morning();
        var players = new[] { await Join(server, "mei"), await Join(server, "ben") };
        var cup = (await Offers(players[0]))["coffee-break"];
        for (var time = 0; time < 3; time++)
        {
            var rooms = new List<string>();
            foreach (var player in players)
                rooms.Add((await Room(Request(player, "Enter", cup.Need("id")))).Need("roomId"));
            // Rooms are compared within a round, so the pair may meet in another room an hour
            // later.
            Assert.Equal(rooms[0], rooms[1]);
            await Pass(server, TimeSpan.FromHours(1), players);
        }
    }

    [Fact]
    public async Task A_prize_can_be_claimed_for_90_days_and_is_then_paid_out()
    {
        await using var server = await Morning();
        var player = await Join(server, "phone");
        var cup = (await Offers(player))["quick-eyes"];
        var id = (await Room(Request(player, "Enter", cup.Need("id")))).Need("roomId");
        // The highest score in each game secures rank 1, on which the prize below depends.
        await player.Ask("CommitTournamentTime", Entry(cup, id, pays => pays.Highest));
        // Read after the entry is paid and before the room ends, so that the prize is the only
        // difference.
        var gems = (await Balance(player)).Gems;

        await server.Stop();
        server.Clock.Ahead += TimeSpan.FromDays(40);
        await server.Restart();
        player = await server.Join("phone");
        var room = Assert.Single((await Request(player, "List"))["rooms"]!.AsArray())!;
        Assert.Equal((id, 3, 1), ((string?)room["roomId"], (int)room["status"]!, (int)room["rank"]!));
        var known = (await Request(player, "Configs"))["tournaments"]!.AsArray().Select(each => (string)each!["id"]!);
        // The old tournament is still described after 40 days, although today's quick-eyes has
        // other games.
        Assert.Contains(cup.Need("id"), known);
        Assert.NotEqual(cup["games"]!.ToJsonString(), (await Offers(player))["quick-eyes"]["games"]!.ToJsonString());

        // 40 and 60 days make 100, past the 90 in which the prize can be claimed.
        server.Clock.Ahead += TimeSpan.FromDays(60);
        player = await server.Join("phone");
        Assert.Empty((await Request(player, "List"))["rooms"]!.AsArray());
        // A client that stayed open still shows the prize.
        await Request(player, "Claim", room: id);
        // The 2 gems arrive once: the late claim neither fails nor pays a second time.
        Assert.Equal(gems + 2, (await Balance(player)).Gems);
    }

    [Theory]
    [InlineData("sunset-cup")]
    [InlineData("masters-night")]
    public async Task Robots_get_usual_scores_whatever_the_player_scores(string name)
    {
        await using var server = await Morning();
        var player = await Join(server, "phone");
        using var database = server.OpenDatabase();
        // masters-night asks for more xp than Join gives, and the test pays for two entries.
        database.Run("UPDATE player SET xp = 100000, coins = 500 WHERE id NOT IN (SELECT player FROM robot)");
        var cup = (await Offers(player))[name];
        // Leaves out the player and the robots that have not played yet.
        async Task<List<int>> Robots(string room) =>
            [
                .. (await Standings(player, cup, room))
                    .Where(one => one["score"] != null && one.Need("userId") != player.Id)
                    .Select(one => (int)one["score"]!),
            ];

        var room = (await Room(Request(player, "Enter", cup.Need("id")))).Need("roomId");
        var usual = (int)Entry(cup, room, pays => pays.Usual)["msTaken"]!;
        // The player scores 0, and the four robots must still reach 40 to 100 % of the usual
        // total.
        await player.Ask("CommitTournamentTime", Entry(cup, room, 0));
        var first = await Robots(room);
        Assert.Equal(4, first.Count);
        Assert.All(first, score => Assert.InRange(score, usual * 0.4, usual));

        // A second entry improves the player's rank: the robots keep their scores.
        await Request(player, "Enter", cup.Need("id"));
        var better = await Room(player.Ask("CommitTournamentTime", Entry(cup, room, pays => pays.Usual)));
        Assert.Equal(1, (int)better["rank"]!);
        Assert.Equal(first, await Robots(room));
        // The day began at 00:01, so it is now 20:01 on the same day and all ten robots have
        // played.
        await Pass(server, TimeSpan.FromHours(20), player);
        var all = await Robots(room);
        Assert.Equal(10, all.Count);
        Assert.All(all, score => Assert.InRange(score, usual * 0.4, usual));
    }
}
