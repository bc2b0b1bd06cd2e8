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

    /// <summary>Minimum age of an account that may write. Honest players need longer to reach the level.</summary>
    private static readonly TimeSpan TalkAge = TimeSpan.FromMinutes(1);

    public int Of(Call call) => Of(call.Database.Number("SELECT xp FROM player WHERE id = ?1", call.Player));

    public int Of(long xp) => _levels.Last(level => level.Start <= xp || level.Number == 1).Number;

    /// <summary>Players can chat and comment from a level on, so that a removed troll cannot write again at once.</summary>
    /// <returns>Why the player may not write yet; null when the player may.</returns>
    public string? WhyNotTalk(Call call)
    {
        if (Of(call) < TalkLevel)
            return $"Reach level {TalkLevel} to unlock";
        var age = call.Now.ToUnixTimeMilliseconds() - call.Database.Number("SELECT created FROM player WHERE id = ?1", call.Player);
        // A negative age: the clock was set back.
        return age >= 0 && age < TalkAge.TotalMilliseconds ? "You have only just arrived. You can write in a minute." : null;
    }

    public IEnumerable<Level> Reached(int before, int after) => _levels.Where(level => level.Start > before && level.Start <= after);
}
