using System.Diagnostics;
using System.Net;
using System.Net.Sockets;
using System.Net.WebSockets;
using System.Text;
using System.Text.Json.Nodes;
using System.Threading.Channels;
using Microsoft.AspNetCore.Connections;
using Microsoft.AspNetCore.Connections.Features;
using Microsoft.AspNetCore.Http;
using Microsoft.AspNetCore.Http.Features;
using Velmora.Server;

namespace Server.Tests;

/// <summary>Whatever somebody does over and over, what the database keeps of it has an end.</summary>
public sealed class LimitTests : IAsyncLifetime
{
    private TestServer _server = null!;
    private Player _player = null!,
        _friend = null!;

    public async ValueTask InitializeAsync()
    {
        _server = await TestServer.Start();
        (_player, _friend) = (await _server.Join("phone"), await _server.Join("tablet"));
    }

    public ValueTask DisposeAsync() => _server.DisposeAsync();

    private long Number(string sql)
    {
        using var database = _server.OpenDatabase();
        return (long)database.Value(sql)!;
    }

    [Fact]
    public async Task A_player_has_so_many_sessions_and_the_latest_go_on()
    {
        var joined = new List<Player>();
        for (var i = 0; i < 50; i++)
            joined.Add(await _server.Join("phone"));
        Assert.Equal(20, Number($"SELECT count(*) FROM session WHERE player = '{_player.Id}'"));
        await joined[^1].Ask("SetXPMultiplier");
    }

    /// <summary>Their PCs were copied from one on which the game had been opened. Whose session ends signs in again, and would end another's.</summary>
    [Fact]
    public async Task A_class_with_one_account_plays_on_whoever_else_signs_in()
    {
        var pupils = new List<Player>();
        for (var i = 0; i < 35; i++)
        {
            pupils.Add(await _server.Join("phone"));
            await pupils[^1].OpenSocket();
        }
        for (var i = 0; i < 35; i++)
            await _server.Join("phone");
        // The first ones have made room, as a player does who goes on at another device.
        foreach (var pupil in pupils[5..])
        {
            await pupil.Ask("SetXPMultiplier");
            Assert.True(pupil.Socket!.IsConnected);
        }
    }

    /// <summary>Each of his calls would have all of them told something, and keep the machine busy.</summary>
    [Fact]
    public async Task A_player_has_so_many_sockets_and_keeps_none_from_who_signs_in_by_password()
    {
        await _player.Ask("SocialConnect", AccountTests.Email("ann@example.com", "a good password"));
        var client = _server.Client();
        var owner = new Player(client, await client.AuthenticateEmailAsync("ann@example.com", "a good password", create: false));
        var open = new List<Player>();
        for (var i = 0; i < 150; i++)
        {
            open.Add(await _server.Join("phone"));
            await open[^1].OpenSocket();
            // By now nobody is told any more to close for another device.
            if (i == 20)
                await owner.OpenSocket();
        }
        using var patience = new CancellationTokenSource(TestServer.Patience);
        while (open.Count(player => player.Socket!.IsConnected) > 100)
            await Task.Delay(10, patience.Token);
        Assert.True(open[^1].Socket!.IsConnected);
        Assert.True(owner.Socket!.IsConnected);
    }

    /// <summary>It is written anew with every coin, and read among a thousand others whenever somebody looks for an opponent.</summary>
    [Fact]
    public async Task Whatever_a_game_says_about_itself_leaves_a_players_row_short()
    {
        var text = new string('x', 300_000);
        await _player.Call(
            "PostAuthentication",
            new()
            {
                ["segments"] = new JsonObject { ["ClientVersion"] = text, ["platform"] = text },
                ["scriptData"] = new JsonObject { ["afid"] = text },
            }
        );
        await _player.Ask("SetStringDataToMyProfile", new() { ["key"] = "afData", ["value"] = text[..20_000] });
        using var database = _server.OpenDatabase();
        var columns = database.Value("SELECT group_concat(name) FROM pragma_table_info('player')");
        Assert.InRange(Number($"SELECT length(concat({columns})) FROM player WHERE id = '{_player.Id}'"), 200, 800);
    }

    private void PlayEverything()
    {
        using var database = _server.OpenDatabase();
        for (var i = 0; i < 2000; i++)
            database.Run($"INSERT INTO player_game (player, game, best) VALUES ('{_player.Id}', 'game{i:0000}', {i + 1})");
    }

    [Fact]
    public async Task Whoever_has_played_everything_hears_of_all_his_records_and_stays_connected()
    {
        PlayEverything();
        await _player.OpenSocket();
        await _player.Ask("AccountDetailsRequest");
        for (var i = 0; i < 2000; i++)
            Assert.Equal(i + 1, (int)(await _player.Pushed("PlayerMinigameInfoUpdate"))["data"]!["allTime"]!);
        Assert.True(_player.Socket!.IsConnected);
    }

    /// <summary>Calls that leave something small, as many others do. One does it for a crowd of players at an address.</summary>
    [Service]
    [DatabaseStep("stored piece", "CREATE TABLE stored_piece (piece TEXT NOT NULL)")]
    internal sealed class Pieces(Lazy<Room> room) : ICalls
    {
        public void AddTo(Functions functions)
        {
            functions.Add("StorePieces", Store);
            functions.Add(
                "TakeRoom",
                call =>
                {
                    var taken = 0;
                    for (var i = 0; i < 1000; i++)
                    {
                        for (var own = room.Value.For($"crowd {i}", call.Sender); taken < 2000 && own.Take(1_000_000); taken++)
                            ;
                    }
                    return Reply.Data(new() { ["megabytes"] = taken });
                }
            );
            functions.Add(
                "StoreAsCrowd",
                call =>
                {
                    var crowd = call.Database.All("SELECT id FROM player WHERE id GLOB 'crowd*'", r => r.GetString(0));
                    foreach (var player in crowd)
                    {
                        var one = new Call(call, player, call.Request)
                        {
                            Sender = Connections.Place(IPAddress.Parse(call.Request.Need("address"))),
                            Length = call.Length,
                        };
                        call.Alone(() => room.Value.Run(one, () => Store(call)));
                    }
                    return Reply.Done;
                }
            );
        }

        private static JsonObject Store(Call call)
        {
            call.Database.Execute("INSERT INTO stored_piece VALUES (?1)", call.Request.Need("piece"));
            return Reply.Done;
        }
    }

    /// <summary>One address can add some every second, day and night.</summary>
    [Fact]
    public async Task Thousands_of_new_players_at_an_address_store_little_together_and_others_there_play_on()
    {
        await _server.RestartWithLeft(4);
        const string there = "203.0.113.5";
        var neighbour = await _server.Join("neighbour", there);
        using (var database = _server.OpenDatabase())
        {
            database.Run(
                $"""
                WITH RECURSIVE one (id) AS (SELECT 1 UNION ALL SELECT id + 1 FROM one LIMIT 5000)
                INSERT INTO player (id, pvp_id, created, coins, gems, replay_tokens)
                SELECT 'crowd' || id, id, {_server.Clock.GetUtcNow().ToUnixTimeMilliseconds()}, 0, 0, 0 FROM one;
                UPDATE player SET created = created - 8 * 86400000 WHERE id = '{neighbour.Id}'
                """
            );
        }
        var before = Number("PRAGMA page_count");
        // Until not even the smallest has room.
        foreach (var length in new[] { 14_000, 6000, 3000, 3000 })
        {
            var elsewhere = await _server.Join($"elsewhere {length}", $"198.51.100.{length / 100}");
            await elsewhere.Ask("StoreAsCrowd", new() { ["piece"] = new string('x', length), ["address"] = there });
        }
        Assert.InRange((Number("PRAGMA page_count") - before) * 4096, 20_000_000, 100_000_000);
        for (var i = 0; i < 10; i++)
        {
            var late = await _server.Join($"late {i}", there);
            await late.Ask("AccountDetailsRequest");
            for (var round = 0; round < 3; round++)
                await late.Play("reflex", 100);
        }
        for (var round = 0; round < 20; round++)
            await neighbour.Play("reflex", 100);
    }

