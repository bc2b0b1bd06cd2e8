using System.Runtime.InteropServices;

namespace Engine;

/// <summary>
/// Has freed pictures go back to the system at once. The C library learns from the first large ones to keep their room for later
/// ones, which rarely fit in: hundreds of megabytes stay behind after an evening of games.
/// </summary>
internal static class NativeMemory
{
    private const int SmallestOfItsOwn = -3,
        Bytes = 128 << 10;

    public static void ReturnPictures()
    {
        if (!OperatingSystem.IsLinux())
            return;
        try
        {
            _ = mallopt(SmallestOfItsOwn, Bytes);
        }
        catch (Exception e) when (e is EntryPointNotFoundException or DllNotFoundException)
        {
            // Another C library, with rules of its own.
        }
    }

    [DllImport("libc")]
    private static extern int mallopt(int option, int value);
}
