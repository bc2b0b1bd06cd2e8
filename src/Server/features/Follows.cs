/*
 * Keeps one row for each pair of follower and followed player, and serves it in three ways: calls
 * that change or list the pairs, the player's own list in the account data, and both counts in
 * profiles. Adding and removing touch only the follow table; its triggers then adjust
 * follow_count, which the profile query reads. Code that writes follow_count itself would make the
 * count drift from the rows.
 */
using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>The players whom a player follows, and the followers.</summary>
[Service]
[DatabaseStep(
    "follow",
    """
        -- "since" is in Unix milliseconds.
        CREATE TABLE follow (
            player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, followed TEXT NOT NULL REFERENCES player ON DELETE CASCADE,
            since INTEGER NOT NULL,
            PRIMARY KEY (player, followed)
        ) WITHOUT ROWID;
        CREATE INDEX follow_followed ON follow (followed, since DESC);

        -- The number of followers, kept by the triggers.
        CREATE TABLE follow_count (player TEXT PRIMARY KEY REFERENCES player ON DELETE CASCADE, followers INTEGER NOT NULL) WITHOUT ROWID;
        CREATE TRIGGER follow_begun AFTER INSERT ON follow BEGIN
            INSERT INTO follow_count VALUES (new.followed, 1) ON CONFLICT DO UPDATE SET followers = followers + 1;
        END;
        CREATE TRIGGER follow_ended AFTER DELETE ON follow BEGIN
            UPDATE follow_count SET followers = followers - 1 WHERE player = old.followed;
        END;
        """
)]
internal sealed class Follows : ICalls, IAccountSection, IProfileSection
{
    /// <summary>
    /// The first limits both the players followed and the ids read from one call. The second in
    /// effect cuts only lists of followers, which have no limit of their own.
    /// </summary>
    private const int MaxFollowed = 1000,
        MaxListed = 2000;

    public void AddTo(Functions functions)
    {
        functions.Add("UpdateFavoritePlayers", "add", Add);
        functions.Add("UpdateFavoritePlayers", "remove", Remove);
        functions.Add("GetSocialList", List);
    }

    /// <summary>
    /// The client gets a string that contains a JSON array, not the array itself.
    /// </summary>
    public void AddToAccount(Call call, JsonObject data, JsonObject config) =>
        data["favoritePlayers"] = call
            .Database.All("SELECT followed FROM follow WHERE player = ?1 ORDER BY since DESC", r => r.GetString(0), call.Player)
            .ToJson()
            .ToJsonString();

    /// <summary>
    /// A player who never had a follower has no row in follow_count, so coalesce gives 0.
    /// </summary>
    public void AddTo(ProfileList profiles) =>
        profiles.Add(
            """
            SELECT value, coalesce((SELECT followers FROM follow_count WHERE player = value), 0),
                (SELECT count(*) FROM follow WHERE player = value)
            FROM json_each(?1)
            """,
            (profile, r) => (profile["followers"], profile["following"]) = (r.GetInt64(1), r.GetInt64(2))
        );

    /// <summary>Followers or followed players of any player, the latest first. Those whom the reader has blocked are left out.</summary>
    private static JsonObject List(Call call)
    {
        // These names go into the SQL text as columns, so they must come from this switch and not
        // from the request. For FOLLOWERS it selects player where followed is the target.
        var (listed, of) = call.Request.Text("listType") switch
        {
            "FOLLOWERS" => ("player", "followed"),
            "FOLLOWING" => ("followed", "player"),
            _ => throw new Refusal("The server does not know this list."),
        };
        var ids = call.Database.All(
            $"""
            SELECT {listed} FROM follow WHERE {of} = ?1 AND {listed} NOT IN (SELECT blocked FROM block WHERE block.player = ?2)
            ORDER BY since DESC LIMIT ?3
            """,
            r => r.GetString(0),
            call.Request.Need("targetId"),
            call.Player,
            MaxListed
        );
        return Reply.Data(new() { ["socialIds"] = ids.ToJson() });
    }

    private static JsonObject Add(Call call)
    {
        foreach (var id in PlayerIds(call))
        {
            if (!Profiles.IsAnother(call, id))
                throw new Refusal("This player has left the fair.");
            // Following somebody again keeps the first time and fires no trigger, so the follower
            // count stays right.
            call.Database.Execute(
                "INSERT OR IGNORE INTO follow (player, followed, since) VALUES (?1, ?2, ?3)",
                call.Player,
                id,
                call.Now.ToUnixTimeMilliseconds()
            );
        }
        // Counted after the inserts, so repeated ids and players followed before take no extra
        // room: 1000 rows pass, 1001 are refused. The limit relies on the refusal undoing the
        // inserts.
        return call.Database.Number("SELECT count(*) FROM follow WHERE player = ?1", call.Player) <= MaxFollowed
            ? Reply.Done
            : throw new Refusal($"You follow {MaxFollowed} players already. Unfollow one to make room.");
    }

    private static JsonObject Remove(Call call)
    {
        // An id that isn't followed deletes no row and fires no trigger, so a retry also succeeds.
        foreach (var id in PlayerIds(call))
            call.Database.Execute("DELETE FROM follow WHERE player = ?1 AND followed = ?2", call.Player, id);
        return Reply.Done;
    }

    private static IEnumerable<string> PlayerIds(Call call) => call.Request.Texts("playerIds").Take(MaxFollowed);
}
