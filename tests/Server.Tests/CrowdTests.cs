/*
 * Pits a crowd of accounts at one or a few addresses against honest players who have an address
 * each, and checks that the crowd can't take over cups, leagues, boards, suggestions, chats or
 * duels. InitializeAsync prepares 28 of the crowd and 12 honest players, and More adds to the
 * crowd or changes its age. The tests then act through helpers such as Compete, Write, Invite and
 * Begin, and look at the result through the game's requests or straight in the database. Order
 * matters throughout: who joins, plays or writes first decides what is left for those who come
 * later.
 */
using System.Text.Json.Nodes;
using Microsoft.Data.Sqlite;
using Velmora.Server;

namespace Server.Tests;

/// <summary>Somebody at one address is many players, who do what they like. Everybody else comes from elsewhere.</summary>
public sealed class CrowdTests : IAsyncLifetime
{
    /// <summary>
    /// XP that is written straight into the database, so that level limits don't get in the way of
    /// what is tested.
    /// </summary>
    private const int Level = 5000;

    /// <summary>
    /// Both lists keep the order of joining. More appends to the crowd, so the tests pick the
    /// newest ones from the end, as in _crowd[^1].
    /// </summary>
    private readonly List<Player> _crowd = [],
        _honest = [];
    /// <summary>
    /// Set in InitializeAsync, which xUnit runs before each test on a new instance; no server or
    /// list is shared between tests.
    /// </summary>
    private TestServer _server = null!;

    /// <summary>Early on a Monday. All have been here for a month, and have names.</summary>
    public async ValueTask InitializeAsync()
    {
        _server = await TestServer.Start();
        var now = _server.Clock.GetUtcNow();
        // DayOfWeek begins with Sunday as 0, so (day + 6) % 7 counts the days since Monday. On a
        // Wednesday that is (3 + 6) % 7 = 2, and 7 - 2 = 5 days lead to the next Monday. On a
        // Monday it gives 7, so the clock goes forward in any case.
        var days = 7 - ((int)now.DayOfWeek + 6) % 7;
        // One o'clock on that Monday. A test can then move on by a day or so without crossing into
        // another week, and End knows that eight days do cross it.
        _server.Clock.Ahead = now.UtcDateTime.Date.AddDays(days).AddHours(1) - now.UtcDateTime;
        for (var i = 0; i < 28; i++)
            _crowd.Add(await _server.Join("crowd" + i, "203.0.113.5"));
        for (var i = 0; i < 12; i++)
            _honest.Add(await _server.Join("honest" + i, "198.51.100." + i));
        using var database = _server.OpenDatabase();
        // Robots are left as they are. Everybody else gets the same division, since league groups
        // are formed among equals, and an age of 30 days, counted in milliseconds.
        database.Run(
            $"""
            UPDATE player SET xp = {Level}, division = 3, coins = 500, name = id, created = created - 30 * 86400000, login_day = unixepoch() / 86400
            WHERE id NOT IN (SELECT player FROM robot)
            """
        );
    }

    public ValueTask DisposeAsync() => _server.DisposeAsync();

    /// <summary>More of them, who can do as much. All but the first came so many days ago.</summary>
    private async Task More(int count, int days, string from = "203.0.113.5")
    {
        // The number in the name is the length of the list before joining, so devices are called
        // late28, late29 and so on. Tests use these names later to join again as the same player.
        for (var i = 0; i < count; i++)
            _crowd.Add(await _server.Join("late" + _crowd.Count, from));
        // Skip(1) takes in everybody but the first, also those who joined earlier. More(0, days)
        // therefore adds nobody and gives 27 of the crowd a new age, while _crowd[0] stays a month
        // old; a later call changes the age of those from an earlier call too.
        using var database = _server.OpenDatabase();
        database.Run(
            $"""
            UPDATE player SET xp = {Level}, division = 3, coins = 500, waits = 0, created = {_server.Clock.GetUtcNow().AddDays(
                -days
            ).ToUnixTimeMilliseconds()}
            WHERE id IN ('{string.Join("', '", _crowd.Skip(1).Select(one => one.Id))}')
            """
        );
    }

    /// <summary>Has him play in his league and a cup.</summary>
    /// <returns>With whom: his group and his room.</returns>
    private static async Task<(int, string)> Compete(Player player)
    {
        // The round comes first because it brings him into a league group, whose number is read
        // below. The result can be compared as a pair: equal means the same league group and the
        // same cup room.
        await player.Play("reflex", 500);
        var cup = (await TournamentTests.Offers(player))["coffee-break"];
        var room = await TournamentTests.Room(TournamentTests.Request(player, "Enter", cup.Need("id")));
        return ((int)(await player.Ask("AccountDetailsRequest"))["leagueData"]!["cohort"]!, room.Need("roomId"));
    }

    [Theory]
    [InlineData("coffee-break")]
    [InlineData("open-air")]
    public async Task Few_of_them_win_a_cup_before_others(string name)
    {
        var cup = (await TournamentTests.Offers(_honest[0]))[name];
        // Enters the cup and hands in a finished entry at once. With best it has the highest
        // result of each game, otherwise the usual one.
        async Task<string> Play(Player player, bool best)
        {
            var room = (await TournamentTests.Room(TournamentTests.Request(player, "Enter", cup.Need("id")))).Need("roomId");
            var entry = TournamentTests.Entry(cup, room, 0);
            foreach (var game in cup["games"]!.AsArray().Select(game => game!["gameKey"]!.GetValue<string>()))
                entry["gameTimes"]![game] = best ? TestServer.Pays(game).Highest : TestServer.Pays(game).Usual;
            // The total has to be the sum of the times set above, so it is worked out after the
            // loop.
            entry["msTaken"] = entry["gameTimes"]!.AsObject().Sum(game => (int)game.Value!);
            await player.Ask("CommitTournamentTime", entry);
            return room;
        }
        // Fourteen come before the first honest player and fourteen after her, so neither coming
        // early nor coming late may help them.
        foreach (var one in _crowd.Take(14))
            await Play(one, best: true);
        var room = await Play(_honest[0], best: false);
        foreach (var one in _crowd.Skip(14))
            await Play(one, best: true);
        // The second honest player has to land in the room of the first, though fourteen others
        // have entered in between.
        Assert.Equal(room, await Play(_honest[1], best: false));

        // All 28 had the best results, yet at most five of them may stand in the room of the two
        // honest players.
        var winners = (await TournamentTests.Standings(_honest[0], cup, room)).Select(entry => entry.Need("userId")).ToList();
        Assert.InRange(winners.Count(id => _crowd.Exists(one => one.Id == id)), 0, 5);
    }

    [Fact]
    public async Task Few_of_them_are_among_others_however_many_groups_these_play_in()
    {
        using var database = _server.OpenDatabase();
        foreach (var player in _honest.Take(2))
            await Compete(player);
        // Puts the second honest player into another league group and into a copy of the cup room.
        // The copy goes through a temporary table because only its id may differ from the first
        // room.
        database.Run(
            $"""
            UPDATE league_member SET cohort = 1 WHERE player = '{_honest[1].Id}';
            CREATE TEMP TABLE other AS SELECT * FROM tournament_room;
            UPDATE other SET id = 'other';
            INSERT INTO tournament_room SELECT * FROM other;
            UPDATE tournament_member SET room = 'other' WHERE player = '{_honest[1].Id}';
            """
        );
        foreach (var one in _crowd.Take(6))
            await Compete(one);

        foreach (var (members, group) in new[] { ("league_member", "cohort"), ("tournament_member", "room") })
        {
            var honest = $"SELECT {group} FROM {members} WHERE player IN ('{_honest[0].Id}', '{_honest[1].Id}')";
            // Makes sure that the two really are in two groups, without which the count below
            // would prove nothing.
            Assert.Equal(2L, database.Value($"SELECT count(DISTINCT {group}) FROM ({honest})"));
            var crowd = string.Join("', '", _crowd.Select(one => one.Id));
            // Six have tried and five got in, counted over both groups together. A limit for each
            // group alone would have let the sixth into the other one.
            Assert.Equal(5L, database.Value($"SELECT count(*) FROM {members} WHERE {group} IN ({honest}) AND player IN ('{crowd}')"));
        }
    }

    [Fact]
    public async Task Few_of_them_are_in_anybodys_league_and_one_on_a_board_of_XP()
    {
        // 28 + 7 = 35 of them, all but the first newly dated to 30 days.
        await More(7, days: 30);
        await _honest[0].Play("reflex", 500);
        // Each plays twice and an honest player once, so each of them has earned more than either
        // honest one.
        foreach (var one in _crowd)
        {
            await one.Play("reflex", 500);
            await one.Play("reflex", 500);
        }
        await _honest[1].Play("reflex", 500);

        var leagues = new List<JsonNode>();
        foreach (var player in _honest.Take(2))
            leagues.Add((await player.Ask("AccountDetailsRequest"))["leagueData"]!);
        // Seventy rounds of the crowd lie between the two, and still they share a group.
        Assert.Equal((int)leagues[0]["cohort"]!, (int)leagues[1]["cohort"]!);
        Assert.InRange((int)leagues[1]["status"]!["rank"]!, 1, 6 + 10);
        using var database = _server.OpenDatabase();
        // The place with the most players, which is the crowd's address, as the honest ones have
        // one each.
        const string There = "(SELECT place FROM player_place GROUP BY 1 ORDER BY count(*) DESC LIMIT 1)";
        // Counts the crowd's rows on the boards that match the pattern. Rows on boards ending in
        // ".unseen" are left out, so this is what others get to see.
        long Crowd(string board) =>
            (long)
                database.Value(
                    $"SELECT count(*) FROM score JOIN player_place USING (player) WHERE place = {There} AND board GLOB '{board}' AND board NOT GLOB '*.unseen'"
                )!;
        Assert.InRange(Crowd($"LeaguePoints.cohort.{leagues[0]["cohort"]}.*"), 0, 5);
        // All 35 do have a league board to stand on; they are spread out, not shut out.
        Assert.Equal(35, Crowd("LeaguePoints.*"));
        Assert.Equal(1, Crowd("XPBoardGlobalPartWeekly.*"));

        // Whoever of them stands there for nobody else sees himself, with all that he has earned.
        var board = (string)database.Value("SELECT board FROM score WHERE board GLOB 'XPBoardGlobalPartWeekly.*' LIMIT 1")!;
        // The last one has played twice for 12 XP each and must be shown the full 24, although one
        // of the crowd at most is visible to others.
        var last = await _crowd[^1].Call("GetLeaderboardEntriesRequest", new() { ["leaderboards"] = new JsonArray(board) });
        Assert.Equal(24, (int)last[board]!["xpAmount"]!);
        // But not whoever earns more than those who came first.
        for (var round = 0; round < 5; round++)
            await _crowd[^1].Play("reflex", 500);
        Assert.Equal(1, Crowd("XPBoardGlobalPartWeekly.*"));
        // Two rounds before and five now make seven, at 12 XP each: 84. The count above stays at
        // one, so a better one replaces whoever stood there instead of joining him.
        Assert.Equal(12L * 7, database.Value($"SELECT score FROM score WHERE board = '{board}' AND player = '{_crowd[^1].Id}'"));
    }

