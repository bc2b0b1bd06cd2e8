/*
 * Shows one conversation and keeps it in step with signals from ChatManager. SetChatTarget picks
 * the partner, refreshes the player and requests the first page; the answer comes back later
 * through OnMessagesLoaded, which fills _messages and the bubble list together. UpdateUI derives
 * the visible parts (waiting sign, intro, duel banner, typing lock) from _messages, _chatIsLoading
 * and _failedGroup, so it has to run after these change. Text, emoji and shared games leave
 * through SendChat. Hiding the panel ends its subscriptions and empties the conversation, but
 * remembers the partner for the next time.
 */
using Material.Icons;
using R3;

namespace Velmora;

/// <summary>The conversation with one player: text, emoji, gifts, games, and the duel between the two.</summary>
[Screen("Social")]
public sealed class ChatPanel : AppPanel
{
    /// <summary>
    /// HeadWithDuel leaves room for the banner, which BuildHead places from 116 to 208. Without the
    /// banner the head shrinks to HeadHeight, just below the avatar row that ends at 106.
    /// </summary>
    private const float AlertTime = 2,
        BarHeight = 122,
        HeadHeight = 120,
        HeadWithDuel = 226;
    /// <summary>
    /// Number of frames in which ShowReceivedEmoji looks for the bubble before it gives up.
    /// </summary>
    private const int LookForEmoji = 5;

    // Prefixes of system messages. Players must not imitate them by typing.
    private static readonly string[] ReservedPrefixes =
    [
        ChatMessage.GiftPrefix,
        ChatMessage.EmojiPrefix,
        ChatMessage.PvpPrefix,
        ChatMessage.WeekResultPrefix,
        ChatMessage.DeeplinkGamePrefix,
    ];

    private static readonly string[] introPhrases =
    [
        "Say Hello, introduce yourself",
        "Say Hello and brighten their day",
        "A smiley is always a good way\nto start a conversation",
        "Start a chat.\nWho knows where it will go...",
        "How about saying “Hi”?",
    ];

    [Inject]
    private readonly PlayerManager _playerManager = null!;

    [Inject]
    private readonly ChatManager _chatManager = null!;

    [Inject]
    private readonly ISoundManager _soundManager = null!;

    [Inject]
    private readonly PingPongManager _pingPongManager = null!;

    [Inject]
    private readonly IService _service = null!;

    /// <summary>
    /// Newest first: Add inserts at index 0, and older pages go to the end. ChatMessage does not
    /// define its own equality, so the Contains and Except checks on this list recognise a message
    /// only when it is the same object.
    /// </summary>
    private readonly List<ChatMessage> _messages = [];
    private Avatar _playerWidget = null!;
    private Label _nameLabel = null!,
        _introLabel = null!;
    private ChatBubbleList _chatBubbleList = null!;
    private Node _head = null!,
        _introGroup = null!,
        _loadingGroup = null!,
        _failedGroup = null!;
    private InputField _inputField = null!;
    private RaisedButton _submitButton = null!,
        _giftButton = null!,
        _emojiButton = null!,
        _playButton = null!,
        _optionsButton = null!;
    private ClickReaction _chatInputBlocker = null!;
    private ChatGiftShow _giftShow = null!;
    private EmojiToaster _emojiToaster = null!;
    private SpritePicture _emojiAnimationImage = null!;
    private PingPongRelationshipChatListItem _pingPongBanner = null!;
    /// <summary>
    /// Extra height that the input bar currently takes while the typed text needs more room. Kept
    /// in a field because FitMessages also runs when only the head changes.
    /// </summary>
    private float _barGrowth;
    /// <summary>
    /// _recipientId is set only while the panel is active. _previousRecipientId holds the partner
    /// to show at the next opening: either the last one, or one that was set while the panel was
    /// hidden.
    /// </summary>
    private string? _recipientId,
        _previousRecipientId;
    /// <summary>
    /// _chatIsLoading covers both the first page and older pages; the number of messages tells the
    /// two apart. _chatFullyDownloaded stops further requests for older pages.
    /// </summary>
    private bool _chatFullyDownloaded,
        _chatIsLoading = true;

    public override bool wantsTopBar => false;
    public override bool wantsNavBar => false;
    public override string AnalyticsName => "ChatPanel";

