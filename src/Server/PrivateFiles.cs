using System.Security.Cryptography;
using System.Text;
using Engine;

namespace Velmora.Server;

/// <summary>Files and folders that only the system account of the server may read.</summary>
internal static class PrivateFiles
{
    private const UnixFileMode Owner = UnixFileMode.UserRead | UnixFileMode.UserWrite;

    /// <summary>Minimum letters of a key.</summary>
    private const int MinKey = 32;

    public static void CreateFolder(string path)
    {
        if (OperatingSystem.IsWindows())
            Directory.CreateDirectory(path);
        else
            Directory.CreateDirectory(path, Owner | UnixFileMode.UserExecute);
    }

    /// <summary>Opens a new file for writing.</summary>
    public static FileStream Create(string path)
    {
        var options = new FileStreamOptions { Mode = FileMode.CreateNew, Access = FileAccess.Write };
        if (!OperatingSystem.IsWindows())
            options.UnixCreateMode = Owner;
        return new(path, options);
    }

    public static void Write(string path, string text) => Write(path, Encoding.UTF8.GetBytes(text));

    /// <summary>Writes or replaces a file. If the server is killed meanwhile, the old file stays.</summary>
    public static void Write(string path, ReadOnlySpan<byte> bytes)
    {
        var unfinished = $"{path}.{Guid.NewGuid():N}.part";
        using (var file = Create(unfinished))
        {
            file.Write(bytes);
            // Otherwise a power cut could leave an empty file: its name may reach the disk before its content.
            file.Flush(flushToDisk: true);
        }
        File.Move(unfinished, path, overwrite: true);
    }

    /// <summary>Lets only the server's account read a database. Creates a missing one, so that SQLite gives its log the same rights.</summary>
    public static void ClaimDatabase(string path)
    {
        if (OperatingSystem.IsWindows())
            return;
        // An existing file is never opened: closing it would end this process's locks on it.
        if (!File.Exists(path))
            Create(path).Dispose();
        foreach (var part in new[] { path, path + "-wal", path + "-shm" }.Where(File.Exists))
        {
            if (File.GetUnixFileMode(part) is var mode && (mode & ~Owner) != 0)
                File.SetUnixFileMode(part, mode & Owner);
        }
    }

    /// <summary>The key in a file. A missing or too short one is replaced by a random key.</summary>
    /// <param name="startAnew">Also replaces a file that the disk cannot read any more. It is kept as ".broken".</param>
    public static string Key(string path, bool startAnew)
    {
        if (startAnew && BadSector.IsIn(path))
            File.Move(path, path + ".broken", overwrite: true);
        var key = File.Exists(path) ? File.ReadAllText(path).Trim() : "";
        if (key.Length < MinKey || key.Any(char.IsControl))
        {
            key = RandomNumberGenerator.GetHexString(64, lowercase: true);
            Write(path, key);
        }
        return key;
    }

    /// <summary>Waits until no other server sets up the folder. Dispose the result to let the next one in.</summary>
    public static async Task<IDisposable> Lock(string folder)
    {
        var path = Path.Combine(folder, "start.lock");
        for (var tries = 0; tries < 200; tries++)
        {
            if (FileLock.Take(path) is { } taken)
                return taken;
            await Task.Delay(50);
        }
        throw new IOException($"Another server has been setting up {folder} for 10 seconds. This one does not start.");
    }
}
