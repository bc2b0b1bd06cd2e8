/*
 * Provides two kinds of discovery row, one of game tiles and one of banners, on top of a shared
 * simple row. Each names its item pool and passes its cell size and gap to the inherited Build.
 * The tile row also asks for one game too many, and uses the surplus to decide whether its link to
 * the full list is shown.
 */
namespace Velmora;

/// <summary>A row of game tiles. When there are more than fit, its button leads to all of them.</summary>
public sealed class MiniGameSurfacingList_Partial : MinigameSurfacingList_Simple
{
    [WidgetPool("Minigame/MiniGameSurfacingGrid", 6)]
    public sealed class Factory : WidgetFactory<MiniGameSurfacingList_Partial>;

    [Inject] private readonly MiniGameSurfacingListItem_Default.Factory _defaultItemFactory = null!;

    private ClickReaction _seeAllButton = null!;
    private Action<MiniGameSurfacingList_Partial>? _seeAllCallback;

    // One more than shown tells whether more exist.
    protected override int Wanted => ListData!.pageSize + 1;

    public void SetSeeAllCallback(Action<MiniGameSurfacingList_Partial>? callback) => _seeAllCallback = callback;

    protected override MiniGameSurfacingListItem InstantiateListItem(Node parent, DataElement dataElement) => _defaultItemFactory.Create(parent);

    /// <summary>
    /// Works on FullData in place, so the row shows at most pageSize games.
    /// </summary>
    protected override void OnListDataLoaded(bool complete)
    {
        var most = ListData!.pageSize;
        // Has to be read before the trimming below. With a page size of 8, a ninth game or an
        // incomplete answer turns the link on.
        _seeAllButton.Node.On = FullData.Count > most || !complete;
        if (FullData.Count > most) FullData.RemoveRange(most, FullData.Count - most);
    }

    public override void Reset()
    {
        base.Reset();
        // A pooled row must not call back to the screen that used it last.
        _seeAllCallback = null;
    }

    [Template("Injected/Widgets/Minigame/MiniGameSurfacingGrid")]
    private static Node Build()
    {
        const float side = MiniGameSurfacingListItem_Default.RowSide;
        // The extra 66 hold the words under the picture: the maker's line starts 38 below it and
        // is 28 high.
        var row = Build<MiniGameSurfacingList_Partial>(side, side + 66, 28);
        var list = row.Get<MiniGameSurfacingList_Partial>()!;
        list._seeAllButton = row.AddLink("See all", Look.Width - Look.Margin, -8);
        // Looks up the callback when tapped, so this one handler serves all later owners of the
        // row.
        list._seeAllButton.Clicked += () => list._seeAllCallback?.Invoke(list);
        return row;
    }
}

/// <summary>A row of wide pictures that promote games.</summary>
public sealed class MiniGameSurfacingList_Banner : MinigameSurfacingList_Simple
{
    [WidgetPool("Minigame/MiniGameSurfacingList_Banner", 1)]
    public sealed class Factory : WidgetFactory<MiniGameSurfacingList_Banner>;

    [Inject] private readonly MiniGameSurfacingListItem_Banner.Factory _bannerItemFactory = null!;

    protected override MiniGameSurfacingListItem InstantiateListItem(Node parent, DataElement dataElement) => _bannerItemFactory.Create(parent);

    [Template("Injected/Widgets/Minigame/MiniGameSurfacingList_Banner")]
    private static Node Build() => Build<MiniGameSurfacingList_Banner>(MiniGameSurfacingListItem_Banner.Width, MiniGameSurfacingListItem_Banner.Height, 16);
}
