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
        if (_shaded != (sprite, Tile, pixels))
        {
            _shaded = (sprite, Tile, pixels);
            using var image = sprite.ToImage(pixels, (int)(pixels * sprite.Height / sprite.Width));
            using var tiles = image.ToShader(
                SKShaderTileMode.Repeat,
                SKShaderTileMode.Repeat,
                Sampling.Smooth,
                SKMatrix.CreateScale(Tile / pixels, Tile / pixels)
            );
            _paint.Shader = tiles;
        }
        _paint.Color = Rgba.White.ToSkColor(alpha * Color.A);
        var area = Node.Box.Area;
        var (left, top) = ((Node.Position.X + area.X) % Tile, -(Node.Position.Y + area.Top) % (Tile * sprite.Height / sprite.Width));
        canvas.Save();
        canvas.Translate(-left, -top);
        canvas.DrawRect(left, top, width, height, _paint);
        canvas.Restore();
    }

    // The tiles are large, and nothing else reminds the collector of them.
    protected override void OnDestroy() => _paint.Dispose();
}
