using System.Security.Cryptography;
using System.Text;
using Engine;

namespace Velmora.Server;

/// <summary>Files and folders that only the account running the server may read.</summary>
internal static class PrivateFiles
{
    private const int ShortestKey = 32;
    private const UnixFileMode Owner = UnixFileMode.UserRead | UnixFileMode.UserWrite;

    public static void CreateFolder(string path)
    {
        if (OperatingSystem.IsWindows())
        {
            Directory.CreateDirectory(path);
        }
        else
        {
            Directory.CreateDirectory(path, Owner | UnixFileMode.UserExecute);
        }
    }

    /// <summary>Makes a database the owner's alone, if need be an empty one: what SQLite makes beside it gets the same rights.</summary>
    public static void ClaimDatabase(string path)
    {
        if (OperatingSystem.IsWindows())
            return;
        // A present one is never opened here: closing it would end the locks that this process has on it.
        var empty = new FileStreamOptions
        {
            Mode = FileMode.CreateNew,
            Access = FileAccess.Write,
            UnixCreateMode = Owner,
        };
        if (!File.Exists(path))
            new FileStream(path, empty).Dispose();
        foreach (var part in new[] { path, path + "-wal", path + "-shm" }.Where(File.Exists))
        {
            if (File.GetUnixFileMode(part) is var mode && (mode & ~Owner) != 0)
                File.SetUnixFileMode(part, mode & Owner);
        }
    }

    /// <summary>
    /// Most disks hold a file for each 16 KB and no more. Of tiny pictures somebody would have a million in a month, and nothing new could be
    /// stored where there seems to be room enough. So each file takes as much, and counts for it.
    /// </summary>
    public const int LeastRoom = 20 * 1024;

    public static void Write(string path, string text) => Write(path, Encoding.UTF8.GetBytes(text));

    public static void Write(string path, ReadOnlySpan<byte> bytes)
    {
        var options = new FileStreamOptions
        {
            Mode = FileMode.CreateNew,
            Access = FileAccess.Write,
            PreallocationSize = LeastRoom,
        };
        if (!OperatingSystem.IsWindows())
            options.UnixCreateMode = Owner;
        // Complete under its name or not there at all, whenever the process ends.
        var unfinished = $"{path}.{Guid.NewGuid():N}";
        using (var file = new FileStream(unfinished, options))
        {
            file.Write(bytes);
            // Or the new name could reach the disk before the content does, and a power cut would leave an empty file.
            file.Flush(flushToDisk: true);
        }
        File.Move(unfinished, path);
    }

    /// <summary>A file for what nobody needs once this process ends, however it does.</summary>
    public static FileStream OpenUnnamed()
    {
        var path = Path.Combine(Path.GetTempPath(), Path.GetRandomFileName());
        var options = new FileStreamOptions
        {
            Mode = FileMode.CreateNew,
            Access = FileAccess.ReadWrite,
            Options = FileOptions.Asynchronous | FileOptions.DeleteOnClose,
        };
        if (OperatingSystem.IsWindows())
            return new(path, options);
        options.UnixCreateMode = Owner;
        var file = new FileStream(path, options);
        // A killed process closes nothing itself.
        File.Delete(path);
        return file;
    }

    /// <summary>The key in the file; made at random on first use, and again when what the file holds could be guessed.</summary>
    /// <param name="startAnew">
    /// Puts one aside that the disk has lost. Without it that is an error: the games of many know the key, and there are backups.
    /// </param>
    public static string Key(string path, bool startAnew)
    {
        if (startAnew && BadSector.IsIn(path))
            File.Move(path, path + ".broken", overwrite: true);
        var key = File.Exists(path) ? File.ReadAllText(path).Trim() : "";
        if (key.Length < ShortestKey || key.Any(char.IsControl))
        {
            key = RandomNumberGenerator.GetHexString(64, lowercase: true);
            File.Delete(path);
            Write(path, key);
        }
        return key;
    }

    /// <summary>Waits until no other server is in the middle of setting up the folder. Dispose the result to let the next one in.</summary>
    public static async Task<IDisposable> Lock(string folder)
    {
        var path = Path.Combine(folder, "start.lock");
        for (var waited = 0; waited < 200; waited++)
        {
            if (FileLock.Take(path) is { } free)
                return free;
            await Task.Delay(50);
        }
        throw new IOException($"Another server is setting up {folder} and does not get done.");
    }
}
