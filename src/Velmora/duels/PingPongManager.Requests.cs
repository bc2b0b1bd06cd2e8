namespace Velmora;

// The player's requests about duels. Each one completes once. A missing reply counts as a refusal; whyNot gets the reason.
public sealed partial class PingPongManager
{
    private const int SubmitAttempts = 5;

    /// <summary>The next page of the player's duels.</summary>
    public async Task<(bool success, List<PingPongRelationship> relationships)> ListRelationships(int entries)
    {
        var loading = _loading;
        var page = new RLRequestData().AddNumber("entries", entries).AddString("pagingToken", _pagingToken);
        var (reply, relationships, _) = await SendRequest(PingPongRequestType.ListRelationships, page);
        if (reply == null)
            return (false, relationships);
        // The paging token of a request from before a reload does not fit the new list.
        if (loading != _loading)
            return (true, relationships);
        _pagingToken = reply.ScriptData?.GetString("pagingToken");
        _allListed = string.IsNullOrEmpty(_pagingToken);
        return (true, relationships);
    }

    /// <summary>The relationship is never null on success.</summary>
    public async Task<(bool success, PingPongRelationship? relationship)> CreateRelationship(
        string opponentId,
        PingPongCreateRelationshipPlacement placementId,
        Action<Error>? whyNot = null
    )
    {
        var (_, relationships, _) = await SendOrRefresh(
            PingPongRequestType.CreateRelationship,
            new RLRequestData().AddString("opponentId", opponentId).AddString("placementId", placementId.ToString()),
            opponentId,
            whyNot
        );
        return (relationships.Count > 0, relationships.FirstOrDefault());
    }

    /// <summary>Fetches the current state of a duel after the server has refused a request about it.</summary>
    public Task Refresh(PingPongRelationship duel) =>
        duel.Opponent is { } opponent ? AskForDuelsWith([opponent.velmoraID]) : Task.CompletedTask;

    /// <summary>Fetches the duels with these players and removes those that have ended.</summary>
    private async Task<LogEventResponse?> AskForDuelsWith(List<string> players, Action<Error>? whyNot = null, bool untilAnswered = false) =>
        (
            await SendRequest(
                PingPongRequestType.ListPlayerRelationships,
                new RLRequestData().AddStringList("players", players),
                whyNot,
                untilAnswered
            )
        ).Reply;

    /// <summary>
    /// Sends a request that starts or continues a duel. After a refusal the duel is fetched again, because our copy is out of date.
    /// </summary>
    private async Task<(LogEventResponse? Reply, List<PingPongRelationship> Relationships, List<PingPongGame> Games)> SendOrRefresh(
        PingPongRequestType action,
        RLData parameters,
        string? opponentId,
        Action<Error>? whyNot
    )
    {
        Error? why = null;
        var answer = await SendRequest(action, parameters, reason => why = reason);
        if (why is { IsNoReply: false } && opponentId != null)
            await AskForDuelsWith([opponentId]);
        if (why != null)
            whyNot?.Invoke(why);
        return answer;
    }

    public async Task<bool> AcceptRelationship(string relationshipId, Action<Error>? whyNot = null) =>
        (
            await SendOrRefresh(
                PingPongRequestType.AcceptRelationship,
                new RLRequestData().AddString("relationshipId", relationshipId),
                OpponentIn(relationshipId),
                whyNot
            )
        ).Reply != null;

    private string? OpponentIn(string relationshipId) => GetRelationship(relationshipId)?.Opponent?.velmoraID;

    public async Task<bool> DeclineRelationship(string relationshipId, Action<Error>? whyNot = null) =>
        RelationshipExists(relationshipId) && await Do(PingPongRequestType.DeclineRelationship, relationshipId, whyNot);

    public Task<bool> MuteRelationship(string relationshipId, Action<Error>? whyNot = null) =>
        SetMuted(PingPongRequestType.MuteRelationship, relationshipId, whyNot);

    public Task<bool> UnmuteRelationship(string relationshipId, Action<Error>? whyNot = null) =>
        SetMuted(PingPongRequestType.UnmuteRelationship, relationshipId, whyNot);

