using Engine;
using Velmora.Tests;

namespace Velmora.Gallery;

/// <summary>Screens before and after a player's turn in a duel.</summary>
internal static class DuelRoundExhibits
{
    [Exhibit("duels/replay-offer", After = 1.6, Of = typeof(PvpReplayPopup))]
    private static void ReplayOffer(Node page) =>
        RoundExhibits.On("reflex2").OpenPopup<PvpReplayPopup>().Setup([], _ => { }, 3860, 3.5f, "New best!");

    [Exhibit("duels/turn", After = 5)]
    private static void Turn(Node page) => Intro(page);

    [Exhibit("duels/intro", After = 0.6, Of = typeof(PvpGameIntroPanel))]
    private static void Intro(Node page)
    {
        var screens = ScreenStage.Open(bindings =>
        {
            bindings.Instance<IConfigLoader>(new StandInRecords().With(() => VersionedMiniGameList.Shipped));
            ScreenStage.Player.Ready();
            ScreenStage.Server.On<LogEventRequest_PingPongRequest>(_ => Duel);
        });
        var duels = ScreenStage.Scope.Get<PingPongManager>();
        // The panel opens only after both managers have initialised. First() throws on an empty
        // list, so the reply must have been read by then.
        ScreenStage
            .Scope.Get<MiniGameManager>()
            .NotifyOnInitComplete(_ =>
                duels.NotifyOnInitComplete(_ =>
                    screens.SetRootPanelGeneric<PvpGameController>(animate: false).SetRelationshipAndGame(duels.AllRelationships.First())
                )
            );
    }

    /// <summary>
    /// The ids must agree: activePingPongGameId "g" names the game, and the game's relationshipId
    /// "r" names the relationship.
    /// </summary>
    private const string Duel = """
        {"scriptData":{
            "players":[{"id":"jonas","displayName":"Jonas","photoUrl":"profileStockPhotos/jonas","iq":21}],
            "pingPongGames":[{"pingPongGameId":"g","relationshipId":"r","minigame":"counting",
                "playerSelected":"jonas","scores":[{"playerId":"jonas","score":7}]}],
            "relationships":[{"relationshipId":"r","playerOneId":"jonas","playerTwoId":"b0700000000000000000beef",
                "activePingPongGameId":"g","acceptedPlayerIds":["jonas","b0700000000000000000beef"]}]
        }}
        """;
}
