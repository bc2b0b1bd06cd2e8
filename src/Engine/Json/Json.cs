using System.Globalization;
using System.Text.RegularExpressions;
using Newtonsoft.Json;
using Newtonsoft.Json.Linq;

namespace Engine;

/// <summary>
/// The one set-up for reading and writing JSON. Members can be steered with Newtonsoft's own attributes
/// (renamed, ignored, always written, replaced instead of appended).
/// </summary>
public static partial class Json
{
    private static readonly MemberResolver AllMembers = new(),
        NullableMembers = new NullGuardingResolver();

    /// <summary>Tried in order, the first that takes a type handles it. The game adds its own with <see cref="Register"/>.</summary>
    public static IReadOnlyList<JsonConverter> Converters => _converters;
    private static JsonConverter[] _converters =
    [
        new HexColorConverter(),
        new ColorsConverter(),
        new GradientConverter(),
        new Vector2Converter(),
        new Vector3Converter(),
    ];

    /// <summary>Adds a converter for good; a second one of the same class is ignored.</summary>
    public static void Register(JsonConverter converter)
    {
        if (_converters.All(known => known.GetType() != converter.GetType()))
            _converters = [.. _converters, converter];
    }

    /// <summary>
    /// Lays a text over an object: absent members keep their values, present ones replace them, records are filled in place,
    /// lists get the items appended, arrays are replaced, maps merge. Malformed text is logged and gives false; what was read
    /// before the fault stays. A value of the wrong shape raises a <see cref="JsonException"/>.
    /// </summary>
    /// <param name="only">When given, objects that implement one of these interfaces take only that interface's members.</param>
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

    /// <summary>Makes an object from a text; unreadable text raises a <see cref="JsonException"/>.</summary>
    public static T? Read<T>(string text) => (T?)Read(text, typeof(T));

    public static object? Read(string text, Type type)
    {
        using var reader = new JsonTextReader(new StringReader(text));
        return Serializer(AllMembers).Deserialize(reader, type);
    }

    /// <summary>
    /// Like <see cref="Fill"/>, for records from elsewhere: a value of the wrong kind is left out and logged, all others are taken.
    /// So is a null in a list, or for a member that cannot be null. After <see cref="MaxFaults"/> of them it reads no further.
    /// </summary>
    public static bool FillWhatFits(string? text, object target, params Type[] only)
    {
        try
        {
            using var reader = Tree(text ??= "");
            Lenient(target.GetType(), only.Length == 0 ? NullableMembers : new NullGuardingResolver(only)).Populate(reader, target);
            return true;
        }
        // Whatever the last fault was.
        catch (Exception e)
        {
            Log.Error($"Json read failed: {e.Message} bad data: {Masked(text!)}");
            return false;
        }
    }

    /// <summary>
    /// Like <see cref="Read{T}"/>, without the values of the wrong kind. Text that is no JSON at all raises a
    /// <see cref="JsonException"/>; nothing comes from one that holds something else altogether, or hardly anything that fits.
    /// </summary>
    /// <param name="longest">Longer texts are left out too.</param>
    public static T? ReadWhatFits<T>(string text, int longest = int.MaxValue)
    {
        using var reader = Tree(text, longest);
        try
        {
            return Lenient(typeof(T), NullableMembers).Deserialize<T>(reader);
        }
        catch (Exception e)
        {
            Log.Error($"Nothing of a {typeof(T).Name} is read: {e.Message}");
            return default;
        }
    }

    /// <summary>Writes and reads an empty one: what is made for that at the first time is there then.</summary>
    internal static void Learn(Type type)
    {
        var empty = Activator.CreateInstance(type);
        _ = Write(empty);
        var serializer = Serializer(NullableMembers);
        serializer.Error += (_, failure) => failure.ErrorContext.Handled = true;
        using var reader = Tree(WriteFull(empty));
        serializer.Deserialize(reader, type);
    }

    // A text's own reader loses its place at a value of the wrong kind.
    private static JTokenReader Tree(string text, int longest = int.MaxValue)
    {
        using var reader = new JsonTextReader(new StringReader(text)) { DateParseHandling = DateParseHandling.None };
        // To replace what stands under a name it searches the whole record: a stranger may have written tens of thousands of the same.
        var tree = JToken.ReadFrom(reader, new() { DuplicatePropertyNameHandling = DuplicatePropertyNameHandling.Ignore });
        while (reader.Read()) { }
        if (tree is JContainer all)
        {
            // Taken out one by one, those of a long list would take for ever.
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

    /// <summary>Each one costs time, and a record from a stranger may hold hundreds of thousands.</summary>
    private const int MaxFaults = 200;

    private static JsonSerializer Lenient(Type type, MemberResolver members)
    {
        var serializer = Serializer(members);
        var faults = 0;
        serializer.Error += (_, failure) =>
        {
            if (faults == MaxFaults)
                return;
            // A stranger's level has a thousand things that may be full of them.
            if (faults++ == 0)
                Log.Error($"What does not fit into a {type.Name} is left out: {failure.ErrorContext.Error.Message}");
            failure.ErrorContext.Handled = true;
        };
        return serializer;
    }

    /// <summary>
    /// Compact text without nulls and without members that hold their declared default. The same value always gives the same
    /// text.
    /// </summary>
    public static string Write(object? value)
    {
        // Levels have hundreds of things, each written by itself.
        if (_writer == null || _writerFor != _converters)
            (_writer, _writerFor) = (Sparing(AllMembers), _converters);
        return Write(value, _writer);
    }

    [ThreadStatic]
    private static JsonSerializer? _writer;

    [ThreadStatic]
    private static JsonConverter[]? _writerFor;

    /// <summary>
    /// Every member, nulls and defaults too, and maps in their own order: for plain objects and for texts that others read.
    /// </summary>
    public static string WriteFull(object? value) => Write(value, Serializer(AllMembers));

    /// <summary>Writes only the members that <typeparamref name="TInterface"/> names, in its order.</summary>
    public static string WriteOnly<TInterface>(object value, params Type[] further) =>
        Write(value, Sparing(new InterfaceContractResolver([typeof(TInterface), .. further])));

    /// <summary>A deep copy by writing and reading, exact in every member.</summary>
    /// <param name="asStored">As if it came from a stored text: colours are opaque, gradients and pictures never missing.</param>
    public static T Copy<T>(T value, bool asStored = false)
        where T : notnull
    {
        var serializer = Serializer(AllMembers);
        // The stored forms of colours drop the alpha, and with it the difference between black and "not set".
        foreach (var converter in _converters)
        {
            if (!asStored && converter is (HexColorConverter or GradientConverter))
                serializer.Converters.Remove(converter);
        }
        // Lists that the constructor fills would otherwise get the same items again.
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

    // Reading never skips a value for being a default: a 0 in the text replaces a 5 in the object.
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
    /// The text without the values of members that hold passwords, tokens or keys; works on broken JSON and on JSON inside JSON.
    /// </summary>
    public static string Masked(string text) => SecretMember().Replace(text, "$1***");

    // Strangers write most of what is masked: no part may be tried again from every place, or a long text takes minutes.
    [GeneratedRegex(
        """("(?=[^"]*(?:password|token|secret|serverkey|httpkey|server_key|http_key))(?>[^"]*"\s*):(?>\s*))"""
            + """(?>\\*"(?:[^"\\]|\\(?!"\s*[,}\]]).)*(?:\\?"|$)|[^,}\]\s]+)""",
        RegexOptions.IgnoreCase | RegexOptions.Singleline
    )]
    private static partial Regex SecretMember();
}
