using SkiaSharp;

namespace Velmora;

// The game's PhotoFile is compiled into the server too. These stand in for the two parts of the engine that it uses.

internal static class Log
{
    /// <summary>Writes nothing: a picture that cannot be read is sent as it is.</summary>
    public static void Warn(string text) { }
}

internal static class Sampling
{
    public static readonly SKSamplingOptions Smooth = new(SKFilterMode.Linear, SKMipmapMode.Linear);
}
