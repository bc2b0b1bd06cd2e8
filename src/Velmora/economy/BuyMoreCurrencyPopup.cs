using Material.Icons;

namespace Velmora;

/// <summary>The balance is too short: shows it and leads to more.</summary>
[Screen("Popups")]
public sealed class BuyMoreCurrencyPopup : Popup
{
    [Inject] private readonly CurrencyBar _currencyBar = null!;

    private CurrencyBar.DisplayRequest? _barRequest;
    private SpritePicture _picture = null!;
    private Label _title = null!, _currentAmount = null!;
    private Slab _morePacksButton = null!;
    private Action<bool>? _completeCallback;
    private Action? _hidden;

    /// <summary>The player bought enough before it closed.</summary>
    public bool Result { get; private set; }

    public void Init(Wallet.Currency currency, int purchaseCost, bool allowStorePanel, Action<bool> completeCallback)
    {
        _completeCallback = completeCallback;
        _morePacksButton.Node.On = allowStorePanel;
        var (name, picture) = currency.Index switch
        {
            Wallet.CurrencyType.Gems => ("gems", "icons/gem-3"),
            Wallet.CurrencyType.ReplayToken => ("replay tokens", "icons/replay-token-3"),
            _ => ("coins", "icons/coin-3"),
        };
        _picture.Key = picture;
        _title.Text = $"Not enough {name}";
        _currentAmount.Text = $"You have {currency.Value} {currency.TextSprite}   You need {purchaseCost} {currency.TextSprite}";
    }

    /// <summary>Once, when it is gone from the screen.</summary>
    public void NotifyOnHidden(Action action) => _hidden = action;

    protected override void OnShow()
    {
        base.OnShow();
        Result = false;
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
        _hidden = null;
        hidden?.Invoke();
    }

    protected override void OnStart()
    {
        base.OnStart();
        _morePacksButton.Clicked += () =>
        {
            _displayManager.PushGeneric<StorePanel>();
            Close();
        };
    }

    protected internal override void OnCloseComplete()
    {
        base.OnCloseComplete();
        var callback = _completeCallback;
        _completeCallback = null;
        callback?.Invoke(Result);
    }

    [Template("Injected/Panels/Popups/BuyMoreCurrencyPopup")]
    private static Node Build()
    {
        var popup = PopupFrame.Build<BuyMoreCurrencyPopup>(560, out var card, Look.Coral);
        popup._openType = OpenType.Push;
        popup.AddClose();
        popup._picture = card.Sprite("icons/coin-3", 235, 90, 180, 180);
        popup._title = card.Text("", TextStyle.Title, 40, 286, 570, 70, Align.Middle).Shrink(36);
        popup._currentAmount = card.Text("", TextStyle.Strong, 40, 360, 570, 44, Align.Middle).Tone(Look.Mist).Shrink(20);
        popup._currentAmount.Rich = true;
        popup._morePacksButton = card.AddSlab("Go to the store", SlabKind.Primary, 48, 432, 554, 88, MaterialIconKind.Store);
        return popup.Node;
    }
}
