/*
 * Runs a real server and checks, through the Nakama client, how it handles sign-in, passwords,
 * sessions, names, request limits and the data it keeps on disk. Tests that talk to a server start
 * their own, so accounts, counts and mails do not carry over from one test to the next. Player.Ask
 * stands for a call that must succeed, Refused gives the text of a refusal or null, and
 * Player.Failure gives a status code or 0 for success. Mailed passwords are read from the server's
 * outbox folder, and time limits are passed by moving server.Clock.Ahead. Some tests open the
 * database beside the server to set up what no call can.
 */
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

/// <summary>
/// The name given to Join identifies a device. Joining again with the same name opens the account
/// linked to it, which is how the tests play the finder of a lost phone, while a new name gives a
/// new player. A test that needs two accounts must therefore use two names.
/// </summary>
public sealed class AccountTests
{
    /// <summary>
    /// The password contains a quote and the same comma and space that Email puts between the two
    /// values. Signing in with it works only if the server keeps everything after the first
    /// separator together.
    /// </summary>
    private static readonly JsonObject Link = Email("ann@example.com", "se\"cret, 1");

    [Fact]
    public async Task A_linked_address_opens_the_same_account_on_another_device()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        // A JsonObject can be changed and can have just one parent, so each call gets a copy and
        // the shared Link stays as it was built.
        await player.Ask("SocialConnect", Link.DeepClone().AsObject());

        // The capitals differ from the linked address on purpose. With create: false an unknown
        // address fails here instead of quietly opening a new account.
        var session = await server.Client().AuthenticateEmailAsync("Ann@Example.com", "se\"cret, 1", create: false);

