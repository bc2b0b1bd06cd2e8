namespace Velmora;

/// <summary>
/// The source of everything that shapes a puzzle. Each call is exactly one draw unless it says otherwise;
/// order and number of draws are the contract between the two players of a duel.
/// </summary>
public interface ISeededRandom
{
    /// <summary>Restarts the sequence that belongs to the text.</summary>
    void SetSeed(string seed);

    int Next();
    int Next(int max);
    int Next(int min, int max);

    /// <summary>A whole number from min up to, not including, max.</summary>
    int Range(int min, int max);

    float Next(float max);
    float Next(float min, float max);
    float Range(float min, float max);

    T GetRandomFromList<T>(IReadOnlyList<T> values);

    /// <summary>A shuffled copy; one draw for each item, in list order.</summary>
    List<T> RandomizeList<T>(IEnumerable<T> items);

    /// <summary>0, 1, ... max - 1 in ascending order; draws nothing.</summary>
    List<int> GetSequenceIntList(int max);
}
