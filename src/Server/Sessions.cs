using System.Text;
using Microsoft.IdentityModel.JsonWebTokens;
using Microsoft.IdentityModel.Tokens;

namespace Velmora.Server;

/// <param name="Sender">The network address of the current request.</param>
internal sealed record Session(string Id, string Player, string Sender = "");

/// <summary>
/// Opens sessions and signs their tokens: one for calls, which lasts an hour, and one that renews both. When a session ends, so do its tokens
/// and its socket.
/// </summary>
[Service]
[DatabaseStep(
    "session",
    """
        CREATE TABLE session (
            id TEXT PRIMARY KEY,
            player TEXT NOT NULL REFERENCES player ON DELETE CASCADE,
            -- Unix seconds.
            expires INTEGER NOT NULL,
            -- The kind of identity that opened it; null for a password.
            opened_by TEXT
        ) WITHOUT ROWID;
        CREATE INDEX session_player ON session (player);
        """
)]
internal sealed class Sessions(Database database, TimeProvider clock, Keys keys)
{
    private const string Auth = "auth";
    private const string Refresh = "refresh";

    /// <summary>
    /// Open sessions that a player may have for each way to sign in. The oldest ones end. The ways count separately, so that a lost phone that signs
    /// in again and again cannot end the session in which its owner changes the password.
    /// </summary>
    private const int MaxSessions = 100;

    private static readonly TimeSpan AuthLife = TimeSpan.FromHours(1);
    private static readonly TimeSpan RefreshLife = TimeSpan.FromDays(60);

    private readonly JsonWebTokenHandler _tokens = new() { SetDefaultTimesOnTokenCreation = false };
    private readonly SymmetricSecurityKey _key = new(Encoding.UTF8.GetBytes(keys.Token));

    /// <summary>Opens a session for a player who has just signed in. Runs inside a transaction.</summary>
    /// <param name="by">The kind of identity that signed in; null for a password.</param>
    public object Open(Work work, Session session, string name, bool created, string? by)
    {
        var player = session.Player;
        End(
            work,
            """
            player = ?1 AND (expires < ?2 OR id IN (
                SELECT id FROM session WHERE player = ?1 AND opened_by IS ?3 ORDER BY expires DESC LIMIT -1 OFFSET ?4
            ))
            """,
            player,
            work.Now.ToUnixTimeSeconds(),
            by,
            MaxSessions - 1
        );
        database.Execute(
            "INSERT INTO session (id, player, expires, opened_by) VALUES (?1, ?2, ?3, ?4)",
            session.Id,
            player,
            (work.Now + RefreshLife).ToUnixTimeSeconds(),
            by
        );
        return Tokens(session, name, created, work.Now);
    }

    /// <returns>New tokens; null when the session has ended.</returns>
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
    public void EndOthers(Work work, string player, string keep = "") => End(work, "player = ?1 AND id <> ?2", player, keep);

    /// <summary>Ends a session. Runs inside a transaction.</summary>
    public void End(Work work, string id) => End(work, "id = ?1", id);

    private void End(Work work, string which, params ReadOnlySpan<object?> values)
    {
        var ended = database.All($"DELETE FROM session WHERE {which} RETURNING id", r => r.GetString(0), values);
        if (ended.Count > 0)
            work.CloseSockets(ended);
    }

    /// <summary>The session of an auth token; null when the token is not valid. The call checks later whether the session is still open.</summary>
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
