namespace Velmora;

/// <summary>The pairs of a strand: A belongs to T, C to G.</summary>
public static class DnaStrand
{
    public const string acidNames = "ATCG";
    private const string acidMatchNames = "TAGC";

    /// <summary>Draws the first base of each pair.</summary>
    public static string Make(int length, ISeededRandom random) =>
        string.Concat(Enumerable.Range(0, length).Select(_ => acidNames[random.Range(0, acidNames.Length)]));

    public static char Partner(char acid) => acidMatchNames[acidNames.IndexOf(acid)];
}
