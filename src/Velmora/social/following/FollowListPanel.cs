/*
 * Shows who follows a player or whom that player follows, with the total in the head. Init stores
 * the player and the kind of list, and Ask requests the ids through FromServer, then fills the
 * count and the rows. Ask runs from OnShow and also from Init if the panel is already active, so
 * the two may come in either order. Each row shows a player with a follow button, and the local
 * player's own row gets a different look.
 */
using Material.Icons;

namespace Velmora;

/// <summary>Lists the followers of a player, or the players that they follow.</summary>
[Screen("Social")]
public sealed class FollowListPanel : AppPanel
{
    private const float Top = 126;

    [Inject]
    private readonly ISocial _social = null!;

    [Inject]
    private readonly PlayerManager _playerManager = null!;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    private BasicPlayerWidget _playerWidget = null!;
    private Label _titleLabel = null!,
        _countLabel = null!;
    private FromServer _answer = null!;
    private FollowList _list = null!;
    private IPlayer? _player;
    private FollowListType _listType;

    public override string AnalyticsName => "FollowListPanel";
    public override bool wantsNavBar => false;
    public override bool wantsTopBar => false;

    public void Init(string playerId, FollowListType listType)
    {
        (_player, _listType) = (playerId == _localUser.velmoraID ? _localUser : _playerManager.Get(playerId), listType);
        // On a hidden panel Init only stores its values, and OnShow asks later. On a visible one
        // nothing else would start the request.
        if (ActiveAndEnabled)
            Ask();
    }

    protected override void OnShow() => Ask();

    private void Ask()
    {
        // OnShow may run before Init has chosen a player. Nothing is asked then, and Init does it
        // once the player is known.
        if (_player is not { } player)
            return;
        // The answer arrives later, when another Init may have replaced the fields. The local
        // copies keep the count with the player and the kind that were asked for.
        var type = _listType;
        _playerWidget.player = player;
        _titleLabel.Text = type == FollowListType.FOLLOWING ? "Following" : "Followers";
        // Clears the old total, so that it does not stand beside the new name while the answer is
        // on its way.
        _countLabel.Text = "";
        _answer.Ask(
            () => _social.GetSocialList(player.velmoraID, type),
            ids =>
            {
                // The length of the answer also becomes the player's own counter, so other readers
                // of this object see the same total as this panel.
                if (type == FollowListType.FOLLOWING)
                    player.following = ids.Count;
                else
                    player.followers = ids.Count;
                _countLabel.Text = $"{ids.Count}";
                // Ids for which PlayerOf returns null get no row, since OfType drops nulls. The
                // label counts ids, not rows: 12 ids with one unresolved give "12" above 11 rows.
                _list.Init(ids.Select(PlayerOf).OfType<IPlayer>(), shown => _displayManager.ShowProfile(shown));
            },
            about: (player.velmoraID, type)
        );
    }

    private IPlayer? PlayerOf(string id) => id == _localUser.velmoraID ? _localUser : _playerManager.Get(id);

    [Template]
    private static Node Build()
    {
        var page = new Node("FollowListPanel");
        page.Add<OpacityGroup>();
        page.Ground(view: FarView.Balloons);
        var panel = page.Add<FollowListPanel>();
        panel._answer = FromServer.On(
            page.Put("List", 0, Top, Look.Width, Look.Height - Top),
            "critters/bear",
            "Nobody here yet",
            "Play a duel: that is how people meet.",
            rowHeight: FollowListItem.Height
        );
        // The list lives inside the content node of the answer, so FromServer.On has to come
        // first.
        panel._list = PlayerLists.On<FollowList, FollowListItem>(panel._answer.Content);
        ListClosing.On(panel._answer.Content, "critters/bear", "Who comes next?", "Play a duel: that is how people meet.");
        page.AddIconButton(MaterialIconKind.ChevronLeft, ButtonKind.Secondary, Look.Margin, 24).Clicked += () =>
            panel._displayManager.Pop();
        var name = page.Text("", TextStyle.Label.At(22), 230, 70, 380, 30).Tone(Look.Mist).OneLine();
        var face = page.Put("Player", 117, 16, 88, 88);
        panel._playerWidget = BasicPlayerWidget.On(face, name);
        // The pattern also covers a missing player. A tap on the local player's own face does
        // nothing.
        face.Add<ClickReaction>().Clicked += () =>
        {
            if (panel._player is { isLocalPlayer: false } player)
                panel._displayManager.ShowProfileCard(player);
        };
        panel._titleLabel = page.Text("", TextStyle.SmallTitle.At(46), 230, 20, 380, 50).OneLine();
        panel._countLabel = page.Text("", TextStyle.BigNumber, 545, 30, 180, 60, Align.End).Tone(Look.Gold);
        return page;
    }
}

public sealed class FollowList : InfiniteList<IPlayer, FollowListItem>
{
    protected override void InitLayoutElement(IPlayer data, InfiniteLayoutElement layoutElement) =>
        layoutElement.minHeight = FollowListItem.Height;
}

public sealed class FollowListItem : InfiniteListItem<IPlayer>
{
    [WidgetPool("Social/FollowListItem", 12)]
    public sealed class Factory : WidgetFactory<FollowListItem>;

    public const float Height = 115;

    private Box _ground = null!;
    private BasicPlayerWidget _playerWidget = null!;
    private FollowButton _followToggle = null!;

    public override void Refresh()
    {
        _playerWidget.player = Data;
        _followToggle.Player = Data;
        // Both styles are set on every refresh, because a reused row may have shown the local
        // player before. Data must be bound by the time this runs.
        _ground.Style = Data!.isLocalPlayer ? Styles.OwnRow : Styles.Row;
    }

    [Template("Injected/Widgets/Social/FollowListItem")]
    private static Node Build()
    {
        var row = PlayerLists.Row("Player", Height);
        row.Add<ClickReaction>();
        var item = row.Add<FollowListItem>();
        item._ground = row.Get<Box>()!;
        // With a height of 115 the picture is 85 wide and the name runs from 131 to 451, which
        // leaves 11 units before the follow button at 462.
        item._playerWidget = BasicPlayerWidget.OnRow(row, 320);
        item._followToggle = FollowButton.On(row, 462, 21, 220, 25);
        return row;
    }
}
