/*
 * Parses a text into a map, which is empty if the reader returns null, and runs an action only for
 * keys that are present, passing null values as "".
 */
using System.Globalization;

namespace Velmora;

/// <summary>Reads JSON objects that have no class as maps.</summary>
public static class JSONUtils
{
    public static Dictionary<string, object?> ParseJSON(string json) => Json.Read<Dictionary<string, object?>>(json) ?? [];

    public static void GetAsStringIfContainsKey(Dictionary<string, object?> json, string paramName, Action<string> action)
    {
        if (json.TryGetValue(paramName, out var value))
            action(Convert.ToString(value, CultureInfo.InvariantCulture) ?? "");
    }
}
