using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>
/// Boards of the XP that players earn in a week and in a month, for all players and for each country. Its calls also read the boards of the leagues.
/// </summary>
[Service]
internal sealed class XpBoards : ICalls, IAfterXp, IPeriodic
{
    private const int LargestPage = 100;

    /// <summary>Maximum boards in one request for the player's own entries. The client asks for one at a time.</summary>
    private const int MaxOwn = 5;

    /// <summary>Robots on the XP boards earn as much as robots in this division of the leagues.</summary>
    private const int RobotsDivision = 3;

    /// <summary>The client's name for the points of each kind of board. The board's name begins with the kind.</summary>
    private static readonly (string Board, string Points)[] Kinds = [("XPBoard", "xpAmount"), (Leagues.Board, "points")];

    public TimeSpan Every => TimeSpan.FromMinutes(20);

    public void AddTo(Functions functions)
    {
        functions.Add("LeaderboardDataRequest", Page);
        functions.Add("GetLeaderboardEntriesRequest", Own);
    }

    public void AfterXp(Call call, int amount, int xp)
    {
        var country = call.Database.First("SELECT country FROM player WHERE id = ?1", r => r.Text(0), call.Player);
        foreach (
            var board in new[]
            {
                OfWeek(call.Now),
                $"XPBoardCountryPartWeekly.country.{country}.{Week(call.Now)}",
                OfMonth(call.Now),
                $"XPBoardCountryMonthly.country.{country}.{Month(call.Now)}",
            }
        )
        {
            Boards.Add(call, board, call.Player, amount);
        }
    }

    /// <summary>Robots earn XP in the course of the week.</summary>
    public void Run(Work work)
    {
        var board = OfWeek(work.Now);
        Robots.Join(work, board);
        Robots.Earn(work, board, LeagueWeek.Of(work.Now), RobotsDivision, work.Now.UtcDateTime - Boards.Sunday(work.Now));
    }

    /// <summary>The board of all players' XP in a week.</summary>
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
        foreach (var board in call.Request.Texts("leaderboards").Distinct().Take(MaxOwn))
        {
            if (Points(board) is { } points && Boards.Own(call.Database, board, call.Player) is { } own)
                reply[board] = Named(own, board, points);
        }
        return reply;
    }

    private static string? Points(string board) => Array.Find(Kinds, kind => board.StartsWith(kind.Board, StringComparison.Ordinal)).Points;

    /// <summary>Adds what the client reads: the points under their name, and the parts of the board's name, such as week and division.</summary>
    private static JsonObject Named(JsonObject entry, string board, string points)
    {
        entry[points] = entry["score"]!.DeepClone();
        var parts = board.Split('.');
        for (var i = 1; i + 1 < parts.Length; i += 2)
            entry[parts[i]] = int.TryParse(parts[i + 1], out var number) ? number : parts[i + 1];
        return entry;
    }
}
