namespace Velmora;

/// <summary>
/// Random numbers for everything that affects a puzzle. Each call draws exactly one number unless its comment says otherwise. Do
/// not change the order or number of calls: both players of a duel must get the same puzzle.
/// </summary>
public interface ISeededRandom
{
    /// <summary>Restarts the sequence for this seed.</summary>
    void SetSeed(string seed);

    int Next();
    int Next(int max);
    int Next(int min, int max);

    /// <summary>A whole number from <c>min</c> up to <c>max</c> - 1.</summary>
    int Range(int min, int max);

    float Next(float max);
    float Next(float min, float max);
    float Range(float min, float max);

    T GetRandomFromList<T>(IReadOnlyList<T> values);

    /// <summary>A shuffled copy. Draws one number for each item, in list order.</summary>
    List<T> RandomizeList<T>(IEnumerable<T> items);

    /// <summary>The numbers from 0 to <c>max</c> - 1 in ascending order. Draws nothing.</summary>
    List<int> GetSequenceIntList(int max);
}
