using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>
/// The boards of the XP earned in a week and a month, by everybody and by country; and the calls by which the game reads every
/// board on which points add up.
/// </summary>
[Service]
internal sealed class XpBoards : ICalls, IAfterXp
{
    // The game asks for its place on one board at a time, and everybody waits while those of hundreds are counted.
    private const int LargestPage = 100,
        MostOwn = 5;

    // Among so many nobody looks for the robots any more.
    private const int Crowd = 100;

    // Here they earn as in this division of the leagues.
    private const int RobotsDivision = 3;

    // What the game calls the points of a board, by the beginning of the board's name.
    private static readonly (string Board, string Points)[] Kinds = [("XPBoard", "xpAmount"), (Leagues.Board, "points")];

    public void AddTo(Functions functions)
    {
        functions.Add("LeaderboardDataRequest", Page);
        functions.Add("GetLeaderboardEntriesRequest", Own);
    }

    public void AfterXp(Call call, int amount, int xp)
    {
        var country = call.Database.First("SELECT country FROM player WHERE id = ?1", r => r.Text(0), call.Player);
        MoveRobots(call);
        foreach (
            var each in new[]
            {
                OfWeek(call.Now),
                $"XPBoardCountryPartWeekly.country.{country}.{Week(call.Now)}",
                OfMonth(call.Now),
                $"XPBoardCountryMonthly.country.{country}.{Month(call.Now)}",
            }
        )
        {
            Boards.Add(call, each, call.Player, amount);
        }
    }

    /// <summary>
    /// The robots earn in the course of the week. Whoever comes finds them as far as they are: nobody's first opponent rises by
    /// half a week in the middle of a duel.
    /// </summary>
    public static void MoveRobots(Work work)
    {
        var board = OfWeek(work.Now);
        var players = Boards.Count(work.Database, board, Crowd);
        if (players == 0)
            Robots.Join(work, board);
        if (players < Crowd)
            Robots.Earn(work, board, Leagues.Week(work.Now), RobotsDivision, work.Now.UtcDateTime - Boards.Sunday(work.Now));
    }

    /// <summary>The boards of what everybody earns in the week and in the month.</summary>
    public static string OfWeek(DateTimeOffset time) => $"XPBoardGlobalPartWeekly.{Week(time)}";

    public static string OfMonth(DateTimeOffset time) => $"XPBoardGlobalMonthly.{Month(time)}";

    // The game counts the months of these names from 0.
    private static string Week(DateTimeOffset time)
    {
        var sunday = Boards.Sunday(time);
        return $"week.{sunday.Year}_{sunday.Month - 1}_{sunday.Day}";
    }

    private static string Month(DateTimeOffset time) => $"month.{time.UtcDateTime.Month - 1}_{time.UtcDateTime.Year}";

    private static JsonObject Page(Call call)
    {
        var board = call.Request.Need("leaderboardShortCode");
        var entries = (int)Math.Clamp(call.Request.Number("entryCount") ?? 0, 1, LargestPage);
        var offset = (int)Math.Clamp(call.Request.Number("offset") ?? 0, 0, int.MaxValue);
        return new()
        {
            ["data"] = new JsonArray([
                .. Points(board) is { } points
                    ? Boards.Page(call.Database, board, entries, offset).Select(entry => Named(entry, board, points))
                    : [],
            ]),
            ["scriptData"] = new JsonObject { ["entryCount"] = Boards.Count(call.Database, board) },
        };
    }

    private static JsonObject Own(Call call)
    {
        var reply = Reply.Done;
        foreach (var board in call.Request.Texts("leaderboards").Distinct().Take(MostOwn))
        {
            if (Points(board) is { } points && Boards.Own(call.Database, board, call.Player) is { } own)
                reply[board] = Named(own, board, points);
        }
        return reply;
    }

    private static string? Points(string board) => Array.Find(Kinds, kind => board.StartsWith(kind.Board, StringComparison.Ordinal)).Points;

    /// <summary>An entry also says what its board is of: week, division, cohort, as the board's name has them.</summary>
    private static JsonObject Named(JsonObject entry, string board, string points)
    {
        entry[points] = entry["score"]!.DeepClone();
        var parts = board.Split('.');
        for (var i = 1; i + 1 < parts.Length; i += 2)
            entry[parts[i]] = int.TryParse(parts[i + 1], out var number) ? number : parts[i + 1];
        return entry;
    }
}
