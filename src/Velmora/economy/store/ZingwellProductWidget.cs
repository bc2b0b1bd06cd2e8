/*
 * Draws one store product and runs its purchase. A tap goes to Purchase, which lets the currency
 * gate check the balance, then to Buy, which asks the store, and both outcomes reach the listeners
 * through Finish. The gate and the store answer later, when the widget may be hidden, reset or
 * showing another product, so their callbacks compare the product they started with against the
 * current one. Button state guards against repeated taps: not interactable during the check and
 * just after a success, busy while the store works.
 */
namespace Velmora;

/// <summary>A product of the store with its buy button. It checks the balance, buys, and animates the price and the product.</summary>
public sealed class ZingwellProductWidget : AbstractInjectableWidget
{
    [WidgetPool("Store/ZingwellProductWidget", 4)]
    public sealed class Factory : WidgetFactory<ZingwellProductWidget>;

    public const float Width = 700,
        Height = 178;

    /// <summary>
    /// Seconds until the purchase has been animated. Taps before that are ignored, so that a double tap does not buy twice.
    /// </summary>
    private const double Landing = 1;
    private const float AlertTime = 2;

    private static readonly Rgba Pale = "#5C5480";

    [Inject]
    private readonly ZingwellStore _zingwellStore = null!;

    [Inject]
    private readonly SignalBus _signalBus = null!;

    [Inject]
    private readonly CurrencyGateWidget _currencyGateWidget = null!;

    [Inject(Optional = true)]
    private readonly ISoundManager? _soundManager = null;

    /// <summary>
    /// Kept when the product changes; emptied by Reset, after which listeners must register again.
    /// </summary>
    private readonly List<Action<bool, ZingwellProduct>> _purchasedFinishedCallbacks = [];
    private ZingwellProduct? _product;
    private SpritePicture _productImage = null!,
        _currencyImage = null!;
    /// <summary>
    /// Null in the upright layout, which has no room for them.
    /// </summary>
    private Label? _productName,
        _productDescription;
    private Label _productAmount = null!,
        _unavailableDisplay = null!;
    private RaisedButton _buyButton = null!;

    /// <summary>Offer to buy more when the balance is too low. If false, the player only gets a message.</summary>
    public bool promptOnMissingFunds { get; set; }

    public ZingwellProduct? product
    {
        get => _product;
        set
        {
            // May be set while the widget is hidden: Invalidate then does nothing, and OnShow
            // draws the product later.
            _product = value;
            Invalidate();
        }
    }

    /// <summary>The callback is called at the end of every purchase, also after a failure.</summary>
    public void NotifyOnPurchaseFinished(Action<bool, ZingwellProduct> callback) => _purchasedFinishedCallbacks.Add(callback);

    protected override void OnCreate() => _buyButton.Clicked += Purchase;

    protected override void OnShow()
    {
        // Both currencies are watched because the product, and with it the currency, can change
        // while the widget is shown.
        foreach (var currency in new[] { Wallet.Coins, Wallet.Gems })
        {
            currency.OnValueChanged += ShowWhetherAffordable;
            UntilHidden.Add(new Ending(() => currency.OnValueChanged -= ShowWhetherAffordable));
        }
        // Hiding cancels the timer that would enable the button again after a purchase, so that is
        // made up for here. A busy button is left alone, as its purchase is still running.
        if (!_buyButton.Busy)
            _buyButton.Interactable = true;
        Invalidate();
    }

    private void Invalidate()
    {
        if (!ActiveAndEnabled || _product is not { } shown)
            return;
        _productImage.Key = shown.shortCode;
        _productAmount.Text = $"x {shown.amount:N0}";
        if (_productName != null)
            _productName.Text = shown.name;
        if (_productDescription != null)
            _productDescription.Text = shown.description;
        // Every currency other than coins gets the gem icon.
        _currencyImage.Key = shown.currencyType == Wallet.CurrencyType.Coins ? "icons/coin-1" : "icons/gem-1";
        _buyButton.Amount!.Text = $"{shown.cost:N0}";
        // The argument is ignored; it is there so that the method can also handle OnValueChanged.
        ShowWhetherAffordable(0);
    }

    // Keep the button enabled when the balance is too low: a tap offers ways to get more.
    private void ShowWhetherAffordable(int _)
    {
        if (_product is not { } shown || Wallet.GetCurrency(shown.currencyType) is not { } currency)
            return;
        // If a balance of 300 does not cover the cost, the button turns Secondary and the text
        // reads "You have 300".
        var dear = !currency.CheckWithdraw(shown.cost);
        _buyButton.Kind = dear ? ButtonKind.Secondary : ButtonKind.Positive;
        _unavailableDisplay.Text = dear ? $"You have {currency.Value:N0}" : "";
    }

    public override void Reset()
    {
        // With the product gone, late answers from the gate or the store no longer match and leave
        // the reused widget alone.
        _product = null;
        _purchasedFinishedCallbacks.Clear();
        promptOnMissingFunds = false;
        _buyButton.Busy = false;
    }

    // ---- buying

