using System.Collections;
using System.Collections.Concurrent;
using System.Globalization;
using System.Numerics;
using Newtonsoft.Json;
using Newtonsoft.Json.Linq;

namespace Engine;

/// <summary>Writes a colour as "#RRGGBB". Null in the text gives the default colour, which means "not set".</summary>
public sealed class HexColorConverter : JsonConverter<Rgba>
{
    public override void WriteJson(JsonWriter writer, Rgba value, JsonSerializer serializer) => writer.WriteValue(value.ToHex());

    public override Rgba ReadJson(JsonReader reader, Type type, Rgba existing, bool hasExisting, JsonSerializer serializer) =>
        reader.TokenType switch
        {
            JsonToken.Null => default,
            JsonToken.String => Rgba.Parse((string)reader.Value!),
            _ => throw new JsonSerializationException($"{reader.Path}: a colour is a text, not {reader.TokenType}"),
        };
}

/// <summary>
/// Reads at most 16 colours, which is enough for everything. A very long list in another player's level would get even longer
/// when it is written back.
/// </summary>
public sealed class ColorsConverter : JsonConverter<Rgba[]>
{
    private const int MaxColours = 16;

    public override bool CanWrite => false;

    public override void WriteJson(JsonWriter writer, Rgba[]? value, JsonSerializer serializer) => throw new NotSupportedException();

    public override Rgba[]? ReadJson(JsonReader reader, Type type, Rgba[]? existing, bool hasExisting, JsonSerializer serializer) =>
        serializer.Deserialize<List<Rgba>>(reader)?.Take(MaxColours).ToArray();
}

/// <summary>
/// Writes a gradient as a flat array of colours and times: ["#0CCCAD",0.0,"#00548E",1.0]. Transparency is not stored.
/// </summary>
public sealed class GradientConverter : JsonConverter<Gradient>
{
    /// <summary>
    /// More colours cannot be distinguished, and tens of thousands from another player's level would take seconds to paint.
    /// </summary>
    private const int MaxColours = 100;

    public override void WriteJson(JsonWriter writer, Gradient? value, JsonSerializer serializer)
    {
        if (value == null)
        {
            writer.WriteNull();
            return;
        }
        writer.WriteStartArray();
        foreach (var key in value.Colours)
        {
            writer.WriteValue(key.Colour.ToHex());
            writer.WriteValue(key.Time);
        }
        writer.WriteEndArray();
    }

    public override Gradient ReadJson(JsonReader reader, Type type, Gradient? existing, bool hasExisting, JsonSerializer serializer)
    {
        if (reader.TokenType == JsonToken.Null)
            return new Gradient();
        var items = JArray.Load(reader);
        var keys = new ColourKey[Math.Min(items.Count / 2, MaxColours)];
        for (var i = 0; i < keys.Length; i++)
            keys[i] = new(Rgba.Parse(items[2 * i].Value<string>()), items[2 * i + 1].Value<float>());
        return new Gradient(keys);
    }
}

public sealed class Vector2Converter : JsonConverter<Vector2>
{
    public override void WriteJson(JsonWriter writer, Vector2 value, JsonSerializer serializer) =>
        VectorJson.Write(writer, value.X, value.Y);

    public override Vector2 ReadJson(JsonReader reader, Type type, Vector2 existing, bool hasExisting, JsonSerializer serializer)
    {
        var (x, y, _) = VectorJson.Read(reader);
        return new(x, y);
    }
}

public sealed class Vector3Converter : JsonConverter<Vector3>
{
    public override void WriteJson(JsonWriter writer, Vector3 value, JsonSerializer serializer) =>
        VectorJson.Write(writer, value.X, value.Y, value.Z);

    public override Vector3 ReadJson(JsonReader reader, Type type, Vector3 existing, bool hasExisting, JsonSerializer serializer)
    {
        var (x, y, z) = VectorJson.Read(reader);
        return new(x, y, z);
    }
}

internal static class VectorJson
{
    public static void Write(JsonWriter writer, float x, float y, float? z = null)
    {
        writer.WriteStartObject();
        writer.WritePropertyName("x");
        writer.WriteValue(x);
        writer.WritePropertyName("y");
        writer.WriteValue(y);
        if (z != null)
        {
            writer.WritePropertyName("z");
            writer.WriteValue(z.Value);
        }
        writer.WriteEndObject();
    }

    /// <summary>Missing members are 0. Null gives the zero vector.</summary>
    public static (float X, float Y, float Z) Read(JsonReader reader)
    {
        if (reader.TokenType == JsonToken.Null)
            return default;
        var members = JObject.Load(reader);
        return (Member("x"), Member("y"), Member("z"));

        float Member(string name) => members[name]?.Value<float>() ?? 0;
    }
}

/// <summary>
/// Writes maps and sets in sorted order, because they have no fixed order of their own. Unsaved changes are found by comparing
/// the texts.
/// </summary>
internal sealed class SortedMapWriter : JsonConverter
{
    public static readonly SortedMapWriter Instance = new();

    public override bool CanRead => false;

    private readonly ConcurrentDictionary<Type, bool> _known = [];

    // Called for every value, so the results are cached.
    public override bool CanConvert(Type type) =>
        _known.GetOrAdd(
            type,
            static type =>
                typeof(IDictionary).IsAssignableFrom(type)
                || type.GetInterfaces().Any(shown => shown.IsGenericType && shown.GetGenericTypeDefinition() == typeof(ISet<>))
        );

    public override void WriteJson(JsonWriter writer, object? value, JsonSerializer serializer)
    {
        if (value is IDictionary map)
        {
            writer.WriteStartObject();
            foreach (
                var (name, key) in map
                    .Keys.Cast<object>()
                    .Select(key => (Name(key), key))
                    .OrderBy(pair => pair.Item1, StringComparer.Ordinal)
            )
            {
                writer.WritePropertyName(name);
                serializer.Serialize(writer, map[key]);
            }
            writer.WriteEndObject();
        }
        else
        {
            writer.WriteStartArray();
            foreach (var item in ((IEnumerable)value!).Cast<object>().OrderBy(Name, StringComparer.Ordinal))
                serializer.Serialize(writer, item);
            writer.WriteEndArray();
        }
    }

    public override object ReadJson(JsonReader reader, Type type, object? existing, JsonSerializer serializer) =>
        throw new NotSupportedException();

    private static string Name(object key) => Convert.ToString(key, CultureInfo.InvariantCulture) ?? "";
}