    // Take the state from the reply and not from the request: it may have changed again since.
    private async Task<bool> SetMuted(PingPongRequestType action, string relationshipId, Action<Error>? whyNot) =>
        RelationshipExists(relationshipId) && await Do(action, relationshipId, whyNot);

    /// <summary>Tells the server that the player has seen the summary of the finished week.</summary>
    public Task<bool> ViewWeeklyRelationshipSummary(string relationshipId) =>
        Do(PingPongRequestType.ViewWeeklyRelationshipSummary, relationshipId);

    public async Task<bool> ClaimWeeklyReward(PingPongWeekSummary weekSummary, Action<Error>? whyNot = null)
    {
        var (reply, _, _) = await SendRequest(
            PingPongRequestType.ClaimWeekReward,
            new RLRequestData().AddNumber("weekStartTime", weekSummary.startTime),
            whyNot
        );
        if (reply == null)
            return false;
        _claimedWeeks.Add(weekSummary.startTime);
        CompletedWeeks.RemoveAll(week => week.startTime == weekSummary.startTime);
        _signalBus.Fire<PingPongWeeklyRewardClaimedSignal>();
        return true;
    }

    public Task<(bool success, PingPongGame? game)> PickGame(
        MinigameDetails minigameDetails,
        string relationshipId,
        Action<Error>? whyNot = null
    ) => PickGame(new(minigameDetails, relationshipId), whyNot);

    /// <summary>The game is never null on success.</summary>
    public async Task<(bool success, PingPongGame? game)> PickGame(PickGameParams pickGameParams, Action<Error>? whyNot = null)
    {
        var (_, _, games) = await SendOrRefresh(
            PingPongRequestType.PickGame,
            pickGameParams.ToData(),
            OpponentIn(pickGameParams.relationshipId),
            whyNot
        );
        return (games.Count > 0, games.FirstOrDefault());
    }

    private string ScoreOf(string gameId, int score)
    {
        var request = Request(
            PingPongRequestType.SubmitScore,
            new RLRequestData().AddString("pingPongGameId", gameId).AddNumber("score", score)
        );
        request.JSONData["playedAt"] = _config.serverTime;
        request.JSONData["roundId"] = gameId;
        return request.JSONString;
    }

    /// <summary>
    /// Sends the score of a turn with retries. It is also stored on the device, so that neither a lost connection nor a closed app loses
    /// the turn. The server counts it once.
    /// </summary>
    /// <returns>Null when the server has not answered yet.</returns>
    public async Task<bool?> SubmitScore(string pingPongGameId, int score, Action<Error>? whyNot = null)
    {
        var call = ScoreOf(pingPongGameId, score);
        _submitting = true;
        var start = App.Clock.RawTime;
        for (var attempt = 1; ; attempt++)
        {
            if (await Scores.Send(call) is { } reply)
            {
                _submitting = false;
                if (Error.Of(reply) is { } why)
                    whyNot?.Invoke(why);
                TakeAnswer(reply);
                if (GetRelationship(GetGame(pingPongGameId)?.PingPongRelationshipId)?.Opponent is { } opponent)
                    UpdateRecentOpponents(opponent.velmoraID);
                return !reply.HasErrors;
            }
            if (attempt == SubmitAttempts || RetriedCalls.IsTooLong(start))
            {
                _submitting = false;
                CountKeptScores();
                return null;
            }
            await Task.Delay(TimeSpan.FromSeconds(attempt), App.Timers);
        }
    }

    /// <summary>Counts unsent scores as played, so that the player is not offered the same turn again.</summary>
    public void CountKeptScores()
    {
        foreach (var turn in Scores.Unanswered.Select(call => call.GetObject("params")).OfType<RLData>())
        {
            if (GetGame(turn.GetString("pingPongGameId")) is not { IsPlayerTurn: true } game)
                continue;
            game.Data!.scores.Add(new() { playerId = _localUser.velmoraID, score = turn.GetInt("score") ?? 0 });
            if (GetRelationship(game.PingPongRelationshipId) is not { } duel)
                continue;
            duel.UpdateState();
            _signalBus.Fire(new PingPongRelationshipUpdateSignal { updatedRelationship = duel });
        }
    }

