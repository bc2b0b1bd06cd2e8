/*
 * Presents one option for sale on a sliding ticket, runs its purchase and confirms it.
 * SetSelectedAsset fills the ticket and Show slides it in; a click then leads through the currency
 * check to Purchase, and End closes the attempt. The set of items being bought ties these steps
 * together: while the selected item is in it, Show(false) only records the wish to hide, and End
 * carries it out later. Callbacks hold their own item and compare it with the selected one,
 * because the selection can change while they wait. On builds the nodes that all of this relies
 * on.
 */
using System.Globalization;
using System.Numerics;
using Material.Icons;

namespace Velmora;

/// <summary>
/// The ticket with the price and the button to buy an option. It is shown while the player tries an option without owning it.
/// </summary>
public sealed class ModPanelCheckoutWidget : Component
{
    private const float SlideTime = 0.25f,
        PurchasedTime = 2,
        SecondTap = 0.6f,
        Below = 20;

    [Inject]
    private readonly MiniGameManager _miniGameManager = null!;

    [Inject]
    private readonly CurrencyGateWidget _currencyGateWidget = null!;

    [Inject]
    private readonly SignalBus _signalBus = null!;

    [Inject(Optional = true)]
    private readonly ISoundManager? _soundManager = null;

    /// <summary>
    /// Holds items from the click until End. It is a set because the player can start buying one
    /// option, select another and buy that too.
    /// </summary>
    private readonly HashSet<GameAssetStoreItem> _beingBought = [];

    private Node _contentRect = null!,
        _assetParent = null!,
        _groupPurchased = null!,
        _groupNotPurchased = null!;
    private RaisedButton _purchaseButton = null!;
    private Label _currencyCostText = null!,
        _name = null!;
    private ParticlesBurst _purchasedFx = null!;
    private ClickReaction _skipPurchaseAnimationButton = null!;
    /// <summary>
    /// The ticket's resting place, read once in On before anything moves it. The hidden place is
    /// computed from it.
    /// </summary>
    private Vector2 _shownAt;

    private string _gameKey = "";
    private GameAssetStoreItem? _storeItemConfig;
    private AbstractInjectableWidget? _assetListItem;
    private IDisposable? _purchasedDisplay;
    /// <summary>
    /// The last value passed to Show, kept even when Show returns early, so that End knows whether
    /// to hide the ticket.
    /// </summary>
    private bool _wanted;

    // For double taps: the second tap would hit the button that replaces the price.
    private double _purchasedAt;

    /// <summary>Raised with true when the ticket appears, and with false when it disappears.</summary>
    public event Action<bool>? Shown;

    /// <summary>True while the option on the ticket is being bought, and for a moment after that.</summary>
    private bool _purchaseWasClicked => _storeItemConfig != null && _beingBought.Contains(_storeItemConfig);

    public void SetGameKey(string gameKey) => _gameKey = gameKey;

    /// <param name="assetListItem">The widget disposes it.</param>
    public void SetSelectedAsset(string assetKey, AbstractInjectableWidget assetListItem)
    {
        // This widget owns the previous item, so it is disposed before its reference is replaced.
        _assetListItem?.Dispose();
        _assetListItem = assetListItem;
        assetListItem.Node.SetParent(_assetParent, Keep.Local);
        assetListItem.Node.StretchToParent();
        assetListItem.Node.Scale = Vector2.One;
        if (assetListItem.Node.Get<PickerCell>() is { } cell)
            cell.IsBare = true;
        _name.Text = NameOf(assetKey);
        _storeItemConfig = _miniGameManager.GetGameAssetStoreItem(assetKey);
        // Busy follows the item and not the ticket: returning to an option whose purchase still
        // runs shows the button busy again, while another option can be bought.
        _purchaseButton.Busy = _purchaseWasClicked;
        if (_storeItemConfig is not { } item)
            return;
        var amount = item.unlockValue.ToString(CultureInfo.InvariantCulture);
        _currencyCostText.Text = $"Get  <size=85%><voffset=.1em>{CurrencyOf(item).TextSprite}</voffset></size> {amount}";
    }

