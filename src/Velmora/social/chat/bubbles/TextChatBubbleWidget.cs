namespace Velmora;

/// <summary>A typed text, shown without markup.</summary>
public sealed class TextChatBubbleWidget : ChatBubbleWidget
{
    [WidgetPool("Social/ChatBubbles/TextChatBubbleWidget")]
    public sealed class Factory : WidgetFactory<TextChatBubbleWidget>;

    /// <summary>Space on the left and right of the text.</summary>
    public const float Inset = 43;

    private Label _messageLabel = null!;

    public override void Refresh()
    {
        if (Data == null)
            return;
        _messageLabel.Text = Data.text;
        base.Refresh();
    }

    protected override void UpdateAlignment(Alignment alignment)
    {
        base.UpdateAlignment(alignment);
        _messageLabel.Color = alignment == Alignment.Right ? Rgba.White : Look.Ink;
    }

    public static Label AddWords(Node node)
    {
        var words = node.Fill("Words").Write("", TextStyle.Body);
        words.Node.Box.InsetMin = new(Inset, 0);
        // Allow 2 more pixels, so that a rounding error does not wrap the text.
        words.Node.Box.InsetMax = new(2 - Inset, 0);
        return words;
    }

    [Template("Injected/Widgets/Social/ChatBubbles/TextChatBubbleWidget")]
    private static Node Build()
    {
        var widget = Build<TextChatBubbleWidget>();
        widget._messageLabel = AddWords(widget.Bubble);
        return widget.Node;
    }
}
