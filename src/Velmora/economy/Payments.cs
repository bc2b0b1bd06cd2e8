namespace Velmora;

/// <summary>
/// The one way to pay and to claim. It asks again while the player waits, and the server carries out each call once, however often
/// it hears of it. Without any answer the wallet takes the server's balances.
/// </summary>
[Service]
public sealed class Payments(IService service, ILocalUser player, Wallet wallet) : IDisposable
{
    private const string Kind = KeptCalls.Prefix + "purchases_";

    private bool _ended;

    public void Dispose() => _ended = true;

    /// <summary>For what a player claims: the reply, or null when none came.</summary>
    public async Task<TResponse?> Claim<TRequest, TResponse>(RLTypedRequest<TRequest, TResponse> request)
        where TRequest : RLTypedRequest<TRequest, TResponse>
        where TResponse : RLTypedResponse
    {
        if (await service.Insist(request) is { } reply)
            return reply;
        wallet.TakeServerBalances();
        return null;
    }

    /// <summary>Pays, and takes the price off the shown balance when the server has done so.</summary>
    /// <param name="purchase">
    /// What is bought, by any text of its own. When no reply came, the player pays once however often he tries again.
    /// </param>
    public async Task<TResponse?> Pay<TRequest, TResponse>(
        RLTypedRequest<TRequest, TResponse> request,
        string purchase,
        Wallet.Currency currency,
        int price
    )
        where TRequest : RLTypedRequest<TRequest, TResponse>
        where TResponse : RLTypedResponse
    {
        var owner = player.velmoraID;
        var isNew = !IsUnanswered(purchase);
        if (isNew)
            Keep(owner, purchase, Guid.NewGuid().ToString("N"));
        request.JSONData["purchaseId"] = Unanswered(owner)[purchase];
        var takeovers = Wallet.Takeovers;
        // When the app began anew meanwhile, nobody has heard the reply.
        if (await Claim(request) is not { } reply || _ended)
            return null;
        Keep(owner, purchase, null);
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
    public bool IsUnanswered(string purchase) => Unanswered(player.velmoraID).ContainsKey(purchase);

    // The ids that the server knows purchases by. They outlast the game and a log-out.
    private static Dictionary<string, string> Unanswered(string owner) =>
        Json.ReadWhatFits<Dictionary<string, string>>(VelmoraPrefs.Store.GetString(Kind + owner, "{}") ?? "{}") ?? [];

    private static void Keep(string owner, string purchase, string? id)
    {
        var all = Unanswered(owner);
        if (id == null)
            all.Remove(purchase);
        else
            all[purchase] = id;
        VelmoraPrefs.Store.Set(Kind + owner, Json.Write(all));
        VelmoraPrefs.Store.Flush();
    }
}
