/*
 * Checks the weekly league through the requests a client makes: entry by XP, groups filled up with
 * robots, the change of division at the end of a week, rewards, and clocks that show a wrong date.
 * Each test starts its own server and moves its time with Clock.Ahead, while Set writes XP,
 * divisions and scores straight into the database instead of earning them by play. The usual path
 * is Monday, enough XP, a round that puts the player in a group, Monday again, and then League to
 * read the result. This order matters: the clock decides which week a round counts for, and a
 * division set before the last week is closed would be changed by that week's result.
 */
using System.Text.Json.Nodes;

namespace Server.Tests;

public sealed class LeagueTests
{
    /// <summary>
    /// With this much XP a player gets league data. A new player with a single round of 10 XP gets
    /// none.
    /// </summary>
    private const int LeagueLevelXp = 5000;

    /// <summary>
    /// Also used for its effect: the answer already includes weeks that have ended, so some tests
    /// call this after a clock jump and drop the result. It is null below the league level.
    /// </summary>
    private static async Task<JsonObject> League(Player player) => (JsonObject)(await player.Ask("AccountDetailsRequest"))["leagueData"]!;

    /// <summary>Sets the clock to the beginning of the next league week.</summary>
    private static async Task Monday(TestServer server, params Player[] players)
    {
        var now = server.Clock.GetUtcNow();
        // Counts the days to the next Monday, always 1 to 7: Sunday gives 7 - 6 = 1, Wednesday 7 -
        // 2 = 5, and Monday 7 - 0 = 7. So a second call on a Monday moves on a whole week.
        var days = 7 - ((int)now.DayOfWeek + 6) % 7;
        // Adds to the present shift, so calls add up. The target is five seconds past midnight
        // UTC, just inside the new week.
        server.Clock.Ahead += now.UtcDateTime.Date.AddDays(days).AddSeconds(5) - now.UtcDateTime;
        // Session tokens expire, and the jump may take the clock past that time. Only the players
        // passed in are renewed; others must join again before their next request.
        foreach (var player in players)
            player.Session = await player.Client.SessionRefreshAsync(player.Session);
    }

    /// <summary>
    /// Changes the database while the server runs, and the tests rely on the next request seeing
    /// it. Values become part of the SQL text, so they need their own quotes.
    /// </summary>
    private static void Set(TestServer server, string sql)
    {
        using var database = server.OpenDatabase();
        database.Run(sql);
    }

    /// <summary>
    /// Returns a player whose first league week has just begun. The XP must be set before the
    /// round, because only a round at league level puts the player in a group. The device is
    /// "phone", so a test can get the same account again with Join("phone").
    /// </summary>
    private static async Task<Player> JoinGroup(TestServer server)
    {
        var player = await server.Join("phone");
        await Monday(server, player);
        Set(server, $"UPDATE player SET xp = {LeagueLevelXp} WHERE id = '{player.Id}'");
        await player.Play("reflex", 100);
        return player;
    }

    [Fact]
    public async Task A_week_in_a_league_from_the_first_points_to_the_reward()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        await Monday(server, player);
        await player.OpenSocket();
        await player.Play("reflex", 100);
        Assert.Null((await player.Ask("AccountDetailsRequest"))["leagueData"]);

        Set(server, $"UPDATE player SET xp = {LeagueLevelXp} WHERE id = '{player.Id}'");
        // XP alone opens the league but places the player in no group: status stays null until the
        // next round.
        Assert.Null((await League(player))["status"]);
        await player.Play("reflex", 100);

