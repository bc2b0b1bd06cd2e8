using System.Text.Json.Nodes;

namespace Server.Tests;

public sealed class ChatTests
{
    private const string Wave = "::7";

    private static JsonObject Chat(string action, Player partner, string text = "", long before = 0, string? id = null) =>
        new()
        {
            ["action"] = action,
            ["recipientId"] = partner.Id,
            ["text"] = text,
            ["lastTimestamp"] = before,
            ["messageId"] = id,
        };

    private static JsonObject Text(JsonNode? message) => message!.AsObject();

    private static async Task<List<JsonObject>> Page(Player player, Player partner, long before = 0) =>
        [.. (await player.Ask("ChatRequest", Chat("Messages", partner, before: before)))["messages"]!.AsArray().Select(Text)];

    private static async Task<int> Unread(Player player, Player partner) =>
        (int)(await player.Ask("PlayerProfiles", new() { ["playerIDs"] = partner.Id }))["profiles"]![0]!["newMessageCount"]!;

    [Fact]
    public async Task A_message_reaches_the_other_player_and_counts_until_it_is_read()
    {
        await using var server = await TestServer.Start();
        var (mei, ben) = (await server.Join("mei"), await server.Join("ben"));
        server.Grow();
        await ben.Follow(mei);
        await ben.OpenSocket();

        await mei.Ask("ChatRequest", Chat("Send", ben, "hello"));
        var sent = (await mei.Ask("ChatRequest", Chat("Send", ben, "are you there?")))["message"]!;

        Assert.Equal(("are you there?", null), ((string?)sent["chr"], (string?)sent["chd"]));
        foreach (var (text, before) in new[] { ("hello", 0), ("are you there?", 1) })
        {
            var push = (await ben.Pushed("ChatMessageReceived"))["data"]!;
            Assert.Equal((mei.Id, text, 0), ((string)push["senderId"]!, (string)push["message"]!["chd"]!, (int)push["message"]!["vu"]!));
            // The game adds the new message itself.
            Assert.Equal((mei.Id, before), ((string)push["player"]!["id"]!, (int)push["player"]!["newMessageCount"]!));
        }
        Assert.Equal((2, 0), (await Unread(ben, mei), await Unread(mei, ben)));
        var list = await ben.Ask("ChatRequest", new() { ["action"] = "List" });
        Assert.Equal(
            (mei.Id, "are you there?"),
            ((string)list["chats"]![0]!["recipientId"]!, (string)list["chats"]![0]!["lastMessage"]!["chd"]!)
        );
        Assert.Equal(2, (int)list["players"]![0]!["newMessageCount"]!);
        Assert.Equal(2, (int)(await ben.Call("AccountDetailsRequest"))["scriptData"]!["profile"]!["newMessageCount"]!);

        Assert.Equal(["are you there?", "hello"], (await Page(ben, mei)).Select(message => (string)message["chd"]!));
        Assert.Equal(0, await Unread(ben, mei));
        var good = (await mei.Ask("ChatRequest", Chat("Send", ben, "good")))["message"]!;
        // He has not seen yet what crosses his reading.
        await mei.Ask("ChatRequest", Chat("Send", ben, "bye"));
        await ben.Ask("ChatRequest", Chat("Read", mei, before: (long)good["ts"]!));
        Assert.Equal(1, await Unread(ben, mei));
        await ben.Ask("ChatRequest", Chat("Read", mei));
        Assert.Equal(0, await Unread(ben, mei));
    }

    [Fact]
    public async Task A_whole_family_writes_to_somebody_who_answers()
    {
        await using var server = await TestServer.Start();
        var mei = await server.Join("mei");
        var family = new List<Player>();
        for (var i = 0; i < 8; i++)
            family.Add(await server.Join("child" + i, "203.0.113.5"));
        server.Grow();
        foreach (var child in family[..5])
            await child.Ask("ChatRequest", Chat("Send", mei, Wave));
        Assert.Contains("until some of them are answered", await family[5].Refused("ChatRequest", Chat("Send", mei, Wave)));
        foreach (var (answered, next) in family.Zip(family[5..]))
        {
            await mei.Ask("ChatRequest", Chat("Send", answered, Wave));
            await next.Ask("ChatRequest", Chat("Send", mei, Wave));
        }
    }

