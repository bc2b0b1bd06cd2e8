namespace Velmora;

/// <summary>The products that the server sells for coins and gems, and the method to buy them.</summary>
[Service]
public sealed class ZingwellStore : RLConfig
{
    public enum VirtualGoodType
    {
        CURRENCY,
        VGOOD,
    }

    /// <summary>These names must match the records.</summary>
    public enum VirtualGoodTag
    {
        powerup,
        freeze,
        hint,
        replay,
        gameSlot,
    }

    /// <summary>Error when a purchase starts before the last one has ended.</summary>
    public const string InProgress = "Purchase In Progress";

    private readonly Config _config;
    private readonly Payments _payments;
    private readonly ILocalUser _localUser;
    private readonly IConfigLoader _configLoader;
    private RLVirtualGood[] _rlVirtualGoods = [];
    private object? _pendingPurchase;

    public ZingwellStore(IConfigLoader configLoader, SignalBus signalBus, Config config, Payments payments, ILocalUser localUser)
        : base(signalBus)
    {
        (_config, _payments, _localUser, _configLoader) = (config, payments, localUser, configLoader);
        configLoader.ListenForAppInitComplete(LoadVirtualGoods);
    }

    private void LoadVirtualGoods() =>
        _configLoader.GetBlob<RLVirtualGood[]>(
            _config.virtualGoodsKey,
            _config.virtualGoodsVersion,
            goods =>
            {
                if (goods == null)
                {
                    AskAgainLater(LoadVirtualGoods);
                    return;
                }
                _rlVirtualGoods = goods;
                RLInitComplete();
            }
        );

    /// <summary>Products of this type that the player can buy now, in catalogue order.</summary>
    public IEnumerable<T> GetProducts<T>()
        where T : IZingwellProduct =>
        _rlVirtualGoods
            .Where(good => !good.disabled && (good.limit == 0 || _localUser.VirtualGoodsOwned(good.shortCode) < good.limit))
            .Select(good => good.zingwellProduct)
            .OfType<T>();

    /// <summary>Buys a product. The server takes the price and gives the content; the caller shows both.</summary>
    public async void PurchaseProduct<T>(T product, Action<RLData?>? onSuccess, Action<Error>? onFailure)
        where T : IZingwellProduct
    {
        if (_pendingPurchase != null)
        {
            onFailure?.Invoke(new() { readableDescription = InProgress });
            return;
        }
        var purchase = _pendingPurchase = new();
        var reply = await _payments.Pay(
            new BuyVirtualGoodsRequest().SetShortCode(product.shortCode).SetCurrencyType((long)product.currencyType).SetQuantity(1),
            product.shortCode,
            Wallet.GetCurrency(product.currencyType)!,
            product.cost
        );
        // The app has reloaded meanwhile and has fetched the balances since.
        if (_pendingPurchase != purchase)
            return;
        _pendingPurchase = null;
        if (Error.Of(reply) is { } why)
        {
            onFailure?.Invoke(why);
            return;
        }
        _localUser.UpdateVirtualGoods(product.shortCode, 1);
        onSuccess?.Invoke(reply!.ScriptData);
    }

    public override void Reset()
    {
        (_rlVirtualGoods, _pendingPurchase) = ([], null);
        InitAgainSoon(() => _configLoader.ListenForAppInitComplete(LoadVirtualGoods));
    }

    public override void Dispose()
    {
        _pendingPurchase = null;
        base.Dispose();
    }
}