    /// <summary>
    /// Every unlock type other than coins is priced in gems.
    /// </summary>
    private static Wallet.Currency CurrencyOf(GameAssetStoreItem item) => item.unlockType == UnlockType.coins ? Wallet.Coins : Wallet.Gems;

    /// <summary>Makes a name from a key: "Gradient_Deep_Sea" gives "Deep Sea".</summary>
    private static string NameOf(string assetKey)
    {
        // Without an underscore IndexOf gives -1, so the slice starts at 0 and keeps the whole
        // key: "sea-foam" becomes "Sea foam". A key that ends at its first underscore leaves no
        // text, hence the length check before name[0].
        var name = assetKey[(assetKey.IndexOf('_') + 1)..].Replace('_', ' ').Replace('-', ' ');
        return name.Length > 0 ? char.ToUpperInvariant(name[0]) + name[1..] : "";
    }

    // ---- coming and going

    /// <summary>Shows or hides the ticket. During a purchase it stays, and hides after that.</summary>
    public void Show(bool show)
    {
        // Must be stored before the early return below, or End would not learn that the ticket
        // should go.
        _wanted = show;
        if (_purchaseWasClicked && !show)
            return;
        _purchasedDisplay?.Dispose();
        if (show)
            ShowPurchased(false);
        else
            _storeItemConfig = null;
        // Ends a running slide before the On check and before a new slide starts, so two slides do
        // not compete for the same node.
        Tweens.Complete(_contentRect);
        if (show)
            _contentRect.On = true;
        else if (!_contentRect.On)
            return;
        Shown?.Invoke(show);
        // The hidden place is lower by the widget's height plus Below: with a height of 100, Y is
        // 120 less than at rest.
        var place = show ? _shownAt : _shownAt - new Vector2(0, Node.Box.Size.Y + Below);
        _contentRect
            .PlaceTo(place, SlideTime)
            .Ease(Ease.OutCubic)
            .OnEnd(() =>
            {
                // Only a slide out puts the ticket away; after a slide in, it must stay on.
                if (!show)
                    PutAway();
            });
    }

    /// <summary>Hides the ticket at once, because its screen was closed.</summary>
    public void Close()
    {
        // With the selection cleared, a purchase still under way finds another item than its own
        // when it returns, so it only leaves the set and does not touch the ticket.
        _purchasedDisplay?.Dispose();
        (_storeItemConfig, _wanted) = (null, false);
        Tweens.Kill(_contentRect);
        _contentRect.Box.Place = _shownAt - new Vector2(0, Node.Box.Size.Y + Below);
        PutAway();
        Shown?.Invoke(false);
    }

    /// <summary>
    /// Disposes the option's widget and turns back to the price side, so the next appearance starts
    /// from there.
    /// </summary>
    private void PutAway()
    {
        _contentRect.On = false;
        _assetListItem?.Dispose();
        _assetListItem = null;
        ShowPurchased(false);
    }

    private void ShowPurchased(bool purchased) => (_groupPurchased.On, _groupNotPurchased.On) = (purchased, !purchased);

    /// <summary>Shakes the ticket, to show that the player must first buy the option or pick another.</summary>
    public void Nudge()
    {
        // A running slide is finished first, so that the shake starts from the place where the
        // slide ends.
        Tweens.Complete(_contentRect);
        _contentRect.PunchPlace(new(14, 0), 0.4f, 10, 1);
    }

    // ---- buying

    protected override void OnStart()
    {
        _purchaseButton.Clicked += OnClick_Purchase;
        _skipPurchaseAnimationButton.Clicked += () =>
        {
            // Taps up to SecondTap after the purchase are ignored: bought at 10.0, the first tap
            // that counts comes after 10.6. Without any tap, the timer from Purchase calls End at
            // 12.0.
            if (_storeItemConfig != null && App.Clock.RawTime > _purchasedAt + SecondTap)
                End(_storeItemConfig);
        };
    }