    /// <summary>He would be first at her place each time, and she had nobody but him to play with.</summary>
    [Theory]
    [InlineData(0)]
    [InlineData(8)]
    public async Task Whoever_was_at_their_place_before_plays_with_others_however_patient_they_are(int days)
    {
        // Changes the age of all but _crowd[0], who stays at 30 days and is the one that was there
        // before.
        await More(0, days);
        foreach (var guest in _crowd[1..6])
            await Compete(guest);
        // Five younger ones from his address have been placed already. If they used up what his
        // address may have among others, he would not get into the honest player's group and room.
        Assert.Equal(await Compete(_honest[0]), await Compete(_crowd[0]));
    }

    /// <summary>They follow everybody, and each other, and come before her and after her. They leave her a prize.</summary>
    [Theory]
    [InlineData(0)]
    [InlineData(30)]
    public async Task Whoever_finds_no_place_among_others_plays_with_friends_and_with_few_of_them(int days)
    {
        await More(0, days);
        var (mei, ben) = (_crowd[^1], _crowd[^2]);
        // The 26 who are left; the two friends are the last of the list and play the part of
        // honest people at the same address.
        var guests = _crowd[..^2];
        using var database = _server.OpenDatabase();
        var friends = $"'{mei.Id}', '{ben.Id}'";
        // Everybody follows everybody, except that the two friends follow nobody but each other.
        // The guests thus follow them without being followed back, and that must not count as
        // friendship.
        database.Run(
            $"""
            INSERT INTO follow (player, followed, since) SELECT one.id, other.id, 0 FROM player one JOIN player other ON other.id <> one.id
            WHERE one.id NOT IN ({friends}) OR other.id IN ({friends})
            """
        );
        await Compete(_honest[0]);
        // Six guests compete before Mei and six after her, so the groups around her could fill up
        // from both sides.
        foreach (var guest in guests[..6])
            await Compete(guest);
        var group = await Compete(mei);
        foreach (var guest in guests[6..12])
            await Compete(guest);
        // Then thousands from a mobile network.
        database.Run(
            $"""
            CREATE TEMP TABLE late AS WITH n AS (SELECT 1 AS i UNION ALL SELECT i + 1 FROM n WHERE i < 200) SELECT i, '~' || i AS id FROM n;
            INSERT INTO player (id, pvp_id, created, coins, gems, replay_tokens) SELECT id, id, 0, 0, 0, 0 FROM late;
            INSERT INTO league_member SELECT week, id, division, 100 + i, company, id FROM late, league_member WHERE player = '{mei.Id}';
            INSERT INTO tournament_room SELECT late.id, tournament, starts, ends + i, over, company
                FROM late, tournament_room room WHERE room.id = '{group.Item2}'
            """
        );
        // Her friend still finds her group and her room behind those 200.
        Assert.Equal(group, await Compete(ben));

        var league = $"SELECT count(*) FROM league_member WHERE cohort = {group.Item1} AND player NOT IN ({friends})";
        var cup = $"SELECT count(*) FROM tournament_member WHERE plays_at IS NULL AND room = '{group.Item2}' AND player NOT IN ({friends})";
        // At most nine others beside the two friends, which keeps their group from being filled by
        // the guests.
        Assert.InRange((long)database.Value(league)!, 0, 9);
        Assert.InRange((long)database.Value(cup)!, 0, 9);
    }

    /// <summary>A family, a class on its first morning, or a mobile network's thousands: nobody is alone with robots.</summary>
    [Theory]
    [InlineData(30, new[] { 5, 23 }, new[] { 5, 8, 15 })]
    [InlineData(0, new[] { 6, 22 }, new[] { 6, 7, 15 })]
    public async Task Five_at_one_place_play_with_everybody_and_all_others_there_with_each_other(int days, int[] inLeagues, int[] inCups)
    {
        await More(0, days);
        await Compete(_honest[0]);
        var groups = new List<(int League, string Room)>();
        foreach (var one in _crowd)
            groups.Add(await Compete(one));
        // Sorted sizes of the groups the crowd ended up in. In each case they add up to its 28
        // players, such as 5 + 23 in the leagues and 5 + 8 + 15 in the cups. With days = 0 the
        // first of them is still a month old, and the smallest group has six.
        Assert.Equal(inLeagues, groups.CountBy(group => group.League).Select(group => group.Value).Order());
        Assert.Equal(inCups, groups.CountBy(group => group.Room).Select(group => group.Value).Order());
    }

    /// <summary>They have joined first, with the best scores, and go elsewhere then. The last ones are where she is.</summary>
    [Theory]
    [InlineData(3, false)]
    [InlineData(30, false)]
    [InlineData(3, true)]
    [InlineData(30, true)]
    public async Task Guests_from_a_handful_of_places_leave_a_prize_and_a_rise_to_whoever_comes_next(int days, bool isThereToo)
    {
        // Four guests at each of five places make twenty. With isThereToo the last four share
        // Mei's own address.
        for (var place = 0; place < 5; place++)
            await More(4, days, from: isThereToo && place == 4 ? "198.51.100.0" : "192.0.2." + place);
        using var database = _server.OpenDatabase();
        var mei = _honest[0];
        // Makes her as new as the newest guest, so that she has no advantage from her age.
        database.Run($"UPDATE player SET created = (SELECT max(created) FROM player) WHERE id = '{mei.Id}'");
        var guests = _crowd[^20..];
        foreach (var guest in guests)
        {
            await Compete(guest);
            // Moves the guest to a place of his own right after he has joined, so that at the end
            // nothing in this table ties the twenty together.
            database.Run($"UPDATE player_place SET place = player WHERE player = '{guest.Id}'");
        }
        var (league, room) = await Compete(mei);
        var crowd = $"player IN ('{string.Join("', '", guests.Select(guest => guest.Id))}')";
        // At least ten of the twenty have to be in her group, or the prize and the rise below
        // would be too easily won.
        Assert.InRange((long)database.Value($"SELECT count(*) FROM league_member WHERE cohort = {league} AND {crowd}")!, 10, 20);
        // A comparison is 1 or 0 in SQLite: guests get 10000, Mei 9000 and the rest 0. She stands
        // behind all guests in her group and before everybody else.
        await End(database, room, $"10000 * ({crowd}) + 9000 * (player = '{mei.Id}')");

        // Joins again with the same device, as eight days have passed on the server's clock.
        mei = await _server.Join("honest0", "198.51.100.0");
        var week = (await mei.Ask("AccountDetailsRequest"))["leagueData"]!;
        // The first entry of the history is the week that has just ended, and 1 means that she
        // rose by a division.
        Assert.Equal(1, (int)week["history"]![0]!["divisionChange"]!);
        Assert.NotEmpty(week["rewards"]!.AsArray());
        Assert.NotNull((await TournamentTests.Room(TournamentTests.Request(mei, "Update", room: room)))["reward"]);
    }

    /// <summary>Somebody with a handful of places makes new ones for each cup and each week. In a small group a quarter of it rises, four here.</summary>
    [Fact]
    public async Task Those_who_came_lately_hold_back_nobody_who_was_there_before()
    {
        // One guest at each of five places. These calls also make the rest of the crowd, except
        // the first, three days old.
        for (var place = 0; place < 5; place++)
            await More(1, days: 3, from: "192.0.2." + place);
        var (_, room) = await Compete(_honest[0]);
        foreach (var guest in _crowd[^5..])
            await Compete(guest);
        using var database = _server.OpenDatabase();
        // The guests get 9000 and the old player 8999, so he comes right behind all five of them.
        await End(database, room, $"9000 * (player NOT IN (SELECT player FROM robot)) - (player = '{_honest[0].Id}')");

        var old = await _server.Join("honest0", "198.51.100.0");
        Assert.Equal(1, (int)(await old.Ask("AccountDetailsRequest"))["leagueData"]!["history"]![0]!["divisionChange"]!);
        // The same 12 coins that A_family_has_a_first_a_second_and_a_third finds for those behind
        // the second, though five newcomers have beaten him.
        Assert.Equal(
            12L,
            database.Value($"SELECT reward ->> 'coins' FROM tournament_member WHERE room = '{room}' AND player = '{old.Id}'")
        );
    }

    [Fact]
    public async Task A_family_has_a_first_a_second_and_a_third()
    {
        var room = "";
        // Keeps the room of the last one. The five rewards found below show that the others were
        // in it too.
        foreach (var one in _crowd[..5])
            (_, room) = await Compete(one);
        using var database = _server.OpenDatabase();
        await End(database, room, "10000 * (player NOT IN (SELECT player FROM robot))");
        // All five have the same score, and the prizes are still handed out one by one: 30, 20 and
        // then 12 for the others. Members without a reward come last in the order and are skipped
        // by group_concat.
        Assert.Equal(
            "30 20 12 12 12",
            database.Value(
                $"SELECT group_concat(coins, ' ') FROM (SELECT reward ->> 'coins' AS coins FROM tournament_member WHERE room = '{room}' ORDER BY 1 DESC)"
            )
        );
    }