    /// <summary>Id of the chat partner; null while the panel is hidden.</summary>
    public string? RecipientId => _recipientId;
    /// <summary>
    /// Looked up again on each use, and it can be null, so callers check it before they use the
    /// player.
    /// </summary>
    private Player? Recipient => _playerManager.Get(_recipientId);

    // ---- the partner

    public void SetChatTarget(string? playerId)
    {
        if (playerId == _recipientId)
            return;
        if (!ActiveAndEnabled)
        {
            // A hidden panel cannot load yet. The step at the end of OnShow picks this id up and
            // calls SetChatTarget again.
            _previousRecipientId = playerId;
            return;
        }
        // Leave has to run while _messages still belongs to the old partner, since it marks those
        // messages as seen.
        Leave();
        _recipientId = playerId;
        _chatIsLoading = true;
        UpdateUI();
        UpdateRecipient();
    }

    /// <summary>
    /// Refreshes the partner's data first, so that the page is shown with the current name and
    /// block state.
    /// </summary>
    private async void UpdateRecipient()
    {
        if (Recipient is not { } recipient)
            return;
        await recipient.RefreshPlayer(true);
        // The partner may have changed, or the panel been hidden, during the await. Then this call
        // must not load: a new partner has its own call running.
        if (_recipientId == recipient.velmoraID)
            Load();
    }

    /// <summary>
    /// Requests the newest page; the result arrives in OnMessagesLoaded. The caller must have set a
    /// partner. Callers that want the waiting sign set _chatIsLoading first.
    /// </summary>
    private void Load()
    {
        _failedGroup.On = false;
        _chatManager.LoadChatMessages(_recipientId!, 0);
        UpdateUI();
    }

    protected override void OnStart()
    {
        base.OnStart();
        _chatBubbleList.SetLoadMoreCallback(TryLoadMoreMessages);
        _inputField.Submitted += text =>
        {
            OnSubmit(text);
            // Keep the focus for the next message.
            _inputField.Select();
        };
        _submitButton.Clicked += () => OnSubmit(_inputField.Text);
        _emojiButton.Clicked += () => OnClick_OpenEmoji(true);
        _giftButton.Clicked += () => OnClick_OpenEmoji(false);
        _playButton.Clicked += OnClick_Play;
        _optionsButton.Clicked += () => _displayManager.OpenPopup<ChatBlockerPopup>().Player = Recipient;
        _chatInputBlocker.Clicked += () =>
            _signalBus.Fire(
                new AlertSignal(
                    $"<nobr>Complete 1 match with {Label.Literal(Recipient?.shortenedName ?? "")}</nobr>\nto enable typing."
                ).SetTimer(AlertTime)
            );
    }

    protected override void OnShow()
    {
        // UpdateUI chooses a phrase only when the intro goes from hidden to shown, so switching it
        // off here gives a new phrase at the next showing.
        _introGroup.On = false;
        _signalBus.Subscribe<ChatMessagesLoadedSignal>(OnMessagesLoaded).In(UntilHidden);
        _signalBus.Subscribe<ChatReceivedSignal>(OnMessageReceived).In(UntilHidden);
        _signalBus.Subscribe<ChatGiftOpenedSignal>(signal => OpenGift(signal.widget)).In(UntilHidden);
        _signalBus.Subscribe<ChatGiftPurchasedSignal>(signal => _giftShow.Send(signal.gift)).In(UntilHidden);
        _signalBus
            .Subscribe<PlayerProfileUpdateSignal>(signal =>
            {
                if (signal.player.velmoraID == _recipientId)
                    UpdateUI();
            })
            .In(UntilHidden);
        _signalBus.Subscribe<PingPongRelationshipUpdateSignal>(UpdateUI).In(UntilHidden);
        _service.OnSocketConnect += OnLineBack;
        // A plain event has no subscription object to hand to UntilHidden, so the removal is
        // wrapped in one. Without it each showing would add another handler.
        UntilHidden.Add(Disposable.Create(() => _service.OnSocketConnect -= OnLineBack));
        // The opener sets the partner right after this. Otherwise the last conversation is shown again.
        Frames.End(() =>
        {
            if (ActiveAndEnabled && _recipientId == null)
                SetChatTarget(_previousRecipientId);
        });
    }

    // Load messages that were sent while the connection was down.
    private void OnLineBack()
    {
        // The answer goes through OnMessagesLoaded, which adds just the missed messages if the
        // page joins up with the known ones.
        if (_recipientId != null)
            _chatManager.LoadChatMessages(_recipientId, 0);
    }

