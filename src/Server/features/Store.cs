/*
 * Sells goods for coins or gems and hands out replay tokens in return. The goods are read once,
 * when the service is built, and looked up by short code. A purchase is first checked against the
 * good's own data, then against repeated calls and the purchase limit, and only then do the wallet
 * and the player's count in virtual_good change.
 */
using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>Sells the goods of the record "virtualGoods", at the prices there.</summary>
[Service]
[DatabaseStep(
    "virtual good",
    """
        CREATE TABLE virtual_good (
            player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, good TEXT NOT NULL, owned INTEGER NOT NULL,
            PRIMARY KEY (player, good)
        ) WITHOUT ROWID;
        """
)]
internal sealed class Store(Records records, Wallet wallet) : ICalls
{
    /// <summary>
    /// Entries that are not objects are skipped. A missing or duplicate shortCode throws here, so
    /// the service cannot be built from such a record.
    /// </summary>
    private readonly Dictionary<string, JsonObject> _goods = records
        .Read("virtualGoods")
        .AsArray()
        .OfType<JsonObject>()
        .ToDictionary(good => good.Text("shortCode")!);

    public void AddTo(Functions functions) => functions.Add("BuyVirtualGoodsRequest", Buy);

    /// <summary>How many of each good the player has bought.</summary>
    public static JsonObject Owned(Call call) =>
        new(
            call.Database.All(
                "SELECT good, owned FROM virtual_good WHERE player = ?1",
                r => KeyValuePair.Create(r.GetString(0), (JsonNode?)r.GetInt32(1)),
                call.Player
            )
        );

    private JsonObject Buy(Call call)
    {
        var key = call.Request.Need("shortCode");
        if (!_goods.TryGetValue(key, out var good) || good.Flag("disabled") || call.Request.Number("quantity") is not (null or 1))
            throw new Refusal("This is not for sale.");
        var currency = (Currency)(call.Request.Number("currencyType") ?? 0);
        // The currency's number is part of the field name: number 2 would read "currency2cost".
        // Another currency or a missing price gives 0, which is refused below.
        var cost = currency is Currency.Coins or Currency.Gems ? (int)(good.Number($"currency{(int)currency}cost") ?? 0) : 0;
        // Only goods that give replay tokens can be sold so far.
        var tokens = (int)((good["currencyCosts"] as JsonObject)?.Number("ReplayToken") ?? 0);
        if (cost <= 0 || tokens <= 0)
            throw new Refusal("This is not for sale.");
        // Comes before the limit: when maxQuantity is 1 and the reply was lost, the repeated call
        // must get Done, not a refusal because owned is already 1.
        if (!Wallet.IsNew(call, call.Request.Text("purchaseId")))
            return Reply.Done;
        var owned = call.Database.Number(
            "SELECT coalesce(sum(owned), 0) FROM virtual_good WHERE player = ?1 AND good = ?2",
            call.Player,
            key
        );
        // A missing or zero maxQuantity sets no limit.
        if (good.Number("maxQuantity") is > 0 and var max && owned >= max)
            throw new Refusal("You cannot buy any more of these.");
        wallet.Change(call, currency, -cost, $"Store {key}");
        wallet.Change(call, Currency.ReplayToken, tokens, $"Store {key}");
        call.Database.Execute("INSERT INTO virtual_good VALUES (?1, ?2, 1) ON CONFLICT DO UPDATE SET owned = owned + 1", call.Player, key);
        return Reply.Done;
    }
}
