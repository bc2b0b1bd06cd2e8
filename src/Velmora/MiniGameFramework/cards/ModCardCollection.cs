/*
 * Reduces a collection to a small reference for saving and reads it back. The converter is
 * attached to the interface, so it also handles the classes that implement it. Reading through the
 * interface gives a plain ModCardCollection, whatever type was written, while a requested type
 * that cannot hold one is created and filled as a full record.
 */
using Newtonsoft.Json;
using Newtonsoft.Json.Linq;

namespace Velmora;

/// <summary>A card collection that was chosen in the Game Lab.</summary>
[JsonConverter(typeof(ModCardCollectionConverter))]
public interface IModCardCollection
{
    string displayName { get; }
    string id { get; }
    string[]? fileNames { get; }

    /// <summary>The collection contains the player's own pictures.</summary>
    bool isCustom { get; }
    int size { get; }
}

public sealed class ModCardCollection : IModCardCollection
{
    public string displayName { get; set; } = "";
    public string id { get; set; } = "";
    public string[]? fileNames { get; set; }
    public bool isCustom { get; set; }
    /// <summary>
    /// The converter does not write this, so it is 0 in a reference that ReadJson builds.
    /// GameCards.Load therefore checks the size of the collection it has loaded.
    /// </summary>
    public int size { get; set; }
}

/// <summary>Saves all types of collections in the same form. They are loaded as <see cref="ModCardCollection"/>.</summary>
public sealed class ModCardCollectionConverter : JsonConverter<IModCardCollection>
{
    public override void WriteJson(JsonWriter writer, IModCardCollection? value, JsonSerializer serializer)
    {
        if (value == null)
        {
            writer.WriteNull();
            return;
        }
        writer.WriteStartObject();
        writer.WritePropertyName("displayName");
        writer.WriteValue(value.displayName);
        writer.WritePropertyName("fileNames");
        // Null is saved as an empty array, so it does not come back as null.
        serializer.Serialize(writer, value.fileNames ?? []);
        writer.WritePropertyName("isCustom");
        writer.WriteValue(value.isCustom);
        writer.WritePropertyName("id");
        writer.WriteValue(value.id);
        writer.WriteEndObject();
    }

    public override IModCardCollection ReadJson(
        JsonReader reader,
        Type type,
        IModCardCollection? existing,
        bool hasExisting,
        JsonSerializer serializer
    )
    {
        // GameCards.Load treats the empty name without the custom flag as no choice.
        if (reader.TokenType == JsonToken.Null)
            return new ModCardCollection();
        if (!type.IsAssignableFrom(typeof(ModCardCollection)))
        {
            // This is the full record of a library entry and not just a reference to it.
            var entry = (IModCardCollection)Activator.CreateInstance(type)!;
            // Populate fills the object without calling this converter for it again, which
            // deserializing to the same type would do.
            serializer.Populate(reader, entry);
            return entry;
        }
        var collection = JObject.Load(reader);
        return new ModCardCollection
        {
            displayName = Member("displayName").Value<string>() ?? "",
            isCustom = Member("isCustom").Value<bool>(),
            id = Member("id").Value<string>() ?? "",
            fileNames = Member("fileNames").ToObject<string[]>(),
        };

        // A missing member throws, but a JSON null is still a token, so a null name passes and
        // becomes an empty string.
        JToken Member(string name) =>
            collection[name] ?? throw new JsonSerializationException($"A card collection needs the member {name}");
    }
}
