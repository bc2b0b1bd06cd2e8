/*
 * Checks purchases, decorations and rewarded videos by playing a client against a real server.
 * Each test starts its own TestServer, signs players in by device name and sends requests through
 * Player: Ask fails the test on a refusal, while Refused returns the error, or null if there was
 * none. Money is checked by taking Balances before and after the calls. Start and Watched build
 * the two halves of a video, and between them a test moves the server's clock instead of waiting.
 * Tests that read pushes open the socket before the action that causes them.
 */
using System.Text.Json.Nodes;

namespace Server.Tests;

/// <summary>Goods, decorations and videos: the server decides on prices and rewards, whatever the client sends.</summary>
public sealed class EconomyTests
{
    /// <summary>
    /// Reads what the server has stored, not what a purchase reply says. Coins and gems are
    /// numbered fields, while replay tokens lie by name under "currencies".
    /// </summary>
    private static async Task<(int Coins, int Gems, int Tokens)> Balances(Player player)
    {
        var details = await player.Call("AccountDetailsRequest");
        return ((int)details["currency1"]!, (int)details["currency6"]!, (int)details["currencies"]!["ReplayToken"]!);
    }

    /// <summary>
    /// The defaults make a purchase in gems, the currency that Balances reads as currency6. Without
    /// an id, "purchaseId" is sent as null.
    /// </summary>
    private static JsonObject Good(string code, int currency = 6, string? id = null, int quantity = 1) =>
        new()
        {
            ["shortCode"] = code,
            ["currencyType"] = currency,
            ["quantity"] = quantity,
            ["purchaseId"] = id,
        };

    [Fact]
    public async Task A_retried_purchase_is_paid_and_delivered_once()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        var before = await Balances(player);
        await player.OpenSocket();

        // Ask gives each of the five requests its own requestId, so only the shared purchaseId
        // marks them as one purchase. They run at the same time, and all five must get a reply
        // without an error.
        await Task.WhenAll(Enumerable.Range(0, 5).Select(_ => player.Ask("BuyVirtualGoodsRequest", Good("replay_5", id: "one"))));

