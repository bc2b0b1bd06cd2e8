/*
 * Tests duels between two players, or a player and a robot, by sending "PingPongRequest" calls to
 * a server started for the test and checking the JSON it answers or pushes. The usual path is to
 * invite with CreateRelationship, pick a game, submit the first score, accept, submit the second
 * score and claim the reward; the helpers at the top wrap these steps. The state lives in the
 * server, so a JSON node that a test holds is a snapshot. Time passes by changing
 * server.Clock.Ahead, and after a jump of days a test renews the session or joins again before its
 * next call. Pushes are read one by one in the order they came, and the socket has to be open
 * first.
 */
using System.Text.Json.Nodes;
using Velmora.Server;

namespace Server.Tests;

public sealed class DuelTests
{
    /// <summary>
    /// Robot is the one that sends a new player the first invitation. Inviting it while that
    /// invitation is open accepts the invitation instead of making a second duel, so a test that
    /// needs another duel uses SecondRobot.
    /// </summary>
    private const string Robot = "b07000000000000000000001",
        SecondRobot = "b07000000000000000000002";

    private static Task<JsonObject> Duel(Player player, string action, JsonObject? parameters = null) =>
        player.Ask("PingPongRequest", Player.Action(action, parameters));

    /// <summary>
    /// Returns null when the server accepts the call, so Assert.Null means success here. An
    /// accepted call has its full effect, such as a new invitation.
    /// </summary>
    private static Task<string?> Refused(Player player, string action, JsonObject? parameters = null) =>
        player.Refused("PingPongRequest", Player.Action(action, parameters));

    /// <summary>
    /// Takes the first duel of an answer and throws when the list is empty. Tests with several
    /// duels must know which one comes first.
    /// </summary>
    private static JsonNode Of(JsonObject data) => data["relationships"]![0]!;

    /// <summary>
    /// Reads the id as a string and wraps it anew, because a JsonNode that already has a parent
    /// cannot be put into another object.
    /// </summary>
    private static JsonObject Named(JsonNode duel) => new() { ["relationshipId"] = (string)duel["relationshipId"]! };

    /// <summary>
    /// The score is left out only when it is null. A score of 0 is sent, which a test with a losing
    /// newcomer needs.
    /// </summary>
    private static JsonObject Turn(string game, int? score = null)
    {
        var turn = new JsonObject { ["pingPongGameId"] = game };
        if (score != null)
            turn["score"] = score;
        return turn;
    }

    private static JsonObject Choice(JsonNode duel, string game = "reflex") =>
        new()
        {
            ["relationshipId"] = (string)duel["relationshipId"]!,
            ["minigame"] = game,
            ["minigameGameType"] = "Stock",
        };

    /// <summary>
    /// Returns the id of the game that is now open in the duel. Picking again before the game is
    /// played returns the same id, even when another minigame is asked for, so this also serves to
    /// look up the open game.
    /// </summary>
    private static async Task<string> Pick(Player player, JsonNode duel, string game = "reflex") =>
        (string)(await Duel(player, "PickGame", Choice(duel, game)))["pingPongGames"]![0]!["pingPongGameId"]!;

    /// <summary>Plays the first turn. The opponent sees the invitation only after it.</summary>
    private static async Task<JsonNode> Play(Player player, JsonNode duel)
    {
        // The argument is evaluated first, so the game is picked before its score is submitted.
        await Duel(player, "SubmitScore", Turn(await Pick(player, duel), 5));
        return duel;
    }

    private static async Task<int> Coins(Player player) => (int)(await player.Call("AccountDetailsRequest"))["currency1"]!;

    private static async Task<int> Xp(Player player) => (int)(await player.Call("AccountDetailsRequest"))["currency5"]!;

    /// <summary>
    /// Takes the next push that was not read yet, including one that arrived before this call. A
    /// test that wants the second push therefore has to read the first one too.
    /// </summary>
    private static async Task<JsonNode> Pushed(Player player) => (await player.Pushed("PingPongUpdate"))["data"]!;

    private static async Task<JsonNode> Invite(Player from, Player to) =>
        Of(await Duel(from, "CreateRelationship", new() { ["opponentId"] = to.Id, ["placementId"] = "ChatPlay" }));

    /// <summary>
    /// Leaves the duel as a bare invitation: no game is picked and Ben has not accepted. Mei
    /// invited, so the first pick is hers.
    /// </summary>
    private static async Task<(Player Mei, Player Ben, JsonNode Duel)> Begin(TestServer server)
    {
        var (mei, ben) = (await server.Join("mei"), await server.Join("ben"));
        var duel = await Invite(mei, ben);
        return (mei, ben, duel);
    }

    /// <summary>Plays a game that Mei wins. Its rewards are not claimed yet.</summary>
    private static async Task<string> PlayOne(Player mei, Player ben, JsonNode duel)
    {
        // Accepting already works before the first turn is played, while declining is refused at
        // that point. With 700 against 600 Mei wins, which is worth 4 coins to her and 2 to Ben
        // once they claim.
        await Duel(ben, "AcceptRelationship", Named(duel));
        var game = await Pick(mei, duel);
        await Duel(mei, "SubmitScore", Turn(game, 700));
        await Duel(ben, "SubmitScore", Turn(game, 600));
        return game;
    }

    [Fact]
    public async Task All_invitations_with_a_played_turn_are_kept()
    {
        await using var server = await TestServer.Start();
        var teacher = await server.Join("teacher");
        // The players join at the same time, but the invitations below are sent one after another.
        var pupils = await Task.WhenAll(Enumerable.Range(0, 30).Select(i => server.Join("pupil" + i)));
        var invitations = new List<JsonNode>();
        foreach (var pupil in pupils)
            invitations.Add(await Invite(pupil, teacher));
        foreach (var (pupil, invitation) in pupils.Zip(invitations))
            await Play(pupil, invitation);

        // The page size of 50 is above the 30 invitations, so one page has to hold them all and no
        // paging token is followed.
        var seen = await Duel(teacher, "ListRelationships", new() { ["entries"] = 50 });
        // An invitation with a played turn has a game with exactly one score, the pupil's. A
        // dropped or replaced invitation would make the count smaller than 30.
        Assert.Equal(30, seen["pingPongGames"]!.AsArray().Count(game => game!["scores"]!.AsArray().Count == 1));
    }

