namespace Engine;

/// <summary>Position and size of a closed window, to open it there again.</summary>
/// <param name="Maximized">Whether the window was maximized. The other values are those before that.</param>
public sealed record WindowPlace(int X, int Y, int Width, int Height, bool Maximized)
{
    // Units of the title bar that must be visible, so that the player can move the window.
    private const int Grip = 100;

    /// <summary>Null when nothing was saved or the file cannot be read.</summary>
    public static WindowPlace? Read(string file)
    {
        try
        {
            return File.Exists(file) && Json.Read<WindowPlace>(File.ReadAllText(file)) is { Width: > 0, Height: > 0 } kept ? kept : null;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException or Newtonsoft.Json.JsonException)
        {
            Log.Warn($"The window's saved position cannot be read, so it opens in the middle: {e.Message}");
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
            Log.Warn($"The window's position cannot be saved: {e.Message}");
        }
    }

    /// <summary>
    /// Whether the title bar would be within reach on one of these screens, and the window is not higher than the screen. False
    /// after a change to a smaller screen, for example.
    /// </summary>
    public bool StandsOn(IEnumerable<(int X, int Y, int Width, int Height)> screens) =>
        screens.Any(screen =>
            Height <= screen.Height
            && Math.Min(X + Width, screen.X + screen.Width) - Math.Max(X, screen.X) >= Grip
            && Y >= screen.Y
            && Y + Grip <= screen.Y + screen.Height
        );
}
