using Newtonsoft.Json;

namespace Velmora;

public enum DecorationCategory
{
    all,
    background,
    ornament,
}

public enum DecorationLocation
{
    none,
    top,
    left,
    right,
    frame,
    background,
}

/// <summary>The decorations for profile pictures: the catalogue, what the player owns, and what is worn.</summary>
[Service]
public sealed class DecorationsManager : RLConfig
{
    /// <summary>One decoration of the catalogue.</summary>
    public sealed class Decoration : IVideoUnlockable
    {
        internal const string UnlockItemType = "decoration";

        public string key = "",
            name = "",
            prefabName = "";
        public DecorationCategory category;
        public UnlockType unlockType;

        /// <summary>The price in coins, gems or videos.</summary>
        public int unlockValue;
        public List<DecorationLocation> location = [];
        public List<string>? colorValues;

        [JsonIgnore]
        public bool IsUnlocked => unlockType == UnlockType.free || Owned.Contains(key);

        [JsonIgnore]
        public bool IsPurchaseable => !IsUnlocked && unlockType is UnlockType.coins or UnlockType.gems or UnlockType.video;

        /// <summary>The position of the decoration. Only one can be worn at each position.</summary>
        [JsonIgnore]
        public DecorationLocation mainLocation =>
            category == DecorationCategory.background ? DecorationLocation.background : location.FirstOrDefault();

        /// <summary>The currency of the price.</summary>
        [JsonIgnore]
        public Wallet.Currency Currency => unlockType == UnlockType.coins ? Wallet.Coins : Wallet.Gems;

        /// <summary>Key of the purchase in <see cref="Payments"/>.</summary>
        [JsonIgnore]
        public string Purchase => $"{UnlockItemType} {key}";

        string IVideoUnlockable.ItemType => UnlockItemType;
        string IVideoUnlockable.ItemKey => key;
        int IVideoUnlockable.Requirement => unlockValue;

        /// <summary>Creates a new picture of the decoration and passes it to the callback; null when the sprite is missing.</summary>
        public void Create(Action<IDecoration?> callback) => callback(DecorationPicture.Create(this));
    }

    // Static because the account's details fill it. They may arrive before this manager exists, and they outlive it.
    private static readonly List<string> Owned = [];

    private readonly Dictionary<string, Decoration> _decorations = [];
    private readonly IConfigLoader _configLoader;
    private readonly Config _config;
    private readonly IService _service;
    private readonly ILocalUser _localUser;
    private readonly Payments _payments;

    public DecorationsManager(
        IConfigLoader configLoader,
        Config config,
        IService service,
        ILocalUser localUser,
        Payments payments,
        SignalBus signalBus
    )
        : base(signalBus)
    {
        _payments = payments;
        (_configLoader, _config, _service, _localUser) = (configLoader, config, service, localUser);
        configLoader.ListenForAppInitComplete(Load);
    }

    private void Load() =>
        _configLoader.GetBlob<List<Decoration>>(
            _config.decorationsKey,
            _config.decorationsVersion,
            records =>
            {
                if (records == null)
                {
                    AskAgainLater(Load);
                    return;
                }
                foreach (var record in records)
                {
                    if (DecorationPicture.Exists(record))
                        _decorations[record.key] = record;
                }

                RLInitComplete();
            }
        );

    public override void Reset()
    {
        _decorations.Clear();
        Owned.Clear();
        InitAgainSoon(() => _configLoader.ListenForAppInitComplete(Load));
    }

    public override void Dispose()
    {
        _decorations.Clear();
        base.Dispose();
    }

    public Decoration? GetDecoration(string? key) => key == null ? null : _decorations.GetValueOrDefault(key);

    /// <summary>In the order of the catalogue.</summary>
    public List<Decoration> GetDecorationConfigs(DecorationCategory category, bool includeLocked) =>
        [
            .. _decorations.Values.Where(item =>
                (category == DecorationCategory.all || item.category == category) && (includeLocked || item.IsUnlocked)
            ),
        ];

    public static void SetLocalDecorationInventory(IEnumerable<string>? keys)
    {
        Owned.Clear();
        AddToLocalDecorationInventory(keys);
    }

    public static void AddToLocalDecorationInventory(IEnumerable<string>? keys) => Owned.AddRange(keys ?? []);

    /// <summary>
    /// Buys a decoration. The server takes the price; the caller shows it. Completes with true, at no cost, if the player already owns
    /// it.
    /// </summary>
    public async void PurchaseDecoration(string key, Action<bool> completion, Action<Error>? whyNot = null)
    {
        if (GetDecoration(key) is not { } decoration)
        {
            completion(false);
            return;
        }
        if (decoration.IsUnlocked)
        {
            completion(true);
            return;
        }
        Log.Info($"MIGR: {nameof(DecorationsManager)}: LogEventRequest_PurchaseDecoration");
        var reply = await _payments.Pay(
            new LogEventRequest_PurchaseDecoration().Set_decorationKey(key),
            decoration.Purchase,
            decoration.Currency,
            decoration.unlockValue
        );
        // The app has reloaded meanwhile and has fetched balances and decorations since.
        if (GetDecoration(key) != decoration)
            return;
        if (Error.Of(reply) is { } why)
        {
            whyNot?.Invoke(why);
            completion(false);
            return;
        }
        if (reply!.ScriptData?.GetStringList("decorations") is { Count: > 0 } owned)
            SetLocalDecorationInventory(owned);
        completion(true);
        _signalBus.Fire(new DecorationPurchasedSignal(decoration));
    }

    /// <summary>Saves what the player wears. Other players see it once the server has accepted it.</summary>
    public async void SaveProfileDecorations(Wardrobe wardrobe, Action<bool, string?> completion, Action<Error>? whyNot = null)
    {
        Log.Info($"MIGR: {nameof(DecorationsManager)}: LogEventRequest_SaveProfileDecorations");
        var reply = await _service.AskWithRetry(
            new LogEventRequest_SaveProfileDecorations().Set_background(wardrobe.bg ?? "").Set_ornaments([.. wardrobe.ornaments ?? []])
        );
        if (reply is { HasErrors: false })
        {
            _localUser.wardrobe = wardrobe;
            _localUser.FireUpdate();
            completion(true, null);
        }
        else
        {
            completion(false, reply?.Errors?.JSON);
            whyNot?.Invoke(Error.Of(reply)!);
        }
    }
}
