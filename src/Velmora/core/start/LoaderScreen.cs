namespace Velmora;

/// <summary>What the player sees until the first screen stands: the splash, and the notices that can stop the start.</summary>
public sealed class LoaderScreen : Component
{
    public void ShowSplash() { }
    public void ShowUpgrade(Action openStore) { }
    public void ShowService(string title, string message, Action retry) { }
    public void ShowSunset(string title, string message, Action dismissed) { }
    public Task FadeOut() => Task.CompletedTask;
}
