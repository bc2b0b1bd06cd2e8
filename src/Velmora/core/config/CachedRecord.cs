namespace Velmora;

public sealed partial class Config
{
    /// <summary>A versioned record on this device: one file, and its version in the preferences.</summary>
    public sealed class CachedRecord(string key, string path)
    {
        // A full disk must not keep the app from starting: the record then lives until the process ends.
        private string? _unsaved;

        public string key { get; } = key;

        /// <summary>The file holds what is used for the present request.</summary>
        public bool isLoaded;
        public bool isLoading;

        /// <summary>The version of the file; 0 without one.</summary>
        public int version
        {
            get => VelmoraPrefs.Store.GetInt("cache_record_version_" + key);
            set => VelmoraPrefs.Store.Set("cache_record_version_" + key, value);
        }

        public bool Exists => _unsaved != null || File.Exists(path);

        public string Read() => _unsaved ?? File.ReadAllText(path);

        public void Write(int newVersion, string json)
        {
            try
            {
                SafeFile.Write(path, json);
                (version, _unsaved) = (newVersion, null);
            }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException)
            {
                Log.Error($"The record {key} could not be saved", e);
                _unsaved = json;
            }
        }

        public void Drop()
        {
            (version, _unsaved) = (0, null);
            try
            {
                File.Delete(path);
            }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException)
            {
                Log.Error($"The file of the record {key} could not be deleted", e);
            }
        }
    }
}
