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

    public int Of(Call call) => Of(call.Database.Number("SELECT xp FROM player WHERE id = ?1", call.Player));

    public int Of(long xp) => _levels.Last(level => level.Start <= xp || level.Number == 1).Number;

    public IEnumerable<Level> Reached(int before, int after) => _levels.Where(level => level.Start > before && level.Start <= after);
}
