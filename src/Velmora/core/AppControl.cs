namespace Velmora;

/// <summary>What the program can do with itself. Whoever starts the app fills it in.</summary>
public static class AppControl
{
    /// <summary>Opens the loader scene, which builds everything anew.</summary>
    public static Action LoadLoader { get; set; } = static () => Log.Warn("Nothing is there to start the app again");

    public static Action Quit { get; set; } = static () => Log.Warn("Nothing is there to end the app");
}
