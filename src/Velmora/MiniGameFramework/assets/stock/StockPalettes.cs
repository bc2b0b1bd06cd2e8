/*
 * Holds the built-in palettes and converts between colours and the text entries of a picker.
 * EntryOf turns colours into a palette key or a row of hex codes, and Load turns either form back
 * into a palette. Register must have added the palettes to the content store before a key can be
 * loaded.
 */
namespace Velmora;

/// <summary>Palettes of four matching colours. Their keys are "Palette_Fair" and so on.</summary>
public static class StockPalettes
{
    /// <summary>
    /// The order counts: Keys follows it, and EntryOf returns the first palette that matches.
    /// </summary>
    private static readonly (string Name, Rgba[] Colors)[] All =
    [
        ("Fair", [Look.Coral, Look.Gold, Look.Mint, Look.Violet]),
        ("Meadow", ["#FFE55C", Look.Leaf, "#0E6B4A", "#6BDEF9"]),
        ("Candy", ["#FF8CC6", "#FFE0C2", "#A93FB5", "#9BE6FF"]),
        ("Sea", ["#9BE6FF", "#4A9BFF", "#0B6C98", "#2FD6B4"]),
        ("Sunset", ["#FFC46B", "#FF9A5C", "#F0617A", "#6A2C91"]),
        ("Night", ["#C3CAF8", "#8077F0", "#4B46C8", "#FF9AF0"]),
        ("Harvest", ["#E8693A", "#FFC53D", "#8A5A4A", "#87C014"]),
        ("Ice", [Look.Cream, "#C9FFE9", "#9BE6FF", "#93A5FF"]),
    ];

    public static IEnumerable<string> Keys => All.Select(entry => Key(entry.Name));

    /// <summary>The entry of these colours in a picker: the key of the palette that starts with them, or the colours themselves.</summary>
    public static string EntryOf(IReadOnlyCollection<Rgba> colors) =>
        All.FirstOrDefault(entry =>
            entry.Colors.Take(colors.Count).Select(color => color.ToHex()).SequenceEqual(colors.Select(color => color.ToHex()))
        ).Name
            is { } name
            ? Key(name)
            : string.Concat(colors.Select(color => color.ToHex()));

    /// <summary>
    /// A leading # marks a row of hex codes, so "#FF8CC6#FFE0C2" gives two colours. The split
    /// removes each #, which is put back before the conversion. A key gives the whole palette, even
    /// if EntryOf matched only its first colours.
    /// </summary>
    public static async Task<ColorPalette?> Load(ConfigurableMinigameAssetManager assets, string entry) =>
        entry.StartsWith('#')
            ? new([.. entry.Split('#', StringSplitOptions.RemoveEmptyEntries).Select(hex => (Rgba)("#" + hex))])
            : await assets.LoadAsset<ColorPalette>(entry);

    private static string Key(string name) => "Palette_" + name;

    internal static void Register(ContentStore content)
    {
        foreach (var (name, colors) in All)
            content.Add(Key(name), () => new ColorPalette(colors));
    }
}
