/*
 * Draws one block of a puzzle map, reacts to touches on it and removes it with an animation. New
 * collects the block's cells through Extent, then sizes and places a node around them. The cells
 * are kept relative to that node, and both Contains and Paint rely on this, so the touch area
 * follows the drawn shape. A touch only raises Touched; Pop takes the block away.
 */
using System.Numerics;
using SkiaSharp;

namespace Velmora;

/// <summary>A block of joined cells. Only its cells react to touches, not the gaps around them.</summary>
public sealed class Blox : PaintedGraphic, IPointerDown, IPressable
{
    /// <summary>
    /// Fractions of a cell's side.
    /// </summary>
    private const float Gap = 0.03f,
        Lip = 0.1f,
        Round = 0.18f,
        Shine = 0.055f;

    /// <summary>
    /// Column from the left and row from the top of the block's own box, while rows of the map
    /// count upwards.
    /// </summary>
    private readonly HashSet<(int X, int Y)> _cells = [];
    private float _cell;

    /// <summary>Number of the block in its map.</summary>
    public int shapeI { get; private init; }

    public Rgba Face
    {
        get;
        set
        {
            field = value;
            Repaint();
        }
    }

    public event Action? Touched;

    /// <param name="field">Node with the size of the whole map.</param>
    public static Blox New(Node field, BloxMap map, int shapeI, Rgba face)
    {
        var (cells, left, low, wide, high) = Extent(map, shapeI);
        var blox = new Blox
        {
            shapeI = shapeI,
            Face = face,
            _cell = field.Box.Size.X / map.Size,
        };
        // Turns the rows upside down: in a block on map rows 2 to 4, y = 4 becomes row 0 and y = 2
        // becomes row 2.
        foreach (var (x, y) in cells)
            blox._cells.Add((x - left, high - 1 - (y - low)));
        var node = new Node($"Shape_{shapeI}", field);
        node.Box.Size = new Vector2(wide, high) * blox._cell;
        node.Position = PlaceOf(field, map, shapeI);
        return (Blox)node.Add(blox);
    }

    /// <summary>Position of a block's middle in the field.</summary>
    public static Vector2 PlaceOf(Node field, BloxMap map, int shapeI)
    {
        var (_, left, low, wide, high) = Extent(map, shapeI);
        // Measured from the middle of the field, in cells and then scaled. On a map of 8, a block
        // with left = 0 and wide = 2 gets (2 - 8) / 2 = -3 cells. The width serves both axes, so
        // the field must be square.
        return (new Vector2(left, low) + (new Vector2(wide, high) - new Vector2(map.Size)) / 2) * field.Box.Size.X / map.Size;
    }

    private static (List<(int X, int Y)> Cells, int Left, int Low, int Wide, int High) Extent(BloxMap map, int shapeI)
    {
        var cells = Enumerable
            .Range(0, map.Size * map.Size)
            .Select(i => (X: i % map.Size, Y: i / map.Size))
            .Where(cell => map[cell.X, cell.Y] == shapeI)
            .ToList();
        // Min throws on an empty list, so the map must contain at least one cell of the block.
        var (left, low) = (cells.Min(cell => cell.X), cells.Min(cell => cell.Y));
        return (cells, left, low, cells.Max(cell => cell.X) + 1 - left, cells.Max(cell => cell.Y) + 1 - low);
    }

    /// <summary>Removes the block with a star behind it.</summary>
    public void Pop(float seconds)
    {
        // The block stays visible while it shrinks, but must not take touches any more.
        Hits = false;
        var star = new Node("Star", Node.Parent) { Position = Node.Position };
        // The star reaches 0.35 of a cell beyond the block on each side.
        star.Box.Size = Node.Box.Size + new Vector2(0.7f * _cell);
        var shape = star.Add<Shape>();
        (shape.Outline, shape.Color, shape.Hits) = (Star, "#FFF3C8", false);
        star.ScaleTo(0, seconds).From(Vector2.One).Ease(Ease.InCubic).OnEnd(star.Destroy);
        // Star and block are above all other blocks.
        Node.Index = Node.Parent!.Children.Count;
        Node.ScaleTo(0, seconds).Ease(Ease.InBack).OnEnd(Node.Destroy);
    }

