/*
 * Follows one duel between Mei, who plays through PingPongManager, and Ben, who sends requests
 * straight to the server. The steps build on each other: invitation, scores, reward, a game with
 * changed settings, nudges, surrender, muting and coins. After a move by Ben the test waits with
 * Until, because the news has to travel from the server; after Mei's own calls the same duel
 * object is checked at once.
 */
using State = Velmora.PingPongRelationship.State;

namespace Velmora.Tests;

/// <summary>Runs the game's duel manager and a second player against the real server.</summary>
public sealed class WholeDuelTests : TwoPlayerTests
{
    private readonly PingPongManager _duels;

    public WholeDuelTests()
    {
        _duels = Main.Get<PingPongManager>();
        Until(() => _duels.initComplete);
        Until(() => Main.Get<MiniGameManager>().initComplete);
    }

    [Fact]
    public void Each_player_sees_the_moves_of_the_other_at_once()
    {
        var ben = Main.Get<PlayerManager>().Get(BenId)!;
        Assert.Null(Get(_duels.RequestPlayerRelationship(ben)));

        var id = Ben("CreateRelationship", ("opponentId", MeiId)).GetRLDataList("relationships")![0].GetString("relationshipId")!;
        // Starts a new game at each call and returns its id, so it may only be used when it is
        // Ben's turn to pick.
        string BenPicks() =>
            Ben("PickGame", ("relationshipId", id), ("minigame", "reflex"), ("minigameGameType", "Stock"))
                .GetRLDataList("pingPongGames")![0]
                .GetString("pingPongGameId")!;
        Ben("SubmitScore", ("pingPongGameId", BenPicks()), ("score", 50));
        // Nothing here asks the manager to load the duel, so it must learn of Ben's invitation
        // from the server.
        Until(() => _duels.ActiveRelationships.Any());
        var duel = _duels.GetRelationshipByOpponent(ben)!;
        Assert.Equal((id, State.Invited, 50), (duel.RelationshipId, duel.CurrentState, duel.ActivePingPongGame!.OpponentScore));
        Assert.True(ben.hasPingPongRelationship);

        Assert.True(Get(_duels.AcceptRelationship(id)));
        Assert.Equal(State.PlayerTurn, duel.CurrentState);
        // 60 beats Ben's 50, which gives the win and the reward checked next. Mei also picks the
        // next game, since Ben picked this one.
        Assert.True(Get(_duels.SubmitScore(duel.ActivePingPongGame.GameId, 60)));
        Assert.Equal((State.PlayerChoice, true, 1), (duel.CurrentState, duel.HasGameReward, duel.LocalPlayerWinCount));
        Assert.True(Get(_duels.ClaimGameReward(duel.PendingRewardsGame!.GameId)));
        Assert.False(duel.HasAnyReward);

        // Mei picks a changed game, which Ben plays too.
        var reflex = Get(Main.Get<MiniGameManager>().GetMinigameDetails("reflex"))!;
        var (_, game) = Get(_duels.PickGame(new(reflex, id, """{"timer":9}""")));
        Assert.Equal((State.PlayerTurn, true), (duel.CurrentState, game!.PlayerSelectedGame));
        // The changed settings are not read from the game itself but looked up by its
        // dynamicConfigId, and must come back unaltered.
        Assert.Equal("""{"timer":9}""", Get(Main.Get<MiniGameManager>().GetInstantGameConfig(game.dynamicConfigId))!.ConfigJson);
        Assert.True(Get(_duels.SubmitScore(game.GameId, 70)));
        Assert.Equal((State.OpponentTurn, ben.velmoraID), (duel.CurrentState, _duels.RecentOpponentIds[0]));
        List<string> poked = [];
        // Each pass has its own why. The refusal callback must set it before the other callback
        // adds it to the list, or the second entry would also read "done".
        for (var i = 0; i < 2; i++)
        {
            var why = "done";
            Main.Get<Notifications>().PokePlayer(duel, (_, _) => poked.Add(why), reason => why = Refusals.WhyNot(reason));
        }
        Until(() => poked.Count == 2);
        Assert.Equal(["done", "One nudge a day is enough."], poked);
        Ben("SurrenderGame", ("pingPongGameId", game.GameId));
        Until(() => duel.CurrentState == State.OpponentChoice);
        Assert.True(game is { PlayerWonGame: true, OpponentSurrendered: true });

        var (_, games) = Get(_duels.ListRelationshipGames(new(id, duel.ActiveWeeklyRecord!.weekId, 8, 0)));
        // The newest game comes first, so Ben's first game is at index 1.
        Assert.Equal([game, _duels.GetGame(games[1].GameId)!], games);
        Assert.True(Get(_duels.MuteRelationship(id)));
        Assert.Empty(_duels.ShownRelationships);
        Assert.Equal([duel], _duels.GetMutedRelationships());

        // Robots accept at once; a second duel with the same player is refused.
        var robot = Get(_duels.CreateRelationship(Main.Get<Config>().firstBotId, PingPongCreateRelationshipPlacement.SmartMatch));
        Assert.True(robot.relationship is { CurrentState: State.PlayerChoice, OpponentHasAccepted: true });
        Assert.False(Get(_duels.CreateRelationship(BenId, PingPongCreateRelationshipPlacement.ChatPlay)).success);

        // Giving up costs 5 coins; the unclaimed reward of the last game adds 4.
        Ben("SubmitScore", ("pingPongGameId", BenPicks()), ("score", 50));
        // The duel is muted by now but must still follow Ben's moves.
        Until(() => duel.CurrentState == State.PlayerTurn);
        // Read before the surrender, so that the net change is one coin less.
        var coins = Wallet.Coins.Value;
        Assert.True(Get(_duels.SurrenderGame(duel.ActivePingPongGame!.GameId)));
        Until(() => Wallet.Coins.Value == coins - 5 + 4);
    }
}
