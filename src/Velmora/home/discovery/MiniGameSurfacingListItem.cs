/*
 * Defines the items that discovery lists create from pools: a game tile in several sizes, and a
 * promotional banner. The tile class has one template per size, and all of them go through one
 * Build helper that links the item to the MiniGameWidget inside it. The list creates an item
 * through one of the factories, and the item then draws its Data in Refresh and is emptied in
 * Reset before it serves another game. SetEditMode and DisableCreatorIcon do nothing unless a
 * subclass overrides them, so a list may call them on a banner too.
 */
using System.Numerics;

namespace Velmora;

/// <summary>One game in a discovery list.</summary>
public abstract class MiniGameSurfacingListItem : InfiniteListItem<SurfacingItemInfo>
{
    /// <summary>In edit mode a tap removes the game from the list.</summary>
    public virtual void SetEditMode(bool isEditMode) { }

    /// <summary>Hides the maker until the next reset.</summary>
    public virtual void DisableCreatorIcon() { }
}

/// <summary>The game's tile with its title.</summary>
public sealed class MiniGameSurfacingListItem_Default : MiniGameSurfacingListItem
{
    /// <summary>Width of a tile in a row and in a full list.</summary>
    public const float RowSide = 168,
        FullSide = 224;

    /// <summary>Size of a game in a short full list.</summary>
    public static readonly Vector2 PosterSize = new(342, 350);

    /// <summary>Size of a game in a row with one or two games.</summary>
    public static readonly Vector2 WideSize = new(Look.Content, 176),
        HalfSize = new(342, 176);

    /// <summary>
    /// The pool name is the path in the [Template] attribute of Build without "Injected/Widgets/".
    /// The other factories pair with their builders in the same way, so change both strings
    /// together.
    /// </summary>
    [WidgetPool("Minigame/MiniGameSurfacingListItem_Default", 6)]
    public sealed class Factory : WidgetFactory<MiniGameSurfacingListItem_Default>;

    [WidgetPool("Minigame/MiniGameSurfacingListItem_Large", 6)]
    public sealed class LargeFactory : WidgetFactory<MiniGameSurfacingListItem_Default>;

    [WidgetPool("Minigame/MiniGameSurfacingListItem_Poster", 6)]
    public sealed class PosterFactory : WidgetFactory<MiniGameSurfacingListItem_Default>;

    /// <summary>
    /// Pool sizes follow the row layout: one wide card fills a row, while half cards come in twos.
    /// </summary>
    [WidgetPool("Minigame/MiniGameSurfacingListItem_Wide", 1)]
    public sealed class WideFactory : WidgetFactory<MiniGameSurfacingListItem_Default>;

    [WidgetPool("Minigame/MiniGameSurfacingListItem_Half", 2)]
    public sealed class HalfFactory : WidgetFactory<MiniGameSurfacingListItem_Default>;

    /// <summary>
    /// Set once in Build, when the node is made, and kept while the item goes through the pool.
    /// </summary>
    private MiniGameWidget _miniGameWidget = null!;

    public MinigameDetails? _gameConfig => Data?.minigameDetails;
    public Rgba TitleColor
    {
        get => _miniGameWidget.TitleColor;
        set => _miniGameWidget.TitleColor = value;
    }

    public override void SetEditMode(bool isEditMode) => _miniGameWidget.Removable = isEditMode;

    public override void DisableCreatorIcon() => _miniGameWidget.ShowMaker = false;

    /// <summary>
    /// The record may be null when the entry has no details; the null is passed on to the widget as
    /// it is.
    /// </summary>
    public override void Refresh() => _miniGameWidget.ShowGame(_gameConfig);

    public override void Reset()
    {
        _miniGameWidget.ResetAll();
        base.Reset();
    }

    [Template("Injected/Widgets/Minigame/MiniGameSurfacingListItem_Default")]
    private static Node Build() => Build(tile => MiniGameWidget.On<MiniGameWidget>(tile, RowSide), MiniGameWidget.SizeOf(RowSide));

    [Template("Injected/Widgets/Minigame/MiniGameSurfacingListItem_Large")]
    private static Node BuildLarge() => Build(tile => MiniGameWidget.On<MiniGameWidget>(tile, FullSide), MiniGameWidget.SizeOf(FullSide));

    [Template("Injected/Widgets/Minigame/MiniGameSurfacingListItem_Poster")]
    private static Node BuildPoster() => Build(MiniGamePosterWidget.On, PosterSize);

    [Template("Injected/Widgets/Minigame/MiniGameSurfacingListItem_Wide")]
    private static Node BuildWide() => Build(MiniGameCardWidget.On, WideSize);

    [Template("Injected/Widgets/Minigame/MiniGameSurfacingListItem_Half")]
    private static Node BuildHalf() => Build(MiniGameCardWidget.On, HalfSize);

    /// <summary>
    /// The dress function decides which kind of widget goes into the button, and size must match
    /// what that widget was built for. Both come from the same constant in the builders above.
    /// </summary>
    private static Node Build(Func<Node, MiniGameWidget> dress, Vector2 size)
    {
        var node = MiniGameWidget.BuildButton(dress, size);
        // The widget sits somewhere below the button node, so it is searched for after BuildButton
        // has run dress.
        node.Add<MiniGameSurfacingListItem_Default>()._miniGameWidget = node.FindChild<MiniGameWidget>(true)!;
        return node;
    }
}

/// <summary>A wide banner that promotes a game.</summary>
public sealed class MiniGameSurfacingListItem_Banner : MiniGameSurfacingListItem
{
    public const float Width = 440,
        Height = 220;

    [WidgetPool("Minigame/MiniGameSurfacingListItem_Banner")]
    public sealed class Factory : WidgetFactory<MiniGameSurfacingListItem_Banner>;

    private GamePoster _poster = null!;

    // Without metadata there is nothing to show.
    public override void Refresh()
    {
        // Details are required as well as metadata. If either is missing the poster is left
        // untouched, and not cleared; clearing happens in Reset.
        if (Data is { minigameDetails: { } details, metadataJson: { } metadata })
            _poster.Show(details, metadata);
    }

    public override void Reset()
    {
        _poster.Clear();
        base.Reset();
    }

    [Template("Injected/Widgets/Minigame/MiniGameSurfacingListItem_Banner")]
    private static Node Build()
    {
        var node = new Node("Banner");
        node.Box.Size = new(Width, Height);
        var item = node.Add<MiniGameSurfacingListItem_Banner>();
        item._poster = GamePoster.On(node.Put("Poster", 0, 0, Width, Height));
        // The reaction is given the poster's node to scale, which keeps it apart from the item's
        // own node, whose scale PlayEntrance animates.
        node.Add<ClickReaction>().Scaled = item._poster.Node;
        return node;
    }
}
