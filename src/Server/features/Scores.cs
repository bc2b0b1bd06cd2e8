using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>Scores of solo rounds: the player's best, the boards of the week and the month, and the XP earned.</summary>
internal sealed class Scores(Catalogue catalogue, Wallet wallet)
{
    public void AddTo(Functions functions) => functions.Add("SubmitPracticeEntry", Submit);

    /// <summary>Sends the player's record of every game played, which the client holds only until it closes.</summary>
    public static void PushAll(Call call)
    {
        foreach (var game in call.Database.All("SELECT game FROM player_game WHERE player = ?1 AND best > 0", r => r.GetString(0), call.Player))
        {
            PushRecord(call, game);
        }
    }

    public static string WeekBoard(string game, DateTimeOffset time, int weeksAgo = 0) => $"{game}.{Boards.Week(time, weeksAgo)}";

    private JsonObject Submit(Call call)
    {
        var game = call.Request.Need("minigameKey");
        if (!catalogue.Has(game))
        {
            throw new Refusal("The server does not know this game.");
        }
        // The member's name is older than its meaning: it carries points.
        var score = call.Request.Number("msTaken") ?? -1;
        if (score is < 0 or > int.MaxValue)
        {
            throw new Refusal("This is not a score.");
        }
        var best = call.Database.Number("SELECT best FROM player_game WHERE player = ?1 AND game = ?2", call.Player, game);
        call.Database.Execute(
            "INSERT INTO player_game (player, game, best) VALUES (?1, ?2, ?3) ON CONFLICT DO UPDATE SET best = max(best, excluded.best)",
            call.Player, game, score);
        Boards.Enter(call, WeekBoard(game, call.Now), score);
        Boards.Enter(call, $"{game}.{Boards.Month(call.Now)}", score);
        if (call.Database.First("SELECT country FROM player WHERE id = ?1", r => r.Text(0), call.Player) is { } country)
        {
            Boards.Enter(call, $"{game}.{Boards.Month(call.Now)}.country.{country}", score);
        }
        wallet.Change(call, Currency.Xp, Rules.XpPerSoloPlay, "Solo round");
        PushRecord(call, game);
        if (best > 0 && score > best)
        {
            call.Push("MinigameRecord", new()
            {
                ["minigame"] = game,
                ["minigameKey"] = game,
                ["difficulty"] = "easy",
                ["previousRecord"] = best,
                ["newRecord"] = score,
            });
        }
        return Reply.Done;
    }

    private static void PushRecord(Call call, string game)
    {
        var board = WeekBoard(game, call.Now);
        var top = Boards.Page(call.Database, board, 3, 0);
        if (top.All(entry => entry.Text("userId") != call.Player) && Boards.Own(call.Database, board, call.Player) is { } own)
        {
            top.Add(own);
        }
        call.Push("PlayerMinigameInfoUpdate", new()
        {
            ["minigame"] = game,
            ["allTime"] = call.Database.Number("SELECT best FROM player_game WHERE player = ?1 AND game = ?2", call.Player, game),
            ["weekly"] = new JsonArray([.. top]),
        });
    }
}
