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
internal sealed class Comments(Catalogue catalogue, Levels levels, Newcomers newcomers, TimeProvider clock) : ICalls
{
    private const int LargestPage = 50,
        LongestId = 64;

    /// <summary>
    /// Of those about a game that come from one place in a day; and so many there reach a maker, but fewer of those who came lately. A crowd
    /// would push out all others.
    /// </summary>
    private const int MostSeenElsewhere = 10,
        ForNew = MostSeenElsewhere / Places.Few;

    /// <summary>The latest. A crowd writes tens of thousands, and everybody waits while they are looked through.</summary>
    private const int MostLookedAt = 1000;

    // Whom its maker keeps away says nothing to others below his game either.
    private const string NotBlocked =
        "player NOT IN (SELECT blocked FROM block WHERE player IN (?4, (SELECT creator FROM lab_game WHERE key = ?1)))";

    private readonly Attempts _written = new(10, TimeSpan.FromMinutes(1), clock);

    // The newest stand on top: whoever went on all day would bury what everybody else has said.
    private readonly Attempts _writtenToday = new(100, TimeSpan.FromDays(1), clock);

    // By address and game. Nobody there is refused for it: a school talks about its favourite game.
    private readonly Attempts _aboutGame = new(int.MaxValue, TimeSpan.FromDays(1), clock);

    // By address and maker, and by player and maker: of those at one address few a day reach him. Below each game of a star somebody else of a
    // crowd would say something, and he would have to block them all.
    private readonly Attempts _toMaker = new(MostSeenElsewhere, TimeSpan.FromDays(1), clock);

    public void AddTo(Functions functions)
    {
        functions.Add("MinigameRequest", "GetComments", List);
        functions.Add("MinigameRequest", "PostComment", Post);
    }

    public static long Count(Database database, string game) => database.Number("SELECT comments FROM game_comments WHERE game = ?1", game);

    /// <summary>
    /// The newest, but from one place only few before it is the turn of all others: a crowd in a handful of places says more every day than
    /// everybody else. What two say to each other comes in its order all the same, and so do the maker's answers. At the reader's own place each
    /// counts for himself, but for those who came after him this week.
    /// </summary>
    private JsonObject List(Call call)
    {
        var game = Game(call);
        var entries = call.Entries(LargestPage);
        // The cursor says which comment was the newest, and how many the player has: new ones move nothing.
        var cursor = (call.Params.Text("cursor") ?? "").Split('.');
        var newest = long.TryParse(cursor[0], out var first) ? first : long.MaxValue;
        var passed = int.TryParse(cursor[^1], out var had) && cursor.Length > 1 ? Math.Max(had, 0) : 0;
        var page = call.Database.All(
            $"""
            SELECT id, player, at, message FROM comment WHERE id IN (
                SELECT id FROM (
                    SELECT id, player, row_number() OVER (PARTITION BY iif(
                        {Newcomers.CameLately("seen.player", "?7")} > {Newcomers.CameLately("?4", "?7")},
                        {Places.Of("seen.player")},
                        {Places.SeenFrom("?4", "seen.player")}
                    ) ORDER BY id DESC) - 1 AS later
                    FROM (
                        SELECT * FROM (
                            SELECT id, player FROM comment WHERE game = ?1 AND behind = 0 AND id <= ?2 AND {NotBlocked} ORDER BY id DESC LIMIT ?5
                        )
                        UNION ALL
                        SELECT * FROM (SELECT id, player FROM comment WHERE game = ?1 AND behind = 1 AND id <= ?2 ORDER BY id DESC LIMIT ?5) behind
                        WHERE {NotBlocked} AND ({Places.AreSame("?4", "behind.player")} OR {Strangers.Knows("?4", "behind.player")})
                    ) seen
                ) ORDER BY iif(player IS (SELECT creator FROM lab_game WHERE key = ?1), 0, later / {Places.Few}), id DESC LIMIT ?3 OFFSET ?6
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
        var (game, message) = (Game(call), call.Params.Need("message").Trim());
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
        newcomers.LetIn(call);
        // Who was there before a crowd is heard all the same.
        var isNew = Newcomers.CameLately(call);
        var here = $"{call.Sender} {isNew}";
        var fromHere = $"{here} {game}";
        // The maker answers everybody.
        var maker = LabGames.MakerOf(call.Database, game);
        var isOwn = maker == call.Player;
        if (!isOwn)
            _aboutGame.Take(call, fromHere);
        var isBehind =
            !isOwn && (_aboutGame.Taken(fromHere) >= MostSeenElsewhere || maker != null && !Reaches(call, maker, here, isNew ? ForNew : 1));
        if (!isOwn && maker != null && IsPestered(call, maker, isBehind))
            throw new Refusal("Others at your place have said much about this game. Please go on tomorrow.");
        call.Database.Execute(
            "INSERT INTO comment (game, player, at, message, call, behind) VALUES (?1, ?2, ?3, ?4, ?5, ?6)",
            game,
            call.Player,
            call.Now.ToUnixTimeSeconds(),
            Texts.Fold(message, Texts.LinesInComment),
            id,
            isBehind
        );
        return Reply.Done;
    }

    /// <summary>Whether the maker has blocked many today, and does not know who writes at her own place or what few see.</summary>
    private static bool IsPestered(Call call, string maker, bool isBehind) =>
        call.Database.Number(
            $"SELECT {Blocks.LeftOf(1, "?1", "?2", "?3")} <= 0 AND (?4 OR {Places.AreSame("?1", "?2")}) AND NOT {Strangers.Knows("?1", "?2")}",
            maker,
            call.Player,
            call.Now.ToUnixTimeMilliseconds(),
            isBehind
        ) != 0;

    /// <summary>Whoever has reached the maker today may say something about all his games. So may everybody who is where he is: his class.</summary>
    private bool Reaches(Call call, string maker, string here, int share)
    {
        var own = $"{call.Player} {maker}";
        return call.Database.Number($"SELECT {Places.AreSame("?1", "?2")}", call.Player, maker) != 0
            || _toMaker.Taken(own) > 0
            || _toMaker.Take(call, $"{here} {maker}", share) && _toMaker.Take(call, own);
    }

    private string Game(Call call)
    {
        var game = call.Params.Need("gameId");
        return catalogue.Has(call, game) ? game : throw new Refusal("The server does not know this game.");
    }
}
