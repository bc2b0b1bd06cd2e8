using System.Diagnostics;
using System.Globalization;
using Velmora.Server;

namespace Velmora.Tests;

/// <summary>Tests the whole game without a window and with the real server.</summary>
public class WholeStartTests : TestApp
{
    private readonly NakamaSettings _settingsBefore = NakamaSettings.Instance;
    private GameServer _server;

    public WholeStartTests()
    {
        _server = StartServer(0);
        NakamaSettings.Instance = new()
        {
            useCustomClientSettings = true,
            customClientSettings = new(_server.Address.Host, _server.Address.Scheme, _server.Address.Port, _server.ServerKey),
        };
    }

    private GameServer StartServer(int port) =>
        GameServer.Start(new ServerOptions { DataFolder = Path.Combine(Folders.Root, "server"), Port = port }).GetAwaiter().GetResult();

    private void StopServer() => Task.Run(_server.Stop).GetAwaiter().GetResult();

    public override void Dispose()
    {
        StopServer();
        NakamaSettings.Instance = _settingsBefore;
        base.Dispose();
    }

    private static T? Shown<T>()
        where T : Component => App.Scenes.All<T>().FirstOrDefault();

    private void WaitFor<T>()
        where T : Component
    {
        Assert.True(Host.StepWhileWaiting(() => Shown<T>() != null && Shown<VelmoraLoader>() == null), $"{typeof(T).Name} did not open");
        // A page that opens late in a frame, because a message had to close first, notices input only from the next frame on.
        Host.Step();
    }

    private void AcceptTerms()
    {
        WaitFor<Welcome>();
        Host.Tap(Shown<Welcome>()!.Node.FindChildren<Toggle>()[1].Node);
        Host.Tap(Shown<Welcome>()!.Node.FindChild<RaisedButton>()!.Node);
        WaitFor<PvpGameSelectorPanel>();
        Host.StepFor(1);
    }

    private static string Face => Shown<WalletTopBar>()!.LocalPlayerWidget.Picture;
    private static string Player => VelmoraPrefs.Store.GetString("LoggedInUserID");

    [Fact]
    public void A_player_sees_the_welcome_only_at_the_first_start()
    {
        string player,
            face;
        using (var game = new VelmoraApp(Folders))
        {
            game.LoadLoader();
            AcceptTerms();
            player = Player;
            face = Face;
            Assert.NotEqual("", player);
            Assert.StartsWith("avatars/robot-", face);
        }
        App.Scenes.Load("Nothing", static () => { });
        Host.Step();
        using (var game = new VelmoraApp(Folders))
        {
            game.LoadLoader();
            WaitFor<PvpGameSelectorPanel>();
            Assert.Null(Shown<Welcome>());
            Assert.Equal((player, face), (Player, Face));
        }
    }

    /// <summary>Set VELMORA_STARTS for a longer run. 3 is enough for each build, and 50 takes an evening.</summary>
    [Fact]
    public void A_bad_connection_during_the_start_does_not_change_the_player()
    {
        var starts = int.Parse(Environment.GetEnvironmentVariable("VELMORA_STARTS") ?? "3", CultureInfo.InvariantCulture);
        var seed = Random.Shared.Next();
        var random = new Random(seed);
        using var line = new BadLine(_server.Address.Port, seed);
        NakamaSettings.Instance.customClientSettings.port = line.Port;
        var player = "";
        for (var start = 0; start < starts; start++)
        {
            line.Bad = true;
            using (var game = new VelmoraApp(Folders))
            {
                game.LoadLoader();
                Host.StepWhileWaiting(
                    () =>
                    {
                        if (random.Next(60) == 0)
                            line.Cut();
                        return false;
                    },
                    random.NextDouble() * 2
                );
                line.Bad = false;
                line.Cut();
                Assert.True(
                    Host.StepWhileWaiting(() =>
                        Shown<VelmoraLoader>() == null && (Shown<Welcome>() != null || Shown<PvpGameSelectorPanel>() != null)
                    ),
                    $"start {start} of seed {seed} showed nothing"
                );
                if (Shown<Welcome>() != null)
                    AcceptTerms();
                if (player == "")
                    player = Player;
                Assert.Equal(player, Player);
            }
            App.Scenes.Load("Nothing", static () => { });
            Host.Step();
        }
    }

