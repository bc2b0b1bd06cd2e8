using Newtonsoft.Json;

namespace Velmora;

/// <summary>A gift that can be sent in a chat.</summary>
public sealed class ChatGift
{
    public string key = "",
        name = "",
        image = "";

    /// <summary>Position in the store; below 0 it is no longer sold.</summary>
    public int category;

    [JsonProperty]
    private readonly int coins = 0,
        gems = 0;

    [JsonIgnore]
    public Wallet.Currency currency => coins > 0 ? Wallet.Coins : Wallet.Gems;

    [JsonIgnore]
    public int cost => coins > 0 ? coins : gems;

    /// <summary>The price as markup, with the currency's icon.</summary>
    [JsonIgnore]
    public string PriceText => $"{currency.TextSprite} {cost:N0}";

    public string GetURL() => GiftManager.GetGiftURL(key);
}

public sealed class VersionedGiftList
{
    public string version = "";
    public List<ChatGift> giftList = [];
}

/// <summary>The catalogue of gifts, and the method to buy them.</summary>
[Service]
public sealed class GiftManager(Config config, IConfigLoader configLoader, SignalBus signalBus) : RLConfig(signalBus)
{
    [Inject]
    private readonly Payments _payments = null!;

    private readonly List<ChatGift> _giftConfigs = [];

    public List<ChatGift> availableGifts => [.. _giftConfigs.Where(gift => gift.category >= 0).OrderBy(gift => gift.category)];

    public void LoadList() =>
        configLoader.GetBlob<VersionedGiftList>(
            config.giftListKey,
            config.giftListVersion,
            record =>
            {
                _giftConfigs.Clear();
                if (record == null)
                {
                    Log.Error("Gift List was not loaded, check server configs");
                    return;
                }
                _giftConfigs.AddRange(record.giftList);
                Quill.Log("Loaded list of Gifts, count = " + _giftConfigs.Count);
                RLInitComplete();
            }
        );

    public ChatGift? GetGiftConfig(string key) => _giftConfigs.Find(gift => gift.key == key);

    // Escape the key, as it may come from another player.
    public static string GetGiftURL(string key) =>
        $"{HardConfig.Current.imageHost}/zingwell/image/upload/chatGifts/{Uri.EscapeDataString(key)}.png";

    /// <param name="callback">Called with whether the server has sold it.</param>
    /// <param name="recipientId">The recipient. The server refuses the sale if this player does not accept gifts from the buyer.</param>
    public async void BuyChatGift(string key, Action<bool> callback, string? recipientId = null, Action<Error>? whyNot = null)
    {
        if (GetGiftConfig(key) is not { } gift)
        {
            callback(false);
            return;
        }
        Log.Warn($"MIGR: {typeof(GiftManager).FullName}: LogEventRequest_BuyGift");
        var sale = _payments.Pay(Request(key, recipientId), PurchaseOf(key), gift.currency, gift.cost);
        callback(await sale.OrWhyNot(whyNot) != null);
    }

    /// <summary>
    /// Key of the purchase in <see cref="Payments"/>. It has no recipient, so that a paid gift can be sent to another friend.
    /// </summary>
    public static string PurchaseOf(string key) => "gift " + key;

    private static LogEventRequest_BuyGift Request(string key, string? recipientId)
    {
        var request = new LogEventRequest_BuyGift().Set_giftKey(key);
        return recipientId == null ? request : request.Set_recipientId(recipientId);
    }

    public override void Reset() => _giftConfigs.Clear();
}
