/*
 * Shows an unpaid decoration as a ticket and carries out its purchase, with currency or by
 * watching videos. Refresh puts the row into its unpaid state, ShowPrice keeps button and text up
 * to date with progress and cooldown signals, and OnPurchaseComplete switches to the paid state.
 * Purchases and videos finish later, when the row may already show another decoration. Their
 * callbacks therefore compare Data with the decoration they started with before touching the row.
 */
using Material.Icons;

namespace Velmora;

/// <summary>A decoration in the cart: the player can buy it, watch a video for it, or remove it.</summary>
public sealed class DecorationListItem_Checkout : InfiniteListItem<DecorationsManager.Decoration>
{
    [WidgetPool("Store/DecorationListItem_Checkout")]
    public sealed class Factory : WidgetFactory<DecorationListItem_Checkout>;

    public const float Width = 700,
        Height = 124;

    private static readonly Rgba Pale = "#5C5480";

    [Inject]
    private readonly DecorationsManager _decorationsManager = null!;

    [Inject]
    private readonly VideoUnlockManager _videos = null!;

    [Inject]
    private readonly CurrencyGateWidget _gate = null!;

    [Inject]
    private readonly SignalBus _signalBus = null!;

    [Inject(Optional = true)]
    private readonly ISoundManager? _soundManager = null;

    private Node _decorationParent = null!,
        _backgroundParent = null!,
        _notPurchasedGroup = null!,
        _purchasedGroup = null!;
    private Label _name = null!,
        _state = null!;
    private RaisedButton _purchaseButton = null!,
        _watchVideoButton = null!,
        _removeButton = null!;
    private SpritePicture _currency = null!;
    private ParticlesBurst _burst = null!;
    /// <summary>
    /// Reset drops this callback, so whoever reuses the row has to set it again.
    /// </summary>
    private Action<DecorationsManager.Decoration>? _removed;

    protected override void OnCreate()
    {
        _purchaseButton.Clicked += Purchase;
        _watchVideoButton.Clicked += Watch;
        _removeButton.Clicked += () => _removed?.Invoke(Data!);
        // Neither signal is checked for its item. ShowPrice works from the row's own Data, so a
        // signal about another decoration just repeats the current state.
        _signalBus.Subscribe<VideoUnlockCooldownSignal>(_ => ShowPrice()).In(UntilDestroyed);
        _signalBus.Subscribe<VideoUnlockProgressSignal>(_ => ShowPrice()).In(UntilDestroyed);
    }

    public void SetRemoveClickCallback(Action<DecorationsManager.Decoration> removed) => _removed = removed;

    /// <summary>
    /// Undoes what the previous use may have left behind, such as a busy button or the paid mark.
    /// The groups must be switched before ShowPrice, which does nothing while the paid mark is on.
    /// </summary>
    public override void Refresh()
    {
        if (Data is not { } decoration)
            return;
        (_notPurchasedGroup.On, _purchasedGroup.On) = (true, false);
        (_purchaseButton.Busy, _watchVideoButton.Busy, _removeButton.Interactable) = (false, false, true);
        DecorationListItem.ShowPicture(decoration, _decorationParent, _backgroundParent);
        _name.Text = decoration.name;
        ShowPrice();
    }

    private void ShowPrice()
    {
        // After the purchase a late signal must not replace "It is yours" with a price.
        if (Data is not { } decoration || _purchasedGroup.On)
            return;
        var forVideos = decoration.unlockType == UnlockType.video;
        (_watchVideoButton.Node.On, _purchaseButton.Node.On) = (forVideos, !forVideos);
        _currency.Key = decoration.unlockType == UnlockType.coins ? "icons/coin-1" : "icons/gem-1";
        _purchaseButton.Amount!.Text = $"{decoration.unlockValue:N0}";
        _watchVideoButton.Kind = _videos.CanWatchVideo(decoration) ? ButtonKind.Positive : ButtonKind.Secondary;
        var watched = _videos.GetItemProgress(decoration)?.progress ?? 0;
        // Keep it enabled when the balance is too low: a tap offers ways to get more.
        var dear = !forVideos && !decoration.Currency.CheckWithdraw(decoration.unlockValue);
        _purchaseButton.Kind = dear ? ButtonKind.Secondary : ButtonKind.Positive;
        _state.Text =
            forVideos ? $"{watched} of {DecorationListItem.AdsText(decoration.unlockValue)}"
            : dear ? $"You have {decoration.Currency.Value:N0}"
            : "Not yours yet";
    }