    [Fact]
    public void Reloads_leak_nothing()
    {
        using var game = new VelmoraApp(Folders);
        game.LoadLoader();
        AcceptTerms();
        var player = Player;
        (int, int, int) Living() =>
            (
                App.Scenes.All<Component>(inactiveToo: true).Count,
                Host.Routines.Count,
                ScriptMessage_LeaguesStatusUpdate.Listener!.GetInvocationList().Length
            );

        (int, int, int) Settled()
        {
            var (living, since) = (Living(), Stopwatch.StartNew());
            while (since.Elapsed < TimeSpan.FromSeconds(1))
            {
                Thread.Sleep(20);
                Host.Step();
                if (Living() == living)
                    continue;
                living = Living();
                since.Restart();
            }
            return living;
        }

        (int, int, int)? after = null;
        for (var i = 0; i < 4; i++)
        {
            Host.Background(1000);
            Assert.True(Host.StepWhileWaiting(() => Shown<VelmoraLoader>() != null));
            WaitFor<PvpGameSelectorPanel>();
            Host.StepFor(2);
            Assert.True(Host.StepWhileWaiting(() => Host.Routines.Count == 0));
            after ??= Settled();
            // Messages of the server may arrive at any time.
            Host.StepWhileWaiting(() => Living() == after);
            Assert.Equal(after, Living());
        }
        Assert.Equal(player, Player);
    }

    [Fact]
    public void The_game_waits_for_a_server_that_starts_late_or_stops()
    {
        var port = _server.Address.Port;
        StopServer();
        using var game = new VelmoraApp(Folders);
        game.LoadLoader();
        Assert.True(
            Host.StepWhileWaiting(() => Shown<LoaderScreen>()?.Node.FindChildren<Label>().Any(word => word.Text.Length > 0) == true),
            "nobody says that the server is missing"
        );
        _server = StartServer(port);
        AcceptTerms();
        var player = Player;

        StopServer();
        Host.Background(1000);
        Assert.True(Host.StepWhileWaiting(() => Shown<VelmoraLoader>() != null));
        Host.StepFor(20);
        Assert.NotNull(Shown<VelmoraLoader>());
        _server = StartServer(port);
        WaitFor<PvpGameSelectorPanel>();
        Assert.Equal(player, Player);
    }

    private static readonly string Back = $"{Material.Icons.MaterialIconKind.ChevronLeft}";

    private void Press(string text)
    {
        Node? Found() =>
            App
                .Scenes.All<ClickReaction>()
                .Find(button =>
                    button.Node.Name == text
                    && button.Interactable
                    && PointerSystem.Interactable(button.Node)
                    && HitTest.Reaches(button.Node)
                )
                ?.Node;

        // New screens move and ignore taps at first, and a message may cover the button for some seconds.
        var ready = Host.StepWhileWaiting(() =>
        {
            if (Found() == null)
                return false;
            Host.StepFor(0.6);
            return Found() != null;
        });
        Assert.True(ready, $"No tap reaches '{text}', only: {string.Join(" | ", App.Scenes.All<Label>().Select(label => label.Text))}");
        Host.Tap(Found()!);
    }

    // Close the robot's greeting above the first games first.
    private void OpenMenu()
    {
        Press("Later");
        Press(Back);
        Press("Menu");
    }

    private static void Fill(string hint, string text) => App.Scenes.All<InputBox>().Single(box => box.Node.Name == hint).Text = text;

    [Fact]
    public void A_player_can_sign_in_by_email_on_another_device()
    {
        string first;
        using (var game = new VelmoraApp(Folders))
        {
            game.LoadLoader();
            AcceptTerms();
            first = Player;
            OpenMenu();
            Press("Account");
            WaitFor<AccountSettingsPanel>();
            Fill("Name", "eva");
            Fill("you@example.com", "eva@example.com");
            Fill("Leave empty to keep it", "wheel of hers");
            Fill("The same again", "wheel of hers");
            Press("Save");
            Press("Yes");
            WaitFor<PvpGameSelectorPanel>();
        }
        App.Scenes.Load("Nothing", static () => { });
        Host.Step();
        using (var game = new VelmoraApp(new AppFolders(Path.Combine(Folders.Root, "other"))))
        {
            game.LoadLoader();
            AcceptTerms();
            var second = Player;
            Assert.NotEqual(first, second);
            OpenMenu();
            SignIn("eva@example.com", "horse of hers");
            Assert.True(
                Host.StepWhileWaiting(() => App.Scenes.All<Label>().Any(words => words.Text.StartsWith("Email and password do not match")))
            );
            Assert.Equal(second, Player);
            Host.StepFor(3);
            Fill("Password", "wheel of hers");
            Press("Sign in");
            Assert.True(Host.StepWhileWaiting(() => Player == first));
            WaitFor<PvpGameSelectorPanel>();
            OpenMenu();
            Host.StepFor(1);
            Assert.Contains(App.Scenes.All<Label>(), words => words.Text == "Eva");

            Press("Account");
            Press("Log out");
            Assert.True(Host.StepWhileWaiting(() => App.Scenes.All<Label>().Any(words => words.Text.Contains("eva@example.com"))));
            Press("Yes");
            Assert.True(Host.StepWhileWaiting(() => Player == second), "the device's own player is not back");
            WaitFor<SignupPanel>();
            Press("Play as a guest");
            WaitFor<PvpGameSelectorPanel>();
            Assert.Equal(second, Player);
        }
    }

