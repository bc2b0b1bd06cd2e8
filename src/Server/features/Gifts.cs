using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>
/// Sells the gifts of the record "giftList", which players send in chats. The player buys a gift first, then sends it as a message: see
/// <see cref="Chats"/>.
/// </summary>
[Service]
[DatabaseStep(
    "chat gift",
    """
        -- Gifts that were bought and not sent yet.
        CREATE TABLE chat_gift (
            player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, gift TEXT NOT NULL, waiting INTEGER NOT NULL,
            PRIMARY KEY (player, gift)
        ) WITHOUT ROWID;
        """
)]
internal sealed class Gifts(Records records, Wallet wallet, Goals goals) : ICalls
{
    // A gift with a negative category is no longer sold, but chats still show it.
    private readonly Dictionary<string, JsonObject> _gifts = records.Read("giftList")["giftList"]!
        .AsArray()
        .OfType<JsonObject>()
        .Where(gift => gift.Number("category") >= 0)
        .ToDictionary(gift => gift.Text("key")!);

    public void AddTo(Functions functions) => functions.Add("BuyGift", Buy);

    /// <summary>Uses up a bought gift, which is being sent.</summary>
    public void Give(Call call, string key)
    {
        if (!Take(call, key))
            throw new Refusal("This gift is not paid for.");
        goals.Count(call, Goals.Gift);
    }

    /// <summary>Returns the price of a bought gift that can no longer be sent.</summary>
    /// <returns>False when the player has no such gift.</returns>
    public bool TakeBack(Call call, string key)
    {
        if (!_gifts.TryGetValue(key, out var gift) || !Take(call, key))
            return false;
        var (currency, price) = Price(gift);
        wallet.Change(call, currency, price, $"Gift {key} not sent", settled: true);
        return true;
    }

    private static bool Take(Call call, string key) =>
        call.Database.Execute(
            "UPDATE chat_gift SET waiting = waiting - 1 WHERE player = ?1 AND gift = ?2 AND waiting > 0",
            call.Player,
            key
        ) > 0;

    private static (Currency Currency, int Price) Price(JsonObject gift) =>
        (int)(gift.Number("coins") ?? 0) is > 0 and var coins ? (Currency.Coins, coins) : (Currency.Gems, (int)(gift.Number("gems") ?? 0));

    private JsonObject Buy(Call call)
    {
        var key = call.Request.Need("giftKey");
        if (!_gifts.TryGetValue(key, out var gift))
            throw new Refusal("This is not for sale.");
        if (!Wallet.IsNew(call, call.Request.Text("purchaseId")))
            return Reply.Done;
        // The gift would not arrive, so the player must not pay for it.
        if (
            call.Request.Text("recipientId") is { } recipient
            && (Blocks.Has(call, recipient, call.Player) || Robots.Is(call.Database, recipient))
        )
        {
            throw new Refusal("This player takes no gifts from you.");
        }
        var (currency, price) = Price(gift);
        wallet.Change(call, currency, -price, $"Gift {key}");
        call.Database.Execute("INSERT INTO chat_gift VALUES (?1, ?2, 1) ON CONFLICT DO UPDATE SET waiting = waiting + 1", call.Player, key);
        return Reply.Done;
    }
}
