/*
 * Checks how a Wallet combines what the server reports with what the game has already spent or
 * shown. The currencies are static, so the constructor gives Coins a balance of 100 and Dispose
 * sets it back to 0. Server news arrives as a message through Push, as a
 * PlayerCurrencyUpdateSignal or as balances fetched from the server object. The expected numbers
 * fit one sum: Value is the last server balance minus the pending amount.
 */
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

    /// <summary>
    /// Hands a message straight to the static listener, which must be registered by then. The
    /// amount is the change and the balance is the total after it. The settled text goes into the
    /// JSON without quotes, so it has to be "true" or "false".
    /// </summary>
    private static void Push(string currency, int amount, int balance, string settled = "false") =>
        ScriptMessage_WalletUpdate.Listener!(
            new(
                RLObject.FromJson(
                    $$"""{"@class":".ScriptMessage","data":{"currency":"{{currency}}","amount":{{amount}},"balance":{{balance}},"reason":"test","settled":{{settled}}} }"""
                )!
            )
        );

    [Fact]
    public void Spending_lowers_the_balance_at_once()
    {
        var answers = new List<(bool, string?)>();
        Wallet.Coins.Withdraw(30, (ok, error) => answers.Add((ok, error)));
        Assert.Equal((70, 30), (Wallet.Coins.Value, Wallet.Coins.PendingAmount));
        // The server confirms the spending: its balance falls from 100 to 70 while the pending 30
        // go to 0, so the coins are not taken twice.
        Push("Coins", -30, 70);
        Assert.Equal((70, 0), (Wallet.Coins.Value, Wallet.Coins.PendingAmount));
        Wallet.Coins.Withdraw(70);
        Wallet.Coins.Withdraw(1, (ok, error) => answers.Add((ok, error)));
        Assert.Equal([(true, null), (false, "Not Enough Currency")], answers);
        Assert.Equal(0, Wallet.Coins.Value);
    }

    [Fact]
    public void An_award_is_added_when_a_screen_credits_it()
    {
        // The award is held back until a screen credits it: 150 less 50 pending still shows 100.
        Push("Coins", 50, 150);
        Push("Gems", 9, 9);
        Assert.Equal(100, Wallet.Coins.Value);
        Wallet.Coins.Credit(50);
        Assert.Equal((150, 0), (Wallet.Coins.Value, Wallet.Coins.PendingAmount));
    }

    [Fact]
    public void An_award_without_a_screen_is_added_at_once_unless_already_included()
    {
        Push("Coins", 20, 120, settled: "true");
        Assert.Equal(120, Wallet.Coins.Value);
        // An amount paid during the sign-in is already in the balances of the account.
        _signals.Fire(new PlayerCurrencyUpdateSignal(new Dictionary<Wallet.CurrencyType, int> { [Wallet.CurrencyType.Coins] = 150 }));
        // The sign-in has already brought the balance of 150 named here, so adding the 30 would
        // wrongly show 180.
        Push("Coins", 30, 150, settled: "true");
        Assert.Equal(150, Wallet.Coins.Value);
    }

    [Fact]
    public void An_award_unknown_to_the_server_is_added_and_reported()
    {
        var alerts = new List<string>();
        _signals.Subscribe<AlertSignal>(alert => alerts.Add(alert.Text));
        VelmoraPrefs.Store.Set("MismatchPopup", 1);
        // Hints get an unannounced credit too, but the only alert expected is the one for Coins.
        Wallet.Hints.Credit(1);
        Wallet.Coins.Credit(50);
        Assert.Equal(150, Wallet.Coins.Value);
        Assert.Equal(["Wallet Mismatch Currency Coins:\nPending-0\nCredit-50\nBalance-100"], alerts);
    }

    [Fact]
    public void Every_sign_in_resets_the_balances()
    {
        // These 10 coins are still pending at the sign-in. If they were kept, the new balance of
        // 40 would show as 30.
        Wallet.Coins.Withdraw(10);
        var shown = 0;
        void See(int value) => shown = value;
        Wallet.Coins.OnValueChanged += See;
        _signals.Fire(new PlayerCurrencyUpdateSignal(new Dictionary<Wallet.CurrencyType, int> { [Wallet.CurrencyType.Coins] = 40 }));
        Wallet.Coins.OnValueChanged -= See;
        Assert.Equal((40, 40), (Wallet.Coins.Value, shown));
    }

    /// <summary>A screen that credits an award late must not add it to a balance that includes it.</summary>
    [Fact]
    public void An_award_included_in_a_full_balance_is_not_added_again()
    {
        Push("Coins", 50, 150);
        // The full balance arrives while 50 coins still wait for their screen. Value rises to 150
        // at once, and the late Credit(50) must do nothing. The award of 7 then shows that later
        // credits count again.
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

    /// <summary>For example the XP of a score that the server has refused.</summary>
    [Fact]
    public void An_award_that_the_server_never_reports_is_removed()
    {
        Wallet.Coins.Credit(10);
        Assert.Equal(110, Wallet.Coins.Value);
        _server.Balances = () => new { Coins = 100 };
        // The test does not ask for balances here; the wallet has to fetch them itself within two
        // seconds and drop the 10 coins.
        Host.StepFor(2);
        Assert.Equal(100, Wallet.Coins.Value);
    }
}
