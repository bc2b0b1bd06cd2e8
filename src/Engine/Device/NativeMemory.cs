using System.Runtime.InteropServices;

namespace Engine;

/// <summary>
/// Makes the C library return the memory of freed pictures to the system at once. By default it keeps large blocks for reuse,
/// which rarely fit: hundreds of megabytes would stay allocated after some hours of games.
/// </summary>
internal static class NativeMemory
{
    private const int MmapThreshold = -3,
        Bytes = 128 << 10;

    public static void ReturnPictures()
    {
        if (!OperatingSystem.IsLinux())
            return;
        try
        {
            _ = mallopt(MmapThreshold, Bytes);
        }
        catch (Exception e) when (e is EntryPointNotFoundException or DllNotFoundException)
        {
            // This system has another C library, which manages its memory differently.
        }
    }

    [DllImport("libc")]
    private static extern int mallopt(int option, int value);
}
