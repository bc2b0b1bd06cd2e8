using System.Text.Json;
using System.Text.Json.Nodes;
using Microsoft.Data.Sqlite;

namespace Velmora.Server;

/// <summary>
/// Stores the games that players have made. Games that were ever published stay readable, even when hidden: remixes name them in their history.
/// Others are for their maker, and for opponents who played them in a duel.
/// </summary>
[DatabaseStep(
    "lab game",
    """
        CREATE TABLE lab_game (
            number INTEGER PRIMARY KEY, key TEXT NOT NULL UNIQUE, creator TEXT NOT NULL REFERENCES player ON DELETE CASCADE,
            -- The key of the stock game that plays it.
            template TEXT NOT NULL,
            -- 'Modified', 'Complete', 'Published' or 'Hidden'.
            state TEXT NOT NULL,
            remixable INTEGER NOT NULL,
            -- Unix milliseconds. "published" is null for a game that never was.
            created INTEGER NOT NULL, modified INTEGER NOT NULL, published INTEGER,
            -- Names of pictures.
            icon TEXT, preview TEXT,
            -- What the maker writes, as JSON: title, levels, pictures.
            record TEXT NOT NULL
        );
        -- The lists read only these indexes: the rows are long.
        CREATE INDEX lab_game_listed ON lab_game (published DESC, key, creator, state, remixable) WHERE state = 'Published';
        CREATE INDEX lab_game_remixable ON lab_game (template, published DESC, key, creator, state, remixable) WHERE state = 'Published' AND remixable;
        CREATE INDEX lab_game_shown ON lab_game (creator, published, key) WHERE state = 'Published';
        CREATE INDEX lab_game_template ON lab_game (key, template);
        CREATE INDEX lab_game_creator ON lab_game (creator);
        CREATE INDEX lab_game_icon ON lab_game (icon, creator) WHERE state <> 'Hidden';
        CREATE INDEX lab_game_preview ON lab_game (preview, creator) WHERE state <> 'Hidden';
        -- In the duels that were playing it, the player who picked it picks another game.
        CREATE TRIGGER lab_game_gone BEFORE DELETE ON lab_game BEGIN
            UPDATE duel SET active = NULL, robot_at = NULL, selector = (SELECT picker FROM duel_game WHERE id = duel.active),
                updated = updated + 1
            WHERE id IN (SELECT duel FROM duel_game WHERE game = old.key AND kind <> 'Stock' AND winner IS NULL);
            DELETE FROM duel_game WHERE game = old.key AND kind <> 'Stock' AND winner IS NULL;
        END;
        """
)]
internal static class LabGames
{
    public const string Modified = "Modified",
        Saved = "Saved",
        Complete = "Complete",
        Published = "Published",
        Hidden = "Hidden";

    /// <summary>Records with more bytes come without their level in lists.</summary>
    private const int LongRecord = 100_000;

    private const string BesideRecord = "key, creator, template, state, remixable, created, modified, icon, preview",
        Columns = BesideRecord + ", record";

    /// <summary>SQL for a record without its level.</summary>
    private const string WithoutLevel = """
        json_set(
            json_remove(record, '$.gameConfigs', '$.presetMapping', '$.favoritePresetsJson', '$.assetManifest'),
            '$.levelIsLeftOut', json('true')
        )
        """;

    /// <summary>Columns for lists. Long records come without their level, except for their maker ?2.</summary>
    private static readonly string ForList = $"""
        {BesideRecord}, iif(creator = ?2 OR octet_length(record) <= {LongRecord}, record, {WithoutLevel})
        """;

    private const string IsReadable = """
        (published IS NOT NULL OR creator = ?2 OR EXISTS (
            SELECT 1 FROM duel_member m CROSS JOIN duel_game g ON g.kind = 'Private'
                AND g.id = (SELECT id FROM duel_game WHERE duel = m.duel AND game = key ORDER BY updated DESC LIMIT 1) WHERE m.player = ?2
                -- Changes after the duel are for the maker only.
                AND (winner IS NULL OR modified <= updated)
        ))
        """;

