/*
 * Keeps the list of followed players, fetches social lists, and blocks or unblocks players. A new
 * follow choice goes into _underWay first, so that IsFollowed reports it at once; Follow then
 * sends requests until playerFavorites agrees with the latest choice, and raises
 * OnFavoritesUpdated. Blocking works the other way round: the server is asked first, and
 * MarkBlocked changes the local player only after success.
 */
using Newtonsoft.Json;

namespace Velmora;

public sealed partial class Social
{
    // Unanswered requests by player id: true to follow, false to unfollow.
    private Dictionary<string, bool> _underWay = [];

    // ---- following

    public event Action? OnFavoritesUpdated;
    public List<string> playerFavorites { get; private set; } = [];
    public bool hasFavorites => playerFavorites.Count > 0;

    public bool IsFollowed(string id) => _underWay.TryGetValue(id, out var follow) ? follow : playerFavorites.Contains(id);

    /// <summary>
    /// Replaces the whole list. JSON that holds null gives an empty list, while unreadable JSON
    /// leaves the previous list and count as they were.
    /// </summary>
    public void SetLocalFavorites(string favoritesList)
    {
        try
        {
            playerFavorites = Json.ReadWhatFits<List<string>>(favoritesList) ?? [];
            _localUser.Value.following = playerFavorites.Count;
        }
        catch (JsonException)
        {
            Log.Error("The list of followed players is unreadable and ignored");
        }
    }

    public void AddFavoritePlayerId(string id)
    {
        // Shown before the server has answered; a failure is told later by Follow. The name is
        // left out for a player that PlayerManager does not know.
        Say("You are now following\n" + _playerManager.Value.Get(id)?.shortenedName);
        Follow(id, true);
    }

    public void RemoveFavoritePlayerId(string id)
    {
        Say("You're no longer following\n" + _playerManager.Value.Get(id)?.shortenedName);
        Follow(id, false);
    }

    // Send one request at a time for each player. Two at once could arrive in the wrong order and undo the player's last choice.
    private async void Follow(string id, bool follow)
    {
        if (IsFollowed(id) == follow)
            return;
        // Keeps the reference, so that the check after the await can notice that the field holds
        // another dictionary by then.
        var underWay = _underWay;
        // Only the first call for an id runs the loop. Later calls just change the entry, which
        // the loop reads again after each answer.
        var isFirst = !underWay.ContainsKey(id);
        underWay[id] = follow;
        if (!isFirst)
            return;
        // If the player taps follow and then unfollow during the first request, "add" succeeds and
        // puts the id in the list, the entry says false, and so "remove" is sent next. If they end
        // on follow again, the entry matches the list and the loop stops after one request.
        while (underWay[id] != playerFavorites.Contains(id))
        {
            follow = underWay[id];
            var request = new LogEventRequest_UpdateFavoritePlayers().Set_action(follow ? "add" : "remove");
            request.JSONData["playerIds"] = new List<object?> { id };
            Error? why = null;
            var done = await _service.Value.AskWithRetry(request).OrWhyNot(reason => why = reason) != null;
            // Another player has signed in meanwhile.
            if (underWay != _underWay)
                return;
            // Gives up after a failure. The entry is removed below, so IsFollowed falls back to
            // the unchanged list.
            if (!done)
            {
                _signalBus.TellWhyNot(why);
                break;
            }
            // Removing first keeps the id from appearing twice and lets a new follow move to the
            // front.
            playerFavorites.RemoveAll(known => known == id);
            if (follow)
                playerFavorites.Insert(0, id);
            _localUser.Value.following = playerFavorites.Count;
            // Without a known player there is no follower count to change, but the loop must still
            // check whether the choice has changed meanwhile.
            if (_playerManager.Value.Get(id) is not { } player)
                continue;
            player.followers = Math.Max(0, player.followers + (follow ? 1 : -1));
            _signalBus.Fire(new PlayerProfileUpdateSignal { player = player });
        }
        // Must come before the event, so that after a failure listeners see the state of the list
        // and not the refused choice. It also lets the next call for this id start a loop again.
        underWay.Remove(id);
        OnFavoritesUpdated?.Invoke();
    }

