namespace Velmora;

/// <summary>
/// One player's turn of a duel game. Both players get the same puzzle. One replay can be bought, and the last score counts.
/// </summary>
[Screen("PVP")]
public sealed class PvpGameController : AppGameController
{
    private const int ReplayLevel = 3;
    private const float OfferSeconds = 3.5f,
        AlertSeconds = 2;

    [Inject]
    private readonly PingPongManager _pingPongManager = null!;

    [Inject]
    private readonly ISocial _social = null!;

    [Inject]
    private readonly PvpGameIntroPanel _duelIntro = null!;

    private Avatar _opponentFace = null!;
    private Label _opponentName = null!;
    private PingPongRelationship _pingPongRelationship = null!;
    private PingPongGame _game = null!;
    private bool _usedReplay,
        _offering;

    // While the server handles a request to give up, the end of the round waits.
    private bool _resigning,
        _endWaits;

    public override string AnalyticsName => "PvpGameController";
    protected override IIntroPanel? _introPanel => _duelIntro;

    /// <summary>A player with fewer coins than the price pays all of them.</summary>
    protected override int SurrenderCost => Math.Min(_config.turnResignCoinCost, Wallet.Coins.Value);
    protected override bool AllowReplay => _localUser.iq >= ReplayLevel && !_usedReplay && IsTurnOpen;
    private protected override RetryQueue KeptScores => _pingPongManager.Scores;

    /// <summary>
    /// The player who did not pick the game can report it: always if a player made it, and stock games if their options were changed.
    /// </summary>
    protected override bool AllowReport =>
        !_game.PlayerSelectedGame && _game is not { MinigameGameType: MinigameGameType.Stock, dynamicConfigId: null or "" };

    /// <summary>Starts the turn in the duel's current game.</summary>
    public void SetRelationshipAndGame(PingPongRelationship relationship)
    {
        // A turn that was played but not ended counts with its last score. It may be this one.
        KeptScores.Release();
        _pingPongManager.CountKeptScores();
        _replayParams.Clear();
        _pingPongRelationship = relationship;
        if (relationship.ActivePingPongGame is not { IsPlayerTurn: true } game)
        {
            // The duel has changed since the button was shown.
            ShowSummary(relationship, null);
            return;
        }
        _game = game;
        _usedReplay = _offering = _resigning = _endWaits = false;
        if (relationship.Opponent is { } opponent)
        {
            _duelIntro.SetOpponent(opponent);
            _opponentFace.Show(opponent);
            _opponentName.Text = opponent.shortenedName;
        }
        var key = game.Minigame!;
        _replayParams["minigame"] = key;
        if (ActiveAndEnabled)
            Run(key);
        else
            Frames.Next(() => Run(key));
    }

    protected override async Task<GameRound> CreateGameRound(string miniGameKey)
    {
        var game = _game;
        if (game.MinigameGameType != MinigameGameType.Stock && !_usedReplay)
        {
            await Task.WhenAny(TakeLatestLevel(miniGameKey), Task.Delay(MiniGameManager.PatienceWithDetails, App.Timers));
            if (ActiveAndEnabled && game == _game && !IsTurnWith(miniGameKey))
            {
                Reset();
                SetRelationshipAndGame(_pingPongRelationship);
            }
        }
        var round = await base.CreateGameRound(miniGameKey);
        (round.roundNumber, round.mode, round.matchId, round.isReplay) = (1, MiniGameModes.PVP, _game.GameId, _usedReplay);
        if (_game is { MinigameGameType: MinigameGameType.Stock, dynamicConfigId: { Length: > 0 } config })
        {
            // Without the changed options the player would get another game than the opponent.
            round.modConfigJSON =
                (await _catalogue.GetInstantGameConfig(config))?.ConfigJson
                ?? throw new InvalidOperationException(
                    $"The options of duel game {_game.GameId} could not be loaded, so its turn does not start"
                );
        }
        return round;
    }

