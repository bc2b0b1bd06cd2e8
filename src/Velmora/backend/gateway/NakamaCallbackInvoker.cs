using System.Collections.Concurrent;

namespace Velmora;

/// <summary>
/// Brings data from other threads to the main thread: in each frame one pushed message, then all queued actions. The player's own
/// game records come by the thousand at the start, so several are taken per frame. Otherwise other messages would wait half a
/// minute.
/// </summary>
[Service]
public sealed class NakamaCallbackInvoker : IDisposable
{
    /// <summary>Pushed messages that may wait: about ten seconds at one per frame.</summary>
    private const int MaxWaiting = 600;

    private const int MaxRecords = 20;

    private readonly ConcurrentQueue<(MessageName Name, RLData Record)> _pushes = new();
    private readonly AppHost _host = App.Host;

    public NakamaCallbackInvoker()
    {
        _host.Intake += Deliver;
        Log.Info("NakamaCoroutineManager: NakamaCoroutineManager Ready...");
    }

    /// <summary>The service that the pushes belong to. It sets this itself.</summary>
    public IService? Service { get; set; }

    public void EnqueueCallbackInvoke(MessageName messageName, RLData messageObj) => _pushes.Enqueue((messageName, messageObj));

    /// <summary>
    /// Drops the waiting pushes if there are too many. A minimised window takes none, so they would fill the memory and delay
    /// newer ones for minutes. The player's own game records stay, because the server sends them only at the start.
    /// </summary>
    /// <returns>True if pushes were dropped.</returns>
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
            Log.Error($"The shared records in the pushed message {push.Name} could not be processed", e);
        }
        Log.Info($"******* NakamaCallbackInvoker.{push.Name}");
        PushedMessages.Create(push.Name, push.Record)?.NotifyListeners();
    }
}
