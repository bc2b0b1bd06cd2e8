namespace Velmora.Bench;

/// <summary>
/// Marks what "bench NAME" measures. The method may take the words behind the name, and may return a task.
/// </summary>
/// <param name="measures">In a few words; "bench" alone shows them.</param>
[AttributeUsage(AttributeTargets.Method)]
internal sealed class BenchAttribute(string name, string measures) : Attribute
{
    public string Name => name;
    public string Measures => measures;

    /// <summary>Runs in a build that is compiled ahead, as players have it.</summary>
    public bool Published { get; set; }
}