    /// <summary>Fetches the current level, so that both players play the same one even if its maker changes it.</summary>
    private async Task TakeLatestLevel(string key)
    {
        await _catalogue.AskAgain(key);
        // If the level has changed since it was picked, the duel now points to a copy of the old one.
        await _pingPongManager.Refresh(_pingPongRelationship);
    }

    private bool IsTurnWith(string key) => IsTurnOpen && _game.Minigame == key;

    /// <summary>False when the server no longer accepts a score for this turn.</summary>
    private bool IsTurnOpen => _pingPongRelationship.ActivePingPongGame == _game && _game.IsPlayerTurn;

    public override void RoundStarted()
    {
        base.RoundStarted();
        _pingPongManager.ActiveGameID = _game.GameId;
        // Against robots an interrupted turn is not given up, so closing the window needs no warning.
        if (_pingPongRelationship.Opponent is { isBot: false })
            BeginToCount("this round");
    }

    protected override void OnShow()
    {
        base.OnShow();
        _signalBus.Subscribe<PingPongRelationshipUpdateSignal>(TakeUpdate).In(UntilHidden);
    }

    protected override void OnHide()
    {
        base.OnHide();
        _pingPongManager.CountKeptScores();
    }

    /// <summary>
    /// Ends the round if the duel has ended: the opponent has left, or a request to give up was accepted but its reply was lost.
    /// </summary>
    private void TakeUpdate()
    {
        if (MgController == null || RoundHasEnded || _resigning || IsTurnOpen)
            return;
        HideReplayButtons();
        // Close the offer. A payment that is already running is completed first.
        if (_offering)
            _displayManager.FindPanel<PvpReplayPopup>().SetTimer(0);
        if (_game.PlayerSurrendered)
            EndResigned();
    }

    protected override void OnRoundFinished(GameRound round)
    {
        base.OnRoundFinished(round);
        _pingPongManager.ActiveGameID = "";
    }

    // ---- the one replay

    protected override void ReplayMiniGame()
    {
        base.ReplayMiniGame();
        _usedReplay = true;
        RunAgain();
    }

    public override void ScoreStands(int score)
    {
        base.ScoreStands(score);
        _pingPongManager.KeepPlayedScore(_game.GameId, score);
    }

    protected override bool ProcessRoundComplete(GameRound round)
    {
        if (_resigning)
            return !(_endWaits = true);
        if (_offering)
            return false;
        HideReplayButtons();
        if (!IsCovered && (_offeredReplay || !AllowReplay))
            return true;
        if (base.ProcessRoundComplete(round))
            OfferReplay();
        return false;
    }

    private void OfferReplay()
    {
        _offering = true;
        _displayManager
            .OpenPopup<PvpReplayPopup>()
            .Setup(
                _replayParams,
                replay =>
                {
                    if (!_offering)
                        return;
                    _offering = false;
                    if (replay)
                    {
                        ReplayMiniGame();
                        return;
                    }
                    _usedReplay = true;
                    RoundComplete(true);
                },
                MgController!.ScoreEarned,
                OfferSeconds,
                Praise(MgController.currentRound!)
            );
    }

    private string Praise(GameRound round)
    {
        var best = _localUser.GetPlayerMinigameInfo(round.minigameKey ?? "")?.bestScore ?? 0;
        return best > 0 && round.userScore > best ? "New best!"
            : round.achieved is { Right: > 0 } and var (right, of) && right == of ? "All right!"
            : "";
    }

    private void HideReplayButtons()
    {
        foreach (var button in AppView.replayButtons)
            button.Node.On = false;
    }

    // ---- end of the turn

    protected override async void ConcludeMiniGame()
    {
        var (duel, game) = (_pingPongRelationship, MgController!);
        var round = game.currentRound!;
        var xp = _xpManager.GetXpReceipt(_config.xpPerPVPTurn, true).totalXpCredited;
        round.Complete(xp, false, 0, game.ScoreEarned, round.penaltyCount, null);
        Error? why = null;
        var sent = await Patiently(_pingPongManager.SubmitScore(round.matchId!, round.userScore, reason => why = reason));
        // The app may have reloaded meanwhile.
        if (!ActiveAndEnabled)
            return;
        if (sent == true)
        {
            Finish(duel, round);
            return;
        }
        Log.Warn("Play Round Failed");
        _signalBus.TellWhyNot(
            why,
            "No connection. Your score is kept and sent later.",
            "This turn does not count.",
            () => Finish(duel, null)
        );
    }

