using System.Collections.Concurrent;

namespace Velmora;

/// <summary>
/// Brings what other threads received to the main thread: one pushed message a frame, then every queued action. Of the player's own records, which
/// come for thousands of games when she starts, it takes some together: all news would wait half a minute behind them.
/// </summary>
[Service]
public sealed class NakamaCallbackInvoker : IDisposable
{
    /// <summary>A game takes ten seconds for so many.</summary>
    private const int MaxWaiting = 600;

    private const int MaxRecords = 20;

    private readonly ConcurrentQueue<(MessageName Name, RLData Record)> _pushes = new();
    private readonly AppHost _host = App.Host;

    public NakamaCallbackInvoker()
    {
        _host.Intake += Deliver;
        Log.Info("NakamaCoroutineManager: NakamaCoroutineManager Ready...");
    }

    /// <summary>The service whose pushes these are; it sets itself.</summary>
    public IService? Service { get; set; }

    public void EnqueueCallbackInvoke(MessageName messageName, RLData messageObj) => _pushes.Enqueue((messageName, messageObj));

    /// <summary>
    /// While the window is put away no frame takes any. What others do meanwhile would fill the memory, and hold up all news for minutes
    /// when the player is back. Her own records of all games come at the start alone, and stay.
    /// </summary>
    /// <returns>Whether pushes were lost.</returns>
    public bool DropHeap()
    {
        if (_pushes.Count(IsLost) <= MaxWaiting)
            return false;
        var records = _pushes.Where(push => !IsLost(push)).ToList();
        _pushes.Clear();
        records.ForEach(_pushes.Enqueue);
        return true;

        static bool IsLost((MessageName Name, RLData) push) => push.Name != MessageName.PlayerMinigameInfoUpdate;
    }

    public void Enqueue(Action action) => _host.MainThread.Post(action);

    public void Enqueue(IEnumerator<Wait> routine) => _host.MainThread.Post(() => _host.Routines.Start(routine));

    public void Dispose() => _host.Intake -= Deliver;

    private void Deliver()
    {
        var records = 0;
        while (_pushes.TryDequeue(out var push))
        {
            Deliver(push);
            if (push.Name != MessageName.PlayerMinigameInfoUpdate || ++records == MaxRecords)
                return;
        }
    }

    private void Deliver((MessageName Name, RLData Record) push)
    {
        try
        {
            Service?.ProcessRLData(push.Record.GetObject("data"));
        }
        catch (Exception e)
        {
            Log.Error($"The records in the pushed message {push.Name} could not be taken over", e);
        }
        Log.Info($"******* NakamaCallbackInvoker.{push.Name}");
        PushedMessages.Create(push.Name, push.Record)?.NotifyListeners();
    }
}
