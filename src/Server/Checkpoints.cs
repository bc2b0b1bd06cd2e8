namespace Velmora.Server;

/// <summary>
/// Moves new changes from the database's log into its file every second, so that a power cut loses no more than that.
/// </summary>
[Service]
internal sealed class Checkpoints(Database database) : IPeriodic
{
    public TimeSpan Every => TimeSpan.FromSeconds(1);

    public void Run(Work work) => work.Afterwards(database.Checkpoint);
}
