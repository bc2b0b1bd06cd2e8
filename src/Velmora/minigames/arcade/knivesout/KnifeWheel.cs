namespace Velmora;

/// <summary>Rules of the turning wheel. Angles are in degrees.</summary>
public static class KnifeWheel
{
    /// <summary>Draws the changes for the next knife: 1 or 2 steps to the next light, and the direction of the wheel, 1 or -1.</summary>
    public static (int NextLight, int Direction) Turn(ISeededRandom random) => (random.Range(1, 3), random.Next(100) > 50 ? 1 : -1);

    /// <summary>Whether a knife lands less than half the span away from one that already sticks.</summary>
    public static bool Clash(float angle, float earlier, float span) => (angle + 360_000 - earlier + span / 2) % 360 < span;
}
