/*
 * Shows the message's emoji through an EmojiButton that fills an unframed bubble. Refresh picks
 * the emoji and the fixed width, and the base class then places the bubble and calls
 * UpdateAlignment, which adds the tilt.
 */
namespace Velmora;

/// <summary>A single emoji, shown large without a bubble. A tap shakes it.</summary>
public sealed class EmojiChatBubbleWidget : ChatBubbleWidget
{
    [WidgetPool("Social/ChatBubbles/EmojiChatBubbleWidget")]
    public sealed class Factory : WidgetFactory<EmojiChatBubbleWidget>;

    public const float Side = 154;

    [Inject]
    private readonly EmojiManager _emojiManager = null!;

    public EmojiButton EmojiButton { get; private set; } = null!;

    public override void Refresh()
    {
        if (Data == null)
            return;
        // A key that the manager doesn't accept still gets a ChatEmoji, so the button always
        // replaces its old picture; SpriteOf then falls back to the default sprite.
        EmojiButton.attachedEmoji = _emojiManager.GetEmojiConfig(Data.emojiName) ?? new ChatEmoji { key = Data.emojiName };
        BubbleWidth = Side;
        base.Refresh();
    }

    protected override void UpdateAlignment(Alignment alignment)
    {
        base.UpdateAlignment(alignment);
        EmojiButton.Node.Angle = alignment == Alignment.Right ? -8 : 8;
    }

    public override void Reset()
    {
        base.Reset();
        // Stop a running shake, so that it doesn't go on under the next message.
        EmojiButton.DoneAnimating();
    }

    [Template("Injected/Widgets/Social/ChatBubbles/EmojiChatBubbleWidget")]
    private static Node Build()
    {
        var widget = Build<EmojiChatBubbleWidget>(framed: false);
        widget.EmojiButton = EmojiButton.On(widget.Bubble.Put("Emoji", 0, 0, Side, Side));
        widget.EmojiButton.NotifyOnClick(button => button.PlayRandomAnimation());
        return widget.Node;
    }
}