    private void AddAddress()
    {
        OpenMenu();
        Press("Account");
        WaitFor<AccountSettingsPanel>();
        Fill("you@example.com", "eva@example.com");
        Fill("Leave empty to keep it", "wheel of hers");
        Fill("The same again", "wheel of hers");
        Press("Save");
        Press("Yes");
        WaitFor<PvpGameSelectorPanel>();
    }

    /// <summary>Signs in from the menu or from the sign-up screen.</summary>
    private void SignIn(string address, string password)
    {
        Press("I have an account");
        WaitFor<EmailSignInPanel>();
        Fill("E-mail", address);
        Fill("Password", password);
        Press("Sign in");
    }

    /// <summary>Logs out. The menu must be open.</summary>
    private void LogOut()
    {
        Press("Account");
        Press("Log out");
        Press("Yes");
        WaitFor<SignupPanel>();
    }

    private void ChangePasswordElsewhere(string account = "eva@example.com") =>
        Task.Run(async () =>
            {
                var client = new Nakama.Client(_server.Address, _server.ServerKey);
                var session = await client.AuthenticateEmailAsync(account, PasswordUtilities.SafePassword("wheel of hers"), create: false);
                var change = new ChangeUserDetailsRequest()
                    .SetNewPassword(PasswordUtilities.SafePassword("horse of hers"))
                    .SetCurrentPassword(PasswordUtilities.SafePassword("wheel of hers"));
                await client.RpcAsync(session, nameof(ChangeUserDetailsRequest), change.JSONString);
            })
            .GetAwaiter()
            .GetResult();

    /// <summary>The device id must not sign the player in without asking, because the account could then be lost.</summary>
    [Theory]
    [InlineData(true, true)]
    [InlineData(true, false)]
    [InlineData(false, true)]
    public void A_player_signed_out_by_a_password_change_is_asked_to_sign_in(bool whilePlaying, bool withAccount)
    {
        using var games = new Subscriptions();
        var game = new VelmoraApp(Folders).In(games);
        game.LoadLoader();
        AcceptTerms();
        var player = Player;
        AddAddress();
        if (whilePlaying)
        {
            // The socket reports the change without a call.
            ChangePasswordElsewhere();
        }
        else
        {
            Close();
            ChangePasswordElsewhere();
            new VelmoraApp(Folders).In(games).LoadLoader();
            WaitFor<QueryAlertPopup>();
            // The player closes the game to look up the password.
            Close();
            new VelmoraApp(Folders).In(games).LoadLoader();
        }
        void Close()
        {
            games.Dispose();
            App.Scenes.Load("Nothing", static () => { });
            Host.Step();
        }

        WaitFor<QueryAlertPopup>();
        Host.StepFor(0.6);
        Host.Tap(Shown<QueryAlertPopup>()!.Node.FindChild<RaisedButton>()!.Node);
        WaitFor<SignupPanel>();
        if (withAccount)
        {
            SignIn("eva@example.com", "horse of hers");
            Assert.True(Host.StepWhileWaiting(() => Player == player));
        }
        else
        {
            Press("Play as a guest");
            WaitFor<Welcome>();
            Assert.NotEqual(player, Player);
        }
        Assert.True(Host.StepWhileWaiting(() => NakamaSender.GetService()?.socketConnected == true));
        Assert.True(Host.StepWhileWaiting(() => !VelmoraPrefs.Store.Has("loggedOut") || VelmoraPrefs.Store.GetInt("loggedOut") == 0));
    }

    private void SignUpElsewhere(string account) =>
        Task.Run(async () =>
            {
                var client = new Nakama.Client(_server.Address, _server.ServerKey);
                var session = await client.AuthenticateDeviceAsync("elsewhere");
                var change = new ChangeUserDetailsRequest()
                    .SetUserName(account)
                    .SetNewPassword(PasswordUtilities.SafePassword("wheel of hers"));
                await client.RpcAsync(session, nameof(ChangeUserDetailsRequest), change.JSONString);
            })
            .GetAwaiter()
            .GetResult();

