/*
 * Factors to multiply by when converting times: 250 ms * MSToSeconds = 0.25 s.
 */
namespace Velmora;

public static class Constants
{
    public const float MSToSeconds = 0.001f;
    public const float SecondsToMS = 1000;
}
