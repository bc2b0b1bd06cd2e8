using Newtonsoft.Json;

namespace Velmora;

/// <summary>One item of the store's catalogue, as the server's record describes it. Its tags say which kind of product it is.</summary>
public sealed class RLVirtualGood
{
    public sealed class BundledGood
    {
        public string shortCode = "";

        [JsonProperty("qty")]
        public int amount;
    }

    public string name = "",
        shortCode = "";
    public string? description;

    [JsonProperty("maxQuantity")]
    public int limit;
    public bool disabled;
    public ZingwellStore.VirtualGoodType type;
    public int currency1cost,
        currency3cost,
        currency4cost,
        currency6cost;
    public Dictionary<string, int> currencyCosts = [];

    [JsonProperty("bundledGoods")]
    private readonly List<BundledGood>? _bundledGoods = null;

    [JsonProperty("tags")]
    private readonly List<string>? _tags = null;
    private ZingwellProduct? _product;

    [JsonIgnore]
    public Dictionary<string, int> bundledGoods => (_bundledGoods ?? []).ToDictionary(good => good.shortCode, good => good.amount);

    /// <summary>Created on first use; null for an item that is not a product.</summary>
    [JsonIgnore]
    public ZingwellProduct? zingwellProduct => _product ??= MakeProduct();

    private bool Has(ZingwellStore.VirtualGoodTag tag) => _tags?.Contains(tag.ToString()) == true;

    private ZingwellProduct? MakeProduct()
    {
        if (Has(ZingwellStore.VirtualGoodTag.powerup))
        {
            return Has(ZingwellStore.VirtualGoodTag.hint) ? new HintPack(this)
                : Has(ZingwellStore.VirtualGoodTag.freeze) ? new FreezePack(this)
                : null;
        }
        return Has(ZingwellStore.VirtualGoodTag.replay) ? new ReplayPack(this)
            : Has(ZingwellStore.VirtualGoodTag.gameSlot) ? new SlotGemPack(this)
            : null;
    }
}
