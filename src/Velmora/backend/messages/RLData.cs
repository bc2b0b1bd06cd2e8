using System.Globalization;

namespace Velmora;

public interface IRLData
{
    IDictionary<string, object?> BaseData { get; }
}

/// <summary>
/// One JSON object of the game server, with typed getters and a fixed key order. A getter returns null if the key is missing or
/// the value has another type.
/// </summary>
public class RLData : IRLData
{
    internal const string DatePattern = "yyyy-MM-dd'T'HH:mm'Z'";

    protected readonly OrderedDictionary<string, object?> _data;

    public RLData() => _data = [];

    /// <summary>Shares the data of the wrapper. Does not copy it.</summary>
    public RLData(RLData wrapper) => _data = wrapper._data;

    /// <summary>Copies the entries. Nested maps become records.</summary>
    public RLData(IDictionary<string, object?> map)
    {
        _data = new(map.Count);
        foreach (var (key, value) in map)
            _data[key] = ToRLType(value);
    }

    public virtual IDictionary<string, object?> BaseData => _data;

    public string JSON => RLJson.To(_data);

    public bool ContainsKey(string key) => _data.ContainsKey(key);

    public string? GetString(string key) => Get(key) as string;

    public bool? GetBoolean(string key) => Get(key) as bool?;

    public int? GetInt(string key) => ToInt(Get(key));

    public long? GetLong(string key) =>
        Get(key) switch
        {
            double number => Round(number),
            long number => number,
            _ => null,
        };

    public long? GetNumber(string key) =>
        Get(key) switch
        {
            double number => Round(number),
            float number => Round(number),
            long number => number,
            int number => number,
            _ => null,
        };

    public double? GetDouble(string key) => Get(key) as double?;

    public float? GetFloat(string key) =>
        Get(key) switch
        {
            double number => (float)number,
            float number => number,
            _ => null,
        };

    public DateTime? GetDate(string key) =>
        DateTime.TryParseExact(
            GetString(key),
            DatePattern,
            CultureInfo.InvariantCulture,
            DateTimeStyles.AssumeUniversal | DateTimeStyles.AdjustToUniversal,
            out var date
        )
            ? date
            : null;

    public RLData? GetObject(string key) => ToRecord(Get(key));

    public RLData? GetRLData(string key) => GetObject(key);

    /// <summary>The stored list itself. Objects in it are raw maps.</summary>
    public List<object?>? GetObjectList(string key) => Get(key) as List<object?>;

    public List<RLData>? GetRLDataList(string key) => GetObjectList(key)?.Select(ToRecord).OfType<RLData>().ToList();

    public List<string>? GetStringList(string key) =>
        Get(key) switch
        {
            List<object?> list => list.OfType<string>().ToList(),
            IEnumerable<string> list => list.ToList(),
            _ => null,
        };

    public List<int>? GetIntList(string key) =>
        Get(key) switch
        {
            List<object?> list => list.Select(ToInt).OfType<int>().ToList(),
            IEnumerable<int> list => list.ToList(),
            _ => null,
        };

    private object? Get(string key) => _data.GetValueOrDefault(key);

    private static object? ToRLType(object? value) => value is IDictionary<string, object?> map ? new RLData(map) : value;

    private static RLData? ToRecord(object? value) => value as RLData ?? ToRLType(value) as RLData;

    private static int? ToInt(object? value) =>
        value switch
        {
            double number when Math.Round(number) is >= int.MinValue and <= int.MaxValue => (int)Math.Round(number),
            int number => number,
            _ => null,
        };

    // 2^63 is the first double above the range of a long. NaN fails both comparisons.
    private static long? Round(double number) =>
        Math.Round(number) is >= -9223372036854775808.0 and < 9223372036854775808.0 ? (long)Math.Round(number) : null;
}

/// <summary>A writable record. Setting a key again keeps its position.</summary>
public class RLRequestData : RLData
{
    public RLRequestData() { }

    public RLRequestData(IDictionary<string, object?> map)
        : base(map) { }

    public RLRequestData Add(string key, object? value)
    {
        _data[key] = value;
        return this;
    }

    public RLRequestData AddString(string key, string? value) => Add(key, value);

    public RLRequestData AddNumber(string key, long value) => Add(key, value);

    public RLRequestData AddBoolean(string key, bool value) => Add(key, value);

    public RLRequestData AddDate(string key, DateTime value) =>
        Add(key, value.ToUniversalTime().ToString(DatePattern, CultureInfo.InvariantCulture));

    /// <summary>Adds the record's own map, so later changes to the record show here too.</summary>
    public RLRequestData AddObject(string key, RLData value) => Add(key, value.BaseData);

    public RLRequestData AddStringList(string key, IList<string> value) => Add(key, value);

    public RLRequestData AddObjectList(string key, IList<RLData> value) => Add(key, value);

    public RLRequestData AddNumberList<T>(string key, IList<T> value)
        where T : struct => Add(key, value);
}

/// <summary>A record with an "@class" entry.</summary>
public class RLObject : RLRequestData
{
    public RLObject(string type) => Add("@class", type);

    protected RLObject(IDictionary<string, object?> map)
        : base(map) { }

    public string? Type => GetString("@class");

    /// <summary>Parses the text. Null if it is not a JSON object.</summary>
    public static RLObject? FromJson(string? text) => RLJson.From(text) is IDictionary<string, object?> map ? new RLObject(map) : null;
}