    [Fact]
    public async Task After_twenty_unanswered_invitations_only_friends_and_robots_can_be_invited()
    {
        await using var server = await TestServer.Start();
        async Task<Player> Join(string name)
        {
            var player = await server.Join(name);
            // Players without a display name are not suggested as opponents, so without this step
            // Fan would be missing from the matches below.
            await player.Ask("ChangeUserDetailsRequest", new() { ["displayName"] = name });
            await player.Call("AccountDetailsRequest");
            return player;
        }
        Task<string?> Try(Player from, string to) => Refused(from, "CreateRelationship", new() { ["opponentId"] = to });
        var (mei, fan) = (await Join("Mei"), await Join("Fan"));
        // Following in one direction is enough: Fan follows Mei, and Mei can then invite Fan
        // beyond the limit.
        await fan.Follow(mei);
        var strangers = new List<Player>();
        // Twenty strangers use up the limit. The one at index 20 is refused first and invited
        // after an acceptance, and the one at index 21 is refused until the next day.
        for (var i = 0; i < 22; i++)
            strangers.Add(await Join("Stranger" + i));
        var invitations = new List<JsonNode>();
        foreach (var stranger in strangers[..20])
            invitations.Add(await Invite(mei, stranger));

        Assert.Contains("friends and robots", await Try(mei, strangers[20].Id));
        // Once the limit is reached, the suggestions must hold only opponents who can still be
        // invited. The loop below proves it by inviting each of them, the friend first.
        var suggested = (await mei.Ask("RequestPVPMatches"))["matches"]!.AsArray().Select(id => (string)id!).ToList();
        Assert.Equal(fan.Id, suggested[0]);
        Assert.Contains(Robot, suggested);
        foreach (var id in suggested)
            Assert.Null(await Try(mei, id));

        // An accepted invitation no longer counts: 20 - 1 = 19 are open, so one more fits and the
        // next is refused again. This also shows that the invitations just sent to Fan and the
        // robots were not counted, as they would have filled the free place.
        await Duel(strangers[0], "AcceptRelationship", Named(invitations[0]));
        Assert.Null(await Try(mei, strangers[20].Id));
        Assert.NotNull(await Try(mei, strangers[21].Id));
        // A little more than a day, after which the old invitations no longer use up the limit
        // although nobody answered them.
        server.Clock.Ahead = TimeSpan.FromDays(1.1);
        mei = await server.Join("Mei");
        Assert.Null(await Try(mei, strangers[21].Id));
    }

    [Fact]
    public async Task Picking_a_game_again_does_not_notify_the_opponent_again()
    {
        await using var server = await TestServer.Start();
        var (mei, ben, duel) = await Begin(server);
        // Ben has to accept first. Before that he is told of a game only when its first score is
        // in, and the push for the pick that this test counts would not come.
        await Duel(ben, "AcceptRelationship", Named(duel));
        await ben.OpenSocket();
        for (var i = 0; i < 5; i++)
            await Pick(mei, duel);
        // This is the sixth pick of the same game. Ben should get two pushes in all: one for the
        // first pick, without scores, and one for the score. A push for a repeated pick would be
        // read second and fail Assert.Single with its empty list.
        await Duel(mei, "SubmitScore", Turn(await Pick(mei, duel), 5));

        JsonArray Scores(JsonNode push) => push["pingPongGames"]![0]!["scores"]!.AsArray();
        Assert.Empty(Scores(await Pushed(ben)));
        Assert.Single(Scores(await Pushed(ben)));
    }

    [Fact]
    public async Task Two_players_play_a_week_against_each_other()
    {
        await using var server = await TestServer.Start();
        var (mei, ben, duel) = await Begin(server);
        // Both sockets are open before the first turn, so that no push of the week is missed.
        await mei.OpenSocket();
        await ben.OpenSocket();
        // Rewards are checked as differences from these amounts, so the test does not depend on
        // what a new player starts with.
        var (meiHad, benHad) = (await Coins(mei), await Coins(ben));

        // The invitation is pushed with the first score and the sender's profile.
        var first = await Pick(mei, duel);
        await Duel(mei, "SubmitScore", Turn(first, 700));
        var invitation = await Pushed(ben);
        Assert.Equal(700, (int)invitation["pingPongGames"]![0]!["scores"]![0]!["score"]!);
        Assert.Equal(mei.Id, (string?)invitation["players"]![0]!["id"]);
        Assert.True((bool)invitation["players"]![0]!["hasPingPongRelationship"]!);
        // Ben can see the invitation now but has not accepted it, so his score is refused. The
        // same call succeeds after the acceptance.
        Assert.NotNull(await Refused(ben, "SubmitScore", Turn(first, 900)));

        await Duel(ben, "AcceptRelationship", Named(duel));
        await Duel(ben, "SubmitScore", Turn(first, 900));
        // The first push tells Mei of the acceptance and is skipped. The second one carries the
        // decided game.
        await Pushed(mei);
        var decided = await Pushed(mei);
        Assert.Equal(ben.Id, (string?)decided["pingPongGames"]![0]!["winner"]);
        // The players take turns in picking. Mei picked the first game, so Ben picks the second
        // and Mei the third, whoever wins.
        Assert.Equal(ben.Id, (string?)Of(decided.AsObject())["nextGameSelector"]);
        await Duel(mei, "ClaimGameReward", Turn(first));
        await Duel(ben, "ClaimGameReward", Turn(first));
        Assert.Equal((meiHad + 2, benHad + 4), (await Coins(mei), await Coins(ben)));

        // Ben picks a game and surrenders: Mei wins without playing, and Ben gets no reward and pays 5 coins.
        var second = await Pick(ben, duel, "counting");
        await Duel(ben, "SurrenderGame", Turn(second));
        await Duel(ben, "ClaimGameReward", Turn(second));
        await Duel(mei, "ClaimGameReward", Turn(second));
        // Mei has 2 + 4 = 6 coins more than at the start, and Ben 4 - 5 = -1. His claim after
        // surrendering is accepted but adds nothing.
        Assert.Equal((meiHad + 6, benHad - 1), (await Coins(mei), await Coins(ben)));
        var third = await Pick(mei, duel);
        await Duel(mei, "SubmitScore", Turn(third, 10));
        await Duel(ben, "SubmitScore", Turn(third, 5));
        // The third game is not claimed yet, and still both have 20 XP. This fits 10 XP for each
        // of the two games that both played to the end, and none for the surrendered one.
        Assert.Equal((20, 20), (await Xp(mei), await Xp(ben)));

        // The week ends without a call, and players who are online get the result.
        server.Clock.Ahead = TimeSpan.FromDays(7);
        // Skips the pushes about games that Ben has not read, until the one with the week's result
        // comes.
        while ((await Pushed(ben))["completedWeeks"] == null) { }
        mei.Session = await mei.Client.SessionRefreshAsync(mei.Session);
        var list = await Duel(mei, "ListRelationships", new() { ["entries"] = 20 });
        // The running week comes first and the ended one second. The new week has no games and so
        // no rewards, while both players still have a reward waiting in the old one.
        var weeks = Of(list)["weeklyTracking"]!.AsArray();
        Assert.Empty(weeks[0]!["rewardAvailable"]!.AsArray());
        Assert.Equal(2, weeks[1]!["rewardAvailable"]!.AsArray().Count);
        // Player one is not necessarily the player who invited, so the test looks up which side
        // Mei is on. She has 2 wins, the surrendered game and the 10 against 5, and Ben has 1.
        var meiIsOne = (string?)Of(list)["playerOneId"] == mei.Id;
        Assert.Equal(2, (int)weeks[1]![meiIsOne ? "playerOneWinCount" : "playerTwoWinCount"]!);
        Assert.Equal(1, (int)weeks[1]![meiIsOne ? "playerTwoWinCount" : "playerOneWinCount"]!);

        var chat = await mei.Ask("ChatRequest", new() { ["action"] = "Messages", ["recipientId"] = ben.Id });
        // The chat message lists both players with their wins, sorted by id, so it does not depend
        // on who is asking. For ids a and b with 2 wins and 1 win it is "^^week:a:2:b:1". The
        // order is ordinal because a culture could sort the ids in another way.
        var wins = new[] { $"{mei.Id}:2", $"{ben.Id}:1" }.Order(StringComparer.Ordinal);
        Assert.Equal("^^week:" + string.Join(':', wins), (string?)chat["messages"]![0]!["chd"]);

        var games = await Duel(
            mei,
            "ListRelationshipGames",
            new()
            {
                ["relationshipId"] = (string)duel["relationshipId"]!,
                ["weekId"] = (string)weeks[1]!["weekId"]!,
                ["entries"] = 2,
            }
        );
        // The page has room for two of the week's three games, and the newest come first. The
        // token "2" continues after those two, where the first game is left.
        Assert.Equal([third, second], games["pingPongGames"]!.AsArray().Select(game => (string)game!["pingPongGameId"]!));
        Assert.Equal("2", (string?)games["pagingToken"]);

        var seen = Of(await Duel(mei, "ViewWeeklyRelationshipSummary", Named(duel)))["weeklyTracking"]!;
        // Viewing the summary takes Mei off the list of the old week and leaves Ben on it, since
        // each player looks at the result separately.
        Assert.Equal([ben.Id], seen[1]!["rewardAvailable"]!.AsArray().Select(id => (string)id!));
        var summary = list["completedWeeks"]![0]!;
        var coins = await Coins(mei);
        // The amount is read before the loop and compared after both rounds. The second claim must
        // succeed like the first and yet pay nothing more.
        for (var i = 0; i < 2; i++)
        {
            var claimed = await Duel(mei, "ClaimWeekReward", new() { ["weekStartTime"] = (long)summary["startTime"]! });
            Assert.Empty(claimed["completedWeeks"]!.AsArray());
            Assert.Equal(coins + (int)summary["reward"]!["coins"]!, await Coins(mei));
        }

        // A video doubles the reward, once.
        JsonObject Start() => new() { ["action"] = "Start", ["placement"] = "pingPong_doubleWeeklyReward" };
        var ticket = (string)(await mei.Ask("RewardedVideo", Start()))["ticket"]!;
        server.Clock.Ahead += TimeSpan.FromSeconds(9);
        // Doubling is a second payment of the same amount: if the weekly reward had 30 XP, the
        // video adds another 30.
        var xp = await Xp(mei);
        await mei.Ask("RewardedVideo", new() { ["action"] = "Watched", ["ticket"] = ticket });
        Assert.Equal(xp + (int)summary["reward"]!["xp"]!, await Xp(mei));
        Assert.NotNull(await mei.Refused("RewardedVideo", Start()));
    }