        // The board has the player and ten robots. Each entry names the board's division and week.
        var league = (await player.Pushed("LeaguesStatusUpdate"))["data"]!;
        var board = $"LeaguePoints.cohort.{league["cohort"]}.division.{league["division"]}.week.{league["week"]}";
        var request = new JsonObject
        {
            ["leaderboardShortCode"] = board,
            ["entryCount"] = 60,
            ["offset"] = 0,
        };
        var page = await player.Call("LeaderboardDataRequest", request.DeepClone().AsObject());
        Assert.Equal(11, (int)page["scriptData"]!["entryCount"]!);
        var own = (await player.Call("GetLeaderboardEntriesRequest", new() { ["leaderboards"] = new JsonArray(board) }))[board]!;
        // A round gives 10 points whatever its score. The round played below the league level is
        // not counted, otherwise this would be 20.
        Assert.Equal((10, 0, (string?)league["week"]), ((int)own["points"]!, (int)own["division"]!, (string?)own["week"]));
        Assert.Equal((int)own["rank"]!, (int)(await League(player))["status"]!["rank"]!);

        // Robots in the lowest division stay below 1000 points, so 9000 makes the player first and
        // sure of promotion.
        Set(server, $"UPDATE score SET score = 9000 WHERE player = '{player.Id}' AND board = '{board}'");
        await Monday(server, player);
        // This request has nothing to do with leagues. The result of the week must be pushed all
        // the same.
        await player.Ask("SetXPMultiplier");

        league = (await player.Pushed("LeaguesStatusUpdate"))["data"]!;
        // The promotion from 0 to 1 is done, but there is no status, as no round has been played
        // in the new week.
        Assert.Equal((1, null), ((int)league["division"]!, league["status"]));
        var week = league["history"]![0]!;
        Assert.Equal((board, 1, 0), ((string?)week["leaderboardId"], (int)week["divisionChange"]!, (int)week["viewed"]!));
        // The amount is taken from the offered reward and compared with the balance later, so the
        // test does not depend on a fixed number of gems.
        var gems = (int)league["rewards"]![0]!["tier"]!["gemReward"]!;
        Assert.True(gems > 0);

        // A client that views the week without claiming the reward does not lose it.
        await player.Ask("LeaguesStatusUpdate", new() { ["updateWeek"] = week["week"]!.DeepClone(), ["viewedHistory"] = 1 });
        Assert.Single((await League(player))["rewards"]!.AsArray());

