namespace Velmora;

/// <summary>
/// The seeded random of the rounds. A new one starts anywhere; after <see cref="SetSeed"/> its sequence is the same
/// on every device and every version of the runtime, which is why the generator is our own.
/// </summary>
public sealed class VelmoraRandom : ISeededRandom
{
    private SubtractiveGenerator _rng = new(Random.Shared.Next());

    public void SetSeed(string seed)
    {
        ArgumentNullException.ThrowIfNull(seed);
        _rng = new SubtractiveGenerator(Hash(seed));
    }

    public int Next() => _rng.Next(0, int.MaxValue);

    public int Next(int max) => _rng.Next(0, max);

    public int Next(int min, int max) => _rng.Next(min, max);

    public int Range(int min, int max) => _rng.Next(min, max);

    public float Next(float max) => Next(0f, max);

    public float Next(float min, float max) => (float)(((double)max - min) * _rng.Sample() + min);

    public float Range(float min, float max) => Next(min, max);

    public T GetRandomFromList<T>(IReadOnlyList<T> values) => values[Range(0, values.Count)];

    // The keys are drawn before sorting: OrderBy would not ask for the key of a single item. It is stable, as it must be.
    public List<T> RandomizeList<T>(IEnumerable<T> items) =>
        items.Select(item => new Drawn<T>(item, Next())).ToList().OrderBy(drawn => drawn.Key).Select(drawn => drawn.Item).ToList();

    // A class: for pairs of values the runtime would compile all of the sorting anew, when the first page opens.
    private sealed record Drawn<T>(T Item, int Key);

    public List<int> GetSequenceIntList(int max) => Enumerable.Range(0, Math.Max(max, 0)).ToList();

    internal static int Hash(string text)
    {
        var hash = 5381;
        foreach (var unit in text)
            hash = unchecked(hash * 33 + (unit & 0xFF));
        return hash;
    }
}
