using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>Scores of solo rounds: the player's best, the game's board of the week, and the XP.</summary>
[Service]
[DatabaseStep(
    "solo round",
    """
        -- Solo rounds whose score has arrived, by their own ids. The day on which an id came is since 1970.
        CREATE TABLE solo_round (
            player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, id TEXT NOT NULL, day INTEGER NOT NULL DEFAULT 0, PRIMARY KEY (player, id)
        ) WITHOUT ROWID;
        CREATE INDEX solo_round_day ON solo_round (day);

        -- The XP of each player's last solo round, until a video has doubled it.
        CREATE TABLE solo_bonus (player TEXT PRIMARY KEY REFERENCES player ON DELETE CASCADE, xp INTEGER NOT NULL) WITHOUT ROWID;
        """
)]
internal sealed class Scores(Catalogue catalogue, Rounds rounds, Wallet wallet, Leagues leagues)
    : ICalls,
        IAccountSection,
        IVideoReward,
        IDaily
{
    private const int XpPerRound = 10;

    /// <summary>Days for which scores are kept. The client shows the boards of this and the last month.</summary>
    private const int DaysShown = 70;

    private const string RecordPush = "PlayerMinigameInfoUpdate";

    public string Placement => "soloplay_double";

    public void AddTo(Functions functions) => functions.Add("SubmitPracticeEntry", Submit);

    /// <summary>Also pushes the player's record of every game played, which the client holds only until it closes.</summary>
    public void AddToAccount(Call call, JsonObject data, JsonObject config)
    {
        config["xpPerSoloPlay"] = XpPerRound;
        var played = call.Database.All(
            "SELECT game, best FROM player_game WHERE player = ?1 AND best > 0",
            r => (Game: r.GetString(0), Best: r.GetInt64(1)),
            call.Player
        );
        call.PushAll(RecordPush, played.Select(of => Record(call, of.Game, of.Best)));
    }

    public static string WeekBoard(string game, DateTimeOffset time, int weeksAgo = 0) => $"{game}.{Boards.Week(time, weeksAgo)}";

    /// <summary>Removes old scores. Those of leagues stay with their results.</summary>
    public void Tidy(Work work) =>
        work.Database.Execute(
            "DELETE FROM score WHERE at < ?1 AND (board GLOB '*.week.*' OR board GLOB '*.month.*') AND board NOT GLOB ?2",
            work.Now.AddDays(-DaysShown).ToUnixTimeMilliseconds(),
            Leagues.Board + "*"
        );

    private JsonObject Submit(Call call)
    {
        var game = call.Request.Need("minigameKey");
        // A round played offline may arrive after the maker of its level has left: it still earns XP.
        var isGone = Ids.IsLike(game) && catalogue.Find(game) == null;
        if (!isGone && !catalogue.Has(call, game))
            throw new Refusal("The server does not know this game.");
        // The client sends the score under this name.
        var score = call.Request.Number("msTaken") ?? -1;
        if (score is < 0 or > int.MaxValue)
            throw new Refusal("This is not a score.");
        score = Math.Min(score, catalogue.HighestScore(game));
        var round = Rounds.Id(call.Request.Need("roundId")) ?? throw new Refusal("This is not a round.");
        var xp = leagues.WithBonus(call, XpPerRound);
        // The client repeats a call whose reply was lost.
        if (!Rounds.IsNew(call, "solo_round", round))
            return Earned(call, game, 0);
        call.Database.Execute("INSERT OR REPLACE INTO solo_bonus VALUES (?1, ?2)", call.Player, xp);
        wallet.Change(call, Currency.Xp, xp, "Solo round");
        if (isGone)
            Rounds.TakeTimeOf(call, round);
        else
            Count(call, game, score, round);
        return Earned(call, game, xp);
    }

    private void Count(Call call, string game, long score, string round)
    {
        rounds.Count(call, game, score, round, recent: true);
        var best = call.Database.Number("SELECT best FROM player_game WHERE player = ?1 AND game = ?2", call.Player, game);
        call.Database.Execute(
            "INSERT INTO player_game (player, game, best) VALUES (?1, ?2, ?3) ON CONFLICT DO UPDATE SET best = max(best, excluded.best)",
            call.Player,
            game,
            score
        );
        if (score > 0)
            EnterBoard(call, game, score);
        call.Push(RecordPush, Record(call, game, Math.Max(best, score)));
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
    }

    private void EnterBoard(Call call, string game, long score)
    {
        var board = WeekBoard(game, call.Now);
        Boards.Enter(call, board, score);
        if (catalogue.Shipped(game) != null)
            Robots.KeepCompany(call, board, catalogue.UsualScore(game));
        // A level made by a player may pay less than its stock game.
        else if (LabGames.WasPublished(call.Database, game))
            Robots.KeepCompany(call, board, Math.Min(score, catalogue.UsualScore(game)));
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
        // Through For, so without a session: XP for a round of last week must not start a new league week.
        wallet.Change(call.For(call.Player), Currency.Xp, bonus, "Video after a solo round");
    }

    private static JsonObject Earned(Call call, string game, int xp) =>
        Reply.Data(new() { ["xp"] = xp, ["miniGameList"] = LabGames.IfGone(call, game) });

    /// <summary>The player's best score and the first four of the week, or the first three and the player.</summary>
    private static JsonObject Record(Call call, string game, long best)
    {
        var board = WeekBoard(game, call.Now);
        var weekly = Boards.Page(call.Database, board, 4, 0);
        if (weekly.All(entry => entry.Text("userId") != call.Player) && Boards.Own(call.Database, board, call.Player) is { } own)
            weekly = [.. weekly.Take(3), own];
        return new()
        {
            ["minigame"] = game,
            ["allTime"] = best,
            ["weekly"] = new JsonArray([.. weekly]),
        };
    }
}
