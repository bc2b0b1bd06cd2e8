/*
 * Shows twelve fixed colours in a grid and passes the chosen one to the setter. InitControlValue
 * gives the list the current colour and a callback, and the callback drops reports that are not a
 * change. It calls the setter directly instead of SetPropertyValue, so ProcessConfig is not called
 * from here.
 */
namespace Velmora;

/// <summary>Edits a colour.</summary>
public sealed class ConfigurableAssetPropertyControl_ColorDropdown : ConfigurableAssetPropertyControl<Rgba>
{
    [WidgetPool("GameLab/PropertyControl_ColorDropdown", 1)]
    public sealed class Factory : WidgetFactory<ConfigurableAssetPropertyControl_ColorDropdown>;

    private const int Columns = 7;
    private const float Gap = 12;

    private static readonly Rgba[] Colors =
    [
        Look.Coral,
        "#FF9F5C",
        Look.Gold,
        "#8ED645",
        Look.Mint,
        Look.Sky,
        Look.Violet,
        "#E17CF4",
        "#FF9AC8",
        Look.Cream,
        "#C77A3C",
        "#5A66C8",
    ];

    private ColorList _colorList = null!;

    protected override void InitControlValue()
    {
        if (_getter == null)
            return;
        var current = _getter();
        _colorList.Init(
            current,
            color =>
            {
                // The list also reports the current colour.
                if (color == default || color == current)
                    return;
                // The callback keeps this variable between taps. After a change from red to blue,
                // blue counts as the current colour and red can be chosen again.
                current = color;
                _setter?.Invoke(color);
            }
        );
    }

    [Template("Injected/Widgets/GameLab/PropertyControl_ColorDropdown")]
    private static Node Build()
    {
        var node = PropertyRow.Template("Color");
        var control = node.Add<ConfigurableAssetPropertyControl_ColorDropdown>();
        var window = node.Put("Colors", 0, 0, Look.Width, PropertyRow.Height);
        control._colorList = ColorList.On(window, Colors).SetItemStyle(ColorList.ItemStyle.RoundedRect_GLDrawer);
        // The seven cells share the row width less six gaps of 12, that is (PropertyRow.Width -
        // 72) / 7 each. Twelve colours therefore need two rows.
        var grid = (InfiniteGridLayoutGroup)control._colorList.Layout;
        (grid.constraintCount, grid.spacing) = (Columns, new(Gap, 16));
        (grid.cellSize, grid.padding) = (
            new((PropertyRow.Width - (Columns - 1) * Gap) / Columns, 100),
            new((int)Look.SheetMargin, (int)Look.SheetMargin, 10, 24)
        );
        return node;
    }
}
