namespace Velmora;

/// <summary>Adds itself to a global list while it exists.</summary>
public class AMLevelLoadListener : Component
{
    public static readonly List<AMLevelLoadListener> listeners = [];

    protected override void OnCreate() => listeners.Add(this);

    protected override void OnDestroy() => listeners.Remove(this);
}
