using System.Net;
using System.Threading.RateLimiting;

namespace Velmora.Server;

/// <summary>How much may be asked for: of an address in a while, and of a session at once. Beyond it the answer is 429, and games ask again.</summary>
internal static class Requests
{
    /// <summary>A school starts the game together: 500 players call 7500 times.</summary>
    private const int Burst = 10_000,
        ASecond = 400;

    /// <summary>A game sends one call after the other, and now and then a second one beside it.</summary>
    private const int AtOnce = 2,
        MostWaiting = 100;

    public static IServiceCollection AddRequestLimits(this IServiceCollection services) =>
        services.AddRateLimiter(limits =>
        {
            limits.RejectionStatusCode = StatusCodes.Status429TooManyRequests;
            limits.GlobalLimiter = PartitionedRateLimiter.CreateChained(
                PartitionedRateLimiter.Create<HttpContext, string>(context =>
                    RateLimitPartition.GetTokenBucketLimiter(
                        Place(context.Connection.RemoteIpAddress),
                        _ => new()
                        {
                            TokenLimit = Burst,
                            TokensPerPeriod = ASecond,
                            ReplenishmentPeriod = TimeSpan.FromSeconds(1),
                        }
                    )
                ),
                PartitionedRateLimiter.Create<HttpContext, string>(context =>
                    context.Request.Headers.Authorization.ToString() is ['B', 'e', ..] session
                        ? RateLimitPartition.GetConcurrencyLimiter(session, _ => new() { PermitLimit = AtOnce, QueueLimit = MostWaiting })
                        : RateLimitPartition.GetNoLimiter("")
                )
            );
        });

    /// <summary>Whoever has long addresses has a whole network of them, which begin alike: all of it is one place.</summary>
    public static string Place(IPAddress? address)
    {
        address ??= IPAddress.None;
        return Convert.ToHexString([.. (address.IsIPv4MappedToIPv6 ? address.MapToIPv4() : address).GetAddressBytes().Take(6)]);
    }
}
