namespace Velmora;

/// <summary>
/// What is drawn over what on a slope. Whatever the skier has passed lies behind it, whatever is still to come stands in front.
/// </summary>
internal static class SlopeOrder
{
    public const int Lines = -5,
        Tracks = -4,
        Shadows = -3,
        Flat = -2,
        Below = -1,
        Passed = 0,
        Skier = 1,
        Ahead = 2,
        Above = 3;
}
