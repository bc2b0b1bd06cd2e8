namespace Velmora;

/// <summary>
/// Sends payments and claims, with retries while the player waits. The server runs each call once, even when it arrives several times. If
/// no answer comes, the wallet fetches the server's balances.
/// </summary>
[Service]
public sealed class Payments(IService service, ILocalUser player, Wallet wallet) : IDisposable
{
    private const string Unanswered = RetryQueue.Prefix + "purchases_",
        Unused = RetryQueue.Prefix + "unused_";

    private bool _ended;

    public void Dispose() => _ended = true;

    /// <summary>Claims a reward. Returns null when no reply came.</summary>
    public async Task<TResponse?> Claim<TRequest, TResponse>(RLTypedRequest<TRequest, TResponse> request)
        where TRequest : RLTypedRequest<TRequest, TResponse>
        where TResponse : RLTypedResponse
    {
        if (await service.AskWithRetry(request) is { } reply)
            return reply;
        wallet.TakeServerBalances();
        return null;
    }

    /// <summary>Pays, and lowers the shown balance once the server has confirmed.</summary>
    /// <param name="purchase">
    /// A unique key for what is bought. When no reply came, further attempts with the same key are charged only once.
    /// </param>
    /// <param name="usedLater">
    /// The purchase stays valid until <see cref="Use"/>: paying for it again before that is free, as the game may have ended meanwhile.
    /// </param>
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
        // If the app has reloaded meanwhile, nothing waits for this reply.
        if (await Claim(request) is not { } reply || _ended)
            return null;
        if (usedLater && !reply.HasErrors)
            Keep(Unused, owner, purchase, id);
        Keep(Unanswered, owner, purchase, null);
        if (reply.HasErrors || price == 0)
            return reply;
        // A balance that arrived meanwhile may or may not include the price, so fetch it again.
        if (!isNew || takeovers != Wallet.Takeovers || !currency.CheckWithdraw(price))
            wallet.TakeServerBalances();
        else
            currency.Withdraw(price);
        return reply;
    }

    /// <summary>The purchase may already be paid, so the player can retry with any balance.</summary>
    public bool IsUnanswered(string purchase) => Kept(Unanswered, player.velmoraID).ContainsKey(purchase);

    /// <summary>The purchase is paid but was not used yet.</summary>
    public bool IsUnused(string purchase) => Kept(Unused, player.velmoraID).ContainsKey(purchase);

    /// <summary>Marks the purchase as used: the next one costs its price again.</summary>
    public void Use(string purchase) => Keep(Unused, player.velmoraID, purchase, null);

    // Ids that the server identifies purchases by. They are stored on the device and survive a restart and a log-out.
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
