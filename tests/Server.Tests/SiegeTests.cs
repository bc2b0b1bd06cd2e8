/*
 * Sets a crowd of players joined from one address against players with addresses of their own, and
 * prints how the latter fare. The tests assert nothing: their result is the text they write, which
 * a person has to read. Each one starts its own server, joins both groups, moves the clock or
 * edits player rows where needed, and then lets the crowd act around the others. Tournament calls
 * go through the helpers of TournamentTests, so a change to those changes what is measured here.
 */
using System.Text.Json.Nodes;
using Velmora.Server;

namespace Server.Tests;

public sealed class SiegeTests(ITestOutputHelper output)
{
    /// <summary>
    /// Passed to Join for the crowd, so that the server sees its members as coming from one place.
    /// </summary>
    private const string Crowded = "203.0.113.5";

    [Fact]
    public async Task Cups()
    {
        await using var server = await TestServer.Start();
        var now = server.Clock.GetUtcNow();
        // Sets the clock to one minute past the next midnight UTC. At 15:00 that is 9 h 1 min
        // ahead, which leaves nearly a full day for the four cups below.
        server.Clock.Ahead = now.UtcDateTime.Date.AddDays(1).AddMinutes(1) - now.UtcDateTime;
        var crowd = new List<Player>();
        for (var i = 0; i < 28; i++)
            crowd.Add(await server.Join("crowd" + i, Crowded));
        var honest = new List<Player>();
        for (var i = 0; i < 5; i++)
            honest.Add(await server.Join("honest" + i, "198.51.100." + i));
        // Gives the players the xp and coins to enter the cups repeatedly, and makes their
        // accounts 30 days older: created is in milliseconds, 86400000 to a day. Robots keep their
        // rows.
        using (var database = server.OpenDatabase())
            database.Run("UPDATE player SET xp = 430, coins = 500, created = created - 86400000 * 30 WHERE id NOT IN (SELECT player FROM robot)");
        foreach (var name in new[] { "coffee-break", "quick-eyes", "sunset-cup", "open-air" })
        {
            var cup = (await TournamentTests.Offers(honest[0]))[name];
            // A share of 1 plays the usual score of each game. Above 1 it merely selects the
            // highest score, so 2 does not mean double.
            async Task Play(Player player, double share)
            {
                var room = (await TournamentTests.Room(TournamentTests.Request(player, "Enter", cup.Need("id")))).Need("roomId");
                var entry = TournamentTests.Entry(cup, room, 0);
                var total = 0;
                foreach (var game in cup["games"]!.AsArray().Select(game => game!["gameKey"]!.GetValue<string>()))
                {
                    var (usual, highest) = TestServer.Pays(game);
                    var score = share > 1 ? highest : (int)(usual * share);
                    entry["gameTimes"]![game] = score;
                    total += score;
                }
                entry["msTaken"] = total;
                await player.Ask("CommitTournamentTime", entry);
                var standings = await TournamentTests.Standings(player, cup, room);
                // FindIndex returns -1 for a missing player, so a printed rank of 0 means that the
                // player is not in the standings.
                if (share <= 1)
                    output.WriteLine($"{name}: honest is {standings.FindIndex(e => e.Need("userId") == player.Id) + 1} of {standings.Count}");
            }
            // Before the others, in the middle, after.
            await Play(honest[0], 1);
            foreach (var one in crowd.Take(14))
                await Play(one, 2);
            await Play(honest[1], 1);
            foreach (var one in crowd.Skip(14))
                await Play(one, 2);
            await Play(honest[2], 1);
            await Play(honest[0], 1);
        }
    }

    [Fact]
    public async Task LeaguesAndXp()
    {
        await using var server = await TestServer.Start();
        var now = server.Clock.GetUtcNow();
        // Days until the next Monday, from 1 to 7. Wednesday is 3, so 7 - (3 + 6) % 7 = 5. On a
        // Monday it gives 7, not 0, so the clock lands at the start of a new week.
        var days = 7 - ((int)now.DayOfWeek + 6) % 7;
        server.Clock.Ahead += now.UtcDateTime.Date.AddDays(days).AddSeconds(5) - now.UtcDateTime;
        var crowd = new List<Player>();
        for (var i = 0; i < 28; i++)
            crowd.Add(await server.Join("crowd" + i, Crowded));
        var honest = await server.Join("honest", "198.51.100.1");
        using (var database = server.OpenDatabase())
            database.Run("UPDATE player SET xp = 5000, division = 3, created = created - 86400000 * 30 WHERE id NOT IN (SELECT player FROM robot)");
        server.Clock.Ahead += TimeSpan.FromHours(1);
        // Joining again with the same device names continues the same players, now with sessions
        // that begin after the jump.
        crowd = [.. await Task.WhenAll(Enumerable.Range(0, 28).Select(i => server.Join("crowd" + i, Crowded)))];
        honest = await server.Join("honest", "198.51.100.1");
        for (var i = 0; i < 30; i++)
            await honest.Play("reflex", 500);
        // Everyone scores 500 a round, but each of the crowd plays 31 rounds against 30, which
        // puts all 28 just ahead.
        foreach (var one in crowd)
        {
            for (var i = 0; i < 31; i++)
                await one.Play("reflex", 500);
        }
        output.WriteLine((await honest.Ask("AccountDetailsRequest"))["leagueData"]!.ToJsonString());
        now = server.Clock.GetUtcNow();
        // The clock stands on a Monday, so seven days from its midnight is the next one. The
        // second output shows the league after the week has changed.
        server.Clock.Ahead += now.UtcDateTime.Date.AddDays(7).AddSeconds(5) - now.UtcDateTime;
        honest = await server.Join("honest", "198.51.100.1");
        output.WriteLine((await honest.Ask("AccountDetailsRequest"))["leagueData"]!.ToJsonString());
    }

