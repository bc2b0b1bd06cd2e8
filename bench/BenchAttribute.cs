namespace Velmora.Bench;

/// <summary>Marks a benchmark that runs with "bench NAME". The method may take the remaining arguments and may return a task.</summary>
/// <param name="measures">Short description for the list of benchmarks.</param>
[AttributeUsage(AttributeTargets.Method)]
internal sealed class BenchAttribute(string name, string measures) : Attribute
{
    public string Name => name;
    public string Measures => measures;

    /// <summary>Whether to run in a published build, which is compiled ahead of time as players have it.</summary>
    public bool Published { get; set; }
}
