using SkiaSharp;

namespace Engine;

/// <summary>Repeats a sprite over its rectangle. The tiles lie still in the parent while the rectangle moves over them.</summary>
public sealed class TiledPicture : Graphic
{
    private readonly SKPaint _paint = new();
    private (Sprite?, float, int) _shaded;

    public Sprite? Sprite
    {
        get;
        set => Change(ref field, value);
    }

    /// <summary>Width of one tile.</summary>
    public float Tile
    {
        get;
        set => Change(ref field, value);
    } = 300;
    protected override bool TellsChanges => true;

    public override void Draw(SKCanvas canvas, float width, float height, float alpha)
    {
        if (Sprite is not { } sprite || Tile <= 0)
            return;
        // Powers of two, so that a zoom does not paint anew in every frame.
        var detail = canvas.TotalMatrix.MapRadius(1) * Tile;
        var pixels = 1 << Math.Clamp((int)MathF.Ceiling(MathF.Log2(MathF.Max(detail, 1))), 4, 11);
        while (!PaintCache.Holds(pixels, pixels * sprite.Height / sprite.Width, 0, 1))
            pixels /= 2;
        if (_shaded != (sprite, Tile, pixels) && Painted(sprite, pixels) is { } painting)
        {
            _shaded = (sprite, Tile, pixels);
            using var tiles = painting
                .Use()
                .ToShader(
                    SKShaderTileMode.Repeat,
                    SKShaderTileMode.Repeat,
                    Sampling.Smooth,
                    SKMatrix.CreateScale(Tile / pixels, Tile / pixels)
                );
            _paint.Shader = tiles;
        }
        // Ordered: it is drawn when it is ready.
        if (!Shows(sprite))
            return;
        _paint.Color = Rgba.White.ToSkColor(alpha * Color.A);
        var area = Node.Box.Area;
        var (left, top) = ((Node.Position.X + area.X) % Tile, -(Node.Position.Y + area.Top) % (Tile * sprite.Height / sprite.Width));
        canvas.Save();
        canvas.Translate(-left, -top);
        canvas.DrawRect(left, top, width, height, _paint);
        canvas.Restore();
    }

    private bool Shows(Sprite sprite) => _shaded.Item1 == sprite && _shaded.Item2 == Tile;

    // A large tile takes a tenth of a second. Seen nearer, the last one serves until the finer one has come.
    private CachedBitmap? Painted(Sprite sprite, int pixels)
    {
        // Whole pixels, or a line would show between the tiles.
        var (what, height) = ((sprite, typeof(TiledPicture)), Math.Max(1, (int)(pixels * sprite.Height / sprite.Width)));
        void Paint(SKCanvas canvas) => sprite.Paint(canvas, pixels, height, Rgba.White);
        return Shows(sprite) ? PaintCache.Refine(what, pixels, height, 0, 1, Paint) : PaintCache.Order(what, pixels, height, 0, 1, Paint);
    }

    // The tiles are large, and nothing else reminds the collector of them.
    protected override void OnDestroy() => _paint.Dispose();
}
