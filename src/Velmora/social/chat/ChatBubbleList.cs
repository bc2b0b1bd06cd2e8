using System.Numerics;
using System.Runtime.CompilerServices;
using static Velmora.ChatMessage.ChatMessageType;

namespace Velmora;

/// <summary>
/// A conversation as bubbles, newest at the bottom. Row sizes are computed from the messages alone, so only visible rows are built, even
/// among ten thousand messages. Older messages load before the player reaches the top.
/// </summary>
public sealed class ChatBubbleList : InfiniteList<ChatMessage, ChatBubbleWidget>
{
    public const float TOP_OF_LIST_COOLDOWN = 2;

    private const float _emojiBubbleHeight = EmojiChatBubbleWidget.Side + ChatBubbleWidget.Gap;

    // Includes the gift box, which is higher than its bubble.
    private const float _giftBubbleHeightUnopened = 160,
        _giftBubbleHeightOpened = 200;
    private const float _weekResultsHeight = 252 + ChatBubbleWidget.Gap,
        _deeplinkGameHeight = 286 + ChatBubbleWidget.Gap;
    private const float _maxChatBubbleWidth = 570,
        _minChatBubbleHeight = 100,
        _plainBubbleHeight = 150;
    private const float AroundWords = 87,
        AboveAndBelowWords = 66.41f;
    private const float ScrollTime = 0.25f;

    [Inject]
    private readonly SignalBus _signalBus = null!;

    [Inject]
    private readonly TextChatBubbleWidget.Factory _textFactory = null!;

    [Inject]
    private readonly EmojiChatBubbleWidget.Factory _emojiFactory = null!;

    [Inject]
    private readonly GiftChatBubbleWidget.Factory _giftFactory = null!;

    [Inject]
    private readonly PingPongResultsChatWidget.Factory _weekResultsFactory = null!;

    [Inject]
    private readonly GameShareChatWidget.Factory _gameShareWidgetFactory = null!;

    // Measured sizes of texts, kept as long as their messages.
    private readonly ConditionalWeakTable<ChatMessage, StrongBox<Vector2>> _sizes = [];
    private Label _messageTextSizeReference = null!;
    private Node _loadingGroup = null!;
    private Action? _topOfListCallback;
    private double _nextTopOfListTime = double.PositiveInfinity;
    private int _topInset;
    private Tween? _scrolling;

    private ScrollView Scroll => ScrollRect!;
    private float End => Scroll.Range.Y;

    /// <summary>True also while the list scrolls to the end: several messages can arrive before it gets there.</summary>
    private bool IsAtEnd => _scrolling is { Running: true } && !Scroll.IsInHand || End - Scroll.Offset.Y < 80;

    public void SetLoadMoreCallback(Action callback) => _topOfListCallback = callback;

    protected override WidgetFactory<ChatBubbleWidget>? GetItemFactory() => null;

    // ---- messages

    /// <param name="dataSet">Messages, newest first.</param>
    public override void Init(
        IEnumerable<ChatMessage> dataSet,
        Action<ChatMessage>? onItemClicked = null,
        Action<List<ChatMessage>>? onSelectionChanged = null
    )
    {
        var messages = dataSet.ToList();
        for (var i = 0; i < messages.Count; i++)
            MarkDay(messages[i], i + 1 < messages.Count ? messages[i + 1] : null);
        base.Init(messages, onItemClicked, onSelectionChanged);
        Settle();
        ToEnd(false);
        _nextTopOfListTime = App.Clock.RawTime + TOP_OF_LIST_COOLDOWN;
    }

    /// <summary>
    /// Adds a new message at the end and scrolls to it. If the player is reading older messages, it scrolls only for the player's own
    /// message.
    /// </summary>
    public void AddNewest(ChatMessage message)
    {
        var follow = message.isFromMe || IsAtEnd;
        MarkDay(message, Data!.FirstOrDefault());
        AddItem(message, recalculateLayout: false, index: 0);
        Settle();
        if (follow)
            ToEnd(true);
        GetListItemForData(message)?.Appear();
    }

    /// <summary>Adds older messages at the top without moving the visible ones.</summary>
    /// <param name="page">Newest first; empty when there are no older messages.</param>
    /// <param name="oldest">The oldest message in the list so far.</param>
    public void AddOlder(IReadOnlyList<ChatMessage> page, ChatMessage oldest)
    {
        var height = Scroll.Content.Box.Size.Y;
        for (var i = 0; i < page.Count; i++)
        {
            MarkDay(page[i], i + 1 < page.Count ? page[i + 1] : null);
            AddItem(page[i], recalculateLayout: false);
        }
        if (page.Count > 0)
        {
            MarkDay(oldest, page[0]);
            InitLayoutElement(oldest, GetLayoutElementForData(oldest)!);
            GetListItemForData(oldest)?.Refresh();
        }
        Settle(height);
    }

    private static void MarkDay(ChatMessage message, ChatMessage? before) =>
        message.startsDay = before == null || before.localTime.Date != message.localTime.Date;

    /// <summary>Sets the space above the oldest message, where the loading sign appears.</summary>
    public void SetTopInset(int inset)
    {
        _topInset = inset;
        _loadingGroup.On = inset > 100;
    }

