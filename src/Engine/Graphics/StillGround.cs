using SkiaSharp;

namespace Engine;

/// <summary>
/// A picture of everything below one of the upper layers. While a popup opens or confetti flies over a page, the page is copied
/// from here, and only its changes are drawn.
/// </summary>
internal sealed class StillGround
{
    private SKSurface? _surface;
    private SKImage? _picture;
    private SKSizeI _size;

    /// <summary>The first layer above the picture. Null while there is no picture.</summary>
    public CanvasLayer? Under { get; private set; }

    /// <summary>Number of items in the picture.</summary>
    public int Things { get; set; }

    /// <summary>The part of the picture, in pixels, that is outdated.</summary>
    public SKRectI Stale { get; set; }

    /// <param name="window">A surface with nearly the same content, to copy from. Null draws everything.</param>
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

    /// <summary>Draws the outdated part again.</summary>
    public void Renew(Action<SKCanvas> draw)
    {
        // Drawing on a surface copies it while a snapshot of it exists.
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
