/*
 * Runs practice rounds, which cost nothing to give up and submit their score when they end.
 * CreateGameRound applies the replay flag and the changed options to each new round. A finished
 * round passes through ConcludeMiniGame, which completes it, submits the score and swaps to the
 * details panel, whereas a surrendered one only closes the screen. Reporting a game blocks its
 * maker and then lets the player go on or leave through the surrender path.
 */
namespace Velmora;

/// <summary>Practice mode: one player repeats a game as often as desired.</summary>
[Screen("Main", Ahead = true)]
public sealed class SoloModeGameController : AppGameController
{
    private const int ReplayLevel = 3;
    private const string JustPlayed = "JustPlayed";

    [Inject]
    private readonly ISocial _social = null!;

    /// <summary>
    /// Carries the replay from ReplayMiniGame to the next CreateGameRound, which clears it so that
    /// only one round is marked.
    /// </summary>
    private bool _usedReplay;

    /// <summary>The player's changed options for the next round. Empty for the standard game.</summary>
    public string ModConfig { get; set; } = "";

    public override string AnalyticsName => "SoloModeGameController";
    protected override int SurrenderCost => 0;
    /// <summary>
    /// Needs both conditions: an iq of 3 with one token is enough, an iq of 2 or an empty wallet
    /// isn't.
    /// </summary>
    protected override bool AllowReplay => _localUser.iq >= ReplayLevel && Wallet.Replays.Value > 0;

    private protected override RetryQueue KeptScores => _catalogue.Scores;

    /// <summary>Only games of other players can be reported.</summary>
    protected override bool AllowReport =>
        MgController?.currentRound?.minigameDetails is { IsPlayerGame: true } details && details.creatorId != _localUser.velmoraID;

    protected override async Task<GameRound> CreateGameRound(string miniGameKey)
    {
        var round = await base.CreateGameRound(miniGameKey);
        (round.isReplay, _usedReplay) = (_usedReplay, false);
        if (!string.IsNullOrEmpty(ModConfig))
            round.modConfigJSON = ModConfig;
        return round;
    }

    public override void ScoreStands(int score)
    {
        base.ScoreStands(score);
        var round = MgController!.currentRound!;
        _catalogue.KeepPractice(_localUser, round.minigameKey!, score, round.RoundId);
    }

    protected override void ReplayMiniGame()
    {
        base.ReplayMiniGame();
        // Must be set before RunAgain, so that the round it starts can pick it up.
        _usedReplay = true;
        RunAgain();
    }

    protected override void ConcludeMiniGame()
    {
        _signalBus.Fire(new InterstialRoundCountSignal { mode = MiniGameModes.GameRound });
        var game = MgController!;
        var round = game.currentRound!;
        var xp = _xpManager.GetXpReceipt(_config.xpPerSoloPlay, true).totalXpCredited;
        round.Complete(xp, false, 0, game.ScoreEarned, round.penaltyCount, null);
        // Looked up before the submission below, so that its result can't pass for an earlier
        // best. A missing record and a best score of 0 both count as a first score.
        round.isFirstScore = _localUser.GetPlayerMinigameInfo(round.minigameKey!) is not { bestScore: > 0 };
        // Submit the score here and nowhere else, so that it counts exactly once, whatever happens to the result screen.
        _catalogue.SubmitPractice(_localUser, round.minigameKey!, round.userScore, round.RoundId);
        _displayManager.SwapGeneric<GameDetailsPanel>().Setup(round.minigameKey, MiniGameContext.Discover, round);
        _signalBus.Fire(new GameSelectionSourceSignal { PlacementId = JustPlayed });
        base.ConcludeMiniGame();
    }

    protected override void OnSurrenderSuccess()
    {
        base.OnSurrenderSuccess();
        _signalBus.Fire(new InterstialRoundCountSignal { mode = MiniGameModes.GameRound });
        _displayManager.Pop();
        _signalBus.Fire(new GameSelectionSourceSignal { PlacementId = JustPlayed });
        // Calls the base version on purpose: the override in this class would complete the round
        // and submit a score for a game that was given up.
        base.ConcludeMiniGame();
    }

    protected override void Report()
    {
        if (MgController?.currentRound?.minigameDetails is not { creatorId: { } maker } game)
            return;
        _signalBus.Fire(
            new QueryAlertSignal(
                "Inappropriate Content?\n\nWould you like to report this game?\n\n"
                    + "<b>This also blocks its maker, who will not be able to contact you again!",
                "Report",
                "Cancel",
                answer =>
                {
                    // Answers are numbered in the order of the buttons, so 0 is "Report" and 1 is
                    // "Cancel".
                    if (answer == 0)
                        SendReport(maker, game.key);
                }
            )
        );
    }

    private async void SendReport(string maker, string game)
    {
        Error? why = null;
        var sent = await _social.BlockPlayer(maker, true, $"Minigame: {game}", reason => why = reason);
        // The player may have left or finished the round while the request was running; then
        // neither a message nor the question makes sense.
        if (!ActiveAndEnabled || RoundHasEnded)
            return;
        if (!sent)
            _signalBus.TellWhyNot(why, ReportLost);
        // Wait until the player has closed the message about the blocked creator.
        else if (_displayManager.CurrentPopup is AlertPopup words)
            words.NotifyOnClose(AskWhetherToGoOn);
        else
            AskWhetherToGoOn();
    }

    private void AskWhetherToGoOn() =>
        _signalBus.Fire(
            new QueryAlertSignal(
                "Thank you for your report!\n\nWould you like to finish this round?",
                "Play on",
                "Leave",
                answer =>
                {
                    // 1 is "Leave", which ends the round like a surrender, without a score. "Play
                    // on" needs no action.
                    if (answer == 1)
                        OnSurrenderSuccess();
                }
            )
        );

    [Template]
    private static Node Build() => AppGameControllerView.Build<SoloModeGameController>();
}
