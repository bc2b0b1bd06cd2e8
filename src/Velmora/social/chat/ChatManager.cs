using R3;

namespace Velmora;

/// <summary>
/// The player's conversations: whom they are with, what was written, and what is unread. Screens hear of changes by signals.
/// </summary>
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

    /// <summary>The window would stand still while thousands of long messages are laid out.</summary>
    private const int MaxUnseen = 20;

    /// <summary>Seconds between two lists while others write all the time: with hundreds of conversations each is a lot of work.</summary>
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

    // In the order in which lists are handed out.
    private readonly OrderedDictionary<string, ChatSummary> summaries = [];

    // The newest message first. One that is on its way to the server stands here too.
    private readonly Dictionary<string, List<ChatMessage>> chats = [];

    // What came or went while a conversation's newest page was under way, which may not be on it.
    private readonly Dictionary<string, List<ChatMessage>> _meanwhile = [];
    private readonly Dictionary<string, ChatMessage> _sending = [];

    // Conversations that may have gone on while nobody told us.
    private readonly HashSet<string> _stale = [];

    // What was asked for before the line broke once more does not know what was written meanwhile.
    private int _breaks;
    private readonly HashSet<string> _liveMessages = [];
    private DateTimeOffset _lastLoadTime = DateTimeOffset.MinValue;

    // Something came or was read since the list was asked for, which may be missing in it.
    private bool _listIsOld;
    private bool _isListed;
    private IDisposable? _loadingAnew;
    private double _listAnswered;

    // Before the list is asked for again. It grows a second each time, until there is peace for a while.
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

    /// <summary>The player's level is high enough.</summary>
    public bool IsChatAvailable => _localUser.iq >= _config.iqToUnlockSocialFeatures;

    // ---- starting

    /// <param name="waitForPanel">The first panel, which comes first; none starts at once.</param>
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
        // What came while the game was loading was told to nobody.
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

    // ---- what comes by itself

    private void OnChatMessageReceived(ScriptMessage_ChatMessageReceived push)
    {
        if (push.Data is not { } data || data.GetString("senderId") is not { Length: > 0 } senderId)
            return;
        var compact = Read(data.GetRLData("message"));
        // The conversation was opened just now, and has brought it.
        if (chats.TryGetValue(senderId, out var thread) && thread.Exists(IsStored(compact.ts)))
            return;
        var isOvertaken = thread?.Exists(other => other.way == ChatMessage.Way.Stored && other.date > compact.ts) == true;
        var sender = _playerManager.Get(senderId)!;
        var known = sender.newMessageCount;
        if (data.GetRLData("player") is { } player)
            _playerManager.UpdatePlayers([player]);
        // What was read since the message was sent still counts in this profile, and the list may have brought the message already.
        var isUnsure = _isListed && sender.newMessageCount != known;
        var message = new ChatMessage(compact);
        var isNotice = message.type == ChatMessage.ChatMessageType.Pvp;
        Keep(senderId, message);
        if (isNotice)
            return;
        _listIsOld = true;
        var summary = GetChatSummary(senderId);
        summary.newMessages++;
        // Whoever looks asks for the newest page again.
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

    // No two messages of a conversation have the same time.
    private static Predicate<ChatMessage> IsStored(long time) => message => message.way == ChatMessage.Way.Stored && message.date == time;

    // A conversation that nobody has looked at comes whole when somebody does.
    private void Keep(string partnerId, ChatMessage message)
    {
        if (chats.TryGetValue(partnerId, out var thread) || _meanwhile.TryGetValue(partnerId, out thread))
            thread.Insert(0, message);
    }

    // A profile that took its time says how many messages were unread when it was asked for.
    private void CompareUnread()
    {
        if (_isListed && !isLoadingChats && summaries.Values.Sum(summary => summary.newMessages) != _localUser.newMessageCount)
            LoadListAnew();
    }

    // Whatever was pushed while the line was down is lost.
    private void OnLineBack()
    {
        _breaks++;
        _stale.UnionWith(chats.Keys);
        _stale.UnionWith(_meanwhile.Keys);
        LoadListAnew();
    }

    // ---- conversations

    /// <summary>Makes the list available, and says so by <see cref="ChatListLoadedSignal"/>.</summary>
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
            // Beside a crowd's the server may not have told of it.
            if (chats.TryGetValue(id, out var thread) && !thread.Exists(IsStored(summary.lastMessage.ts)))
                _stale.Add(id);
        }
        CountUnread(0);
    }

    /// <param name="change">What is known of it as long as the list is missing.</param>
    private void CountUnread(int change) =>
        _localUser.newMessageCount = _isListed
            ? summaries.Values.Sum(summary => summary.newMessages)
            : Math.Max(0, _localUser.newMessageCount + change);

    public ChatSummary GetChatSummary(string playerId) =>
        summaries.TryGetValue(playerId, out var summary) ? summary : summaries[playerId] = new(playerId, _playerManager);

    /// <summary>Brings the newest messages, or those before a date, and says so by <see cref="ChatMessagesLoadedSignal"/>.</summary>
    /// <param name="lastMessageDate">0 for the newest.</param>
    public async void LoadChatMessages(string recipientId, long lastMessageDate)
    {
        var newest = lastMessageDate == 0;
        if (newest && !_stale.Contains(recipientId) && chats.TryGetValue(recipientId, out var cached))
        {
            Fire(cached);
            return;
        }
        // What waits to be sent may arrive just after the page was read, and leave the outbox before it comes.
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
            // An own one may be here already, and wait for its answer.
            var ids = thread.Select(message => message.id).OfType<string>().ToHashSet();
            page.RemoveAll(message => message.date >= lastMessageDate || (message.id != null && ids.Contains(message.id)));
            thread.AddRange(page);
        }
        else
        {
            // The conversation has changed since: they can be asked for again.
            FireFailure();
            return;
        }
        Fire(page);
        // For the server they are read, although the player has gone on before they came.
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

    /// <summary>The page before the oldest message that is here.</summary>
    public void LoadOlderMessages(string recipientId)
    {
        if (chats.TryGetValue(recipientId, out var thread) && thread.Count > 0)
            LoadChatMessages(recipientId, Oldest(thread).date);
    }

    // By the server's clock, if it has any of them.
    private static ChatMessage Oldest(List<ChatMessage> thread) =>
        thread.Where(message => message.way == ChatMessage.Way.Stored).MinBy(message => message.date) ?? thread[^1];

    private static IEnumerable<ChatMessage> InOrder(IEnumerable<ChatMessage> messages) =>
        messages.OrderByDescending(message =>
            message.way is ChatMessage.Way.Sending or ChatMessage.Way.Unsent ? long.MaxValue : message.date
        );

    /// <summary>What the two wrote at the same time stands where the server has put it.</summary>
    private void Sort(string recipientId)
    {
        if (!chats.TryGetValue(recipientId, out var thread) || InOrder(thread).SequenceEqual(thread))
            return;
        chats[recipientId] = thread = [.. InOrder(thread)];
        _signalBus.Fire(new ChatMessagesLoadedSignal { recipientId = recipientId, messages = thread });
    }

    /// <summary>Puts the newest page together with what is here already. Messages that are known stay the same objects.</summary>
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
        // Between what is here and a page that does not reach back to it messages are missing.
        if (page.Count > 0 && !page.Exists(IsHere))
            here.RemoveAll(message => message.way == ChatMessage.Way.Stored && message.date < page[^1].date);
        return chats[recipientId] = [.. InOrder(here.Concat(page.Where(message => !IsHere(message))))];
    }

    /// <summary>The player has seen the conversation.</summary>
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
        // A profile that came meanwhile may have cleared the partner's number already, and not the whole.
        var (before, seenNow) = (_localUser.newMessageCount, summary.newMessages);
        summary.newMessages = 0;
        CountUnread(-seenNow);
        if (seenNow > 0 || _localUser.newMessageCount != before)
            _signalBus.Fire<ChatUpdateSignal>();
        if (!_liveMessages.Remove(recipientId))
            return;
        // What is on its way is not read yet.
        var seen = chats.GetValueOrDefault(recipientId)?.Find(message => !message.isFromMe)?.date ?? 0;
        var read = CreateRequest(ChatRequestAction.Read).Set_recipientId(recipientId).Set_lastTimestamp(seen);
        _reading = Task.WhenAll(_reading, _service.Ask(read));
    }

    /// <summary>The gift stays out of its box. A server that does not know of it keeps it in; the player need not hear of that.</summary>
    public void GiftOpened(string recipientId, ChatMessage gift) =>
        _ = _service.Ask(CreateRequest(ChatRequestAction.Open).Set_recipientId(recipientId).Set_lastTimestamp(gift.date));

    // ---- sending

    /// <param name="type">What kind of message it is, for analytics.</param>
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

    /// <summary>What the player sees of a letter until the server has it.</summary>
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
