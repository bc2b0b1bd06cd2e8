using System.Security.Cryptography;
using System.Text;
using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>
/// Shows some players the game in another way. The record "experiments" names the groups and how many players of a hundred each one
/// gets; the others see the usual way. A player stays in a group as long as the shares do.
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

    /// <summary>For the test launcher.</summary>
    public object Running => _running.Select(one => new { key = one.Key, groups = one.Groups.Select(group => group.Name) });

    public void AddToAccount(Call call, JsonObject data, JsonObject config) =>
        data["experiments"] = new JsonObject(
            _running
                .Select(one => KeyValuePair.Create(one.Key, (JsonNode?)GroupOf(call.Player, one.Key, one.Groups)))
                .Where(one => one.Value != null)
        );

    /// <summary>None for most players. Each experiment draws anew, so that the same ones are not always in it.</summary>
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
