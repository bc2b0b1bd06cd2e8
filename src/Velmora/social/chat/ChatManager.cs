using R3;

namespace Velmora;

/// <summary>The player's conversations: partners, messages and unread counts. Signals tell screens about changes.</summary>
[Service]
public sealed class ChatManager : IDisposable
{
    public enum ChatRequestAction
    {
        List,
        Messages,
        Read,
        Send,
        Open,
    }

    private static readonly TimeSpan ListStaysFresh = TimeSpan.FromMinutes(5);

    /// <summary>
    /// Maximum number of unseen messages to keep from pushes. With more the conversation is loaded again, because laying out thousands of
    /// messages would freeze the window.
    /// </summary>
    private const int MaxUnseen = 20;

    /// <summary>
    /// Maximum seconds between two requests for the chat list while messages keep arriving. With hundreds of conversations each request
    /// is expensive.
    /// </summary>
    private const int LongestPause = 10;

    [Inject]
    private readonly IService _service = null!;

    [Inject]
    private readonly Config _config = null!;

    [Inject]
    private readonly ClientAnalytics _analytics = null!;

    [Inject]
    private readonly Lazy<PingPongManager> _duels = null!;

    private readonly ILocalUser _localUser;
    private readonly PlayerManager _playerManager;
    private readonly ChatOutbox _outbox;
    private readonly SignalBus _signalBus;

    // In the order of the list on screen.
    private readonly OrderedDictionary<string, ChatSummary> summaries = [];

    // Messages by partner, newest first. They include messages that are still being sent.
    private readonly Dictionary<string, List<ChatMessage>> chats = [];

    // Messages sent or received while the newest page of a conversation was loading. The page may lack them.
    private readonly Dictionary<string, List<ChatMessage>> _meanwhile = [];
    private readonly Dictionary<string, ChatMessage> _sending = [];

    // Conversations that may lack messages, because pushes were lost.
    private readonly HashSet<string> _stale = [];

    // Number of lost connections. A reply requested before the latest one may lack messages.
    private int _breaks;
    private readonly HashSet<string> _liveMessages = [];
    private DateTimeOffset _lastLoadTime = DateTimeOffset.MinValue;

    // Something has changed since the chat list was requested, so the reply may be out of date.
    private bool _listIsOld;
    private bool _isListed;
    private IDisposable? _loadingAnew;
    private double _listAnswered;

    // Seconds to wait before the next request for the list. Grows by one with each request and is reset after a quiet time.
    private int _pause;
    private Task _reading = Task.CompletedTask;
    private bool _ended;

    public ChatManager(ILocalUser localUser, PlayerManager playerManager, ChatOutbox outbox, SignalBus signalBus)
    {
        (_localUser, _playerManager, _outbox, _signalBus) = (localUser, playerManager, outbox, signalBus);
        outbox.Tried += OnSendTried;
        signalBus.Subscribe<ZingwellReloadSignal>(Reset).In(UntilDisposed);
    }

    private Subscriptions UntilDisposed { get; } = new();
    private Subscriptions UntilReset { get; } = new();

    public bool isLoadingChats { get; private set; }

    /// <summary>The player's level unlocks the chat.</summary>
    public bool IsChatAvailable => _localUser.iq >= _config.iqToUnlockSocialFeatures;

    // ---- start

    /// <param name="waitForPanel">Wait until this panel is shown; null to start at once.</param>
    public void Init(IBasePanel? waitForPanel)
    {
        if (waitForPanel == null)
        {
            InternalInit();
            return;
        }
        Vex.Log("[ChatManager] Waiting for - " + waitForPanel.AnalyticsName);
        IDisposable? shown = null;
        shown = _signalBus
            .Subscribe<FirstPanelShownSignal>(() =>
            {
                shown!.Dispose();
                Vex.Log($"[ChatManager] {waitForPanel.AnalyticsName} shown loading Chat");
                InternalInit();
            })
            .In(UntilDisposed);
    }

