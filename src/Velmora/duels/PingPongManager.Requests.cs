namespace Velmora;

// What the player does in duels. Each ends exactly once; a reply that never comes counts as a refusal, and why not is told beside.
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
        // A page of the list before a reload says nothing of how far the new one is.
        if (loading != _loading)
            return (true, relationships);
        _pagingToken = reply.ScriptData?.GetString("pagingToken");
        _allListed = string.IsNullOrEmpty(_pagingToken);
        return (true, relationships);
    }

    /// <summary>Success always comes with the relationship.</summary>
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

    /// <summary>How the duel stands at the server, which has just said no to what was known here.</summary>
    public Task Refresh(PingPongRelationship duel) =>
        duel.Opponent is { } opponent ? AskForDuelsWith([opponent.velmoraID]) : Task.CompletedTask;

    /// <summary>How the duels with these players stand; those that are over go.</summary>
    private async Task<LogEventResponse?> AskForDuelsWith(List<string> players, Action<Error>? whyNot = null, bool untilAnswered = false) =>
        (
            await SendRequest(
                PingPongRequestType.ListPlayerRelationships,
                new RLRequestData().AddStringList("players", players),
                whyNot,
                untilAnswered
            )
        ).Reply;

    /// <summary>For what begins or goes on with a duel: a refusal says that it stands otherwise than it is known here.</summary>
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

    // The reply's record says whether it is, and not the question: it may have been changed back meanwhile.
    private async Task<bool> SetMuted(PingPongRequestType action, string relationshipId, Action<Error>? whyNot) =>
        RelationshipExists(relationshipId) && await Do(action, relationshipId, whyNot);

    /// <summary>The player has looked at the finished week.</summary>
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

    /// <summary>Success always comes with the game.</summary>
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
    /// A turn must not be lost with the line, nor with the app: it is kept and sent until the server has answered. It counts once.
    /// </summary>
    /// <returns>None when no answer has come yet.</returns>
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

    /// <summary>Played is played: nobody is offered a turn again because the server has not heard of its score yet.</summary>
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
            // The turn is open after all, or its duel is over.
            _ = AskFor([.. _relationships.Values]);
        else
            ProcessScriptData(reply.ScriptData);
    }

    private void TakeLateAnswer(LogEventResponse reply, bool isOfThisStart)
    {
        TakeAnswer(reply);
        // No screen lets the reward land any more, unless the turn is still being sent.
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
            // The game was gone already, and with it the invitation.
            if (surrendered && !game!.IsComplete)
                await Refresh(duel);
            // Only the server knows whether the call has arrived.
            else if (why is { IsNoReply: true })
                _ = AskFor([duel]);
        }
        if (why != null)
            whyNot?.Invoke(why);
        return surrendered;
    }

    /// <summary>The invitation is withdrawn, or one of the two has left.</summary>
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
