/*
 * Offers a set of colours in one of three cell styles and keeps the current colour among them. On
 * copies the colours into ColorOptions, and Init appends the current one if it is missing, then
 * selects it. The list remembers what it appended and takes it out again at the next Init or at
 * Reset, so the set doesn't grow. A colour with all channels 0 stands for none. Reset also returns
 * to the rounded style, so a reused list needs SetItemStyle again.
 */
namespace Velmora;

/// <summary>A picker for a set of colours. The current colour is always marked; it is added if the set lacks it.</summary>
public sealed class ColorList : InfiniteList<Rgba, ColorListItem>
{
    public enum ItemStyle
    {
        RoundedRect = 0,
        RoundedRect_GLDrawer = 1,
        Circle = 5,
    }

    [Inject]
    private readonly ColorListItem.Factory_RoundedRect _roundedRectFactory = null!;

    [Inject]
    private readonly ColorListItem.Factory_RoundedRect_GLDrawer _roundedRectGLDrawerFactory = null!;

    [Inject]
    private readonly ColorListItem.Factory_Circle _circleFactory = null!;

    private ItemStyle _itemStyle;
    /// <summary>
    /// The colour that Init appended to ColorOptions; the default value while there is none.
    /// </summary>
    private Rgba _addedColor;

    public List<Rgba> ColorOptions { get; private set; } = [];

    protected override InfiniteListItemSelectionType SelectionType => InfiniteListItemSelectionType.Single;

    public ColorList SetItemStyle(ItemStyle style)
    {
        _itemStyle = style;
        return this;
    }

    /// <param name="selectedColor">The current colour; all channels 0 for none.</param>
    /// <param name="selectionCallback">Receives each picked colour, and at once the current one.</param>
    public void Init(Rgba selectedColor, Action<Rgba> selectionCallback)
    {
        // Must come before the search. With options A and B, Init(C) gives A, B, C; a following
        // Init(B) first removes C and then finds B, which leaves A, B.
        ForgetAddedColor();
        if (selectedColor != default)
        {
            var known = ColorOptions.FindIndex(option => option == selectedColor);
            if (known >= 0)
                selectedColor = ColorOptions[known];
            else
                ColorOptions.Add(_addedColor = selectedColor);
        }
        // An empty selection reaches the callback as the default colour, because FirstOrDefault
        // has nothing else to return.
        Init(ColorOptions, null, selected => selectionCallback(selected.FirstOrDefault()));
        // Selecting comes after the list is filled, since the colour must be one of its entries.
        // Without a current colour, nothing is selected here.
        if (selectedColor != default)
            SelectItem(selectedColor, animate: false);
    }

    /// <summary>
    /// Remove deletes the first equal colour. That is the appended one, because Init appends only
    /// when no equal colour exists. A second call changes nothing.
    /// </summary>
    private void ForgetAddedColor()
    {
        if (_addedColor != default)
            ColorOptions.Remove(_addedColor);
        _addedColor = default;
    }

    /// <summary>
    /// RoundedRect and values without a case of their own use the rounded factory.
    /// </summary>
    protected override WidgetFactory<ColorListItem> GetItemFactory() =>
        _itemStyle switch
        {
            ItemStyle.Circle => _circleFactory,
            ItemStyle.RoundedRect_GLDrawer => _roundedRectGLDrawerFactory,
            _ => _roundedRectFactory,
        };

    public override void Reset()
    {
        ForgetAddedColor();
        _itemStyle = ItemStyle.RoundedRect;
        base.Reset();
        ClearListData();
    }

    /// <summary>Adds a picker for these colours to the node.</summary>
    public static ColorList On(Node node, IEnumerable<Rgba> colors)
    {
        PickerCell.Grid(node);
        var list = node.Add<ColorList>();
        // A copy, so that appending and removing the current colour doesn't change the caller's
        // collection.
        list.ColorOptions = [.. colors];
        return list;
    }
}

public sealed class ColorListItem : PickerItem<Rgba>
{
    private const string Templates = "Injected/Widgets/ModPanel/ColorListItem";

    [WidgetPool("ModPanel/ColorListItem")]
    public sealed class Factory_RoundedRect : WidgetFactory<ColorListItem>;

    [WidgetPool("ModPanel/ColorListItem_GLDrawer")]
    public sealed class Factory_RoundedRect_GLDrawer : WidgetFactory<ColorListItem>;

    [WidgetPool("ModPanel/ColorListItem_Circle")]
    public sealed class Factory_Circle : WidgetFactory<ColorListItem>;

    private Box _colorTarget = null!;

    /// <summary>
    /// Sets the shaded lip colour for all templates, but only the drawer's style defines a lip.
    /// </summary>
    public override void Refresh() => _colorTarget.Style = _colorTarget.Style with { Fill = Data, LipColor = RaisedButton.Shade(Data) };

    [Template(Templates)]
    private static Node BuildRounded() => Build(10, PickerCell.FaceCorner);

    /// <summary>The whole cell has the colour.</summary>
    [Template(Templates + "_GLDrawer")]
    private static Node BuildForDrawer()
    {
        // Margin 0 and the stretched face let the colour reach the edges of the cell; the other
        // two templates leave a margin of 10 or 12.
        var node = InCell<ColorListItem>(0, out var item, out var face);
        face.Box.Stretch();
        item._colorTarget = face.AddBox(
            new BoxStyle
            {
                Corner = PickerCell.Corner,
                Lip = 9,
                TopLight = 3,
                TopLightAlpha = 0.4f,
            }
        );
        item._colorTarget.Hits = false;
        return node;
    }

    [Template(Templates + "_Circle")]
    private static Node BuildCircle() => Build(12, PickerCell.Side);

    private static Node Build(float margin, float corner)
    {
        var node = InCell<ColorListItem>(margin, out var item, out var face);
        item._colorTarget = face.AddBox(new BoxStyle { Corner = corner });
        item._colorTarget.Hits = false;
        return node;
    }
}
