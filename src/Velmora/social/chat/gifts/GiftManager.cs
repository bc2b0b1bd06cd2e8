using Newtonsoft.Json;

namespace Velmora;

/// <summary>Something silly to send in a chat.</summary>
public sealed class ChatGift
{
    public string key = "",
        name = "",
        image = "";

    /// <summary>Place in the store; below 0 it is no longer sold.</summary>
    public int category;

    [JsonProperty]
    private readonly int coins = 0,
        gems = 0;

    [JsonIgnore]
    public Wallet.Currency currency => coins > 0 ? Wallet.Coins : Wallet.Gems;

    [JsonIgnore]
    public int cost => coins > 0 ? coins : gems;

    /// <summary>As markup, with the currency's picture.</summary>
    [JsonIgnore]
    public string PriceText => $"{currency.TextSprite} {cost:N0}";

    public string GetURL() => GiftManager.GetGiftURL(key);
}

public sealed class VersionedGiftList
{
    public string version = "";
    public List<ChatGift> giftList = [];
}

/// <summary>The gifts there are, and how one is bought.</summary>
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

    // The key may come from another player.
    public static string GetGiftURL(string key) =>
        $"{HardConfig.Current.imageHost}/zingwell/image/upload/chatGifts/{Uri.EscapeDataString(key)}.png";

    /// <param name="callback">Whether the server has sold it.</param>
    /// <param name="recipientId">Who shall get it: it is not sold for somebody who would not.</param>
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

    /// <summary>What <see cref="Payments"/> knows it by. One that is paid may go to another friend too.</summary>
    public static string PurchaseOf(string key) => "gift " + key;

    private static LogEventRequest_BuyGift Request(string key, string? recipientId)
    {
        var request = new LogEventRequest_BuyGift().Set_giftKey(key);
        return recipientId == null ? request : request.Set_recipientId(recipientId);
    }

    public override void Reset() => _giftConfigs.Clear();
}
