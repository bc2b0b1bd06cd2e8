using SkiaSharp;

namespace Engine;

/// <summary>How pixels are drawn in another size.</summary>
public static class Sampling
{
    // Mixing neighbouring mipmaps as well would look the same and take the processor ten times as long.
    public static readonly SKSamplingOptions Smooth = new(SKFilterMode.Linear, SKMipmapMode.Nearest);
}
