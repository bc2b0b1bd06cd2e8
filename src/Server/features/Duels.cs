using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>
/// Duels: one player picks a game and plays it, then the opponent plays the same game. The higher score wins, and the opponent picks the next game.
/// A retried call changes nothing and gets the same answer. Weekly rewards are in <see cref="DuelWeeks"/>, robots in <see cref="RobotDuels"/>.
/// </summary>
[Service]
internal sealed class Duels(
    Catalogue catalogue,
    Wallet wallet,
    Rounds rounds,
    Profiles profiles,
    Goals goals,
    DuelWeeks weeks,
    Sockets sockets
) : ICalls, IAccountSection
{
    private const int XpPerTurn = 10,
        CoinsForWinner = 4,
        CoinsForLoser = 2,
        CoinsToResign = 5;
    private const int LargestPage = 50,
        MaxPlayers = 200,
        LongestConfig = 20_000;

    private static readonly TimeSpan BetweenNudges = TimeSpan.FromHours(24);

    /// <summary>Time in which the inviter may play the first turn, before the invited player may invite in return.</summary>
    private static readonly TimeSpan TimeToBegin = TimeSpan.FromHours(1);

    public void AddTo(Functions functions)
    {
        void Add(string action, Func<Call, JsonObject> run) => functions.Add("PingPongRequest", action, run);
        Add("ListRelationships", List);
        Add("ListPlayerRelationships", ListWith);
        Add("CreateRelationship", Create);
        Add("AcceptRelationship", Accept);
        Add("DeclineRelationship", Decline);
        Add("MuteRelationship", call => Mute(call, true));
        Add("UnmuteRelationship", call => Mute(call, false));
        Add("PickGame", Pick);
        Add("SubmitScore", Submit);
        Add("SurrenderGame", Surrender);
        Add("ClaimGameReward", Claim);
        functions.Add("PokePlayer", Nudge);
    }

    public void AddToAccount(Call call, JsonObject data, JsonObject config)
    {
        config["xpPerPVPTurn"] = 50;
        config["turnResignCoinCost"] = CoinsToResign;
        config["pingPongPlayReward"] = new JsonObject { ["xp"] = XpPerTurn };
        config["pingPongGameWinReward"] = new JsonObject { ["coins"] = CoinsForWinner };
        config["pingPongGameLostReward"] = new JsonObject { ["coins"] = CoinsForLoser };
    }

    // ---- lists and pushes

    /// <summary>The duels with their games and opponents, for a reply or push.</summary>
    public JsonObject Data(Call viewer, params IReadOnlyCollection<Duel> duels) =>
        new()
        {
            ["players"] = new JsonArray([.. profiles.SeenBy(viewer, duels.Select(duel => duel.Other(viewer.Player)))]),
            ["pingPongGames"] = new JsonArray([.. DuelGame.ToShow(viewer.Database, duels).Select(game => game.ToJson())]),
            ["relationships"] = new JsonArray([.. Duel.SeenBy(viewer, duels)]),
        };

    public void Tell(Work work, Duel duel, string player)
    {
        var viewer = work.For(player);
        viewer.Push("PingPongUpdate", Data(viewer, duel));
    }

    /// <summary>Tells the players of duels whose running game was changed or deleted by its maker.</summary>
    public void TellBoth(Work work, IEnumerable<string> duels)
    {
        foreach (var duel in Duel.Find(work.Database, duels))
        {
            foreach (var player in new[] { duel.One, duel.Two }.Where(sockets.IsOnline))
                Tell(work, duel, player);
        }
    }

    private JsonObject Changed(Call call, Duel duel)
    {
        var other = duel.Other(call.Player);
        // An invitation appears with its first turn. The invited player may have blocked the inviter before that.
        if (duel.HasAccepted(call.Database, other) || !Blocks.Has(call, other, call.Player))
            Tell(call, duel, other);
        return Reply.Data(Data(call, duel));
    }

    private JsonObject List(Call call)
    {
        weeks.Settle(call);
        var entries = call.Entries(LargestPage);
        // The token holds time and id of the last duel on the page before.
        var last = (call.Params.Text("pagingToken") ?? "").Split(':');
        var before = last.Length == 2 && long.TryParse(last[0], out var time) ? time : long.MaxValue;
        var duels = Duel.Of(call, before, last.Length == 2 ? last[1] : "", entries + 1);
        var page = duels.Take(entries).ToList();
        var data = Data(call, page);
        if (last.Length < 2)
            data["completedWeeks"] = DuelWeeks.Summaries(call);
        if (duels.Count > entries)
            data["pagingToken"] = $"{page[^1].Updated}:{page[^1].Id}";
        return Reply.Data(data);
    }

    /// <summary>The duels with the named players. Those that do not exist are listed as removed.</summary>
    private JsonObject ListWith(Call call)
    {
        var ids = call.Params.Texts("players").Distinct().Take(MaxPlayers).Select(other => Duel.IdOf(call.Player, other)).ToList();
        var duels = Duel.Find(call.Database, ids);
        return Reply.Data(Duel.Ended(call, ids.Except(duels.Select(duel => duel.Id)), Data(call, duels)));
    }

    // ---- inviting

    private JsonObject Create(Call call)
    {
        var opponent = call.Params.Need("opponentId");
        if (!Profiles.IsAnother(call, opponent))
            throw new Refusal("This player has left the fair.");
        if (Blocks.Has(call, opponent, call.Player))
            throw new Refusal("This player takes no invitations from you.");
        var isRobot = Robots.Is(call.Database, opponent);
        if (Duel.Find(call.Database, Duel.IdOf(call.Player, opponent)) is { } known && !MayReplace(call, known, isRobot))
        {
            // A retry: the reply to the first call was lost.
            return known.Active == null && known.Selector == call.Player
                ? Reply.Data(Data(call, known))
                : throw new Refusal("You play with each other already.");
        }
        if (!Contacts.Knows(call.Database, opponent, call.Player) && !Duel.MayInviteStranger(call))
            throw new Refusal("You have invited many new players today. Until some of them answer, play with friends and robots.");
        return Reply.Data(Data(call, Duel.Create(call, call.Player, opponent, accepted: isRobot)));
    }

    /// <summary>
    /// Whether the player's own invitation may replace the opponent's: a robot's always, another player's only while it has no played turn and is
    /// older than <see cref="TimeToBegin"/>. The invited player does not see it until then.
    /// </summary>
    private static bool MayReplace(Call call, Duel duel, bool isRobot) =>
        !duel.HasAccepted(call.Database, call.Player)
        && (
            isRobot
            || (
                DuelGame.Find(call.Database, duel.Active) is not { Turns.Count: > 0 }
                && duel.Selector != call.Player
                && Math.Abs(call.Now.ToUnixTimeMilliseconds() - duel.Updated) > TimeToBegin.TotalMilliseconds
            )
        );

    private JsonObject Accept(Call call)
    {
        var duel = Own(call);
        if (
            call.Database.Execute(
                "UPDATE duel_member SET accepted = 1 WHERE player = ?1 AND duel = ?2 AND accepted = 0",
                call.Player,
                duel.Id
            ) == 0
        )
        {
            return Reply.Data(Data(call, duel));
        }
        duel.Save(call);
        return Changed(call, duel);
    }

    private static JsonObject Decline(Call call)
    {
        // A retry whose first reply was lost, or the inviter has withdrawn.
        var id = call.Params.Need("relationshipId");
        if (Duel.Find(call.Database, id) is not { } duel)
            return Reply.Data(Duel.Ended(call, [id]));
        if (!duel.Has(call.Player) || duel.HasAccepted(call.Database, call.Player))
            throw new Refusal("You play with each other already.");
        // The inviter may be playing it right now.
        if (DuelGame.Find(call.Database, duel.Active) is not { Turns.Count: > 0 })
            throw new Refusal("You can decline this duel after its first turn.");
        return Withdraw(call, duel);
    }

    private static JsonObject Withdraw(Call call, Duel duel)
    {
        duel.Delete(call);
        var other = call.For(duel.Other(call.Player));
        other.Push("PingPongUpdate", Duel.Ended(other, [duel.Id]));
        return Reply.Data(Duel.Ended(call, [duel.Id]));
    }

    private JsonObject Mute(Call call, bool muted)
    {
        var duel = Own(call);
        call.Database.Execute("UPDATE duel_member SET muted = ?3 WHERE player = ?1 AND duel = ?2", call.Player, duel.Id, muted);
        // The game hides duels after a week without a change. An unmuted one shows again.
        if (muted)
            duel = Duel.Renew(call, duel.Id);
        else
            duel.Save(call);
        return Reply.Data(Data(call, duel));
    }

    private JsonObject Nudge(Call call)
    {
        var opponent = call.Request.Need("opponentId");
        var duel = Duel.Find(call.Database, Duel.IdOf(call.Player, opponent)) ?? throw new Refusal("This duel is gone.");
        if (duel.Active == null ? duel.Selector != opponent : DuelGame.Find(call.Database, duel.Active)?.IsTurnOf(opponent) != true)
            throw new Refusal("It is your turn.");
        var now = call.Now.ToUnixTimeMilliseconds();
        if (
            call.Database.Execute(
                "UPDATE duel_member SET nudged = ?3 WHERE player = ?1 AND duel = ?2 AND nudged NOT BETWEEN ?4 AND ?3",
                call.Player,
                duel.Id,
                now,
                now - (long)BetweenNudges.TotalMilliseconds + 1
            ) == 0
        )
        {
            throw new Refusal("One nudge a day is enough.");
        }
        if (
            call.Database.Number("SELECT muted FROM duel_member WHERE player = ?1 AND duel = ?2", opponent, duel.Id) == 0
            && !Blocks.Has(call, opponent, call.Player)
        )
        {
            call.For(opponent).Push("Poke", new() { ["playerId"] = call.Player, ["relationshipId"] = duel.Id });
            // The game hides duels after a week without a change. This one shows again for both.
            duel.Save(call);
            Tell(call, duel, opponent);
            Tell(call, duel, call.Player);
        }
        return Reply.Done;
    }

    // ---- playing

    private JsonObject Pick(Call call)
    {
        var duel = Own(call);
        // The first choice stands. Otherwise a player could look at several puzzles.
        if (DuelGame.Find(call.Database, duel.Active) is { Turns.Count: 0 } picked && picked.Picker == call.Player)
            return Picked(call, duel, picked);
        if (duel.Active != null || duel.Selector != call.Player || !duel.HasAccepted(call.Database, call.Player))
            throw new Refusal("It is not your turn to choose.");
        var key = call.Params.Need("minigame");
        if (!catalogue.IsOpenTo(call.Player, key))
            throw new Refusal("This game is locked or gone.");
        var game = Begin(call, duel, call.Player, key, KeepConfig(call, key));
        // The opponent sees an invitation only after its first turn.
        if (duel.HasAccepted(call.Database, duel.Other(call.Player)))
            Tell(call, duel, duel.Other(call.Player));
        return Picked(call, duel, game);
    }

    private JsonObject Picked(Call call, Duel duel, DuelGame game)
    {
        var data = Data(call, duel);
        if (game.Config != null)
            data["instantGameConfigs"] = Catalogue.InstantConfigs(call.Database, game.Config);
        return Reply.Data(data);
    }

    private static string? KeepConfig(Call call, string key)
    {
        if (call.Params.Text("modConfig") is not { Length: > 0 } config)
            return null;
        if (config.Length > LongestConfig || config.Parsed() is not JsonObject)
            throw new Refusal("These options cannot be played.");
        var id = Ids.New();
        call.Database.Execute("INSERT INTO instant_config VALUES (?1, ?2, ?3)", id, key, config);
        return id;
    }

    public static DuelGame Begin(Work work, Duel duel, string picker, string key, string? config)
    {
        duel.Active = Ids.New();
        work.Database.Execute(
            """
            INSERT INTO duel_game (id, duel, game, kind, config, picker, updated) VALUES (?1, ?2, ?3,
                coalesce((SELECT iif(state = 'Published', 'Published', 'Private') FROM lab_game WHERE key = ?3), 'Stock'), ?4, ?5, ?6)
            """,
            duel.Active,
            duel.Id,
            key,
            config,
            picker,
            work.Now.ToUnixTimeMilliseconds()
        );
        duel.Save(work);
        return DuelGame.Find(work.Database, duel.Active)!;
    }

    private JsonObject Submit(Call call)
    {
        var score = call.Params.Number("score") is { } number and >= 0 and <= int.MaxValue
            ? (int)number
            : throw new Refusal("This is not a score.");
        var (duel, game) = OwnGame(call) ?? throw new Refusal("Your opponent has left, or the game was taken down.");
        if (game.Turns.Exists(turn => turn.Player == call.Player))
            return Reply.Data(Data(call, duel));
        TakeTurn(call, duel, game);
        Play(call, duel, game, call.Player, Math.Min(score, catalogue.HighestScore(game.Game)), surrendered: false);
        wallet.Change(call, Currency.Xp, XpPerTurn, "Duel turn");
        goals.Count(call, "Daily_PVP_Play");
        return Changed(call, duel);
    }

    private JsonObject Surrender(Call call)
    {
        // A retry whose first reply was lost, or the invited player has declined.
        if (OwnGame(call) is not { } own)
            return Reply.Data([]);
        var (duel, game) = own;
        if (game.Turns.Exists(turn => turn.Player == call.Player && turn.Surrendered))
            return Reply.Data(Data(call, duel));
        TakeTurn(call, duel, game);
        var coins = (int)Math.Min(CoinsToResign, call.Database.Number("SELECT coins FROM player WHERE id = ?1", call.Player));
        wallet.Change(call, Currency.Coins, -coins, "Resigned", settled: true);
        if (!duel.HasAccepted(call.Database, duel.Other(call.Player)))
            return Withdraw(call, duel);
        Play(call, duel, game, call.Player, 0, surrendered: true);
        return Changed(call, duel);
    }

    /// <summary>Checks that it is the player's turn. A surrendered turn takes playing time too.</summary>
    private static void TakeTurn(Call call, Duel duel, DuelGame game)
    {
        if (duel.Active != game.Id || !game.IsTurnOf(call.Player) || !duel.HasAccepted(call.Database, call.Player))
            throw new Refusal("It is not your turn.");
        Rounds.TakeTime(call);
    }

    /// <summary>Stores a turn. The second turn or a surrender ends the game.</summary>
    public void Play(Work work, Duel duel, DuelGame game, string player, int score, bool surrendered)
    {
        var now = work.Now.ToUnixTimeMilliseconds();
        work.Database.Execute("INSERT INTO duel_turn VALUES (?1, ?2, ?3, ?4, ?5)", game.Id, player, score, surrendered, now);
        work.Database.Execute("UPDATE duel_game SET updated = max(?2, updated + 1) WHERE id = ?1", game.Id, now);
        if (surrendered)
            Finish(work, duel, game, duel.Other(player));
        else if (game.Turns.Find(turn => turn.Player != player) is { } first)
            // In a draw the player who did not pick the game wins.
            Finish(work, duel, game, first.Score > score ? first.Player : player);
        duel.Save(work);
    }

    private void Finish(Work work, Duel duel, DuelGame game, string winner)
    {
        // The client shows only the reward of the last game, so pay what is left of the one before.
        PayRest(work, duel);
        work.Database.Execute("UPDATE duel_game SET winner = ?2, week = ?3 WHERE id = ?1", game.Id, winner, DuelWeeks.Start(work.Now));
        DuelWeeks.CountWin(work, duel, winner);
        foreach (var player in new[] { duel.One, duel.Two })
        {
            work.Database.Execute("INSERT INTO duel_reward VALUES (?1, ?2)", game.Id, player);
            rounds.CountDuel(work.For(player), game.Game, player == winner);
            goals.Count(work.For(player), "Games_CompletePVP");
            if (player != winner)
                continue;
            goals.Count(work.For(player), "Daily_PVP_Win");
            goals.Count(work.For(player), "Games_WinPVP");
        }
        (duel.Active, duel.Finished, duel.Selector) = (null, game.Id, duel.Other(game.Picker));
    }

    /// <summary>Pays unclaimed rewards of the last game.</summary>
    private void PayRest(Work work, Duel duel)
    {
        foreach (var player in work.Database.All("SELECT player FROM duel_reward WHERE game = ?1", r => r.GetString(0), duel.Finished))
            Reward(work.For(player), DuelGame.Find(work.Database, duel.Finished)!, settled: true);
    }

    /// <summary>Ends all duels of a player who is deleted, and pays the opponents their unclaimed rewards.</summary>
    public void EndAll(Call call)
    {
        var ids = call.Database.All("SELECT duel FROM duel_member WHERE player = ?1", r => r.GetString(0), call.Player);
        foreach (var duel in Duel.Find(call.Database, ids))
        {
            weeks.PayUnsettled(call.For(duel.Other(call.Player)), duel);
            PayRest(call, duel);
            Withdraw(call, duel);
        }
    }

    /// <summary>Takes the games of a deleted maker out of running duels. The player who picked such a game picks another one.</summary>
    public void TakeGames(Call maker)
    {
        var games = LabGames.InDuels(maker.Database, maker.Player);
        games.ForEach(game => game.TakeAway(maker));
        TellBoth(maker, games.Select(game => game.Duel));
    }

    private JsonObject Claim(Call call)
    {
        var (duel, game) = OwnGame(call) ?? throw new Refusal("Your opponent has left. The reward is already yours.");
        if (game.Winner == null)
            throw new Refusal("This game is not over.");
        Reward(call, game);
        return Reply.Data(Data(call, duel));
    }

    private void Reward(Call call, DuelGame game, bool settled = false)
    {
        if (call.Database.Execute("DELETE FROM duel_reward WHERE game = ?1 AND player = ?2", game.Id, call.Player) == 0)
            return;
        call.Database.Execute("UPDATE duel_game SET updated = updated + 1 WHERE id = ?1", game.Id);
        if (game.Turns.Exists(turn => turn.Player == call.Player && turn.Surrendered))
            return;
        var won = game.Winner == call.Player;
        wallet.Change(call, Currency.Coins, won ? CoinsForWinner : CoinsForLoser, won ? "Duel won" : "Duel lost", settled);
    }

    /// <summary>The duel that the call names. The player must be one of the two.</summary>
    public static Duel Own(Call call) =>
        Duel.Find(call.Database, call.Params.Need("relationshipId")) is { } duel && duel.Has(call.Player)
            ? duel
            : throw new Refusal("This duel is gone.");

    private static (Duel Duel, DuelGame Game)? OwnGame(Call call)
    {
        if (DuelGame.Find(call.Database, call.Params.Need("pingPongGameId")) is not { } game)
            return null;
        var duel = Duel.Find(call.Database, game.Duel)!;
        return duel.Has(call.Player) ? (duel, game) : throw new Refusal("This duel is gone.");
    }
}
