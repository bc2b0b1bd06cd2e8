namespace Velmora;

/// <summary>Opens another scene after a delay.</summary>
public sealed class TimedLoadLevel : Component
{
    /// <summary>Seconds of game time.</summary>
    public float delay = 3;
    public string level = AppControl.Loader;

    protected override void OnStart() => App.Timers.After(delay, () => AppControl.LoadScene(level)).In(UntilDestroyed);
}
