using System.Collections.Concurrent;
using System.Diagnostics;
using System.Net;
using System.Net.Http.Json;
using System.Text;
using System.Text.Json.Nodes;
using System.Text.RegularExpressions;
using Nakama;
using TcpClient = System.Net.Sockets.TcpClient;

namespace Server.Tests;

public sealed class AccountTests
{
    private static readonly JsonObject Link = Email("ann@example.com", "se\"cret, 1");

    [Fact]
    public async Task A_linked_address_opens_the_same_account_on_another_device()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        await player.Ask("SocialConnect", Link.DeepClone().AsObject());

        var session = await server.Client().AuthenticateEmailAsync("Ann@Example.com", "se\"cret, 1", create: false);

        Assert.Equal(player.Id, session.UserId);
        var other = await server.Join("tablet");
        Assert.Equal("""{"USERNAME":"TAKEN"}""", await other.Refused("SocialConnect", Link.DeepClone().AsObject()));
        Assert.Equal(
            """{"USERNAME":"TAKEN"}""",
            await other.Refused("ChangeUserDetailsRequest", new() { ["displayName"] = "Ann", ["userName"] = "ann@example.com" })
        );
        // Nobody could sign in with an address alone, or with a password alone.
        Assert.NotNull(await other.Refused("ChangeUserDetailsRequest", new() { ["displayName"] = "Bo", ["userName"] = "bo@example.com" }));
        Assert.Contains("address", await other.Refused("ChangeUserDetailsRequest", new() { ["newPassword"] = "a good password" }));
        // The game fills up what is short. Somebody who knows her tries hundreds of others too.
        string[] all =
        [
            "73000000",
            "12345000",
            "unicorn0",
            "minecraft",
            "bo@example.com",
            "Quillabert7",
            other.Id,
            "einhorn12",
            "velmora123",
            "hallo1234",
            "ПРИВЕТ12",
        ];
        foreach (var easy in all)
        {
            JsonObject request = new()
            {
                ["displayName"] = "Quillabert B.",
                ["userName"] = "bo@example.com",
                ["newPassword"] = easy,
            };
            Assert.Contains("guess", await other.Refused("ChangeUserDetailsRequest", request));
        }
        // What a refused call had changed before is undone with it.
        Assert.Null((await other.Ask("PlayerProfiles", new() { ["playerIDs"] = other.Id }))["profiles"]![0]!["displayName"]);
    }

    [Fact]
    public async Task Nobody_takes_a_name_that_reads_like_the_houses_own()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        Task<string?> Take(string name) => player.Refused("ChangeUserDetailsRequest", new() { ["displayName"] = name });

        string[] taken =
        [
            "@zingoriginals",
            " Zing Originals! ",
            "ZINGORlGINA1S",
            "z\u0456ng\u043erigin\u0430ls",
            "zing\u200bor\u00edgin\u3164\u00e0ls",
            "\uff5a\uff49\uff4e\uff47originals",
            "ᴢɪɴɢᴏʀɪɢɪɴᴀʟꜱ",
            "Ve|rnora Support",
            "The V e l mora",
            "|OfficialZing Originals",
            "Vełmøra",
        ];
        foreach (var name in taken)
            Assert.Contains("belongs to the fair", await Take(name));
        foreach (var name in new[] { "Zing", "Original", "Marivel Morales", "Amazing Games", "Мария", "美玲", "Pip", "🙂", "Mei" })
            Assert.Null(await Take(name));

        // It was free once.
        using (var database = server.OpenDatabase())
            database.Run("UPDATE player SET name = 'Velmora' WHERE name = 'Mei'");
        Assert.Null(
            await player.Refused(
                "ChangeUserDetailsRequest",
                new()
                {
                    ["displayName"] = "Velmora",
                    ["userName"] = "mei@example.com",
                    ["newPassword"] = "long enough",
                }
            )
        );
    }

    [Fact]
    public async Task Sign_in_tells_nobody_whether_an_address_is_known()
    {
        await using var server = await TestServer.Start();
        await (await server.Join("phone")).Ask("SocialConnect", Link.DeepClone().AsObject());
        var client = server.Client();

        var wrong = await Assert.ThrowsAsync<ApiResponseException>(() =>
            client.AuthenticateEmailAsync("ann@example.com", "not this one", create: false)
        );
        var unknown = await Assert.ThrowsAsync<ApiResponseException>(() =>
            client.AuthenticateEmailAsync("bob@example.com", "not this one", create: false)
        );

        Assert.Equal((401, wrong.Message), (wrong.StatusCode, unknown.Message));
        Assert.Equal(401, unknown.StatusCode);
    }

    /// <summary>It was the server's own fault then, and everybody could fill its disk with what the log says of one.</summary>
    [Theory]
    [InlineData("""{"id":"a","id":"b"}""")]
    [InlineData("""{"id":"\ud800"}""")]
    [InlineData("{\"id\":\"\u00ff\"}")]
    public async Task What_cannot_be_read_is_the_senders_fault(string body)
    {
        await using var server = await TestServer.Start();
        using var web = new HttpClient { BaseAddress = server.Address };
        web.DefaultRequestHeaders.Authorization = new("Basic", Convert.ToBase64String(Encoding.UTF8.GetBytes(server.Key + ":")));
        var reply = await web.PostAsync("/v2/account/authenticate/device", new ByteArrayContent(Encoding.Latin1.GetBytes(body)));
        Assert.Equal(400, (int)reply.StatusCode);
    }

    [Fact]
    public async Task A_server_key_is_needed_to_sign_in()
    {
        await using var server = await TestServer.Start();
        var real = server.Client();
        var stranger = new Client(real.Scheme, real.Host, real.Port, "guess");

        var refusal = await Assert.ThrowsAsync<ApiResponseException>(() => stranger.AuthenticateDeviceAsync("phone"));

        Assert.Equal(401, refusal.StatusCode);
    }

    [Fact]
    public async Task After_log_out_neither_token_is_good_for_anything()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        await player.OpenSocket();
        var closed = new TaskCompletionSource();
        player.Socket!.Closed += _ => closed.TrySetResult();

        await player.Client.SessionLogoutAsync(player.Session);

        await closed.Task.WaitAsync(TestServer.Patience);
        Assert.Equal(401, (await Assert.ThrowsAsync<ApiResponseException>(() => player.Call("AccountDetailsRequest"))).StatusCode);
        Assert.Equal(
            401,
            (await Assert.ThrowsAsync<ApiResponseException>(() => player.Client.SessionRefreshAsync(player.Session))).StatusCode
        );
        await Assert.ThrowsAnyAsync<Exception>(() => Socket.From(player.Client).ConnectAsync(player.Session));
    }

    [Fact]
    public async Task Tokens_end_by_themselves_and_a_refresh_renews_them()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");

        server.Clock.Ahead = TimeSpan.FromHours(2);
        Assert.Equal(401, (await Assert.ThrowsAsync<ApiResponseException>(() => player.Call("AccountDetailsRequest"))).StatusCode);
        player.Session = await player.Client.SessionRefreshAsync(player.Session);
        await player.Ask("AccountDetailsRequest");

        server.Clock.Ahead = TimeSpan.FromDays(90);
        Assert.Equal(
            401,
            (await Assert.ThrowsAsync<ApiResponseException>(() => player.Client.SessionRefreshAsync(player.Session))).StatusCode
        );
    }

    [Fact]
    public async Task Nobody_fills_the_disk_by_renewing_his_tokens()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        var log = new FileInfo(Path.Combine(server.Folder, "data", "game.db-wal"));
        var before = log.Length;
        for (var i = 0; i < 200; i++)
        {
            server.Clock.Ahead += TimeSpan.FromSeconds(2);
            player.Session = await player.Client.SessionRefreshAsync(player.Session);
        }
        log.Refresh();
        Assert.InRange(log.Length - before, 0, 200_000);
    }

    [Fact]
    public async Task A_mailed_password_replaces_the_old_one_once_it_is_used()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        await player.Ask("SocialConnect", Email("ann@example.com", "old password"));
        await player.Ask("ResetPassword", new() { ["accountEmail"] = "nobody@example.com" });
        var password = await Mailed(server, player);
        var client = server.Client();

        await client.AuthenticateEmailAsync("ann@example.com", "old password", create: false);
        // As somebody types it who reads it off the mail.
        await client.AuthenticateEmailAsync("ann@example.com", password.ToLowerInvariant() + " ", create: false);

        await Assert.ThrowsAsync<ApiResponseException>(() =>
            client.AuthenticateEmailAsync("ann@example.com", "old password", create: false)
        );
        await client.AuthenticateEmailAsync("ann@example.com", password, create: false);
    }

    /// <summary>He may link it again and again, as soon as it is free.</summary>
    [Fact]
    public async Task Whoever_reads_the_mails_of_an_address_gets_it_from_somebody_who_has_linked_it()
    {
        await using var server = await TestServer.Start();
        var (thief, ann) = (await server.Join("thief"), await server.Join("ann"));
        await thief.Ask("SocialConnect", Email("ann@example.com", "his own password"));
        await ann.Ask("SocialConnect", Email("other@example.com", "old password"));
        JsonObject Change(string password, int takes = 1) =>
            new()
            {
                ["userName"] = "Ann@example.com",
                ["newPassword"] = password,
                ["currentPassword"] = "old password",
                ["scriptData"] = new JsonObject { ["takesAddress"] = takes },
            };
        Assert.Contains("TAKEN", await ann.Refused("ChangeUserDetailsRequest", Change("old password 2")));
        var mailed = await Mailed(server, ann);
        Assert.Contains("TAKEN", await ann.Refused("ChangeUserDetailsRequest", Change("old password 2")));

        // She may have forgotten that the other account is hers.
        Assert.Contains("TAKEN", await ann.Refused("ChangeUserDetailsRequest", Change(mailed, takes: 0)));

        // The first reply is lost, and the game asks again.
        await ann.Ask("ChangeUserDetailsRequest", Change(mailed.ToLowerInvariant()));
        await ann.Ask("ChangeUserDetailsRequest", Change(mailed.ToLowerInvariant()));

        Assert.Equal(ann.Id, (await server.Client().AuthenticateEmailAsync("ann@example.com", mailed, create: false)).UserId);
        JsonObject again = new() { ["userName"] = "ann@example.com", ["currentPassword"] = "his own password" };
        Assert.Contains("TAKEN", await thief.Refused("ChangeUserDetailsRequest", again));
    }

    /// <summary>Whoever reads what comes to the old address may be why she has a new one.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public async Task A_mailed_password_ends_with_its_address_unless_she_has_used_it(bool used)
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        await player.Ask("SocialConnect", Email("ann@example.com", "old password"));
        var mailed = await Mailed(server, player);

        JsonObject change = new() { ["userName"] = "ann@example.org", ["currentPassword"] = used ? mailed : "old password" };
        await player.Ask("ChangeUserDetailsRequest", change);

        Task<long> Try(string password) =>
            Player.Failure(() => server.Client().AuthenticateEmailAsync("ann@example.org", password, create: false));
        Assert.Equal((0, 401), (await Try(used ? mailed : "old password"), await Try(used ? "old password" : mailed)));
    }

    /// <summary>Beside somebody who guesses without end, and though each of them mistypes once.</summary>
    [Fact]
    public async Task A_school_signs_in_on_new_devices_whatever_others_there_guess()
    {
        await using var server = await TestServer.Start();
        var players = await Task.WhenAll(Enumerable.Range(0, 30).Select(i => server.Join("phone" + i)));
        await players[0].Ask("SocialConnect", Email("ann@example.com", "old password"));
        using (var database = server.OpenDatabase())
        {
            database.Run(
                "UPDATE player SET email = pvp_id || '@example.com', password = (SELECT password FROM player WHERE password IS NOT NULL)"
            );
        }
        Task<long> Try(string name, string password) =>
            Player.Failure(() => server.Client().AuthenticateEmailAsync(name + "@example.com", password, create: false));
        var crowd = Enumerable.Range(0, 200).Select(i => Try($"nobody{i}", "guess")).ToList();
        await Task.WhenAny(crowd);

        await Task.WhenAll(
            players.Select(async player =>
            {
                Assert.Equal(401, await Try(player.Session.Username, "old pasword"));
                Assert.Equal(0, await Try(player.Session.Username, "old password"));
            })
        );

        Assert.InRange(crowd.Count(guess => guess.IsCompleted), 1, 100);
        Assert.All(await Task.WhenAll(crowd), failure => Assert.Equal(401, failure));
    }

    /// <summary>On a new device, with somebody at the same address who guesses without end.</summary>
    [Fact]
    public async Task A_mailed_password_lets_its_player_in_where_all_guesses_are_used_up()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        await player.Ask("SocialConnect", Email("ann@example.com", "old password"));
        Task<long> Try(string account, string password) =>
            Player.Failure(() => server.Client().AuthenticateEmailAsync(account, password, create: false));
        for (var i = 0; i < 11; i++)
            await Try("ann@example.com", "guess");
        var password = await Mailed(server, player);
        using var web = new HttpClient { BaseAddress = server.Address };
        web.DefaultRequestHeaders.Authorization = new("Basic", Convert.ToBase64String(Encoding.UTF8.GetBytes(server.Key + ":")));
        await Parallel.ForEachAsync(
            Enumerable.Range(0, 3000),
            new ParallelOptions { MaxDegreeOfParallelism = 200 },
            async (_, _) =>
            {
                using var moment = new CancellationTokenSource(100);
                var guess = web.PostAsJsonAsync(
                    "/v2/account/authenticate/email",
                    new { email = "ann@example.com", password = "guess" },
                    moment.Token
                );
                await Task.WhenAny(guess);
            }
        );
        Assert.Equal(429, await Try("ann@example.com", "old password"));
        Assert.Equal(0, await Try("ann@example.com", password));
    }

    /// <summary>A game that waits for long asks again, and both are answered.</summary>
    [Fact]
    public async Task A_mailed_password_that_comes_twice_at_once_stays_the_players()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        await player.Ask("SocialConnect", Email("ann@example.com", "old password"));
        var password = await Mailed(server, player);
        Task Enter() => server.Client().AuthenticateEmailAsync("ann@example.com", password, create: false);

        await Task.WhenAll(Enter(), Enter());

        await Enter();
    }

    [Fact]
    public async Task Whoever_knows_the_old_password_is_out_even_while_he_signs_in_again_and_again()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        await player.Ask("SocialConnect", Email("ann@example.com", "old password"));
        var (client, sessions, isIn) = (server.Client("198.51.100.7"), new ConcurrentBag<ISession>(), new TaskCompletionSource());
        async Task Enter()
        {
            sessions.Add(await client.AuthenticateEmailAsync("ann@example.com", "old password", create: false));
            isIn.TrySetResult();
        }
        async Task EnterUntilRefused()
        {
            while (await Player.Failure(Enter) == 0) { }
        }

        var thief = Task.WhenAll(Enumerable.Range(0, 8).Select(_ => EnterUntilRefused()));
        await isIn.Task;
        await player.Ask("ChangeUserDetailsRequest", new() { ["currentPassword"] = "old password", ["newPassword"] = "her new password" });
        await thief;

        foreach (var session in sessions)
            Assert.Equal(401, await Player.Failure(() => new Player(client, session).Call("SetXPMultiplier")));
        await player.Ask("SetXPMultiplier");
    }

    [Fact]
    public async Task Whoever_comes_back_to_her_own_PC_gets_in_however_many_guess_beside_her()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("her PC");
        await player.Ask("SocialConnect", Email("ann@example.com", "her password 0"));
        for (var day = 1; day <= 3; day++)
        {
            await player.Client.SessionLogoutAsync(player.Session);
            for (var i = 0; i < 10; i++)
                Assert.Equal(day == 1 ? 401 : 429, await Player.Failure(() => SignIn("guess", "beside her")));
            player = new(player.Client, await SignIn($"her password {day - 1}", "her PC"));
            await player.Ask(
                "ChangeUserDetailsRequest",
                new() { ["currentPassword"] = $"her password {day - 1}", ["newPassword"] = $"her password {day}" }
            );
        }

        Task<ISession> SignIn(string password, string device) =>
            player.Client.AuthenticateEmailAsync("ann@example.com", password, create: false, vars: new() { ["device"] = device });
    }

    [Fact]
    public async Task Guessing_at_an_account_ends_soon()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        await player.Ask("SocialConnect", Link.DeepClone().AsObject());
        await (await server.Join("tablet")).Ask("SocialConnect", Email("ben@example.com", "another password"));
        var client = server.Client();
        Task<long> Try(string email, string password, string? device = null) =>
            Player.Failure(() => client.AuthenticateEmailAsync(email, password, create: false, vars: new() { ["device"] = device! }));
        Task<long> TryAtHome(string password = "se\"cret, 1") => Try("ann@example.com", password, "her tablet");
        Assert.Equal(0, await TryAtHome());

        // Who knows the password may come as often as they like.
        for (var i = 0; i < 12; i++)
            Assert.Equal(0, await Try("ann@example.com", "se\"cret, 1"));
        var guesses = await Task.WhenAll(Enumerable.Range(0, 60).Select(i => Try("ANN@example.com ", "guess" + i)));
        Assert.Equal((10, 50), (guesses.Count(status => status == 401), guesses.Count(status => status == 429)));
        // By the second number a game that has a password stored knows not to wait for better times.
        var refusal = await Assert.ThrowsAsync<ApiResponseException>(() =>
            client.AuthenticateEmailAsync("ann@example.com", "se\"cret, 1", create: false)
        );
        Assert.Equal((429, 16), (refusal.StatusCode, refusal.GrpcStatusCode));
        // The player herself is elsewhere, or sits beside whoever guesses, with the tablet on which she always plays.
        Assert.Equal(0, await TryAtHome());
        // Whoever has held the tablet once may know its id, and says elsewhere that he still has it.
        var elsewhere = server.Client("203.0.113.9");
        for (var i = 0; i < 12; i++)
        {
            await Player.Failure(() =>
                elsewhere.AuthenticateEmailAsync("ann@example.com", "guess", vars: new() { ["device"] = "her tablet" })
            );
        }
        Assert.Equal(0, await TryAtHome());
        using (var web = new HttpClient { BaseAddress = server.Address })
        {
            web.DefaultRequestHeaders.Authorization = new("Basic", Convert.ToBase64String(Encoding.UTF8.GetBytes(server.Key + ":")));
            web.DefaultRequestHeaders.Add("X-Forwarded-For", "198.51.100.7");
            var body = new JsonObject { ["email"] = "ann@example.com", ["password"] = "se\"cret, 1" };
            Assert.True((await web.PostAsJsonAsync("/v2/account/authenticate/email", body)).IsSuccessStatusCode);
        }
        Assert.Equal(0, await Try("ben@example.com", "another password"));

        for (var i = 0; i < 10; i++)
            Assert.Equal(401, await TryAtHome("guess"));
        Assert.Equal(429, await TryAtHome());
        server.Clock.Ahead = TimeSpan.FromMinutes(16);
        Assert.Equal(0, await Try("ann@example.com", "se\"cret, 1"));

        // Nor does patience help, though five are forgiven whenever she comes in.
        for (var day = 1; day <= 3; day++)
        {
            server.Clock.Ahead = TimeSpan.FromDays(day);
            Assert.All(
                await Task.WhenAll(Enumerable.Range(0, day < 3 ? 10 : 4).Select(_ => Try("ann@example.com", "guess"))),
                status => Assert.Equal(401, status)
            );
        }
        server.Clock.Ahead = TimeSpan.FromDays(11);
        Assert.Equal(429, await Try("ann@example.com", "se\"cret, 1"));
        Assert.Equal(0, await TryAtHome());
    }

    /// <summary>Whoever guesses has it himself: each right password forgives wrong ones.</summary>
    [Fact]
    public async Task An_address_that_differs_in_an_odd_letter_has_guesses_of_its_own()
    {
        await using var server = await TestServer.Start();
        await (await server.Join("phone")).Ask("SocialConnect", Email("sam@example.com", "a good password"));
        await (await server.Join("tablet")).Ask("SocialConnect", Email("\u017Fam@example.com", "a good password"));
        Task<long> Try(string email, string password) =>
            Player.Failure(() => server.Client().AuthenticateEmailAsync(email, password, create: false));

        for (var i = 0; i < 10; i++)
            Assert.Equal(401, await Try("sam@example.com", "guess"));
        Assert.Equal(0, await Try("\u017Fam@example.com", "a good password"));
        Assert.Equal(429, await Try("sam@example.com", "guess"));
    }

    /// <summary>Or somebody's script would keep a whole school from others.</summary>
    [Fact]
    public async Task A_flood_of_guests_keeps_no_newcomer_at_its_address_from_anything()
    {
        await using var server = await TestServer.Start();
        var star = await server.Join("star", "198.51.100.7");
        for (var i = 0; i < 30; i++)
            await server.Join("class" + i);
        var flood = Task.WhenAll(Enumerable.Range(0, 40).Select(i => server.Join("device" + i)));
        var (mei, ben) = (await server.Join("mei"), await server.Join("ben"));
        await flood;

        foreach (var other in new[] { star, ben })
        {
            await mei.Ask("PingPongRequest", Player.Action("CreateRelationship", new() { ["opponentId"] = other.Id }));
            await mei.Follow(other);
        }
        await mei.Ask("MinigameRequest", Player.Action("Like", new() { ["gameId"] = "reflex", ["type"] = "Add" }));
        await GameLabTests.Create(mei);
        await mei.Ask("SocialConnect", Email("ann@example.com", "her own password"));
    }

    [Fact]
    public async Task Whoever_holds_all_places_in_the_line_of_new_players_keeps_nobody_waiting()
    {
        await using var server = await TestServer.Start();
        for (var i = 0; i < 30; i++)
            await server.Join("class" + i);
        using var over = new CancellationTokenSource();
        var client = server.Client();
        var crowd = Enumerable
            .Range(0, 600)
            .Select(i => Player.Failure(() => client.AuthenticateDeviceAsync("device" + i, canceller: over.Token)))
            .ToList();
        while (crowd.Count(guest => guest.IsCompleted) < 3)
            await Task.Delay(100);
        for (var i = 0; i < 5; i++)
            await server.Join("late" + i);
        // In their turn they would have come after all the others.
        Assert.InRange(crowd.Count(guest => guest.IsCompleted), 3, 300);
        await over.CancelAsync();
        await Task.WhenAll(crowd).ContinueWith(_ => { });
        await server.Join("last");
    }

    /// <summary>One address can add some every second, day and night.</summary>
    [Fact]
    public async Task A_crowd_is_forgotten_and_a_schools_late_ones_are_not()
    {
        await using var server = await TestServer.StartWithoutRobots();
        var friend = await server.Join("friend", "198.51.100.7");
        for (var i = 0; i < 30; i++)
            await server.Join("class" + i);
        var (late, back, one) = (await server.Join("late"), await server.Join("back"), await server.Join("one of the crowd"));
        var named = await server.Join("named");
        await named.Ask("ChangeUserDetailsRequest", new() { ["displayName"] = "Ann" });
        await late.Play("reflex", 900);
        await friend.Follow(one);
        await one.Ask("PingPongRequest", Player.Action("CreateRelationship", new() { ["opponentId"] = friend.Id }));
        using var database = server.OpenDatabase();
        long Count(string of)
        {
            using var command = database.CreateCommand();
            command.CommandText = "SELECT count(*) FROM " + of;
            return (long)command.ExecuteScalar()!;
        }

        server.Clock.Ahead = TimeSpan.FromDays(3);
        (friend, back) = (await server.Join("friend", "198.51.100.7"), await server.Join("back"));
        await back.Call("AccountDetailsRequest");
        await friend.OpenSocket();
        Assert.Equal(3, Count("player WHERE waits"));
        var crowd = server.Clock.GetUtcNow().AddDays(-2).ToUnixTimeMilliseconds();
        database.Run(
            $"""
            WITH RECURSIVE one (id) AS (SELECT 1 UNION ALL SELECT id + 1 FROM one LIMIT 10000)
            INSERT INTO player (id, pvp_id, created, xp, coins, gems, replay_tokens, waits) SELECT id, id, {crowd}, 0, 0, 0, 0, 1 FROM one;
            INSERT OR REPLACE INTO player_place SELECT id, 'elsewhere' FROM player WHERE created = {crowd} OR id IN ('{one.Id}', '{named.Id}')
            """
        );
        server.Clock.Ahead += TimeSpan.FromMinutes(1);
        Assert.Single((await friend.Pushed("PingPongUpdate"))["data"]!["removedRelationships"]!.AsArray());
        Assert.Equal(0, Count($"player WHERE id = '{one.Id}'"));
        Assert.Equal(2, Count($"player WHERE id IN ('{late.Id}', '{named.Id}')"));
        Assert.InRange(Count("player WHERE waits"), 9_990, 10_001);
        // Whoever has played waits no more.
        await back.Play("reflex", 100);
        Assert.Equal(0, Count($"player WHERE waits AND id = '{back.Id}'"));
        // Whoever has left an address is never forgotten, however many others play more.
        database.Run(
            $"""
            WITH RECURSIVE one (id) AS (SELECT 10001 UNION ALL SELECT id + 1 FROM one LIMIT 100)
            INSERT INTO player (id, pvp_id, created, xp, coins, gems, replay_tokens, waits) SELECT id, id, {crowd}, 0, 0, 0, 0, 1 FROM one;
            UPDATE player SET email = id || '@example.com' WHERE waits;
            """
        );
        var players = Count("player");
        server.Clock.Ahead += TimeSpan.FromMinutes(1);
        for (var i = 0; i < 100 && Count("player WHERE waits") > 10_000; i++)
            await Task.Delay(100);
        Assert.InRange(Count("player WHERE waits"), 9_900, 10_000);
        Assert.Equal(players, Count("player"));
    }

    [Fact]
    public async Task A_new_password_ends_the_other_sessions()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        await player.Ask("SocialConnect", Email("ann@example.com", "old password"));
        var tablet = server.Client();
        var thief = new Player(tablet, await tablet.AuthenticateEmailAsync("ann@example.com", "old password", create: false));
        await thief.OpenSocket();
        var closed = new TaskCompletionSource();
        thief.Socket!.Closed += _ => closed.TrySetResult();

        await player.Ask("ChangeUserDetailsRequest", new() { ["newPassword"] = "her new password", ["currentPassword"] = "old password" });

        await closed.Task.WaitAsync(TestServer.Patience);
        Assert.Equal(401, (await Assert.ThrowsAsync<ApiResponseException>(() => thief.Call("AccountDetailsRequest"))).StatusCode);
        await Assert.ThrowsAsync<ApiResponseException>(() => thief.Client.SessionRefreshAsync(thief.Session));
        await player.Ask("AccountDetailsRequest");
    }

    /// <summary>
    /// Nobody but its finder has a lost phone, nor the other account that he has linked; the one in the player's hand goes on without a
    /// password.
    /// </summary>
    [Theory]
    [InlineData("a first password", true)]
    [InlineData("a new password on the phone", true)]
    [InlineData("a new password on the phone after a mail sign-in", true)]
    [InlineData("a new password elsewhere", false)]
    [InlineData("a mailed password", false)]
    public async Task A_replaced_password_shuts_a_lost_phone_out(string change, bool stays)
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        await player.Ask("SocialConnect", Email("ann@example.com", "old password"));
        var (tablet, password) = (server.Client(), "old password");
        if (change == "a mailed password")
            password = await Mailed(server, player);
        using var database = server.OpenDatabase();
        database.Run(
            $"INSERT INTO identity (kind, id, player, session) SELECT 'apple', 'finder', id, 'another' FROM player WHERE id = '{player.Id}'"
        );
        var found = await server.Join("phone");
        var byMail = change.EndsWith("mail sign-in", StringComparison.Ordinal);
        var device = new Dictionary<string, string> { ["device"] = byMail ? "phone" : "tablet" };
        var other = new Player(tablet, await tablet.AuthenticateEmailAsync("ann@example.com", password, create: false, vars: device));
        if (change.StartsWith("a new", StringComparison.Ordinal))
        {
            JsonObject request = new() { ["newPassword"] = "her new password", ["currentPassword"] = password };
            await (stays && !byMail ? found : other).Ask("ChangeUserDetailsRequest", request);
        }

        Assert.Equal(stays, (await server.Join("phone")).Id == player.Id);
        Assert.Equal(change == "a first password" ? 0 : 401, await Player.Failure(() => player.Call("SetXPMultiplier")));
        using var links = database.CreateCommand();
        links.CommandText = "SELECT count(*) FROM identity WHERE id = 'finder'";
        Assert.Equal(change == "a first password" ? 1L : 0, links.ExecuteScalar());
    }

    [Fact]
    public async Task Nobody_takes_an_account_over_with_a_lost_phone()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        await player.Ask("SocialConnect", Email("ann@example.com", "old password"));
        var finder = await server.Join("phone");
        foreach (var guess in new[] { null, "a guess" })
        {
            foreach (var (member, value) in new[] { ("newPassword", "her new password"), ("userName", "finder@example.com") })
            {
                var refusal = await finder.Refused("ChangeUserDetailsRequest", new() { [member] = value, ["currentPassword"] = guess });
                Assert.Contains("\"PASSWORD\":\"NEEDED\"", refusal);
            }
        }
        Assert.NotNull(await finder.Refused("SocialConnect", Email("finder@example.com", "her new password")));
        Assert.NotNull(await finder.Refused("DeleteAccount"));
        await player.Client.AuthenticateEmailAsync("ann@example.com", "old password", create: false);

        // Nor does anybody use up her guesses with sign-ins that look like hers.
        for (var i = 0; i < 10; i++)
            await Player.Failure(() => player.Client.AuthenticateEmailAsync($"{player.Id} device", "a guess", create: false));

        // She may do it with a password that was mailed. Its answer was lost, so the game asks again.
        JsonObject change = new()
        {
            ["userName"] = "ann@example.org",
            ["newPassword"] = "her new password",
            ["currentPassword"] = await Mailed(server, player),
        };
        for (var i = 0; i < 2; i++)
            await player.Ask("ChangeUserDetailsRequest", change.DeepClone().AsObject());
        await player.Client.AuthenticateEmailAsync("ann@example.org", "her new password", create: false);
    }

    [Fact]
    public async Task Nobody_signs_the_owner_off_for_ever_with_a_lost_phone()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        await player.Ask("SocialConnect", Email("ann@example.com", "old password"));
        for (var again = 0; again < 2; again++)
        {
            server.Clock.Ahead += TimeSpan.FromSeconds(5);
            player.Session = await player.Client.AuthenticateEmailAsync("ann@example.com", "old password", create: false);
            for (var i = 0; i < 25; i++)
                await (await server.Join("phone")).Ask("SetXPMultiplier");
        }
        await player.Ask("ChangeUserDetailsRequest", new() { ["newPassword"] = "her new password", ["currentPassword"] = "old password" });
        Assert.NotEqual(player.Id, (await server.Join("phone")).Id);
    }

    [Fact]
    public async Task Nobody_keeps_the_owner_from_a_new_password_with_a_lost_phone()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        await player.Ask("SocialConnect", Email("ann@example.com", "old password"));
        player.Session = await player.Client.AuthenticateEmailAsync("ann@example.com", "old password", create: false);
        var finder = await server.Join("phone");
        // Two calls that do not end. What has come of them is enough for a minute's patience.
        using TcpClient one = new(),
            two = new();
        foreach (var line in new[] { one, two })
        {
            await line.ConnectAsync(server.Address.Host, server.Address.Port);
            var call = $"POST /v2/rpc/SetXPMultiplier HTTP/1.1\r\nHost: fair\r\nAuthorization: Bearer {finder.Session.AuthToken}\r\n";
            await line.GetStream().WriteAsync(Encoding.UTF8.GetBytes($"{call}Content-Length: 16384\r\n\r\n{new string(' ', 16300)}"));
        }
        JsonObject guess = new() { ["newPassword"] = "her new password", ["currentPassword"] = "a guess" };
        for (var i = 0; i < 12; i++)
        {
            // Signing in again gives him no more guesses.
            var refusal = await (await server.Join("phone")).Refused("ChangeUserDetailsRequest", guess.DeepClone().AsObject());
            Assert.Contains(i < 10 ? "NEEDED" : "too many attempts", refusal);
        }

        Assert.Equal(0, one.Available + two.Available);
        await player.Ask("ChangeUserDetailsRequest", new() { ["newPassword"] = "her new password", ["currentPassword"] = "old password" });
        Assert.NotEqual(player.Id, (await server.Join("phone")).Id);
    }

    [Fact]
    public async Task Nobody_keeps_the_owner_off_her_socket_with_a_lost_phone()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        await player.Ask("SocialConnect", Email("ann@example.com", "old password"));
        player.Session = await player.Client.AuthenticateEmailAsync("ann@example.com", "old password", create: false);
        await player.OpenSocket();
        Player finder;
        var sentOff = 0;
        do
        {
            if (!player.Socket!.IsConnected)
            {
                sentOff++;
                await player.OpenSocket();
            }
            finder = await server.Join("phone");
            await finder.OpenSocket();
            await Task.Delay(1000);
        } while (!player.Socket.IsConnected);
        Assert.InRange(sentOff, 1, 5);

        // Both hear what happens, until she shuts him out.
        await player.Play("reflex", 10);
        await player.Pushed("WalletUpdate");
        await finder.Pushed("WalletUpdate");
        var closed = new TaskCompletionSource();
        finder.Socket!.Closed += _ => closed.TrySetResult();
        await player.Ask("ChangeUserDetailsRequest", new() { ["newPassword"] = "her new password", ["currentPassword"] = "old password" });
        await closed.Task.WaitAsync(TestServer.Patience);
        Assert.True(player.Socket.IsConnected);
    }

    /// <summary>She has no password and comes back with Apple: a first password would give the finder all that she has.</summary>
    [Fact]
    public async Task Nobody_takes_an_account_of_apple_over_with_a_lost_phone()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        using (var database = server.OpenDatabase())
            database.Run("INSERT INTO identity (kind, id, player, session) SELECT 'apple', 'ann', player, session FROM identity");
        var finder = await server.Join("phone");
        var first = Email("finder@example.com", "her new password");
        Assert.Contains("sign in with Apple", await finder.Refused("SocialConnect", first.DeepClone().AsObject()));
        Assert.NotNull(await finder.Refused("ChangeUserDetailsRequest", new() { ["newPassword"] = "her new password" }));
        Assert.NotNull(await finder.Refused("DeleteAccount"));
        // She is still signed in as she came.
        await player.Ask("SocialConnect", first);
    }

    /// <summary>Three mails a day go to an address. Whoever has signed out could use them up without any being sent.</summary>
    [Fact]
    public async Task Nobody_keeps_a_mailed_password_from_another()
    {
        await using var server = await TestServer.Start();
        var (player, stranger) = (await server.Join("phone"), await server.Join("tablet"));
        await player.Ask("SocialConnect", Email("ann@example.com", "old password"));
        await stranger.Client.SessionLogoutAsync(stranger.Session);
        for (var i = 0; i < 6; i++)
        {
            JsonObject ask = new() { ["accountEmail"] = "ann@example.com" };
            Assert.Equal(401, await Player.Failure(() => stranger.Call("ResetPassword", ask)));
        }
        await player.Client.AuthenticateEmailAsync("ann@example.com", await Mailed(server, player), create: false);
    }

    internal static async Task<string> Mailed(TestServer server, Player player, string email = "ann@example.com")
    {
        await player.Ask("ResetPassword", new() { ["accountEmail"] = email });
        var mails = Directory.GetFiles(Path.Combine(server.Folder, "data", "outbox")).Select(File.ReadAllText);
        var mail = Assert.Single(mails, mail => Regex.IsMatch(mail, $"^To: {email}\r\n.*password is", RegexOptions.Singleline));
        return Regex.Match(mail, "password is (.+)").Groups[1].Value.Trim();
    }

    /// <summary>
    /// He changes the address again and again, and once more when she has not played for long. It leads nobody back by itself: it may have been mistyped, and whoever reads its mails would have
    /// the account.
    /// </summary>
    [Fact]
    public async Task Whoever_had_an_account_hears_that_somebody_gives_it_another_address()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        await player.Ask("SocialConnect", Email("ann@example.com", "old password"));
        foreach (var address in new[] { "his@example.com", "his1@example.com", "his2@example.com", "his3@example.com" })
            await player.Ask("ChangeUserDetailsRequest", new() { ["userName"] = address, ["currentPassword"] = "old password" });
        var mails = Directory.GetFiles(Path.Combine(server.Folder, "data", "outbox")).Select(File.ReadAllText);
        Assert.Single(mails, mail => mail.StartsWith("To: ann@example.com\r\n", StringComparison.Ordinal));
        server.Clock.Ahead += TimeSpan.FromDays(29);
        player = await server.Join("phone");
        // He changes it back, so that hers seems to be lost after his.
        foreach (var address in new[] { "ann@example.com", "his4@example.com" })
            await player.Ask("ChangeUserDetailsRequest", new() { ["userName"] = address, ["currentPassword"] = "old password" });
        using var database = server.OpenDatabase();
        Assert.Equal(player.Id, database.Value("SELECT player FROM former_email WHERE email = 'ann@example.com'"));
        // All of them, or hers would be missing where she has mistyped it some times before.
        Assert.Equal(5L, database.Value("SELECT count(*) FROM former_email"));
        await player.Ask("ResetPassword", new() { ["accountEmail"] = "ann@example.com" });
        Assert.DoesNotContain(mails, mail => mail.Contains("password is", StringComparison.Ordinal));

        // He gives it to another one of his, so that it is not free.
        var other = await server.Join("another phone");
        await other.Ask("SocialConnect", Email("ann@example.com", "his own password"));

        // As the guide says. Somebody may have written before from an address that means all players, or ask for an account that he never had.
        await Follow("x'or'1@example.com", "");
        await Follow("ann@example.com", (await server.Join("a third phone")).Id);
        Assert.Equal(other.Id, database.Value("SELECT id FROM player WHERE email = 'ann@example.com'"));
        var all = await Follow("Ann@Example.com", player.Id);
        Assert.InRange(
            all.IndexOf("|ann@example.com", StringComparison.Ordinal),
            0,
            all.IndexOf("|his@example.com", StringComparison.Ordinal)
        );
        Assert.Equal(401, await Player.Failure(() => player.Call("AccountDetailsRequest")));
        var mailed = await Mailed(server, await server.Join("tablet"));
        var session = await server.Client().AuthenticateEmailAsync("ann@example.com", mailed, create: false);
        Assert.Equal(player.Id, session.UserId);

        // Somebody has her account again, and is rude to have her thrown out.
        JsonObject change = new() { ["userName"] = "his5@example.com", ["currentPassword"] = mailed };
        await new Player(server.Client(), session).Ask("ChangeUserDetailsRequest", change);
        // Or it was his, and the address is somebody else's by now.
        var owner = await server.Join("a fourth phone");
        await owner.Ask("SocialConnect", Email("ann@example.com", "a good password"));
        await Follow("", "", player.Id);
        Assert.Equal(owner.Id, database.Value("SELECT id FROM player WHERE email = 'ann@example.com'"));
        Assert.Null(database.Value("SELECT id FROM player WHERE email = 'his5@example.com'"));
        // The guide's times are in seconds.
        database.Run(
            $"UPDATE player SET email = NULL WHERE id = '{owner.Id}'; UPDATE lost_email SET at = at - 9000 WHERE email = 'ann@example.com'"
        );
        await Follow("", "", player.Id);
        Assert.Equal("ann@example.com", database.Value($"SELECT email FROM player WHERE id = '{player.Id}' AND password IS NULL"));

        async Task<string> Follow(string address, string account, string id = "")
        {
            var script = (await File.ReadAllTextAsync("guide/address")).Replace("/var/lib/velmora/data", $"{server.Folder}/data");
            using var shell = Process.Start(
                new ProcessStartInfo("/bin/bash", ["-c", script, "address", id])
                {
                    RedirectStandardInput = true,
                    RedirectStandardOutput = true,
                }
            )!;
            await shell.StandardInput.WriteAsync($"{address}\n{account}\n");
            return await shell.StandardOutput.ReadToEndAsync();
        }
    }

    [Fact]
    public async Task Nobody_learns_which_of_many_addresses_play_here()
    {
        await using var server = await TestServer.Start();
        var (player, stranger) = (await server.Join("phone"), await server.Join("his"));
        await player.Ask("SocialConnect", Email("ann@example.com", "old password"));
        var answers = new List<string?>();
        for (var i = 0; i < 20; i++)
        {
            var address = i % 2 == 0 ? "ann@example.com" : $"{i}@example.com";
            answers.Add(await stranger.Refused("ChangeUserDetailsRequest", new() { ["userName"] = address }));
        }
        Assert.Equal(5, answers.TakeWhile(answer => answer?.Contains("in an hour", StringComparison.Ordinal) == false).Count());
        Assert.Single(answers.Skip(5).Distinct());

        // Nor does the finder of a lost phone, who would also keep its owner from another address.
        var finder = await server.Join("phone");
        for (var i = 0; i < 10; i++)
            Assert.Contains("NEEDED", await finder.Refused("ChangeUserDetailsRequest", new() { ["userName"] = $"{i}@example.com" }));
        await player.Ask("ChangeUserDetailsRequest", new() { ["userName"] = "ann@example.org", ["currentPassword"] = "old password" });
    }

    /// <summary>He has linked it before her, and gives it from one of his accounts to the next.</summary>
    [Fact]
    public async Task Whoever_reads_the_mails_comes_in_whoever_has_the_address_by_then()
    {
        await using var server = await TestServer.Start();
        var (player, one, other) = (await server.Join("phone"), await server.Join("his"), await server.Join("his other"));
        await one.Ask("SocialConnect", Email("ann@example.com", "his own password"));
        var password = await Mailed(server, player);
        await one.Ask(
            "ChangeUserDetailsRequest",
            new()
            {
                ["userName"] = "away@example.com",
                ["newPassword"] = "another one",
                ["currentPassword"] = "his own password",
            }
        );
        await other.Ask("SocialConnect", Email("ann@example.com", "his own password"));

        Assert.Equal(other.Id, (await server.Client().AuthenticateEmailAsync("ann@example.com", password, create: false)).UserId);
        Assert.NotEqual(
            0,
            await Player.Failure(() => server.Client().AuthenticateEmailAsync("ann@example.com", "his own password", create: false))
        );
        Assert.NotEqual(0, await Player.Failure(() => server.Client().AuthenticateEmailAsync("away@example.com", password, create: false)));
    }

    /// <summary>His has another capital, and mails to it may reach nobody.</summary>
    [Fact]
    public async Task Nobody_replaces_a_mailed_password_by_an_address_that_looks_the_same()
    {
        await using var server = await TestServer.Start();
        var (player, stranger) = (await server.Join("phone"), await server.Join("his"));
        await player.Ask("SocialConnect", Email("jos\u00E9@example.com", "old password"));
        await stranger.Ask("SocialConnect", Email("jos\u00C9@example.com", "his own password"));
        var password = await Mailed(server, player, "jos\u00E9@example.com");
        await stranger.Ask("ResetPassword", new() { ["accountEmail"] = "jos\u00C9@example.com" });
        await server.Client().AuthenticateEmailAsync("JOS\u00E9@example.com", password, create: false);
    }

    /// <summary>Whoever knows the address would otherwise leave its owner without a way in.</summary>
    [Fact]
    public async Task Mails_that_never_reached_the_owner_of_an_address_do_not_count()
    {
        await using var server = await TestServer.Start();
        var (player, stranger) = (await server.Join("phone"), await server.Join("stranger"));
        async Task UseUp(Player asking, string address)
        {
            for (var i = 0; i < 3; i++)
                await asking.Ask("ResetPassword", new() { ["accountEmail"] = address });
            Assert.NotNull(await asking.Refused("ResetPassword", new() { ["accountEmail"] = address }));
        }
        // Before anybody has linked it, and to another one whose first letter is an old form of the same.
        await UseUp(stranger, "sam@example.com");
        await stranger.Ask("SocialConnect", Email("\u017Fam@example.com", "my own password"));
        await UseUp(await server.Join("another stranger"), "\u017Fam@example.com");
        await player.Ask("SocialConnect", Email("sam@example.com", "old password"));
        await server.Client().AuthenticateEmailAsync("sam@example.com", await Mailed(server, player, "sam@example.com"), create: false);
    }

    [Fact]
    public async Task Nobodys_mailbox_is_filled()
    {
        await using var server = await TestServer.Start();
        var (player, other) = (await server.Join("phone"), await server.Join("tablet"));
        await player.Ask("SocialConnect", Email("ann@example.com", "old password"));
        foreach (var asking in new[] { player, other, player })
            await asking.Ask("ResetPassword", new() { ["accountEmail"] = "ann@example.com" });

        Assert.NotNull(await other.Refused("ResetPassword", new() { ["accountEmail"] = "Ann@Example.com" }));

        // Nor by somebody who goes on and on, and its owner still gets in with the last one.
        for (var hour = 1; hour < 24; hour++)
        {
            server.Clock.Ahead = TimeSpan.FromHours(hour + 0.1);
            other = await server.Join("tablet");
            await other.Call("ResetPassword", new() { ["accountEmail"] = "ann@example.com" });
        }
        var mails = Directory.GetFiles(Path.Combine(server.Folder, "data", "outbox")).Select(File.ReadAllText).ToList();
        Assert.Equal(3, mails.Count);
        var opened = 0;
        foreach (var password in mails.Select(mail => Regex.Match(mail, "password is (.+)").Groups[1].Value.Trim()))
        {
            if (await Player.Failure(() => server.Client().AuthenticateEmailAsync("ann@example.com", password, create: false)) == 0)
                opened++;
        }
        Assert.Equal(1, opened);

        // That one is used: whoever forgets it, or what she chose in its place, gets another.
        await (await server.Join("laptop")).Ask("ResetPassword", new() { ["accountEmail"] = "ann@example.com" });
    }

    /// <summary>Whoever has used the last password gets another mail. Somebody with a stranger's mailbox would go on for ever.</summary>
    [Theory]
    [InlineData("sam@example.com", 8, 6)]
    [InlineData(null, 0, 15)]
    public async Task Nobody_has_mails_sent_without_end(string? mailbox, int days, int most)
    {
        await using var server = await TestServer.Start();
        var guests = await Task.WhenAll(Enumerable.Range(0, 5).Select(i => server.Join("guest" + i)));
        using (var database = server.OpenDatabase())
            database.Run($"UPDATE player SET created = created - {days} * 86400000");
        for (var i = 0; i < 40; i++)
        {
            var address = mailbox ?? $"{i}@example.com";
            using var database = server.OpenDatabase();
            database.Run($"UPDATE player SET email = NULL WHERE email = '{address}'");
            database.Run($"UPDATE player SET email = '{address}' WHERE id = '{guests[i % 5].Id}'; DELETE FROM mailed_password");
            await guests[i / 8].Call("ResetPassword", new() { ["accountEmail"] = address });
        }
        Assert.Equal(most, Directory.GetFiles(Path.Combine(server.Folder, "data", "outbox")).Length);
    }

    /// <summary>Whoever delivers the mails would soon take none any more, and whoever forgets her password be out.</summary>
    [Fact]
    public async Task Accounts_prepared_for_months_have_few_more_mails_sent()
    {
        const int Days = 20,
            EachDay = 30;
        await using var server = await TestServer.Start();
        var guests = await Task.WhenAll(Enumerable.Range(0, 1 + Days * EachDay / 10).Select(i => server.Join($"guest {i}")));
        using (var database = server.OpenDatabase())
        {
            database.Run(
                $"""
                WITH RECURSIVE n (i) AS (SELECT 0 UNION ALL SELECT i + 1 FROM n WHERE i < {Days * EachDay})
                INSERT INTO player (id, pvp_id, created, coins, gems, replay_tokens, email)
                SELECT 'old' || i, 'P' || i, i / {EachDay} * 86400000, 0, 0, 0, i || '@example.com' FROM n
                """
            );
        }
        for (var i = 0; i < Days * EachDay; i++)
            await guests[i / 10].Call("ResetPassword", new() { ["accountEmail"] = $"{i}@example.com" });
        var outbox = Path.Combine(server.Folder, "data", "outbox");
        Assert.InRange(Directory.GetFiles(outbox).Length, 60, 60 + 2 * Days);

        // Hers was made on another day.
        await guests[^1].Ask("ResetPassword", new() { ["accountEmail"] = $"{Days * EachDay}@example.com" });
    }

    /// <summary>Somebody's accounts come and go, and each has an address of its own there.</summary>
    /// <param name="most">Those to the first player there, what all others share, and one for each place where some of them are.</param>
    [Theory]
    [InlineData("ann.b.lee@example.com", false, 4 + 12 + 6, "ann.b.lee+#@example.com", "ann.b.lee+#@Ex\u00ADample.com")]
    [InlineData("ann.lee@gmail.com", true, 12 + 8, "ann.lee+#@gmail.com", "a.n.nlee+#@googlemail.com")]
    public async Task Nobodys_mailbox_is_filled_under_other_names(string hers, bool isFirst, int most, params string[] others)
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        if (isFirst)
            await player.Ask("SocialConnect", Email(hers, "her own password"));
        for (var i = 0; i < 8; i++)
        {
            var guest = await server.Join($"guest {i}", "10.1.0." + i);
            var name = others[i % 2].Replace("#", $"{i}");
            // A class may have one mailbox.
            await guest.Ask("SocialConnect", Email(name, "some long password"));
            for (var again = 0; again < 5; again++)
                await guest.Call("ResetPassword", new() { ["accountEmail"] = name });
            await guest.Call(
                "ChangeUserDetailsRequest",
                new() { ["userName"] = $"{i}@example.org", ["currentPassword"] = "some long password" }
            );
        }
        var mails = Directory.GetFiles(Path.Combine(server.Folder, "data", "outbox")).Select(File.ReadAllText).ToList();
        // With new passwords, and about new addresses.
        Assert.Equal(most, mails.Count);
        // Nor does he write to her in the game's name.
        Assert.All(mails, mail => Assert.DoesNotContain("lee", mail[mail.IndexOf("\r\n", StringComparison.Ordinal)..]));

        // Whose mailbox it is.
        if (!isFirst)
            await player.Ask("SocialConnect", Email(hers, "her own password"));
        await Mailed(server, player, hers);
    }

    /// <summary>He has linked other names for it before her, and has mails sent there every day.</summary>
    [Fact]
    public async Task Whoever_was_first_with_a_mailbox_keeps_no_new_password_from_its_owner()
    {
        await using var server = await TestServer.Start();
        foreach (var name in new[] { "annlee+1", "annlee+2", "annlee+3" })
            await (await server.Join(name, "10.1.0.1")).Ask("SocialConnect", Email(name + "@gmail.com", "his own password"));
        await (await server.Join("her old PC")).Ask("SocialConnect", Email("ann.lee@gmail.com", "her own password"));
        for (var day = 0; day < 2; day++)
        {
            var stranger = await server.Join("annlee+1", "10.1.0.1");
            for (var i = 0; i < 9; i++)
                await stranger.Call("ResetPassword", new() { ["accountEmail"] = $"annlee+{1 + i % 3}@gmail.com" });
            var player = await server.Join("her new PC");
            if (day == 0)
            {
                var password = await Mailed(server, player, "ann.lee@gmail.com");
                await server.Client().AuthenticateEmailAsync("ann.lee@gmail.com", password, create: false);
            }
            else
            {
                // Who has read them once is known as the mailbox's owner.
                for (var i = 0; i < 2; i++)
                    await player.Ask("ResetPassword", new() { ["accountEmail"] = "ann.lee@gmail.com" });
            }
            server.Clock.Ahead += TimeSpan.FromDays(1.1);
        }
    }

    /// <summary>He has learned her password, and first has mails sent to accounts of his own until there are none left.</summary>
    [Fact]
    public async Task Nobody_takes_an_account_without_its_owner_hearing_of_it()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        await player.Ask("SocialConnect", Email("ann@example.com", "old password"));
        for (var i = 0; i < 31; i++)
        {
            var guest = await server.Join($"guest {i}");
            await guest.Ask("SocialConnect", Email($"{i}@example.org", "his own password"));
            await guest.Call(
                "ChangeUserDetailsRequest",
                new() { ["userName"] = $"his{i}@example.org", ["currentPassword"] = "his own password" }
            );
        }
        JsonObject give = new() { ["userName"] = "his@example.com", ["currentPassword"] = "old password" };
        for (var i = 0; i < 4; i++)
            Assert.Contains("tomorrow", await player.Refused("ChangeUserDetailsRequest", give.DeepClone().AsObject()));
        server.Clock.Ahead += TimeSpan.FromDays(1.1);
        await (await server.Join("phone")).Ask("ChangeUserDetailsRequest", give);
        var mails = Directory.GetFiles(Path.Combine(server.Folder, "data", "outbox")).Select(File.ReadAllText);
        Assert.Contains(mails, mail => mail.StartsWith("To: ann@example.com\r\n", StringComparison.Ordinal));
    }

    /// <summary>He came on the same day, and uses the password of each mail.</summary>
    [Fact]
    public async Task Nobody_uses_up_her_mails_with_two_accounts()
    {
        await using var server = await TestServer.Start();
        var (player, one, other) = (await server.Join("phone"), await server.Join("his"), await server.Join("his other"));
        await player.Ask("SocialConnect", Email("ann@example.com", "old password"));
        await one.Ask("SocialConnect", Email("his@example.com", "old password"));
        await other.Ask("SocialConnect", Email("nobody@example.com", "old password"));
        for (var i = 0; i < 32; i++)
        {
            var guest = await server.Join($"guest {i / 8}");
            await guest.Call("ResetPassword", new() { ["accountEmail"] = i % 2 == 0 ? "his@example.com" : "nobody@example.com" });
            using var database = server.OpenDatabase();
            database.Run("DELETE FROM mailed_password");
        }
        await Mailed(server, player);
    }

    /// <summary>Somebody who has made as many accounts as he likes at her address has the server write to all of them.</summary>
    [Fact]
    public async Task Mails_to_a_crowd_take_none_from_whoever_came_on_another_day()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        await player.Ask("SocialConnect", Email("ann@example.com", "old password"));
        var guests = await Task.WhenAll(Enumerable.Range(0, 31).Select(i => server.Join("guest" + i)));
        using (var database = server.OpenDatabase())
        {
            database.Run("UPDATE player SET email = id || '@example.com' WHERE email IS NULL");
            database.Run($"UPDATE player SET created = created - 86400000 WHERE id = '{player.Id}'");
        }
        foreach (var guest in guests)
        {
            var refusal = await guest.Refused("ResetPassword", new() { ["accountEmail"] = guest.Id + "@example.com" });
            Assert.Equal(guest == guests[^1], refusal != null);
        }
        await Mailed(server, player);
    }

    /// <summary>Somebody has made hundreds of accounts at her address, and signs in with each of them once.</summary>
    [Fact]
    public async Task A_crowd_that_signs_in_keeps_nobody_waiting_who_was_there_before()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        await player.Ask("SocialConnect", Email("ann@example.com", "old password"));
        using (var database = server.OpenDatabase())
        {
            database.Run(
                """
                WITH RECURSIVE one (id) AS (SELECT 1 UNION ALL SELECT id + 1 FROM one LIMIT 200)
                INSERT INTO player (id, pvp_id, created, coins, gems, replay_tokens, email, password)
                SELECT one.id, one.id, created, 0, 0, 0, one.id || '@example.com', password FROM one, player WHERE email = 'ann@example.com'
                """
            );
            database.Run($"UPDATE player SET created = created - 8 * 86400000 WHERE id = '{player.Id}'");
        }
        Task<ISession> Enter(object name) => server.Client().AuthenticateEmailAsync($"{name}@example.com", "old password", create: false);
        var crowd = Enumerable.Range(1, 200).Select(i => Enter(i)).ToList();
        await Task.WhenAny(crowd);
        await Enter("ann");
        Assert.InRange(crowd.Count(entered => entered.IsCompleted), 1, 100);
        await Task.WhenAll(crowd);
    }

    /// <summary>Somebody at her address signs in with his own account, hundreds of times at once, and guesses at hers.</summary>
    [Fact]
    public async Task Whoever_signs_in_without_end_keeps_nobody_beside_him_waiting()
    {
        await using var server = await TestServer.Start();
        var (player, other) = (await server.Join("phone"), await server.Join("other"));
        await player.Ask("SocialConnect", Email("ann@example.com", "old password"));
        await other.Ask("SocialConnect", Email("ben@example.com", "a good password"));
        Task<ISession> Enter(string email, string password, string device) =>
            server
                .Client()
                .AuthenticateEmailAsync(email, password, create: false, vars: new Dictionary<string, string> { ["device"] = device });
        await Enter("ann@example.com", "old password", "her tablet");
        for (var i = 0; i < 200; i++)
            await Player.Failure(() => Enter("ann@example.com", "guess", "his"));
        var crowd = Enumerable.Range(0, 300).Select(_ => Enter("ben@example.com", "a good password", "his")).ToList();
        await Task.WhenAny(crowd);

        await Enter("ann@example.com", "old password", "her tablet");
        await Enter("ann@example.com", await Mailed(server, player), "a new one");

        Assert.InRange(crowd.Count(entered => entered.IsCompleted), 1, 150);
        await Task.WhenAll(crowd);
    }

    [Fact]
    public async Task A_crowd_that_asks_for_new_passwords_refuses_nobody_beside_it()
    {
        await using var server = await TestServer.Start();
        await (await server.Join("phone")).Ask("SocialConnect", Email("ann@example.com", "a good password"));
        var guests = await Task.WhenAll(Enumerable.Range(0, 60).Select(i => server.Join("guest" + i)));
        var all = guests.SelectMany((guest, i) => Enumerable.Range(0, 3).Select(k => Ask(guest, $"{i}-{k}@example.com"))).ToList();
        for (var i = 0; i < 5; i++)
            await server.Client().AuthenticateEmailAsync("ann@example.com", "a good password", create: false);
        Assert.All(await Task.WhenAll(all), failure => Assert.Equal(0, failure));

        static Task<long> Ask(Player guest, string address) =>
            Player.Failure(() => guest.Call("ResetPassword", new() { ["accountEmail"] = address }));
    }

    /// <summary>The server would write to whom somebody likes.</summary>
    [Theory]
    [InlineData("\"a\u0085Bcc:ben\"@example.com")]
    [InlineData("\"a,ben@example.com,\"@example.com")]
    [InlineData("a\u009Bb@example.com")]
    public async Task An_address_that_a_mailer_could_misread_is_none(string address)
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        Assert.Contains("not an e-mail", await player.Refused("SocialConnect", Email(address, "a good password")));
    }

    /// <summary>What was asked for is remembered for an hour: ten calls of a megabyte from each of many guests would fill the memory.</summary>
    [Fact]
    public async Task An_address_too_long_to_be_one_is_not_remembered()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        for (var i = 0; i < 11; i++)
            Assert.Contains("not an e-mail", await player.Refused("ResetPassword", new() { ["accountEmail"] = i + new string('x', 300) }));
        await player.Ask("ResetPassword", new() { ["accountEmail"] = "ann@example.com" });
        for (var i = 0; i < 51; i++)
        {
            Assert.Equal(
                401,
                await Player.Failure(() => player.Client.AuthenticateEmailAsync(i + new string('x', 300), "guess", create: false))
            );
        }
    }

    [Fact]
    public async Task Nothing_in_any_file_tells_of_a_deleted_account()
    {
        await using var server = await TestServer.Start();
        // Pages fill, split and empty again around the one who leaves.
        foreach (var i in Enumerable.Range(0, 60))
        {
            var player = await server.Join($"machine-{i}-{new string('m', 80)}");
            await player.Ask("SocialConnect", Email($"velvet{i}@example.com", "a good password"));
            await player.Ask("ChangeUserDetailsRequest", new() { ["displayName"] = $"Marzipan{i}" });
            await player.Play("reflex", i);
            if (i % 3 > 0)
                continue;
            await player.Ask("ResetPassword", new() { ["accountEmail"] = $"velvet{i}@example.com" });
            await player.Ask(
                "ChangeUserDetailsRequest",
                new() { ["userName"] = $"moved-velvet{i}@example.com", ["currentPassword"] = "a good password" }
            );
            await player.Ask("DeleteAccount", new() { ["currentPassword"] = "a good password" });
            await server.HasEmptiedLog();
            var texts = Directory
                .GetFiles(Path.Combine(server.Folder, "data"), "*", SearchOption.AllDirectories)
                .Select(file =>
                {
                    using var content = new FileStream(file, FileMode.Open, FileAccess.Read, FileShare.ReadWrite);
                    var bytes = new byte[content.Length];
                    content.ReadExactly(bytes);
                    return System.Text.Encoding.Latin1.GetString(bytes);
                })
                .ToArray();
            Assert.Contains(texts, text => i == 0 || text.Contains("Marzipan1"));
            foreach (var trace in new[] { $"velvet{i}@", $"Marzipan{i}", $"machine-{i}-", player.Id })
                Assert.All(texts, text => Assert.DoesNotMatch(trace + "(?![0-9])", text));
        }
    }

    /// <summary>It would keep all players out for minutes at each start.</summary>
    [Fact]
    public async Task A_large_database_is_not_written_anew_at_the_start()
    {
        await using var server = await TestServer.Start();
        await server.Stop();
        using (var database = server.OpenDatabase())
            database.Run("PRAGMA user_version = 1000");
        const int Pages = 500_000;
        using (var file = File.OpenWrite(Path.Combine(server.Folder, "data", "game.db")))
        {
            file.SetLength(Pages * 4096L);
            // Here the file says how many there are.
            file.Position = 28;
            file.Write([Pages >> 24, Pages >> 16 & 255, Pages >> 8 & 255, Pages & 255]);
        }
        await server.Restart();
        using var large = server.OpenDatabase();
        Assert.NotEqual(0L, large.Value("PRAGMA user_version"));
    }

    [Fact]
    public async Task A_second_device_sends_the_first_one_off()
    {
        await using var server = await TestServer.Start();
        var first = await server.Join("phone");
        await first.OpenSocket();
        var closed = new TaskCompletionSource();
        first.Socket!.Closed += _ => closed.TrySetResult();

        var second = await server.Join("phone");
        await second.OpenSocket();

        await first.Pushed("single_socket");
        await closed.Task.WaitAsync(TestServer.Patience);
        await second.Play("reflex", 10);
        await second.Pushed("WalletUpdate");

        // The line of the first one was only away: whoever is in the middle of a round at the second goes on there.
        await first.OpenSocket(again: true);
        await first.Pushed("single_socket");
        await second.Play("counting", 10);
        await second.Pushed("WalletUpdate");
        Assert.True(second.Socket!.IsConnected);
    }

    [Fact]
    public async Task Experiments_are_listed_for_those_who_know_the_key()
    {
        await using var server = await TestServer.Start(options => options with { HttpKey = "launcher" });
        using var web = new HttpClient();
        Task<HttpResponseMessage> Ask(string key) =>
            web.PostAsync(
                new UriBuilder("http", "127.0.0.1", server.Client().Port, "/v2/rpc/callback_retrieveAppData")
                {
                    Query = "unwrap=true&http_key=" + key,
                }.Uri,
                new StringContent("""{"experiments":"1"}""")
            );

        Assert.Equal(HttpStatusCode.Unauthorized, (await Ask("guess")).StatusCode);
        var list = JsonNode.Parse(await (await Ask("launcher")).Content.ReadAsStringAsync())!.AsArray();
        Assert.Contains(list, experiment => (string)experiment!["key"]! == "HomePageSwap");
    }

    [Fact]
    public async Task Keys_and_mails_are_for_the_owner_of_the_server_only()
    {
        if (OperatingSystem.IsWindows())
            return;
        await using var server = await TestServer.Start();
        var data = Path.Combine(server.Folder, "data");

        const UnixFileMode owner = UnixFileMode.UserRead | UnixFileMode.UserWrite;
        string[] files = [.. new[] { "token.key", "game.db", "game.db-wal", "game.db-shm" }.Select(file => Path.Combine(data, file))];
        Assert.All(files.Select(File.GetUnixFileMode), mode => Assert.Equal(owner, mode));
        // One from before.
        await server.Stop();
        File.SetUnixFileMode(Path.Combine(data, "game.db"), owner | UnixFileMode.GroupRead | UnixFileMode.OtherRead);
        await server.Restart();
        Assert.All(files.Select(File.GetUnixFileMode), mode => Assert.Equal(owner, mode));
        Assert.Equal(UnixFileMode.UserRead | UnixFileMode.UserWrite | UnixFileMode.UserExecute, File.GetUnixFileMode(data));
    }

    /// <summary>After 28 million players the server would look for a free one for ever, and everybody would wait.</summary>
    [Fact]
    public void When_all_short_ids_are_taken_longer_ones_follow() =>
        Assert.Equal(6, Velmora.Server.Ids.Short(isTaken: id => id.Length == 5).Length);

    internal static JsonObject Email(string address, string password) =>
        new()
        {
            ["state"] = "Link",
            ["socialType"] = "Email",
            ["requestDetails"] = JsonValue.Create($"[{address}, {password}]").ToJsonString(),
        };
}
