using System.Net;
using System.Net.Mail;
using System.Net.Security;
using System.Net.Sockets;
using System.Security.Cryptography;
using System.Security.Cryptography.X509Certificates;
using Nakama;
using WebClient = Engine.WebClient;

namespace Velmora.Tests;

public sealed class ConnectionManagerTests : IDisposable
{
    private readonly AppHost _host = new();
    private readonly SignalBus _signals = new();
    /// <summary>
    /// The preference store, the service and the manager share these secrets, so tests can read
    /// here what was stored.
    /// </summary>
    private readonly MemorySecrets _secrets = new();
    private readonly StandInServer _server = new();
    private readonly PrefsKeyValueStore _prefs = new();
    private readonly AppFolders _folders = new(Directory.CreateTempSubdirectory("velmora-test-").FullName);
    private readonly ImageDiskCache _pictures;
    private readonly ILocalUser _localUser;
    /// <summary>
    /// Collects the texts passed to the config loader and the alerts shown to the player, in order.
    /// </summary>
    private readonly List<string> _configs = [],
        _alerts = [];
    private readonly NakamaService _service;
    private readonly NakamaConnectionManager _manager;
    /// <summary>
    /// Counts restarts, quits and account details handed to the local user.
    /// </summary>
    private int _reloads,
        _quits,
        _detailsTaken;

    public ConnectionManagerTests()
    {
        // The store and the two AppControl hooks are static, so every test sets them anew before
        // it creates the manager.
        VelmoraPrefs.Store = new MemoryPreferences(_secrets);
        AppControl.LoadScene = _ => _reloads++;
        AppControl.Quit = () => _quits++;
        _signals.Declare<AlertSignal>();
        _signals.Declare<ZingwellReloadSignal>();
        _signals.Declare<ConversionDataSignal>();
        _signals.Subscribe<AlertSignal>(alert => _alerts.Add(alert.Text));
        // The user name here is no e-mail address, so a plain sign-in leaves the manager without
        // one. The config part must reach the config loader as JSON text.
        _server.On<AccountDetailsRequest>("""{"scriptData":{"config":{"serverTime":5},"userName":"not an address"}}""");
        _service = _server.NewService(_signals, _secrets, _host);
        _localUser = Substitute.For<ILocalUser>();
        // The arguments are ignored when calls are matched, so the null is only a placeholder.
        _localUser.WhenForAnyArgs(user => user.UpdateLocalPlayerDetails(null!)).Do(_ => _detailsTaken++);
        _pictures = new(_folders, new WebClient());
        var configs = Substitute.For<IConfigLoader>();
        configs.WhenForAnyArgs(loader => loader.LoadConfig("")).Do(call => _configs.Add(call.Arg<string>()));
        _manager = new NakamaConnectionManager(
            _localUser,
            _prefs,
            _secrets,
            Substitute.For<ILogging>(),
            _service,
            configs,
            _signals,
            StandInServer.NewDevice(),
            new LocalAttribution("install", ""),
            new(() => new Notifications()),
            _pictures
        );
    }

    /// <summary>
    /// The manager goes before the service it uses. The static callback must then be empty, or it
    /// would carry over into the next test.
    /// </summary>
    public void Dispose()
    {
        _manager.Dispose();
        _service.Dispose();
        Assert.Null(NakamaService.NakamaAuthenticated);
        VelmoraPrefs.Store = new MemoryPreferences();
        _host.Dispose();
        TestFolder.Delete(_folders.Root);
    }

    /// <summary>The request with which the app describes itself to the server after every sign-in.</summary>
    private sealed class PostAuthentication() : RLObject(".PostAuthentication");

