/*
 * Checks that the coin counter in the currency bar agrees with the wallet while awards are
 * animated, and that the bar appears at the right height over the screens that ask for it. The
 * constructor gives the wallet 100 coins with nothing pending and opens a root panel, and the
 * tests then move a simulated clock with the Host step calls. Award plays the part of a server
 * grant plus the signal that starts the animation. Wallet.Coins is static, so the constructor has
 * to set its values anew before a test can count on them.
 */
namespace Velmora.Tests;

public class CurrencyBarTests : StageTests
{
    /// <summary>
    /// Field initialisers run before the base constructor, so this substitute exists whenever the
    /// base class calls Bind.
    /// </summary>
    private readonly IIQXPManager _levels = Substitute.For<IIQXPManager>();
    private readonly CurrencyBar _bar;
    private readonly IAppPanel _panel;

    public CurrencyBarTests()
    {
        _bar = Main.Get<CurrencyBar>();
        _panel = Screens.SetRootPanelGeneric<SignupPanel>(animate: false);
        Wallet.Coins.LastServerValue = 100;
        Wallet.Coins.PendingAmount = 0;
        // Switching the node off and on after the wallet is set makes the bar start from these
        // values. The last-level test repeats this after it changes its stubs.
        _bar.Node.On = false;
        _bar.Node.On = true;
        Host.Step();
    }

    protected override void Bind(Bindings bindings)
    {
        Player.iq = 3;
        _levels.XPDeltaForIq(0).ReturnsForAnyArgs(100);
        bindings.Instance(_levels);
    }

    private CurrencyCounter Coins =>
        _bar.Node.FindChildren<CurrencyCounter>().Single(counter => counter.currencyType == Wallet.CurrencyType.Coins);

    /// <summary>
    /// Raises the pending amount and the server value together, so the visible balance must not
    /// move yet. With 100 coins and an award of 25, the server value is 125, 25 is pending, and
    /// Value is expected to read 100 until the award is credited.
    /// </summary>
    private void Award(int amount)
    {
        // The server has granted the award, and a screen credits it.
        Wallet.Coins.PendingAmount += amount;
        Wallet.Coins.LastServerValue += amount;
        Signals.Fire(new AnimateCurrencySignal(Wallet.CurrencyType.Coins, amount, null, true));
    }

    [Theory]
    [InlineData(0.5, 125)]
    [InlineData(1.5, 125)]
    [InlineData(10, 125)]
    public void An_award_is_credited_once_even_if_its_screen_closes_early(double closed, int balance)
    {
        Award(25);
        Host.StepFor(0.4);
        Assert.Equal((100, 100), (Wallet.Coins.Value, Coins.CounterValue));
        // The 0.4 seconds already stepped are subtracted, so the screen closes exactly the given
        // time after the award. At 0.5 the award is not credited yet at the last check and closing
        // must credit it. At 10 closing must not add a second 25.
        Host.StepFor(closed - 0.4);
        Signals.Fire(new PanelClosedSignal());
        Assert.Equal((balance, balance), (Wallet.Coins.Value, Coins.CounterValue));
        Host.StepFor(5);
        Assert.Equal((balance, balance), (Wallet.Coins.Value, Coins.CounterValue));
    }

    [Theory]
    [InlineData(false, "40/100")]
    [InlineData(true, "1,240")]
    public void The_last_level_shows_no_next_level(bool isLast, string words)
    {
        // Bind makes every level 100 XP wide. Level 3 starts at 1200, so 1240 XP shows 40/100,
        // while the last level shows the whole total.
        Player.xp.Returns(1240);
        _levels.XPTotalForIq(3).Returns(1200);
        _levels.IsLast(3).Returns(isLast);
        _bar.Node.On = false;
        _bar.Node.On = true;
        Host.Step();
        Assert.Equal(words, _bar.Node.FindChild<XPwidget>(true)!._xpProgressLabel!.Text);
    }

    [Fact]
    public void The_counter_follows_every_change_of_the_balance()
    {
        Wallet.Coins.Withdraw(30);
        Assert.Equal(70, Coins.CounterValue);
        Award(25);
        Host.StepFor(0.5);
        // The pushed balance fits the steps before it: 70 after the withdrawal, plus the award of
        // 25, plus 5, is 100.
        Server.Push<ScriptMessage_WalletUpdate>(
            new
            {
                currency = 1,
                balance = 100,
                amount = 5,
                settled = true,
            }
        );
        Host.StepFor(5);
        Assert.Equal((100, 100), (Wallet.Coins.Value, Coins.CounterValue));
    }

