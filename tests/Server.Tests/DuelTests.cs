using System.Text.Json.Nodes;
using Velmora.Server;

namespace Server.Tests;

public sealed class DuelTests
{
    private const string Robot = "b07000000000000000000001",
        SecondRobot = "b07000000000000000000002";

    private static Task<JsonObject> Duel(Player player, string action, JsonObject? parameters = null) =>
        player.Ask("PingPongRequest", Player.Action(action, parameters));

    private static Task<string?> Refused(Player player, string action, JsonObject? parameters = null) =>
        player.Refused("PingPongRequest", Player.Action(action, parameters));

    private static JsonNode Of(JsonObject data) => data["relationships"]![0]!;

    private static JsonObject Named(JsonNode duel) => new() { ["relationshipId"] = (string)duel["relationshipId"]! };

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

    private static async Task<string> Pick(Player player, JsonNode duel, string game = "reflex") =>
        (string)(await Duel(player, "PickGame", Choice(duel, game)))["pingPongGames"]![0]!["pingPongGameId"]!;

    /// <summary>The first turn, with which the other one sees the invitation.</summary>
    private static async Task<JsonNode> Play(Player player, JsonNode duel)
    {
        await Duel(player, "SubmitScore", Turn(await Pick(player, duel), 5));
        return duel;
    }

    private static async Task<int> Coins(Player player) => (int)(await player.Call("AccountDetailsRequest"))["currency1"]!;

    private static async Task<int> Xp(Player player) => (int)(await player.Call("AccountDetailsRequest"))["currency5"]!;

    private static async Task<JsonNode> Pushed(Player player) => (await player.Pushed("PingPongUpdate"))["data"]!;

    private static async Task<JsonNode> Invite(Player from, Player to) =>
        Of(await Duel(from, "CreateRelationship", new() { ["opponentId"] = to.Id, ["placementId"] = "ChatPlay" }));

    private static async Task<(Player Mei, Player Ben, JsonNode Duel)> Begin(TestServer server)
    {
        var (mei, ben) = (await server.Join("mei"), await server.Join("ben"));
        var duel = await Invite(mei, ben);
        return (mei, ben, duel);
    }

    /// <summary>Mei wins, and nobody has claimed anything yet.</summary>
    private static async Task<string> PlayOne(Player mei, Player ben, JsonNode duel)
    {
        await Duel(ben, "AcceptRelationship", Named(duel));
        var game = await Pick(mei, duel);
        await Duel(mei, "SubmitScore", Turn(game, 700));
        await Duel(ben, "SubmitScore", Turn(game, 600));
        return game;
    }

    [Fact]
    public async Task A_crowd_of_strangers_does_not_bury_a_players_duels()
    {
        await using var server = await TestServer.Start();
        var (mei, friend, wanted) = (await server.Join("mei"), await server.Join("friend"), await server.Join("wanted"));
        await mei.Follow(friend);
        await Invite(friend, mei);
        var crowd = new List<Player>();
        // Nobody is less of a stranger for having come yesterday.
        for (var day = 0; day < 3; day++)
        {
            server.Clock.Ahead = TimeSpan.FromDays(1.1 * day);
            for (var i = 0; i < 8; i++)
            {
                crowd.Add(await server.Join($"guest{day}.{i}", "203.0.113.1"));
                // The same again is none more.
                await Invite(crowd[^1], mei);
                await Duel(crowd[^1], "SubmitScore", Turn(await Pick(crowd[^1], await Invite(crowd[^1], mei)), 5));
            }
            var next = await server.Join("next", "203.0.113.1");
            Assert.NotNull(await Refused(next, "CreateRelationship", new() { ["opponentId"] = mei.Id }));
        }
        mei = await server.Join("mei");
        await Invite(mei, wanted);

        var duels = (await Duel(mei, "ListRelationships", new() { ["entries"] = 50 }))["relationships"]!.AsArray();
        Assert.Equal(
            // The most who came on one day give way first, whoever has waited longest.
            crowd.Where((_, i) => i is not (0 or 8 or 16 or 17)).Append(friend).Append(wanted).Select(player => player.Id).Order(),
            duels.Select(duel => (string)duel!["relationshipId"]!).Select(id => id.Replace(mei.Id, "").Trim('.')).Order()
        );
    }

    /// <summary>All in the same minute, more than he has room for. A crowd there gets no more than two classes.</summary>
    [Fact]
    public async Task Whoever_challenges_a_teacher_with_the_whole_class_ends_the_round()
    {
        await using var server = await TestServer.Start();
        var teacher = await server.Join("teacher");
        var pupils = await Task.WhenAll(Enumerable.Range(0, 25).Select(i => server.Join("pupil" + i)));
        var games = new List<string>();
        foreach (var pupil in pupils)
            games.Add(await Pick(pupil, await Invite(pupil, teacher)));
        foreach (var (pupil, game) in pupils.Zip(games))
            await Duel(pupil, "SubmitScore", Turn(game, 5));

        var mei = await server.Join("mei");
        using var database = server.OpenDatabase();
        for (var day = 0; day < 3; day++)
        {
            var crowd = await Task.WhenAll(Enumerable.Range(0, 25).Select(i => server.Join($"guest{day}.{i}")));
            database.Run(
                $"UPDATE player SET created = {day} * 86400000 WHERE id IN ('{string.Join("', '", crowd.Select(one => one.Id))}')"
            );
            foreach (var guest in crowd)
                await Invite(guest, mei);
        }
        Assert.Equal(60L, database.Value($"SELECT count(*) FROM duel_member WHERE player = '{mei.Id}'"));
        // Nor does it keep a classmate away, who came later.
        await Duel(pupils[0], "SubmitScore", Turn(await Pick(pupils[0], await Invite(pupils[0], mei)), 5));
    }

    /// <summary>They are not seen before their first game, and could all be begun at once.</summary>
    [Fact]
    public async Task Invitations_that_strangers_leave_lying_do_not_pile_up()
    {
        await using var server = await TestServer.Start();
        var mei = await server.Join("mei");
        var came = 0;
        for (var hour = 0; hour < 4; hour++)
        {
            server.Clock.Ahead = TimeSpan.FromHours(1.1 * hour);
            for (var i = 0; i < 6; i++)
            {
                var guest = await server.Join($"guest{hour}.{i}");
                if (await Refused(guest, "CreateRelationship", new() { ["opponentId"] = mei.Id }) == null)
                    came++;
            }
        }
        using var database = server.OpenDatabase();
        using var count = database.CreateCommand();
        count.CommandText = $"SELECT count(*) FROM duel_member WHERE player = '{mei.Id}' AND NOT accepted";
        Assert.Equal((24, 20L), (came, (long)count.ExecuteScalar()!));
    }

    /// <summary>Each is told, and her game takes in one push a frame: friends' messages would come minutes late.</summary>
    [Fact]
    public async Task Invitations_that_come_and_go_without_end_fill_nobodys_line()
    {
        await using var server = await TestServer.Start();
        var (mei, ben, guest) = (await server.Join("mei"), await server.Join("ben"), await server.Join("guest"));
        server.Grow();
        async Task<int> ComeAndGo()
        {
            for (var times = 0; times < 100; times++)
            {
                if (await Refused(guest, "CreateRelationship", new() { ["opponentId"] = mei.Id }) != null)
                    return times;
                await Duel(guest, "SurrenderGame", Turn(await Pick(guest, await Invite(guest, mei))));
            }
            return 100;
        }
        await mei.OpenSocket();
        Assert.InRange(await ComeAndGo(), 10, 30);
        // What she has not seen come she does not hear go either: a crowd has thousands of these.
        await Duel(ben, "SubmitScore", Turn(await Pick(ben, await Invite(ben, mei)), 5));
        Assert.Null((await Pushed(mei))["removedRelationships"]);
        await Invite(guest, ben);
        server.Clock.Ahead = TimeSpan.FromDays(1.1);
        guest = await server.Join("guest");
        await Invite(guest, mei);
    }

