using System.Collections.Concurrent;
using SkiaSharp;
using Svg.Skia;

namespace Engine;

/// <summary>A vector drawing from the content, rendered to a bitmap at the size in which it is shown.</summary>
public sealed class Sprite
{
    // Units. A transparent margin keeps the edge smooth when the bitmap is rotated.
    private const float Margin = 2;

    private static readonly SKPaint Blend = new();
    private readonly SKPicture _picture;

    internal Sprite(string key, SKPicture picture)
    {
        Key = key;
        _picture = picture;
    }

    /// <summary>Makes a sprite from a bitmap, to show a player's picture where the content's drawings are expected.</summary>
    public static Sprite Of(SKImage image)
    {
        using var recorder = new SKPictureRecorder();
        recorder.BeginRecording(new SKRect(0, 0, image.Width, image.Height)).DrawImage(image, 0, 0, Sampling.Smooth);
        return new Sprite("", recorder.EndRecording());
    }

    /// <summary>Makes a sprite from an SVG file. Null when the drawing is empty.</summary>
    public static Sprite? Of(Stream drawing)
    {
        using var svg = new SKSvg();
        svg.Load(drawing);
        // Disposing the SVG reader frees its picture, so the drawing commands are copied.
        if (svg.Picture is not { CullRect: { Width: > 0, Height: > 0 } box } picture)
            return null;
        using var recorder = new SKPictureRecorder();
        recorder.BeginRecording(box).DrawPicture(picture);
        return new Sprite("", recorder.EndRecording());
    }

    public string Key { get; }
    public float Width => _picture.CullRect.Width;
    public float Height => _picture.CullRect.Height;

    /// <summary>
    /// Draws the sprite into the rectangle, multiplied with the tint. The caller keeps <paramref name="kept"/> for the next
    /// frame.
    /// </summary>
    public void Draw(SKCanvas canvas, SKRect into, ref SpriteImage kept, float alpha, Rgba tint)
    {
        if (into.Width <= 0 || into.Height <= 0)
            return;
        var matrix = canvas.TotalMatrix;
        var stretch = MathF.Max(Length(matrix.ScaleX, matrix.SkewY), Length(matrix.SkewX, matrix.ScaleY)) / Renderer.PixelScale;
        var scale =
            Renderer.PixelScale
            * (
                stretch <= 1.3f ? 1
                : stretch <= 2.2f ? 2
                : 4
            );
        // Very large sprites get a lower resolution, until they fit into the cache.
        while (!PaintCache.Holds(into.Width, into.Height, Margin, scale) || !PaintCache.HasRoom(into.Width, into.Height, scale))
            scale /= 2;
        var tone = tint.WithAlpha(1);
        if (kept.Image is { IsGone: true })
            kept.Image = null;
        if (kept.Plain is { IsGone: true })
            kept.Plain = null;
        if (kept.Image != null && kept.Scale != scale && kept.IsFor(this, into, tone))
            scale = Refine(ref kept, scale);
        var resized = kept.LastWidth != into.Width || kept.LastHeight != into.Height;
        var same = kept.Of == this && kept.Scale == scale;
        // While the size changes from frame to frame, the last bitmap is stretched.
        var moving =
            resized && same && App.Clock.Frame - kept.Resized <= 2 && into.Width < kept.Width * 1.5f && into.Height < kept.Height * 1.5f;
        if (kept.Image == null || !same || !moving && (kept.Width != into.Width || kept.Height != into.Height))
        {
            kept = new()
            {
                Of = this,
                Width = into.Width,
                Height = into.Height,
                Scale = scale,
                Tone = tone,
                Image = Rasterise(into.Width, into.Height, scale, tone),
            };
        }
        else if (kept.Tone != tone)
        {
            // While the colour changes from frame to frame, the untinted bitmap is tinted as it is drawn.
            kept.Plain ??= Rasterise(kept.Width, kept.Height, scale, Rgba.White);
            (kept.Tone, kept.Toned, kept.Image) = (tone, App.Clock.Frame, kept.Plain);
        }
        else if (kept.Toned > 0 && App.Clock.Frame - kept.Toned > 4)
        {
            if (Rasterise(kept.Width, kept.Height, scale, tone) is { } toned)
                (kept.Image, kept.Toned) = (toned, 0);
        }
        // The bitmap is still being painted. The screen is drawn again when it is ready.
        if (kept.Image == null)
            return;
        if (resized)
            (kept.LastWidth, kept.LastHeight, kept.Resized) = (into.Width, into.Height, App.Clock.Frame);
        Blend.Color = SKColors.White.WithAlpha((byte)Math.Clamp(alpha * tint.A * 255 + 0.5f, 0, 255));
        using var filter = kept.Toned > 0 ? Filter(tone) : null;
        Blend.ColorFilter = filter;
        if (kept.Width == into.Width && kept.Height == into.Height)
        {
            PaintedGraphic.DrawPicture(canvas, kept.Image, into.Left - Margin, into.Top - Margin, scale, Blend, ref kept.Turned);
        }
        else
        {
            canvas.Save();
            canvas.Translate(into.Left, into.Top);
            canvas.Scale(into.Width / kept.Width, into.Height / kept.Height);
            PaintedGraphic.DrawPicture(canvas, kept.Image, -Margin, -Margin, scale, Blend, ref kept.Turned);
            canvas.Restore();
        }
        Blend.ColorFilter = null;
    }

