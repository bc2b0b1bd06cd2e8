namespace Velmora;

/// <summary>Can be reached through the list of all that live.</summary>
public class AMLevelLoadListener : Component
{
    public static readonly List<AMLevelLoadListener> listeners = [];

    protected override void OnCreate() => listeners.Add(this);

    protected override void OnDestroy() => listeners.Remove(this);
}