    /// <summary>Somebody else of the crowd comes for each whom she sends away.</summary>
    [Theory]
    [InlineData("198.51.100.1", false)]
    [InlineData(null, true)]
    public async Task Whoever_declines_what_a_crowd_sends_has_peace_but_classmates_go_on(string? from, bool goOn)
    {
        await using var server = await TestServer.Start();
        var mei = await server.Join("mei");
        await mei.Call("AccountDetailsRequest");
        var refused = 0;
        for (var i = 0; i < 12; i++)
        {
            var guest = await server.Join("guest" + i, from);
            await guest.Call("AccountDetailsRequest");
            if (await Refused(guest, "CreateRelationship", new() { ["opponentId"] = mei.Id }) != null)
                refused++;
            else
                await Duel(mei, "DeclineRelationship", Named(await Play(guest, await Invite(guest, mei))));
        }
        Assert.Equal(goOn ? 0 : 4, refused);
    }

    /// <summary>She has thanked each for following her, or follows them too.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public async Task Fans_whom_a_player_has_declined_come_no_more_all_at_once(bool greets)
    {
        await using var server = await TestServer.Start();
        var (mei, fans) = (await server.Join("mei"), new List<Player>());
        server.Grow();
        for (var i = 0; i < 12; i++)
        {
            fans.Add(await server.Join("fan" + i, "203.0.113.1"));
            await (
                greets
                    ? mei.Ask(
                        "ChatRequest",
                        new()
                        {
                            ["action"] = "Send",
                            ["recipientId"] = fans[i].Id,
                            ["text"] = "::7",
                        }
                    )
                    : mei.Follow(fans[i])
            );
            await Duel(mei, "DeclineRelationship", Named(await Play(fans[i], await Invite(fans[i], mei))));
        }
        // To one she turns again.
        var wanted = await Invite(mei, fans[0]);
        await Play(mei, wanted);
        await Duel(fans[0], "DeclineRelationship", Named(wanted));

        var came = new List<int>();
        for (var i = 11; i >= 0; i--)
        {
            if (await Refused(fans[i], "CreateRelationship", new() { ["opponentId"] = mei.Id }) == null)
                came.Add(i);
        }
        Assert.Equal([11, 10, 9, 8, 7, 6, 5, 4, 0], came);
    }

    /// <summary>Whom she followed, and never answered.</summary>
    [Fact]
    public async Task Many_invitations_of_friends_bring_no_more_from_strangers()
    {
        await using var server = await TestServer.Start();
        var (mei, friends) = (await server.Join("mei"), new List<Player>());
        for (var i = 0; i < 110; i++)
        {
            friends.Add(await server.Join("friend" + i, $"198.51.100.{i / 2}"));
            // Some she gets to know later.
            if (i % 2 == 0)
                await mei.Follow(friends[i]);
            await Invite(friends[i], mei);
            if (i % 2 == 1)
                await mei.Follow(friends[i]);
        }
        for (var i = 0; i < 24; i++)
        {
            var guest = await server.Join("guest" + i, $"203.0.113.{i / 8}");
            await Play(guest, await Invite(guest, mei));
        }
        using var database = server.OpenDatabase();
        Assert.Equal(130L, database.Value($"SELECT count(*) FROM duel_member WHERE player = '{mei.Id}'"));
    }

    /// <summary>She could neither answer them nor send them away.</summary>
    [Fact]
    public async Task Invitations_that_nobody_sees_keep_nobody_away()
    {
        await using var server = await TestServer.Start();
        var (mei, ben) = (await server.Join("mei"), await server.Join("ben", "203.0.113.1"));
        await mei.Ask("ChangeUserDetailsRequest", new() { ["displayName"] = "Mei" });
        await mei.Call("AccountDetailsRequest");
        await mei.Play("reflex", 700);
        async Task Crowd(string name)
        {
            for (var i = 0; i < 6; i++)
                await Invite(await server.Join(name + i, $"198.51.100.{i / 2}"), mei);
        }

        await Crowd("guest");
        Assert.Contains(mei.Id, (await ben.Ask("RequestPVPMatches"))["matches"]!.AsArray().Select(id => (string)id!));
        var invitation = await Invite(ben, mei);
        await Duel(ben, "SubmitScore", Turn(await Pick(ben, invitation), 5));

        // What she has not answered yet stays longer than they do, and the robots do not take her for somebody with enough duels.
        server.Clock.Ahead = TimeSpan.FromDays(1.1);
        await Crowd("late");
        mei = await server.Join("mei");
        await mei.Call("AccountDetailsRequest");
        var seen = (await Duel(mei, "ListRelationships", new() { ["entries"] = 50 }))["pingPongGames"]!.AsArray();
        Assert.Equal(4, seen.Count);
        Assert.Contains(ben.Id, seen.Select(game => (string)game!["playerSelected"]!));
    }

    /// <summary>She comes every other day. Meanwhile a crowd invites her from two addresses, each of them from the one where the last is not.</summary>
    [Theory]
    [InlineData(false, 3)]
    [InlineData(true, 11)]
    public async Task Crowds_that_move_about_take_no_invitations_from_a_player_and_bury_her_in_none(bool play, int visible)
    {
        await using var server = await TestServer.Start();
        var mei = await server.Join("mei");
        async Task<Player> Come(string name, string from, bool plays)
        {
            var guest = await server.Join(name, from);
            await guest.Call("AccountDetailsRequest");
            if (await Refused(guest, "CreateRelationship", new() { ["opponentId"] = mei.Id }) == null && plays)
                await Duel(guest, "SubmitScore", Turn(await Pick(guest, await Invite(guest, mei)), 5));
            return guest;
        }
        var guests = new List<Player>();
        for (var i = 0; i < 3; i++)
            guests.Add(await Come("guest" + i, "203.0.113." + i, plays: true));
        server.Clock.Ahead = TimeSpan.FromDays(1.1);
        for (var i = 0; i < 12; i++)
        {
            await Come("crowd" + i, "198.51.100.1", play);
            await (await server.Join("crowd" + i, "198.51.100.2")).Call("AccountDetailsRequest");
        }
        for (var i = 12; i < 18; i++)
            await Come("crowd" + i, "198.51.100.1", play);

        mei = await server.Join("mei");
        var seen = (await Duel(mei, "ListRelationships", new() { ["entries"] = 50 }))["pingPongGames"]!.AsArray();
        var from = seen.Select(game => (string)game!["playerSelected"]!).ToList();
        Assert.Equal(visible, from.Count);
        Assert.Empty(guests.Select(guest => guest.Id).Except(from));
    }

    /// <summary>She has told all who follow her to invite her, and none of them has played before the last one has picked a game.</summary>
    [Fact]
    public async Task A_star_has_the_latest_of_many_who_invite_her_at_once()
    {
        await using var server = await TestServer.Start();
        var mei = await server.Join("mei", "198.51.100.1");
        var picked = new List<(Player Fan, string Game)>();
        for (var i = 0; i < 40; i++)
        {
            var fan = await server.Join("fan" + i, "203.0.113." + i);
            picked.Add((fan, await Pick(fan, await Invite(fan, mei))));
        }
        foreach (var (fan, game) in picked)
            await Duel(fan, "SubmitScore", Turn(game, 5));
        var seen = (await Duel(mei, "ListRelationships", new() { ["entries"] = 50 }))["pingPongGames"]!.AsArray();
        Assert.Equal(picked.Skip(20).Select(one => one.Game).Order(), seen.Select(game => (string)game!["pingPongGameId"]!).Order());
    }