    private static SKPath Star(float width, float height)
    {
        const int points = 32;
        using var star = new SKPathBuilder();
        star.AddPoly(
            [
                .. Enumerable
                    .Range(0, points)
                    .Select(i =>
                    {
                        var (sin, cos) = MathF.SinCos(i * MathF.Tau / points);
                        // Outer and inner corners alternate, which gives 16 spikes. Width and
                        // height scale separately, so the star stretches with a long block.
                        var reach = i % 2 == 0 ? 0.5f : 0.4f;
                        return new SKPoint(width * (0.5f + reach * cos), height * (0.5f + reach * sin));
                    }),
            ],
            close: true
        );
        return star.Detach();
    }

    /// <summary>
    /// The cells are joined to a string because a set inside the tuple would be compared by
    /// reference, not by content.
    /// </summary>
    protected override object Look => (typeof(Blox), Face, string.Join(' ', _cells));

    public override bool Contains(Vector2 local)
    {
        var area = Node.Box.Area;
        // Floor, unlike a plain cast, turns a point just left of or above the box into -1 instead
        // of cell 0. Rows count down from the top edge, hence Top - Y.
        return _cells.Contains(((int)MathF.Floor((local.X - area.X) / _cell), (int)MathF.Floor((area.Top - local.Y) / _cell)));
    }

    void IPointerDown.OnPointerDown(PointerEvent e) => Touched?.Invoke();

    protected override void Paint(SKCanvas canvas, float width, float height)
    {
        var (gap, lip, round) = (_cell * Gap, _cell * Lip, _cell * Round);
        using var cells = new SKPathBuilder();
        using var lights = new SKPathBuilder();
        foreach (var (column, row) in _cells)
        {
            // The outline adds round / 2 on each side, so the rectangle is drawn smaller. For a
            // cell of 100, x runs from 12 to 88 and is painted from 3 to 97; y is painted from 3
            // to 87, which leaves 10 for the lip.
            var (x, y) = (column * _cell + gap + round / 2, row * _cell + gap + round / 2);
            var (w, h) = (_cell - 2 * gap - round, _cell - 2 * gap - round - lip);
            var (right, down) = (_cells.Contains((column + 1, row)), _cells.Contains((column, row + 1)));
            // With a neighbour, the rectangle reaches to where the neighbour's begins, which
            // closes the gap between them.
            cells.AddRect(new SKRect(x, y, x + (right ? _cell : w), y + h));
            cells.AddRect(new SKRect(x, y, x + w, y + (down ? _cell : h)));
            // In a square of four cells, the joints to the right and down leave a hole in the
            // middle; this fills it.
            if (right && down && _cells.Contains((column + 1, row + 1)))
                cells.AddRect(new SKRect(x, y, x + _cell, y + _cell));
            // Only cells with nothing above them get a light on their upper edge.
            if (_cells.Contains((column, row - 1)))
                continue;
            lights.MoveTo(x + w * 0.12f, y + round * 0.1f);
            lights.LineTo(x + w * 0.88f, y + round * 0.1f);
        }
        using var body = cells.Detach();
        using var shine = lights.Detach();
        using var paint = new SKPaint
        {
            IsAntialias = true,
            Style = SKPaintStyle.StrokeAndFill,
            StrokeWidth = round,
            StrokeJoin = SKStrokeJoin.Round,
            StrokeCap = SKStrokeCap.Round,
        };
        // The darker body is painted first, shifted down, so that only its lower rim shows below
        // the face.
        canvas.Translate(0, lip);
        paint.Color = RaisedButton.Shade(Face).ToSkColor();
        canvas.DrawPath(body, paint);
        canvas.Translate(0, -lip);
        paint.Color = Face.ToSkColor();
        canvas.DrawPath(body, paint);
        paint.Style = SKPaintStyle.Stroke;
        paint.StrokeWidth = _cell * Shine;
        paint.Color = SKColors.White.WithAlpha(128);
        canvas.DrawPath(shine, paint);
    }
}