    private void OpenGift(GiftChatBubbleWidget gift)
    {
        // The order of the conditions matters: the show starts only for a widget with a message,
        // and the gift is reported as opened only if the show accepted it.
        if (_recipientId != null && gift.Data is { } message && _giftShow.Open(gift))
            _chatManager.GiftOpened(_recipientId, message);
    }

    protected override void OnHide()
    {
        base.OnHide();
        // Must come before _recipientId is cleared. If the panel is hidden before it had a
        // partner, the older remembered one is kept.
        _previousRecipientId = _recipientId ?? _previousRecipientId;
        Leave();
        // Null lets SetChatTarget accept the same partner again next time, and makes a waiting
        // UpdateRecipient skip its load.
        _recipientId = null;
        _emojiToaster.Node.On = false;
    }

    private void Leave()
    {
        _inputField.Text = "";
        foreach (var message in _messages)
        {
            // For a gift, viewed = 1 means opened, so setting it here would turn unopened gifts
            // into opened ones. For other types it means seen, which keeps OnMessagesLoaded from
            // animating the same emoji message again.
            if (message.type != ChatMessage.ChatMessageType.Gift)
                message.viewed = 1;
        }
        _messages.Clear();
        _chatBubbleList.ClearListData();
        _chatBubbleList.SetTopInset(0);
        _chatFullyDownloaded = false;
    }

    // ---- layout

    private void UpdateUI()
    {
        // Loading older pages does not show the waiting sign, because there are messages to look
        // at already.
        _loadingGroup.On = _chatIsLoading && _messages.Count == 0;
        // For an unknown or blocked partner the rest of the panel stays as it was.
        if (Recipient is not { IsChatGeneralBlocked: false } recipient)
            return;
        _playerWidget.Introduce(recipient);
        _nameLabel.Text = recipient.shortenedName;
        // The pattern also covers a missing relationship. Typing is open only when a relationship
        // exists, the opponent has accepted and its state is no longer Invited; in the other cases
        // the cover lies over the input.
        _chatInputBlocker.Node.On =
            _pingPongManager.GetRelationshipByOpponent(recipient.velmoraID)
                is not { OpponentHasAccepted: true, CurrentState: not PingPongRelationship.State.Invited };
        // The intro appears only for a conversation that is known to be empty, not while loading
        // or after a failed load.
        var talks = _messages.Count > 0 || _chatIsLoading || _failedGroup.On;
        if (talks)
        {
            _pingPongBanner.SetUp(recipient.velmoraID);
        }
        else if (!_introGroup.On)
        {
            _introLabel.Text = introPhrases[Random.Shared.Next(introPhrases.Length)];
            _pingPongBanner.Node.On = false;
        }
        _introGroup.On = !talks;
        var head = _pingPongBanner.Node.On ? HeadWithDuel : HeadHeight;
        // The template builds the head and the list for HeadWithDuel, so as long as the height
        // stays the same the list already fits.
        if (_head.Box.Size.Y == head)
            return;
        _head.At(0, 0, Look.Width, head);
        FitMessages();
    }

    /// <summary>
    /// Fills the space between head and input bar. With the duel banner and no growth the list is
    /// 226 + 122 = 348 lower than the screen; without the banner it is 242 lower. Call it whenever
    /// the head or _barGrowth changes.
    /// </summary>
    private void FitMessages()
    {
        var head = _head.Box.Size.Y;
        _chatBubbleList.Resize(head, Look.Height - BarHeight - _barGrowth - head);
    }

    // ---- messages