    /// <summary>The first invitation of the day from each of five addresses is for her. She comes daily, or every other day.</summary>
    [Theory]
    [InlineData(0)]
    [InlineData(25)]
    public async Task Whoever_singles_a_player_out_from_a_handful_of_places_keeps_nobody_else_away(int hours)
    {
        await using var server = await TestServer.Start();
        var (mei, ben) = (await server.Join("mei", "198.51.100.1"), await server.Join("ben", "192.0.2.1"));
        async Task Play(Player from) => await Duel(from, "SubmitScore", Turn(await Pick(from, await Invite(from, mei)), 5));
        await Invite(ben, await server.Join("zoe", "192.0.2.2"));
        await Play(ben);
        server.Clock.Ahead = TimeSpan.FromHours(hours);
        for (var i = 0; i < 10; i++)
            await Play(await server.Join("crowd" + i, $"203.0.113.{i % 5}"));
        var zoe = await server.Join("zoe", "192.0.2.2");
        await Play(zoe);
        mei = await server.Join("mei", "198.51.100.1");
        var seen = (await Duel(mei, "ListRelationships", new() { ["entries"] = 50 }))["pingPongGames"]!.AsArray();
        Assert.Equal(12, seen.Count);
        Assert.Empty(new[] { ben.Id, zoe.Id }.Except(seen.Select(game => (string)game!["playerSelected"]!)));
    }

    /// <summary>Half a town may be behind one address, and then a crowd comes there and elsewhere.</summary>
    [Fact]
    public async Task What_several_at_one_address_have_played_for_a_player_waits_for_her()
    {
        await using var server = await TestServer.Start();
        var mei = await server.Join("mei", "198.51.100.1");
        async Task<string> Play(string name, string from, int days)
        {
            var player = await server.Join(name, from);
            using (var database = server.OpenDatabase())
                database.Run($"UPDATE player SET created = created - {days * 86_400_000L} WHERE id = '{player.Id}'");
            await Duel(player, "SubmitScore", Turn(await Pick(player, await Invite(player, mei)), 5));
            return player.Id;
        }
        var invited = new List<string>();
        for (var i = 0; i < 4; i++)
        {
            invited.Add(await Play("townsman" + i, "203.0.113.0", days: i < 2 ? 10 : 40));
            invited.Add(await Play("ben" + i, $"192.0.2.{i}", days: 0));
        }
        for (var i = 0; i < 10; i++)
            await Play("crowd" + i, $"203.0.113.{i % 5}", days: 0);
        var seen = (await Duel(mei, "ListRelationships", new() { ["entries"] = 50 }))["pingPongGames"]!.AsArray();
        Assert.Empty(invited.Except(seen.Select(game => (string)game!["playerSelected"]!)));
    }

    /// <summary>Some come every day from her own place, where a whole class may invite her.</summary>
    [Fact]
    public async Task Guests_at_her_own_place_push_out_nobody_whom_she_has_not_answered_yet()
    {
        await using var server = await TestServer.Start();
        var (mei, ben) = (await server.Join("mei"), await server.Join("ben", "192.0.2.1"));
        using (var database = server.OpenDatabase())
            database.Run($"UPDATE player SET created = 0 WHERE id = '{mei.Id}'");
        async Task Play(Player from) => await Duel(from, "SubmitScore", Turn(await Pick(from, await Invite(from, mei)), 5));
        await Play(ben);
        for (var i = 0; i < 15; i++)
        {
            server.Clock.Ahead = TimeSpan.FromDays(1.1 * (1 + i / 5));
            await Play(await server.Join("guest" + i));
        }
        mei = await server.Join("mei");
        var seen = (await Duel(mei, "ListRelationships", new() { ["entries"] = 50 }))["pingPongGames"]!.AsArray();
        Assert.Contains(ben.Id, seen.Select(game => (string)game!["playerSelected"]!));
    }

    /// <summary>One program at ten addresses invites all that there are. Those whom it invites first it may keep to itself.</summary>
    [Fact]
    public async Task Whoever_invites_everybody_from_many_places_keeps_nobody_else_away()
    {
        await using var server = await TestServer.Start();
        var players = new List<Player>();
        for (var i = 0; i < 3; i++)
        {
            players.Add(await server.Join("player" + i, $"198.51.100.{i}"));
            await players[i].Ask("ChangeUserDetailsRequest", new() { ["displayName"] = "Mei" });
            await players[i].Call("AccountDetailsRequest");
        }
        var crowd = new List<Player>();
        for (var i = 0; i < 10; i++)
        {
            crowd.Add(await server.Join("crowd" + i, $"203.0.113.{i}"));
            await crowd[i].Call("AccountDetailsRequest");
        }
        async Task Play(Player from, Player to) => await Duel(from, "SubmitScore", Turn(await Pick(from, await Invite(from, to)), 5));
        foreach (var one in crowd)
        {
            foreach (var player in players)
                await Play(one, player);
        }
        var ben = await server.Join("ben", "192.0.2.1");
        await ben.Call("AccountDetailsRequest");
        var last = players[2].Id;
        Assert.Contains(last, (await ben.Ask("RequestPVPMatches"))["matches"]!.AsArray().Select(id => (string)id!));
        await Play(ben, players[2]);

        var seen = (await Duel(players[2], "ListRelationships", new() { ["entries"] = 50 }))["pingPongGames"]!.AsArray();
        Assert.Contains(ben.Id, seen.Select(game => (string)game!["playerSelected"]!));
    }

    /// <summary>On the first morning, when all are new. Somebody at the next desk begins wherever he likes.</summary>
    [Fact]
    public async Task A_few_guests_who_invite_a_whole_class_do_not_keep_it_from_each_other()
    {
        await using var server = await TestServer.Start();
        var everybody = await Task.WhenAll(Enumerable.Range(0, 16).Select(i => server.Join("player" + i)));
        var (pupils, guests) = (everybody[..10], everybody[10..]);
        foreach (var (i, guest) in guests.Index())
        {
            foreach (var pupil in pupils[i..].Concat(pupils[..i]))
                await guest.Call("PingPongRequest", Player.Action("CreateRelationship", new() { ["opponentId"] = pupil.Id }));
        }
        foreach (var (i, pupil) in pupils.Index())
            await Invite(pupil, pupils[(i + 1) % pupils.Length]);
    }

    [Fact]
    public async Task Whoever_blocks_all_whom_somebody_sends_is_sent_no_more_at_once()
    {
        await using var server = await TestServer.Start();
        var mei = await server.Join("mei");
        using (var database = server.OpenDatabase())
        {
            database.Run(
                $"""
                CREATE TEMP TABLE sent AS WITH n AS (SELECT 1 AS i UNION ALL SELECT i + 1 FROM n WHERE i < 150) SELECT '!' || i AS id FROM n;
                INSERT INTO player (id, pvp_id, created, coins, gems, replay_tokens) SELECT id, id, 0, 0, 0, 0 FROM sent;
                INSERT INTO duel (id, one, two, selector, updated) SELECT id || '.{mei.Id}', id, '{mei.Id}', id, 1 FROM sent;
                INSERT INTO duel_member (player, duel, accepted) SELECT two, id, 0 FROM duel WHERE one GLOB '!*';
                INSERT INTO block SELECT '{mei.Id}', id, 1, 0 FROM sent;
                """
            );
        }
        var came = 0;
        for (var i = 0; i < 10; i++)
        {
            var guest = await server.Join("guest" + i, "203.0.113.1");
            came += await Refused(guest, "CreateRelationship", new() { ["opponentId"] = mei.Id }) == null ? 1 : 0;
        }
        Assert.Equal(8, came);
    }

    [Fact]
    public async Task A_few_strangers_do_not_take_everybodys_invitations()
    {
        await using var server = await TestServer.Start();
        var guest = await server.Join("guest");
        var players = await Task.WhenAll(Enumerable.Range(0, 22).Select(i => server.Join("player" + i)));
        Task<string?> Try(Player to) => Refused(guest, "CreateRelationship", new() { ["opponentId"] = to.Id });
        var invitations = new List<JsonNode>();
        foreach (var player in players[..20])
            invitations.Add(await Invite(guest, player));
        Assert.NotNull(await Try(players[20]));
        // Robots always have time, and who answers makes room.
        await Duel(guest, "CreateRelationship", new() { ["opponentId"] = Robot });
        await Duel(players[0], "AcceptRelationship", Named(invitations[0]));
        Assert.Null(await Try(players[20]));
        Assert.NotNull(await Try(players[21]));
        server.Clock.Ahead = TimeSpan.FromDays(1.1);
        guest = await server.Join("guest");
        Assert.Null(await Try(players[21]));

        // Those who never answer use up none of another day.
        server.Clock.Ahead = TimeSpan.FromDays(9);
        for (var i = 1; i < 20; i++)
        {
            players[i] = await server.Join("player" + i);
            await Duel(players[i], "UnmuteRelationship", Named(invitations[i]));
            await players[i].Ask("PokePlayer", new() { ["opponentId"] = guest.Id });
        }
        guest = await server.Join("guest");
        for (var i = 0; i < 3; i++)
            Assert.Null(await Try(await server.Join("new" + i)));
    }

