using System.Security.Cryptography;
using System.Text;

namespace Engine;

/// <summary>Tokens and passwords by key. Never stored or logged as plain text.</summary>
public interface ISecrets
{
    string? Get(string key);
    void Set(string key, string value);
    void Delete(string key);
    void Clear();
}

public sealed class MemorySecrets : ISecrets
{
    private readonly Dictionary<string, string> _values = [];

    public string? Get(string key) => _values.GetValueOrDefault(key);

    public void Set(string key, string value) => _values[key] = value;

    public void Delete(string key) => _values.Remove(key);

    public void Clear() => _values.Clear();
}

/// <summary>
/// Secrets in an encrypted file, written at once. The encryption key is in a second file that only the owner can read.
/// </summary>
public sealed class FileSecrets(string folder) : ISecrets
{
    private const int NonceSize = 12,
        TagSize = 16;

    private readonly string _file = Path.Combine(folder, "secrets");
    private readonly string _keyFile = Path.Combine(folder, "secrets.key");
    private readonly Lock _lock = new();
    private Dictionary<string, string>? _values;

    public string? Get(string key)
    {
        lock (_lock)
            return Values.GetValueOrDefault(key);
    }

    public void Set(string key, string value)
    {
        lock (_lock)
        {
            if (Values.TryGetValue(key, out var old) && old == value)
                return;
            Values[key] = value;
            Save();
        }
    }

    public void Delete(string key)
    {
        lock (_lock)
        {
            if (Values.Remove(key))
                Save();
        }
    }

    public void Clear()
    {
        lock (_lock)
        {
            _values = [];
            File.Delete(_file);
        }
    }

    private Dictionary<string, string> Values => _values ??= Load();

    private Dictionary<string, string> Load()
    {
        if (!File.Exists(_file))
            return [];
        try
        {
            var sealedText = File.ReadAllBytes(_file).AsSpan();
            var text = new byte[sealedText.Length - NonceSize - TagSize];
            using var cipher = new AesGcm(File.ReadAllBytes(_keyFile), TagSize);
            cipher.Decrypt(
                sealedText[..NonceSize],
                sealedText[(NonceSize + TagSize)..],
                sealedText[NonceSize..(NonceSize + TagSize)],
                text
            );
            return Json.Read<Dictionary<string, string>>(Encoding.UTF8.GetString(text)) ?? [];
        }
        catch (Exception e)
            when (e is CryptographicException or IOException or UnauthorizedAccessException or ArgumentException or OverflowException)
        {
            Log.Error($"The stored secrets cannot be decrypted ({e.GetType().Name}); the player has to log in again");
            return [];
        }
    }

    private void Save()
    {
        try
        {
            Write();
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            // A full disk must not stop a login, so the process continues with the values in memory.
            Log.Error("The secrets could not be saved; they are lost when the process ends, unless a later change is saved", e);
        }
    }

    private void Write()
    {
        var text = Encoding.UTF8.GetBytes(Json.WriteFull(Values));
        var sealedText = new byte[NonceSize + TagSize + text.Length];
        var nonce = sealedText.AsSpan(0, NonceSize);
        RandomNumberGenerator.Fill(nonce);
        using var cipher = new AesGcm(Key(), TagSize);
        cipher.Encrypt(nonce, text, sealedText.AsSpan(NonceSize + TagSize), sealedText.AsSpan(NonceSize, TagSize));
        SafeFile.Write(_file, sealedText, ownerOnly: true);
    }

    private byte[] Key()
    {
        try
        {
            if (File.Exists(_keyFile) && File.ReadAllBytes(_keyFile) is { Length: 32 } known)
                return known;
        }
        catch (Exception e) when (e is UnauthorizedAccessException || BadSector.Is(e))
        {
            // The key belongs to another user, for example after a start as administrator, or the disk has lost it. Replace it.
        }
        var key = RandomNumberGenerator.GetBytes(32);
        SafeFile.Write(_keyFile, key, ownerOnly: true);
        return key;
    }
}
