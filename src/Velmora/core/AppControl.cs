namespace Velmora;

/// <summary>What the program can do with itself. Whoever starts the app fills it in.</summary>
public static class AppControl
{
    public const string Loader = "Loader",
        Launcher = "Launcher";

    /// <summary>Opens the scene of that name in the place of all others. The loader's builds everything anew.</summary>
    public static Action<string> LoadScene { get; set; } = static name => Log.Warn($"Nobody is there to open the scene '{name}'");

    public static readonly Func<bool> Anytime = static () => true;

    /// <summary>Whether the window closes now that somebody wants it to.</summary>
    public static Func<bool> MayClose { get; set; } = Anytime;

    public static Action Quit { get; set; } = static () => Log.Warn("Nothing is there to end the app");
}
