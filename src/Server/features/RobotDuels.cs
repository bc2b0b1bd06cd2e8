using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>
/// Robots duel like players: each has its own skill and pace. The first one invites a new player after the first round. Others invite at the
/// first visit of a day, until the player has enough duels.
/// </summary>
[Service]
[DatabaseStep(
    "robot duel",
    """
        -- Players whom the first robot has invited. It does so once.
        CREATE TABLE robot_guest (player TEXT PRIMARY KEY REFERENCES player ON DELETE CASCADE) WITHOUT ROWID;

        -- The last day on which robots have invited the player.
        CREATE TABLE robot_evening (player TEXT PRIMARY KEY REFERENCES player ON DELETE CASCADE, day INTEGER NOT NULL) WITHOUT ROWID;
        """
)]
internal sealed class RobotDuels(Lazy<Duels> duels, Catalogue catalogue, ILogger log) : IPeriodic, IAccountSection, IAfterRound, INews
{
    private const string First = "b07000000000000000000001",
        Second = "b07000000000000000000002";

    /// <summary>The client hides a robot's duel after this many invitations. The highest number means never.</summary>
    private const int MaxInvitations = int.MaxValue;

    /// <summary>A robot's score follows the player's up to this multiple of the game's usual score.</summary>
    private const int MaxFollowed = 2;

    /// <summary>Factors that lower a robot's score: for a player who has never played the game, and for one who has won no duel yet.</summary>
    private const double ForStrangers = 0.7,
        ForBeginners = 0.85;

    /// <summary>Robots do not pick one of this many last games of a duel again.</summary>
    private const int LastGames = 3;

    /// <summary>Days for which the device of an absent player gets a notification of each robot in advance.</summary>
    private const int DaysOfLines = 5;

    /// <summary>Robots invite at the first visit of a day until the player has this many duels.</summary>
    private const int EnoughDuels = 4;

    /// <summary>Maximum new duels with robots in a day.</summary>
    private const int MaxNewDuels = 2;

    /// <summary>Maximum new games of a maker that robots try in a day.</summary>
    private const int MaxTried = 3;

    /// <summary>The client hides a duel that has not changed for this time.</summary>
    private static readonly TimeSpan Asleep = TimeSpan.FromDays(7);

    private static readonly TimeSpan LongestMove = TimeSpan.FromMinutes(15);

    /// <summary>The wait before a move that failed is tried again.</summary>
    private static readonly TimeSpan AfterFailure = TimeSpan.FromMinutes(10);

    /// <summary>Notifications of robots to an absent player. There are as many as robots, so that no two send the same on one day.</summary>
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

    public TimeSpan Every => TimeSpan.FromSeconds(1);

    // ---- what the client gets

    public void AddToAccount(Call call, JsonObject data, JsonObject config)
    {
        config["firstBotId"] = First;
        config["secondBotId"] = Second;
        var game = OpenGames().OrderByDescending(key => key == "speedsort").FirstOrDefault();
        config["firstBotMinigame"] = game;
        config["secondBotMinigame"] = game;
        config["botIds"] = call.Database.All("SELECT player FROM robot ORDER BY player", r => r.GetString(0)).ToJson();
        // The player can start the game even when an invitation fails.
        if (call.Alone(() => BeginDay(call)) is { } failure)
            log.LogError(failure, "The robots could not invite {Player} today", call.Player);
        data["playerBotData"] = Invitations(call);
    }

    public void TellAgain(Call call) => call.Push("PlayerBotDataUpdate", Invitations(call));

