using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>Boards hold one score for each player, best first; of equal scores the older one stands higher.</summary>
internal static class Boards
{
    private const string Entries =
        "SELECT s.player, p.name, s.score, s.at, (SELECT count(*) FROM score b WHERE b.board = s.board AND " +
        "(b.score > s.score OR b.score = s.score AND (b.at < s.at OR b.at = s.at AND b.player < s.player))) + 1 FROM score s JOIN player p ON p.id = s.player ";

    public static void Enter(Call call, string board, long score) => call.Database.Execute(
        "INSERT INTO score VALUES (?1, ?2, ?3, ?4) ON CONFLICT (board, player) DO UPDATE SET score = excluded.score, at = excluded.at WHERE excluded.score > score",
        board, call.Player, score, call.Now.ToUnixTimeMilliseconds());

    public static List<JsonObject> Page(Database database, string board, int entries, int offset) => database.All(
        Entries + "WHERE s.board = ?1 ORDER BY s.score DESC, s.at, s.player LIMIT ?2 OFFSET ?3", Entry, board, entries, offset);

    public static JsonObject? Own(Database database, string board, string player) =>
        database.First(Entries + "WHERE s.board = ?1 AND s.player = ?2", Entry, board, player);

    /// <summary>The week's name: the Sunday it began on.</summary>
    public static string Week(DateTimeOffset time, int weeksAgo = 0)
    {
        var sunday = time.UtcDateTime.Date.AddDays(-(int)time.UtcDateTime.DayOfWeek - 7 * weeksAgo);
        return $"week.{sunday.Year}_{sunday.Month}_{sunday.Day}";
    }

    public static string Month(DateTimeOffset time) => $"month.{time.UtcDateTime.Month}_{time.UtcDateTime.Year}";

    private static JsonObject Entry(Microsoft.Data.Sqlite.SqliteDataReader row) => new()
    {
        ["userId"] = row.GetString(0),
        ["userName"] = row.Text(1),
        ["score"] = row.GetInt64(2),
        ["when"] = DateTimeOffset.FromUnixTimeMilliseconds(row.GetInt64(3)).ToString("yyyy-MM-ddTHH:mm:ssZ"),
        ["rank"] = row.GetInt64(4),
    };
}
