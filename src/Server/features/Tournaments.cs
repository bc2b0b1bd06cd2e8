using System.Globalization;
using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>
/// Every day brings a tournament of each cup, with other games. Players compete in rooms, which run from the first entry; robots
/// keep them company and make room for players. When a room is over, what the place earns waits to be claimed.
/// </summary>
[Service]
[DatabaseStep(
    "tournament",
    """
        -- The record is what the game gets.
        CREATE TABLE tournament (id TEXT PRIMARY KEY, starts INTEGER NOT NULL, ends INTEGER NOT NULL, record TEXT NOT NULL) WITHOUT ROWID;
        CREATE INDEX tournament_ends ON tournament (ends);

        -- Usual is the score of the first player who has played: the robots play about as well.
        CREATE TABLE tournament_room (
            id TEXT PRIMARY KEY, tournament TEXT NOT NULL REFERENCES tournament, starts INTEGER NOT NULL, ends INTEGER NOT NULL,
            usual INTEGER, over INTEGER NOT NULL DEFAULT 0
        ) WITHOUT ROWID;
        CREATE INDEX tournament_room_running ON tournament_room (ends) WHERE NOT over;
        CREATE INDEX tournament_room_tournament ON tournament_room (tournament);

        -- Entries are those played to their end; paid says how many more may come, last which one was the last. Robots have a time to play.
        CREATE TABLE tournament_member (
            room TEXT NOT NULL REFERENCES tournament_room ON DELETE CASCADE, player TEXT NOT NULL REFERENCES player ON DELETE CASCADE,
            plays_at INTEGER, entries INTEGER NOT NULL DEFAULT 0, paid INTEGER NOT NULL DEFAULT 0, last TEXT,
            reward TEXT, claimed INTEGER, PRIMARY KEY (room, player)
        ) WITHOUT ROWID;
        CREATE INDEX tournament_member_player ON tournament_member (player);
        CREATE INDEX tournament_member_robot ON tournament_member (plays_at) WHERE plays_at IS NOT NULL AND entries = 0;
        """,
    After = "player"
)]
[DatabaseStep("tournament room usual", "ALTER TABLE tournament_room DROP COLUMN usual", After = "tournament")]
[DatabaseStep(
    "tournament robot measure",
    """
        -- What a robot has gone by when it played.
        ALTER TABLE tournament_member ADD COLUMN measure REAL
        """,
    After = "tournament"
)]
[DatabaseStep("tournament apart", "ALTER TABLE tournament_member ADD COLUMN apart INTEGER NOT NULL DEFAULT 0", After = "tournament")]
[DatabaseStep(
    "tournament company",
    """
        -- Who competes with whom: empty for everybody.
        ALTER TABLE tournament_room ADD COLUMN company TEXT NOT NULL DEFAULT '';
        UPDATE tournament_room SET company = 'apart' WHERE id IN (SELECT room FROM tournament_member WHERE apart);
        ALTER TABLE tournament_member DROP COLUMN apart;
        DROP INDEX tournament_room_tournament;
        CREATE INDEX tournament_room_company ON tournament_room (tournament, company, ends);
        """,
    After = "tournament apart"
)]
[DatabaseStep(
    "tournament place",
    """
        -- Where the player was when he joined.
        ALTER TABLE tournament_member ADD COLUMN place TEXT;
        UPDATE tournament_member SET place = (SELECT p.place FROM player_place p WHERE p.player = tournament_member.player)
        """,
    After = "tournament company, player place"
)]
internal sealed class Tournaments(
    Records records,
    Wallet wallet,
    Prizes prizes,
    Levels levels,
    Leagues leagues,
    Catalogue catalogue,
    Goals goals,
    Sockets sockets,
    ILogger log
) : ICalls, IAccountSection, IPeriodic
{
    private const int XpPerEntry = 1,
        DaysAhead = 2,
        DaysRemembered = 3,
        DaysForUnplayed = 30,
        LargestPage = 100,
        MostMeasured = 100;

    /// <summary>So much is remembered of a player's last entries, by their ids: some fifty.</summary>
    private const int LettersOfLast = 2000;

    /// <summary>At once: after a night without the server there may be thousands, and everybody waits meanwhile.</summary>
    private const int MostFinished = 100,
        MostPlayed = 100,
        MostForgotten = 50,
        MostLeft = 200;

    /// <summary>
    /// A player finds the prizes of so many finished rooms however late he comes back. Somebody may play on without end and take none: whoever
    /// follows him passes through all his rooms.
    /// </summary>
    private const int MostKept = 20;

    /// <summary>A room for somebody is looked for among so many, the latest: the others are full.</summary>
    private const int MostLookedAt = 100;

    // Robots that are there when a room opens; the others come later.
    private const int FirstRobots = 4;

    /// <summary>
    /// Robots go by what players get, so they wait for the first one who has played: their times are so much later until then. Nobody looks
    /// for them meanwhile: a crowd may leave thousands of rooms in which nobody plays.
    /// </summary>
    private const long Asleep = 1L << 50;

    // Who plays as usual ends before most of them.
    private const double RobotShare = 0.85;

    // A room that ends sooner takes nobody in: the games could not be played to their end.
    private static readonly long TimeToPlay = (long)TimeSpan.FromMinutes(6).TotalMilliseconds;
    private static readonly long Day = (long)TimeSpan.FromDays(1).TotalMilliseconds;

    // The last player who has left his old rooms, then the last room that was forgotten; none once all are.
    private string? _left = "",
        _forgotten = "";

    private readonly JsonObject[] _cups = [.. records.Read("tournaments").AsArray().OfType<JsonObject>()];

    private enum Status
    {
        Active = 1,
        Complete = 3,
    }

    private sealed record Tournament(string Id, long Starts, long Ends, JsonObject Record)
    {
        public long Duration => Record.Number("duration")!.Value;
        public int MostPlayers => Record.Number("maxEntries") is >= 1 and var most ? (int)most : int.MaxValue;
        public int Cost => (int)((Record["cost"] as JsonObject)?.Number("coins") ?? 0);
        public IEnumerable<string> Games => Record["games"]!.AsArray().Select(game => game!["gameKey"]!.GetValue<string>());

        private IEnumerable<JsonObject> Prizes => Record["prizeTiers"]!.AsArray().OfType<JsonObject>();

        /// <summary>The last place that earns one.</summary>
        public int LastPrize => (int)(Prizes.Max(tier => tier.Number("minRank")) ?? 0);

        public JsonObject? Prize(int rank) => Prizes.FirstOrDefault(tier => tier.Number("minRank") >= rank)?["reward"] as JsonObject;
    }

    public TimeSpan Every => TimeSpan.FromSeconds((_left ?? _forgotten) == null ? 1 : 0.1);

    public void AddTo(Functions functions)
    {
        functions.Add("TournamentRequest", "Configs", call => Reply.Data(new() { ["tournaments"] = Known(call) }));
        functions.Add("TournamentRequest", "List", List);
        functions.Add("TournamentRequest", "Enter", Enter);
        functions.Add("TournamentRequest", "Update", call => Answer(call, Own(call, call.Request.Need("roomId"))));
        functions.Add("TournamentRequest", "Leaderboard", Standings);
        functions.Add("TournamentRequest", "Claim", Claim);
        functions.Add("CommitTournamentTime", Commit);
    }

    public void AddToAccount(Call call, JsonObject data, JsonObject config) => config["xpPerTournamentEntry"] = XpPerEntry;

    // ---- what there is

    /// <summary>Today's tournaments and the next days', so that a game left open knows them; and those that the player is in.</summary>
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

    private static Tournament? Find(Database database, string id) =>
        database.First(
            "SELECT id, starts, ends, record FROM tournament WHERE id = ?1",
            r => new Tournament(r.GetString(0), r.GetInt64(1), r.GetInt64(2), JsonNode.Parse(r.GetString(3))!.AsObject()),
            id
        );

    private static Tournament OfRoom(Database database, string room) =>
        Find(database, database.First("SELECT tournament FROM tournament_room WHERE id = ?1", r => r.GetString(0), room)!)!;

    private static string Board(string room) => "Tournament." + room;

    private static long Now(Work work) => work.Now.ToUnixTimeMilliseconds();

    private static JsonObject Answer(Call call, JsonObject room) => Reply.Data(new() { ["room"] = room });

    /// <summary>The room as its player sees it.</summary>
    private static JsonObject Own(Call call, string room)
    {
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
        own["rank"] = Boards.Own(call.Database, Board(room), call.Player)?["rank"]?.DeepClone();
        return own;
    }

    private static JsonObject Standings(Call call)
    {
        var room = call.Request.Need("roomId");
        var board = Board(room);
        var tournament = Own(call, room)["descriptor"]!;
        var entries = (int)Math.Clamp(call.Params.Number("entryCount") ?? 0, 1, LargestPage);
        var offset = (int)Math.Clamp(call.Params.Number("offset") ?? 0, 0, int.MaxValue);
        var page = Boards.Page(call.Database, board, entries, offset);
        foreach (var entry in page)
        {
            (entry["id"], entry["room"]) = (tournament.DeepClone(), room);
            // Whoever has left the room since has played if he has a score.
            var played = call.Database.Number(
                "SELECT coalesce((SELECT entries FROM tournament_member WHERE room = ?1 AND player = ?2), ?3)",
                room,
                entry.Text("userId"),
                entry.Number("score")
            );
            entry["msTaken"] = entry["score"]!.DeepClone();
            // Is in the room, but has not played yet.
            if (played == 0)
                entry.Remove("score");
        }
        return Reply.Data(new() { ["data"] = new JsonArray([.. page]), ["entryCount"] = Boards.Count(call.Database, board) });
    }

    // ---- an entry

    private JsonObject Enter(Call call)
    {
        var tournament = Find(call.Database, call.Request.Need("descriptor")) ?? throw new Refusal("There is no such tournament.");
        var latest = Now(call) + TimeToPlay;
        var room =
            call.Database.First(
                """
                SELECT r.id FROM tournament_member m JOIN tournament_room r ON r.id = m.room
                WHERE m.player = ?1 AND r.tournament = ?2 AND NOT r.over AND r.ends > ?3
                """,
                r => r.GetString(0),
                call.Player,
                tournament.Id,
                latest
            ) ?? Join(call, tournament, latest);
        if (Wallet.IsNew(call, call.Request.Text("purchaseId")) || !HasEntry(call, tournament, room))
        {
            wallet.Change(call, Currency.Coins, -tournament.Cost, "Tournament");
            call.Database.Execute("UPDATE tournament_member SET paid = paid + 1 WHERE room = ?1 AND player = ?2", room, call.Player);
            goals.Count(call, Goals.Tournament);
        }
        return Answer(call, Own(call, room));
    }

    /// <summary>
    /// An entry was paid, but its reply was lost or the player had to go, and its room takes no more scores: it counts in the new one, also
    /// when the cup has come again since.
    /// </summary>
    private static bool HasEntry(Call call, Tournament tournament, string room)
    {
        if (call.Database.Number("SELECT paid FROM tournament_member WHERE room = ?1 AND player = ?2", room, call.Player) > 0)
            return true;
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
        call.Database.Execute("UPDATE tournament_member SET paid = paid - 1 WHERE room = ?1 AND player = ?2", unplayed, call.Player);
        call.Database.Execute("UPDATE tournament_member SET paid = paid + 1 WHERE room = ?1 AND player = ?2", room, call.Player);
        return true;
    }

    private string Join(Call call, Tournament tournament, long latest)
    {
        var now = Now(call);
        if (now < tournament.Starts || now >= tournament.Ends)
            throw new Refusal("This tournament takes no more players.");
        var level = levels.Of(call);
        var (lowest, highest) = (tournament.Record.Number("minLevel") ?? 0, tournament.Record.Number("maxLevel") ?? 0);
        if (level < lowest || (highest >= 1 && level > highest))
            throw new Refusal("This tournament is for players of another level.");
        var room = Find(call, tournament, latest) ?? Open(call, tournament);
        // A robot leaves the last place to the player.
        if (Boards.Count(call.Database, Board(room)) >= tournament.MostPlayers)
        {
            var last = call.Database.First(
                """
                SELECT s.player FROM score s JOIN tournament_member m ON m.room = ?1 AND m.player = s.player
                WHERE s.board = ?2 AND m.plays_at IS NOT NULL ORDER BY s.score, s.at DESC LIMIT 1
                """,
                r => r.GetString(0),
                room,
                Board(room)
            );
            call.Database.Execute("DELETE FROM score WHERE board = ?1 AND player = ?2", Board(room), last);
            call.Database.Execute("DELETE FROM tournament_member WHERE room = ?1 AND player = ?2", room, last);
        }
        AddMember(call, room, null);
        return room;
    }

    /// <summary>The one that ends first of those with room: of the latest, since the others are full.</summary>
    private static string? Find(Call call, Tournament tournament, long latest) =>
        call.Database.First(
            """
            SELECT id FROM (SELECT id, ends FROM tournament_room WHERE tournament = ?1 AND NOT over AND ends > ?2 ORDER BY ends DESC LIMIT ?4) r
            WHERE ?3 = ?5 OR (SELECT count(*) FROM tournament_member WHERE room = r.id AND plays_at IS NULL) < ?3 ORDER BY ends LIMIT 1
            """,
            r => r.GetString(0),
            tournament.Id,
            latest,
            tournament.MostPlayers,
            MostLookedAt,
            int.MaxValue
        );

    private static string Open(Call call, Tournament tournament)
    {
        var (room, now) = (Ids.New(), Now(call));
        call.Database.Execute(
            "INSERT INTO tournament_room (id, tournament, starts, ends) VALUES (?1, ?2, ?3, ?4)",
            room,
            tournament.Id,
            now,
            now + tournament.Duration
        );
        var robots = call.Database.All("SELECT player FROM robot", r => r.GetString(0)).Shuffle().ToList();
        for (var i = 0; i < robots.Count; i++)
        {
            var playsAt = i < FirstRobots ? now : now + (long)(tournament.Duration * 0.8 * Random.Shared.NextDouble());
            AddMember(call.For(robots[i]), room, playsAt + Asleep);
        }
        return room;
    }

    private static void AddMember(Call call, string room, long? playsAt)
    {
        call.Database.Execute(
            "INSERT INTO tournament_member (room, player, plays_at) VALUES (?1, ?2, ?3)",
            room,
            call.Player,
            playsAt
        );
        Boards.Enter(call, Board(room), 0);
    }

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
        if (ends == 0)
            throw new Refusal("You are not in this tournament.");
        var scores = call.Request["gameTimes"] as JsonObject ?? [];
        // The reply was lost, so the game sends the entry again, perhaps after newer ones.
        var entry = Rounds.Id(call.Request.Text("roundId")) ?? scores.ToJsonString();
        if (last?.Split(' ').Contains(entry) == true)
            return Answer(call, Own(call, room));
        if (over || ends <= Now(call))
            return PayBack(call, room);
        if (paid == 0)
            throw new Refusal("This entry has not been paid.");
        var games = OfRoom(call.Database, room).Games.ToHashSet();
        var total = call.Request.Number("msTaken") ?? -1;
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
        call.Database.Execute(
            """
            UPDATE tournament_member SET paid = paid - 1, entries = entries + 1, last = substr(concat_ws(' ', last, ?3), -?4)
            WHERE room = ?1 AND player = ?2
            """,
            room,
            call.Player,
            entry,
            LettersOfLast
        );
        Boards.Enter(call, Board(room), total);
        call.Database.Execute("UPDATE tournament_member SET plays_at = plays_at - ?2 WHERE room = ?1 AND plays_at > ?2", room, Asleep);
        MoveRobots(call, room);
        wallet.Change(call, Currency.Xp, leagues.WithBonus(call, XpPerEntry), "Tournament");
        goals.Count(call, "Games_CompleteTournaments");
        PlayRobots(call);
        return Answer(call, Own(call, room));
    }

    /// <summary>The scores come too late, as when the server or the line was away at the end. Nobody pays for what cannot count.</summary>
    private JsonObject PayBack(Call call, string room)
    {
        var paid = call.Database.Execute(
            "UPDATE tournament_member SET paid = paid - 1 WHERE room = ?1 AND player = ?2 AND paid > 0",
            room,
            call.Player
        );
        wallet.Change(call, Currency.Coins, paid * OfRoom(call.Database, room).Cost, "Tournament over", settled: true);
        return new() { ["error"] = new Refusal("This tournament was over before your score came. Your entry is paid back.").Error };
    }

    private JsonObject Claim(Call call)
    {
        var room = call.Request.Need("roomId");
        // A game that was open meanwhile still shows what has been paid since.
        if (call.Database.Number("SELECT count(*) FROM tournament_member WHERE room = ?1 AND player = ?2", room, call.Player) == 0)
            return Reply.Done;
        if (Own(call, room)["reward"]?["reward"] is not JsonObject reward)
            throw new Refusal("There is no prize to claim.");
        // However often it is asked for, it is paid once.
        if (
            call.Database.Execute(
                "UPDATE tournament_member SET claimed = ?3 WHERE room = ?1 AND player = ?2 AND claimed IS NULL",
                room,
                call.Player,
                Now(call)
            ) > 0
        )
        {
            prizes.Grant(call, reward, "Tournament");
        }
        return Reply.Done;
    }

    // ---- what the clock brings

    public void Run(Work work)
    {
        Announce(work);
        if (_left != null)
            _left = LeaveOld(work, after: _left);
        else if (_forgotten != null)
            _forgotten = Forget(work, after: _forgotten);
        PlayRobots(work);
        foreach (
            var room in work.Database.All(
                """
                SELECT * FROM (SELECT id FROM tournament_room WHERE NOT over AND ends <= ?1 ORDER BY ends LIMIT ?3)
                -- The clock was ahead. Few end so late: a crowd has a hundred thousand that run.
                UNION ALL SELECT id FROM tournament_room WHERE NOT over AND ends > ?1 + ?2 AND starts > ?1 + ?2 LIMIT ?3
                """,
                r => r.GetString(0),
                Now(work),
                Day,
                MostFinished
            )
        )
        {
            Finish(work, room);
        }
    }

    /// <summary>Makes the tournaments of the next days.</summary>
    private void Announce(Work work)
    {
        var today = Now(work) / Day;
        // All of them: the clock may have been ahead once.
        var announced = work.Database.Number(
            "SELECT count(*) FROM tournament WHERE ends BETWEEN ?1 AND ?2",
            (today + 1) * Day,
            (today + DaysAhead + 1) * Day
        );
        if (announced >= (DaysAhead + 1) * _cups.Length)
            return;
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
        _left ??= "";
        _forgotten ??= "";
    }

    /// <summary>Where a game is gone, all are drawn anew.</summary>
    public void ReplaceRetired(Work work)
    {
        var open = work.Database.All(
            "SELECT id FROM tournament WHERE ends > ?1 OR id IN (SELECT tournament FROM tournament_room WHERE NOT over)",
            r => r.GetString(0),
            Now(work)
        );
        foreach (var tournament in open.Select(id => Find(work.Database, id)!).Where(each => !each.Games.All(catalogue.Exists)))
        {
            if (Array.Find(_cups, cup => tournament.Id.StartsWith(cup.Text("key") + ".", StringComparison.Ordinal)) is { } cup)
            {
                // What is paid and won stays as it was promised.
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
        // The day's share of the cup's games: each comes up as often as the others.
        var (games, rounds) = (cup.Texts("games").Where(catalogue.Exists).ToList(), (int)cup.Number("rounds")!);
        record["games"] = new JsonArray([
            .. Enumerable
                .Range(0, Math.Min(rounds, games.Count))
                .Select(i => new JsonObject { ["gameKey"] = games[(int)((day * rounds + i) % games.Count)], ["modConfig"] = "" }),
        ]);
        return new(record.Text("id")!, starts, ends, record);
    }

    /// <summary>Those whose time has come.</summary>
    private void PlayRobots(Work work)
    {
        foreach (
            var room in work
                .Database.All(
                    """
                    SELECT m.room, m.player FROM tournament_member m JOIN tournament_room r ON r.id = m.room
                    WHERE m.plays_at <= ?1 AND m.entries = 0 AND NOT r.over LIMIT ?2
                    """,
                    r => (Id: r.GetString(0), Robot: r.GetString(1)),
                    Now(work),
                    MostPlayed
                )
                .GroupBy(due => due.Id, due => due.Robot)
        )
        {
            var measure = Measure(work, room.Key);
            foreach (var robot in room)
            {
                Boards.Enter(work.For(robot), Board(room.Key), Robots.Near(work, robot, measure * RobotShare));
                work.Database.Execute(
                    "UPDATE tournament_member SET entries = 1, measure = ?3 WHERE room = ?1 AND player = ?2",
                    room.Key,
                    robot,
                    measure
                );
            }
        }
    }

    /// <summary>
    /// The robots that have played rise and fall with the measure: a first entry thrown away would make them easy to beat, and a cheat who
    /// came first would have left them too strong for everybody.
    /// </summary>
    private void MoveRobots(Work work, string room)
    {
        var measure = Measure(work, room);
        work.Database.Execute(
            """
            UPDATE score SET score = CAST(score * ?2 / m.measure AS INTEGER) FROM tournament_member m
            WHERE m.room = ?1 AND m.player IN (SELECT player FROM robot) AND m.measure <> ?2 AND score.board = ?3 AND score.player = m.player
            """,
            room,
            measure,
            Board(room)
        );
        work.Database.Execute(
            "UPDATE tournament_member SET measure = ?2 WHERE room = ?1 AND player IN (SELECT player FROM robot) AND measure <> ?2",
            room,
            measure
        );
    }

    /// <summary>
    /// What the games usually pay. Good players raise it, but only as far as all of them get: neither an impossible score nor a bad one
    /// on purpose decides how well the robots play, from however many places it comes. In a crowd some say enough: everybody waits
    /// meanwhile.
    /// </summary>
    private double Measure(Work work, string room)
    {
        var usual = OfRoom(work.Database, room).Games.Sum(catalogue.UsualScore);
        var least = work.Database.Number(
            """
            SELECT min(s.score) FROM (SELECT player FROM tournament_member WHERE room = ?1 AND plays_at IS NULL AND entries > 0 LIMIT ?3) m
            CROSS JOIN score s ON s.board = ?2 AND s.player = m.player
            """,
            room,
            Board(room),
            MostMeasured
        );
        return Math.Clamp(least, usual, 2 * usual);
    }

    /// <summary>Thousands may have played along, and everybody else waits meanwhile.</summary>
    private void Finish(Work work, string room)
    {
        work.Database.Execute("UPDATE tournament_room SET over = 1 WHERE id = ?1", room);
        var tournament = OfRoom(work.Database, room);
        foreach (var (player, place) in Boards.Ranked(work.Database, Board(room), tournament.LastPrize))
        {
            work.Database.Execute(
                "UPDATE tournament_member SET reward = ?3 WHERE room = ?1 AND player = ?2 AND plays_at IS NULL AND entries > 0",
                room,
                player,
                tournament.Prize(place)?.ToJsonString()
            );
        }
        // Nobody looks every second any more whether it is their turn.
        work.Database.Execute("DELETE FROM tournament_member WHERE room = ?1 AND plays_at IS NOT NULL AND entries = 0", room);
        var players = work.Database.All(
            "SELECT player FROM tournament_member WHERE room = ?1 AND plays_at IS NULL",
            r => r.GetString(0),
            room
        );
        foreach (var player in players.Where(sockets.IsOnline))
            work.For(player).Push("TournamentCompleted", new() { ["tournament"] = tournament.Record.DeepClone(), ["roomId"] = room });
    }

    /// <summary>Players leave their finished rooms but the last ones.</summary>
    /// <returns>The last player, if there may be more: everybody waits meanwhile.</returns>
    private string? LeaveOld(Work work, string after)
    {
        for (var looked = 0; looked < MostLeft; looked++)
        {
            var player = work.Database.First("SELECT min(player) FROM tournament_member WHERE player > ?1", r => r.Text(0), after);
            if (player == null)
                return null;
            if (!Robots.Is(work.Database, player))
            {
                var rooms = work.Database.All(
                    """
                    SELECT r.id FROM tournament_member m JOIN tournament_room r ON r.id = m.room WHERE m.player = ?1 AND r.over
                    ORDER BY r.ends DESC LIMIT ?2 OFFSET ?3
                    """,
                    r => r.GetString(0),
                    player,
                    MostLeft,
                    MostKept
                );
                rooms.ForEach(room => Leave(work.For(player), room));
                looked += rooms.Count;
                if (rooms.Count == MostLeft)
                    return after;
            }
            after = player;
        }
        return after;
    }

    /// <summary>What still waits for the player there is paid to him.</summary>
    private void Leave(Call call, string room)
    {
        var (reward, paid) = call.Database.First(
            "DELETE FROM tournament_member WHERE room = ?1 AND player = ?2 RETURNING iif(claimed IS NULL, reward, NULL), paid",
            r => (r.Text(0), r.GetInt32(1)),
            room,
            call.Player
        );
        if (reward == null && paid == 0)
            return;
        // Who has all that a balance holds gets no more, and keeps nobody else waiting.
        var failure = call.Alone(() =>
        {
            if (reward != null)
                prizes.Grant(call, JsonNode.Parse(reward)!.AsObject(), "Tournament", settled: true);
            if (paid > 0)
                wallet.Change(call, Currency.Coins, paid * OfRoom(call.Database, room).Cost, "Tournament over", settled: true);
        });
        if (failure is not (null or Refusal))
            log.LogError(failure, "{Player} did not get what waited in the cup's room {Room}", call.Player, room);
    }

    /// <summary>
    /// Old rooms go, unless a prize waits in them, or an entry that is paid: then the first hundred players stay. A crowd leaves millions of
    /// rooms, so only some are looked at.
    /// </summary>
    /// <returns>The last one, if there may be more: everybody waits meanwhile.</returns>
    private string? Forget(Work work, string after)
    {
        var (old, unplayed) = (Now(work) - DaysRemembered * Day, Now(work) - DaysForUnplayed * Day);
        const string IsOld = "over AND ends < ?1";
        var rooms = work.Database.All(
            $"""
            SELECT id, {IsOld}, {IsOld} AND EXISTS (
                SELECT 1 FROM tournament_member m
                WHERE m.room = r.id AND (m.reward IS NOT NULL AND m.claimed IS NULL OR m.paid > 0 AND r.ends >= ?4)
            )
            FROM tournament_room r WHERE id > ?3 ORDER BY id LIMIT ?2
            """,
            r => (Id: r.GetString(0), IsOld: r.GetBoolean(1), IsNeeded: r.GetBoolean(2)),
            old,
            MostForgotten,
            after,
            unplayed
        );
        var left = 0;
        foreach (var (room, _, isNeeded) in rooms.Where(room => room.IsOld))
        {
            // Thousands may have played along.
            var players = work.Database.All(
                "SELECT player FROM score WHERE board = ?1 ORDER BY score DESC, at, player LIMIT ?2 OFFSET ?3",
                r => r.GetString(0),
                Board(room),
                MostLeft,
                isNeeded ? LargestPage : 0
            );
            foreach (var player in players)
            {
                Leave(work.For(player), room);
                work.Database.Execute("DELETE FROM score WHERE board = ?1 AND player = ?2", Board(room), player);
            }
            if (players.Count < MostLeft)
            {
                if (!isNeeded)
                    work.Database.Execute("DELETE FROM tournament_room WHERE id = ?1", room);
                after = room;
            }
            left += players.Count;
            if (left >= MostLeft)
                return after;
        }
        if (rooms.Count == MostForgotten)
            return rooms[^1].Id;
        work.Database.Execute(
            "DELETE FROM tournament WHERE (ends < ?1 OR starts > ?2) AND id NOT IN (SELECT tournament FROM tournament_room)",
            old,
            Now(work) + DaysAhead * Day
        );
        return null;
    }
}