    [Fact]
    public void Overlapping_awards_in_two_counters_are_each_credited_once()
    {
        var other = new Node("Other", _panel.gameObject);
        other.Put("Landing", 0, 0, 10, 10).Add<CanvasLayer>();
        // The node stays off until the counter has its currency, label and injected services, so
        // it isn't enabled half set up.
        other.On = false;
        var counter = other.Add<CurrencyCounter>();
        counter.currencyType = Wallet.CurrencyType.Coins;
        counter.CounterText = other.Add<Label>();
        Main.Inject(other);
        other.On = true;
        Award(10);
        Host.StepFor(0.5);
        Award(7);
        Host.StepFor(0.2);
        // A spend is announced while both awards may still be in flight. The end value is 100 + 10
        // + 7 - 1 = 116; if both counters credited the awards, it would be 133.
        Signals.Fire(new AnimateCurrencySignal(Wallet.CurrencyType.Coins, -1, null, false));
        Wallet.Coins.Withdraw(1);
        Host.StepFor(6);
        Assert.Equal((116, 116, 116), (Wallet.Coins.Value, Coins.CounterValue, counter.CounterValue));
        Assert.Equal("116", Coins.CounterText.Text);
    }

    [Fact]
    public void The_bar_is_above_the_highest_screen_that_requests_it()
    {
        Node Source(int order)
        {
            var node = new Node("Source", _panel.gameObject);
            node.Add<CanvasLayer>().Order = order;
            return node;
        }
        // The bar takes the highest active source's order plus one: 11 for order 10, then 6 once
        // that source is off. The source at -1 gets a request object, but the bar stays hidden.
        var (low, high, below) = (Source(5), Source(10), Source(-1));
        Assert.NotNull(_bar.RequestDisplayCurrencyBar(below, false));
        Assert.False(Shown());
        _bar.RequestDisplayCurrencyBar(low, false);
        _bar.RequestDisplayCurrencyBar(high, true);
        Assert.Equal(11, Order());
        high.On = false;
        Assert.Equal(6, Order());
        Assert.True(Shown());
        // A source that is switched off gets no request, so it can't bring the bar back.
        Assert.Null(_bar.RequestDisplayCurrencyBar(high, false));
        low.Destroy();
        Assert.False(Shown());

        Signals.Fire(new AnimateCurrencySignal(Wallet.CurrencyType.Coins, 0, null, false));
        Assert.False(Shown());
        Award(25);
        Assert.True(Shown());
        Host.StepFor(2.1);
        Assert.False(Shown());

        int Order() => _bar.Node.Get<CanvasLayer>()!.Order;
        // Asking this moves the clock by 0.3 seconds to let a fade finish, so the number of calls
        // affects the timing of the steps after them.
        bool Shown()
        {
            Host.StepFor(0.3);
            return _bar.Node.Get<OpacityGroup>()!.Alpha > 0.99f;
        }
    }

    [Fact]
    public void An_award_covers_only_the_header_of_the_page()
    {
        var page = Screens.SetRootPanelGeneric<PvpGameSelectorPanel>(animate: false).Node;
        Host.StepFor(1);
        Award(25);
        Host.StepFor(0.3);
        var (plate, own, tabs) = (OnScreen(_bar.Node, "Plate"), OnScreen(page, "Coins"), OnScreen(page, "Tabs"));
        // Y grows upwards. The plate must enclose the page's own coin display on all four sides,
        // yet end above the tabs.
        Assert.True(plate.X < own.X && own.Right < plate.Right && plate.Y < own.Y && own.Top < plate.Top);
        Assert.True(tabs.Top < plate.Y);
        // A bar that the page requests itself is placed where the page has left room.
        _bar.RequestDisplayCurrencyBar(page, false);
        Assert.True(OnScreen(_bar.Node, "Plate").Top < own.Y);

        static Area OnScreen(Node within, string name)
        {
            // Takes the first component whose node has the name, then converts two opposite
            // corners to world space so that areas under different parents can be compared.
            var part = within.FindChildren<Component>().First(part => part.Node.Name == name).Node;
            var (low, high) = (part.ToWorld(part.Box.Area.Min), part.ToWorld(new(part.Box.Area.Right, part.Box.Area.Top)));
            return new(low.X, low.Y, high.X - low.X, high.Y - low.Y);
        }
    }
}
