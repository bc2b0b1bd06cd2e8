namespace Velmora.Server;

/// <summary>
/// Copies a player's own saves ten seconds after the start, when the first screens no longer need the disk, and then daily. Closing the game
/// does so too, but many players only switch off the PC.
/// </summary>
[Service]
internal sealed class Backups(Database database) : IPeriodic
{
    private bool _hasStarted;

    public TimeSpan Every { get; private set; } = TimeSpan.FromSeconds(10);

    public void Run(Work work)
    {
        if (_hasStarted)
        {
            work.Afterwards(database.Copy);
            Every = TimeSpan.FromDays(1);
        }
        _hasStarted = true;
    }
}