    /// <summary>
    /// The server answers either with the player who is already signed in or with another one. The
    /// sign-in must report success in both cases, although the request that follows it gets no
    /// reply.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Signing_in_by_email_succeeds_even_if_later_requests_fail(bool isOther)
    {
        SignIn();
        _prefs.SetBool("localUser_hasAuthed", false);
        _server.On<PostAuthentication>(Reply.Lost);
        _server.On<AccountDetailsRequest>("""{"scriptData":{"userName":"eva@b.com"}}""");
        // Decides which player the next sign-in returns.
        _server.PlayerId = isOther ? "eva" : "player";
        var ends = new List<string>();
        _manager.SignInWithEmail(new MailAddress("eva@b.com"), "abc", () => ends.Add("done"), error => ends.Add(error.errorKey));
        Until(() => ends.Count == 1);
        // Only a change of player restarts the app.
        Assert.Equal((isOther ? 1 : 0, "done", _server.PlayerId), (_reloads, ends[0], _manager.LoggedInUserID));
        // Short passwords are filled up with zeros to eight characters, so "abc" is stored and
        // sent as "abc00000".
        Assert.Equal(("eva@b.com", "abc00000"), (_manager.emailAddress, _secrets.Get("localUser_password")));
        // The same player gets a new socket. For another player the app restarts, so the old one must not open a socket.
        if (!isOther)
            Until(() => _server.Sockets.Count == 2);
        // Leaves time for an unwanted further socket to show up.
        _host.StepFor(5);
        Assert.Equal(isOther ? 1 : 2, _server.Sockets.Count);
        // After the session is lost, the stored e-mail address is used and not the guest account.
        var ended = _service.Logout();
        Until(() => ended.IsCompleted);
        _manager.ServiceAvailable();
        Until(() => Calls("AuthenticateEmailAsync") == 2);
    }

    [Fact]
    public void The_first_start_retries_until_the_server_is_available()
    {
        // The hook runs at every sign-in, so each attempt fails until it is replaced.
        _server.SignIn = () => throw StandInServer.LostLine;
        _ = _service.Connect();
        // Each pass shows that the wait between attempts is about 2.5 seconds and does not grow:
        // after 2.4 seconds there is no new attempt, and 0.2 seconds later the next one is due.
        for (var attempt = 1; attempt <= 3; attempt++)
        {
            Until(() => _alerts.Count == attempt);
            _host.StepFor(2.4);
            Assert.Equal(attempt, Calls("AuthenticateDeviceAsync"));
            _host.StepFor(0.2);
        }
        _server.SignIn = () => { };
        // The fourth attempt may have begun before the hook was replaced. It may therefore fail
        // with a fourth alert or succeed, and both are accepted. The step after this covers one
        // more retry.
        Until(() => _alerts.Count == 4 || _manager.InitComplete);
        _host.StepFor(2.6);
        Until(() => _manager.InitComplete);
        Assert.Equal("player", _manager.LoggedInUserID);
        Assert.Equal(["""{"serverTime":5}"""], _configs);
        Assert.Equal(1, _detailsTaken);
        Assert.False(_manager.hasEmailAddress);
    }

    [Fact]
    public void The_first_start_signs_in_only_once_after_a_lost_reply()
    {
        _server.On<PostAuthentication>(Reply.Lost);
        SignIn();
        // This is longer than the retry delay, so a second sign-in would show in the counts.
        _host.StepFor(5);
        Assert.Equal((1, 1), (Calls("AuthenticateDeviceAsync"), _server.Sockets.Count));
        Assert.True(_prefs.GetBool("localUser_hasAuthed", false));
        // The lost request about this client is sent again.
        Assert.Equal(2, _server.All<PostAuthentication>().Count());
    }

