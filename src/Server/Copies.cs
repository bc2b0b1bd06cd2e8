namespace Velmora.Server;

/// <summary>
/// Closing the game copies its saves, but many leave that to their PC, which only ends it. So they are copied shortly after the start too,
/// when the first screens no longer need the disk, and then every day.
/// </summary>
[Service]
internal sealed class Copies(Database database) : IPeriodic
{
    private bool _isOpen;

    public TimeSpan Every { get; private set; } = TimeSpan.FromSeconds(10);

    public void Run(Work work)
    {
        if (_isOpen)
        {
            work.Afterwards(database.Copy);
            Every = TimeSpan.FromDays(1);
        }
        _isOpen = true;
    }
}