    private void InternalInit()
    {
        Quill.Log("Chat manager - InternalInit");
        if (UntilReset.Count > 0)
            return;
        ScriptMessage_ChatMessageReceived.Subscribe(OnChatMessageReceived).In(UntilReset);
        _signalBus.Subscribe<ProfileListSignal>(CompareUnread).In(UntilReset);
        _service.OnSocketConnect += OnLineBack;
        Disposable.Create(() => _service.OnSocketConnect -= OnLineBack).In(UntilReset);
        _outbox.Deliver();
        // Messages that arrived while the game was loading were not pushed.
        LoadListAnew();
    }

    public void Reset()
    {
        UntilReset.Dispose();
        summaries.Clear();
        chats.Clear();
        _meanwhile.Clear();
        _sending.Clear();
        _stale.Clear();
        _liveMessages.Clear();
        _isListed = false;
        _lastLoadTime = DateTimeOffset.MinValue;
        _loadingAnew?.Dispose();
        _loadingAnew = null;
    }

    public void Dispose()
    {
        _ended = true;
        _outbox.Tried -= OnSendTried;
        UntilDisposed.Dispose();
        Reset();
    }

    // ---- received messages

    private void OnChatMessageReceived(ScriptMessage_ChatMessageReceived push)
    {
        if (push.Data is not { } data || data.GetString("senderId") is not { Length: > 0 } senderId)
            return;
        var compact = Read(data.GetRLData("message"));
        // The message is already here, because the conversation was loaded just now.
        if (chats.TryGetValue(senderId, out var thread) && thread.Exists(IsStored(compact.ts)))
            return;
        var isOvertaken = thread?.Exists(other => other.way == ChatMessage.Way.Stored && other.date > compact.ts) == true;
        var sender = _playerManager.Get(senderId)!;
        var known = sender.newMessageCount;
        if (data.GetRLData("player") is { } player)
            _playerManager.UpdatePlayers([player]);
        // This profile may still count messages that were read since, and the chat list may already include this message.
        var isUnsure = _isListed && sender.newMessageCount != known;
        var message = new ChatMessage(compact);
        var isNotice = message.type == ChatMessage.ChatMessageType.Pvp;
        Keep(senderId, message);
        if (isNotice)
            return;
        _listIsOld = true;
        var summary = GetChatSummary(senderId);
        summary.newMessages++;
        // Drop the conversation: its newest page is loaded again when the player opens it.
        if (summary.newMessages > MaxUnseen)
            chats.Remove(senderId);
        summary.Add(compact);
        CountUnread(1);
        _liveMessages.Add(senderId);
        _signalBus.Fire(
            new ChatReceivedSignal
            {
                senderId = senderId,
                ccm = compact,
                message = message,
            }
        );
        if (isOvertaken)
            Sort(senderId);
        if (isUnsure)
            LoadListAnew();
        _signalBus.Fire<ChatUpdateSignal>();
    }

    // Messages of one conversation never have the same time.
    private static Predicate<ChatMessage> IsStored(long time) => message => message.way == ChatMessage.Way.Stored && message.date == time;

    // Messages of a conversation that was not loaded yet are not kept: opening it loads them all.
    private void Keep(string partnerId, ChatMessage message)
    {
        if (chats.TryGetValue(partnerId, out var thread) || _meanwhile.TryGetValue(partnerId, out thread))
            thread.Insert(0, message);
    }

    // Reloads the list if its unread count differs from the player's profile, which may be older.
    private void CompareUnread()
    {
        if (_isListed && !isLoadingChats && summaries.Values.Sum(summary => summary.newMessages) != _localUser.newMessageCount)
            LoadListAnew();
    }

    // Pushes sent while the connection was down are lost, so load everything again.
    private void OnLineBack()
    {
        _breaks++;
        _stale.UnionWith(chats.Keys);
        _stale.UnionWith(_meanwhile.Keys);
        LoadListAnew();
    }

    // ---- conversations

