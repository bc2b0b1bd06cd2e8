/*
 * Shows the gifts on sale as a scrolling grid and remembers the one chosen. On builds the grid
 * inside a node; OnShow fills it from GiftManager.availableGifts, and a choice goes into
 * SelectedGift and to the callback given to NotifyOnSelected. Hiding the list drops its data but
 * not SelectedGift, so the next OnShow can mark that gift again. The tiles take price and picture
 * address from their gift in Refresh and let go of the picture in Reset.
 */
using System.Numerics;

namespace Velmora;

/// <summary>Gifts to choose one from. The choice is kept while the list is hidden.</summary>
public sealed class GiftStoreList : InfiniteList<ChatGift, GiftStoreWidget>
{
    [Inject]
    private readonly GiftManager _giftManager = null!;

    private Action<ChatGift>? _gift;

    public ChatGift? SelectedGift { get; private set; }

    protected override InfiniteListItemSelectionType SelectionType => InfiniteListItemSelectionType.Single;

    /// <summary>
    /// Holds one callback: a second call replaces the first.
    /// </summary>
    public void NotifyOnSelected(Action<ChatGift> callback) => _gift = callback;

    protected override void OnShow()
    {
        base.OnShow();
        Init(
            _giftManager.availableGifts,
            gift =>
            {
                SelectedGift = gift;
                _gift?.Invoke(gift);
            }
        );
        // ChatGift defines no equality of its own, so Contains looks for the same object. Once
        // GiftManager has loaded the catalogue again its gifts are new objects, and no tile is
        // selected here.
        if (SelectedGift != null && Data!.Contains(SelectedGift))
            SelectItem(SelectedGift, animate: false);
    }

    protected override void OnHide() => ClearListData();

    /// <param name="side">Space on the left and right of the tiles.</param>
    public static GiftStoreList On(Node node, int side, int columns = 4)
    {
        var grid = node.AddScrolling<InfiniteGridLayoutGroup>();
        // Shares the width left by margins and tiles among the gaps: 650 wide with side 48 and 3
        // columns gives (650 - 96 - 498) / 2 = 28. The node must have its size already, and one
        // column would divide by zero.
        var gap = (node.Box.Size.X - 2 * side - columns * GiftStoreWidget.Width) / (columns - 1);
        (grid.cellSize, grid.spacing) = (new(GiftStoreWidget.Width, GiftStoreWidget.Height), new Vector2(gap, 12));
        (grid.constraint, grid.constraintCount) = (InfiniteGridLayoutGroup.Constraint.FixedColumnCount, columns);
        // The chosen gift is higher than its tile.
        grid.padding = new(side, side, 20, (int)Kit.ListEnd);
        var list = node.Add<GiftStoreList>();
        list.VerticalVisibilityBuffer = 20;
        return list;
    }
}

public sealed class GiftStoreWidget : InfiniteListItem<ChatGift>
{
    [WidgetPool("Social/GiftStoreWidget", 12)]
    public sealed class Factory : WidgetFactory<GiftStoreWidget>;

    public const float Width = 166,
        Height = 142;

    private const float JumpTime = 0.25f;
    private static readonly BoxStyle Chosen = Styles.Selected(Styles.PopupCell with { Fill = Look.SelectedCell, LipColor = "#3C479C" });

    private RemoteTexture _giftImage = null!;
    private Label _costLabel = null!;
    private Box _tile = null!;

    public override void Refresh()
    {
        if (Data is not { } gift)
            return;
        _costLabel.Text = gift.PriceText;
        _giftImage.TargetSize = Math.Max(_giftImage.width, _giftImage.height);
        _giftImage.url = gift.GetURL();
    }

    public override void SetSelected(bool isSelected, bool animate)
    {
        _tile.Style = isSelected ? Chosen : Styles.PopupCell;
        var picture = _giftImage.Node;
        // Stops a jump still in progress, which would otherwise compete with the values set below.
        Tweens.Kill(picture);
        picture.Angle = isSelected ? 4 : 0;
        // At rest the centre lies 52 below the tile's top, as in Build: 6 + 92 / 2. When chosen,
        // the picture rises by 12 and grows to 92 * 1.25 = 115, so its upper edge stands 17.5
        // above the tile even before the tilt.
        var (scale, place) = (isSelected ? 1.25f : 1, new Vector2(Width / 2, isSelected ? -40 : -52));
        picture.PlaceTo(place, animate ? JumpTime : 0);
        picture.ScaleTo(scale, animate ? JumpTime : 0).Ease(Ease.OutBack);
    }

    public override void Reset()
    {
        base.Reset();
        _giftImage.url = null;
    }

    [Template("Injected/Widgets/Social/GiftStoreWidget")]
    private static Node Build()
    {
        var node = new Node("Gift");
        node.Box.Size = new(Width, Height);
        var widget = node.Add<GiftStoreWidget>();
        widget._tile = node.AddBox(Styles.PopupCell);
        widget._giftImage = node.Put("Picture", (Width - 92) / 2, 6, 92, 92).Add<RemoteTexture>();
        widget._giftImage.Fit = true;
        widget._costLabel = node.Text("", TextStyle.Name.At(24), 0, 98, Width, 34, Align.Middle);
        widget._costLabel.Rich = true;
        node.Add<ClickReaction>().PressScale = 1.05f;
        return node;
    }
}