    public async Task<List<string>?> GetSocialList(string targetPlayerId, FollowListType listType)
    {
        var reply = await _service.Value.Ask(
            new LogEventRequest_GetSocialList().Set_targetId(targetPlayerId).Set_listType(listType.ToString())
        );
        // A reply without "socialIds" gives an empty list, so that null is left to mean failure.
        if (reply is { HasErrors: false })
            return reply.ScriptData?.GetStringList("socialIds") ?? [];
        Log.Error($"[SOCIAL] Request for {targetPlayerId}:{listType} list failed: {reply?.Errors?.JSON}");
        return null;
    }

    // ---- blocking

    public async Task<List<string>?> GetBlockList() =>
        (await AskBlockList(new LogEventRequest_BlockListRequest().Set_action("List")))?.ScriptData?.GetStringList("blockList");

    public async Task<bool> BlockPlayer(string playerId, bool reportAbuse, string explanation, Action<Error>? whyNot = null)
    {
        var block = new RLRequestData().AddString("playerId", playerId).AddString("explanation", explanation);
        if (reportAbuse)
            block.AddNumber("reportAbuse", 1);
        if (await AskBlockList(new LogEventRequest_BlockListRequest().Set_action("Add").Set_params(block), whyNot) == null)
            return false;
        MarkBlocked(playerId, blocked: true, reportAbuse, reportAbuse ? " Blocked\nand Reported for abuse" : " Blocked");
        return true;
    }

    public async Task<bool> UnblockPlayer(string playerId, Action<Error>? whyNot = null)
    {
        var unblock = new RLRequestData().AddString("playerId", playerId);
        if (await AskBlockList(new LogEventRequest_BlockListRequest().Set_action("Remove").Set_params(unblock), whyNot) == null)
            return false;
        MarkBlocked(playerId, blocked: false, banned: false, " Unblocked");
        // The blocked player's conversation was missing in the chat list.
        _chats.Value.LoadListAnew();
        return true;
    }

    /// <summary>
    /// Gives null on failure, after logging the error and passing it to whyNot. BlockPlayer and
    /// UnblockPlayer then return false and change nothing locally.
    /// </summary>
    private Task<LogEventResponse?> AskBlockList(LogEventRequest_BlockListRequest request, Action<Error>? whyNot = null) =>
        _service
            .Value.Ask(request)
            .OrWhyNot(why =>
            {
                Log.Error($"Error BlockChatter: {why} {why.originalJSON}");
                whyNot?.Invoke(why);
            });

    /// <summary>
    /// Does nothing for a player that PlayerManager does not know, although the server has already
    /// accepted the change. For a block, banned tells whether abuse was reported too.
    /// </summary>
    private void MarkBlocked(string playerId, bool blocked, bool banned, string words)
    {
        if (_playerManager.Value.Get(playerId) is not { } player)
            return;
        (player.chatBlocked, player.chatBanned) = (blocked, banned);
        if (blocked)
        {
            // The conversation is hidden now, so its unread messages must not count.
            _localUser.Value.newMessageCount = Math.Max(0, _localUser.Value.newMessageCount - player.newMessageCount);
            // Must follow the subtraction, which needs the old number: 7 unread messages with 3
            // from this player leave 4. The zero also keeps a repeated block from subtracting them
            // again.
            player.newMessageCount = 0;
            _signalBus.Fire<ChatUpdateSignal>();
        }
        Say(player.shortenedName + words);
        _signalBus.Fire(new PlayerProfileUpdateSignal { player = player });
    }

    private void Say(string words) =>
        _signalBus.Fire(new AlertSignal(Label.Literal(words), referenceCallback: alert => alert.SetDismissable()).SetTimer(2));
}
