using System.Collections.Concurrent;

namespace Engine;

/// <summary>One file of the app's content.</summary>
public sealed record ContentFile(string Key, string Path)
{
    public byte[] Bytes() => File.ReadAllBytes(Path);
}

/// <summary>
/// The files of the content folder and assets made in code, by key. A sprite's or sound's key is its place below its folder
/// without extension ("icons/star" for sprites/icons/star.svg), a text's its place in the content folder ("settings/app");
/// the name alone will do where it is unique. Keys may come from other
/// players' games: they are looked up in an index and never become part of a path.
/// A key that does not exist gives none and one log line.
/// </summary>
public sealed class ContentStore
{
    private const string Sprites = "sprites",
        Sounds = "sounds",
        Labels = "labels",
        Texts = "";

    private readonly string _folder;
    private readonly Dictionary<string, Lazy<Dictionary<string, ContentFile>>> _index;
    private readonly ConcurrentDictionary<string, Lazy<string>> _texts = new();
    private readonly Dictionary<(Type, string), Lazy<object>> _assets = [];
    private readonly Dictionary<string, string[]> _labels = [];
    private readonly ConcurrentDictionary<string, bool> _missed = new();
    private Task _lastRequest = Task.CompletedTask;

    /// <param name="folder">
    /// Each kind is looked for when first asked for. Everything outside the folders sprites, sounds and labels is text.
    /// </param>
    public ContentStore(string folder)
    {
        _folder = folder;
        _index = new()
        {
            [Sprites] = new(() => Scan(Sprites)),
            [Sounds] = new(() => Scan(Sounds)),
            [Labels] = new(() => Scan(Labels)),
            [Texts] = new(() => Scan(Texts, Sprites, Sounds, Labels)),
        };
    }

    public ContentFile? Sprite(string key) => Find(Sprites, key);

    public ContentFile? Sound(string key) => Find(Sounds, key);

    /// <summary>A record, a level or settings as text, read once.</summary>
    public string? Text(string key) =>
        Find(Texts, key) is { } file ? _texts.GetOrAdd(file.Key, _ => new(() => File.ReadAllText(file.Path))).Value : null;

    /// <summary>Whether the key names a sprite, sound, text, asset or template. Never logs.</summary>
    public bool Has(string key) =>
        _index.Any(kind => kind.Key != Labels && kind.Value.Value.ContainsKey(key))
        || Templates.Has(key)
        || _assets.Keys.Any(known => known.Item2 == key);

    /// <summary>Adds an asset made in code: a palette, a preset, a collection. Made when first asked for, then shared.</summary>
    public void Add<T>(string key, Func<T> make)
        where T : class => _assets[(typeof(T), key)] = new(make);

    /// <summary>The shared asset of that class; whoever changes one takes a copy.</summary>
    public T? Asset<T>(string key)
        where T : class => _assets.TryGetValue((typeof(T), key), out var asset) ? (T)asset.Value : Missing<T>(typeof(T).Name, key);

    /// <summary>
    /// The keys under a label, always in the same order. A label is a file in the labels folder with one key a line;
    /// "fruits/*" takes a whole sprite folder.
    /// </summary>
    public IReadOnlyList<string> Under(string label)
    {
        if (_labels.TryGetValue(label, out var known))
            return known;
        if (Find(Labels, label) is not { } file)
            return [];
        return _labels[label] = File.ReadLines(file.Path)
            .Select(line => line.Trim())
            .Where(line => line.Length > 0)
            .SelectMany(line => line.EndsWith("/*", StringComparison.Ordinal) ? SpritesIn(line[..^1]) : [line])
            .ToArray();
    }

    /// <summary>The keys of all sprites whose keys begin with this folder ("tiles/").</summary>
    public IEnumerable<string> SpritesIn(string folder) =>
        _index[Sprites]
            .Value.Values.Select(file => file.Key)
            .Distinct()
            .Where(key => key.StartsWith(folder, StringComparison.Ordinal))
            .Order(StringComparer.Ordinal);

    /// <summary>
    /// Loads something on another thread. Requests complete in the order in which they were made, also when a later one is
    /// ready first; a failing load is logged and gives none.
    /// </summary>
    public Task<T?> Load<T>(Func<T?> load)
        where T : class
    {
        var request = Finish(_lastRequest, Task.Run(load));
        _lastRequest = request;
        return request;

        static async Task<T?> Finish(Task previous, Task<T?> own)
        {
            // Not by way of the main thread: each request would take a frame, and behind a level with thousands of them others wait for long.
            await previous.ConfigureAwait(false);
            try
            {
                return await own.ConfigureAwait(false);
            }
            catch (Exception e)
            {
                Log.Error("Content could not be loaded", e);
                return null;
            }
        }
    }

    /// <summary>Something that was asked for has not come yet.</summary>
    public bool Loads => !_lastRequest.IsCompleted;

    private ContentFile? Find(string kind, string key) =>
        _index[kind].Value.TryGetValue(key, out var file) ? file : Missing<ContentFile>(kind == Texts ? "text" : kind[..^1], key);

    private T? Missing<T>(string kind, string key)
        where T : class
    {
        if (_missed.TryAdd(kind + key, true))
            Log.Warn($"There is no {kind} '{key}'");
        return null;
    }

    private Dictionary<string, ContentFile> Scan(string kind, params string[] without)
    {
        var found = new Dictionary<string, ContentFile>();
        var root = Path.Combine(_folder, kind);
        if (!Directory.Exists(root))
            return found;
        var names = new Dictionary<string, ContentFile?>();
        foreach (var path in Directory.EnumerateFiles(root, "*", SearchOption.AllDirectories).Order(StringComparer.Ordinal))
        {
            var key = Path.ChangeExtension(Path.GetRelativePath(root, path), null).Replace('\\', '/');
            if (without.Any(folder => key.StartsWith(folder + "/", StringComparison.Ordinal)))
                continue;
            var file = new ContentFile(key, path);
            found[key] = file;
            var name = key[(key.LastIndexOf('/') + 1)..];
            names[name] = names.ContainsKey(name) ? null : file;
        }
        foreach (var (name, file) in names)
        {
            if (file != null)
                found.TryAdd(name, file);
        }

        return found;
    }
}
