namespace Velmora.Tests;

public class WalletTests : TestApp
{
    private readonly SignalBus _signals = new();
    private readonly StandInServer _server = new();
    private readonly Wallet _wallet;

    public WalletTests()
    {
        _signals.Declare<PlayerCurrencyUpdateSignal>();
        _signals.Declare<AlertSignal>();
        _wallet = new Wallet(_signals, _server);
        Set(Wallet.Coins, 100);
    }

    public override void Dispose()
    {
        _wallet.Dispose();
        Wallet.Coins.Take(0);
        base.Dispose();
    }

    private static void Set(Wallet.Currency currency, int balance)
    {
        currency.Take(balance);
    }

    private static void Push(string currency, int amount, int balance, string settled = "false") =>
        ScriptMessage_WalletUpdate.Listener!(
            new(
                RLObject.FromJson(
                    $$"""{"@class":".ScriptMessage","data":{"currency":"{{currency}}","amount":{{amount}},"balance":{{balance}},"reason":"test","settled":{{settled}}} }"""
                )!
            )
        );

    [Fact]
    public void A_spend_shows_at_once_and_the_server_confirms_it()
    {
        var answers = new List<(bool, string?)>();
        Wallet.Coins.Withdraw(30, (ok, error) => answers.Add((ok, error)));
        Assert.Equal((70, 30), (Wallet.Coins.Value, Wallet.Coins.PendingAmount));
        Push("Coins", -30, 70);
        Assert.Equal((70, 0), (Wallet.Coins.Value, Wallet.Coins.PendingAmount));
        Wallet.Coins.Withdraw(70);
        Wallet.Coins.Withdraw(1, (ok, error) => answers.Add((ok, error)));
        Assert.Equal([(true, null), (false, "Not Enough Currency")], answers);
        Assert.Equal(0, Wallet.Coins.Value);
    }

    [Fact]
    public void An_award_lands_when_a_screen_lets_it()
    {
        Push("Coins", 50, 150);
        Push("Gems", 9, 9);
        Assert.Equal(100, Wallet.Coins.Value);
        Wallet.Coins.Credit(50);
        Assert.Equal((150, 0), (Wallet.Coins.Value, Wallet.Coins.PendingAmount));
    }

    [Fact]
    public void What_no_screen_lets_land_counts_at_once_unless_the_balance_has_it()
    {
        Push("Coins", 20, 120, settled: "true");
        Assert.Equal(120, Wallet.Coins.Value);
        // Paid while the player signed in: the balances of the account came first.
        _signals.Fire(new PlayerCurrencyUpdateSignal(new Dictionary<Wallet.CurrencyType, int> { [Wallet.CurrencyType.Coins] = 150 }));
        Push("Coins", 30, 150, settled: "true");
        Assert.Equal(150, Wallet.Coins.Value);
    }

    [Fact]
    public void An_award_that_the_server_does_not_know_lands_and_is_reported()
    {
        var alerts = new List<string>();
        _signals.Subscribe<AlertSignal>(alert => alerts.Add(alert.Text));
        VelmoraPrefs.Store.Set("MismatchPopup", 1);
        Wallet.Hints.Credit(1);
        Wallet.Coins.Credit(50);
        Assert.Equal(150, Wallet.Coins.Value);
        Assert.Equal(["Wallet Mismatch Currency Coins:\nPending-0\nCredit-50\nBalance-100"], alerts);
    }

    [Fact]
    public void Every_sign_in_sets_the_balances_anew()
    {
        Wallet.Coins.Withdraw(10);
        var shown = 0;
        void See(int value) => shown = value;
        Wallet.Coins.OnValueChanged += See;
        _signals.Fire(new PlayerCurrencyUpdateSignal(new Dictionary<Wallet.CurrencyType, int> { [Wallet.CurrencyType.Coins] = 40 }));
        Wallet.Coins.OnValueChanged -= See;
        Assert.Equal((40, 40), (Wallet.Coins.Value, shown));
    }

    /// <summary>Whoever holds an award for a while must not add it to a balance that has it already.</summary>
    [Fact]
    public void An_award_that_came_with_the_whole_balance_lands_only_once()
    {
        Push("Coins", 50, 150);
        _wallet.TakeServerBalances();
        _server.Balances = () => new { Coins = 150 };
        Host.StepFor(0.2);
        Assert.Equal(150, Wallet.Coins.Value);
        Wallet.Coins.Credit(50);
        Assert.Equal(150, Wallet.Coins.Value);
        Push("Coins", 7, 157);
        Wallet.Coins.Credit(7);
        Assert.Equal(157, Wallet.Coins.Value);
    }

    /// <summary>A score that is refused: its XP has landed already.</summary>
    [Fact]
    public void What_the_server_never_reports_does_not_stay()
    {
        Wallet.Coins.Credit(10);
        Assert.Equal(110, Wallet.Coins.Value);
        _server.Balances = () => new { Coins = 100 };
        Host.StepFor(2);
        Assert.Equal(100, Wallet.Coins.Value);
    }
}