    /// <summary>Requests a bitmap for a new zoom. Returns the scale of the bitmap that is available now.</summary>
    private float Refine(ref SpriteImage kept, float scale)
    {
        var (width, height, tone) = (kept.Width, kept.Height, kept.Tone);
        if (PaintCache.Refine((this, tone), width, height, Margin, scale, c => Paint(c, width, height, tone)) is not { } finer)
            return kept.Scale;
        (kept.Image, kept.Scale) = (finer, scale);
        return scale;
    }

    private static SKColorFilter? Filter(Rgba tone) =>
        tone == Rgba.White ? null : SKColorFilter.CreateBlendMode(tone.ToSkColor(), SKBlendMode.Modulate);

    /// <summary>The sprite as a bitmap without a margin, for example to repeat it or to cut parts from it.</summary>
    public SKImage ToImage(int width, int height)
    {
        using var surface = SKSurface.Create(new SKImageInfo(width, height));
        surface.Canvas.Clear();
        Paint(surface.Canvas, width, height, Rgba.White);
        return surface.Snapshot();
    }

    private CachedBitmap? Rasterise(float width, float height, float scale, Rgba tone) =>
        PaintCache.Order((this, tone), width, height, Margin, scale, c => Paint(c, width, height, tone));

    /// <summary>Renders the bitmap for this size on another thread and caches it for <see cref="Draw"/>.</summary>
    internal async Task PaintApart(float width, float height, Rgba tint)
    {
        var (scale, tone) = (Renderer.PixelScale, tint.WithAlpha(1));
        if (!PaintCache.Holds(width, height, Margin, scale) || PaintCache.Find((this, tone), width, height, Margin, scale) != null)
            return;
        var image = await Task.Run(() => PaintCache.Paint(width, height, Margin, scale, canvas => Paint(canvas, width, height, tone)));
        PaintCache.Keep((this, tone), width, height, Margin, scale, image);
    }

    /// <summary>Draws the vectors directly, without a bitmap.</summary>
    public void Paint(SKCanvas canvas, float width, float height, Rgba tint)
    {
        var box = _picture.CullRect;
        using var paint = tint == Rgba.White ? null : new SKPaint { ColorFilter = Filter(tint) };
        if (paint != null)
            canvas.SaveLayer(paint);
        canvas.Save();
        canvas.Scale(width / box.Width, height / box.Height);
        canvas.Translate(-box.Left, -box.Top);
        canvas.DrawPicture(_picture);
        canvas.Restore();
        if (paint != null)
            canvas.Restore();
    }