    /// <summary>At home she is somewhere else than those who have written, who may all be on one phone carrier's address by then.</summary>
    [Fact]
    public async Task What_a_class_writes_in_a_lesson_is_there_in_the_evening()
    {
        await using var server = await TestServer.Start();
        var mei = await server.Join("mei");
        var pupils = new List<Player>();
        for (var i = 0; i < 12; i++)
            pupils.Add(await server.Join("pupil" + i));
        server.Grow();
        foreach (var pupil in pupils)
            await pupil.Ask("ChatRequest", Chat("Send", mei, Wave));
        for (var i = 0; i < pupils.Count; i++)
            await (await server.Join("pupil" + i, "203.0.113.5")).Ask("AccountDetailsRequest");

        var list = await (await server.Join("mei", "198.51.100.7")).Ask("ChatRequest", new() { ["action"] = "List" });
        Assert.Equal(
            pupils.Select(pupil => pupil.Id).Order(),
            list["chats"]!.AsArray().Select(chat => (string)chat!["recipientId"]!).Order()
        );
    }

    [Fact]
    public async Task Everybody_in_a_list_has_what_is_his()
    {
        await using var server = await TestServer.Start();
        var (mei, ben, ana, leo) = (await server.Join("mei"), await server.Join("ben"), await server.Join("ana"), await server.Join("leo"));
        server.Grow();
        await ben.Ask("ChatRequest", Chat("Send", mei, Wave));
        await ana.Ask("ChatRequest", Chat("Send", mei, Wave));
        await ana.Ask("ChatRequest", Chat("Send", mei, Wave));
        // Not in the same thousandth of a second.
        server.Clock.Ahead += TimeSpan.FromMilliseconds(5);
        await leo.Ask("ChatRequest", Chat("Send", mei, Wave));
        await mei.Ask(
            "PingPongRequest",
            new()
            {
                ["action"] = "CreateRelationship",
                ["params"] = new JsonObject { ["opponentId"] = ben.Id },
            }
        );
        await mei.Ask(
            "BlockListRequest",
            new()
            {
                ["action"] = "Add",
                ["params"] = new JsonObject { ["playerId"] = leo.Id },
            }
        );
        await ben.Follow(ana);

        var players = (await mei.Ask("ChatRequest", new() { ["action"] = "List" }))["players"]!.AsArray();

        Assert.Equal(
            [(leo.Id, 1, false, true, 0, 0), (ana.Id, 2, false, false, 1, 0), (ben.Id, 1, true, false, 0, 1)],
            players.Select(player =>
                (
                    (string)player!["id"]!,
                    (int)player["newMessageCount"]!,
                    (bool)player["hasPingPongRelationship"]!,
                    (bool)player["chatBlocked"]!,
                    (int)player["followers"]!,
                    (int)player["following"]!
                )
            )
        );
        // Nobody reads what a blocked player wrote.
        Assert.Equal(3, (int)(await mei.Call("AccountDetailsRequest"))["scriptData"]!["profile"]!["newMessageCount"]!);
        using (var database = server.OpenDatabase())
        {
            database.Run(
                $"""
                WITH RECURSIVE n (i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 300)
                INSERT INTO player (id, pvp_id, created, coins, gems, replay_tokens) SELECT 'crowd' || i, 'P' || i, 0, 0, 0, 0 FROM n;
                INSERT INTO chat_message (one, two, at, sender, text)
                SELECT min(id, '{mei.Id}'), max(id, '{mei.Id}'), 9e12, id, 'spam' FROM player WHERE id GLOB 'crowd*';
                INSERT INTO chat (player, partner, newest, unread) SELECT '{mei.Id}', id, 9e12, 1 FROM player WHERE id GLOB 'crowd*';
                INSERT INTO block SELECT '{mei.Id}', id, 0, 0 FROM player WHERE id GLOB 'crowd*';
                """
            );
        }
        players = (await mei.Ask("ChatRequest", new() { ["action"] = "List" }))["players"]!.AsArray();
        Assert.Equal([ana.Id, ben.Id], players.Select(player => (string)player!["id"]!).Intersect([ana.Id, ben.Id]));
        Assert.Equal(3, (int)(await mei.Call("AccountDetailsRequest"))["scriptData"]!["profile"]!["newMessageCount"]!);
    }