    /// <summary>Or all the players that somebody has made in a month would fill it in a day.</summary>
    [Fact]
    public async Task When_the_disk_is_nearly_full_all_at_one_address_store_little_and_everybody_else_plays()
    {
        await _server.Restart(options => options with { KeptFree = long.MaxValue / 2 });
        var before = Number("PRAGMA page_count");
        for (var i = 0; i < 20; i++)
        {
            var guest = await _server.Join($"guest{i}", from: "203.0.113.5");
            for (var k = 0; k < 40; k++)
                await Player.Failure(() => guest.Call("StorePieces", new() { ["piece"] = new string('x', 28_000) }));
        }
        Assert.InRange((Number("PRAGMA page_count") - before) * 4096, 5_000_000, 11_000_000);
        await (await _server.Join("elsewhere")).Play("reflex", 100);
    }

    /// <summary>With twenty sessions for each of his players somebody would fill what is kept free, and nobody could play any more.</summary>
    [Fact]
    public async Task When_the_disk_is_nearly_full_a_sign_in_takes_the_place_of_another()
    {
        await _server.Restart(options => options with { Left = 1_000_000 });
        var devices = Enumerable.Range(0, 10).Select(i => $"guest{i}").ToList();
        var latest = new List<Player>();
        for (var i = 0; i < 19; i++)
            latest = [.. await Task.WhenAll(devices.Select(device => _server.Join(device)))];
        Assert.InRange(Number("SELECT count(*) FROM session"), 12, 120);
        foreach (var player in latest)
            await player.Ask("SetXPMultiplier");
        await (await _server.Join("newcomer", "203.0.113.5")).Ask("SetXPMultiplier");
    }

    [Theory]
    [InlineData(200, 500, 1000)]
    [InlineData(40, 200, 400)]
    [InlineData(2, 5, 10)]
    public async Task A_crowd_takes_a_small_part_of_what_is_left_on_the_disk(int gigabytes, int least, int most)
    {
        await _server.RestartWithLeft(gigabytes);
        var taken = await (await _server.Join("phone")).Ask("TakeRoom");
        Assert.InRange((int)taken["megabytes"]!, least, most);
    }

    /// <summary>A full disk stops everybody.</summary>
    [Fact]
    public async Task However_many_players_one_address_has_they_store_little()
    {
        async Task<string?> Build(Player player)
        {
            var level = $$"""{"x":"{{new string('x', 880_000)}}"}""";
            var kind = new JsonObject { ["templateId"] = "brickbreaker" };
            var made = await player.Call("GameLabRequest", Player.Action("Create", kind));
            if (made["error"] is { } refusal)
                return refusal.ToJsonString();
            var key = (string)made["scriptData"]!["miniGameList"]![0]!["key"]!;
            var game = new JsonObject
            {
                ["key"] = key,
                ["state"] = "Saved",
                ["gameConfigs"] = new JsonObject { ["Easy"] = level },
            };
            return await player.Refused("GameLabRequest", Player.Action("Save", game));
        }
        await _server.RestartWithLeft(20);
        _player = await _server.Join("phone");
        var guests = new List<Player>();
        for (var i = 0; i < 31; i++)
            guests.Add(await _server.Join($"guest{i}", from: "203.0.113.5"));
        string? why = null;
        var before = Number("PRAGMA page_count");
        for (var i = 0; i < 150 && why == null; i++)
            why = await Build(guests[i / 5]);
        Assert.Contains("for your place", why);
        Assert.InRange((Number("PRAGMA page_count") - before) * 4096, 70_000_000, 130_000_000);
        // Whoever has stored nothing yet is not kept from it.
        Assert.Null(await Build(guests[29]));
        // Small pieces fill what is left. A morning of building and playing still has room, and others have their own.
        await guests[0].Play("reflex", 100);
        async Task<int> Store(Player player)
        {
            var stored = 0;
            for (var i = 0; i < 40; i++)
            {
                stored +=
                    await Player.Failure(() => player.Call("StorePieces", new() { ["piece"] = new string('x', 28_000) })) == 0 ? 1 : 0;
            }
            return stored;
        }
        Assert.InRange(await Store(guests[0]), 1, 39);
        Assert.InRange(await Store(guests[1]), 15, 20);
        Assert.Equal(40, await Store(_player));
        await guests[0].Play("reflex", 100);
        Assert.Null(await Build(_player));
    }

    [Fact]
    public async Task Whoever_makes_and_deletes_games_over_and_over_leaves_few()
    {
        for (var i = 0; i < 250; i++)
        {
            var made = await _player.Ask("GameLabRequest", Player.Action("Create", new() { ["templateId"] = "brickbreaker" }));
            var key = (string?)made["miniGameList"]![0]!["key"];
            await _player.Ask("GameLabRequest", Player.Action("Delete", new() { ["key"] = key }));
        }
        Assert.InRange(Number("SELECT count(*) FROM lab_game"), 200, 202);
    }

    /// <summary>All that he knows is read when he starts, while everybody waits.</summary>
    [Fact]
    public async Task Whoever_makes_games_without_end_knows_so_many_of_them()
    {
        await _player.Play("reflex", 700);
        using (var database = _server.OpenDatabase())
        {
            database.Run(
                $"""
                WITH RECURSIVE n (i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 1999)
                INSERT INTO player_game (player, game, best, played, liked) SELECT '{_player.Id}', printf('01d%021x', i), 5, i, i < 3 FROM n;
                INSERT INTO round_count SELECT player, 'all', 'game.' || game, 1 FROM player_game WHERE game GLOB '01d*';
                INSERT INTO score SELECT game || '.week.1', player, 5, 1 FROM player_game WHERE game GLOB '01d*';
                UPDATE player_game SET played = 0 WHERE game = 'reflex';
                """
            );
        }
        for (var i = 0; i < 3; i++)
        {
            var made = await _player.Ask("GameLabRequest", Player.Action("Create", new() { ["templateId"] = "brickbreaker" }));
            await _player.Play((string)made["miniGameList"]![0]!["key"]!, 700);
        }
        // Those levels go that he has not played for the longest, with all that is counted of them, unless he likes them.
        Assert.Equal(2000, Number("SELECT count(*) FROM player_game"));
        Assert.Equal(6, Number("SELECT min(played) FROM player_game WHERE liked = 0 AND game <> 'reflex'"));
        Assert.Equal(1996, Number("SELECT count(*) FROM round_count WHERE subject GLOB 'game.01d*'"));
        Assert.Equal(1996, Number("SELECT count(*) FROM score WHERE board GLOB '01d*'"));
        Assert.Equal(700, Number("SELECT best FROM player_game WHERE game = 'reflex'"));
        // Nor do the robots hear of them, who would soon stand on more boards than anybody can look through.
        Assert.Equal(0, Number("SELECT count(*) FROM score JOIN robot USING (player) JOIN lab_game ON board GLOB key || '*'"));
    }

    /// <summary>Their games would stand still over ten profiles of thousands each.</summary>
    [Fact]
    public async Task Whoever_has_played_games_without_end_shows_others_those_he_plays_most()
    {
        using (var database = _server.OpenDatabase())
        {
            database.Run(
                $$"""
                WITH RECURSIVE n (i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 300)
                INSERT INTO lab_game (key, creator, template, state, remixable, created, modified, published, record)
                SELECT 'made' || i, '{{_player.Id}}', 'brickbreaker', 'Published', 0, i, i, i, '{}' FROM n;
                INSERT INTO round_count SELECT creator, 'all', 'game.' || key, published FROM lab_game;
                """
            );
        }
        foreach (var (viewer, shown) in new[] { (_player, 300), (_friend, 100) })
        {
            var profiles = await viewer.Ask("PlayerProfiles", new() { ["playerIDs"] = _player.Id });
            var games = profiles["profiles"]![0]!["detailedGameStats"]!["minigames"]!.AsObject();
            Assert.Equal(("made300", shown), (games.First().Key, games.Count));
        }
    }

