using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>Scores of solo rounds: the player's best, the board of the week, and the XP earned.</summary>
[Service]
[DatabaseStep(
    "solo round",
    """
        -- The solo rounds whose score has arrived, by the round's own id, and the XP that a video still adds.
        CREATE TABLE solo_round (
            player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, id TEXT NOT NULL, bonus INTEGER NOT NULL,
            PRIMARY KEY (player, id)
        ) WITHOUT ROWID;
        """
)]
[DatabaseStep(
    "solo bonus",
    """
        -- The XP of each player's last solo round, until a video has doubled it.
        CREATE TABLE solo_bonus (player TEXT PRIMARY KEY REFERENCES player ON DELETE CASCADE, xp INTEGER NOT NULL) WITHOUT ROWID;
        ALTER TABLE solo_round DROP COLUMN bonus;
        """,
    After = "solo round"
)]
internal sealed class Scores(Catalogue catalogue, Rounds rounds, Wallet wallet, Leagues leagues) : ICalls, IAccountSection, IVideoReward
{
    private const int XpPerRound = 10;

    /// <summary>Nobody plays more in a week, but a program may, and everybody waits while their boards are read.</summary>
    private const int MostInWeek = 150;

    private const string RecordPush = "PlayerMinigameInfoUpdate";

    public string Placement => "soloplay_double";

    public void AddTo(Functions functions) => functions.Add("SubmitPracticeEntry", Submit);

    /// <summary>Also sends the player's record of every game played, which the client holds only until it closes.</summary>
    public void AddToAccount(Call call, JsonObject data, JsonObject config)
    {
        config["xpPerSoloPlay"] = XpPerRound;
        // Of hundreds of games few are played every week.
        var played = call.Database.All(
            """
            SELECT game, best, nth <= ?3 AND EXISTS (SELECT 1 FROM score WHERE board = game || '.' || ?2),
                nth <= ?3 AND EXISTS (SELECT 1 FROM score WHERE board = game || '.' || ?2 AND player = ?1)
            FROM (
                SELECT *, row_number() OVER (ORDER BY played DESC, game) AS nth FROM player_game WHERE player = ?1 AND best > 0
            ) ORDER BY nth
            """,
            r => (Game: r.GetString(0), Best: r.GetInt64(1), ThisWeek: r.GetBoolean(2), Stands: r.GetBoolean(3)),
            call.Player,
            Boards.Week(call.Now),
            MostInWeek
        );
        var blocked = Blocks.Of(call).ToHashSet();
        call.PushAll(
            RecordPush,
            played.Select(of => Record(of.Game, of.Best, of.ThisWeek ? Weekly(call, of.Game, of.Stands, blocked) : []))
        );
    }

    public static string WeekBoard(string game, DateTimeOffset time, int weeksAgo = 0) => $"{game}.{Boards.Week(time, weeksAgo)}";

    private JsonObject Submit(Call call)
    {
        var game = call.Request.Need("minigameKey");
        // The maker of a level may have left before a round without a line arrives, which still earns.
        var isGone = Ids.IsLike(game) && catalogue.Find(game) == null;
        if (!isGone && !catalogue.Has(call, game))
            throw new Refusal("The server does not know this game.");
        // The member's name is older than its meaning: it carries points.
        var score = call.Request.Number("msTaken") ?? -1;
        if (score is < 0 or > int.MaxValue)
            throw new Refusal("This is not a score.");
        score = Math.Min(score, catalogue.HighestScore(game));
        var round = Rounds.Id(call.Request.Need("roundId")) ?? throw new Refusal("This is not a round.");
        var xp = leagues.WithBonus(call, XpPerRound);
        // The reply was lost the first time, so the game sends the score again.
        if (!Rounds.IsNew(call, "solo_round", round))
            return Earned(call, game, 0);
        call.Database.Execute("INSERT OR REPLACE INTO solo_bonus VALUES (?1, ?2)", call.Player, xp);
        if (isGone)
        {
            Rounds.TakeTimeOf(call, round);
            wallet.Change(call, Currency.Xp, xp, "Solo round");
            return Earned(call, game, xp);
        }
        rounds.Count(call, game, score, round, recent: true);
        var best = call.Database.Number("SELECT best FROM player_game WHERE player = ?1 AND game = ?2", call.Player, game);
        call.Database.Execute(
            "INSERT INTO player_game (player, game, best) VALUES (?1, ?2, ?3) ON CONFLICT DO UPDATE SET best = max(best, excluded.best)",
            call.Player,
            game,
            score
        );
        // Whoever did nothing takes no place.
        if (score > 0)
            EnterBoard(call, game, score);
        wallet.Change(call, Currency.Xp, xp, "Solo round");
        call.Push(RecordPush, Record(game, Math.Max(best, score), Weekly(call, game, stands: true, Blocks.Of(call).ToHashSet())));
        if (best > 0 && score > best)
        {
            call.Push(
                "MinigameRecord",
                new()
                {
                    ["minigame"] = game,
                    ["minigameKey"] = game,
                    ["difficulty"] = "easy",
                    ["previousRecord"] = best,
                    ["newRecord"] = score,
                }
            );
        }
        return Earned(call, game, xp);
    }

    private void EnterBoard(Call call, string game, long score)
    {
        var week = WeekBoard(game, call.Now);
        // Of a draft nobody else hears, and there may be any number of them.
        Boards.Enter(call, week, score);
        if (catalogue.Shipped(game) != null || LabGames.WasPublished(call.Database, game))
        {
            Robots.KeepCompany(call, week, score, catalogue.UsualScore(game));
        }
    }

    // The score may still be on its way when the video starts.
    public void Check(Call call) { }

    /// <summary>Doubles the XP of the last round, once.</summary>
    public void Pay(Call call)
    {
        var bonus = (int)call.Database.Number("SELECT coalesce(max(xp), 0) FROM solo_bonus WHERE player = ?1", call.Player);
        if (bonus == 0)
            throw new Refusal("There is no round to double.");
        call.Database.Execute("DELETE FROM solo_bonus WHERE player = ?1", call.Player);
        // After the last round of a week it begins no new one for whoever is away then.
        wallet.Change(call.For(call.Player), Currency.Xp, bonus, "Video after a solo round");
    }

    private static JsonObject Earned(Call call, string game, int xp) =>
        Reply.Data(new() { ["xp"] = xp, ["miniGameList"] = LabGames.IfGone(call, game) });

    /// <summary>The first four of the week, or the first three and the player. From four on the game leads to the whole board.</summary>
    /// <param name="stands">Whether the player is on the board.</param>
    private static List<JsonObject> Weekly(Call call, string game, bool stands, HashSet<string> blocked)
    {
        var board = WeekBoard(game, call.Now);
        var weekly = Boards.Page(call.Database, board, 4, 0, without: blocked);
        if (stands && weekly.All(entry => entry.Text("userId") != call.Player) && Boards.Own(call.Database, board, call.Player) is { } own)
            return [.. weekly.Take(3), own];
        return weekly;
    }

    private static JsonObject Record(string game, long best, List<JsonObject> weekly) =>
        new()
        {
            ["minigame"] = game,
            ["allTime"] = best,
            ["weekly"] = new JsonArray([.. weekly]),
        };
}