    private void Purchase()
    {
        if (Data is not { } wanted || _purchaseButton.Busy)
            return;
        var currency = wanted.Currency;
        // The gate may first offer ways to get more currency, so its answer can come much later
        // than the tap.
        _gate.CheckOnly(
            currency,
            wanted.unlockValue,
            promptPurchase: true,
            allowStorePanel: true,
            covered =>
            {
                // Checks everything again, because in the meantime the row may have been reused,
                // the decoration unlocked, or another purchase started.
                if (!covered || Data != wanted || wanted.IsUnlocked || _purchaseButton.Busy)
                    return;
                _purchaseButton.Busy = true;
                // The item must not leave the cart while its payment is under way.
                _removeButton.Interactable = false;
                _decorationsManager.PurchaseDecoration(
                    wanted.key,
                    bought =>
                    {
                        // If the row has moved on or is hidden, its buttons are left alone. The
                        // payment is still shown, but without a place in this row to point to.
                        var here = Data == wanted && ActiveAndEnabled;
                        if (here)
                        {
                            _purchaseButton.Busy = false;
                            _removeButton.Interactable = true;
                        }
                        if (!bought)
                            return;
                        _gate.ShowPaid(currency, wanted.unlockValue, here ? _purchasedGroup : null);
                        if (here)
                            OnPurchaseComplete();
                    },
                    why => _signalBus.TellWhyNot(why, safe: Refusals.PaidOnce)
                );
            },
            wanted.Purchase
        );
    }

    private async void Watch()
    {
        if (Data is not { } wanted || _watchVideoButton.Busy)
            return;
        // During the cooldown the button stays tappable, and a tap explains how long the wait is.
        if (!_videos.CanWatchVideo(wanted))
        {
            _signalBus.Fire(
                new ConfirmationPopupSignal(
                    "Thanks for waiting",
                    $"Decoration will be redeemable\nin {TimeText(_videos.GetCooldownTimer(wanted))}.",
                    "Got It",
                    "",
                    null
                )
            );
            return;
        }
        _watchVideoButton.Busy = true;
        var watched = await _videos.WatchVideoForItem(wanted);
        // The row was given another decoration during the video, and Refresh has already reset its
        // button.
        if (Data != wanted)
            return;
        _watchVideoButton.Busy = false;
        // One video may not be enough. Until the progress is complete, the row just shows the new
        // count.
        if (watched && _videos.GetItemProgress(wanted)?.IsComplete == true)
            OnPurchaseComplete();
        else
            ShowPrice();
    }

    /// <summary>The time as "45 seconds", from one minute on in whole minutes.</summary>
    internal static string TimeText(float left)
    {
        // Fractions of a second are cut off, so 45.9 counts as 45.
        var (minutes, seconds) = ((int)left / 60, (int)left % 60);
        if (minutes < 1)
            return $"{seconds} second{(seconds < 2 ? "" : "s")}";
        // Rounds to the nearest minute, with exactly half going down: 90 seconds give "1 minute",
        // 91 give "2 minutes".
        if (seconds > 30)
            minutes++;
        return $"{minutes} minute{(minutes > 1 ? "s" : "")}";
    }

    public void OnPurchaseComplete()
    {
        (_notPurchasedGroup.On, _purchasedGroup.On) = (false, true);
        _state.Text = "It is yours";
        _soundManager?.PlayOneShot("purchase");
        _burst.AnimateParticleFX(_purchasedGroup, 0.5f, 0.75f, 160, false);
    }

    public override void Reset()
    {
        base.Reset();
        _removed = null;
    }

    /// <summary>Builds the widget in a node of any size.</summary>
    public static DecorationListItem_Checkout On(Node node)
    {
        var item = node.Add<DecorationListItem_Checkout>();
        node.Add<Ticket>().TearAt = 440;
        item._burst = node.Fill("Burst").Add<ParticlesBurst>();
        item._backgroundParent = node.Put("Background", 34, 20, 100, 84);
        item._backgroundParent.Add<Mask>().Corner = 16;
        item._decorationParent = node.Put("Ornament", 34, 14, 96, 96);
        item._name = node.Text("", TextStyle.Head.At(36), 150, 22, 206, 44).Tone(Look.Ink).Shrink(24);
        item._name.Wrap = false;
        item._state = node.Text("", TextStyle.Label, 150, 66, 206, 32).Tone(Pale);
        var open = item._notPurchasedGroup = node.Put("NotPurchased", 0, 0, Width, Height);
        item._removeButton = open.AddIconButton(MaterialIconKind.CloseThick, ButtonKind.Light, 364, 30, 64);
        // Price has to be called here, as ShowPrice writes to Amount without a null check. The
        // coin is a first value that ShowPrice replaces to suit the currency.
        item._purchaseButton = open.AddButton("Get", ButtonKind.Positive, 466, 26, 204, 72).Price("icons/coin-1", "");
        item._currency = item._purchaseButton.Node.FindChild<SpritePicture>(true)!;
        // Has the same place as the "Get" button, since ShowPrice shows one of the two.
        item._watchVideoButton = open.AddButton("Watch", ButtonKind.Positive, 466, 26, 204, 72, MaterialIconKind.PlayBox);
        // Centred where the buttons were: 528 + 40 and 466 + 102 are both 568. A corner of 40
        // makes the box of 80 a circle.
        item._purchasedGroup = node.Put("Purchased", 528, 22, 80, 80);
        item._purchasedGroup.AddBox(new BoxStyle { Fill = Look.Mint, Corner = 40 });
        item._purchasedGroup.Sign(MaterialIconKind.CheckBold, Look.Ink, 16, 16, 48);
        return item;
    }

    [Template("Injected/Widgets/Store/DecorationListItem_Checkout")]
    private static Node Build()
    {
        var node = new Node("DecorationListItem_Checkout");
        node.Box.Size = new(Width, Height);
        On(node);
        return node;
    }
}
