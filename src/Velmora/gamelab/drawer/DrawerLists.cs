using System.Numerics;

namespace Velmora;

/// <summary>The lists of things to choose from in the drawer: cards with a name, three side by side.</summary>
public static class DrawerLists
{
    public const float CardHeight = 154,
        HeightOfFew = 236;
    private const float Gap = 14;

    private static readonly Vector2 Card = new((Look.Content - 2 * Gap) / 3, CardHeight);

    /// <summary>Wraps into a grid, and runs in one row while the drawer is small.</summary>
    /// <param name="top">Room above the list, which fills the rest of its panel.</param>
    public static AssetPresetList AddCards(this Node panel, float top)
    {
        var window = panel.Fill("Cards");
        window.Box.InsetMax = new(0, -top);
        var list = List(window, new(Gap, 20));
        ((InfiniteGridLayoutGroup)list.Layout).HeightOfFew = HeightOfFew;
        window.Add<DrawerModeProcessor_InfiniteGrid>();
        return list;
    }

    /// <summary>Always one row.</summary>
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

    /// <summary>Fills the list and shows which one the level has.</summary>
    public static void Offer<T>(this AssetPresetList list, IReadOnlyList<T> presets, Func<T, bool> isCurrent, Action<T> clicked)
        where T : ConfigurableMinigameAssetPreset
    {
        list.Init(presets, preset => clicked((T)preset));
        if (presets.FirstOrDefault(isCurrent) is not { } current)
            return;
        list.SelectItem(current, animate: false);
        list.SnapToItem(current);
    }

    /// <summary>Reads the icons on another thread, so that a panel opens without a hitch.</summary>
    public static void ReadIcons(this IEnumerable<ConfigurableMinigameAssetPreset> presets) =>
        _ = Sprites.Warm([.. presets.Select(preset => preset.uiIcon).OfType<string>()]);

    /// <summary>Lets the cells of a scrolling grid run in one row to the right, or wrap and run down.</summary>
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
/// Beside a scrolling list: a finger that the list has no use for moves the drawer. It goes across the list, or down from its first
/// row.
/// </summary>
public sealed class DrawerPull : Component, IBeginDrag, IDrag, IEndDrag
{
    private GameLabDrawer? _drawer;

    public void OnBeginDrag(PointerEvent e)
    {
        var (way, list) = (e.Position - e.PressPosition, Node.Get<ScrollView>()!);
        if (MathF.Abs(way.Y) <= MathF.Abs(way.X) || list.Vertical && (way.Y > 0 || list.Offset.Y > 1))
            return;
        _drawer = Node.FindParent<GameLabDrawer>();
        // It hears nothing of this finger any more.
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
