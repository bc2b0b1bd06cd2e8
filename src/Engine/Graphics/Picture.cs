using SkiaSharp;

namespace Engine;

/// <summary>Renders parts of the scene into images.</summary>
public static class Picture
{
    /// <summary>The subtree as it looks now, scaled to this size in pixels. The caller disposes the image.</summary>
    public static SKImage Of(Node node, int width, int height) => Of(node, node.Box.Area, width, height);

    /// <summary>The same for another area, given in the node's own coordinates.</summary>
    public static SKImage Of(Node node, Area part, int width, int height)
    {
        using var surface = SKSurface.Create(new SKImageInfo(Math.Max(1, width), Math.Max(1, height)));
        surface.Canvas.Clear();
        Renderer.DrawSubtree(surface.Canvas, node, part, width, height);
        return surface.Snapshot();
    }
}

/// <summary>Shows another subtree at this graphic's size, always as it looks now.</summary>
public sealed class LivePicture : Graphic
{
    private bool _drawing;

    public Node? Of { get; set; }

    /// <summary>
    /// Whether the picture keeps its proportions and leaves part of the rectangle empty. Otherwise it is stretched.
    /// </summary>
    public bool KeepAspect { get; set; }

    /// <summary>With <see cref="KeepAspect"/>: fills the whole rectangle instead. What is outside needs a mask.</summary>
    public bool Cover { get; set; }

    public override void Draw(SKCanvas canvas, float width, float height, float alpha)
    {
        // Without this check a picture that contains itself would never end.
        if (_drawing || Of is not { } node || !node.Exists())
            return;
        _drawing = true;
        var into = new SKRect(0, 0, width, height);
        if (KeepAspect && node.Box.Size is { X: > 0, Y: > 0 } size)
        {
            var (wide, high) = (width / size.X, height / size.Y);
            var scale = Cover ? MathF.Max(wide, high) : MathF.Min(wide, high);
            into.Inflate((size.X * scale - width) / 2, (size.Y * scale - height) / 2);
        }
        try
        {
            Renderer.DrawInside(canvas, node, into, alpha * Color.A);
        }
        finally
        {
            _drawing = false;
        }
    }
}

/// <summary>Shows a bitmap, such as a photo.</summary>
public sealed class TexturePicture : Graphic
{
    private static readonly Area Whole = new(0, 0, 1, 1);

    private readonly SKPaint _paint = new() { IsAntialias = true };
    private (SKImage?, Area, bool, float, float) _shaded;
    private Rgba _tone = Rgba.White;

    /// <summary>Not disposed by this graphic.</summary>
    public SKImage? Image
    {
        get;
        set => Change(ref field, value);
    }

    /// <summary>
    /// The part of the image to show, as shares (0 to 1) from its lower left corner. Outside the image its edge pixels
    /// continue.
    /// </summary>
    public Area Window
    {
        get;
        set => Change(ref field, value);
    } = Whole;

    /// <summary>Whether the image repeats outside its edges, instead of its edge pixels.</summary>
    public bool Repeat
    {
        get;
        set => Change(ref field, value);
    }

    /// <summary>Keeps the proportions by cutting off parts of the image.</summary>
    public bool Cover
    {
        get;
        set => Change(ref field, value);
    }

    /// <summary>Keeps the proportions by leaving part of the rectangle empty.</summary>
    public bool Fit
    {
        get;
        set => Change(ref field, value);
    }
    protected override bool TellsChanges => true;

    public override void Draw(SKCanvas canvas, float width, float height, float alpha)
    {
        // Drawing a disposed image would crash the program.
        if (Image is not { Handle: not 0 } image || width <= 0 || height <= 0)
            return;
        _paint.Color = Rgba.White.ToSkColor(alpha * Color.A);
        if (_tone != Color.WithAlpha(1))
        {
            _tone = Color.WithAlpha(1);
            _paint.ColorFilter = _tone == Rgba.White ? null : SKColorFilter.CreateBlendMode(_tone.ToSkColor(), SKBlendMode.Modulate);
        }
        var window = Cover ? Cut(image, width, height) : Window;
        var into = new SKRect(0, 0, width, height);
        if (Fit)
        {
            var shown = window.Width * image.Width / (window.Height * image.Height);
            into.Inflate(Math.Min(0, (height * shown - width) / 2), Math.Min(0, (width / shown - height) / 2));
        }
        if (window is { X: >= 0, Y: >= 0, Right: <= 1, Top: <= 1 })
        {
            _paint.Shader = null;
            var from = new SKRect(
                window.X * image.Width,
                (1 - window.Top) * image.Height,
                window.Right * image.Width,
                (1 - window.Y) * image.Height
            );
            canvas.DrawImage(image, from, into, Sampling.Smooth, _paint);
            return;
        }
        if (_shaded != (image, window, Repeat, width, height))
        {
            _shaded = (image, window, Repeat, width, height);
            var (sx, sy) = (width / (window.Width * image.Width), height / (window.Height * image.Height));
            var place = new SKMatrix(sx, 0, -window.X * image.Width * sx, 0, sy, -(1 - window.Top) * image.Height * sy, 0, 0, 1);
            var edge = Repeat ? SKShaderTileMode.Repeat : SKShaderTileMode.Clamp;
            using var shader = image.ToShader(edge, edge, Sampling.Smooth, place);
            _paint.Shader = shader;
        }
        canvas.DrawRect(into, _paint);
    }

    private Area Cut(SKImage image, float width, float height)
    {
        var shown = Window.Width * image.Width / (Window.Height * image.Height);
        var wanted = width / height;
        var (w, h) = shown > wanted ? (Window.Width * wanted / shown, Window.Height) : (Window.Width, Window.Height * shown / wanted);
        return new(Window.X + (Window.Width - w) / 2, Window.Y + (Window.Height - h) / 2, w, h);
    }
}