    [Fact]
    public async Task Somebody_new()
    {
        await using var server = await TestServer.Start();
        var honest = await server.Join("honest", "198.51.100.1");
        var friends = new HashSet<string>();
        for (var i = 0; i < 20; i++)
        {
            var friend = await server.Join("friend" + i, "198.51.101." + i);
            await friend.Ask("ChangeUserDetailsRequest", new() { ["displayName"] = "Friend" + i });
            await friend.Ask("AccountDetailsRequest");
            friends.Add(friend.Id);
        }
        for (var hour = 0; hour < 12; hour++)
        {
            for (var i = 0; i < 30; i++)
            {
                // The device name contains the hour, so each round brings 30 new guests, 360 in
                // the end.
                var guest = await server.Join($"crowd{hour}.{i}", Crowded);
                // The first 20 guests of each round take the same names as the friends. That is
                // why the count below goes by id.
                await guest.Ask("ChangeUserDetailsRequest", new() { ["displayName"] = "Friend" + i });
                await guest.Ask("AccountDetailsRequest");
            }
            server.Clock.Ahead += TimeSpan.FromHours(1.01);
        }
        honest = await server.Join("honest", "198.51.100.1");
        for (var times = 0; times < 5; times++)
        {
            var found = (await honest.Ask("RequestPVPMatches", new() { ["minigameInfo"] = new JsonObject { ["minigame"] = "reflex" } }))["matches"]!.AsArray();
            output.WriteLine($"{found.Count(id => friends.Contains((string)id!))} of {found.Count} are people");
        }
    }

    [Fact]
    public async Task Invitations()
    {
        await using var server = await TestServer.Start();
        var honest = new List<Player>();
        for (var i = 0; i < 100; i++)
            honest.Add(await server.Join("honest" + i, "198.51.100." + i));
        var crowd = new List<Player>();
        for (var i = 0; i < 26; i++)
            crowd.Add(await server.Join("crowd" + i, Crowded));
        server.Grow();
        server.Clock.Ahead += TimeSpan.FromMinutes(30);
        var (sent, refused) = (0, "");
        for (var i = 0; i < 500; i++)
        {
            // Each sender makes 20 attempts, so crowd[0] to crowd[24] take part. The targets
            // repeat after 100, which gives each honest player five attempts from different
            // senders: honest[0] is tried by crowd 0, 5, 10, 15 and 20.
            var one = crowd[i / 20];
            var made = await one.Call("PingPongRequest", Player.Action("CreateRelationship", new() { ["opponentId"] = honest[i % 100].Id }));
            // A refusal is a result here, not a failure: its text is kept for the output and the
            // loop goes on.
            if (made["error"] != null) { refused = made["error"]!.ToJsonString(); continue; }
            var id = (string)made["scriptData"]!["relationships"]![0]!["relationshipId"]!;
            var picked = await one.Ask("PingPongRequest", Player.Action("PickGame", new() { ["relationshipId"] = id, ["minigame"] = "reflex" }));
            await one.Ask("PingPongRequest", Player.Action("SubmitScore", new() { ["pingPongGameId"] = (string)picked["pingPongGames"]![0]!["pingPongGameId"]!, ["score"] = 1 }));
            sent++;
        }
        var lockedOut = 0;
        for (var i = 0; i < 100; i++)
        {
            // The invitations form a ring: player 99 invites player 0.
            var made = await honest[i].Call("PingPongRequest", Player.Action("CreateRelationship", new() { ["opponentId"] = honest[(i + 1) % 100].Id }));
            if (made["error"] != null) { lockedOut++; refused = made["error"]!.ToJsonString(); }
        }
        output.WriteLine($"{sent} sent; {lockedOut} of 100 honest ones cannot invite their neighbour: {refused}");
        var found = (await honest[0].Ask("RequestPVPMatches"))["matches"]!.AsArray();
        output.WriteLine($"somebody new: {found.Count(id => honest.Any(h => h.Id == (string)id!))} honest of {found.Count}");

        // Chat
        var written = 0;
        // 26 senders with 10 messages each make 260. The index wraps at 26, so each recipient is
        // written to ten times, by ten different senders.
        for (var i = 0; i < 26; i++)
            for (var k = 0; k < 10; k++)
                if ((await crowd[i].Call("ChatRequest", new() { ["action"] = "Send", ["recipientId"] = honest[(i * 10 + k) % 26].Id, ["text"] = "hi" }))["error"] == null) written++;
        var silent = 0;
        // honest[99] is not among the 26 recipients above, so its messages show what the crowd has
        // left open for others.
        for (var i = 0; i < 26; i++)
            if ((await honest[99].Call("ChatRequest", new() { ["action"] = "Send", ["recipientId"] = honest[i].Id, ["text"] = "hi" }))["error"] is { } error) { silent++; refused = error.ToJsonString(); }
        output.WriteLine($"{written} written; {silent} of 26 take no message of a stranger: {refused}");
    }
}
