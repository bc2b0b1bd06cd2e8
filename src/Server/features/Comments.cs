using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>What players say about the games.</summary>
[Service]
[DatabaseStep(
    "comment",
    """
        CREATE TABLE comment (
            id INTEGER PRIMARY KEY AUTOINCREMENT, game TEXT NOT NULL, player TEXT NOT NULL REFERENCES player ON DELETE CASCADE,
            at INTEGER NOT NULL, message TEXT NOT NULL
        );
        CREATE INDEX comment_game ON comment (game, id);
        CREATE INDEX comment_player ON comment (player);

        CREATE TABLE game_comments (game TEXT PRIMARY KEY, comments INTEGER NOT NULL) WITHOUT ROWID;
        CREATE TRIGGER comment_written AFTER INSERT ON comment BEGIN
            INSERT INTO game_comments VALUES (new.game, 1) ON CONFLICT DO UPDATE SET comments = comments + 1;
        END;
        CREATE TRIGGER comment_gone AFTER DELETE ON comment BEGIN
            UPDATE game_comments SET comments = comments - 1 WHERE game = old.game;
        END;
        """,
    After = "player"
)]
[DatabaseStep(
    "comment call",
    """
        -- The game's own name for a comment: one whose reply was lost comes again.
        ALTER TABLE comment ADD COLUMN call TEXT;
        CREATE UNIQUE INDEX comment_call ON comment (player, call) WHERE call IS NOT NULL;
        """,
    After = "comment"
)]
[DatabaseStep(
    "comment behind",
    """
        -- Came when others at the same place had said much about the game that day: strangers elsewhere don't see it.
        ALTER TABLE comment ADD COLUMN behind INTEGER NOT NULL DEFAULT 0;
        """,
    After = "comment"
)]
[DatabaseStep("comment seen", "DROP INDEX comment_game; CREATE INDEX comment_seen ON comment (game, behind, id)", After = "comment behind")]
[DatabaseStep(
    "comment place",
    """
        -- The sign of where it was written. Of one place so many are seen elsewhere, "behind" them so many there, and the others by friends.
        ALTER TABLE comment ADD COLUMN place TEXT;
        UPDATE comment SET place = coalesce((SELECT p.place FROM player_place p WHERE p.player = comment.player), player);
        UPDATE comment SET behind = 2 FROM (
            SELECT id AS old, row_number() OVER (PARTITION BY game, place ORDER BY id DESC) AS nth FROM comment WHERE behind = 1
        ) WHERE id = old AND nth > 200;
        CREATE INDEX comment_place ON comment (game, place, behind);
        DROP INDEX comment_player;
        CREATE INDEX comment_player ON comment (player, game, id DESC);
        """,
    After = "comment seen, player place"
)]
[DatabaseStep(
    "comment of player",
    """
        -- With all that is asked of them: somebody may have written thousands, and each lies elsewhere on the disk.
        CREATE INDEX comment_of_player ON comment (player, game, at, place);
        DROP INDEX comment_player;
        """,
    After = "comment place"
)]
internal sealed class Comments(Catalogue catalogue, Levels levels, TimeProvider clock) : ICalls
{
    private const int LargestPage = 50,
        LongestId = 64;

    /// <summary>
    /// The latest. A crowd writes tens of thousands, and everybody waits while they are looked through. Those from a handful of homes
    /// leave room, however long they go on, also where each home is two places: one with a long address and one with a short one.
    /// </summary>
    private const int MostLookedAt = 3000;

    /// <summary>Of the reader's neighbours, on a page of twenty.</summary>
    private const int MostNear = 5;

    /// <summary>Of those about a game that come from one place, and of those behind them.</summary>
    private const int MostSeenElsewhere = Places.Class,
        MostSeenThere = 200;

    // The latest of each player come first: whoever says much takes no room from the others at his place.
    private const string OfHisOwn = "row_number() OVER (PARTITION BY player ORDER BY id DESC)";

