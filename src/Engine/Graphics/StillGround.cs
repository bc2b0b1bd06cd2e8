using SkiaSharp;

namespace Engine;

/// <summary>
/// Everything under one of the upper layers, as a picture: a popup that opens or confetti that flies over a page does not have the
/// page drawn anew with every frame, only what changes on it.
/// </summary>
internal sealed class StillGround
{
    private SKSurface? _surface;
    private SKImage? _picture;
    private SKSizeI _size;

    /// <summary>The layer that it lies under; none while there is no picture.</summary>
    public CanvasLayer? Under { get; private set; }

    /// <summary>How many things there are in it.</summary>
    public int Things { get; set; }

    /// <summary>Where it is not as it should be.</summary>
    public SKRectI Stale { get; set; }

    /// <param name="window">Shows nearly the same already; without it all is drawn.</param>
    public void Begin(CanvasLayer under, int things, int width, int height, SKSurface? window)
    {
        Forget();
        (Under, Things, Stale) = (under, things, new(0, 0, width, height));
        if (_surface == null || _size != new SKSizeI(width, height))
        {
            _surface?.Dispose();
            _size = new(width, height);
            _surface = SKSurface.Create(new SKImageInfo(width, height, SKImageInfo.PlatformColorType, SKAlphaType.Opaque));
        }
        if (window == null)
            return;
        using var pixels = window.PeekPixels();
        using var seen = SKImage.FromPixels(pixels);
        _surface.Canvas.DrawImage(seen, 0, 0, SKSamplingOptions.Default);
    }

    /// <summary>Has the stale part drawn again.</summary>
    public void Renew(Action<SKCanvas> draw)
    {
        // A picture that is still held would be copied when its surface is drawn on.
        _picture?.Dispose();
        _picture = null;
        var canvas = _surface!.Canvas;
        canvas.Save();
        canvas.ClipRect(Stale);
        canvas.Clear(SKColors.Black);
        draw(canvas);
        canvas.Restore();
        Stale = SKRectI.Empty;
    }

    public void Forget()
    {
        _picture?.Dispose();
        (_picture, Under) = (null, null);
        Stale = SKRectI.Empty;
    }

    public void Draw(SKCanvas canvas)
    {
        canvas.ResetMatrix();
        canvas.DrawImage(_picture ??= _surface!.Snapshot(), 0, 0, SKSamplingOptions.Default);
    }
}
