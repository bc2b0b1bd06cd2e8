/*
 * Checks what happens between choosing a duel game's options and the pick reaching the server. The
 * constructor waits for both managers, builds the chain of screens up to the start popup and
 * presses Play, so the tests begin with the options panel in front. Bind supplies canned server
 * replies, built by Duel, and the tests alter them through _refuses or a new handler before going
 * on. They then look at the request sent, the alert or the panel shown.
 */
namespace Velmora.Tests;

/// <summary>Changing the options of a game before picking it for a duel.</summary>
public sealed class ChangedDuelGameTests : StageTests
{
    /// <summary>
    /// Both the canned replies and the pushed removal use this id, so they speak of the same duel.
    /// </summary>
    private const string DuelId = StandIns.PlayerId + ".ben";

    /// <summary>
    /// The reply handler reads this at the time of a request, so a test can still switch to
    /// refusals after the constructor has run.
    /// </summary>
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
        // Actions other than PickGame get the duel without a game, in which the local player is
        // the next to choose.
        Server.On<LogEventRequest_PingPongRequest>(request => _refuses ? Reply.Refused() : Duel(request.Action == "PickGame"));
        bindings.Instance<IConfigLoader>(new StandInRecords().With(() => VersionedMiniGameList.Shipped));
    }

    /// <summary>
    /// Builds two stages of one duel. Without a pick the game list is empty and the active id null;
    /// with one, both name "game", so the relationship never points to a game that the reply lacks.
    /// </summary>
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
    public void Changed_options_are_sent_with_the_picked_game()
    {
        var panel = Assert.IsType<ModPanel>(Screens.CurrentPanel);
        Assert.Null(Screens.CurrentPopup);
        Press(panel.Node, "Reset");
        Press(panel.Node, "Play");
        Assert.IsType<PvpGameController>(Screens.CurrentPanel);
        // Single also fails if the pick was sent twice or not at all.
        Assert.Contains("\"modConfig\":\"{", Server.Asked.Single(json => json.Contains("PickGame")));
    }

    [Fact]
    public void An_opponent_who_leaves_while_options_are_chosen_causes_a_message()
    {
        // The refusal repeats the action's name, so the alert tells which request failed.
        // CreateRelationship shows that the game tried to start a new duel instead of picking a
        // game in the removed one.
        Server.On<LogEventRequest_PingPongRequest>(request => Reply.Refused(request.Action + " of nobody"));
        Server.Push<ScriptMessage_PingPongUpdate>(new { removedRelationships = new[] { DuelId }, removedTime = 9_999_999_999_999 });
        Press(Assert.IsType<ModPanel>(Screens.CurrentPanel).Node, "Play");
        Assert.Equal("CreateRelationship of nobody", Alert);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void After_going_back_or_a_refusal_the_opponent_stays_selected(bool refused)
    {
        // Set only now, so that the refusal meets the Play press on the options panel.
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
