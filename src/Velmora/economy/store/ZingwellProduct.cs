namespace Velmora;

public interface IZingwellProduct
{
    string name { get; }
    string shortCode { get; }
    string description { get; }

    /// <summary>Additional duels that the player can have at a time.</summary>
    int gameSlotValue { get; }

    /// <summary>The price, in <see cref="currencyType"/>.</summary>
    int cost { get; }

    /// <summary>Number of items that one purchase gives.</summary>
    int amount { get; }

    /// <summary>Maximum number that a player can own; 0 for no limit.</summary>
    int limit { get; }
    Wallet.CurrencyType currencyType { get; }
}

/// <summary>A product of the store.</summary>
public class ZingwellProduct(RLVirtualGood good, Wallet.CurrencyType currency, int cost, int amount) : IZingwellProduct
{
    public string name => good.name;
    public string shortCode => good.shortCode;
    public virtual string description => good.description ?? "";
    public virtual int gameSlotValue => 0;
    public virtual int limit => 0;
    public int cost { get; } = cost;
    public int amount { get; } = amount;
    public Wallet.CurrencyType currencyType { get; } = currency;
}

public sealed class FreezePack(RLVirtualGood good)
    : ZingwellProduct(good, Wallet.CurrencyType.Coins, good.currency1cost, good.currency4cost);

public sealed class HintPack(RLVirtualGood good) : ZingwellProduct(good, Wallet.CurrencyType.Coins, good.currency1cost, good.currency3cost);

/// <summary>Replay tokens, sold for gems or coins.</summary>
public sealed class ReplayPack(RLVirtualGood good)
    : ZingwellProduct(
        good,
        good.currency6cost > 0 ? Wallet.CurrencyType.Gems : Wallet.CurrencyType.Coins,
        good.currency6cost > 0 ? good.currency6cost : good.currency1cost,
        good.currencyCosts.GetValueOrDefault(nameof(Wallet.CurrencyType.ReplayToken))
    );

public sealed class SlotGemPack(RLVirtualGood good) : ZingwellProduct(good, Wallet.CurrencyType.Gems, good.currency6cost, 0)
{
    private readonly RLVirtualGood _good = good;

    public override int gameSlotValue { get; } = good.bundledGoods.GetValueOrDefault("GameSlot");
    public override string description => $"Increase Match Limit by {gameSlotValue}";
    public override int limit => _good.limit;
}