    private void Finish(PingPongRelationship duel, GameRound? round)
    {
        _signalBus.Fire(new InterstialRoundCountSignal { mode = MiniGameModes.GameRound });
        ShowSummary(duel, round);
    }

    private void ShowSummary(PingPongRelationship duel, GameRound? round)
    {
        // A withdrawn invitation has no screen to return to.
        if (duel.RelationshipId.Length == 0)
            _displayManager.SetRootPanelGeneric<AsyncGamesPanel>();
        else
            _displayManager.SetRootPanelGeneric<PingPongPvpSummaryPanel>().SetRelationship(duel, round);
    }

    /// <summary>
    /// Asks the server to give up the turn. The server takes the coins. The round continues until it agrees, and also after a refusal.
    /// </summary>
    protected override async void OnClick_Surrender()
    {
        if (RoundHasEnded || _resigning)
            return;
        _resigning = true;
        AppView.optionsPopup.Close();
        HideReplayButtons();
        Error? why = null;
        var resigned = await _pingPongManager.SurrenderGame(_game.GameId, reason => why = reason);
        _resigning = false;
        if (!ActiveAndEnabled)
            return;
        if (resigned)
        {
            EndResigned();
            return;
        }
        _signalBus.TellWhyNot(why, "Resign failed. Please try again later.");
        if (!_endWaits)
            return;
        _endWaits = false;
        RoundComplete(true);
    }

    private void EndResigned()
    {
        OnSurrenderSuccess();
        _usedReplay = false;
        Finish(_pingPongRelationship, null);
    }

    protected override void LeaveAfterFailure()
    {
        // The round failed without the player's fault, so the next start must not give up the turn.
        _pingPongManager.ActiveGameID = "";
        // The level may have been deleted, which ends the game.
        _ = _pingPongManager.Refresh(_pingPongRelationship);
        ShowSummary(_pingPongRelationship, null);
    }

    protected override void Report()
    {
        if (_pingPongRelationship.Opponent is not { } opponent)
        {
            _signalBus.Fire(new AlertSignal("This player has left the fair.").SetTimer(AlertSeconds));
            return;
        }
        _signalBus.Fire(
            new QueryAlertSignal(
                $"Inappropriate Content?\n\nWould you like to leave this game and report {Label.Literal(opponent.name ?? "")}?\n\n"
                    + "<b>By reporting this player, they will not be able to contact you again!",
                "Report",
                "Cancel",
                answer =>
                {
                    if (answer != 0)
                        return;
                    _ = _social.BlockPlayer(
                        opponent.velmoraID,
                        true,
                        $"PingPongGameId: {_game.GameId}\nDynamicConfigId: {_game.dynamicConfigId}",
                        why => _signalBus.TellWhyNot(why, ReportLost)
                    );
                    // Reporting a game is not giving up and costs nothing.
                    _pingPongManager.ActiveGameID = "";
                    _displayManager.SetRootPanelGeneric<AsyncGamesPanel>();
                }
            )
        );
    }

    [Template]
    private static Node Build()
    {
        var host = AppGameControllerView.Build<PvpGameController>();
        var turn = host.Get<PvpGameController>()!;
        // Between the score and the replay button. The score is narrower to make room for the name.
        var view = host.Get<GameControllerView>()!;
        view.ScoreCounter.Node.At(222, 24, 204, 72);
        var opponent = view.Chrome.Node.Put("Opponent", 434, 24, 211, 72);
        opponent.AddBox(GameControllerView.Plate).Hits = false;
        turn._opponentFace = Avatar.On(opponent.Put("Face", 8, 8, 56, 56), "avatars/default-player");
        turn._opponentName = opponent.Text("", TextStyle.Name.At(24), 72, 0, 129, 72).Shrink(20).OneLine();
        return host;
    }
}