    [Fact]
    public async Task However_often_a_game_is_picked_the_opponent_hears_of_it_once()
    {
        await using var server = await TestServer.Start();
        var (mei, ben, duel) = await Begin(server);
        await Duel(ben, "AcceptRelationship", Named(duel));
        await ben.OpenSocket();
        for (var i = 0; i < 5; i++)
            await Pick(mei, duel);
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
        await mei.OpenSocket();
        await ben.OpenSocket();
        var (meiHad, benHad) = (await Coins(mei), await Coins(ben));

        // The invitation shows itself with its score, and with its sender's profile.
        var first = await Pick(mei, duel);
        await Duel(mei, "SubmitScore", Turn(first, 700));
        var invitation = await Pushed(ben);
        Assert.Equal(700, (int)invitation["pingPongGames"]![0]!["scores"]![0]!["score"]!);
        Assert.Equal(mei.Id, (string?)invitation["players"]![0]!["id"]);
        Assert.True((bool)invitation["players"]![0]!["hasPingPongRelationship"]!);
        Assert.NotNull(await Refused(ben, "SubmitScore", Turn(first, 900)));

        await Duel(ben, "AcceptRelationship", Named(duel));
        await Duel(ben, "SubmitScore", Turn(first, 900));
        await Pushed(mei);
        var decided = await Pushed(mei);
        Assert.Equal(ben.Id, (string?)decided["pingPongGames"]![0]!["winner"]);
        Assert.Equal(ben.Id, (string?)Of(decided.AsObject())["nextGameSelector"]);
        await Duel(mei, "ClaimGameReward", Turn(first));
        await Duel(ben, "ClaimGameReward", Turn(first));
        Assert.Equal((meiHad + 2, benHad + 4), (await Coins(mei), await Coins(ben)));

        // Ben picks and gives up: Mei wins without playing, and he gets nothing and pays.
        var second = await Pick(ben, duel, "counting");
        await Duel(ben, "SurrenderGame", Turn(second));
        await Duel(ben, "ClaimGameReward", Turn(second));
        await Duel(mei, "ClaimGameReward", Turn(second));
        Assert.Equal((meiHad + 6, benHad - 1), (await Coins(mei), await Coins(ben)));
        var third = await Pick(mei, duel);
        await Duel(mei, "SubmitScore", Turn(third, 10));
        await Duel(ben, "SubmitScore", Turn(third, 5));
        Assert.Equal((20, 20), (await Xp(mei), await Xp(ben)));

        // The week ends by itself, and those who are there see it.
        server.Clock.Ahead = TimeSpan.FromDays(7);
        while ((await Pushed(ben))["completedWeeks"] == null) { }
        mei.Session = await mei.Client.SessionRefreshAsync(mei.Session);
        var list = await Duel(mei, "ListRelationships", new() { ["entries"] = 20 });
        var weeks = Of(list)["weeklyTracking"]!.AsArray();
        Assert.Empty(weeks[0]!["rewardAvailable"]!.AsArray());
        Assert.Equal(2, weeks[1]!["rewardAvailable"]!.AsArray().Count);
        var meiIsOne = (string?)Of(list)["playerOneId"] == mei.Id;
        Assert.Equal(2, (int)weeks[1]![meiIsOne ? "playerOneWinCount" : "playerTwoWinCount"]!);
        Assert.Equal(1, (int)weeks[1]![meiIsOne ? "playerTwoWinCount" : "playerOneWinCount"]!);

        var chat = await mei.Ask("ChatRequest", new() { ["action"] = "Messages", ["recipientId"] = ben.Id });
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
        Assert.Equal([third, second], games["pingPongGames"]!.AsArray().Select(game => (string)game!["pingPongGameId"]!));
        Assert.Equal("2", (string?)games["pagingToken"]);

        var seen = Of(await Duel(mei, "ViewWeeklyRelationshipSummary", Named(duel)))["weeklyTracking"]!;
        Assert.Equal([ben.Id], seen[1]!["rewardAvailable"]!.AsArray().Select(id => (string)id!));
        var summary = list["completedWeeks"]![0]!;
        var coins = await Coins(mei);
        for (var i = 0; i < 2; i++)
        {
            var claimed = await Duel(mei, "ClaimWeekReward", new() { ["weekStartTime"] = (long)summary["startTime"]! });
            Assert.Empty(claimed["completedWeeks"]!.AsArray());
            Assert.Equal(coins + (int)summary["reward"]!["coins"]!, await Coins(mei));
        }

        // A video doubles it, once.
        JsonObject Start() => new() { ["action"] = "Start", ["placement"] = "pingPong_doubleWeeklyReward" };
        var ticket = (string)(await mei.Ask("RewardedVideo", Start()))["ticket"]!;
        server.Clock.Ahead += TimeSpan.FromSeconds(9);
        var xp = await Xp(mei);
        await mei.Ask("RewardedVideo", new() { ["action"] = "Watched", ["ticket"] = ticket });
        Assert.Equal(xp + (int)summary["reward"]!["xp"]!, await Xp(mei));
        Assert.NotNull(await mei.Refused("RewardedVideo", Start()));
    }

    /// <summary>A machine without a battery starts in another year until it has asked for the time.</summary>
    [Fact]
    public async Task A_clock_that_was_set_back_for_a_moment_tells_no_week_again()
    {
        await using var server = await TestServer.Start();
        var (mei, ben, duel) = await Begin(server);
        await PlayOne(mei, ben, duel);
        foreach (var days in new[] { 7, -3650, 7 })
        {
            server.Clock.Ahead = TimeSpan.FromDays(days);
            await server.Restart();
            mei = await server.Join("mei");
            await mei.Ask("SetXPMultiplier");
        }
        var chat = await mei.Ask("ChatRequest", new() { ["action"] = "Messages", ["recipientId"] = ben.Id });
        Assert.Single(chat["messages"]!.AsArray());
    }

    /// <summary>By its time players know the newer of two records that cross.</summary>
    [Fact]
    public async Task A_later_record_has_a_later_time_also_when_the_clock_is_set_back()
    {
        await using var server = await TestServer.Start();
        var (mei, ben, duel) = await Begin(server);
        var times = new List<(long Duel, long Game)>();
        async Task Do(Player player, string action, JsonObject parameters)
        {
            server.Clock.Ahead -= TimeSpan.FromMinutes(1);
            var data = await Duel(player, action, parameters);
            var games = data["pingPongGames"]!.AsArray();
            times.Add(((long)Of(data)["lastUpdateTime"]!, games.Count == 0 ? 0 : (long)games[^1]!["lastUpdateTime"]!));
        }

        await Do(ben, "AcceptRelationship", Named(duel));
        await Do(mei, "PickGame", Choice(duel));
        var game = (string)(await Duel(mei, "ListRelationships", new() { ["entries"] = 1 }))["pingPongGames"]![0]!["pingPongGameId"]!;
        await Do(mei, "SubmitScore", Turn(game, 5));
        await Do(ben, "SubmitScore", Turn(game, 6));
        await Do(ben, "MuteRelationship", Named(duel));
        await Do(ben, "UnmuteRelationship", Named(duel));
        Assert.Equal(times.Select(time => time.Duel).Distinct().Order(), times.Select(time => time.Duel));
        await Do(mei, "ClaimGameReward", Turn(game));
        await Do(ben, "ClaimGameReward", Turn(game));
        var games = times.Select(time => time.Game).ToList();
        Assert.Equal(games.Order(), games);
        Assert.Equal(5, games.Where(time => time > 0).Distinct().Count());
    }

