/*
 * Shows the duel with one chat partner as a banner. SetUp looks the duel up by opponent and hands
 * it to SetData, Refresh draws it from Data, and a click opens a popup or the summary panel
 * depending on its state.
 */
using Material.Icons;

namespace Velmora;

/// <summary>The duel with a chat partner, shown above the conversation: the game, whose turn it is, and a button to open it.</summary>
public sealed class PingPongRelationshipChatListItem : InfiniteListItem<PingPongRelationship>
{
    [Inject]
    private readonly PingPongManager _pingPongManager = null!;

    [Inject]
    private readonly DisplayManager _displayManager = null!;

    [Inject]
    private readonly SignalBus _signalBus = null!;

    private DuelGameWidget _minigameWidget = null!;
    private Label _messageLabel = null!;
    private Glyph _arrow = null!;

    /// <summary>Hidden when the two players have no duel.</summary>
    public void SetUp(string opponentId)
    {
        var duel = _pingPongManager.GetRelationshipByOpponent(opponentId);
        // Set both ways, so a banner hidden for one partner comes back for the next.
        Node.On = duel != null;
        if (duel != null)
            SetData(duel);
    }

    public override void Refresh()
    {
        // Without an opponent the banner keeps its earlier text and tile.
        if (Data is not { Opponent: not null } duel)
            return;
        var look = DuelCardLook.Of(duel.CurrentState, duel.HasAnyReward);
        (_messageLabel.Text, _messageLabel.Color, _arrow.Color) = (look.Message, look.TextTone, look.TextTone);
        // With no active game the key is null, and the widget shows its "?" tile.
        _minigameWidget.Show(duel.ActivePingPongGame?.Minigame);
    }

    protected override bool TakesClicks => true;

    protected override void OnClick()
    {
        base.OnClick();
        if (Data is not { Opponent: not null } duel)
            return;
        // Fired before the popup or panel opens, and with the chat placement, whereas OpenDuel on
        // the cards reports the list.
        _signalBus.Fire(new PingPongUpdateSourceSignal { PlacementId = PingPongCreateRelationshipPlacement.ChatPlay });
        // Only an invitation from the partner gets the popup; one the player sent, InvitePending,
        // opens the panel.
        if (duel.CurrentState == PingPongRelationship.State.Invited)
            _displayManager.OpenPopup<PvpStartGameToastPopup>().SetRelationship(duel);
        else
            _displayManager.PushGeneric<PingPongPvpSummaryPanel>().SetRelationship(duel);
    }

    public static PingPongRelationshipChatListItem On(Node node)
    {
        var banner = node.Add<PingPongRelationshipChatListItem>();
        node.AddBox(Styles.Well);
        // No title label is passed, so only the tile shows the game.
        banner._minigameWidget = DuelGameWidget.On(node.Put("Tile", 14, 12, 68, 68), null);
        banner._messageLabel = node.Text("", TextStyle.Name, 102, 28, 520, 36).OneLine();
        banner._arrow = node.Sign(MaterialIconKind.ChevronRight, Look.Gold, 640, 26, 40);
        node.Add<ClickReaction>().PressScale = 1.02f;
        return banner;
    }
}
