using System.Globalization;
using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>Creates the tournaments: one a day for each cup in the record "tournaments". The cup's games take turns.</summary>
[Service]
internal sealed class Cups(Records records, Catalogue catalogue)
{
    /// <summary>Days for which tournaments are created in advance, so that clients that stay open know the next ones.</summary>
    private const int DaysAhead = 2;

    private const long Day = 86_400_000;

    private readonly JsonObject[] _cups = [.. records.Read("tournaments").AsArray().OfType<JsonObject>()];

    // The day for which tournaments were last created, in days since 1970.
    private long _announced;

    /// <summary>Makes the tournaments of today and the next days.</summary>
    public void Announce(Work work)
    {
        var today = work.Now.ToUnixTimeMilliseconds() / Day;
        if (today == _announced)
            return;
        _announced = today;
        for (var day = today; day <= today + DaysAhead; day++)
        {
            foreach (var cup in _cups)
            {
                var tournament = Make(cup, day);
                work.Database.Execute(
                    "INSERT OR IGNORE INTO tournament VALUES (?1, ?2, ?3, ?4)",
                    tournament.Id,
                    tournament.Starts,
                    tournament.Ends,
                    tournament.Record.ToJsonString()
                );
            }
        }
    }

    /// <summary>Chooses other games for tournaments with a game that an update has removed. Prices and prizes stay.</summary>
    public void ReplaceRetired(Work work)
    {
        var open = work.Database.All(
            "SELECT id FROM tournament WHERE ends > ?1 OR id IN (SELECT tournament FROM tournament_room WHERE NOT over)",
            r => r.GetString(0),
            work.Now.ToUnixTimeMilliseconds()
        );
        foreach (var tournament in open.Select(id => Tournament.Find(work.Database, id)!).Where(each => !each.Games.All(catalogue.Exists)))
        {
            if (Array.Find(_cups, cup => tournament.Id.StartsWith(cup.Text("key") + ".", StringComparison.Ordinal)) is { } cup)
            {
                tournament.Record["games"] = Make(cup, tournament.Starts / Day).Record["games"]!.DeepClone();
                work.Database.Execute("UPDATE tournament SET record = ?2 WHERE id = ?1", tournament.Id, tournament.Record.ToJsonString());
            }
        }
    }

    private Tournament Make(JsonObject cup, long day)
    {
        var (starts, ends) = (day * Day, (day + 1) * Day);
        var record = cup.DeepClone().AsObject();
        record.Remove("key");
        record.Remove("rounds");
        var date = DateTimeOffset.FromUnixTimeMilliseconds(starts).ToString("yyyy-MM-dd", CultureInfo.InvariantCulture);
        record["id"] = $"{cup.Text("key")}.{date}";
        (record["startDate"], record["deactivateDate"]) = (starts, ends);
        record["duration"] = (long)TimeSpan.FromMinutes((int)cup.Number("minutes")!).TotalMilliseconds;
        record.Remove("minutes");
        record["ranking"] = "score";
        // Each day takes the next games of the cup's list.
        var (games, rounds) = (cup.Texts("games").Where(catalogue.Exists).ToList(), (int)cup.Number("rounds")!);
        record["games"] = new JsonArray([
            .. Enumerable
                .Range(0, Math.Min(rounds, games.Count))
                .Select(i => new JsonObject { ["gameKey"] = games[(int)((day * rounds + i) % games.Count)], ["modConfig"] = "" }),
        ]);
        return new(record.Text("id")!, starts, ends, record);
    }
}

/// <summary>A cup on one day.</summary>
/// <param name="Starts">When players may enter, in Unix milliseconds.</param>
/// <param name="Ends">When players may no longer enter, in Unix milliseconds. Open rooms go on.</param>
/// <param name="Record">The tournament as the client gets it.</param>
internal sealed record Tournament(string Id, long Starts, long Ends, JsonObject Record)
{
    /// <summary>How long a room runs, in milliseconds.</summary>
    public long Duration => Record.Number("duration")!.Value;

    public int MaxPlayers => Record.Number("maxEntries") is >= 1 and var max ? (int)max : int.MaxValue;
    public int Cost => (int)((Record["cost"] as JsonObject)?.Number("coins") ?? 0);
    public IEnumerable<string> Games => Record["games"]!.AsArray().Select(game => game!["gameKey"]!.GetValue<string>());

    private IEnumerable<JsonObject> Prizes => Record["prizeTiers"]!.AsArray().OfType<JsonObject>();

    /// <summary>The last rank that earns a prize.</summary>
    public int LastPrize => (int)(Prizes.Max(tier => tier.Number("minRank")) ?? 0);

    public JsonObject? Prize(int rank) => Prizes.FirstOrDefault(tier => tier.Number("minRank") >= rank)?["reward"] as JsonObject;

    public static Tournament? Find(Database database, string id) =>
        database.First(
            "SELECT id, starts, ends, record FROM tournament WHERE id = ?1",
            r => new Tournament(r.GetString(0), r.GetInt64(1), r.GetInt64(2), JsonNode.Parse(r.GetString(3))!.AsObject()),
            id
        );

    public static Tournament OfRoom(Database database, string room) =>
        Find(database, database.First("SELECT tournament FROM tournament_room WHERE id = ?1", r => r.GetString(0), room)!)!;
}
