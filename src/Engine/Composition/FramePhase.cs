using R3;

namespace Engine;

/// <summary>Drives per-frame streams in one phase of the frame.</summary>
public sealed class FramePhase : FrameProvider
{
    private readonly List<IFrameRunnerWorkItem?> _items = [];
    private long _runs;

    public override long GetFrameCount() => _runs;

    public override void Register(IFrameRunnerWorkItem callback) => _items.Add(callback);

    internal void Run()
    {
        _runs++;
        var ended = false;
        // What is registered on the way lies behind the count and runs from the next frame on.
        for (int i = 0, n = _items.Count; i < n; i++)
        {
            try
            {
                if (_items[i]!.MoveNext(_runs))
                    continue;
            }
            catch (Exception e)
            {
                Log.Error("A per-frame stream failed and ends", e);
            }
            _items[i] = null;
            ended = true;
        }
        if (ended)
            _items.RemoveAll(static item => item == null);
    }
}

internal static class StreamSetup
{
    static StreamSetup() => ObservableSystem.RegisterUnhandledExceptionHandler(static e => Log.Error("A stream's receiver failed", e));

    /// <summary>Streams made without naming a provider follow this host's clock and frames.</summary>
    public static void Apply(AppHost host)
    {
        ObservableSystem.DefaultTimeProvider = host.Timers;
        ObservableSystem.DefaultFrameProvider = host.UpdateFrames;
    }
}