    [Fact]
    public async Task A_long_conversation_comes_in_pages_without_a_gap_and_what_is_sent_again_is_stored_once()
    {
        await using var server = await TestServer.Start();
        var (mei, ben) = (await server.Join("mei"), await server.Join("ben"));
        server.Grow();
        await mei.Follow(ben);
        // The game lays out a page at once, however long each message is.
        static string Words(int i) => $"{i}{(i > 215 ? new string('W', 1900) : "")}";
        for (var i = 0; i < 230; i++)
        {
            if (i % 25 == 0)
                server.Clock.Ahead += TimeSpan.FromMinutes(1);
            for (var tries = 0; tries < (i % 50 == 0 ? 2 : 1); tries++)
                await (i % 3 == 0 ? ben : mei).Ask("ChatRequest", Chat("Send", i % 3 == 0 ? mei : ben, Words(i), id: $"m{i}"));
        }

        var read = new List<JsonObject>();
        while (await Page(ben, mei, (long?)read.LastOrDefault()?["ts"] ?? 0) is { Count: > 0 } page)
        {
            Assert.InRange(page.Sum(message => ((string)(message["chd"] ?? message["chr"])!).Length), 1, 12_000);
            read.AddRange(page);
        }

        Assert.Equal(Enumerable.Range(0, 230).Reverse().Select(Words), read.Select(message => (string)(message["chd"] ?? message["chr"])!));
    }

    [Fact]
    public async Task Nobody_imitates_the_server_sends_an_unpaid_gift_or_writes_to_who_blocked_him()
    {
        await using var server = await TestServer.Start();
        var (mei, ben) = (await server.Join("mei"), await server.Join("ben"));
        server.Grow();
        foreach (var text in new[] { "", "  ", "^^week:a:1:b:2", "^^week:\u0301a:1:b:2", "^^pvp:x", "__rose", new string('x', 2001) })
            Assert.NotNull(await mei.Refused("ChatRequest", Chat("Send", ben, text)));
        Assert.NotNull(await mei.Refused("ChatRequest", Chat("Send", mei, "me")));

        async Task<int> Coins() => (int)(await mei.Call("AccountDetailsRequest"))["currency1"]!;
        var before = await Coins();
        // The answer to the first was lost.
        for (var i = 0; i < 2; i++)
            await mei.Ask("BuyGift", new() { ["giftKey"] = "rose", ["purchaseId"] = "one" });
        Assert.Equal(before - 10, await Coins());
        var gift = (await mei.Ask("ChatRequest", Chat("Send", ben, "__rose")))["message"]!;
        async Task<int> Opened(Player viewer, Player partner) =>
            (int)(await viewer.Ask("ChatRequest", Chat("Messages", partner)))["messages"]![0]!["vu"]!;
        Assert.Equal(0, await Opened(ben, mei));
        // Whoever has sent it cannot open it.
        var open = Chat("Open", mei, before: (long)gift["ts"]!);
        await mei.Ask("ChatRequest", Chat("Open", ben, before: (long)gift["ts"]!));
        Assert.Equal(0, await Opened(ben, mei));
        await ben.Ask("ChatRequest", open);
        Assert.Equal(1, await Opened(ben, mei));
        Assert.NotNull(await mei.Refused("ChatRequest", Chat("Send", ben, "__rose")));
        Assert.NotNull(await mei.Refused("BuyGift", new() { ["giftKey"] = "moon" }));

        await ben.Ask(
            "BlockListRequest",
            new()
            {
                ["action"] = "Add",
                ["params"] = new JsonObject { ["playerId"] = mei.Id },
            }
        );
        Assert.NotNull(await mei.Refused("ChatRequest", Chat("Send", ben, "hello?")));
        // A gift that would not arrive is not sold either.
        before = await Coins();
        Assert.NotNull(
            await mei.Refused(
                "BuyGift",
                new()
                {
                    ["giftKey"] = "rose",
                    ["recipientId"] = ben.Id,
                    ["purchaseId"] = "two",
                }
            )
        );
        Assert.Equal(before, await Coins());

        // One that was bought before the block is paid back, however often it is sent.
        await ben.Ask(
            "BlockListRequest",
            new()
            {
                ["action"] = "Remove",
                ["params"] = new JsonObject { ["playerId"] = mei.Id },
            }
        );
        await mei.Ask(
            "BuyGift",
            new()
            {
                ["giftKey"] = "rose",
                ["recipientId"] = ben.Id,
                ["purchaseId"] = "three",
            }
        );
        await ben.Ask(
            "BlockListRequest",
            new()
            {
                ["action"] = "Add",
                ["params"] = new JsonObject { ["playerId"] = mei.Id },
            }
        );
        for (var i = 0; i < 2; i++)
            Assert.NotNull(await mei.Refused("ChatRequest", Chat("Send", ben, "__rose", id: "late")));
        Assert.Equal(before, await Coins());
        Assert.Single(await Page(ben, mei));
    }

