namespace Engine;

/// <summary>
/// Tells what the disk has lost from what is locked, forbidden or out of reach for the moment: only the first may be replaced.
/// </summary>
internal static class BadSector
{
    // Three numbers of Windows, where 5 means forbidden; that of Linux and macOS.
    public static bool Is(Exception failure) =>
        failure is IOException
        && (failure.HResult & 0xFFFF) is var code
        && (OperatingSystem.IsWindows() ? code is 23 or 1117 or 1392 : code == 5);

    public static bool IsIn(string path)
    {
        try
        {
            using var file = new FileStream(path, FileMode.Open, FileAccess.Read, FileShare.ReadWrite | FileShare.Delete);
            file.CopyTo(Stream.Null);
            return false;
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
        {
            return Is(failure);
        }
    }
}
