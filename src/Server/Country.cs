using System.Globalization;

namespace Velmora.Server;

internal static class Country
{
    /// <summary>The country in this machine's settings, as two letters; null when there is none.</summary>
    public static string? OfThisMachine { get; } =
        CultureInfo.CurrentCulture.Name.Contains('-') && IsCode(RegionInfo.CurrentRegion.TwoLetterISORegionName)
            ? RegionInfo.CurrentRegion.TwoLetterISORegionName
            : null;

    public static bool IsCode(string? text) => text is { Length: 2 } && text.All(char.IsAsciiLetterUpper);
}
