using System.Net;
using System.Security.Cryptography;
using System.Text;
using Microsoft.IdentityModel.JsonWebTokens;
using Microsoft.IdentityModel.Tokens;
using Velmora.Server;

namespace Server.Tests;

public sealed class AppleTokenTests
{
    private static readonly RsaSecurityKey Key = new(RSA.Create(2048)) { KeyId = "1" };

    private int _asked;

    [Fact]
    public async Task Only_a_token_signed_for_this_app_is_accepted()
    {
        var issuer = PublishKeys();
        var apple = new AppleTokens("app.velmora", issuer);

        Assert.Equal("ann", await apple.Subject(Token(issuer, "app.velmora", Key, minutes: 5)));

        Assert.Null(await apple.Subject(Token(issuer, "another.app", Key, minutes: 5)));
        Assert.Null(await apple.Subject(Token("https://example.com", "app.velmora", Key, minutes: 5)));
        Assert.Null(await apple.Subject(Token(issuer, "app.velmora", Key, minutes: -10)));
        Assert.Null(await apple.Subject(Token(issuer, "app.velmora", new(RSA.Create(2048)) { KeyId = "1" }, minutes: 5)));
        Assert.Null(await apple.Subject("not a token"));
        Assert.Null(await new AppleTokens(null, issuer).Subject(Token(issuer, "app.velmora", Key, minutes: 5)));
    }

    [Fact]
    public async Task Tokens_with_forged_keys_do_not_cause_a_request_each()
    {
        var issuer = PublishKeys();
        var apple = new AppleTokens("app.velmora", issuer);
        using var forged = RSA.Create(2048);
        for (var i = 0; i < 50; i++)
            Assert.Null(await apple.Subject(Token(issuer, "app.velmora", new(forged) { KeyId = $"forged{i}" }, minutes: 5)));
        Assert.Equal("ann", await apple.Subject(Token(issuer, "app.velmora", Key, minutes: 5)));
        Assert.InRange(_asked, 1, 9);
    }

    private static string Token(string issuer, string audience, RsaSecurityKey key, int minutes) =>
        new JsonWebTokenHandler().CreateToken(
            new SecurityTokenDescriptor
            {
                Issuer = issuer,
                Audience = audience,
                Claims = new Dictionary<string, object> { ["sub"] = "ann" },
                NotBefore = DateTime.UtcNow.AddHours(-1),
                Expires = DateTime.UtcNow.AddMinutes(minutes),
                SigningCredentials = new(key, SecurityAlgorithms.RsaSha256),
            }
        );

    private string PublishKeys()
    {
        // Asks the system for a free port, since a guessed one may be taken.
        using var probe = new System.Net.Sockets.TcpListener(IPAddress.Loopback, 0);
        probe.Start();
        var port = ((IPEndPoint)probe.LocalEndpoint).Port;
        probe.Stop();
        var listener = new HttpListener();
        listener.Prefixes.Add($"http://127.0.0.1:{port}/");
        listener.Start();
        var key = JsonWebKeyConverter.ConvertFromRSASecurityKey(new(Key.Rsa.ExportParameters(false)) { KeyId = "1" });
        var keys = Encoding.UTF8.GetBytes(
            $$"""{"keys":[{"kty":"RSA","kid":"1","use":"sig","alg":"RS256","n":"{{key.N}}","e":"{{key.E}}"}]}"""
        );
        _ = Task.Run(async () =>
        {
            while (true)
            {
                var context = await listener.GetContextAsync();
                _asked++;
                await context.Response.OutputStream.WriteAsync(keys);
                context.Response.Close();
            }
        });
        return $"http://127.0.0.1:{port}";
    }
}