    private const string Maker = "(SELECT creator FROM lab_game WHERE key = ?1)";

    private readonly Attempts _written = new(10, TimeSpan.FromMinutes(1), clock);

    // The newest stand on top: whoever went on all day would bury what everybody else has said.
    // A star thanks fifty in an evening, and the next evening may come within a day.
    private readonly Attempts _writtenToday = new(200, TimeSpan.FromDays(1), clock);

    // By address and maker, and by player and maker: of those who came lately to one address a class reaches him in a day. Below each game of a
    // star somebody else of a crowd would say something, and he would have to block them all.
    private readonly Attempts _toMaker = new(Places.Class, TimeSpan.FromDays(1), clock);

    public void AddTo(Functions functions)
    {
        functions.Add("MinigameRequest", "GetComments", List);
        functions.Add("MinigameRequest", "PostComment", Post);
    }

    public static long Count(Database database, string game) => database.Number("SELECT comments FROM game_comments WHERE game = ?1", game);

    /// <summary>
    /// The newest, but from one place only few before it is the turn of all others, and one who came this week: a crowd in a handful of places
    /// says more every day than everybody else. What two say to each other comes in its order all the same, and so do the maker's answers. Of the
    /// reader's neighbours there are some more, but not all: a crowd may have been there before him. What the maker, friends and the reader himself
    /// say is always found.
    /// </summary>
    private JsonObject List(Call call)
    {
        var game = catalogue.Game(call, "gameId");
        var entries = call.Entries(LargestPage);
        // The cursor says which comment was the newest, and how many the player has: new ones move nothing.
        var cursor = (call.Params.Text("cursor") ?? "").Split('.');
        var newest = long.TryParse(cursor[0], out var first) ? first : long.MaxValue;
        var passed = int.TryParse(cursor[^1], out var had) && cursor.Length > 1 ? Math.Max(had, 0) : 0;
        var lately = Newcomers.CameLately("player", "?8");
        var page = call.Database.All(
            $"""
            SELECT id, player, at, message FROM comment WHERE id IN (
                SELECT id FROM (
                    SELECT id, player, near, {lately} AS lately,
                        row_number() OVER (PARTITION BY iif(near, '', place) ORDER BY own, id DESC) - 1 AS later
                    FROM (
                        SELECT *, {OfHisOwn} AS own, {Places.AreNeighbours("?4", "said.player")} AS near FROM (
                            SELECT * FROM (
                                SELECT id, player, place, at FROM comment WHERE game = ?1 AND behind = 0 AND id <= ?2 ORDER BY id DESC LIMIT ?5
                            )
                            UNION SELECT id, player, place, at FROM comment WHERE game = ?1 AND place = ?7 AND behind = 1 AND id <= ?2
                            -- In no order: somebody may follow a thousand who have said thousands of things each.
                            UNION SELECT * FROM (
                                SELECT id, player, place, at FROM comment WHERE game = ?1 AND id <= ?2 AND player IN (
                                    SELECT ?4 UNION ALL SELECT creator FROM lab_game WHERE key = ?1
                                    UNION ALL SELECT followed FROM follow WHERE follow.player = ?4
                                        AND followed NOT IN (SELECT blocked FROM block WHERE block.player = ?4)
                                ) LIMIT ?5
                            )
                        ) said
                        WHERE {Blocks.LetSee("?4", Maker, "said.player", "?8", "1000 * said.at", "said.place")}
                    )
                ) ORDER BY iif(player IS {Maker}, 0, later / iif(near, {MostNear}, {Places.Few} - lately)), id DESC
                LIMIT ?3 OFFSET ?6
            ) ORDER BY id DESC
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
            newest,
            entries,
            call.Player,
            MostLookedAt,
            passed,
            Places.Find(call.Database, call.Player),
            call.Now.ToUnixTimeMilliseconds()
        );
        return Reply.Data(
            new()
            {
                ["comments"] = new JsonArray([.. page.Select(comment => comment.Record)]),
                // Then the next page may be empty.
                ["cursor"] = page.Count == entries ? $"{(passed == 0 ? page[0].Id : newest)}.{passed + entries}" : "",
            }
        );
    }

    private JsonObject Post(Call call)
    {
        var (game, message) = (catalogue.Game(call, "gameId"), call.Params.Need("message").Trim());
        if (levels.WhyNotTalk(call) is { } refusal)
            throw new Refusal(refusal);
        if (message.Length > Limits.Comment.Taken || !Texts.HasVisible(message))
            throw new Refusal($"A comment has 1 to {Limits.Comment.Taken} characters.");
        var id = call.Params.Text("commentId");
        if (id?.Length > LongestId)
            throw new Refusal("This is not the id of a comment.");
        if (call.Database.Number("SELECT count(*) FROM comment WHERE player = ?1 AND call = ?2", call.Player, id) > 0)
            return Reply.Done;
        if (!_written.Take(call.Player))
            throw new Refusal("You write very fast. Please wait a moment.");
        if (!_writtenToday.Take(call.Player))
            throw new Refusal("You have said a lot today. Please go on tomorrow.");
        // The maker answers everybody, and whom he knows always reaches him.
        var maker = LabGames.MakerOf(call.Database, game) ?? call.Player;
        if (Blocks.Has(call, maker, call.Player))
            throw new Refusal("The maker of this game takes no comments from you.");
        var isStranger = maker != call.Player && !Strangers.Knows(call.Database, maker, call.Player);
        if (isStranger && Blocks.HasPeace(call, maker))
            throw new Refusal("The maker of this game has heard much today. Please go on tomorrow.");
        var isBehind = isStranger && !Reaches(call, maker);
        var place = Places.Find(call.Database, call.Player);
        call.Database.Execute(
            "INSERT INTO comment (game, player, at, message, call, behind, place) VALUES (?1, ?2, ?3, ?4, ?5, ?6, ?7)",
            game,
            call.Player,
            call.Now.ToUnixTimeSeconds(),
            Texts.Fold(message, Texts.LinesInComment),
            id,
            isBehind,
            place
        );
        MakeRoom(call, game, place, behind: 0, MostSeenElsewhere);
        MakeRoom(call, game, place, behind: 1, MostSeenThere);
        return Reply.Done;
    }

    /// <summary>
    /// Of too many from one place the oldest give way. Those who came this week, this month and before take nothing from each other: seldom
    /// has somebody who is many players the patience to wait so long.
    /// </summary>
    private static void MakeRoom(Call call, string game, string place, int behind, int most) =>
        call.Database.Execute(
            $"""
            UPDATE comment SET behind = behind + 1 WHERE id IN (
                SELECT id FROM (
                    SELECT id, row_number() OVER (
                        PARTITION BY {Newcomers.Newness("here.player", "?5")}
                        ORDER BY own, id DESC
                    ) AS turn
                    FROM (SELECT id, player, {OfHisOwn} AS own FROM comment WHERE game = ?1 AND place = ?2 AND behind = ?3) here
                ) WHERE turn > ?4
            )
            """,
            game,
            place,
            behind,
            most,
            call.Now.ToUnixTimeMilliseconds()
        );

    /// <summary>
    /// Whoever has reached the maker today may say something about all his games. So may everybody who is where he is, as his class, and who was
    /// there before a crowd.
    /// </summary>
    private bool Reaches(Call call, string maker)
    {
        var own = $"{call.Player} {maker}";
        return !Newcomers.CameLately(call)
            || Places.AreSame(call.Database, call.Player, maker)
            || _toMaker.Taken(own) > 0
            || _toMaker.Take(call, $"{call.Sender} {maker}") && _toMaker.Take(call, own);
    }
}