    /// <summary>SQL for whether a game of lab_game is played in a running duel.</summary>
    public const string IsInDuel = "EXISTS (SELECT 1 FROM duel_game WHERE game = lab_game.key AND kind <> 'Stock' AND winner IS NULL)";

    /// <summary>Gives running duels a copy of a game that is about to change, so that both players play the same level.</summary>
    /// <returns>Ids of these duels.</returns>
    public static List<string> KeepForDuels(Call call, string key)
    {
        var copy = Ids.New();
        var duels = call.Database.All(
            """
            UPDATE duel_game SET game = ?2, kind = 'Private', updated = updated + 1
            WHERE game = ?1 AND kind <> 'Stock' AND winner IS NULL RETURNING duel
            """,
            r => r.GetString(0),
            key,
            copy
        );
        if (duels.Count > 0)
        {
            call.Database.Execute(
                """
                INSERT INTO lab_game (key, creator, template, state, remixable, created, modified, icon, preview, record)
                SELECT ?2, creator, template, 'Hidden', 0, created, ?3, icon, preview, record FROM lab_game WHERE key = ?1
                """,
                key,
                copy,
                call.Now.ToUnixTimeMilliseconds()
            );
        }
        return duels;
    }

    /// <summary>The maker's games that are played in running duels.</summary>
    public static List<LostGame> InDuels(Database database, string creator) =>
        database.All(
            """
            SELECT g.id, duel, picker FROM lab_game l JOIN duel_game g ON g.game = l.key AND g.kind <> 'Stock' AND g.winner IS NULL
            WHERE l.creator = ?1
            """,
            LostGame.Read,
            creator
        );

    /// <summary>
    /// Frees the room of the player's removed games, except those in running duels. Of games that were published others still see the title, so only
    /// their levels are deleted.
    /// </summary>
    public static void DeleteRemoved(Call call)
    {
        call.Database.Execute(
            $"DELETE FROM lab_game WHERE creator = ?1 AND state = 'Hidden' AND published IS NULL AND NOT {IsInDuel}",
            call.Player
        );
        call.Database.Execute(
            $$"""
            UPDATE lab_game SET record = json_remove(
                json_set(record, '$.gameConfigs', json('{"Easy":""}')), '$.presetMapping', '$.favoritePresetsJson', '$.assetManifest'
            ) WHERE creator = ?1 AND state = 'Hidden' AND NOT {{IsInDuel}}
            """,
            call.Player
        );
    }

    public static JsonObject? Find(Database database, string? key) =>
        database.First($"SELECT {Columns} FROM lab_game WHERE key = ?1", Read, key);

    /// <summary>The game's record for a reply; null when the player may not read it.</summary>
    /// <param name="forList">Whether long levels are left out. The game asks for them before they are played.</param>
    public static JsonNode? Answer(Database database, string key, string player, bool forList = false) =>
        database.First($"SELECT {(forList ? ForList : Columns)} FROM lab_game WHERE key = ?1 AND {IsReadable}", Answer, key, player);

    public static bool IsReadableBy(Database database, string key, string player) =>
        database.Number($"SELECT count(*) FROM lab_game WHERE key = ?1 AND {IsReadable}", key, player) > 0;

    /// <summary>Whether the game was ever published.</summary>
    public static bool WasPublished(Database database, string key) =>
        database.Number("SELECT count(*) FROM lab_game WHERE key = ?1 AND published IS NOT NULL", key) > 0;

    /// <summary>Whether the game was published, and then played, liked or commented on.</summary>
    public static bool IsKnown(Database database, string key) =>
        WasPublished(database, key)
        && database.Number(
            """
            SELECT coalesce((SELECT plays FROM game_plays WHERE game = ?1), 0) + coalesce((SELECT likes FROM game_likes WHERE game = ?1), 0)
                + coalesce((SELECT comments FROM game_comments WHERE game = ?1), 0)
            """,
            key
        ) > 0;

    /// <summary>Key of the stock game that plays it; null when there is no such game.</summary>
    public static string? TemplateOf(Database database, string? key) =>
        database.First("SELECT template FROM lab_game WHERE key = ?1", r => r.GetString(0), key);

