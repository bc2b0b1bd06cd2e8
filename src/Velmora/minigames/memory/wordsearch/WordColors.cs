namespace Velmora;

/// <summary>Colours of found words, in the order in which they are found.</summary>
public static class WordColors
{
    public static readonly Rgba[] All = ["#CC7E00", "#7A55E8", "#E0457B", "#1E86D2", "#3C9E4A", "#C2571A", "#2A7F8C", "#A23FB5"];

    private static readonly Dictionary<Rgba, BoxStyle> Plates = [],
        Chips = [];

    public static Rgba Lighter(Rgba color) => new((color.R + 1) / 2, (color.G + 1) / 2, (color.B + 1) / 2, color.A);

    /// <summary>Style of the plate behind a letter.</summary>
    public static BoxStyle Plate(Rgba color) => Get(Plates, color, 6, 16);

    /// <summary>Style of the plate behind a word in the list.</summary>
    public static BoxStyle Chip(Rgba color) => Get(Chips, color, 10, 32);

    private static BoxStyle Get(Dictionary<Rgba, BoxStyle> known, Rgba color, float lip, float corner) =>
        known.TryGetValue(color, out var style)
            ? style
            : known[color] = new()
            {
                Fill = color,
                Lip = lip,
                LipColor = RaisedButton.Shade(color),
                Corner = corner,
            };
}