    private static JsonObject Invitations(Call call)
    {
        // Each robot begins with another notification, and so does each day.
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
                                ["inviteCount"] = 0,
                                ["maxInvites"] = MaxInvitations,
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

    // ---- invitations

    /// <summary>The first robot plays the game of the player's first round too, and challenges the player to it.</summary>
    public void AfterRound(Call call, string game)
    {
        if (!OpenGames().Contains(game) || call.Database.Execute("INSERT OR IGNORE INTO robot_guest VALUES (?1)", call.Player) == 0)
            return;
        call.Database.Execute("INSERT OR REPLACE INTO robot_evening VALUES (?1, ?2)", call.Player, Days.Today(call));
        if (Robots.Is(call.Database, First) && !Duel.Exists(call.Database, call.Player, First))
            Invite(call, First, game);
    }

    /// <summary>At the first visit of a day robots play the player's new games, and invite the player until there are enough duels.</summary>
    private void BeginDay(Call call)
    {
        var isFirstVisit =
            call.Database.Execute(
                """
                INSERT INTO robot_evening SELECT player, ?2 FROM robot_guest WHERE player = ?1
                ON CONFLICT DO UPDATE SET day = excluded.day WHERE day <> excluded.day
                """,
                call.Player,
                Days.Today(call)
            ) > 0;
        if (!isFirstVisit)
            return;
        var made = TryNewGames(call);
        var missing = EnoughDuels - CountDuels(call);
        if (missing <= 0)
            return;
        missing -= WakeDuels(call, missing);
        var free = call.Database.All(
            """
            SELECT player FROM robot WHERE player NOT IN (SELECT o.player FROM duel_member m JOIN duel_member o ON o.duel = m.duel WHERE m.player = ?1)
                AND player NOT IN (SELECT blocked FROM block WHERE player = ?1)
            """,
            r => r.GetString(0),
            call.Player
        );
        foreach (var robot in free.Shuffle().Take(Math.Min(missing, MaxNewDuels)))
        {
            Invite(call, robot, made);
            made = null;
        }
    }

    /// <summary>Number of the player's duels that the client shows.</summary>
    private static int CountDuels(Call call) =>
        (int)
            call.Database.Number(
                $"""
                SELECT count(*) FROM duel_member m JOIN duel d ON d.id = m.duel
                WHERE m.player = ?1 AND NOT muted AND updated > ?2 AND (accepted OR {Duel.IsBegun})
                    AND iif(one = ?1, two, one) NOT IN (SELECT blocked FROM block WHERE player = ?1)
                """,
                call.Player,
                (call.Now - Asleep).ToUnixTimeMilliseconds()
            );

    /// <summary>Shows duels with robots again that were hidden during a long absence.</summary>
    /// <returns>Their number.</returns>
    private static int WakeDuels(Call call, int max) =>
        call.Database.Execute(
            """
            UPDATE duel SET updated = ?3 WHERE id IN (
                SELECT d.id FROM duel_member m JOIN duel d ON d.id = m.duel JOIN duel_member o ON o.duel = m.duel JOIN robot r ON r.player = o.player
                WHERE m.player = ?1 AND NOT m.muted AND d.updated <= ?2 AND d.robot_at IS NULL
                    AND r.player NOT IN (SELECT blocked FROM block WHERE player = ?1)
                ORDER BY d.updated DESC LIMIT ?4)
            """,
            call.Player,
            (call.Now - Asleep).ToUnixTimeMilliseconds(),
            call.Now.ToUnixTimeMilliseconds(),
            max
        );

    /// <param name="game">The game that the robot picks; null for any.</param>
    private void Invite(Call call, string robot, string? game)
    {
        var duel = Duel.Create(call, robot, call.Player, accepted: false);
        PlayFirst(call, duel, robot, game ?? Choose(call, duel, call.Player));
    }

    /// <summary>Lets some robots play games that the player published before today and that nobody has played yet. Their scores are low.</summary>
    /// <returns>One of these games; null when there are none.</returns>
    private string? TryNewGames(Call call)
    {
        var games = call.Database.All(
            """
            SELECT key FROM lab_game WHERE creator = ?1 AND state = 'Published' AND published < ?2 AND key NOT IN (SELECT game FROM game_plays)
            ORDER BY published DESC LIMIT ?3
            """,
            r => r.GetString(0),
            call.Player,
            new DateTimeOffset(call.Now.UtcDateTime.Date, TimeSpan.Zero).ToUnixTimeMilliseconds(),
            MaxTried
        );
        foreach (var game in games)
        {
            var usual = Usual(call, call.Player, game);
            var guests = Robots.All(call.Database).Shuffle().Take(Random.Shared.Next(2, Robots.Arrivals + 1)).ToList();
            foreach (var robot in guests)
                Boards.Enter(call.For(robot), Scores.WeekBoard(game, call.Now), (long)(usual * Random.Shared.Next(5, 15) / 100) + 1);
            call.Database.Execute("INSERT INTO game_plays (game, plays, robots) VALUES (?1, 0, ?2)", game, guests.Count);
        }
        return games.FirstOrDefault();
    }

    // ---- moves

    /// <summary>When the duel's robot moves next, in Unix milliseconds; null while it has nothing to do.</summary>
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

    public void Run(Work work)
    {
        var now = work.Now.ToUnixTimeMilliseconds();
        // A time far ahead was set while the clock was wrong.
        var due = work.Database.All(
            "SELECT id FROM duel WHERE robot_at <= ?1 OR robot_at > ?1 + ?2",
            r => r.GetString(0),
            now,
            (long)LongestMove.TotalMilliseconds
        );
        foreach (var id in due)
        {
            if (work.Alone(() => Move(work, Duel.Find(work.Database, id)!)) is not { } failure)
                continue;
            if (failure is not (Refusal or ProtocolError))
                log.LogError(failure, "A robot's move in the duel {Duel} failed and is tried again in {Wait}", id, AfterFailure);
            work.Database.Execute("UPDATE duel SET robot_at = ?2 WHERE id = ?1", id, now + (long)AfterFailure.TotalMilliseconds);
        }
    }

    private void Move(Work work, Duel duel)
    {
        var robot = Robots.Is(work.Database, duel.One) ? duel.One : duel.Two;
        var player = duel.Other(robot);
        if (DuelGame.Find(work.Database, duel.Active) is { } game)
            Play(work, duel, game, robot);
        else
            PlayFirst(work, duel, robot, Choose(work, duel, player));
    }

    private void PlayFirst(Work work, Duel duel, string robot, string key)
    {
        Play(work, duel, Duels.Begin(work, duel, robot, key, null), robot);
        TellAgain(work.For(duel.Other(robot)));
    }

    private void Play(Work work, Duel duel, DuelGame game, string robot)
    {
        var player = duel.Other(robot);
        duels.Value.Play(work, duel, game, robot, Score(work, robot, player, game), surrendered: false);
        duels.Value.Tell(work, duel, player);
    }

    /// <summary>
    /// Picks a game, mostly one that the player knows or learns quickly. The duel's last games are left out, and those that wait in other duels.
    /// </summary>
    private string Choose(Work work, Duel duel, string player)
    {
        var last = work.Database.All(
            "SELECT game FROM duel_game WHERE duel = ?1 ORDER BY updated DESC LIMIT ?2",
            r => r.GetString(0),
            duel.Id,
            LastGames
        );
        var waiting = work.Database.All(
            "SELECT g.game FROM duel_member m JOIN duel d ON d.id = m.duel JOIN duel_game g ON g.id = d.active WHERE m.player = ?1",
            r => r.GetString(0),
            player
        );
        var fresh = OpenGames().Except(last).DefaultIfEmpty(last.FirstOrDefault() ?? "").ToList();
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

    /// <summary>The games that every player can play.</summary>
    private IEnumerable<string> OpenGames() =>
        catalogue.Tagged().Where(game => game.Text("unlockType") is null or "free").Select(game => game.Text("key")!);

    /// <summary>A score near the player's own, so that both win and lose. A player who has won no duel yet wins by playing as usual.</summary>
    private int Score(Work work, string robot, string player, DuelGame game)
    {
        var usual = Usual(work, player, game.Game);
        // A very low score of the player does not lower the robot's any further.
        var near = game.Turns.Find(turn => turn.Player == player) is { } turn ? Math.Max(turn.Score, usual * 0.4) : usual;
        near = Math.Min(near, MaxFollowed * catalogue.UsualScore(game.Game));
        var score = Robots.Below(catalogue.HighestScore(game.Game), Robots.Near(work, robot, near));
        return (int)(Rounds.Total(work.For(player), Rounds.Won) == 0 ? Robots.Below((long)(ForBeginners * near), score) : score);
    }

    /// <summary>The player's usual score: from the last duels, else from solo rounds, else that of players who are new to the game.</summary>
    private double Usual(Work work, string player, string game)
    {
        double? Average(string sql) => work.Database.First(sql, r => r.IsDBNull(0) ? null : (double?)r.GetDouble(0), player, game);
        return Average(
                """
                SELECT avg(score) FROM (
                    SELECT t.score FROM duel_member m
                    JOIN duel_turn t ON t.game IN (SELECT id FROM duel_game WHERE duel = m.duel AND game = ?2 ORDER BY updated DESC LIMIT 5)
                    WHERE m.player = ?1 AND t.player = ?1 AND t.score > 0 ORDER BY t.at DESC LIMIT 5
                )
                """
            )
            ?? Average(
                """
                SELECT (max(best, coalesce(lowest, best)) + coalesce(lowest, best)) / 2.0 FROM player_game
                WHERE player = ?1 AND game = ?2 AND max(best, coalesce(lowest, 0)) > 0
                """
            )
            ?? ForStrangers * catalogue.UsualScore(game);
    }
}