    /// <summary>Loads the chat list if it is outdated. <see cref="ChatListLoadedSignal"/> tells when it is available.</summary>
    public async void LoadChatSummaries()
    {
        Quill.Log("DownloadChatsIfNecessary");
        if (isLoadingChats)
            return;
        if (_lastLoadTime + ListStaysFresh > App.Clock.UtcNow)
        {
            _signalBus.Fire(new ChatListLoadedSignal { summaries = [.. summaries.Values] });
            return;
        }
        isLoadingChats = true;
        await _reading;
        _listIsOld = false;
        var reply = await _service.Ask(CreateRequest(ChatRequestAction.List));
        isLoadingChats = false;
        _listAnswered = App.Clock.RawTime;
        if (_ended)
            return;
        var loaded = reply is { HasErrors: false };
        if (loaded)
            TakeList(reply!.ScriptData);
        else
            Log.Error("Failed to retrieve Chats: " + reply?.JSONString);
        _signalBus.Fire(new ChatListLoadedSignal { summaries = [.. summaries.Values], failed = !loaded });
        _signalBus.Fire<ChatUpdateSignal>();
        if (_listIsOld)
            LoadListAnew();
    }

    /// <summary>Loads the chat list again. Calls in quick succession share one request.</summary>
    public void LoadListAnew()
    {
        _listIsOld = true;
        if (isLoadingChats || _loadingAnew != null)
            return;
        var rested = App.Clock.RawTime - _listAnswered;
        if (rested > 2 * LongestPause)
            _pause = 0;
        if (rested < _pause)
            _loadingAnew = App.Timers.After(_pause - rested, Load);
        else
            Load();

        void Load()
        {
            _loadingAnew = null;
            _pause = Math.Min(_pause + 1, LongestPause);
            _lastLoadTime = DateTimeOffset.MinValue;
            LoadChatSummaries();
        }
    }

    private void TakeList(RLData? data)
    {
        _lastLoadTime = App.Clock.UtcNow;
        _isListed = true;
        var known = summaries.ToDictionary();
        summaries.Clear();
        foreach (var record in data?.GetRLDataList("chats") ?? [])
        {
            if (
                record.GetString("recipientId") is not { Length: > 0 } id
                || _playerManager.Get(id) is not { } partner
                || partner.IsChatGeneralBlocked
            )
            {
                continue;
            }
            var summary = summaries[id] = known.GetValueOrDefault(id) ?? new(id, _playerManager);
            summary.lastMessage = Read(record.GetRLData("lastMessage"));
            // Under load the server may skip pushes, so the conversation may lack messages.
            if (chats.TryGetValue(id, out var thread) && !thread.Exists(IsStored(summary.lastMessage.ts)))
                _stale.Add(id);
        }
        CountUnread(0);
    }

    /// <param name="change">Change of the total unread count, used while the list is not loaded yet.</param>
    private void CountUnread(int change) =>
        _localUser.newMessageCount = _isListed
            ? summaries.Values.Sum(summary => summary.newMessages)
            : Math.Max(0, _localUser.newMessageCount + change);

    public ChatSummary GetChatSummary(string playerId) =>
        summaries.TryGetValue(playerId, out var summary) ? summary : summaries[playerId] = new(playerId, _playerManager);

