/*
 * Copies the configured frame rate to the app host when the component starts.
 */
namespace Velmora;

public sealed class SetTargetFramerate : Component
{
    public int targetFrameRate = 60;

    protected override void OnStart() => App.Host.FrameRate = targetFrameRate;
}
