namespace Engine;

/// <summary>Runs all tweens of the app: first every value, then the callbacks.</summary>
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
        // One that rests would hold a whole scene that has gone.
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

    /// <summary>Ends the tweens of exactly this target.</summary>
    public static void Kill(object target) => Each(t => t.Target == target, t => t.Kill());

    /// <summary>The same, but those begun in this very frame go on.</summary>
    public static void KillEarlier(object target) => Each(t => t.Target == target && t.Time > 0, t => t.Kill());

    public static void KillId(object id) => Each(t => Equals(t.Tag, id), t => t.Kill());

    /// <summary>Ends the punches and shakes of exactly this target, which take their offset back, and nothing else on it.</summary>
    public static void KillSwings(object target) => Each(t => t.Target == target && t.Swings, t => t.Kill());

    public static void Complete(object target) => Each(t => t.Target == target, t => t.Complete());

    /// <summary>Ends the tweens of the node and of its components.</summary>
    public static void KillAll(Node node) => Each(t => t.Target == node || t.Target is Component c && c.Node == node, t => t.Kill());

    public static bool Any(object target) => App.Host.Tweens._running.Exists(t => t.Running && t.Target == target);

    private static void Each(Predicate<Tween> which, Action<Tween> action)
    {
        foreach (var tween in App.Host.Tweens._running.FindAll(t => t.Running && which(t)))
            action(tween);
    }
}
