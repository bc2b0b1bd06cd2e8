using System.Globalization;
using System.Text;
using Newtonsoft.Json;

namespace Engine;

/// <summary>Small values by key. A missing value, or one of another type, gives the fallback.</summary>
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

    /// <summary>Deletes the secrets too. Logging out and deleting an account rely on it.</summary>
    /// <param name="except">Returns true for the keys whose values stay.</param>
    void DeleteAll(Func<string, bool>? except = null);

    void Flush();
}

/// <summary>Preferences that are lost when the process ends.</summary>
public class MemoryPreferences(ISecrets? secrets = null) : IPreferences
{
    /// <summary>Values are strings, ints or floats. Also the lock for all access.</summary>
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
/// Preferences in a file. Changes are collected and written about a second after the first one, on <see cref="Flush"/> and when
/// the process ends. A crash at any moment leaves a complete file.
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
    /// Writes the changes, so that they survive a crash of the process. The timer later flushes the file to the disk, because
    /// no frame may wait for that.
    /// </summary>
    public override void Flush() => Save();

    /// <summary>
    /// Does not hold the lock while the file is flushed: a busy disk takes seconds, and a call of <see cref="Flush"/> would
    /// have to wait.
    /// </summary>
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
            Log.Warn($"The preferences could not be flushed to the disk and may be lost in a power cut: {e.Message}");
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
                Log.Error("The preferences could not be saved; the next try is in 30 seconds", e);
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
            Log.Error($"The preferences are unreadable and were reset; the old file is kept as {_path}.broken", e);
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
