using SkiaSharp;

namespace Velmora;

// The server also compiles the game's class PhotoFile. These classes replace the two parts of the engine that it uses.

internal static class Log
{
    /// <summary>Writes nothing: a picture that cannot be read is sent as it is.</summary>
    public static void Warn(string text) { }
}

internal static class Sampling
{
    public static readonly SKSamplingOptions Smooth = new(SKFilterMode.Linear, SKMipmapMode.Linear);
}
