using System.Net;
using System.Threading.RateLimiting;

namespace Velmora.Server;

/// <summary>Limits the calls that run at once. Further ones wait, oldest first, so that one player or address cannot delay all others.</summary>
[Service]
internal sealed class RateLimits
{
    /// <summary>Calls of one network address. When a school of 500 players starts together, thousands wait.</summary>
    private const int MaxAtOncePerAddress = 2,
        MaxWaitingPerAddress = 10_000;

    /// <summary>Calls of one session. A client makes two at once, and broken connections may hold some more. Unread answers take memory.</summary>
    private const int MaxAtOncePerSession = 8,
        MaxWaitingPerSession = 100;

    /// <summary>Unfinished long calls and uploads take memory and disk space.</summary>
    private const int MaxLongAtOncePerAddress = 50;

    private readonly PartitionedRateLimiter<string> _addresses = PartitionedRateLimiter.Create<string, string>(address =>
        Concurrency(address, MaxAtOncePerAddress, MaxWaitingPerAddress)
    );

    /// <summary>Waits for a call's turn among those of its address. The call disposes the result when it is done.</summary>
    public async Task<RateLimitLease> Wait(string address, CancellationToken stop)
    {
        var turn = await _addresses.AcquireAsync(address, 1, stop);
        return turn.IsAcquired ? turn : throw TooMany;
    }

    /// <summary>
    /// Waits for a turn of slow work, such as hashing a password. An address has separate turns for it, so that its other calls do not wait behind
    /// it.
    /// </summary>
    public Task<RateLimitLease> WaitForSlowWork(string address, CancellationToken stop) => Wait("slow " + address, stop);

    /// <summary>Limits the requests of a session, and long ones of an address, from their first byte to the last one of the answer.</summary>
    public static void AddTo(IServiceCollection services) =>
        services.AddRateLimiter(limits =>
        {
            limits.OnRejected = (rejected, _) => new(Http.Fail(rejected.HttpContext, TooMany));
            limits.GlobalLimiter = PartitionedRateLimiter.CreateChained(
                PartitionedRateLimiter.Create<HttpContext, string>(context =>
                    context.Request.Headers.Authorization.ToString() is ['B', 'e', ..] session
                        ? Concurrency(session, MaxAtOncePerSession, MaxWaitingPerSession)
                        : RateLimitPartition.GetNoLimiter("")
                ),
                PartitionedRateLimiter.Create<HttpContext, string>(context =>
                    context.Request.ContentLength > Http.LargestFromStranger || context.Request.Headers.TransferEncoding.Count > 0
                        ? Concurrency(Key(context.Connection.RemoteIpAddress), MaxLongAtOncePerAddress, MaxWaitingPerAddress)
                        : RateLimitPartition.GetNoLimiter("")
                )
            );
        });

    /// <summary>The key of a network address in all limits. Only the first 48 bits of an IPv6 address count: one home may have all others.</summary>
    public static string Key(IPAddress? address)
    {
        address ??= IPAddress.None;
        return Convert.ToHexString([.. (address.IsIPv4MappedToIPv6 ? address.MapToIPv4() : address).GetAddressBytes().Take(6)]);
    }

    private static ProtocolError TooMany => ProtocolError.TooMany("The server is busy. Please try again.");

    private static RateLimitPartition<string> Concurrency(string key, int atOnce, int waiting) =>
        RateLimitPartition.GetConcurrencyLimiter(key, _ => new() { PermitLimit = atOnce, QueueLimit = waiting });
}
