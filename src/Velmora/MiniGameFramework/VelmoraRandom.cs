namespace Velmora;

/// <summary>
/// Seeded random numbers for rounds. Without a seed, the sequence is random. After <see cref="SetSeed"/>, it is the same on every
/// device and .NET version. The built-in generator does not guarantee that.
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

    // Draw the keys before sorting, because OrderBy skips the key of a single item. The sort must be stable, as OrderBy is.
    public List<T> RandomizeList<T>(IEnumerable<T> items) =>
        items.Select(item => new Drawn<T>(item, Next())).ToList().OrderBy(drawn => drawn.Key).Select(drawn => drawn.Item).ToList();

    // Use a class: with a value type, the runtime would compile the sorting code again when the first screen opens.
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
