/*
 * Keeps the weekly score of each duel, settles weeks that are over and pays their rewards.
 * CountWin writes the rows, and the periodic Run collects finished ones whose "told" flag is 0;
 * View and Claim first settle the caller's own weeks, so they need not wait for it. Settling marks
 * the rows, stores the rewards and then informs the players, in that order, because the messages
 * contain what the earlier steps wrote. A reward's "claimed" column goes from 0 to 1 when it is
 * collected and to 2 when a video has doubled it.
 */
using System.Text.Json;
using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>Counts the wins of each duel by weeks, which begin on Sunday. After a week both players see the result and can claim a reward.</summary>
[Service]
[DatabaseStep(
    "duel week",
    """
        -- Weeks are named by their first moment, in Unix milliseconds.
        CREATE TABLE duel_week (
            duel TEXT NOT NULL REFERENCES duel ON DELETE CASCADE, week INTEGER NOT NULL, player TEXT NOT NULL,
            wins INTEGER NOT NULL,
            -- 1 while the player has not looked at the finished week.
            unseen INTEGER NOT NULL DEFAULT 0,
            -- 1 when the week is settled.
            told INTEGER NOT NULL DEFAULT 0,
            PRIMARY KEY (duel, week, player)
        ) WITHOUT ROWID;
        CREATE INDEX duel_week_player ON duel_week (player, week);
        CREATE INDEX duel_week_not_told ON duel_week (week, duel) WHERE NOT told;

        CREATE TABLE duel_week_reward (
            player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, week INTEGER NOT NULL,
            -- The duels that the player has played that week.
            duels INTEGER NOT NULL,
            coins INTEGER NOT NULL, xp INTEGER NOT NULL, claimed INTEGER NOT NULL DEFAULT 0,
            PRIMARY KEY (player, week)
        ) WITHOUT ROWID;
        """
)]
internal sealed class DuelWeeks(Wallet wallet, Lazy<Duels> duels, Chats chats, Sockets sockets) : ICalls, IPeriodic, IVideoReward
{
    /// <summary>
    /// Reward applies MaxDuelsPaid separately to duels played and to duels won. With 25 duels of
    /// which 22 are won, a player gets 20 * 2 + 20 * 5 = 140 coins and 20 * 5 = 100 XP, which is
    /// also the most for one week.
    /// </summary>
    private const int CoinsPerWonWeek = 5,
        CoinsPerDuel = 2,
        XpPerDuel = 5,
        MaxDuelsPaid = 20,
        LargestPage = 50;

    /// <summary>Maximum duels that are settled in one transaction. Other calls wait for it.</summary>
    private const int SettledAtOnce = 50;

    /// <summary>
    /// 604,800,000 milliseconds, added to a week's start to get its end. Start uses offset zero, so
    /// no change to summer time makes a week longer or shorter.
    /// </summary>
    private static readonly long Week = (long)TimeSpan.FromDays(7).TotalMilliseconds;

    /// <summary>
    /// One run takes at most SettledAtOnce pairs of duel and week, so a backlog of 120 pairs needs
    /// three runs: 50, 50 and 20.
    /// </summary>
    public TimeSpan Every => TimeSpan.FromSeconds(1);

    /// <summary>The first moment of the week, a Sunday.</summary>
    public static long Start(DateTimeOffset time) => new DateTimeOffset(Boards.Sunday(time), TimeSpan.Zero).ToUnixTimeMilliseconds();

    /// <summary>
    /// The names are those that clients call, so they have to stay the same when a method here is
    /// renamed.
    /// </summary>
    public void AddTo(Functions functions)
    {
        functions.Add("PingPongRequest", "ListRelationshipGames", Games);
        functions.Add("PingPongRequest", "ViewWeeklyRelationshipSummary", View);
        functions.Add("PingPongRequest", "ClaimWeekReward", Claim);
    }