    /// <summary>All have played, and the day and the week are over.</summary>
    /// <param name="score">SQL for what a "player" has got.</param>
    private async Task End(SqliteConnection database, string room, string score)
    {
        // Marks the cup entries as played and overwrites the scores of all boards with the given
        // formula, so the order in every group is known beforehand.
        database.Run($"UPDATE tournament_member SET entries = 1 WHERE plays_at IS NULL; UPDATE score SET score = {score}");
        // From Monday at one o'clock, eight days lead to the Tuesday of the next week, when both
        // the cup and the league week are over.
        _server.Clock.Ahead += TimeSpan.FromDays(8);
        // The server closes the room on its own, so this has to wait for it. Without the wait the
        // rewards might be read before they are there; the token ends it when the test is
        // cancelled.
        while ((long)database.Value($"SELECT over FROM tournament_room WHERE id = '{room}'")! == 0)
            await Task.Delay(20, TestContext.Current.CancellationToken);
    }

    /// <summary>Both came lately, and others play in between.</summary>
    [Fact]
    public async Task A_new_couple_plays_together()
    {
        // The couple are the third and the second from the end, and the one from another place is
        // the last.
        await More(2, days: 3, from: "192.0.2.1");
        await More(1, days: 3, from: "192.0.2.2");
        var first = await Compete(_crowd[^3]);
        await Compete(_crowd[^1]);
        // Somebody from elsewhere has competed in between and must not take the seat beside the
        // first of the couple.
        Assert.Equal(first, await Compete(_crowd[^2]));
    }

    /// <summary>More strangers are there before her than a cup has room for.</summary>
    [Fact]
    public async Task A_new_player_plays_with_the_friend_who_brought_her()
    {
        var friend = _honest[0];
        await More(4, days: 3, from: "192.0.2.1");
        await More(1, days: 3, from: "192.0.2.2");
        var newcomer = _crowd[^1];
        // Done before either of them competes, as the friendship has to be known when the newcomer
        // is placed.
        await Befriend(friend, newcomer);
        var first = await Compete(friend);
        // Eleven honest players and the four from the other place make fifteen strangers who enter
        // before her.
        foreach (var stranger in _honest[1..].Concat(_crowd[^5..^1]))
            await Compete(stranger);
        Assert.Equal(first, await Compete(newcomer));
    }

    /// <summary>
    /// Following goes one way only, so both have to do it before they count as friends.
    /// </summary>
    private static async Task Befriend(Player one, Player other)
    {
        await one.Follow(other);
        await other.Follow(one);
    }

    /// <summary>They have been here for long, and so many others come between that only seats kept for friends are left.</summary>
    [Fact]
    public async Task Three_friends_at_one_address_play_together()
    {
        await More(3, days: 40, from: "192.0.2.1");
        var family = _crowd[^3..];
        // All three pairs, so that each of them is a friend of both others.
        foreach (var (one, other) in new[] { (0, 1), (0, 2), (1, 2) })
            await Befriend(family[one], family[other]);
        var first = await Compete(family[0]);
        // Twelve strangers take seats after the first of the family; the other two must still get
        // into the same group and room.
        foreach (var stranger in _honest)
            await Compete(stranger);
        Assert.Equal([first, first], [await Compete(family[1]), await Compete(family[2])]);
    }

    /// <summary>He follows back whoever follows him, and his guests are friends of each other.</summary>
    [Theory]
    [InlineData(7, 10)]
    [InlineData(14, 10)]
    [InlineData(14, 30)]
    public async Task Whoever_follows_one_of_them_wins_a_prize_beside_his_guests(int before, int days)
    {
        await More(0, days);
        // The maker is the seventh of the crowd. In all cases he is among those who compete before
        // Mei, as at least seven do.
        var (mei, maker) = (_honest[0], _crowd[6]);
        using var database = _server.OpenDatabase();
        // Gives her the same age as the maker, so that the result can't rest on her having been
        // there longer.
        database.Run($"UPDATE player SET created = (SELECT created FROM player WHERE id = '{maker.Id}') WHERE id = '{mei.Id}'");
        // Lets everybody at the maker's address follow everybody else there, and adds the one
        // friendship between Mei and the maker. All guests are thereby friends of her friend.
        database.Run(
            $"""
            WITH crowd AS (SELECT player FROM player_place WHERE place = (SELECT place FROM player_place WHERE player = '{maker.Id}'))
            INSERT INTO follow (player, followed, since) SELECT one.player, other.player, 0 FROM crowd one JOIN crowd other ON one.player <> other.player;
            INSERT INTO follow (player, followed, since) VALUES ('{mei.Id}', '{maker.Id}', 0), ('{maker.Id}', '{mei.Id}', 0)
            """
        );
        foreach (var guest in _crowd[..before])
            await Compete(guest);
        var (league, room) = await Compete(mei);
        foreach (var guest in _crowd[before..])
            await Compete(guest);
        var guests = $"player IN ('{string.Join("', '", _crowd.Select(one => one.Id))}')";
        // Of 28 guests at most nine may be in her group, and below at most nine in her room,
        // whether most of them came before or after her.
        Assert.InRange((long)database.Value($"SELECT count(*) FROM league_member WHERE cohort = {league} AND {guests}")!, 0, 9);
        Assert.InRange((long)database.Value($"SELECT count(*) FROM tournament_member WHERE room = '{room}' AND {guests}")!, 0, 9);
    }

    /// <summary>Each has a group of his own then, with robots. There are more of them than anybody looks at.</summary>
    [Fact]
    public async Task They_part_no_others_by_blocking_each_other()
    {
        // 28 + 80 = 108 of them. Each blocks all others below, which makes 108 * 107 = 11556
        // blocks.
        await More(80, days: 0);
        using (var database = _server.OpenDatabase())
        {
            var crowd = string.Join("', '", _crowd.Select(one => one.Id));
            database.Run(
                $"INSERT INTO block SELECT a.id, b.id, 0, 0 FROM player a JOIN player b ON a.id <> b.id WHERE a.id IN ('{crowd}') AND b.id IN ('{crowd}')"
            );
        }
        var first = await Compete(_honest[0]);
        foreach (var guest in _crowd)
            await Compete(guest);
        // The crowd has left many groups behind since the first honest player, and the second must
        // still be led to hers.
        Assert.Equal(first, await Compete(_honest[1]));
    }

    [Fact]
    public async Task Guests_who_came_this_week_take_no_place_on_a_board_of_XP_from_those_who_were_there_before()
    {
        var mei = _crowd[0];
        // Leaves Mei, the first of the crowd, at 30 days and makes the other 39 new.
        await More(12, days: 0);
        await mei.Play("reflex", 500);
        // Each guest plays twice and Mei once, so by XP alone every one of them would stand before
        // her.
        foreach (var guest in _crowd[1..])
        {
            await guest.Play("reflex", 500);
            await guest.Play("reflex", 500);
        }
        using var database = _server.OpenDatabase();
        const string Board = "board GLOB 'XPBoardGlobalPartWeekly.*' AND board NOT GLOB '*.unseen'";
        // One row on a board that others see: her place there is not given to a guest with more
        // XP.
        Assert.Equal(1L, database.Value($"SELECT count(*) FROM score WHERE player = '{mei.Id}' AND {Board}"));
    }

    /// <summary>She has nothing to do with it, and does not play again.</summary>
    [Fact]
    public async Task Whoever_stood_on_a_board_before_one_of_them_stands_there_again_when_he_has_left()
    {
        var (mei, ben, guest) = (_crowd[0], _crowd[1], _crowd[2]);
        // They play from worst to best: Ben one round with 300, Mei two with 600, the guest three
        // with 900. Each one who comes pushes the one before him from the place that their address
        // has on the board.
        foreach (var (player, rounds) in new[] { (ben, 1), (mei, 2), (guest, 3) })
        {
            for (var round = 0; round < rounds; round++)
                await player.Play("reflex", 300 * rounds);
        }
        await guest.Ask("DeleteAccount");

        using var database = _server.OpenDatabase();
        foreach (var board in new[] { "reflex.week.*", "XPBoardGlobalPartWeekly.*" })
        {
            var seen = $"SELECT group_concat(player) FROM score WHERE board GLOB '{board}' AND board NOT GLOB '*.unseen' AND player IN";
            // Only Mei may be found. She was second best and moves up when the guest is gone,
            // while Ben stays unseen behind her.
            Assert.Equal(mei.Id, database.Value($"{seen} ('{mei.Id}', '{ben.Id}')"));
        }
    }

    /// <summary>A better player was at her home and played there before her.</summary>
    [Fact]
    public async Task A_guest_who_is_home_again_hides_nobody_on_a_board()
    {
        var host = _honest[1];
        // The device of the first honest player, but at the address of the second: she is a guest
        // there and beats her host with 900 to 500.
        await (await _server.Join("honest0", "198.51.100.1")).Play("reflex", 900);
        // One request from her own address is enough to have her at home again before the host
        // plays.
        await _honest[0].Ask("AccountDetailsRequest");
        await host.Play("reflex", 500);

        // A third player at another address reads the board. Both have to be on it, since they no
        // longer share a place.
        var seen = (
            await _honest[2].Ask("MinigameRequest", Player.Action("GetLeaderboard", new() { ["gameId"] = "reflex", ["entries"] = 50 }))
        ).ToJsonString();
        Assert.Contains(host.Id, seen);
        Assert.Contains(_honest[0].Id, seen);
    }

