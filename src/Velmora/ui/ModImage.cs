using Newtonsoft.Json;
using Newtonsoft.Json.Linq;

namespace Velmora;

/// <summary>Width in which a picture is downloaded: 256 or 1024 pixels.</summary>
public enum ModImageSize
{
    Thumbnail,
    Full,
}

/// <summary>A picture chosen in the Game Lab: the player's own by its file name, or a stock picture by its name.</summary>
[JsonConverter(typeof(ModImageConverter))]
public interface IModImage
{
    string fileName { get; }
    bool isCustom { get; }
}

public sealed class ModImage : IModImage
{
    public string fileName { get; set; } = "";
    public bool isCustom { get; set; }
}

/// <summary>Stores every <see cref="IModImage"/> in one form and reads it back as a <see cref="ModImage"/>.</summary>
public sealed class ModImageConverter : JsonConverter<IModImage>
{
    public override void WriteJson(JsonWriter writer, IModImage? value, JsonSerializer serializer)
    {
        if (value == null)
        {
            writer.WriteNull();
            return;
        }
        writer.WriteStartObject();
        writer.WritePropertyName("fileName");
        writer.WriteValue(string.IsNullOrEmpty(value.fileName) ? null : value.fileName);
        writer.WritePropertyName("isCustom");
        writer.WriteValue(value.isCustom);
        writer.WriteEndObject();
    }

    public override IModImage ReadJson(JsonReader reader, Type type, IModImage? existing, bool hasExisting, JsonSerializer serializer)
    {
        if (reader.TokenType == JsonToken.Null)
            return new ModImage();
        if (!type.IsAssignableFrom(typeof(ModImage)))
        {
            // The type is the record of a library entry, not a reference to a picture.
            var entry = (IModImage)Activator.CreateInstance(type)!;
            serializer.Populate(reader, entry);
            return entry;
        }
        var image = JObject.Load(reader);
        return new ModImage { fileName = Member("fileName").Value<string>() ?? "", isCustom = Member("isCustom").Value<bool>() };

        JToken Member(string name) => image[name] ?? throw new JsonSerializationException($"A picture needs the member {name}");
    }
}
