using System.Security.Cryptography;
using System.Text;
using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>
/// Puts some players into groups that see the game in another way. The record "experiments" names the groups and the percentage of players in
/// each. A player stays in a group as long as the percentages do not change.
/// </summary>
[Service]
internal sealed class Experiments(Records records) : IAccountSection
{
    public const string CallName = "callback_retrieveAppData";

    private readonly (string Key, (string Name, int Share)[] Groups)[] _running =
    [
        .. records
            .Read("experiments")
            .AsArray()
            .Select(one => ((string)one!["key"]!, one["groups"]!.AsObject().Select(group => (group.Key, (int)group.Value!)).ToArray())),
    ];

    /// <summary>The experiments and the names of their groups, for the test launcher.</summary>
    public object Running => _running.Select(one => new { key = one.Key, groups = one.Groups.Select(group => group.Name) });

    public void AddToAccount(Call call, JsonObject data, JsonObject config) =>
        data["experiments"] = new JsonObject(
            _running
                .Select(one => KeyValuePair.Create(one.Key, (JsonNode?)GroupOf(call.Player, one.Key, one.Groups)))
                .Where(one => one.Value != null)
        );

    /// <returns>The player's group; null for the usual game. Each experiment draws other players.</returns>
    internal static string? GroupOf(string player, string experiment, (string Name, int Share)[] groups)
    {
        var draw = BitConverter.ToUInt32(SHA256.HashData(Encoding.UTF8.GetBytes($"{experiment} {player}"))) % 100;
        foreach (var (name, share) in groups)
        {
            if (draw < share)
                return name;
            draw -= (uint)share;
        }
        return null;
    }
}
