using System.Globalization;
using System.Text.RegularExpressions;
using Newtonsoft.Json;
using Newtonsoft.Json.Linq;

namespace Engine;

/// <summary>
/// The common settings for reading and writing JSON. Newtonsoft's attributes on members work as usual (rename, ignore, always
/// write, replace instead of append).
/// </summary>
public static partial class Json
{
    private static readonly MemberResolver AllMembers = new(),
        NullableMembers = new NullGuardingResolver();

    /// <summary>The first converter that accepts a type handles it. The game adds its own with <see cref="Register"/>.</summary>
    public static IReadOnlyList<JsonConverter> Converters => _converters;
    private static JsonConverter[] _converters =
    [
        new HexColorConverter(),
        new ColorsConverter(),
        new GradientConverter(),
        new Vector2Converter(),
        new Vector3Converter(),
    ];

    /// <summary>Adds a converter permanently. A second one of the same class is ignored.</summary>
    public static void Register(JsonConverter converter)
    {
        if (_converters.All(known => known.GetType() != converter.GetType()))
            _converters = [.. _converters, converter];
    }

    /// <summary>
    /// Merges a text into an object. Absent members keep their values, lists get the items appended, arrays are replaced,
    /// records and maps are merged. Malformed text is logged and gives false, but values before the error stay. A value of the
    /// wrong type throws a <see cref="JsonException"/>.
    /// </summary>
    /// <param name="only">
    /// Interfaces. An object that implements one of them gets only the members of that interface. Empty for all members.
    /// </param>
    public static bool Fill(string? text, object target, params Type[] only)
    {
        text ??= "";
        try
        {
            using var reader = new JsonTextReader(new StringReader(text));
            Serializer(only.Length == 0 ? AllMembers : new InterfaceContractResolver(only)).Populate(reader, target);
            while (reader.Read()) { }
            return true;
        }
        catch (JsonException e) when (!IsWellFormed(text))
        {
            Log.Error($"Json read failed: {e.Message} bad data: {Masked(text)}");
            return false;
        }
    }

    /// <summary>Creates an object from a text. Throws a <see cref="JsonException"/> when the text cannot be read.</summary>
    public static T? Read<T>(string text) => (T?)Read(text, typeof(T));

    public static object? Read(string text, Type type)
    {
        using var reader = new JsonTextReader(new StringReader(text));
        return Serializer(AllMembers).Deserialize(reader, type);
    }

    /// <summary>
    /// Like <see cref="Fill"/>, for text from other players or peers. Skips and logs values of the wrong type, and nulls in
    /// lists or for members that cannot be null. Stops reading after <see cref="MaxFaults"/> of them.
    /// </summary>
    public static bool FillWhatFits(string? text, object target, params Type[] only)
    {
        try
        {
            using var reader = Tree(text ??= "");
            Lenient(target.GetType(), only.Length == 0 ? NullableMembers : new NullGuardingResolver(only)).Populate(reader, target);
            return true;
        }
        // Any exception: the text may contain anything.
        catch (Exception e)
        {
            Log.Error($"Json read failed: {e.Message} bad data: {Masked(text!)}");
            return false;
        }
    }

    /// <summary>
    /// Like <see cref="Read{T}"/>, but skips values of the wrong type. Throws a <see cref="JsonException"/> when the text is
    /// not JSON. Null when the text holds something else or has too many faults.
    /// </summary>
    /// <param name="longest">Maximum length of a text value. Longer ones are skipped too.</param>
    public static T? ReadWhatFits<T>(string text, int longest = int.MaxValue)
    {
        using var reader = Tree(text, longest);
        try
        {
            return Lenient(typeof(T), NullableMembers).Deserialize<T>(reader);
        }
        catch (Exception e)
        {
            Log.Error($"A {typeof(T).Name} cannot be read and is skipped: {e.Message}");
            return default;
        }
    }

    /// <summary>Writes and reads an empty object, so that the serializer's code for the class is prepared.</summary>
    internal static void Learn(Type type)
    {
        var empty = Activator.CreateInstance(type);
        _ = Write(empty);
        var serializer = Serializer(NullableMembers);
        serializer.Error += (_, failure) => failure.ErrorContext.Handled = true;
        using var reader = Tree(WriteFull(empty));
        serializer.Deserialize(reader, type);
    }

    // The text reader loses its position at a value of the wrong type, so the text is parsed into a tree first.
    private static JTokenReader Tree(string text, int longest = int.MaxValue)
    {
        using var reader = new JsonTextReader(new StringReader(text)) { DateParseHandling = DateParseHandling.None };
        // Keep the first of several members with the same name. Replacing them searches the whole object each time, which is
        // too slow for tens of thousands.
        var tree = JToken.ReadFrom(reader, new() { DuplicatePropertyNameHandling = DuplicatePropertyNameHandling.Ignore });
        while (reader.Read()) { }
        if (tree is JContainer all)
        {
            // Replace the whole list: removing nulls one by one takes too long in a large list.
            foreach (var list in all.DescendantsAndSelf().OfType<JArray>().Where(list => list.Any(IsNull)).ToList())
                list.ReplaceAll(list.Where(item => !IsNull(item)).ToList());
            if (text.Length > longest)
            {
                foreach (var words in all.Descendants().Where(IsTooLong).ToList())
                    (words.Parent as JProperty ?? words).Remove();
            }
        }
        return new(tree);

        static bool IsNull(JToken item) => item.Type == JTokenType.Null;

        bool IsTooLong(JToken item) => item is JValue { Value: string words } && words.Length > longest;
    }

