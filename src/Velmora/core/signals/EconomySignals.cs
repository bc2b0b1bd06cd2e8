namespace Velmora;

/// <summary>The balances from the account details.</summary>
[Signal]
public sealed class PlayerCurrencyUpdateSignal(IReadOnlyDictionary<Wallet.CurrencyType, int>? serverValues = null)
{
    readonly IReadOnlyDictionary<Wallet.CurrencyType, int> _values = serverValues ?? new Dictionary<Wallet.CurrencyType, int>();

    public IEnumerable<Wallet.CurrencyType> updatedCurrencies => _values.Keys;

    public int GetCurrencyValue(Wallet.CurrencyType currencyType) => _values.GetValueOrDefault(currencyType);
}

/// <summary>Shows an award that flies to the currency bar.</summary>
[Signal]
public sealed class AnimateCurrencySignal(Wallet.CurrencyType currencyType, int amount, Node? origin, bool applyCredit)
{
    /// <summary>Start of the flight. Null if there is no such node.</summary>
    public Node? Origin { get; } = origin;
    public Wallet.CurrencyType CurrencyType { get; } = currencyType;
    public int Amount { get; } = amount;

    /// <summary>The receiver also adds the amount to the visible balance.</summary>
    public bool ApplyCredit { get; } = applyCredit;

    /// <summary>Adds the amount to the visible balance. Only the first call does so, because several counters may show the award.</summary>
    public bool Land()
    {
        if (!ApplyCredit || _landed)
            return false;
        _landed = true;
        Wallet.GetCurrency(CurrencyType)?.Credit(Amount);
        return true;
    }

    private bool _landed;
}

[Signal]
public sealed class CurrencyToolTipSignal
{
    public Wallet.CurrencyType CurrencyType;
    public Action<CurrencyToolTipPopup>? callback;
}

/// <summary>Details of a purchase with real money.</summary>
public partial class TransactionData;

[Signal]
public sealed class PurchaseIAPSignal
{
    public ZingwellProduct product = null!;
    public TransactionData transaction = null!;
    public int coinBalanceBeforeBuy;
}

[Signal]
public sealed class ViewedStoreSignal;

[Signal]
public sealed class WardrobeUpdatedSignal(Wardrobe wardrobe, List<string> changes)
{
    public Wardrobe Wardrobe { get; } = wardrobe;

    /// <summary>Keys of the changed decorations.</summary>
    public List<string> Changes { get; } = changes;
}

[Signal]
public sealed class DecorationPurchasedSignal(DecorationsManager.Decoration decoration)
{
    public DecorationsManager.Decoration Decoration { get; } = decoration;
}

[Signal]
public sealed class VideoUnlockProgressSignal(VideoUnlockProgress progress)
{
    public readonly VideoUnlockProgress progress = progress;
}

[Signal]
public sealed class VideoUnlockCooldownSignal(bool canWatchVideo, string itemKey)
{
    public readonly bool canWatchVideo = canWatchVideo;
    public readonly string itemKey = itemKey;
}

[Signal]
public sealed class DailyRewardClaimedSignal
{
    public RewardConfig reward = null!;
}

[Signal]
public sealed class GameAssetPurchasedSignal
{
    public string minigame = "";
    public string assetKey = "";
}

[Signal]
public sealed class RewardsGrantedSignal
{
    public List<RewardConfig> rewards = [];
}

[Signal]
public sealed class OutOfCoinsPromptShownSignal;

[Signal]
public sealed class OutOfGemsPromptShownSignal;

/// <summary>Requests a rewarded video from the ads manager.</summary>
[Signal]
public sealed class RewardedVideoSignal
{
    /// <summary>Source of the request, for analytics.</summary>
    public string from = "";
    public string placement = "";
    public AdManager.AdClosedCallback? adClosedCallback;
}

[Signal]
public sealed class PlayAdSignal;

[Signal]
public sealed class AdFinishedSignal;

[Signal]
public sealed class RewardedVideoAvailableSignal;
