namespace Engine;

/// <summary>Runs all tweens. In each frame all values change first, then the callbacks run.</summary>
public sealed class Tweens(Clock clock)
{
    private readonly List<Tween> _running = [];
    private readonly List<Action> _callbacks = [];

    public int Count => _running.Count;

    internal void Add(Tween tween) => _running.Add(tween);

    internal void Run()
    {
        for (int i = 0, n = _running.Count; i < n; i++)
        {
            var tween = _running[i];
            if (tween.Nested || tween.Paused)
                continue;
            tween.Time += tween.Unscaled ? clock.RawDelta : clock.Delta;
            try
            {
                tween.Seek(tween.Time, _callbacks);
            }
            catch (Exception e)
            {
                Log.Error("A tween failed", e);
                tween.Kill();
            }
        }
        // Remove paused tweens of destroyed targets, or they would keep a whole scene in memory.
        _running.RemoveAll(static t => !t.Running || t.Nested || t.Paused && t.Gone);
        if (_callbacks.Count == 0)
            return;
        var due = _callbacks.Count;
        Call(_callbacks);
        _callbacks.RemoveRange(0, due);
    }

    internal static void Call(List<Action> callbacks)
    {
        for (int i = 0, n = callbacks.Count; i < n; i++)
        {
            try
            {
                callbacks[i]();
            }
            catch (Exception e)
            {
                Log.Error("A tween's callback failed", e);
            }
        }
    }

    /// <summary>Stops the tweens of this target, but not those of its components or children.</summary>
    public static void Kill(object target) => Each(t => t.Target == target, t => t.Kill());

    /// <summary>Like <see cref="Kill"/>, except for tweens that were started in this frame.</summary>
    public static void KillEarlier(object target) => Each(t => t.Target == target && t.Time > 0, t => t.Kill());

    public static void KillId(object id) => Each(t => Equals(t.Tag, id), t => t.Kill());

    /// <summary>Stops the punches and shakes of this target. They remove their offset. Other tweens continue.</summary>
    public static void KillSwings(object target) => Each(t => t.Target == target && t.Swings, t => t.Kill());

    public static void Complete(object target) => Each(t => t.Target == target, t => t.Complete());

    /// <summary>Stops the tweens of the node and of its components.</summary>
    public static void KillAll(Node node) => Each(t => t.Target == node || t.Target is Component c && c.Node == node, t => t.Kill());

    public static bool Any(object target) => App.Host.Tweens._running.Exists(t => t.Running && t.Target == target);

    private static void Each(Predicate<Tween> which, Action<Tween> action)
    {
        foreach (var tween in App.Host.Tweens._running.FindAll(t => t.Running && which(t)))
            action(tween);
    }
}