    private void Purchase()
    {
        if (_product is not { } wanted || Wallet.GetCurrency(wanted.currencyType) is not { } currency)
            return;
        // Blocks a second tap while the gate, which may prompt the player, has not answered.
        _buyButton.Interactable = false;
        _currencyGateWidget.CheckOnly(
            currency,
            wanted.cost,
            promptOnMissingFunds,
            allowStorePanel: true,
            covered =>
            {
                if (_product != wanted)
                    return;
                // Enabled again for either outcome: Buy marks it busy at once, and after a refusal
                // the player can retry. With prompting on, the refusal carries no reason, so no
                // alert follows the prompt.
                _buyButton.Interactable = true;
                if (covered)
                    Buy(wanted, currency);
                else
                    Fail(wanted, promptOnMissingFunds ? null : new() { readableDescription = "Not Enough Currency" });
            },
            wanted.shortCode
        );
    }

    private void Buy(ZingwellProduct wanted, Wallet.Currency currency)
    {
        _buyButton.Busy = true;
        _zingwellStore.PurchaseProduct(
            wanted,
            _ =>
            {
                // Credit the purchase even if the player has left or the widget shows another product now.
                var here = _product == wanted && ActiveAndEnabled;
                // Without a visible button or picture to start from, null is passed as the origin.
                _currencyGateWidget.ShowPaid(currency, wanted.cost, here ? _buyButton.Node : null);
                var origin = here ? _productImage.Node : null;
                if (wanted is ReplayPack)
                    _signalBus.Fire(new AnimateCurrencySignal(Wallet.CurrencyType.ReplayToken, wanted.amount, origin, true));
                if (!here)
                    return;
                _soundManager?.PlayOneShot("purchase");
                // No longer busy, but still locked until the Landing time has passed.
                _buyButton.Busy = false;
                _buyButton.Interactable = false;
                App.Timers.After(Landing, () => _buyButton.Interactable = true).In(UntilHidden);
                Finish(true, wanted);
            },
            why =>
            {
                // Unlike a success, a failure for a product that is no longer shown needs no
                // bookkeeping and is dropped.
                if (_product != wanted)
                    return;
                _buyButton.Busy = false;
                Fail(wanted, why);
            }
        );
    }

    /// <param name="why">Null when the player already knows the reason.</param>
    private void Fail(ZingwellProduct wanted, Error? why)
    {
        // Finish first: a callback may open a popup too, and the reason must be above it.
        Finish(false, wanted);
        const string failed = "Purchase failed",
            tryLater = failed + "\nPlease try again later";
        // A purchase still in progress is recognised by its description and gets the plain retry
        // text; other reasons go through TellWhyNot.
        if (why?.readableDescription == ZingwellStore.InProgress)
            _signalBus.Fire(new AlertSignal(tryLater).SetTimer(AlertTime));
        else if (why != null)
            _signalBus.TellWhyNot(why, tryLater, failed, safe: Refusals.PaidOnce);
    }

    private void Finish(bool success, ZingwellProduct wanted)
    {
        // Iterates over a copy, because a callback may add listeners or reset the widget, and
        // changing the list during the loop would throw.
        foreach (var callback in _purchasedFinishedCallbacks.ToArray())
            callback(success, wanted);
    }

    /// <summary>
    /// Wraps an action as a disposable, so that unsubscribing can be tied to UntilHidden.
    /// </summary>
    private sealed class Ending(Action end) : IDisposable
    {
        public void Dispose() => end();
    }

    // ---- template

    /// <summary>Builds an upright card for popups.</summary>
    public static ZingwellProductWidget Upright(Node node)
    {
        // The layout follows the node's width: at 267, the picture starts at 267 / 2 - 60 = 73.5
        // and the button is 267 - 40 = 227 wide.
        var size = node.Box.Size;
        node.AddBox(Styles.Paper with { Corner = 28, Lip = 8 });
        var tile = node.Add<ZingwellProductWidget>();
        tile._productImage = node.Sprite("icons/replay-token-3", size.X / 2 - 60, 10, 120, 120);
        tile._productAmount = node.Text("", TextStyle.Title.At(56), 0, 130, size.X, 60, Align.Middle).Tone(Look.Ink);
        tile.AddPrice(node.AddButton("Get", ButtonKind.Positive, 20, 196, size.X - 40, 72), 20, 273, size.X - 40);
        return tile;
    }

    private void AddPrice(RaisedButton button, float x, float y, float width)
    {
        _buyButton = button.Price("icons/gem-1", "");
        // Looked up after Price has been called on the button, since this is the price icon whose
        // key Invalidate swaps.
        _currencyImage = button.Node.FindChild<SpritePicture>(true)!;
        _unavailableDisplay = Node.Text("", TextStyle.Small, x, y, width, 28, Align.Middle).Tone(Look.CoralLip);
    }

    [Template("Injected/Widgets/Store/ZingwellProductWidget")]
    private static Node Build()
    {
        var node = new Node("ZingwellProductWidget");
        node.Box.Size = new(Width, Height);
        node.Add<Ticket>().TearAt = 468;
        var tile = node.Add<ZingwellProductWidget>();
        tile._productImage = node.Sprite("icons/replay-token-3", 34, 12, 150, 150);
        tile._productAmount = node.Text("", TextStyle.Title.At(68), 202, 20, 140, 70).Tone(Look.Ink);
        // Name and description exist only in this wide layout, so Invalidate checks them for null.
        tile._productName = node.Text("", TextStyle.Name.At(26), 202, 92, 260, 34).Tone(Look.Ink).OneLine();
        tile._productDescription = node.Text("", TextStyle.Small, 202, 126, 262, 30).Tone(Pale).OneLine();
        tile.AddPrice(node.AddButton("Get", ButtonKind.Positive, 482, 46, 194, 72), 482, 130, 194);
        return node;
    }
}
