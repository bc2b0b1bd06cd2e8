/*
 * Plays games up to the summary board and checks when their scores reach the server.
 * PlayToTheLastMove steps the host with a matching automatic player until the game stops, and
 * PlayToTheBoard goes on until the Continue button is ready. Tests then leave in different ways
 * and read either the server's records through Truth or the requests that were sent. Two tests
 * replace a manager with a new one, which knows only what outlived the old one.
 */
namespace Velmora.Tests;

/// <summary>
/// Tests the summary at the end of games with a world. It waits for a tap, but the score of the round must already count.
/// </summary>
public sealed class FinalBoardTests : TwoPlayerTests
{
    /// <summary>A game that ends quickly if the player does nothing.</summary>
    private const string Quick = "arcadesurvivor";

    private readonly List<GameRound> _finished = [];
    /// <summary>
    /// Not readonly, because one test disposes this manager and puts a new one in its place.
    /// </summary>
    private MiniGameManager _games;

    public FinalBoardTests()
    {
        _games = Main.Get<MiniGameManager>();
        // Both managers must be ready before a test starts a round or a duel.
        Until(() => _games.initComplete && Main.Get<PingPongManager>().initComplete);
        Signals.Subscribe<FinishedRoundSignal>(signal => _finished.Add(signal.round));
    }

    /// <summary>
    /// Returns the action that makes one decision for the running game. Games without a case get an
    /// action that does nothing, which suits the quick game, as it ends by itself.
    /// </summary>
    private Action PlayerOf(IMiniGameController game) =>
        game switch
        {
            MG_brickBreaker bricks => new BrickPlayer(Host, bricks).Play,
            MG_BubbleShooter bubbles => new BubblePlayer(Host, bubbles).Play,
            MG_CarRacing race => new RacePlayer(Host, race).Play,
            MG_DownhillSkiing slope => new SkiPlayer(Host, slope).Play,
            _ => () => { },
        };

    private void PlayToTheLastMove(BaseGameController host)
    {
        Until(() => host.MgController is { GamePlaying: true });
        // The controller is captured once, so the loop below watches this game even if the host
        // moves on to another.
        var (game, play) = (host.MgController!, PlayerOf(host.MgController!));
        Assert.True(
            Host.StepUntil(
                () =>
                {
                    play();
                    return !game.GamePlaying;
                },
                900
            )
        );
    }

    /// <returns>The button that closes the summary.</returns>
    private Node PlayToTheBoard(BaseGameController host)
    {
        PlayToTheLastMove(host);
        // Searches anew at each call, since the button does not exist until the board appears. A
        // missing button makes the comparison below false, and a scale of 1 means that it has
        // grown to full size.
        RaisedButton? Onwards() =>
            host.MgController!.Node.FindChildren<RaisedButton>().Find(slab => slab is { Text: "Continue", Node.OnInTree: true });
        Assert.True(Host.StepUntil(() => Onwards()?.Node.Scale.X == 1, 20));
        return Onwards()!.Node;
    }

    private SoloModeGameController Alone(string game)
    {
        var host = Screens.PushGeneric<SoloModeGameController>(animate: false);
        host.Run(game);
        return host;
    }

    /// <summary>
    /// Only Mei's rows are kept. The whole list is returned, so a score that was stored twice would
    /// show up as a second entry.
    /// </summary>
    private List<int> ScoresAtServer(string game) =>
        [
            .. Truth("MinigameRequest", "GetLeaderboard", ("gameId", game), ("entries", 50))
                .GetRLData("leaderboard")!
                .GetRLDataList("records")!
                .Where(row => row.GetString("userId") == MeiId)
                .Select(row => row.GetInt("score") ?? -1),
        ];

    /// <summary>
    /// Evaluated at each access, so it includes requests made since the last look.
    /// </summary>
    private List<string> Sent => [.. Server.All<LogEventRequest_SubmitPracticeEntry>().Select(entry => (string)entry.JSONData["roundId"]!)];

    private void TapMenu(BaseGameController host)
    {
        Host.Tap(host.Node.FindChildren<RaisedButton>().First(slab => slab.Node.Name == "Menu").Node);
        Host.StepFor(0.5);
    }

    /// <summary>Plays another game above the round, as the editor and links do.</summary>
    private void PlayAbove()
    {
        var other = Screens.PushGeneric<BrowseModeGameController>(animate: false);
        other.Run("whichsign");
        Until(() => other.MgController is { GamePlaying: true });
    }