    /// <summary>A program can play with the robots day and night.</summary>
    [Fact]
    public async Task Whoever_has_played_hundreds_of_thousands_of_duels_holds_nobody_up()
    {
        const string robot = "b07000000000000000000001";
        var made = await _player.Ask("PingPongRequest", Player.Action("CreateRelationship", new() { ["opponentId"] = robot }));
        var duel = (string)made["relationships"]![0]!["relationshipId"]!;
        using (var database = _server.OpenDatabase())
        {
            database.Run(
                $"""
                WITH RECURSIVE n (i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 300000)
                INSERT INTO duel_game SELECT 'old' || i, '{duel}', 'reflex', 'Stock', NULL, '{robot}', '{robot}', 1, i FROM n;
                INSERT INTO duel_turn SELECT id, '{_player.Id}', 500, 0, 1 FROM duel_game;
                """
            );
        }
        async Task<JsonObject> Duel(string action, JsonObject parameters)
        {
            parameters["relationshipId"] = duel;
            return await _player.Ask("PingPongRequest", Player.Action(action, parameters));
        }
        var picked = await Duel("PickGame", new() { ["minigame"] = "reflex" });
        await Duel("SubmitScore", new() { ["pingPongGameId"] = (string)picked["pingPongGames"]![0]!["pingPongGameId"]!, ["score"] = 500 });

        await Quick(5, () => _player.Ask("AccountDetailsRequest"));
        // The robot plays its turn, then picks the next game.
        await Quick(
            2,
            () =>
            {
                _server.Clock.Ahead += TimeSpan.FromMinutes(20);
                return _player.Ask("SetXPMultiplier");
            }
        );
        Assert.Equal(2, Number("SELECT count(*) FROM duel_game WHERE id NOT GLOB 'old*'"));
    }

    // The machine may be busy at any one time.
    private static async Task Quick(int times, Func<Task> call)
    {
        var best = TimeSpan.MaxValue;
        for (var i = 0; i < times; i++)
        {
            var started = Stopwatch.StartNew();
            await call();
            best = started.Elapsed < best ? started.Elapsed : best;
        }
        Assert.InRange(best.TotalMilliseconds, 0, 100);
    }

    /// <summary>Somebody can be thousands of players who all know each other.</summary>
    [Fact]
    public async Task Whoever_has_duels_with_a_crowd_of_his_own_holds_nobody_up()
    {
        var made = await _player.Ask("GameLabRequest", Player.Action("Create", new() { ["templateId"] = "racing" }));
        var game = (string)made["miniGameList"]![0]!["key"]!;
        using (var database = _server.OpenDatabase())
        {
            database.Run(
                $"""
                UPDATE player SET name = 'Mei', login_day = unixepoch() / 86400 WHERE id = '{_player.Id}';
                WITH RECURSIVE n (i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 30000)
                INSERT INTO player (id, pvp_id, created, coins, gems, replay_tokens) SELECT '~' || i, '~' || i, 0, 0, 0, 0 FROM n;
                INSERT INTO duel (id, one, two, selector, updated) SELECT '{_player.Id}.' || id, '{_player.Id}', id, id, 1 FROM player WHERE id GLOB '~*';
                INSERT INTO duel_member (player, duel, accepted) SELECT one, id, 0 FROM duel WHERE two GLOB '~*';
                INSERT INTO duel_game (id, duel, game, kind, picker, updated) SELECT two, id, '{game}', 'Private', two, 1 FROM duel WHERE two GLOB '~*';
                """
            );
        }
        await Quick(5, () => _friend.Ask("RequestPVPMatches"));

        await _player.Ask("GameLabRequest", Player.Action("Save", new() { ["key"] = game, ["state"] = "Saved" }));
        Assert.Equal(1000, Number($"SELECT count(*) FROM duel_game WHERE game <> '{game}'"));
    }

    [Fact]
    public async Task Nobody_begins_hundreds_of_duels_a_day_with_players_who_know_him()
    {
        using (var database = _server.OpenDatabase())
        {
            database.Run(
                $"""
                WITH RECURSIVE n (i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 110)
                INSERT INTO player (id, pvp_id, created, coins, gems, replay_tokens) SELECT '~' || i, '~' || i, 0, 0, 0, 0 FROM n;
                INSERT INTO follow (player, followed, since) SELECT id, '{_player.Id}', 1 FROM player WHERE id GLOB '~*';
                """
            );
        }
        for (var i = 1; i <= 110; i++)
            await _player.Call("PingPongRequest", Player.Action("CreateRelationship", new() { ["opponentId"] = "~" + i }));
        Assert.Equal(100, Number("SELECT count(*) FROM duel"));
    }

    /// <summary>Everybody waits while it goes.</summary>
    [Fact]
    public async Task What_somebody_has_heaps_of_goes_little_by_little_when_he_leaves()
    {
        await _player.Ask("ChatRequest", new() { ["action"] = "List" });
        var (one, two) = string.CompareOrdinal(_player.Id, _friend.Id) < 0 ? (_player.Id, _friend.Id) : (_friend.Id, _player.Id);
        using (var database = _server.OpenDatabase())
        {
            database.Run(
                $"""
                WITH RECURSIVE n (i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 3000)
                INSERT INTO counted_round SELECT '{_player.Id}', i, 1 FROM n;
                INSERT INTO chat_message (one, two, at, sender, text) SELECT '{one}', '{two}', id, '{_friend.Id}', '?' FROM counted_round;
                INSERT INTO chat (player, partner, newest, unread) VALUES ('{_player.Id}', '{_friend.Id}', 3000, 3000);
                INSERT INTO score SELECT id, '{_player.Id}', 1, 1 FROM counted_round;
                INSERT INTO comment (game, player, at, message) SELECT 'reflex', '{_player.Id}', 1, '?' FROM counted_round;
                INSERT INTO payment SELECT '{_player.Id}', id FROM counted_round;
                INSERT INTO report (at, reported, explanation) SELECT 1, '{_player.Id}', id FROM counted_round;
                INSERT INTO report (at, player, reported, explanation) SELECT 1, '{_player.Id}', '{_friend.Id}', id FROM counted_round;
                INSERT INTO player (id, pvp_id, created, coins, gems, replay_tokens) SELECT '~' || id, '~' || id, 0, 0, 0, 0 FROM counted_round;
                INSERT INTO viewed_opponent SELECT '~' || id, '{_player.Id}' FROM counted_round;
                INSERT INTO block SELECT '~' || id, '{_player.Id}', 1, 0 FROM counted_round;
                INSERT INTO invitation SELECT '~' || id, '{_player.Id}', 0 FROM counted_round;
                INSERT INTO chat (player, partner, newest) SELECT '{_player.Id}', '~' || id, 1 FROM counted_round;
                """
            );
        }
        // Nor is everything counted that nobody has read.
        await _player.Ask(
            "ChatRequest",
            new()
            {
                ["action"] = "Read",
                ["recipientId"] = _friend.Id,
                ["lastTimestamp"] = 1,
            }
        );
        Assert.Equal(500, Number("SELECT max(unread) FROM chat"));

        await _player.Ask("DeleteAccount");
        string[] heaps =
        [
            "counted_round",
            "chat_message",
            "score",
            "comment",
            "payment",
            $"report WHERE reported = '{_player.Id}'",
            $"report WHERE player = '{_player.Id}'",
            "viewed_opponent",
            "block",
            "invitation",
            "chat",
        ];
        foreach (var heap in heaps)
            Assert.InRange(Number($"SELECT count(*) FROM {heap}"), 1000, 2900);
        Assert.Equal(401, await Player.Failure(() => _player.Call("SetXPMultiplier")));
        Assert.NotEqual(_player.Id, (await _server.Join("phone")).Id);
        for (var left = 1L; left > 0; await Task.Delay(20))
            left = Number($"SELECT count(*) FROM player WHERE id = '{_player.Id}'");
        Assert.Equal(0, Number("SELECT (SELECT count(*) FROM counted_round) + (SELECT count(*) FROM chat_message)"));
    }

    /// <summary>Everybody waits while it goes.</summary>
    [Fact]
    public async Task What_is_past_goes_little_by_little_when_somebody_comes_back_after_a_long_time()
    {
        using (var database = _server.OpenDatabase())
        {
            database.Run(
                $"""
                WITH RECURSIVE n (i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 1200)
                INSERT INTO counted_round SELECT '{_player.Id}', i, 1 FROM n;
                INSERT INTO score SELECT id || '.week.2020_1_5', '{_player.Id}', 1, 1 FROM counted_round;
                """
            );
        }
        foreach (var left in new[] { 700, 200, 0 })
        {
            await _player.Ask("AccountDetailsRequest");
            Assert.Equal(left, Number("SELECT count(*) FROM counted_round"));
            Assert.Equal(left, Number("SELECT count(*) FROM score WHERE at = 1"));
        }
    }

    [Fact]
    public void Nobody_fills_the_memory_with_all_that_he_tries()
    {
        var attempts = new Attempts(2, TimeSpan.FromDays(7), TimeProvider.System);
        attempts.Take("once");
        attempts.Take("twice", 2);
        for (var i = 0; i < 1_200_000; i++)
            attempts.Take($"{i}");
        // Or he would go on with what he has used up.
        Assert.Equal((0, 2), (attempts.Taken("once"), attempts.Taken("twice")));
    }

