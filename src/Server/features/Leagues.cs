using System.Globalization;
using System.Text.Json.Nodes;
using Microsoft.Data.Sqlite;

namespace Velmora.Server;

/// <summary>
/// The weekly leagues. With the first points of a week a player joins a group of the own division. On Monday the first of the
/// group rise, the last fall, and what the place earns waits to be claimed.
/// </summary>
[Service]
[DatabaseStep(
    "division",
    """
        -- The division of the player's league; none before the first week in one.
        ALTER TABLE player ADD COLUMN division INTEGER;
        """,
    After = "player"
)]
[DatabaseStep(
    "league",
    """
        -- Who plays in which group. Weeks count from 1970; the rows of a week go when it is settled.
        CREATE TABLE league_member (
            week INTEGER NOT NULL, player TEXT NOT NULL REFERENCES player ON DELETE CASCADE,
            division INTEGER NOT NULL, cohort INTEGER NOT NULL, PRIMARY KEY (week, player)
        ) WITHOUT ROWID;
        CREATE INDEX league_member_cohort ON league_member (week, division, cohort);
        CREATE INDEX league_member_player ON league_member (player);

        -- Change is 1 for a rise and -1 for a fall; reward the tier of the player's place, as the game gets it.
        CREATE TABLE league_result (
            player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, week INTEGER NOT NULL, board TEXT NOT NULL,
            change INTEGER NOT NULL, reward TEXT,
            viewed INTEGER NOT NULL DEFAULT 0, claimed INTEGER NOT NULL DEFAULT 0, PRIMARY KEY (player, week)
        ) WITHOUT ROWID;

        -- Games that a division has opened for the player.
        CREATE TABLE league_game (
            player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, game TEXT NOT NULL, PRIMARY KEY (player, game)
        ) WITHOUT ROWID;
        """,
    After = "division"
)]
[DatabaseStep("league apart", "ALTER TABLE league_member ADD COLUMN apart INTEGER NOT NULL DEFAULT 0", After = "league")]
[DatabaseStep(
    "league company",
    """
        -- Who competes with whom: empty for everybody.
        ALTER TABLE league_member ADD COLUMN company TEXT NOT NULL DEFAULT '';
        UPDATE league_member SET company = 'apart' WHERE apart;
        ALTER TABLE league_member DROP COLUMN apart;
        CREATE INDEX league_member_company ON league_member (week, division, company, cohort);
        """,
    After = "league apart"
)]
[DatabaseStep(
    "league place",
    """
        -- Where the player was when he joined.
        ALTER TABLE league_member ADD COLUMN place TEXT;
        UPDATE league_member SET place = (SELECT p.place FROM player_place p WHERE p.player = league_member.player)
        """,
    After = "league company, player place"
)]
internal sealed class Leagues(Records records, Wallet wallet, Levels levels, Sockets sockets)
    : ICalls,
        IAccountSection,
        INews,
        IProfileSection,
        IAfterXp,
        IPeriodic
{
    public const string Board = "LeaguePoints";

    private const int LargestGroup = 30,
        WeeksRemembered = 4;

    /// <summary>Groups whose week is settled, and whose robots move, at once: everybody else waits meanwhile.</summary>
    private const int MostSettled = 3,
        MostMoved = 25;

    /// <summary>How long a score may wait for a connection. A clock that is years off says nothing of when it was played.</summary>
    private const long LongestKept = 13 * 7 * 86_400_000L;

    private static readonly TimeSpan RobotsMove = TimeSpan.FromMinutes(20),
        Length = TimeSpan.FromDays(7);
    private static readonly int UnlockLevel = Rules.UnlockLevels["iqToUnlockLeagues"];

    private readonly Division[] _divisions =
    [
        .. records
            .Read("leagueDivisions")
            .AsArray()
            .OfType<JsonObject>()
            .Select(record => new Division(record))
            .OrderBy(division => division.Id),
    ];

    private sealed class Division(JsonObject record)
    {
        public int Id { get; } = (int)record.Number("id")!;
        public float XpBonus { get; } = (float?)record["perk"]?["xpBonus"] ?? 0;
        public string? Game { get; } = (record["perk"] as JsonObject)?.Text("minigame");

        private readonly int _promote = (int)(record.Number("promote") ?? 0),
            _demote = (int)(record.Number("demote") ?? 100);

        /// <summary>The lines are shares of a group of less than a hundred, and ranks in a larger one.</summary>
        public int Change(int rank, int total)
        {
            var (promote, demote) = (_promote, _demote);
            if (total < 100)
            {
                if (promote >= 1)
                    promote = Math.Max(1, promote * total / 100);
                if (demote < 100)
                    demote = Math.Min(total, (demote * total + 99) / 100);
            }
            return rank <= promote ? 1
                : rank > demote ? -1
                : 0;
        }

        public JsonObject? Reward(int rank) =>
            (record["rewardTiers"] as JsonArray ?? []).OfType<JsonObject>().FirstOrDefault(tier => tier.Number("minRank") >= rank);
    }

    private DateTimeOffset _robotsMoved;

    // Of the last group whose robots have moved; none once those of all have.
    private (int Division, int Cohort)? _moved;
    private bool _behind;

    public TimeSpan Every => TimeSpan.FromSeconds(_behind ? 0.1 : 1);

    public void AddTo(Functions functions)
    {
        // The game reports the bonus it reckons with. The server knows the player's division itself and takes nothing over.
        functions.Add("SetXPMultiplier", _ => Reply.Done);
        functions.Add("LeaguesStatusUpdate", View);
        functions.Add("UnlockMinigame", Unlock);
    }

    // ---- what the player hears

    public void AddToAccount(Call call, JsonObject data, JsonObject config)
    {
        if (TakesPart(call))
            data["leagueData"] = Data(call);
    }

    private bool TakesPart(Call call) => levels.Of(call) >= UnlockLevel || Of(call) != null;

    public void AddTo(ProfileList profiles) =>
        profiles.Add(
            "SELECT value, (SELECT group_concat(game || ',', '') FROM league_game WHERE player = value) FROM json_each(?1)",
            (profile, r) => profile["unlockedMinigames"] = r.Text(1) ?? ""
        );

    private JsonObject Data(Call call)
    {
        var week = Week(call.Now);
        var (division, cohort) = Group(call, week) ?? GoOn(call, week) ?? (Of(call) ?? 0, 0);
        var data = new JsonObject
        {
            ["week"] = Name(week),
            ["division"] = division,
            ["cohort"] = cohort,
            ["leagueResetTime"] = Start(week + 1).ToUnixTimeSeconds(),
        };
        // Without points the player is in no group yet.
        if (Boards.Own(call.Database, BoardOf(week, division, cohort), call.Player) is { } own)
            data["status"] = new JsonObject { ["rank"] = own["rank"]!.DeepClone(), ["divisionChange"] = 0 };
        AddResults(call, data);
        return data;
    }

    private static void AddResults(Call call, JsonObject data)
    {
        var (history, rewards) = (new JsonArray(), new JsonArray());
        data["history"] = history;
        data["rewards"] = rewards;
        // What nobody has looked at waits, however long.
        foreach (
            var result in call.Database.All(
                """
                SELECT week, board, change, viewed, claimed, reward FROM league_result
                WHERE player = ?1 AND (viewed = 0 OR week >= ?2) ORDER BY week
                """,
                r =>
                    (
                        Week: r.GetInt32(0),
                        Board: r.GetString(1),
                        Change: r.GetInt32(2),
                        Viewed: r.GetInt32(3),
                        Claimed: r.GetInt32(4),
                        Reward: r.Text(5)
                    ),
                call.Player,
                Week(call.Now) - WeeksRemembered
            )
        )
        {
            // The game takes the first reward for that of the first week not seen: one after the other.
            var first = result.Viewed == 0 && history.All(week => (int)week!["viewed"]! == 1);
            history.Add(
                new JsonObject
                {
                    ["week"] = Name(result.Week),
                    ["leaderboardId"] = result.Board,
                    ["divisionChange"] = result.Change,
                    ["viewed"] = result.Viewed,
                }
            );
            if (first && result.Claimed == 0 && result.Reward is { } reward)
            {
                rewards.Add(
                    new JsonObject
                    {
                        ["claimed"] = 0,
                        ["week"] = Name(result.Week),
                        ["tier"] = JsonNode.Parse(reward),
                    }
                );
            }
        }
    }

    public void TellAgain(Call call)
    {
        if (TakesPart(call))
            Tell(call);
    }

    private void Tell(Call call)
    {
        if (sockets.IsOnline(call.Player))
            call.Push("LeaguesStatusUpdate", Data(call));
    }

    // ---- points

    /// <summary>Rounded as the game does it, or the two would show different balances.</summary>
    public int WithBonus(Call call, int xp) =>
        Of(call) is { } division && Known(division) is { } known ? (int)MathF.Round((1 + known.XpBonus) * xp) : xp;

    /// <summary>The record may have got fewer divisions since.</summary>
    private Division? Known(int division) => _divisions.ElementAtOrDefault(division);

    private int? Of(Call call)
    {
        // The player may come before the end of the last week has reached the group.
        call.Database.All(
                "SELECT week, division, cohort FROM league_member WHERE player = ?1 AND week < ?2 ORDER BY week",
                ReadGroup,
                call.Player,
                Week(call.Now)
            )
            .ForEach(group => Settle(call, group));
        return call.Database.First(
            "SELECT division FROM player WHERE id = ?1",
            r => r.IsDBNull(0) ? null : (int?)r.GetInt32(0),
            call.Player
        );
    }

    private static (int Week, int Division, int Cohort) ReadGroup(SqliteDataReader row) =>
        (row.GetInt32(0), row.GetInt32(1), row.GetInt32(2));

    private static (int Division, int Cohort)? Group(Call call, int week) =>
        call.Database.First(
            "SELECT division, cohort FROM league_member WHERE week = ?1 AND player = ?2",
            r => ((int, int)?)(r.GetInt32(0), r.GetInt32(1)),
            week,
            call.Player
        );

    public void AfterXp(Call call, int amount, int xp)
    {
        if (levels.Of(xp) < UnlockLevel)
            return;
        var week = Week(call.Now);
        var group = Group(call, week) ?? GoOn(call, week);
        if (group == null)
        {
            var waiting = $"LeagueWaiting.week.{Name(week)}";
            var isFromBefore = Start(week).ToUnixTimeMilliseconds() - call.Request.Number("playedAt") is > 0 and <= LongestKept;
            // An opponent's move, a reward or a score that was kept without a connection may come to whoever is away: in a group he would
            // fall for it. It counts in his once he plays.
            if (call.Session.Length == 0 || isFromBefore)
            {
                Boards.Add(call, waiting, call.Player, amount);
                return;
            }
            amount += (int)call.Database.Number("DELETE FROM score WHERE board = ?1 AND player = ?2 RETURNING score", waiting, call.Player);
        }
        var (division, cohort) = group ?? Join(call, week);
        Boards.Add(call, BoardOf(week, division, cohort), call.Player, amount);
        if (group == null)
            Tell(call);
    }

    /// <summary>Groups fill one after the other. Until one is full, robots keep its players company.</summary>
    private (int Division, int Cohort) Join(Call call, int week)
    {
        var division = Of(call) ?? 0;
        call.Database.Execute("UPDATE player SET division = ?2 WHERE id = ?1", call.Player, division);
        var next = (int)
            call.Database.Number(
                "SELECT coalesce(max(cohort) + 1, 0) FROM league_member WHERE week = ?1 AND division = ?2",
                week,
                division
            );
        ForgetOwn(call, week);
        // The latest: the others are full.
        var found = call.Database.First(
            """
            SELECT cohort FROM league_member WHERE week = ?1 AND division = ?2 AND cohort = ?3 GROUP BY cohort HAVING count(*) < ?4
            """,
            r => (int?)r.GetInt32(0),
            week,
            division,
            next - 1,
            LargestGroup
        );
        var cohort = found ?? next;
        var board = BoardOf(week, division, cohort);
        if (found == null)
        {
            Robots.Join(call, board);
            MoveRobots(call, week, division, cohort);
        }
        else if (Boards.Count(call.Database, board) >= LargestGroup)
        {
            call.Database.Execute(
                """
                DELETE FROM score WHERE board = ?1 AND player =
                    (SELECT s.player FROM score s JOIN robot r ON r.player = s.player WHERE s.board = ?1 ORDER BY s.score LIMIT 1)
                """,
                board
            );
        }
        Enter(call, week, division, cohort);
        return (division, cohort);
    }

    private static void Enter(Call call, int week, int division, int cohort) =>
        call.Database.Execute(
            "INSERT INTO league_member (week, player, division, cohort) VALUES (?1, ?2, ?3, ?4)",
            week,
            call.Player,
            division,
            cohort
        );

    /// <summary>A clock that was ahead has ended the running week: the player goes on in his group, unless he has taken the reward.</summary>
    private (int Division, int Cohort)? GoOn(Call call, int week)
    {
        if (IsPast(call.Database, call.Player, week))
            return null;
        var board = call.Database.First(
            "DELETE FROM league_result WHERE player = ?1 AND week = ?2 AND NOT claimed RETURNING board",
            r => r.GetString(0),
            call.Player,
            week
        );
        if (board?.Split('.') is not [_, _, var group, _, var of, ..])
            return null;
        var (division, cohort) = (int.Parse(of, CultureInfo.InvariantCulture), int.Parse(group, CultureInfo.InvariantCulture));
        call.Database.Execute("UPDATE player SET division = ?2 WHERE id = ?1", call.Player, division);
        Enter(call, week, division, cohort);
        return (division, cohort);
    }

    /// <summary>The player has results of later weeks: the clock that shows this one is behind.</summary>
    private static bool IsPast(Database database, string player, int week) =>
        database.Number("SELECT count(*) FROM league_result WHERE player = ?1 AND week > ?2", player, week) > 0;

    /// <summary>Groups in which the player was alone with the robots, once nobody looks at them any more: there are as many as players.</summary>
    private static void ForgetOwn(Call call, int week) =>
        call.Database.Execute(
            """
            DELETE FROM score WHERE board IN (
                SELECT board FROM league_result r WHERE player = ?1 AND week < ?2 AND viewed AND NOT EXISTS (
                    SELECT 1 FROM score s WHERE s.board = r.board AND s.player <> ?1 AND s.player NOT IN (SELECT player FROM robot)
                )
            )
            """,
            call.Player,
            week - WeeksRemembered
        );

    private static void MoveRobots(Work work, int week, int division, int cohort)
    {
        var passed = work.Now - Start(week);
        Robots.Earn(work, BoardOf(week, division, cohort), week, division, passed < Length ? passed : Length);
    }

    // ---- the week's end

    public void Run(Work work)
    {
        var running = Week(work.Now);
        if (_moved == null && work.Now - _robotsMoved is var since && (since > RobotsMove || since < -RobotsMove))
            (_robotsMoved, _moved) = (work.Now, (0, -1));
        if (_moved is var (division, cohort))
        {
            // Full groups have none.
            var groups = work.Database.All(
                """
                SELECT week, division, cohort FROM league_member WHERE week = ?1 AND (division, cohort) > (?3, ?4)
                GROUP BY division, cohort HAVING count(*) < ?2 ORDER BY division, cohort LIMIT ?5
                """,
                ReadGroup,
                running,
                LargestGroup,
                division,
                cohort,
                MostMoved
            );
            groups.ForEach(group => MoveRobots(work, group.Week, group.Division, group.Cohort));
            _moved = groups.Count == MostMoved ? (groups[^1].Division, groups[^1].Cohort) : null;
        }
        var ended = work.Database.All(
            "SELECT DISTINCT week, division, cohort FROM league_member WHERE week < ?1 ORDER BY week LIMIT ?2",
            ReadGroup,
            running,
            MostSettled
        );
        _behind = ended.Count == MostSettled || _moved != null;
        ended.ForEach(group => Settle(work, group));
    }

    private void Settle(Work work, (int Week, int Division, int Cohort) group)
    {
        var (week, division, cohort) = group;
        var board = BoardOf(week, division, cohort);
        MoveRobots(work, week, division, cohort);
        // All robots play along until a group is full. Guests who take their places and leave before the end push nobody down.
        var total = (int)
            work.Database.Number(
                """
                SELECT min(?2, (SELECT count(*) FROM robot)
                    + (SELECT count(*) FROM score WHERE board = ?1 AND player NOT IN (SELECT player FROM robot)))
                """,
                board,
                LargestGroup
            );
        foreach (var (player, rank) in Boards.Ranked(work.Database, board, total))
        {
            if (Robots.Is(work.Database, player))
                continue;
            var change = Known(division) is { } known
                ? Math.Clamp(division + known.Change(rank, total), 0, _divisions.Length - 1) - division
                : 0;
            // For a round on a day that was over long ago nobody falls.
            if (change < 0 && IsPast(work.Database, player, week))
                change = 0;
            var isNew = work.Database.Execute(
                "INSERT OR IGNORE INTO league_result (player, week, board, change, reward) VALUES (?1, ?2, ?3, ?4, ?5)",
                player,
                week,
                board,
                change,
                Known(division)?.Reward(rank)?.ToJsonString()
            );
            // A clock that was ahead has ended the week before: nobody rises or falls twice for it.
            if (isNew > 0)
                work.Database.Execute("UPDATE player SET division = ?2 WHERE id = ?1", player, division + change);
        }
        foreach (
            var player in work.Database.All(
                // By itself the database takes the index of the companies here, and reads a whole division each time.
                """
                DELETE FROM league_member INDEXED BY league_member_cohort WHERE week = ?1 AND division = ?2 AND cohort = ?3 RETURNING player
                """,
                r => r.GetString(0),
                week,
                division,
                cohort
            )
        )
        {
            Tell(work.For(player));
        }
    }

    /// <summary>The player has seen the result of a week, and takes the reward when there is one: once, however often asked.</summary>
    private JsonObject View(Call call)
    {
        var name = call.Request.Need("updateWeek");
        var (week, reward, claimed) =
            call.Database.All(
                    "SELECT week, reward, claimed FROM league_result WHERE player = ?1",
                    r => ((int Week, string? Reward, bool Claimed)?)(r.GetInt32(0), r.Text(1), r.GetBoolean(2)),
                    call.Player
                )
                .Find(result => Name(result!.Value.Week) == name)
            ?? throw new Refusal("There is no such week.");
        var claims = call.Request.Number("claimReward") == 1;
        if (claims && reward == null)
            throw new Refusal("There is no reward for this week.");
        if (claims && !claimed)
        {
            var tier = JsonNode.Parse(reward!)!.AsObject();
            var coins = (int)(tier.Number("coinReward") ?? 0);
            if (coins >= 1)
                wallet.Change(call, Currency.Coins, coins, "League");
            else
                wallet.Change(call, Currency.Gems, (int)(tier.Number("gemReward") ?? 0), "League");
        }
        // A reward that the game did not know of yet would never be offered again.
        call.Database.Execute(
            """
            UPDATE league_result SET viewed = max(viewed, reward IS NULL OR claimed OR ?3), claimed = max(claimed, ?3)
            WHERE player = ?1 AND week = ?2
            """,
            call.Player,
            week,
            claims ? 1 : 0
        );
        Tell(call);
        return Reply.Done;
    }

    private JsonObject Unlock(Call call)
    {
        var game = call.Request.Need("minigame");
        if (Of(call) is not { } division || !_divisions.Take(division + 1).Any(each => each.Game == game))
            throw new Refusal("A higher division opens this game.");
        Open(call, game);
        return Reply.Done;
    }

    public static void Open(Call call, string game) =>
        call.Database.Execute("INSERT OR IGNORE INTO league_game VALUES (?1, ?2)", call.Player, game);

    // ---- weeks

    // The first Monday after the beginning of 1970 was the fifth of January.
    private static readonly DateTimeOffset FirstMonday = new(1970, 1, 5, 0, 0, 0, TimeSpan.Zero);

    public static int Week(DateTimeOffset time) => (int)((time - FirstMonday).Days / 7);

    private static DateTimeOffset Start(int week) => FirstMonday.AddDays(7 * week);

    private static string Name(int week) =>
        string.Create(
            CultureInfo.InvariantCulture,
            $"{ISOWeek.GetYear(Start(week).DateTime)}-{ISOWeek.GetWeekOfYear(Start(week).DateTime):00}"
        );

    private static string BoardOf(int week, int division, int cohort) => $"{Board}.cohort.{cohort}.division.{division}.week.{Name(week)}";
}
