using System.Text.Json;
using Microsoft.IdentityModel.JsonWebTokens;
using Microsoft.IdentityModel.Tokens;

namespace Velmora.Server;

/// <summary>Checks identity tokens against the keys that Apple publishes.</summary>
internal sealed class AppleTokens(string? clientId, string issuer = "https://appleid.apple.com")
{
    private static readonly HttpClient Web = new() { Timeout = TimeSpan.FromSeconds(10) };

    /// <summary>Minimum milliseconds between two requests to Apple for its keys: forged tokens with unknown keys could cause thousands.</summary>
    private const int BetweenFetches = 10_000;

    private readonly JsonWebTokenHandler _tokens = new();
    private readonly Lock _fetching = new();
    private Task<JsonWebKeySet?>? _keys;
    private long _fetchAgain;

    /// <returns>The person's ID at Apple; null when the token is not valid for this app.</returns>
    public async Task<string?> Subject(string? token)
    {
        if (clientId == null || !_tokens.CanReadToken(token))
            return null;
        var result = await Check(token, await Keys(anew: false));
        // Apple has changed its keys, or could not be reached before.
        if (result is null or { Exception: SecurityTokenSignatureKeyNotFoundException })
            result = await Check(token, await Keys(anew: true));
        return result is { IsValid: true } && result.Claims.TryGetValue("sub", out var subject) ? subject as string : null;
    }

    private Task<JsonWebKeySet?> Keys(bool anew)
    {
        lock (_fetching)
        {
            if (_keys != null && !(anew && Environment.TickCount64 >= _fetchAgain))
                return _keys;
            _fetchAgain = Environment.TickCount64 + BetweenFetches;
            return _keys = Fetch(_keys);
        }
    }

    private async Task<JsonWebKeySet?> Fetch(Task<JsonWebKeySet?>? known)
    {
        try
        {
            return new(await Web.GetStringAsync(issuer + "/auth/keys"));
        }
        catch (Exception failure) when (failure is HttpRequestException or TaskCanceledException or ArgumentException or JsonException)
        {
            return known == null ? null : await known;
        }
    }

    private async Task<TokenValidationResult?> Check(string? token, JsonWebKeySet? keys) =>
        keys == null
            ? null
            : await _tokens.ValidateTokenAsync(
                token,
                new TokenValidationParameters
                {
                    ValidIssuer = issuer,
                    ValidAudience = clientId,
                    ValidAlgorithms = [SecurityAlgorithms.RsaSha256],
                    IssuerSigningKeys = keys.GetSigningKeys(),
                }
            );
}