    [Fact]
    public async Task Nobody_buries_a_conversation_and_newcomers_only_read()
    {
        await using var server = await TestServer.Start();
        var (mei, ben) = (await server.Join("mei"), await server.Join("ben"));
        Assert.Contains("level 4", await mei.Refused("ChatRequest", Chat("Send", ben, "hello")));
        server.Grow();
        // Players who don't know each other have to play first, but may share a game.
        Assert.Contains("Complete 1 match", await mei.Refused("ChatRequest", Chat("Send", ben, "hello")));
        Assert.Equal("^^game:reflex:hello", (string)(await mei.Ask("ChatRequest", Chat("Send", ben, "^^game:reflex:hello")))["message"]!["chr"]!);
        await ben.Follow(mei);
        foreach (
            var (text, read) in new[]
            {
                ("one\r\n\u2028\v \n\u200b\n\n\ntwo\n\n\n", "one\n\ntwo"),
                ("Zoe" + string.Concat(Enumerable.Repeat("\u0308\u200d", 40)) + "!", "Zoe\u0308\u200d\u0308\u200d\u0308!"),
                (
                    string.Concat(Enumerable.Range(1, 30).Select(i => $"{i}\n")),
                    string.Join('\n', Enumerable.Range(1, 20)) + " 21 22 23 24 25 26 27 28 29 30"
                ),
            }
        )
        {
            Assert.Equal(read, (string)(await mei.Ask("ChatRequest", Chat("Send", ben, text)))["message"]!["chr"]!);
            Assert.Equal(read, (string)(await Page(ben, mei))[0]["chd"]!);
        }
        Assert.NotNull(await mei.Refused("ChatRequest", Chat("Send", ben, "\u200b\u3164\n\u2800")));
        // What is there from before is no longer either.
        using (var database = server.OpenDatabase())
            database.Run("UPDATE chat_message SET text = 'a' || replace(hex(zeroblob(900)), '0', char(10)) || 'b'");
        Assert.All(await Page(ben, mei), message => Assert.Equal("a\n\nb", (string)message["chd"]!));

        foreach (var name in new[] { "\u200b", "\u3164 \u2800", "\u0301" })
            Assert.NotNull(await mei.Refused("ChangeUserDetailsRequest", new() { ["displayName"] = name }));
        foreach (var name in new[] { "Mei\uFFFELi", "Mei\n\n\nLi" })
        {
            await mei.Ask("ChangeUserDetailsRequest", new() { ["displayName"] = name });
            Assert.Equal(
                "Mei Li",
                (string)(await ben.Ask("PlayerProfiles", new() { ["playerIDs"] = mei.Id }))["profiles"]![0]!["displayName"]!
            );
        }
    }

