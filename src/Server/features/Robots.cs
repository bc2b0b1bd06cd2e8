using System.Security.Cryptography;
using System.Text;

namespace Velmora.Server;

/// <summary>The ten robots, and their scores on boards, in leagues and in tournaments. Their duels are in <see cref="RobotDuels"/>.</summary>
[DatabaseStep(
    "robot",
    """
        CREATE TABLE robot (
            player TEXT PRIMARY KEY REFERENCES player ON DELETE CASCADE,
            -- The share of a usual score that the robot gets on average.
            skill REAL NOT NULL,
            -- Seconds that a move takes it on average.
            pace INTEGER NOT NULL,
            -- The last league week in which it earned XP, and how much.
            week INTEGER NOT NULL DEFAULT 0, earned INTEGER NOT NULL DEFAULT 0
        ) WITHOUT ROWID;

        INSERT INTO player (id, pvp_id, created, name, photo_url, xp, coins, gems, replay_tokens)
        WITH made (number, name, xp) AS (VALUES
            (1, 'Pip', 60), (2, 'Bolt', 180), (3, 'Gizmo', 320), (4, 'Rusty', 90), (5, 'Tock', 700),
            (6, 'Widget', 450), (7, 'Sprocket', 1100), (8, 'Beep', 240), (9, 'Dynamo', 1600), (10, 'Cog', 540))
        SELECT printf('b07%021d', number), printf('BOT%02d', number), 0, name,
            printf('profileStockPhotos/Robot_Avatar_%d', 999 + number), xp, 0, 0, 0 FROM made;

        INSERT INTO robot (player, skill, pace)
        WITH made (number, skill, pace) AS (VALUES
            (1, 0.90, 8), (2, 0.95, 12), (3, 0.95, 40), (4, 0.88, 90), (5, 1.05, 60),
            (6, 1.00, 150), (7, 1.10, 240), (8, 0.90, 30), (9, 1.15, 400), (10, 0.98, 600))
        SELECT printf('b07%021d', number), skill, pace FROM made;
        """,
    After = "player"
)]
internal static class Robots
{
    /// <summary>Maximum distance of a score from the robot's average, as a share of the usual score.</summary>
    private const double Spread = 0.4;

    /// <summary>The average robot's score, as a share of a careful player's.</summary>
    private const double UsualShare = 0.85;

    /// <summary>Robots join a game's board until this many players are on it.</summary>
    private const int EnoughPlayers = 10;

    /// <summary>Maximum robots that join a board at the same time.</summary>
    public const int Arrivals = 3;

    /// <summary>Points of the best robot in a week of the lowest division, and the factor for each higher one.</summary>
    private const double BestWeek = 850,
        DivisionGrowth = 1.4;

    /// <summary>Random share by which a robot's weekly points differ from even steps between the robots.</summary>
    private const double WeekSpread = 0.04;

    public static bool Is(Database database, string player) => database.Number("SELECT count(*) FROM robot WHERE player = ?1", player) > 0;

    public static List<string> All(Database database) => database.All("SELECT player FROM robot", r => r.GetString(0));

    // ---- scores

    /// <summary>A robot's score in a cup or on a board.</summary>
    /// <param name="usual">A careful player's score. The robot stays below it: in some games even a perfect round gives hardly more.</param>
    public static long Score(Work work, string robot, long usual) => Below(usual, Near(work, robot, UsualShare * usual));

    /// <summary>A score around the given one, higher or lower by the robot's skill and luck.</summary>
    public static long Near(Work work, string robot, double score)
    {
        var skill = work.Database.First("SELECT skill FROM robot WHERE player = ?1", r => r.GetDouble(0), robot);
        // The difference of two random numbers makes scores near the average likelier than extreme ones.
        return (long)(score * (skill + (Random.Shared.NextDouble() - Random.Shared.NextDouble()) * Spread));
    }

    /// <summary>Keeps a score below the top one. The further it is above, the further below it ends.</summary>
    public static long Below(long top, long score) => score < top ? score : top * top / (score + 1);

    /// <summary>Adds scores of some robots to a game's board with few players.</summary>
    /// <param name="usual">A careful player's score.</param>
    public static void KeepCompany(Work work, string board, long usual)
    {
        var missing = EnoughPlayers - Boards.Count(work.Database, board);
        if (missing <= 0)
            return;
        var free = work.Database.All(
            "SELECT player FROM robot WHERE player NOT IN (SELECT player FROM score WHERE board = ?1)",
            r => r.GetString(0),
            board
        );
        foreach (var robot in free.Shuffle().Take(Math.Min(missing, Arrivals)))
            Boards.Enter(work.For(robot), board, Score(work, robot, usual));
    }

    // ---- points that add up

    /// <summary>Puts all robots on a board on which points add up.</summary>
    public static void Join(Work work, string board)
    {
        foreach (var robot in All(work.Database))
            Boards.Enter(work.For(robot), board, 0);
    }

    /// <summary>
    /// Raises the robots' points on a board to what they should have at this time of the week. The order of the robots differs from board to board.
    /// </summary>
    /// <param name="week">The league week in which the robots earn the points as XP.</param>
    /// <param name="passed">Time since the board's week began.</param>
    public static void Earn(Work work, string board, int week, int division, TimeSpan passed)
    {
        var robots = work.Database.All(
            "SELECT r.player, s.score FROM robot r LEFT JOIN score s ON s.board = ?1 AND s.player = r.player",
            r => (Id: r.GetString(0), Has: r.IsDBNull(1) ? null : (long?)r.GetInt64(1)),
            board
        );
        // The hash gives the same order after a restart.
        var ranked = robots
            .Select(robot => (robot.Id, robot.Has, Hash: SHA256.HashData(Encoding.UTF8.GetBytes(board + robot.Id))))
            .OrderBy(robot => Convert.ToHexString(robot.Hash), StringComparer.Ordinal);
        foreach (var (rank, (robot, has, hash)) in ranked.Index())
        {
            var luck = 1 + WeekSpread * (2.0 * hash[^1] / byte.MaxValue - 1);
            var whole = BestWeek * Math.Pow(DivisionGrowth, division) * (0.2 + 0.8 * rank / (robots.Count - 1)) * luck;
            var points = (long)Math.Round(whole * (passed / TimeSpan.FromDays(7)));
            if (has == null || points <= has)
                continue;
            Boards.Add(work, board, robot, points - has.Value);
            AddXp(work, robot, week, points);
        }
    }

    /// <summary>A robot is on several boards of a week: the highest points on one of them are its XP.</summary>
    private static void AddXp(Work work, string robot, int week, long points)
    {
        var (lastWeek, earned) = work.Database.First(
            "SELECT week, earned FROM robot WHERE player = ?1",
            r => (r.GetInt32(0), r.GetInt64(1)),
            robot
        );
        if (week > lastWeek)
            earned = 0;
        if (week < lastWeek || points <= earned)
            return;
        work.Database.Execute("UPDATE robot SET week = ?2, earned = ?3 WHERE player = ?1", robot, week, points);
        work.Database.Execute("UPDATE player SET xp = xp + ?2 WHERE id = ?1", robot, points - earned);
        Boards.Add(work, XpBoards.OfMonth(work.Now), robot, points - earned);
        // The weeks of XP boards begin a day before those of the leagues.
        if (LeagueWeek.Of(Boards.Sunday(work.Now).AddDays(1)) == week)
        {
            work.Database.Execute(
                "UPDATE score SET score = ?3 WHERE board = ?1 AND player = ?2 AND score < ?3",
                XpBoards.OfWeek(work.Now),
                robot,
                points
            );
        }
    }
}
