/*
 * Plays the rounds of the manager's current tournament entry. StartNextRound marks the entry as
 * used and runs the current game, and CreateGameRound gives the round its tournament data.
 * ConcludeMiniGame commits the score, then either shows the progress page for the next round or
 * submits the completed entry first. A replay repeats the same round before its score is
 * committed, and a surrender cancels the entry. The entry lives in the TournamentManager, so it
 * must be set before a round starts.
 */
namespace Velmora;

/// <summary>One round of the current tournament entry. Each round can be replayed once.</summary>
[Screen("Tournaments")]
public sealed class TournamentGameController : AppGameController
{
    private const float AlertSeconds = 4;

    [Inject]
    private readonly TournamentManager _tournamentManager = null!;

    private ITournamentEntry Entry => _tournamentManager.currentEntry!;

    public override string AnalyticsName => "TournamentGameController";
    protected override int SurrenderCost => 0;
    /// <summary>
    /// A completed entry is ruled out before currentRound is used as an index. The flag at that
    /// index is set by ReplayMiniGame, which limits each round to one replay.
    /// </summary>
    protected override bool AllowReplay =>
        _tournamentManager.currentEntry is { isComplete: false } entry && !entry.videoWatchedPerRound[entry.currentRound];

    private protected override RetryQueue KeptScores => _tournamentManager.Scores;

    public void StartNextRound()
    {
        var key = Entry.currentGameConfig!.gameKey;
        _tournamentManager.UseEntry();
        BeginToCount("this tournament");
        // The parameters are rebuilt for each round, so nothing from an earlier game stays in
        // them.
        _replayParams.Clear();
        _replayParams["descriptorId"] = Entry.tournamentDescriptor.descriptorId;
        _replayParams["roomId"] = Entry.tournamentDescriptor.tournamentId;
        _replayParams["minigame"] = key;
        Run(key);
    }

    protected override async Task<GameRound> CreateGameRound(string miniGameKey)
    {
        // Read before the wait, so that all the round's data comes from one entry even if the
        // manager's current entry changes meanwhile.
        var entry = Entry;
        var round = await base.CreateGameRound(miniGameKey);
        (round.roundNumber, round.mode) = (entry.currentRound, MiniGameModes.Tournament);
        round.matchId = entry.tournamentDescriptor.descriptorId;
        round.isReplay = entry.videoWatchedPerRound[entry.currentRound];
        if (entry.currentGameConfig!.modConfig is { Length: > 0 } options)
            round.modConfigJSON = options;
        return round;
    }

    public override void ScoreStands(int score)
    {
        base.ScoreStands(score);
        _tournamentManager.KeepPlayedScore(score);
    }

    protected override void ReplayMiniGame()
    {
        base.ReplayMiniGame();
        // Must be set before StartNextRound, because CreateGameRound reads it to mark the round as
        // a replay. currentRound is unchanged here, so the same game starts again.
        Entry.videoWatchedPerRound[Entry.currentRound] = true;
        StartNextRound();
    }

    protected override async void ConcludeMiniGame()
    {
        // Both are kept in locals because the code after the wait still needs the same entry.
        var (entry, game) = (Entry, MgController!);
        var round = game.currentRound!;
        // Committed before isComplete is tested, so that the score of the last round is part of
        // the entry that is submitted.
        entry.CommitRoundScore(game.ScoreEarned);
        round.Complete(0, false, 0, game.ScoreEarned, round.penaltyCount, null);
        if (!entry.isComplete)
        {
            ShowProgress(entry);
            return;
        }
        // The receipt is set before the submission, so it is already on the entry when the
        // progress page shows it.
        entry.xpReceipt = _xpManager.GetXpReceipt(_config.xpPerTournamentEntry, true);
        var error = await Patiently(_tournamentManager.SubmitEntry());
        // The app may have reloaded meanwhile.
        if (!ActiveAndEnabled)
            return;
        if (error == null)
        {
            ShowProgress(entry);
            return;
        }
        var reason =
            error is Error.Timeout
                ? "No connection. Your score is kept and sent later."
                : "Error submitting entry: " + error.readableDescription;
        // The entry did not go through, so no progress page follows. The alert gives the reason,
        // and its callback leaves this screen.
        _signalBus.Fire(new AlertSignal(reason, () => _displayManager.Pop(), alert => alert.Explain(error)).SetTimer(AlertSeconds));
    }

    private void ShowProgress(ITournamentEntry entry) => _displayManager.SwapGeneric<TournamentUpNextPanel>().RepresentedEntry = entry;

    // A game that fails to start must not cost the paid entry, so return to the entry's page.
    protected override void LeaveAfterFailure() => ShowProgress(Entry);

    /// <summary>
    /// Cancels the entry before the list becomes the root screen, so no open entry is left behind
    /// it.
    /// </summary>
    protected override void OnSurrenderSuccess()
    {
        base.OnSurrenderSuccess();
        _tournamentManager.CancelEntry();
        _signalBus.Fire(new InterstialRoundCountSignal { mode = MiniGameModes.Tournament });
        _displayManager.SetRootPanelGeneric<TournamentListPanel>();
    }

    [Template]
    private static Node Build() => AppGameControllerView.Build<TournamentGameController>();
}
