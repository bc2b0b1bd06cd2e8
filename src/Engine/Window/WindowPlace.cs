namespace Engine;

/// <summary>Where a window stood when it was closed, so that it opens there again.</summary>
/// <param name="Maximized">It filled the screen; the rest says where it goes when it no longer does.</param>
public sealed record WindowPlace(int X, int Y, int Width, int Height, bool Maximized)
{
    // So much of the title must be within reach.
    private const int Grip = 100;

    /// <summary>None when nothing was kept, or nothing that can be read.</summary>
    public static WindowPlace? Read(string file)
    {
        try
        {
            return File.Exists(file) && Json.Read<WindowPlace>(File.ReadAllText(file)) is { Width: > 0, Height: > 0 } kept ? kept : null;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException or Newtonsoft.Json.JsonException)
        {
            Log.Warn($"The window's last place cannot be read: {e.Message}");
            return null;
        }
    }

    public void Write(string file)
    {
        try
        {
            SafeFile.Write(file, Json.WriteFull(this), waitForDisk: false);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Warn($"The window's place cannot be kept: {e.Message}");
        }
    }

    /// <summary>Whether the window would stand on one of these screens, and not reach beyond it as after a change to a smaller one.</summary>
    public bool StandsOn(IEnumerable<(int X, int Y, int Width, int Height)> screens) =>
        screens.Any(screen =>
            Height <= screen.Height
            && Math.Min(X + Width, screen.X + screen.Width) - Math.Max(X, screen.X) >= Grip
            && Y >= screen.Y
            && Y + Grip <= screen.Y + screen.Height
        );
}