    [Fact]
    public async Task Nobody_writes_more_in_a_day_than_a_day_holds()
    {
        _server.Grow();
        await _friend.Follow(_player);
        for (var i = 0; i < 3100; i++)
        {
            if (i % 30 == 0)
                _server.Clock.Ahead += TimeSpan.FromSeconds(11);
            await _player.Call(
                "ChatRequest",
                new()
                {
                    ["action"] = "Send",
                    ["recipientId"] = _friend.Id,
                    ["text"] = "?",
                }
            );
        }
        Assert.Equal(3000, Number("SELECT count(*) FROM chat_message"));
        _server.Clock.Ahead += TimeSpan.FromDays(1);
        _player = await _server.Join("phone");
        await _player.Ask(
            "ChatRequest",
            new()
            {
                ["action"] = "Send",
                ["recipientId"] = _friend.Id,
                ["text"] = "?",
            }
        );
    }

    [Fact]
    public async Task Duels_that_are_given_up_take_their_time_too()
    {
        static Task<JsonObject> Duel(Player player, string action, string name, string value, string? game = null) =>
            player.Ask("PingPongRequest", Player.Action(action, new() { [name] = value, ["minigame"] = game }));
        var duel = (string)(await Duel(_player, "CreateRelationship", "opponentId", _friend.Id))["relationships"]![0]!["relationshipId"]!;
        await Duel(_friend, "AcceptRelationship", "relationshipId", duel);
        var failure = 0L;
        for (var i = 0; i < 100 && failure == 0; i++)
        {
            var player = i % 2 == 0 ? _player : _friend;
            var picked = await Duel(player, "PickGame", "relationshipId", duel, "reflex");
            var game = (string)picked["relationships"]![0]!["activePingPongGameId"]!;
            failure = await Player.Failure(() => Duel(player, "SurrenderGame", "pingPongGameId", game));
        }
        Assert.Equal(429, failure);
        Assert.InRange(Number("SELECT count(*) FROM duel_game"), 10, 30);
    }

    [Fact]
    public async Task The_ids_of_old_rounds_are_forgotten_and_those_of_late_ones_known()
    {
        for (var day = 0; day < 100; day++)
        {
            _server.Clock.Ahead = TimeSpan.FromDays(day);
            _player = await _server.Join("phone");
            for (var again = 0; again < 2; again++)
                await _player.Ask("SubmitPracticeEntry", Player.Round("reflex", 100 * day, $"{Math.Max(day - again * 80, 0)}"));
            await _player.Call("AccountDetailsRequest");
        }
        Assert.Equal(1000, Number($"SELECT xp FROM player WHERE id = '{_player.Id}'"));
        Assert.Equal(91, Number("SELECT count(*) FROM counted_round"));
        Assert.Equal(91, Number("SELECT count(*) FROM solo_round"));
        Assert.Equal(3, Number("SELECT count(DISTINCT period) FROM round_count"));
        Assert.InRange(Number($"SELECT count(*) FROM score WHERE player = '{_player.Id}' AND board GLOB 'reflex.week.*'"), 10, 12);
        // The robots that kept him company never start the game: theirs go with his next starts.
        for (var start = 0; start < 10; start++)
            await _player.Call("AccountDetailsRequest");
        Assert.InRange(Number("SELECT count(DISTINCT board) FROM score WHERE board GLOB 'reflex.week.*'"), 10, 12);
        // The player's points pass through all of them.
        Assert.Equal(0, Number("SELECT count(*) FROM score_band WHERE players <= 0"));
    }

    /// <summary>What a server has to hold for them while it comes, or while it waits, is little.</summary>
    [Fact]
    public async Task Only_players_send_much_and_nothing_that_has_to_wait()
    {
        Assert.Equal(413, await Player.Failure(() => _server.Client().AuthenticateDeviceAsync(new string('x', 100_000))));
        Assert.Null(await _player.Refused("SetXPMultiplier", new() { ["x"] = new string('x', 100_000) }));
        Assert.Contains("too long", await _player.Refused("ChangeUserDetailsRequest", new() { ["x"] = new string('x', 100_000) }));
    }

    /// <summary>On this side: otherwise the system takes in what nobody reads.</summary>
    private const int LittleRoom = 8192;

    private async Task<ClientWebSocket> OpenNarrowSocket()
    {
        using var narrow = new HttpMessageInvoker(
            new SocketsHttpHandler
            {
                ConnectCallback = async (context, end) =>
                {
                    var connection = new Socket(SocketType.Stream, ProtocolType.Tcp) { ReceiveBufferSize = LittleRoom };
                    await connection.ConnectAsync(context.DnsEndPoint, end);
                    return new NetworkStream(connection, ownsSocket: true);
                },
            }
        );
        var socket = new ClientWebSocket();
        await socket.ConnectAsync(new($"ws://{_server.Address.Authority}/ws?token={_player.Session.AuthToken}"), narrow, default);
        return socket;
    }

    [Fact]
    public async Task Whoever_reads_nothing_of_what_he_is_told_is_soon_told_no_more()
    {
        PlayEverything();
        using var socket = await OpenNarrowSocket();
        for (var i = 0; i < 3; i++)
            await _player.Ask("AccountDetailsRequest");
        var part = new byte[LittleRoom];
        await Assert.ThrowsAsync<WebSocketException>(async () =>
        {
            while ((await socket.ReceiveAsync(part, default).WaitAsync(TestServer.Patience)).MessageType != WebSocketMessageType.Close)
                ;
        });
    }

    /// <summary>A few hundred sockets that did would have all players wait for a second with every call.</summary>
    [Fact]
    public async Task Nobody_asks_without_end_whether_he_is_heard()
    {
        using var socket = await OpenNarrowSocket();
        var watch = Stopwatch.StartNew();
        for (var i = 0; i < 6; i++)
            await socket.SendAsync("""{"cid":"1","ping":{}}"""u8.ToArray(), WebSocketMessageType.Text, true, default);
        for (var i = 0; i < 6; i++)
            await socket.ReceiveAsync(new byte[LittleRoom], default).WaitAsync(TestServer.Patience);
        Assert.True(watch.Elapsed > TimeSpan.FromSeconds(1.5));
    }

    [Fact]
    public async Task Answers_that_nobody_reads_are_few_and_end_soon()
    {
        for (var i = 0; i < 5; i++)
        {
            var made = await _player.Ask("GameLabRequest", Player.Action("Create", new() { ["templateId"] = "brickbreaker" }));
            var level = new JsonObject
            {
                ["key"] = (string)made["miniGameList"]![0]!["key"]!,
                ["state"] = "Saved",
                ["gameConfigs"] = new JsonObject { ["Easy"] = $$"""{"a":"{{new string('x', 800_000)}}"}""" },
            };
            await _player.Ask("GameLabRequest", Player.Action("Save", level));
        }
        var (address, token) = (_server.Address, _player.Session.AuthToken);
        var list = JsonValue.Create(Player.Action("List").ToJsonString()).ToJsonString();

        using var line = new TcpClient { ReceiveBufferSize = LittleRoom };
        await line.ConnectAsync(address.Host, address.Port);
        var call = $"POST /v2/rpc/GameLabRequest HTTP/1.1\r\nHost: fair\r\nAuthorization: Bearer {token}\r\n";
        await line.GetStream().WriteAsync(Encoding.UTF8.GetBytes($"{call}Content-Length: {list.Length}\r\n\r\n{list}"));
        using var socket = await OpenNarrowSocket();
        call = $$$"""{"rpc":{"id":"GameLabRequest","payload":{{{list}}}}}""";
        await socket.SendAsync(Encoding.UTF8.GetBytes(call), WebSocketMessageType.Text, true, default);

        // Once both answers are made the player's next call waits until they are given up, and others' do not.
        var next = Task.CompletedTask;
        for (var i = 0; i < 50 && next.IsCompleted; i++)
        {
            next = _player.Call("SetXPMultiplier");
            for (var others = 0; others < 50; others++)
                await _friend.Call("SetXPMultiplier");
        }
        Assert.False(next.IsCompleted);
        await next;
    }