    /// <param name="byHand">The operator deletes the player, with the database's care for references or without.</param>
    [Theory]
    [InlineData(null)]
    [InlineData("ON")]
    [InlineData("OFF")]
    public async Task Whoever_leaves_the_fair_ends_his_duels_and_the_others_get_what_waits_for_them(string? byHand)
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
            using var database = server.OpenDatabase();
            database.Run($"PRAGMA foreign_keys = {byHand}; DELETE FROM player WHERE id = '{ben.Id}'");
        }

        Assert.True((bool)(await mei.Pushed("WalletUpdate"))["data"]!["settled"]!);
        Assert.Equal([(string)duel["relationshipId"]!], (await Pushed(mei))["removedRelationships"]!.AsArray().Select(id => (string)id!));
        // For the game, and for the week with him so far.
        Assert.Equal(coins + 4 + 7, await Coins(mei));
        Assert.NotNull(await Refused(mei, "ClaimGameReward", Turn(game)));
    }

    /// <summary>Older servers left a player's duels behind when he was deleted without the database's care for references.</summary>
    [Fact]
    public async Task Duels_with_somebody_who_is_missing_end_at_the_next_start()
    {
        await using var server = await TestServer.Start();
        var (mei, ben, duel) = await Begin(server);
        await PlayOne(mei, ben, duel);
        var coins = await Coins(mei);
        await server.Stop();
        using (var database = server.OpenDatabase())
        {
            database.Run(
                $"""
                PRAGMA foreign_keys = OFF;
                DROP TRIGGER player_leaves;
                DROP TABLE leaving;
                DELETE FROM database_step WHERE name = 'leaving';
                DELETE FROM player WHERE id = '{ben.Id}';
                """
            );
        }

        await server.Restart();

        mei = await server.Join("mei");
        for (var i = 0; i < 100 && await Coins(mei) == coins; i++)
            await Task.Delay(100, TestContext.Current.CancellationToken);
        Assert.Equal(coins + 4 + 7, await Coins(mei));
        Assert.Empty((await Duel(mei, "ListRelationships", new() { ["entries"] = 20 }))["relationships"]!.AsArray());
    }

    [Fact]
    public async Task What_a_week_has_earned_stays_when_an_opponent_leaves_before_it_is_claimed()
    {
        await using var server = await TestServer.Start();
        var (mei, ben, first) = await Begin(server);
        var eva = await server.Join("eva");
        foreach (var (opponent, duel) in new[] { (ben, first), (eva, await Invite(mei, eva)) })
        {
            var game = await Pick(mei, duel);
            await Duel(mei, "SubmitScore", Turn(game, 700));
            await Duel(opponent, "AcceptRelationship", Named(duel));
            await Duel(opponent, "SubmitScore", Turn(game, 600));
        }
        async Task<int> Reward()
        {
            mei.Session = await mei.Client.SessionRefreshAsync(mei.Session);
            return (int)
                (await Duel(mei, "ListRelationships", new() { ["entries"] = 20 }))["completedWeeks"]!.AsArray().Single()!["reward"]![
                    "coins"
                ]!;
        }

        // A clock that was ahead has ended the week; when it really ends, it is reckoned anew.
        server.Clock.Ahead = TimeSpan.FromDays(7);
        Assert.Equal(14, await Reward());
        server.Clock.Ahead = default;
        await Task.Delay(TimeSpan.FromSeconds(2.5), TestContext.Current.CancellationToken);
        await ben.Call("DeleteAccount");
        server.Clock.Ahead = TimeSpan.FromDays(7);
        await Task.Delay(TimeSpan.FromSeconds(2.5), TestContext.Current.CancellationToken);
        Assert.Equal(14, await Reward());
    }

    [Fact]
    public async Task Duels_count_too_after_a_wrong_clock_has_ended_their_week()
    {
        await using var server = await TestServer.Start();
        var (mei, ben, duel) = await Begin(server);
        async Task<int> Reward()
        {
            ben.Session = await ben.Client.SessionRefreshAsync(ben.Session);
            JsonNode? week;
            do week = (await Duel(ben, "ListRelationships", new() { ["entries"] = 20 }))["completedWeeks"]!.AsArray().SingleOrDefault();
            while (week == null);
            return (int)week["reward"]!["coins"]!;
        }

        var game = await Pick(mei, duel);
        await Duel(mei, "SubmitScore", Turn(game, 700));
        await Duel(ben, "AcceptRelationship", Named(duel));
        await Duel(ben, "SubmitScore", Turn(game, 600));
        server.Clock.Ahead = TimeSpan.FromDays(7);
        Assert.Equal(2, await Reward());

        server.Clock.Ahead = default;
        await Task.Delay(TimeSpan.FromSeconds(2.5), TestContext.Current.CancellationToken);
        foreach (var (first, second, score) in new[] { (ben, mei, 600), (mei, ben, 500) })
        {
            game = await Pick(first, duel);
            await Duel(first, "SubmitScore", Turn(game, score));
            await Duel(second, "SubmitScore", Turn(game, 1100 - score));
        }
        server.Clock.Ahead = TimeSpan.FromDays(7);
        Assert.Equal(7, await Reward());
    }

    /// <summary>A call for which all others wait until the test lets it end.</summary>
    [Service]
    internal sealed class Hold : ICalls
    {
        private static readonly SemaphoreSlim _ended = new(0);

        public static void End(int calls) => _ended.Release(calls);

        public void AddTo(Functions functions) =>
            functions.Add(
                "Hold",
                _ =>
                {
                    _ended.Wait(TestServer.Patience);
                    return Reply.Done;
                }
            );
    }

    [Fact]
    public async Task What_waits_for_its_turn_while_the_week_ends_counts_in_the_next_one()
    {
        await using var server = await TestServer.Start();
        var saturday = DateTimeOffset.FromUnixTimeMilliseconds(DuelWeeks.Start(server.Clock.GetUtcNow())).AddDays(7).AddMinutes(-10);
        server.Clock.Ahead = saturday - server.Clock.GetUtcNow();
        var (mei, ben, duel) = await Begin(server);
        var (ann, tom) = (await server.Join("ann", "198.51.100.1"), await server.Join("tom", "198.51.100.2"));
        var game = await Pick(mei, duel);
        await Duel(mei, "SubmitScore", Turn(game, 700));
        await Duel(ben, "AcceptRelationship", Named(duel));

        // Two at a time go on to the database.
        var held = new[] { ann.Ask("Hold"), ann.Ask("Hold") };
        await Task.Delay(300, TestContext.Current.CancellationToken);
        var last = Duel(ben, "SubmitScore", Turn(game, 600));
        await Task.Delay(300, TestContext.Current.CancellationToken);
        server.Clock.Ahead += TimeSpan.FromMinutes(20);
        var next = tom.Ask("SetXPMultiplier");
        await Task.Delay(300, TestContext.Current.CancellationToken);
        Hold.End(held.Length);
        await Task.WhenAll([.. held, last, next]);

        server.Clock.Ahead += TimeSpan.FromDays(7);
        foreach (var (player, coins) in new[] { (mei, 7), (ben, 2) })
        {
            player.Session = await player.Client.SessionRefreshAsync(player.Session);
            var week = (await Duel(player, "ListRelationships", new() { ["entries"] = 20 }))["completedWeeks"]!.AsArray().Single();
            Assert.Equal(coins, (int)week!["reward"]!["coins"]!);
        }
    }

    /// <summary>SQL by which the second one of each pair has won against the first one this week.</summary>
    private static string WeekOf(TestServer server, string pairs) =>
        $"""
            INSERT INTO duel (id, one, two, selector, updated)
            SELECT min(one, two) || '.' || max(one, two), one, two, one, 0 FROM ({pairs});
            INSERT INTO duel_member (player, duel, accepted) SELECT one, id, 1 FROM duel UNION ALL SELECT two, id, 1 FROM duel;
            INSERT INTO duel_week (duel, week, player, wins)
            SELECT duel, {DuelWeeks.Start(server.Clock.GetUtcNow())}, player, player = two FROM duel_member JOIN duel d ON d.id = duel;
            """;

    /// <summary>Whoever has so many is settled alone, and nobody is left out behind him.</summary>
    [Fact]
    public async Task A_week_ends_for_everybody_who_plays_with_somebody_of_a_thousand_duels()
    {
        await using var server = await TestServer.Start();
        var mei = await server.Join("mei");
        using var database = server.OpenDatabase();
        database.Run(
            $"""
            WITH RECURSIVE n(i) AS (SELECT 1000 UNION ALL SELECT i + 1 FROM n WHERE i < 2039)
            INSERT INTO player (id, pvp_id, created, coins, gems, replay_tokens) SELECT '!' || i, '!' || i, 0, 0, 0, 0 FROM n;
            {WeekOf(server, $"SELECT '{mei.Id}' AS one, id AS two FROM player WHERE id GLOB '!*'")}
            """
        );

        server.Clock.Ahead = TimeSpan.FromDays(7);
        while (database.Value("SELECT 1 FROM duel_settled WHERE duel = '' AND week > (SELECT max(week) FROM duel_week)") == null)
            await Task.Delay(50, TestContext.Current.CancellationToken);

        Assert.Equal(1040L, database.Value("SELECT count(*) FROM duel_week_reward WHERE (duels, coins) = (1, 7)"));
        Assert.Equal(1L, database.Value("SELECT count(*) FROM duel_week_reward WHERE (duels, coins) = (1000, 40)"));
    }

    /// <summary>Everybody else would wait until the weeks of all who played with him are settled, and each may have thousands of duels.</summary>
    [Fact]
    public async Task Whoever_leaves_as_a_week_ends_settles_nobody_elses()
    {
        await using var server = await TestServer.Start();
        var mei = await server.Join("mei");
        using var database = server.OpenDatabase();
        // There is much to settle before it is the turn of those who play with her.
        database.Run(
            $"""
            WITH RECURSIVE n(i) AS (SELECT 1000 UNION ALL SELECT i + 1 FROM n WHERE i < 2999)
            INSERT INTO player (id, pvp_id, created, coins, gems, replay_tokens)
            SELECT '!' || i, '!' || i, 0, 0, 0, 0 FROM n UNION ALL SELECT '~' || i, '~' || i, 0, 0, 0, 0 FROM n WHERE i < 1005;
            {WeekOf(
                server,
                $"""
                SELECT id AS one, '!' || (substr(id, 2) + 1) AS two FROM player WHERE id GLOB '!*[02468]'
                UNION ALL SELECT '{mei.Id}', id FROM player WHERE id GLOB '~*' UNION ALL SELECT '~1000', id FROM player WHERE id GLOB '~*[1-9]'
                """
            )}

            CREATE TABLE settled (player TEXT);
            CREATE TRIGGER settled_meanwhile AFTER DELETE ON duel BEGIN
                INSERT INTO settled SELECT player FROM duel_week_reward WHERE player = old.two;
            END;
            """
        );

        server.Clock.Ahead = TimeSpan.FromDays(7);
        mei = await server.Join("mei");
        await mei.Call("DeleteAccount");

        Assert.Equal(0L, database.Value("SELECT count(*) FROM settled"));
        Assert.Equal(5L, database.Value("SELECT count(*) FROM player WHERE id GLOB '~*' AND coins = 7"));
        while (database.Value("SELECT 1 FROM duel_settled WHERE duel = '' AND week > (SELECT max(week) FROM duel_week)") == null)
            await Task.Delay(50, TestContext.Current.CancellationToken);
        Assert.Equal(4L, database.Value("SELECT count(*) FROM duel_week_reward WHERE player GLOB '~*' AND (duels, coins) = (1, 7)"));
        Assert.Equal(1L, database.Value("SELECT count(*) FROM duel_week_reward WHERE player = '~1000' AND (duels, coins) = (4, 8)"));
    }

    [Fact]
    public async Task Every_call_that_is_repeated_after_a_lost_reply_counts_once()
    {
        await using var server = await TestServer.Start();
        var (mei, ben, duel) = await Begin(server);
        async Task<JsonObject> Twice(Player player, string action, JsonObject parameters)
        {
            var first = await Duel(player, action, parameters);
            var second = await Duel(player, action, (JsonObject)parameters.DeepClone());
            Assert.Equal(first["pingPongGames"]?.ToJsonString(), second["pingPongGames"]?.ToJsonString());
            return second;
        }

        await Twice(mei, "CreateRelationship", new() { ["opponentId"] = ben.Id });
        var game = (string)(await Twice(mei, "PickGame", Choice(duel)))["pingPongGames"]![0]!["pingPongGameId"]!;
        // Another choice after a look at the puzzle gives the same game.
        Assert.Equal(game, await Pick(mei, duel, "counting"));
        await Twice(mei, "SubmitScore", Turn(game, 5));
        await Twice(ben, "AcceptRelationship", Named(duel));
        await Twice(ben, "SubmitScore", Turn(game, 5));
        var coins = await Coins(mei) + await Coins(ben);
        await Twice(mei, "ClaimGameReward", Turn(game));
        await Twice(ben, "ClaimGameReward", Turn(game));
        Assert.Equal(coins + 6, await Coins(mei) + await Coins(ben));
        Assert.Equal((10, 10), (await Xp(mei), await Xp(ben)));
        var next = await Pick(ben, duel);
        await Twice(ben, "SurrenderGame", Turn(next));
        Assert.Equal(coins + 1, await Coins(mei) + await Coins(ben));

        // An invitation that is withdrawn or declined is gone for both, and they may begin anew.
        var cleo = await server.Join("cleo");
        var invitation = await Invite(mei, cleo);
        await Twice(mei, "SurrenderGame", Turn(await Pick(mei, invitation)));
        await Invite(mei, cleo);
        // She does not see it yet, and Mei may be playing.
        Assert.NotNull(await Refused(cleo, "DeclineRelationship", Named(invitation)));
        await Play(mei, invitation);
        await mei.OpenSocket();
        await Twice(cleo, "DeclineRelationship", Named(invitation));
        Assert.Equal((string?)invitation["relationshipId"], (string?)(await Pushed(mei))["removedRelationships"]![0]);
        await Invite(cleo, mei);
    }

    [Fact]
    public async Task Whoever_takes_his_time_with_the_first_game_does_not_lose_it_to_the_opponents_invitation()
    {
        await using var server = await TestServer.Start();
        var (mei, ben) = (await server.Join("mei"), await server.Join("ben"));
        var game = await Pick(mei, await Invite(mei, ben));
        server.Clock.Ahead += TimeSpan.FromMinutes(50);
        Assert.NotNull(await Refused(ben, "CreateRelationship", new() { ["opponentId"] = mei.Id }));
        await Duel(mei, "SubmitScore", Turn(game, 5));
    }

    [Fact]
    public async Task Nobody_acts_for_another_or_out_of_turn()
    {
        await using var server = await TestServer.Start();
        var (mei, ben, duel) = await Begin(server);
        var eve = await server.Join("eve");
        Assert.NotNull(await Refused(mei, "CreateRelationship", new() { ["opponentId"] = mei.Id }));
        Assert.NotNull(await Refused(mei, "CreateRelationship", new() { ["opponentId"] = "nobody" }));
        Assert.NotNull(await Refused(ben, "PickGame", Choice(duel)));
        Assert.NotNull(await Refused(mei, "PickGame", Choice(duel, "no game")));
        Assert.NotNull(await Refused(mei, "DeclineRelationship", Named(duel)));
        var game = await Pick(mei, duel);
        foreach (var action in new[] { "SubmitScore", "SurrenderGame", "ClaimGameReward" })
        {
            Assert.NotNull(await Refused(eve, action, Turn(game, 5)));
            Assert.NotNull(await Refused(ben, action, Turn(game, 5)));
        }
        foreach (var action in new[] { "AcceptRelationship", "DeclineRelationship", "MuteRelationship", "ViewWeeklyRelationshipSummary" })
            Assert.NotNull(await Refused(eve, action, Named(duel)));
        Assert.NotNull(await Refused(mei, "SubmitScore", Turn(game, -1)));
        Assert.NotNull(await Refused(mei, "ClaimGameReward", Turn(game)));
        Assert.NotNull(await Refused(mei, "ClaimWeekReward", new() { ["weekStartTime"] = 0 }));
        Assert.Empty((await Duel(eve, "ListRelationships", new() { ["entries"] = 20 }))["relationships"]!.AsArray());
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public async Task A_game_that_an_update_took_away_holds_up_no_duel_but_a_typing_error_ends_none(bool typingError)
    {
        await using var server = await TestServer.Start();
        var (mei, ben, duel) = await Begin(server);
        await Duel(mei, "SubmitScore", Turn(await Pick(mei, duel), 700));
        var records = server.CopyRecords();
        var record = Path.Combine(records, "minigamesInventory", "reflex.json");
        if (typingError)
            await File.AppendAllTextAsync(record, "}");
        else
            File.Delete(record);

        await server.Restart(options => options with { RecordFolder = records });

        mei = await server.Join("mei");
        var found = Of(await Duel(mei, "ListRelationships", new() { ["entries"] = 10 }));
        Assert.Equal(typingError, (string?)found["activePingPongGameId"] != null);
        Assert.Equal(mei.Id, (string?)found["nextGameSelector"]);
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
        server.Clock.Ahead = TimeSpan.FromDays(8);
        (mei, ben) = (await server.Join("mei"), await server.Join("ben"));
        await ben.OpenSocket();
        await mei.Ask("PokePlayer", Nudge(ben));
        // The game hides what nobody has touched for a week.
        var shown = Of(await Duel(ben, "ListRelationships", new() { ["entries"] = 1 }));
        Assert.Equal(server.Clock.GetUtcNow().ToUnixTimeMilliseconds(), (double)shown["lastUpdateTime"]!, 60_000.0);
        Assert.Equal(mei.Id, (string?)(await ben.Pushed("Poke"))["data"]!["playerId"]);
        Assert.NotNull(await mei.Refused("PokePlayer", Nudge(ben)));
        Assert.NotNull(await ben.Refused("PokePlayer", Nudge(mei)));
        Assert.True((bool)Of(await Duel(ben, "MuteRelationship", Named(duel)))["muted"]!);
        Assert.False((bool)Of(await Duel(mei, "ListRelationships", new() { ["entries"] = 1 }))["muted"]!);
        // It comes back to his list, however long it was muted.
        server.Clock.Ahead = TimeSpan.FromDays(17);
        ben = await server.Join("ben");
        shown = Of(await Duel(ben, "UnmuteRelationship", Named(duel)));
        Assert.False((bool)shown["muted"]!);
        Assert.Equal(server.Clock.GetUtcNow().ToUnixTimeMilliseconds(), (double)shown["lastUpdateTime"]!, 60_000.0);
    }

    /// <summary>Neither of them saw it any more, and she could send him no other.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public async Task A_friend_who_was_away_finds_the_invitation_that_he_is_reminded_of(bool isFriend)
    {
        await using var server = await TestServer.Start();
        var (mei, ben, duel) = await Begin(server);
        if (isFriend)
            await ben.Follow(mei);
        await Play(mei, duel);
        server.Clock.Ahead = TimeSpan.FromDays(9);
        (mei, ben) = (await server.Join("mei"), await server.Join("ben"));
        await mei.Ask("PokePlayer", new() { ["opponentId"] = ben.Id });
        var shown = (double)Of(await Duel(ben, "ListRelationships", new() { ["entries"] = 1 }))["lastUpdateTime"]!;
        Assert.Equal(isFriend ? 0 : 9, Math.Round((server.Clock.GetUtcNow().ToUnixTimeMilliseconds() - shown) / 86_400_000));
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
            var page = await Duel(mei, "ListRelationships", new() { ["entries"] = 3, ["pagingToken"] = token });
            found.AddRange(page["relationships"]!.AsArray().Select(duel => (string)duel!["relationshipId"]!));
            token = (string?)page["pagingToken"];
        } while (token != null);
        Assert.Equal((7, 7), (found.Count, found.Distinct().Count()));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public async Task Robots_invite_overnight_whoever_has_few_duels(bool findsTheFirstAlone)
    {
        await using var server = await TestServer.Start();
        var mei = await server.Join("mei");
        async Task<int> InTheMorning(double days)
        {
            server.Clock.Ahead += TimeSpan.FromDays(days);
            mei.Session = await mei.Client.SessionRefreshAsync(mei.Session);
            // No two of them write the same.
            var robots = (await mei.Ask("AccountDetailsRequest"))["playerBotData"]!.AsObject();
            var lines = robots.Select(robot => ((string)robot.Value!["notificationContent"]![0]!).Split(": ")[1]).ToList();
            Assert.Equal(lines.Distinct(), lines);
            var duels = await Duel(mei, "ListRelationships", new() { ["entries"] = 20 });
            // Each with another game.
            var games = duels["pingPongGames"]!.AsArray().Select(game => (string)game!["minigame"]!).ToList();
            Assert.Equal(games.Distinct(), games);
            // The game shows no others.
            var oldest = (server.Clock.GetUtcNow() - TimeSpan.FromDays(7)).ToUnixTimeMilliseconds();
            return duels["relationships"]!.AsArray().Count(duel => (long)duel!["lastUpdateTime"]! >= oldest);
        }

        // Nobody knows her yet.
        Assert.Equal(0, await InTheMorning(1));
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
        Assert.Equal(3, await InTheMorning(1));
        Assert.Equal(3, await InTheMorning(0));
        Assert.Equal(4, await InTheMorning(1));
        Assert.Equal(4, await InTheMorning(1));
        // After a holiday all of them are back.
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
        Assert.Equal((Robot, "counting"), ((string?)game["playerSelected"], (string?)game["minigame"]));
        Assert.InRange((int)game["scores"]![0]!["score"]!, 500, 2600);
        await Duel(mei, "AcceptRelationship", Named(duel));

        // Whoever would rather invite the robot than accept its invitation may.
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
        Assert.Equal((ben.Id, 2), ((string?)own["nextGameSelector"], own["acceptedPlayerIds"]!.AsArray().Count));

        for (var i = 0; i < 60; i++)
        {
            // The robot picked and played; then the player picks, and the robot answers in its own time.
            await Duel(mei, "SubmitScore", Turn((string)game["pingPongGameId"]!, 2000));
            await Duel(mei, "SubmitScore", Turn(await Pick(mei, duel, "reflex"), 2000));
            await NextMove();
            await NextMove();
        }
        var profiles = await mei.Ask("PlayerProfiles", new() { ["playerIDs"] = mei.Id });
        var stats = profiles["profiles"]![0]!["basicGameStats"]!["allTime"]!;
        Assert.Equal(120, (int)stats["pvpWon"]! + (int)stats["pvpLost"]!);
        Assert.InRange((int)stats["pvpWon"]!, 50, 110);

        async Task NextMove()
        {
            server.Clock.Ahead += TimeSpan.FromSeconds(15);
            game = (await Duel(mei, "ListRelationships", new() { ["entries"] = 1 }))["pingPongGames"]![0]!;
        }
    }

    [Fact]
    public async Task Whoever_plays_as_usual_wins_the_first_duel()
    {
        await using var server = await TestServer.Start();
        for (var i = 0; i < 12; i++)
        {
            var newcomer = await server.Join($"newcomer {i}");
            await newcomer.Play("counting", 4000);
            var invitation = (await Duel(newcomer, "ListRelationships", new() { ["entries"] = 1 }))["pingPongGames"]![0]!;
            Assert.InRange((int)invitation["scores"]!.AsArray().Single()!["score"]!, 1000, 3500);

            // The one that he picks himself too.
            var other = Of(await Duel(newcomer, "CreateRelationship", new() { ["opponentId"] = SecondRobot }));
            await Duel(newcomer, "SubmitScore", Turn(await Pick(newcomer, other, "counting"), 3000));
            server.Clock.Ahead += TimeSpan.FromMinutes(1);
            var games = (await Duel(newcomer, "ListRelationships", new() { ["entries"] = 5 }))["pingPongGames"]!.AsArray();
            var answered = games.Single(game => game!["scores"]!.AsArray().Count == 2)!["scores"]!.AsArray();
            Assert.Equal(3000, answered.Max(turn => (int)turn!["score"]!));
        }
    }

    [Fact]
    public async Task A_robots_move_that_fails_holds_up_no_other_and_is_tried_again()
    {
        await using var server = await TestServer.Start();
        var (mei, ben) = (await server.Join("mei"), await server.Join("ben"));
        async Task<string> Challenge(Player player)
        {
            var duel = Of(await Duel(player, "CreateRelationship", new() { ["opponentId"] = Robot }));
            await Duel(player, "SubmitScore", Turn(await Pick(player, duel), 500));
            return (string)duel["relationshipId"]!;
        }
        async Task<int> Wins(Player player)
        {
            var week = Of(await Duel(player, "ListRelationships", new() { ["entries"] = 1 }))["weeklyTracking"]![0]!;
            return (int)week["playerOneWinCount"]! + (int)week["playerTwoWinCount"]!;
        }
        var broken = await Challenge(mei);
        await Challenge(ben);
        using var database = server.OpenDatabase();
        database.Run(
            $"CREATE TRIGGER broken BEFORE UPDATE OF winner ON duel_game WHEN new.duel = '{broken}' BEGIN SELECT raise(ABORT, 'no'); END"
        );
        await mei.OpenSocket();

        server.Clock.Ahead += TimeSpan.FromSeconds(15);
        Assert.Equal((0, 1), (await Wins(mei), await Wins(ben)));

        database.Run("DROP TRIGGER broken");
        server.Clock.Ahead += TimeSpan.FromMinutes(11);
        Assert.Equal(1, await Wins(mei));
        // Of the move that was undone nobody has heard.
        Assert.Equal(2, (await Pushed(mei))["pingPongGames"]![0]!["scores"]!.AsArray().Count);
    }

    /// <summary>The game's own server has no other clock than the player's machine, and she sets it by hand after a flight.</summary>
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
        server.Clock.Ahead = TimeSpan.FromMinutes(15);
        var played = (await Duel(mei, "ListRelationships", new() { ["entries"] = 1 }))["pingPongGames"]!.AsArray();
        Assert.Contains(played, each => each!["scores"]!.AsArray().Count == 2);
    }

    [Fact]
    public async Task Changed_options_stay_until_the_game_is_over_or_the_duel_is_gone()
    {
        await using var server = await TestServer.Start();
        var (mei, ben, duel) = await Begin(server);
        async Task<string> PickChanged(Player player, JsonNode duel)
        {
            var choice = Choice(duel);
            choice["modConfig"] = """{"background":"x"}""";
            return (string)(await Duel(player, "PickGame", choice))["pingPongGames"]![0]!["pingPongGameId"]!;
        }
        using var database = server.OpenDatabase();
        long Kept()
        {
            using var command = database.CreateCommand();
            command.CommandText = "SELECT count(*) FROM instant_config";
            return (long)command.ExecuteScalar()!;
        }
        var game = await PickChanged(mei, duel);
        await Duel(mei, "SubmitScore", Turn(game, 5));
        await Duel(ben, "AcceptRelationship", Named(duel));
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

    /// <summary>They would soon know every game that was ever made, and everybody waits while they forget one.</summary>
    [Fact]
    public async Task Robots_remember_only_the_games_that_come_with_the_program()
    {
        await using var server = await TestServer.Start();
        var mei = await server.Join("mei");
        foreach (var game in new[] { await GameLabTests.Create(mei), "reflex" })
        {
            var duel = Of(await Duel(mei, "CreateRelationship", new() { ["opponentId"] = Robot }));
            await Duel(mei, "SubmitScore", Turn(await Pick(mei, duel, game), 100));
            server.Clock.Ahead += TimeSpan.FromSeconds(15);
            await mei.Ask("SetXPMultiplier");
            using var database = server.OpenDatabase();
            Assert.Equal(game == "reflex" ? 1L : 0, database.Value($"SELECT count(*) FROM player_game WHERE player = '{Robot}'"));
            database.Run("DELETE FROM duel");
        }
    }

    [Fact]
    public async Task Impossible_scores_make_no_robot_too_strong_for_a_newcomer()
    {
        await using var server = await TestServer.Start();
        // More than the robots that come to the board.
        for (var i = 0; i < 10; i++)
            await (await server.Join("cheat" + i)).Play("racing", int.MaxValue);
        var newcomer = await server.Join("newcomer");
        var duel = Of(await Duel(newcomer, "CreateRelationship", new() { ["opponentId"] = Robot }));
        await Duel(newcomer, "SubmitScore", Turn(await Pick(newcomer, duel, "racing"), 0));
        server.Clock.Ahead += TimeSpan.FromSeconds(15);
        var game = (await Duel(newcomer, "ListRelationships", new() { ["entries"] = 1 }))["pingPongGames"]!
            .AsArray()
            .First(game => game!["scores"]!.AsArray().Count == 2)!;
        Assert.InRange(game["scores"]!.AsArray().Max(turn => (int)turn!["score"]!), 1, TestServer.Pays("racing").Usual * 0.4);
    }

    [Fact]
    public async Task An_impossible_score_counts_as_the_highest_one_and_no_robot_keeps_up_with_it()
    {
        await using var server = await TestServer.Start();
        var cheat = await server.Join("cheat");
        var (usual, highest) = TestServer.Pays("racing");
        var duel = Of(await Duel(cheat, "CreateRelationship", new() { ["opponentId"] = Robot }));
        var turn = Turn(await Pick(cheat, duel, "racing"), int.MaxValue);
        var played = (await Duel(cheat, "SubmitScore", turn))["pingPongGames"]![0]!["scores"]!.AsArray();
        Assert.Equal(highest, (int)played.Single()!["score"]!);
        server.Clock.Ahead += TimeSpan.FromSeconds(15);
        var scores = (await Duel(cheat, "ListRelationships", new() { ["entries"] = 1 }))["pingPongGames"]!
            .AsArray()
            .Select(game => game!["scores"]!.AsArray())
            .First(scores => scores.Count == 2);
        Assert.InRange(scores.Min(turn => (int)turn!["score"]!), usual * 0.9, usual * 2.7);
    }

    [Fact]
    public async Task Opponents_are_suggested_once_until_all_were_seen()
    {
        await using var server = await TestServer.Start();
        var (mei, ben) = (await server.Join("mei"), await server.Join("ben"));
        await ben.Call("AccountDetailsRequest");
        async Task<List<string>> Matches(params string[] viewed) =>
            [
                .. (await mei.Ask("RequestPVPMatches", new() { ["viewedPlayers"] = new JsonArray([.. viewed]) }))["matches"]!
                    .AsArray()
                    .Select(id => (string)id!),
            ];
        // Who has not said a name yet has not arrived.
        Assert.DoesNotContain(ben.Id, await Matches());
        await ben.Ask("ChangeUserDetailsRequest", new() { ["displayName"] = "Ben" });
        var all = await Matches();
        Assert.Equal(ben.Id, all[0]);
        Assert.DoesNotContain(mei.Id, all);
        Assert.Equal(11, all.Count);
        // Whom he plays already comes after everybody new.
        await Invite(mei, ben);
        Assert.Equal(ben.Id, (await Matches())[^1]);
        Assert.DoesNotContain(ben.Id, await Matches(ben.Id));
        Assert.Equal(11, (await Matches([.. all])).Count);
    }
}
