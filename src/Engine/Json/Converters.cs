using System.Collections;
using System.Collections.Concurrent;
using System.Globalization;
using System.Numerics;
using Newtonsoft.Json;
using Newtonsoft.Json.Linq;

namespace Engine;

/// <summary>"#RRGGBB"; null is the colour that is not set.</summary>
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

/// <summary>Nothing has as many colours. Those of a stranger's text would be written back much longer than they came.</summary>
public sealed class ColorsConverter : JsonConverter<Rgba[]>
{
    private const int MaxColours = 16;

    public override bool CanWrite => false;

    public override void WriteJson(JsonWriter writer, Rgba[]? value, JsonSerializer serializer) => throw new NotSupportedException();

    public override Rgba[]? ReadJson(JsonReader reader, Type type, Rgba[]? existing, bool hasExisting, JsonSerializer serializer) =>
        serializer.Deserialize<List<Rgba>>(reader)?.Take(MaxColours).ToArray();
}

/// <summary>A flat array of colours and times, ["#0CCCAD",0.0,"#00548E",1.0]; the alpha keys are not kept.</summary>
public sealed class GradientConverter : JsonConverter<Gradient>
{
    /// <summary>Nobody sees more, and tens of thousands in a text from a stranger would take seconds to be painted.</summary>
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

    /// <summary>Missing members are 0, null is the zero vector.</summary>
    public static (float X, float Y, float Z) Read(JsonReader reader)
    {
        if (reader.TokenType == JsonToken.Null)
            return default;
        var members = JObject.Load(reader);
        return (Member("x"), Member("y"), Member("z"));

        float Member(string name) => members[name]?.Value<float>() ?? 0;
    }
}

/// <summary>Maps and sets keep no order of their own, so they are written sorted: texts are compared to find unsaved changes.</summary>
internal sealed class SortedMapWriter : JsonConverter
{
    public static readonly SortedMapWriter Instance = new();

    public override bool CanRead => false;

    private readonly ConcurrentDictionary<Type, bool> _known = [];

    // Asked for every single value, so the answers are kept.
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
