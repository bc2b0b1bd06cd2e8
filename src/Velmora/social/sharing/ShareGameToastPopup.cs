/*
 * Offers one game to a list of players or to an invite outside the app. Build creates the sheet
 * with empty texts, and SetUp must then supply the game, because the tile, the player taps and the
 * outside button depend on it. SetUp also hands the players to ShareFriendList, which chooses the
 * number of columns from their count. ShareFriendItem in turn fits its face and name to the width
 * of its cell.
 */
using Material.Icons;

namespace Velmora;

/// <summary>Shares a game with another player or outside the app.</summary>
[Screen("Social")]
public sealed class ShareGameToastPopup : Popup
{
    private const float SheetTop = 196;
    /// <summary>
    /// Taken before duplicates, bots and blocked players are dropped, so fewer than eight may be
    /// added to the list.
    /// </summary>
    private const int RecentlyViewed = 8;

    [Inject]
    private readonly ISocial _social = null!;

    [Inject]
    private readonly PlayerManager _playerManager = null!;

    [Inject]
    private readonly PingPongManager _pingPongManager = null!;

    [Inject]
    private readonly PlayerContact _contact = null!;

    /// <summary>
    /// Tells a SetUp that has waited for a creator whether its result is still wanted.
    /// </summary>
    private readonly Latest _latest;
    private MiniGameWidget _tile = null!;
    private Label _title = null!,
        _creatorLabel = null!;
    private ShareFriendList _players = null!;
    private MinigameDetails _gameDetails = null!;
    private Popup? _previousPopup;

    public ShareGameToastPopup() => _latest = new(this);

    /// <param name="previousPopup">Opened again after this popup closes.</param>
    public async void SetUp(MinigameDetails gameDetails, Popup? previousPopup)
    {
        (_gameDetails, _previousPopup) = (gameDetails, previousPopup);
        _tile.ShowGame(gameDetails);
        _title.Text = gameDetails.ShownTitle;
        _players.Init(Friends(), Player_OnClick);
        // Create the link now, so that it is ready when the player shares.
        _ = _social.GetMinigameShareLink(gameDetails.key);
        // Begins before the early return, so that a game without a known creator also outdates a
        // refresh still running for the game before it.
        var token = _latest.Begin();
        // Stays for games that are not a player's, and when the creator is not found.
        _creatorLabel.Text = "by @" + House.Maker;
        if (!gameDetails.IsPlayerGame || _playerManager.Get(gameDetails.creatorId) is not { } creator)
            return;
        // Empty during the refresh, so a player's game does not show the house name meanwhile.
        _creatorLabel.Text = "";
        await creator.RefreshPlayer(false);
        if (!token.Stale)
            _creatorLabel.Text = "by " + creator.shortenedName;
    }

    /// <summary>Opponents first, then followed and recently viewed players, without duplicates.</summary>
    private IEnumerable<IPlayer> Friends() =>
        _pingPongManager
            .AllRelationships.Select(duel => duel.Opponent)
            .OfType<IPlayer>()
            .Concat(_playerManager.Get(_social.playerFavorites.Concat(_social.playerRecentlyViewed.Take(RecentlyViewed))))
            .DistinctBy(player => player.velmoraID)
            .Where(player => !player.isBot && !player.IsChatGeneralBlocked);

    private void Player_OnClick(IPlayer player) => _contact.Share(player, _gameDetails);

    /// <summary>
    /// Calls Close only when there is no popup to go back to; otherwise it hands over by opening
    /// that one.
    /// </summary>
    protected override void HandleDismiss()
    {
        if (_previousPopup is { } previous)
            previous.Open();
        else
            Close();
    }

    [Template]
    private static Node Build()
    {
        var popup = SheetFrame.Build<ShareGameToastPopup>(SheetTop, out var sheet);
        // Takes the same path as a dismissal, so the chevron also leads back to the previous
        // popup.
        sheet.AddIconButton(MaterialIconKind.ChevronLeft, ButtonKind.Secondary, 32, 36).Clicked += popup.HandleDismiss;
        sheet.Put("Light", 125, -236, 500, 500).Add<Lamp>().Tone = Look.Gold;
        // Stands out 112 above the sheet and ends at -112 + 240 = 128, just before the title at
        // 150.
        var tile = sheet.Put("Tile", 255, -112, 240, 240);
        tile.Angle = 3;
        popup._tile = MiniGameWidget.On<MiniGameWidget>(tile, 240, words: false);
        popup._title = sheet.Text("", TextStyle.Title, 32, 150, 686, 70, Align.Middle).Shrink(40).OneLine();
        popup._creatorLabel = sheet.Text("", TextStyle.Strong, 32, 216, 686, 36, Align.Middle).Tone(Look.Mist);
        sheet.Text("Send it to", TextStyle.Head, 32, 268, 400, 48);
        const float top = 326;
        // The height is 1424 - 196 - 326 - 16 = 886, so the list ends at 326 + 886 = 1212, which
        // is 16 above the share button at 1228.
        popup._players = ShareFriendList.On(sheet.Put("Players", 0, top, Look.Width, 1424 - SheetTop - top - 16));
        // The handler reads _gameDetails at the tap, since SetUp has not assigned it yet when the
        // sheet is built.
        sheet.AddButton("Share outside", ButtonKind.Primary, 32, 1424 - SheetTop, 686, 88, MaterialIconKind.Share).Clicked += () =>
            popup._social.SendInviteExternal(popup._gameDetails);
        return popup.Node;
    }
}

