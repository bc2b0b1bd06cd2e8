using System.Globalization;
using System.Text;
using Newtonsoft.Json;

namespace Engine;

/// <summary>Small values by key. A missing one, or one of another type, gives the fallback.</summary>
public interface IPreferences
{
    string GetString(string key, string fallback = "");
    int GetInt(string key, int fallback = 0);
    float GetFloat(string key, float fallback = 0);
    DateTime GetDate(string key, DateTime fallback);
    void Set(string key, string value);
    void Set(string key, int value);
    void Set(string key, float value);
    void Set(string key, DateTime value);
    bool Has(string key);
    void Delete(string key);

    /// <summary>Empties the secrets too: logging out and deleting an account rely on it.</summary>
    /// <param name="except">Says of a key whether its value stays.</param>
    void DeleteAll(Func<string, bool>? except = null);

    void Flush();
}

/// <summary>Preferences that end with the process.</summary>
public class MemoryPreferences(ISecrets? secrets = null) : IPreferences
{
    /// <summary>Text, int or float. Also the lock for it.</summary>
    protected readonly Dictionary<string, object> Values = [];

    public string GetString(string key, string fallback = "") => Get(key, fallback);

    public int GetInt(string key, int fallback = 0) => Get(key, fallback);

    public float GetFloat(string key, float fallback = 0) => Get(key, fallback);

    public DateTime GetDate(string key, DateTime fallback) =>
        DateTime.TryParseExact(Get(key, ""), "O", CultureInfo.InvariantCulture, DateTimeStyles.RoundtripKind, out var date)
            ? date
            : fallback;

    public void Set(string key, string value) => Put(key, value);

    public void Set(string key, int value) => Put(key, value);

    public void Set(string key, float value) => Put(key, value);

    public void Set(string key, DateTime value) => Put(key, value.ToString("O", CultureInfo.InvariantCulture));

    public bool Has(string key)
    {
        lock (Values)
            return Values.ContainsKey(key);
    }

    public void Delete(string key)
    {
        lock (Values)
        {
            if (!Values.Remove(key))
                return;
        }

        Changed();
    }

    public void DeleteAll(Func<string, bool>? except = null)
    {
        lock (Values)
        {
            foreach (var key in Values.Keys)
            {
                if (except?.Invoke(key) != true)
                    Values.Remove(key);
            }
        }
        Changed();
        Flush();
        secrets?.Clear();
    }

    public virtual void Flush() { }

    protected virtual void Changed() { }

    private T Get<T>(string key, T fallback)
    {
        lock (Values)
            return Values.TryGetValue(key, out var value) && value is T typed ? typed : fallback;
    }

    private void Put<T>(string key, T value)
        where T : notnull
    {
        lock (Values)
        {
            if (Values.TryGetValue(key, out var old) && old is T same && EqualityComparer<T>.Default.Equals(same, value))
                return;
            Values[key] = value;
        }
        Changed();
    }
}

/// <summary>
/// Preferences in a file. Changes are gathered and written about a second after the first, on <see cref="Flush"/> and when the
/// process ends; a process killed at any moment leaves a whole file.
/// </summary>
public sealed class Preferences : MemoryPreferences, IDisposable
{
    private static readonly TimeSpan WriteAfter = TimeSpan.FromSeconds(1),
        TryAgainAfter = TimeSpan.FromSeconds(30);

    private readonly string _path;
    private readonly Timer _timer;
    private readonly Lock _writing = new();
    private int _unsaved,
        _mayBeInCache;

    public Preferences(string path, ISecrets? secrets = null)
        : base(secrets)
    {
        _path = path;
        _timer = new Timer(static self => ((Preferences)self!).SaveToDisk(), this, Timeout.InfiniteTimeSpan, Timeout.InfiniteTimeSpan);
        Load();
        AppDomain.CurrentDomain.ProcessExit += OnExit;
    }

    /// <summary>
    /// From here on a killed process loses nothing. The timer sees the file down to the disk, so that no frame waits for it.
    /// </summary>
    public override void Flush() => Save();

    /// <summary>A busy disk takes seconds. Whoever flushes meanwhile doesn't wait for it.</summary>
    private void SaveToDisk()
    {
        Save();
        if (Interlocked.Exchange(ref _mayBeInCache, 0) == 0)
            return;
        try
        {
            using var file = File.OpenHandle(_path, access: FileAccess.ReadWrite, share: FileShare.ReadWrite | FileShare.Delete);
            RandomAccess.FlushToDisk(file);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Warn($"The preferences may not outlive a power cut: {e.Message}");
        }
    }

    private void Save()
    {
        lock (_writing)
        {
            if (Interlocked.Exchange(ref _unsaved, 0) == 0)
                return;
            string text;
            lock (Values)
                text = JsonConvert.SerializeObject(Values, Formatting.Indented);
            try
            {
                SafeFile.Write(_path, text, ownerOnly: true, waitForDisk: false);
                _mayBeInCache = 1;
            }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException)
            {
                Interlocked.Exchange(ref _unsaved, 1);
                _timer.Change(TryAgainAfter, Timeout.InfiniteTimeSpan);
                Log.Error("The preferences could not be written; they are kept for the next try", e);
            }
        }
    }

    public void Dispose()
    {
        AppDomain.CurrentDomain.ProcessExit -= OnExit;
        _timer.Dispose();
        SaveToDisk();
    }

    protected override void Changed()
    {
        if (Interlocked.Exchange(ref _unsaved, 1) == 0)
            _timer.Change(WriteAfter, Timeout.InfiniteTimeSpan);
    }

    private void OnExit(object? sender, EventArgs e) => SaveToDisk();

    private void Load()
    {
        if (!File.Exists(_path))
            return;
        try
        {
            using var reader = new JsonTextReader(new StringReader(File.ReadAllText(_path))) { DateParseHandling = DateParseHandling.None };
            var stored = JsonSerializer.CreateDefault().Deserialize<Dictionary<string, object>>(reader) ?? [];
            foreach (var (key, value) in stored)
            {
                if (Known(value) is { } known)
                    Values[key] = known;
            }
        }
        catch (Exception e) when (e is JsonException || BadSector.Is(e))
        {
            File.Move(_path, _path + ".broken", overwrite: true);
            Log.Error($"The preferences were unreadable and start anew; the old file is kept as {_path}.broken", e);
        }
    }

    private static object? Known(object value) =>
        value switch
        {
            string => value,
            long number => (int)number,
            double number => (float)number,
            _ => null,
        };
}