    /// <summary>The player must learn about a wrong date. Otherwise, the app would retry forever.</summary>
    [Fact]
    public void A_certificate_that_is_not_valid_today_makes_the_app_ask_about_the_date()
    {
        // Port 0 lets the system choose a free port, which the client address below reads back.
        using var line = new TcpListener(IPAddress.Loopback, 0);
        line.Start();
        // A real service is needed here, because its clients and sockets carry the certificate
        // check under test.
        using var real = new NakamaService(_signals, new(), _secrets, StandInServer.NewDevice(), new LocalAttribution("", ""), new());
        var client = real.NewClient(new("127.0.0.1", "https", ((IPEndPoint)line.LocalEndpoint).Port, "key"));
        Func<Task> call = () => client.AuthenticateDeviceAsync("phone"),
            socket = () => real.NewSocket(client).ConnectAsync(Substitute.For<ISession>());
        var (attempt, validFrom) = (call, 0);
        _server.SignIn = () =>
        {
            // The listener must be waiting before the next line, which blocks until the client has
            // its result. GetResult throws the client's own exception and not an
            // AggregateException, so the outer service sees the real cause.
            _ = Answer();
            attempt().GetAwaiter().GetResult();
        };
        _ = _service.Connect();
        // The second certificate of each pair is refused for another reason than its date. Sockets use the same check as calls.
        foreach (var next in new[] { (call, 1), (call, -1), (socket, -9), (socket, -1) })
        {
            (attempt, validFrom) = next;
            // Waiting for one more alert than before ties each alert to its certificate.
            var told = _alerts.Count;
            _host.StepFor(2.6);
            Until(() => _alerts.Count > told);
        }
        string[] words = ["Is this device's date right?", "Trying to find server"];
        Assert.Equal([.. words, .. words], _alerts);

        async Task Answer()
        {
            using var key = ECDsa.Create(ECCurve.NamedCurves.nistP256);
            // The certificate lasts seven days from this date. 1 means it starts tomorrow, -9 that
            // it ended two days ago, and -1 that it is valid today but still refused, as it is
            // self-signed.
            var from = DateTimeOffset.UtcNow.AddDays(validFrom);
            using var certificate = new CertificateRequest("CN=127.0.0.1", key, HashAlgorithmName.SHA256).CreateSelfSigned(
                from,
                from.AddDays(7)
            );
            using var stream = new SslStream((await line.AcceptTcpClientAsync()).GetStream());
            await stream.AuthenticateAsServerAsync(certificate);
        }
    }

    [Theory]
    [InlineData(401)]
    // Too many wrong passwords: the server has locked the account.
    [InlineData(429)]
    public void The_stored_email_sign_in_is_deleted_only_after_a_refusal(int status)
    {
        StoreMail();
        _server.SignIn = () => throw StandInServer.LostLine;
        _ = _service.Connect();
        Until(() => _alerts.Count == 1);
        // A lost connection says nothing about the password, so the stored sign-in must survive
        // it.
        Assert.Equal("a@b.c", _manager.emailAddress);
        Assert.Equal("secret00", _secrets.Get("localUser_password"));

        _server.SignIn = () =>
        {
            // Refuses the e-mail sign-in but lets the device sign-in pass. This works because a
            // call is recorded before the hook runs, so the device call already counts itself.
            if (Calls("AuthenticateDeviceAsync") == 0)
                throw new ApiResponseException(status, "no", 16);
        };
        _host.StepFor(2.6);
        Until(() => _manager.InitComplete);
        // The e-mail sign-in was lost once and refused once. The device sign-in then followed in
        // the same attempt.
        Assert.Equal((2, 1), (Calls("AuthenticateEmailAsync"), Calls("AuthenticateDeviceAsync")));
        Assert.Equal(("", ""), (_manager.emailAddress, _secrets.Get("localUser_password")));
    }

    [Fact]
    public void The_player_sees_why_the_server_accepts_no_new_players()
    {
        // The server's own message must reach the player instead of the general text about finding
        // the server.
        _server.SignIn = () => throw new ApiResponseException(429, "Later, please.", 8);
        _ = _service.Connect();
        Until(() => _alerts.Count == 1);
        Assert.Equal("Later, please.", _alerts[0]);
        _server.SignIn = () => { };
        _host.StepFor(2.6);
        Until(() => _manager.InitComplete);
    }

