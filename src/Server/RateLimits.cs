using System.Net;
using System.Threading.RateLimiting;

namespace Velmora.Server;

/// <summary>How many calls run at once. Others wait, oldest first, so that one player or address cannot delay all others.</summary>
[Service]
internal sealed class RateLimits
{
    /// <summary>A school of 500 players starts together: each game calls up to five times at once.</summary>
    private const int MaxAtOncePerAddress = 2,
        MaxWaitingPerAddress = 10_000;

    /// <summary>A game has two calls at once, and a broken connection may hold some more. Their answers lie in memory until they are read.</summary>
    private const int MaxAtOncePerSession = 8,
        MaxWaitingPerSession = 100;

    private readonly PartitionedRateLimiter<string> _addresses = PartitionedRateLimiter.Create<string, string>(address =>
        Concurrency(address, MaxAtOncePerAddress, MaxWaitingPerAddress)
    );

    /// <summary>Waits for a turn among the calls of an address. It ends with the result's disposal.</summary>
    public async Task<RateLimitLease> Wait(string address, CancellationToken stop)
    {
        var turn = await _addresses.AcquireAsync(address, 1, stop);
        return turn.IsAcquired ? turn : throw TooMany;
    }

    private static ProtocolError TooMany => ProtocolError.TooMany("The server is busy. Please try again.");

    /// <summary>Limits the requests of a session from their first byte to the last one of the answer.</summary>
    public static void AddTo(IServiceCollection services) =>
        services.AddRateLimiter(limits =>
        {
            limits.OnRejected = (rejected, _) => new(Http.Fail(rejected.HttpContext, TooMany));
            limits.GlobalLimiter = PartitionedRateLimiter.Create<HttpContext, string>(context =>
                context.Request.Headers.Authorization.ToString() is ['B', 'e', ..] session
                    ? Concurrency(session, MaxAtOncePerSession, MaxWaitingPerSession)
                    : RateLimitPartition.GetNoLimiter("")
            );
        });

    /// <summary>The key of an address for all limits. The provider of an IPv6 address usually gives its user all that begin with the same 48 bits.</summary>
    public static string Key(IPAddress? address)
    {
        address ??= IPAddress.None;
        return Convert.ToHexString([.. (address.IsIPv4MappedToIPv6 ? address.MapToIPv4() : address).GetAddressBytes().Take(6)]);
    }

    private static RateLimitPartition<string> Concurrency(string key, int atOnce, int waiting) =>
        RateLimitPartition.GetConcurrencyLimiter(key, _ => new() { PermitLimit = atOnce, QueueLimit = waiting });
}