    [Fact]
    public void After_a_log_out_a_new_player_can_start_and_the_old_one_can_return_by_email()
    {
        using var games = new Subscriptions();
        new VelmoraApp(Folders).In(games).LoadLoader();
        AcceptTerms();
        var eva = Player;
        AddAddress();
        Press("Menu");
        LogOut();

        games.Dispose();
        App.Scenes.Load("Nothing", static () => { });
        Host.Step();
        new VelmoraApp(Folders).In(games).LoadLoader();
        WaitFor<SignupPanel>();
        Press("Play as a guest");
        AcceptTerms();
        var guest = Player;
        Assert.NotEqual(eva, guest);

        OpenMenu();
        SignIn("eva@example.com", "wheel of hers");
        Assert.True(Host.StepWhileWaiting(() => Player == eva));
        WaitFor<PvpGameSelectorPanel>();
        OpenMenu();
        LogOut();
        Assert.Equal(guest, Player);
    }

    /// <summary>The device can sign Eva in without a password, but must not do so for the next player.</summary>
    [Fact]
    public void Playing_as_a_guest_after_a_log_out_starts_a_new_account()
    {
        using var game = new VelmoraApp(Folders);
        game.LoadLoader();
        AcceptTerms();
        var eva = Player;
        AddAddress();
        Press("Menu");
        LogOut();

        SignUpElsewhere("ben@example.com");
        SignIn("ben@example.com", "wheel of hers");
        Assert.True(Host.StepWhileWaiting(() => Player != eva));
        Assert.True(Host.StepWhileWaiting(() => Shown<VelmoraLoader>() == null && Shown<Welcome>() != null));
        ChangePasswordElsewhere("ben@example.com");
        WaitFor<QueryAlertPopup>();
        Host.StepFor(0.6);
        Host.Tap(Shown<QueryAlertPopup>()!.Node.FindChild<RaisedButton>()!.Node);
        WaitFor<SignupPanel>();
        Press("Play as a guest");

        Assert.True(Host.StepWhileWaiting(() => Player == eva));
        WaitFor<SignupPanel>();
        Press("Play as a guest");
        WaitFor<Welcome>();
        Assert.NotEqual(eva, Player);
    }

    /// <summary>The loading screen cannot show questions.</summary>
    [Fact]
    public void A_sign_in_on_another_device_during_loading_is_reported_later()
    {
        using var game = new VelmoraApp(Folders);
        game.LoadLoader();
        AcceptTerms();
        Host.Background(1000);
        Assert.True(Host.StepWhileWaiting(() => Shown<VelmoraLoader>() != null && Shown<PvpGameSelectorPanel>() == null));
        Assert.True(Host.StepWhileWaiting(() => NakamaSender.GetService() is { socketConnected: true }));
        PlayElsewhere();
        // The message arrives just before the socket closes. No frame has run yet.
        Assert.True(SpinWait.SpinUntil(() => !NakamaSender.GetService()!.socketConnected, TimeSpan.FromSeconds(30)));
        Assert.Null(Shown<MainSceneLoader>());

        WaitFor<PvpGameSelectorPanel>();
        // The message stays the only one of its kind, and returns after another screen has opened.
        NakamaSender.GetService()!.TellOfOtherDevice();
        for (var i = 0; i < 2; i++)
        {
            Host.StepFor(2);
            Assert.StartsWith(
                "Your account has been logged into on another device.",
                Assert.Single(App.Scenes.All<QueryAlertPopup>()).Text
            );
            App.Scenes.All<MainSceneLoader>().Single().ShowFirstPanel();
        }
    }

    private void ForgetSessions()
    {
        using var database = new Microsoft.Data.Sqlite.SqliteConnection(
            $"Data Source={Path.Combine(Folders.Root, "server", "game.db")};Pooling=False"
        );
        database.Open();
        using var forget = database.CreateCommand();
        forget.CommandText = "DELETE FROM session";
        Assert.True(forget.ExecuteNonQuery() > 0);
    }

    private Nakama.ISocket PlayElsewhere() =>
        Task.Run(async () =>
            {
                var client = new Nakama.Client(_server.Address, _server.ServerKey);
                var session = await client.AuthenticateDeviceAsync(Folders.DeviceId, create: false);
                Assert.Equal(Player, session.UserId);
                var socket = Nakama.Socket.From(client);
                await socket.ConnectAsync(session);
                return socket;
            })
            .GetAwaiter()
            .GetResult();