    [Fact]
    public async Task Made_up_rounds_open_no_chat_at_once_and_many_new_players_cannot_bury_one()
    {
        await using var server = await TestServer.Start();
        var star = await server.Join("star");
        server.Grow();
        var (mei, ben) = (await server.Join("mei"), await server.Join("ben"));
        foreach (var guest in new[] { mei, ben })
        {
            for (var i = 0; i < 12; i++)
                await guest.Play("reflex", 100);
        }
        Assert.Contains("in a minute", await mei.Refused("ChatRequest", Chat("Send", star, Wave)));
        var comment = Player.Action("PostComment", new() { ["gameId"] = "reflex", ["message"] = "spam" });
        Assert.Contains("in a minute", await mei.Refused("MinigameRequest", comment));

        // Whoever has really played so much is let in without having noticed anything.
        server.Clock.Ahead += TimeSpan.FromMinutes(1);
        await mei.Ask("MinigameRequest", comment);
        async Task<int> Write(Player from, Player to, int messages)
        {
            var arrived = 0;
            for (var i = 0; i < messages; i++)
                arrived += await from.Refused("ChatRequest", Chat("Send", to, Wave)) == null ? 1 : 0;
            return arrived;
        }
        Assert.Equal(5, await Write(mei, star, 8));
        // What one has used up is still there for another.
        Assert.Equal(5, await Write(ben, star, 8));
        await star.Ask("ChatRequest", Chat("Send", mei, Wave));
        Assert.Equal(8, await Write(mei, star, 8));

        server.Clock.Ahead += TimeSpan.FromMinutes(1);
        var strangers = new List<Player>();
        for (var i = 0; i < 22; i++)
            strangers.Add(await server.Join($"stranger{i}"));
        var reached = 0;
        foreach (var stranger in strangers)
        {
            server.Clock.Ahead += TimeSpan.FromSeconds(1);
            reached += await Write(mei, stranger, 1);
        }
        Assert.Equal(20, reached);
        // Those who want to hear of her do.
        await strangers[21].Follow(mei);
        Assert.Equal(8, await Write(mei, strangers[21], 8));

        // Nobody is less of a stranger for having come yesterday, and of them all together only some reach the same player.
        server.Clock.Ahead += TimeSpan.FromDays(1);
        mei = await server.Join("mei");
        Assert.Equal(5, await Write(mei, strangers[20], 8));
        var crowd = await Task.WhenAll(Enumerable.Range(0, 32).Select(i => server.Join($"crowd{i}")));
        server.Grow();
        reached = 0;
        foreach (var guest in crowd)
            reached += await Write(guest, star, 1);
        Assert.Equal(30, reached);
        // Whoever is blocked makes no room for the next one, who may be the same.
        star = await server.Join("star");
        await star.Ask("BlockListRequest", Player.Action("Add", new() { ["playerId"] = crowd[0].Id }));
        Assert.Equal(0, await Write(crowd[30], star, 1));
        // Those at her own place keep nobody elsewhere from writing.
        var friend = await server.Join("friend", "198.51.100.7");
        server.Grow();
        Assert.Equal(1, await Write(friend, star, 1));
    }

    /// <summary>Some write every day, from a handful of places.</summary>
    [Fact]
    public async Task Strangers_keep_neither_others_nor_friends_from_a_player()
    {
        await using var server = await TestServer.Start();
        var (star, friend, newcomer) = (await server.Join("star"), await server.Join("friend"), await server.Join("newcomer", "192.0.2.1"));
        var crowd = new List<Player>();
        for (var i = 0; i < 30; i++)
        {
            // Once they have been where she is.
            await server.Join("crowd" + i);
            crowd.Add(await server.Join("crowd" + i, $"203.0.113.{i % 5}"));
        }
        server.Grow();
        await friend.Ask("ChatRequest", Chat("Send", star, Wave));
        await star.Ask("ChatRequest", Chat("Send", friend, "Sure"));
        var reached = 0;
        foreach (var one in crowd)
            reached += await one.Refused("ChatRequest", Chat("Send", star, Wave)) == null ? 1 : 0;
        Assert.Equal(25, reached);
        await newcomer.Ask("ChatRequest", Chat("Send", star, Wave));

        using (var database = server.OpenDatabase())
        {
            database.Run(
                $"""
                CREATE TEMP TABLE late AS WITH n AS (SELECT 1 AS i UNION ALL SELECT i + 1 FROM n WHERE i < 300) SELECT '~' || i AS id FROM n;
                INSERT INTO player (id, pvp_id, created, coins, gems, replay_tokens) SELECT id, id, 0, 0, 0, 0 FROM late;
                INSERT INTO chat_message (one, two, at, sender, text) SELECT '{star.Id}', id, 4000000000000, id, 'spam' FROM late;
                INSERT INTO chat (player, partner, newest) SELECT '{star.Id}', id, 4000000000000 FROM late;
                """
            );
        }
        var list = (await star.Ask("ChatRequest", new() { ["action"] = "List" }))["chats"]!.AsArray();
        Assert.Contains(friend.Id, list.Select(chat => (string?)chat!["recipientId"]));
        Assert.Equal(101, list.Count);
    }

