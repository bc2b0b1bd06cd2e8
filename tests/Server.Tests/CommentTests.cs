using System.Text.Json.Nodes;

namespace Server.Tests;

public sealed class CommentTests
{
    private static JsonObject Say(string message, string game = "reflex", string? id = null) =>
        new()
        {
            ["action"] = "PostComment",
            ["params"] = new JsonObject
            {
                ["gameId"] = game,
                ["message"] = message,
                ["commentId"] = id,
            },
        };

    /// <summary>What somebody finds who reads on to the end.</summary>
    private static async Task<List<string>> Read(Player by, string game = "reflex")
    {
        var (all, cursor) = (new List<string>(), "");
        do
        {
            var request = new JsonObject
            {
                ["gameId"] = game,
                ["entries"] = 50,
                ["cursor"] = cursor,
            };
            var page = await by.Ask("MinigameRequest", Player.Action("GetComments", request));
            all.AddRange(page["comments"]!.AsArray().Select(comment => (string)JsonNode.Parse((string)comment!["content"]!)!["message"]!));
            cursor = (string)page["cursor"]!;
        } while (cursor.Length > 0);
        return all;
    }

    [Fact]
    public async Task Comments_come_page_by_page_and_new_ones_move_nothing()
    {
        await using var server = await TestServer.Start();
        var (mei, ben) = (await server.Join("mei"), await server.Join("ben"));
        server.Grow();
        async Task<(string[] Messages, string Cursor)> Page(string cursor)
        {
            var reply = await ben.Ask(
                "MinigameRequest",
                new()
                {
                    ["action"] = "GetComments",
                    ["params"] = new JsonObject
                    {
                        ["gameId"] = "reflex",
                        ["entries"] = 2,
                        ["cursor"] = cursor,
                    },
                }
            );
            return (
                [.. reply["comments"]!.AsArray().Select(comment => (string)JsonNode.Parse((string)comment!["content"]!)!["message"]!)],
                (string)reply["cursor"]!
            );
        }
        foreach (var message in new[] { "one", "\"}<b>two", "three" + new string('\n', 400) })
            await mei.Ask("MinigameRequest", Say(message));
        await mei.Ask("MinigameRequest", Say("elsewhere", "counting"));
        // The reply was lost.
        for (var i = 0; i < 2; i++)
            await mei.Ask("MinigameRequest", Say("twice", "counting", "id"));

        var (first, cursor) = await Page("");
        await ben.Ask("MinigameRequest", Say("four"));
        var (second, end) = await Page(cursor);

        Assert.Equal(["three", "\"}<b>two"], first);
        Assert.Equal(["one"], second);
        Assert.Equal("", end);
        var counters = await ben.Ask(
            "MinigameRequest",
            new()
            {
                ["action"] = "GetDynamicDetails",
                ["params"] = new JsonObject { ["gameId"] = "reflex" },
            }
        );
        Assert.Equal(4, (int)counters["details"]!["commentCount"]!);
        counters = await ben.Ask(
            "MinigameRequest",
            new()
            {
                ["action"] = "GetDynamicDetails",
                ["params"] = new JsonObject { ["gameId"] = "counting" },
            }
        );
        Assert.Equal(2, (int)counters["details"]!["commentCount"]!);
    }

    [Fact]
    public async Task Nobody_floods_a_game()
    {
        await using var server = await TestServer.Start();
        var mei = await server.Join("mei");
        Assert.Contains("level 4", await mei.Refused("MinigameRequest", Say("hello")));
        server.Grow();
        foreach (var refused in new[] { Say("  "), Say(new('x', 501)), Say("hello", "nogame") })
            Assert.NotNull(await mei.Refused("MinigameRequest", refused));
        for (var minute = 0; minute < 20; minute++)
        {
            for (var i = 0; i < 10; i++)
                await mei.Ask("MinigameRequest", Say("hello"));
            Assert.Contains("very fast", await mei.Refused("MinigameRequest", Say("hello")));
            server.Clock.Ahead += TimeSpan.FromMinutes(1.1);
        }
        Assert.Contains("said a lot", await mei.Refused("MinigameRequest", Say("hello", "skiing")));

        // Nobody else at her place has said too much with that.
        var sister = await server.Join("sister");
        server.Grow();
        await sister.Ask("MinigameRequest", Say("hello"));
        server.Clock.Ahead += TimeSpan.FromDays(1);
        mei = await server.Join("mei");
        await mei.Ask("MinigameRequest", Say("hello"));
    }

