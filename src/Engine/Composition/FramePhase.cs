using R3;

namespace Engine;

/// <summary>Runs per-frame streams in one phase of the frame.</summary>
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
        // Items that are registered during the loop run from the next frame on.
        for (int i = 0, n = _items.Count; i < n; i++)
        {
            try
            {
                if (_items[i]!.MoveNext(_runs))
                    continue;
            }
            catch (Exception e)
            {
                Log.Error("A per-frame stream failed and is stopped", e);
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
    static StreamSetup() => ObservableSystem.RegisterUnhandledExceptionHandler(static e => Log.Error("A stream's subscriber failed", e));

    /// <summary>Streams without an explicit provider use this host's clock and frames.</summary>
    public static void Apply(AppHost host)
    {
        ObservableSystem.DefaultTimeProvider = host.Timers;
        ObservableSystem.DefaultFrameProvider = host.UpdateFrames;
    }
}