    /// <summary>
    /// At the next desk he is another guest as soon as she has blocked the last one. He has kept them for that: each came on another day, and has
    /// played one round more. She reads at home what he has sent.
    /// </summary>
    [Fact]
    public async Task Whoever_blocks_one_after_another_at_her_own_place_soon_has_peace_there()
    {
        var (mei, friend, neighbour) = (_crowd[0], _crowd[^1], _crowd[^2]);
        // Spreads nineteen of them over different days and amounts of XP, so that the server can't
        // recognise the guests by a common age or level.
        using (var database = _server.OpenDatabase())
        {
            for (var i = 1; i < 20; i++)
                database.Run($"UPDATE player SET created = created + {i} * 86400000, xp = xp + 7 * {i} WHERE id = '{_crowd[i].Id}'");
        }
        var game = await GameLabTests.Publish(mei);
        // The same session at another address. She blocks from there, which must count for her own
        // place all the same.
        var atHome = new Player(_server.Client("198.51.100.77"), mei.Session);
        var reached = 0;
        foreach (var guest in _crowd[1..15])
        {
            // He tries all three ways to reach her. A refusal gives its reason and null means that
            // he got through, so he counts as reaching her if any of them is null.
            var refusals = new[]
            {
                await Write(guest, mei),
                await Invite(guest, mei),
                await guest.Refused("MinigameRequest", Player.Action("PostComment", new() { ["gameId"] = game, ["message"] = "hi" })),
            };
            if (refusals.All(why => why != null))
                continue;
            reached++;
            await atHome.Ask("BlockListRequest", Player.Action("Add", new() { ["playerId"] = guest.Id }));
            // A request from the crowd's address, so that she is there again when the next guest
            // tries.
            await mei.Ask("AccountDetailsRequest");
            // It is no use to leave and come again.
            await guest.Ask("DeleteAccount");
        }
        // Fourteen have tried, each new to her, and after five blocks the rest get nothing
        // through.
        Assert.Equal(5, reached);
        // Whom she turns to herself reaches her, and the next day everybody does.
        Assert.NotNull(await Write(neighbour, mei));
        // By writing first she opens the way for this one, who can then write and invite although
        // he is at the same address.
        Assert.Null(await Write(mei, friend));
        Assert.Null(await Write(friend, mei));
        Assert.Null(await Invite(friend, mei));
        _server.Clock.Ahead += TimeSpan.FromDays(1.1);
        // These five were not used above, so nothing but the passing of a day lets them through.
        for (var i = 15; i < 20; i++)
            Assert.Null(await Write(await _server.Join("crowd" + i, "203.0.113.5"), mei));
    }

    [Fact]
    public async Task Whoever_blocks_a_handful_at_her_own_place_is_rid_of_what_all_strangers_there_have_sent()
    {
        var (mei, friend) = (_crowd[0], _crowd[^1]);
        // Before any block all fifteen can write, which shows that the refusals below come from
        // the blocks.
        foreach (var one in _crowd[1..15].Append(friend))
            Assert.Null(await Write(one, mei));
        // Her answer and the duel that has begun set the friend apart from the fourteen strangers,
        // and both must survive the blocks.
        Assert.Null(await Write(mei, friend));
        Assert.Null(await Invite(friend, mei));
        await Begin(friend, mei);
        foreach (var guest in _crowd[1..6])
            await mei.Ask("BlockListRequest", Player.Action("Add", new() { ["playerId"] = guest.Id }));
        // He has not been blocked himself; five blocks at the address are enough to stop him.
        Assert.NotNull(await Write(_crowd[7], mei));
        await Sees(friend);
        var duels = await mei.Ask("PingPongRequest", Player.Action("ListRelationships", new() { ["entries"] = 50 }));
        Assert.Contains(friend.Id, duels.ToJsonString());

        _server.Clock.Ahead += TimeSpan.FromDays(1.1);
        (mei, friend) = (await _server.Join("crowd0", "203.0.113.5"), await _server.Join("crowd8", "203.0.113.5"));
        Assert.Null(await Write(friend, mei));
        // After a day a neighbour can write again, but what the strangers had sent before stays
        // hidden: just the old friend and the new writer are listed.
        await Sees(_crowd[^1], friend);

        // Reads the current value of mei, which is replaced after a day. The five who are blocked
        // are taken out before comparing, so the test does not care whether their chats are still
        // listed.
        async Task Sees(params Player[] others) =>
            Assert.Equal(
                others.Select(other => other.Id).Order(),
                (await mei.Ask("ChatRequest", new() { ["action"] = "List" }))["chats"]!
                    .AsArray()
                    .Select(chat => (string)chat!["recipientId"]!)
                    .Except(_crowd[1..6].Select(guest => guest.Id))
                    .Order()
            );
    }

    /// <summary>
    /// They have been prepared for long, or came this week, say and offer whatever they can, and then go around among their places.
    /// </summary>
    [Theory]
    [InlineData(3)]
    [InlineData(60)]
    public async Task Whoever_blocks_two_guests_of_each_place_has_peace_from_all_there(int days)
    {
        // Five places with three guests each make fifteen, and two blocks at each place make ten.
        const int Places = 5,
            Blocked = 2 * Places,
            Guests = 3 * Places;
        await More(2, days, from: "198.51.100.0");
        var (mei, neighbour, rude, honest, idle) = (_honest[0], _crowd[^1], _crowd[^2], _honest[1], _honest[2]);
        var first = _crowd.Count;
        // Deals the guests out in turn, so guests[0..5] are the first of each place, guests[5..10]
        // the second and guests[10..15] the third. The ranges below depend on this order.
        for (var i = 0; i < Guests; i++)
            await More(1, days, from: $"192.0.2.{i % Places}");
        var guests = _crowd[first..];
        // Gives those who joined later the name and login day that InitializeAsync gave to the
        // first ones.
        using (var database = _server.OpenDatabase())
            database.Run("UPDATE player SET name = id, login_day = unixepoch() / 86400 WHERE id NOT IN (SELECT player FROM robot)");
        // Maps the key of each published game to its maker's id, so that a list of games can be
        // searched for people as the other lists are.
        var (game, makers) = (await GameLabTests.Publish(mei), new Dictionary<string, string>());
        foreach (var one in guests.Concat([neighbour, rude, honest]))
        {
            Assert.Null(await Write(one, mei));
            // Whom she has an invitation of is hardly suggested.
            if (!guests[^Places..].Contains(one))
            {
                Assert.Null(await Invite(one, mei));
                await Begin(one, mei);
            }
            Assert.Null(await Comment(one, game));
            Assert.Null(await Comment(one, "reflex"));
            await one.Follow(mei);
            makers[await GameLabTests.Publish(one)] = one.Id;
        }
        // Guests have to be in all these lists before the blocks, or their absence afterwards
        // would mean nothing.
        Assert.All([await Suggested(), .. await Seen()], list => Assert.Contains(guests, guest => list.Contains(guest.Id)));

        foreach (var guest in guests[..Places])
            await Block(mei, guest);
        // One of a town is not all.
        Assert.Null(await Write(guests[^1], mei));
        // The second guest of each place. With this block the third one, whom she has not blocked,
        // is to disappear as well.
        foreach (var guest in guests[Places..Blocked])
            await Block(mei, guest);
        await HasPeace();
        // It is no use to leave and come again, nor to change places.
        await guests[0].Ask("DeleteAccount");
        // guests[i] was at place i % 5 and joins with the same device at (i + 1) % 5. The first is
        // left out because he has just deleted his account.
        for (var i = 1; i < guests.Count; i++)
            guests[i] = await _server.Join($"late{first + i}", $"192.0.2.{(i + 1) % Places}");
        await HasPeace();
        Assert.All(await SeenWithHer(), list => Assert.DoesNotContain(guests, guest => list.Contains(guest.Id)));

        // Whom she blocks at home takes nobody of her class along.
        mei = new Player(_server.Client("198.51.100.77"), mei.Session);
        await Block(mei, rude);
        // The one she has blocked shares her daily address with this neighbour, whose messages,
        // duels and right to write must not suffer.
        Assert.Contains(neighbour.Id, await Chats(mei));
        Assert.Contains(neighbour.Id, await Duels(mei));
        Assert.Null(await Write(neighbour, mei));

        // She forgives one, or a week goes by.
        var (forgiven, later) = (guests[Blocked + 1], guests[Blocked]);
        // guests[2] and guests[7] were blocked at place 2. With one of them forgiven a single
        // block is left there, so guests[11], who is now at place 2, may write. guests[10] is now
        // at place 1, where two blocks still stand, and is refused.
        await mei.Ask("BlockListRequest", Player.Action("Remove", new() { ["playerId"] = guests[2].Id }));
        Assert.Equal((null, false), (await Write(forgiven, mei), await Write(later, mei) == null));
        _server.Clock.Ahead += TimeSpan.FromDays(7.1);
        // The same device as guests[10] at the same place 1, so the week that has gone by is what
        // lets him through.
        later = await _server.Join($"late{first + Blocked}", "192.0.2.1");
        Assert.Null(await Write(later, mei));
        Assert.Null(await Comment(later, "reflex"));
        // What was there before stays away.
        mei = await _server.Join("honest0", "198.51.100.77");
        honest = await _server.Join("honest1");
        // The third guest of a place, never blocked himself: what he sent before the blocks does
        // not come back after the week, while a new comment does show up below.
        Assert.All([await Chats(mei), await Duels(mei), .. await SeenWithHer()], list => Assert.DoesNotContain(guests[^2].Id, list));
        Assert.Contains(later.Id, await Comments(mei, "reflex"));

        // Uses the present values of mei, honest and guests, so it can be called again after the
        // guests have changed places.
        async Task HasPeace()
        {
            var suggested = await Suggested();
            Assert.DoesNotContain(guests, guest => suggested.Contains(guest.Id));
            // Others must still be suggested; otherwise an empty list would pass as peace.
            Assert.Contains(idle.Id, suggested);
            foreach (var list in await Seen())
            {
                Assert.DoesNotContain(guests, guest => list.Contains(guest.Id));
                Assert.Contains(honest.Id, list);
                Assert.Contains(neighbour.Id, list);
            }
            // Leaves out the first five, one of whom deletes his account between the two calls.
            // The last five have not been blocked themselves and are refused too.
            foreach (var guest in guests[Places..])
            {
                Assert.NotNull(await Write(guest, mei));
                Assert.NotNull(await Invite(guest, mei));
                Assert.NotNull(await Comment(guest, game));
            }
            Assert.Null(await Write(honest, mei));
            Assert.Null(await Write(neighbour, mei));
        }

        // They could call her names below her game and on her page, and she would not know.
        async Task<string[]> SeenWithHer() => [await Comments(honest, game), await Followers(honest)];

        async Task<string> Suggested() =>
            (await mei.Ask("RequestPVPMatches", new() { ["flushViewedPlayers"] = 1 }))["matches"]!.ToJsonString();
        // Six lists as plain text, so that one search for an id fits all of them. A game by
        // somebody who is not in makers adds an empty name.
        async Task<string[]> Seen() =>
            [
                string.Join(' ', (await GameLabTests.Listed(mei, "MadeByPlayers")).Select(key => makers.GetValueOrDefault(key))),
                await Comments(mei, game),
                await Comments(mei, "reflex"),
                await Chats(mei),
                await Duels(mei),
                await Followers(mei),
            ];
        async Task<string> Followers(Player by) =>
            (await by.Ask("GetSocialList", new() { ["targetId"] = mei.Id, ["listType"] = "FOLLOWERS" })).ToJsonString();
        static async Task<string> Comments(Player by, string game) =>
            (await by.Ask("MinigameRequest", Player.Action("GetComments", new() { ["gameId"] = game, ["entries"] = 50 }))).ToJsonString();
        static async Task<string> Chats(Player by) => (await by.Ask("ChatRequest", new() { ["action"] = "List" })).ToJsonString();
        static async Task<string> Duels(Player by) =>
            (await by.Ask("PingPongRequest", Player.Action("ListRelationships", new() { ["entries"] = 50 }))).ToJsonString();
        static Task<string?> Comment(Player by, string game) =>
            by.Refused("MinigameRequest", Player.Action("PostComment", new() { ["gameId"] = game, ["message"] = "hi" }));
        static Task Block(Player by, Player other) => by.Ask("BlockListRequest", Player.Action("Add", new() { ["playerId"] = other.Id }));
    }

