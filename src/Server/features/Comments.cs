/*
 * Stores comments on games and hands them out in pages, the newest first. Post checks a comment
 * and inserts it; List walks back through the ids, with the last id of a page as the cursor for
 * the next. Triggers keep the number for each game in step with the table, also when a deleted
 * player's comments go, so Count reads a single row instead of counting.
 */
using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>Players' comments on games.</summary>
[Service]
[DatabaseStep(
    "comment",
    """
        CREATE TABLE comment (
            id INTEGER PRIMARY KEY AUTOINCREMENT,
            game TEXT NOT NULL,
            player TEXT NOT NULL REFERENCES player ON DELETE CASCADE,
            -- Unix seconds.
            at INTEGER NOT NULL,
            message TEXT NOT NULL,
            -- The client's id for the call. It sends the comment again when the reply was lost.
            call TEXT
        );
        CREATE INDEX comment_game ON comment (game, id);
        CREATE INDEX comment_player ON comment (player);
        CREATE UNIQUE INDEX comment_call ON comment (player, call) WHERE call IS NOT NULL;

        -- The number of comments, kept by the triggers.
        CREATE TABLE game_comments (game TEXT PRIMARY KEY, comments INTEGER NOT NULL) WITHOUT ROWID;
        CREATE TRIGGER comment_written AFTER INSERT ON comment BEGIN
            INSERT INTO game_comments VALUES (new.game, 1) ON CONFLICT DO UPDATE SET comments = comments + 1;
        END;
        CREATE TRIGGER comment_gone AFTER DELETE ON comment BEGIN
            UPDATE game_comments SET comments = comments - 1 WHERE game = old.game;
        END;
        """
)]
internal sealed class Comments(Catalogue catalogue, Levels levels, TimeProvider clock) : ICalls
{
    private const int LargestPage = 50,
        MaxIdLength = 64;

    /// <summary>
    /// Both count by player, over all games together.
    /// </summary>
    private readonly RateLimiter _written = new(10, TimeSpan.FromMinutes(1), clock),
        _writtenToday = new(200, TimeSpan.FromDays(1), clock);

    public void AddTo(Functions functions)
    {
        functions.Add("MinigameRequest", "GetComments", List);
        functions.Add("MinigameRequest", "PostComment", Post);
    }

    /// <summary>
    /// Includes comments of blocked players, so it can be higher than what a reader finds in List.
    /// </summary>
    public static long Count(Database database, string game) => database.Number("SELECT comments FROM game_comments WHERE game = ?1", game);

    /// <summary>A page of comments, the newest first. Those of players whom the reader has blocked are left out.</summary>
    private JsonObject List(Call call)
    {
        var game = catalogue.Game(call, "gameId");
        // A missing or unreadable cursor starts at the newest comment.
        var entries = call.Entries(LargestPage);
        // The cursor is the id of the last comment on the page before.
        var before = long.TryParse(call.Params.Text("cursor"), out var last) ? last : long.MaxValue;
        // One row more than needed is fetched, to learn whether another page follows. Blocked
        // players are left out in the query, not afterwards, so they leave no gaps in a page.
        var page = call.Database.All(
            """
            SELECT id, player, at, message FROM comment
            WHERE game = ?1 AND id < ?2 AND player NOT IN (SELECT blocked FROM block WHERE block.player = ?4)
            ORDER BY id DESC LIMIT ?3
            """,
            r =>
                (
                    Id: r.GetInt64(0),
                    Record: new JsonObject
                    {
                        ["senderId"] = r.GetString(1),
                        ["createTime"] = r.GetInt64(2),
                        ["content"] = new JsonObject { ["message"] = Texts.Fold(r.GetString(3), Texts.LinesInComment) }.ToJsonString(),
                    }
                ),
            game,
            before,
            entries + 1,
            call.Player
        );
        // With 20 entries and 21 rows, 20 are sent and the cursor is the id of the 20th. With 20
        // rows or fewer it is empty, which marks the end.
        return Reply.Data(
            new()
            {
                ["comments"] = new JsonArray([.. page.Take(entries).Select(comment => comment.Record)]),
                ["cursor"] = page.Count > entries ? $"{page[entries - 1].Id}" : "",
            }
        );
    }

    private JsonObject Post(Call call)
    {
        // Trimmed first, so spaces around the message do not count towards its length. The id is
        // optional.
        var (game, message, id) = (catalogue.Game(call, "gameId"), call.Params.Need("message").Trim(), call.Params.Text("commentId"));
        if (levels.WhyNotTalk(call) is { } refusal)
            throw new Refusal(refusal);
        if (message.Length > Limits.Comment.Taken || !Texts.HasVisible(message))
            throw new Refusal($"A comment has 1 to {Limits.Comment.Taken} characters.");
        // A null id passes, because a comparison with null is false.
        if (id?.Length > MaxIdLength)
            throw new Refusal("This is not the id of a comment.");
        // A retry: the reply to the first call was lost.
        if (call.Database.Number("SELECT count(*) FROM comment WHERE player = ?1 AND call = ?2", call.Player, id) > 0)
            return Reply.Done;
        // Comes after the search for a retry, so a repeated call uses up no limit and succeeds
        // even when the limit is reached.
        if (!_written.Take(call.Player))
            throw new Refusal("You write very fast. Please wait a moment.");
        if (!_writtenToday.Take(call.Player))
            throw new Refusal("You have said a lot today. Please go on tomorrow.");
        // The new id is higher than all before it and is never used again, so cursors stay valid
        // while comments come and go. The unique index on player and call also keeps a repeated
        // comment from being stored twice.
        call.Database.Execute(
            "INSERT INTO comment (game, player, at, message, call) VALUES (?1, ?2, ?3, ?4, ?5)",
            game,
            call.Player,
            call.Now.ToUnixTimeSeconds(),
            Texts.Fold(message, Texts.LinesInComment),
            id
        );
        return Reply.Done;
    }
}
