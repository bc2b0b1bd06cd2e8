/*
 * Follows the main path of a client against a real server: sign in, fetch the configuration, play,
 * and find the same state later. Each test starts its own server, and one adds a second server on
 * the same data folder. Calls go over HTTP, while changes of the wallet and of records are pushed
 * over the socket, so a test opens the socket before it waits for them.
 */
using System.Text.Json.Nodes;
using Nakama;
using Velmora.Server;

namespace Server.Tests;

public sealed class MainRoadTests
{
    [Fact]
    public async Task A_new_player_plays_and_finds_everything_again_after_a_restart()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        Assert.True(player.Session.Created);
        var greeting = await player.Call("PostAuthentication", new() { ["segments"] = new JsonObject { ["country"] = "DE" } });
        Assert.True((bool)greeting["newPlayer"]!);
        await player.OpenSocket();

        var details = await player.Call("AccountDetailsRequest");
        var config = details["scriptData"]!["config"]!;
        // A new player has not accepted the current terms. The request below accepts them, and
        // after the restart both versions must be equal.
        Assert.True((int)config["currentTOSVersion"]! > (int)details["scriptData"]!["profile"]!["AcceptedTOSVersion"]!);
        Assert.Equal("DE", (string)details["location"]!["country"]!);
        await player.Ask("FTUERequest", new() { ["step"] = "AcceptTOSVersion" });

        var lists = await player.Ask("ListMinigameRequest", new() { ["type"] = "All" });
        // Single throws unless exactly one list has this key, so a missing or doubled list fails
        // here.
        var first = lists["SurfacingLists"]!.AsArray().Single(list => (string)list!["key"]! == "FTUE")!["minigameKeys"]!.AsArray();
        var game = (string)first[0]!;
        // The client reports a round twice, as an event and as an entry, both with the id
        // "round1". The round must count once, which the wallet of 10 and the round count of 1
        // confirm after the restart.
        await player.Socket!.RpcAsync(
            "processEvent",
            $$$"""{"eventName":"clientRound","data":{"action":"Complete","gameMode":"Solo","miniGame":"{{{game}}}","minigameType":"Stock","info":"round1","userScore":700}}"""
        );
        await player.Ask("SubmitPracticeEntry", Player.Round(game, 700, "round1"));
        Assert.Equal(10, (int)(await player.Pushed("WalletUpdate"))["data"]!["amount"]!);
        Assert.Equal(700, (int)(await player.Pushed("PlayerMinigameInfoUpdate"))["data"]!["allTime"]!);

        // Changes one option while the stored data stays. The new address must show up in the
        // configuration, next to the old progress.
        await server.Restart(options => options with { SupportAddress = "help@example.org" });
        // The same device id must lead to the same player and not create a new one.
        var again = await server.Join("phone");
        Assert.False(again.Session.Created);
        Assert.Equal(player.Id, again.Id);
        Assert.False((bool)(await again.Call("PostAuthentication"))["newPlayer"]!);
        await again.OpenSocket();
        details = await again.Call("AccountDetailsRequest");
        Assert.Equal(700, (int)(await again.Pushed("PlayerMinigameInfoUpdate"))["data"]!["allTime"]!);
        var data = details["scriptData"]!;
        Assert.Equal("help@example.org", (string)data["config"]!["supportEmail"]!);
        Assert.Equal(10, (int)details["currency5"]!);
        Assert.Equal((int)config["currentTOSVersion"]!, (int)data["profile"]!["AcceptedTOSVersion"]!);
        Assert.Equal(1, (int)data["profile"]!["basicGameStats"]!["allTime"]!["roundCount"]!);
        Assert.Equal(game, (string)data["recentInvites"]![0]!["gameKey"]!);
        // One session before the restart and one after it.
        Assert.Equal(2, (int)data["sessionCount"]!);
    }

    [Fact]
    public async Task Every_record_is_delivered_in_the_version_the_configuration_names()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        var config = (await player.Ask("AccountDetailsRequest"))["config"]!.AsObject();
        // Stems of property names: for "giftList" the configuration holds "giftListKey" and
        // "giftListVersion".
        string[] names =
        [
            "iqxpTable",
            "leagueDivisions",
            "achievementsMeta",
            "minigamesInventory",
            "gameAssetStoreList",
            "giftList",
            "emojiList",
            "decorations",
            "gameLab",
            "virtualGoods",
            "AdPacing",
        ];
        foreach (var name in names)
        {
            var key = (string)config[name + "Key"]!;
            // The key from the configuration is both what is asked for and the name of the record
            // in the answer. Both places must state the same version.
            var record = (await player.Ask("UpdateClientConfigurations", new() { ["configList"] = new JsonArray(key) }))[key]!;
            Assert.Equal((int)config[name + "Version"]!, (int)record["version"]!);
            Assert.NotNull(record["data"]);
        }
    }

    [Fact]
    public async Task Two_servers_on_one_folder_share_their_players()
    {
        await using var server = await TestServer.Start();
        // Uses the same data folder and the same clock as the first server, so both agree on the
        // time.
        var other = await GameServer.Start(new() { DataFolder = Path.Combine(server.Folder, "data") }, server.Clock);
        var client = new Client(other.Address, other.ServerKey);
        var here = await server.Join("phone");
        // Signs in at the second server with the device that the first one has just registered. It
        // must find that player in the shared folder.
        var there = new Player(client, await client.AuthenticateDeviceAsync("phone"));
        server.Clock.Ahead = TimeSpan.FromMinutes(5);

        // Both servers write to the same player at the same time, 25 rounds each. At 10 coins a
        // round the sum must be 500, and an update lost between the servers would make it less.
        await Task.WhenAll(Enumerable.Range(0, 50).Select(i => (i % 2 == 0 ? here : there).Play("reflex", i)));

        Assert.Equal(here.Id, there.Id);
        Assert.Equal(500, (int)(await there.Call("AccountDetailsRequest"))["currency5"]!);
        // The second server is stopped before the first one is disposed at the end of the method,
        // because it works in the folder of the first.
        await other.Stop();
    }
}
