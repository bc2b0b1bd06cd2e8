/*
 * Drives a long random series of purchases through a game, a faulty line and a server process, and
 * keeps its own account of the balances. Launch and Kill control the server, Begin and End the
 * game, and both can be restarted while the files, secrets and preferences stay. Choose returns a
 * purchase as its balance change and an action that can be started again after a failure. The main
 * loop starts the action, may cause a fault, repeats until it succeeds and books the change once.
 * The game connects to the port of _line, not to the server's own.
 */
using System.Diagnostics;
using System.Globalization;
using Microsoft.Data.Sqlite;

namespace Velmora.Tests;

/// <summary>
/// Buys on the real screens from a real server, while the connection breaks and server and game are killed at random. Each purchase must
/// be charged and delivered once, and the balances must match the server's. VELMORA_PURCHASES sets the number of purchases.
/// </summary>
public class BalanceTests : TestApp
{
    private const int Plenty = 1_000_000;

    /// <summary>
    /// This order of coins, gems and replays is also used by the change arrays, the expected
    /// balances and the SQL statements, so they must be changed together.
    /// </summary>
    private static readonly Wallet.Currency[] Shown = [Wallet.Coins, Wallet.Gems, Wallet.Replays];

    /// <summary>
    /// The settings are static and shared with other tests, so Dispose puts the old ones back.
    /// </summary>
    private readonly NakamaSettings _settingsBefore = NakamaSettings.Instance;
    /// <summary>
    /// Kept outside the game's scope, so that a restarted game signs in as the same player.
    /// </summary>
    private readonly MemorySecrets _secrets = new();
    /// <summary>
    /// Printed in the failure messages, because it decides the purchases and the faults.
    /// </summary>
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
        // Port 0 lets the system choose a free port. Later launches reuse that port, since _line
        // keeps pointing to it.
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
        _server = Process.Start(
            new ProcessStartInfo("dotnet", [program, "--port", $"{port}", "--data", ServerFolder])
            {
                RedirectStandardOutput = true,
                // A killed process would leave its debugger sockets behind.
                Environment = { ["DOTNET_EnableDiagnostics"] = "0" },
            }
        )!;
        // Waits for the server's first line of output; null means that the process ended without
        // one. The address is the third piece when the line is split at spaces and commas, and its
        // port is the one really in use.
        var line = _server.StandardOutput.ReadLine() ?? throw new InvalidOperationException("The server did not start.");
        return new Uri(line.Split(' ', ',')[2]).Port;
    }

    private void Kill()
    {
        _server.Kill();
        // The process must be gone before the next launch can use the same port and database.
        _server.WaitForExit();
        _server.Dispose();
    }

    /// <summary>Starts the game and signs in.</summary>
    private void Begin()
    {
        // Sign-in runs on a good line, and connections left from the previous game are cut.
        _line.Bad = false;
        _line.Cut();
        _app = new Scope(
            null,
            CorvantaFrameworkInstaller.InstallBindings,
            bindings => VelmoraApp.BindPlatform(bindings, Folders, _secrets),
            AppInstaller.InstallBindings,
            bindings => bindings.Instance<IPreferences>(Prefs)
        );
        NakamaSender.Init((NakamaService)_app.Get<IService>());
        _app.Get<IConnectionManager>();
        _ = _app.Get<IService>().Connect();
        Assert.True(Host.StepWhileWaiting(() => _app.Get<ILocalUser>().initComplete), $"seed {_seed}: no sign-in");
        _main = MainScene.Open(_app);
        // The store and the decorations are loaded from here on.
        _app.Get<IConfigLoader>().RequiredConfigList([]);
        Assert.True(Host.StepWhileWaiting(() => _app.Get<ZingwellStore>().initComplete && _app.Get<DecorationsManager>().initComplete));
    }

    private void End()
    {
        // The main scene's scope was opened from the app's scope, so it is disposed first. It is
        // null if sign-in failed before the scene was opened.
        _main?.Dispose();
        _app.Dispose();
        App.Scenes.Load("Nothing", static () => { });
        Host.Step();
    }

    public override void Dispose()
    {
        // Kill the server first, so that it never outlives a failed test.
        Kill();
        End();
        _line.Dispose();
        NakamaSettings.Instance = _settingsBefore;
        base.Dispose();
    }

    /// <summary>
    /// Opens the server's database file directly and returns the first value of the result. Without
    /// pooling the file is released as soon as the connection is disposed, so it does not stay open
    /// beside the server.
    /// </summary>
    private object? Query(string sql)
    {
        using var database = new SqliteConnection($"Data Source={ServerFolder}/game.db;Pooling=False");
        database.Open();
        using var command = database.CreateCommand();
        command.CommandText = sql;
        return command.ExecuteScalar();
    }

    private static int[] Balances => [.. Shown.Select(currency => currency.Value)];

    [Fact]
    public void Each_purchase_is_charged_and_delivered_once_despite_failures()
    {
        var purchases = int.Parse(Environment.GetEnvironmentVariable("VELMORA_PURCHASES") ?? "1000", CultureInfo.InvariantCulture);
        // The first run of the game only creates the player, since the update below needs an
        // existing row. The server is stopped during the update and reads the new balances when it
        // starts again.
        Begin();
        End();
        Kill();
        Query($"UPDATE player SET coins = {Plenty}, gems = {Plenty}, replay_tokens = {Plenty}");
        Launch(_port);
        Begin();
        int[] expected = [Plenty, Plenty, Plenty];
        Assert.Equal(expected, Balances);

        for (var i = 0; i < purchases; i++)
        {
            // No player taps faster.
            Host.StepFor(0.5);
            var (change, begin) = Choose();
            // Null while the purchase runs, then true for success or false for failure.
            bool? bought = null;
            _line.Bad = _random.Next(3) == 0;
            begin(success => bought = success);
            // Calculated before any fault, so that a purchase counts once however often it is
            // tried. A replay turns 1,000,000 tokens into 999,999.
            var after = expected.Zip(change, (balance, by) => balance + by).ToArray();
            // Of 60 equally likely numbers, 0 kills the server, 1 kills the game, 2 to 14 cut the
            // line and the other 45 cause no extra fault.
            switch (_random.Next(60))
            {
                case 0:
                    // The condition is never true, so this only lets a short random time pass, and
                    // the kill hits the purchase at different stages.
                    Host.StepWhileWaiting(() => false, _random.NextDouble() * 0.02);
                    Kill();
                    Launch(_port);
                    break;
                case 1:
                    // The game is killed during a purchase, which must then be complete or not done at all.
                    Host.StepWhileWaiting(() => false, _random.NextDouble() * 0.02);
                    // The killed game may never call back, which would leave bought at null and
                    // the loop below waiting. It then becomes false, so the purchase is started
                    // again; a success already reported is kept.
                    End();
                    Begin();
                    Assert.True(
                        Balances.SequenceEqual(expected) || Balances.SequenceEqual(after),
                        $"seed {_seed}, purchase {i}: "
                            + $"[{string.Join(' ', Balances)}] instead of [{string.Join(' ', expected)}] or [{string.Join(' ', after)}]"
                    );
                    // Try again: the purchase must be delivered and charged once.
                    bought ??= false;
                    break;
                case < 15:
                    // Stops waiting early if the purchase ends, so the cut can also come just
                    // after it.
                    Host.StepWhileWaiting(() => bought != null, _random.NextDouble() * 0.01);
                    _line.Cut();
                    break;
            }
            while (true)
            {
                Assert.True(
                    Host.StepWhileWaiting(() => bought != null),
                    $"seed {_seed}: purchase {i} ({string.Join(' ', change)}) does not end"
                );
                if (bought == true)
                    break;
                // Try again after a failure.
                Host.StepFor(0.5);
                bought = null;
                _line.Bad = _random.Next(3) == 0;
                begin(success => bought = success);
            }
            expected = after;
            // The balances are compared after purchases 0, 20, 40 and so on. A wrong charge in
            // between stays visible, because expected keeps adding up.
            if (i % 20 != 0)
                continue;
            // Awards are credited by now, and missed balances are loaded after the reconnect.
            _line.Bad = false;
            Host.StepFor(4);
            Assert.True(
                Host.StepWhileWaiting(() => expected.SequenceEqual(Balances), 60),
                $"seed {_seed}, purchase {i}: [{string.Join(' ', Balances)}] instead of "
                    + $"[{string.Join(' ', expected)}], the server has [{Query("SELECT coins || ' ' || gems || ' ' || replay_tokens FROM player WHERE id NOT IN (SELECT player FROM robot)")}]"
            );
        }
        // A fresh game has to load the balances from the server, so the last check does not rest
        // on values kept in memory.
        End();
        Begin();
        Assert.Equal(expected, Balances);
    }

    /// <summary>Returns a random purchase: how it changes the balances, and how to do it on its screen.</summary>
    private (int[] Change, Action<Action<bool>> Begin) Choose()
    {
        // Decorations unlocked by a video are left out, as they change no balance.
        var decorations = _app.Get<DecorationsManager>()
            .GetDecorationConfigs(DecorationCategory.all, includeLocked: true)
            .Where(item => item.IsPurchaseable && item.unlockType != UnlockType.video)
            .ToList();
        // Of ten numbers, 0 to 3 use a replay, 4 to 8 buy a pack and 9 buys a decoration. Without
        // a decoration to buy only nine are drawn, so the last case cannot be reached with an
        // empty list.
        return _random.Next(decorations.Count > 0 ? 10 : 9) switch
        {
            < 4 => Replay(),
            < 9 => BuyPack(),
            _ => BuyDecoration(decorations[_random.Next(decorations.Count)]),
        };
    }

    private (int[], Action<Action<bool>>) Replay()
    {
        // The id is made once per purchase, outside the action, so a repeated attempt sends the
        // same round and can be recognized as the same replay.
        var round = new Dictionary<string, object?> { ["round"] = Guid.NewGuid().ToString() };
        return (
            [0, 0, -1],
            ended =>
                _main!
                    .Get<CurrencyGateWidget>()
                    .Withdraw(
                        Wallet.Replays,
                        1,
                        (paid, _) => ended(paid),
                        new RelaycastSender("LogEventRequest").addParameter("eventKey", "ReplayMinigame").addParameter("params", round)
                    )
        );
    }

    private (int[], Action<Action<bool>>) BuyPack()
    {
        var packs = _app.Get<ZingwellStore>().GetProducts<ReplayPack>().ToList();
        var pack = packs[_random.Next(packs.Count)];
        // A pack of 3 replays for 50 coins gives [-50, 0, 3]; one paid in gems changes the second
        // number instead.
        return (
            pack.currencyType == Wallet.CurrencyType.Coins ? [-pack.cost, 0, pack.amount] : [0, -pack.cost, pack.amount],
            ended =>
            {
                // _main is read when the action runs, so a repeat after a restart uses the new
                // game's scene. Each attempt gets its own tile, which is disposed once the result
                // is known.
                var tile = _main!.Get<ZingwellProductWidget.Factory>().Create(_main!.Get<MainCanvases>().PanelCanvas);
                tile.product = pack;
                tile.NotifyOnPurchaseFinished(
                    (bought, _) =>
                    {
                        ended(bought);
                        tile.Dispose();
                    }
                );
                tile.Node.FindChild<RaisedButton>()!.Click.OnPointerClick(null);
            }
        );
    }

    private (int[], Action<Action<bool>>) BuyDecoration(DecorationsManager.Decoration item)
    {
        return (
            item.Currency == Wallet.Coins ? [-item.unlockValue, 0, 0] : [0, -item.unlockValue, 0],
            ended =>
            {
                // After a restart the decoration may already be owned.
                item = _app.Get<DecorationsManager>().GetDecoration(item.key)!;
                if (item.IsUnlocked)
                {
                    // Reported as bought without a new charge. The balance check then proves that
                    // the earlier attempt was paid.
                    ended(true);
                    return;
                }
                var ticket = _main!.Get<DecorationListItem_Checkout.Factory>().Create(_main!.Get<MainCanvases>().PanelCanvas);
                ticket.SetData(item);
                void End(bool bought)
                {
                    ticket.Dispose();
                    ended(bought);
                }
                // The signal's content is ignored, which works because only one purchase runs at a
                // time.
                _main!.Signals.Subscribe<DecorationPurchasedSignal>(_ => End(true)).In(ticket.UntilRebound);
                // Only a connection error counts as a failure to repeat. Another alert leaves the
                // purchase open, and the main loop then reports that it does not end.
                _main!
                    .Signals.Subscribe<AlertSignal>(alert =>
                    {
                        if (alert.Text.StartsWith("Connection error."))
                            End(false);
                    })
                    .In(ticket.UntilRebound);
                // The button with an amount is the one that pays; Single fails the test if there
                // is not exactly one.
                ticket.Node.FindChildren<RaisedButton>().Single(slab => slab.Amount != null).Click.OnPointerClick(null);
            }
        );
    }
}
