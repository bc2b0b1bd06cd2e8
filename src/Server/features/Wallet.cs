using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>A player's balances. The values are the client's numbers for the currencies.</summary>
internal enum Currency
{
    Coins = 1,
    Xp = 5,
    Gems = 6,
    ReplayToken = 7,
}

/// <summary>Changes players' balances and pushes the new ones. Earned XP also brings the rewards of new levels.</summary>
[Service]
[DatabaseStep(
    "payment",
    """
        -- Purchases that succeeded, by the client's ids. It asks again when the reply was lost.
        CREATE TABLE payment (
            player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, id TEXT NOT NULL, PRIMARY KEY (player, id)
        ) WITHOUT ROWID;
        """
)]
internal sealed class Wallet(Levels levels, Lazy<IEnumerable<IAfterXp>> afterXp) : ICalls
{
    private const int LongestId = 64;

    public void AddTo(Functions functions) => functions.Add("GetBalances", TellBalances);

    /// <summary>Pushes the balances over the socket, as every change is, so that they arrive in the right order.</summary>
    private static JsonObject TellBalances(Call call)
    {
        var balances = new JsonObject();
        foreach (var currency in Enum.GetValues<Currency>())
            balances[$"{currency}"] = call.Database.Number($"SELECT {Column(currency)} FROM player WHERE id = ?1", call.Player);
        // The client recognises the answer to its request by this number.
        call.Push("WalletBalances", new() { ["balances"] = balances, ["moves"] = call.Request.Number("moves") });
        return Reply.Done;
    }

    /// <summary>Notes a purchase by the client's ID. False for a retry of one that was paid before, which must not be paid twice.</summary>
    public static bool IsNew(Call call, string? id) =>
        id switch
        {
            null => true,
            { Length: > 0 and <= LongestId } => call.Database.Execute("INSERT OR IGNORE INTO payment VALUES (?1, ?2)", call.Player, id) > 0,
            _ => throw new Refusal("This is not the id of a purchase."),
        };

    /// <summary>Adds an amount to a balance, or takes it away when it is negative, and pushes the new balance to the player.</summary>
    /// <param name="settled">True when no screen animates the change: the client then shows the new balance at once.</param>
    public void Change(Call call, Currency currency, int amount, string reason, bool settled = false)
    {
        if (amount == 0)
            return;
        var column = Column(currency);
        var before = (int)call.Database.Number($"SELECT {column} FROM player WHERE id = ?1", call.Player);
        if (before + (long)amount is < 0 or > int.MaxValue)
            throw new Refusal(amount < 0 ? "Not Enough Currency" : "This balance is full.");
        var balance = before + amount;
        call.Database.Execute($"UPDATE player SET {column} = ?2 WHERE id = ?1", call.Player, balance);
        call.Push(
            "WalletUpdate",
            new()
            {
                ["currency"] = (int)currency,
                ["balance"] = balance,
                ["amount"] = amount,
                ["reason"] = reason,
                ["settled"] = settled,
            }
        );
        if (currency == Currency.Xp)
        {
            foreach (var level in levels.Reached(before, balance))
                Grant(call, level.Reward, $"Level {level.Number}");
            if (amount > 0 && !Robots.Is(call.Database, call.Player))
            {
                foreach (var follower in afterXp.Value)
                    follower.AfterXp(call, amount, balance);
            }
        }
    }

    /// <summary>Pays the currencies that a reward names. Its XP starts no league week: the player may only have come to collect it.</summary>
    public void Grant(Call call, JsonObject reward, string reason, int times = 1, bool settled = false)
    {
        var player = call.For(call.Player);
        void Pay(string part, Currency currency) => Change(player, currency, times * (int)(reward.Number(part) ?? 0), reason, settled);
        Pay("coins", Currency.Coins);
        Pay("gems", Currency.Gems);
        Pay("replays", Currency.ReplayToken);
        Pay("xp", Currency.Xp);
    }

    private static string Column(Currency currency) =>
        currency switch
        {
            Currency.Coins => "coins",
            Currency.Xp => "xp",
            Currency.Gems => "gems",
            _ => "replay_tokens",
        };
}