    /// <summary>Each fault takes time, and text from another player may contain hundreds of thousands.</summary>
    private const int MaxFaults = 200;

    private static JsonSerializer Lenient(Type type, MemberResolver members)
    {
        var serializer = Serializer(members);
        var faults = 0;
        serializer.Error += (_, failure) =>
        {
            if (faults == MaxFaults)
                return;
            // Log only the first fault: a level may have thousands.
            if (faults++ == 0)
                Log.Error($"Some values of a {type.Name} are invalid and are skipped. The first: {failure.ErrorContext.Error.Message}");
            failure.ErrorContext.Handled = true;
        };
        return serializer;
    }

    /// <summary>
    /// Compact text without nulls and without members that have their default value. Equal values always give the same text.
    /// </summary>
    public static string Write(object? value)
    {
        // The serializer is kept, because a level has hundreds of things that are written one by one.
        if (_writer == null || _writerFor != _converters)
            (_writer, _writerFor) = (Sparing(AllMembers), _converters);
        return Write(value, _writer);
    }

    [ThreadStatic]
    private static JsonSerializer? _writer;

    [ThreadStatic]
    private static JsonConverter[]? _writerFor;

    /// <summary>
    /// Writes every member, including nulls and defaults, and keeps the order of maps. For plain objects and for text that
    /// other programs read.
    /// </summary>
    public static string WriteFull(object? value) => Write(value, Serializer(AllMembers));

    /// <summary>Writes only the members of <typeparamref name="TInterface"/>, in its order.</summary>
    public static string WriteOnly<TInterface>(object value, params Type[] further) =>
        Write(value, Sparing(new InterfaceContractResolver([typeof(TInterface), .. further])));

    /// <summary>An exact deep copy, made by writing and reading.</summary>
    /// <param name="asStored">
    /// Whether the copy loses what a stored text loses: colours become opaque, and missing gradients and pictures become empty
    /// ones.
    /// </param>
    public static T Copy<T>(T value, bool asStored = false)
        where T : notnull
    {
        var serializer = Serializer(AllMembers);
        // The stored form of a colour has no alpha, so black and "not set" would be the same.
        foreach (var converter in _converters)
        {
            if (!asStored && converter is (HexColorConverter or GradientConverter))
                serializer.Converters.Remove(converter);
        }
        // Otherwise lists that the constructor fills would contain their items twice.
        serializer.ObjectCreationHandling = ObjectCreationHandling.Replace;
        using var reader = new JsonTextReader(new StringReader(Write(value, serializer)));
        return (T)serializer.Deserialize(reader, value.GetType())!;
    }

    private static string Write(object? value, JsonSerializer serializer)
    {
        using var text = new StringWriter(CultureInfo.InvariantCulture);
        serializer.Serialize(text, value);
        return text.ToString();
    }

    private static JsonSerializer Sparing(MemberResolver members)
    {
        var serializer = Serializer(members);
        serializer.Converters.Add(SortedMapWriter.Instance);
        serializer.DefaultValueHandling = DefaultValueHandling.Ignore;
        serializer.NullValueHandling = NullValueHandling.Ignore;
        return serializer;
    }

    // Default values are never skipped when reading: a 0 in the text replaces a 5 in the object.
    private static JsonSerializer Serializer(MemberResolver members)
    {
        var serializer = new JsonSerializer
        {
            ContractResolver = members,
            TypeNameHandling = TypeNameHandling.None,
            MetadataPropertyHandling = MetadataPropertyHandling.Ignore,
            DateParseHandling = DateParseHandling.None,
            ReferenceLoopHandling = ReferenceLoopHandling.Ignore,
        };
        foreach (var converter in _converters)
            serializer.Converters.Add(converter);
        return serializer;
    }

    private static bool IsWellFormed(string text)
    {
        try
        {
            using var reader = new JsonTextReader(new StringReader(text));
            var complete = false;
            while (reader.Read())
            {
                if (reader.TokenType != JsonToken.Comment)
                    complete = reader.Depth == 0 && reader.TokenType is not (JsonToken.StartObject or JsonToken.StartArray);
            }

            return complete;
        }
        catch (JsonReaderException)
        {
            return false;
        }
    }

    /// <summary>
    /// Hides the values of members that contain passwords, tokens or keys. Works on broken JSON and on JSON inside JSON.
    /// </summary>
    public static string Masked(string text) => SecretMember().Replace(text, "$1***");

    // Masked text often comes from other players. The groups are atomic, because backtracking would take minutes on a long
    // text.
    [GeneratedRegex(
        """("(?=[^"]*(?:password|token|secret|serverkey|httpkey|server_key|http_key))(?>[^"]*"\s*):(?>\s*))"""
            + """(?>\\*"(?:[^"\\]|\\(?!"\s*[,}\]]).)*(?:\\?"|$)|[^,}\]\s]+)""",
        RegexOptions.IgnoreCase | RegexOptions.Singleline
    )]
    private static partial Regex SecretMember();
}
