using System.Collections.Concurrent;

namespace Engine;

public sealed record ContentFile(string Key, string Path)
{
    public byte[] Bytes() => File.ReadAllBytes(Path);
}

/// <summary>
/// Finds content files, and assets made in code, by key. The key of a sprite or sound is its path below its folder without
/// extension ("icons/star" for sprites/icons/star.svg), that of a text its path in the content folder ("settings/app"). A
/// unique file name works too. Keys may come from other players' games, so they are looked up in an index and never become part
/// of a path. An unknown key gives null and one log line.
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
    /// The content folder. Each kind of file is indexed on its first use. Everything outside the folders sprites, sounds and
    /// labels is text.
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

    /// <summary>The text of a record, a level or a settings file, cached after the first read.</summary>
    public string? Text(string key) =>
        Find(Texts, key) is { } file ? _texts.GetOrAdd(file.Key, _ => new(() => File.ReadAllText(file.Path))).Value : null;

    /// <summary>Whether the key belongs to a sprite, sound, text, asset or template. Never logs.</summary>
    public bool Has(string key) =>
        _index.Any(kind => kind.Key != Labels && kind.Value.Value.ContainsKey(key))
        || Templates.Has(key)
        || _assets.Keys.Any(known => known.Item2 == key);

    /// <summary>Adds an asset made in code, such as a palette or a preset. Created on the first request, then shared.</summary>
    public void Add<T>(string key, Func<T> make)
        where T : class => _assets[(typeof(T), key)] = new(make);

    /// <summary>The shared asset of that class. Copy it before you change it.</summary>
    public T? Asset<T>(string key)
        where T : class => _assets.TryGetValue((typeof(T), key), out var asset) ? (T)asset.Value : Missing<T>(typeof(T).Name, key);

    /// <summary>
    /// The keys under a label, always in the same order. A label is a file in the labels folder with one key per line;
    /// "fruits/*" means a whole sprite folder.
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

    /// <summary>Keys of all sprites in a folder, which ends with a slash ("tiles/").</summary>
    public IEnumerable<string> SpritesIn(string folder) =>
        _index[Sprites]
            .Value.Values.Select(file => file.Key)
            .Distinct()
            .Where(key => key.StartsWith(folder, StringComparison.Ordinal))
            .Order(StringComparer.Ordinal);

    /// <summary>
    /// Runs a load on another thread. Requests complete in the order in which they were made, even when a later one is ready
    /// first. A failed load is logged and gives null.
    /// </summary>
    public Task<T?> Load<T>(Func<T?> load)
        where T : class
    {
        var request = new TaskCompletionSource<T?>();
        _lastRequest = Finish(_lastRequest, Task.Run(load));
        return request.Task;

        async Task Finish(Task previous, Task<T?> own)
        {
            // Not through the main thread: each request would take a frame, and a level with thousands of them would delay all
            // others.
            await previous.ConfigureAwait(false);
            T? content = null;
            try
            {
                content = await own.ConfigureAwait(false);
            }
            catch (Exception e)
            {
                Log.Error("Content could not be loaded", e);
            }
            // This notifies the caller before the next request can complete.
            request.SetResult(content);
        }
    }

    /// <summary>Whether a requested load is still running.</summary>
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