    /// <summary>Loads the newest messages, or those before a date. <see cref="ChatMessagesLoadedSignal"/> brings them.</summary>
    /// <param name="lastMessageDate">Unix time in milliseconds; 0 for the newest messages.</param>
    public async void LoadChatMessages(string recipientId, long lastMessageDate)
    {
        var newest = lastMessageDate == 0;
        if (newest && !_stale.Contains(recipientId) && chats.TryGetValue(recipientId, out var cached))
        {
            Fire(cached);
            return;
        }
        // Start with the unsent messages: one may be delivered after the server has read the page, and leave the outbox before the page
        // arrives.
        if (newest)
            _meanwhile.TryAdd(recipientId, chats.ContainsKey(recipientId) ? [] : [.. _outbox.To(recipientId).Select(Local)]);
        var breaks = _breaks;
        var reply = await _service.Ask(
            CreateRequest(ChatRequestAction.Messages).Set_recipientId(recipientId).Set_lastTimestamp(lastMessageDate)
        );
        if (_ended)
            return;
        if (reply is not { HasErrors: false })
        {
            if (reply != null)
                Log.Error("ChatRequest Error: " + reply.JSONString);
            FireFailure();
            return;
        }
        var page = (reply.ScriptData?.GetRLDataList("messages") ?? []).Select(record => new ChatMessage(Read(record))).ToList();
        var summary = GetChatSummary(recipientId);
        if (newest)
        {
            if (breaks == _breaks)
                _stale.Remove(recipientId);
            page = TakeNewest(recipientId, page);
            // The server counts them as read from now on.
            _listIsOld = true;
            if (page.Count > 0)
                summary.lastMessage = page[0].CompactMessage;
        }
        else if (chats.TryGetValue(recipientId, out var thread) && thread.Count > 0 && Oldest(thread).date == lastMessageDate)
        {
            // The player's own message may already be here while it waits for its answer.
            var ids = thread.Select(message => message.id).OfType<string>().ToHashSet();
            page.RemoveAll(message => message.date >= lastMessageDate || (message.id != null && ids.Contains(message.id)));
            thread.AddRange(page);
        }
        else
        {
            // The conversation has changed since the request. The player can retry.
            FireFailure();
            return;
        }
        Fire(page);
        // The server now counts them as read, even if the player has left the conversation.
        if (newest && summary.newMessages > 0)
            LoadListAnew();

        void Fire(List<ChatMessage> messages) =>
            _signalBus.Fire(
                new ChatMessagesLoadedSignal
                {
                    recipientId = recipientId,
                    isUpdate = !newest,
                    messages = messages,
                }
            );

        void FireFailure() =>
            _signalBus.Fire(
                new ChatMessagesLoadedSignal
                {
                    recipientId = recipientId,
                    isUpdate = !newest,
                    failed = true,
                }
            );
    }

    /// <summary>Loads the page before the oldest message in the conversation.</summary>
    public void LoadOlderMessages(string recipientId)
    {
        if (chats.TryGetValue(recipientId, out var thread) && thread.Count > 0)
            LoadChatMessages(recipientId, Oldest(thread).date);
    }

    // Prefer messages with a server time.
    private static ChatMessage Oldest(List<ChatMessage> thread) =>
        thread.Where(message => message.way == ChatMessage.Way.Stored).MinBy(message => message.date) ?? thread[^1];

    private static IEnumerable<ChatMessage> InOrder(IEnumerable<ChatMessage> messages) =>
        messages.OrderByDescending(message =>
            message.way is ChatMessage.Way.Sending or ChatMessage.Way.Unsent ? long.MaxValue : message.date
        );

    /// <summary>Sorts a conversation by the server's times, because both players may have written at the same time.</summary>
    private void Sort(string recipientId)
    {
        if (!chats.TryGetValue(recipientId, out var thread) || InOrder(thread).SequenceEqual(thread))
            return;
        chats[recipientId] = thread = [.. InOrder(thread)];
        _signalBus.Fire(new ChatMessagesLoadedSignal { recipientId = recipientId, messages = thread });
    }

    /// <summary>Merges the newest page with the messages that are already here. Known messages keep their objects.</summary>
    private List<ChatMessage> TakeNewest(string recipientId, List<ChatMessage> page)
    {
        _meanwhile.Remove(recipientId, out var here);
        here ??= [];
        if (chats.TryGetValue(recipientId, out var thread))
            here.AddRange(thread);
        else
            here.AddRange(_outbox.To(recipientId).Select(Local).Except(here).ToList());
        var ids = here.Select(message => message.id).OfType<string>().ToHashSet();
        var dates = here.Where(message => message.way == ChatMessage.Way.Stored).Select(message => message.date).ToHashSet();
        bool IsHere(ChatMessage message) => dates.Contains(message.date) || (message.id != null && ids.Contains(message.id));
        // If the page does not overlap the known messages, there is a gap between them. So drop the older ones.
        if (page.Count > 0 && !page.Exists(IsHere))
            here.RemoveAll(message => message.way == ChatMessage.Way.Stored && message.date < page[^1].date);
        return chats[recipientId] = [.. InOrder(here.Concat(page.Where(message => !IsHere(message))))];
    }