    [Fact]
    public void The_app_restarts_when_another_player_signs_in()
    {
        // The stored player differs from "player", whom the server returns. The app must restart
        // before it asks for account details, so initialisation stays unfinished.
        _prefs.SetString("LoggedInUserID", "someone else");
        _ = _service.Connect();
        Until(() => _reloads == 1);
        Assert.Equal("player", _manager.LoggedInUserID);
        Assert.Empty(_server.All<AccountDetailsRequest>());
        Assert.False(_manager.InitComplete);
    }

    [Fact]
    public void Account_details_are_requested_again_after_a_lost_reply()
    {
        _server.On<AccountDetailsRequest>(Reply.Lost);
        _ = _service.Connect();
        Until(() => _alerts.Count == 1);
        // Signing in is not enough: initialisation also waits for the account details.
        Assert.False(_manager.InitComplete);
        _server.On<AccountDetailsRequest>("{}");
        _host.StepFor(2.6);
        Until(() => _manager.InitComplete);
    }

    [Fact]
    public void Data_on_the_device_is_deleted_only_if_the_account_was_deleted()
    {
        SignIn();
        // The first two keys belong to the signed-in player, whose id is "player", and the last
        // two to somebody else. Each entry holds its own key as value.
        foreach (var key in new[] { "player", "level_player", "ben", "chat_ben" })
            VelmoraPrefs.Store.Set(RetryQueue.Prefix + key, key);
        _pictures.CacheTexture("photo", [1, 2, 3]);
        // The folder itself may be gone after the deletion, and GetFiles would throw for a missing
        // folder.
        bool PhotoIsKept() =>
            Directory.Exists(_folders.Temporary)
            && Directory.GetFiles(_folders.Temporary, "*", new EnumerationOptions { RecurseSubdirectories = true }).Length > 0;
        // The picture may be written later. Without this wait, its absence at the end would prove
        // nothing.
        Until(PhotoIsKept);
        // The server refuses, so the app must neither quit nor forget the account.
        _server.On<LogEventRequest_DeleteAccount>("""{"error":{"message":"not now"}}""");
        _manager.DeleteAccount();
        Until(() => _alerts.Count == 1);
        Assert.Equal((0, true), (_quits, _manager.HasAccount));

        _server.On<LogEventRequest_DeleteAccount>("{}");
        _manager.DeleteAccount();
        Until(() => _quits == 1);
        Assert.False(_manager.HasAccount);
        Assert.Null(_secrets.Get("nakama.authToken"));
        Assert.False(PhotoIsKept());
        // Deleted entries read as empty text, while those of the other player stay.
        Assert.Equal(
            ["", "", "ben", "chat_ben"],
            new[] { "player", "level_player", "ben", "chat_ben" }.Select(key => VelmoraPrefs.Store.GetString(RetryQueue.Prefix + key))
        );
    }

    [Fact]
    public void Only_changed_details_are_sent_and_saved_after_the_server_accepts()
    {
        SignIn();
        StoreMail();
        var ends = new List<string>();
        // Null leaves a detail out. The current password is only given together with a new one.
        void Change(string? name, string? mail, Gender? gender, string? password) =>
            _manager.UpdateDetails(
                name,
                mail is null ? null : new MailAddress(mail),
                gender,
                null,
                password,
                () => ends.Add("done"),
                error => ends.Add(error.errorKey),
                currentPassword: password is null ? null : "old",
                takesAddress: false
            );

        _server.On<ChangeUserDetailsRequest>("""{"error":{"USERNAME":"TAKEN"}}""");
        Change("Ann", "new@b.c", Gender.Female, "abc");
        Until(() => ends.Count == 1);
        // The substitute returns empty text for a name that was never set, so this shows that the
        // refused change was not applied.
        Assert.Equal(("a@b.c", ""), (_manager.emailAddress, _localUser.name));

        _server.On<ChangeUserDetailsRequest>(Reply.Lost);
        Change("Ann", null, null, null);
        Until(() => ends.Count == 2);

        _server.On<ChangeUserDetailsRequest>("{}");
        // An empty name, the address already stored and an unknown gender all count as unchanged,
        // so only the passwords are sent.
        Change("", "a@b.c", Gender.Unknown, "abc");
        Until(() => ends.Count == 3);
        Assert.Equal(["UsernameAlreadyTaken", "NoReply", "done"], ends);
        Assert.Equal("abc00000", _secrets.Get("localUser_password"));
        // The texts are cut before the request id, which differs between requests. That also
        // removes the closing brace.
        Assert.Equal(
            [
                """{"@class":".ChangeUserDetailsRequest","displayName":"Ann","userName":"new@b.c","newPassword":"abc00000","currentPassword":"old00000","scriptData":{"gender":"F"}""",
                """{"@class":".ChangeUserDetailsRequest","displayName":"Ann","scriptData":{}""",
                """{"@class":".ChangeUserDetailsRequest","newPassword":"abc00000","currentPassword":"old00000","scriptData":{}""",
            ],
            // Calls without a reply are repeated, so compare only different ones.
            _server.All<ChangeUserDetailsRequest>().Select(sent => sent.JSONString[..sent.JSONString.IndexOf(",\"requestId")]).Distinct()
        );
    }

