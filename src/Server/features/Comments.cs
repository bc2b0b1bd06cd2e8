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

    /// <summary>Of those that few see, the latest: a crowd writes tens of thousands, and everybody waits while they are looked through.</summary>
    private const int MostLookedAt = 1000;

    // Whom its maker keeps away says nothing to others below his game either.
    private const string NotBlocked =
        "player NOT IN (SELECT blocked FROM block WHERE player IN (?4, (SELECT creator FROM lab_game WHERE key = ?1)))";

    private readonly Attempts _written = new(10, TimeSpan.FromMinutes(1), clock);

    // The newest stand on top: whoever went on all day would bury what everybody else has said.
    private readonly Attempts _writtenToday = new(100, TimeSpan.FromDays(1), clock);

    // By address and game. Nobody there is refused for it: a school talks about its favourite game. But everybody elsewhere would read a
    // crowd's before all others.
    private readonly Attempts _aboutGame = new(int.MaxValue, TimeSpan.FromDays(1), clock);

    // By address and maker, and by player and maker: of those at one address few a day reach him. Below each game of a star somebody else of a
    // crowd would say something, and he would have to block them all.
    private readonly Attempts _toMaker = new(Places.Few, TimeSpan.FromDays(1), clock);

    public void AddTo(Functions functions)
    {
        functions.Add("MinigameRequest", "GetComments", List);
        functions.Add("MinigameRequest", "PostComment", Post);
    }

    public static long Count(Database database, string game) => database.Number("SELECT comments FROM game_comments WHERE game = ?1", game);

    /// <summary>
    /// The newest. From one place few are on a page, unless there is room, but for the maker's answers: a crowd in a handful of places says
    /// more every day than everybody else. Those at the reader's own place are a class, until he has blocked a handful of them.
    /// </summary>
    private JsonObject List(Call call)
    {
        var game = Game(call);
        var entries = call.Entries(LargestPage);
        // The cursor is the last comment of the page before: new ones in front of it move nothing.
        var before = long.TryParse(call.Params.Text("cursor"), out var last) ? last : long.MaxValue;
        var hasPeace = Blocks.HasPeace(call);
        string IsHere(string player) => hasPeace ? $"{player} = ?4" : Places.AreSame("?4", player);
        var page = call.Database.All(
            $"""
            SELECT id, player, at, message FROM (
                SELECT * FROM comment WHERE id IN (
                    SELECT id FROM (
                        SELECT id, player FROM comment WHERE game = ?1 AND behind = 0 AND id < ?2 AND {NotBlocked} ORDER BY id DESC LIMIT ?5
                    ) seen
                    ORDER BY player IS NOT (SELECT creator FROM lab_game WHERE key = ?1) AND row_number() OVER (
                        PARTITION BY iif({IsHere("seen.player")}, seen.player, {Places.Of("seen.player")}) ORDER BY id DESC
                    ) > {Places.Few}, id DESC LIMIT ?3
                )
                UNION ALL
                SELECT * FROM (SELECT * FROM comment WHERE game = ?1 AND behind = 1 AND id < ?2 ORDER BY id DESC LIMIT ?5) behind
                WHERE {NotBlocked}
                    AND ({IsHere("behind.player")} OR {Strangers.Knows("?4", "behind.player")})
            ) ORDER BY id DESC LIMIT ?3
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
            entries,
            call.Player,
            MostLookedAt
        );
        return Reply.Data(
            new()
            {
                ["comments"] = new JsonArray([.. page.Select(comment => comment.Record)]),
                // Then the next page may be empty. One more to look ahead would push out the oldest, which stands here beside a crowd's.
                ["cursor"] = page.Count == entries ? $"{page[^1].Id}" : "",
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
        var fromHere = $"{call.Sender} {game}";
        // The maker answers everybody.
        var maker = LabGames.MakerOf(call.Database, game);
        var isOwn = maker == call.Player;
        if (!isOwn)
            _aboutGame.Take(call, fromHere);
        var isBehind = !isOwn && (_aboutGame.Taken(fromHere) >= Places.Few || maker != null && !Reaches(call, maker));
        if (isBehind && maker != null && IsPestered(call, maker))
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

    /// <summary>Whether the maker has blocked many today, and does not know who writes.</summary>
    private static bool IsPestered(Call call, string maker) =>
        call.Database.Number(
            $"SELECT {Blocks.LeftOf(1, "?1", "?3")} <= 0 AND NOT {Strangers.Knows("?1", "?2")}",
            maker,
            call.Player,
            call.Now.ToUnixTimeMilliseconds()
        ) != 0;

    /// <summary>Whoever has reached the maker today may say something about all his games. So may everybody who is where he is: his class.</summary>
    private bool Reaches(Call call, string maker)
    {
        var own = $"{call.Player} {maker}";
        return call.Database.Number($"SELECT {Places.AreSame("?1", "?2")}", call.Player, maker) != 0
            || _toMaker.Taken(own) > 0
            || _toMaker.Take(call, $"{call.Sender} {maker}") && _toMaker.Take(call, own);
    }

    private string Game(Call call)
    {
        var game = call.Params.Need("gameId");
        return catalogue.Has(call, game) ? game : throw new Refusal("The server does not know this game.");
    }
}