    private void OnMessagesLoaded(ChatMessagesLoadedSignal signal)
    {
        // Ignore older messages that were requested before the conversation was closed and reopened: they will load again.
        if (signal.recipientId != _recipientId || (signal.isUpdate && _messages.Count == 0))
            return;
        _chatIsLoading = false;
        // If messages are already shown, a failed request leaves them in place and the failure
        // notice stays off.
        if (signal.failed)
        {
            // Older messages are requested again automatically.
            _failedGroup.On = _messages.Count == 0;
            UpdateUI();
            return;
        }
        _failedGroup.On = false;
        _chatManager.MessagesRead(_recipientId);
        // Counts the unfiltered page. A page that holds nothing but Pvp messages becomes empty in
        // the next step, yet older ones may still follow it.
        _chatFullyDownloaded = signal.messages.Count == 0;
        var page = signal.messages.Where(message => message.type != ChatMessage.ChatMessageType.Pvp).ToList();
        _chatBubbleList.SetTopInset(_chatFullyDownloaded ? 10 : 150);
        // Three cases: an older page goes to the end; a page that is news followed by exactly the
        // known messages adds the news; anything else replaces the list. Example, newest first:
        // with [c, b, a] known, the page [e, d, c, b, a] adds d, then e. The page [e, d, c] does
        // not join up with the whole known list, so the list is rebuilt from it.
        if (signal.isUpdate)
        {
            // Read before AddRange, which moves the end of the list. The check at the top
            // guarantees at least one message here.
            var oldest = _messages[^1];
            _messages.AddRange(page);
            _chatBubbleList.AddOlder(page, oldest);
        }
        else if (page.Except(_messages).ToList() is var news && news.Count < page.Count && page.SequenceEqual([.. news, .. _messages]))
        {
            // Messages were missed while the connection was down: add them below the known ones.
            foreach (var message in news.AsEnumerable().Reverse())
                Add(message);
        }
        else
        {
            // Must be worked out before Clear. On a first load _messages is empty, so the newest
            // message of the page counts as news.
            var isNews = page.Count > 0 && !_messages.Contains(page[0]);
            _messages.Clear();
            _messages.AddRange(page);
            _chatBubbleList.Init(_messages);
            if (isNews && page[0] is { type: ChatMessage.ChatMessageType.Emoji, viewed: 0 } emoji)
                Run(ShowReceivedEmoji(emoji));
        }
        UpdateUI();
    }

    /// <summary>
    /// Called by the bubble list. The flag allows one request at a time and is cleared when
    /// OnMessagesLoaded accepts the answer.
    /// </summary>
    private void TryLoadMoreMessages()
    {
        if (_chatFullyDownloaded || _chatIsLoading || _recipientId == null || _messages.Count == 0)
            return;
        _chatIsLoading = true;
        _chatManager.LoadOlderMessages(_recipientId);
    }

    private void OnMessageReceived(ChatReceivedSignal signal)
    {
        if (signal.senderId != _recipientId || _messages.Contains(signal.message))
            return;
        // The page that is loading will include it.
        if (_chatIsLoading && _messages.Count == 0)
            return;
        // The first page is missing, so it is requested again rather than showing this message
        // without the earlier ones.
        if (_failedGroup.On)
        {
            Load();
            return;
        }
        Add(signal.message);
        _chatManager.MessagesRead(_recipientId);
        UpdateUI();
        _soundManager.PlayOneShot("chatMessage");
    }

    private void Add(ChatMessage message)
    {
        _chatBubbleList.AddNewest(message);
        _messages.Insert(0, message);
    }

    // Animates a received emoji once, from its bubble.
    private IEnumerator<Wait> ShowReceivedEmoji(ChatMessage emoji)
    {
        // The bubble may not exist right after the list was filled, so each look waits a frame
        // first. If it is not found, the animation is left out and the emoji simply shows in its
        // bubble.
        EmojiChatBubbleWidget? bubble = null;
        for (var look = 0; look < LookForEmoji && bubble == null; look++)
        {
            yield return Wait.Frame;
            bubble = _chatBubbleList.GetListItemForData(emoji) as EmojiChatBubbleWidget;
        }
        if (bubble == null)
            yield break;
        var picture = _emojiAnimationImage.Node;
        _emojiAnimationImage.Key = bubble.EmojiButton.EmojiImage.Key;
        // The picture and the bubble have different parents, so the bubble's place is converted
        // into the coordinates of the picture's parent.
        var goal = picture.Parent!.ToLocal(bubble.EmojiButton.Node.WorldPosition);
        picture.On = true;
        picture.Position = new(0, goal.Y + 300);
        // Hides the real bubble while the flying picture stands in for it. The OnEnd step below
        // has to restore the opacity, or the emoji would stay invisible.
        bubble.Bubble.GetOrAdd<OpacityGroup>().Alpha = 0;
        _soundManager.PlayOneShot("emoji");
        picture.MoveTo(goal, 1).Ease(Ease.InExpo);
        picture
            .PunchScale(0.9f, 1, 1, 0)
            .OnEnd(() =>
            {
                picture.On = false;
                bubble.Bubble.Get<OpacityGroup>()!.Alpha = 1;
            });
    }

    // ---- sending