    /// <summary>Changes the window's place and height. If the newest message was visible, it stays so.</summary>
    public void Resize(float top, float height)
    {
        var follow = Data != null && IsAtEnd;
        Node.At(0, top, Look.Width, height);
        if (Data == null)
            return;
        Settle();
        if (follow)
            ToEnd(false);
    }

    // A short conversation is aligned to the bottom.
    private void Settle(float? heightBefore = null)
    {
        Layout.padding = Layout.padding with { Top = _topInset };
        Layout.ForceLayoutCalculations();
        var spare = (int)(Scroll.Viewport.Box.Size.Y - Layout.preferredHeight);
        if (spare > 0)
        {
            Layout.padding = Layout.padding with { Top = _topInset + spare };
            Layout.ForceLayoutCalculations();
        }
        if (heightBefore is { } height)
            Scroll.Shift(new(0, Scroll.Content.Box.Size.Y - height));
        UpdateItemVisibility();
    }

    /// <summary>Scrolls to the newest message.</summary>
    public void ToEnd(bool animate)
    {
        _scrolling?.Kill();
        Scroll.StopGlide();
        if (!animate)
        {
            Scroll.Position = Vector2.Zero;
            UpdateItemVisibility();
            return;
        }
        _scrolling = TweenExtensions.Value(
            Node,
            () => Scroll.Offset,
            offset =>
            {
                if (Scroll.IsInHand)
                    _scrolling!.Kill();
                else
                    Scroll.Offset = offset;
            },
            new(0, End),
            ScrollTime
        );
    }

    // ---- loading older messages

    // Load older messages one screen ahead: a mouse wheel cannot pull the list past its top.
    protected override void OnLate()
    {
        if (_topOfListCallback == null || Scroll.Offset.Y > Scroll.Viewport.Box.CurrentSize.Y || App.Clock.RawTime < _nextTopOfListTime)
            return;
        _nextTopOfListTime = App.Clock.RawTime + TOP_OF_LIST_COOLDOWN;
        _topOfListCallback();
    }

    // ---- rows

    protected override void InitLayoutElement(ChatMessage data, InfiniteLayoutElement layoutElement)
    {
        var height =
            data.type switch
            {
                Emoji => _emojiBubbleHeight,
                Gift => data.giftOpened && !data.isFromMe ? _giftBubbleHeightOpened : _giftBubbleHeightUnopened,
                WeekResults => _weekResultsHeight,
                GameShare => _deeplinkGameHeight,
                Text => MathF.Max(_minChatBubbleHeight, SizeOf(data).Y + AboveAndBelowWords),
                _ => MathF.Max(_plainBubbleHeight, SizeOf(data).Y + AboveAndBelowWords),
            } + (data.startsDay ? ChatBubbleWidget.DayHeight : 0);
        layoutElement.sizeDelta = new(ChatBubbleWidget.Width, height);
        layoutElement.preferredHeight = layoutElement.minHeight = height;
    }

    private Vector2 SizeOf(ChatMessage message) =>
        _sizes
            .GetValue(
                message,
                measured =>
                {
                    _messageTextSizeReference.Text = measured.text;
                    return new(_messageTextSizeReference.Measure(_maxChatBubbleWidth - AroundWords));
                }
            )
            .Value;

    protected override ChatBubbleWidget InstantiateListItem(Node parent, DataElement dataElement)
    {
        switch (dataElement.data.type)
        {
            case Emoji:
                return _emojiFactory.Create(parent);
            case Gift:
                return _giftFactory.Create(parent);
            case WeekResults:
                return _weekResultsFactory.Create(parent);
            case GameShare:
                return _gameShareWidgetFactory.Create(parent);
            default:
                var words = _textFactory.Create(parent);
                words.BubbleWidth = MathF.Min(MathF.Ceiling(SizeOf(dataElement.data).X) + AroundWords, _maxChatBubbleWidth);
                return words;
        }
    }

    protected override void OnShow()
    {
        base.OnShow();
        _signalBus
            .Subscribe<ChatGiftOpenedSignal>(signal =>
            {
                if (signal.widget.Data is { } gift)
                    Run(GrowGift(gift));
            })
            .In(UntilHidden);
    }

    private IEnumerator<Wait> GrowGift(ChatMessage gift)
    {
        // Wait until the gift is open; its picture may still be loading.
        yield return Wait.Until(() => gift.giftOpened);
        if (GetLayoutElementForData(gift) is not { } row)
            yield break;
        var atEnd = IsAtEnd;
        InitLayoutElement(gift, row);
        Settle();
        GetListItemForData(gift)?.Refresh();
        if (atEnd)
            ToEnd(true);
    }

    public static ChatBubbleList On(Node window)
    {
        window.AddScrollingColumn(padding: new(25, 25, 0, 12)).reverseArrangement = true;
        var list = window.Add<ChatBubbleList>();
        list.VerticalVisibilityBuffer = 60;
        var content = list.Scroll.Content;
        list._loadingGroup = content.Put("Older", 0, 40, Look.Width, 60);
        list._loadingGroup.AddLoading();
        list._loadingGroup.On = false;
        var measure = window.Put("Measure", 0, 0, 10, 10);
        measure.On = false;
        list._messageTextSizeReference = measure.Write("", TextStyle.Body);
        return list;
    }
}
