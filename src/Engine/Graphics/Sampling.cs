using SkiaSharp;

namespace Engine;

/// <summary>How bitmaps are drawn at another size.</summary>
public static class Sampling
{
    // Blending two mipmap levels looks the same and takes ten times as long without graphics hardware.
    public static readonly SKSamplingOptions Smooth = new(SKFilterMode.Linear, SKMipmapMode.Nearest);
}