    [Fact]
    public async Task However_long_a_crowd_goes_on_it_buries_no_comments_nor_those_at_its_place()
    {
        const string crowded = "198.51.100.1";
        await using var server = await TestServer.Start();
        for (var day = 0; day < 2; day++)
        {
            var (mei, pupil) = (await server.Join("mei"), await server.Join("pupil", crowded));
            var crowd = await Task.WhenAll(Enumerable.Range(0, 6).Select(i => server.Join("guest" + i, crowded)));
            server.Grow();
            if (day == 0)
            {
                await mei.Ask("MinigameRequest", Say("A hint"));
                await pupil.Ask("MinigameRequest", Say("Another hint"));
            }
            foreach (var guest in crowd)
            {
                for (var i = 0; i < 10; i++)
                    await guest.Ask("MinigameRequest", Say("Buh"));
            }
            server.Clock.Ahead += TimeSpan.FromDays(1);
        }

        var ben = await server.Join("ben");
        var seen = await Read(ben);
        Assert.Equal(31, seen.Count);
        Assert.Contains("A hint", seen);
        Assert.Contains("Another hint", seen);
        // Those at the same place and their friends read all.
        Assert.Equal(122, (await Read(await server.Join("pupil", crowded))).Count);
        var first = (await server.Join("guest0", crowded)).Id;
        await ben.Ask("UpdateFavoritePlayers", new() { ["action"] = "add", ["playerIds"] = new JsonArray(first) });
        Assert.InRange((await Read(ben)).Count, 31 + 15, 31 + 16);
    }

    [Fact]
    public async Task Those_who_write_every_day_from_one_place_are_few_on_a_page()
    {
        await using var server = await TestServer.Start();
        var cursor = "";
        async Task<string[]> Page(Player by, string after = "", int entries = 4)
        {
            var request = new JsonObject
            {
                ["gameId"] = "reflex",
                ["entries"] = entries,
                ["cursor"] = after,
            };
            var page = await by.Ask("MinigameRequest", Player.Action("GetComments", request));
            cursor = (string)page["cursor"]!;
            return [.. page["comments"]!.AsArray().Select(comment => (string)JsonNode.Parse((string)comment!["content"]!)!["message"]!)];
        }
        for (var day = 0; day < 4; day++)
        {
            var (honest, first, second) = (
                await server.Join("honest" + day, "203.0.113." + day),
                await server.Join("first", "198.51.100.1"),
                await server.Join("second", "198.51.100.1")
            );
            server.Grow();
            if (day < 2)
                await honest.Ask("MinigameRequest", Say("A hint " + day));
            await first.Ask("MinigameRequest", Say($"Buh {day}"));
            await second.Ask("MinigameRequest", Say($"Bah {day}"));
            // With room for all of them nobody is left out.
            if (day == 0)
                Assert.Equal(["Bah 0", "Buh 0", "A hint 0"], await Page(honest));
            server.Clock.Ahead += TimeSpan.FromDays(1);
        }
        // Whoever reads on finds all.
        var reader = await server.Join("reader", "192.0.2.1");
        Assert.Equal(["Bah 3", "Buh 3", "A hint 1", "A hint 0"], await Page(reader));
        Assert.Equal(["Bah 2", "Buh 2", "Bah 1", "Buh 1"], await Page(reader, cursor));
        Assert.Equal(["Bah 0", "Buh 0"], await Page(reader, cursor));
        Assert.Equal(["Bah 3", "Buh 3", "Bah 2", "Buh 2"], await Page(await server.Join("first", "198.51.100.1")));

        // Somebody at the next desk who came this week is a stranger like any other.
        var neighbour = await server.Join("neighbour", "198.51.100.1");
        using (var database = server.OpenDatabase())
            database.Run($"UPDATE player SET created = iif(id = '{neighbour.Id}', 0, created + 7 * 86400000)");
        Assert.Equal(["Bah 3", "Buh 3", "A hint 1", "A hint 0"], await Page(neighbour));
        Assert.Equal(["Bah 3", "A hint 1", "A hint 0"], await Page(neighbour, entries: 3));
    }

