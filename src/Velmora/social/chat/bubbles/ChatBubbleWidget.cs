using System.Globalization;
using SkiaSharp;

namespace Velmora;

/// <summary>
/// A message in a conversation: the local player's on the right, the partner's on the left, with the time beside it. Above the first
/// message of a day is the date.
/// </summary>
public abstract class ChatBubbleWidget : InfiniteListItem<ChatMessage>
{
    public enum Alignment
    {
        Left,
        Right,
    }

    /// <summary>The row's width, the gap below the bubble, and the height of the date above it.</summary>
    public const float Width = 700,
        Gap = 16,
        DayHeight = 48,
        WideBubble = 504;

    private const float AppearTime = 0.25f;
    private static readonly Rgba myBubbleColor = "#C9C1FF7F",
        theirBubbleColor = "#ECECEC";

    // Currently the same colour: unread messages are easy to find at the end.
    private static readonly Rgba pendingBubbleColor = theirBubbleColor;
    private static readonly Func<float, float, SKPath> LeftOutline = Outline(30, 6),
        RightOutline = Outline(6, 30);

    [Inject]
    protected readonly SignalBus _signalBus = null!;

    private Node _day = null!;
    private Label _timeLabel = null!,
        _dateLabel = null!;
    private Shape? _chatBubbleImage;

    /// <summary>The bubble, at the left or right side of the row.</summary>
    public Node Bubble { get; private set; } = null!;

    /// <summary>Width of the bubble for the current message.</summary>
    public float BubbleWidth { get; set; }

    /// <summary>Space above the bubble for parts that are higher than it.</summary>
    protected virtual float Above => 0;

    protected override void OnCreate() =>
        _signalBus
            .Subscribe<ChatUpdateSignal>(() =>
            {
                if (Data != null)
                    Refresh();
            })
            .In(UntilDestroyed);

    public override void Refresh()
    {
        if (Data is not { } message)
            return;
        var time = message.localTime;
        _timeLabel.Text = message.way switch
        {
            ChatMessage.Way.Unsent => "Waiting",
            ChatMessage.Way.Refused => "Not sent",
            _ => time.ToString("HH:mm", CultureInfo.InvariantCulture),
        };
        _timeLabel.Color = message.way is ChatMessage.Way.Unsent or ChatMessage.Way.Refused ? Look.Coral : Look.Hint;
        _day.On = message.startsDay;
        if (message.startsDay)
            _dateLabel.Text = DayName(time.Date);
        if (_chatBubbleImage != null)
        {
            _chatBubbleImage.Color =
                message.isFromMe ? myBubbleColor
                : message.viewed != 0 ? theirBubbleColor
                : pendingBubbleColor;
        }

        UpdateAlignment(message.isFromMe ? Alignment.Right : Alignment.Left);
    }

    private static string DayName(DateTime day)
    {
        var today = App.Clock.LocalNow.Date;
        return (today - day).Days switch
        {
            0 => "Today",
            1 => "Yesterday",
            _ => day.ToString(day > today.AddYears(-1) ? "MMM d" : "MMM d, yyyy", CultureInfo.InvariantCulture),
        };
    }

    protected virtual void UpdateAlignment(Alignment alignment)
    {
        var right = alignment == Alignment.Right;
        var top = Above + (Data!.startsDay ? DayHeight : 0);
        var height = Node.Box.Size.Y - top - Gap;
        var left = right ? Width - BubbleWidth : 0;
        // The bubble grows from the corner at its sender.
        Bubble.Box.Pivot = new(right ? 1 : 0, 0);
        Bubble.Box.Size = new(BubbleWidth, height);
        Bubble.Box.Place = new(right ? Width : 0, -top - height);
        _timeLabel.Across = right ? Align.End : Align.Start;
        _timeLabel.Node.At(right ? left - 112 : BubbleWidth + 12, top + height - 32, 100, 28);
        if (_chatBubbleImage != null)
            _chatBubbleImage.Outline = right ? RightOutline : LeftOutline;
    }

    /// <summary>Animates the bubble of a new message.</summary>
    public void Appear() => Bubble.ScaleTo(1, AppearTime).From(new(0.3f)).Ease(Ease.OutBack);

    public override void Reset()
    {
        base.Reset();
        Tweens.Kill(Bubble);
        Bubble.Scale = new(1);
    }

    private static Func<float, float, SKPath> Outline(float right, float left) =>
        (width, height) =>
        {
            using var outline = new SKRoundRect();
            outline.SetRectRadii(new SKRect(0, 0, width, height), [new(30, 30), new(30, 30), new(right, right), new(left, left)]);
            using var path = new SKPathBuilder();
            path.AddRoundRect(outline);
            return path.Detach();
        };

    /// <param name="framed">Put the content on a bubble.</param>
    protected static T Build<T>(bool framed = true)
        where T : ChatBubbleWidget, new()
    {
        var node = new Node(typeof(T).Name);
        node.Box.Size = new(Width, 100);
        var widget = node.Add<T>();
        var day = widget._day = node.Put("Day", 0, 0, Width, 36);
        widget._dateLabel = day.Text("", TextStyle.Small, 250, 4, 200, 28, Align.Middle).Tone(Look.Mist);
        foreach (var x in new[] { 0, 430 })
            day.Put("Wire", x, 17, 270, 2).AddBox(Wire);
        widget.Bubble = node.Put("Bubble", 0, 0, Width, 100);
        if (framed)
            widget._chatBubbleImage = widget.Bubble.Add<Shape>();
        widget._timeLabel = node.Text("", TextStyle.Small, 0, 0, 100, 28);
        return widget;
    }

    private static readonly BoxStyle Wire = new() { Fill = Look.Line.WithAlpha(0.6f) };
}
