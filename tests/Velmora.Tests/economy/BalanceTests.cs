using System.Diagnostics;
using System.Globalization;
using Microsoft.Data.Sqlite;

namespace Velmora.Tests;

/// <summary>
/// The real screens before a real server, over a line that breaks off, while the server and the game are killed at random:
/// whatever is bought is paid and given once, and the shown balances are the server's. Set VELMORA_PURCHASES to run it longer.
/// </summary>
public class BalanceTests : TestApp
{
    private const int Plenty = 1_000_000;

    private static readonly Wallet.Currency[] Shown = [Wallet.Coins, Wallet.Gems, Wallet.Replays];

    private readonly NakamaSettings _settingsBefore = NakamaSettings.Instance;
    private readonly MemorySecrets _secrets = new();
    private readonly int _seed = Random.Shared.Next();
    private readonly Random _random;
    private readonly BadLine _line;
    private readonly int _port;
    private Process _server = null!;
    private Scope? _main;
    private Scope _app = null!;

    public BalanceTests()
    {
        _random = new(_seed);
        _port = Launch(0);
        _line = new(_port, _seed) { Bad = false };
        NakamaSettings.Instance = new()
        {
            useCustomClientSettings = true,
            customClientSettings = new("127.0.0.1", "http", _line.Port, File.ReadAllText(Path.Combine(ServerFolder, "server.key"))),
        };
    }

    private string ServerFolder => Path.Combine(Folders.Root, "server");

    private int Launch(int port)
    {
        var program = Path.Combine(AppContext.BaseDirectory, "Velmora.Server.dll");
        _server = Process.Start(new ProcessStartInfo("dotnet", [program, "--port", $"{port}", "--data", ServerFolder])
        {
            RedirectStandardOutput = true,
        })!;
        var line = _server.StandardOutput.ReadLine() ?? throw new InvalidOperationException("The server did not start.");
        return new Uri(line.Split(' ', ',')[2]).Port;
    }

    private void Kill()
    {
        _server.Kill();
        _server.WaitForExit();
        _server.Dispose();
    }

    /// <summary>The game starts, and has signed in.</summary>
    private void Begin()
    {
        _line.Bad = false;
        _line.Cut();
        _app = new Scope(
            null,
            CorvantaFrameworkInstaller.InstallBindings,
            bindings => VelmoraApp.BindPlatform(bindings, Folders, _secrets),
            AppInstaller.InstallBindings,
            bindings => bindings.Instance<IPreferences>(Prefs));
        NakamaSender.Init((NakamaService)_app.Get<IService>());
        _app.Get<IConnectionManager>();
        _ = _app.Get<IService>().Connect();
        Assert.True(Host.StepWhileWaiting(() => _app.Get<ILocalUser>().initComplete, 30), $"seed {_seed}: no sign-in");
        _main = MainScene.Open(_app);
        // The store and the wardrobe are open from here on.
        _app.Get<IConfigLoader>().RequiredConfigList([]);
        Assert.True(Host.StepWhileWaiting(() => _app.Get<ZingwellStore>().initComplete && _app.Get<DecorationsManager>().initComplete));
    }

    private void End()
    {
        _main?.Dispose();
        _app.Dispose();
        App.Scenes.Load("Nothing", static () => { });
        Host.Step();
    }

    public override void Dispose()
    {
        End();
        Kill();
        _line.Dispose();
        NakamaSettings.Instance = _settingsBefore;
        base.Dispose();
    }

    private static int[] Balances => [.. Shown.Select(currency => currency.Value)];

