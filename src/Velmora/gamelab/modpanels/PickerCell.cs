using R3;

namespace Velmora;

/// <summary>The square that an entry of a picker stands in, with the gold frame of the chosen one.</summary>
public sealed class PickerCell : Component
{
    /// <summary>Columns of a long picker.</summary>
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

    /// <summary>Room for what the entry shows.</summary>
    public Node Face { get; private set; } = null!;

    /// <summary>Makes the node of an item such a cell.</summary>
    /// <param name="margin">Around the face.</param>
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

    /// <summary>Nothing but what the entry shows, as large as the node: elsewhere it is no longer something to choose.</summary>
    public bool IsBare
    {
        set
        {
            _ground.Enabled = !value;
            var (side, below) = value ? (0, 0) : (_margin, _margin + Lip);
            (Face.Box.InsetMin, Face.Box.InsetMax) = (new(side, below), new(-side));
        }
    }

    /// <summary>A gradient that fills the face.</summary>
    public static GradientEffect Gradient(Node face)
    {
        var ground = face.Fill("Gradient");
        ground.AddBox(new BoxStyle { Corner = FaceCorner }).Hits = false;
        return ground.Add<GradientEffect>();
    }

    /// <summary>A picture that fills the face.</summary>
    public static ModPicture Picture(Node face)
    {
        var frame = face.Fill("Picture");
        frame.Add<Mask>().Corner = FaceCorner;
        return ModPicture.On(frame);
    }

    /// <summary>The columns of a picker as wide as the screen, so that the light around the chosen one is not cut off.</summary>
    public static InfiniteGridLayoutGroup Grid(Node list)
    {
        var grid = list.AddScrolling<InfiniteGridLayoutGroup>();
        grid.constraint = InfiniteGridLayoutGroup.Constraint.FixedColumnCount;
        (grid.spacing, grid.padding) = (new(Gap, 27), new((int)Look.Margin, (int)Look.Margin, 20, 40));
        grid.FillsRows = true;
        Columns(grid, Usual, Side);
        return grid;
    }

    /// <summary>Few entries get larger cells, so that no picker is half empty. What the last row costs stays clear of the buttons below.</summary>
    /// <param name="columns">
    /// When there are many. Swatches stand upright, as the boards do that they paint; scenes are large enough to be recognised.
    /// </param>
    public static void Fit(InfiniteGridLayoutGroup grid, int entries, int columns)
    {
        var usual = entries switch
        {
            1 => 1,
            <= 4 => 2,
            <= 12 => 3,
            // A row that would hold only two is shared out as well.
            > 4 * Usual and <= 4 * (Usual + 1) when columns == Usual => Usual + 1,
            _ => columns,
        };
        var count = InfiniteGridLayoutGroup.ColumnsFor(entries, usual);
        var rows = (entries + count - 1) / count;
        var height = rows switch
        {
            // There is more to say below it.
            1 => 190,
            2 => 256,
            3 => 166,
            // The same, for whole scenes.
            _ when columns == Scenes => Width(count) * 0.92f,
            4 => 118,
            // The next row looks in from below.
            _ => 110,
        };
        // Of a higher cell half would be bare, unless it is paint.
        Columns(grid, count, columns == Swatches ? height : MathF.Min(height, Width(count) * InfiniteGridLayoutGroup.Upright));
    }

    private static float Width(int columns) => (Look.Content - Gap * (columns - 1)) / columns;

    private static void Columns(InfiniteGridLayoutGroup grid, int count, float height) =>
        (grid.constraintCount, grid.cellSize) = (count, new(Width(count), height));

    /// <returns>Ends it.</returns>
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

    /// <summary>The frame fades in; it goes at once, so that two entries never look chosen.</summary>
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
