namespace Velmora;

/// <summary>Colours of tiles and blocks that are easy to tell apart. The first ones differ the most.</summary>
public static class PuzzleColors
{
    public static readonly IReadOnlyList<Rgba> All =
    [
        Look.Coral,
        Look.Gold,
        Look.Mint,
        Look.Violet,
        Look.Sky,
        "#FF9AE0",
        "#9BE37A",
        "#FF9E4A",
        Look.Cream,
    ];
}
