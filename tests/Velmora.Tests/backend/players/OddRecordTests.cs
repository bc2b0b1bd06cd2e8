/*
 * Replaces one value at a time in a full set of account details and checks that the player still
 * starts with the rest intact. Paths lists the places in Details, With builds a copy with one of
 * them changed, and the test runs each place with each value in Odd. A second test fills the
 * configuration with unusable values and compares it with a new Config.
 */
using System.Text.Json.Nodes;

namespace Velmora.Tests;

/// <summary>
/// Tests account details with invalid values. The start of the app depends on these details, so it must accept the valid ones.
/// </summary>
public class OddRecordTests : PlayerStage
{
    /// <summary>
    /// Must stay valid and free of null, because Paths dereferences each value. A field added here
    /// is tested without further work.
    /// </summary>
    private const string Details = """
        {"currencies":{"ReplayToken":2},"currency1":30,"currency5":120,"externalIds":{"AP":"x"},"location":{"country":"DE"},
         "virtualGoods":{"coinPack":1},
         "scriptData":{"profile":{"id":"me0001","displayName":"Eva","iq":2,"xp":120,"favoriteGames":["reflex"],"publishedGameIds":["g1"],
           "achievements":[{"key":"first","progress":1}],"wardrobe":{"bg":"sky","ornaments":["hat"]},"gender":"f","photoUrl":"p.jpg",
           "basicGameStats":{"allTime":{"roundCount":3}},"detailedGameStats":{"minigames":{"reflex":{"allTime":{"roundCount":3}}}},
           "tournaments":{"allTime":1},"AcceptedTOSVersion":1,"starterPackRemaining":5,"unlockedMinigames":"reflex,"},
          "adHideExpiry":5,"tutorialInfo":["reflex"],"promptRating":1,"pvpId":"7","unlockedSecretGames":[1],"favoritePlayers":"[\"p1\"]",
          "players":[{"id":"p1","displayName":"Bo"}],"country":"DE","acceptedGames":1,"bestLoginStreak":2,"loginStreak":1,
          "leagueData":{"division":1,"leagueResetTime":5},"sessionCount":3,"starterPackRemaining":5,"experiments":{"HomePageSwap":"Swap"},
          "bundles":["starterpack"],"recentInvites":[{"gameKey":"reflex"}],"likedGames":["reflex"],
          "playerBotData":{"bot":{"inviteCount":1,"notificationContent":["hi"]}}}}
        """;

    /// <summary>
    /// JSON text of different kinds, including nested and very large values, so that a field meets
    /// wrong types as well as wrong ranges.
    /// </summary>
    private static readonly string[] Odd =
    [
        "null",
        "\"odd\"",
        "-1.5",
        "true",
        "[]",
        "[null]",
        "[[7]]",
        "{}",
        "{\"odd\":{\"a\":[1]}}",
        "1e300",
    ];

    /// <summary>
    /// Lists a container before its contents, for example "$.currencies" and then
    /// "$.currencies.ReplayToken".
    /// </summary>
    private static IEnumerable<string> Paths(JsonNode node) =>
        node switch
        {
            JsonObject map => map.SelectMany(member => (string[])[member.Value!.GetPath(), .. Paths(member.Value)]),
            JsonArray list => list.SelectMany(entry => (string[])[entry!.GetPath(), .. Paths(entry)]),
            _ => [],
        };

    private static string With(string path, string value)
    {
        // Parsed anew for each call, because Replace changes the tree.
        var root = JsonNode.Parse(Details)!;
        Replace(root);
        return root.ToJsonString();

        bool Replace(JsonNode node)
        {
            if (node.GetPath() == path)
            {
                // This changes the collection that the caller is enumerating. Returning true makes
                // Any stop at once, before the enumerator could notice the change and throw.
                node.ReplaceWith(JsonNode.Parse(value));
                return true;
            }
            return node switch
            {
                JsonObject map => map.Any(member => member.Value is { } inner && Replace(inner)),
                JsonArray list => list.Any(entry => entry is { } inner && Replace(inner)),
                _ => false,
            };
        }
    }

    [Fact]
    public void One_invalid_value_does_not_affect_the_others()
    {
        var player = _app.Get<LocalUser>();
        using var log = new LogLines();
        var paths = Paths(JsonNode.Parse(Details)!).ToList();
        // Guards against a walk that finds too little and lets the loops pass without testing
        // much.
        Assert.True(paths.Count > 60);
        foreach (var path in paths)
        {
            foreach (var value in Odd)
            {
                player.Reset();
                // Clears the name from the previous round, which could otherwise hide that this
                // round lost it.
                player.name = "";
                player.UpdateLocalPlayerDetails(new(RLObject.FromJson(With(path, value))!));
                Assert.True(player.initComplete);
                Assert.False(
                    log.Errors.Any(line => line.Contains("in part only")),
                    $"{path} = {value}: {string.Join("\n", log.All.TakeLast(3))}"
                );
                // The name is inside the profile, so a change there or to the whole of scriptData
                // may lose it. Anywhere else "Eva" must survive.
                var others = path.StartsWith("$.scriptData.profile") || path == "$.scriptData" ? "" : "Eva";
                Assert.True(others == "" || player.name == others, $"{path} = {value} lost the name");
            }
        }
        Host.Step(5);
    }

    [Fact]
    public void Invalid_configuration_values_are_ignored()
    {
        // Constants are left out because they cannot be loaded.
        var members = typeof(Config).GetFields().Where(member => !member.IsLiteral).ToList();
        var (config, untouched) = (_app.Get<Config>(), new Config());
        foreach (var value in new[] { "null", "{\"odd\":{\"a\":[1]}}", "[[7]]" })
            _app.Get<IConfigLoader>().LoadConfig($"{{{string.Join(',', members.Select(member => $"\"{member.Name}\":{value}"))}}}");
        // Compared as JSON, since lists and objects in two Config instances are never the same
        // reference.
        Assert.All(members, member => Assert.Equal(Json.WriteFull(member.GetValue(untouched)), Json.WriteFull(member.GetValue(config))));
    }
}