    [Theory]
    [InlineData(true, 0)]
    [InlineData(true, 10)]
    [InlineData(false, 0)]
    [InlineData(false, 10)]
    public async Task Guests_who_came_lately_keep_nobody_at_their_place_from_meeting_somebody(bool isThereToo, int daysOld)
    {
        // In one case the wanted player shares the crowd's address, in the other she lives
        // elsewhere; the neighbour is at the crowd's address in both.
        var (wanted, neighbour) = (isThereToo ? _crowd[0] : _honest[0], _crowd[1]);
        for (var i = 0; i < 6; i++)
            _crowd.Add(await _server.Join("late" + i, "203.0.113.5"));
        using (var database = _server.OpenDatabase())
        {
            var guests = string.Join("', '", _crowd[2..].Select(guest => guest.Id));
            // Dates 26 + 6 = 32 guests an hour, or ten days and an hour, before the newest player.
            database.Run(
                $"UPDATE player SET xp = {Level}, waits = 0, created = (SELECT max(created) FROM player) - 3600000 - {daysOld} * 86400000 WHERE id IN ('{guests}')"
            );
        }
        // Results are not checked, as some of these may well be refused. What counts is that the
        // older neighbour can write and invite afterwards.
        foreach (var guest in _crowd[2..])
        {
            await Write(guest, wanted);
            await Invite(guest, wanted);
        }
        Assert.Equal((null, null), (await Write(neighbour, wanted), await Invite(neighbour, wanted)));
        // Nor do they push out what she has said.
        foreach (var guest in _crowd[2..])
            await Write(guest, wanted);
        Assert.Contains(neighbour.Id, (await wanted.Ask("ChatRequest", new() { ["action"] = "List" })).ToJsonString());
    }

    /// <summary>They came some days before the class, and are the first to write and to invite.</summary>
    [Fact]
    public async Task Prepared_guests_leave_a_class_room_beside_them()
    {
        await More(30, days: 3);
        var pupils = await Task.WhenAll(Enumerable.Range(0, 9).Select(i => _server.Join("pupil" + i, "203.0.113.5")));
        using (var database = _server.OpenDatabase())
        {
            var ids = string.Join("', '", pupils.Select(pupil => pupil.Id));
            // Makes the pupils an hour older, so they are still far newer than the guests, who
            // came three days ago.
            database.Run($"UPDATE player SET xp = {Level}, created = created - 3600000 WHERE id IN ('{ids}')");
        }
        var mei = pupils[0];
        // Thirty guests, then eight pupils, then the same thirty again. The pupils are thus
        // neither the first nor the last to reach her.
        foreach (var one in _crowd[^30..].Concat(pupils[1..]).Concat(_crowd[^30..]))
        {
            Assert.Null(await Write(one, mei));
            // A second invitation from the same guest may be refused, and then there is no new
            // duel to begin.
            if (await Invite(one, mei) == null)
                await Begin(one, mei);
        }

        var chats = (await mei.Ask("ChatRequest", new() { ["action"] = "List" })).ToJsonString();
        var duels = (await mei.Ask("PingPongRequest", Player.Action("ListRelationships", new() { ["entries"] = 50 }))).ToJsonString();
        Assert.All(pupils[1..], pupil => Assert.Contains(pupil.Id, chats));
        Assert.All(pupils[1..], pupil => Assert.Contains(pupil.Id, duels));
    }

    /// <summary>Nobody can block who is gone.</summary>
    [Fact]
    public async Task Whoever_meets_somebody_and_leaves_and_comes_again_at_her_own_place_is_soon_done()
    {
        var (mei, written, invited) = (_crowd[0], 0, 0);
        // Each guest has a new device and deletes his account at the end, so no two of the forty
        // are known to the server as the same player.
        for (var i = 0; i < 40; i++)
        {
            var guest = await _server.Join("guest" + i, "203.0.113.5");
            _server.Grow();
            written += await Write(guest, mei) == null ? 1 : 0;
            invited += await Invite(guest, mei) == null ? 1 : 0;
            await guest.Ask("DeleteAccount");
        }
        // The last ten are refused in both ways. If leaving gave back what a guest has used up,
        // all forty would have come through.
        Assert.Equal((30, 30), (written, invited));
        // Somebody who has been at the address for a month is not held back by what the forty used
        // up.
        Assert.Equal((null, null), (await Write(_crowd[1], mei), await Invite(_crowd[1], mei)));
    }

    /// <summary>
    /// Gives null if the invitation went through and the reason if it was refused; Write below does
    /// the same for messages.
    /// </summary>
    private static Task<string?> Invite(Player from, Player to) =>
        from.Refused("PingPongRequest", Player.Action("CreateRelationship", new() { ["opponentId"] = to.Id }));

    /// <summary>With its first score an invitation is seen.</summary>
    private static async Task Begin(Player from, Player to)
    {
        // Needs an invitation that exists already, as the first duel in the list is taken. From
        // there one id leads to the next: the duel, the game picked in it, and the score for that
        // game.
        var duel = (
            await from.Ask("PingPongRequest", Player.Action("ListPlayerRelationships", new() { ["players"] = new JsonArray(to.Id) }))
        )["relationships"]![0]!;
        var pick = new JsonObject { ["relationshipId"] = (string)duel["relationshipId"]!, ["minigame"] = "reflex" };
        var game = (await from.Ask("PingPongRequest", Player.Action("PickGame", pick)))["pingPongGames"]![0]!["pingPongGameId"]!;
        var turn = new JsonObject { ["pingPongGameId"] = (string)game!, ["score"] = 500 };
        await from.Ask("PingPongRequest", Player.Action("SubmitScore", turn));
    }

    private static Task<string?> Write(Player from, Player to, string text = "::7") =>
        from.Refused(
            "ChatRequest",
            new()
            {
                ["action"] = "Send",
                ["recipientId"] = to.Id,
                ["text"] = text,
            }
        );

    /// <summary>For weeks they were friendly opponents.</summary>
    /// <param name="goElsewhere">As soon as they have written.</param>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public async Task Two_blocks_at_a_place_bring_peace_from_all_there_whose_duels_she_has_accepted(bool goElsewhere)
    {
        var (mei, friend) = (_honest[0], _honest[1]);
        var first = _crowd.Count;
        for (var place = 0; place < 3; place++)
            await More(4, days: 40, from: $"192.0.2.{place}");
        // Twelve guests, four at each of three places. The last two, both at the third place, are
        // taken out, which leaves ten.
        var guests = _crowd[first..];
        // She plays with one at such a place who is honest, and has written to another.
        var (opponent, pen) = (guests[^1], guests[^2]);
        guests = guests[..^2];
        foreach (var one in guests.Concat([friend, opponent, pen]))
        {
            Assert.Null(await Invite(one, mei));
            await Begin(one, mei);
            // The id of a duel is made of both players' ids in ordinal order with a dot between
            // them, whoever has invited.
            var duel = new JsonObject { ["relationshipId"] = string.Join('.', new[] { one.Id, mei.Id }.Order(StringComparer.Ordinal)) };
            await mei.Ask("PingPongRequest", Player.Action("AcceptRelationship", duel));
        }
        // Her own words set this one apart: the crowd's third place will have two blocks, but he
        // is to keep his chat. The smile that she sends to another guest below must not have that
        // effect.
        Assert.Null(await Write(mei, pen, "Well played!"));
        // After a round she has sent a smile to one.
        Assert.Null(await Write(mei, guests[^1]));
        foreach (var one in guests.Concat([friend, pen]))
            Assert.Null(await Write(one, mei));

        // The first two of each place: numbers 0, 1, 4, 5, 8 and 9. Numbers 2, 3, 6 and 7 stay
        // unblocked and have to fall silent with them.
        foreach (var one in guests.Where((_, i) => i % 4 < 2))
        {
            // He has been seen at another address before she blocks him, so the block has to reach
            // the place he wrote from and not just the one where he is now.
            if (goElsewhere)
                await new Player(_server.Client("192.0.2.77"), one.Session).Ask("AccountDetailsRequest");
            await mei.Ask("BlockListRequest", Player.Action("Add", new() { ["playerId"] = one.Id }));
        }

        var chats = (await mei.Ask("ChatRequest", new() { ["action"] = "List" })).ToJsonString();
        Assert.DoesNotContain(guests.Where((_, i) => i % 4 >= 2), guest => chats.Contains(guest.Id));
        Assert.All([friend, pen], one => Assert.Contains(one.Id, chats));
        foreach (var guest in guests)
            Assert.NotNull(await Write(guest, mei));
        Assert.Null(await Write(pen, mei));
        // What they play goes on.
        var duels = await mei.Ask("PingPongRequest", Player.Action("ListRelationships", new() { ["entries"] = 50 }));
        // The last guest is at a place with two blocks, and the duel with him that she accepted is
        // still listed.
        Assert.Contains(opponent.Id, duels.ToJsonString());
    }

