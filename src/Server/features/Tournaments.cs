/*
 * Lets players enter tournaments, hand in scores, read standings and claim prizes. Enter finds or
 * joins a room and adds a paid entry to the player's row in tournament_member; Commit turns one
 * paid entry into a played one, puts its total on the room's board and wakes the robots. When a
 * room ends, TournamentRooms writes the reward into the same row, from which Claim grants it once.
 * Most replies are built by Own, which reads that row and the board again, so it has to run after
 * the changes.
 */
using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>
/// Tournaments as players see them: entering one, scores, standings and prizes. <see cref="Cups"/> makes the tournaments;
/// <see cref="TournamentRooms"/> looks after the rooms in which players compete.
/// </summary>
[Service]
[DatabaseStep(
    "tournament",
    """
        -- Times are in Unix milliseconds. The record is what the game gets.
        CREATE TABLE tournament (id TEXT PRIMARY KEY, starts INTEGER NOT NULL, ends INTEGER NOT NULL, record TEXT NOT NULL) WITHOUT ROWID;
        CREATE INDEX tournament_ends ON tournament (ends);

        -- Players compete in rooms.
        CREATE TABLE tournament_room (
            id TEXT PRIMARY KEY, tournament TEXT NOT NULL REFERENCES tournament, starts INTEGER NOT NULL, ends INTEGER NOT NULL,
            -- 1 when the prizes are given.
            over INTEGER NOT NULL DEFAULT 0
        ) WITHOUT ROWID;
        CREATE INDEX tournament_room_tournament ON tournament_room (tournament, ends);
        CREATE INDEX tournament_room_running ON tournament_room (ends) WHERE NOT over;

        CREATE TABLE tournament_member (
            room TEXT NOT NULL REFERENCES tournament_room ON DELETE CASCADE, player TEXT NOT NULL REFERENCES player ON DELETE CASCADE,
            -- When a robot plays; null for players.
            plays_at INTEGER,
            -- Played entries, paid ones that are not played yet, and the ids of the played ones.
            entries INTEGER NOT NULL DEFAULT 0, paid INTEGER NOT NULL DEFAULT 0, last TEXT,
            -- JSON, as the game gets it; null when the rank has earned none. "claimed" is a time.
            reward TEXT, claimed INTEGER,
            PRIMARY KEY (room, player)
        ) WITHOUT ROWID;
        CREATE INDEX tournament_member_player ON tournament_member (player);
        CREATE INDEX tournament_member_robot ON tournament_member (plays_at) WHERE plays_at IS NOT NULL AND entries = 0;
        """
)]
internal sealed class Tournaments(
    Wallet wallet,
    Prizes prizes,
    Levels levels,
    Leagues leagues,
    Catalogue catalogue,
    Goals goals,
    TournamentRooms rooms
) : ICalls, IAccountSection
{
    // XP for an entry before the league's bonus, and the most standings sent in one reply.
    private const int XpPerEntry = 1,
        LargestPage = 100;

    // These numbers go to the client as the "status" of a room, so they must keep their values.
    private enum Status
    {
        Active = 1,
        Complete = 3,
    }

    public void AddTo(Functions functions)
    {
        functions.Add("TournamentRequest", "Configs", call => Reply.Data(new() { ["tournaments"] = Known(call) }));
        functions.Add("TournamentRequest", "List", List);
        functions.Add("TournamentRequest", "Enter", Enter);
        // Changes nothing: it only reads the room's present state again.
        functions.Add("TournamentRequest", "Update", call => Answer(call, call.Request.Need("roomId")));
        functions.Add("TournamentRequest", "Leaderboard", Standings);
        functions.Add("TournamentRequest", "Claim", Claim);
        functions.Add("CommitTournamentTime", Commit);
    }

    public void AddToAccount(Call call, JsonObject data, JsonObject config) => config["xpPerTournamentEntry"] = XpPerEntry;

    // ---- lists

    /// <summary>The tournaments of today and the next days, for clients that stay open, and those in which the player takes part.</summary>
    private static JsonArray Known(Call call) =>
        Parsed(
            call.Database.All(
                """
                SELECT record FROM tournament WHERE ends > ?1 OR id IN
                    (SELECT r.tournament FROM tournament_member m JOIN tournament_room r ON r.id = m.room WHERE m.player = ?2)
                ORDER BY starts, id
                """,
                r => r.GetString(0),
                Now(call),
                call.Player
            )
        );

    private static JsonArray Parsed(IEnumerable<string> records) => [.. records.Select(record => JsonNode.Parse(record))];

    // Sends the tournaments open now, and the player's rooms that are still running or hold an
    // unclaimed prize. A room whose prize is claimed, or that ended without one, drops out of the
    // list.
    private static JsonObject List(Call call)
    {
        var now = Now(call);
        return Reply.Data(
            new()
            {
                ["tournaments"] = Parsed(
                    call.Database.All(
                        "SELECT record FROM tournament WHERE starts <= ?1 AND ends > ?1 ORDER BY ends, id",
                        r => r.GetString(0),
                        now
                    )
                ),
                ["rooms"] = new JsonArray([
                    .. call
                        .Database.All(
                            """
                            SELECT m.room FROM tournament_member m JOIN tournament_room r ON r.id = m.room
                            WHERE m.player = ?1 AND (NOT r.over OR (m.reward IS NOT NULL AND m.claimed IS NULL)) ORDER BY r.ends
                            """,
                            r => r.GetString(0),
                            call.Player
                        )
                        .Select(room => Own(call, room)),
                ]),
            }
        );
    }

    /// <summary>The name of a room's board.</summary>
    public static string Board(string room) => "Tournament." + room;

    private static long Now(Work work) => work.Now.ToUnixTimeMilliseconds();

    private static JsonObject Answer(Call call, string room) => Reply.Data(new() { ["room"] = Own(call, room) });

    /// <summary>The room as its player sees it.</summary>
    private static JsonObject Own(Call call, string room)
    {
        // The join finds a row only if the player is a member, so this also serves as the
        // membership check for the callers. "reward" stays null until the room is finished and the
        // rank has earned something; a claimed reward is still sent, with its time.
        var own =
            call.Database.First(
                """
                SELECT r.tournament, r.starts, r.ends, r.over, m.entries, m.reward, m.claimed
                FROM tournament_member m JOIN tournament_room r ON r.id = m.room WHERE m.room = ?1 AND m.player = ?2
                """,
                r => new JsonObject
                {
                    ["roomId"] = room,
                    ["descriptor"] = r.GetString(0),
                    ["startDate"] = r.GetInt64(1),
                    ["endDate"] = r.GetInt64(2),
                    ["status"] = (int)(r.GetBoolean(3) ? Status.Complete : Status.Active),
                    ["entryCount"] = r.GetInt32(4),
                    ["localPlayerCanceledEntryCount"] = 0,
                    ["reward"] = r.Text(5) is { } reward
                        ? new JsonObject { ["reward"] = JsonNode.Parse(reward), ["claimed"] = r.IsDBNull(6) ? null : r.GetInt64(6) }
                        : null,
                },
                room,
                call.Player
            ) ?? throw new Refusal("You are not in this tournament.");
        own["playerCount"] = Boards.Count(call.Database, Board(room));
        // Cloned because a JSON node can have only one parent, and this one belongs to the board
        // entry. The rank is null when the player is not on the board.
        own["rank"] = Boards.Own(call.Database, Board(room), call.Player)?["rank"]?.DeepClone();
        return own;
    }

    private static JsonObject Standings(Call call)
    {
        var room = call.Request.Need("roomId");
        var board = Board(room);
        // Own refuses a player who is not in the room, so standings are shown to members only.
        var tournament = Own(call, room)["descriptor"]!;
        // A missing or zero count gives one entry, and 500 gives 100.
        var entries = (int)Math.Clamp(call.Params.Number("entryCount") ?? 0, 1, LargestPage);
        var offset = (int)Math.Clamp(call.Params.Number("offset") ?? 0, 0, int.MaxValue);
        var page = Boards.Page(call.Database, board, entries, offset);
        foreach (var entry in page)
        {
            (entry["id"], entry["room"]) = (tournament.DeepClone(), room);
            // Copied before the score may be removed below, so an entry that is still waiting
            // keeps its "msTaken", which is the 0 it got on joining.
            entry["msTaken"] = entry["score"]!.DeepClone();
            var isWaiting =
                call.Database.Number(
                    "SELECT count(*) FROM tournament_member WHERE room = ?1 AND player = ?2 AND entries = 0",
                    room,
                    entry.Text("userId")
                ) > 0;
            // The client shows an entry without a score as a player who has not played yet.
            if (isWaiting)
                entry.Remove("score");
        }
        // Here "entryCount" is the size of the whole board, not of this page, so the client can
        // tell whether more entries follow.
        return Reply.Data(new() { ["data"] = new JsonArray([.. page]), ["entryCount"] = Boards.Count(call.Database, board) });
    }

    // ---- an entry

    private JsonObject Enter(Call call)
    {
        var tournament =
            Tournament.Find(call.Database, call.Request.Need("descriptor")) ?? throw new Refusal("There is no such tournament.");
        // OfPlayer leaves out a room that ends within six minutes, so a player in such a room
        // joins another one. The time and level checks in Join apply only when a room has to be
        // joined, not to further entries in the present one.
        var room = rooms.OfPlayer(call, tournament) ?? Join(call, tournament);
        // A new purchase id buys an entry even if an unplayed one is left. A repeated id costs
        // nothing as long as HasEntry finds an unplayed entry, here or in another room of the cup;
        // when there is none, it is charged like a new one.
        if (Wallet.IsNew(call, call.Request.Text("purchaseId")) || !HasEntry(call, tournament, room))
        {
            wallet.Change(call, Currency.Coins, -tournament.Cost, "Tournament");
            call.Database.Execute("UPDATE tournament_member SET paid = paid + 1 WHERE room = ?1 AND player = ?2", room, call.Player);
            goals.Count(call, Goals.Tournament);
        }
        return Answer(call, room);
    }

    private string Join(Call call, Tournament tournament)
    {
        // The start is included and the end is not: at exactly Ends nobody can join.
        if (Now(call) < tournament.Starts || Now(call) >= tournament.Ends)
            throw new Refusal("This tournament takes no more players.");
        var level = levels.Of(call);
        // Missing limits become 0, and a highest level below 1 means no upper limit. With minLevel
        // 5 and maxLevel 0, level 4 is refused and level 50 may join.
        var (lowest, highest) = (tournament.Record.Number("minLevel") ?? 0, tournament.Record.Number("maxLevel") ?? 0);
        if (level < lowest || (highest >= 1 && level > highest))
            throw new Refusal("This tournament is for players of another level.");
        return rooms.Join(call, tournament);
    }

    /// <summary>
    /// Whether the player has a paid entry left to play in this room. An unplayed entry of another room of the same cup, also of another day, moves
    /// here.
    /// </summary>
    private static bool HasEntry(Call call, Tournament tournament, string room)
    {
        if (call.Database.Number("SELECT paid FROM tournament_member WHERE room = ?1 AND player = ?2", room, call.Player) > 0)
            return true;
        // The part of the id before the first dot names the cup: for "a.20" the pattern is "a.%",
        // which also finds "a.19". The other room may be over already. If several have unplayed
        // entries, the one that ended last gives one up.
        var unplayed = call.Database.First(
            """
            SELECT r.id FROM tournament_member m JOIN tournament_room r ON r.id = m.room
            WHERE m.player = ?1 AND r.tournament LIKE ?2 AND r.id <> ?3 AND m.paid > 0 ORDER BY r.ends DESC LIMIT 1
            """,
            r => r.GetString(0),
            call.Player,
            tournament.Id.Split('.')[0] + ".%",
            room
        );
        if (unplayed == null)
            return false;
        // Both updates belong together: one entry leaves the old room and one arrives here, so the
        // player's total of paid entries stays the same.
        call.Database.Execute("UPDATE tournament_member SET paid = paid - 1 WHERE room = ?1 AND player = ?2", unplayed, call.Player);
        call.Database.Execute("UPDATE tournament_member SET paid = paid + 1 WHERE room = ?1 AND player = ?2", room, call.Player);
        return true;
    }

    // Takes the scores of one played entry. The order of the checks matters: repeats are answered
    // first, then late scores are paid back, and only then must there be a paid entry and valid
    // scores. Nothing is written for an entry until all of them have passed.
    private JsonObject Commit(Call call)
    {
        var room = call.Request.Need("room");
        var (ends, over, paid, last) = call.Database.First(
            """
            SELECT r.ends, r.over, m.paid, m.last FROM tournament_member m JOIN tournament_room r ON r.id = m.room
            WHERE m.room = ?1 AND m.player = ?2 AND r.tournament = ?3
            """,
            r => (r.GetInt64(0), r.GetBoolean(1), r.GetInt32(2), r.Text(3)),
            room,
            call.Player,
            call.Request.Need("id")
        );
        // Without a matching row the tuple holds default values, and a real room never ends at 0.
        // The query also compares the tournament's id, so a room sent with the wrong tournament
        // ends here too.
        if (ends == 0)
            throw new Refusal("You are not in this tournament.");
        var scores = call.Request["gameTimes"] as JsonObject ?? [];
        // The client repeats an entry whose reply was lost, perhaps after newer ones.
        var entry = Rounds.Id(call.Request.Text("roundId")) ?? scores.ToJsonString();
        // "last" holds the ids of the played entries, separated by spaces. This must precede the
        // next two checks: a repeat of the only entry would find paid at 0 and be refused, though
        // it was counted. Without a round id the text of the scores is the id, so equal scores
        // sent again count as a repeat.
        if (last?.Split(' ').Contains(entry) == true)
            return Answer(call, room);
        // Both tests are needed. A room is marked as over only when the periodic run reaches it, a
        // little after its end, and that run also closes rooms that start more than a day ahead,
        // before their end has come.
        if (over || ends <= Now(call))
            return PayBack(call, room);
        if (paid == 0)
            throw new Refusal("This entry has not been paid.");
        var games = Tournament.OfRoom(call.Database, room).Games.ToHashSet();
        var total = call.Request.Number("msTaken") ?? -1;
        // The scores must name exactly the tournament's games, each must lie between 0 and the
        // game's highest score, and their sum must be the total. Scores of 300 and 200 need
        // "msTaken" 500. A missing total is -1, which no sum of valid scores can reach.
        if (
            !games.SetEquals(scores.Select(score => score.Key))
            || scores.Any(score => scores.Number(score.Key) is not { } points || points < 0 || points > catalogue.HighestScore(score.Key))
            || scores.Sum(score => scores.Number(score.Key)) != total
        )
        {
            throw new Refusal("These are not the scores of this tournament.");
        }
        foreach (var _ in games)
            Rounds.TakeTime(call);
        // concat_ws skips null, so the first id is stored without a leading space: "r1", then "r1
        // r2", as the check for repeats expects. Raising "entries" above 0 also makes the player
        // eligible for a prize and lets the standings show the score.
        call.Database.Execute(
            "UPDATE tournament_member SET paid = paid - 1, entries = entries + 1, last = concat_ws(' ', last, ?3) WHERE room = ?1 AND player = ?2",
            room,
            call.Player,
            entry
        );
        Boards.Enter(call, Board(room), total);
        // The first entry in a room gives each robot its time to play, and some play at once.
        // Answer comes after this, so the rank it sends already takes their scores into account.
        rooms.WakeRobots(call, room);
        wallet.Change(call, Currency.Xp, leagues.WithBonus(call, XpPerEntry), "Tournament");
        goals.Count(call, "Games_CompleteTournaments");
        return Answer(call, room);
    }

    /// <summary>Returns the price of entries whose scores arrive after the room's end.</summary>
    private JsonObject PayBack(Call call, string room)
    {
        // Execute returns the number of changed rows, so this is 1 or 0. A player without an
        // unplayed entry gets 0 times the price; one with three gets a single price back and keeps
        // two.
        var paid = call.Database.Execute(
            "UPDATE tournament_member SET paid = paid - 1 WHERE room = ?1 AND player = ?2 AND paid > 0",
            room,
            call.Player
        );
        wallet.Change(call, Currency.Coins, paid * Tournament.OfRoom(call.Database, room).Cost, "Tournament over", settled: true);
        // The refusal is put into the reply instead of being thrown, so the call ends normally
        // after the repayment.
        return new() { ["error"] = new Refusal("This tournament ended before your score arrived. Your entry is paid back.").Error };
    }

    private JsonObject Claim(Call call)
    {
        var room = call.Request.Need("roomId");
        // The prize was paid out when the room was removed.
        if (call.Database.Number("SELECT count(*) FROM tournament_member WHERE room = ?1 AND player = ?2", room, call.Player) == 0)
            return Reply.Done;
        // Own also returns a reward that was claimed before, so a repeated claim passes here and
        // is sorted out below. Only a room without a prize for this player is refused.
        if (Own(call, room)["reward"]?["reward"] is not JsonObject reward)
            throw new Refusal("There is no prize to claim.");
        // The condition on "claimed" and the count of changed rows decide in one statement who is
        // first. A repeat changes no row, grants nothing and still gets Done, as the client may
        // have lost the first reply.
        var isFirst =
            call.Database.Execute(
                "UPDATE tournament_member SET claimed = ?3 WHERE room = ?1 AND player = ?2 AND claimed IS NULL",
                room,
                call.Player,
                Now(call)
            ) > 0;
        if (isFirst)
            prizes.Grant(call, reward, "Tournament");
        return Reply.Done;
    }
}
