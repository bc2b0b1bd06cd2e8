/*
 * Tells the player how much is missing for a purchase and offers ways to get it: replay packs, a
 * rewarded video, the store or the goals. Init must be called for each purchase, as it fills the
 * texts, picks the offers and places them. A finished purchase or a watched video leads to
 * Succeed, which sets Result and closes the popup after a delay. When closing is complete,
 * OnCloseComplete hands Result to the callback given to Init, so leaving without buying reports
 * false.
 */
using Material.Icons;

namespace Velmora;

/// <summary>Shows how much of a currency is missing for a purchase, and where to get more.</summary>
[Screen("Popups")]
public sealed class BuyMoreCurrencyPopup : Popup
{
    private const float Height = 610,
        PacksHeight = 324,
        BarWidth = 554,
        BarHeight = 72;
    private const float FillTime = 0.6f,
        CloseDelay = 1.7f;

    private static readonly Dictionary<Wallet.CurrencyType, (string Name, string Picture, Pair Bar, string Source)> Looks = new()
    {
        [Wallet.CurrencyType.Coins] = ("coins", "icons/coin-3", new("#FFD873", "#F5A12C"), "Goals and new levels bring coins."),
        [Wallet.CurrencyType.Gems] = ("gems", "icons/gem-3", new("#FF7EC4", "#E8459F"), "Goals bring gems, and so does every fifth level."),
        [Wallet.CurrencyType.ReplayToken] = ("replay tokens", "icons/replay-token-3", new("#7CEBD6", "#23A493"), ""),
    };

    [Inject]
    private readonly CurrencyBar _currencyBar = null!;

    [Inject]
    private readonly ZingwellStore _store = null!;

    [Inject]
    private readonly DailyReplayToken _daily = null!;

    [Inject]
    private readonly AdManager _ads = null!;

    private CurrencyBar.DisplayRequest? _barRequest;
    private SpritePicture _picture = null!;
    private Label _title = null!,
        _currentAmount = null!,
        _missing = null!,
        _needed = null!,
        _source = null!;
    private Box _fill = null!;
    private ZingwellProductWidget _smallPack = null!,
        _largePack = null!;
    private RaisedButton _morePacksButton = null!,
        _freeButton = null!,
        _goalsButton = null!;
    private Action<bool>? _completeCallback;
    private Action? _hidden;

    /// <summary>The player got enough before the popup closed.</summary>
    public bool Result { get; private set; }

    public void Init(Wallet.Currency currency, int purchaseCost, bool allowStorePanel, Action<bool> completeCallback)
    {
        // The popup was reopened for another purchase: cancel the first one.
        var interrupted = _completeCallback;
        // The field is replaced before the old callback runs, so whatever that callback does finds
        // the new purchase in place.
        _completeCallback = completeCallback;
        interrupted?.Invoke(false);
        // A currency without an entry, such as Xp, gets the look of coins.
        var (name, picture, bar, source) = Looks.GetValueOrDefault(currency.Index, Looks[Wallet.CurrencyType.Coins]);
        // At least 1, even if the balance has come to cover the cost: 120 against a cost of 100
        // gives -20, shown as +1.
        var shortfall = Math.Max(purchaseCost - currency.Value, 1);
        _picture.Key = picture;
        _title.Text = $"Not enough {name}";
        _currentAmount.Text = $"You have {currency.Value:N0}";
        _missing.Text = $"+{shortfall:N0}";
        _needed.Text = $"You need {purchaseCost:N0}";
        _fill.Style = new BoxStyle
        {
            Fill = bar.From,
            FillTo = bar.To,
            Corner = 36,
        };
        // The cast comes before the division, since whole numbers would give 0 for 30 of 120
        // instead of 0.25.
        FillBar((float)currency.Value / purchaseCost);

        var tokens = currency == Wallet.Replays;
        // Must come before the store button is styled below, because that reads whether a small
        // pack is on.
        ShowPacks(tokens ? [.. _store.GetProducts<ReplayPack>()] : [], shortfall);
        _freeButton.Node.On = tokens && _daily.IsAvailable && _ads.isRewardedVideoAvailable;
        // The store sells only replay tokens. Inside the store the button would do nothing.
        _morePacksButton.Node.On = allowStorePanel && tokens && _displayManager.CurrentPanel is not StorePanel;
        // The packs in this popup are the main choice.
        _morePacksButton.Kind = _smallPack.Node.On ? ButtonKind.Secondary : ButtonKind.Primary;
        _source.Text = source;
        _goalsButton.Node.On = allowStorePanel && !tokens && _displayManager.CurrentPanel is not AchievementsPanel;
        // Comes last because the height depends on the buttons, packs and source text chosen
        // above.
        LayOut();
    }