        // Retries claim the reward only once.
        async Task<int> Gems() => (int)(await player.Call("AccountDetailsRequest"))["currency6"]!;
        var before = await Gems();
        var claim = new JsonObject
        {
            ["updateWeek"] = week["week"]!.DeepClone(),
            ["viewedHistory"] = 1,
            ["claimReward"] = 1,
        };
        // The four claims run at the same time. Each gets its own copy, because a JsonNode can
        // have only one parent.
        await Task.WhenAll(Enumerable.Range(0, 4).Select(_ => player.Ask("LeaguesStatusUpdate", claim.DeepClone().AsObject())));
        Assert.Equal(before + gems, await Gems());
        league = await League(player);
        Assert.Equal((0, 1), (league["rewards"]!.AsArray().Count, (int)league["history"]![0]!["viewed"]!));
        // A claim for a week in which the player has no result is refused, not silently ignored.
        Assert.NotNull(await player.Refused("LeaguesStatusUpdate", new() { ["updateWeek"] = "2019-09", ["claimReward"] = 1 }));
        Assert.NotNull(await player.Refused("UnlockMinigame", new() { ["minigame"] = "reflex" }));
    }

    /// <summary>There may be as many groups as players, so old ones must not stay for ever.</summary>
    [Theory]
    [InlineData(true, 0)]
    [InlineData(false, 11)]
    public async Task An_old_group_is_deleted_only_after_its_player_has_seen_the_result(bool hasSeen, long left)
    {
        await using var server = await TestServer.Start();
        var player = await JoinGroup(server);
        await Monday(server, player);
        var week = (await League(player))["history"]![0]!;
        // Naming the week is enough to count as having seen it; neither viewedHistory nor
        // claimReward is sent.
        if (hasSeen)
            await player.Ask("LeaguesStatusUpdate", new() { ["updateWeek"] = week["week"]!.DeepClone() });
        // Five weeks later the old session is of no use, so the player joins again. The round in
        // the new week comes before the count, so the server has had occasion to clean up.
        server.Clock.Ahead += TimeSpan.FromDays(35);
        player = await server.Join("phone");
        await player.Play("reflex", 100);
        using var database = server.OpenDatabase();
        // The 11 scores left are those of the player and ten robots.
        Assert.Equal(left, database.Value($"SELECT count(*) FROM score WHERE board = '{week["leaderboardId"]}'"));
    }

    /// <summary>
    /// The same week is ended, taken back and ended again. The second end must replace the first
    /// result, not add to it: the division goes 1, 2, 1, 2 and never reaches 3.
    /// </summary>
    [Fact]
    public async Task A_week_that_ends_twice_after_a_wrong_clock_changes_the_division_once()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        await Monday(server, player);
        // Keeps the shift, not the time. Setting it again returns to the beginning of the week
        // that is about to be played.
        var right = server.Clock.Ahead;
        Set(server, $"UPDATE player SET xp = {LeagueLevelXp}, division = 1 WHERE id = '{player.Id}'");
        async Task PlayBest()
        {
            await player.Play("reflex", 100);
            Set(server, $"UPDATE score SET score = 9000 WHERE player = '{player.Id}' AND board GLOB 'LeaguePoints.*'");
        }

        await PlayBest();
        await Monday(server, player);
        Assert.Equal(2, (int)(await League(player))["division"]!);
        server.Clock.Ahead = right;
        // With the clock back before the end of the week, the promotion is undone.
        Assert.Equal(1, (int)(await League(player))["division"]!);
        await PlayBest();
        await Monday(server, player);
        var league = await League(player);
        // A single history entry shows that the week was not recorded twice.
        Assert.Equal((2, 1), ((int)league["division"]!, league["history"]!.AsArray().Count));
    }

    /// <summary>Some machines show a wrong date until they get the time from the internet.</summary>
    [Theory]
    [InlineData(3650, true)]
    [InlineData(-3650, true)]
    [InlineData(-3650, false)]
    public async Task A_round_while_the_clock_is_years_off_does_not_change_the_division(int days, bool isInGroup)
    {
        await using var server = await TestServer.Start();
        var player = await JoinGroup(server);
        await Monday(server, player);
        // Closes the first week now, so that its result cannot change the division that is set
        // next.
        await League(player);
        Set(server, $"UPDATE player SET division = 3 WHERE id = '{player.Id}'");
        if (isInGroup)
            await player.Play("reflex", 100);
        var right = server.Clock.Ahead;
        server.Clock.Ahead += TimeSpan.FromDays(days);
        // The token was issued at a time years away from the present clock, so a new session is
        // needed here and again after the clock is put right.
        player = await server.Join("phone");
        await player.Play("reflex", 100);
        server.Clock.Ahead = right;
        player = await server.Join("phone");
        var league = await League(player);
        // The player must be in a group exactly if a round was played before the clock went wrong.
        // The round at the wrong time neither removes nor adds a group for the present week.
        Assert.Equal((3, isInGroup), ((int)league["division"]!, league["status"] != null));
    }

    /// <summary>
    /// Some machines start in 1970 until they get the time from the internet. The client shows results in order, so this one must not block others.
    /// </summary>
    [Fact]
    public async Task The_result_of_a_week_in_1970_can_be_viewed()
    {
        await using var server = await TestServer.Start();
        var now = server.Clock.GetUtcNow();
        // Sets the shift instead of adding to it, which puts the clock at one hour past the epoch.
        server.Clock.Ahead = DateTimeOffset.UnixEpoch.AddHours(1) - now;
        var player = await server.Join("phone");
        Set(server, $"UPDATE player SET xp = {LeagueLevelXp} WHERE id = '{player.Id}'");
        await player.Play("reflex", 100);
        server.Clock.Ahead = TimeSpan.Zero;
        player = await server.Join("phone");
        // Single also checks that the years between 1970 and today leave no results of their own.
        var week = (await League(player))["history"]!.AsArray().Single()!["week"]!;
        await player.Ask("LeaguesStatusUpdate", new() { ["updateWeek"] = week.DeepClone(), ["viewedHistory"] = 1 });
        Assert.DoesNotContain((await League(player))["history"]!.AsArray(), each => (int)each!["viewed"]! == 0);
    }

    /// <summary>The player is on holiday and gets XP on Monday: an opponent finishes a duel, or the game pays a goal of the week before.</summary>
    /// <param name="looksIn">Whether the player opens the game, which pays the goal.</param>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public async Task XP_that_is_paid_to_an_absent_player_causes_no_relegation(bool looksIn)
    {
        await using var server = await TestServer.Start();
        // Mei's group is made first, which moves the clock, so Ben's session begins at the new
        // time.
        var (mei, ben) = (await JoinGroup(server), await server.Join("ben"));
        var duel = await Ask(mei, "CreateRelationship", "opponentId", ben.Id);
        var name = (string)duel["relationships"]![0]!["relationshipId"]!;
        var picked = await mei.Ask(
            "PingPongRequest",
            Player.Action("PickGame", new() { ["relationshipId"] = name, ["minigame"] = "reflex" })
        );
        var turn = new JsonObject { ["pingPongGameId"] = picked["pingPongGames"]![0]!["pingPongGameId"]!.DeepClone(), ["score"] = 100 };
        // A copy is sent because Ben may send the same turn later to finish the duel.
        await mei.Ask("PingPongRequest", Player.Action("SubmitScore", (JsonObject)turn.DeepClone()));
        await Ask(ben, "AcceptRelationship", "relationshipId", name);
        await Monday(server, ben);
        // The answer is not used. The request lets the server close the week that mei did play,
        // before her division is set to 3.
        await League(ben);
        // The progress of 99 completes the goal, so it is due when mei asks for her achievements.
        Set(
            server,
            $"""
            UPDATE player SET division = 3 WHERE id = '{mei.Id}';
            INSERT OR REPLACE INTO goal (player, key, day, progress) SELECT player, '1_Daily_Minigame_Play', day, 99 FROM goal_day WHERE player = '{mei.Id}';
            """
        );

        if (looksIn)
            await (await server.Join("phone")).Ask("GetDailyAchievements");
        else
            await ben.Ask("PingPongRequest", Player.Action("SubmitScore", turn));
        // Ends a week in which mei got XP but played no round. If that XP had put her in a group,
        // her few points could cost her the division.
        await Monday(server, ben);
        await League(ben);

        using var database = server.OpenDatabase();
        Assert.Equal(3L, database.Value($"SELECT division FROM player WHERE id = '{mei.Id}'"));

        static Task<JsonObject> Ask(Player player, string action, string name, string value) =>
            player.Ask("PingPongRequest", Player.Action(action, new() { [name] = value }));
    }

    /// <summary>On holiday the player only collects rewards, and sends scores of rounds that were played offline before.</summary>
    [Fact]
    public async Task A_league_week_begins_with_a_round_and_includes_rewards_collected_before()
    {
        await using var server = await TestServer.Start();
        var player = await JoinGroup(server);
        await Monday(server, player);
        // One login reward is already claimed, so day_2 is next. The duel reward of week 0 is the
        // one that weekStartTime 0 asks for below.
        Set(
            server,
            $"""
            INSERT INTO login_calendar (player, claimed, last, doubled, filled) VALUES ('{player.Id}', 1, 0, 0, 0);
            INSERT INTO duel_week_reward (player, week, duels, coins, xp) VALUES ('{player.Id}', 0, 1, 2, 5);
            """
        );
        await player.Ask(
            "LoginRewardRequest",
            new()
            {
                ["action"] = "Claim",
                ["key"] = "Weekly",
                ["day"] = "day_2",
            }
        );
        await player.Ask("PingPongRequest", Player.Action("ClaimWeekReward", new() { ["weekStartTime"] = 0 }));
        foreach (var days in new[] { 0.1, 16 })
        {
            // The clock is just past midnight on Monday, so 0.1 days ago is Sunday evening and 16
            // days ago is an older week. Both rounds were played before this week but arrive in
            // it.
            var kept = Player.Round("reflex", 100, "kept for " + days);
            kept["playedAt"] = server.Clock.GetUtcNow().AddDays(-days).ToUnixTimeMilliseconds();
            await player.Ask("SubmitPracticeEntry", kept);
        }
        // Neither rewards nor late rounds start the league week.
        Assert.Null((await League(player))["status"]);

        await player.Play("reflex", 100);
        using var database = server.OpenDatabase();
        // The three rounds give 10 each, the duel reward 5 and the login reward 20, together 55.
        // The board of the first week still has a score, so the newest one is read.
        Assert.Equal(
            10L + 20 + 5 + 2 * 10,
            database.Value($"SELECT score FROM score WHERE player = '{player.Id}' AND board GLOB 'LeaguePoints.*' ORDER BY at DESC LIMIT 1")
        );
    }

    /// <summary>
    /// Plays two weeks in division 0 and one in division 1, and compares the final points of the
    /// robots.
    /// </summary>
    [Fact]
    public async Task Robots_differ_in_strength_and_their_order_changes_each_week()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        Set(server, $"UPDATE player SET xp = {LeagueLevelXp} WHERE id = '{player.Id}'");
        var weeks = new List<(string[] Order, int[] Points)>();
        foreach (var division in new[] { 0, 0, 1 })
        {
            await Monday(server, player);
            // The ended week must change the division before the next line overwrites it. In the
            // other order, the result could move the player away from the division under test.
            await League(player);
            Set(server, $"UPDATE player SET division = {division} WHERE id = '{player.Id}'");
            await player.Play("reflex", 1);
            await Monday(server, player);
            // The newest result is last in the history.
            var board = (string)(await League(player))["history"]!.AsArray()[^1]!["leaderboardId"]!;
            var page = await player.Call("LeaderboardDataRequest", new() { ["leaderboardShortCode"] = board, ["entryCount"] = 60 });
            // The page lists the best first, so the first and last entries are the strongest and
            // the weakest robot.
            var robots = page["data"]!.AsArray().Where(entry => (string)entry!["userId"]! != player.Id).ToList();
            weeks.Add(([.. robots.Select(robot => (string)robot!["userId"]!)], [.. robots.Select(robot => (int)robot!["points"]!)]));
        }
        // The limits are 850 and, for the last robot, 170, each give or take 4 percent. In
        // division 1 the best robot is near 1190, which is 1.4 times as much.
        Assert.All(weeks[..2], week => Assert.InRange(week.Points[0], 816, 884));
        Assert.All(weeks[..2], week => Assert.InRange(week.Points[^1], 163, 177));
        Assert.InRange(weeks[2].Points[0], 1142, 1238);
        Assert.NotEqual(weeks[0].Order, weeks[1].Order);
        // The robots' XP is at least their points on each board, and grows only with them.
        using (var database = server.OpenDatabase())
        {
            using var xp = database.CreateCommand();
            // The first column is negative if a robot has more points on some board than XP in
            // total. The second finds XP that grew without points; its limit is 16600.
            xp.CommandText = """
                SELECT min(p.xp - s.score), max(p.xp) FROM player p JOIN robot r ON r.player = p.id
                JOIN score s ON s.player = p.id AND (board GLOB 'LeaguePoints.*' OR board GLOB 'XPBoard*')
                """;
            using var row = xp.ExecuteReader();
            Assert.True(row.Read());
            Assert.InRange(row.GetInt64(0), 0, long.MaxValue);
            Assert.InRange(row.GetInt64(1), 0, 1600 + 6 * 2500);
        }
        // The points between two robots must not look regular.
        var steps = weeks[0].Points.Zip(weeks[0].Points.Skip(1), (better, next) => better - next).ToList();
        Assert.True(steps.Max() - steps.Min() > 5);
    }

    [Fact]
    public async Task Groups_fill_robots_make_room_and_every_player_gets_one_result_a_week()
    {
        await using var server = await TestServer.Start();
        var players = await Task.WhenAll(Enumerable.Range(0, 40).Select(i => server.Join("phone" + i, "198.51.100." + i)));
        // Robots are rows of the player table too, and must keep their own XP.
        Set(server, $"UPDATE player SET xp = {LeagueLevelXp} WHERE id NOT IN (SELECT player FROM robot)");
        for (var week = 0; week < 3; week++)
        {
            await Monday(server, players);
            await Task.WhenAll(players.Select((player, i) => player.Play("reflex", i)));
            if (week > 0)
                continue;
            var groups = await Task.WhenAll(players.Select(async player => (int)(await League(player))["cohort"]!));
            // A group takes 30 players, so 40 fill the first and leave 10 for the second. Sorting
            // by cohort shows that the first is filled before another opens.
            Assert.Equal([30, 10], groups.GroupBy(group => group).OrderBy(group => group.Key).Select(group => group.Count()));
            using var database = server.OpenDatabase();
            using var count = database.CreateCommand();
            count.CommandText =
                "SELECT count(*) FROM score s JOIN robot r ON r.player = s.player WHERE board LIKE 'LeaguePoints.cohort.0.%'";
            // The full group has no robots left: each had to make room for a player.
            Assert.Equal(0L, count.ExecuteScalar());
        }
        // The server is off when the week ends.
        await server.Stop();
        // The third week ends while the server is stopped, so its result has to be made up after
        // the restart.
        server.Clock.Ahead += TimeSpan.FromDays(7);
        await server.Restart();
        foreach (var i in new[] { 0, 17, 39 })
        {
            var league = await League(await server.Join("phone" + i));
            Assert.Equal(3, league["history"]!.AsArray().Count);
            var changes = league["history"]!.AsArray().Sum(week => (int)week!["divisionChange"]!);
            // All players began in division 0, so the changes in the history must add up to the
            // present division.
            Assert.Equal(changes, (int)league["division"]!);
            // Only the first new result comes with its reward. The others follow one by one.
            Assert.All(
                league["rewards"]!.AsArray(),
                reward => Assert.Equal((string?)league["history"]![0]!["week"], (string?)reward!["week"])
            );
        }
    }

    /// <summary>
    /// Mei plays two poor rounds and Ben one very good one. Mei must lead with 20 to 10, since
    /// these boards count earned XP and not scores.
    /// </summary>
    [Fact]
    public async Task Earned_xp_adds_up_on_the_boards_of_week_and_month()
    {
        await using var server = await TestServer.StartWithoutRobots();
        var (mei, ben) = (await server.Join("mei"), await server.Join("ben"));
        await mei.Play("reflex", 1);
        await mei.Play("reflex", 1);
        await ben.Play("reflex", 900);
        var today = server.Clock.GetUtcNow().UtcDateTime;
        // The week of the XP boards begins on Sunday, unlike the league week: a Wednesday goes
        // back 3 days, a Sunday 0. The board names count months from zero, so March is 2. The
        // country is empty here, which leaves two dots in a row.
        var sunday = today.AddDays(-(int)today.DayOfWeek);
        foreach (
            var board in new[]
            {
                $"XPBoardGlobalPartWeekly.week.{sunday.Year}_{sunday.Month - 1}_{sunday.Day}",
                $"XPBoardCountryMonthly.country..month.{today.Month - 1}_{today.Year}",
            }
        )
        {
            var page = (await ben.Call("LeaderboardDataRequest", new() { ["leaderboardShortCode"] = board, ["entryCount"] = 60 }))["data"]!;
            Assert.Equal(
                [(mei.Id, 20), (ben.Id, 10)],
                page.AsArray().Select(entry => ((string)entry!["userId"]!, (int)entry["xpAmount"]!))
            );
        }
        // Unknown boards are left out.
        var own = await ben.Call("GetLeaderboardEntriesRequest", new() { ["leaderboards"] = new JsonArray("reflex", "XPBoardNone") });
        Assert.Null(own["reflex"]);
        Assert.Null(own["XPBoardNone"]);
    }
}