    private void TakeAnswer(LogEventResponse reply)
    {
        if (reply.HasErrors)
            // The turn may still be open, or the duel may have ended.
            _ = AskFor([.. _relationships.Values]);
        else
            ProcessScriptData(reply.ScriptData);
    }

    private void TakeLateAnswer(LogEventResponse reply, bool isOfThisStart)
    {
        TakeAnswer(reply);
        // No screen shows this reward any more, so credit it here, unless SubmitScore is still waiting for the answer.
        if (!reply.HasErrors && !_submitting)
            _localUser.CreditXP(_config.pingPongPlayReward.xp);
    }

    public async Task<bool> SurrenderGame(string pingPongGameId, Action<Error>? whyNot = null)
    {
        Error? why = null;
        var surrendered = await Do(PingPongRequestType.SurrenderGame, pingPongGameId, reason => why = reason, "pingPongGameId");
        var game = GetGame(pingPongGameId);
        if (GetRelationship(game?.PingPongRelationshipId) is { } duel)
        {
            // The game no longer existed, so the invitation is gone too.
            if (surrendered && !game!.IsComplete)
                await Refresh(duel);
            // Without a reply only the server knows whether the game was given up.
            else if (why is { IsNoReply: true })
                _ = AskFor([duel]);
        }
        if (why != null)
            whyNot?.Invoke(why);
        return surrendered;
    }

    /// <summary>Removes a duel whose invitation was withdrawn or whose opponent has left.</summary>
    private void Remove(PingPongRelationship duel)
    {
        _signalBus.Fire(new PingPongRelationshipRemovedSignal { removedRelationship = duel });
        if (duel.Opponent is { } opponent)
            opponent.hasPingPongRelationship = false;
        _relationships.Remove(duel.RelationshipId);
        duel.Dispose();
        _signalBus.Fire(new PingPongRelationshipUpdateSignal());
    }

    public Task<bool> ClaimGameReward(string pingPongGameId, Action<Error>? whyNot = null) =>
        Do(PingPongRequestType.ClaimGameReward, pingPongGameId, whyNot, "pingPongGameId");

    private static bool MovesCoins(PingPongRequestType action) =>
        action is PingPongRequestType.ClaimGameReward or PingPongRequestType.ClaimWeekReward or PingPongRequestType.SurrenderGame;

    private static bool IsQuestion(PingPongRequestType action) =>
        action
            is PingPongRequestType.ListRelationships
                or PingPongRequestType.ListPlayerRelationships
                or PingPongRequestType.ListRelationshipGames;

    private static LogEventRequest_PingPongRequest Request(PingPongRequestType action, RLData parameters) =>
        new LogEventRequest_PingPongRequest().Set_action(action.ToString()).Set_params(parameters);

    private async Task<bool> Do(PingPongRequestType action, string id, Action<Error>? whyNot = null, string idKey = "relationshipId") =>
        (await SendRequest(action, new RLRequestData().AddString(idKey, id), whyNot)).Reply != null;

    private async Task<(LogEventResponse? Reply, List<PingPongRelationship> Relationships, List<PingPongGame> Games)> SendRequest(
        PingPongRequestType action,
        RLData parameters,
        Action<Error>? whyNot = null,
        bool untilAnswered = false
    )
    {
        var request = Request(action, parameters);
        var weeksEnded = _weeksEnded;
        var call =
            untilAnswered ? AskUntilAnswered(_service, request)
            : MovesCoins(action) ? _payments.Claim(request)
            : IsQuestion(action) ? _service.Ask(request)
            : _service.AskWithRetry(request);
        if (await call.OrWhyNot(whyNot) is not { } reply)
            return (null, [], []);
        var (relationships, games) = ProcessScriptData(
            reply.ScriptData,
            weeksEnded,
            gamesAlone: action == PingPongRequestType.ListRelationshipGames
        );
        return (reply, relationships, games);
    }
}
