using System.Text.Json.Nodes;

namespace Velmora.Server;

internal sealed record Level(int Number, int Start, JsonObject Reward);

/// <summary>Turns XP into levels, by the record "iqxpTable", which the client shows too.</summary>
[Service]
internal sealed class Levels(Records records)
{
    private readonly Level[] _levels = records.Read("iqxpTable")["IQXPs"]!
        .AsArray()
        .OfType<JsonObject>()
        .Select(row => new Level((int)row.Number("iq")!, (int)row.Number("totalXP")!, row["reward"] as JsonObject ?? []))
        .ToArray();

    private static readonly int TalkLevel = Rules.UnlockLevels["iqToUnlockSocialFeatures"];

    public int Of(Call call) => Of(call.Database.Number("SELECT xp FROM player WHERE id = ?1", call.Player));

    public int Of(long xp) => _levels.Last(level => level.Start <= xp || level.Number == 1).Number;

    /// <summary>Players can chat and comment from a level on, so that a removed troll cannot write again at once.</summary>
    /// <returns>Why the player may not write yet; null when the player may.</returns>
    public string? WhyNotTalk(Call call) => Of(call) < TalkLevel ? $"Reach level {TalkLevel} to unlock" : null;

    public IEnumerable<Level> Reached(int before, int after) => _levels.Where(level => level.Start > before && level.Start <= after);
}