    private bool IsChatAllowed()
    {
        // Has a side effect: when the answer is no for a known partner, it opens the popup that
        // tells why. The bot check comes first, so a bot gets its own popup even while chat is
        // unavailable.
        if (Recipient is not { } recipient)
            return false;
        if (recipient.isBot)
            _displayManager.OpenPopup<BotsNoChatPopup>().Bot = recipient;
        else if (!_chatManager.IsChatAvailable)
            _displayManager.OpenPopup<ChatUnavailablePopup>();
        else
            return true;
        return false;
    }

    private void OnSubmit(string typed)
    {
        if (!IsChatAllowed())
        {
            _inputField.Text = "";
            return;
        }
        if (typed.Length == 0)
            return;
        // Cleared even if nothing is sent: input of spaces alone becomes empty in Clean, and
        // SendChat then drops it.
        _inputField.Text = "";
        SendChat(Clean(typed), "typed", "na");
    }

    /// <summary>Removes prefixes of system messages from typed text, so that it cannot look like a gift, an emoji or a notice.</summary>
    internal static string Clean(string typed)
    {
        // Repeats because removing one prefix can expose another: "::__hi" becomes "__hi", then
        // "hi". Each pass shortens the text, so the loop ends.
        var text = typed.Trim();
        while (Array.Find(ReservedPrefixes, prefix => text.StartsWith(prefix, StringComparison.Ordinal)) is { } prefix)
            text = text[prefix.Length..];
        return text;
    }

    /// <summary>
    /// Shared exit for typed text, emoji and games. Prefixes are added by the callers, so Clean
    /// belongs in OnSubmit and not here, where it would strip them too. It does not add to
    /// _messages itself.
    /// </summary>
    private void SendChat(string text, string type, string info)
    {
        if (text.Length == 0 || _recipientId == null)
            return;
        _chatManager.SendChatMessage(_recipientId, text, type, info);
        UpdateUI();
    }

    /// <summary>
    /// ChatMessage splits the details at the first colon. The description may therefore contain
    /// colons, but the key must not: "^^game:darts:Best: 180" gives the key "darts" and the
    /// description "Best: 180".
    /// </summary>
    public void ShareMiniGameInChat(MinigameDetails miniGameDetails) =>
        SendChat($"{ChatMessage.DeeplinkGamePrefix}{miniGameDetails.key}:{miniGameDetails.description}", "GameShare", miniGameDetails.key);

    public void OnClick_OpenEmoji(bool openEmoji)
    {
        if (IsChatAllowed())
            OpenEmojiToaster(openEmoji);
    }

    /// <param name="openEmoji">Open the emoji; otherwise the gifts.</param>
    public void OpenEmojiToaster(bool openEmoji)
    {
        // Init comes before opening, so that the callback and the gift recipient belong to the
        // current partner.
        _emojiToaster.Init(
            emoji =>
            {
                SendChat(ChatMessage.EmojiPrefix + emoji.attachedEmoji!.key, "emoji", "na");
                _emojiToaster.Close();
            },
            Recipient
        );
        _emojiToaster.OpenEmojiToaster(openEmoji);
    }

    private void OnClick_Play()
    {
        if (Recipient is not { } recipient)
            return;
        _signalBus.Fire(new GameSelectionSourceSignal { PlacementId = "ChatPlay" });
        _displayManager.PushGeneric<PvpGameSelectorPanel>().SetOpponent(recipient, PingPongCreateRelationshipPlacement.ChatPlay);
    }

    // ---- template