    /// <summary>A machine with an empty clock battery starts in another year until it gets the time from the internet.</summary>
    [Fact]
    public async Task A_week_is_announced_once_even_after_the_clock_was_set_back()
    {
        await using var server = await TestServer.Start();
        var (mei, ben, duel) = await Begin(server);
        await PlayOne(mei, ben, duel);
        // The week ends, then the clock falls back ten years, then it returns to the week's end.
        // On the second arrival the server could take the week for a newly ended one and announce
        // it again.
        foreach (var days in new[] { 7, -3650, 7 })
        {
            server.Clock.Ahead = TimeSpan.FromDays(days);
            await server.Restart();
            mei = await server.Join("mei");
            // The answer does not matter. The call makes the server work at the new time before
            // the clock moves on.
            await mei.Ask("SetXPMultiplier");
        }
        var chat = await mei.Ask("ChatRequest", new() { ["action"] = "Messages", ["recipientId"] = ben.Id });
        // The chat holds just the announcement of the week, so a repeated one would make this two.
        Assert.Single(chat["messages"]!.AsArray());
    }

    /// <summary>When two records cross, the client keeps the one with the later time.</summary>
    [Fact]
    public async Task Later_records_have_later_times_even_when_the_clock_is_set_back()
    {
        await using var server = await TestServer.Start();
        var (mei, ben, duel) = await Begin(server);
        var times = new List<(long Duel, long Game)>();
        // Runs an action with the clock one minute further back than before and notes the times of
        // the duel and of the last game in the answer, or 0 while there is no game. Times taken
        // straight from the clock would fall with each step.
        async Task Do(Player player, string action, JsonObject parameters)
        {
            server.Clock.Ahead -= TimeSpan.FromMinutes(1);
            var data = await Duel(player, action, parameters);
            var games = data["pingPongGames"]!.AsArray();
            times.Add(((long)Of(data)["lastUpdateTime"]!, games.Count == 0 ? 0 : (long)games[^1]!["lastUpdateTime"]!));
        }

        await Do(ben, "AcceptRelationship", Named(duel));
        await Do(mei, "PickGame", Choice(duel));
        // Asked without Do, so this call neither moves the clock nor adds an entry to the list.
        var game = (string)(await Duel(mei, "ListRelationships", new() { ["entries"] = 1 }))["pingPongGames"]![0]!["pingPongGameId"]!;
        await Do(mei, "SubmitScore", Turn(game, 5));
        await Do(ben, "SubmitScore", Turn(game, 6));
        await Do(ben, "MuteRelationship", Named(duel));
        await Do(ben, "UnmuteRelationship", Named(duel));
        // Distinct and Order together demand strictly rising times: with 5, 6, 6 the left side
        // would be 5, 6 and the comparison would fail. It runs before the claims, so only the six
        // actions so far have to give the duel a new time.
        Assert.Equal(times.Select(time => time.Duel).Distinct().Order(), times.Select(time => time.Duel));
        await Do(mei, "ClaimGameReward", Turn(game));
        await Do(ben, "ClaimGameReward", Turn(game));
        var games = times.Select(time => time.Game).ToList();
        // For games, equal times in a row are allowed, because muting and unmuting change the duel
        // but not the game.
        Assert.Equal(games.Order(), games);
        // The five times come from the pick, the two scores and the two claims. The acceptance
        // came before the first game and has the 0 that is filtered out.
        Assert.Equal(5, games.Where(time => time > 0).Distinct().Count());
    }

    /// <param name="byHand">Whether the operator's SQL client checks foreign keys; null when the player deletes the account.</param>
    [Theory]
    [InlineData(null)]
    [InlineData("ON")]
    [InlineData("OFF")]
    public async Task Deleting_a_player_ends_the_duels_and_pays_the_opponents(string? byHand)
    {
        await using var server = await TestServer.Start();
        var (mei, ben, duel) = await Begin(server);
        var game = await PlayOne(mei, ben, duel);
        await mei.OpenSocket();
        var coins = await Coins(mei);

        if (byHand == null)
        {
            await ben.Call("DeleteAccount");
        }
        else
        {
            // Deletes the row on a separate connection, behind the server's back. SQLite keeps the
            // foreign_keys setting for each connection, so with OFF the rows that refer to Ben
            // stay behind, and the server has to find and settle them by itself.
            using var database = server.OpenDatabase();
            database.Run($"PRAGMA foreign_keys = {byHand}; DELETE FROM player WHERE id = '{ben.Id}'");
        }

        Assert.True((bool)(await mei.Pushed("WalletUpdate"))["data"]!["settled"]!);
        // Mei opened her socket after the game was played, so the removal is the first duel push
        // she reads.
        Assert.Equal([(string)duel["relationshipId"]!], (await Pushed(mei))["removedRelationships"]!.AsArray().Select(id => (string)id!));
        // 4 coins for the game, and 7 for the week so far.
        Assert.Equal(coins + 4 + 7, await Coins(mei));
        // The 4 coins were already paid when the duel ended. If the game could still be claimed,
        // Mei would be paid twice.
        Assert.NotNull(await Refused(mei, "ClaimGameReward", Turn(game)));
    }