    /// <summary>
    /// Adds a finished game to the running week. The winner must be one of the duel's two players,
    /// otherwise neither count grows.
    /// </summary>
    public static void CountWin(Work work, Duel duel, string winner)
    {
        // The loser gets a row too, with 0 wins. Reward and PayUnsettled join each player's row
        // with the opponent's, so a duel with only one row would not be counted at all.
        foreach (var player in new[] { duel.One, duel.Two })
        {
            // Setting "told" back to 0 makes a week that was already settled come up for settling
            // again, so that the new win reaches the reward.
            work.Database.Execute(
                "INSERT INTO duel_week (duel, week, player, wins) VALUES (?1, ?2, ?3, ?4) "
                    + "ON CONFLICT DO UPDATE SET wins = wins + excluded.wins, told = 0",
                duel.Id,
                Start(work.Now),
                player,
                player == winner ? 1 : 0
            );
        }
    }

    /// <summary>Wins of the running week, and of the last finished one until both players have looked at it.</summary>
    public static Func<Duel, JsonArray> Tracking(Work work, IEnumerable<Duel> duels)
    {
        // Read once, so that the query and the function returned below agree on the running week.
        var running = Start(work.Now);
        // The inner query lists the running week of each duel and the weeks that at least one
        // player has not seen; UNION drops duplicates. The outer join then fetches both players'
        // rows, including that of a player who has already looked.
        var counts = work
            .Database.All(
                """
                SELECT w.duel, w.week, player, wins, unseen FROM (
                    SELECT value AS duel, ?2 AS week FROM json_each(?1)
                    UNION SELECT duel, week FROM json_each(?1) CROSS JOIN duel_week ON duel = value AND unseen
                ) shown CROSS JOIN duel_week w ON w.duel = shown.duel AND w.week = shown.week ORDER BY player
                """,
                r => (Duel: r.GetString(0), Week: r.GetInt64(1), Player: r.GetString(2), Wins: r.GetInt32(3), Unseen: r.GetBoolean(4)),
                JsonSerializer.Serialize(duels.Select(duel => duel.Id)),
                running
            )
            .ToLookup(count => count.Duel);
        // The counts are loaded once for all duels, and the returned function only builds JSON
        // from them. The running week is appended because a duel without a finished game this week
        // has no rows, yet its week must be shown.
        return duel =>
            [
                .. counts[duel.Id]
                    .Select(count => count.Week)
                    .Append(running)
                    .Distinct()
                    .OrderDescending()
                    .Select(week =>
                    {
                        // When a player has no row, Find returns the default tuple, whose Wins is
                        // 0. A week without games therefore shows 0 to 0.
                        var both = counts[duel.Id].Where(count => count.Week == week).ToList();
                        // The week's id is the duel's id, a dot and the start time. Games takes
                        // the time back from behind the last dot.
                        return new JsonObject
                        {
                            ["weekId"] = $"{duel.Id}.{week}",
                            ["playerOneWinCount"] = both.Find(count => count.Player == duel.One).Wins,
                            ["playerTwoWinCount"] = both.Find(count => count.Player == duel.Two).Wins,
                            ["rewardAvailable"] = both.Where(count => count.Unseen).Select(count => count.Player).ToJson(),
                            ["weekStartTime"] = week,
                            ["weekEndTime"] = week + Week,
                        };
                    }),
            ];
    }

    /// <summary>The player's finished weeks with an unclaimed reward.</summary>
    public static JsonArray Summaries(Call call) =>
        [
            .. call.Database.All(
                "SELECT week, duels, coins, xp FROM duel_week_reward WHERE player = ?1 AND claimed = 0 ORDER BY week",
                r => new JsonObject
                {
                    ["startTime"] = r.GetInt64(0),
                    ["endTime"] = r.GetInt64(0) + Week,
                    ["relationshipCount"] = r.GetInt32(1),
                    ["reward"] = new JsonObject { ["coins"] = r.GetInt32(2), ["xp"] = r.GetInt32(3) },
                },
                call.Player
            ),
        ];

