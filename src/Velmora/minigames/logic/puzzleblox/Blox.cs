using System.Numerics;
using SkiaSharp;

namespace Velmora;

/// <summary>A block: its cells grown together, with a lip below. It answers touches on its cells only.</summary>
public sealed class Blox : PaintedGraphic, IPointerDown
{
    private const float Gap = 0.03f, Lip = 0.1f, Round = 0.18f, Shine = 0.055f;

    private readonly HashSet<(int X, int Y)> _cells = [];
    private float _cell;

    /// <summary>Number in its map.</summary>
    public int shapeI { get; private init; }

    public Rgba Face => PuzzleColors.All[shapeI - 1];

    public event Action? Touched;

    /// <param name="field">The square that the whole map fills.</param>
    public static Blox New(Node field, BloxMap map, int shapeI)
    {
        var cell = field.Box.Size.X / map.Size;
        var cells = (
            from x in Enumerable.Range(0, map.Size)
            from y in Enumerable.Range(0, map.Size)
            where map[x, y] == shapeI
            select (X: x, Y: y)
        ).ToList();
        var (left, low) = (cells.Min(one => one.X), cells.Min(one => one.Y));
        var (wide, high) = (cells.Max(one => one.X) + 1 - left, cells.Max(one => one.Y) + 1 - low);
        var node = new Node($"Shape_{shapeI}", field);
        node.Box.Size = new Vector2(wide, high) * cell;
        node.Position = (new Vector2(left, low) + (new Vector2(wide, high) - new Vector2(map.Size)) / 2) * cell;
        var blox = new Blox { shapeI = shapeI, _cell = cell };
        foreach (var (x, y) in cells) blox._cells.Add((x - left, high - 1 - (y - low)));
        node.Add(blox);
        return blox;
    }

    protected override object Look => (typeof(Blox), Face, string.Join(' ', _cells));

    public override bool Contains(Vector2 local)
    {
        var area = Node.Box.Area;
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
            var (x, y) = (column * _cell + gap + round / 2, row * _cell + gap + round / 2);
            var (w, h) = (_cell - 2 * gap - round, _cell - 2 * gap - round - lip);
            var (right, down) = (_cells.Contains((column + 1, row)), _cells.Contains((column, row + 1)));
            cells.AddRect(new SKRect(x, y, x + (right ? _cell : w), y + h));
            cells.AddRect(new SKRect(x, y, x + w, y + (down ? _cell : h)));
            if (right && down && _cells.Contains((column + 1, row + 1))) cells.AddRect(new SKRect(x, y, x + _cell, y + _cell));
            if (_cells.Contains((column, row - 1))) continue;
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
        canvas.Translate(0, lip);
        paint.Color = Slab.Shade(Face).ToSkColor();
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