    [Fact]
    public async Task A_crowd_of_one_players_calls_waits_and_ends_and_nobody_else_waits_for_it()
    {
        var flood = Enumerable.Range(0, 400).Select(_ => Player.Failure(() => _player.Call("AccountDetailsRequest"))).ToList();
        for (var i = 0; i < 20; i++)
            Assert.Equal(0, await Player.Failure(() => _friend.Call("SetXPMultiplier")));
        var answers = await Task.WhenAll(flood);
        // What is too much is no refusal: a game would forget what it has kept.
        Assert.All(answers, failure => Assert.True(failure is 0 or 429));
        Assert.True(answers.Count(failure => failure == 0) >= 102);
        Assert.Equal(0, await Player.Failure(() => _player.Call("AccountDetailsRequest")));
    }

    /// <summary>A call whose answer takes long to make. It says how many were made at once.</summary>
    [Service]
    internal sealed class LongAnswer : ICalls
    {
        private int _now,
            _most;

        public void AddTo(Functions functions) =>
            functions.Add("LongAnswer", _ => Reply.Data(new() { ["most"] = JsonLater.Of(() => JsonValue.Create(Make())) }));

        private int Make()
        {
            var now = Interlocked.Increment(ref _now);
            Thread.Sleep(10);
            Interlocked.Decrement(ref _now);
            return _most = Math.Max(_most, now);
        }
    }

    [Fact]
    public async Task However_many_players_one_address_has_it_holds_little_of_the_machine()
    {
        var crowd = await Task.WhenAll(Enumerable.Range(0, 10).Select(i => _server.Join("guest" + i)));
        await Task.WhenAll(crowd.SelectMany(guest => Enumerable.Range(0, 4).Select(_ => guest.Ask("LongAnswer"))));
        Assert.Equal(2, (int)(await _player.Ask("LongAnswer"))["most"]!);
    }

    /// <summary>A call that has a lot to look through. It says how often it has run.</summary>
    [Service]
    internal sealed class LongSearch : ICalls
    {
        private int _runs;

        public void AddTo(Functions functions) =>
            functions.Add(
                "LongSearch",
                _ =>
                {
                    // The server doesn't count the time in which the memory is tidied.
                    var (time, tidied) = (Stopwatch.StartNew(), GC.GetTotalPauseDuration());
                    while (time.Elapsed - (GC.GetTotalPauseDuration() - tidied) < TimeSpan.FromMilliseconds(50))
                        Thread.Sleep(5);
                    return Reply.Data(new() { ["runs"] = ++_runs });
                }
            );
    }

    /// <summary>A call that lasts until the test ends it.</summary>
    [Service]
    internal sealed class LastingCall : ICalls
    {
        public static SemaphoreSlim Begun { get; } = new(0);
        public static SemaphoreSlim Over { get; } = new(0);

        public void AddTo(Functions functions) =>
            functions.Add("LastingCall", _ => Reply.Data(new() { ["isOver"] = JsonLater.Of(() => JsonValue.Create(Last())) }));

        private static bool Last()
        {
            Begun.Release();
            return Over.Wait(TestServer.Patience);
        }
    }

    [Fact]
    public async Task Whoever_keeps_everybody_waiting_again_and_again_has_a_small_share_of_the_time()
    {
        async Task<TimeSpan> Search()
        {
            var time = Stopwatch.StartNew();
            await Task.WhenAll(Enumerable.Range(0, 8).Select(_ => _player.Ask("LongSearch")));
            return time.Elapsed;
        }
        // Two go at once, the others after a rest each.
        var rests = TimeSpan.FromSeconds(3 * 0.45);
        // Whoever is alone keeps nobody waiting, and has none. On a busy machine it may take as long now and then, but not again and again.
        var searches = 1;
        for (var patience = Stopwatch.StartNew(); await Search() >= rests; searches++)
            Assert.True(patience.Elapsed < TestServer.Patience);

        var friends = _friend.Ask("LastingCall");
        await LastingCall.Begun.WaitAsync(TestContext.Current.CancellationToken);
        var together = await Search();
        LastingCall.Over.Release();
        Assert.True((bool)(await friends)["isOver"]!);
        Assert.True(together >= rests);
        Assert.Equal(8 * (searches + 1) + 1, (int)(await _friend.Ask("LongSearch"))["runs"]!);
    }

    [Fact]
    public async Task Those_who_keep_the_machine_busy_share_one_line_wherever_they_are()
    {
        var crowd = await Task.WhenAll(Enumerable.Range(0, 6).Select(i => _server.Join("guest" + i, from: $"10.0.0.{i}")));
        await Task.WhenAll(crowd.SelectMany(guest => Enumerable.Range(0, 11).Select(_ => guest.Ask("LongSearch"))));
        await Task.WhenAll(crowd.SelectMany(guest => Enumerable.Range(0, 4).Select(_ => guest.Ask("LongAnswer"))));
        Assert.Equal(2, (int)(await _player.Ask("LongAnswer"))["most"]!);
    }

    /// <summary>However many they are: each of them alone has a small one too.</summary>
    [Fact]
    public async Task Those_who_keep_the_machine_busy_have_a_small_share_of_the_time_together()
    {
        var turns = new Turns(new Lanes(TimeProvider.System), TimeProvider.System);
        var players = Enumerable.Range(0, 20).Select(i => new Session("", "player " + i, "address " + i)).ToList();
        foreach (var player in players)
            await turns.Run(player, () => Task.FromResult(0), () => TimeSpan.FromSeconds(1), default);

        var isOver = new TaskCompletionSource<int>();
        var other = turns.Run(new("", "another", "elsewhere"), () => isOver.Task, () => default, default);
        var time = Stopwatch.StartNew();
        await Task.WhenAll(players.Select(player => turns.Run(player, Search, () => TimeSpan.FromMilliseconds(50), default)));
        // Two go at once. Without a rest after each all would be over after ten times 50 ms.
        Assert.True(time.Elapsed > TimeSpan.FromSeconds(1.5));
        isOver.SetResult(0);
        await other;

        static async Task<int> Search()
        {
            await Task.Delay(50);
            return 0;
        }
    }

    [Fact]
    public async Task Whoever_calls_now_and_then_goes_before_a_crowd_at_his_address_that_calls_without_end()
    {
        var crowd = await Task.WhenAll(Enumerable.Range(0, 20).Select(i => _server.Join("guest" + i)));
        await Task.WhenAll(crowd.Select(guest => guest.Ask("LongSearch")));
        var calls = crowd.SelectMany(guest => new[] { guest.Ask("LongSearch"), guest.Ask("LongSearch") }).ToList();
        await Task.WhenAny(calls);
        for (var i = 0; i < 5; i++)
            await _friend.Call("SetXPMultiplier");
        Assert.InRange(calls.Count(call => call.IsCompleted), 1, 20);
        await Task.WhenAll(calls);
    }

    /// <param name="came">On one day of the last weeks, or faster than they are let in; none if somebody has waited longer for it.</param>
    /// <param name="most">Turns that somebody else there waits for.</param>
    [Theory]
    [InlineData(null, 100)]
    [InlineData("day", 10)]
    [InlineData(Newcomers.Waiting, 10)]
    public async Task Thousands_of_players_who_call_once_each_keep_nobody_at_their_address_waiting(string? came, int most)
    {
        var (turns, count) = (new Turns(new Lanes(TimeProvider.System), TimeProvider.System), 0);
        Task<int> Call(string player, string? came, int busy)
        {
            async Task<int> Turn()
            {
                await Task.Yield();
                return Interlocked.Increment(ref count);
            }
            return turns.Run(new("", player, "here", came), Turn, () => TimeSpan.FromMilliseconds(busy), default);
        }
        async Task CallOnceEach(int line)
        {
            for (var i = 0; i < 500; i++)
                await Call($"guest {line} {i}", came, busy: 1);
        }

        // He has played for a while.
        await Call("player", came: null, busy: 200);
        var crowd = Task.WhenAll(Enumerable.Range(0, 20).Select(CallOnceEach));
        var waits = new List<int>();
        for (var i = 0; i < 5; i++)
        {
            // A busy machine may stop here for a while.
            var before = count;
            waits.Add(await Call("player", came: null, busy: 1) - before);
        }
        Assert.InRange(waits.Order().ElementAt(2), 1, most);
        await crowd;
    }