    /// <summary>
    /// DISTINCT is needed because a week has a row for each player. The running week is excluded by
    /// the strict comparison, and the oldest weeks come first, as Settle requires.
    /// </summary>
    public void Run(Work work) =>
        Settle(
            work,
            work.Database.All(
                "SELECT DISTINCT duel, week FROM duel_week WHERE NOT told AND week < ?1 ORDER BY week, duel LIMIT ?2",
                r => (r.GetString(0), r.GetInt64(1)),
                Start(work.Now),
                SettledAtOnce
            )
        );

    /// <summary>Settles the player's finished weeks now, for a call that shows them.</summary>
    public void Settle(Call call) =>
        Settle(
            call,
            call.Database.All(
                "SELECT duel, week FROM duel_week WHERE player = ?1 AND week < ?2 AND NOT told ORDER BY week",
                r => (r.GetString(0), r.GetInt64(1)),
                call.Player,
                Start(call.Now)
            )
        );

    /// <summary>
    /// Expects the weeks in ascending order. The three loops must stay separate: all rows are
    /// marked and all rewards stored before the first message goes out.
    /// </summary>
    private void Settle(Work work, List<(string Duel, long Week)> finished)
    {
        // "unseen" gets the result of the whole condition: 1 only for the week itself and only for
        // a player who is no robot. If weeks 100 and 200 of a duel are both due, the first pass
        // sets 100 to 1, and the second sets it back to 0 and 200 to 1. In descending order both
        // would stay unseen.
        foreach (var (id, week) in finished)
        {
            // The client shows only the last finished week, and robots view none.
            work.Database.Execute(
                "UPDATE duel_week SET told = 1, unseen = week = ?2 AND player NOT IN (SELECT player FROM robot) WHERE duel = ?1 AND week <= ?2",
                id,
                week
            );
        }
        // A duel's id is its two player ids joined by a dot, so splitting it gives the players
        // without a query. Distinct leaves one calculation per player and week, which is enough
        // because Reward counts all the player's duels of that week, also those that a later run
        // settles.
        foreach (var (player, week) in finished.SelectMany(one => one.Duel.Split('.').Select(player => (player, one.Week))).Distinct())
        {
            // Robots get no reward row.
            if (!Robots.Is(work.Database, player))
                Reward(work, player, week);
        }
        // Renew comes before Tell so that the pushed record has a higher time than the one the
        // client holds; otherwise the client would keep the old one.
        foreach (var (id, week) in finished)
            Tell(work, Duel.Renew(work, id), week);
    }

    /// <summary>
    /// Stores the player's reward for a finished week, or raises it: a week that a wrong clock has ended too early may get more duels later. When an
    /// opponent is deleted, the reward stays.
    /// </summary>
    private static void Reward(Work work, string player, long week) =>
        work.Database.Execute(
            """
            INSERT INTO duel_week_reward (player, week, duels, coins, xp)
            SELECT m.player, m.week, count(*), min(count(*), ?3) * ?4 + min(sum(m.wins > o.wins), ?3) * ?5, min(count(*), ?3) * ?6
            FROM duel_week m CROSS JOIN duel_week o ON o.duel = m.duel AND o.week = m.week AND o.player <> m.player
            WHERE m.player = ?1 AND m.week = ?2 GROUP BY m.week
            ON CONFLICT DO UPDATE SET duels = excluded.duels, coins = excluded.coins, xp = excluded.xp
                WHERE claimed = 0 AND duels <= excluded.duels
            """,
            player,
            week,
            MaxDuelsPaid,
            CoinsPerDuel,
            CoinsPerWonWeek,
            XpPerDuel
        );

