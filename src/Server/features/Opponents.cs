using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>Suggests opponents for duels. None comes again before the player has seen all of them.</summary>
[Service]
[DatabaseStep(
    "viewed opponent",
    """
        CREATE TABLE viewed_opponent (
            player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, opponent TEXT NOT NULL REFERENCES player ON DELETE CASCADE,
            PRIMARY KEY (player, opponent)
        ) WITHOUT ROWID;
        CREATE INDEX viewed_opponent_opponent ON viewed_opponent (opponent);
        """
)]
internal sealed class Opponents(Profiles profiles, Sockets sockets) : ICalls
{
    private const int MaxMatches = 30,
        MaxViewed = 500,
        DaysUntilForgotten = 30;

    /// <summary>Players from whom the matches are chosen, besides the robots.</summary>
    private const int MaxCandidates = 300;

    public void AddTo(Functions functions) => functions.Add("RequestPVPMatches", Find);

    private JsonObject Find(Call call)
    {
        if (call.Request.Number("flushViewedPlayers") == 1)
            Forget(call);
        foreach (var viewed in call.Request.Texts("viewedPlayers").Distinct().Take(MaxViewed))
        {
            call.Database.Execute("INSERT OR IGNORE INTO viewed_opponent SELECT ?1, id FROM player WHERE id = ?2", call.Player, viewed);
        }
        var matches = Matches(call);
        // All have been seen: begin again.
        if (matches.Count == 0 && Forget(call))
            matches = Matches(call);
        return Reply.Data(new() { ["players"] = new JsonArray([.. profiles.SeenBy(call, matches)]), ["matches"] = matches.ToJson() });
    }

    /// <returns>False when the player had seen no opponents.</returns>
    private static bool Forget(Call call) => call.Database.Execute("DELETE FROM viewed_opponent WHERE player = ?1", call.Player) > 0;

    /// <summary>
    /// Players who started the game in the last 30 days, those online first, then the robots. Opponents of running duels come last. A player who has
    /// reached the day's limit of invitations to strangers gets only players who know the caller.
    /// </summary>
    private List<string> Matches(Call call)
    {
        var filters = call.Request["filters"] as JsonObject ?? [];
        var fits = $"""
            p.id <> ?1 AND p.name IS NOT NULL
            AND (?3 IS NULL OR p.gender = ?3) AND (?4 IS NULL OR p.country = ?4) AND (NOT ?5 OR p.photo_url IS NOT NULL)
            AND p.id NOT IN (SELECT opponent FROM viewed_opponent WHERE player = ?1) AND NOT {Blocks.AreApart("?1", "p.id")}
            AND (?6 OR {Contacts.Knows("p.id", "?1")})
            """;
        var found = call.Database.All(
            $"""
            SELECT id, is_robot, EXISTS (SELECT 1 FROM duel WHERE duel.id = min(found.id, ?1) || '.' || max(found.id, ?1)) FROM (
                SELECT p.id, 1 AS is_robot, login_day FROM robot CROSS JOIN player p ON p.id = robot.player WHERE {fits}
                UNION ALL SELECT * FROM (
                    SELECT p.id, 0, login_day FROM player p WHERE login_day > ?2 AND {fits} ORDER BY login_day DESC, random() LIMIT {MaxCandidates}
                )
            ) found ORDER BY login_day DESC, random()
            """,
            r => (Id: r.GetString(0), IsRobot: r.GetBoolean(1), IsPlaying: r.GetBoolean(2)),
            call.Player,
            call.Now.ToUnixTimeSeconds() / 86400 - DaysUntilForgotten,
            filters.Text("gender"),
            filters.Text("country"),
            filters.Number("photo") == 1,
            Duel.MayInviteStranger(call)
        );
        return
        [
            .. found
                .Where(one => filters.Number("online") != 1 || sockets.IsOnline(one.Id))
                .OrderBy(one => (one.IsPlaying, one.IsRobot, !sockets.IsOnline(one.Id)))
                .Take(MaxMatches)
                .Select(one => one.Id),
        ];
    }
}
