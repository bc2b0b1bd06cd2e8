using System.Net;
using System.Text.Json.Nodes;
using System.Text.RegularExpressions;
using Nakama;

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
        // What a refused call had changed before is undone with it.
        Assert.Null((await other.Ask("PlayerProfiles", new() { ["playerIDs"] = other.Id }))["profiles"]![0]!["displayName"]);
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

        await closed.Task.WaitAsync(TimeSpan.FromSeconds(10));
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
        await player.Ask("ResetPassword", new() { ["accountEmail"] = "nobody@example.com" });
        await player.Ask("ResetPassword", new() { ["accountEmail"] = "ann@example.com" });
        var mail = await File.ReadAllTextAsync(Assert.Single(Directory.GetFiles(Path.Combine(server.Folder, "data", "outbox"))));
        Assert.StartsWith("To: ann@example.com", mail);
        var password = Regex.Match(mail, "password is (.+)").Groups[1].Value.Trim();
        var client = server.Client();

        await client.AuthenticateEmailAsync("ann@example.com", "old password", create: false);
        await client.AuthenticateEmailAsync("ann@example.com", password, create: false);

        await Assert.ThrowsAsync<ApiResponseException>(() =>
            client.AuthenticateEmailAsync("ann@example.com", "old password", create: false)
        );
        await client.AuthenticateEmailAsync("ann@example.com", password, create: false);
    }

    [Fact]
    public async Task A_deleted_account_is_gone_with_everything_in_it()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        await player.Play("reflex", 500);

        Assert.Null(await player.Refused("DeleteAccount", new() { ["explanation"] = "Player Request" }));

        Assert.Equal(401, (await Assert.ThrowsAsync<ApiResponseException>(() => player.Call("AccountDetailsRequest"))).StatusCode);
        var next = await server.Join("phone");
        Assert.True(next.Session.Created);
        Assert.NotEqual(player.Id, next.Id);
        var board = await next.Ask(
            "MinigameRequest",
            new()
            {
                ["action"] = "GetLeaderboard",
                ["params"] = new JsonObject { ["gameId"] = "reflex", ["entries"] = 5 },
            }
        );
        Assert.Empty(board["leaderboard"]!["records"]!.AsArray());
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
        await closed.Task.WaitAsync(TimeSpan.FromSeconds(10));
        await second.Play("reflex", 10);
        await second.Pushed("WalletUpdate");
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

        Assert.Equal(UnixFileMode.UserRead | UnixFileMode.UserWrite, File.GetUnixFileMode(Path.Combine(data, "token.key")));
        Assert.Equal(UnixFileMode.UserRead | UnixFileMode.UserWrite | UnixFileMode.UserExecute, File.GetUnixFileMode(data));
    }

    private static JsonObject Email(string address, string password) => new()
    {
        ["state"] = "Link",
        ["socialType"] = "Email",
        ["requestDetails"] = JsonValue.Create($"[{address}, {password}]").ToJsonString(),
    };
}
