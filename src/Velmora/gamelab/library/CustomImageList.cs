namespace Velmora;

/// <summary>A grid of small pictures, given by their file names. Shows the player's own pictures or stock pictures of a game.</summary>
public class CustomImageList : InfiniteList<string, CustomImageListItem>
{
    public enum ItemStyle
    {
        Simple = 0,
        SelectableBorder = 5,
        SelectableBorderEdit = 6,
        SelectableFade = 10,
        SelectableCenterCheck = 11,
        RemoveIcon = 15,
        SelectableCollection = 20,
    }

    /// <summary>Space around the cells for the glow of selected pictures.</summary>
    public const int Edge = 20;

    [Inject]
    private readonly CustomImageListItem.Factory _simpleFactory = null!;

    [Inject]
    private readonly CustomImageListItem.SelectableBorderFactory _selectableBorderFactory = null!;

    [Inject]
    private readonly CustomImageListItem.SelectableBorderEditFactory _selectableBorderEditFactory = null!;

    [Inject]
    private readonly CustomImageListItem.SelectableFadeFactory _selectableFadeFactory = null!;

    [Inject]
    private readonly CustomImageListItem.SelectableCenterCheckFactory _selectableCenterCheckFactory = null!;

    [Inject]
    private readonly CustomImageListItem.RemoveIconFactory _removeIconFactory = null!;

    [Inject]
    private readonly CustomImageListItem.SelectableCollectionFactory _selectableCollectionFactory = null!;

    private InfiniteListItemSelectionType _selectionType = InfiniteListItemSelectionType.Single;
    private ItemStyle _itemStyle = ItemStyle.SelectableBorder;

    protected override InfiniteListItemSelectionType SelectionType => _selectionType;

    protected override WidgetFactory<CustomImageListItem> GetItemFactory() =>
        _itemStyle switch
        {
            ItemStyle.Simple => _simpleFactory,
            ItemStyle.SelectableBorderEdit => _selectableBorderEditFactory,
            ItemStyle.SelectableFade => _selectableFadeFactory,
            ItemStyle.SelectableCenterCheck => _selectableCenterCheckFactory,
            ItemStyle.RemoveIcon => _removeIconFactory,
            ItemStyle.SelectableCollection => _selectableCollectionFactory,
            _ => _selectableBorderFactory,
        };

    /// <summary>
    /// Clears the list after it is hidden, to free its pictures. Waits a frame, because it may be shown again with new data at once.
    /// </summary>
    protected override void OnHide() =>
        Frames.Next(() =>
        {
            if (this.Exists() && !ActiveAndEnabled)
                ClearListData();
        });

    /// <summary>Turns the node into a list with square cells.</summary>
    public static T On<T>(Node node, int columns, float gap, InfiniteListItemSelectionType selection, ItemStyle style)
        where T : CustomImageList, new()
    {
        var grid = node.AddScrolling<InfiniteGridLayoutGroup>();
        grid.constraint = InfiniteGridLayoutGroup.Constraint.FixedColumnCount;
        (grid.spacing, grid.padding) = (new(gap), new(Edge, Edge, Edge, Edge));
        var list = node.Add<T>();
        (list._selectionType, list._itemStyle) = (selection, style);
        list.Arrange(columns);
        return list;
    }

    /// <summary>Sets the number of columns. Fewer columns mean larger pictures.</summary>
    public void Arrange(int columns)
    {
        var grid = (InfiniteGridLayoutGroup)Layout;
        grid.constraintCount = columns;
        grid.cellSize = new((Node.Box.Size.X - 2 * Edge - grid.spacing.X * (columns - 1)) / columns);
    }
}