    [Fact]
    public async Task An_unclaimed_weekly_reward_stays_when_an_opponent_is_deleted()
    {
        await using var server = await TestServer.Start();
        var (mei, ben, first) = await Begin(server);
        var eva = await server.Join("eva");
        // Mei wins against both opponents. A won week is worth 7 coins for each duel, which makes
        // the 14 expected below.
        foreach (var (opponent, duel) in new[] { (ben, first), (eva, await Invite(mei, eva)) })
        {
            var game = await Pick(mei, duel);
            await Duel(mei, "SubmitScore", Turn(game, 700));
            await Duel(opponent, "AcceptRelationship", Named(duel));
            await Duel(opponent, "SubmitScore", Turn(game, 600));
        }
        // Single throws unless exactly one ended week is waiting, so a week that is ended twice
        // but listed as two would also fail here.
        async Task<int> Reward()
        {
            mei.Session = await mei.Client.SessionRefreshAsync(mei.Session);
            return (int)
                (await Duel(mei, "ListRelationships", new() { ["entries"] = 20 }))["completedWeeks"]!.AsArray().Single()!["reward"]![
                    "coins"
                ]!;
        }

        // The clock is ahead for a moment and ends the week too early. At its real end the reward is computed again.
        server.Clock.Ahead = TimeSpan.FromDays(7);
        Assert.Equal(14, await Reward());
        server.Clock.Ahead = default;
        // This waits in real time. The server ends weeks without being called, so it needs a
        // moment to notice that the clock is back before Ben's account is deleted in the reopened
        // week.
        await Task.Delay(TimeSpan.FromSeconds(2.5), TestContext.Current.CancellationToken);
        await ben.Call("DeleteAccount");
        server.Clock.Ahead = TimeSpan.FromDays(7);
        await Task.Delay(TimeSpan.FromSeconds(2.5), TestContext.Current.CancellationToken);
        // Still 7 for Ben and 7 for Eva. If the second computation counted only the duels that are
        // left, the reward would be 7.
        Assert.Equal(14, await Reward());
    }

    [Fact]
    public async Task Duels_still_count_after_a_wrong_clock_has_ended_their_week()
    {
        await using var server = await TestServer.Start();
        var (mei, ben, duel) = await Begin(server);
        async Task<int> Reward()
        {
            ben.Session = await ben.Client.SessionRefreshAsync(ben.Session);
            JsonNode? week;
            // Asks until the ended week appears, because the server ends it in its own time after
            // the clock moves. SingleOrDefault gives null for no week and throws for more than
            // one.
            do week = (await Duel(ben, "ListRelationships", new() { ["entries"] = 20 }))["completedWeeks"]!.AsArray().SingleOrDefault();
            while (week == null);
            return (int)week["reward"]!["coins"]!;
        }

        var game = await Pick(mei, duel);
        await Duel(mei, "SubmitScore", Turn(game, 700));
        await Duel(ben, "AcceptRelationship", Named(duel));
        await Duel(ben, "SubmitScore", Turn(game, 600));
        server.Clock.Ahead = TimeSpan.FromDays(7);
        // Ben lost the one game, 600 against 700, and the loser of a week gets 2 coins.
        Assert.Equal(2, await Reward());

        server.Clock.Ahead = default;
        await Task.Delay(TimeSpan.FromSeconds(2.5), TestContext.Current.CancellationToken);
        // Ben wins both games: he picks the first and scores 600 against 1100 - 600 = 500, then
        // Mei picks and scores 500 against his 1100 - 500 = 600. The week then stands at 2 to 1
        // for him.
        foreach (var (first, second, score) in new[] { (ben, mei, 600), (mei, ben, 500) })
        {
            game = await Pick(first, duel);
            await Duel(first, "SubmitScore", Turn(game, score));
            await Duel(second, "SubmitScore", Turn(game, 1100 - score));
        }
        server.Clock.Ahead = TimeSpan.FromDays(7);
        // With the two later games Ben has won the week and gets 7 coins instead of 2. If the week
        // had stayed closed after the wrong clock, he would still have 2.
        Assert.Equal(7, await Reward());
    }

    /// <summary>A call that blocks all others until the test ends it.</summary>
    [Service]
    internal sealed class Hold : ICalls
    {
        /// <summary>
        /// Starts at 0, so a Hold call waits until End adds a permit. It is static so that the test
        /// can reach it without the instance that the server uses.
        /// </summary>
        private static readonly SemaphoreSlim _ended = new(0);

        /// <summary>
        /// Takes the number of waiting calls, since one permit lets one call go on. A permit too
        /// many would stay and let a later Hold call pass without waiting.
        /// </summary>
        public static void End(int calls) => _ended.Release(calls);

        public void AddTo(Functions functions) =>
            functions.Add(
                "Hold",
                _ =>
                {
                    // The wait has a limit, and the call answers normally when it runs out, so a
                    // test that fails before calling End does not block the server for good.
                    _ended.Wait(TestServer.Patience);
                    return Reply.Done;
                }
            );
    }

    [Fact]
    public async Task A_call_that_waits_while_the_week_ends_counts_for_the_next_week()
    {
        await using var server = await TestServer.Start();
        // Ten minutes before the running week ends, whatever day the test runs on. For a week that
        // starts at time S this is S plus 6 days, 23 hours and 50 minutes.
        var saturday = DateTimeOffset.FromUnixTimeMilliseconds(DuelWeeks.Start(server.Clock.GetUtcNow())).AddDays(7).AddMinutes(-10);
        server.Clock.Ahead = saturday - server.Clock.GetUtcNow();
        var (mei, ben, duel) = await Begin(server);
        // Ann and Tom have addresses of their own, so that Ann's two held calls do not take the
        // places of Tom's call.
        var (ann, tom) = (await server.Join("ann", "198.51.100.1"), await server.Join("tom", "198.51.100.2"));
        var game = await Pick(mei, duel);
        await Duel(mei, "SubmitScore", Turn(game, 700));
        await Duel(ben, "AcceptRelationship", Named(duel));

        // Two calls of an address run at once, so two block the database.
        var held = new[] { ann.Ask("Hold"), ann.Ask("Hold") };
        await Task.Delay(300, TestContext.Current.CancellationToken);
        // Not awaited, because the call cannot finish while the Hold calls block the database. The
        // pauses around it let each call reach the server before the next step, which fixes their
        // order.
        var last = Duel(ben, "SubmitScore", Turn(game, 600));
        await Task.Delay(300, TestContext.Current.CancellationToken);
        // Moves from ten minutes before the end of the week to ten minutes after it. Ben's score
        // thus arrives in the old week and is handled in the new one.
        server.Clock.Ahead += TimeSpan.FromMinutes(20);
        // Another call that arrives after the week has ended and waits together with Ben's score,
        // so the end of the week and the score are handled close to each other.
        var next = tom.Ask("SetXPMultiplier");
        await Task.Delay(300, TestContext.Current.CancellationToken);
        Hold.End(held.Length);
        await Task.WhenAll([.. held, last, next]);

        server.Clock.Ahead += TimeSpan.FromDays(7);
        // Mei won with 700 against 600 and gets 7 coins, Ben gets 2. Single shows that the game
        // was counted in one week: the earlier week had no decided game and gives no result of its
        // own.
        foreach (var (player, coins) in new[] { (mei, 7), (ben, 2) })
        {
            player.Session = await player.Client.SessionRefreshAsync(player.Session);
            var week = (await Duel(player, "ListRelationships", new() { ["entries"] = 20 }))["completedWeeks"]!.AsArray().Single();
            Assert.Equal(coins, (int)week!["reward"]!["coins"]!);
        }
    }