    private static float Length(float a, float b) => MathF.Sqrt(a * a + b * b);
}

/// <summary>The last bitmap of a sprite, kept between frames by the graphic that shows it.</summary>
public struct SpriteImage
{
    internal Sprite? Of;
    internal float Width,
        Height,
        Scale,
        LastWidth,
        LastHeight;
    internal Rgba Tone;
    internal CachedBitmap? Image,
        Plain;
    internal long Resized;

    /// <summary>Frame in which the colour last changed; 0 when the bitmap already has the colour.</summary>
    internal long Toned;
    internal TurnedPicture Turned;

    /// <summary>Whether the bitmap was made for this sprite, size and colour.</summary>
    internal readonly bool IsFor(Sprite sprite, SKRect into, Rgba tone) =>
        Of == sprite && Width == into.Width && Height == into.Height && Tone == tone && Toned == 0;
}

/// <summary>Loads the content's sprites by key and caches them.</summary>
public static class Sprites
{
    private static readonly ConcurrentDictionary<string, Lazy<Sprite?>> Known = new();

    /// <summary>Null, with one log line, when the sprite does not exist or cannot be read.</summary>
    public static Sprite? Get(string key) => Known.GetOrAdd(key, static k => new(() => Load(k))).Value;

    /// <summary>Loads sprites on another thread before they are needed.</summary>
    public static Task Warm(IEnumerable<string> keys) =>
        Task.Run(() =>
        {
            foreach (var key in keys)
                Get(key);
        });

    /// <summary>
    /// Runs a builder and loads its sprites on another thread. The <see cref="SpritePicture"/>s stay empty until the task has
    /// finished.
    /// </summary>
    public static async Task ReadApart(Action build)
    {
        var (outer, waiting) = (_waiting, new List<SpritePicture>());
        _waiting = waiting;
        try
        {
            build();
        }
        finally
        {
            _waiting = outer;
        }
        if (waiting.Count == 0)
            return;
        await Warm([.. waiting.Select(picture => picture.Key)]);
        foreach (var picture in waiting)
            picture.Key = picture.Key;
    }

    [ThreadStatic]
    private static List<SpritePicture>? _waiting;

    internal static Sprite? For(SpritePicture picture)
    {
        if (_waiting == null || Known.TryGetValue(picture.Key, out var known) && known.IsValueCreated)
            return Get(picture.Key);
        _waiting.Add(picture);
        return null;
    }

    private static Sprite? Load(string key)
    {
        if (App.Content.Sprite(key) is not { } file)
            return null;
        // The key was only a file name. Share the sprite that is cached under the full key.
        if (file.Key != key)
            return Get(file.Key);
        try
        {
            using var stream = new MemoryStream(file.Bytes());
            if (Sprite.Of(stream) is { } sprite)
                return sprite;
            Log.Warn($"The sprite '{key}' is empty");
        }
        catch (Exception e)
        {
            Log.Error($"The sprite '{key}' cannot be read", e);
        }
        return null;
    }
}

/// <summary>Direction in which a partly shown sprite fills up.</summary>
public enum FillWay
{
    Right,
    Up,
    Clockwise,
}

/// <summary>Shows a sprite in its rectangle, or a faint placeholder when the sprite is missing.</summary>
public sealed class SpritePicture : Graphic
{
    private const float SmallSize = 100;
    private static readonly SKPaint Placeholder = new() { IsAntialias = true };
    private static readonly SKPath Star = SKPath.ParseSvgPathData(
        "M0 -1 .29 -.4 .95 -.31 .48 .15 .59 .81 0 .5 -.59 .81 -.48 .15 -.95 -.31 -.29 -.4Z"
    );
    private string _key = "";
    private Sprite? _sprite;
    private SpriteImage _image;

