namespace Velmora;

/// <summary>Controls the whole program. The host sets these members before it starts the app.</summary>
public static class AppControl
{
    public const string Loader = "Loader",
        Launcher = "Launcher";

    /// <summary>Replaces all open scenes with the named one. "Loader" rebuilds the whole app.</summary>
    public static Action<string> LoadScene { get; set; } = static name => Log.Warn($"The scene '{name}' is not opened: no app is running");

    public static readonly Func<bool> Anytime = static () => true;

    /// <summary>Asked when the player closes the window. False keeps it open.</summary>
    public static Func<bool> MayClose { get; set; } = Anytime;

    public static Action Quit { get; set; } = static () => Log.Warn("The app cannot quit: it is not running");
}
