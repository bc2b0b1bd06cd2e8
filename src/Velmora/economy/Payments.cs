namespace Velmora;

/// <summary>
/// The one way to pay and to claim. It asks again while the player waits, and the server carries out each call once, however often
/// it hears of it. Without any answer the wallet takes the server's balances.
/// </summary>
[Service]
public sealed class Payments(IService service, ILocalUser player, Wallet wallet) : IDisposable
{
    private const string Unanswered = RetryQueue.Prefix + "purchases_",
        Unused = RetryQueue.Prefix + "unused_";

    private bool _ended;

    public void Dispose() => _ended = true;

    /// <summary>For what a player claims: the reply, or null when none came.</summary>
    public async Task<TResponse?> Claim<TRequest, TResponse>(RLTypedRequest<TRequest, TResponse> request)
        where TRequest : RLTypedRequest<TRequest, TResponse>
        where TResponse : RLTypedResponse
    {
        if (await service.AskWithRetry(request) is { } reply)
            return reply;
        wallet.TakeServerBalances();
        return null;
    }

    /// <summary>Pays, and takes the price off the shown balance when the server has done so.</summary>
    /// <param name="purchase">
    /// What is bought, by any text of its own. When no reply came, the player pays once however often he tries again.
    /// </param>
    /// <param name="usedLater">Until <see cref="Use"/> the player gets the same again for nothing: the game may have ended meanwhile.</param>
    public async Task<TResponse?> Pay<TRequest, TResponse>(
        RLTypedRequest<TRequest, TResponse> request,
        string purchase,
        Wallet.Currency currency,
        int price,
        bool usedLater = false
    )
        where TRequest : RLTypedRequest<TRequest, TResponse>
        where TResponse : RLTypedResponse
    {
        var owner = player.velmoraID;
        var isNew = !IsUnanswered(purchase);
        if (isNew)
            Keep(Unanswered, owner, purchase, Kept(Unused, owner).GetValueOrDefault(purchase) ?? Guid.NewGuid().ToString("N"));
        var id = Kept(Unanswered, owner)[purchase];
        request.JSONData["purchaseId"] = id;
        var takeovers = Wallet.Takeovers;
        // When the app began anew meanwhile, nobody has heard the reply.
        if (await Claim(request) is not { } reply || _ended)
            return null;
        if (usedLater && !reply.HasErrors)
            Keep(Unused, owner, purchase, id);
        Keep(Unanswered, owner, purchase, null);
        if (reply.HasErrors || price == 0)
            return reply;
        // The price may be missing in a balance that came meanwhile.
        if (!isNew || takeovers != Wallet.Takeovers || !currency.CheckWithdraw(price))
            wallet.TakeServerBalances();
        else
            currency.Withdraw(price);
        return reply;
    }

    /// <summary>It may be paid already: the player can try again whatever he has left.</summary>
    public bool IsUnanswered(string purchase) => Kept(Unanswered, player.velmoraID).ContainsKey(purchase);

    /// <summary>It is paid, and nothing has come of it yet.</summary>
    public bool IsUnused(string purchase) => Kept(Unused, player.velmoraID).ContainsKey(purchase);

    /// <summary>From now on it costs its price again.</summary>
    public void Use(string purchase) => Keep(Unused, player.velmoraID, purchase, null);

    // The ids that the server knows purchases by. They outlast the game and a log-out.
    private static Dictionary<string, string> Kept(string kind, string owner) =>
        Json.ReadWhatFits<Dictionary<string, string>>(VelmoraPrefs.Store.GetString(kind + owner, "{}") ?? "{}") ?? [];

    private static void Keep(string kind, string owner, string purchase, string? id)
    {
        var all = Kept(kind, owner);
        if (id == null)
            all.Remove(purchase);
        else
            all[purchase] = id;
        VelmoraPrefs.Store.Set(kind + owner, Json.Write(all));
        VelmoraPrefs.Store.Flush();
    }
}
