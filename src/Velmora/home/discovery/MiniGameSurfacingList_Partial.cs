/*
 * Shows the first games of a list as one row and decides what ends it: a "See all" link, a button
 * to create a game, or nothing. It asks for one game more than it shows, and OnListDataLoaded
 * trims the surplus, sets the cell size through Arrange and then hands the rest to the base class.
 * _cards carries the chosen form from Arrange to InstantiateListItem, which picks the matching
 * pool.
 */
namespace Velmora;

/// <summary>A row of game tiles. If there are more games than fit, a button opens the full list.</summary>
public sealed class MiniGameSurfacingList_Partial : MinigameSurfacingList_Simple
{
    [WidgetPool("Minigame/MiniGameSurfacingGrid", 6)]
    public sealed class Factory : WidgetFactory<MiniGameSurfacingList_Partial>;

    private const float TileGap = 28,
        CardGap = 16;

    [Inject]
    private readonly MiniGameSurfacingListItem_Default.Factory _defaultItemFactory = null!;

    [Inject]
    private readonly MiniGameSurfacingListItem_Default.WideFactory _wideItemFactory = null!;

    [Inject]
    private readonly MiniGameSurfacingListItem_Default.HalfFactory _halfItemFactory = null!;

    private ClickReaction _seeAllButton = null!;
    private Action<MiniGameSurfacingList_Partial>? _seeAllCallback;
    /// <summary>
    /// Height of the row above its tiles, measured once in Build and used to work out the height
    /// again for other cell sizes.
    /// </summary>
    private float _head;
    /// <summary>
    /// Number of games shown as wide cards, 1 or 2; 0 means tiles.
    /// </summary>
    private int _cards;

    // Request one more than is shown, to find out whether there are more.
    protected override int Wanted => ListData!.pageSize + 1;

    public void SetSeeAllCallback(Action<MiniGameSurfacingList_Partial>? callback) => _seeAllCallback = callback;

    protected override MiniGameSurfacingListItem InstantiateListItem(Node parent, DataElement dataElement) =>
        (
            _cards switch
            {
                1 => _wideItemFactory,
                2 => _halfItemFactory,
                _ => (WidgetFactory<MiniGameSurfacingListItem_Default>)_defaultItemFactory,
            }
        ).Create(parent);

    // One or two games are shown as wide cards, more as tiles.
    private void Arrange(List<SurfacingItemInfo> data, bool asTiles)
    {
        // The player's own games stay tiles even when there are one or two, because the create
        // button beside them has the size of a tile. An empty list gives 0 as well.
        _cards = asTiles || data.Count > 2 ? 0 : data.Count;
        var grid = (InfiniteGridLayoutGroup)Layout;
        const float side = MiniGameSurfacingListItem_Default.RowSide;
        // One title that needs a second line makes the whole row taller, as the grid has a single
        // cell size.
        var tile = MiniGameWidget.SizeOf(side, data.Any(item => MiniGameWidget.NeedsSecondLine(item.minigameDetails!, side)));
        grid.cellSize = _cards switch
        {
            1 => MiniGameSurfacingListItem_Default.WideSize,
            2 => MiniGameSurfacingListItem_Default.HalfSize,
            _ => tile,
        };
        grid.spacing = new(_cards > 0 ? CardGap : TileGap, 0);
        Node.Box.Height = _head + grid.cellSize.Y;
    }

    protected override void OnListDataLoaded(List<SurfacingItemInfo> data, bool complete)
    {
        var max = ListData!.pageSize;
        // With a page size of 8, nine games mean that more exist, and so does an incomplete answer
        // of any length. This is worked out before the surplus is removed, which would hide it.
        var exceedsMax = data.Count > max || !complete;
        if (data.Count > max)
            data.RemoveRange(max, data.Count - max);
        var own = ListData.listType == MinigameSurfacingListType.MyCreations && !exceedsMax;
        // The player's own games end with a button to create one. If there is no room for it, the full list has it.
        _seeAllButton.Node.On = exceedsMax || own && data.Count == max;
        // Must come before the base call, so that items are created from the pool that fits
        // _cards.
        Arrange(data, asTiles: own);
        base.OnListDataLoaded(data, complete);
        // For own games and a page size of 8, seven games leave room for the button; eight turn on
        // "See all" instead.
        PlaceCreateButton(own && data.Count < max);
    }

    public override void Reset()
    {
        base.Reset();
        // Drops the last owner's callback before the pooled row is used elsewhere.
        _seeAllCallback = null;
    }

    [Template("Injected/Widgets/Minigame/MiniGameSurfacingGrid")]
    private static Node Build()
    {
        const float side = MiniGameSurfacingListItem_Default.RowSide;
        var row = Build<MiniGameSurfacingList_Partial>(MiniGameWidget.SizeOf(side), TileGap);
        var list = row.Get<MiniGameSurfacingList_Partial>()!;
        list._head = row.Box.Size.Y - MiniGameWidget.SizeOf(side).Y;
        list._createGameButton = CreateGameButton.On(list.Layout.Node, side, GameLabCreateStartLocation.GameSelectorPanel);
        list._seeAllButton = row.AddLink("See all", Look.Width - Look.Margin, -8);
        // Attached once per row; it reads the callback at the time of the tap, so
        // SetSeeAllCallback can change it freely.
        list._seeAllButton.Clicked += () => list._seeAllCallback?.Invoke(list);
        return row;
    }
}
