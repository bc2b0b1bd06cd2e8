/*
 * Exercises following, blocking and reporting between players by sending requests to a test server
 * and reading the effect back through other requests, the log or the database. Each test starts
 * its own server and joins its players by name, so no state passes from one test to the next.
 * Where the order of a list matters, the test moves the server's clock between two follows,
 * because the expected lists run from the newest follow to the oldest.
 */
using System.Text.Json.Nodes;

namespace Server.Tests;

public sealed class FollowTests
{
    [Fact]
    public async Task The_account_lists_the_followed_players()
    {
        await using var server = await TestServer.Start();
        var (mei, ben, eve) = (await server.Join("mei"), await server.Join("ben"), await server.Join("eve"));
        JsonObject Change(string action, string id) => new() { ["action"] = action, ["playerIds"] = new JsonArray(id) };
        // The account carries favoritePlayers as a string that itself holds JSON, so the
        // assertions compare the exact text, including the order and the absence of spaces.
        async Task<string> Followed() => (string)(await mei.Call("AccountDetailsRequest"))["scriptData"]!["favoritePlayers"]!;

        await mei.Ask("UpdateFavoritePlayers", Change("add", ben.Id));
        // Ben is followed one second before Eve, so that their times differ and the expected order
        // is Eve, then Ben.
        server.Clock.Ahead += TimeSpan.FromSeconds(1);
        // The second round repeats the same add and must not give Eve a second entry.
        for (var i = 0; i < 2; i++)
            await mei.Ask("UpdateFavoritePlayers", Change("add", eve.Id));
        Assert.Equal($"[\"{eve.Id}\",\"{ben.Id}\"]", await Followed());
        await mei.Ask("UpdateFavoritePlayers", Change("remove", eve.Id));
        // Neither oneself nor an unknown id can be followed, and the list read afterwards shows
        // that the refused calls left nothing behind.
        foreach (var id in new[] { mei.Id, "nobody" })
            Assert.NotNull(await mei.Refused("UpdateFavoritePlayers", Change("add", id)));
        Assert.Equal($"[\"{ben.Id}\"]", await Followed());
    }

    [Fact]
    public async Task All_players_can_see_who_follows_whom()
    {
        await using var server = await TestServer.Start();
        var (mei, ben, eve) = (await server.Join("mei"), await server.Join("ben"), await server.Join("eve"));
        foreach (var follower in new[] { mei, eve })
        {
            await follower.Follow(ben);
            server.Clock.Ahead += TimeSpan.FromSeconds(1);
        }
        // Mei asks for the list whoever it belongs to, so the blocks below are judged from her
        // side: Ben's block of Eve changes nothing for her, her own does.
        async Task<IEnumerable<string>> List(string of, string type) =>
            (await mei.Ask("GetSocialList", new() { ["targetId"] = of, ["listType"] = type }))["socialIds"]!
                .AsArray()
                .Select(id => (string)id!);

        Assert.Equal([eve.Id, mei.Id], await List(ben.Id, "FOLLOWERS"));
        Assert.Equal([ben.Id], await List(eve.Id, "FOLLOWING"));
        var profile = (await mei.Ask("PlayerProfiles", new() { ["playerIDs"] = ben.Id }))["profiles"]![0]!;
        Assert.Equal((2, 0), ((int)profile["followers"]!, (int)profile["following"]!));

        // A block changes only the list of the player who blocked.
        await ben.Ask("BlockListRequest", Player.Action("Add", new() { ["playerId"] = eve.Id }));
        Assert.Equal([eve.Id, mei.Id], await List(ben.Id, "FOLLOWERS"));
        await mei.Ask("BlockListRequest", Player.Action("Add", new() { ["playerId"] = eve.Id }));
        Assert.Equal([mei.Id], await List(ben.Id, "FOLLOWERS"));
    }

    /// <summary>The operator reads reports in a terminal and deletes reported players. A second line could look like another report.</summary>
    [Fact]
    public async Task A_report_is_one_line_and_in_the_log()
    {
        await using var server = await TestServer.Start();
        var (mei, ben) = (await server.Join("mei"), await server.Join("ben"));
        var report = new JsonObject
        {
            ["playerId"] = ben.Id,
            ["reportAbuse"] = 1,
            ["explanation"] = $"\u001b[2KRude\u0085\u2028\r\n2027-01-31 04:00:00|somebody|{ben.Id}|Rude to me too",
        };

        await mei.Ask("BlockListRequest", Player.Action("Add", report));

        Assert.Equal(1, server.Logged($"reports {ben.Id}"));
        using var database = server.OpenDatabase();
        // The escape character becomes one space and leaves "[2K" as harmless text, and the run of
        // four line-ending characters after "Rude" shrinks to one space. The forged report thus
        // stays inside the first one.
        Assert.Equal($" [2KRude 2027-01-31 04:00:00|somebody|{ben.Id}|Rude to me too", database.Value("SELECT explanation FROM report"));
    }

    [Fact]
    public async Task A_blocked_player_cannot_invite_and_is_not_suggested_until_unblocked()
    {
        await using var server = await TestServer.Start();
        var (mei, ben) = (await server.Join("mei"), await server.Join("ben"));
        static JsonObject Block(string action, string id) =>
            new()
            {
                ["action"] = action,
                ["params"] = new JsonObject
                {
                    ["playerId"] = id,
                    ["reportAbuse"] = 1,
                    ["explanation"] = "Rude",
                },
            };
        JsonObject invitation = new()
        {
            ["action"] = "CreateRelationship",
            ["params"] = new JsonObject { ["opponentId"] = mei.Id },
        };
        async Task<bool> Suggested(Player to, Player who) =>
            (await to.Ask("RequestPVPMatches", []))["matches"]!.AsArray().Any(id => (string?)id == who.Id);
        async Task<bool> Blocked() =>
            (bool)(await mei.Ask("PlayerProfiles", new() { ["playerIDs"] = ben.Id }))["profiles"]![0]!["chatBlocked"]!;
        foreach (var player in new[] { mei, ben })
        {
            await player.Call("AccountDetailsRequest");
            await player.Call("ChangeUserDetailsRequest", new() { ["displayName"] = "Somebody" });
        }
        // This is the baseline for the check after the block, which would prove nothing if Ben had
        // never been offered Mei.
        Assert.True(await Suggested(ben, mei));

        var list = (await mei.Ask("BlockListRequest", Block("Add", ben.Id)))["blockList"]!;

        Assert.Equal(ben.Id, (string?)list[0]);
        Assert.True(await Blocked());
        // One block has to work in both directions: neither the blocked player nor the one who
        // blocked is offered the other.
        Assert.False(await Suggested(ben, mei) || await Suggested(mei, ben));
        Assert.NotNull(await ben.Refused("PingPongRequest", invitation));
        Assert.NotNull(await mei.Refused("BlockListRequest", Block("Add", mei.Id)));

        Assert.Empty((await mei.Ask("BlockListRequest", Block("Remove", ben.Id)))["blockList"]!.AsArray());
        Assert.False(await Blocked());
        // The same invitation that was refused above goes through now, so the block alone had
        // stopped it.
        await ben.Ask("PingPongRequest", invitation);
    }
}
