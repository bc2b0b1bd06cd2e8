using System.Security.Cryptography;

namespace Velmora.Server;

/// <summary>Files and folders that only the account running the server may read.</summary>
internal static class PrivateFiles
{
    public static void CreateFolder(string path)
    {
        if (OperatingSystem.IsWindows())
        {
            Directory.CreateDirectory(path);
        }
        else
        {
            Directory.CreateDirectory(path, UnixFileMode.UserRead | UnixFileMode.UserWrite | UnixFileMode.UserExecute);
        }
    }

    public static void Write(string path, string text)
    {
        var options = new FileStreamOptions { Mode = FileMode.CreateNew, Access = FileAccess.Write };
        if (!OperatingSystem.IsWindows())
        {
            options.UnixCreateMode = UnixFileMode.UserRead | UnixFileMode.UserWrite;
        }
        // Complete under its name or not there at all, whenever the process ends.
        var unfinished = $"{path}.{Guid.NewGuid():N}";
        using (var writer = new StreamWriter(unfinished, options))
        {
            writer.Write(text);
        }
        File.Move(unfinished, path);
    }

    /// <summary>The key in the file; made at random on first use.</summary>
    public static string Key(string path)
    {
        if (!File.Exists(path))
        {
            try
            {
                Write(path, RandomNumberGenerator.GetHexString(64, lowercase: true));
            }
            catch (IOException) when (File.Exists(path))
            {
                // Another server on this folder was faster: its key counts.
            }
        }
        return File.ReadAllText(path).Trim();
    }
}