    /// <summary>The device may sign in another player, who is active on another device. A socket here would disconnect that one.</summary>
    [Fact]
    public void After_a_log_out_no_socket_opens_until_a_player_continues()
    {
        SignIn();
        _manager.LoggedOutFlag = true;
        _ = _service.Logout();
        // Forgets the socket of the first sign-in, so only new ones are counted.
        _server.Sockets.Clear();
        _manager.AuthenticateWithDevice();
        // The first details came with SignIn. The second ones show that the device sign-in got
        // through, so the missing socket is not just late.
        Until(() => _detailsTaken == 2);
        Assert.Empty(_server.Sockets);
        // Clearing the flag is enough to open the socket, without another sign-in.
        _manager.LoggedOutFlag = false;
        Until(() => _server.Sockets.Count == 1);
    }

    [Fact]
    public void Signing_in_by_email_reports_an_unreachable_server()
    {
        SignIn();
        _server.SignIn = () => throw StandInServer.LostLine;
        var ends = new List<string>();
        _manager.SignInWithEmail(new MailAddress("a@b.c"), "abc", () => ends.Add("done"), error => ends.Add(error.errorKey));
        Until(() => ends.Count == 1);
        _server.SignIn = () => { };
        // A successful e-mail sign-in must clear this flag itself, as the last line checks.
        _manager.LoggedOutFlag = true;
        _manager.SignInWithEmail(new MailAddress("a@b.c"), "abc", () => ends.Add("done"), error => ends.Add(error.errorKey));
        Until(() => ends.Count == 2);
        Assert.Equal(["NoReply", "done"], ends);
        Assert.Equal(("a@b.c", "abc00000", false), (_manager.emailAddress, _secrets.Get("localUser_password"), _manager.LoggedOutFlag));
    }

    /// <summary>
    /// Stores an e-mail sign-in under the keys the manager uses. A test that wants it used at the
    /// start must call this before Connect.
    /// </summary>
    private void StoreMail()
    {
        _prefs.SetBool("localUser_hasAuthed", true);
        _prefs.SetString("localUser_emailAddress", "a@b.c");
        _secrets.Set("localUser_password", "secret00");
    }

    /// <summary>
    /// Connect is not awaited, because it can only finish while Until steps the host.
    /// </summary>
    private void SignIn()
    {
        _ = _service.Connect();
        Until(() => _manager.InitComplete);
    }

    /// <summary>
    /// The list must not change while it is counted, hence the lock.
    /// </summary>
    private int Calls(string name)
    {
        lock (_server.SignIns)
            return _server.SignIns.Count(call => call == name);
    }

    /// <summary>
    /// Steps the host until the condition holds, and fails the test if the waiting ends without it.
    /// </summary>
    private void Until(Func<bool> condition) => Assert.True(_host.StepWhileWaiting(condition));
}