public sealed class ShareFriendList : InfiniteList<IPlayer, ShareFriendItem>
{
    /// <summary>
    /// Nine players fill three rows of three; the tenth switches to four columns.
    /// </summary>
    private const int Few = 9;
    private const float Width = 686,
        Gap = 14;

    public override void Init(
        IEnumerable<IPlayer> dataSet,
        Action<IPlayer>? onItemClicked = null,
        Action<List<IPlayer>>? onSelectionChanged = null
    )
    {
        // Runs the lazy query once, so that the count and the list shown come from the same
        // players.
        var players = dataSet.ToList();
        // Show a small number of players larger.
        var columns = players.Count <= Few ? 3 : 4;
        // The gaps are taken off before dividing: three columns give (686 - 28) / 3 = about 219
        // per cell, four give (686 - 42) / 4 = 161.
        var grid = (InfiniteGridLayoutGroup)Layout;
        (grid.constraintCount, grid.cellSize) = (columns, new((Width - (columns - 1) * Gap) / columns, ShareFriendItem.Height));
        base.Init(players, onItemClicked, onSelectionChanged);
    }

    public static ShareFriendList On(Node place)
    {
        var window = place.Fill("List");
        var grid = window.AddScrolling<InfiniteGridLayoutGroup>();
        (grid.constraint, grid.spacing) = (InfiniteGridLayoutGroup.Constraint.FixedColumnCount, new(Gap, 16));
        (grid.padding, grid.FillsRows) = (new(32, 32, 4, 30), true);
        var list = window.Add<ShareFriendList>();
        // Placed beside the scrolling window and not inside it, so the grid does not treat it as a
        // cell.
        list.NoItemsGroup = place.Put("Nobody", 0, 0, place.Box.Size.X, place.Box.Size.Y * 0.84f);
        list.NoItemsGroup.AddEmpty("critters/owl", "Nobody here yet", "Players you duel with and follow stand here.");
        return list;
    }
}

public sealed class ShareFriendItem : InfiniteListItem<IPlayer>
{
    [WidgetPool("Social/ShareFriendItem", 12)]
    public sealed class Factory : WidgetFactory<ShareFriendItem>;

    public const float Height = 252;
    private const float Face = 137;

    private BasicPlayerWidget _playerWidget = null!;
    private Node _name = null!;

    public override void Refresh() => _playerWidget.player = Data;

    /// <summary>
    /// Build lays the item out for a narrow cell, so the layout is also done on show, without
    /// waiting for a resize.
    /// </summary>
    protected override void OnShow() => OnResize();

    protected override void OnResize()
    {
        // Scale the whole face: its ring and signs are drawn for this size.
        var width = Node.Box.CurrentSize.X;
        var face = _playerWidget.Node;
        // The limit of 200 separates the two cell widths. At 161 the face starts at (161 - 137) /
        // 2 = 12 with scale 1; at about 219 it starts near 41 with scale 1.2, and the name moves
        // down from 184 to 194 to make room.
        face.At((width - Face) / 2, 30, Face, Face);
        face.Scale = new(width > 200 ? 1.2f : 1);
        _name.At(8, width > 200 ? 194 : 184, width - 16, 44);
    }

    [Template("Injected/Widgets/Social/ShareFriendItem")]
    private static Node Build()
    {
        var node = new Node("Friend");
        // 161 is the cell width with four columns; OnResize adapts the content to wider cells.
        node.Box.Size = new(161, Height);
        node.AddBox(Styles.PopupCell);
        var item = node.Add<ShareFriendItem>();
        var name = node.Text("", TextStyle.Name.At(26), 8, 184, 145, 44, Align.Middle).Shrink(20).OneLine();
        (item._name, item._playerWidget) = (name.Node, BasicPlayerWidget.On(node.Put("Face", 12, 30, Face, Face), name));
        node.Add<ClickReaction>();
        return node;
    }
}
