using System.Security.Cryptography;
using System.Text;
using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>
/// Ten robots that duel like everybody else: each has its own skill and takes its time. The first one invites whoever has
/// finished a first round.
/// </summary>
[Service]
[DatabaseStep(
    "robot",
    """
        -- Skill is the share of a player's usual score that the robot usually gets; pace the seconds that a move usually takes it.
        CREATE TABLE robot (
            player TEXT PRIMARY KEY REFERENCES player ON DELETE CASCADE, skill REAL NOT NULL, pace INTEGER NOT NULL
        ) WITHOUT ROWID;

        INSERT INTO player (id, pvp_id, created, name, photo_url, xp, coins, gems, replay_tokens)
        WITH made (number, name, xp) AS (VALUES
            (1, 'Pip', 60), (2, 'Bolt', 180), (3, 'Gizmo', 320), (4, 'Rusty', 90), (5, 'Tock', 700),
            (6, 'Widget', 450), (7, 'Sprocket', 1100), (8, 'Beep', 240), (9, 'Dynamo', 1600), (10, 'Cog', 540))
        SELECT printf('b07%021d', number), printf('BOT%02d', number), 0, name,
            printf('profileStockPhotos/Robot_Avatar_%d', 999 + number), xp, 0, 0, 0 FROM made;

        INSERT INTO robot
        WITH made (number, skill, pace) AS (VALUES
            (1, 0.90, 8), (2, 0.95, 12), (3, 0.95, 40), (4, 0.88, 90), (5, 1.05, 60),
            (6, 1.00, 150), (7, 1.10, 240), (8, 0.90, 30), (9, 1.15, 400), (10, 0.98, 600))
        SELECT printf('b07%021d', number), skill, pace FROM made;

        -- Players whom the first robot has invited: it does so once.
        CREATE TABLE robot_guest (player TEXT PRIMARY KEY REFERENCES player ON DELETE CASCADE) WITHOUT ROWID;
        """,
    After = "player"
)]
[DatabaseStep(
    "robot evening",
    """
        -- The last day on which the robots have thought of the player.
        CREATE TABLE robot_evening (player TEXT PRIMARY KEY REFERENCES player ON DELETE CASCADE, day INTEGER NOT NULL) WITHOUT ROWID;
        """,
    After = "robot"
)]
[DatabaseStep(
    "robot week",
    """
        -- What a robot has earned in its last week. It stands on several boards: the best one counts.
        ALTER TABLE robot ADD COLUMN week INTEGER NOT NULL DEFAULT 0;
        ALTER TABLE robot ADD COLUMN earned INTEGER NOT NULL DEFAULT 0;

        -- The boards of the months know what it earned before.
        UPDATE player SET xp = xp + past.points FROM (
            SELECT player, sum(score) AS points FROM score
            WHERE player IN (SELECT player FROM robot) AND board GLOB 'XPBoardGlobalMonthly.*' GROUP BY 1
        ) past WHERE id = past.player;
        """,
    After = "robot, score"
)]
internal sealed class Robots(Lazy<Duels> duels, Catalogue catalogue, ILogger log)
    : IPeriodic,
        IAccountSection,
        IAfterRound,
        INews
{
    private const string First = "b07000000000000000000001",
        Second = "b07000000000000000000002";

    /// <summary>The game hides a robot's duel after so many games that the robot picked: never.</summary>
    private const int MostInvitations = int.MaxValue;

    /// <summary>How far a robot's score strays from what it usually gets, at most.</summary>
    private const double Spread = 0.4;

    /// <summary>Up to so many times what a game usually pays a robot keeps up with its opponent.</summary>
    private const int MostFollowed = 2;

    /// <summary>A robot that knows nothing of its opponent plays that much as well as people usually do.</summary>
    private const double ForStrangers = 0.7;

    /// <summary>Whom a robot lets win the first duel may play a little worse than usual.</summary>
    private const double ForBeginners = 0.85;

    /// <summary>What the best robot earns in a week of the lowest division, and how much more it is in each higher one.</summary>
    private const double UsualWeek = 850,
        DivisionGrowth = 1.4;

    /// <summary>How far a robot's week strays from the even steps between them, at most.</summary>
    private const double WeekSpread = 0.04;

    /// <summary>A board with so many players needs no robots; so many of them come at a time.</summary>
    private const int Company = 10,
        Arrivals = 3;

    /// <summary>So many games of a duel are not picked again.</summary>
    private const int LastGames = 3;

    /// <summary>
    /// Of a player's duels, when it is his turn to hear from a robot. A crowd has thousands with each other, and everybody else's robots would
    /// think for minutes.
    /// </summary>
    private const int MostLookedAt = 50;

    /// <summary>So many days a robot writes to a player who is away.</summary>
    private const int DaysOfLines = 5;

    /// <summary>With so many duels nobody else comes overnight, and so many come at most.</summary>
    private const int EnoughDuels = 4,
        MostOvernight = 2;

    /// <summary>So many new games of a player are tried in a night.</summary>
    private const int MostTried = 3;

    /// <summary>The game shows no duel in which nothing has happened for so long.</summary>
    private static readonly TimeSpan Asleep = TimeSpan.FromDays(7);

    /// <summary>No robot thinks longer about a move.</summary>
    private static readonly TimeSpan LongestMove = TimeSpan.FromMinutes(15);

    /// <summary>So long a robot thinks about a move that failed before it tries again.</summary>
    private static readonly TimeSpan AfterFailure = TimeSpan.FromMinutes(10);

    /// <summary>What robots say, a line a day, to a player who is away. As many as there are robots, so that no two say the same.</summary>
    private static readonly string[] Lines =
    [
        "I have been practising. One more round?",
        "The fair is quiet without you.",
        "I polished all the bulbs. Come and see!",
        "My circuits miss your moves.",
        "I kept your place warm. Beep.",
        "Somebody beat my score. Was it you?",
        "I learnt a new trick. Want to see it?",
        "The carousel turned without you today.",
        "I saved you a ticket for the next round.",
        "My winning streak is getting boring. Help!",
    ];

    /// <summary>Moves at once: everybody else waits meanwhile, and after the server was off there may be thousands.</summary>
    private const int MostMoves = 25;

    private bool _behind;

    public TimeSpan Every => TimeSpan.FromSeconds(_behind ? 0.05 : 1);

    public static bool Is(Database database, string player) => database.Number("SELECT count(*) FROM robot WHERE player = ?1", player) > 0;

    // ---- on boards

    /// <summary>
    /// Some robots come to a board on which few stand, about as good as the player who has just played. Whoever opened the board
    /// has been promised the first place, so they stay below the best player.
    /// </summary>
    /// <param name="usual">What the game usually pays. No robot gets more, or honest players would vanish below those that follow a
    /// cheat.</param>
    public static void KeepCompany(Work work, string board, long score, long usual)
    {
        var missing = Company - Boards.Count(work.Database, board, Company);
        if (missing <= 0)
            return;
        var best = work.Database.Number(
            "SELECT score FROM score WHERE board = ?1 AND player NOT IN (SELECT player FROM robot) ORDER BY score DESC LIMIT 1",
            board
        );
        // Those that came overnight make room for the first player.
        work.Database.Execute(
            "UPDATE score SET score = ?2 * 9 / 10 WHERE board = ?1 AND score >= ?2 AND player IN (SELECT player FROM robot)",
            board,
            best
        );
        foreach (
            var robot in work
                .Database.All(
                    "SELECT player FROM robot WHERE player NOT IN (SELECT player FROM score WHERE board = ?1)",
                    r => r.GetString(0),
                    board
                )
                .Shuffle()
                .Take(Math.Min(missing, Arrivals))
        )
        {
            var near = Near(work, robot, Math.Min(score, usual));
            Boards.Enter(work.For(robot), board, Below(Math.Min(best, usual), near));
        }
    }

    /// <summary>Whoever would reach the top stays as far below it.</summary>
    private static long Below(long top, long score) => score < top ? score : top * top / (score + 1);

    /// <summary>
    /// Overnight some have tried what the player published the day before, if nobody else has. They do not get far.
    /// </summary>
    /// <returns>One of those games, if there are any.</returns>
    private string? TryNewGames(Call call, DateTimeOffset midnight)
    {
        var games = call.Database.All(
            """
            SELECT key FROM lab_game WHERE creator = ?1 AND state = 'Published' AND published < ?2 AND key NOT IN (SELECT game FROM game_plays)
            ORDER BY published DESC LIMIT ?3
            """,
            r => r.GetString(0),
            call.Player,
            midnight.ToUnixTimeMilliseconds(),
            MostTried
        );
        var robots = call.Database.All("SELECT player FROM robot", r => r.GetString(0));
        foreach (var game in games)
        {
            var usual = Usual(call, call.Player, game);
            var guests = robots.Shuffle().Take(Random.Shared.Next(2, Arrivals + 1)).ToList();
            foreach (var robot in guests)
                Boards.Enter(call.For(robot), Scores.WeekBoard(game, call.Now), (long)(usual * Random.Shared.Next(5, 15) / 100) + 1);
            call.Database.Execute("INSERT INTO game_plays (game, plays, robots) VALUES (?1, 0, ?2)", game, guests.Count);
        }
        return games.FirstOrDefault();
    }

    /// <summary>All of them come to a board on which points add up.</summary>
    public static void Join(Work work, string board)
    {
        foreach (var robot in work.Database.All("SELECT player FROM robot", r => r.GetString(0)))
            Boards.Add(work, board, robot, 0);
    }

    /// <summary>
    /// The points of those who are on a board grow with its time, in higher divisions faster. Each has a pace of its own, dealt
    /// anew for every board.
    /// </summary>
    /// <param name="week">As with players, its points are XP too.</param>
    public static void Earn(Work work, string board, int week, int division, TimeSpan passed)
    {
        var robots = work.Database.All(
            "SELECT r.player, s.score FROM robot r LEFT JOIN score s ON s.board = ?1 AND s.player = r.player",
            r => (Id: r.GetString(0), Has: r.IsDBNull(1) ? null : (long?)r.GetInt64(1)),
            board
        );
        // By a hash that a restart does not change.
        var places = robots
            .Select(robot => (robot.Id, robot.Has, Hash: SHA256.HashData(Encoding.UTF8.GetBytes(board + robot.Id))))
            .OrderBy(robot => Convert.ToHexString(robot.Hash), StringComparer.Ordinal);
        foreach (var (place, (robot, has, hash)) in places.Index())
        {
            var luck = 1 + WeekSpread * (2.0 * hash[^1] / byte.MaxValue - 1);
            var usual = UsualWeek * Math.Pow(DivisionGrowth, division) * (0.2 + 0.8 * place / (robots.Count - 1)) * luck;
            var points = (long)Math.Round(usual * (passed / TimeSpan.FromDays(7)));
            if (has == null || points <= has)
                continue;
            Boards.Add(work, board, robot, points - has.Value);
            Learn(work, robot, week, points);
        }
    }

    /// <summary>It also counts on the boards of XP: nobody has more points in a league than XP in its week.</summary>
    private static void Learn(Work work, string robot, int week, long earned)
    {
        var (last, before) = work.Database.First(
            "SELECT week, earned FROM robot WHERE player = ?1",
            r => (r.GetInt32(0), r.GetInt64(1)),
            robot
        );
        if (week > last)
            before = 0;
        if (week < last || earned <= before)
            return;
        work.Database.Execute("UPDATE robot SET week = ?2, earned = ?3 WHERE player = ?1", robot, week, earned);
        work.Database.Execute("UPDATE player SET xp = xp + ?2 WHERE id = ?1", robot, earned - before);
        Boards.Add(work, XpBoards.OfMonth(work.Now), robot, earned - before);
        // Those boards begin a day before the leagues.
        if (Leagues.Week(Boards.Sunday(work.Now).AddDays(1)) == week)
        {
            work.Database.Execute(
                "UPDATE score SET score = ?3 WHERE board = ?1 AND player = ?2 AND score < ?3",
                XpBoards.OfWeek(work.Now),
                robot,
                earned
            );
        }
    }

    // ---- in duels

    /// <summary>When the robot of the two moves next; none while it has nothing to do.</summary>
    public static long? NextMove(Work work, Duel duel)
    {
        var (robot, pace) = work.Database.First(
            "SELECT player, pace FROM robot WHERE player IN (?1, ?2)",
            r => (r.GetString(0), r.GetInt32(1)),
            duel.One,
            duel.Two
        );
        if (robot == null || !duel.HasAccepted(work.Database, duel.Other(robot)))
            return null;
        var mustMove = duel.Active == null ? duel.Selector == robot : DuelGame.Find(work.Database, duel.Active)!.IsTurnOf(robot);
        return mustMove ? work.Now.ToUnixTimeMilliseconds() + (long)(pace * 1000 * (0.5 + Random.Shared.NextDouble())) : null;
    }

    public void AddToAccount(Call call, JsonObject data, JsonObject config)
    {
        XpBoards.MoveRobots(call);
        config["firstBotId"] = First;
        config["secondBotId"] = Second;
        var game = Playable().OrderByDescending(key => key == "speedsort").FirstOrDefault();
        config["firstBotMinigame"] = game;
        config["secondBotMinigame"] = game;
        config["botIds"] = call.Database.All("SELECT player FROM robot ORDER BY player", r => r.GetString(0)).ToJson();
        // Nobody is kept out by an invitation that fails.
        if (call.Alone(() => InviteOvernight(call)) is { } failure)
            log.LogError(failure, "The robots could not invite {Player} overnight", call.Player);
        data["playerBotData"] = Invitations(call);
    }

    /// <summary>Something has happened since yesterday: whoever has few duels finds new invitations in the morning.</summary>
    private void InviteOvernight(Call call)
    {
        var began = call.Database.Execute(
            """
            INSERT INTO robot_evening SELECT player, ?2 FROM robot_guest WHERE player = ?1
            ON CONFLICT DO UPDATE SET day = excluded.day WHERE day <> excluded.day
            """,
            call.Player,
            Days.Today(call)
        );
        if (began == 0)
            return;
        var made = TryNewGames(call, new(call.Now.UtcDateTime.Date, TimeSpan.Zero));
        var awakeSince = (call.Now - Asleep).ToUnixTimeMilliseconds();
        var duels = (int)
            call.Database.Number(
                $"""
                SELECT count(*) FROM duel_member m JOIN duel d ON d.id = m.duel
                WHERE m.player = ?1 AND NOT muted AND updated > ?2 AND (accepted OR {Duel.IsBegun})
                    AND iif(one = ?1, two, one) NOT IN (SELECT blocked FROM block WHERE player = ?1)
                """,
                call.Player,
                awakeSince
            );
        var places = Math.Clamp(EnoughDuels - duels, 0, MostOvernight);
        // After a long absence those come first who have waited for the player.
        places -= call.Database.Execute(
            """
            UPDATE duel SET updated = ?3 WHERE id IN (
                SELECT d.id FROM duel_member m JOIN duel d ON d.id = m.duel JOIN duel_member o ON o.duel = m.duel JOIN robot r ON r.player = o.player
                WHERE m.player = ?1 AND NOT m.muted AND d.updated <= ?2 AND d.robot_at IS NULL
                    AND r.player NOT IN (SELECT blocked FROM block WHERE player = ?1)
                ORDER BY d.updated DESC LIMIT ?4)
            """,
            call.Player,
            awakeSince,
            call.Now.ToUnixTimeMilliseconds(),
            places
        );
        var free = call.Database.All(
            """
            SELECT player FROM robot WHERE player NOT IN (SELECT o.player FROM duel_member m JOIN duel_member o ON o.duel = m.duel WHERE m.player = ?1)
                AND player NOT IN (SELECT blocked FROM block WHERE player = ?1)
            """,
            r => r.GetString(0),
            call.Player
        );
        foreach (var robot in free.Shuffle().Take(places))
        {
            var duel = Duel.Create(call, robot, call.Player, accepted: false);
            PlayFirst(call, duel, robot, made ?? Choose(call, duel, call.Player));
            made = null;
        }
    }

    /// <summary>The first robot plays the game that the newcomer has just learnt, and challenges him to it.</summary>
    public void AfterRound(Call call, string game)
    {
        if (!Playable().Contains(game) || call.Database.Execute("INSERT OR IGNORE INTO robot_guest VALUES (?1)", call.Player) == 0)
            return;
        call.Database.Execute("INSERT OR REPLACE INTO robot_evening VALUES (?1, ?2)", call.Player, Days.Today(call));
        // Who has found the first robot alone is a guest like everybody else: others come overnight.
        if (Is(call.Database, First) && !Duel.Exists(call.Database, call.Player, First))
            PlayFirst(call, Duel.Create(call, First, call.Player, accepted: false), First, game);
    }

    public void Run(Work work)
    {
        var now = work.Now.ToUnixTimeMilliseconds();
        // What is due later was so by a clock that was ahead: a player may set his by hours after a flight.
        var due = work.Database.All(
            "SELECT id FROM duel WHERE robot_at <= ?1 OR robot_at > ?1 + ?3 LIMIT ?2",
            r => r.GetString(0),
            now,
            MostMoves,
            (long)LongestMove.TotalMilliseconds
        );
        _behind = due.Count == MostMoves;
        foreach (var id in due)
        {
            if (work.Alone(() => Move(work, Duel.Find(work.Database, id)!)) is not { } failure)
                continue;
            if (failure is not (Refusal or ProtocolError))
                log.LogError(failure, "A robot's move in the duel {Duel} failed", id);
            work.Database.Execute("UPDATE duel SET robot_at = ?2 WHERE id = ?1", id, now + (long)AfterFailure.TotalMilliseconds);
        }
    }

    /// <summary>
    /// When robots are behind they think no longer, and move while the player's own turn lasts: whoever plays with them without end waits for
    /// them himself, and nobody else does.
    /// </summary>
    /// <returns>The duel as it is then.</returns>
    public Duel Hurry(Call call, Duel duel)
    {
        // A robot that ends a game also begins the next one.
        for (var moves = 0; moves < 2 && _behind && IsToMove(); moves++)
        {
            // Otherwise it is tried again later.
            if (call.Alone(() => Move(call, duel)) != null)
                return Duel.Find(call.Database, duel.Id)!;
        }
        return duel;

        bool IsToMove() => call.Database.Number("SELECT robot_at FROM duel WHERE id = ?1", duel.Id) > 0;
    }

    private static string RobotOf(Work work, Duel duel) => Is(work.Database, duel.One) ? duel.One : duel.Two;

    private void Move(Work work, Duel duel)
    {
        var robot = RobotOf(work, duel);
        var player = duel.Other(robot);
        if (DuelGame.Find(work.Database, duel.Active) is { } game)
        {
            duels.Value.Play(work, duel, game, robot, Score(work, robot, player, game), surrendered: false);
            duels.Value.Tell(work, duel, player);
        }
        else
        {
            PlayFirst(work, duel, robot, Choose(work, duel, player));
        }
    }

    private void PlayFirst(Work work, Duel duel, string robot, string key)
    {
        var player = duel.Other(robot);
        var game = Duels.Begin(work, duel, robot, key, null);
        duels.Value.Play(work, duel, game, robot, Score(work, robot, player, game), surrendered: false);
        duels.Value.Tell(work, duel, player);
        TellAgain(work.For(player));
    }

    public void TellAgain(Call call) => call.Push("PlayerBotDataUpdate", Invitations(call));

    /// <summary>Mostly a game that the player knows or learns at once, and not one of the duel's last ones.</summary>
    private string Choose(Work work, Duel duel, string player)
    {
        var last = work.Database.All(
            "SELECT game FROM duel_game WHERE duel = ?1 ORDER BY updated DESC LIMIT ?2",
            r => r.GetString(0),
            duel.Id,
            LastGames
        );
        // What waits for the player in other duels would look like the same invitation twice.
        var waiting = work.Database.All(
            """
            SELECT g.game FROM (SELECT duel FROM duel_member WHERE player = ?1 LIMIT ?2) m
            JOIN duel d ON d.id = m.duel JOIN duel_game g ON g.id = d.active
            """,
            r => r.GetString(0),
            player,
            MostLookedAt
        );
        var fresh = Playable().Except(last).DefaultIfEmpty(last.FirstOrDefault() ?? "").ToList();
        var games = fresh.Except(waiting).DefaultIfEmpty(fresh[0]).ToList();
        var played = work.Database.All(
            "SELECT game FROM player_game WHERE player = ?1 AND (best > 0 OR lowest IS NOT NULL)",
            r => r.GetString(0),
            player
        );
        var easy = catalogue.Tagged("FTUE").Select(game => game.Text("key")!);
        var known = games.Intersect(played.Union(easy)).ToList();
        var from = known.Count > 0 && Random.Shared.NextDouble() < 0.75 ? known : games;
        return from[Random.Shared.Next(from.Count)];
    }

    /// <summary>The games that everybody can play.</summary>
    private IEnumerable<string> Playable() =>
        catalogue.Tagged().Where(game => game.Text("unlockType") is null or "free").Select(game => game.Text("key")!);

    /// <summary>A score near the player's own, so that both win and lose. Whoever has won no duel yet wins by playing as usual.</summary>
    private int Score(Work work, string robot, string player, DuelGame game)
    {
        var usual = Usual(work, player, game.Game);
        // A player who fails a round altogether does not make the robot fail too.
        var near = game.Turns.Find(turn => turn.Player == player) is { } turn ? Math.Max(turn.Score, usual * 0.4) : usual;
        near = Math.Min(near, MostFollowed * catalogue.UsualScore(game.Game));
        var score = Below(catalogue.HighestScore(game.Game), Near(work, robot, near));
        return (int)(Rounds.Total(work.For(player), Rounds.Won) == 0 ? Below((long)(ForBeginners * near), score) : score);
    }

    /// <summary>What the robot gets where a player gets that score.</summary>
    public static int Near(Work work, string robot, double score)
    {
        var skill = work.Database.First("SELECT skill FROM robot WHERE player = ?1", r => r.GetDouble(0), robot);
        // Two draws make the middle likelier than the ends.
        return (int)Math.Min(score * (skill + (Random.Shared.NextDouble() - Random.Shared.NextDouble()) * Spread), int.MaxValue);
    }

    private double Usual(Work work, string player, string game)
    {
        double? Average(string sql) => work.Database.First(sql, r => r.IsDBNull(0) ? null : (double?)r.GetDouble(0), player, game);
        return Average(
                $"""
                SELECT avg(score) FROM (SELECT t.score FROM (SELECT duel FROM duel_member WHERE player = ?1 LIMIT {MostLookedAt}) m JOIN duel_game g ON g.id IN (
                    SELECT id FROM duel_game WHERE duel = m.duel AND game = ?2 ORDER BY updated DESC LIMIT 5
                ) JOIN duel_turn t ON t.game = g.id AND t.player = ?1 WHERE t.score > 0 ORDER BY t.at DESC LIMIT 5)
                """
            )
            ?? Average(
                """
                SELECT (max(best, coalesce(lowest, best)) + coalesce(lowest, best)) / 2.0 FROM player_game
                WHERE player = ?1 AND game = ?2 AND max(best, coalesce(lowest, 0)) > 0
                """
            )
            // Somebody who is most of those on a board would have the robots win against everybody to whom the game is new.
            ?? Math.Min(OfOthers(work, game) ?? double.MaxValue, ForStrangers * catalogue.UsualScore(game));
    }

    /// <summary>A little less than the player in the middle of the week's board, whom no impossible score at its top moves.</summary>
    private static double? OfOthers(Work work, string game)
    {
        foreach (var weeksAgo in new[] { 1, 0 })
        {
            var board = Scores.WeekBoard(game, work.Now, weeksAgo);
            if (Boards.Page(work.Database, board, 1, Boards.Count(work.Database, board) / 2) is [var middle])
                return ForStrangers * (long)middle["score"]!;
        }
        return null;
    }

    private static JsonObject Invitations(Call call)
    {
        // Each robot and each day begins with another line: nobody reads the same one twice at once, or at every absence.
        var first = (int)(call.Now.ToUnixTimeSeconds() / 86400 % Lines.Length);
        return new(
            call.Database.All(
                """
                SELECT r.player, p.name FROM robot r JOIN player p ON p.id = r.player
                WHERE EXISTS (SELECT 1 FROM duel WHERE id = min(r.player, ?1) || '.' || max(r.player, ?1)) ORDER BY r.player
                """,
                r =>
                    KeyValuePair.Create(
                        r.GetString(0),
                        (JsonNode?)
                            new JsonObject
                            {
                                // Not counted: there may be thousands.
                                ["inviteCount"] = 0,
                                ["maxInvites"] = MostInvitations,
                                ["messageCount"] = 0,
                                ["notificationContent"] = Enumerable
                                    .Range(first++, DaysOfLines)
                                    .Select(line => $"{r.GetString(1)}: {Lines[line % Lines.Length]}")
                                    .ToJson(),
                            }
                    ),
                call.Player
            )
        );
    }
}