    /// <summary>Pays the player's reward of this week for a duel whose opponent is being deleted.</summary>
    public void PayUnsettled(Call call, Duel duel)
    {
        // Has to run before the duel is deleted, because its duel_week rows go with it. Weeks that
        // already have a reward row are left out, as they are paid through Claim. Without rows the
        // count is 0, and coalesce turns the null sum into 0.
        var (played, won) = call.Database.First(
            """
            SELECT count(*), coalesce(sum(m.wins > o.wins), 0)
            FROM duel_week m JOIN duel_week o ON o.duel = m.duel AND o.week = m.week AND o.player <> m.player
            WHERE m.duel = ?1 AND m.player = ?2
                AND NOT EXISTS (SELECT 1 FROM duel_week_reward r WHERE r.player = m.player AND r.week = m.week)
            """,
            r => (r.GetInt32(0), r.GetInt32(1)),
            duel.Id,
            call.Player
        );
        // Without a counted week there is nothing to pay, and robots are not paid.
        if (played == 0 || Robots.Is(call.Database, call.Player))
            return;
        // "played" and "won" count weeks of this one duel, not games. A single week that stands 3
        // to 1 pays 2 + 5 = 7 coins and 5 XP; at 2 to 2 it pays 2 coins and 5 XP.
        wallet.Change(call, Currency.Coins, played * CoinsPerDuel + won * CoinsPerWonWeek, "Week of duels", settled: true);
        wallet.Change(call, Currency.Xp, played * XpPerDuel, "Week of duels", settled: true);
    }

    /// <summary>
    /// Sends the settled week to the players who are online and announces it in their chat, which
    /// does not depend on who is online.
    /// </summary>
    private void Tell(Work work, Duel duel, long week)
    {
        // The order by player also fixes the order in the chat text, for example "^^week:a:3:b:1".
        var wins = work.Database.All(
            "SELECT player, wins FROM duel_week WHERE duel = ?1 AND week = ?2 ORDER BY player",
            r => (Player: r.GetString(0), Wins: r.GetInt32(1)),
            duel.Id,
            week
        );
        // The loop runs per player because the unclaimed weeks and the muted flag differ between
        // the two.
        foreach (var (player, _) in wins.Where(of => sockets.IsOnline(of.Player)))
        {
            // Summaries reads the player from the call it is given, so each player needs a call of
            // their own.
            var viewer = work.For(player);
            var data = duels.Value.Data(viewer, duel);
            data["completedWeeks"] = Summaries(viewer);
            viewer.Push("PingPongUpdate", data);
        }
        // Robots don't chat.
        if (!wins.Exists(of => Robots.Is(work.Database, of.Player)))
            chats.Announce(work, duel.One, duel.Two, "^^week:" + string.Join(':', wins.Select(of => $"{of.Player}:{of.Wins}")));
    }

    /// <summary>
    /// Lists a week's games page by page. It only reads, so it does not settle anything first.
    /// </summary>
    private static JsonObject Games(Call call)
    {
        var duel = Duels.Own(call);
        // Only the part behind the last dot is used: "a.b.604800000" gives 604800000. The duel
        // itself comes from the line above, not from this id.
        if (!long.TryParse(call.Params.Need("weekId").Split('.')[^1], out var week))
            throw new Refusal("There is no such week.");
        var entries = call.Entries(LargestPage);
        // A whole number in "pagingToken" wins over "offset"; with neither, the list starts at 0.
        // Negative values become 0.
        var offset = Math.Max(
            int.TryParse(call.Params.Text("pagingToken"), out var token) ? token : (int)(call.Params.Number("offset") ?? 0),
            0
        );
        // One game more than the page holds is requested, which shows whether another page follows
        // without a counting query. The running game is included only when the running week is
        // asked for.
        var games = DuelGame.OfWeek(call.Database, duel.Id, week, week == Start(call.Now), entries + 1, offset);
        var data = new JsonObject { ["pingPongGames"] = new JsonArray([.. games.Take(entries).Select(game => game.ToJson())]) };
        // The token is the offset of the next page: 40 with a page of 20 gives "60". On the last
        // page it is left out.
        if (games.Count > entries)
            data["pagingToken"] = $"{offset + entries}";
        return Reply.Data(data);
    }