    /// <param name="seesBoard">The player closes the game at the summary. If false, directly after the last move.</param>
    /// <param name="playsOn">The player plays another game while the summary waits.</param>
    [Theory]
    [InlineData("brickbreaker", false)]
    [InlineData("bubbleshooter", false)]
    [InlineData("racing", false)]
    [InlineData("racing", true)]
    [InlineData("skiing", false)]
    [InlineData("arcadesurvivor", false)]
    [InlineData("arcadesurvivor", true)]
    [InlineData("arcadesurvivor", true, true)]
    public void Closing_the_game_at_the_summary_keeps_the_score(string game, bool seesBoard, bool playsOn = false)
    {
        var host = Alone(game);
        if (seesBoard)
            PlayToTheBoard(host);
        else
            PlayToTheLastMove(host);
        // The score is read before the menu is tapped, because closing the game may take the
        // controller away.
        var score = host.MgController!.ScoreEarned;
        TapMenu(host);
        Assert.Null(Screens.CurrentPopup);
        if (playsOn)
            PlayAbove();

        // Replacing the manager acts like a restart of the app. The new one has no memory of the
        // round, so the score can be on the server only if it was saved or sent before.
        _games.Dispose();
        _games = new(
            Main,
            Main.Get<Config>(),
            Server,
            Main.Get<IConfigLoader>(),
            Player,
            Main.Get<MinigameAssetList>(),
            Main.Get<MinigameDetailsQueue>(),
            Signals
        );
        Until(() => _games.initComplete);
        Host.StepFor(1);
        // Exactly one entry is expected, which excludes both a lost score and one sent twice.
        Assert.Equal([score], ScoresAtServer(game));
    }

    /// <summary>Sending the score earlier would cover the summary with messages, and the result would not show a new record.</summary>
    [Theory]
    [InlineData("goes on")]
    [InlineData("leaves")]
    [InlineData("begins another round")]
    public void The_score_is_sent_once_after_the_player_leaves_the_summary(string how)
    {
        var host = Alone(Quick);
        var onwards = PlayToTheBoard(host);
        Server.ComeBack();
        // A long wait at the board shows that no timer sends the score while the player is still
        // reading.
        Host.StepFor(70);
        Assert.Empty(Sent);

        // The id is noted before leaving, because another run gives the controller's place to a
        // new round.
        var round = host.MgController!.currentRound!.RoundId;
        if (how == "leaves")
            Screens.SetRootPanelGeneric<StorePanel>(animate: false);
        else if (how == "goes on")
            Host.Tap(onwards);
        else
            host.Run(Quick);
        Host.StepFor(70);
        Assert.Equal([round], Sent);
        // The score is sent in all three cases, but the signal for a finished round is fired only
        // if the player taps Continue.
        Assert.Equal(how == "goes on" ? 1 : 0, _finished.Count);
    }

    [Fact]
    public void A_replay_replaces_the_score_of_the_round()
    {
        (Wallet.Replays.LastServerValue, Wallet.Replays.PendingAmount) = (2, 0);
        Player.basicMinigameStats = new() { allTime = new() { roundCount = 9 } };
        var host = Alone(Quick);
        PlayToTheBoard(host);
        // Kept for comparison, so the wait below ends with the new controller and not with the one
        // that has just finished.
        var first = host.MgController;
        Host.Tap(host.Node.FindChildren<ReplayButton>()[0].Node);
        Until(() => host.MgController is { GamePlaying: true } next && next != first);
        var replay = host.MgController!.currentRound!;
        Host.Tap(PlayToTheBoard(host));
        Host.StepFor(70);
        // Assert.Single covers the first round as well: its score must not be sent next to that of
        // the replay.
        Assert.Equal((true, replay.RoundId), (replay.isReplay, Assert.Single(Sent)));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Closing_the_game_at_the_summary_keeps_the_turn_of_a_duel(bool playsOn)
    {
        (Wallet.Coins.LastServerValue, Wallet.Coins.PendingAmount) = (9, 0);
        var duels = Main.Get<PingPongManager>();
        // A duel is prepared in a fixed order: the relationship, the choice of a game for it, and
        // only then the screen that plays it.
        var duel = Get(duels.CreateRelationship(BenId, PingPongCreateRelationshipPlacement.ChatPlay)).relationship!;
        Assert.True(Get(duels.PickGame(Get(_games.GetMinigameDetails(Quick))!, duel.RelationshipId)).success);
        var host = Screens.SetRootPanelGeneric<PvpGameController>(animate: false);
        host.SetRelationshipAndGame(duel);
        Until(() => host.MgController is { GamePlaying: true });
        // Opens the options during play. The round continues to its end, and the board must not be
        // left with this popup above it.
        TapMenu(host);
        PlayToTheBoard(host);
        // The options were open when the round ended.
        Assert.Null(Screens.CurrentPopup);
        var score = host.MgController!.ScoreEarned;
        if (playsOn)
            PlayAbove();

        // A fresh manager takes over, as after a restart. It has to deliver the turn without any
        // help from the screen that played it.
        duels.Dispose();
        using var next = new PingPongManager(Main.Get<Config>(), Player, Server, Main.Get<PlayerManager>(), Signals);
        Main.Inject(next);
        Until(() => next.initComplete);
        Host.StepFor(1);
        // Single fails if the turn is missing or was stored twice.
        var turn = Truth("PingPongRequest", "ListPlayerRelationships", ("players", new List<string> { BenId }))
            .GetRLDataList("pingPongGames")![0]
            .GetRLDataList("scores")!
            .Single();
        Assert.Equal((MeiId, score), (turn.GetString("playerId"), turn.GetInt("score")));
    }
}