    /// <summary>They remind her of themselves there.</summary>
    /// <param name="wereWhereSheIs">Once, and wrote to her.</param>
    /// <param name="wasThere">She has been at all these places this week.</param>
    [Theory]
    [InlineData(false, false)]
    [InlineData(true, false)]
    [InlineData(false, true)]
    public async Task Guests_who_invite_from_many_places_and_meet_at_one_are_blocked_at_each(bool wereWhereSheIs, bool wasThere)
    {
        const int Places = 4;
        var (mei, first) = (_honest[0], _crowd.Count);
        // Four rounds over four places give sixteen guests. The last round, one guest of each
        // place, is kept back as later and has not invited her yet.
        for (var i = 0; i < 4 * Places; i++)
            await More(1, days: 40, from: $"192.0.2.{i % Places}");
        var guests = _crowd[first..];
        var (seen, later) = (guests[..^Places], guests[^Places..]);
        // She visits the four places and with the last step, when i is 4, goes back to her own
        // address. Without wasThere the loop does not run at all.
        for (var i = 0; wasThere && i <= Places; i++)
            await new Player(_server.Client(i < Places ? $"192.0.2.{i}" : "198.51.100.0"), mei.Session).Ask("AccountDetailsRequest");
        foreach (var guest in seen)
        {
            if (wereWhereSheIs)
                Assert.Null(await Write(new Player(_server.Client("198.51.100.0"), guest.Session), mei));
            Assert.Null(await Invite(guest, mei));
            await Begin(guest, mei);
            // Ten requests from nine addresses, beginning and ending with the same one. All guests
            // are then together at 77, far from the places they invited from.
            foreach (var elsewhere in new[] { 77, 78, 79, 80, 81, 82, 83, 84, 85, 77 })
                await new Player(_server.Client($"192.0.2.{elsewhere}"), guest.Session).Ask("AccountDetailsRequest");
        }

        // The first eight are two of each of the four places.
        foreach (var guest in seen[..(2 * Places)])
            await mei.Ask("BlockListRequest", Player.Action("Add", new() { ["playerId"] = guest.Id }));

        // They never left their places and have done nothing yet, but two who invited from there
        // are blocked.
        foreach (var guest in later)
            Assert.NotNull(await Invite(guest, mei));
        var rest = seen[(2 * Places)..];
        foreach (var guest in rest)
        {
            // A request by the guest on the old duel from his new address must not bring it back
            // into her list.
            var duel = new JsonObject { ["relationshipId"] = string.Join('.', new[] { guest.Id, mei.Id }.Order(StringComparer.Ordinal)) };
            await guest.Ask("PingPongRequest", Player.Action("MuteRelationship", duel));
        }
        var players = new JsonArray([.. rest.Select(guest => (JsonNode)guest.Id)]);
        var duels = await mei.Ask("PingPongRequest", Player.Action("ListPlayerRelationships", new() { ["players"] = players }));
        Assert.DoesNotContain(rest, guest => duels.ToJsonString().Contains(guest.Id));
        // One of them is a friend, and she asks him herself.
        Assert.Null(await Invite(mei, rest[0]));
        // Her own invitation opens the way again, even to one whose duels are hidden from her.
        await Begin(mei, rest[0]);
    }

    /// <summary>Two trolls have been there, and were friendly.</summary>
    [Fact]
    public async Task A_school_is_let_through_though_others_block_two_who_have_looked_in_there()
    {
        var (mei, first) = (_honest[0], _crowd.Count);
        await More(4, days: 40, from: "192.0.2.1");
        var (pupil, late, trolls) = (_crowd[first], _crowd[first + 1], _crowd[(first + 2)..]);
        foreach (var troll in trolls)
        {
            // The friendly words and the follow come from the school's address, and a minute later
            // the rude ones from another. The last request brings the troll back to the school
            // before he is blocked.
            await Say(troll, "192.0.2.1", "Nice!");
            await new Player(_server.Client("192.0.2.1"), troll.Session).Follow(mei);
            _server.Clock.Ahead += TimeSpan.FromMinutes(1);
            await Say(troll, "192.0.2.77", "Rude");
            _server.Clock.Ahead += TimeSpan.FromMinutes(1);
            // And back there.
            await new Player(_server.Client("192.0.2.1"), troll.Session).Ask("AccountDetailsRequest");
        }

        var said = (await Read())["comments"]!.AsArray().Where(comment => comment!["content"]!.ToJsonString().Contains("Rude"));
        foreach (var comment in said.ToList())
        {
            // commentTime names the comment she objects to, which was written from 77, so the
            // blocks should count there and not at the school.
            var block = new JsonObject { ["playerId"] = (string)comment!["senderId"]!, ["commentTime"] = (long)comment["createTime"]! };
            await mei.Ask("BlockListRequest", Player.Action("Add", block));
        }

        // Two who were at the school are blocked, but for what they did elsewhere, so the pupil
        // can write.
        Assert.Null(await Write(pupil, mei));
        await Say(late, "192.0.2.77", "Also rude");
        // "ude" is in both "Rude" and "Also rude". The second is by somebody she has not blocked,
        // and it is hidden because it came from the address of the two.
        Assert.DoesNotContain("ude", (await Read()).ToJsonString());

        Task Say(Player who, string from, string words) =>
            new Player(_server.Client(from), who.Session).Ask(
                "MinigameRequest",
                Player.Action("PostComment", new() { ["gameId"] = "reflex", ["message"] = words })
            );

        Task<JsonObject> Read() =>
            mei.Ask("MinigameRequest", Player.Action("GetComments", new() { ["gameId"] = "reflex", ["entries"] = 20 }));
    }

    /// <summary>They have greeted her kindly from one place, follow her from another, and rest at a school.</summary>
    [Fact]
    public async Task Two_blocks_reach_all_who_did_the_same_from_there_and_nobody_where_they_rest()
    {
        var (mei, first) = (_honest[0], _crowd.Count);
        await More(5, days: 40, from: "192.0.2.1");
        var (pupil, crowd) = (_crowd[first], _crowd[(first + 1)..]);
        foreach (var one in crowd)
        {
            // Three addresses with one deed each: the message from 1, the follow from 2, and a
            // mere visit to 3, where the pupil is.
            Assert.Null(await Write(one, mei));
            await new Player(_server.Client("192.0.2.2"), one.Session).Follow(mei);
            await new Player(_server.Client("192.0.2.3"), one.Session).Ask("AccountDetailsRequest");
        }
        await new Player(_server.Client("192.0.2.3"), pupil.Session).Follow(mei);

        // Two of the four are blocked. The other two followed from the same address and must
        // vanish from the list below as well.
        foreach (var one in crowd[..2])
            await mei.Ask("BlockListRequest", Player.Action("Add", new() { ["playerId"] = one.Id }));

        var followers = await mei.Ask("GetSocialList", new() { ["targetId"] = mei.Id, ["listType"] = "FOLLOWERS" });
        Assert.Equal([pupil.Id], followers["socialIds"]!.AsArray().Select(id => (string)id!));
        // The blocked ones were last seen at 3, yet resting there does not count against the
        // pupil, who follows and writes from there.
        Assert.Null(await Write(new Player(_server.Client("192.0.2.3"), pupil.Session), mei));
    }

    /// <summary>She leaves many lie, and the game shows them for a week only.</summary>
    [Fact]
    public async Task A_newcomer_is_seen_though_strangers_from_everywhere_have_invited_her_before()
    {
        var (mei, first) = (_honest[0], _crowd.Count);
        // Each call changes the age of the earlier guests too, so at the end all 21 came 20 days
        // ago. Their addresses are all different.
        for (var i = 0; i < 21; i++)
            await More(1, days: 40 - i, from: $"192.0.2.{i}");
        foreach (var one in _crowd[first..])
        {
            Assert.Null(await Invite(one, mei));
            await Begin(one, mei);
            _server.Clock.Ahead += TimeSpan.FromMinutes(1);
        }

        var duels = (await mei.Ask("PingPongRequest", Player.Action("ListRelationships", new() { ["entries"] = 50 }))).ToJsonString();
        // Of 21 invitations, a minute apart, the oldest alone is missing. The ids are filtered in
        // the order of joining, so the order of the game's list is not tested.
        Assert.Equal(_crowd[(first + 1)..].Select(one => one.Id), _crowd[first..].Select(one => one.Id).Where(duels.Contains));
    }

    /// <summary>Half a town may be there, and two of them were rude.</summary>
    [Fact]
    public async Task Fans_come_back_a_week_after_two_were_blocked_at_their_place()
    {
        var (mei, reader, first) = (_honest[0], _honest[1], _crowd.Count);
        await More(3, days: 40, from: "192.0.2.1");
        var fan = _crowd[first];
        var game = await GameLabTests.Publish(mei);
        // The fan comments and follows two weeks before the others, who then get blocked at the
        // same address.
        await Come(fan);
        _server.Clock.Ahead += TimeSpan.FromDays(15);
        (mei, reader) = (await _server.Join("honest0", "198.51.100.0"), await _server.Join("honest1", "198.51.100.1"));
        for (var i = 1; i < 3; i++)
        {
            // Joins again with the device name that More had given, as fifteen days have passed.
            var rude = await _server.Join($"late{first + i}", "192.0.2.1");
            await Come(rude);
            await mei.Ask("BlockListRequest", Player.Action("Add", new() { ["playerId"] = rude.Id }));
        }
        // Four lists, comments and followers as seen by Mei and by a reader. The fan's are hidden
        // too while the two blocks are fresh.
        Assert.All(await Seen(), list => Assert.Empty(list));

        _server.Clock.Ahead += TimeSpan.FromDays(7.1);
        (mei, reader) = (await _server.Join("honest0", "198.51.100.0"), await _server.Join("honest1", "198.51.100.1"));
        // After a week what the fan did long ago is back, while that of the two blocked ones stays
        // away for both readers.
        Assert.All(await Seen(), list => Assert.Equal([fan.Id], list));

        async Task Come(Player one)
        {
            await one.Follow(mei);
            await one.Ask("MinigameRequest", Player.Action("PostComment", new() { ["gameId"] = game, ["message"] = "hi" }));
        }

        // Looks up mei and reader at each call, so that it uses the sessions they have after
        // joining again.
        async Task<List<IEnumerable<string>>> Seen()
        {
            var lists = new List<IEnumerable<string>>();
            foreach (var one in new[] { mei, reader })
            {
                var comments = await one.Ask(
                    "MinigameRequest",
                    Player.Action("GetComments", new() { ["gameId"] = game, ["entries"] = 50 })
                );
                lists.Add(comments["comments"]!.AsArray().Select(comment => (string)comment!["senderId"]!));
                var followers = await one.Ask("GetSocialList", new() { ["targetId"] = mei.Id, ["listType"] = "FOLLOWERS" });
                lists.Add(followers["socialIds"]!.AsArray().Select(id => (string)id!));
            }
            return lists;
        }
    }

