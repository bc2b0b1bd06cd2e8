namespace Velmora;

/// <summary>The backgrounds that players can choose, in this order. The record gameAssetStoreList says which are for sale.</summary>
public static class StockGradients
{
    private static readonly (string Name, Gradient Gradient)[] All =
    [
        ("Lagoon", new("#0CCCAD", "#00548E")),
        ("Sunset", new([new("#FFC46B", 0), new("#F0617A", 0.55f), new("#6A2C91", 1)])),
        ("Lilac", new([new("#E880FA", 0), new("#8377FC", 0.55f), new("#251D71", 1)])),
        ("Meadow", new("#B5E86C", "#1F8F6B")),
        ("Candy", new("#FF9AC8", "#A93FB5")),
        ("Sky", new("#9BE6FF", "#3F6FE0")),
        ("Peach", new("#FFC7A0", "#D4517A")),
        ("Night", new("#4B46C8", "#0F1234")),
        ("Honey", new("#FFE08A", "#E8693A")),
        ("Berry", new("#FF7A8A", "#5E1F6E")),
        ("Mint", new("#C9FFE9", "#23A493")),
        ("Cocoa", new("#E0B088", "#6B3A3F")),
        ("Deep_Sea", new([new("#2FD6B4", 0), new("#0B6C98", 0.5f), new("#101A4A", 1)])),
        ("Fair", new([new("#FFC53D", 0), new("#FF6D63", 0.5f), new("#8077F0", 1)])),
        ("Aurora", new([new("#7BFFD0", 0), new("#3F8FE0", 0.45f), new("#5B2A9E", 1)])),
        ("Flamingo", new([new("#FFE0C2", 0), new("#FF8FB1", 0.5f), new("#C13F9A", 1)])),
        ("Volcano", new([new("#FFB03B", 0), new("#D9382E", 0.5f), new("#2A1030", 1)])),
        ("Orchard", new([new("#FFE55C", 0), new("#87C014", 0.5f), new("#0E6B4A", 1)])),
        ("Galaxy", new([new("#FF9AF0", 0), new("#6F3FE0", 0.4f), new("#0C0E30", 1)])),
        ("Rainbow", new([new("#FF6D63", 0), new("#FFC53D", 0.28f), new("#3BDCC0", 0.58f), new("#6F57E6", 1)])),
    ];

    public static IEnumerable<Gradient> Gradients => All.Select(entry => entry.Gradient);

    public static IEnumerable<string> Keys => All.Select(entry => Key(entry.Name));

    /// <summary>The key of a built-in gradient, or null for any other. Compares the stored form.</summary>
    public static string? KeyOf(Gradient gradient)
    {
        var stored = Json.Write(gradient);
        return All.FirstOrDefault(entry => Json.Write(entry.Gradient) == stored).Name is { } name ? Key(name) : null;
    }

    /// <summary>The entry of a gradient in a picker: its key, or its stored form if it has none.</summary>
    public static string EntryOf(Gradient gradient) => KeyOf(gradient) ?? Json.Write(gradient);

    /// <summary>The entries of a picker. If the game has its own gradient, it comes first.</summary>
    public static IEnumerable<string> EntriesWith(Gradient? own) => own == null ? Keys : Keys.Prepend(EntryOf(own)).Distinct();

    public static async Task<Gradient?> Load(ConfigurableMinigameAssetManager assets, string entry) =>
        entry.StartsWith('[') ? Json.Read<Gradient>(entry) : (await assets.LoadAsset<GradientAsset>(entry))?.gradient;

    private static string Key(string name) => "Gradient_" + name;

    internal static void Register(ContentStore content)
    {
        foreach (var (name, gradient) in All)
            content.Add(Key(name), () => new GradientAsset(gradient));
    }
}
