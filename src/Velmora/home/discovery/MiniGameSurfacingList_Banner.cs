/*
 * Supplies banner items and banner measurements to the simple row it derives from, which does the
 * loading and layout.
 */
namespace Velmora;

/// <summary>A row of wide banners that promote games.</summary>
public sealed class MiniGameSurfacingList_Banner : MinigameSurfacingList_Simple
{
    [WidgetPool("Minigame/MiniGameSurfacingList_Banner", 1)]
    public sealed class Factory : WidgetFactory<MiniGameSurfacingList_Banner>;

    [Inject]
    private readonly MiniGameSurfacingListItem_Banner.Factory _bannerItemFactory = null!;

    /// <summary>
    /// Ignores the data element, as banners come in a single form.
    /// </summary>
    protected override MiniGameSurfacingListItem InstantiateListItem(Node parent, DataElement dataElement) =>
        _bannerItemFactory.Create(parent);

    /// <summary>
    /// The cell is exactly one banner, 440 by 220, with a gap of 16.
    /// </summary>
    [Template("Injected/Widgets/Minigame/MiniGameSurfacingList_Banner")]
    private static Node Build() =>
        Build<MiniGameSurfacingList_Banner>(new(MiniGameSurfacingListItem_Banner.Width, MiniGameSurfacingListItem_Banner.Height), 16);
}
