/*
 * Lists conversations by the time of their last message and opens a ChatPanel on a tap. On builds
 * the list inside a FromServer frame, and a Listener on the outer node requests the summaries and
 * passes signals on. Answers and new messages both end in ShowSorted, which limits how often rows
 * move; _resting is the state behind that limit.
 */
namespace Velmora;

/// <summary>The player's conversations, latest first.</summary>
public sealed class ChatPlayerList : InfiniteList<ChatSummary, ChatPlayerWidget>
{
    /// <summary>
    /// Minimum seconds between two changes of the order. Otherwise rows would move away below the finger while many players write.
    /// </summary>
    private const float Rest = 5;

    [Inject]
    private readonly SignalBus _signalBus = null!;

    [Inject]
    private readonly ChatManager _chatManager = null!;

    [Inject]
    private readonly Config _config = null!;

    [Inject]
    private readonly DisplayManager _displayManager = null!;

    private FromServer _answer = null!;
    private List<ChatSummary> _chatList = [];
    /// <summary>
    /// Not null while a rest is running; ShowSorted changes nothing during that time.
    /// </summary>
    private IDisposable? _resting;

    protected override void InitLayoutElement(ChatSummary data, InfiniteLayoutElement layoutElement) =>
        layoutElement.minHeight = ChatPlayerWidget.Height;

    private void OnListLoaded(ChatListLoadedSignal signal)
    {
        // Conversations with an unknown or chat-blocked partner are left out.
        _chatList = signal.summaries.FindAll(chat => chat.recipient is { chatBlocked: false });
        // A failed load counts as lost only if it brought nothing to show.
        if (signal.failed && _chatList.Count == 0)
            _answer.Lost();
        else
            _answer.Arrived(any: _chatList.Count > 0);
        ShowSorted();
    }

    private void Load()
    {
        _answer.EmptyLine = _chatManager.IsChatAvailable
            ? "Write to the players you meet. Robots would rather play."
            : $"From level {_config.iqToUnlockSocialFeatures} on you can write to others.";
        _answer.Expect(_chatManager.LoadChatSummaries);
    }

    private void OnMessage(ChatReceivedSignal signal)
    {
        // A known sender needs just a new sort, which reads lastMessage from the summary. A sender
        // without a row needs a new load, which ends in OnListLoaded.
        if (_chatList.Exists(chat => chat.recipientId == signal.senderId))
            ShowSorted();
        else
            _chatManager.LoadChatSummaries();
    }

    private void ShowSorted()
    {
        // Changes during a rest are not lost, since the timer sorts again. If rows move at second
        // 0 and messages come at 2 and 3, one rearrangement at 5 shows both.
        if (_resting != null)
            return;
        _chatList = [.. _chatList.OrderByDescending(chat => chat.lastMessage.ts)];
        if (Data is not { } shown)
        {
            Init(_chatList, Open);
        }
        else if (!shown.SequenceEqual(_chatList))
        {
            Rearrange(_chatList);
            _resting = App.Timers.After(
                Rest,
                () =>
                {
                    // Must be cleared before the call, or ShowSorted would return at once and the
                    // order would stay frozen. If nothing changed, no new rest begins and the next
                    // change shows immediately.
                    _resting = null;
                    ShowSorted();
                }
            );
        }
    }

    protected override void OnHide()
    {
        base.OnHide();
        // Stops the timer from rearranging a hidden list, and clearing the field lets the next
        // showing sort without waiting.
        _resting?.Dispose();
        _resting = null;
    }

    private void Open(ChatSummary chat)
    {
        if (chat.recipient is { IsChatGeneralBlocked: true } blocked)
            _displayManager.OpenPopup<ChatBlockerPopup>().Player = blocked;
        else
            _displayManager.PushGeneric<ChatPanel>().SetChatTarget(chat.recipientId);
    }

    /// <param name="lead">Text of the button that is shown while the list is empty.</param>
    public static ChatPlayerList On(Node place, string lead = "", Action? onLead = null)
    {
        // The empty line is left blank here because Load sets it, depending on whether chat is
        // available to the player.
        var answer = FromServer.On(place, "critters/bear", "It is quiet here", "", lead, onLead, 120);
        answer.Content.AddScrollingColumn(12, new(0, 0, 8, 150));
        ListClosing.On(answer.Content, "critters/bear", "Who else is here?", "Write to the players you meet.", lead, onLead);
        var list = answer.Content.Add<ChatPlayerList>();
        list._answer = answer;
        place.Add<Listener>().List = list;
        return list;
    }

    /// <summary>Receives signals for the list, which is hidden until it has content.</summary>
    private sealed class Listener : Component
    {
        public ChatPlayerList List { get; set; } = null!;

        protected override void OnShow()
        {
            List._signalBus.Subscribe<ChatListLoadedSignal>(List.OnListLoaded).In(UntilHidden);
            List._signalBus.Subscribe<ChatReceivedSignal>(List.OnMessage).In(UntilHidden);
            // Comes after the subscriptions, so that an answer given during the call is received
            // too.
            List.Load();
        }
    }
}
