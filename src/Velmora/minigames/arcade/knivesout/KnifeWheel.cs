namespace Velmora;

/// <summary>The rules of the turning wheel, in degrees.</summary>
public static class KnifeWheel
{
    /// <summary>What changes with every knife: the light, by one or two, and the way that the wheel turns, 1 or -1.</summary>
    public static (int NextLight, int Direction) Turn(ISeededRandom random) => (random.Range(1, 3), random.Next(100) > 50 ? 1 : -1);

    /// <summary>Whether a knife lands less than half the span beside one that sticks already.</summary>
    public static bool Clash(float angle, float earlier, float span) => (angle + 360_000 - earlier + span / 2) % 360 < span;
}