    [Fact]
    public void Whatever_happens_everything_is_paid_and_given_once()
    {
        var purchases = int.Parse(Environment.GetEnvironmentVariable("VELMORA_PURCHASES") ?? "1000", CultureInfo.InvariantCulture);
        Begin();
        End();
        Kill();
        using (var database = new SqliteConnection($"Data Source={ServerFolder}/game.db;Pooling=False"))
        {
            database.Open();
            var gift = database.CreateCommand();
            gift.CommandText = $"UPDATE player SET coins = {Plenty}, gems = {Plenty}, replay_tokens = {Plenty}";
            gift.ExecuteNonQuery();
        }
        Launch(_port);
        Begin();
        int[] expected = [Plenty, Plenty, Plenty];
        Assert.Equal(expected, Balances);

        for (var i = 0; i < purchases; i++)
        {
            // Nobody taps faster.
            Host.StepFor(0.5);
            var (change, begin) = Choose();
            var done = false;
            _line.Bad = _random.Next(3) == 0;
            begin(success => done = success);
            var after = expected.Zip(change, (balance, by) => balance + by).ToArray();
            switch (_random.Next(60))
            {
                case 0:
                    Host.StepWhileWaiting(() => false, _random.NextDouble() * 0.02);
                    Kill();
                    Launch(_port);
                    break;
                case 1:
                    // The game is killed in the middle of it: then all of it happened, or nothing.
                    Host.StepWhileWaiting(() => false, _random.NextDouble() * 0.02);
                    End();
                    Begin();
                    Assert.True(Balances.SequenceEqual(expected) || Balances.SequenceEqual(after),
                        $"seed {_seed}, purchase {i}: [{string.Join(' ', Balances)}] instead of [{string.Join(' ', expected)}] or [{string.Join(' ', after)}]");
                    expected = Balances;
                    continue;
                case < 15:
                    Host.StepWhileWaiting(() => done, _random.NextDouble() * 0.01);
                    _line.Cut();
                    break;
            }
            while (!done)
            {
                Assert.True(Host.StepWhileWaiting(() => done || _failed, 60), $"seed {_seed}: purchase {i} ({string.Join(' ', change)}) does not end");
                if (done) break;
                // Whoever hears nothing tries again.
                Host.StepFor(0.5);
                (_failed, _line.Bad) = (false, _random.Next(3) == 0);
                begin(success => done = success);
            }
            expected = after;
            if (i % 20 != 0) continue;
            // What was won has landed by then.
            Host.StepFor(4);
            Assert.True(expected.SequenceEqual(Balances),
                $"seed {_seed}, purchase {i}: [{string.Join(' ', Balances)}] instead of [{string.Join(' ', expected)}]");
        }
        End();
        Begin();
        Assert.Equal(expected, Balances);
    }

    private bool _failed;

    /// <summary>Something to buy: what it changes, and how it is done on its screen.</summary>
    private (int[] Change, Action<Action<bool>> Begin) Choose()
    {
        void Report(bool success, Action<bool> done)
        {
            _failed = !success;
            if (success) done(true);
        }

        var decorations = _app.Get<DecorationsManager>().GetDecorationConfigs(DecorationCategory.all, includeLocked: true)
            .Where(item => item.IsPurchaseable && item.unlockType != DecorationsManager.UnlockType.video).ToList();
        var canvas = _main!.Get<MainCanvases>().PanelCanvas;
        switch (_random.Next(decorations.Count > 0 ? 10 : 9))
        {
            case < 4:
                var gate = _main!.Get<CurrencyGateWidget>();
                var round = Guid.NewGuid().ToString();
                return ([0, 0, -1], done => gate.Withdraw(Wallet.Replays, 1, (paid, _) => Report(paid, done), new RelaycastSender("LogEventRequest")
                    .addParameter("eventKey", "ReplayMinigame").addParameter("source", "PVP").addParameter("params", new Dictionary<string, object?> { ["round"] = round })));
            case < 9:
                var packs = _app.Get<ZingwellStore>().GetProducts<ReplayPack>().ToList();
                var pack = packs[_random.Next(packs.Count)];
                var tile = _main!.Get<ZingwellProductWidget.Factory>().Create(canvas);
                tile.product = pack;
                Action<bool> finish = _ => { };
                tile.NotifyOnPurchaseFinished((success, _) =>
                {
                    Report(success, finish);
                    if (success) tile.Dispose();
                });
                return (pack.currencyType == Wallet.CurrencyType.Coins ? [-pack.cost, 0, pack.amount] : [0, -pack.cost, pack.amount], done =>
                {
                    finish = done;
                    tile.Node.Below<Slab>()!.Click.OnPointerClick(null);
                });
            default:
                var item = decorations[_random.Next(decorations.Count)];
                var ticket = _main!.Get<DecorationListItem_Checkout.Factory>().Create(canvas);
                ticket.SetData(item);
                Action<bool> end = _ => { };
                _main!.Signals.Subscribe<DecorationPurchasedSignal>(signal =>
                {
                    if (signal.Decoration != item) return;
                    ticket.Dispose();
                    end(true);
                }).In(ticket.UntilRebound);
                _main!.Signals.Subscribe<AlertSignal>(alert =>
                {
                    if (alert.Text.StartsWith("Connection error.")) Report(false, end);
                }).In(ticket.UntilRebound);
                return (item.Currency == Wallet.Coins ? [-item.unlockValue, 0, 0] : [0, -item.unlockValue, 0], done =>
                {
                    end = done;
                    ticket.Node.AllBelow<Slab>().Single(slab => slab.Amount != null).Click.OnPointerClick(null);
                });
        }
    }
}
