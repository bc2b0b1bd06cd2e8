using Microsoft.IdentityModel.JsonWebTokens;
using Microsoft.IdentityModel.Tokens;

namespace Velmora.Server;

/// <summary>Checks identity tokens against the keys that Apple publishes.</summary>
internal sealed class AppleTokens(string? clientId, string issuer = "https://appleid.apple.com")
{
    private static readonly HttpClient Web = new() { Timeout = TimeSpan.FromSeconds(10) };

    private readonly JsonWebTokenHandler _tokens = new();
    private JsonWebKeySet? _keys;

    /// <returns>Apple's id of the person, or null when the token proves nothing to this app.</returns>
    public async Task<string?> Subject(string? token)
    {
        if (clientId == null || !_tokens.CanReadToken(token))
            return null;
        var result = _keys == null ? null : await Check(token, _keys);
        if (result is not { IsValid: true } && result?.Exception is null or SecurityTokenSignatureKeyNotFoundException)
        {
            // First use, or Apple has changed its keys.
            try
            {
                _keys = new JsonWebKeySet(await Web.GetStringAsync(issuer + "/auth/keys"));
            }
            catch (Exception failure) when (failure is HttpRequestException or TaskCanceledException)
            {
                return null;
            }
            result = await Check(token, _keys);
        }
        return result is { IsValid: true } && result.Claims.TryGetValue("sub", out var subject) ? subject as string : null;
    }

    private Task<TokenValidationResult> Check(string? token, JsonWebKeySet keys) =>
        _tokens.ValidateTokenAsync(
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
