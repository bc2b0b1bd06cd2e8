using System.Text.Json.Nodes;

namespace Server.Tests;

public sealed class FollowTests
{
    [Fact]
    public async Task The_account_knows_whom_its_player_follows()
    {
        await using var server = await TestServer.Start();
        var (mei, ben, eve) = (await server.Join("mei"), await server.Join("ben"), await server.Join("eve"));
        JsonObject Change(string action, string id) => new() { ["action"] = action, ["playerIds"] = new JsonArray(id) };
        async Task<string> Followed() => (string)(await mei.Call("AccountDetailsRequest"))["scriptData"]!["favoritePlayers"]!;

        await mei.Ask("UpdateFavoritePlayers", Change("add", ben.Id));
        server.Clock.Ahead += TimeSpan.FromSeconds(1);
        for (var i = 0; i < 2; i++) await mei.Ask("UpdateFavoritePlayers", Change("add", eve.Id));
        Assert.Equal($"[\"{eve.Id}\",\"{ben.Id}\"]", await Followed());
        await mei.Ask("UpdateFavoritePlayers", Change("remove", eve.Id));
        foreach (var id in new[] { mei.Id, "nobody" }) Assert.NotNull(await mei.Refused("UpdateFavoritePlayers", Change("add", id)));
        Assert.Equal($"[\"{ben.Id}\"]", await Followed());
    }
}
