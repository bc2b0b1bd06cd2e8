/*
 * Fills a row of the conversation list from a ChatSummary. Build lays out the nodes, OnCreate
 * subscribes to chat and profile signals, and Refresh writes the row again from Data. The partner
 * and the unread count come through the summary from the partner's player record, while the time
 * and preview come from its last message. Rows are pooled, so Refresh must overwrite or hide
 * whatever an earlier conversation left behind.
 */
using System.Globalization;
using Material.Icons;
using Type = Velmora.ChatMessage.ChatMessageType;

namespace Velmora;

/// <summary>A conversation in the list: partner, last message with its time, and the number of unread messages.</summary>
public sealed class ChatPlayerWidget : InfiniteListItem<ChatSummary>
{
    [WidgetPool("Social/ChatPlayerWidget", 10)]
    public sealed class Factory : WidgetFactory<ChatPlayerWidget>;

    public const float Height = 120;

    [Inject]
    private readonly SignalBus _signalBus = null!;

    private Avatar _playerWidget = null!;
    private Label _sentAtLabel = null!,
        _messagePlayerNameLabel = null!,
        _messagePreviewLabel = null!,
        _unread = null!;
    private SpritePicture _emojiImage = null!;
    private Node _startChatGroup = null!;
    private Box _row = null!;

    protected override void OnCreate()
    {
        // No filter is needed here: Refresh does nothing without data, and writing the same values
        // again is harmless.
        _signalBus.Subscribe<ChatUpdateSignal>(Refresh).In(UntilDestroyed);
        _signalBus
            .Subscribe<PlayerProfileUpdateSignal>(signal =>
            {
                if (signal.player.velmoraID == Data?.recipientId)
                    Refresh();
            })
            .In(UntilDestroyed);
    }

    public override void Refresh()
    {
        // Reading recipient looks the partner up again on each call. If the summary or the partner
        // is missing, the row keeps what it showed before.
        if (Data is not { recipient: { } player } chat)
            return;
        _playerWidget.Show(player);
        _playerWidget.Online = player.isOnline;
        _messagePlayerNameLabel.Text = player.shortenedName;
        var unread = chat.newMessages > 0;
        _unread.Count(chat.newMessages);
        _row.Style = unread ? Styles.OwnRow : Styles.Row;
        _messagePreviewLabel.Face = unread ? Face.Bold : Face.Medium;
        _messagePreviewLabel.Color = _sentAtLabel.Color = unread ? Look.Cream : Look.Mist;
        _startChatGroup.On = chat.lastMessage.IsNone;
        // Hide the picture before the two early returns below, or a row that last showed an emoji
        // would keep it beside a text or an empty preview.
        _emojiImage.Node.On = false;
        if (chat.lastMessage.IsNone)
        {
            _sentAtLabel.Text = _messagePreviewLabel.Text = "";
            return;
        }
        var message = new ChatMessage(chat.lastMessage);
        _sentAtLabel.Text = When(message.localTime);
        _messagePreviewLabel.Text = Preview(message);
        if (message.type != Type.Emoji)
            return;
        _emojiImage.Key = EmojiManager.SpriteOf(message.emojiName);
        // An emoji preview is only "Me: " or "Them: ", and the picture follows it. Measure after
        // the text and face are set, because both affect the width: a prefix 60 wide puts the
        // picture at 126 + 60 + 8 = 194.
        _emojiImage.Node.At(126 + _messagePreviewLabel.Measure().X + 8, 52, 54, 54);
        _emojiImage.Node.On = true;
    }

    /// <summary>
    /// Counts calendar days, not elapsed hours. A message from 23:50 read at 00:10 is one day old
    /// and shows its date, though only 20 minutes have passed. A date ahead of the local clock
    /// gives a negative number and is shown as a date too.
    /// </summary>
    private static string When(DateTime time) =>
        (App.Clock.LocalNow.Date - time.Date).Days switch
        {
            0 => time.ToString("HH:mm", CultureInfo.InvariantCulture),
            _ => time.ToString("MMM d", CultureInfo.InvariantCulture),
        };

    internal static string Preview(ChatMessage message)
    {
        var who = message.isFromMe ? "Me: " : "Them: ";
        return message.type switch
        {
            Type.Gift => message.isFromMe ? "Gift sent!" : "You've got a gift!",
            Type.Emoji => who,
            // Show line breaks as spaces, because the row has one line.
            Type.Text => who + message.text.ReplaceLineEndings(" "),
            Type.GameShare => who + message.gameDetailsDescription,
            Type.WeekResults => "Your week is over",
            _ => who,
        };
    }

    public override void Reset()
    {
        base.Reset();
        _emojiImage.Node.On = false;
    }

    [Template("Injected/Widgets/Social/ChatPlayerWidget")]
    private static Node Build()
    {
        var node = new Node("Chat");
        var widget = node.Add<ChatPlayerWidget>();
        var row = node.AddRow("Row", Look.Margin, 0, Look.Content, Height);
        widget._row = row.Get<Box>()!;
        widget._playerWidget = Avatar.On(row.Put("Face", 18, 16, 88, 88), "avatars/default-player");
        widget._messagePlayerNameLabel = row.Text("", TextStyle.Name, 126, 20, 400, 36).OneLine();
        widget._sentAtLabel = row.Text("", TextStyle.Label, 540, 20, 140, 34, Align.End);
        widget._messagePreviewLabel = row.Text("", TextStyle.Body, 126, 60, 490, 38).OneLine();
        widget._emojiImage = row.Sprite("", 126, 52, 54, 54);
        // Shares its place with the preview label. They don't collide, because Refresh turns this
        // group on only when there is no last message, and then the preview is empty.
        widget._startChatGroup = row.Put("Hello", 126, 56, 340, 44);
        widget._startChatGroup.Sign(MaterialIconKind.Chat, Look.SkyText, 0, 8, 30);
        widget._startChatGroup.Text("Say hello", TextStyle.Strong, 40, 4, 300, 36).Tone(Look.SkyText);
        widget._unread = row.AddBadge("0", 646, 62);
        node.Add<ClickReaction>().PressScale = 1.02f;
        return node;
    }
}
