using SkiaSharp;

namespace Engine;

/// <summary>Repeats a sprite over its rectangle. The tiles keep their place in the parent when the rectangle moves.</summary>
public sealed class TiledPicture : Graphic
{
    private readonly SKPaint _paint = new();
    private (Sprite?, float, int) _shaded;

    public Sprite? Sprite
    {
        get;
        set => Change(ref field, value);
    }

    /// <summary>Width of one tile in units.</summary>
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
        // Rounded up to a power of two, so that a zoom does not need a new bitmap in every frame.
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
        // The bitmap is still being painted. The screen is drawn again when it is ready.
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

    // Rendering a large tile takes a tenth of a second, so the last bitmap is shown until the sharper one is ready.
    private CachedBitmap? Painted(Sprite sprite, int pixels)
    {
        // A whole number of pixels: otherwise a line would show between the tiles.
        var (what, height) = ((sprite, typeof(TiledPicture)), Math.Max(1, (int)(pixels * sprite.Height / sprite.Width)));
        void Paint(SKCanvas canvas) => sprite.Paint(canvas, pixels, height, Rgba.White);
        return Shows(sprite) ? PaintCache.Refine(what, pixels, height, 0, 1, Paint) : PaintCache.Order(what, pixels, height, 0, 1, Paint);
    }

    // The paint holds a large bitmap, and the garbage collector does not know its size.
    protected override void OnDestroy() => _paint.Dispose();
}
