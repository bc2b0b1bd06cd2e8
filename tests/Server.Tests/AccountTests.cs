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
        // The game fills up short ones with zeros.
        foreach (
            var easy in new[] { "73000000", "unicorn0", "minecraft", "bo@example.com", "Quillabert7", "hallo1234", new string('a', 24) }
        )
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
    public async Task Nobody_takes_the_games_own_name()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        Task<string?> Take(string name) => player.Refused("ChangeUserDetailsRequest", new() { ["displayName"] = name });

        foreach (var name in new[] { "@zingoriginals", " Zing Originals! ", "VELMORA Support" })
            Assert.Contains("belongs to the game", await Take(name));
        foreach (var name in new[] { "Zing", "Marivel Morales", "Amazing Games", "Мария", "🙂" })
            Assert.Null(await Take(name));
    }

    [Fact]
    public async Task Wrong_passwords_are_limited_by_account_and_network()
    {
        await using var server = await TestServer.Start();
        await (await server.Join("phone")).Ask("SocialConnect", Email("ann@example.com", "old password"));
        await (await server.Join("tablet")).Ask("SocialConnect", Email("ben@example.com", "another password"));
        var (client, elsewhere) = (server.Client(), server.Client("203.0.113.9"));
        static Task<long> Try(Client client, string email, string password) =>
            Player.Failure(() => client.AuthenticateEmailAsync(email, password, create: false));
        Assert.Equal(401, await Try(client, "nobody@example.com", "guess"));
        // A class may have one account.
        var all = await Task.WhenAll(Enumerable.Range(0, 30).Select(_ => Try(client, "ann@example.com", "old password")));
        Assert.All(all, status => Assert.Equal(0, status));

        var guesses = await Task.WhenAll(Enumerable.Range(0, 60).Select(i => Try(client, "ANN@example.com ", "guess" + i)));

        Assert.Equal((10, 50), (guesses.Count(status => status == 401), guesses.Count(status => status == 429)));
        // By the second number a game that has the password stored knows that waiting does not help.
        var refusal = await Assert.ThrowsAsync<ApiResponseException>(() =>
            client.AuthenticateEmailAsync("ann@example.com", "old password", create: false)
        );
        Assert.Equal((429, 16), (refusal.StatusCode, refusal.GrpcStatusCode));
        Assert.Equal(0, await Try(elsewhere, "ann@example.com", "old password"));
        Assert.Equal(0, await Try(client, "ben@example.com", "another password"));
        server.Clock.Ahead = TimeSpan.FromMinutes(16);
        Assert.Equal(0, await Try(client, "ann@example.com", "old password"));
    }

    [Theory]
    [InlineData("""{"id":"a","id":"b"}""")]
    [InlineData("""{"id":"\ud800"}""")]
    [InlineData("{\"id\":\"\u00ff\"}")]
    public async Task An_unreadable_request_is_answered_with_400(string body)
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
    public async Task A_mailed_password_replaces_the_old_one_once_it_is_used()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        await player.Ask("SocialConnect", Email("ann@example.com", "old password"));
        Assert.Contains("not found", await player.Refused("ResetPassword", new() { ["accountEmail"] = "nobody@example.com" }));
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

    [Fact]
    public async Task An_address_gets_six_passwords_a_day_and_the_newest_works()
    {
        await using var server = await TestServer.Start();
        var (player, stranger) = (await server.Join("phone"), await server.Join("tablet"));
        await player.Ask("SocialConnect", Email("ann@example.com", "old password"));
        var passwords = new List<string>();
        for (var i = 0; i < 6; i++)
        {
            await stranger.Ask("ResetPassword", new() { ["accountEmail"] = "ann@example.com" });
            passwords.Add(MailsTo(server, "ann@example.com").Select(PasswordIn).Single(password => !passwords.Contains(password)));
        }
        Assert.Contains("several mails", await stranger.Refused("ResetPassword", new() { ["accountEmail"] = "Ann@Example.com" }));

        foreach (var password in passwords)
        {
            var status = await Player.Failure(() => server.Client().AuthenticateEmailAsync("ann@example.com", password, create: false));
            Assert.Equal(password == passwords[^1] ? 0 : 401, status);
        }
    }

    /// <summary>Else a program could find out which of thousands of addresses play here.</summary>
    [Fact]
    public async Task One_network_asks_for_a_hundred_passwords_a_day()
    {
        await using var server = await TestServer.Start();
        var (player, other) = (await server.Join("phone"), await server.Join("tablet", "203.0.113.9"));
        for (var i = 0; i < 100; i++)
            Assert.Contains("not found", await player.Refused("ResetPassword", new() { ["accountEmail"] = $"{i}@example.com" }));
        JsonObject next = new() { ["accountEmail"] = "ann@example.com" };
        Assert.Contains("tomorrow", await player.Refused("ResetPassword", next.DeepClone().AsObject()));
        Assert.Contains("not found", await other.Refused("ResetPassword", next));
    }

    [Fact]
    public async Task The_old_address_hears_of_a_new_one_and_the_operator_gives_it_back()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        await player.Ask("SocialConnect", Email("ann@example.com", "old password"));
        var tablet = server.Client();
        var thief = new Player(tablet, await tablet.AuthenticateEmailAsync("ann@example.com", "old password", create: false));
        await thief.Ask("ChangeUserDetailsRequest", new() { ["userName"] = "his@example.com", ["currentPassword"] = "old password" });
        var id = Regex.Match(Assert.Single(MailsTo(server, "ann@example.com")), "player ID (\\w+)").Groups[1].Value;

        // As the operator's guide says.
        using (var database = server.OpenDatabase())
            database.Run($"UPDATE player SET email = 'ann@example.com', password = '=' WHERE pvp_id = '{id}'");

        JsonObject again = new() { ["userName"] = "his@example.com", ["currentPassword"] = "old password" };
        Assert.Contains("NEEDED", await thief.Refused("ChangeUserDetailsRequest", again));
        var mailed = await Mailed(server, await server.Join("laptop"));
        Assert.Equal(player.Id, (await server.Client().AuthenticateEmailAsync("ann@example.com", mailed, create: false)).UserId);
        Assert.Equal(401, await Player.Failure(() => thief.Call("AccountDetailsRequest")));
    }

    [Fact]
    public async Task A_mailed_password_takes_an_address_back_from_another_account()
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

    /// <summary>Somebody else may read the mails to the old address.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public async Task A_mailed_password_ends_with_its_address_unless_it_was_used(bool used)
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

    [Fact]
    public async Task A_mailed_password_works_after_too_many_wrong_ones()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        await player.Ask("SocialConnect", Email("ann@example.com", "old password"));
        Task<long> Try(string account, string password) =>
            Player.Failure(() => server.Client().AuthenticateEmailAsync(account, password, create: false));
        for (var i = 0; i < 11; i++)
            await Try("ann@example.com", "guess");
        var password = await Mailed(server, player);
        Assert.Equal(429, await Try("ann@example.com", "old password"));
        Assert.Equal(0, await Try("ann@example.com", password));
    }

    /// <summary>A game repeats a sign-in that takes long, and both are answered.</summary>
    [Fact]
    public async Task A_mailed_password_that_is_sent_twice_at_once_stays_the_players()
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
    public async Task A_new_password_ends_sessions_that_the_old_one_opens_at_the_same_moment()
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

    /// <summary>Each right password takes a wrong one back.</summary>
    [Fact]
    public async Task Wrong_passwords_count_apart_for_addresses_that_look_alike()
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

    [Fact]
    public async Task Calls_after_a_log_out_use_up_no_mails()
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
        return PasswordIn(Assert.Single(MailsTo(server, email), mail => mail.Contains("password is")));
    }

    private static string PasswordIn(string mail) => Regex.Match(mail, "password is (.+)").Groups[1].Value.Trim();

    private static string[] MailsTo(TestServer server, string address) =>
        [
            .. Directory
                .GetFiles(Path.Combine(server.Folder, "data", "outbox"))
                .Select(File.ReadAllText)
                .Where(mail => mail.StartsWith($"To: {address}\r\n", StringComparison.Ordinal)),
        ];

    [Fact]
    public async Task A_player_tries_five_new_addresses_an_hour()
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

    [Fact]
    public async Task A_mailed_password_opens_the_account_that_has_the_address_by_then()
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

    [Fact]
    public async Task Addresses_that_differ_in_an_accented_capital_have_mailed_passwords_of_their_own()
    {
        await using var server = await TestServer.Start();
        var (player, stranger) = (await server.Join("phone"), await server.Join("his"));
        await player.Ask("SocialConnect", Email("jos\u00E9@example.com", "old password"));
        await stranger.Ask("SocialConnect", Email("jos\u00C9@example.com", "his own password"));
        var password = await Mailed(server, player, "jos\u00E9@example.com");
        await stranger.Ask("ResetPassword", new() { ["accountEmail"] = "jos\u00C9@example.com" });
        await server.Client().AuthenticateEmailAsync("JOS\u00E9@example.com", password, create: false);
    }

    [Theory]
    [InlineData("\"a\u0085Bcc:ben\"@example.com")]
    [InlineData("\"a,ben@example.com,\"@example.com")]
    [InlineData("a\u009Bb@example.com")]
    public async Task An_address_that_a_mailer_could_misread_is_refused(string address)
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        Assert.Contains("not an e-mail", await player.Refused("SocialConnect", Email(address, "a good password")));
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

    /// <summary>It would keep all players out for minutes.</summary>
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

    /// <summary>There are 28 million short ones.</summary>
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