    /// <summary>SQL for the key of the stock game that plays a game. The index holds it: the table's rows are long.</summary>
    public static string StockOf(string game) =>
        $"coalesce((SELECT template FROM lab_game INDEXED BY lab_game_template WHERE key = {game}), {game})";

    private static string? StateOf(Database database, string? key) =>
        database.First("SELECT state FROM lab_game WHERE key = ?1", r => r.GetString(0), key);

    /// <summary>The record of a hidden game, for players who still have it on the screen; null for any other.</summary>
    public static JsonArray? IfGone(Call call, string key) =>
        StateOf(call.Database, key) == Hidden ? new JsonArray(Answer(call.Database, key, call.Player)) : null;

    /// <summary>Whether the player may start the game: a published one, or one of the player's own.</summary>
    public static bool IsOpenTo(Database database, string player, string key) =>
        database.Number(
            "SELECT count(*) FROM lab_game WHERE key = ?1 AND (state = 'Published' OR state <> 'Hidden' AND creator = ?2)",
            key,
            player
        ) > 0;

    /// <summary>The maker's games, without hidden ones.</summary>
    /// <param name="forList">Whether the levels are left out. The game asks for one before it is played or edited.</param>
    public static List<JsonNode> Of(Database database, string creator, bool forList) =>
        database.All(
            $"""
            SELECT {BesideRecord}, {(forList ? WithoutLevel : "record")} FROM lab_game
            WHERE creator = ?1 AND state <> 'Hidden' ORDER BY number
            """,
            Answer,
            creator
        );

    /// <summary>Published games, the newest first, without those of makers whom the reader has blocked.</summary>
    /// <param name="template">Key of a stock game, or "" for games of every kind.</param>
    public static List<MadeGame> InDiscovery(Call reader, string template, bool remixable, int max) =>
        reader.Database.All(
            $"""
            SELECT key, creator FROM lab_game WHERE state = 'Published' {(remixable ? "AND remixable" : "")} {(
                template.Length > 0 ? "AND template = ?3" : ""
            )} AND creator NOT IN (SELECT blocked FROM block WHERE player = ?2) ORDER BY published DESC LIMIT ?1
            """,
            r => new MadeGame(r.GetString(0), r.GetString(1)),
            max,
            reader.Player,
            template
        );

    private static JsonObject Read(SqliteDataReader row)
    {
        var game = JsonNode.Parse(row.GetString(9))!.AsObject();
        foreach (var (member, value) in new Head(row).ToJson().ToList())
            game[member] = value?.DeepClone();
        return game;
    }

    // Long levels are not parsed: the stored text goes into the reply as it is.
    private static JsonNode Answer(SqliteDataReader row)
    {
        var (head, record) = (new Head(row), row.GetFieldValue<byte[]>(9));
        return JsonValue.Create(
            new JsonLater(writer =>
            {
                var text = JsonSerializer.SerializeToUtf8Bytes(head.ToJson(), Http.Json);
                writer.WriteRawValue(record.Length > 2 ? [.. text.AsSpan(..^1), (byte)',', .. record.AsSpan(1)] : text, true);
            })
        )!;
    }

    /// <summary>The members of a game's record that are columns of their own.</summary>
    private sealed class Head(SqliteDataReader row)
    {
        private readonly string _key = row.GetString(0),
            _creator = row.GetString(1),
            _template = row.GetString(2),
            _state = row.GetString(3);
        private readonly bool _remixable = row.GetBoolean(4);
        private readonly long _created = row.GetInt64(5),
            _modified = row.GetInt64(6);
        private readonly string? _icon = row.Text(7),
            _preview = row.Text(8);

        public JsonObject ToJson() =>
            new()
            {
                ["key"] = _key,
                ["creatorId"] = _creator,
                ["assetId"] = _template,
                ["state"] = _state,
                ["isRemixable"] = _remixable,
                ["created"] = Reply.Time(_created),
                ["modified"] = Reply.Time(_modified),
                ["iconUrl"] = _icon,
                ["previewImageUrl"] = _preview,
                ["status"] = "released",
                ["unlockType"] = "free",
            };
    }
}
