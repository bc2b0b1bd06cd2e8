/*
 * Plays rounds as clients would and checks what the server makes of them: boards, records, XP,
 * coins, favourites and lists of games. Each test starts its own server, joins players by device
 * name and talks to it through Player, so tests share no state. Where time matters, a test moves
 * server.Clock.Ahead instead of waiting. Some tests write to the server's database directly to
 * reach states that would take too long to play. Board and Buy build the requests that recur, and
 * Scores reads the scores from the "leaderboard" part of Board's reply.
 */
using System.Text.Json.Nodes;
using Velmora;

namespace Server.Tests;

public sealed class PlayTests
{
    [Fact]
    public async Task The_weekly_board_shows_the_best_score_of_each_player()
    {
        // Robots would put scores of their own on the board, and the exact lists below would not
        // hold.
        await using var server = await TestServer.StartWithoutRobots();
        var players = await Task.WhenAll(Enumerable.Range(0, 5).Select(i => server.Join("phone" + i)));
        // The server takes only as many rounds as the time allows, as the test of offline rounds
        // shows. Five minutes make room for 20 rounds at once.
        server.Clock.Ahead = TimeSpan.FromMinutes(5);
        // Rounds arrive at once and in any order. The best score of each player must stay.
        await Task.WhenAll(
            players.SelectMany((player, i) => Enumerable.Range(0, 20).Select(round => player.Play("reflex", 100 * (i + 1) + round)))
        );

        var page = (await Board(players[0], 2, null))["leaderboard"]!;
        var rest = (await Board(players[0], 10, (string)page["pagingToken"]!))["leaderboard"]!;

        // The last round of player i is the best one: 100 * (i + 1) + 19, which gives 119 for the
        // first player and 519 for the fifth.
        Assert.Equal([519, 419], Scores(page));
        Assert.Equal([319, 219, 119], Scores(rest));
        // Ranks go on from the page before: two records were on the first page, so this one starts
        // at 3.
        Assert.Equal(3, (int)rest["records"]![0]!["rank"]!);
        Assert.Null(rest["pagingToken"]);
        // All 20 rounds earn 10 XP each, including those that did not improve the score.
        Assert.Equal(200, (int)(await players[0].Call("AccountDetailsRequest"))["currency5"]!);

        // Seven days lead into the next week from any weekday, so the old board becomes that of
        // the previous week. The session is renewed before it is used at the new time.
        server.Clock.Ahead = TimeSpan.FromDays(7);
        players[0].Session = await players[0].Client.SessionRefreshAsync(players[0].Session);
        Assert.Empty(Scores((await Board(players[0], 5, null))["leaderboard"]!));
        Assert.Equal(5, Scores((await Board(players[0], 5, null, previousWeek: true))["leaderboard"]!).Length);
    }

    [Fact]
    public async Task A_late_round_earns_XP_even_after_the_maker_of_its_level_was_deleted()
    {
        await using var server = await TestServer.Start();
        var (mei, maker) = (await server.Join("mei"), await server.Join("maker"));
        server.Grow();
        var level = await GameLabTests.Publish(maker);
        var before = await Xp();
        await maker.Ask("DeleteAccount");
        // The same round is sent twice under the id "late", but it pays its 10 XP once. The
        // level's maker is already gone when it arrives.
        for (var again = 0; again < 2; again++)
            await mei.Ask("SubmitPracticeEntry", Player.Round(level, 500, "late"));
        Assert.Equal(before + 10, await Xp());

        async Task<int> Xp() => (int)(await mei.Call("AccountDetailsRequest"))["currency5"]!;
    }

    [Fact]
    public async Task Every_player_at_one_address_is_on_the_board()
    {
        await using var server = await TestServer.StartWithoutRobots();
        var players = await Task.WhenAll(Enumerable.Range(0, 30).Select(i => server.Join("pupil" + i, "203.0.113.5")));
        await Task.WhenAll(players.Select((player, i) => player.Play("reflex", 100 + i)));
        var elsewhere = await server.Join("phone", "198.51.100.7");
        var scores = Scores((await Board(elsewhere, 50, null))["leaderboard"]!);
        // The scores run from 100 to 129 and the board lists the highest first, hence the reversed
        // range. A player at another address sees all 30.
        Assert.Equal(Enumerable.Range(100, 30).Reverse(), scores);
    }

