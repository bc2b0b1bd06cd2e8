namespace Velmora;

/// <summary>Switches another node on and off in turn.</summary>
public sealed class SceneObjectBlinker : Component
{
    public Node? BlinkTarget { get; set; }

    /// <summary>Seconds for which the node is on, and then off. 0 keeps it on.</summary>
    public float BlinkInterval { get; set; } = 0.5f;

    protected override void OnFrame()
    {
        if (BlinkTarget != null)
            BlinkTarget.On = BlinkInterval <= 0 || (long)(App.Clock.Time / BlinkInterval) % 2 == 0;
    }
}