    /// <summary>
    /// Marks the duel's finished weeks as seen by the caller and returns the duel's new state.
    /// </summary>
    private JsonObject View(Call call)
    {
        var duel = Duels.Own(call);
        // Settling sets "unseen", so it has to come before the update below. In the other order
        // the week would be shown as new again after the player has looked at it.
        Settle(call);
        // Only the caller's flag is cleared. Tracking keeps showing the week until the opponent's
        // flag is 0 as well.
        call.Database.Execute("UPDATE duel_week SET unseen = 0 WHERE duel = ?1 AND player = ?2", duel.Id, call.Player);
        return Reply.Data(duels.Value.Data(call, Duel.Renew(call, duel.Id)));
    }

    /// <summary>
    /// Claiming the same week again pays nothing and just returns the weeks that are still open.
    /// </summary>
    private JsonObject Claim(Call call)
    {
        var week = call.Params.Number("weekStartTime");
        // Creates the reward row of a week that has ended but that no run has reached yet.
        Settle(call);
        // The cast to a nullable tuple makes a missing row come back as null, which differs from a
        // reward of zeros and leads to the refusal.
        var (coins, xp, claimed) =
            call.Database.First(
                "SELECT coins, xp, claimed FROM duel_week_reward WHERE player = ?1 AND week = ?2",
                r => ((int, int, bool)?)(r.GetInt32(0), r.GetInt32(1), r.GetBoolean(2)),
                call.Player,
                week
            ) ?? throw new Refusal("There is no reward for this week.");
        // "claimed" is read as a boolean, so both 1 and 2 mean that the reward has been collected.
        if (!claimed)
            Give(call, week!.Value, coins, xp, 1);
        return Reply.Data(new() { ["completedWeeks"] = Summaries(call) });
    }

    /// <summary>
    /// "times" is how often the reward has been paid after this call. The amounts are the single
    /// reward each time: 140 coins are paid once by Claim and once more after the video, 280
    /// together.
    /// </summary>
    private void Give(Call call, long week, int coins, int xp, int times)
    {
        // A value above 0 also freezes the row, since Reward only changes unclaimed ones. The
        // video therefore pays the same amounts as the claim did.
        call.Database.Execute("UPDATE duel_week_reward SET claimed = ?3 WHERE player = ?1 AND week = ?2", call.Player, week, times);
        wallet.Change(call, Currency.Coins, coins, "Week of duels");
        // Through For, so without a session: collecting a reward must not start a league week.
        wallet.Change(call.For(call.Player), Currency.Xp, xp, "Week of duels");
    }

    // ---- a video doubles the reward

    public string Placement => "pingPong_doubleWeeklyReward";

    /// <summary>
    /// Called only for its refusal; the reward found is dropped and nothing is changed.
    /// </summary>
    public void Check(Call call) => _ = LastClaimed(call);

    public void Pay(Call call)
    {
        // Looks the reward up again instead of relying on an earlier Check. Give then stores 2, so
        // a second payment for the same week is refused here. Among the claimed rewards, the one
        // with the latest week is used.
        var (week, coins, xp) = LastClaimed(call);
        Give(call, week, coins, xp, 2);
    }

    /// <summary>The reward that the player claimed last. Only this one can be doubled, and once.</summary>
    private static (long Week, int Coins, int Xp) LastClaimed(Call call) =>
        call.Database.First(
            "SELECT week, coins, xp, claimed FROM duel_week_reward WHERE player = ?1 AND claimed > 0 ORDER BY week DESC LIMIT 1",
            r => r.GetInt32(3) == 1 ? ((long, int, int)?)(r.GetInt64(0), r.GetInt32(1), r.GetInt32(2)) : null,
            call.Player
        ) ?? throw new Refusal("There is no reward to double.");
}
