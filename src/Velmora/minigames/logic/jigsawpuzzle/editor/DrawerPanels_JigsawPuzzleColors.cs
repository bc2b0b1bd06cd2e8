/*
 * Offers the board colour and the background gradient as two drawer tabs that work alike. On each
 * activation a tab finds the editor above it, starts its list from the editor's current value and
 * passes choices straight back as a preview. Neither tab stores the choice itself.
 */
using Material.Icons;

namespace Velmora;

/// <summary>The colour of the board under the pieces.</summary>
[DrawerTab(typeof(JigsawPuzzleGameLabPanel), 3, "Board", MaterialIconKind.Palette)]
public sealed class DrawerPanel_JigsawPuzzleBoard : DrawerPanel
{
    private static readonly Rgba[] Colors =
    [
        Rgba.White,
        "#EBD3CF",
        "#FFE3A3",
        "#FFC3B5",
        "#FFC1E3",
        "#CFF5DC",
        "#BFEAF7",
        "#D5CCFF",
        "#FF6D63",
        "#FFB03B",
        "#3BAF7A",
        "#2C9BD6",
        "#6B2C8F",
        "#B5338C",
        "#2A2F7A",
        "#7A4A32",
        "#0E6B4A",
        "#0B4A70",
        "#43102B",
        "#14163C",
    ];

    private ColorList _colorList = null!;

    protected override void OnActivate()
    {
        var editor = Node.FindParent<JigsawPuzzleGameLabPanel>()!;
        // Starting the list again on each activation picks up a value that changed while the tab
        // was closed, for example when another game was loaded.
        _colorList.Init(
            editor.CurrentBoardColor,
            color =>
            {
                // A default colour is not passed on, so the board keeps the one it has.
                if (color != default)
                    editor.UpdateBoardColorPreview(color);
            }
        );
    }

    protected internal override void Build()
    {
        var window = Node.Fill("Colors");
        _colorList = ColorList.On(window, Colors).SetItemStyle(ColorList.ItemStyle.RoundedRect_GLDrawer);
        window.Add<DrawerPull>();
    }
}

/// <summary>The background behind the board.</summary>
[DrawerTab(typeof(JigsawPuzzleGameLabPanel), 4, "Sky", MaterialIconKind.Image)]
public sealed class DrawerPanel_JigsawPuzzleSky : DrawerPanel
{
    private GradientList _gradientList = null!;

    protected override void OnActivate()
    {
        var editor = Node.FindParent<JigsawPuzzleGameLabPanel>()!;
        _gradientList.Init(editor.CurrentGradient, editor.UpdateGradientPreview);
        // The list scrolls to the first selected gradient; with an empty selection the pattern
        // does not match and the list stays where it is.
        if (_gradientList.SelectedData is [var current, ..])
            _gradientList.SnapToItem(current);
    }

    protected internal override void Build()
    {
        var window = Node.Fill("Gradients");
        _gradientList = GradientList.On(window, StockGradients.Gradients);
        window.Add<DrawerPull>();
    }
}
