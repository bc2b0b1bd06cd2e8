/*
 * Checks goals, rewarded videos and the login calendar from outside: a test starts its own server,
 * joins players and sends the requests a client would send. Days pass by moving the server's clock
 * forward, never by waiting. State that would take long play to reach is written straight into the
 * database and then read back through requests. Some requests also change state, since asking for
 * the account on a new day pays what was left uncollected. For that reason the order of reads
 * matters as much as the order of writes, and a socket must be open before a push is awaited.
 */
using System.Text.Json.Nodes;

namespace Server.Tests;

public sealed class GoalTests
{
    /// <summary>
    /// Builds a new object on each call, so parallel requests never share a node.
    /// </summary>
    private static JsonObject Named(string key) => new() { ["name"] = key };

    /// <summary>
    /// Jumps to five seconds past the next UTC midnight. At 22:00:00 the clock gains 2 hours and 5
    /// seconds.
    /// </summary>
    private static async Task Tomorrow(TestServer server, Player player)
    {
        var now = server.Clock.GetUtcNow().UtcDateTime;
        // Adds to the earlier jumps instead of replacing them, because now already contains them.
        server.Clock.Ahead += now.Date.AddDays(1).AddSeconds(5) - now;
        // The refresh comes after the jump, so it happens on the new day. Only this player's
        // session is renewed; a test with a second player has to refresh that one itself.
        player.Session = await player.Client.SessionRefreshAsync(player.Session);
    }

    /// <summary>
    /// Returns a snapshot by key, so it must be read again after every change. A key that the
    /// server lists twice makes ToDictionary throw, and so does a lookup of a goal that is not
    /// shown.
    /// </summary>
    private static async Task<Dictionary<string, JsonNode>> Goals(Player player) =>
        (await player.Ask("AccountDetailsRequest"))["profile"]!["achievements"]!
            .AsArray()
            .ToDictionary(goal => (string)goal!["key"]!, goal => goal!);

    /// <summary>
    /// A currency missing from the reply counts as 0. The tests match 1 with coins, 5 with xp and 6
    /// with gems. On a new day this request also pays the goals left over, so a balance meant as a
    /// starting point must be read before the jump.
    /// </summary>
    private static async Task<int> Balance(Player player, int currency) =>
        (int)((await player.Call("AccountDetailsRequest"))["currency" + currency] ?? 0);

    /// <summary>
    /// OfType drops null entries, so a gap in the list shows up as fewer than four goals.
    /// </summary>
    private static async Task<List<JsonNode>> Today(Player player) =>
        [.. (await player.Ask("GetDailyAchievements"))["achievements"]!.AsArray().OfType<JsonNode>()];

    /// <summary>Starts a video and watches it to its end.</summary>
    private static async Task Watch(TestServer server, Player player, string placement)
    {
        // The ticket still belongs to the reply, and a JsonNode can have only one parent, so the
        // second request needs a clone.
        var ticket = (await player.Ask("RewardedVideo", new() { ["action"] = "Start", ["placement"] = placement }))["ticket"]!.DeepClone();
        // Stands for the time spent watching. Just after Tomorrow this stays within the same day.
        server.Clock.Ahead += TimeSpan.FromSeconds(20);
        await player.Ask("RewardedVideo", new() { ["action"] = "Watched", ["ticket"] = ticket });
    }

    [Fact]
    public async Task After_a_lost_connection_the_present_state_is_pushed_again()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        await Watch(server, player, "ad_hide");
        await player.Play("reflex", 100);
        using (var database = server.OpenDatabase())
            database.Run("UPDATE player SET xp = 5000");
        // The socket opens only after the video and the round, so what arrives on it has to come
        // from the GetMissedNews calls.
        await player.OpenSocket();
        await player.Call("GetMissedNews");
        var account = await player.Ask("AccountDetailsRequest");
        // Compared as text, so a number and a string with the same content are equal.
        Assert.Equal($"{account["adHideExpiry"]}", $"{(await player.Pushed("AdHideTimeUpdate"))["data"]!["AdHideExpiry"]}");
        await player.Call("GetMissedNews");
        Assert.Equal(
            account["profile"]!["achievements"]!.ToJsonString(),
            (await player.Pushed("AchievementProgress"))["data"]!["achievements"]!.ToJsonString()
        );
        await player.Call("GetMissedNews");
        Assert.Equal(account["leagueData"]!.ToJsonString(), (await player.Pushed("LeaguesStatusUpdate"))["data"]!.ToJsonString());