    private void FillBar(float share)
    {
        // The fill can take 398 of the 554 units; the last 156 hold the missing amount. With half
        // the cost in hand the width is 199, so the fill is visible and the text stands beside it
        // at 215.
        var width = (BarWidth - 156) * Math.Clamp(share, 0, 1);
        // A fill narrower than the bar's height has no room for its two round ends of 36, so a
        // share of 0.18 or less shows none.
        _fill.Node.On = width > BarHeight;
        // Put the text on the filled part if it fits, otherwise beside it.
        var inside = width > 240;
        _currentAmount.Node.At(inside || !_fill.Node.On ? 28 : width + 16, 0, 230, 70);
        _currentAmount.Color = inside ? Look.Ink : Look.Cream;
        // An earlier tween would go on setting the width against the new one, which starts from a
        // circle again.
        Tweens.Kill(_fill.Node);
        _fill.Node.At(0, 0, BarHeight, BarHeight);
        TweenExtensions
            .Value(_fill.Node, () => _fill.Node.Box.Size.X, x => _fill.Node.At(0, 0, x, BarHeight), width, FillTime)
            .Ease(Ease.OutCubic)
            .OnEnd(() => _missing.Node.PunchScale(0.25f, 0.25f));
    }

    private void ShowPacks(List<ReplayPack> packs, int shortfall)
    {
        // The small offer is the smallest pack that covers the shortfall, the large one the
        // biggest. With packs of 5, 20 and 50, a shortfall of 10 offers 20 and 50, and 30 offers
        // just the 50. At 60 nothing is enough, so the last pack in the list is offered alone.
        var enough = packs.Where(pack => pack.amount >= shortfall).ToList();
        var small = enough.MinBy(pack => pack.amount) ?? packs.LastOrDefault();
        var large = enough.MaxBy(pack => pack.amount);
        if (large == small)
            large = null;
        (_smallPack.Node.On, _largePack.Node.On) = (small != null, large != null);
        (_smallPack.product, _largePack.product) = (small, large);
        _smallPack.Node.At(large == null ? 188 : 40, 394, 275, 318);
        // With packs the card is taller and leaves less room for the picture.
        if (small == null)
            _picture.Node.At(195, -150, 260, 260);
        else
            _picture.Node.At(235, -62, 180, 180);
    }

    private void LayOut()
    {
        // Adds up the rows that are on, from the top down. Replay tokens with packs and two
        // buttons reach 410 + 324 + 2 * 110 = 954; coins with the goals button reach 410 + 40 +
        // 110 = 560.
        var y = 410f;
        if (_smallPack.Node.On)
            y += PacksHeight;
        if (_source.Text.Length > 0)
            y += 40;
        foreach (var button in new[] { _freeButton, _morePacksButton, _goalsButton })
        {
            if (!button.Node.On)
                continue;
            button.Node.At(48, y + 22, BarWidth, 88);
            y += 110;
        }
        _chrome.Node.Box.Size = new(650, y + PopupFrame.Edge);
    }

    /// <summary>Sets an action that runs once after the popup is hidden.</summary>
    public void NotifyOnHidden(Action action) => _hidden = action;

    protected override void OnShow()
    {
        base.OnShow();
        // The same popup is shown again for later purchases, so the outcome and the close button
        // that Succeed changed are set back here.
        Result = false;
        _dismissButton!.Node.On = true;
        _barRequest = _currencyBar.RequestDisplayCurrencyBar(Node, false);
    }

    public override void OnClose()
    {
        base.OnClose();
        _currencyBar.RemoveRequest(_barRequest);
    }

