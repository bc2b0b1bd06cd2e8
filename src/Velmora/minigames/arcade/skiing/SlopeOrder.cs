namespace Velmora;

/// <summary>Drawing order on a slope. Items that the skier has passed lie behind the skier, the others in front.</summary>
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
