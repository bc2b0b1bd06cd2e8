using System.Text.Json.Nodes;
using Microsoft.Data.Sqlite;

namespace Velmora.Server;

/// <summary>
/// The games that players have made. Whoever knows a game's key may read it: opponents play what its maker has not published, and
/// a hidden game still stands in the history of those that were made from it.
/// </summary>
[DatabaseStep(
    "lab game",
    """
        -- The record holds what the maker writes: title, configurations, pictures. "published" is the time, none for a game that never was.
        CREATE TABLE lab_game (
            number INTEGER PRIMARY KEY, key TEXT NOT NULL UNIQUE, creator TEXT NOT NULL REFERENCES player ON DELETE CASCADE,
            template TEXT NOT NULL, state TEXT NOT NULL, remixable INTEGER NOT NULL, created INTEGER NOT NULL, modified INTEGER NOT NULL,
            published INTEGER, icon TEXT, preview TEXT, record TEXT NOT NULL
        );
        CREATE INDEX lab_game_creator ON lab_game (creator);
        CREATE INDEX lab_game_published ON lab_game (published) WHERE state = 'Published';
        CREATE INDEX lab_game_icon ON lab_game (icon);
        CREATE INDEX lab_game_preview ON lab_game (preview);
        """,
    After = "player"
)]
[DatabaseStep(
    "lab game remixable",
    """
        CREATE INDEX lab_game_remixable ON lab_game (template, published) WHERE state = 'Published' AND remixable
        """,
    After = "lab game"
)]
internal static class LabGames
{
    public const string Modified = "Modified",
        Saved = "Saved",
        Complete = "Complete",
        Published = "Published",
        Hidden = "Hidden";

    private const string Columns = "key, creator, template, state, remixable, created, modified, icon, preview, record";

    public static JsonObject? Find(Database database, string? key) =>
        database.First($"SELECT {Columns} FROM lab_game WHERE key = ?1", Read, key);

    /// <summary>The stock game that plays it; none when there is no such game.</summary>
    public static string? TemplateOf(Database database, string? key) =>
        database.First("SELECT template FROM lab_game WHERE key = ?1", r => r.GetString(0), key);

    private static string? StateOf(Database database, string? key) =>
        database.First("SELECT state FROM lab_game WHERE key = ?1", r => r.GetString(0), key);

    /// <summary>The record of a hidden game, for the reply to somebody who still has it on the screen.</summary>
    public static JsonArray? IfGone(Database database, string key) =>
        StateOf(database, key) == Hidden ? new JsonArray(Find(database, key)) : null;

    /// <summary>What is published is open to everybody, the rest to its maker until it is deleted.</summary>
    public static bool IsOpenTo(Database database, string player, string key) =>
        database.Number(
            "SELECT count(*) FROM lab_game WHERE key = ?1 AND (state = 'Published' OR state <> 'Hidden' AND creator = ?2)",
            key,
            player
        ) > 0;

    /// <summary>Everything of the maker's that is neither deleted nor hidden.</summary>
    public static List<JsonObject> Of(Database database, string creator) =>
        database.All($"SELECT {Columns} FROM lab_game WHERE creator = ?1 AND state <> 'Hidden' ORDER BY number", Read, creator);

    public static List<string> PublishedBy(Database database, string creator, int most) =>
        database.All(
            "SELECT key FROM lab_game WHERE creator = ?1 AND state = 'Published' ORDER BY published DESC LIMIT ?2",
            r => r.GetString(0),
            creator,
            most
        );

    /// <summary>The newest first.</summary>
    /// <param name="template">"" for games of every kind.</param>
    public static List<string> InDiscovery(Database database, string template, bool remixable, int most) =>
        database.All(
            $"""
            SELECT key FROM lab_game
            WHERE state = 'Published' {(remixable ? "AND remixable" : "")} {(template.Length > 0 ? "AND template = ?2" : "")}
            ORDER BY published DESC LIMIT ?1
            """,
            r => r.GetString(0),
            template.Length > 0 ? [most, template] : [most]
        );

    private static JsonObject Read(SqliteDataReader row)
    {
        var game = JsonNode.Parse(row.GetString(9))!.AsObject();
        (game["key"], game["creatorId"], game["assetId"], game["state"]) = (
            row.GetString(0),
            row.GetString(1),
            row.GetString(2),
            row.GetString(3)
        );
        (game["isRemixable"], game["created"], game["modified"]) = (
            row.GetBoolean(4),
            Reply.Time(row.GetInt64(5)),
            Reply.Time(row.GetInt64(6))
        );
        (game["iconUrl"], game["previewImageUrl"]) = (row.Text(7), row.Text(8));
        (game["status"], game["unlockType"]) = ("released", "free");
        return game;
    }
}
