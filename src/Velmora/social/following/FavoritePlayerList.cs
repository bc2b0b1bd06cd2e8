/*
 * Shows followed players as a scrolling list whose rows offer chat, a duel and, after a swipe,
 * unfollowing. The static On builds the scrolling window, the list in it, the closing hint and the
 * message for an empty list. While the list is shown it listens to ISocial and rereads the
 * favorites on each update. A row never removes itself: it only tells ISocial to drop the player,
 * and the list changes when the update event leads to Refresh.
 */
using Material.Icons;

namespace Velmora;

/// <summary>The players that the local player follows, with buttons to play and chat.</summary>
public sealed class FavoritePlayerList : InfiniteList<IPlayer, FavoritePlayerWidget>
{
    [Inject]
    private readonly PlayerManager _playerManager = null!;

    [Inject]
    private readonly ISocial _social = null!;

    [Inject]
    private readonly DisplayManager _displayManager = null!;

    protected override void InitLayoutElement(IPlayer data, InfiniteLayoutElement layoutElement) =>
        layoutElement.minHeight = FavoritePlayerWidget.Height;

    protected override void OnShow()
    {
        base.OnShow();
        // Updates that come while the list is hidden are missed, so the favorites are also read
        // once on every show. OnHide must remove this same handler, or repeated shows would stack
        // up handlers.
        _social.OnFavoritesUpdated += Refresh;
        Refresh();
    }

    protected override void OnHide()
    {
        _social.OnFavoritesUpdated -= Refresh;
        base.OnHide();
    }

    private void Refresh()
    {
        // The copy gives a fixed list to compare and to show. The comparison depends on order: A,
        // B against B, A counts as a change and starts the list again. Before the first Init, Data
        // is null, which also differs from true, so even an empty result reaches Init.
        var players = _playerManager.Get(_social.playerFavorites).ToList();
        // If nothing has changed, keep the scroll position.
        if (Data?.SequenceEqual(players) != true)
            Init(players, _displayManager.ShowProfileCard);
    }

    /// <param name="place">A node with the size of the list.</param>
    public static void On(Node place)
    {
        var (width, height) = (place.Box.Size.X, place.Box.Size.Y);
        var window = place.Put("List", 0, 0, width, height);
        var list = PlayerLists.On<FavoritePlayerList, FavoritePlayerWidget>(window, below: 150);
        ListClosing.On(
            window,
            "critters/bear",
            "Who else plays well?",
            "Tap the star of players you like.",
            "Meet players",
            () => list._displayManager.PushGeneric<BrowserPanel>()
        );
        list.NoItemsGroup = place.Put("Nobody", 0, 0, width, height * 0.84f);
        list
            .NoItemsGroup.AddEmpty(
                "critters/bear",
                "You follow nobody yet",
                "Tap the star of players you like: they wait for you here.",
                "Meet players",
                height: height
            )!
            .Clicked += () => list._displayManager.PushGeneric<BrowserPanel>();
    }
}

/// <summary>A followed player. Swipe the row to the left to unfollow.</summary>
public sealed class FavoritePlayerWidget : InfiniteListItem<IPlayer>
{
    [WidgetPool("Social/FavoritePlayerWidget", 10)]
    public sealed class Factory : WidgetFactory<FavoritePlayerWidget>;

    public const float Height = 120;
    private const float Option = 150;

    [Inject]
    private readonly ISocial _social = null!;

    [Inject]
    private readonly PlayerContact _contact = null!;

    private BasicPlayerWidget _playerWidget = null!;
    private BadgedChatButton _chatBadge = null!;
    private ChallengeButton _playButton = null!;
    private SlideRow _slideRow = null!;

    public override void Refresh()
    {
        _playerWidget.player = Data;
        _chatBadge.RepresentedPlayer = Data;
        _playButton.Player = Data;
        // Data is read when the row is swiped, not when this is set up, so a reused row unfollows
        // the player that it shows at that moment.
        _slideRow.Init(() =>
        {
            if (Data is { } player)
                _social.RemoveFavoritePlayerId(player.velmoraID);
        });
    }

    [Template("Injected/Widgets/Social/FavoritePlayerWidget")]
    private static Node Build()
    {
        var node = new Node("Player");
        node.Box.Size = new(Look.Content, Height);
        node.AddBox(Styles.Row with { Fill = Look.Coral });
        node.Add<Mask>().Corner = Styles.Row.Corner;
        var item = node.Add<FavoritePlayerWidget>();
        // The option fills the last 150 units of the row and is put in before the face, which
        // covers it until the face slides away.
        var option = node.Put("Unfollow", Look.Content - Option, 0, Option, Height);
        option.Add<TapArea>();
        option.Sign(MaterialIconKind.StarOff, Look.Ink, 53, 20, 44);
        option.Text("Unfollow", TextStyle.SmallButton.At(21), 0, 68, Option, 32, Align.Middle).Tone(Look.Ink);

        // Slightly wider than the row, so that the red option below does not shine through at the edge.
        var face = node.Put("Face", 0, 0, Look.Content, Height);
        face.Put("Ground", -2, -2, Look.Content + 4, Height + 4).AddBox(Styles.Row);
        // The face must have its size by now, because OnRow derives the layout from it: a height
        // of 120 gives a picture of 90, and the name runs from 136 to 416, just short of the chat
        // button at 440.
        item._playerWidget = BasicPlayerWidget.OnRow(face, 280);
        var chat = face.AddIconButton(MaterialIconKind.Chat, ButtonKind.Secondary, 440, 24);
        chat.Clicked += () => item._contact.Chat(item.Data);
        ChatLock.On(chat);
        item._chatBadge = BadgedChatButton.On(chat.Node, 48, -8);
        item._playButton = ChallengeButton.On(
            face.AddButton("Play", ButtonKind.Positive, 528, 24, 152),
            PingPongCreateRelationshipPlacement.BrowsePlayersFavorite
        );
        item._slideRow = SlideRow.On(node, face, option.Add<ClickReaction>());
        return node;
    }
}
