using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>A division, as the record "leagueDivisions" describes it.</summary>
internal sealed class LeagueDivision(JsonObject record)
{
    public int Id { get; } = (int)record.Number("id")!;
    public float XpBonus { get; } = (float?)record["perk"]?["xpBonus"] ?? 0;

    /// <summary>The game that the division unlocks; null when there is none.</summary>
    public string? Game { get; } = (record["perk"] as JsonObject)?.Text("minigame");

    private readonly int _promote = (int)(record.Number("promote") ?? 0),
        _demote = (int)(record.Number("demote") ?? 100);

    /// <summary>1 where the rank promotes the player, -1 where it relegates, else 0.</summary>
    /// <param name="total">Players in the group. With less than 100, the record's "promote" and "demote" are percentages, else ranks.</param>
    public int Change(int rank, int total)
    {
        var (promote, demote) = (_promote, _demote);
        if (total < 100)
        {
            if (promote >= 1)
                promote = Math.Max(1, promote * total / 100);
            if (demote < 100)
                demote = Math.Min(total, (demote * total + 99) / 100);
        }
        return rank <= promote ? 1
            : rank > demote ? -1
            : 0;
    }

    /// <summary>The tier of the reward; null for ranks without one.</summary>
    public JsonObject? Reward(int rank) =>
        (record["rewardTiers"] as JsonArray ?? []).OfType<JsonObject>().FirstOrDefault(tier => tier.Number("minRank") >= rank);
}
