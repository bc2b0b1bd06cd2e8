using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>
/// The rooms in which tournament players compete. A room opens with its first player and runs for the tournament's duration. Players join the room
/// that ends first. Robots fill the free places and make room for players.
/// </summary>
[Service]
internal sealed class TournamentRooms(Cups cups, Catalogue catalogue, Wallet wallet, Prizes prizes, Sockets sockets, ILogger log)
    : IPeriodic,
        IDaily
{
    /// <summary>Robots that play right after the first player. The others play later, while the room is open.</summary>
    private const int FirstRobots = 4;

    /// <summary>Days for which a finished room is kept, and days for which prizes and unplayed entries in it wait for their players.</summary>
    private const int DaysKept = 3,
        DaysToClaim = 90;

    /// <summary>Players cannot join a room that ends sooner: there would be no time to finish the games.</summary>
    private static readonly TimeSpan TimeToPlay = TimeSpan.FromMinutes(6);

    public TimeSpan Every => TimeSpan.FromSeconds(1);

    private static long Now(Work work) => work.Now.ToUnixTimeMilliseconds();

    // ---- joining

    /// <summary>The running room in which the player is; null when there is none.</summary>
    public string? OfPlayer(Call call, Tournament tournament) =>
        call.Database.First(
            """
            SELECT r.id FROM tournament_member m JOIN tournament_room r ON r.id = m.room
            WHERE m.player = ?1 AND r.tournament = ?2 AND NOT r.over AND r.ends > ?3
            """,
            r => r.GetString(0),
            call.Player,
            tournament.Id,
            (call.Now + TimeToPlay).ToUnixTimeMilliseconds()
        );

    /// <summary>Adds the player to the first room with a free place.</summary>
    public string Join(Call call, Tournament tournament)
    {
        var room =
            call.Database.First(
                """
                SELECT id FROM tournament_room r WHERE tournament = ?1 AND NOT over AND ends > ?2
                    AND (SELECT count(*) FROM tournament_member WHERE room = r.id AND player NOT IN (SELECT player FROM robot)) < ?3
                ORDER BY ends LIMIT 1
                """,
                r => r.GetString(0),
                tournament.Id,
                (call.Now + TimeToPlay).ToUnixTimeMilliseconds(),
                tournament.MaxPlayers
            ) ?? Open(call, tournament);
        if (Boards.Count(call.Database, Tournaments.Board(room)) >= tournament.MaxPlayers)
            RemoveLastRobot(call, room);
        Add(call, room);
        return room;
    }

    private static string Open(Call call, Tournament tournament)
    {
        var room = Ids.New();
        call.Database.Execute(
            "INSERT INTO tournament_room (id, tournament, starts, ends) VALUES (?1, ?2, ?3, ?4)",
            room,
            tournament.Id,
            Now(call),
            Now(call) + tournament.Duration
        );
        foreach (var robot in Robots.All(call.Database))
            Add(call.For(robot), room);
        return room;
    }

    private static void Add(Call call, string room)
    {
        call.Database.Execute("INSERT INTO tournament_member (room, player) VALUES (?1, ?2)", room, call.Player);
        Boards.Enter(call, Tournaments.Board(room), 0);
    }

    private static void RemoveLastRobot(Work work, string room)
    {
        var last = work.Database.First(
            "SELECT s.player FROM score s JOIN robot r ON r.player = s.player WHERE s.board = ?1 ORDER BY s.score, s.at DESC LIMIT 1",
            r => r.GetString(0),
            Tournaments.Board(room)
        );
        work.Database.Execute("DELETE FROM score WHERE board = ?1 AND player = ?2", Tournaments.Board(room), last);
        work.Database.Execute("DELETE FROM tournament_member WHERE room = ?1 AND player = ?2", room, last);
    }

    // ---- robots play

    /// <summary>Lets the robots of a room play. Called after each entry: robots that play already are left alone.</summary>
    public void WakeRobots(Work work, string room)
    {
        var ends = work.Database.Number("SELECT ends FROM tournament_room WHERE id = ?1", room);
        var asleep = work.Database.All(
            "SELECT m.player FROM robot r JOIN tournament_member m ON m.player = r.player WHERE m.room = ?1 AND m.plays_at IS NULL",
            r => r.GetString(0),
            room
        );
        foreach (var (i, robot) in asleep.Shuffle().Index())
        {
            var wait = i < FirstRobots ? 0 : 0.8 * Random.Shared.NextDouble() * (ends - Now(work));
            work.Database.Execute(
                "UPDATE tournament_member SET plays_at = ?3 WHERE room = ?1 AND player = ?2",
                room,
                robot,
                Now(work) + (long)wait
            );
        }
        PlayRobots(work);
    }

    private void PlayRobots(Work work)
    {
        var due = work.Database.All(
            "SELECT room, player FROM tournament_member WHERE plays_at <= ?1 AND entries = 0",
            r => (Room: r.GetString(0), Robot: r.GetString(1)),
            Now(work)
        );
        foreach (var (room, robot) in due)
        {
            var usual = Tournament.OfRoom(work.Database, room).Games.Sum(catalogue.UsualScore);
            Boards.Enter(work.For(robot), Tournaments.Board(room), Robots.Score(work, robot, usual));
            work.Database.Execute("UPDATE tournament_member SET entries = 1 WHERE room = ?1 AND player = ?2", room, robot);
        }
    }

    // ---- rooms end

    public void Run(Work work)
    {
        PlayRobots(work);
        // A room of the future was opened while the clock was ahead.
        var ended = work.Database.All(
            "SELECT id FROM tournament_room WHERE NOT over AND (ends <= ?1 OR starts > ?2)",
            r => r.GetString(0),
            Now(work),
            work.Now.AddDays(1).ToUnixTimeMilliseconds()
        );
        ended.ForEach(room => Finish(work, room));
        cups.Announce(work);
    }

    /// <summary>Closes a room and gives each player the prize for the rank. The players claim it later.</summary>
    private void Finish(Work work, string room)
    {
        work.Database.Execute("UPDATE tournament_room SET over = 1 WHERE id = ?1", room);
        var tournament = Tournament.OfRoom(work.Database, room);
        foreach (var entry in Boards.Page(work.Database, Tournaments.Board(room), tournament.LastPrize, 0))
        {
            work.Database.Execute(
                """
                UPDATE tournament_member SET reward = ?3
                WHERE room = ?1 AND player = ?2 AND entries > 0 AND player NOT IN (SELECT player FROM robot)
                """,
                room,
                entry.Text("userId"),
                tournament.Prize((int)entry["rank"]!)?.ToJsonString()
            );
        }
        var players = work.Database.All("SELECT player FROM tournament_member WHERE room = ?1", r => r.GetString(0), room);
        foreach (var player in players.Where(sockets.IsOnline))
            work.For(player).Push("TournamentCompleted", new() { ["tournament"] = tournament.Record.DeepClone(), ["roomId"] = room });
    }

    /// <summary>Removes old rooms. Prizes and entries that players have not claimed or played in time are paid out.</summary>
    public void Tidy(Work work)
    {
        const string Waits = "(m.paid > 0 OR m.reward IS NOT NULL AND m.claimed IS NULL)";
        var old = work.Database.All(
            $"""
            SELECT id FROM tournament_room r
            WHERE over AND ends < ?1 AND (ends < ?2 OR NOT EXISTS (SELECT 1 FROM tournament_member m WHERE m.room = r.id AND {Waits}))
            """,
            r => r.GetString(0),
            work.Now.AddDays(-DaysKept).ToUnixTimeMilliseconds(),
            work.Now.AddDays(-DaysToClaim).ToUnixTimeMilliseconds()
        );
        foreach (var room in old)
        {
            var players = work.Database.All(
                $"SELECT player FROM tournament_member m WHERE room = ?1 AND {Waits}",
                r => r.GetString(0),
                room
            );
            players.ForEach(player => PayOut(work.For(player), room));
            work.Database.Execute("DELETE FROM score WHERE board = ?1", Tournaments.Board(room));
            work.Database.Execute("DELETE FROM tournament_room WHERE id = ?1", room);
        }
        work.Database.Execute(
            "DELETE FROM tournament WHERE ends < ?1 AND id NOT IN (SELECT tournament FROM tournament_room)",
            work.Now.AddDays(-DaysKept).ToUnixTimeMilliseconds()
        );
    }

    private void PayOut(Call call, string room)
    {
        var (reward, paid) = call.Database.First(
            "SELECT iif(claimed IS NULL, reward, NULL), paid FROM tournament_member WHERE room = ?1 AND player = ?2",
            r => (r.Text(0), r.GetInt32(1)),
            room,
            call.Player
        );
        // The reward may not fit into a full balance. The other players are paid anyway.
        var failure = call.Alone(() =>
        {
            if (reward != null)
                prizes.Grant(call, JsonNode.Parse(reward)!.AsObject(), "Tournament", settled: true);
            wallet.Change(call, Currency.Coins, paid * Tournament.OfRoom(call.Database, room).Cost, "Tournament over", settled: true);
        });
        if (failure is not (null or Refusal))
        {
            log.LogError(
                failure,
                "{Player} could not be paid the prize and unplayed entries of the tournament room {Room}, which is removed",
                call.Player,
                room
            );
        }
    }
}
