namespace Velmora;

/// <summary>Loads and sends comments on games.</summary>
[Service]
public sealed class CommentsManager(IService service, MiniGameManager miniGameManager, SignalBus signalBus)
{
    private const int PageSize = 20;

    // Cursor of the next page for each game.
    private readonly Dictionary<string, string> _nextCursors = [];

    // Ids of unanswered comments, by game and text. Sending one again with the same id does not store it twice.
    private readonly Dictionary<(string Game, string Words), string> _unanswered = [];

    /// <summary>The newest comments, or the page after the last one; null when the request failed.</summary>
    public async Task<Page<Comment>?> GetComments(string gameKey, bool older)
    {
        var reply = await service.Ask(
            new LogEventRequest_MinigameRequest()
                .Set_action("GetComments")
                .Set_params(
                    new RLRequestData()
                        .AddString("gameId", gameKey)
                        .AddNumber("entries", PageSize)
                        .AddString("cursor", older ? _nextCursors.GetValueOrDefault(gameKey, "") : "")
                )
        );
        if (reply is not { HasErrors: false })
            return null;
        var cursor = _nextCursors[gameKey] = reply.ScriptData?.GetString("cursor") ?? "";
        return new([.. (reply.ScriptData?.GetRLDataList("comments") ?? []).Select(Read)], More: cursor.Length > 0);
    }

    private static Comment Read(RLData record)
    {
        var comment = new Comment();
        Json.FillWhatFits(record.JSON, comment);
        Json.FillWhatFits(record.GetString("content"), comment.content);
        return comment;
    }

    /// <returns>True when the server has stored it. Otherwise the player was told the reason.</returns>
    public async Task<bool> AddComment(string gameKey, Comment comment)
    {
        var words = comment.content.message;
        if (!_unanswered.Remove((gameKey, words), out var id))
            id = Guid.NewGuid().ToString("N");
        var request = new LogEventRequest_MinigameRequest()
            .Set_action("PostComment")
            .Set_params(new RLRequestData().AddString("gameId", gameKey).AddString("message", words).AddString("commentId", id));
        var reply = await service.AskWithRetry(request);
        if (reply == null)
            _unanswered[(gameKey, words)] = id;
        if (Error.Of(reply) is { } why)
        {
            signalBus.TellRequestError(why);
            return false;
        }
        // Counters that the server sends from now on include the new comment.
        if (miniGameManager.GetCachedDynamicDetails(gameKey) is { } counters)
            counters.commentCount++;
        signalBus.Fire(new CommentAddedSignal(gameKey));
        return true;
    }
}
