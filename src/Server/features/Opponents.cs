using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>Suggests players to duel with, none twice before all have been seen.</summary>
[Service]
[DatabaseStep(
    "viewed opponent",
    """
        CREATE TABLE viewed_opponent (
            player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, opponent TEXT NOT NULL REFERENCES player ON DELETE CASCADE,
            PRIMARY KEY (player, opponent)
        ) WITHOUT ROWID;
        """
)]
[DatabaseStep("opponent viewed", "CREATE INDEX viewed_opponent_opponent ON viewed_opponent (opponent)", After = "viewed opponent")]
[DatabaseStep("last seen", "CREATE INDEX player_login_day ON player (login_day)", After = "player")]
internal sealed class Opponents(Profiles profiles, Sockets sockets) : ICalls
{
    private const int MostMatches = 30,
        MostViewed = 500,
        MostRemembered = 5000,
        DaysUntilForgotten = 30;

    /// <summary>Among many players the best are chosen of so many, from a random place on, whatever is asked for: everybody waits meanwhile.</summary>
    private const int LookedAt = 300;

    public void AddTo(Functions functions) => functions.Add("RequestPVPMatches", Find);

    private JsonObject Find(Call call)
    {
        if (
            call.Request.Number("flushViewedPlayers") == 1
            || call.Database.Number("SELECT count(*) FROM viewed_opponent WHERE player = ?1", call.Player) > MostRemembered
        )
        {
            Forget(call);
        }
        foreach (var viewed in call.Request.Texts("viewedPlayers").Distinct().Take(MostViewed))
        {
            call.Database.Execute("INSERT OR IGNORE INTO viewed_opponent SELECT ?1, id FROM player WHERE id = ?2", call.Player, viewed);
        }
        var matches = Matches(call);
        // Everybody has been seen: begin anew.
        if (matches.Count == 0 && Forget(call))
            matches = Matches(call);
        return Reply.Data(new() { ["players"] = new JsonArray([.. profiles.SeenBy(call, matches)]), ["matches"] = matches.ToJson() });
    }

    /// <returns>False when there was nobody to forget.</returns>
    private static bool Forget(Call call) => call.Database.Execute("DELETE FROM viewed_opponent WHERE player = ?1", call.Player) > 0;

    /// <summary>
    /// Players who were here lately and have a name by now, and the robots; rather those who are online and know the wanted game, and last whom
    /// the player has a duel with: he is promised somebody new.
    /// </summary>
    private List<string> Matches(Call call)
    {
        var filters = call.Request["filters"] as JsonObject ?? [];
        var game = (call.Request["minigameInfo"] as JsonObject)?.Text("minigame");
        var found = call.Database.All(
            $"""
            WITH days AS (
                -- One after the other, or all who were here on the same day would be read to find some.
                SELECT ?2 + {DaysUntilForgotten + 1} AS day UNION ALL SELECT day - 1 FROM days WHERE day > ?2
            ), here AS (
                SELECT * FROM (
                    SELECT id FROM days CROSS JOIN player INDEXED BY player_here ON login_day = day AND id < ?7
                    WHERE name IS NOT NULL LIMIT ?8
                )
                UNION ALL
                SELECT * FROM (
                    SELECT id FROM days CROSS JOIN player INDEXED BY player_here ON login_day = day AND id >= ?7
                    WHERE name IS NOT NULL LIMIT ?8
                )
                LIMIT ?8
            ), some AS (
                SELECT id, 0 AS robot FROM here UNION ALL SELECT player, 1 FROM robot
            )
            SELECT player.id, robot,
                player.id IN (SELECT iif(one = ?1, two, one) FROM duel_member m JOIN duel ON duel.id = m.duel WHERE m.player = ?1) AS known,
                coalesce(g.best, 0) = 0 AS plays_others
            FROM some CROSS JOIN player ON player.id = some.id LEFT JOIN player_game g ON g.player = player.id AND g.game = ?5
            WHERE player.id <> ?1 AND name IS NOT NULL
                AND (?3 IS NULL OR gender = ?3) AND (?4 IS NULL OR country = ?4) AND (?6 = 0 OR photo_url IS NOT NULL)
                AND player.id NOT IN (SELECT opponent FROM viewed_opponent WHERE player = ?1) AND NOT {Blocks.AreApart("?1", "player.id")}
            ORDER BY random()
            """,
            r => (Id: r.GetString(0), IsRobot: r.GetBoolean(1), IsKnown: r.GetBoolean(2), PlaysOthers: r.GetBoolean(3)),
            call.Player,
            call.Now.ToUnixTimeSeconds() / 86400 - DaysUntilForgotten,
            filters.Text("gender"),
            filters.Text("country"),
            game,
            filters.Number("photo") ?? 0,
            Ids.New(),
            LookedAt
        );
        return
        [
            .. found
                .Where(one => filters.Number("online") != 1 || sockets.IsOnline(one.Id))
                .OrderBy(one => (one.IsKnown, one.IsRobot, !sockets.IsOnline(one.Id), one.PlaysOthers))
                .Take(MostMatches)
                .Select(one => one.Id),
        ];
    }
}
