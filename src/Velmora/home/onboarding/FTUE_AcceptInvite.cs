namespace Velmora;

/// <summary>After the first round a robot has invited the player: nothing else on the page can be touched until they see it.</summary>
public sealed class FTUE_AcceptInvite : BaseConditionalOverlay
{
    private const int Order = 4;

    [Inject] private readonly ILocalUser _localUser = null!;

    private PingPongRelationshipList _list = null!;
    private Node _guide = null!, _hand = null!;
    private Label _words = null!;
    private PingPongRelationshipListItem? _item;
    private bool _told;

    public FTUE_AcceptInvite() => overlayType = OverlayTypes.FTUE_AcceptInvite;

    public override bool shouldShow =>
        base.shouldShow && _localUser.basicMinigameStats.allTime.roundCount == 1 && _displayManager.CurrentPopup == null;

    protected override void PresentOverlay()
    {
        base.PresentOverlay();
        _told = false;
        _guide.On = false;
    }

    // The invitation may still be on its way, and the list may be built anew.
    protected override void OnFrame()
    {
        if (_item is { Data: not null }) return;
        _item = _list.ListItems?.Find(item => item.Data is
        {
            Opponent.isBot: true, CurrentState: PingPongRelationship.State.Invited or PingPongRelationship.State.PlayerTurn,
        });
        if (_item is not { Data: { } duel }) return;
        _list.ScrollRect!.Offset = default;
        _list.ScrollRect.Enabled = false;
        FocusElement(_item.Node, 1);
        _item.Opened += HidePanel;
        _guide.On = true;
        _words.Text = $"{duel.Opponent!.shortenedName} wants to play you!";
        // On the card's button.
        _hand.Position = Node.ToLocal(_item.Node.ToWorld(new(70, -150)));
        if (_told) return;
        _told = true;
        ClientAnalytics.SendFtueEvent("Accept Invite", duel.ActivePingPongGame?.Minigame);
    }

    public void HidePanel() => Node.On = false;

    protected override void Reset()
    {
        base.Reset();
        if (_item != null) _item.Opened -= HidePanel;
        _item = null;
        if (_list.ScrollRect != null) _list.ScrollRect.Enabled = true;
    }

    public static FTUE_AcceptInvite On(Node page, PingPongRelationshipList list)
    {
        var node = page.Fill("FTUE_AcceptInvite");
        var step = node.Add<FTUE_AcceptInvite>();
        step._list = list;
        node.Add<CanvasLayer>().Order = Order;
        var guide = step._guide = node.Fill("Guide");
        guide.Dress(Styles.Dimmer);
        guide.Sprite("helpers/robot-pointing-right", 10, 1000, 448, 560);
        var speech = guide.Put("Speech", 344, 900, 380, 190);
        speech.Dress(Styles.Paper with { Corner = 36, Lip = 10 });
        step._words = speech.Text("", TextStyle.Head.At(42), 28, 22, 324, 92).Tone(Look.Ink).Shrink(28);
        speech.Text("Tap Accept and beat the score.", TextStyle.Label, 28, 120, 324, 40).Tone(Look.Ink).OneLine();
        step._hand = new Node("Hand", node);
        step._hand.Box.Size = new(150, 150);
        step._hand.Add<CanvasLayer>().Order = Order + 2;
        var hand = step._hand.Fill("Picture").Add<SpritePicture>();
        (hand.Key, hand.Hits) = ("hands/tap", false);
        var tap = hand.Node.Add<SimpleTweener>();
        (tap.Type, tap.Duration, tap.Loops, tap.LoopType) = (SimpleTweener.TweenType.Scale, 0.45f, -1, Loop.BackAndForth);
        (tap.FromVec3, tap.ToVec3) = (new(1, 1, 1), new(0.84f, 0.84f, 1));
        node.On = false;
        return step;
    }
}