        Assert.Equal(player.Id, session.UserId);
        var other = await server.Join("tablet");
        Assert.Equal("""{"USERNAME":"TAKEN"}""", await other.Refused("SocialConnect", Link.DeepClone().AsObject()));
        // The same address must also be refused on the other way to set one, where it is sent as
        // userName.
        Assert.Equal(
            """{"USERNAME":"TAKEN"}""",
            await other.Refused("ChangeUserDetailsRequest", new() { ["displayName"] = "Ann", ["userName"] = "ann@example.com" })
        );
        // An address alone or a password alone is refused: the player could not sign in with it.
        Assert.NotNull(await other.Refused("ChangeUserDetailsRequest", new() { ["displayName"] = "Bo", ["userName"] = "bo@example.com" }));
        Assert.Contains("address", await other.Refused("ChangeUserDetailsRequest", new() { ["newPassword"] = "a good password" }));
        // The client fills short passwords up with zeros.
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
        // A refused call undoes its other changes too, here the name.
        Assert.Null((await other.Ask("PlayerProfiles", new() { ["playerIDs"] = other.Id }))["profiles"]![0]!["displayName"]);
    }

    [Fact]
    public async Task Names_that_contain_the_games_name_are_refused()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        // Refused gives null when the call succeeds, so null below means that the name was
        // accepted.
        Task<string?> Take(string name) => player.Refused("ChangeUserDetailsRequest", new() { ["displayName"] = name });

        foreach (var name in new[] { "@zingoriginals", " Zing Originals! ", "VELMORA Support" })
            Assert.Contains("belongs to the game", await Take(name));
        // These names come close without being the game's. Without its space "Marivel Morales"
        // reads "marivelmorales", which contains "velmora", and "Amazing" contains "zing". A
        // search that only drops spaces and then looks for the letters would refuse them.
        foreach (var name in new[] { "Zing", "Marivel Morales", "Amazing Games", "Мария", "🙂" })
            Assert.Null(await Take(name));
    }

    /// <summary>
    /// The limit belongs to the pair of account and network. Ten wrong passwords block that pair,
    /// while the same account from elsewhere and another account from the same network stay open.
    /// </summary>
    [Fact]
    public async Task Wrong_passwords_are_limited_by_account_and_network()
    {
        await using var server = await TestServer.Start();
        await (await server.Join("phone")).Ask("SocialConnect", Email("ann@example.com", "old password"));
        await (await server.Join("tablet")).Ask("SocialConnect", Email("ben@example.com", "another password"));
        // The address given to the second client makes the server count it as another network.
        var (client, elsewhere) = (server.Client(), server.Client("203.0.113.9"));
        static Task<long> Try(Client client, string email, string password) =>
            Player.Failure(() => client.AuthenticateEmailAsync(email, password, create: false));
        // An address without an account gets the same status as a wrong password.
        Assert.Equal(401, await Try(client, "nobody@example.com", "guess"));
        // The pupils of a class may share one account.
        var all = await Task.WhenAll(Enumerable.Range(0, 30).Select(_ => Try(client, "ann@example.com", "old password")));
        Assert.All(all, status => Assert.Equal(0, status));

        // The capitals and the space at the end must count for the same account as the plain
        // spelling. The guesses are sent at once, so a count that is raised only after the
        // password check would let more than ten through.
        var guesses = await Task.WhenAll(Enumerable.Range(0, 60).Select(i => Try(client, "ANN@example.com ", "guess" + i)));

        // Which guesses are checked first is not fixed, so only the totals are compared: 10 are
        // checked and wrong, and the other 50 of the 60 are turned away.
        Assert.Equal((10, 50), (guesses.Count(status => status == 401), guesses.Count(status => status == 429)));
        // The second number tells a client with a stored password that retrying does not help.
        var refusal = await Assert.ThrowsAsync<ApiResponseException>(() =>
            client.AuthenticateEmailAsync("ann@example.com", "old password", create: false)
        );
        // Even the right password is refused while the block lasts. 16 is the gRPC code for
        // "unauthenticated".
        Assert.Equal((429, 16), (refusal.StatusCode, refusal.GrpcStatusCode));
        Assert.Equal(0, await Try(elsewhere, "ann@example.com", "old password"));
        Assert.Equal(0, await Try(client, "ben@example.com", "another password"));
        // The block must be over after 16 minutes, without any successful sign-in from this
        // network in between.
        server.Clock.Ahead = TimeSpan.FromMinutes(16);
        Assert.Equal(0, await Try(client, "ann@example.com", "old password"));
    }

    /// <summary>
    /// The bodies have a repeated member, half of a surrogate pair, and a byte that cannot occur in
    /// UTF-8. Each must be answered as the caller's mistake and not as a failure of the server.
    /// </summary>
    [Theory]
    [InlineData("""{"id":"a","id":"b"}""")]
    [InlineData("""{"id":"\ud800"}""")]
    [InlineData("{\"id\":\"\u00ff\"}")]
    public async Task An_unreadable_request_is_answered_with_400(string body)
    {
        await using var server = await TestServer.Start();
        // A plain HttpClient is used because the Nakama client builds its own JSON and could not
        // send these bodies.
        using var web = new HttpClient { BaseAddress = server.Address };
        // The server key goes in as the user name with nothing after the colon. Without it the
        // reply would be 401, as the next test shows, and the body would not be what is tested.
        web.DefaultRequestHeaders.Authorization = new("Basic", Convert.ToBase64String(Encoding.UTF8.GetBytes(server.Key + ":")));
        var reply = await web.PostAsync("/v2/account/authenticate/device", new ByteArrayContent(Encoding.Latin1.GetBytes(body)));
        Assert.Equal(400, (int)reply.StatusCode);
    }

    [Fact]
    public async Task A_server_key_is_needed_to_sign_in()
    {
        await using var server = await TestServer.Start();
        var real = server.Client();
        // Scheme, host and port are taken from a working client, so that the key is the only
        // difference.
        var stranger = new Client(real.Scheme, real.Host, real.Port, "guess");

        var refusal = await Assert.ThrowsAsync<ApiResponseException>(() => stranger.AuthenticateDeviceAsync("phone"));

        Assert.Equal(401, refusal.StatusCode);
    }

    [Fact]
    public async Task Both_tokens_are_invalid_after_logging_out()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        await player.OpenSocket();
        // The handler is attached before logging out, because the socket may close before the
        // reply arrives. TrySetResult does not throw if the event is raised more than once.
        var closed = new TaskCompletionSource();
        player.Socket!.Closed += _ => closed.TrySetResult();

        await player.Client.SessionLogoutAsync(player.Session);

        // The time limit turns a socket that stays open into a failed test instead of one that
        // hangs.
        await closed.Task.WaitAsync(TestServer.Patience);
        Assert.Equal(401, (await Assert.ThrowsAsync<ApiResponseException>(() => player.Call("AccountDetailsRequest"))).StatusCode);
        Assert.Equal(
            401,
            (await Assert.ThrowsAsync<ApiResponseException>(() => player.Client.SessionRefreshAsync(player.Session))).StatusCode
        );
        // ThrowsAsync wants the exact type of the exception. ThrowsAnyAsync is used because only
        // the failure to connect matters here.
        await Assert.ThrowsAnyAsync<Exception>(() => Socket.From(player.Client).ConnectAsync(player.Session));
    }

    [Fact]
    public async Task Tokens_expire_and_can_be_renewed()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");

        // After two hours the token for calls has expired, but the one for renewing still works.
        server.Clock.Ahead = TimeSpan.FromHours(2);
        Assert.Equal(401, (await Assert.ThrowsAsync<ApiResponseException>(() => player.Call("AccountDetailsRequest"))).StatusCode);
        player.Session = await player.Client.SessionRefreshAsync(player.Session);
        await player.Ask("AccountDetailsRequest");

        // Ahead is the whole distance from the real time and is set here, not added to. The
        // renewed session is therefore 90 days less two hours old when its refresh token is
        // refused.
        server.Clock.Ahead = TimeSpan.FromDays(90);
        Assert.Equal(
            401,
            (await Assert.ThrowsAsync<ApiResponseException>(() => player.Client.SessionRefreshAsync(player.Session))).StatusCode
        );
    }

    /// <summary>
    /// Until the mailed password is used, both passwords work, so somebody who merely asks for a
    /// mail cannot lock the player out. The first sign-in with the mailed one makes it the only
    /// password.
    /// </summary>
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
        // As players may copy it from the mail: in small letters and with a space.
        await client.AuthenticateEmailAsync("ann@example.com", password.ToLowerInvariant() + " ", create: false);

        // The sign-in above was the first use of the mailed password, and from then on the old one
        // is refused.
        await Assert.ThrowsAsync<ApiResponseException>(() =>
            client.AuthenticateEmailAsync("ann@example.com", "old password", create: false)
        );
        await client.AuthenticateEmailAsync("ann@example.com", password, create: false);
    }

    [Fact]
    public async Task An_address_gets_six_passwords_a_day_and_only_the_newest_works()
    {
        await using var server = await TestServer.Start();
        var (player, stranger) = (await server.Join("phone"), await server.Join("tablet"));
        await player.Ask("SocialConnect", Email("ann@example.com", "old password"));
        var passwords = new List<string>();
        // Another player asks for the mails, which shows that the caller does not need to own the
        // account. The limit must hold for the address whoever asks.
        for (var i = 0; i < 6; i++)
        {
            await stranger.Ask("ResetPassword", new() { ["accountEmail"] = "ann@example.com" });
            // The outbox keeps the earlier mails and GetFiles promises no order, so the new
            // password is found as the one not seen before. Single fails if there is no new one or
            // more than one.
            passwords.Add(MailsTo(server, "ann@example.com").Select(PasswordIn).Single(password => !passwords.Contains(password)));
        }
        // Other capitals do not give the address a fresh allowance.
        Assert.Contains("several mails", await stranger.Refused("ResetPassword", new() { ["accountEmail"] = "Ann@Example.com" }));

        foreach (var password in passwords)
        {
            // The five outdated passwords stay below the ten wrong attempts that block an account,
            // so a 401 here means a wrong password and not a block.
            var status = await Player.Failure(() => server.Client().AuthenticateEmailAsync("ann@example.com", password, create: false));
            Assert.Equal(password == passwords[^1] ? 0 : 401, status);
        }
    }

    /// <summary>Without the limit a program could try thousands of addresses to find out which have an account.</summary>
    [Fact]
    public async Task One_network_can_request_a_hundred_passwords_a_day()
    {
        await using var server = await TestServer.Start();
        var (player, other) = (await server.Join("phone"), await server.Join("tablet", "203.0.113.9"));
        // Each request names another address, so the limit of six mails for one address plays no
        // part. Requests for unknown addresses must count too, since they are the ones used for
        // searching.
        for (var i = 0; i < 100; i++)
            Assert.Contains("not found", await player.Refused("ResetPassword", new() { ["accountEmail"] = $"{i}@example.com" }));
        // Nobody has this address. The 101st request from the first network must not reveal that
        // any more, while a player on another network still gets the plain answer.
        JsonObject next = new() { ["accountEmail"] = "ann@example.com" };
        Assert.Contains("tomorrow", await player.Refused("ResetPassword", next.DeepClone().AsObject()));
        Assert.Contains("not found", await other.Refused("ResetPassword", next));
    }

    [Fact]
    public async Task The_old_address_is_notified_of_a_new_one_and_the_operator_can_restore_it()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        await player.Ask("SocialConnect", Email("ann@example.com", "old password"));
        var tablet = server.Client();
        // The thief knows the password and signs in on a device of his own, so the server sees a
        // proper sign-in and has no ground to refuse the change of address.
        var thief = new Player(tablet, await tablet.AuthenticateEmailAsync("ann@example.com", "old password", create: false));
        await thief.Ask("ChangeUserDetailsRequest", new() { ["userName"] = "his@example.com", ["currentPassword"] = "old password" });
        // The ID comes from the mail itself, because that is what a player would send to the
        // operator. Single also checks that the old address got exactly one mail.
        var id = Regex.Match(Assert.Single(MailsTo(server, "ann@example.com")), "player ID (\\w+)").Groups[1].Value;

        // The steps of the operator's guide.
        using (var database = server.OpenDatabase())
            database.Run($"UPDATE player SET email = 'ann@example.com', password = '=' WHERE pvp_id = '{id}'");

        // The thief's session is still open at this point. With the password column overwritten,
        // the old password no longer counts as the current one, so he cannot move the account away
        // again.
        JsonObject again = new() { ["userName"] = "his@example.com", ["currentPassword"] = "old password" };
        Assert.Contains("NEEDED", await thief.Refused("ChangeUserDetailsRequest", again));
        // A new player asks for the mail, as an owner without access to the account would have to.
        var mailed = await Mailed(server, await server.Join("laptop"));
        Assert.Equal(player.Id, (await server.Client().AuthenticateEmailAsync("ann@example.com", mailed, create: false)).UserId);
        // The owner's sign-in with the mailed password ends the thief's session.
        Assert.Equal(401, await Player.Failure(() => thief.Call("AccountDetailsRequest")));
    }

    [Fact]
    public async Task A_mailed_password_takes_an_address_back_from_another_account()
    {
        await using var server = await TestServer.Start();
        var (thief, ann) = (await server.Join("thief"), await server.Join("ann"));
        await thief.Ask("SocialConnect", Email("ann@example.com", "his own password"));
        await ann.Ask("SocialConnect", Email("other@example.com", "old password"));
        // Builds a new request for each call. The address moves only if newPassword is the
        // password mailed to it and takesAddress is 1; the calls below leave out one condition at
        // a time.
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
        // That a mail was sent is not enough. The caller has to show its password, which proves
        // that the caller can read the mails.
        Assert.Contains("TAKEN", await ann.Refused("ChangeUserDetailsRequest", Change("old password 2")));

        // Without a confirmation the address stays: the other account may be Ann's too.
        Assert.Contains("TAKEN", await ann.Refused("ChangeUserDetailsRequest", Change(mailed, takes: 0)));

        // A retry, because the first reply was lost.
        await ann.Ask("ChangeUserDetailsRequest", Change(mailed.ToLowerInvariant()));
        // The repeated request still names "old password" as the current one, although the first
        // call has replaced it. It must succeed all the same.
        await ann.Ask("ChangeUserDetailsRequest", Change(mailed.ToLowerInvariant()));

        Assert.Equal(ann.Id, (await server.Client().AuthenticateEmailAsync("ann@example.com", mailed, create: false)).UserId);
        // The thief still has his account but has no password mailed to the address, so he cannot
        // claim it back in the same way.
        JsonObject again = new() { ["userName"] = "ann@example.com", ["currentPassword"] = "his own password" };
        Assert.Contains("TAKEN", await thief.Refused("ChangeUserDetailsRequest", again));
    }

    /// <summary>Another person may be able to read the mails to the old address.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public async Task A_mailed_password_stays_valid_for_a_new_address_only_if_it_was_used(bool used)
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        await player.Ask("SocialConnect", Email("ann@example.com", "old password"));
        var mailed = await Mailed(server, player);

        // Giving the mailed password as the current one counts as using it, just like signing in
        // with it.
        JsonObject change = new() { ["userName"] = "ann@example.org", ["currentPassword"] = used ? mailed : "old password" };
        await player.Ask("ChangeUserDetailsRequest", change);

        Task<long> Try(string password) =>
            Player.Failure(() => server.Client().AuthenticateEmailAsync("ann@example.org", password, create: false));
        // If the mailed password was used, it opens the account under the new address and the old
        // one gives 401. If not, the old one still works and the mailed one, sent to the former
        // address, has lost its value.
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
        // One attempt more than the ten that are allowed, so the block is certainly in place when
        // the mail is requested.
        for (var i = 0; i < 11; i++)
            await Try("ann@example.com", "guess");
        var password = await Mailed(server, player);
        // The right old password is refused too, which proves the block. Only the mailed password
        // gets past it.
        Assert.Equal(429, await Try("ann@example.com", "old password"));
        Assert.Equal(0, await Try("ann@example.com", password));
    }

    /// <summary>The client retries a slow sign-in, and the server answers both.</summary>
    [Fact]
    public async Task A_mailed_password_still_works_after_two_sign_ins_at_once()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        await player.Ask("SocialConnect", Email("ann@example.com", "old password"));
        var password = await Mailed(server, player);
        Task Enter() => server.Client().AuthenticateEmailAsync("ann@example.com", password, create: false);

        // The first sign-in to finish turns the mailed password into the normal one. The other may
        // have started before and must not fail because of that; WhenAll throws if either does.
        await Task.WhenAll(Enter(), Enter());

        await Enter();
    }

    /// <summary>
    /// A sign-in may check the old password just before the change and open its session just after
    /// it. Such a session must not survive.
    /// </summary>
    [Fact]
    public async Task A_new_password_ends_sessions_that_the_old_one_opens_at_the_same_moment()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        await player.Ask("SocialConnect", Email("ann@example.com", "old password"));
        // Eight loops add sessions at the same time, hence the concurrent bag. The task isIn
        // completes with the first session.
        var (client, sessions, isIn) = (server.Client("198.51.100.7"), new ConcurrentBag<ISession>(), new TaskCompletionSource());
        async Task Enter()
        {
            sessions.Add(await client.AuthenticateEmailAsync("ann@example.com", "old password", create: false));
            isIn.TrySetResult();
        }
        async Task EnterUntilRefused()
        {
            // Each loop signs in again and again until the new password makes the server refuse
            // the old one.
            while (await Player.Failure(Enter) == 0) { }
        }

        var thief = Task.WhenAll(Enumerable.Range(0, 8).Select(_ => EnterUntilRefused()));
        // Waiting for the first session makes the change fall among running sign-ins. It also
        // ensures that there is a session to check at the end.
        await isIn.Task;
        await player.Ask("ChangeUserDetailsRequest", new() { ["currentPassword"] = "old password", ["newPassword"] = "her new password" });
        // The loops must have ended before the check, or a session that was opened during the
        // change could be missing from the bag.
        await thief;

        foreach (var session in sessions)
            Assert.Equal(401, await Player.Failure(() => new Player(client, session).Call("SetXPMultiplier")));
        await player.Ask("SetXPMultiplier");
    }

    /// <summary>
    /// A right password takes one back from the count. With a common count, the owner of a similar address could guess for ever.
    /// </summary>
    [Fact]
    public async Task Wrong_passwords_are_counted_separately_for_addresses_that_look_alike()
    {
        await using var server = await TestServer.Start();
        await (await server.Join("phone")).Ask("SocialConnect", Email("sam@example.com", "a good password"));
        // U+017F is the long s, whose capital is the ordinary S. A count kept under the address in
        // capitals would be the same for both accounts.
        await (await server.Join("tablet")).Ask("SocialConnect", Email("\u017Fam@example.com", "a good password"));
        Task<long> Try(string email, string password) =>
            Player.Failure(() => server.Client().AuthenticateEmailAsync(email, password, create: false));

        for (var i = 0; i < 10; i++)
            Assert.Equal(401, await Try("sam@example.com", "guess"));
        // With a common count this sign-in would be blocked, or would give an attempt back and
        // turn the 429 below into a 401.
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
        // The refresh token must end with the session, or the thief could simply get a new token
        // for calls.
        await Assert.ThrowsAsync<ApiResponseException>(() => thief.Client.SessionRefreshAsync(thief.Session));
        await player.Ask("AccountDetailsRequest");
    }

    /// <summary>
    /// The finder of a lost phone can no longer sign in with it, nor with an Apple account linked on it. The device on which the player
    /// changes the password stays signed in.
    /// </summary>
    [Theory]
    [InlineData("a first password", true)]
    [InlineData("a new password on the phone", true)]
    [InlineData("a new password on the phone after a mail sign-in", true)]
    [InlineData("a new password elsewhere", false)]
    [InlineData("a mailed password", false)]
    public async Task A_new_password_signs_a_lost_phone_out(string change, bool stays)
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        await player.Ask("SocialConnect", Email("ann@example.com", "old password"));
        var (tablet, password) = (server.Client(), "old password");
        // Requested before the sign-in on the tablet, which then uses this password. That sign-in
        // alone is the change in this case.
        if (change == "a mailed password")
            password = await Mailed(server, player);
        using var database = server.OpenDatabase();
        // The Apple link is written straight into the database, since the test cannot sign in with
        // Apple. Its session differs from the ones used here.
        database.Run(
            $"INSERT INTO identity (kind, id, player, session) SELECT 'apple', 'finder', id, 'another' FROM player WHERE id = '{player.Id}'"
        );
        // Joining with the phone's name opens a second session of the same account.
        var found = await server.Join("phone");
        var byMail = change.EndsWith("mail sign-in", StringComparison.Ordinal);
        // The device variable tells the server which device signs in by mail. In the "mail
        // sign-in" case it names the phone itself, so the later change counts as made on the
        // phone.
        var device = new Dictionary<string, string> { ["device"] = byMail ? "phone" : "tablet" };
        var other = new Player(tablet, await tablet.AuthenticateEmailAsync("ann@example.com", password, create: false, vars: device));
        if (change.StartsWith("a new", StringComparison.Ordinal))
        {
            JsonObject request = new() { ["newPassword"] = "her new password", ["currentPassword"] = password };
            // The phone's own session makes the change in the plain phone case. In the other two
            // cases the mail session does, as "phone" after a mail sign-in and as "tablet"
            // elsewhere.
            await (stays && !byMail ? found : other).Ask("ChangeUserDetailsRequest", request);
        }

        // Join gives the old ID only if the phone is still linked. Otherwise the server opens a
        // new account for it.
        Assert.Equal(stays, (await server.Join("phone")).Id == player.Id);
        // The session from the first Join ends in each case but the first password, even where the
        // phone stays linked, because the change was made in another session.
        Assert.Equal(change == "a first password" ? 0 : 401, await Player.Failure(() => player.Call("SetXPMultiplier")));
        using var links = database.CreateCommand();
        links.CommandText = "SELECT count(*) FROM identity WHERE id = 'finder'";
        // The Apple link goes in the same cases. 1L makes both values long, the type in which
        // SQLite returns a count.
        Assert.Equal(change == "a first password" ? 1L : 0, links.ExecuteScalar());
    }

    [Fact]
    public async Task The_finder_of_a_lost_phone_cannot_take_over_the_account()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        await player.Ask("SocialConnect", Email("ann@example.com", "old password"));
        var finder = await server.Join("phone");
        // No password and a wrong one must get the same answer, both for a new password and for a
        // new address.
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
        // The owner's details still work, so none of the refused calls changed anything.
        await player.Client.AuthenticateEmailAsync("ann@example.com", "old password", create: false);

        // Wrong sign-ins with the player's ID do not use up the player's own attempts.
        for (var i = 0; i < 10; i++)
            await Player.Failure(() => player.Client.AuthenticateEmailAsync($"{player.Id} device", "a guess", create: false));

        // The player can make the changes with a mailed password. The second call is a retry.
        JsonObject change = new()
        {
            ["userName"] = "ann@example.org",
            ["newPassword"] = "her new password",
            ["currentPassword"] = await Mailed(server, player),
        };
        // In the second round the mailed password has already been replaced by the new one, yet
        // the same request must succeed again.
        for (var i = 0; i < 2; i++)
            await player.Ask("ChangeUserDetailsRequest", change.DeepClone().AsObject());
        await player.Client.AuthenticateEmailAsync("ann@example.org", "her new password", create: false);
    }

    [Fact]
    public async Task The_finder_of_a_lost_phone_cannot_keep_the_owner_signed_out()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        await player.Ask("SocialConnect", Email("ann@example.com", "old password"));
        // In each round the owner signs in by mail and the finder then opens 25 sessions on the
        // phone. If the server made room by dropping the oldest session of the account, the
        // owner's would be lost.
        for (var again = 0; again < 2; again++)
        {
            server.Clock.Ahead += TimeSpan.FromSeconds(5);
            player.Session = await player.Client.AuthenticateEmailAsync("ann@example.com", "old password", create: false);
            for (var i = 0; i < 25; i++)
                await (await server.Join("phone")).Ask("SetXPMultiplier");
        }
        // Works only if the owner's session has outlasted the finder's 25. The change then unlinks
        // the phone, so the next Join gives another account.
        await player.Ask("ChangeUserDetailsRequest", new() { ["newPassword"] = "her new password", ["currentPassword"] = "old password" });
        Assert.NotEqual(player.Id, (await server.Join("phone")).Id);
    }

    [Fact]
    public async Task The_finder_of_a_lost_phone_cannot_block_a_new_password()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        await player.Ask("SocialConnect", Email("ann@example.com", "old password"));
        player.Session = await player.Client.AuthenticateEmailAsync("ann@example.com", "old password", create: false);
        var finder = await server.Join("phone");
        // Two calls that never end. They have sent enough to stay open for a minute.
        using TcpClient one = new(),
            two = new();
        foreach (var line in new[] { one, two })
        {
            await line.ConnectAsync(server.Address.Host, server.Address.Port);
            // The token makes these calls count for the shared account. The header announces 16384
            // bytes but only 16300 follow, so the server keeps waiting for the last 84.
            var call = $"POST /v2/rpc/SetXPMultiplier HTTP/1.1\r\nHost: fair\r\nAuthorization: Bearer {finder.Session.AuthToken}\r\n";
            await line.GetStream().WriteAsync(Encoding.UTF8.GetBytes($"{call}Content-Length: 16384\r\n\r\n{new string(' ', 16300)}"));
        }
        JsonObject guess = new() { ["newPassword"] = "her new password", ["currentPassword"] = "a guess" };
        for (var i = 0; i < 12; i++)
        {
            // Signing in again does not reset the finder's attempts.
            var refusal = await (await server.Join("phone")).Refused("ChangeUserDetailsRequest", guess.DeepClone().AsObject());
            // Attempts 0 to 9 are checked and refused as wrong, and the last two are turned away,
            // although each comes from a new session.
            Assert.Contains(i < 10 ? "NEEDED" : "too many attempts", refusal);
        }

        // No byte has come back on either line, so both calls are still unanswered when the owner
        // makes the change.
        Assert.Equal(0, one.Available + two.Available);
        await player.Ask("ChangeUserDetailsRequest", new() { ["newPassword"] = "her new password", ["currentPassword"] = "old password" });
        Assert.NotEqual(player.Id, (await server.Join("phone")).Id);
    }

    /// <summary>
    /// Owner and finder share one account, and a new socket can push the other one off. The owner
    /// must win this after a few rounds and then be able to shut the finder out.
    /// </summary>
    [Fact]
    public async Task The_finder_of_a_lost_phone_cannot_keep_the_owner_offline()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        await player.Ask("SocialConnect", Email("ann@example.com", "old password"));
        player.Session = await player.Client.AuthenticateEmailAsync("ann@example.com", "old password", create: false);
        await player.OpenSocket();
        Player finder;
        var sentOff = 0;
        // In each round the owner reconnects if needed and the finder then connects anew. The loop
        // ends when the owner's socket outlives such an attack.
        do
        {
            if (!player.Socket!.IsConnected)
            {
                sentOff++;
                await player.OpenSocket();
            }
            finder = await server.Join("phone");
            await finder.OpenSocket();
            // The server closes a socket some time after the other one opens, so the state is read
            // only after a pause.
            await Task.Delay(1000);
        } while (!player.Socket.IsConnected);
        // At least one disconnection shows that the two really compete, and more than five would
        // keep the owner from playing.
        Assert.InRange(sentOff, 1, 5);

        // Both get pushes until the owner changes the password.
        await player.Play("reflex", 10);
        await player.Pushed("WalletUpdate");
        await finder.Pushed("WalletUpdate");
        var closed = new TaskCompletionSource();
        finder.Socket!.Closed += _ => closed.TrySetResult();
        await player.Ask("ChangeUserDetailsRequest", new() { ["newPassword"] = "her new password", ["currentPassword"] = "old password" });
        await closed.Task.WaitAsync(TestServer.Patience);
        Assert.True(player.Socket.IsConnected);
    }

    /// <summary>The owner has no password and signs in with Apple. The finder could take the account by setting a first password.</summary>
    [Fact]
    public async Task The_finder_of_a_lost_phone_cannot_take_over_an_Apple_account()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        // The row that Join made for the phone is copied as an Apple link with the same player and
        // session. The owner's session thus counts as opened with Apple, while the finder's,
        // opened afterwards, does not.
        using (var database = server.OpenDatabase())
            database.Run("INSERT INTO identity (kind, id, player, session) SELECT 'apple', 'ann', player, session FROM identity");
        var finder = await server.Join("phone");
        var first = Email("finder@example.com", "her new password");
        Assert.Contains("sign in with Apple", await finder.Refused("SocialConnect", first.DeepClone().AsObject()));
        Assert.NotNull(await finder.Refused("ChangeUserDetailsRequest", new() { ["newPassword"] = "her new password" }));
        Assert.NotNull(await finder.Refused("DeleteAccount"));
        // The owner's session was opened with Apple.
        await player.Ask("SocialConnect", first);
    }

    [Fact]
    public async Task Calls_after_logging_out_do_not_count_for_the_limit_of_mails()
    {
        await using var server = await TestServer.Start();
        var (player, stranger) = (await server.Join("phone"), await server.Join("tablet"));
        await player.Ask("SocialConnect", Email("ann@example.com", "old password"));
        await stranger.Client.SessionLogoutAsync(stranger.Session);
        // Six calls would use up the day's mails for the address if they counted. The mail
        // requested afterwards proves that they do not.
        for (var i = 0; i < 6; i++)
        {
            JsonObject ask = new() { ["accountEmail"] = "ann@example.com" };
            Assert.Equal(401, await Player.Failure(() => stranger.Call("ResetPassword", ask)));
        }
        await player.Client.AuthenticateEmailAsync("ann@example.com", await Mailed(server, player), create: false);
    }

    /// <summary>
    /// Asks for a new password for the address and returns it from the mail. The player who asks
    /// need not own the account. It works once for each address in a test, because a second
    /// password mail would make Single fail, and it does not wait, so the mail must be in the
    /// outbox before the server replies.
    /// </summary>
    internal static async Task<string> Mailed(TestServer server, Player player, string email = "ann@example.com")
    {
        await player.Ask("ResetPassword", new() { ["accountEmail"] = email });
        // The filter leaves out other mails to the same address, such as the notice of a changed
        // address.
        return PasswordIn(Assert.Single(MailsTo(server, email), mail => mail.Contains("password is")));
    }

    /// <summary>
    /// The dot matches a carriage return but not a line feed, so Trim has to remove the \r at the
    /// end of the line.
    /// </summary>
    private static string PasswordIn(string mail) => Regex.Match(mail, "password is (.+)").Groups[1].Value.Trim();

    /// <summary>
    /// Returns the full texts in no particular order. The address must be in the first line with
    /// the same capitals, and the line break after it keeps a longer address from matching.
    /// </summary>
    private static string[] MailsTo(TestServer server, string address) =>
        [
            .. Directory
                .GetFiles(Path.Combine(server.Folder, "data", "outbox"))
                .Select(File.ReadAllText)
                .Where(mail => mail.StartsWith($"To: {address}\r\n", StringComparison.Ordinal)),
        ];

    /// <summary>
    /// Even rounds ask for an address that is taken, odd ones for one that is free. Both count, so
    /// a player cannot go on trying addresses to learn which have an account.
    /// </summary>
    [Fact]
    public async Task A_player_can_try_five_new_addresses_an_hour()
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
        // Rounds 0 to 4 get a real answer, which includes three tries of the same taken address:
        // attempts are counted, not different addresses. A call that succeeded would give null and
        // end the count early.
        Assert.Equal(5, answers.TakeWhile(answer => answer?.Contains("in an hour", StringComparison.Ordinal) == false).Count());
        // From the sixth attempt on the text is the same for taken and free addresses, so it no
        // longer tells them apart.
        Assert.Single(answers.Skip(5).Distinct());

        // The finder of a lost phone cannot use up the owner's attempts.
        var finder = await server.Join("phone");
        for (var i = 0; i < 10; i++)
            Assert.Contains("NEEDED", await finder.Refused("ChangeUserDetailsRequest", new() { ["userName"] = $"{i}@example.com" }));
        await player.Ask("ChangeUserDetailsRequest", new() { ["userName"] = "ann@example.org", ["currentPassword"] = "old password" });
    }

    /// <summary>
    /// The password is requested while one account has the address and used after another has taken
    /// it. It belongs to the address, not to the account that had it at the time.
    /// </summary>
    [Fact]
    public async Task A_mailed_password_opens_the_account_that_has_the_address_now()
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
        // Using the mailed password has replaced the one that the new holder had chosen.
        Assert.NotEqual(
            0,
            await Player.Failure(() => server.Client().AuthenticateEmailAsync("ann@example.com", "his own password", create: false))
        );
        Assert.NotEqual(0, await Player.Failure(() => server.Client().AuthenticateEmailAsync("away@example.com", password, create: false)));
    }

    [Fact]
    public async Task Addresses_that_differ_in_an_accented_capital_get_separate_mailed_passwords()
    {
        await using var server = await TestServer.Start();
        var (player, stranger) = (await server.Join("phone"), await server.Join("his"));
        await player.Ask("SocialConnect", Email("jos\u00E9@example.com", "old password"));
        // The capital É makes this another address, so linking it succeeds although the one with é
        // is taken.
        await stranger.Ask("SocialConnect", Email("jos\u00C9@example.com", "his own password"));
        var password = await Mailed(server, player, "jos\u00E9@example.com");
        // This second mail must not replace the password sent to the other address.
        await stranger.Ask("ResetPassword", new() { ["accountEmail"] = "jos\u00C9@example.com" });
        // Capitals among the plain letters still do not matter; only the accented letter has to be
        // the same.
        await server.Client().AuthenticateEmailAsync("JOS\u00E9@example.com", password, create: false);
    }

    /// <summary>
    /// U+0085 can be read as a line break, which would turn the rest into a Bcc header. The quoted
    /// commas could split the text into several recipients, and U+009B is a control character.
    /// </summary>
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
    public async Task No_file_contains_data_of_a_deleted_account()
    {
        await using var server = await TestServer.Start();
        // Many players, so that the database splits and merges pages and could leave copies of deleted rows.
        foreach (var i in Enumerable.Range(0, 60))
        {
            // The long device name makes the rows large, so 60 players fill many pages.
            var player = await server.Join($"machine-{i}-{new string('m', 80)}");
            await player.Ask("SocialConnect", Email($"velvet{i}@example.com", "a good password"));
            await player.Ask("ChangeUserDetailsRequest", new() { ["displayName"] = $"Marzipan{i}" });
            await player.Play("reflex", i);
            // Only players 0, 3, 6 and so on are deleted. The others stay, so that deleted rows
            // lie among living ones.
            if (i % 3 > 0)
                continue;
            // The mailed password and the notice about the new address leave mails in the outbox,
            // which must disappear with the account as well.
            await player.Ask("ResetPassword", new() { ["accountEmail"] = $"velvet{i}@example.com" });
            await player.Ask(
                "ChangeUserDetailsRequest",
                new() { ["userName"] = $"moved-velvet{i}@example.com", ["currentPassword"] = "a good password" }
            );
            await player.Ask("DeleteAccount", new() { ["currentPassword"] = "a good password" });
            // SQLite's write-ahead log can hold old copies of pages, so the files are read only
            // after the server has emptied it.
            await server.HasEmptiedLog();
            var texts = Directory
                .GetFiles(Path.Combine(server.Folder, "data"), "*", SearchOption.AllDirectories)
                .Select(file =>
                {
                    // The server still has these files open. Without sharing for reading and
                    // writing, opening them could fail.
                    using var content = new FileStream(file, FileMode.Open, FileAccess.Read, FileShare.ReadWrite);
                    var bytes = new byte[content.Length];
                    content.ReadExactly(bytes);
                    // Latin-1 gives one character for each byte, so text can be searched for in
                    // binary files too.
                    return System.Text.Encoding.Latin1.GetString(bytes);
                })
                .ToArray();
            // Shows that the search can find names at all: player 1 is not deleted, so the name
            // must be in some file. In round 0 that player does not exist yet.
            Assert.Contains(texts, text => i == 0 || text.Contains("Marzipan1"));
            // "velvet3@" also finds "moved-velvet3@", so one pattern covers both addresses. The
            // end of the expression keeps "Marzipan3" from matching "Marzipan30".
            foreach (var trace in new[] { $"velvet{i}@", $"Marzipan{i}", $"machine-{i}-", player.Id })
                Assert.All(texts, text => Assert.DoesNotMatch(trace + "(?![0-9])", text));
        }
    }

    /// <summary>Rewriting it would delay the start by minutes.</summary>
    [Fact]
    public async Task A_very_large_database_is_not_rewritten_at_the_start()
    {
        await using var server = await TestServer.Start();
        // The server has to be stopped before the file is changed underneath it.
        await server.Stop();
        using (var database = server.OpenDatabase())
            database.Run("PRAGMA user_version = 1000");
        const int Pages = 500_000;
        // OpenWrite keeps the contents of an existing file, so the real database stays at its
        // beginning.
        using (var file = File.OpenWrite(Path.Combine(server.Folder, "data", "game.db")))
        {
            // 500,000 pages of 4096 bytes make 2,048,000,000 bytes.
            file.SetLength(Pages * 4096L);
            // The file's header holds the number of pages.
            file.Position = 28;
            // The number is stored with its highest byte first: 500,000 becomes 0, 7, 161, 32. It
            // has to agree with the new length of the file.
            file.Write([Pages >> 24, Pages >> 16 & 255, Pages >> 8 & 255, Pages & 255]);
        }
        await server.Restart();
        using var large = server.OpenDatabase();
        Assert.NotEqual(0L, large.Value("PRAGMA user_version"));
    }

    [Fact]
    public async Task A_second_device_disconnects_the_first_one()
    {
        await using var server = await TestServer.Start();
        var first = await server.Join("phone");
        await first.OpenSocket();
        var closed = new TaskCompletionSource();
        first.Socket!.Closed += _ => closed.TrySetResult();

        var second = await server.Join("phone");
        await second.OpenSocket();

        // The first device is told why before its socket closes.
        await first.Pushed("single_socket");
        await closed.Task.WaitAsync(TestServer.Patience);
        await second.Play("reflex", 10);
        await second.Pushed("WalletUpdate");

        // The first device only reconnects. The player may be in the middle of a round on the second, which stays connected.
        await first.OpenSocket(again: true);
        // The device that reconnects is the one sent off this time, unlike above, where the
        // newcomer won.
        await first.Pushed("single_socket");
        await second.Play("counting", 10);
        await second.Pushed("WalletUpdate");
        Assert.True(second.Socket!.IsConnected);
    }

    [Fact]
    public async Task Experiments_are_listed_only_with_the_key()
    {
        // The server is started with an HTTP key, which callers without a session put into the
        // address of the call.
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
    public async Task Only_the_servers_system_account_can_read_its_keys_and_database()
    {
        // Windows has no Unix file modes, and reading them there throws.
        if (OperatingSystem.IsWindows())
            return;
        await using var server = await TestServer.Start();
        var data = Path.Combine(server.Folder, "data");

        const UnixFileMode owner = UnixFileMode.UserRead | UnixFileMode.UserWrite;
        // The last two files belong to SQLite's write-ahead log and exist while the database is
        // open, so the modes are read with the server running.
        string[] files = [.. new[] { "token.key", "game.db", "game.db-wal", "game.db-shm" }.Select(file => Path.Combine(data, file))];
        Assert.All(files.Select(File.GetUnixFileMode), mode => Assert.Equal(owner, mode));
        // A database of an older server, which other accounts can read.
        await server.Stop();
        // Only the main file is opened up to others. The restart must close it again and must not
        // pass the wider mode on to the log files.
        File.SetUnixFileMode(Path.Combine(data, "game.db"), owner | UnixFileMode.GroupRead | UnixFileMode.OtherRead);
        await server.Restart();
        Assert.All(files.Select(File.GetUnixFileMode), mode => Assert.Equal(owner, mode));
        // The folder also needs the execute right, without which its owner could not open the
        // files in it.
        Assert.Equal(UnixFileMode.UserRead | UnixFileMode.UserWrite | UnixFileMode.UserExecute, File.GetUnixFileMode(data));
    }

    /// <summary>
    /// Each ID of five characters is reported as taken, so the search must move on to six, where
    /// the first one is free.
    /// </summary>
    [Fact]
    public void Short_ids_become_longer_when_all_are_taken() =>
        Assert.Equal(6, Velmora.Server.Ids.Short(isTaken: id => id.Length == 5).Length);

    internal static JsonObject Email(string address, string password) =>
        new()
        {
            ["state"] = "Link",
            ["socialType"] = "Email",
            ["requestDetails"] = JsonValue.Create($"[{address}, {password}]").ToJsonString(),
        };
}
