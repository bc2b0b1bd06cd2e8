/*
 * Holds the category keys and finds a colour by key value, not by constant name: "focus" gives
 * 6f82ff, but "Visual" is unknown and gives grey.
 */
namespace Velmora;

public static class MiniGameCategory
{
    public const string Visual = "focus";
    public const string Numbers = "numbers";
    public const string Memory = "memory";
    public const string Speed = "speed";
    public const string Logic = "logic";

    public static readonly string[] allCategories = [Visual, Numbers, Memory, Speed, Logic];

    /// <summary>
    /// A category added to allCategories needs an entry here too, or CatgColor returns grey for it.
    /// </summary>
    private static readonly Dictionary<string, string> Colors = new()
    {
        [Visual] = "6f82ff",
        [Numbers] = "51b38c",
        [Memory] = "ff6d63",
        [Speed] = "ffaf59",
        [Logic] = "ff8f65",
    };

    /// <summary>The colour of a category. Grey if it is unknown.</summary>
    public static Rgba CatgColor(string? category) =>
        category is not null && Colors.TryGetValue(category, out var hex) ? VelmoraPrefs.hexToColor(hex) : new Rgba(0.5f, 0.5f, 0.5f);
}