    public string Key
    {
        get => _key;
        set
        {
            _key = value;
            _sprite = value.Length > 0 ? Sprites.For(this) : null;
            Touch();
        }
    }

    /// <summary>Null shows nothing.</summary>
    public Sprite? Sprite
    {
        get => _sprite;
        set
        {
            _key = value?.Key ?? "";
            Change(ref _sprite, value);
        }
    }

    /// <summary>Whether the sprite keeps its proportions. Otherwise it is stretched.</summary>
    public bool KeepAspect
    {
        get;
        set => Change(ref field, value);
    } = true;

    /// <summary>Fills the whole rectangle and cuts off the rest of the sprite.</summary>
    public bool Cover
    {
        get;
        set => Change(ref field, value);
    }

    /// <summary>Share of the rectangle that is shown, 0 to 1, for progress bars and cool-downs.</summary>
    public float Fill
    {
        get;
        set => Change(ref field, value);
    } = 1;
    public FillWay FillWay
    {
        get;
        set => Change(ref field, value);
    }

    protected override bool TellsChanges => true;

    public override void Draw(SKCanvas canvas, float width, float height, float alpha)
    {
        if (_sprite == null)
        {
            if (_key.Length == 0)
                return;
            Placeholder.Color = new SKColor(0x80, 0x77, 0xF0, (byte)(90 * alpha));
            var side = MathF.Min(width, height);
            canvas.DrawRoundRect(0, 0, width, height, side * 0.23f, side * 0.23f, Placeholder);
            canvas.Save();
            canvas.Translate(width / 2, height / 2);
            canvas.Scale(side * 0.3f);
            canvas.DrawPath(Star, Placeholder);
            canvas.Restore();
            return;
        }
        var (w, h) = Fit(_sprite, width, height);
        var left = (width - w) / 2;
        var top = (height - h) / 2;
        var (isOver, isPart) = (Cover && (w > width || h > height), Fill < 1);
        if (isOver || isPart)
            canvas.Save();
        // Cut off what is outside the rectangle. A smooth edge is slow on rotated sprites and hardly visible on small ones.
        if (isOver)
            canvas.ClipRect(new(0, 0, width, height), antialias: MathF.Min(width, height) > SmallSize);
        if (isPart)
            Cut(canvas, width, height);
        _sprite.Draw(canvas, new SKRect(left, top, left + w, top + h), ref _image, alpha, Color);
        if (isOver || isPart)
            canvas.Restore();
    }

    private (float Width, float Height) Fit(Sprite sprite, float width, float height)
    {
        if (!KeepAspect)
            return (width, height);
        var fit = Cover ? MathF.Max(width / sprite.Width, height / sprite.Height) : MathF.Min(width / sprite.Width, height / sprite.Height);
        return (sprite.Width * fit, sprite.Height * fit);
    }

    /// <summary>Renders the bitmap on another thread before the sprite is shown, so that no frame waits for it.</summary>
    public Task PaintApart()
    {
        if (_sprite == null)
            return Task.CompletedTask;
        var (w, h) = Fit(_sprite, Node.Box.Size.X, Node.Box.Size.Y);
        return w > 0 && h > 0 ? _sprite.PaintApart(w, h, Color) : Task.CompletedTask;
    }

    private void Cut(SKCanvas canvas, float width, float height)
    {
        var fill = MathF.Max(0, Fill);
        if (FillWay != FillWay.Clockwise)
        {
            canvas.ClipRect(FillWay == FillWay.Right ? new(0, 0, width * fill, height) : new(0, height * (1 - fill), width, height));
            return;
        }
        // The circle is large enough to reach the corners of the rectangle.
        using var path = new SKPathBuilder();
        path.MoveTo(width / 2, height / 2);
        path.ArcTo(new SKRect(-width, -height, 2 * width, 2 * height), -90, 360 * fill, forceMoveTo: false);
        path.Close();
        using var sector = path.Detach();
        canvas.ClipPath(sector, antialias: true);
    }
}