        // When one feature fails, the others still push.
        using (var database = server.OpenDatabase())
            database.Run("DROP TABLE ad_hide");
        await player.Call("GetMissedNews");
        await player.Pushed("AchievementProgress");
        await player.Pushed("LeaguesStatusUpdate");
    }

    [Fact]
    public async Task A_daily_goal_pays_once_and_is_replaced_the_next_day()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        await Tomorrow(server, player);
        await player.OpenSocket();
        var today = await Today(player);
        Assert.Equal(4, today.Count);
        // Only the end of the key is matched, because daily keys begin with a varying prefix. If
        // no goal matched, the next line would throw.
        var goal = today.Find(goal => ((string)goal["key"]!).EndsWith("Daily_Play_Games", StringComparison.Ordinal))!;
        var (key, count) = ((string)goal["key"]!, (int)goal["details"]!["count"]!);
        Assert.NotNull(await player.Refused("CollectAchievement", Named(key)));

        // Plays exactly as many rounds as the goal asks for, so the progress below must equal
        // count.
        for (var i = 0; i < count; i++)
            await player.Play("reflex", 100);
        var reached = (await Goals(player))[key];
        // The last value says whether the reward can be collected now. It falls back to 0 after
        // collecting, while complete stays 1.
        Assert.Equal((count, 1, 1), ((int)reached["progress"]!, (int)reached["complete"]!, (int)reached["collect"]!));
        // At least 1 and not exactly 1, because the same rounds may have reached another of the
        // day's goals too.
        Assert.True((int)(await Goals(player))["0_Daily_All"]["progress"]! >= 1);

        var before = await Balance(player, 1);
        // All four simultaneous requests must be answered without a refusal, yet the balance may
        // rise by a single reward.
        await Task.WhenAll(Enumerable.Range(0, 4).Select(_ => player.Ask("CollectAchievement", Named(key))));
        Assert.Equal(before + (int)goal["details"]!["rewards"]!["coins"]!, await Balance(player, 1));
        Assert.Equal((1, 0), ((int)(await Goals(player))[key]["complete"]!, (int)(await Goals(player))[key]["collect"]!));

        await Tomorrow(server, player);
        var next = await Today(player);
        // No goal may appear on two days in a row.
        Assert.Empty(next.Select(goal => (string)goal["key"]!).Intersect(today.Select(goal => (string)goal["key"]!)));
        var goals = await Goals(player);
        Assert.All(next, goal => Assert.Equal(0, (int)goals[(string)goal["key"]!]["progress"]!));
        Assert.NotNull(await player.Refused("CollectAchievement", Named(key)));
        // A single day could pass by luck of the draw, so the rules are checked over 20 more days.
        // Only neighbouring days are compared; a goal may return after a day's absence.
        for (var day = 0; day < 20; day++)
        {
            today = next;
            await Tomorrow(server, player);
            next = await Today(player);
            Assert.Equal(4, next.Count);
            // The player's level is too low for tournaments, and there is no friend for a gift.
            Assert.DoesNotContain(next, goal => (string)goal["details"]!["group"]! is "tournament" or "friends");
            Assert.Empty(next.Select(goal => (string)goal["key"]!).Intersect(today.Select(goal => (string)goal["key"]!)));
        }
        // Lasting goals keep their progress.
        Assert.Equal(count, (int)goals["Games_PlayRounds_10"]["progress"]!);
    }

    /// <summary>Otherwise the player would lose the day's bonus, or have to send a gift to a stranger.</summary>
    [Fact]
    public async Task Sending_a_gift_is_a_goal_only_with_a_friend_who_accepts_gifts()
    {
        await using var server = await TestServer.Start();
        var (mei, eve, ben) = (await server.Join("mei"), await server.Join("eve"), await server.Join("ben"));
        server.Grow();
        using (var database = server.OpenDatabase())
        {
            // Neither partner qualifies, each for a different reason: mei chats with eve but does
            // not follow her, and she follows ben, who has a block row against her.
            database.Run(
                $"""
                INSERT INTO chat (player, partner, newest) VALUES ('{mei.Id}', '{eve.Id}', 1), ('{mei.Id}', '{ben.Id}', 1);
                INSERT INTO follow (player, followed, since) VALUES ('{mei.Id}', '{ben.Id}', 0);
                INSERT INTO block VALUES ('{ben.Id}', '{mei.Id}', 0, 0);
                """
            );
        }
        for (var day = 0; day < 20; day++)
        {
            await Tomorrow(server, mei);
            Assert.DoesNotContain(await Today(mei), goal => (string)goal["details"]!["group"]! == "friends");
        }
    }

    [Fact]
    public async Task Uncollected_goals_are_paid_the_next_day()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        await Tomorrow(server, player);
        await player.OpenSocket();
        var today = await Today(player);
        var collected = (string)today[0]["key"]!;
        // Lasting goals have day 0 and are left alone. Of the four daily goals the first three are
        // now reached and the last is not. The bonus goal 0_Daily_All is raised as well if it has
        // a row for the day.
        using (var database = server.OpenDatabase())
            database.Run("UPDATE goal SET progress = 99 WHERE day <> 0 AND key <> '" + (string)today[3]["key"]! + "'");
        // Collected before the balances are read, so this reward is not part of the expected
        // difference.
        await player.Ask("CollectAchievement", Named(collected));
        // The range takes the second and third goal: the first is collected by hand and the fourth
        // is not reached. A reward without this currency adds 0.
        int Worth(string currency) => today[1..3].Sum(goal => (int?)goal["details"]!["rewards"]![currency] ?? 0);
        var before = (await Balance(player, 1), await Balance(player, 5), await Balance(player, 6));

        await Tomorrow(server, player);
        // The day's first balances include the payment already, since the client shows them at once.
        var details = await player.Call("AccountDetailsRequest");
        var now = ((int)details["currency1"]!, (int)details["currency5"]!, (int)details["currency6"]!);
        Assert.Equal((before.Item1 + Worth("coins"), before.Item2 + Worth("xp"), before.Item3 + 3), now);
        // The reply holds the xp in two places, and both must include the payment.
        Assert.Equal(now.Item2, (int)details["scriptData"]!["profile"]!["xp"]!);
        JsonNode paid;
        // Updates for other currencies may come first, so they are skipped until the one for gems
        // arrives.
        do paid = (await player.Pushed("WalletUpdate"))["data"]!;
        while ((int)paid["currency"]! != 6);
        Assert.Equal((3, true), ((int)paid["amount"]!, (bool)paid["settled"]!));
        // Brings in the second day's goals, which get no progress. The coins must then stay the
        // same on the third day, which shows that the first day's goals are not paid again.
        await Today(player);
        await Tomorrow(server, player);
        Assert.Equal(now.Item1, await Balance(player, 1));
    }

    [Fact]
    public async Task Uncollected_goals_are_paid_once_even_when_an_update_ends_them()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        var today = (string)(await Today(player))[0]["key"]!;
        var records = server.CopyRecords();
        var file = Path.Combine(records, "achievementsMeta.json");
        var goals = JsonNode.Parse(await File.ReadAllTextAsync(file))!.AsArray();
        var worth = 0;
        // Takes one daily and one lasting goal, since both kinds can be ended by an update.
        foreach (var key in new[] { today, "Games_PlayRounds_250" })
        {
            using var database = server.OpenDatabase();
            // The row may or may not exist yet. An existing one keeps its own day and only gets
            // the new progress, which is enough to reach either goal.
            database.Run($"INSERT INTO goal VALUES ('{player.Id}', '{key}', 0, 250, 0) ON CONFLICT DO UPDATE SET progress = 250");
            var goal = goals.Single(goal => (string)goal!["key"]! == key)!["details"]!;
            // Switches the goal off in the copied records only. They take effect with the restart
            // below.
            goal["enable"] = 0;
            worth += goal["rewards"]!.AsObject().Sum(part => (int)part.Value!);
        }
        // Rewards come in different currencies, so the test compares the sum of all three. The
        // function reads the variable player, so after the restart it uses the newly joined one.
        async Task<int> Owns() => await Balance(player, 1) + await Balance(player, 5) + await Balance(player, 6);
        var before = await Owns();
        await File.WriteAllTextAsync(file, goals.ToJsonString());
        await server.Restart(options => options with { RecordFolder = records });
        player = await server.Join("phone");
        Assert.DoesNotContain("Games_PlayRounds_250", (await Goals(player)).Keys);

        // The first day must bring the payment and the second must add nothing.
        for (var day = 0; day < 2; day++)
        {
            await Tomorrow(server, player);
            Assert.Equal(before + worth, await Owns());
        }
    }

    [Fact]
    public async Task Yesterdays_goal_can_be_collected_from_a_page_that_is_still_open()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        var goal = (await Today(player))[0];
        var name = Named((string)goal["key"]!);
        using (var database = server.OpenDatabase())
            database.Run($"UPDATE goal SET progress = 99 WHERE key = '{goal["key"]}'");
        async Task<int> Owns() => await Balance(player, 1) + await Balance(player, 5) + await Balance(player, 6);
        var before = await Owns();

        await Tomorrow(server, player);
        // The day has changed, but nothing has asked for the new goals yet. Both requests must be
        // answered, though only one reward is paid.
        await player.Ask("CollectAchievement", name);
        await player.Ask("CollectAchievement", name);
        // Asking for the balances brings the new day's goals.
        Assert.Equal(before + goal["details"]!["rewards"]!.AsObject().Sum(part => (int)part.Value!), await Owns());
        // The balance request above has replaced yesterday's goals, so the same request is now
        // refused.
        Assert.Contains("already yours", await player.Refused("CollectAchievement", name));
    }

    [Fact]
    public async Task Every_game_that_a_genre_shows_counts_for_its_goals()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        var before = (int)(await Goals(player))["Games_Play_Genre_4"]["progress"]!;
        // The first game has the category logic and is also listed under focus. The second one is not.
        await player.Play("objects3d", 100);
        await player.Play("reflex", 100);
        // Two rounds add exactly 1: objects3d counts once although it belongs in two ways, and
        // reflex does not count.
        Assert.Equal(before + 1, (int)(await Goals(player))["Games_Play_Genre_4"]["progress"]!);
    }

    [Fact]
    public async Task New_goals_count_what_the_player_did_before()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        // Creates the round_count row that the update below changes. Without a round there would
        // be nothing to update.
        await player.Play("reflex", 100);
        using (var database = server.OpenDatabase())
        {
            // Leaves the player without any lasting goals, as if these had just been introduced.
            database.Run("DELETE FROM goal WHERE day = 0");
            database.Run("UPDATE round_count SET rounds = 1234 WHERE period = 'all' AND subject = 'all'");
            // The final 1 marks these two steps as collected, which is why their collect value is
            // 0 below.
            foreach (var (goal, progress) in new[] { ("Games_PlayRounds_250", 250), ("Games_CompleteTournaments_25", 25) })
                database.Run($"INSERT INTO goal VALUES ('{player.Id}', '{goal}', 0, {progress}, 1)");
        }

        var goals = await Goals(player);
        (int, int) State(string key) => ((int)goals[key]["progress"]!, (int)goals[key]["collect"]!);
        Assert.Equal((250, 0), State("Games_PlayRounds_250"));
        // The 1234 rounds are capped at the 1000 this step needs, and its reward is waiting. The
        // next step shows the full 1234.
        Assert.Equal((1000, 1), State("Games_PlayRounds_1000"));
        Assert.Equal((1234, 0), State("Games_PlayRounds_2500"));
        // No tournament was played here, so the 25 is taken over from the collected step before
        // it.
        Assert.Equal((25, 0), State("Games_CompleteTournaments_50"));
        Assert.Equal((0, 0), State("Games_WinPVP_3"));
        // Only the next step of a goal is shown.
        Assert.DoesNotContain("Games_PlayRounds_5000", goals.Keys);
        // After the catch-up, a new round must add one to the stored history and not start a count
        // of its own.
        await player.Play("reflex", 100);
        goals = await Goals(player);
        Assert.Equal((1235, 0), State("Games_PlayRounds_2500"));
    }

    /// <summary>
    /// The player plays half an hour a day, mostly the same games. Goals for invited friends and published games do not count here: not every player
    /// can reach them.
    /// </summary>
    [Theory]
    [InlineData(30)]
    [InlineData(180)]
    public async Task After_many_days_a_player_still_has_a_dozen_goals_ahead(int days)
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        string[] favourites = ["reflex", "counting", "whichsign", "cardmemory", "swipeme", "tipthescale", "colorcircle"];
        using (var database = server.OpenDatabase())
        {
            // Writes totals for the period 'all', replacing any row that exists.
            void Played(string subject, int rounds) =>
                database.Run($"INSERT OR REPLACE INTO round_count VALUES ('{player.Id}', 'all', '{subject}', {rounds})");
            Played("all", days * 45);
            Played("won.all", days * 10);
            Played("lost.all", days * 10);
            // Integer division spreads the rounds over the seven games: 30 days give 1350 / 7 =
            // 192 each, and 180 days give 8100 / 7 = 1157.
            foreach (var game in favourites)
                Played("game." + game, days * 45 / favourites.Length);
            // One tournament a day, recorded on the first step. With 30 or 180 it is far past 5,
            // so later steps start from there.
            database.Run($"INSERT INTO goal VALUES ('{player.Id}', 'Games_CompleteTournaments_5', 0, {days}, 0)");
        }

        var ahead = (await Goals(player)).Values.Where(goal => (int)goal["complete"]! == 0).Select(goal => (string)goal["key"]!);
        // The prefix leaves out daily goals and those for invited friends.
        Assert.True(ahead.Count(key => key.StartsWith("Games_", StringComparison.Ordinal) && !key.Contains("Publish")) >= 12);
    }

    [Theory]
    [InlineData("profileStockPhotos/Robot_Avatar_1003", false)]
    [InlineData("PlayerContent/0123456789abcdef0123456789abcdef.jpg", true)]
    public async Task Only_an_uploaded_photo_reaches_the_photo_goal(string photo, bool reached)
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        // Both cases use the same address up to the last part, so only the folder and file name
        // decide.
        await player.Ask(
            "SetStringDataToMyProfile",
            new() { ["key"] = "photoUrl", ["value"] = "https://images.invalid/zingwell/image/upload/v1/" + photo }
        );
        // A goal that is not shown counts as not reached, just like one shown without being
        // complete.
        Assert.Equal(reached, (await Goals(player)).GetValueOrDefault("Photo_Upload") is { } goal && (int)goal["complete"]! == 1);
    }

    [Fact]
    public async Task Gifts_tournaments_and_invited_friends_reach_their_goals()
    {
        await using var server = await TestServer.Start();
        var (mei, ben) = (await server.Join("mei"), await server.Join("ben"));
        await Tomorrow(server, mei);
        // The jump moved the clock for both players, but Tomorrow renewed only mei's session.
        ben.Session = await ben.Client.SessionRefreshAsync(ben.Session);
        // The insert below copies the day from mei's goal_day row and would add nothing without
        // one, so the day's goals are requested first.
        await Today(mei);
        using (var database = server.OpenDatabase())
        {
            database.Run($"UPDATE player SET xp = 430 WHERE id = '{mei.Id}'");
            // Adds both goals to today's.
            foreach (var key in new[] { "1_Daily_Gift_Send", "1_Daily_Tournament_Enter" })
            {
                database.Run(
                    $"INSERT OR REPLACE INTO goal (player, key, day) SELECT '{mei.Id}', '{key}', day FROM goal_day WHERE player = '{mei.Id}'"
                );
            }
        }

        // A gift takes two steps: it is bought, then sent as a chat message whose text is two
        // underscores and the gift's key.
        await mei.Ask(
            "BuyGift",
            new()
            {
                ["giftKey"] = "rose",
                ["recipientId"] = ben.Id,
                ["purchaseId"] = "rose",
            }
        );
        await mei.Ask(
            "ChatRequest",
            new()
            {
                ["action"] = "Send",
                ["recipientId"] = ben.Id,
                ["text"] = "__rose",
            }
        );
        var offers = (await mei.Ask("TournamentRequest", new() { ["action"] = "List" }))["tournaments"]!.AsArray();
        await mei.Ask(
            "TournamentRequest",
            new()
            {
                ["action"] = "Enter",
                ["descriptor"] = offers[0]!["id"]!.DeepClone(),
                ["purchaseId"] = "cup",
            }
        );

        // An invited friend counts once, at level 5, and only a new player.
        var invitation = new JsonObject { ["idCreatorRefLink"] = mei.Id };
        // Sends a clone because the same invitation is used again below.
        await ben.Ask("InstallNewAppByRef", invitation.DeepClone().AsObject());
        await ben.Play("reflex", 100);
        // Playing alone is not enough while ben is below the level.
        Assert.Equal(0, (int)(await Goals(mei))["Referral_Installs_1"]["progress"]!);
        using (var database = server.OpenDatabase())
            database.Run($"UPDATE player SET xp = 175 WHERE id = '{ben.Id}'");
        // The first round lets the invitation count at the new level; the second shows that it
        // does not count again.
        for (var i = 0; i < 2; i++)
            await ben.Play("reflex", 100);
        Assert.NotNull(await ben.Refused("InstallNewAppByRef", invitation.DeepClone().AsObject()));

        var goals = await Goals(mei);
        // The key is part of both tuples only so that a failure names the goal.
        foreach (var key in new[] { "1_Daily_Gift_Send", "1_Daily_Tournament_Enter", "Referral_Installs_1" })
            Assert.Equal((key, 1), (key, (int)goals[key]["collect"]!));
        Assert.Equal(1, (int)goals["Referral_Installs_3"]["progress"]!);
    }

    [Fact]
    public async Task Videos_exchange_a_goal_and_double_the_bonus_once()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        await Tomorrow(server, player);
        var today = await Today(player);
        var old = new JsonObject { ["key"] = today[1]["key"]!.DeepClone() };
        // Without a watched video the exchange is refused. The request is cloned because it is
        // sent again after the video.
        Assert.NotNull(await player.Refused("RespinDailyAchievement", old.DeepClone().AsObject()));
        await Watch(server, player, "daily_achievement_respin");
        var instead = (await player.Ask("RespinDailyAchievement", old))["achievements"]![0]!;
        var now = await Today(player);
        Assert.Equal(4, now.Count);
        Assert.Contains(now, goal => (string)goal["key"]! == (string)instead["key"]!);
        Assert.DoesNotContain(now, goal => (string)goal["key"]! == (string)old["key"]!);

        var extra = new JsonObject { ["action"] = "Start", ["placement"] = "dailyAchievement_watchVideos" };
        // The video that doubles the bonus cannot start before the bonus is collected, nor a
        // second time afterwards.
        Assert.NotNull(await player.Refused("RewardedVideo", extra.DeepClone().AsObject()));
        using (var database = server.OpenDatabase())
            database.Run("UPDATE goal SET progress = 4 WHERE key = '0_Daily_All'");
        var gems = await Balance(player, 6);
        await player.Ask("CollectAchievement", Named("0_Daily_All"));
        await Watch(server, player, "dailyAchievement_watchVideos");
        // The bonus is 3 gems and the video adds another 3.
        Assert.Equal(gems + 6, await Balance(player, 6));
        Assert.NotNull(await player.Refused("RewardedVideo", extra));
    }

    [Fact]
    public async Task The_calendar_gives_one_reward_a_day_and_begins_again_after_seven()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        await Tomorrow(server, player);
        JsonObject Claim(int day, int bonus = 0) =>
            new()
            {
                ["action"] = "Claim",
                ["key"] = "Weekly",
                ["day"] = $"day_{day}",
                ["bonus"] = bonus,
            };
        // Shortens the week to the first letter of each state: a for the day that can be claimed,
        // c for claimed days and f for those still ahead.
        async Task<string> Week() =>
            string.Join(
                ' ',
                (await player.Ask("LoginRewardRequest", new() { ["action"] = "Details", ["key"] = "Weekly" }))["Weekly"]!
                    .AsArray()
                    .Select(day => ((string)day!["state"]!)[..1])
            );

        // A new player has too little xp for the calendar. The same claim is accepted once the xp
        // is raised.
        Assert.NotNull(await player.Refused("LoginRewardRequest", Claim(1)));
        using (var database = server.OpenDatabase())
            database.Run($"UPDATE player SET xp = 100 WHERE id = '{player.Id}'");
        Assert.Equal("a f f f f f f", await Week());
        Assert.NotNull(await player.Refused("LoginRewardRequest", Claim(2)));
        // The doubled reward is refused until a video has been watched.
        Assert.NotNull(await player.Refused("LoginRewardRequest", Claim(1, bonus: 1)));

        var coins = await Balance(player, 1);
        await Watch(server, player, "loginCalendar_Weekly");
        await Task.WhenAll(Enumerable.Range(0, 4).Select(_ => player.Ask("LoginRewardRequest", Claim(1, bonus: 1))));
        // The 60 coins are the doubled reward of one claim. If the parallel claims were each paid,
        // the sum would be higher.
        Assert.Equal(coins + 60, await Balance(player, 1));
        Assert.Equal("c f f f f f f", await Week());

        for (var day = 2; day <= 7; day++)
        {
            // A missed day loses nothing. A video watched the day before still doubles the reward.
            if (day == 4)
            {
                // Day 4 is claimed two days after day 3, with the video watched on the skipped day
                // in between.
                await Tomorrow(server, player);
                await Watch(server, player, "loginCalendar_Weekly");
            }
            await Tomorrow(server, player);
            await player.Ask("LoginRewardRequest", Claim(day, bonus: day == 4 ? 1 : 0));
            // A second claim on the same day is refused even for the day that is next in line.
            // After day 7 the remainder wraps to 0, so day 1 is tried.
            Assert.NotNull(await player.Refused("LoginRewardRequest", Claim(day % 7 + 1)));
        }
        // The finished week stays visible until the day is over, and the new one starts only on
        // the next day.
        Assert.Equal("c c c c c c c", await Week());
        Assert.Contains("hat-party", (await player.Ask("AccountDetailsRequest"))["decorations"]!.AsArray().Select(key => (string?)key));
        await Tomorrow(server, player);
        Assert.Equal("a f f f f f f", await Week());
        // The player claimed these days when the calendar had more of them.
        using (var database = server.OpenDatabase())
            database.Run("UPDATE login_calendar SET claimed = 9");
        // Nine claimed days are more than the week has, so they must count as a finished week and
        // day 1 must be open. Being answered at all is the check.
        await player.Ask("LoginRewardRequest", Claim(1));
    }

    [Fact]
    public async Task The_seventh_day_gives_a_new_decoration_or_its_price()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        JsonObject Ask(string action) =>
            new()
            {
                ["action"] = action,
                ["key"] = "Weekly",
                ["day"] = "day_7",
            };
        // Index 6 is the seventh day.
        async Task<string?> Look() =>
            (string?)(await player.Ask("LoginRewardRequest", Ask("Details")))["Weekly"]![6]!["reward"]!["decoration"];
        void Own(string look)
        {
            using var database = server.OpenDatabase();
            database.Run($"INSERT INTO decoration VALUES ('{player.Id}', '{look}', 1)");
        }

        // The table counts in whole days since 1970: 1000000 seconds / 86400 gives day 11, so
        // yesterday is 10. A last claim yesterday leaves today's claim open.
        var yesterday = server.Clock.GetUtcNow().ToUnixTimeSeconds() / 86400 - 1;
        using (var database = server.OpenDatabase())
        {
            database.Run($"UPDATE player SET xp = 100 WHERE id = '{player.Id}'");
            database.Run($"INSERT INTO login_calendar (player, claimed, last) VALUES ('{player.Id}', 5, {yesterday})");
        }
        Own("hat-party");
        // With five days claimed the seventh is not next yet, so the decoration stays hidden.
        Assert.Equal("surprise", await Look());
        using (var database = server.OpenDatabase())
            database.Run("UPDATE login_calendar SET claimed = 6");
        // Now the seventh day is next and the decoration is named. It is not hat-party, which the
        // player already owns.
        Assert.Equal("side-pinwheel", await Look());
        using (var database = server.OpenDatabase())
            database.Run("UPDATE login_look SET look = 'bow-violet'");
        // The player gets the decoration after it was chosen. The choice must stay, and the claim
        // then pays its price instead.
        Own("bow-violet");
        Assert.Equal("bow-violet", await Look());
        var coins = await Balance(player, 1);
        await player.OpenSocket();
        await player.Ask("LoginRewardRequest", Ask("Claim"));
        // The calendar animates only the decoration, so the price changes the shown balance at once.
        var price = (await player.Pushed("WalletUpdate"))["data"]!;
        Assert.Equal((60, true), ((int?)price["amount"], (bool?)price["settled"]));
        // 100 coins are the day's own reward and 60 are the price of the decoration already owned.
        Assert.Equal(coins + 100 + 60, await Balance(player, 1));
        Assert.Equal("bow-violet", await Look());

        // The calendar still works after an update has removed the decoration.
        using (var database = server.OpenDatabase())
            database.Run($"UPDATE login_calendar SET claimed = 6, last = {yesterday}");
        var records = server.CopyRecords();
        var file = Path.Combine(records, "decorations.json");
        // Renames the decoration in the copied records, so the choice stored in login_look no
        // longer exists there after the restart.
        await File.WriteAllTextAsync(file, (await File.ReadAllTextAsync(file)).Replace("bow-violet", "bow-lilac"));
        await server.Restart(options => options with { RecordFolder = records });
        player = await server.Join("phone");
        await player.Ask("LoginRewardRequest", Ask("Claim"));
    }
}
