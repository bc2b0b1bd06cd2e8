using System.Globalization;
using System.Text.Json.Nodes;
using Microsoft.Data.Sqlite;

namespace Velmora.Server;

/// <summary>
/// The weekly leagues. A player joins a group of their division with the first XP of a week. On Monday the best of each group move up a
/// division, the last move down, and each player can claim a reward. Divisions and rewards are in the record "leagueDivisions".
/// </summary>
[Service]
[DatabaseStep(
    "league",
    """
        -- Who plays in which group. Weeks count from 1970. A week's rows are deleted when it is settled.
        CREATE TABLE league_member (
            week INTEGER NOT NULL, player TEXT NOT NULL REFERENCES player ON DELETE CASCADE,
            division INTEGER NOT NULL, cohort INTEGER NOT NULL,
            PRIMARY KEY (week, player)
        ) WITHOUT ROWID;
        CREATE INDEX league_member_cohort ON league_member (week, division, cohort);
        CREATE INDEX league_member_player ON league_member (player);

        CREATE TABLE league_result (
            player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, week INTEGER NOT NULL, board TEXT NOT NULL,
            -- 1 for a rise, -1 for a fall.
            change INTEGER NOT NULL,
            -- JSON, as the game gets it; null when the rank has earned none.
            reward TEXT,
            viewed INTEGER NOT NULL DEFAULT 0, claimed INTEGER NOT NULL DEFAULT 0,
            PRIMARY KEY (player, week)
        ) WITHOUT ROWID;

        -- Games that a division has opened for the player.
        CREATE TABLE league_game (
            player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, game TEXT NOT NULL, PRIMARY KEY (player, game)
        ) WITHOUT ROWID;
        """
)]
internal sealed class Leagues(Records records, Wallet wallet, Levels levels, Sockets sockets)
    : ICalls,
        IAccountSection,
        INews,
        IProfileSection,
        IAfterXp,
        IPeriodic,
        IDaily
{
    public const string Board = "LeaguePoints";

    private const int LargestGroup = 30,
        WeeksRemembered = 4;

    /// <summary>How long a score may wait for a connection, in milliseconds. An older time comes from a wrong clock.</summary>
    private const long LongestKept = 13 * 7 * 86_400_000L;

    private static readonly TimeSpan RobotsMove = TimeSpan.FromMinutes(20),
        Length = TimeSpan.FromDays(7);
    private static readonly int UnlockLevel = Rules.UnlockLevels["iqToUnlockLeagues"];

    private readonly LeagueDivision[] _divisions =
    [
        .. records
            .Read("leagueDivisions")
            .AsArray()
            .OfType<JsonObject>()
            .Select(record => new LeagueDivision(record))
            .OrderBy(division => division.Id),
    ];

    private DateTimeOffset _robotsMoved;

    public TimeSpan Every => TimeSpan.FromSeconds(1);

    public void AddTo(Functions functions)
    {
        // The client reports its XP bonus, which is ignored: the player's division decides.
        functions.Add("SetXPMultiplier", _ => Reply.Done);
        functions.Add("LeaguesStatusUpdate", View);
        functions.Add("UnlockMinigame", Unlock);
    }

    // ---- what the client gets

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
        var week = LeagueWeek.Of(call.Now);
        var (division, cohort) = Group(call, week) ?? GoOn(call, week) ?? (Of(call) ?? 0, 0);
        var data = new JsonObject
        {
            ["week"] = LeagueWeek.Name(week),
            ["division"] = division,
            ["cohort"] = cohort,
            ["leagueResetTime"] = LeagueWeek.Start(week + 1).ToUnixTimeSeconds(),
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
        // A result waits until the player has seen it.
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
                LeagueWeek.Of(call.Now) - WeeksRemembered
            )
        )
        {
            // The client shows the first reward with the first week not seen, so send one at a time.
            var first = result.Viewed == 0 && history.All(week => (int)week!["viewed"]! == 1);
            history.Add(
                new JsonObject
                {
                    ["week"] = LeagueWeek.Name(result.Week),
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
                        ["week"] = LeagueWeek.Name(result.Week),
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

    /// <summary>Rounds as the client does, so that both show the same balance.</summary>
    public int WithBonus(Call call, int xp) =>
        Of(call) is { } division && Known(division) is { } known ? (int)MathF.Round((1 + known.XpBonus) * xp) : xp;

    /// <summary>The division with this number; null when an update has removed it.</summary>
    private LeagueDivision? Known(int division) => _divisions.ElementAtOrDefault(division);

    /// <summary>The player's division; null before the first week in a league.</summary>
    private int? Of(Call call)
    {
        // First settle weeks that have just ended: they may change the division.
        call.Database.All(
                "SELECT week, division, cohort FROM league_member WHERE player = ?1 AND week < ?2 ORDER BY week",
                ReadGroup,
                call.Player,
                LeagueWeek.Of(call.Now)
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
        var week = LeagueWeek.Of(call.Now);
        var group = Group(call, week) ?? GoOn(call, week);
        if (group == null)
        {
            var waiting = $"LeagueWaiting.week.{LeagueWeek.Name(week)}";
            var isFromBefore = LeagueWeek.Start(week).ToUnixTimeMilliseconds() - call.Request.Number("playedAt") is > 0 and <= LongestKept;
            // Only playing starts a player's week. Otherwise an opponent's move, a reward or a late score would enter an absent player, who
            // would then be relegated. Such XP waits until the player plays.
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

    /// <summary>Adds the player to the division's newest group, or to a new one when it is full. Robots fill a group and make room.</summary>
    private (int Division, int Cohort) Join(Call call, int week)
    {
        var division = Of(call) ?? 0;
        call.Database.Execute("UPDATE player SET division = ?2 WHERE id = ?1", call.Player, division);
        var (last, members) = call.Database.First(
            """
            SELECT cohort, count(*) FROM league_member WHERE week = ?1 AND division = ?2 GROUP BY cohort ORDER BY cohort DESC LIMIT 1
            """,
            r => (r.GetInt32(0), r.GetInt32(1)),
            week,
            division
        );
        var isNew = members is 0 or >= LargestGroup;
        var cohort = members >= LargestGroup ? last + 1 : last;
        var board = BoardOf(week, division, cohort);
        if (isNew)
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

    /// <summary>Reopens the player's group of this week when a clock that was ahead has ended it early.</summary>
    /// <returns>Null when the week has not ended early, or its reward is claimed already.</returns>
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

    /// <summary>Whether the player has results of later weeks: then the clock is behind.</summary>
    private static bool IsPast(Database database, string player, int week) =>
        database.Number("SELECT count(*) FROM league_result WHERE player = ?1 AND week > ?2", player, week) > 0;

    private static void MoveRobots(Work work, int week, int division, int cohort)
    {
        var passed = work.Now - LeagueWeek.Start(week);
        Robots.Earn(work, BoardOf(week, division, cohort), week, division, passed < Length ? passed : Length);
    }

    // ---- the week's end

    public void Run(Work work)
    {
        var running = LeagueWeek.Of(work.Now);
        Groups(work, "week < ?1", running).ForEach(group => Settle(work, group));
        if ((work.Now - _robotsMoved).Duration() > RobotsMove)
        {
            _robotsMoved = work.Now;
            Groups(work, "week = ?1", running).ForEach(group => MoveRobots(work, group.Week, group.Division, group.Cohort));
        }
    }

    private static List<(int Week, int Division, int Cohort)> Groups(Work work, string of, int running) =>
        work.Database.All($"SELECT DISTINCT week, division, cohort FROM league_member WHERE {of} ORDER BY week", ReadGroup, running);

    private void Settle(Work work, (int Week, int Division, int Cohort) group)
    {
        var (week, division, cohort) = group;
        var board = BoardOf(week, division, cohort);
        MoveRobots(work, week, division, cohort);
        var standings = Boards.Page(work.Database, board, int.MaxValue, 0);
        foreach (var entry in standings)
        {
            var (player, rank) = (entry.Text("userId")!, (int)entry["rank"]!);
            if (Robots.Is(work.Database, player))
                continue;
            var change = Known(division) is { } known
                ? Math.Clamp(division + known.Change(rank, standings.Count), 0, _divisions.Length - 1) - division
                : 0;
            // A week in the past comes from a wrong clock: it relegates no player.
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
            // A week may end twice if the clock was wrong, but the player changes the division only once.
            if (isNew > 0)
                work.Database.Execute("UPDATE player SET division = ?2 WHERE id = ?1", player, division + change);
        }
        var members = work.Database.All(
            "DELETE FROM league_member WHERE week = ?1 AND division = ?2 AND cohort = ?3 RETURNING player",
            r => r.GetString(0),
            week,
            division,
            cohort
        );
        foreach (var player in members)
            Tell(work.For(player));
    }

    /// <summary>Removes old boards whose result each player has seen.</summary>
    public void Tidy(Work work) =>
        work.Database.Execute(
            """
            DELETE FROM score WHERE board IN (
                SELECT board FROM league_result GROUP BY board HAVING max(week) < ?1 AND min(viewed)
            )
            """,
            LeagueWeek.Of(work.Now) - WeeksRemembered
        );

    /// <summary>Marks the result of a week as seen and pays its reward, once.</summary>
    private JsonObject View(Call call)
    {
        var name = call.Request.Need("updateWeek");
        var (week, reward, claimed) =
            call.Database.All(
                    "SELECT week, reward, claimed FROM league_result WHERE player = ?1",
                    r => ((int Week, string? Reward, bool Claimed)?)(r.GetInt32(0), r.Text(1), r.GetBoolean(2)),
                    call.Player
                )
                .Find(result => LeagueWeek.Name(result!.Value.Week) == name)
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
        // A week with a reward counts as seen only when the reward is claimed, so that the game offers it again until then.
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
            throw new Refusal("Reach a higher division to unlock this game.");
        Open(call, game);
        return Reply.Done;
    }

    public static void Open(Call call, string game) =>
        call.Database.Execute("INSERT OR IGNORE INTO league_game VALUES (?1, ?2)", call.Player, game);

    private static string BoardOf(int week, int division, int cohort) =>
        $"{Board}.cohort.{cohort}.division.{division}.week.{LeagueWeek.Name(week)}";
}
