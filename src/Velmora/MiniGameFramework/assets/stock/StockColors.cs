namespace Velmora;

/// <summary>The colours that players can choose, in this order. Their keys are "Color_Coral" and so on.</summary>
public static class StockColors
{
    private static readonly (string Name, Rgba Color)[] All =
    [
        ("Coral", Look.Coral),
        ("Orange", "#FF9A5C"),
        ("Gold", Look.Gold),
        ("Lemon", "#FFE55C"),
        ("Leaf", Look.Leaf),
        ("Mint", Look.Mint),
        ("Sky", Look.Sky),
        ("Blue", "#4A9BFF"),
        ("Violet", Look.Violet),
        ("Plum", "#A93FB5"),
        ("Pink", "#FF8CC6"),
        ("Berry", "#C93A6B"),
        ("Cocoa", "#8A5A4A"),
        ("Cream", Look.Cream),
        ("Mist", Look.Mist),
        ("Slate", "#6B74A8"),
        ("Forest", "#0E6B4A"),
        ("Sea", "#0B6C98"),
        ("Night", Look.Night7),
        ("Ink", Look.Ink),
    ];

    /// <summary>Extra colours for objects that players distinguish only by colour.</summary>
    private static readonly (string Name, Rgba Color)[] Strong =
    [
        ("Olive", "#AFC233"),
        ("Orchid", "#E17CF4"),
        ("Lagoon", "#34BECE"),
        ("Amber", "#FDB306"),
    ];

    public static IEnumerable<string> Keys => All.Select(entry => Key(entry.Name));

    public static IEnumerable<string> StrongKeys => Strong.Select(entry => Key(entry.Name));

    /// <summary>The entry of a colour in a picker: its key, or its hex code if it has none.</summary>
    public static string EntryOf(Rgba color) =>
        All.Concat(Strong).FirstOrDefault(entry => entry.Color.ToHex() == color.ToHex()).Name is { } name ? Key(name) : color.ToHex();

    public static async Task<Rgba?> Load(ConfigurableMinigameAssetManager assets, string entry) =>
        entry.StartsWith('#') ? (Rgba)entry : (await assets.LoadAsset<ColorAsset>(entry))?.color;

    private static string Key(string name) => "Color_" + name;

    internal static void Register(ContentStore content)
    {
        foreach (var (name, color) in All.Concat(Strong))
            content.Add(Key(name), () => new ColorAsset(color));
    }
}
