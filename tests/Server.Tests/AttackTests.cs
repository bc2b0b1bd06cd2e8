using System.Reflection;
using System.Reflection.Metadata;
using System.Reflection.Metadata.Ecma335;
using System.Reflection.PortableExecutable;
using System.Text.Json.Nodes;
using System.Text.RegularExpressions;
using Velmora.Server;

namespace Server.Tests;

/// <summary>
/// Sends every call of the server with IDs of other players and with random values. VELMORA_ATTACKS sets the rounds: 20 suit every build,
/// a few hundred a new feature.
/// </summary>
public sealed partial class AttackTests
{
    /// <summary>Lists all calls, also those of new features.</summary>
    [Service]
    internal sealed class EveryCall : ICalls
    {
        public void AddTo(Functions functions) =>
            functions.Add(
                "EveryCall",
                _ =>
                {
                    var all = typeof(Functions)
                        .GetField("_functions", BindingFlags.Instance | BindingFlags.NonPublic)!
                        .GetValue(functions)!;
                    var keys = ((System.Collections.IDictionary)all).Keys.Cast<(string Name, string? Action)>();
                    return Reply.Data(new() { ["calls"] = new JsonArray([.. keys.Select(key => new JsonArray(key.Name, key.Action))]) });
                }
            );
    }

    [GeneratedRegex("^[A-Za-z][A-Za-z0-9]{1,30}$")]
    private static partial Regex Word { get; }

    /// <summary>Every word in the strings of the server's code. They include the names of all members that calls read.</summary>
    private static List<string> Words()
    {
        using var program = new PEReader(File.OpenRead(typeof(GameServer).Assembly.Location));
        var code = program.GetMetadataReader();
        var words = new List<string>();
        for (var at = MetadataTokens.UserStringHandle(1); !at.IsNil; at = code.GetNextHandle(at))
            words.Add(code.GetUserString(at));
        return [.. words.Where(word => Word.IsMatch(word)).Distinct()];
    }

    [Fact]
    public async Task No_call_changes_another_players_data_or_breaks_the_server()
    {
        await using var server = await TestServer.Start();
        var (mei, ben) = (await server.Join("mei"), await server.Join("ben"));
        var rounds = int.Parse(Environment.GetEnvironmentVariable("VELMORA_ATTACKS") ?? "20");

        // Mei gets a duel, a made game and a score, which the calls must not change.
        var duel = await mei.Ask("PingPongRequest", Player.Action("CreateRelationship", new() { ["opponentId"] = ben.Id }));
        var relationship = (string)duel["relationships"]![0]!["relationshipId"]!;
        await ben.Ask("PingPongRequest", Player.Action("AcceptRelationship", new() { ["relationshipId"] = relationship }));
        var picked = await mei.Ask(
            "PingPongRequest",
            Player.Action("PickGame", new() { ["relationshipId"] = relationship, ["minigame"] = "reflex" })
        );
        var game = await mei.Ask("GameLabRequest", Player.Action("Create", new() { ["templateId"] = "brickbreaker" }));
        var round = Guid.NewGuid().ToString();
        await mei.Ask("SubmitPracticeEntry", Player.Round("reflex", 700, round));
        string[] ids =
        [
            mei.Id,
            ben.Id,
            relationship,
            (string)picked["pingPongGames"]![0]!["pingPongGameId"]!,
            (string)game["miniGameList"]![0]!["key"]!,
            round,
            "reflex",
            "rose",
            "b07000000000000000000001",
        ];
        var had = await Belongings(mei);

        var random = new Random(7);
        var (words, calls) = (Words(), (await ben.Ask("EveryCall"))["calls"]!.AsArray());
        var thief = await server.Join("thief");
        var faults = new List<string>();
        for (var i = 0; i < rounds; i++)
        {
            foreach (var call in calls)
            {
                var (name, action) = ((string)call![0]!, (string?)call[1]);
                if (name is "Fault" or "Room" || (name == "DeleteAccount" && i + 1 < rounds))
                    continue;
                var request = Nonsense(depth: 0);
                (request["action"], request["params"]) = (action, Nonsense(depth: 1));
                var text = request.ToJsonString().Replace("\"LONE\"", "\"\\ud800\"");
                switch (await Player.Failure(() => thief.Client.RpcAsync(thief.Session, name, text)))
                {
                    case 401:
                        thief = await server.Join("thief");
                        break;
                    case 500:
                        faults.Add($"{name} {action}");
                        break;
                }
            }
        }

        Assert.Equal("", string.Join(", ", faults.Distinct()));
        Assert.Equal(had, await Belongings(mei));

        JsonObject Nonsense(int depth) => new(words.Select(word => KeyValuePair.Create(word, Value(depth))));

        JsonNode? Value(int depth) =>
            random.Next(depth > 2 ? 16 : 18) switch
            {
                < 8 => ids[random.Next(ids.Length)],
                8 => words[random.Next(words.Count)],
                9 => random.Next(3),
                10 => new[] { -1, long.MinValue, long.MaxValue, int.MaxValue }[random.Next(4)],
                11 => new[] { 1e300, -1e300, 0.5 }[random.Next(3)],
                12 => null,
                13 => random.Next(2) == 0,
                14 => "LONE",
                15 => new string('x', random.Next(200)) + "\0'\"💥",
                16 => new JsonArray(Value(3), Value(3)),
                _ => new JsonObject { [ids[random.Next(ids.Length)]] = Value(3), ["Easy"] = Value(3) },
            };
    }

    /// <summary>The data that only the player may change.</summary>
    internal static async Task<string> Belongings(Player player)
    {
        var details = await player.Call("AccountDetailsRequest");
        var data = details["scriptData"]!;
        var duels = await player.Ask("PingPongRequest", Player.Action("ListRelationships", new() { ["entries"] = 50 }));
        return new JsonObject
        {
            ["money"] = new JsonArray(
                details["currency1"]!.DeepClone(),
                details["currency5"]!.DeepClone(),
                details["currency6"]!.DeepClone()
            ),
            ["name"] = data["profile"]!["displayName"]?.DeepClone(),
            ["favorites"] = data["profile"]!["favoriteGames"]!.DeepClone(),
            ["decorations"] = data["decorations"]!.DeepClone(),
            ["follows"] = data["favoritePlayers"]!.DeepClone(),
            ["duels"] = new JsonArray([.. duels["pingPongGames"]!.AsArray().Select(game => game!.DeepClone())]),
            ["games"] = (await player.Ask("GameLabRequest", Player.Action("List")))["miniGameList"]!.DeepClone(),
            ["library"] = (await player.Ask("AssetLibraryRequest", Player.Action("List")))["playerAssets"]!.DeepClone(),
            ["blocked"] = (await player.Ask("BlockListRequest", Player.Action("List")))["blockList"]!.DeepClone(),
        }.ToJsonString();
    }
}