    [Fact]
    public async Task A_crowd_that_was_at_a_school_before_leaves_its_new_pupils_a_page()
    {
        const string school = "198.51.100.1";
        await using var server = await TestServer.Start();
        Task<Player[]> Crowd() => Task.WhenAll(Enumerable.Range(0, 25).Select(i => server.Join("guest" + i, school)));
        await Crowd();
        server.Clock.Ahead = TimeSpan.FromDays(14);
        var pupil = await server.Join("pupil", school);
        var others = await Task.WhenAll(Enumerable.Range(0, 15).Select(i => server.Join("other" + i, "203.0.113." + i)));
        server.Grow();
        foreach (var one in others.Concat(await Crowd()))
            await one.Ask("MinigameRequest", Say(others.Contains(one) ? "A hint" : "Buh"));
        var page = await pupil.Ask("MinigameRequest", Player.Action("GetComments", new() { ["gameId"] = "reflex", ["entries"] = 20 }));
        Assert.Equal(15, page["comments"]!.AsArray().Count(comment => ((string)comment!["content"]!).Contains("A hint")));
    }

    [Fact]
    public async Task A_maker_answers_everybody_who_says_something_about_his_game()
    {
        await using var server = await TestServer.Start();
        var (mei, ben) = (await server.Join("mei"), await server.Join("ben", from: "203.0.113.5"));
        await mei.Call("AccountDetailsRequest");
        server.Grow();
        var game = await GameLabTests.Publish(mei);
        for (var i = 0; i < 35; i++)
        {
            await mei.Ask("MinigameRequest", Say("Thank you!", game));
            server.Clock.Ahead += TimeSpan.FromSeconds(10);
        }
        Assert.Equal(35, (await Read(ben, game)).Count);

        // Also below a game of which the whole world speaks.
        var eve = await server.Join("eve", from: "192.0.2.5");
        using (var database = server.OpenDatabase())
        {
            database.Run(
                $"""
                WITH RECURSIVE n (i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 3200)
                INSERT INTO comment (game, player, at, message, place) SELECT '{game}', '{eve.Id}', 1, 'What a bad game', i FROM n;
                """
            );
        }
        var seen = await Read(ben, game);
        Assert.Equal((35, 3000), (seen.Count(message => message == "Thank you!"), seen.Count(message => message != "Thank you!")));

        // Whom she keeps away speaks to nobody below it.
        await mei.Ask("BlockListRequest", Player.Action("Add", new() { ["playerId"] = eve.Id }));
        Assert.Equal(35, (await Read(ben, game)).Count);
        // To her it looks as before.
        Assert.Contains("What a bad game", await Read(eve, game));
    }

    [Fact]
    public async Task A_maker_reads_at_home_what_a_whole_class_has_said()
    {
        await using var server = await TestServer.Start();
        var mei = await server.Join("mei");
        var pupils = await Task.WhenAll(Enumerable.Range(0, 30).Select(i => server.Join("pupil" + i, from: "192.0.2.5")));
        server.Grow();
        var game = await GameLabTests.Publish(mei);
        foreach (var pupil in pupils)
            await pupil.Ask("MinigameRequest", Say("Lovely", game));

        Assert.Equal(30, (await Read(mei, game)).Count);
    }

    [Fact]
    public async Task A_class_but_no_crowd_speaks_below_the_games_of_a_maker_and_a_fan_below_all_of_them()
    {
        await using var server = await TestServer.Start();
        var mei = await server.Join("mei");
        var fan = await server.Join("fan", from: "203.0.113.5");
        var crowd = await Task.WhenAll(Enumerable.Range(0, 32).Select(i => server.Join("guest" + i, from: "192.0.2.5")));
        var neighbour = await server.Join("neighbour", from: "192.0.2.5");
        server.Grow();
        using (var database = server.OpenDatabase())
            database.Run($"UPDATE player SET created = created - 7 * 86400000 WHERE id = '{neighbour.Id}'");
        var games = new List<string>();
        foreach (var guests in crowd.Chunk(8))
        {
            games.Add(await GameLabTests.Publish(mei));
            foreach (var guest in guests)
                await guest.Ask("MinigameRequest", Say("Buh", games[^1]));
            await fan.Ask("MinigameRequest", Say("Lovely", games[^1]));
        }
        await neighbour.Ask("MinigameRequest", Say("A hint", games[^1]));

        var seen = new List<string>();
        foreach (var game in games)
        {
            var page = await mei.Ask("MinigameRequest", Player.Action("GetComments", new() { ["gameId"] = game, ["entries"] = 50 }));
            seen.AddRange(page["comments"]!.AsArray().Select(comment => (string)comment!["senderId"]!));
        }

        Assert.Equal(4, seen.Count(id => id == fan.Id));
        Assert.Contains(neighbour.Id, seen);
        Assert.Equal(30, seen.Count(id => id != fan.Id && id != neighbour.Id));
    }
}
