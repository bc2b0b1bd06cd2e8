namespace Velmora.Bench;

/// <summary>
/// Prints measurements with their limits. A value that is more than 50 % over its limit ends the benchmark with an error. Smaller
/// differences may come from the machine.
/// </summary>
internal static class Goal
{
    public static bool Missed { get; private set; }

    /// <param name="tolerance">
    /// How many times the limit is allowed. Use less for values that do not depend on the speed of the machine.
    /// </param>
    /// <returns>The value and its limit as text.</returns>
    public static string Within(this double figure, double goal, string unit = "ms", double tolerance = 1.5)
    {
        var missed = figure > goal * tolerance;
        Missed |= missed;
        return $"{figure:N1} {unit} ({(missed ? "MISSES" : "within")} {goal:0.###})";
    }
}