    [Fact]
    public async Task Retried_calls_count_once()
    {
        await using var server = await TestServer.Start();
        var (mei, ben, duel) = await Begin(server);
        // Sends the same call twice, as a client does when an answer gets lost, and demands the
        // same games in both answers. The second call gets a clone, since a JsonNode that is
        // already part of one request cannot be added to another.
        async Task<JsonObject> Twice(Player player, string action, JsonObject parameters)
        {
            var first = await Duel(player, action, parameters);
            var second = await Duel(player, action, (JsonObject)parameters.DeepClone());
            Assert.Equal(first["pingPongGames"]?.ToJsonString(), second["pingPongGames"]?.ToJsonString());
            return second;
        }

        // Begin has already invited Ben, so these are the second and third invitations to him.
        // They must lead to the same duel, which the test goes on using.
        await Twice(mei, "CreateRelationship", new() { ["opponentId"] = ben.Id });
        var game = (string)(await Twice(mei, "PickGame", Choice(duel)))["pingPongGames"]![0]!["pingPongGameId"]!;
        // Picking another game after seeing the puzzle returns the first one.
        Assert.Equal(game, await Pick(mei, duel, "counting"));
        await Twice(mei, "SubmitScore", Turn(game, 5));
        await Twice(ben, "AcceptRelationship", Named(duel));
        await Twice(ben, "SubmitScore", Turn(game, 5));
        // The game is a draw at 5 to 5, so the coins of both players are added up. A draw pays 6
        // in all, as much as the 4 and 2 of a decided game.
        var coins = await Coins(mei) + await Coins(ben);
        await Twice(mei, "ClaimGameReward", Turn(game));
        await Twice(ben, "ClaimGameReward", Turn(game));
        Assert.Equal(coins + 6, await Coins(mei) + await Coins(ben));
        Assert.Equal((10, 10), (await Xp(mei), await Xp(ben)));
        var next = await Pick(ben, duel);
        await Twice(ben, "SurrenderGame", Turn(next));
        // 6 coins from the first game minus 5 for surrendering, charged once. Mei has not claimed
        // her win, so its coins are missing here.
        Assert.Equal(coins + 1, await Coins(mei) + await Coins(ben));

        // A withdrawn or declined invitation is deleted for both players, who can then invite each other again.
        var cleo = await server.Join("cleo");
        var invitation = await Invite(mei, cleo);
        // Surrendering the game of an invitation that nobody has accepted withdraws it. The
        // repeated call finds nothing left to delete and must still be answered without an error.
        await Twice(mei, "SurrenderGame", Turn(await Pick(mei, invitation)));
        // The new duel of the same two players is reached through the old node below, so the test
        // relies on its having the same relationshipId as the withdrawn one.
        await Invite(mei, cleo);
        // Cleo does not see the invitation yet, and Mei may be playing the first turn.
        Assert.NotNull(await Refused(cleo, "DeclineRelationship", Named(invitation)));
        await Play(mei, invitation);
        await mei.OpenSocket();
        await Twice(cleo, "DeclineRelationship", Named(invitation));
        Assert.Equal((string?)invitation["relationshipId"], (string?)(await Pushed(mei))["removedRelationships"]![0]);
        // Cleo can invite only if the declined duel left nothing behind on either side.
        await Invite(cleo, mei);
    }

    [Fact]
    public async Task An_unplayed_invitation_is_not_replaced_within_an_hour()
    {
        await using var server = await TestServer.Start();
        var (mei, ben) = (await server.Join("mei"), await server.Join("ben"));
        var game = await Pick(mei, await Invite(mei, ben));
        // Stays below the hour during which Mei may still be playing her first turn. Ben cannot
        // see her invitation, so his own is refused rather than joined with hers, and Mei's score
        // afterwards proves that her game survived.
        server.Clock.Ahead += TimeSpan.FromMinutes(50);
        Assert.NotNull(await Refused(ben, "CreateRelationship", new() { ["opponentId"] = mei.Id }));
        await Duel(mei, "SubmitScore", Turn(game, 5));
    }

