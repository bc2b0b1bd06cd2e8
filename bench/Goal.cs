namespace Velmora.Bench;

/// <summary>
/// Figures beside what they should stay below. Whoever misses a goal by more than half ends the bench with an error: less than that
/// may be the machine.
/// </summary>
internal static class Goal
{
    public static bool Missed { get; private set; }

    /// <param name="tolerance">Less where the machine's speed changes nothing.</param>
    /// <returns>The figure and its goal, to be read by people.</returns>
    public static string Within(this double figure, double goal, string unit = "ms", double tolerance = 1.5)
    {
        var missed = figure > goal * tolerance;
        Missed |= missed;
        return $"{figure:N1} {unit} ({(missed ? "MISSES" : "within")} {goal:0.###})";
    }
}
