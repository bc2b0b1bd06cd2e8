namespace Velmora;

/// <summary>Sets the pace of the whole app as soon as its node stands.</summary>
public sealed class SetTargetFramerate : Component
{
    public int targetFrameRate = 60;

    protected override void OnStart() => App.Host.FrameRate = targetFrameRate;
}
