/*
 * Presents a shared game as a tile, title, description and play button on a wide bubble. Refresh
 * copies the game key from the message and fills the tile, then lets the base class place the
 * bubble and call UpdateAlignment for the text colours. Play opens the details panel for that key
 * and reports the tap to analytics. Play relies on miniGameKey, so Refresh must have run for the
 * current message first.
 */
using Material.Icons;

namespace Velmora;

/// <summary>A game that one player has shared with the other.</summary>
public sealed class GameShareChatWidget : ChatBubbleWidget
{
    [WidgetPool("Social/ChatBubbles/DeeplinkChatWidget")]
    public sealed class Factory : WidgetFactory<GameShareChatWidget>;

    [Inject]
    private readonly DisplayManager _displayManager = null!;

    [Inject]
    private readonly PingPongManager _duels = null!;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    [Inject]
    private readonly ClientAnalytics _analytics = null!;

    private DuelGameWidget _miniGameWidget = null!;
    private Label _miniGameTitle = null!,
        _miniGameDescription = null!;
    private RaisedButton _playGameButton = null!;

    public string miniGameKey { get; private set; } = "";

    protected override void OnCreate()
    {
        // The base call subscribes to chat updates; without it the bubble would not refresh on
        // them.
        base.OnCreate();
        _playGameButton.Clicked += Play;
    }

    public override void Refresh()
    {
        if (Data is not { } message)
            return;
        miniGameKey = message.gameDetailsKey;
        _miniGameWidget.Show(miniGameKey);
        _miniGameDescription.Text = message.gameDetailsDescription;
        // Set the width before the base call, which sizes and places the bubble from it.
        BubbleWidth = WideBubble;
        base.Refresh();
    }

    protected override void UpdateAlignment(Alignment alignment)
    {
        base.UpdateAlignment(alignment);
        var mine = alignment == Alignment.Right;
        // The two sides have different bubble colours, so the text colours must follow the side.
        _miniGameTitle.Color = mine ? Look.Cream : Look.Ink;
        _miniGameDescription.Color = mine ? Look.Mist : "#4A4770";
    }

    private void Play()
    {
        if (Data is not { } message)
            return;
        _signalBus.Fire(new GameSelectionSourceSignal { PlacementId = "ChatShare" });
        _displayManager.PushGeneric<GameDetailsPanel>().Setup(miniGameKey, MiniGameContext.Discover);
        var data = new Dictionary<string, object?>
        {
            ["kind"] = "ViewGame",
            ["giftKey"] = miniGameKey,
            ["relationshipId"] = "na",
        };
        // The id stays "na" for the local player's own share, and for a partner with whom no duel
        // is found.
        if (message.senderID != _localUser.velmoraID && _duels.GetRelationshipByOpponent(message.senderID) is { } duel)
            data["relationshipId"] = duel.RelationshipId;
        // With an empty sender id the key is left out rather than sent empty.
        if (message.senderID.Length > 0)
            data["otherUserID"] = message.senderID;
        _analytics.SendEvent("chat", data);
    }

    public override void Reset()
    {
        base.Reset();
        _miniGameWidget.Reset();
    }

    [Template("Injected/Widgets/Social/ChatBubbles/DeeplinkChatWidget")]
    private static Node Build()
    {
        var widget = Build<GameShareChatWidget>();
        var bubble = widget.Bubble;
        widget._miniGameTitle = bubble.Text("", TextStyle.Name, 200, 26, 286, 36).OneLine();
        // The title label must exist before the tile, which receives it. This class sets only the
        // label's colour, not its text.
        widget._miniGameWidget = DuelGameWidget.On(bubble.Put("Tile", 26, 34, 148, 148), widget._miniGameTitle);
        // At most four lines, then an ellipsis. The text area ends at 64 + 124 = 188, above the
        // button at 204.
        widget._miniGameDescription = bubble.Text("", TextStyle.Body.At(22), 200, 64, 286, 124).FromTop();
        (widget._miniGameDescription.MaxLines, widget._miniGameDescription.Ellipsis) = (4, true);
        widget._playGameButton = bubble.AddButton("Play", ButtonKind.OnBright, 26, 204, 452, 64, MaterialIconKind.Play);
        return widget.Node;
    }
}