    [Template]
    private static Node Build()
    {
        var page = new Node("ChatPanel");
        page.Box.Stretch();
        page.Add<OpacityGroup>();
        page.Fill("Ground").AddBox(new BoxStyle { Fill = Look.Well });
        var panel = page.Add<ChatPanel>();

        panel._chatBubbleList = ChatBubbleList.On(
            page.Put("Messages", 0, HeadWithDuel, Look.Width, Look.Height - BarHeight - HeadWithDuel)
        );
        panel._loadingGroup = page.Put("Waiting", 0, 640, Look.Width, 100);
        panel._loadingGroup.AddLoading();
        panel._introGroup = page.Put("Intro", 0, 380, Look.Width, Look.Height - BarHeight - 380);
        panel._introGroup.AddFair(FarView.Balloons);
        panel._introGroup.Put("Light", 225, 40, 300, 300).Add<Lamp>().Strength = 0.2f;
        panel._introGroup.Sprite("emoji/EMJ_40", 275, 90, 200, 200);
        panel._introLabel = panel._introGroup.Text("", TextStyle.Head, 50, 320, 650, 110, Align.Middle).FromTop();
        panel._failedGroup = page.Put("Failed", 0, 380, Look.Width, 600);
        LostNotice.On(panel._failedGroup).Clicked += () =>
        {
            // Set before Load, whose UpdateUI would otherwise take the empty conversation for a
            // new one and show the intro.
            panel._chatIsLoading = true;
            panel.Load();
        };
        panel._failedGroup.On = false;

        // BuildHead and BuildBar fill fields of the panel. The gift show below takes _giftButton,
        // so it can only be made after BuildBar.
        panel.BuildHead(page);
        panel.BuildBar(page);
        var emoji = new Node("ReceivedEmoji", page) { On = false };
        emoji.Box.Size = new(EmojiChatBubbleWidget.Side, EmojiChatBubbleWidget.Side);
        panel._emojiAnimationImage = emoji.Add<SpritePicture>();
        panel._emojiAnimationImage.Hits = false;
        panel._emojiToaster = EmojiToaster.On(page, gifts: true);
        panel._giftShow = ChatGiftShow.On(page, panel._giftButton.Node);
        return page;
    }

    private void BuildHead(Node page)
    {
        // Starts at the same height that the message list is placed under, which UpdateUI relies
        // on when it compares heights.
        var head = _head = page.Put("Head", 0, 0, Look.Width, HeadWithDuel);
        head.AddBox(
            new BoxStyle
            {
                Fill = Look.Night6,
                FillTo = Look.Night7,
                Corner = 40,
                BottomOnly = true,
                Shadow = Styles.CardShadow,
            }
        );
        head.AddIconButton(MaterialIconKind.ChevronLeft, ButtonKind.Secondary, 25, 24).Leads(InjectedNavigationButton.ActionType.Pop);
        var who = head.Put("Who", 109, 14, 351, 92);
        who.Add<TapArea>();
        who.Add<ProfileTap>();
        _playerWidget = Avatar.On(who.Put("Face", 8, 8, 76, 76), "avatars/default-player");
        _nameLabel = who.Text("", TextStyle.SmallTitle, 107, 20, 244, 50).Shrink(26).OneLine();
        _playButton = head.AddButton("Duel", ButtonKind.Positive, 474, 24, 164, 72, MaterialIconKind.SwordCross);
        _optionsButton = head.AddIconButton(MaterialIconKind.DotsHorizontal, ButtonKind.Secondary, 653, 24);
        _pingPongBanner = PingPongRelationshipChatListItem.On(head.Put("Banner", 25, 116, Look.Content, 92));
    }

    private void BuildBar(Node page)
    {
        var bar = page.PutLow("Bar", BarHeight);
        _emojiButton = Opener(bar, EmojiManager.SpriteOf("7"), 25);
        _giftButton = Opener(bar, "icons/gift-box", 109);
        _inputField = bar.AddMessageInput(
            197,
            436,
            growth =>
            {
                _barGrowth = growth;
                FitMessages();
            }
        );
        _inputField.Limit = Limits.ChatMessage.Typed;
        _submitButton = bar.AddIconButton(MaterialIconKind.Send, ButtonKind.Primary, 649, 23, 76);
        // Starts where the input starts and reaches over the send button. The emoji and gift
        // buttons end at 181, so they stay usable while typing is locked.
        var cover = bar.Put("Cover", 197, 0, Look.Width - 197, BarHeight);
        cover.AddBox(new BoxStyle { Fill = Look.Night7.WithAlpha(0.6f) });
        // Replaces the placeholder text, which would invite the player to write.
        var locked = cover.Put("Locked", 0, 25, 436, 72);
        locked.AddBox(Styles.Input);
        locked.Sign(MaterialIconKind.Lock, Look.Mist, 20, 18, 36);
        locked.Text("Play one match first", TextStyle.Body, 70, 0, 350, 72).Tone(Look.Mist).OneLine();
        _chatInputBlocker = cover.Add<ClickReaction>();
    }

    private static RaisedButton Opener(Node bar, string sprite, float x)
    {
        var slab = RaisedButton.On(bar.Put(sprite, x, 25, 72, 72), ButtonKind.Secondary, "", TextStyle.Button, corner: 26);
        slab.Node.Sprite(sprite, 11, 8, 50, 50);
        return slab;
    }
}
