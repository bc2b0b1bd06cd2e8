namespace Engine;

/// <summary>
/// Distinguishes data that the disk has lost from files that are only locked, forbidden or unavailable for now. Only lost data
/// may be replaced.
/// </summary>
internal static class BadSector
{
    // Windows has three codes for it (its 5 means "access denied"). On Linux and macOS it is 5.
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
