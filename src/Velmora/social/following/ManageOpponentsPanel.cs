/*
 * Shows blocked players and muted duels on two tabs and lets the user undo either after a
 * confirmation. OnShow asks the server for the blocked ids, while the muted duels are read
 * directly from PingPongManager. A tap on a row goes through Ask to a popup, then to the request,
 * and on success to Remove, which updates the list, the empty state and the banner. Both tabs
 * share KeptAwayList and the basic row of BlockedItem, so their row heights have to stay equal.
 */
using Material.Icons;

namespace Velmora;

/// <summary>Lists blocked players and muted duels. A tap unblocks or unmutes them.</summary>
[Screen("Social")]
public sealed class ManageOpponentsPanel : AppPanel
{
    private const float Top = 252;

    [Inject]
    private readonly ISocial _social = null!;

    [Inject]
    private readonly PingPongManager _duels = null!;

    [Inject]
    private readonly PlayerManager _playerManager = null!;

    private FromServer _blocked = null!,
        _muted = null!;
    private KeptAwayList<BlockedItem> _blockList = null!;
    private KeptAwayList<MutedDuelItem> _muteList = null!;
    private GenericTipMessageBanner _tip = null!;

    public override string AnalyticsName => "ManageOpponentsPanel";
    public override bool wantsNavBar => false;
    public override bool wantsTopBar => false;

    protected override void OnShow()
    {
        // The ids are turned into players only when the answer arrives. FromServer runs this
        // request and its waiting state, unlike the muted list below.
        _blocked.Ask(_social.GetBlockList, ids => _blockList.Init(_playerManager.Get(ids), OnClick_BlockedPlayer));
        ShowMuted();
    }

    private void ShowMuted()
    {
        // A duel without an opponent is left out, because the rows and the later lookup both work
        // by player. The list is made at once, since its count decides the empty state.
        var players = _duels.GetMutedRelationships().Select(duel => duel.Opponent).OfType<IPlayer>().ToList();
        // There is no request here, so the place is told directly that its content has arrived and
        // whether there is any.
        _muted.Arrived(players.Count > 0);
        _muteList.Init(players, OnClick_MutedPlayer);
    }

    private void OnClick_BlockedPlayer(IPlayer player) =>
        Ask(
            "Unblock Player",
            "Are you sure you want to unblock this player? They will be able to chat with you and invite you to play.",
            "Unblock",
            async () =>
            {
                // The row goes only after the call reports success. On failure it stays, and
                // TellWhyNot passes the reason on to the user.
                if (await _social.UnblockPlayer(player.velmoraID, TellWhyNot))
                    Remove(_blockList, _blocked, player, player.shortenedName + " is now unblocked");
            }
        );

    private void OnClick_MutedPlayer(IPlayer player) =>
        Ask(
            "Unmute Match",
            "Are you sure you want to unmute this match? An ongoing match will show again on the home screen.",
            "Unmute",
            async () =>
            {
                // The duel is looked up after the confirmation, as it may have ended while the
                // popup was open. With no duel left there is nothing to unmute, so the request is
                // skipped and the row is simply removed.
                var duel = _duels.GetRelationshipByOpponent(player);
                if (duel == null || await _duels.UnmuteRelationship(duel.RelationshipId, TellWhyNot))
                    Remove(_muteList, _muted, player, $"Match with {player.shortenedName} is unmuted");
            }
        );

    /// <summary>
    /// Only sends the question. The action is handed over with the signal and is meant for the
    /// confirming button, so nothing has changed when this returns.
    /// </summary>
    private void Ask(string title, string text, string yes, Action confirmed) =>
        _signalBus.Fire(new ConfirmationPopupSignal(title, text, yes, "Cancel", confirmed));

    private void TellWhyNot(Error why) => _signalBus.TellWhyNot(why);

    private void Remove<TItem>(KeptAwayList<TItem> list, FromServer place, IPlayer player, string words)
        where TItem : InfiniteListItem<IPlayer>
    {
        // The panel may have been hidden during the request. Its lists are then left alone,
        // because OnShow loads both again.
        if (!ActiveAndEnabled)
            return;
        list.RemoveItem(player);
        // Must follow the removal, since it looks at what is left: taking away the last of one row
        // gives a count of 0, and the empty message appears. A list without data counts as empty
        // too.
        place.Arrived(list.Data is { Count: > 0 });
        _tip.ShowMessage(words);
    }