    [Fact]
    public async Task Robots_join_an_empty_board_and_a_careful_round_beats_them()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        var usual = TestServer.Pays("reflex").Usual;
        // A score of zero puts neither the player nor any robots on the board.
        await player.Play("reflex", 0);
        Assert.Empty(Scores((await Board(player, 50, null))["leaderboard"]!));
        for (var round = 0; round < 5; round++)
            await player.Play("reflex", usual / 5);
        var scores = Scores((await Board(player, 50, null))["leaderboard"]!);
        // The board holds nine robots and the player, who is last with a fifth of the usual score.
        // Five such rounds do not add up: the best one counts.
        Assert.Equal((10, usual / 5), (scores.Length, scores[^1]));
        Assert.All(scores[..^1], score => Assert.InRange(score, usual * 0.4, usual));
        // The robots stay at or below the usual score, so a player who reaches it comes first.
        await player.Play("reflex", usual);
        Assert.Equal(usual, Scores((await Board(player, 50, null))["leaderboard"]!)[0]);
        // Robots do not fill the board of a week in which nobody played.
        Assert.Empty(Scores((await Board(player, 50, null, previousWeek: true))["leaderboard"]!));
    }

    /// <summary>It counts as the game's highest possible score, and robots do not follow it.</summary>
    [Fact]
    public async Task An_impossible_score_does_not_hide_good_players()
    {
        await using var server = await TestServer.Start();
        var (cheat, honest) = (await server.Join("cheat"), await server.Join("phone"));
        foreach (var game in new[] { "counting", "racing-oval" })
        {
            var (usual, highest) = TestServer.Pays(game);
            // Each round reports the largest int, but the board shows the game's highest possible
            // score in its place.
            for (var round = 0; round < 3; round++)
                await cheat.Play(game, int.MaxValue);
            await honest.Play(game, usual);
            var scores = Scores((await Board(honest, 50, null, game: game))["leaderboard"]!);
            Assert.Equal([highest, usual], scores[..2]);
            // The robots stay below the honest player's usual score, although the cheat's entry is
            // far above it.
            Assert.All(scores[2..], score => Assert.InRange(score, usual * 0.4, usual - 1));
        }

        // A level made by a player may give any score. Robots still get usual scores of its stock game.
        server.Grow();
        var level = await GameLabTests.Publish(honest);
        await honest.Play(level, 1_000_000);
        var best = Scores((await Board(honest, 50, null, game: level))["leaderboard"]!);
        // Here the reported score stays as it is, because a made level has no known maximum. The
        // other three entries are robots.
        Assert.Equal((4, 1_000_000), (best.Length, best[0]));
        var brickbreaker = TestServer.Pays("brickbreaker").Usual;
        Assert.All(best[1..], score => Assert.InRange(score, brickbreaker * 0.4, brickbreaker));
    }

    [Fact]
    public async Task A_new_record_is_announced_with_the_best_of_the_week_and_the_players_rank()
    {
        await using var server = await TestServer.StartWithoutRobots();
        foreach (var i in Enumerable.Range(1, 3))
            await (await server.Join("phone" + i)).Play("reflex", 1000 * i);
        var player = await server.Join("phone");
        await player.OpenSocket();
        // The 300 is the score to beat, and 200 is lower and sets no record. The 400 does, so the
        // message names 300 as the previous record and 400 as the new one.
        await player.Play("reflex", 300);
        await player.Play("reflex", 200);
        await player.Play("reflex", 400);

        var record = await player.Pushed("MinigameRecord");

        Assert.Equal((300, 400), ((int)record["data"]!["previousRecord"]!, (int)record["data"]!["newRecord"]!));
        await player.Ask("AccountDetailsRequest");
        var info = (await player.Pushed("PlayerMinigameInfoUpdate"))["data"]!;
        Assert.Equal([3000, 2000, 1000, 400], info["weekly"]!.AsArray().Select(entry => (int)entry!["score"]!));
        // The three others have 3000, 2000 and 1000, so the player's 400 comes fourth.
        Assert.Equal(4, (int)info["weekly"]![3]!["rank"]!);
    }

    [Fact]
    public async Task A_tutorial_counts_for_all_levels_of_its_game()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        // Both levels belong to the game "skiing", so the two starts leave a single entry.
        foreach (var level in new[] { "skiing-village", "skiing-yeti" })
        {
            await player.Ask(
                "processEvent",
                new()
                {
                    ["eventName"] = "clientRound",
                    ["data"] = new JsonObject { ["action"] = "Start", ["miniGame"] = level },
                }
            );
        }
        var known = (await player.Ask("AccountDetailsRequest"))["tutorialInfo"]!.AsArray();
        Assert.Equal(["skiing"], known.Select(game => (string)game!));
    }

    [Fact]
    public async Task A_round_counts_once_and_a_video_doubles_it_once()
    {
        await using var server = await TestServer.Start();
        var (player, other) = (await server.Join("phone"), await server.Join("other"));
        JsonObject Round(string id) => Player.Round("reflex", 100, id);
        async Task<JsonObject> Video(Player player)
        {
            var start = new JsonObject { ["action"] = "Start", ["placement"] = "soloplay_double" };
            // The ticket ties the claim to the video that was started. It is cloned because a JSON
            // node can have only one parent, and this one still belongs to the reply.
            return new() { ["action"] = "Watched", ["ticket"] = (await player.Ask("RewardedVideo", start))["ticket"]!.DeepClone() };
        }
        // The event carries the round's id in "info", the same id that Round sends with the score.
        // That lets the server see that both mean one round.
        JsonObject Finished(string id) =>
            new()
            {
                ["eventName"] = "clientRound",
                ["data"] = new JsonObject
                {
                    ["action"] = "Complete",
                    ["gameMode"] = "Solo",
                    ["miniGame"] = "reflex",
                    ["info"] = id,
                    ["userScore"] = 100,
                },
            };
        async Task<int> Xp() => (int)(await player.Call("AccountDetailsRequest"))["currency5"]!;

        await player.Ask("processEvent", Finished("one"));
        // Four copies of one round arrive at the same time. The sum of the replies shows that one
        // of them paid 10 XP and the others nothing, even though the event for the round came
        // first.
        var replies = await Task.WhenAll(Enumerable.Range(0, 4).Select(_ => player.Ask("SubmitPracticeEntry", Round("one"))));
        Assert.Equal(10, replies.Sum(reply => (int)reply["xp"]!));
        Assert.Equal(10, await Xp());
        await player.Ask("SubmitPracticeEntry", Round("two"));
        // The other player has not played a round, so there is nothing for that video to double.
        var (video, none) = (await Video(player), await Video(other));
        // The video cannot be over yet.
        Assert.NotNull(await player.Refused("RewardedVideo", video.DeepClone().AsObject()));
        server.Clock.Ahead += TimeSpan.FromSeconds(6);
        // The same ticket is claimed four times at once. Two rounds gave 20 XP and the video adds
        // 10 for one of them, once, which makes 30.
        await Task.WhenAll(Enumerable.Range(0, 4).Select(_ => player.Ask("RewardedVideo", video.DeepClone().AsObject())));
        Assert.Equal(30, await Xp());

        // Round "two" sent its score before its event, and round "three" only its event. Each counts once.
        async Task<int> Played() =>
            (int)(await player.Ask("AccountDetailsRequest"))["profile"]!["basicGameStats"]!["allTime"]!["roundCount"]!;
        // Round "one" sent both its event and its score, and "two" only its score so far. That
        // makes two rounds, not three.
        Assert.Equal(2, await Played());
        await player.Ask("processEvent", Finished("two"));
        await player.Ask("processEvent", Finished("three"));
        Assert.Equal(3, await Played());
        // After a round the tutorial is not shown again.
        Assert.Equal(["reflex"], (await player.Ask("AccountDetailsRequest"))["tutorialInfo"]!.AsArray().Select(game => (string)game!));

        // A second video does not double the same round again, and a video without a round pays nothing.
        video = await Video(player);
        // The wait is over for both videos now, so the refusals below are not about time.
        server.Clock.Ahead += TimeSpan.FromSeconds(6);
        Assert.NotNull(await player.Refused("RewardedVideo", video));
        Assert.NotNull(await other.Refused("RewardedVideo", none));
        Assert.Equal(30, await Xp());
    }

    [Fact]
    public async Task A_day_of_offline_rounds_counts_but_invented_rounds_do_not()
    {
        await using var server = await TestServer.Start();
        var (player, cheat) = (await server.Join("phone"), await server.Join("cheat"));
        async Task<int> Xp(Player of) => (int)(await of.Call("AccountDetailsRequest"))["currency5"]!;
        // Sends rounds one after another and returns how many were refused. A failure other than
        // 429 ends the test, since the client would not keep the score for later.
        async Task<int> Send(Player from, int rounds)
        {
            var refused = 0;
            for (var i = 0; i < rounds; i++)
            {
                // With 429 the client keeps the score and retries later.
                var failure = await Player.Failure(() => from.Play("reflex", 100));
                Assert.True(failure is 0 or 429);
                refused += failure == 0 ? 0 : 1;
            }
            return refused;
        }

        // Of 300 rounds without any pause, 5 to 20 are accepted. At 10 XP each that gives the 50
        // to 200 XP checked next.
        Assert.InRange(await Send(cheat, 300), 280, 295);
        Assert.InRange(await Xp(cheat), 50, 200);
        Assert.NotNull(await cheat.Refused("SubmitPracticeEntry", new() { ["minigameKey"] = "reflex", ["msTaken"] = 100 }));

        server.Clock.Ahead = TimeSpan.FromDays(1);
        foreach (var each in new[] { player, cheat })
            each.Session = await each.Client.SessionRefreshAsync(each.Session);
        // A day offline leaves room for all 500 rounds, and each pays its 10 XP.
        Assert.Equal(0, await Send(player, 500));
        Assert.Equal(5000, await Xp(player));

        // At most an hour's rounds are saved up, however long the pause was.
        Assert.InRange(await Send(cheat, 1202), 470, 490);
        // The long series above let in 712 to 732 rounds, about one for every five seconds of an
        // hour. Half a minute therefore makes room for about six more: 5 to 8 of the next 20 pass.
        server.Clock.Ahead += TimeSpan.FromSeconds(30);
        Assert.InRange(await Send(cheat, 20), 12, 15);
    }

    [Fact]
    public async Task Ranks_and_pages_are_right_everywhere_on_the_board()
    {
        await using var server = await TestServer.StartWithoutRobots();
        var player = await server.Join("phone");
        await player.OpenSocket();
        await player.Play("reflex", 1234);
        string board;
        using (var database = server.OpenDatabase())
        {
            // A board's name is the game and the week. It has to match the current week of the
            // server's clock, or the inserted scores would land on a board that nobody asks for.
            board = $"reflex.{Velmora.Server.Boards.Week(server.Clock.GetUtcNow())}";
            // Many players have equal scores, some are deleted, and some improve. The order is by score, then by time.
            database.Run(
                $"""
                PRAGMA foreign_keys = ON;
                WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 2000)
                INSERT INTO player (id, pvp_id, created, coins, gems, replay_tokens) SELECT 'p' || i, 'x' || i, 0, 0, 0, 0 FROM n;
                INSERT INTO score
                    SELECT '{board}', id, (substr(id, 2) * 7919) % 3000 / 5 * 5, substr(id, 2) % 17 FROM player WHERE id LIKE 'p%';
                INSERT INTO leaving SELECT id, 1 FROM player WHERE id LIKE 'p%3';
                DELETE FROM player WHERE id LIKE 'p%3';
                UPDATE score SET score = score + 137 WHERE player LIKE 'p%7';
                """
            );
        }
        var expected = new List<string>();
        using (var database = server.OpenDatabase())
        using (var command = database.CreateCommand())
        {
            // A plain sort of all rows gives the expected order, and the server's pages are
            // compared with it. Equal scores go by time and then by player, so the order has no
            // ties. For example, p1 has 7919 % 3000 = 1919, cut to 1915, at time 1, and p7 has
            // 1430 + 137 = 1567 at time 7.
            command.CommandText = $"SELECT player FROM score WHERE board = '{board}' ORDER BY score DESC, at, player";
            using var reader = command.ExecuteReader();
            while (reader.Read())
                expected.Add(reader.GetString(0));
        }
        // Of 2000 inserted players the 200 whose number ends in 3 are deleted, and their scores go
        // with them. The player who joined makes 1801.
        Assert.Equal(1801, expected.Count);

        // The paging token is the offset as text. The list covers the start, the middle, a last
        // page with 6 records (1795), and offsets at or past the end, which must give an empty
        // list and no error.
        foreach (var offset in new[] { 0, 1, 57, 900, 1000, 1333, 1795, 1801, 5000 })
        {
            var records = (await Board(player, 10, offset.ToString()))["leaderboard"]!["records"]!.AsArray();
            Assert.Equal(expected.Skip(offset).Take(10), records.Select(entry => (string)entry!["userId"]!));
            Assert.Equal(Enumerable.Range(offset + 1, records.Count), records.Select(entry => (int)entry!["rank"]!));
        }
        // The update that came with the round is taken first. The next request then brings one
        // that knows the inserted scores.
        await player.Pushed("PlayerMinigameInfoUpdate");
        await player.Ask("AccountDetailsRequest");
        // The player's own entry is the last in the weekly list, after the best ones.
        var own = (await player.Pushed("PlayerMinigameInfoUpdate"))["data"]!["weekly"]!.AsArray()[^1]!;
        Assert.Equal((player.Id, expected.IndexOf(player.Id) + 1), ((string)own["userId"]!, (int)own["rank"]!));
    }

    /// <summary>
    /// A round pays 10 XP. Division 1 adds 5 percent and division 2 adds 10, while no division,
    /// division 0 and the unknown 99 add nothing.
    /// </summary>
    [Theory]
    [InlineData(null, 10)]
    [InlineData(0, 10)]
    [InlineData(1, 10)] // 10.5 is rounded to the even number
    [InlineData(2, 11)]
    [InlineData(99, 10)]
    public async Task The_division_sets_the_XP_bonus_whatever_the_client_reports(int? division, int xp)
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        using (var database = server.OpenDatabase())
            database.Run($"UPDATE player SET division = {division?.ToString() ?? "NULL"}");

        // The client asks for a multiplier of 900, which must not change the XP.
        await player.Ask("SetXPMultiplier", new() { ["newMultiplier"] = 900 });
        await player.Play("reflex", 100);

        var details = await player.Call("AccountDetailsRequest");
        Assert.Equal(xp, (int)details["currency5"]!);
        Assert.Equal(division, (int?)details["scriptData"]!["leagueData"]?["division"]);
        // A player without a division has none in leagueData, but the profile gives -1.
        Assert.Equal(division ?? -1, (int)details["scriptData"]!["profile"]!["leaguesDivision"]!);
    }

    [Fact]
    public async Task Levels_pay_their_reward_once()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        var before = (int)(await player.Call("AccountDetailsRequest"))["currency1"]!;

        for (var round = 0; round < 4; round++)
            await player.Play("reflex", 100);

        var details = await player.Call("AccountDetailsRequest");
        // Four rounds of 10 XP bring the player to level 2. The 30 coins are the whole gain, so
        // the rounds after reaching a level do not pay for it again.
        Assert.Equal(2, (int)details["scriptData"]!["profile"]!["iq"]!);
        Assert.Equal(before + 30, (int)details["currency1"]!);
    }

    [Fact]
    public async Task A_purchase_charges_once_and_not_at_all_when_the_coins_are_short()
    {
        // The test replaces the store's list, so it works on a copy and leaves the shipped records
        // as they are. GetFiles does not look into subfolders, so the inventory holds only the
        // reflex record written below.
        var records = Directory.CreateTempSubdirectory("velmora-records-").FullName;
        foreach (var file in Directory.GetFiles(ShippedRecords.Folder))
            File.Copy(file, Path.Combine(records, Path.GetFileName(file)));
        Directory.CreateDirectory(Path.Combine(records, "minigamesInventory"));
        await File.WriteAllTextAsync(Path.Combine(records, "minigamesInventory", "reflex.json"), """{"key":"reflex"}""");
        // The three assets cover the cases: "hat" costs coins, with the type as a number, "palace"
        // costs more than the player has, and "film" is unlocked by a video and cannot be bought.
        await File.WriteAllTextAsync(
            Path.Combine(records, "gameAssetStoreList.json"),
            """[{"key":"hat","unlockType":1,"unlockValue":150},{"key":"palace","unlockType":"coins","unlockValue":9000},{"key":"film","unlockType":"video","unlockValue":1}]"""
        );
        await using var server = await TestServer.Start(options => options with { RecordFolder = records });
        var player = await server.Join("phone");
        var coins = (int)(await player.Call("AccountDetailsRequest"))["currency1"]!;

        await player.Ask("MinigameRequest", Buy("hat"));
        // The second purchase of an owned asset succeeds without a charge, so only 150 coins are
        // gone in the end. The refused purchases below cost nothing either, and "moon" is not in
        // the list at all.
        await player.Ask("MinigameRequest", Buy("hat"));
        Assert.Contains("Not Enough Currency", await player.Refused("MinigameRequest", Buy("palace")));
        Assert.NotNull(await player.Refused("MinigameRequest", Buy("film")));
        Assert.NotNull(await player.Refused("MinigameRequest", Buy("moon")));

        Assert.Equal(coins - 150, (int)(await player.Call("AccountDetailsRequest"))["currency1"]!);
        var counters = await player.Ask(
            "MinigameRequest",
            new()
            {
                ["action"] = "GetDynamicDetails",
                ["params"] = new JsonObject { ["gameId"] = "reflex" },
            }
        );
        Assert.Equal("hat", (string)Assert.Single(counters["details"]!["unlockedAssets"]!.AsArray())!);
        Directory.Delete(records, recursive: true);
    }

    [Fact]
    public async Task Replays_end_with_the_last_token()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        var tokens = (int)(await player.Call("AccountDetailsRequest"))["currencies"]!["ReplayToken"]!;
        var request = new JsonObject { ["params"] = new JsonObject(), ["source"] = "Solo" };

        // Each replay takes one token, so as many succeed as the player had at the start. The next
        // one is refused.
        for (var i = 0; i < tokens; i++)
            Assert.Null(await player.Refused("ReplayMinigame", request.DeepClone().AsObject()));

        Assert.Contains("Not Enough Currency", await player.Refused("ReplayMinigame", request));
    }

    [Fact]
    public async Task Favorites_and_likes_are_kept_newest_first()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        foreach (
            var (action, game) in new[]
            {
                ("Add", "reflex"),
                ("Add", "counting"),
                ("Add", "reflex2"),
                ("Add", "reflex"),
                ("Remove", "counting"),
            }
        )
        {
            // A second between the steps gives each its own time, as the lists are ordered by it.
            server.Clock.Ahead += TimeSpan.FromSeconds(1);
            await player.Ask(
                "UpdateFavoriteMinigames",
                new()
                {
                    ["action"] = action,
                    ["params"] = new JsonObject { ["minigame"] = game },
                }
            );
            await player.Ask(
                "MinigameRequest",
                new()
                {
                    ["action"] = "Like",
                    ["params"] = new JsonObject { ["gameId"] = game, ["type"] = action },
                }
            );
        }

        var data = await player.Ask("AccountDetailsRequest");

        // Adding "reflex" again does not move it to the front. It keeps the place of its first
        // addition, before "reflex2", and "counting" is gone after its removal.
        Assert.Equal(["reflex2", "reflex"], data["profile"]!["favoriteGames"]!.AsArray().Select(key => (string)key!));
        Assert.Equal(["reflex2", "reflex"], data["likedGames"]!.AsArray().Select(key => (string)key!));

        // New favourites do not push out old ones.
        string[] more =
        [
            "whichsign",
            "cardmemory",
            "swipeme",
            "tipthescale",
            "colorcircle",
            "additionaddiction",
            "arcadesurvivor",
            "highorlow",
        ];
        foreach (var game in more)
        {
            server.Clock.Ahead += TimeSpan.FromSeconds(1);
            await player.Ask(
                "UpdateFavoriteMinigames",
                new()
                {
                    ["action"] = "Add",
                    ["params"] = new JsonObject { ["minigame"] = game },
                }
            );
        }
        data = await player.Ask("AccountDetailsRequest");
        // Eight more games come on top in reverse order of adding, and the two old ones remain at
        // the end: ten in all.
        Assert.Equal([.. more.Reverse(), "reflex2", "reflex"], data["profile"]!["favoriteGames"]!.AsArray().Select(key => (string)key!));

        // Returns the like counts of reflex, reflex2 and counting in one text, so that "2 1 0"
        // shows at a glance which count is wrong.
        async Task<string> Likes()
        {
            var counts = new List<int>();
            foreach (var game in new[] { "reflex", "reflex2", "counting" })
            {
                var request = new JsonObject
                {
                    ["action"] = "GetDynamicDetails",
                    ["params"] = new JsonObject { ["gameId"] = game },
                };
                counts.Add((int)(await player.Ask("MinigameRequest", request))["details"]!["likeCount"]!);
            }
            return string.Join(' ', counts);
        }
        var other = await server.Join("tablet");
        await other.Play("reflex", 100);
        await other.Ask(
            "MinigameRequest",
            new()
            {
                ["action"] = "Like",
                ["params"] = new JsonObject { ["gameId"] = "reflex", ["type"] = "Add" },
            }
        );
        Assert.Equal("2 1 0", await Likes());
        await other.Ask("DeleteAccount");
        // When an account is deleted its like goes too, so reflex falls from 2 to 1.
        Assert.Equal("1 1 0", await Likes());
    }

    [Fact]
    public async Task Lists_come_page_by_page_and_follow_the_tags_of_the_games()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        var keys = new List<string>();
        var request = new JsonObject
        {
            ["type"] = "FTUE",
            ["entries"] = 2,
            ["pagingToken"] = "",
        };
        JsonNode page;
        // Each reply's token is sent with the next request until the server says that there is no
        // more. The request is cloned each time, because it is changed and used again.
        do
        {
            page = (await player.Ask("ListMinigameRequest", request.DeepClone().AsObject()))["SurfacingLists"]![0]!;
            keys.AddRange(page["minigameKeys"]!.AsArray().Select(key => (string)key!));
            request["pagingToken"] = (string)page["pagingToken"]!;
        } while ((bool)page["more"]!);

        // There are more than two pages, and no game comes twice.
        Assert.True(keys.Count >= 5);
        // Distinct keeps the order of first appearance, so the lists are equal only if no game
        // came twice.
        Assert.Equal(keys.Distinct(), keys);
        var all = await player.Ask("ListMinigameRequest", new() { ["type"] = "All" });
        Assert.Equal("ForYou", (string)all["enabledCategories"]![0]!["key"]!);
        // The banner row stays, though its games are in the row of all games too. The player's own row stays, though it is empty.
        var rows = all["enabledLists"]!.AsArray().Select(list => (string)list!["key"]!).ToList();
        Assert.Contains("thisWeek", rows);
        // "featured" is the card above the lists, "thisWeek" a row. No game is in both.
        IEnumerable<string> Page(string key) =>
            all["SurfacingLists"]!.AsArray().Single(list => (string)list!["key"]! == key)!["minigameKeys"]!
                .AsArray()
                .Select(game => (string)game!);
        Assert.Empty(Page("featured").Intersect(Page("thisWeek")));
        Assert.Contains("MyCreations", rows);
        // Every tab has games.
        foreach (var tab in all["enabledCategories"]!.AsArray())
        {
            var type = (string)tab!["key"]!;
            var games = (await player.Ask("ListMinigameRequest", new() { ["type"] = type }))["SurfacingLists"]![0]![
                "minigameKeys"
            ]!.AsArray();
            Assert.NotEmpty(games);
        }
        var logic = (
            await player.Ask(
                "ListMinigameRequest",
                new()
                {
                    ["type"] = "g_logic",
                    ["subtype"] = "logic",
                    ["entries"] = 100,
                }
            )
        )["SurfacingLists"]![0]!["minigameKeys"]!.AsArray().Select(key => (string)key!).ToList();
        // The subtype selects by tag: "whichsign" has the tag "logic" and "reflex" does not.
        Assert.Contains("whichsign", logic);
        Assert.DoesNotContain("reflex", logic);
    }

    /// <summary>Looking for each tag in each game would delay all players for seconds.</summary>
    [Theory]
    [InlineData("Genre")]
    [InlineData("g_logic")]
    public async Task A_list_of_thousands_of_tags_is_empty(string type)
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        // The tag itself exists and has games, as the test above shows. The empty result therefore
        // comes from the number of tags, 2000 joined with slashes, and the reply is still a normal
        // one without an error.
        var request = new JsonObject { ["type"] = type, ["subtype"] = string.Join('/', Enumerable.Repeat("logic", 2000)) };

        Assert.Empty((await player.Ask("ListMinigameRequest", request))["SurfacingLists"]![0]!["minigameKeys"]!.AsArray());
    }

    /// <summary>
    /// The rows go from broken calls, such as an unknown name or invalid JSON, to well-formed ones
    /// with values that are not allowed. The photo addresses each break one rule: another scheme or
    /// host, a user part before the host, a path that climbs up, a query, a fragment or a
    /// backslash.
    /// </summary>
    [Theory]
    [InlineData("NoSuchCall", "{}")]
    [InlineData("AccountDetailsRequest", "[1]")]
    [InlineData("AccountDetailsRequest", "{not json")]
    [InlineData("SubmitPracticeEntry", """{"minigameKey":"chess","msTaken":1}""")]
    [InlineData("SubmitPracticeEntry", """{"minigameKey":"reflex","msTaken":-1}""")]
    [InlineData("SubmitPracticeEntry", """{"minigameKey":"reflex","msTaken":"many"}""")]
    [InlineData("SetStringDataToMyProfile", """{"key":"coins","value":"1000000"}""")]
    [InlineData("SetStringDataToMyProfile", """{"key":"photoUrl","value":"file:///etc/passwd"}""")]
    [InlineData("SetStringDataToMyProfile", """{"key":"photoUrl","value":"https://evil.example/zingwell/image/upload/v1/a.jpg"}""")]
    [InlineData("SetStringDataToMyProfile", """{"key":"photoUrl","value":"https://images.invalid@evil.example/zingwell/image/upload/a"}""")]
    [InlineData("SetStringDataToMyProfile", """{"key":"photoUrl","value":"https://images.invalid/zingwell/image/upload/../../../log"}""")]
    [InlineData("SetStringDataToMyProfile", """{"key":"photoUrl","value":"https://images.invalid/zingwell/image/upload/a.jpg?/b.jpg"}""")]
    [InlineData("SetStringDataToMyProfile", """{"key":"photoUrl","value":"https://images.invalid/zingwell/image/upload/a.jpg#/b.jpg"}""")]
    [InlineData("SetStringDataToMyProfile", """{"key":"photoUrl","value":"https://images.invalid/zingwell/image/upload/a.\\b.jpg"}""")]
    [InlineData("SetStringDataToMyProfile", """{"key":"country","value":"Atlantis"}""")]
    [InlineData("ChangeUserDetailsRequest", """{"newPassword":"short"}""")]
    [InlineData("ChangeUserDetailsRequest", """{"userName":"ann@example.com\r\nBcc: everyone@example.com"}""")]
    [InlineData("SocialConnect", """{"state":"Link","socialType":"Apple","requestDetails":"made.up.token"}""")]
    [InlineData("SocialConnect", """{"state":"Link","socialType":"Email","requestDetails":"ann@example.com"}""")]
    [InlineData("SocialConnect", """{"state":"Link","socialType":"Email","requestDetails":"\"\\ud800\""}""")]
    [InlineData("UpdateFavoriteMinigames", """{"action":"Explode","params":{"minigame":"reflex"}}""")]
    public async Task A_call_the_server_refuses_still_gets_a_normal_reply(string name, string payload)
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");

        // The call goes straight through the client because the payload has to arrive as written,
        // even when it is not JSON. RpcAsync must not throw here: the refusal is part of the
        // reply.
        var reply = JsonNode.Parse((await player.Client.RpcAsync(player.Session, name, payload)).Payload)!;

        Assert.NotNull(reply["error"]);
        // The refusal must say something of its own. A reply with "went wrong" fails the test.
        Assert.DoesNotContain("went wrong", reply["error"]!.ToJsonString());
    }

    /// <summary>
    /// Asks for one page of a game's weekly board. Without a token the page starts at the top, and
    /// with previousWeek it comes from the week before the server's current one.
    /// </summary>
    private static Task<JsonObject> Board(Player player, int entries, string? token, bool previousWeek = false, string game = "reflex") =>
        player.Ask(
            "MinigameRequest",
            new()
            {
                ["action"] = "GetLeaderboard",
                ["params"] = new JsonObject
                {
                    ["gameId"] = game,
                    ["entries"] = entries,
                    ["pagingToken"] = token,
                    ["previousWeek"] = previousWeek,
                },
            }
        );

    /// <summary>
    /// Keeps the order in which the server sent the records, so comparing the result also checks
    /// the sorting.
    /// </summary>
    private static int[] Scores(JsonNode board) => [.. board["records"]!.AsArray().Select(entry => (int)entry!["score"]!)];

    private static JsonObject Buy(string asset) =>
        new()
        {
            ["action"] = "PurchaseGameAsset",
            ["params"] = new JsonObject { ["gameId"] = "reflex", ["assetKey"] = asset },
        };
}
