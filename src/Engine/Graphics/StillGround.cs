using SkiaSharp;

namespace Engine;

/// <summary>
/// Everything under one of the upper layers, as a picture for as long as nothing in it changes: confetti over a resting page does
/// not have the page drawn anew with every frame.
/// </summary>
internal sealed class StillGround
{
    private SKSurface? _surface;
    private SKImage? _picture;
    private SKSizeI _size;

    /// <summary>The layer that it lies under; none while there is no picture.</summary>
    public CanvasLayer? Under { get; private set; }

    /// <summary>The surface for a new picture; it has the size of the whole screen.</summary>
    public SKCanvas Begin(int width, int height)
    {
        Forget();
        if (_surface == null || _size != new SKSizeI(width, height))
        {
            _surface?.Dispose();
            _size = new(width, height);
            _surface = SKSurface.Create(new SKImageInfo(width, height, SKImageInfo.PlatformColorType, SKAlphaType.Opaque));
        }
        _surface.Canvas.Clear(SKColors.Black);
        return _surface.Canvas;
    }

    public void End(CanvasLayer under)
    {
        _picture = _surface!.Snapshot();
        Under = under;
    }

    public void Forget()
    {
        // A picture that is still held would be copied when its surface is drawn on.
        _picture?.Dispose();
        (_picture, Under) = (null, null);
    }

    public void Draw(SKCanvas canvas)
    {
        canvas.ResetMatrix();
        canvas.DrawImage(_picture, 0, 0, SKSamplingOptions.Default);
    }
}
