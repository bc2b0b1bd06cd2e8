using System.Text;

namespace Engine;

/// <summary>Writes files that are always complete: first to a temporary file, which then replaces the old one.</summary>
public static class SafeFile
{
    public static void Write(string path, string text, bool ownerOnly = false, bool waitForDisk = true) =>
        Write(path, Encoding.UTF8.GetBytes(text), ownerOnly, waitForDisk);

    /// <param name="ownerOnly">Whether only the current user can read the file, from its creation on.</param>
    /// <param name="waitForDisk">
    /// Whether the file must survive a power cut. That can take several frames. Otherwise it only survives a crash of the
    /// process.
    /// </param>
    public static void Write(string path, ReadOnlySpan<byte> bytes, bool ownerOnly = false, bool waitForDisk = true)
    {
        Directory.CreateDirectory(Path.GetDirectoryName(Path.GetFullPath(path))!);
        var temporary = path + ".tmp";
        File.Delete(temporary); // left over from a crash
        var options = new FileStreamOptions { Mode = FileMode.CreateNew, Access = FileAccess.Write };
        if (ownerOnly && !OperatingSystem.IsWindows())
            options.UnixCreateMode = UnixFileMode.UserRead | UnixFileMode.UserWrite;
        try
        {
            using (var file = new FileStream(temporary, options))
            {
                file.Write(bytes);
                file.Flush(waitForDisk);
            }
            File.Move(temporary, path, overwrite: true);
        }
        catch
        {
            File.Delete(temporary);
            throw;
        }
    }
}
