namespace Engine;

/// <summary>
/// Writes files on other threads for an object with a limited life. Disposing waits for running work and skips work that has
/// not started.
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