        Assert.Equal((before.Coins, before.Gems - 20, before.Tokens + 5), await Balances(player));
        // The cost must be pushed before the gain, because Pushed takes notifications in the order
        // of arrival.
        var (cost, gain) = ((await player.Pushed("WalletUpdate"))["data"]!, (await player.Pushed("WalletUpdate"))["data"]!);
        Assert.Equal((6, -20, before.Gems - 20), ((int)cost["currency"]!, (int)cost["amount"]!, (int)cost["balance"]!));
        // Pushes call replay tokens currency 7; the account details list them as "ReplayToken".
        Assert.Equal((7, 5, before.Tokens + 5), ((int)gain["currency"]!, (int)gain["amount"]!, (int)gain["balance"]!));
        Assert.Equal(1, (int)(await player.Call("AccountDetailsRequest"))["virtualGoods"]!["replay_5"]!);
        // A new id is a new purchase, so it is not answered like a retry. It costs another 20
        // gems, which the player no longer has.
        Assert.Contains("Not Enough Currency", await player.Refused("BuyVirtualGoodsRequest", Good("replay_5", id: "two")));
    }

    [Fact]
    public async Task Invalid_purchases_are_refused_and_change_no_balance()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        var before = await Balances(player);
        // The first three cases differ from the accepted purchase of the retry test only in
        // currency. The others try another currency, quantities below 1, an unknown code and goods
        // that this player can't buy this way.
        foreach (
            var purchase in new[]
            {
                Good("replay_5", currency: 1),
                Good("replay_5", currency: 5),
                Good("replay_5", currency: 7),
                Good("replay_1", currency: 6),
                Good("replay_1", currency: 1, quantity: -1),
                Good("replay_1", currency: 1, quantity: 0),
                Good("moon"),
                Good("freeze_3", currency: 1),
                Good("slots_2"),
            }
        )
        {
            Assert.NotNull(await player.Refused("BuyVirtualGoodsRequest", purchase));
        }

        // A decoration can be wearable and still not be for sale: the wardrobe test wears
        // "ring-mint" without buying it.
        foreach (var key in new[] { "frame-flowers", "ring-mint", "moon" })
            Assert.NotNull(await player.Refused("PurchaseDecoration", new() { ["decorationKey"] = key }));
        // One comparison after all the refusals is enough, since a charge or gift by any of them
        // would remain visible here.
        Assert.Equal(before, await Balances(player));
    }

    [Fact]
    public async Task Players_can_wear_only_their_own_decorations_and_others_see_them()
    {
        await using var server = await TestServer.Start();
        var (player, other) = (await server.Join("phone"), await server.Join("other"));
        var coins = (await Balances(player)).Coins;
        JsonObject Wear(string background, params string[] ornaments) =>
            new() { ["background"] = background, ["ornaments"] = new JsonArray([.. ornaments.Select(key => (JsonNode)key)]) };

        // The same request is refused for the other player below, so buying the hat gives it to
        // the buyer alone.
        Assert.NotNull(await player.Refused("SaveProfileDecorations", Wear("", "hat-party")));
        for (var i = 0; i < 2; i++)
        {
            // The second call is a retry and gets the same reply.
            var owned = await player.Ask("PurchaseDecoration", new() { ["decorationKey"] = "hat-party" });
            Assert.Equal(["hat-party"], owned["decorations"]!.AsArray().Select(key => (string)key!));
        }
        // The hat costs 100 coins. Had the retry been charged too, 200 would be missing.
        Assert.Equal(coins - 100, (await Balances(player)).Coins);
        await player.Ask("SaveProfileDecorations", Wear("background-tent", "hat-party", "ring-mint"));
        // These include a hat as background, a background as ornament and the same hat twice. The
        // outfit saved just before must survive all of them, which the other player's view proves
        // at the end.
        foreach (
            var wrong in new[]
            {
                Wear("background-fireworks"),
                Wear("", "beanie-blue", "hat-party"),
                Wear("hat-party"),
                Wear("", "background-tent"),
                Wear("", "hat-party", "hat-party"),
            }
        )
        {
            Assert.NotNull(await player.Refused("SaveProfileDecorations", wrong));
        }

        Assert.NotNull(await other.Refused("SaveProfileDecorations", Wear("", "hat-party")));
        // The wardrobe is read by another player, so this covers what is shown to others. The
        // ornaments must keep the order in which they were saved.
        var seen = (await other.Ask("PlayerProfiles", new() { ["playerIDs"] = player.Id }))["profiles"]![0]!["wardrobe"]!;
        Assert.Equal("background-tent", (string)seen["bg"]!);
        Assert.Equal(["hat-party", "ring-mint"], seen["ornaments"]!.AsArray().Select(key => (string)key!));
    }

    /// <summary>
    /// Works only for starts that must succeed, because Ask fails on an error. Tests that expect a
    /// refusal send the request themselves.
    /// </summary>
    private static async Task<string> Start(Player player, string placement) =>
        (string)(await player.Ask("RewardedVideo", new() { ["action"] = "Start", ["placement"] = placement }))["ticket"]!;

    private static JsonObject Watched(string ticket) => new() { ["action"] = "Watched", ["ticket"] = ticket };

    [Fact]
    public async Task A_video_pays_once_and_only_when_it_can_have_been_watched()
    {
        await using var server = await TestServer.Start();
        var (player, other) = (await server.Join("phone"), await server.Join("other"));
        var tokens = (await Balances(player)).Tokens;
        const string daily = "homescreen_dailyToken";

        var ticket = await Start(player, daily);
        // No time has passed on the server's clock, so the video can't have been watched. The
        // refusal must not use up the ticket, which is paid nine seconds later.
        Assert.NotNull(await player.Refused("RewardedVideo", Watched(ticket)));
        server.Clock.Ahead += TimeSpan.FromSeconds(9);
        // A ticket belongs to the player who started the video. Another player's attempt must
        // neither pay nor spoil it.
        Assert.NotNull(await other.Refused("RewardedVideo", Watched(ticket)));
        Assert.NotNull(await player.Refused("RewardedVideo", Watched("made up")));
        // Five simultaneous reports of one ticket all succeed, but add one token together.
        await Task.WhenAll(Enumerable.Range(0, 5).Select(_ => player.Ask("RewardedVideo", Watched(ticket))));
        Assert.Equal(tokens + 1, (await Balances(player)).Tokens);

        // The daily video was just paid, so it can't start again until the clock has moved on by
        // 22 hours.
        Assert.NotNull(await player.Refused("RewardedVideo", new() { ["action"] = "Start", ["placement"] = daily }));
        Assert.NotNull(await player.Refused("RewardedVideo", new() { ["action"] = "Start", ["placement"] = "made up" }));
        server.Clock.Ahead += TimeSpan.FromHours(22.01);
        // Replaces the session from before the jump, so that the next calls don't depend on its
        // age.
        player.Session = await player.Client.SessionRefreshAsync(player.Session);
        // Only the last ticket is valid: a player watches one video at a time.
        var (first, second) = (await Start(player, daily), await Start(player, daily));
        // Now both tickets are old enough, so the first can be refused only because the second
        // replaced it.
        server.Clock.Ahead += TimeSpan.FromSeconds(9);
        Assert.NotNull(await player.Refused("RewardedVideo", Watched(first)));
        await player.Ask("RewardedVideo", Watched(second));
        Assert.Equal(tokens + 2, (await Balances(player)).Tokens);
    }

    [Fact]
    public async Task Videos_unlock_a_decoration_and_hide_advertisements()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        await player.OpenSocket();
        JsonObject Target(string key) =>
            new()
            {
                ["action"] = "SetUnlockTarget",
                ["params"] = new JsonObject { ["itemType"] = "decoration", ["itemKey"] = key },
            };
        // The nine seconds exceed the time that the server demands between start and report.
        async Task Watch(string placement)
        {
            var ticket = await Start(player, placement);
            server.Clock.Ahead += TimeSpan.FromSeconds(9);
            await player.Ask("RewardedVideo", Watched(ticket));
        }

        // Without a chosen target there is nothing to unlock, so the video can't even start. The
        // hat, which is sold for coins, is no valid target.
        Assert.NotNull(await player.Refused("RewardedVideo", new() { ["action"] = "Start", ["placement"] = "videoItemUnlock" }));
        Assert.NotNull(await player.Refused("VideoUnlockRequest", Target("hat-party")));
        await player.Ask("VideoUnlockRequest", Target("side-pinwheel"));
        for (var watched = 1; watched <= 2; watched++)
        {
            // Checked before each video: after the first, progress is 1 of 2 and the decoration
            // must still be missing.
            Assert.Empty((await player.Ask("AccountDetailsRequest"))["decorations"]!.AsArray());
            await Watch("videoItemUnlock");
            var item = (await player.Pushed("VideoUnlockProgressUpdate"))["data"]!["progressItems"]![0]!;
            Assert.Equal((watched, 2), ((int)item["progress"]!, (int)item["requirement"]!));
        }
        Assert.Equal("side-pinwheel", (string)(await player.Ask("AccountDetailsRequest"))["decorations"]![0]!);

        await Watch("ad_hide");
        var until = (long)(await player.Pushed("AdHideTimeUpdate"))["data"]!["AdHideExpiry"]!;
        Assert.Equal(until, (long)(await player.Ask("AccountDetailsRequest"))["adHideExpiry"]!);
        // The clock includes the time skipped by Watch, as the server's does. Half an hour is
        // 1,800,000 ms; the lower limit leaves a minute for a slow machine.
        Assert.InRange(until - server.Clock.GetUtcNow().ToUnixTimeMilliseconds(), 29 * 60_000, 30 * 60_000);
    }
}
