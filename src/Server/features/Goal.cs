using System.Text.Json.Nodes;
using System.Text.RegularExpressions;

namespace Velmora.Server;

/// <summary>A goal, as the record "achievementsMeta" describes it.</summary>
internal sealed partial class Goal(JsonObject record)
{
    private readonly JsonObject _details = (JsonObject)record["details"]!;

    public JsonObject Record => record;
    public string Key { get; } = record.Text("key")!;

    /// <summary>What counts for the goal, as features name it in <see cref="Goals.Count"/>: the key without the number of the variant.</summary>
    public string What { get; } = Variant().Replace(record.Text("key")!, "");

    public bool Enabled => _details.Number("enable") == 1;
    public int Target => (int)(_details.Number("count") ?? 1);

    /// <summary>The bonus for reaching all goals of the day.</summary>
    public bool IsBonus => _details.Text("category") == "daily";
    public bool IsDaily => !IsBonus && _details.Texts("tags").Contains("daily");
    public bool Lasts => !IsDaily && !IsBonus;
    public bool HasTrophy => _details.Text("trophy") != null;
    public bool Exchangeable => _details.Number("respin") == 1;
    public JsonObject Reward => _details["rewards"] as JsonObject ?? [];

    /// <summary>The one game or the genre that counts; both null where every game does.</summary>
    public (string? Game, string? Genre) Only => (_details.Text("minigame"), _details.Text("genre"));

    public bool Fits(string? game, Catalogue catalogue) =>
        (Only.Game is not { } only || only == game) && (Only.Genre is not { } genre || (game != null && catalogue.IsTagged(game, genre)));

    [GeneratedRegex(@"^\d_|_\d+$")]
    private static partial Regex Variant();
}
