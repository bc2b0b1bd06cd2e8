namespace Engine;

/// <summary>A file that one process has at a time. The lock ends with its process, however that ends.</summary>
internal static class FileLock
{
    /// <returns>None while somebody else has it. A file that cannot be had at all is an error: waiting would not help.</returns>
    public static FileStream? Take(string path)
    {
        try
        {
            return new(path, FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None);
        }
        catch (IOException failure) when (IsTaken(failure))
        {
            return null;
        }
    }

    // Two numbers of Windows, then those of Linux and macOS.
    private static bool IsTaken(IOException failure) => (failure.HResult & 0xFFFF) is 32 or 33 or 11 or 35;
}
