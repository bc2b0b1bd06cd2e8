/*
 * Posts comments below games and reads them back, to check paging, counting, limits and blocks.
 * Say builds the request for posting, and Read follows the cursor from page to page until the
 * server returns an empty one. Players have to join before server.Grow is called, because comments
 * are refused below level 4.
 */
using System.Text.Json.Nodes;

namespace Server.Tests;

public sealed class CommentTests
{
    /// <summary>
    /// The commentId stays null unless a test wants to send the same comment twice under one id.
    /// </summary>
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

    /// <summary>All comments, read page by page.</summary>
    private static async Task<List<string>> Read(Player by, string game = "reflex")
    {
        var (all, cursor) = (new List<string>(), "");
        do
        {
            // Built anew for each page, since a JSON node can have only one parent and the cursor
            // changes.
            var request = new JsonObject
            {
                ["gameId"] = game,
                ["entries"] = 50,
                ["cursor"] = cursor,
            };
            var page = await by.Ask("MinigameRequest", Player.Action("GetComments", request));
            // The content is JSON inside a JSON string, hence the second parse to reach the
            // message.
            all.AddRange(page["comments"]!.AsArray().Select(comment => (string)JsonNode.Parse((string)comment!["content"]!)!["message"]!));
            cursor = (string)page["cursor"]!;
        } while (cursor.Length > 0);
        return all;
    }

    [Fact]
    public async Task New_comments_do_not_shift_the_next_page()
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
        // The second message has quotes and markup that must come back unchanged. The third has
        // 405 characters, below the limit of 500, and comes back as "three" without its line
        // breaks.
        foreach (var message in new[] { "one", "\"}<b>two", "three" + new string('\n', 400) })
            await mei.Ask("MinigameRequest", Say(message));
        await mei.Ask("MinigameRequest", Say("elsewhere", "counting"));
        // The second call is a retry.
        for (var i = 0; i < 2; i++)
            await mei.Ask("MinigameRequest", Say("twice", "counting", "id"));

        var (first, cursor) = await Page("");
        await ben.Ask("MinigameRequest", Say("four"));
        // "four" has been posted in between. If the cursor were a mere count of two, this page
        // would begin with the second message again.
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
        // One, two, three and four; what was said below the other game does not count here.
        Assert.Equal(4, (int)counters["details"]!["commentCount"]!);
        counters = await ben.Ask(
            "MinigameRequest",
            new()
            {
                ["action"] = "GetDynamicDetails",
                ["params"] = new JsonObject { ["gameId"] = "counting" },
            }
        );
        // "elsewhere" and "twice": the retry with the same id has added nothing.
        Assert.Equal(2, (int)counters["details"]!["commentCount"]!);
    }

    [Fact]
    public async Task Comments_need_a_level_and_have_limits_per_minute_and_day()
    {
        await using var server = await TestServer.Start();
        var mei = await server.Join("mei");
        Assert.Contains("level 4", await mei.Refused("MinigameRequest", Say("hello")));
        server.Grow();
        // Blank text, one character more than the 500 allowed, and a game that does not exist.
        foreach (var refused in new[] { Say("  "), Say(new('x', 501)), Say("hello", "nogame") })
            Assert.NotNull(await mei.Refused("MinigameRequest", refused));
        // Twenty rounds of ten make 200 comments, which use up the day. The eleventh in each round
        // is refused for its speed, and 1.1 minutes later the next round may begin.
        for (var minute = 0; minute < 20; minute++)
        {
            for (var i = 0; i < 10; i++)
                await mei.Ask("MinigameRequest", Say("hello"));
            Assert.Contains("very fast", await mei.Refused("MinigameRequest", Say("hello")));
            server.Clock.Ahead += TimeSpan.FromMinutes(1.1);
        }
        // Another game than before, so the daily limit counts the player's comments in all games
        // together.
        Assert.Contains("said a lot", await mei.Refused("MinigameRequest", Say("hello", "skiing")));

        // Other players at the same address can still write.
        var sister = await server.Join("sister");
        // She joined after the first call and needs the level too.
        server.Grow();
        await sister.Ask("MinigameRequest", Say("hello"));
        server.Clock.Ahead += TimeSpan.FromDays(1);
        mei = await server.Join("mei");
        await mei.Ask("MinigameRequest", Say("hello"));
    }

    [Fact]
    public async Task A_block_hides_comments_only_from_the_player_who_blocked()
    {
        await using var server = await TestServer.Start();
        var (maker, ben) = (await server.Join("maker"), await server.Join("ben"));
        var pupils = await Task.WhenAll(Enumerable.Range(0, 30).Select(i => server.Join("pupil" + i, from: "192.0.2.5")));
        server.Grow();
        var game = await GameLabTests.Publish(maker);
        // The blocks come before any of the thirty has commented.
        foreach (var rude in pupils[..2])
            await maker.Ask("BlockListRequest", Player.Action("Add", new() { ["playerId"] = rude.Id }));
        foreach (var pupil in pupils)
            await pupil.Ask("MinigameRequest", Say("Lovely", game));

        // 30 - 2 = 28 for the maker: others at the same address stay visible to her, and Ben sees
        // all thirty.
        Assert.Equal((28, 30), ((await Read(maker, game)).Count, (await Read(ben, game)).Count));
    }
}