    protected override void OnHide()
    {
        base.OnHide();
        var hidden = _hidden;
        // Cleared before the call, so the action runs once and may set a new one for the next
        // hiding.
        _hidden = null;
        hidden?.Invoke();
    }

    protected override void OnStart()
    {
        base.OnStart();
        _smallPack.NotifyOnPurchaseFinished(Bought);
        _largePack.NotifyOnPurchaseFinished(Bought);
        _freeButton.Clicked += () => _daily.Watch(_freeButton.Node, Succeed);
        _morePacksButton.Clicked += GoTo<StorePanel>;
        _goalsButton.Clicked += GoTo<AchievementsPanel>;
    }

    /// <summary>
    /// Leaving for another panel does not touch Result, so the waiting purchase hears false.
    /// </summary>
    private void GoTo<T>()
        where T : AppPanel
    {
        _displayManager.PushGeneric<T>();
        Close();
    }

    private void Bought(bool success, ZingwellProduct product)
    {
        if (success)
            Succeed();
        else
            Close();
    }

    // Wait until the tokens have flown to the balance.
    private void Succeed()
    {
        // Set at once and not when the timer ends, so that a popup closed earlier by other means
        // still reports success.
        Result = true;
        _dismissButton!.Node.On = _freeButton.Interactable = _morePacksButton.Interactable = false;
        App.Timers.After(
            CloseDelay,
            () =>
            {
                // Done even if the popup is already closed, because the same buttons serve the
                // next purchase.
                _freeButton.Interactable = _morePacksButton.Interactable = true;
                if (ActiveAndEnabled)
                    Close();
            }
        );
    }

    protected internal override void OnCloseComplete()
    {
        base.OnCloseComplete();
        // The field is emptied before the call because the callback may open this popup again;
        // emptying it afterwards would lose the callback of that new purchase.
        var callback = _completeCallback;
        _completeCallback = null;
        callback?.Invoke(Result);
    }

    [Template]
    private static Node Build()
    {
        // The empty texts, the equal places of the three buttons and the card height are just a
        // start: Init and LayOut replace them.
        var popup = PopupFrame.Build<BuyMoreCurrencyPopup>(Height, out var card, Look.Coral);
        (popup._openType, popup.OpenSound) = (OpenType.Push, "error");
        popup.AddClose(beside: true);
        card.Put("Light", 75, -220, 500, 500).Add<Lamp>().Tone = "#FF9AC8";
        popup._picture = card.Sprite("icons/coin-3", 195, -150, 260, 260);
        popup._title = card.Text("", TextStyle.Title.At(68), 40, 130, 570, 80, Align.Middle).Shrink(40);
        popup._title.Wrap = false;
        var bar = card.Put("Need", 48, 250, BarWidth, BarHeight);
        bar.AddBox(new BoxStyle { Fill = Look.Well, Corner = 36 });
        popup._fill = bar.Put("Have", 0, 0, BarHeight, BarHeight).AddBox(new BoxStyle());
        popup._currentAmount = bar.Text("", TextStyle.Name.At(28), 28, 0, 300, 70).OneLine();
        popup._missing = bar.Text("", TextStyle.Head.At(44), 398, 0, 156, 70, Align.Middle).Tone(Look.Gold);
        popup._needed = card.Text("", TextStyle.Strong, 48, 332, BarWidth, 40, Align.End).Tone(Look.Mist);
        popup._smallPack = ZingwellProductWidget.Upright(card.Put("Small", 48, 394, 267, 318));
        popup._largePack = ZingwellProductWidget.Upright(card.Put("Large", 335, 394, 267, 318));
        popup._source = card.Text("", TextStyle.Body, 48, 404, BarWidth, 60, Align.Middle).Tone(Look.Mist);
        popup._freeButton = card.AddButton("A free one for a video", ButtonKind.Secondary, 48, 442, BarWidth, 88, MaterialIconKind.PlayBox);
        popup._morePacksButton = card.AddButton("Go to the store", ButtonKind.Primary, 48, 442, BarWidth, 88, MaterialIconKind.Store);
        popup._goalsButton = card.AddButton("See your goals", ButtonKind.Primary, 48, 442, BarWidth, 88, MaterialIconKind.Bullseye);
        return popup.Node;
    }
}
