namespace Velmora.Tests;

/// <summary>Whoever picks a game for a duel may change it first.</summary>
public sealed class ChangedDuelGameTests : StageTests
{
    private const string DuelId = StandIns.PlayerId + ".ben";

    private bool _refuses;

    public ChangedDuelGameTests()
    {
        var (games, duels) = (Main.Get<MiniGameManager>(), Main.Get<PingPongManager>());
        Assert.True(Host.StepWhileWaiting(() => games.initComplete && duels.initComplete));
        games.SetTutorialViewed("reflex");
        Screens.SetRootPanelGeneric<AsyncGamesPanel>(animate: false);
        var ben = Main.Get<PlayerManager>().Get("ben")!;
        Screens.PushGeneric<PvpGameSelectorPanel>(animate: false).SetOpponent(ben, PingPongCreateRelationshipPlacement.ChatPlay);
        Screens.OpenPopup<PvpStartGameToastPopup>().SetOpponentAndGame(ben, "reflex");
        Host.StepFor(1);
        Press(Screens.CurrentPopup!.Node, "Play");
    }

    protected override void Bind(Bindings bindings)
    {
        Player.Ready();
        Player.iq = 12;
        bindings.Instance(Substitute.For<IIQXPManager>().Ready());
        Server.Answer = _ => "{}";
        Server.On<LogEventRequest_PingPongRequest>(request => _refuses ? Reply.Refused() : Duel(request.Action == "PickGame"));
        bindings.Instance<IConfigLoader>(new StandInRecords().With(() => VersionedMiniGameList.Shipped));
    }

    private static Reply Duel(bool picked) =>
        Reply.With(
            new
            {
                players = new[] { new { id = "ben", displayName = "Ben" } },
                pingPongGames = picked
                    ? new[]
                    {
                        new
                        {
                            pingPongGameId = "game",
                            relationshipId = DuelId,
                            minigame = "reflex",
                            playerSelected = StandIns.PlayerId,
                        },
                    }
                    : [],
                relationships = new[]
                {
                    new
                    {
                        relationshipId = DuelId,
                        playerOneId = "ben",
                        playerTwoId = StandIns.PlayerId,
                        nextGameSelector = StandIns.PlayerId,
                        activePingPongGameId = picked ? "game" : null,
                        acceptedPlayerIds = new[] { "ben", StandIns.PlayerId },
                    },
                },
            }
        );

    private void Press(Node on, string word)
    {
        Host.Tap(on, word);
        Host.StepFor(1);
    }

    [Fact]
    public void The_changes_go_along_with_the_game()
    {
        var panel = Assert.IsType<ModPanel>(Screens.CurrentPanel);
        Assert.Null(Screens.CurrentPopup);
        Press(panel.Node, "Reset");
        Press(panel.Node, "Play");
        Assert.IsType<PvpGameController>(Screens.CurrentPanel);
        Assert.Contains("\"modConfig\":\"{", Server.Asked.Single(json => json.Contains("PickGame")));
    }

    [Fact]
    public void Whose_opponent_leaves_while_he_chooses_the_options_reads_so()
    {
        Server.On<LogEventRequest_PingPongRequest>(request => Reply.Refused(request.Action + " of nobody"));
        Server.Push<ScriptMessage_PingPongUpdate>(new { removedRelationships = new[] { DuelId }, removedTime = 9_999_999_999_999 });
        Press(Assert.IsType<ModPanel>(Screens.CurrentPanel).Node, "Play");
        Assert.Equal("CreateRelationship of nobody", Alert);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Without_a_round_the_player_still_picks_a_game_for_the_same_opponent(bool refused)
    {
        _refuses = refused;
        if (refused)
        {
            Press(Assert.IsType<ModPanel>(Screens.CurrentPanel).Node, "Play");
            Assert.Equal("refused", Alert);
        }
        else
        {
            Host.Keyboard.KeyDown(Key.Escape);
        }
        Host.StepFor(1);
        Assert.Equal("ben", Assert.IsType<PvpGameSelectorPanel>(Screens.CurrentPanel).Opponent?.velmoraID);
    }
}
