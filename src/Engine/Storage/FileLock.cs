namespace Engine;

/// <summary>
/// A file that only one process can hold at a time. The system releases the lock when the process ends, even by a crash.
/// </summary>
internal static class FileLock
{
    /// <returns>
    /// Null while another process holds it. Throws when the file cannot be opened for other reasons, because waiting would not
    /// help.
    /// </returns>
    public static FileStream? Take(string path)
    {
        try
        {
            return new(path, FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None);
        }
        catch (IOException failure) when (IsLocked(failure))
        {
            return null;
        }
    }

    // 32 and 33 are the codes of Windows, 11 is that of Linux and 35 that of macOS.
    private static bool IsLocked(IOException failure) => (failure.HResult & 0xFFFF) is 32 or 33 or 11 or 35;
}