    [Fact]
    public async Task Whoever_signs_in_without_end_keeps_nobody_at_his_address_from_it()
    {
        foreach (var (player, name) in new[] { (_player, "ann"), (_friend, "bob") })
        {
            JsonObject login = new() { ["userName"] = name + "@example.com", ["newPassword"] = "a good password" };
            await player.Ask("ChangeUserDetailsRequest", login);
        }
        Task SignIn(string name) => _server.Client().AuthenticateEmailAsync(name + "@example.com", "a good password", create: false);
        var crowd = Enumerable.Range(0, 10).Select(_ => SignIn("ann")).ToList();
        await Task.WhenAny(crowd);
        await SignIn("bob");
        Assert.InRange(crowd.Count(call => call.IsCompleted), 1, 6);
        await Task.WhenAll(crowd);
    }

    /// <param name="areBusy">All who ask have kept the machine busy, as whoever looks through his friends' profiles does.</param>
    /// <param name="areMany">He is behind the address of a mobile network, and they came this week.</param>
    [Theory]
    [InlineData(false, false)]
    [InlineData(true, false)]
    [InlineData(false, true)]
    [InlineData(true, true)]
    public async Task Crowds_at_a_handful_of_addresses_keep_nobody_elsewhere_waiting(bool areBusy, bool areMany)
    {
        var (turns, begun, free) = (
            new Turns(new Lanes(TimeProvider.System), TimeProvider.System),
            Channel.CreateUnbounded<string>(),
            new SemaphoreSlim(0)
        );
        Task KeepBusy(Session by, int seconds = 1) => turns.Run(by, () => Task.FromResult(0), () => TimeSpan.FromSeconds(seconds), default);
        Task<int> Ask(Session by)
        {
            async Task<int> Answer()
            {
                begun.Writer.TryWrite(by.Sender);
                await free.WaitAsync(TestContext.Current.CancellationToken);
                return 0;
            }
            return turns.Run(by, Answer, () => default, default);
        }

        var crowds = Enumerable.Range(0, 5).Select(i => "crowd " + i).ToList();
        var players = crowds.SelectMany(crowd => Enumerable.Range(0, 4).Select(i => new Session("", $"{crowd} {i}", crowd))).ToList();
        players.Add(new("", "player", "elsewhere"));
        if (areMany)
        {
            players = players.ConvertAll(player => player.Sender == "elsewhere" ? player : player with { Crowd = "day" });
            foreach (var crowd in crowds)
                await KeepBusy(new("", crowd, crowd, "day"), seconds: 60);
            await KeepBusy(new("", "another", "elsewhere"), seconds: 300);
        }
        // If they have called for nothing before, others beside them have.
        foreach (var busy in areBusy ? players : crowds.ConvertAll(crowd => new Session("", crowd, crowd)))
            await KeepBusy(busy);
        var asked = players.ConvertAll(Ask);
        // Two have their turn. When they are done, he is one of the next.
        free.Release(2);
        var order = new List<string>();
        while (order.Count < 4)
            order.Add(await begun.Reader.ReadAsync(TestContext.Current.CancellationToken));
        Assert.Contains("elsewhere", order);
        free.Release(asked.Count);
        await Task.WhenAll(asked);
    }

    /// <summary>He stands in one line with some of them, who wait behind hundreds where they are.</summary>
    [Fact]
    public async Task Whoever_has_called_for_much_does_not_wait_for_crowds_elsewhere()
    {
        var (turns, count) = (new Turns(new Lanes(TimeProvider.System), TimeProvider.System), 0);
        Task<int> Ask(string player, string address, int busy = 1)
        {
            async Task<int> Turn()
            {
                await Task.Yield();
                return Interlocked.Increment(ref count);
            }
            return turns.Run(new("", player, address), Turn, () => TimeSpan.FromMilliseconds(busy), default);
        }

        var busiest = Enumerable.Range(0, 5).Select(i => $"{i}").ToList();
        foreach (var one in busiest)
            await Ask("busy " + one, one, busy: 1000);
        await Ask("player", "elsewhere", busy: 1000);
        var crowds = Enumerable.Range(0, 2000).Select(i => Ask("guest " + i, $"{i % 5}")).ToList();
        crowds.AddRange(busiest.Select(one => Ask("busy " + one, one)));
        var before = count;
        Assert.InRange(await Ask("player", "elsewhere") - before, 1, 100);
        await Task.WhenAll(crowds);
    }

    /// <summary>It has played all morning when they begin.</summary>
    [Fact]
    public async Task A_school_does_not_wait_behind_crowds_elsewhere()
    {
        var clock = new Clock();
        var (turns, begun, free) = (new Turns(new Lanes(clock), clock), Channel.CreateUnbounded<string>(), new SemaphoreSlim(0));
        Task KeepBusy(Session by, double seconds) => turns.Run(by, () => Task.FromResult(0), () => TimeSpan.FromSeconds(seconds), default);
        Task<int> Ask(Session by) =>
            turns.Run(
                by,
                async () =>
                {
                    begun.Writer.TryWrite(by.Sender);
                    await free.WaitAsync(TestContext.Current.CancellationToken);
                    return 0;
                },
                () => default,
                default
            );
        var school = new Session("", "pupil", "school");
        await KeepBusy(school, 60);
        clock.Ahead += TimeSpan.FromMinutes(1);
        var crowd = Enumerable.Range(0, 10).Select(i => new Session("", "guest " + i, "crowd " + i % 5)).ToList();
        foreach (var guest in crowd)
            await KeepBusy(guest, 0.1);
        var asked = crowd.Append(school).Select(Ask).ToList();
        // Two have their turn at once. When three are done, it has been the turn of one by each order.
        free.Release(3);
        var order = new List<string>();
        while (order.Count < 5)
            order.Add(await begun.Reader.ReadAsync(TestContext.Current.CancellationToken));
        Assert.Contains("school", order);
        free.Release(asked.Count);
        await Task.WhenAll(asked);
    }

    [Fact]
    public async Task Large_answers_that_an_address_does_not_take_are_few_and_cut_nobody_off()
    {
        var clock = new Clock();
        var unsent = new Unsent(clock) { Most = 300_000_000 };
        var (open, most) = (0, 0);
        Task Send(string player, string address, int megabytes, bool isRead, bool isLetIn = true)
        {
            var givenUp = new TaskCompletionSource();
            async Task Take()
            {
                most = Math.Max(most, open += megabytes);
                if (!isRead)
                    await givenUp.Task;
                open -= megabytes;
            }
            return unsent.Hold(
                new("", player, address, isLetIn ? null : Newcomers.Waiting),
                megabytes * 1_000_000,
                Take,
                givenUp.SetResult
            );
        }

        // Somebody with many players asks for much and reads nothing.
        var greedy = Enumerable.Range(0, 40).Select(i => Send($"guest{i / 2}", "here", 8, isRead: false)).ToList();
        Assert.InRange(open, 80, 105);
        Assert.Contains(greedy, answer => answer.IsCompleted);
        // Those beside him get what they ask for, and of what he has no more is given up than that needs.
        for (var i = 0; i < 20; i++)
            await Send("neighbour", "here", 5, isRead: true);
        await Send("somebody", "elsewhere", 8, isRead: true);
        Assert.InRange(open, 80, 105);
        Assert.InRange(most, 80, 113);

        // Nor do a hundred guests who ask for less than he does keep him from it.
        foreach (var i in Enumerable.Range(0, 110))
            _ = Send($"guest{i}", "school", 1, isRead: false, isLetIn: false);
        await Send("pupil", "school", 5, isRead: true);
        // Not even when they have played before, but keep it for long.
        foreach (var i in Enumerable.Range(0, 104))
            _ = Send($"lodger{i}", "dormitory", 1, isRead: false);
        clock.Ahead += TimeSpan.FromSeconds(5);
        await Send("maker", "dormitory", 5, isRead: true);

        // A handful of such addresses does not fill the machine, and somebody elsewhere still gets what he asks for.
        foreach (var i in Enumerable.Range(0, 100))
            _ = Send($"greedy{i}", $"there{i % 5}", 5, isRead: false);
        Assert.InRange(open, 250, 300);
        await Send("somebody", "elsewhere", 8, isRead: true);
    }