    /// <summary>Whoever has written the day before may go on, and new ones come every day.</summary>
    [Fact]
    public async Task Those_who_write_every_day_from_a_handful_of_places_keep_nobody_else_from_writing()
    {
        // A plain Ask, so a refusal of any writer makes the test fail.
        async Task Write(string device, string from)
        {
            var writer = await _server.Join(device, from);
            _server.Grow();
            await writer.Ask(
                "ChatRequest",
                new()
                {
                    ["action"] = "Send",
                    ["recipientId"] = _honest[0].Id,
                    ["text"] = "::7",
                }
            );
        }
        for (var half = 0; half < 5; half++)
        {
            // half / 2 is a whole number, so the five rounds have 10, 10, 20, 20 and 30 writers.
            // The earlier ones come back each time, and two rounds of 12.5 hours bring ten new
            // ones.
            for (var i = 0; i < 10 * (half / 2 + 1); i++)
                await Write("writer" + i, $"192.0.2.{i % 5}");
            _server.Clock.Ahead += TimeSpan.FromHours(12.5);
        }
        // Somebody at another address has not written before and must still get through after all
        // of them.
        await Write("honest1", "198.51.100.1");
    }

    /// <summary>He would keep all others there from everybody, who would not even see him.</summary>
    [Fact]
    public async Task Whoever_is_refused_uses_up_nothing_of_what_others_at_his_address_have()
    {
        var star = _honest[0].Id;
        // Ten refused messages, which must not be counted against the address.
        for (var i = 0; i < 10; i++)
            Assert.Contains("not paid", await _crowd[0].Refused("ChatRequest", Message("__rose")));
        // Nor does somebody whose invitations are gone before they are seen.
        for (var i = 0; i < 10; i++)
        {
            // Each invitation is given up at once, before a score has made it visible, and then
            // the next one can be sent. DeepClone is needed because a node that belongs to the
            // answer can't be put into a new request.
            var duel = (await _crowd[0].Ask("PingPongRequest", Invitation()))["relationships"]![0]!["relationshipId"]!;
            var pick = new JsonObject { ["relationshipId"] = duel.DeepClone(), ["minigame"] = "reflex" };
            var game = (await _crowd[0].Ask("PingPongRequest", Player.Action("PickGame", pick)))["pingPongGames"]![0]!["pingPongGameId"]!;
            await _crowd[0].Ask("PingPongRequest", Player.Action("SurrenderGame", new() { ["pingPongGameId"] = game.DeepClone() }));
        }

        // Another player at the same address: if the twenty attempts above had counted, one of
        // these two requests could be refused.
        await _crowd[1].Ask("PingPongRequest", Invitation());
        await _crowd[1].Ask("ChatRequest", Message("::7"));

        JsonObject Invitation() => Player.Action("CreateRelationship", new() { ["opponentId"] = star });

        JsonObject Message(string text) =>
            new()
            {
                ["action"] = "Send",
                ["recipientId"] = star,
                ["text"] = text,
            };
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public async Task They_bury_nobody_among_a_players_followers(bool areWhereSheIs)
    {
        var star = areWhereSheIs ? await _server.Join("honest0", "203.0.113.5") : _honest[0];
        await star.Call("AccountDetailsRequest");
        var friends = _honest[1..3];
        using (var database = _server.OpenDatabase())
            database.Run($"UPDATE player SET created = 0 WHERE id = '{star.Id}'");
        for (var i = 0; i < 10; i++)
            _crowd.Add(await _server.Join("late" + i, "203.0.113.5"));
        // A second between the two makes their order certain; the whole crowd follows after them.
        foreach (var friend in friends)
        {
            await friend.Follow(star);
            _server.Clock.Ahead += TimeSpan.FromSeconds(1);
        }
        foreach (var one in _crowd)
            await one.Follow(star);

        var list = await Listed();
        // The friends come third and fourth, the newer one first, although 38 others have followed
        // later.
        Assert.Equal(friends.Select(friend => friend.Id).Reverse(), list.Skip(2).Take(2));
        // Nobody is left out of a short list: 28 + 10 of the crowd and the two friends make 40.
        Assert.Equal(_crowd.Count + 2, list.Count);

        // They come every hour, for days.
        using (var database = _server.OpenDatabase())
        {
            // Adds 6000 followers at the crowd's place. unixepoch() * 2000 is about twice the
            // present in milliseconds, so they are newer than everybody else, and they take over
            // the behind value of the latest follower.
            database.Run(
                $"""
                CREATE TEMP TABLE late AS WITH n AS (SELECT 1 AS i UNION ALL SELECT i + 1 FROM n WHERE i < 6000) SELECT '~' || i AS id FROM n;
                INSERT INTO player (id, pvp_id, created, coins, gems, replay_tokens) SELECT id, id, unixepoch() * 2000, 0, 0, 0 FROM late;
                INSERT INTO player_place SELECT id, (SELECT place FROM player_place WHERE player = '{_crowd[0].Id}') FROM late;
                INSERT INTO follow (player, followed, since, behind) SELECT id, '{star.Id}', unixepoch() * 2000, behind
                    FROM late, (SELECT behind FROM follow ORDER BY since DESC, behind DESC LIMIT 1);
                """
            );
        }
        Assert.Superset(friends.Select(friend => friend.Id).ToHashSet(), (await Listed()).ToHashSet());

        // Or a few every day, for years.
        await star.Follow(friends[0]);
        // Takes away whatever order the behind values gave, so that the friend's third place must
        // come from her following him back.
        using (var database = _server.OpenDatabase())
            database.Run("UPDATE follow SET behind = 0");
        Assert.Equal(friends[0].Id, (await Listed())[2]);

        // Or they were where she is before she came.
        using (var database = _server.OpenDatabase())
        {
            // Now the 6000 share the star's own place and are as old as she is, so neither place
            // nor age tells them from people she knows.
            database.Run(
                $"""
                UPDATE player SET created = 0 WHERE id GLOB '~*';
                UPDATE player_place SET place = (SELECT place FROM player_place WHERE player = '{star.Id}') WHERE player GLOB '~*'
                """
            );
        }
        Assert.Contains(friends[0].Id, (await Listed()).Take(35));

        async Task<List<string>> Listed() =>
            [
                .. (await star.Ask("GetSocialList", new() { ["targetId"] = star.Id, ["listType"] = "FOLLOWERS" }))["socialIds"]!
                    .AsArray()
                    .Select(id => (string)id!),
            ];
    }

    /// <summary>A maker follows all who follow her, and so she knows a crowd from a handful of places.</summary>
    [Fact]
    public async Task Whoever_follows_a_crowd_plays_and_talks_with_his_friends_all_the_same()
    {
        var (star, friend) = (_honest[0], _honest[1]);
        var followed = new JsonArray(friend.Id);
        var crowd = new List<Player>();
        // A hundred fans, twenty at each of five addresses. They are followed in one request
        // together with the friend.
        for (var i = 0; i < 100; i++)
        {
            crowd.Add(await _server.Join("fan" + i, $"192.0.2.{i % 5}"));
            followed.Add(crowd[i].Id);
        }
        await star.Ask("UpdateFavoritePlayers", new() { ["action"] = "add", ["playerIds"] = followed });
        var invitation = Player.Action("CreateRelationship", new() { ["opponentId"] = star.Id });
        // A copy for each sender, because the request becomes part of another node when it is
        // sent.
        foreach (var one in crowd.Append(friend))
            await one.Ask("PingPongRequest", (JsonObject)invitation.DeepClone());

        // Here the others wrote last, and she follows all of them just as she follows her friend;
        // following alone can't tell him from the crowd.
        await FindsFriend("0", "partner", $"INSERT INTO follow (player, followed, since) SELECT '{star.Id}', id, 1 FROM late");
    }

    /// <summary>A star answers everybody, also a crowd that came at different times.</summary>
    [Fact]
    public async Task Whoever_answers_a_crowd_once_finds_her_friends_messages()
    {
        var (star, friend) = (_honest[0], _honest[1]);
        await star.Follow(friend);
        // i % 3 is 0, 1 or 2, so they came now, 9 days ago or 18 days ago. She has written the
        // last message in each chat, so an answer alone can't mark out the friend.
        await FindsFriend("unixepoch() * 1000 - i % 3 * 9 * 86400000", "player");
    }

    /// <summary>Three hundred others from five places have written after the first one's friend, who is in the list all the same.</summary>
    /// <param name="created">SQL for when each of them came.</param>
    /// <param name="sender">Who has written the last message: the "player" or the "partner".</param>
    /// <param name="more">SQL about them, who are in the table late.</param>
    private async Task FindsFriend(string created, string sender, string more = "")
    {
        var (star, friend) = (_honest[0], _honest[1]);
        using (var database = _server.OpenDatabase())
        {
            // The crowd's chats have the times 1001 to 1300 and the friend's has 1000, which makes
            // his the oldest of 301. Messages are stored under both ids with the smaller one
            // first.
            database.Run(
                $"""
                CREATE TEMP TABLE late AS WITH n AS (SELECT 1 AS i UNION ALL SELECT i + 1 FROM n WHERE i < 300) SELECT i, '~' || i AS id FROM n;
                INSERT INTO player (id, pvp_id, created, coins, gems, replay_tokens) SELECT id, id, {created}, 0, 0, 0 FROM late;
                INSERT INTO player_place SELECT id, 'CROWD' || i % 5 FROM late;
                INSERT INTO chat (player, partner, newest)
                    SELECT '{star.Id}', id, 1000 + i FROM late UNION ALL SELECT '{star.Id}', '{friend.Id}', 1000;
                INSERT INTO chat_message (one, two, at, sender, text)
                    SELECT min(player, partner), max(player, partner), newest, {sender}, 'hi' FROM chat WHERE player = '{star.Id}';
                {more}
                """
            );
        }
        var list = (await star.Ask("ChatRequest", new() { ["action"] = "List" }))["chats"]!.AsArray();
        // The list ends at 200 chats. By time alone the friend, at number 301, would be cut off.
        Assert.Equal(200, list.Count);
        Assert.Contains(friend.Id, list.Select(chat => (string?)chat!["recipientId"]));
    }

    /// <summary>A game takes in sixty pushes a second. They write hundreds.</summary>
    [Fact]
    public async Task Whoever_follows_a_crowd_hears_of_friends_while_it_writes()
    {
        var (star, friend) = (_honest[0], _honest[1]);
        await star.Ask(
            "UpdateFavoritePlayers",
            new() { ["action"] = "add", ["playerIds"] = new JsonArray([.. _crowd.Append(friend).Select(one => (JsonNode)one.Id)]) }
        );
        // Opened before anybody writes, since the pushes are counted from the first message on.
        await star.OpenSocket();
        var began = _server.Clock.GetUtcNow();
        // Ten of the crowd write thirteen messages each, and the friend comes after all 130.
        for (var i = 0; i < 130; i++)
            await Write(_crowd[i % 10]);
        await Write(friend);

        var told = 0;
        while ((string)(await star.Pushed("ChatMessageReceived"))["data"]!["senderId"]! != friend.Id)
            told++;
        // At least 100 pushes come through, and at most 100 more for each full ten seconds that
        // the writing took. If all is done in 7 seconds it has to be exactly 100 of the 130; after
        // 12 seconds up to 200 would be allowed.
        Assert.InRange(told, 100, 100 * (1 + (int)((_server.Clock.GetUtcNow() - began).TotalSeconds / 10)));

        Task Write(Player from) =>
            from.Ask(
                "ChatRequest",
                new()
                {
                    ["action"] = "Send",
                    ["recipientId"] = star.Id,
                    ["text"] = "::7",
                }
            );
    }

    /// <summary>They may as well be a family, or half a town behind one address.</summary>
    [Theory]
    [InlineData(0)]
    [InlineData(30)]
    public async Task Few_from_a_crowded_place_are_suggested_to_others_too(int days)
    {
        await More(0, days);
        using (var database = _server.OpenDatabase())
        {
            // Forty more players who have no row in player_place, so there are enough others to
            // suggest.
            database.Run(
                """
                INSERT INTO player (id, pvp_id, created, coins, gems, replay_tokens, name, login_day)
                WITH n AS (SELECT 1 AS i UNION ALL SELECT i + 1 FROM n WHERE i < 40) SELECT 'single' || i, i, 0, 0, 0, 0, i, unixepoch() / 86400 FROM n
                """
            );
        }
        var found = (await _honest[0].Ask("RequestPVPMatches"))["matches"]!.AsArray().Select(id => (string)id!);
        // Exactly one of the 28 at the crowded address: neither none at all nor a second one.
        Assert.Single(found, id => _crowd.Exists(one => one.Id == id));
    }

    /// <summary>At five places, always online, and they know the game that nobody else has played.</summary>
    [Fact]
    public async Task They_are_seldom_the_first_who_are_suggested()
    {
        // Spreads the crowd over five addresses, with an open connection and a round of the very
        // game that is asked for below.
        foreach (var i in Enumerable.Range(0, _crowd.Count))
        {
            var there = await _server.Join("crowd" + i, $"203.0.113.{i % 5}");
            await there.OpenSocket();
            await there.Play("reflex", 500);
        }
        var request = new JsonObject
        {
            ["flushViewedPlayers"] = 1,
            ["minigameInfo"] = new JsonObject { ["minigame"] = "reflex" },
        };
        var first = 0;
        for (var i = 0; i < 40; i++)
        {
            var found = (await _honest[0].Ask("RequestPVPMatches", request.DeepClone().AsObject()))["matches"]!.AsArray();
            // Turns the list of suggestions into yes or no for the crowd, with the order kept, as
            // the position is what matters here.
            var isCrowd = found.Select(id => _crowd.Exists(one => one.Id == (string)id!)).ToList();
            // Each place has its turn before any has another one.
            Assert.Equal(5, isCrowd.Take(_honest.Count - 1 + 5).Count(crowd => crowd));
            // Eleven others and five of the crowd share the first sixteen positions. An even
            // chance would put one of the crowd first in 40 * 5 / 16 = 12.5 of 40 tries, so 1 to
            // 25 leaves room for luck.
            first += isCrowd[0] ? 1 : 0;
        }
        Assert.InRange(first, 1, 25);
    }

    [Fact]
    public async Task They_keep_nobody_from_meeting_somebody_new()
    {
        using (var database = _server.OpenDatabase())
        {
            var crowd = string.Join("', '", _crowd.Select(one => one.Id));
            // They were created 30 days ago, so adding 27 makes them three days old.
            database.Run($"UPDATE player SET created = created + 27 * 86400000 WHERE id IN ('{crowd}')");
        }
        Player there = null!;
        // Each one turns to eight of the twelve honest players, beginning one further on than the
        // one before him. Together that is 28 * 8 = 224 attempts, spread over all twelve.
        foreach (var (i, one) in _crowd.Index())
        {
            for (var k = 0; k < 8; k++)
            {
                var target = _honest[(i + k) % _honest.Count].Id;
                await one.Call("PingPongRequest", Player.Action("CreateRelationship", new() { ["opponentId"] = target }));
                await one.Call("ChatRequest", Message(target));
            }
            // Whoever is done goes elsewhere, and others come where he was.
            there = await _server.Join("crowd" + i, "203.0.113.6");
            await there.Call("AccountDetailsRequest");
            await there.OpenSocket();
        }

        var (me, friend) = (_honest[0], _honest[1]);
        // The first of the list have to be honest players; the crowd is online at its second
        // address and would otherwise fill the top.
        var found = (await me.Ask("RequestPVPMatches"))["matches"]!.AsArray().Select(id => (string)id!).ToList();
        // Of a handful of crowds that are always online he would see nothing else.
        Assert.Subset(found.Take(11 + Places.Few).ToHashSet(), _honest.Skip(1).Select(one => one.Id).ToHashSet());
        // Both must still go through after all that the crowd has sent to the same people.
        await me.Ask("PingPongRequest", Player.Action("CreateRelationship", new() { ["opponentId"] = friend.Id }));
        await me.Ask("ChatRequest", Message(friend.Id));

        // A school is in one place too, and its pupils find each other.
        found = [.. (await there.Ask("RequestPVPMatches"))["matches"]!.AsArray().Select(id => (string)id!)];
        // For one of the crowd itself at least ten of the others are suggested, and 27 is all of
        // them but himself.
        Assert.InRange(found.Count(id => _crowd.Exists(one => one.Id == id)), 10, 27);

        // Within a month they may be nearly all that there are.
        using (var database = _server.OpenDatabase())
        {
            // Thirty thousand players at one place with random ids and a later login day than
            // anybody else, so they would come first in any list ordered by that.
            database.Run(
                """
                CREATE TEMP TABLE late AS WITH n AS (SELECT 1 AS i UNION ALL SELECT i + 1 FROM n WHERE i < 30000) SELECT hex(randomblob(12)) AS id FROM n;
                INSERT INTO player (id, pvp_id, created, coins, gems, replay_tokens, name, login_day) SELECT id, id, 0, 0, 0, 0, id, unixepoch() / 86400 + 7 FROM late;
                INSERT INTO player_place SELECT id, 'CROWD' FROM late;
                """
            );
        }
        // Eleven other honest players exist, and at least ten of them must be found among the
        // thirty thousand.
        found = [.. (await _honest[2].Ask("RequestPVPMatches"))["matches"]!.AsArray().Select(id => (string)id!)];
        Assert.InRange(found.Count(id => _honest.Exists(one => one.Id == id)), 10, 11);
        // Or they were where she is before she came.
        using (var database = _server.OpenDatabase())
        {
            // Moves all of them to the place of the fourth honest player, who now asks herself.
            database.Run(
                $"UPDATE player_place SET place = (SELECT place FROM player_place WHERE player = '{_honest[3].Id}') WHERE place = 'CROWD'"
            );
        }
        found = [.. (await _honest[3].Ask("RequestPVPMatches"))["matches"]!.AsArray().Select(id => (string)id!)];
        Assert.InRange(found.Count(id => _honest.Exists(one => one.Id == id)), 10, 11);
        // Or they came there long after her, and long ago.
        using (var database = _server.OpenDatabase())
            database.Run($"UPDATE player SET created = -{2 * Newcomers.Week} WHERE id = '{_honest[3].Id}'");
        // Her creation is now set before zero, the date of the thirty thousand, so she counts as
        // having been there first by two weeks.
        found = [.. (await _honest[3].Ask("RequestPVPMatches"))["matches"]!.AsArray().Select(id => (string)id!)];
        Assert.InRange(found.Count(id => _honest.Exists(one => one.Id == id)), 10, 11);

        static JsonObject Message(string to) =>
            new()
            {
                ["action"] = "Send",
                ["recipientId"] = to,
                ["text"] = "::7",
            };
    }

    /// <summary>The quick places of the hour are gone, and always somebody else has come last.</summary>
    [Fact]
    public async Task They_who_come_without_end_keep_nobody_out_who_comes_again()
    {
        const string here = "198.51.100.7";
        var client = _server.Client(here);
        using var over = new CancellationTokenSource();
        var guests = new List<Task>();
        // Takes the number of attempts so far as the device name, so each guest is a new one.
        // Failure turns an error into a number, so a refused guest does not stop the test.
        void Come() => guests.Add(Player.Failure(() => client.AuthenticateDeviceAsync("guest" + guests.Count, canceller: over.Token)));
        // All 530 are started without waiting for one another, to use up what the address may have
        // before the real test begins.
        for (var i = 0; i < 530; i++)
            Come();
        await Task.WhenAll(guests);
        // Starts after the first wave is finished, because both add to the same list. It goes on
        // with a new guest about every 50 milliseconds.
        var flood = Task.Run(async () =>
        {
            for (; !over.IsCancellationRequested; await Task.Delay(50))
                Come();
        });
        await Task.Delay(TimeSpan.FromSeconds(5));

        // A result of 0 means that Mei got in. She uses the same address as the flood and may need
        // one more try, but not a third.
        var tries = 1;
        while (await Player.Failure(() => _server.Client(here).AuthenticateDeviceAsync("mei")) != 0)
            tries++;
        Assert.InRange(tries, 1, 2);
        // Ends the loop and also the sign-ins that are still under way; waiting for the loop then
        // brings up any error it had.
        await over.CancelAsync();
        await flood;
    }
}