    private void OnClick_Purchase()
    {
        // Add comes last, so an item enters the set only if the other checks pass. It returns
        // false for an item already there, which stops a second purchase of it.
        if (!ActiveAndEnabled || _storeItemConfig is not { } item || !_beingBought.Add(item))
            return;
        _purchaseButton.Busy = true;
        _currencyGateWidget.CheckOnly(
            CurrencyOf(item),
            item.unlockValue,
            true,
            true,
            covered =>
            {
                // If the money is missing or the selection has changed during the check, nothing
                // is bought, and End frees the item for another try.
                if (covered && item == _storeItemConfig)
                    Purchase(_gameKey, item);
                else
                    End(item);
            },
            MiniGameManager.PurchaseOf(_gameKey, item.key)
        );
    }

    private async void Purchase(string game, GameAssetStoreItem item)
    {
        var bought = await _miniGameManager.PurchaseGameAsset(game, item.key, why => _signalBus.TellWhyNot(why, safe: Refusals.PaidOnce));
        // The player may have selected another option meanwhile.
        if (!bought || item != _storeItemConfig)
        {
            End(item);
            // End may have hidden the ticket and cleared the selection, so the shake is only for a
            // ticket that still offers this item.
            if (item == _storeItemConfig)
                Nudge();
            return;
        }
        // The item stays in the set during the confirmation. A Show(false) in that time therefore
        // leaves the ticket up until End.
        _purchaseButton.Busy = false;
        _purchasedAt = App.Clock.RawTime;
        ShowPurchased(true);
        _soundManager?.PlayOneShot("spend");
        _purchasedFx.AnimateParticleFX(_assetParent, 0.5f, 0.75f, 160, parentedToSource: false);
        _purchasedDisplay = App.Timers.After(PurchasedTime, () => End(item));
    }

    private void End(GameAssetStoreItem item)
    {
        // The removal must come before Show(false), which returns early while the selected item is
        // in the set.
        _beingBought.Remove(item);
        // The button now belongs to another option, or the ticket is closed, so its state is left
        // alone.
        if (item != _storeItemConfig)
            return;
        _purchaseButton.Busy = false;
        // The player has selected another option meanwhile, or has bought this one.
        if (!_wanted)
            Show(false);
    }

    // ---- looks

    public static ModPanelCheckoutWidget On(Node node)
    {
        var widget = node.Add<ModPanelCheckoutWidget>();
        var (width, height) = (node.Box.Size.X, node.Box.Size.Y);
        var ticket = widget._contentRect = node.Put("Ticket", 0, 0, width, height);
        widget._shownAt = ticket.Box.Place;
        // The tear lies between the texts, which end at 144 + 290 = 434, and the button, which
        // starts at 472.
        ticket.Add<Ticket>().TearAt = 446;
        widget._assetParent = ticket.Put("Option", 40, 12, 84, 84);
        widget._name = ticket.Text("", TextStyle.Head.At(34), 144, 18, 290, 44).Tone(Look.Ink).Shrink(20);
        ticket.Text("Yours in this game", TextStyle.Label.At(24), 144, 58, 290, 34).Tone("#5B4A78");

        widget._groupNotPurchased = ticket.Fill("ForSale");
        widget._purchaseButton = widget._groupNotPurchased.AddButton("Get", ButtonKind.Positive, 472, 18, 196, 72);
        widget._currencyCostText = widget._purchaseButton.Label!;
        // The price text contains size and offset tags and a currency sprite, which need rich
        // text.
        widget._currencyCostText.Rich = true;

        var purchased = widget._groupPurchased = ticket.Fill("Purchased");
        // The tap area fills the ticket, so a tap anywhere on it can end the confirmation early.
        purchased.Add<TapArea>();
        widget._skipPurchaseAnimationButton = purchased.Add<ClickReaction>();
        widget._skipPurchaseAnimationButton.PulseOnClick = false;
        purchased.Sign(MaterialIconKind.CheckCircle, Look.MintLip, 494, 32, 44);
        purchased.Text("Yours", TextStyle.Head.At(34), 550, 32, 120, 44).Tone(Look.MintLip);
        widget._purchasedFx = ticket.Fill("Confetti").Add<ParticlesBurst>();
        // Comes last because Close uses the nodes and groups created above. It leaves the ticket
        // hidden below its resting place.
        widget.Close();
        return widget;
    }
}