    [Template]
    private static Node Build()
    {
        var page = new Node("ManageOpponentsPanel");
        page.Add<OpacityGroup>();
        page.Ground(view: FarView.Balloons);
        var panel = page.Add<ManageOpponentsPanel>();
        page.AddPageHead("Manage opponents").Clicked += () => panel._displayManager.Pop();
        (panel._blocked, panel._blockList) = List<BlockedItem>(
            "critters/panda",
            "Nobody is blocked",
            "Whoever bothers you can be blocked on their profile.",
            "Changed your mind?",
            "Tap players, and they may write to you again."
        );
        (panel._muted, panel._muteList) = List<MutedDuelItem>(
            "critters/owl",
            "No duel is muted",
            "Duels that you mute wait here, out of sight.",
            "Do you miss one?",
            "Tap it, and it is back on your home screen."
        );
        var words = page.Text("", TextStyle.Label.At(22), Look.Margin, 204, Look.Content, 36, Align.Middle).Tone(Look.Mist).OneLine();
        var tabs = page.AddTabs(Look.Margin, 126, Look.Content, ("Blocked", MaterialIconKind.Cancel), ("Muted", MaterialIconKind.BellOff));
        // Sets the first state by hand before listening to the tabs. The label and both lists must
        // exist by now, because Show writes to all of them.
        Show(true);
        // The first tab alone is enough: when it turns off, Show(false) brings up the muted duels.
        tabs.Members[0].Shown += Show;
        panel._tip = GenericTipMessageBanner.On(page.Put("Tip", Look.Margin, Look.Height - 100, Look.Content, 72));
        return page;

        void Show(bool blocked)
        {
            (panel._blocked.Node.On, panel._muted.Node.On) = (blocked, !blocked);
            words.Text = blocked
                ? "They can neither write to you nor ask you for a duel."
                : "These duels stay out of sight on your home screen.";
        }

        (FromServer Place, KeptAwayList<TItem> List) List<TItem>(string face, string head, string line, string back, string how)
            where TItem : InfiniteListItem<IPlayer>
        {
            // The headline of the empty state also serves as the name of the node. Both places
            // cover the same area, and Show turns on just one of them.
            var place = FromServer.On(
                page.Put(head, 0, Top, Look.Width, Look.Height - Top),
                face,
                head,
                line,
                rowHeight: BlockedItem.Height
            );
            // The tip banner takes up the strip from 100 to 28 units above the lower edge. A space
            // of 120 lets the last row scroll clear of it.
            var list = PlayerLists.On<KeptAwayList<TItem>, TItem>(place.Content, below: 120);
            ListClosing.On(place.Content, face, back, how);
            return (place, list);
        }
    }
}

/// <summary>
/// One list type for both kinds of row. Each row type still has its own pool, because the item type
/// is a parameter.
/// </summary>
public sealed class KeptAwayList<TItem> : InfiniteList<IPlayer, TItem>
    where TItem : InfiniteListItem<IPlayer>
{
    protected override void InitLayoutElement(IPlayer data, InfiniteLayoutElement layoutElement) =>
        layoutElement.minHeight = BlockedItem.Height;
}

public sealed class BlockedItem : InfiniteListItem<IPlayer>
{
    [WidgetPool("Social/BlockedItem", 12)]
    public sealed class Factory : WidgetFactory<BlockedItem>;

    public const float Height = 115;

    private BasicPlayerWidget _playerWidget = null!;

    public override void Refresh() => _playerWidget.player = Data;

    [Template("Injected/Widgets/Social/BlockedItem")]
    private static Node Build()
    {
        var row = Row();
        // The name may be wide here, from 131 to 551, as only the arrow at 636 follows it.
        row.Add<BlockedItem>()._playerWidget = BasicPlayerWidget.OnRow(row, 420);
        return row;
    }

    /// <summary>
    /// MutedDuelItem starts from this row as well, so a change of height, tap area or arrow affects
    /// both tabs.
    /// </summary>
    internal static Node Row()
    {
        var row = PlayerLists.Row("Player", Height);
        row.Add<ClickReaction>();
        row.Sign(MaterialIconKind.ChevronRight, Look.Mist, 636, 37, 40);
        return row;
    }
}

/// <summary>The opponent of a muted duel, with its game and whose turn it is.</summary>
public sealed class MutedDuelItem : InfiniteListItem<IPlayer>
{
    [WidgetPool("Social/MutedDuelItem", 12)]
    public sealed class Factory : WidgetFactory<MutedDuelItem>;

    [Inject]
    private readonly PingPongManager _duels = null!;

    private BasicPlayerWidget _playerWidget = null!;
    private DuelGameWidget _game = null!;
    private Label _turn = null!;

    public override void Refresh()
    {
        _playerWidget.player = Data;
        // The row is bound to a player, so its duel is looked up at each refresh. If there is
        // none, the game gets null and the turn text is cleared, which also wipes what a reused
        // row showed before.
        var duel = _duels.GetRelationshipByOpponent(Data);
        _game.Show(duel?.ShownMinigame);
        _turn.Text = duel == null ? "" : DuelCardLook.Of(duel.CurrentState, duel.HasAnyReward).Message;
    }

    [Template("Injected/Widgets/Social/MutedDuelItem")]
    private static Node Build()
    {
        var row = BlockedItem.Row();
        var item = row.Add<MutedDuelItem>();
        // The parts share one line: the name ends at 421, the turn text fills 430 to 546, the game
        // 558 to 630, and the arrow from the shared row starts at 636.
        item._playerWidget = BasicPlayerWidget.OnRow(row, 290);
        item._turn = row.Text("", TextStyle.Label, 430, 0, 116, BlockedItem.Height, Align.End).Tone(Look.Mist);
        item._game = DuelGameWidget.On(row.Put("Game", 558, 21, 72, 72), null);
        return row;
    }
}
