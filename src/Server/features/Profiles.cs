/*
 * Builds the JSON profiles that the server sends out and answers three client calls: full profiles
 * by id, a player's id by "pvpId", and changes to the caller's own texts. Make reads the basic
 * fields for a whole list at once and lets each registered section add its part. On top of that,
 * SeenBy adds what depends on the viewer, while Own and List add statistics player by player.
 * SetText checks a value before it touches images, database or goals.
 */
using System.Text.Json;
using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>Player profiles: short ones for lists, full ones with statistics, and the texts in them that players may change.</summary>
[Service]
[DatabaseStep(
    "player origin",
    """
        -- For the operator: how the player found the game, as its attribution service tells.
        CREATE TABLE player_origin (player TEXT PRIMARY KEY REFERENCES player ON DELETE CASCADE, af_data TEXT NOT NULL) WITHOUT ROWID;
        """
)]
internal sealed class Profiles(
    Levels levels,
    Sockets sockets,
    Images images,
    Rounds rounds,
    Lazy<IEnumerable<IProfileSection>> sections,
    Lazy<Goals> goals
) : ICalls
{
    /// <summary>
    /// Distinct ids beyond this number are dropped from a request without an error. Statistics are
    /// added in a separate call for each profile.
    /// </summary>
    private const int MaxProfiles = 10;

    public void AddTo(Functions functions)
    {
        functions.Add("PlayerProfiles", List);
        functions.Add("GetPlayerForPvPID", Find);
        functions.Add("SetStringDataToMyProfile", SetText);
    }

    /// <summary>Whether the player exists and is not the caller.</summary>
    public static bool IsAnother(Call call, string id) =>
        id != call.Player && call.Database.Number("SELECT count(*) FROM player WHERE id = ?1", id) > 0;

    /// <summary>The caller's own profile.</summary>
    public JsonObject Own(Call call)
    {
        // Single throws when the caller has no row in "player", because Make leaves out unknown
        // ids.
        var profile = Make(call.Database, [call.Player]).Profiles.Single();
        rounds.AddStatistics(call, profile, call.Player);
        return profile;
    }

    /// <summary>Short profiles for lists, with the viewer's duels, chats and blocks. Players who do not exist are left out.</summary>
    public List<JsonObject> SeenBy(Call viewer, params IEnumerable<string> players)
    {
        // A duel's id joins both player ids with a dot, the smaller first, so either side finds
        // the same row: "b" looking at "a" asks for "a.b".
        var list = Make(viewer.Database, players);
        list.Add(
            """
            SELECT value, EXISTS (SELECT 1 FROM duel WHERE id = min(value, ?2) || '.' || max(value, ?2)),
                (SELECT unread FROM chat WHERE player = ?2 AND partner = value),
                (SELECT reported FROM block WHERE player = ?2 AND blocked = value)
            FROM json_each(?1)
            """,
            (profile, r) =>
            {
                profile["hasPingPongRelationship"] = r.GetBoolean(1);
                profile["newMessageCount"] = r.IsDBNull(2) ? 0 : r.GetInt64(2);
                // Null means that the viewer has not blocked this player; blocks in the other
                // direction are not looked up here. A row with "reported" 0 gives blocked but not
                // banned, one with 1 gives both.
                profile["chatBlocked"] = !r.IsDBNull(3);
                profile["chatBanned"] = !r.IsDBNull(3) && r.GetBoolean(3);
            },
            viewer.Player
        );
        return list.Profiles;
    }

    /// <summary>
    /// Keeps the order of the given ids, on which ranked lists such as the suggested opponents
    /// rely. Repeated ids must go first, since ProfileList uses them as dictionary keys and would
    /// throw. A player without a division gets -1.
    /// </summary>
    private ProfileList Make(Database database, IEnumerable<string> players)
    {
        var list = new ProfileList(
            database,
            database.All(
                """
                SELECT p.id, name, pvp_id, gender, country, photo_url, xp, coalesce(division, -1)
                FROM json_each(?1) j CROSS JOIN player p ON p.id = j.value ORDER BY j.key
                """,
                r => new JsonObject
                {
                    ["id"] = r.GetString(0),
                    ["displayName"] = r.Text(1),
                    ["pvpId"] = r.GetString(2),
                    ["gender"] = r.Text(3),
                    ["country"] = r.Text(4),
                    ["photoUrl"] = r.Text(5),
                    ["xp"] = r.GetInt32(6),
                    ["iq"] = levels.Of(r.GetInt32(6)),
                    ["leaguesDivision"] = r.GetInt32(7),
                    ["online"] = sockets.IsOnline(r.GetString(0)) ? 1 : 0,
                },
                JsonSerializer.Serialize(players.Distinct())
            )
        );
        foreach (var section in sections.Value)
            section.AddTo(list);
        return list;
    }

    /// <summary>Full profiles, with the statistics of the players.</summary>
    private JsonObject List(Call call)
    {
        var profiles = SeenBy(call, call.Request.Need("playerIDs").Split(',').Distinct().Take(MaxProfiles));
        // The statistics are those of the listed player, but the last argument stays the caller,
        // who is looking. In Own both are the same.
        foreach (var profile in profiles)
            rounds.AddStatistics(call.For(profile.Text("id")!), profile, call.Player);
        return Reply.Data(new() { ["profiles"] = new JsonArray([.. profiles]) });
    }

    /// <summary>
    /// An unknown "pvpId" gives empty data, not a refusal.
    /// </summary>
    private static JsonObject Find(Call call) =>
        call.Database.First("SELECT id FROM player WHERE pvp_id = ?1", r => r.GetString(0), call.Request.Need("pvpId").Trim()) is { } id
            ? Reply.Data(new() { ["playerId"] = id })
            : Reply.Data([]);

    /// <summary>Changes one of the texts that players may write themselves.</summary>
    private JsonObject SetText(Call call)
    {
        var value = call.Request.Text("value") ?? "";
        // The column name becomes part of the SQL text below, so it must remain one of these
        // constants and never come from the request.
        var (column, fits) = call.Request.Text("key") switch
        {
            "country" => ("country", Country.IsCode(value)),
            "photoUrl" => ("photo_url", value.Length <= 1000 && images.IsPhoto(value)),
            "afData" => ("af_data", value.Length <= 20_000),
            _ => throw new Refusal("This cannot be changed."),
        };
        if (!fits)
            throw new Refusal("The server cannot take this value.");
        // This has to run before the update, which overwrites the old address that is read here.
        if (column == "photo_url")
            images.Replace(call, call.Database.First("SELECT photo_url FROM player WHERE id = ?1", r => r.Text(0), call.Player), by: value);
        // "af_data" has a table of its own with one row per player, so a later value replaces the
        // earlier one. The other two are columns of "player".
        call.Database.Execute(
            column == "af_data" ? "INSERT OR REPLACE INTO player_origin VALUES (?1, ?2)" : $"UPDATE player SET {column} = ?2 WHERE id = ?1",
            call.Player,
            value
        );
        // The stock pictures of the game do not count for the goal.
        if (column == "photo_url" && value.Length > 0 && !value.Contains("/profileStockPhotos/"))
            goals.Value.Count(call, "Photo_Upload");
        return Reply.Done;
    }
}
