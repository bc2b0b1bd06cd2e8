using System.Text;

namespace Engine;

/// <summary>Files that are always whole: written beside their place, then renamed into it.</summary>
public static class SafeFile
{
    public static void Write(string path, string text, bool ownerOnly = false, bool waitForDisk = true) =>
        Write(path, Encoding.UTF8.GetBytes(text), ownerOnly, waitForDisk);

    /// <param name="ownerOnly">Nobody else on the machine can read the file, at no moment.</param>
    /// <param name="waitForDisk">Also outlives a power cut. Takes up to some frames; without it the file outlives the process.</param>
    public static void Write(string path, ReadOnlySpan<byte> bytes, bool ownerOnly = false, bool waitForDisk = true)
    {
        Directory.CreateDirectory(Path.GetDirectoryName(Path.GetFullPath(path))!);
        var temporary = path + ".tmp";
        File.Delete(temporary); // left by a killed process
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
