namespace Engine;

/// <summary>
/// Files that are written beside the main thread and belong to an object that ends: disposing waits for what is being written,
/// and what comes later is left undone.
/// </summary>
public sealed class FileWork : IDisposable
{
    private readonly ReaderWriterLockSlim _running = new(LockRecursionPolicy.NoRecursion);
    private bool _ended;

    public Task Run(Action work) =>
        Task.Run(() =>
        {
            _running.EnterReadLock();
            try
            {
                if (!_ended)
                    work();
            }
            finally
            {
                _running.ExitReadLock();
            }
        });

    public void Dispose()
    {
        _running.EnterWriteLock();
        _ended = true;
        _running.ExitWriteLock();
    }
}
