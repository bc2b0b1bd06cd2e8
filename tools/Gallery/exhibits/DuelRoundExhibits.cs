using Engine;

namespace Velmora.Gallery;

/// <summary>What stands around a duel turn.</summary>
internal static class DuelRoundExhibits
{
    [Exhibit("duels/replay-offer", After = 1.2, Of = typeof(PvpReplayPopup))]
    private static void ReplayOffer(Node page)
    {
        var screens = ScreenStage.Open();
        screens.SetRootPanelGeneric<GameDetailsPanel>(animate: false);
        screens.OpenPopup<PvpReplayPopup>().Setup([], _ => { }, 3860, 3.5f);
    }

    [Exhibit("duels/intro", After = 5, Of = typeof(PvpGameIntroPanel))]
    private static void Intro(Node page)
    {
        var screens = ScreenStage.Open(_ => ScreenStage.Server.Answer = _ => Duel);
        var duels = ScreenStage.Scope.Get<PingPongManager>();
        duels.NotifyOnInitComplete(_ => screens.SetRootPanelGeneric<PvpGameController>(animate: false)
            .SetRelationshipAndGame(duels.AllRelationships.First()));
    }

    private const string Duel = """
        {"scriptData":{
            "players":[{"id":"mei","displayName":"Mei","photoUrl":"profileStockPhotos/mei","iq":21}],
            "pingPongGames":[{"pingPongGameId":"g","relationshipId":"r","minigame":"counting","playerSelected":"mei","scores":[{"playerId":"mei","score":7}]}],
            "relationships":[{"relationshipId":"r","playerOneId":"mei","playerTwoId":"b0700000000000000000beef","activePingPongGameId":"g","acceptedPlayerIds":["mei","b0700000000000000000beef"]}]
        }}
        """;
}