    [Fact]
    public async Task Large_calls_of_which_the_end_never_comes_are_few_and_keep_nobody_from_saving()
    {
        const string there = "203.0.113.5";
        var letters = new byte[1_000_000];
        Array.Fill(letters, (byte)'x');
        var lines = new List<TcpClient>();
        for (var i = 0; i < 56; i++)
        {
            var guest = await _server.Join("guest" + i, $"198.51.100.{i % 2}");
            for (var call = 0; call < 2; call++)
            {
                var line = new TcpClient();
                await line.ConnectAsync(_server.Address.Host, _server.Address.Port);
                var head =
                    $"POST /v2/rpc/SetXPMultiplier HTTP/1.1\r\nHost: fair\r\nX-Forwarded-For: {there}\r\n"
                    + $"Authorization: Bearer {guest.Session.AuthToken}\r\nContent-Length: {letters.Length + 1}\r\n\r\n";
                await line.GetStream().WriteAsync(Encoding.UTF8.GetBytes(head));
                await line.GetStream().WriteAsync(letters);
                lines.Add(line);
            }
        }
        var neighbour = await _server.Join("neighbour", there);
        Assert.Null(await neighbour.Refused("SetXPMultiplier", new() { ["x"] = new string('x', 500_000) }));

        var ended = lines.Count(line => line.Client.Poll(0, SelectMode.SelectRead));
        lines.ForEach(line => line.Dispose());
        Assert.InRange(ended, 5, lines.Count);
    }

    /// <summary>Keeps the database closed while others come to it, and says how many of them had their turn before the next one.</summary>
    [Service]
    internal sealed class Door(Database database) : ICalls
    {
        public static readonly TaskCompletionSource Closed = new(TaskCreationOptions.RunContinuationsAsynchronously),
            OthersAreHere = new(TaskCreationOptions.RunContinuationsAsynchronously);

        public void AddTo(Functions functions) =>
            functions.Add(
                "CloseDatabase",
                async call =>
                {
                    using var open = new ManualResetEventSlim();
                    var closed = Task.Run(() =>
                        database.Transaction(() =>
                        {
                            Closed.SetResult();
                            return open.Wait(TestServer.Patience);
                        })
                    );
                    await OthersAreHere.Task;
                    var next = database.Transaction(() =>
                        database.Number(
                            "SELECT count(*) FROM json_each(?1) CROSS JOIN player ON player.id = value WHERE NOT waits",
                            call.Request["others"]!.ToJsonString()
                        )
                    );
                    open.Set();
                    await closed;
                    var before = await next;
                    return () => Reply.Data(new() { ["before"] = before });
                }
            );
    }

    /// <summary>Thousands of calls of a few addresses would have everybody wait for seconds.</summary>
    [Fact]
    public async Task A_crowd_at_one_address_has_few_places_in_the_line_for_the_database()
    {
        Task<Player[]> Join() => Task.WhenAll(Enumerable.Range(0, 30).Select(i => _server.Join("guest" + i, "203.0.113.5")));
        var crowd = await Join();
        using (var database = _server.OpenDatabase())
            database.Run("UPDATE player SET waits = 1");
        // There is room for them again.
        _server.Clock.Ahead += TimeSpan.FromHours(2);
        (_player, crowd) = (await _server.Join("phone"), await Join());

        var next = _player.Ask("CloseDatabase", new() { ["others"] = crowd.Select(guest => guest.Id).ToJson() });
        await Door.Closed.Task;
        var large = new string('x', 2 * Http.LargestFromStranger);
        var calls = crowd.Select(guest => guest.Call("SetXPMultiplier", new() { ["x"] = large })).ToList();
        await Task.Delay(500);
        Door.OthersAreHere.SetResult();
        Assert.InRange((int)(await next)["before"]!, 0, 5);
        await Task.WhenAll(calls);
    }

    /// <summary>A connection and a request on it, open until somebody ends them.</summary>
    private sealed class Line(string from) : DefaultConnectionContext, IHttpRequestLifetimeFeature, IHttpWebSocketFeature
    {
        private readonly TaskCompletionSource _ended = new();

        public bool IsOpen { get; private set; }

        public CancellationToken RequestAborted { get; set; }

        public bool IsWebSocketRequest { get; init; }

        public Task<WebSocket> AcceptAsync(WebSocketAcceptContext context) => throw new NotSupportedException();

        public override void Abort(ConnectionAbortedException? reason) => Abort();

        public override void Abort() => _ended.TrySetResult();

        public async Task Enter(Connections connections)
        {
            RemoteEndPoint = new IPEndPoint(IPAddress.Parse(from), 1);
            await connections.Run(this, _ => Stay());
        }

        /// <param name="player">Who has signed in and sent it.</param>
        /// <param name="proxy">Whose connection it comes on.</param>
        public async Task Ask(Connections connections, string? player, string? came = null, Line? proxy = null)
        {
            var request = new DefaultHttpContext { Connection = { RemoteIpAddress = IPAddress.Parse(from) } };
            if (proxy != null)
                request.Features.Set<IConnectionItemsFeature>(proxy);
            request.Features.Set<IHttpRequestLifetimeFeature>(this);
            request.Features.Set<IHttpWebSocketFeature>(this);
            await connections.Run(
                request,
                () =>
                {
                    if (player != null)
                        Connections.Serve(request, new("", player, Crowd: came));
                    return Stay();
                }
            );
        }

        private async Task Stay()
        {
            IsOpen = true;
            await _ended.Task;
            IsOpen = false;
        }
    }

    /// <summary>Whoever opened all that there are, without a word, ended the server.</summary>
    [Fact]
    public void One_address_has_few_of_the_connections_and_all_have_an_end()
    {
        var connections = new Connections(files: 4000);
        List<Line> Enter(string from, int count)
        {
            var lines = Enumerable.Range(0, count).Select(_ => new Line(from)).ToList();
            lines.ForEach(line => _ = line.Enter(connections));
            return lines;
        }
        static int Open(IEnumerable<Line> lines) => lines.Count(line => line.IsOpen);

        // All of it may belong to one line, and what is beside it to another.
        List<Line> crowd = [.. Enter("2001:db8:7::1", 1000), .. Enter("2001:db8:7:ff00::1", 1000)];
        Assert.InRange(Open(crowd), 100, 300);
        Assert.Equal(100, Open(Enter("2001:db8:8::1", 100)));
        Assert.Equal(100, Open(Enter("198.51.100.7", 100)));
        // The proxy.
        Assert.InRange(Open(Enter("127.0.0.1", 4000)), 1000, 1900);
        crowd.ForEach(line => line.Abort());
        Assert.Equal(100, Open(Enter("2001:db8:7::1", 100)));
    }

    /// <summary>
    /// Other users of a player's PC can open them at her game's own server by the thousand a second. It had no file left, and the game ended.
    /// </summary>
    [Fact]
    public void Silent_connections_make_room_as_fast_as_new_ones_come()
    {
        var connections = new Connections(files: 20_000);
        var time = Stopwatch.StartNew();
        for (var i = 0; i < 30_000; i++)
            _ = new Line("127.0.0.2").Enter(connections);
        var game = new Line("127.0.0.1");
        _ = game.Enter(connections);
        Assert.True(game.IsOpen);
        // A twentieth of it, unless all of them are looked through for each new one.
        Assert.InRange(time.Elapsed.TotalSeconds, 0, 6);
    }

    [Fact]
    public void Whoever_holds_all_connections_of_an_address_keeps_nobody_else_out_there()
    {
        var connections = new Connections(files: 4000);
        List<Line> Ask(int count, Func<int, string?> player)
        {
            var lines = Enumerable.Range(0, count).Select(_ => new Line("198.51.100.7")).ToList();
            foreach (var (i, line) in lines.Index())
                _ = line.Ask(connections, player(i));
            return lines;
        }
        var players = Ask(50, i => "player" + i);
        var silent = Ask(1000, _ => null);
        Assert.InRange(silent.Count(line => line.IsOpen), 100, 250);
        players.AddRange(Ask(50, i => "late" + i));
        var newcomer = Ask(1, _ => null)[0];
        silent.AddRange(Ask(50, _ => null));
        Assert.All(players, player => Assert.True(player.IsOpen));
        Assert.True(newcomer.IsOpen);
        Assert.InRange(silent.Count(line => line.IsOpen), 50, 200);

        // Nor does he who signs in with some guests and has each ask for much at once.
        var greedy = Ask(1000, i => "guest" + i % 5);
        players.AddRange(Ask(20, i => "last" + i));
        Assert.All(players, player => Assert.True(player.IsOpen));
        Assert.InRange(greedy.Count(line => line.IsOpen), 20, 100);
    }

