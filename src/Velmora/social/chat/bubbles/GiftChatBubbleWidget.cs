/*
 * Switches a gift bubble between a closed box with an open button and the picture of the gift.
 * Refresh chooses the state from the message, and Above and BubbleWidth follow from it before the
 * base class does the layout. A tap on the button only fires ChatGiftOpenedSignal with this
 * widget; PlayOpenAnimation is a separate public step that marks the message as viewed and
 * refreshes. Reset undoes fades and the picture before the widget is reused.
 */
namespace Velmora;

/// <summary>A gift. A received gift is in its box until the player opens it.</summary>
public sealed class GiftChatBubbleWidget : ChatBubbleWidget
{
    [WidgetPool("Social/ChatBubbles/GiftChatBubbleWidget")]
    public sealed class Factory : WidgetFactory<GiftChatBubbleWidget>;

    private const float ClosedWidth = 340,
        OpenWidth = 190,
        FadeTime = 0.3f;
    private const float SwayEvery = 4;

    [Inject]
    private readonly GiftManager _giftManager = null!;

    private Node _openGiftGroup = null!,
        _box = null!;
    private RaisedButton _openButton = null!;
    private RemoteTexture _giftImage = null!;
    private OpacityGroup _giftOpacity = null!;

    /// <summary>Fades the whole bubble while the gift flies.</summary>
    public OpacityGroup CanvasGroup { get; private set; } = null!;

    /// <summary>Null when the gift is no longer in the catalogue; its picture may still load.</summary>
    public ChatGift? Gift { get; private set; }

    protected override void OnCreate()
    {
        base.OnCreate();
        _openButton.Clicked += () =>
        {
            // The pattern also fails when there is no data, so only an unopened gift fires the
            // signal.
            if (Data is { giftOpened: false })
                _signalBus.Fire(new ChatGiftOpenedSignal { widget = this });
        };
    }

    protected override void OnShow() =>
        App
            .Timers.Every(
                SwayEvery,
                () =>
                {
                    // Checked at every tick, because Refresh can open the gift while the timer
                    // runs.
                    if (_openGiftGroup.On)
                        _box.PunchAngle(8, 0.9f, 5);
                }
            )
            .In(UntilHidden);

    /// <summary>
    /// Room for the box, which is placed 32 above the bubble's top. The base class adds the date's
    /// height: a closed gift that starts a day has 32 + 48 = 80 above its bubble. Refresh must
    /// switch the group before it calls the base, which reads this value.
    /// </summary>
    protected override float Above => _openGiftGroup.On ? 32 : 0;

    public override void Refresh()
    {
        if (Data is not { } message)
            return;
        Gift = _giftManager.GetGiftConfig(message.giftName);
        // The sender sees their own gift open at once, whether or not the partner has opened it.
        var open = message.isFromMe || message.giftOpened;
        _giftImage.Node.On = open;
        _openGiftGroup.On = !open;
        if (open)
        {
            var url = GiftManager.GetGiftURL(message.giftName);
            _giftImage.TargetSize = Math.Max(_giftImage.width, _giftImage.height);
            // Refresh also runs on chat updates, so assign the address only when it changes.
            if (_giftImage.url != url)
                _giftImage.url = url;
        }
        BubbleWidth = open ? OpenWidth : ClosedWidth;
        base.Refresh();
        // The picture fills the height of the row.
        var side = Bubble.Box.Size.Y - 12;
        // Needs the bubble height that the base call has just set. At a height of 150 the side is
        // 138 and the left edge (190 - 138) / 2 = 26, which centres the picture in the open width.
        _giftImage.Node.At((OpenWidth - side) / 2, 6, side, side);
    }

    /// <summary>Fades out the bubble when the gift leaves its box, and fades in the opened gift.</summary>
    public void PlayOpenAnimation()
    {
        // Keep the message, because the pooled widget may show another one when the fade ends. The
        // kept message is still marked as viewed, but the widget is then left alone.
        var message = Data;
        new Sequence(CanvasGroup)
            .Append(CanvasGroup.FadeTo(0, FadeTime).Delay(0.1f))
            .OnEnd(() =>
            {
                message!.viewed = 1;
                if (Data != message)
                    return;
                Refresh();
                _giftOpacity.Alpha = 0;
                _giftOpacity.FadeTo(1, FadeTime).Delay(1);
            });
    }

    public override void Reset()
    {
        base.Reset();
        // Kill the tweens before restoring the opacity, or a running fade would overwrite it.
        Tweens.Kill(CanvasGroup);
        Tweens.Kill(_giftOpacity);
        CanvasGroup.Alpha = _giftOpacity.Alpha = 1;
        // Refresh skips an equal address, so clearing it here makes the next open gift assign its
        // own.
        _giftImage.url = null;
    }

    [Template("Injected/Widgets/Social/ChatBubbles/GiftChatBubbleWidget")]
    private static Node Build()
    {
        var widget = Build<GiftChatBubbleWidget>();
        var bubble = widget.Bubble;
        widget.CanvasGroup = bubble.Add<OpacityGroup>();
        widget._giftImage = bubble.Put("Gift", 20, 6, 100, 100).Add<RemoteTexture>();
        widget._giftImage.Fit = true;
        widget._giftOpacity = widget._giftImage.Node.Add<OpacityGroup>();
        // The box is higher than the bubble.
        var closed = widget._openGiftGroup = bubble.Fill("Closed");
        closed.Put("Light", -30, -70, 230, 230).Add<Lamp>().Tone = Look.Gold;
        widget._box = closed.Sprite("icons/gift-box", 10, -32, 144, 144).Node;
        widget._box.Angle = 5;
        widget._openButton = closed.AddButton("Open", ButtonKind.Positive, 164, 20, 154, 72);
        return widget.Node;
    }
}