    /// <summary>Some a day may write from each address, and in two weeks away they are a heap that nobody finds his friends behind.</summary>
    [Fact]
    public async Task Whoever_comes_back_finds_the_friends_among_the_strangers()
    {
        await using var server = await TestServer.Start();
        var (star, friend, newcomer) = (await server.Join("star"), await server.Join("friend"), await server.Join("newcomer", "192.0.2.1"));
        var classmate = await server.Join("classmate");
        var crowd = new List<Player>();
        for (var i = 0; i < 28; i++)
            crowd.Add(await server.Join("crowd" + i, $"203.0.113.{i % 2}"));
        server.Grow();
        await star.Ask("ChatRequest", Chat("Send", friend, Wave));
        await friend.Ask("ChatRequest", Chat("Send", star, "Sure"));
        server.Clock.Ahead = TimeSpan.FromMinutes(1);
        await newcomer.Ask("ChatRequest", Chat("Send", star, Wave));
        server.Clock.Ahead = TimeSpan.FromMinutes(2);
        await classmate.Ask("ChatRequest", Chat("Send", star, Wave));
        for (var i = 0; i < crowd.Count; i++)
        {
            server.Clock.Ahead = TimeSpan.FromDays(1 + i / 4) + TimeSpan.FromMinutes(i);
            var one = await server.Join("crowd" + i, $"203.0.113.{i % 2}");
            await one.Ask("ChatRequest", Chat("Send", star, Wave));
        }

        star = await server.Join("star");
        string[] others = [classmate.Id, newcomer.Id, friend.Id];
        Assert.Equal([.. crowd[18..].Select(one => one.Id).Reverse(), .. others], await List());
        // The second who is blocked takes along those who are where he is.
        foreach (var one in new[] { crowd[27], crowd[25] })
            await star.Ask("BlockListRequest", Player.Action("Add", new() { ["playerId"] = one.Id }));
        Assert.Equal([.. crowd[18..].Where((_, i) => i % 2 == 0).Select(one => one.Id).Reverse(), .. others], await List());

        // Where she is a whole class may write in a day, and so do patient guests.
        Come(300, "~");
        var list = await List();
        Assert.Superset(others.ToHashSet(), list.ToHashSet());
        Assert.Equal(59, list.Count(id => id[0] == '~'));
        // Whom she has answered is there however many come.
        Come(2500, "*");
        Assert.Contains(friend.Id, await List());

        void Come(int many, string mark)
        {
            using var database = server.OpenDatabase();
            database.Run(
                $"""
                CREATE TEMP TABLE late AS
                    WITH n AS (SELECT 1 AS i UNION ALL SELECT i + 1 FROM n WHERE i < {many}) SELECT '{mark}' || i AS id FROM n;
                INSERT INTO player (id, pvp_id, created, coins, gems, replay_tokens) SELECT id, id, unixepoch() * 2000, 0, 0, 0 FROM late;
                INSERT INTO player_place SELECT id, place FROM late, player_place WHERE player = '{star.Id}';
                INSERT INTO chat_message (one, two, at, sender, text) SELECT min(id, '{star.Id}'), max(id, '{star.Id}'), 4000000000000, id, 'spam' FROM late;
                INSERT INTO chat (player, partner, newest, near) SELECT '{star.Id}', id, 4000000000000, 1 FROM late;
                """
            );
        }

        async Task<List<string>> List() =>
            [
                .. (await star.Ask("ChatRequest", new() { ["action"] = "List" }))["chats"]!
                    .AsArray()
                    .Select(chat => (string)chat!["recipientId"]!),
            ];
    }
}
