/*
 * Leads the player from the first round to a duel with a robot. OnFrame searches the list until a
 * suitable item appears, then locks scrolling, points to the item and shows the text. Opening the
 * item or tapping "Later" hides the panel, and Reset undoes the lock and the subscription. On
 * supplies the list that all of this needs.
 */
namespace Velmora;

/// <summary>After the first round: points to the invitation from a robot.</summary>
public sealed class FTUE_AcceptInvite : GuidedStep
{
    private PingPongRelationshipList _list = null!;
    private PingPongRelationshipListItem? _item;
    /// <summary>
    /// Limits the analytics event to one per presentation, although OnFrame may point to a new item
    /// after a rebuild.
    /// </summary>
    private bool _told;

    public FTUE_AcceptInvite() => overlayType = OverlayTypes.FTUE_AcceptInvite;

    public override bool shouldShow => base.shouldShow && Rounds == 1;

    protected override void OnCreate()
    {
        base.OnCreate();
        Other.Clicked += HidePanel;
    }

    protected override void PresentOverlay()
    {
        base.PresentOverlay();
        _told = false;
    }

    // The invitation may still be loading, and the list may be rebuilt.
    protected override void OnFrame()
    {
        // An item that has lost its data no longer shows the duel, so the search starts again.
        if (_item is { Data: not null } || !IsFree)
            return;
        _item = _list.ListItems?.Find(item =>
            item.Data is { Opponent.isBot: true, CurrentState: PingPongRelationship.State.Invited or PingPongRelationship.State.PlayerTurn }
        );
        if (_item is not { Data: { } duel })
            return;
        _list.ScrollRect!.Offset = default;
        // Scrolling would move the item away from the hand. Reset enables it again.
        _list.ScrollRect.Enabled = false;
        _item.Opened += HidePanel;
        PointAt(_item.Node, 70, -150);
        Say($"{duel.Opponent!.shortenedName} wants to play you!", "Accept, and beat the score.", other: "Later");
        if (_told)
            return;
        _told = true;
        ClientAnalytics.SendFtueEvent("Accept Invite", duel.ActivePingPongGame?.Minigame);
    }

    protected override void Reset()
    {
        base.Reset();
        if (_item != null)
            _item.Opened -= HidePanel;
        _item = null;
        if (_list.ScrollRect != null)
            _list.ScrollRect.Enabled = true;
    }

    public static void On(Node page, PingPongRelationshipList list) => On<FTUE_AcceptInvite>(page)._list = list;
}