    [Fact]
    public async Task Calls_of_other_players_or_out_of_turn_are_refused()
    {
        await using var server = await TestServer.Start();
        var (mei, ben, duel) = await Begin(server);
        var eve = await server.Join("eve");
        Assert.NotNull(await Refused(mei, "CreateRelationship", new() { ["opponentId"] = mei.Id }));
        Assert.NotNull(await Refused(mei, "CreateRelationship", new() { ["opponentId"] = "nobody" }));
        // The first pick belongs to Mei, who invited, and Ben has not accepted either.
        Assert.NotNull(await Refused(ben, "PickGame", Choice(duel)));
        Assert.NotNull(await Refused(mei, "PickGame", Choice(duel, "no game")));
        // The player who invited cannot decline. Mei would withdraw the invitation with
        // SurrenderGame instead.
        Assert.NotNull(await Refused(mei, "DeclineRelationship", Named(duel)));
        var game = await Pick(mei, duel);
        // The same three calls are refused for two reasons: Eve is not part of the duel, and Ben
        // is but has not accepted it.
        foreach (var action in new[] { "SubmitScore", "SurrenderGame", "ClaimGameReward" })
        {
            Assert.NotNull(await Refused(eve, action, Turn(game, 5)));
            Assert.NotNull(await Refused(ben, action, Turn(game, 5)));
        }
        foreach (var action in new[] { "AcceptRelationship", "DeclineRelationship", "MuteRelationship", "ViewWeeklyRelationshipSummary" })
            Assert.NotNull(await Refused(eve, action, Named(duel)));
        Assert.NotNull(await Refused(mei, "SubmitScore", Turn(game, -1)));
        // The game has no scores yet, so there is no winner and nothing to claim.
        Assert.NotNull(await Refused(mei, "ClaimGameReward", Turn(game)));
        Assert.NotNull(await Refused(mei, "ClaimWeekReward", new() { ["weekStartTime"] = 0 }));
        // None of Eve's refused calls may have made her part of a duel.
        Assert.Empty((await Duel(eve, "ListRelationships", new() { ["entries"] = 20 }))["relationships"]!.AsArray());
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public async Task A_removed_game_is_taken_out_of_duels_unless_its_record_only_has_an_error(bool typingError)
    {
        await using var server = await TestServer.Start();
        var (mei, ben, duel) = await Begin(server);
        await Duel(mei, "SubmitScore", Turn(await Pick(mei, duel), 700));
        // Works on a copy of the records, so that deleting or damaging one does not touch the
        // files other tests read.
        var records = server.CopyRecords();
        var record = Path.Combine(records, "minigamesInventory", "reflex.json");
        if (typingError)
            await File.AppendAllTextAsync(record, "}");
        else
            File.Delete(record);

        await server.Restart(options => options with { RecordFolder = records });

        mei = await server.Join("mei");
        var found = Of(await Duel(mei, "ListRelationships", new() { ["entries"] = 10 }));
        // The running game survives the typing error and is gone after the deletion. In both cases
        // Mei is still the one to pick, so she does not lose her turn with the removed game.
        Assert.Equal(typingError, (string?)found["activePingPongGameId"] != null);
        Assert.Equal(mei.Id, (string?)found["nextGameSelector"]);
        // After the removal Mei has to be able to pick another game and play it in the same duel.
        if (!typingError)
            await Duel(mei, "SubmitScore", Turn(await Pick(mei, found, "reflex2"), 700));
    }

    [Fact]
    public async Task A_nudge_reaches_the_opponent_once_a_day_unless_muted()
    {
        await using var server = await TestServer.Start();
        var (mei, ben, duel) = await Begin(server);
        JsonObject Nudge(Player at) => new() { ["opponentId"] = at.Id };
        await Duel(ben, "AcceptRelationship", Named(duel));
        await Duel(mei, "SubmitScore", Turn(await Pick(mei, duel), 5));
        // More than a week without a change, so that the client would hide the duel if the nudge
        // did not renew it.
        server.Clock.Ahead = TimeSpan.FromDays(8);
        (mei, ben) = (await server.Join("mei"), await server.Join("ben"));
        await ben.OpenSocket();
        await mei.Ask("PokePlayer", Nudge(ben));
        // The client hides duels without a change for a week. The nudge changes this one.
        var shown = Of(await Duel(ben, "ListRelationships", new() { ["entries"] = 1 }));
        // The duel's time may differ from the server's clock by at most 60,000 ms, which is one
        // minute. Without the nudge it would be eight days old.
        Assert.Equal(server.Clock.GetUtcNow().ToUnixTimeMilliseconds(), (double)shown["lastUpdateTime"]!, 60_000.0);
        Assert.Equal(mei.Id, (string?)(await ben.Pushed("Poke"))["data"]!["playerId"]);
        Assert.NotNull(await mei.Refused("PokePlayer", Nudge(ben)));
        // Mei has played her turn and Ben has not, so there is nothing for Ben to remind her of.
        Assert.NotNull(await ben.Refused("PokePlayer", Nudge(mei)));
        Assert.True((bool)Of(await Duel(ben, "MuteRelationship", Named(duel)))["muted"]!);
        // Muting belongs to one player: Ben sees the duel as muted, and Mei does not.
        Assert.False((bool)Of(await Duel(mei, "ListRelationships", new() { ["entries"] = 1 }))["muted"]!);
        // After unmuting, the client shows the duel again, however long it was muted.
        server.Clock.Ahead = TimeSpan.FromDays(17);
        ben = await server.Join("ben");
        shown = Of(await Duel(ben, "UnmuteRelationship", Named(duel)));
        Assert.False((bool)shown["muted"]!);
        Assert.Equal(server.Clock.GetUtcNow().ToUnixTimeMilliseconds(), (double)shown["lastUpdateTime"]!, 60_000.0);
    }

    [Fact]
    public async Task A_nudge_shows_an_old_invitation_again()
    {
        await using var server = await TestServer.Start();
        var (mei, ben, duel) = await Begin(server);
        await Play(mei, duel);
        server.Clock.Ahead = TimeSpan.FromDays(9);
        (mei, ben) = (await server.Join("mei"), await server.Join("ben"));
        await mei.Ask("PokePlayer", new() { ["opponentId"] = ben.Id });
        var shown = (double)Of(await Duel(ben, "ListRelationships", new() { ["entries"] = 1 }))["lastUpdateTime"]!;
        // 86,400,000 ms are one day, so the age in days must round to 0. Without the nudge the
        // invitation would be 9 days old. Ben has not accepted it, which shows that a nudge works
        // for open invitations too.
        Assert.Equal(0, Math.Round((server.Clock.GetUtcNow().ToUnixTimeMilliseconds() - shown) / 86_400_000));
    }

    [Fact]
    public async Task A_long_list_comes_in_pages_without_gaps()
    {
        await using var server = await TestServer.Start();
        var mei = await server.Join("mei");
        for (var i = 0; i < 7; i++)
            await Invite(mei, await server.Join("other" + i));
        var found = new List<string>();
        string? token = null;
        do
        {
            // The first request has a null token and gets the first page. Seven duels in pages of
            // three come as 3, 3 and 1, and the last page has no token, which ends the loop.
            var page = await Duel(mei, "ListRelationships", new() { ["entries"] = 3, ["pagingToken"] = token });
            found.AddRange(page["relationships"]!.AsArray().Select(duel => (string)duel!["relationshipId"]!));
            token = (string?)page["pagingToken"];
        } while (token != null);
        // Comparing both numbers finds gaps and overlaps: a skipped duel makes the first less than
        // 7, and a repeated one makes it differ from the second.
        Assert.Equal((7, 7), (found.Count, found.Distinct().Count()));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public async Task Robots_invite_players_with_few_duels_once_a_day(bool findsTheFirstAlone)
    {
        await using var server = await TestServer.Start();
        var mei = await server.Join("mei");
        // Moves the clock on by the given days and returns how many duels the client would show.
        // Calling it with 0 days checks that nothing more is added on the same day. The checks
        // inside run on each call.
        async Task<int> InTheMorning(double days)
        {
            server.Clock.Ahead += TimeSpan.FromDays(days);
            mei.Session = await mei.Client.SessionRefreshAsync(mei.Session);
            // No two robots send the same notification.
            var robots = (await mei.Ask("AccountDetailsRequest"))["playerBotData"]!.AsObject();
            // Drops the part before the colon and compares only the text after it, so two robots
            // with the same text under different names would be found.
            var lines = robots.Select(robot => ((string)robot.Value!["notificationContent"]![0]!).Split(": ")[1]).ToList();
            Assert.Equal(lines.Distinct(), lines);
            var duels = await Duel(mei, "ListRelationships", new() { ["entries"] = 20 });
            // Each robot picked another game.
            var games = duels["pingPongGames"]!.AsArray().Select(game => (string)game!["minigame"]!).ToList();
            Assert.Equal(games.Distinct(), games);
            // The client shows only duels that changed in the last week.
            var oldest = (server.Clock.GetUtcNow() - TimeSpan.FromDays(7)).ToUnixTimeMilliseconds();
            return duels["relationships"]!.AsArray().Count(duel => (long)duel!["lastUpdateTime"]! >= oldest);
        }

        // Robots do not invite before the first round.
        Assert.Equal(0, await InTheMorning(1));
        // In this variant the player invites the robot before playing a round. The robot must not
        // add a second duel of its own, so the expected numbers are the same in both variants.
        if (findsTheFirstAlone)
            await Duel(mei, "CreateRelationship", new() { ["opponentId"] = Robot });
        await mei.Ask(
            "SubmitPracticeEntry",
            new()
            {
                ["minigameKey"] = "reflex",
                ["msTaken"] = 900,
                ["roundId"] = "first",
            }
        );
        Assert.Equal(1, await InTheMorning(0));
        // The next day brings two more robots and the day after one more, while a second look on
        // the same day brings none. At four duels the robots stop, so the last day adds nothing.
        Assert.Equal(3, await InTheMorning(1));
        Assert.Equal(3, await InTheMorning(0));
        Assert.Equal(4, await InTheMorning(1));
        Assert.Equal(4, await InTheMorning(1));
        // After a long absence the hidden duels are shown again.
        Assert.Equal(4, await InTheMorning(20));
    }

    [Fact]
    public async Task The_first_robot_invites_after_the_first_round_and_plays_on_like_a_player()
    {
        await using var server = await TestServer.Start();
        var mei = await server.Join("mei");
        await mei.OpenSocket();
        await mei.Ask(
            "SubmitPracticeEntry",
            new()
            {
                ["minigameKey"] = "counting",
                ["msTaken"] = 2000,
                ["roundId"] = "first",
            }
        );

        var invitation = await Pushed(mei);
        var duel = Of(invitation.AsObject());
        var game = invitation["pingPongGames"]![0]!;
        // The robot picks the game the player has just practised, not one that is new to her.
        Assert.Equal((Robot, "counting"), ((string?)game["playerSelected"], (string?)game["minigame"]));
        Assert.InRange((int)game["scores"]![0]!["score"]!, 500, 2600);
        await Duel(mei, "AcceptRelationship", Named(duel));

        // A player can also invite the robot instead of accepting its invitation.
        var ben = await server.Join("ben");
        await ben.Ask(
            "SubmitPracticeEntry",
            new()
            {
                ["minigameKey"] = "reflex",
                ["msTaken"] = 100,
                ["roundId"] = "first",
            }
        );
        Assert.Single((await Duel(ben, "ListRelationships", new() { ["entries"] = 5 }))["relationships"]!.AsArray());
        var own = Of(await Duel(ben, "CreateRelationship", new() { ["opponentId"] = Robot }));
        // Ben's invitation meets the robot's open one and counts as accepting it: both players are
        // listed as accepted and Ben may pick next.
        Assert.Equal((ben.Id, 2), ((string?)own["nextGameSelector"], own["acceptedPlayerIds"]!.AsArray().Count));

        // Each round decides two games, the robot's and Mei's, so 60 rounds make the 120 results
        // counted below. The clock moves only 60 * 30 seconds, half an hour in all.
        for (var i = 0; i < 60; i++)
        {
            // The player answers the robot's game and picks the next one. The robot then answers and picks again, each within 15 seconds.
            await Duel(mei, "SubmitScore", Turn((string)game["pingPongGameId"]!, 2000));
            await Duel(mei, "SubmitScore", Turn(await Pick(mei, duel, "reflex"), 2000));
            await NextMove();
            await NextMove();
        }
        var profiles = await mei.Ask("PlayerProfiles", new() { ["playerIDs"] = mei.Id });
        var stats = profiles["profiles"]![0]!["basicGameStats"]!["allTime"]!;
        Assert.Equal(120, (int)stats["pvpWon"]! + (int)stats["pvpLost"]!);
        // The robot's scores vary, so the range is wide: Mei wins between 50 and 110 of 120, often
        // enough to enjoy it but not every time.
        Assert.InRange((int)stats["pvpWon"]!, 50, 110);

        async Task NextMove()
        {
            server.Clock.Ahead += TimeSpan.FromSeconds(15);
            // Replaces the shared game variable. After two moves it holds the game that the robot
            // has picked and played, which the next round answers.
            game = (await Duel(mei, "ListRelationships", new() { ["entries"] = 1 }))["pingPongGames"]![0]!;
        }
    }

    [Fact]
    public async Task A_new_player_wins_the_first_duel_with_a_usual_score()
    {
        await using var server = await TestServer.Start();
        // Robots' scores vary, so one lucky duel would prove little. Twelve newcomers make a robot
        // that is too strong much more likely to be noticed.
        for (var i = 0; i < 12; i++)
        {
            var newcomer = await server.Join($"newcomer {i}");
            await newcomer.Play("counting", 4000);
            var invitation = (await Duel(newcomer, "ListRelationships", new() { ["entries"] = 1 }))["pingPongGames"]![0]!;
            // The robot's one score must be below the 4000 that the newcomer has just reached, so
            // playing as usual wins.
            Assert.InRange((int)invitation["scores"]!.AsArray().Single()!["score"]!, 1000, 3500);

            // The player also wins a duel in which the player picks the game.
            var other = Of(await Duel(newcomer, "CreateRelationship", new() { ["opponentId"] = SecondRobot }));
            await Duel(newcomer, "SubmitScore", Turn(await Pick(newcomer, other, "counting"), 3000));
            server.Clock.Ahead += TimeSpan.FromMinutes(1);
            var games = (await Duel(newcomer, "ListRelationships", new() { ["entries"] = 5 }))["pingPongGames"]!.AsArray();
            // Two scores mark the game that the robot has answered. Its own invitation still has
            // one, so Single finds just the other duel.
            var answered = games.Single(game => game!["scores"]!.AsArray().Count == 2)!["scores"]!.AsArray();
            // The highest of the two scores is the newcomer's 3000, so the robot did not beat it.
            Assert.Equal(3000, answered.Max(turn => (int)turn!["score"]!));
        }
    }

    [Fact]
    public async Task A_failed_robot_move_is_retried_and_does_not_delay_others()
    {
        await using var server = await TestServer.Start();
        var (mei, ben) = (await server.Join("mei"), await server.Join("ben"));
        async Task<string> Challenge(Player player)
        {
            var duel = Of(await Duel(player, "CreateRelationship", new() { ["opponentId"] = Robot }));
            await Duel(player, "SubmitScore", Turn(await Pick(player, duel), 500));
            return (string)duel["relationshipId"]!;
        }
        // Adds up the wins of both sides in the running week, which gives 1 once the robot has
        // answered, whoever won.
        async Task<int> Wins(Player player)
        {
            var week = Of(await Duel(player, "ListRelationships", new() { ["entries"] = 1 }))["weeklyTracking"]![0]!;
            return (int)week["playerOneWinCount"]! + (int)week["playerTwoWinCount"]!;
        }
        var broken = await Challenge(mei);
        await Challenge(ben);
        using var database = server.OpenDatabase();
        // Makes the database reject the result of Mei's duel and of no other. Her challenge came
        // first, so the robot's failing move is due before the one for Ben.
        database.Run(
            $"CREATE TRIGGER broken BEFORE UPDATE OF winner ON duel_game WHEN new.duel = '{broken}' BEGIN SELECT raise(ABORT, 'no'); END"
        );
        await mei.OpenSocket();

        server.Clock.Ahead += TimeSpan.FromSeconds(15);
        // Ben's game is decided although the move before it failed.
        Assert.Equal((0, 1), (await Wins(mei), await Wins(ben)));

        database.Run("DROP TRIGGER broken");
        // Leaves the server enough time to try the failed move again, now that the trigger is
        // gone.
        server.Clock.Ahead += TimeSpan.FromMinutes(11);
        Assert.Equal(1, await Wins(mei));
        // The failed move was undone and not pushed.
        Assert.Equal(2, (await Pushed(mei))["pingPongGames"]![0]!["scores"]!.AsArray().Count);
    }

    /// <summary>The game's own server uses the clock of the player's machine, which the player may set back after a flight.</summary>
    [Theory]
    [InlineData(1)]
    [InlineData(14)]
    public async Task Robots_play_on_after_the_clock_was_set_back(int hours)
    {
        await using var server = await TestServer.Start();
        server.Clock.Ahead = TimeSpan.FromHours(hours);
        var mei = await server.Join("mei");
        var duel = Of(await Duel(mei, "CreateRelationship", new() { ["opponentId"] = Robot }));
        var game = Turn(await Pick(mei, duel), 500);
        await Duel(mei, "SubmitScore", game);
        // Sets the clock back by 45 minutes in the first case and by 13 hours and 45 minutes in
        // the second. The robot's answer was due at the later time, so a plain comparison with the
        // clock would leave the player waiting that long.
        server.Clock.Ahead = TimeSpan.FromMinutes(15);
        var played = (await Duel(mei, "ListRelationships", new() { ["entries"] = 1 }))["pingPongGames"]!.AsArray();
        Assert.Contains(played, each => each!["scores"]!.AsArray().Count == 2);
    }

    [Fact]
    public async Task Changed_options_are_deleted_when_their_game_or_duel_ends()
    {
        await using var server = await TestServer.Start();
        var (mei, ben, duel) = await Begin(server);
        // Like Pick, but sends changed options along, which the server stores for the game.
        async Task<string> PickChanged(Player player, JsonNode duel)
        {
            var choice = Choice(duel);
            choice["modConfig"] = """{"background":"x"}""";
            return (string)(await Duel(player, "PickGame", choice))["pingPongGames"]![0]!["pingPongGameId"]!;
        }
        using var database = server.OpenDatabase();
        // Counts the stored options directly in the database, because the answers to the players
        // do not show whether they were deleted.
        long Kept()
        {
            using var command = database.CreateCommand();
            command.CommandText = "SELECT count(*) FROM instant_config";
            return (long)command.ExecuteScalar()!;
        }
        var game = await PickChanged(mei, duel);
        await Duel(mei, "SubmitScore", Turn(game, 5));
        await Duel(ben, "AcceptRelationship", Named(duel));
        // Ben has not played yet and needs the same options as Mei, so they must outlast the first
        // score and the acceptance. The second score decides the game and removes them.
        Assert.Equal(1, Kept());
        await Duel(ben, "SubmitScore", Turn(game, 6));
        Assert.Equal(0, Kept());

        var cleo = await server.Join("cleo");
        var invitation = await Invite(mei, cleo);
        await Duel(mei, "SubmitScore", Turn(await PickChanged(mei, invitation), 5));
        Assert.Equal(1, Kept());
        await Duel(cleo, "DeclineRelationship", Named(invitation));
        Assert.Equal(0, Kept());
    }

    /// <summary>Robots play with all players, so made games would soon reach their limit of 2000. Deleting old ones would delay all calls.</summary>
    [Fact]
    public async Task Robots_remember_only_shipped_games()
    {
        await using var server = await TestServer.Start();
        var mei = await server.Join("mei");
        // The made game comes first and must leave no row for the robot. "reflex" then leaves one,
        // which proves that the robot's games are recorded at all.
        foreach (var game in new[] { await GameLabTests.Create(mei), "reflex" })
        {
            var duel = Of(await Duel(mei, "CreateRelationship", new() { ["opponentId"] = Robot }));
            await Duel(mei, "SubmitScore", Turn(await Pick(mei, duel, game), 100));
            server.Clock.Ahead += TimeSpan.FromSeconds(15);
            await mei.Ask("SetXPMultiplier");
            using var database = server.OpenDatabase();
            Assert.Equal(game == "reflex" ? 1L : 0, database.Value($"SELECT count(*) FROM player_game WHERE player = '{Robot}'"));
            // Clears the duels so that the next round starts with a new one. In the old duel it
            // might be the robot's turn to pick.
            database.Run("DELETE FROM duel");
        }
    }

    [Fact]
    public async Task Impossible_scores_do_not_make_robots_too_strong_for_new_players()
    {
        await using var server = await TestServer.Start();
        // More cheaters than robots on the board.
        for (var i = 0; i < 10; i++)
            await (await server.Join("cheat" + i)).Play("racing", int.MaxValue);
        var newcomer = await server.Join("newcomer");
        var duel = Of(await Duel(newcomer, "CreateRelationship", new() { ["opponentId"] = Robot }));
        // The newcomer scores 0, so the higher of the two scores further down is the robot's.
        await Duel(newcomer, "SubmitScore", Turn(await Pick(newcomer, duel, "racing"), 0));
        server.Clock.Ahead += TimeSpan.FromSeconds(15);
        var game = (await Duel(newcomer, "ListRelationships", new() { ["entries"] = 1 }))["pingPongGames"]!
            .AsArray()
            .First(game => game!["scores"]!.AsArray().Count == 2)!;
        // The robot must have scored something but stay at or below 40% of a usual score, even
        // with ten impossible scores on the board.
        Assert.InRange(game["scores"]!.AsArray().Max(turn => (int)turn!["score"]!), 1, TestServer.Pays("racing").Usual * 0.4);
    }

    [Fact]
    public async Task An_impossible_score_counts_as_the_highest_possible_one_and_robots_do_not_match_it()
    {
        await using var server = await TestServer.Start();
        var cheat = await server.Join("cheat");
        var (usual, highest) = TestServer.Pays("racing");
        var duel = Of(await Duel(cheat, "CreateRelationship", new() { ["opponentId"] = Robot }));
        var turn = Turn(await Pick(cheat, duel, "racing"), int.MaxValue);
        var played = (await Duel(cheat, "SubmitScore", turn))["pingPongGames"]![0]!["scores"]!.AsArray();
        // The huge score is accepted and stored as the highest possible one, not refused.
        Assert.Equal(highest, (int)played.Single()!["score"]!);
        server.Clock.Ahead += TimeSpan.FromSeconds(15);
        var scores = (await Duel(cheat, "ListRelationships", new() { ["entries"] = 1 }))["pingPongGames"]!
            .AsArray()
            .Select(game => game!["scores"]!.AsArray())
            .First(scores => scores.Count == 2);
        // The cheater has the highest possible score, so the lower of the two is the robot's. It
        // plays well against a strong score, from 0.9 to 2.7 times the usual one, but does not
        // follow the cheater to the top.
        Assert.InRange(scores.Min(turn => (int)turn!["score"]!), usual * 0.9, usual * 2.7);
    }

    [Fact]
    public async Task Opponents_are_suggested_once_until_all_were_seen()
    {
        await using var server = await TestServer.Start();
        var (mei, ben) = (await server.Join("mei"), await server.Join("ben"));
        // Ben has loaded his account and is still not suggested below, which shows that the
        // missing name is the reason.
        await ben.Call("AccountDetailsRequest");
        async Task<List<string>> Matches(params string[] viewed) =>
            [
                .. (await mei.Ask("RequestPVPMatches", new() { ["viewedPlayers"] = new JsonArray([.. viewed]) }))["matches"]!
                    .AsArray()
                    .Select(id => (string)id!),
            ];
        // Players without a name are not suggested.
        Assert.DoesNotContain(ben.Id, await Matches());
        await ben.Ask("ChangeUserDetailsRequest", new() { ["displayName"] = "Ben" });
        var all = await Matches();
        // A player with a name is suggested before the robots.
        Assert.Equal(ben.Id, all[0]);
        Assert.DoesNotContain(mei.Id, all);
        // Ben and ten more. Only Mei and Ben have joined, so the others are not players of this
        // test.
        Assert.Equal(11, all.Count);
        // Opponents of running duels come last.
        await Invite(mei, ben);
        Assert.Equal(ben.Id, (await Matches())[^1]);
        // Opponents the client reports as viewed are left out, even when there are few others.
        Assert.DoesNotContain(ben.Id, await Matches(ben.Id));
        // When all 11 were viewed, the list starts again in full instead of coming back empty.
        Assert.Equal(11, (await Matches([.. all])).Count);
    }
}