    /// <summary>A home may be two of them, one with a long address and one with a short one.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Ten_places_that_hold_all_connections_keep_nobody_out_elsewhere(bool areSockets)
    {
        var connections = new Connections(files: 20_000);
        List<Line> Ask(string from, int count)
        {
            var lines = Enumerable.Range(0, count).Select(_ => new Line(from) { IsWebSocketRequest = areSockets }).ToList();
            foreach (var (i, line) in lines.Index())
                _ = line.Ask(connections, from + i);
            return lines;
        }
        var before = Enumerable.Range(0, 100).SelectMany(i => Ask($"203.0.113.{i}", 3)).ToList();
        var crowd = Enumerable.Range(0, 11).SelectMany(i => Ask($"198.51.100.{i}", 1500)).ToList();
        var after = Enumerable.Range(100, 100).SelectMany(i => Ask($"203.0.113.{i}", 3)).ToList();
        Assert.All([.. before, .. after], line => Assert.True(line.IsOpen));
        Assert.InRange(crowd.Count(line => line.IsOpen), 5000, 9800);
    }

    /// <summary>He has hundreds of old players there, who have come on as many days.</summary>
    [Fact]
    public void Whoever_holds_all_of_the_proxys_connections_ends_none_of_a_class_elsewhere()
    {
        var connections = new Connections(files: 20_000);
        List<Line> Ask(string from, int count, string? came, bool areSockets)
        {
            var lines = new List<Line>();
            for (var i = 0; i < count; i++)
            {
                var proxy = new Line("127.0.0.1");
                _ = proxy.Enter(connections);
                _ = new Line(from) { IsWebSocketRequest = areSockets }.Ask(connections, from + i % 50, came, proxy);
                lines.Add(proxy);
            }
            return lines;
        }
        var pupils = Ask("203.0.113.5", 100, "today", areSockets: true);
        foreach (var i in Enumerable.Range(0, 10))
            Ask($"198.51.100.{i}", 980, null, areSockets: false);
        pupils.AddRange(Ask("203.0.113.5", 100, "today", areSockets: false));
        Assert.All(pupils, pupil => Assert.True(pupil.IsOpen));
    }

    /// <summary>After a restart each of them asks for several things at once. But a handful of addresses never has all that there are.</summary>
    [Theory]
    [InlineData(0, 980)]
    [InlineData(500, 970)]
    [InlineData(1000, 490)]
    public void A_school_that_is_online_has_room_for_its_calls(int online, int most)
    {
        var connections = new Connections(files: 20_000);
        List<Line> Ask(int count, bool isSocket)
        {
            var lines = Enumerable.Range(0, count).Select(_ => new Line("198.51.100.7") { IsWebSocketRequest = isSocket }).ToList();
            foreach (var (i, line) in lines.Index())
                _ = line.Ask(connections, "pupil" + i % 500);
            return lines;
        }
        var sockets = Ask(online, isSocket: true);
        Assert.Equal(most, Ask(2000, isSocket: false).Count(line => line.IsOpen));
        Assert.Equal(Math.Min(online, 980), sockets.Count(line => line.IsOpen));
    }

    /// <summary>A day's guests are enough for it, and nobody else there played or signed in any more.</summary>
    /// <param name="days">Of the last weeks, on which they came.</param>
    [Theory]
    [InlineData(1)]
    [InlineData(14)]
    // A mobile network has as many.
    [InlineData(0)]
    public void Players_with_one_connection_each_who_hold_all_of_an_address_keep_nobody_out_there(int days)
    {
        var connections = new Connections(files: 4000);
        List<Line> Ask(int count, Func<int, string?> player, int days = 0)
        {
            var lines = Enumerable.Range(0, count).Select(_ => new Line("198.51.100.7")).ToList();
            foreach (var (i, line) in lines.Index())
                _ = line.Ask(connections, player(i), days == 0 ? null : "day " + i % days);
            return lines;
        }
        var before = Ask(20, i => "player" + i);
        var crowd = Ask(1000, i => "guest" + i, days);
        Assert.InRange(crowd.Count(line => line.IsOpen), 100, 250);
        var signIns = Ask(5, _ => null);
        var calls = Ask(20, i => "player" + i);
        crowd.AddRange(Ask(50, i => "late" + i, days));
        Assert.All([.. signIns, .. calls], line => Assert.True(line.IsOpen));
        Assert.Equal(days > 0, before.TrueForAll(line => line.IsOpen));
    }

    /// <summary>Those who have come ten days before count as little as those of today, and what they have hung up on keeps no place in a line.</summary>
    [Fact]
    public async Task A_crowd_that_has_waited_for_days_and_fills_an_address_keeps_nobody_there_from_playing()
    {
        const string Home = "198.51.100.7";
        const int Guests = 240;
        Task<Player[]> Enter() => Task.WhenAll(Enumerable.Range(0, Guests).Select(i => _server.Join("guest" + i, from: $"10.0.0.{i}")));
        await Enter();
        using (var database = _server.OpenDatabase())
        {
            database.Run("UPDATE player SET created = created - 10 * 86400000");
            database.Run($"UPDATE player SET created = created - 30 * 86400000 WHERE id = '{_player.Id}'");
        }
        var (crowd, lines) = (await Enter(), new List<TcpClient>());
        var player = await _server.Join("phone", Home);
        // She has played for a while.
        for (var i = 0; i < 4; i++)
            await player.Ask("LongSearch");

        using var socket = await OpenSocket(player, Home, "en");
        await Flood();
        var call = player.Ask("SetXPMultiplier");
        await Flood();
        await call;
        await socket.SendAsync(
            """{"cid":"1","ping":{}}"""u8.ToArray(),
            WebSocketMessageType.Text,
            true,
            TestContext.Current.CancellationToken
        );
        Assert.Equal(
            WebSocketMessageType.Text,
            (await socket.ReceiveAsync(new byte[1000], TestContext.Current.CancellationToken)).MessageType
        );

        lines.ForEach(line => line.Dispose());
        var before = (int)(await player.Ask("LongSearch"))["runs"]!;
        var guest = await _server.Join("guest0", Home);
        Assert.InRange((int)(await guest.Ask("LongSearch"))["runs"]! - before, 1, 20);

        async Task Flood()
        {
            for (var i = 0; i < 5 * Guests; i++)
            {
                var line = new TcpClient();
                lines.Add(line);
                await line.ConnectAsync(_server.Address.Host, _server.Address.Port);
                var search =
                    $"GET /v2/rpc/LongSearch HTTP/1.1\r\nHost: fair\r\nX-Forwarded-For: {Home}\r\n"
                    + $"Authorization: Bearer {crowd[i % Guests].Session.AuthToken}\r\n\r\n";
                await line.GetStream().WriteAsync(Encoding.UTF8.GetBytes(search));
            }
        }
    }

    /// <summary>Each would push out the next one, who does the same at once.</summary>
    [Fact]
    public async Task Whoever_comes_back_to_a_full_address_comes_in_when_he_tries_again()
    {
        const string Home = "198.51.100.7";
        var player = await _server.Join("traveller", Home);
        var others = new List<ClientWebSocket>();
        for (var i = 0; i < 60; i++)
        {
            var guests = Enumerable.Range(0, 20).Select(async i => await OpenSocket(await _server.Join($"guest{i}", Home), Home, "en"));
            others.AddRange(await Task.WhenAll(guests));
        }
        await Assert.ThrowsAsync<WebSocketException>(ComeBack);
        await ComeBack();
        others.ForEach(socket => socket.Dispose());

        async Task ComeBack()
        {
            using var socket = await OpenSocket(player, Home, "again");
        }
    }

    /// <summary>Its maker would be wherever somebody looks at it: as many places as he likes, also those of his victims.</summary>
    [Fact]
    public async Task A_web_page_does_not_let_its_maker_call_from_where_its_visitors_are()
    {
        var maker = await _server.Join("maker", "198.51.100.7");
        (await OpenSocket(maker, "203.0.113.9", "en")).Dispose();
        var refused = await Assert.ThrowsAsync<WebSocketException>(() => OpenSocket(maker, "203.0.113.9", "en", "https://funny.example"));
        Assert.Contains("403", refused.Message);
    }

    /// <param name="page">The web page that opens it, as browsers tell.</param>
    private async Task<ClientWebSocket> OpenSocket(Player player, string from, string lang, string? page = null)
    {
        var socket = new ClientWebSocket();
        socket.Options.SetRequestHeader("X-Forwarded-For", from);
        if (page != null)
            socket.Options.SetRequestHeader("Origin", page);
        var address = new Uri($"ws://{_server.Address.Authority}/ws?token={player.Session.AuthToken}&lang={lang}");
        await socket.ConnectAsync(address, TestContext.Current.CancellationToken);
        return socket;
    }
}
