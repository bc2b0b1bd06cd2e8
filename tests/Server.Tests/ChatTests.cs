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
    public async Task A_message_arrives_and_counts_as_unread_until_it_is_read()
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
            // The count is without the new message: the client adds it itself.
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
        // Ben marks messages as read while another one arrives. That one stays unread.
        await mei.Ask("ChatRequest", Chat("Send", ben, "bye"));
        await ben.Ask("ChatRequest", Chat("Read", mei, before: (long)good["ts"]!));
        Assert.Equal(1, await Unread(ben, mei));
        await ben.Ask("ChatRequest", Chat("Read", mei));
        Assert.Equal(0, await Unread(ben, mei));
    }

    [Fact]
    public async Task The_chat_list_counts_unread_messages_and_leaves_out_blocked_players()
    {
        await using var server = await TestServer.Start();
        var (mei, ben, ana, leo) = (await server.Join("mei"), await server.Join("ben"), await server.Join("ana"), await server.Join("leo"));
        server.Grow();
        await ben.Ask("ChatRequest", Chat("Send", mei, Wave));
        await ana.Ask("ChatRequest", Chat("Send", mei, Wave));
        await ana.Ask("ChatRequest", Chat("Send", mei, Wave));
        // The order needs different milliseconds.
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
            [(ana.Id, 2, false, false, 1, 0), (ben.Id, 1, true, false, 0, 1)],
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
        // Messages of blocked players do not count.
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
    public async Task A_long_conversation_comes_in_pages_without_gaps_or_repeated_messages()
    {
        await using var server = await TestServer.Start();
        var (mei, ben) = (await server.Join("mei"), await server.Join("ben"));
        server.Grow();
        await mei.Follow(ben);
        // The last messages are long, so their pages must hold fewer.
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
    public async Task Reserved_messages_unpaid_gifts_and_messages_of_blocked_players_are_refused()
    {
        await using var server = await TestServer.Start();
        var (mei, ben) = (await server.Join("mei"), await server.Join("ben"));
        server.Grow();
        foreach (var text in new[] { "", "  ", "^^week:a:1:b:2", "^^week:\u0301a:1:b:2", "^^pvp:x", "__rose", new string('x', 2001) })
            Assert.NotNull(await mei.Refused("ChatRequest", Chat("Send", ben, text)));
        Assert.NotNull(await mei.Refused("ChatRequest", Chat("Send", mei, "me")));

        async Task<int> Coins() => (int)(await mei.Call("AccountDetailsRequest"))["currency1"]!;
        var before = await Coins();
        // The second call is a retry.
        for (var i = 0; i < 2; i++)
            await mei.Ask("BuyGift", new() { ["giftKey"] = "rose", ["purchaseId"] = "one" });
        Assert.Equal(before - 10, await Coins());
        var gift = (await mei.Ask("ChatRequest", Chat("Send", ben, "__rose")))["message"]!;
        async Task<int> Opened(Player viewer, Player partner) =>
            (int)(await viewer.Ask("ChatRequest", Chat("Messages", partner)))["messages"]![0]!["vu"]!;
        Assert.Equal(0, await Opened(ben, mei));
        // The sender cannot open the gift.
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
        // A gift to a player who has blocked the sender is not sold.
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

        // A gift that was bought before the block is paid back once, even when it is sent twice.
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
    public async Task Texts_lose_their_empty_lines_and_new_players_cannot_write()
    {
        await using var server = await TestServer.Start();
        var (mei, ben) = (await server.Join("mei"), await server.Join("ben"));
        Assert.Contains("level 4", await mei.Refused("ChatRequest", Chat("Send", ben, "hello")));
        server.Grow();
        // Players who don't know each other have to play first, but may share a game.
        Assert.Contains("Complete 1 match", await mei.Refused("ChatRequest", Chat("Send", ben, "hello")));
        Assert.Equal(
            "^^game:reflex:hello",
            (string)(await mei.Ask("ChatRequest", Chat("Send", ben, "^^game:reflex:hello")))["message"]!["chr"]!
        );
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
        // Messages stored by older servers are shortened too.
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
    public async Task A_new_player_can_write_at_once_and_send_a_stranger_five_messages()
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
        await mei.Ask("MinigameRequest", Player.Action("PostComment", new() { ["gameId"] = "reflex", ["message"] = "hello" }));

        async Task<int> Write(Player from, Player to, int messages)
        {
            var arrived = 0;
            for (var i = 0; i < messages; i++)
                arrived += await from.Refused("ChatRequest", Chat("Send", to, Wave)) == null ? 1 : 0;
            return arrived;
        }
        Assert.Equal(5, await Write(mei, star, 8));
        Assert.Equal(5, await Write(ben, star, 8));
        await star.Ask("ChatRequest", Chat("Send", mei, Wave));
        Assert.Equal(8, await Write(mei, star, 8));
        await star.Follow(ben);
        Assert.Equal(8, await Write(ben, star, 8));
    }
}
