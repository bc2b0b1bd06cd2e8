/*
 * Ties an invited player to a host and credits the host later, once. Accept stores the pair when
 * the new player's game sends the host's id; AfterXp looks it up when that player, the one
 * calling, gains XP. They share only the table, where "played" goes from 0 to 1.
 */
using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>New players who came through another player's link. Each counts for a goal of that player, the host, on reaching level 5.</summary>
[Service]
[DatabaseStep(
    "invitation",
    """
        -- "played" is 1 once the invited player has counted for the host.
        CREATE TABLE invitation (
            player TEXT PRIMARY KEY REFERENCES player ON DELETE CASCADE, host TEXT NOT NULL REFERENCES player ON DELETE CASCADE,
            played INTEGER NOT NULL DEFAULT 0
        ) WITHOUT ROWID;
        CREATE INDEX invitation_host ON invitation (host);
        """
)]
internal sealed class Invitations(Goals goals, Levels levels) : ICalls, IAfterXp
{
    private const int LevelToCount = 5;

    public void AddTo(Functions functions) => functions.Add("InstallNewAppByRef", Accept);

    public void AfterXp(Call call, int amount, int xp)
    {
        // A gain may skip levels: from 4 to 6 still counts. Higher levels pass here too, so
        // "played" must prevent a second count.
        if (levels.Of(xp) < LevelToCount)
            return;
        var host = call.Database.First("SELECT host FROM invitation WHERE player = ?1 AND NOT played", r => r.GetString(0), call.Player);
        if (host == null)
            return;
        call.Database.Execute("UPDATE invitation SET played = 1 WHERE player = ?1", call.Player);
        // Counted in the host's name, as call.Player is the invited one.
        goals.Count(call.For(host), "Referral_Installs");
    }

    private static JsonObject Accept(Call call)
    {
        var host = call.Request.Need("idCreatorRefLink");
        if (!Profiles.IsAnother(call, host))
            throw new Refusal("There is no such player.");
        // New means created within the last day and without a row in round_count.
        var isNew =
            call.Database.Number(
                """
                SELECT count(*) FROM player WHERE id = ?1 AND created >= ?2
                    AND NOT EXISTS (SELECT 1 FROM round_count WHERE player = ?1)
                """,
                call.Player,
                call.Now.AddDays(-1).ToUnixTimeMilliseconds()
            ) > 0;
        if (!isNew)
            throw new Refusal("Only new players can accept an invitation.");
        // The player is the primary key, so the first host stays: accepting another link changes
        // nothing, yet is answered as done.
        call.Database.Execute("INSERT OR IGNORE INTO invitation (player, host) VALUES (?1, ?2)", call.Player, host);
        return Reply.Done;
    }
}
