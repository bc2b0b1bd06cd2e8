using System.Text.Json.Nodes;

namespace Velmora.Server;

internal sealed record Level(int Number, int Start, JsonObject Reward);

/// <summary>Turns XP into levels, by the table the client shows.</summary>
[Service]
internal sealed class Levels(Records records)
{
    private readonly Level[] _levels = records.Read("iqxpTable")["IQXPs"]!
        .AsArray()
        .OfType<JsonObject>()
        .Select(row => new Level((int)row.Number("iq")!, (int)row.Number("totalXP")!, row["reward"] as JsonObject ?? []))
        .ToArray();

    private static readonly int TalkLevel = Rules.UnlockLevels["iqToUnlockSocialFeatures"];

    public static readonly string TalkLocked = $"Reach level {TalkLevel} to unlock";

    public int Of(Call call) => Of(call.Database.Number("SELECT xp FROM player WHERE id = ?1", call.Player));

    public int Of(long xp) => _levels.Last(level => level.Start <= xp || level.Number == 1).Number;

    /// <summary>Chats and comments open with a level: whoever spoils them cannot come back a second later.</summary>
    public bool MayTalk(Call call) => Of(call) >= TalkLevel;

    public IEnumerable<Level> Reached(int before, int after) => _levels.Where(level => level.Start > before && level.Start <= after);
}
