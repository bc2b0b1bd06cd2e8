/*
 * Checks the content of the shipped records: games, levels and cups must be complete and agree
 * with each other. Most tests read a record as JSON and go through its entries with Assert.All,
 * which collects the failures of the entries instead of stopping at the first. The last test
 * starts a server and compares its plain and compressed answers.
 */
using System.IO.Compression;
using System.Net.Http.Json;
using System.Text.Json.Nodes;
using Velmora;
using Velmora.Server;

namespace Server.Tests;

/// <summary>Checks the records for typical mistakes, which the game would only show when a player comes to them.</summary>
public sealed class RecordTests
{
    /// <summary>
    /// Static, because the test framework creates a new RecordTests for each test. The tests only
    /// read from it.
    /// </summary>
    private static readonly Records Records = new(new ServerOptions { DataFolder = "" });

    [Fact]
    public void Every_record_file_is_valid()
    {
        // Problems arrive through the callback, so the list is checked last, after the reads have
        // had their chance to add to it.
        var problems = new List<string>();
        var shipped = new ShippedRecords(ShippedRecords.Folder, problems.Add);
        Assert.All(shipped.Keys, key => Assert.NotNull(shipped.Read(key)));
        Assert.Empty(problems);
    }

    [Fact]
    public void Every_game_has_what_its_first_round_needs()
    {
        var games = Records.Read("minigamesInventory")["miniGameList"]!.AsArray().OfType<JsonObject>().ToList();
        Assert.All(
            games,
            game =>
            {
                // "assetId" names the game that plays this one: itself, or another when this is a level.
                Assert.Contains(games, played => played.Need("key") == game.Need("assetId"));
                Assert.Contains(game.Need("status"), new[] { "inactive", "internal", "external", "released" });
                Assert.Contains(game.Need("category"), new[] { "focus", "numbers", "memory", "speed", "logic" });
                // A game of the category "memory" must also carry the tag "memory".
                Assert.Contains(game.Need("category"), game.Texts("systemTags"));
                // "FFAA00" passes, while "#FFAA00" and "ffaa00" fail.
                Assert.Matches("^[0-9A-F]{6}$", game.Need("cellColor"));
                // Without tutorial pages the first round would fail.
                Assert.True(game["tutorialPages"] is JsonArray { Count: > 0 }, $"{game.Need("key")} has no tutorial pages");
                // The returned texts are dropped, so this check relies on Need to throw when one
                // is missing.
                Assert.All(
                    game["tutorialPages"]!.AsArray().OfType<JsonObject>(),
                    page => Assert.All(new[] { "title", "subtitle", "message", "imageUrl" }, text => page.Need(text))
                );
                // The configuration is a string that contains JSON. Malformed text makes Parse
                // throw, and the text "null" gives a null node, which is refused here.
                Assert.NotNull(JsonNode.Parse(game["gameConfigs"]!.AsObject().Need("Easy")));
            }
        );
    }

    [Fact]
    public void Every_level_starts_where_the_one_before_ends()
    {
        // Sum of the "xp" of the levels so far. With 100 and 150 for the first two, "totalXP" must
        // be 0, 100 and 250 for levels 1 to 3. A failing level does not add its part, so later
        // ones may fail because of it: look at the first.
        var start = 0L;
        Assert.All(
            Records.Read("iqxpTable")["IQXPs"]!.AsArray().OfType<JsonObject>(),
            (level, index) =>
            {
                Assert.Equal((index + 1, start), (level.Number("iq"), level.Number("totalXP")));
                start += level.Number("xp")!.Value;
            }
        );
    }

    [Fact]
    public void Every_cup_has_games_for_its_rounds_and_better_prizes_for_better_places()
    {
        var released = Records.Read("minigamesInventory")["miniGameList"]!
            .AsArray()
            .OfType<JsonObject>()
            .Where(game => game.Need("status") == "released")
            .Select(game => game.Need("key"))
            .ToHashSet();
        Assert.All(
            Records.Read("tournaments").AsArray().OfType<JsonObject>(),
            cup =>
            {
                var games = cup.Texts("games").ToList();
                Assert.Subset(released, games.ToHashSet());
                // Three rounds with the games a, b and b fail, because a repeated game does not
                // count. A missing "rounds" fails too, as a comparison with null is false.
                Assert.True(games.Count == games.Distinct().Count() && games.Count >= cup.Number("rounds"), cup.Need("key"));
                var ranks = cup["prizeTiers"]!.AsArray().OfType<JsonObject>().Select(tier => tier.Number("minRank")!.Value).ToList();
                // Ranks must rise strictly: 1, 2, 4 passes, but 1, 1, 3 and 3, 1 do not.
                Assert.Equal(ranks.Distinct().Order(), ranks);
            }
        );
    }

    /// <summary>On a slow connection an uncompressed list would reach the client's timeout, and the game would never start.</summary>
    [Fact]
    public async Task The_list_of_all_games_is_compressed()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        using var web = new HttpClient { BaseAddress = server.Address };
        web.DefaultRequestHeaders.Authorization = new("Bearer", player.Session.AuthToken);
        async Task<byte[]> Ask() =>
            await (
                await web.PostAsJsonAsync("/v2/rpc/UpdateClientConfigurations", """{"configList":["minigamesInventory"]}""")
            ).Content.ReadAsByteArrayAsync();

        // The plain answer must come first, because the header added next stays on the client.
        // HttpClient does not unpack by default, so the second answer holds the bytes as they were
        // sent.
        var plain = await Ask();
        web.DefaultRequestHeaders.AcceptEncoding.Add(new("gzip"));
        var packet = await Ask();
        Assert.InRange(packet.Length, 1, 400_000);
        using var unpacked = new MemoryStream();
        // GZipStream throws on anything but gzip, so this also proves that the answer was
        // compressed.
        await using (var unpacking = new GZipStream(new MemoryStream(packet), CompressionMode.Decompress))
            await unpacking.CopyToAsync(unpacked);
        Assert.Equal(plain, unpacked.ToArray());
    }
}