    /// <summary>Marks the conversation as read.</summary>
    public void MessagesRead(string recipientId)
    {
        _listIsOld = true;
        var name = _playerManager.Get(recipientId)?.shortenedName;
        if (!summaries.TryGetValue(recipientId, out var summary))
        {
            Quill.Log("MessagesRead: Chat summaries dict. is missing " + name);
            return;
        }
        Quill.Log("MessagesRead for " + name);
        // A profile that arrived meanwhile may have reset the partner's count, but not the total.
        var (before, seenNow) = (_localUser.newMessageCount, summary.newMessages);
        summary.newMessages = 0;
        CountUnread(-seenNow);
        if (seenNow > 0 || _localUser.newMessageCount != before)
            _signalBus.Fire<ChatUpdateSignal>();
        if (!_liveMessages.Remove(recipientId))
            return;
        // Name the latest received message: newer ones that are still on their way are not read.
        var seen = chats.GetValueOrDefault(recipientId)?.Find(message => !message.isFromMe)?.date ?? 0;
        var read = CreateRequest(ChatRequestAction.Read).Set_recipientId(recipientId).Set_lastTimestamp(seen);
        _reading = Task.WhenAll(_reading, _service.Ask(read));
    }

    /// <summary>Stores that the gift was opened. A failure is ignored: the gift is only shown in its box again.</summary>
    public void GiftOpened(string recipientId, ChatMessage gift) =>
        _ = _service.Ask(CreateRequest(ChatRequestAction.Open).Set_recipientId(recipientId).Set_lastTimestamp(gift.date));

    // ---- sending

    /// <param name="type">The kind of message, for analytics.</param>
    public void SendChatMessage(string recipientId, string message, string type, string info)
    {
        if (message.Length == 0)
            return;
        _analytics.SendEvent(
            "chat",
            new()
            {
                ["kind"] = type,
                ["info"] = info,
                ["messageLength"] = message.Length,
                ["relationshipId"] = _duels.Value.GetRelationshipByOpponent(recipientId)?.RelationshipId ?? "na",
                ["otherUserID"] = recipientId,
            }
        );
        var local = Local(_outbox.Send(recipientId, message, type, App.Clock.UtcNow.ToUnixTimeMilliseconds()));
        Keep(recipientId, local);
        if (!chats.ContainsKey(recipientId))
            return;
        _signalBus.Fire(
            new ChatReceivedSignal
            {
                senderId = recipientId,
                ccm = local.CompactMessage,
                message = local,
            }
        );
        Quill.Log($"Send chat with date: {local.date} msg: {local.text}");
    }

    /// <summary>The message as shown to the sender until the server has stored it.</summary>
    private ChatMessage Local(ChatOutbox.Letter letter)
    {
        if (!_sending.TryGetValue(letter.id, out var message))
        {
            _sending[letter.id] = message = new()
            {
                text = letter.text,
                isFromMe = true,
                date = letter.date,
                viewed = 1,
                id = letter.id,
                way = ChatMessage.Way.Sending,
            };
        }
        return message;
    }

    private void OnSendTried(ChatOutbox.Letter letter, LogEventResponse? reply)
    {
        var message = Local(letter);
        if (reply == null)
        {
            message.way = ChatMessage.Way.Unsent;
        }
        else if (Error.Of(reply) is { } why)
        {
            _sending.Remove(letter.id);
            message.way = ChatMessage.Way.Refused;
            Log.Error("ChatRequest Error: " + reply.JSONString);
            _signalBus.TellRequestError(why);
        }
        else
        {
            _sending.Remove(letter.id);
            var stored = Read(reply.ScriptData?.GetRLData("message"));
            (message.way, message.date) = (ChatMessage.Way.Stored, stored.ts);
            GetChatSummary(letter.recipientId).Add(stored);
            Sort(letter.recipientId);
            _signalBus.Fire(
                new ChatSentSignal
                {
                    recipientId = letter.recipientId,
                    message = letter.text,
                    kind = letter.type,
                }
            );
        }
        _signalBus.Fire<ChatUpdateSignal>();
    }

    // ---- requests

    private static LogEventRequest_ChatRequest CreateRequest(ChatRequestAction action) =>
        new LogEventRequest_ChatRequest().Set_action(action.ToString()).Set_text("").Set_recipientId("").Set_lastTimestamp(0);

    private static ChatCompactMessage Read(RLData? record) => record == null ? default : Json.ReadWhatFits<ChatCompactMessage>(record.JSON);
}
