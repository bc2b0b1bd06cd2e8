using R3;

namespace Velmora;

/// <summary>The cell of an entry in a picker. The selected one has a golden frame.</summary>
public sealed class PickerCell : Component
{
    /// <summary>Number of columns in a picker with many entries: by default, for colours, and for large pictures.</summary>
    public const int Usual = 5,
        Swatches = 7,
        Scenes = 4;

    public const float Side = 128,
        Corner = 28,
        FaceCorner = 20;
    private const float Lip = 8,
        Gap = 15,
        FadeTime = 0.15f;

    private static readonly BoxStyle Ground = new()
    {
        Fill = Look.PickerCell,
        Corner = Corner,
        Lip = Lip,
        LipColor = Look.Night7,
    };
    private static readonly BoxStyle Frame = new()
    {
        Fill = Look.SelectedCell,
        Corner = Corner + 4,
        Border = 5,
        BorderColor = Look.Gold,
        Glow = Styles.GoldGlow with { Blur = 18 },
    };

    private OpacityGroup _groupSelected = null!;
    private ClickReaction _click = null!;
    private Box _ground = null!;
    private float _margin;

    /// <summary>The parent for everything that the entry shows.</summary>
    public Node Face { get; private set; } = null!;

    /// <summary>Makes the node of an item such a cell.</summary>
    /// <param name="margin">Margin around the face.</param>
    public static PickerCell On(Node item, float margin = 10)
    {
        item.Box.Size = new(Side);
        var cell = item.Add<PickerCell>();
        cell._click = item.Add<ClickReaction>();
        cell._ground = item.AddBox(Ground);
        var ring = item.Fill("Selected", -5);
        ring.AddBox(Frame).Hits = false;
        cell._groupSelected = ring.Add<OpacityGroup>();
        ring.On = false;
        cell.Face = item.Fill("Face");
        cell._margin = margin;
        cell.IsBare = false;
        return cell;
    }

    /// <summary>
    /// True hides the cell's background, so that only the content is shown, as large as the node. For items that are shown outside a
    /// picker.
    /// </summary>
    public bool IsBare
    {
        set
        {
            _ground.Enabled = !value;
            var (side, below) = value ? (0, 0) : (_margin, _margin + Lip);
            (Face.Box.InsetMin, Face.Box.InsetMax) = (new(side, below), new(-side));
        }
    }

    /// <summary>Adds a gradient that fills the face.</summary>
    public static GradientEffect Gradient(Node face)
    {
        var ground = face.Fill("Gradient");
        ground.AddBox(new BoxStyle { Corner = FaceCorner }).Hits = false;
        return ground.Add<GradientEffect>();
    }

    /// <summary>Adds a picture that fills the face.</summary>
    public static ModPicture Picture(Node face)
    {
        var frame = face.Fill("Picture");
        frame.Add<Mask>().Corner = FaceCorner;
        return ModPicture.On(frame);
    }

    /// <summary>
    /// Makes the node a grid of cells. It is as wide as the screen, so that the glow of the selected cell is not cut off.
    /// </summary>
    public static InfiniteGridLayoutGroup Grid(Node list)
    {
        var grid = list.AddScrolling<InfiniteGridLayoutGroup>();
        grid.constraint = InfiniteGridLayoutGroup.Constraint.FixedColumnCount;
        (grid.spacing, grid.padding) = (new(Gap, 27), new((int)Look.Margin, (int)Look.Margin, 20, 40));
        grid.FillsRows = true;
        Columns(grid, Usual, Side);
        return grid;
    }

    /// <summary>
    /// Sets the size of the cells. With few entries they are larger, so that the picker is not half empty. The prices in the last row
    /// stay above the buttons below.
    /// </summary>
    /// <param name="columns">
    /// Number of columns when there are many entries. Colours get high cells like the boards that they are for; large pictures need
    /// wide ones.
    /// </param>
    public static void Fit(InfiniteGridLayoutGroup grid, int entries, int columns)
    {
        var usual = entries switch
        {
            1 => 1,
            <= 4 => 2,
            <= 12 => 3,
            // Four rows with one more column avoid a fifth row with only a few entries.
            > 4 * Usual and <= 4 * (Usual + 1) when columns == Usual => Usual + 1,
            _ => columns,
        };
        var count = InfiniteGridLayoutGroup.ColumnsFor(entries, usual);
        var rows = (entries + count - 1) / count;
        var height = rows switch
        {
            // Leaves space for other content below the row.
            1 => 190,
            2 => 256,
            3 => 166,
            // For large pictures, the height follows from the width.
            _ when columns == Scenes => Width(count) * 0.92f,
            4 => 118,
            // Low enough that a part of the next row is visible.
            _ => 110,
        };
        // Only colours fill a cell that is much higher than wide.
        Columns(grid, count, columns == Swatches ? height : MathF.Min(height, Width(count) * InfiniteGridLayoutGroup.Upright));
    }

    private static float Width(int columns) => (Look.Content - Gap * (columns - 1)) / columns;

    private static void Columns(InfiniteGridLayoutGroup grid, int count, float height) =>
        (grid.constraintCount, grid.cellSize) = (count, new(Width(count), height));

    /// <returns>Dispose it to remove the action.</returns>
    public IDisposable OnLongPress(Action action)
    {
        _click.LongPressEnabled = true;
        _click.LongPressed += action;
        return Disposable.Create(() =>
        {
            _click.LongPressEnabled = false;
            _click.LongPressed -= action;
        });
    }

    public bool IsSelected => _groupSelected.Node.On;

    /// <summary>The frame fades in, but disappears at once, so that two entries never look selected.</summary>
    public void SetSelected(bool isSelected, bool animate)
    {
        var ring = _groupSelected.Node;
        Tweens.KillAll(ring);
        if (isSelected && animate)
            _groupSelected.FadeTo(1, FadeTime).From(ring.On ? _groupSelected.Alpha : 0);
        else
            _groupSelected.Alpha = 1;
        ring.On = isSelected;
    }
}