    /// <summary>The player is active on her phone when the computer at home wakes up or its session expires.</summary>
    [Theory]
    [InlineData("wakes", false)]
    [InlineData("signs in anew", false)]
    [InlineData("signs in anew", true)]
    public void An_automatic_reconnect_does_not_disconnect_the_device_in_use(string computer, bool somebodyIsThere)
    {
        using var game = new VelmoraApp(Folders);
        game.LoadLoader();
        AcceptTerms();
        var phone = PlayElsewhere();
        Assert.True(Host.StepWhileWaiting(() => Shown<QueryAlertPopup>() != null));

        if (computer == "wakes")
        {
            Host.Background(1000);
            Host.Step();
        }
        else
        {
            Host.Clock.SetCalendar(App.Clock.UtcNow.AddMinutes(2));
            if (somebodyIsThere)
                Host.Press(Key.Up);
            ForgetSessions();
            NakamaSender.GetService()!.Send(new LogEventRequest_PokePlayer());
        }
        Assert.True(Host.StepWhileWaiting(() => NakamaSender.GetService() is { socketConnected: true }));
        var givesWay = () => somebodyIsThere ? !phone.IsConnected : !NakamaSender.GetService()!.socketConnected;
        Assert.True(Host.StepWhileWaiting(givesWay, 20), "both go on, or the wrong one");
        Assert.Equal(somebodyIsThere, NakamaSender.GetService()!.socketConnected);
        Assert.Equal(!somebodyIsThere, phone.IsConnected);
        WaitFor<PvpGameSelectorPanel>();
        Host.StepFor(2);
        Assert.StartsWith("Your account has been logged into on another device.", Shown<QueryAlertPopup>()?.Text);
    }

    /// <summary>The lost session may be noticed by a call, by a token request or by the socket. The game continues in all cases.</summary>
    [Theory]
    [InlineData("call")]
    [InlineData("token")]
    [InlineData("socket")]
    public void A_guest_with_a_lost_session_gets_a_new_one_automatically(string noticedBy)
    {
        using var game = new VelmoraApp(Folders);
        game.LoadLoader();
        AcceptTerms();
        var (player, service) = (Player, NakamaSender.GetService()!);
        var port = _server.Address.Port;
        if (noticedBy == "socket")
            StopServer();
        ForgetSessions();
        var old = service.CurrentSession;
        if (noticedBy == "socket")
            _server = StartServer(port);
        else if (noticedBy == "call")
            service.Send(new LogEventRequest_PokePlayer());
        else
            _ = service.GetToken();

        Assert.True(
            Host.StepWhileWaiting(() => service.CurrentSession is { } now && now != old && service.socketConnected),
            "no new session"
        );
        var details = service.Ask(new AccountDetailsRequest());
        Assert.True(Host.StepWhileWaiting(() => details.IsCompleted));
        Assert.False(details.Result!.HasErrors);
        Assert.Equal(player, Player);
        Assert.NotNull(Shown<PvpGameSelectorPanel>());
    }

    [Fact]
    public void An_uploaded_photo_is_shown_at_once_and_after_a_restart()
    {
        bool PhotoShows() => App.Scenes.All<Avatar>().Any(face => face.Node.FindChild<TexturePicture>() is { Image: not null });

        var file = Path.Combine(Folders.Root, "me.png");
        var drawing = new Node("Me");
        drawing.Box.Size = new(300, 400);
        drawing.AddBox(Styles.Paper);
        Renderer.SavePng(file, 1, drawing);
        drawing.DestroyNow();
        using (var game = new VelmoraApp(Folders))
        {
            game.LoadLoader();
            AcceptTerms();
            OpenMenu();
            Press("Photo");
            WaitFor<ChangePhotoPanel>();
            Assert.False(PhotoShows());
            Shown<ChangePhotoPanel>()!.HandleImageSelected(file);
            Assert.True(Host.StepWhileWaiting(() => Shown<ImageUploadPanel>()?.Node.FindChild<TexturePicture>()?.Image != null));
            Press("Use this photo");
            Assert.True(Host.StepWhileWaiting(() => Shown<ImageUploadPanel>() == null && PhotoShows()));
        }
        App.Scenes.Load("Nothing", static () => { });
        Host.Step();
        using (var game = new VelmoraApp(Folders))
        {
            game.LoadLoader();
            WaitFor<PvpGameSelectorPanel>();
            OpenMenu();
            Assert.True(Host.StepWhileWaiting(PhotoShows));
        }
    }
}
