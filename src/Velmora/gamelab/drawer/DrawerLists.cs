using System.Numerics;

namespace Velmora;

/// <summary>Functions that build the lists of presets in the drawer: cards with a name, three in a row.</summary>
public static class DrawerLists
{
    public const float CardHeight = 154,
        HeightOfFew = 236;
    private const float Gap = 14;

    private static readonly Vector2 Card = new((Look.Content - 2 * Gap) / 3, CardHeight);

    /// <summary>Adds a list that is a grid, or a single row while the drawer is small.</summary>
    /// <param name="top">Space above the list, which fills the rest of the panel.</param>
    public static AssetPresetList AddCards(this Node panel, float top)
    {
        var window = panel.Fill("Cards");
        window.Box.InsetMax = new(0, -top);
        var list = List(window, new(Gap, 20));
        ((InfiniteGridLayoutGroup)list.Layout).HeightOfFew = HeightOfFew;
        window.Add<DrawerModeProcessor_InfiniteGrid>();
        return list;
    }

    /// <summary>Adds a list that is always a single row.</summary>
    public static AssetPresetList AddCardRow(this Node panel, float top)
    {
        var window = panel.Put("Cards", 0, top - 8, Look.Width, CardHeight + 40);
        var list = List(window, new(Gap, 0));
        window.Get<ScrollView>()!.RunInRow(true);
        return list;
    }

    private static AssetPresetList List(Node window, Vector2 spacing)
    {
        var list = AssetPresetList.On<AssetPresetList>(window);
        list.CurrentItemStyle = AssetPresetList.ItemStyle.SelectableText;
        list.SetSelectionType(InfiniteListItemSelectionType.Single);
        list.CalculateVisibilityHorizontal = true;
        var grid = (InfiniteGridLayoutGroup)list.Layout;
        (grid.constraint, grid.cellSize, grid.spacing) = (InfiniteGridLayoutGroup.Constraint.Flexible, Card, spacing);
        window.Add<DrawerPull>();
        return list;
    }

    /// <summary>Fills the list and marks the preset that the level uses.</summary>
    public static void Offer<T>(this AssetPresetList list, IReadOnlyList<T> presets, Func<T, bool> isCurrent, Action<T> clicked)
        where T : ConfigurableMinigameAssetPreset
    {
        list.Init(presets, preset => clicked((T)preset));
        if (presets.FirstOrDefault(isCurrent) is not { } current)
            return;
        list.SelectItem(current, animate: false);
        list.SnapToItem(current);
    }

    /// <summary>Loads the icons on another thread, so that a panel opens smoothly.</summary>
    public static void ReadIcons(this IEnumerable<ConfigurableMinigameAssetPreset> presets) =>
        _ = Sprites.Warm([.. presets.Select(preset => preset.uiIcon).OfType<string>()]);

    /// <summary>Changes a scrolling grid to a single row that scrolls to the right, or back.</summary>
    public static void RunInRow(this ScrollView scroll, bool row)
    {
        var content = scroll.Content;
        var (grid, fitter, box) = (content.Get<InfiniteGridLayoutGroup>()!, content.Get<FitContent>()!, content.Box);
        (scroll.Horizontal, scroll.Vertical) = (row, !row);
        scroll.StopGlide();
        (fitter.Width, fitter.Height) = (row, !row);
        grid.constraint = row ? InfiniteGridLayoutGroup.Constraint.FixedRowCount : InfiniteGridLayoutGroup.Constraint.Flexible;
        grid.constraintCount = 1;
        (box.AnchorMin, box.AnchorMax) = row ? (new Vector2(0, 0), new Vector2(0, 1)) : (new(0, 1), new(1, 1));
        (box.InsetMin, box.InsetMax) = (default, default);
        grid.ForceLayoutCalculations();
    }
}

/// <summary>
/// Passes vertical drags on a list to the drawer if the list has no use for them: all drags on a single row, and drags down at the top
/// of a grid.
/// </summary>
public sealed class DrawerPull : Component, IBeginDrag, IDrag, IEndDrag
{
    private GameLabDrawer? _drawer;

    public void OnBeginDrag(PointerEvent e)
    {
        var (distance, list) = (e.Position - e.PressPosition, Node.Get<ScrollView>()!);
        if (MathF.Abs(distance.Y) <= MathF.Abs(distance.X) || list.Vertical && (distance.Y > 0 || list.Offset.Y > 1))
            return;
        _drawer = Node.FindParent<GameLabDrawer>();
        // The list must ignore the rest of this drag.
        list.Enabled = _drawer == null;
        _drawer?.OnBeginDrag(e);
    }

    public void OnDrag(PointerEvent e) => _drawer?.OnDrag(e);

    public void OnEndDrag(PointerEvent e)
    {
        _drawer?.OnEndDrag(e);
        LetGo();
    }

    protected override void OnHide() => LetGo();

    private void LetGo()
    {
        if (_drawer == null)
            return;
        _drawer = null;
        Node.Get<ScrollView>()!.Enabled = true;
    }
}
