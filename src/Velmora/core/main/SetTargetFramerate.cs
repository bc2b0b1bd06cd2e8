namespace Velmora;

/// <summary>Sets the frame rate of the whole app.</summary>
public sealed class SetTargetFramerate : Component
{
    public int targetFrameRate = 60;

    protected override void OnStart() => App.Host.FrameRate = targetFrameRate;
}
