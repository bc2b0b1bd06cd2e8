using System.Security.Cryptography;
using System.Text;

namespace Velmora;

public sealed partial class Config
{
    /// <summary>A versioned record on this device. The content is a file, and its version is in the preferences.</summary>
    public sealed class CachedRecord(string key, string path)
    {
        // The record if it could not be saved. It keeps the app running on a full disk and is lost when the process ends.
        private string? _unsaved;

        public string key { get; } = key;

        /// <summary>The file has the version of the latest request.</summary>
        public bool isLoaded;
        public bool isLoading;

        /// <summary>Version of the file, or 0 if there is none.</summary>
        public int version
        {
            get => VelmoraPrefs.Store.GetInt("cache_record_version_" + key);
            set => VelmoraPrefs.Store.Set("cache_record_version_" + key, value);
        }

        // Logging out clears the preferences. The next player then starts without the old files.
        public bool Exists => _unsaved != null || Fingerprint.Length > 0 && File.Exists(path);

        // Detects damaged files. They may still be valid JSON and would stop every later start.
        private string Fingerprint
        {
            get => VelmoraPrefs.Store.GetString("cache_record_fingerprint_" + key);
            set => VelmoraPrefs.Store.Set("cache_record_fingerprint_" + key, value);
        }

        public string Read()
        {
            if (_unsaved != null)
                return _unsaved;
            var bytes = File.ReadAllBytes(path);
            return FingerprintOf(bytes) == Fingerprint
                ? Encoding.UTF8.GetString(bytes)
                : throw new IOException("the file is damaged or was changed");
        }

        public void Write(int newVersion, string json)
        {
            var bytes = Encoding.UTF8.GetBytes(json);
            try
            {
                SafeFile.Write(path, bytes);
                (version, Fingerprint, _unsaved) = (newVersion, FingerprintOf(bytes), null);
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

        private static string FingerprintOf(byte[] bytes) => Convert.ToHexString(SHA256.HashData(bytes));
    }
}
