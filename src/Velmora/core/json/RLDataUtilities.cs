/*
 * Reads single values from an RLData record and falls back to a default. Most getters test
 * ContainsKey, so the default stands for a missing key only, and a key that is present can still
 * give null. The number getters instead use the default whenever the record returns null.
 */
namespace Velmora;

/// <summary>Typed getters with default values for server records.</summary>
public static class RLDataUtilities
{
    public static string? GetStringIfContainsKey(RLData data, string key, string? defaultValue = null) =>
        data.ContainsKey(key) ? data.GetString(key) : defaultValue;

    public static int GetIntIfContainsKey(RLData data, string key, int defaultValue = 0) => data.GetInt(key) ?? defaultValue;

    /// <summary>
    /// The default is an int, so a fallback beyond the int range cannot be passed.
    /// </summary>
    public static long GetLongIfContainsKey(RLData data, string key, int defaultValue = 0) => data.GetLong(key) ?? defaultValue;

    /// <summary>
    /// Returns the map behind the nested record, or null if the key is present but holds no record.
    /// </summary>
    public static IDictionary<string, object?>? GetDictionaryIfContainsKey(
        RLData data,
        string key,
        IDictionary<string, object?>? defaultValue = null
    ) => data.ContainsKey(key) ? data.GetRLData(key)?.BaseData : defaultValue;

    public static List<RLData>? GetRLDataListIfContainsKey(RLData data, string key, List<RLData>? defaultValue = null) =>
        data.ContainsKey(key) ? data.GetRLDataList(key) : defaultValue;

    /// <summary>The readable records of a list as objects. Each enumeration creates new ones.</summary>
    public static IEnumerable<T>? GetObjectListIfContainsKey<T>(RLData data, string key, IEnumerable<T>? defaultValue = null) =>
        data.ContainsKey(key) ? data.GetRLDataList(key)?.Select(record => Json.ReadWhatFits<T>(record.JSON)).OfType<T>() : defaultValue;

    /// <summary>
    /// ToArray runs the lazy query once, so the array keeps the same objects however often it is
    /// read.
    /// </summary>
    public static T[]? GetObjectArrayIfContainsKey<T>(RLData data, string key, T[]? defaultValue = null) =>
        data.ContainsKey(key) ? GetObjectListIfContainsKey<T>(data, key)?.ToArray() : defaultValue;

    /// <summary>
    /// The default serves twice: for a missing key and as the fallback handed to the date parser.
    /// </summary>
    public static DateTime TryGetDate(RLData data, string key, DateTime defaultValue) =>
        data.ContainsKey(key) ? VelmoraPrefs.TryParseDate(data.GetString(key), defaultValue) : defaultValue;
}
