namespace Velmora;

/// <summary>Switches another node on and off in turn.</summary>
public sealed class SceneObjectBlinker : Component
{
    public Node? BlinkTarget { get; set; }

    /// <summary>Seconds that it is on, and then off; 0 leaves it on.</summary>
    public float BlinkInterval { get; set; } = 0.5f;

    protected override void OnFrame()
    {
        if (BlinkTarget != null)
            BlinkTarget.On = BlinkInterval <= 0 || (long)(App.Clock.Time / BlinkInterval) % 2 == 0;
    }
}
