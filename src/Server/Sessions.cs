using System.Text;
using Microsoft.IdentityModel.JsonWebTokens;
using Microsoft.IdentityModel.Tokens;

namespace Velmora.Server;

/// <param name="Sender">The address that the present request comes from.</param>
internal sealed record Session(string Id, string Player, string Sender = "");

/// <summary>Gives out signed tokens and recognises them. Both tokens of a session end with it.</summary>
[Service]
[DatabaseStep(
    "session",
    """
        CREATE TABLE session (
            id TEXT PRIMARY KEY, player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, expires INTEGER NOT NULL
        ) WITHOUT ROWID;
        CREATE INDEX session_player ON session (player);
        """
)]
[DatabaseStep("session by device", "ALTER TABLE session ADD COLUMN by_device INTEGER NOT NULL DEFAULT 0", After = "session")]
internal sealed class Sessions(Database database, TimeProvider clock, Keys keys)
{
    private const string Auth = "auth";
    private const string Refresh = "refresh";

    /// <summary>More than any player has devices. A sign-in too many ends the session that was renewed the longest ago.</summary>
    private const int MostSessions = 20;

    private static readonly TimeSpan AuthLife = TimeSpan.FromHours(1);
    private static readonly TimeSpan RefreshLife = TimeSpan.FromDays(60);

    private readonly JsonWebTokenHandler _tokens = new() { SetDefaultTimesOnTokenCreation = false };
    private readonly SymmetricSecurityKey _key = new(Encoding.UTF8.GetBytes(keys.Token));

    /// <summary>Opens a session for a player who has just proved who they are. Runs inside a transaction.</summary>
    public object Open(Session session, string name, bool created)
    {
        var (player, now) = (session.Player, clock.GetUtcNow());
        database.Execute("DELETE FROM session WHERE player = ?1 AND expires < ?2", player, now.ToUnixTimeSeconds());
        database.Execute(
            "DELETE FROM session WHERE id IN (SELECT id FROM session WHERE player = ?1 ORDER BY expires DESC LIMIT -1 OFFSET ?2)",
            player,
            MostSessions - 1
        );
        database.Execute(
            "INSERT INTO session (id, player, expires) VALUES (?1, ?2, ?3)",
            session.Id,
            player,
            (now + RefreshLife).ToUnixTimeSeconds()
        );
        return Tokens(session, name, created, now);
    }

    /// <returns>New tokens, or null when the refresh token is no good any more.</returns>
    public async Task<object?> Renew(string refreshToken)
    {
        if (await Read(refreshToken, Refresh) is not { } session)
            return null;
        return await database.Transaction(() =>
        {
            var now = clock.GetUtcNow();
            if (!IsOpen(database, session, now))
                return null;
            database.Execute("UPDATE session SET expires = ?2 WHERE id = ?1", session.Id, (now + RefreshLife).ToUnixTimeSeconds());
            var name = database.First("SELECT pvp_id FROM player WHERE id = ?1", r => r.GetString(0), session.Player);
            return Tokens(session, name!, false, now);
        });
    }

    /// <summary>Ends all sessions of a player but one. Runs inside a transaction.</summary>
    public void EndOthers(string player, string keep = "") =>
        database.Execute("DELETE FROM session WHERE player = ?1 AND id <> ?2", player, keep);

    public Task End(Session session) => database.Transaction(() => database.Execute("DELETE FROM session WHERE id = ?1", session.Id));

    /// <summary>The session an auth token speaks for; whether it is still open is asked inside the transaction of the call.</summary>
    public Task<Session?> Read(string token) => Read(token, Auth);

    public Task<bool> IsOpen(Session session) => database.Transaction(() => IsOpen(database, session, clock.GetUtcNow()));

    public static bool IsOpen(Database database, Session session, DateTimeOffset now) =>
        database.Number("SELECT expires FROM session WHERE id = ?1", session.Id) > now.ToUnixTimeSeconds();

    private object Tokens(Session session, string name, bool created, DateTimeOffset now) =>
        new
        {
            created,
            token = Sign(session, name, Auth, now + AuthLife),
            refresh_token = Sign(session, name, Refresh, now + RefreshLife),
        };

    // The client reads the player's id, name and the expiry from the token, under these names.
    private string Sign(Session session, string name, string use, DateTimeOffset expires) =>
        _tokens.CreateToken(
            new SecurityTokenDescriptor
            {
                Claims = new Dictionary<string, object>
                {
                    ["tid"] = session.Id,
                    ["uid"] = session.Player,
                    ["usn"] = name,
                    ["use"] = use,
                },
                Expires = expires.UtcDateTime,
                SigningCredentials = new(_key, SecurityAlgorithms.HmacSha256),
            }
        );

    private async Task<Session?> Read(string token, string use)
    {
        var result = await _tokens.ValidateTokenAsync(
            token,
            new TokenValidationParameters
            {
                IssuerSigningKey = _key,
                ValidAlgorithms = [SecurityAlgorithms.HmacSha256],
                ValidateIssuer = false,
                ValidateAudience = false,
                LifetimeValidator = (_, expires, _, _) => expires > clock.GetUtcNow().UtcDateTime,
            }
        );
        return result.IsValid && (string)result.Claims["use"] == use
            ? new((string)result.Claims["tid"], (string)result.Claims["uid"])
            : null;
    }
}
