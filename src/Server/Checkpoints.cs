namespace Velmora.Server;

/// <summary>
/// Moves what players have done from the database's log into its file, a second later at most. A power cut loses only what is in neither.
/// </summary>
[Service]
internal sealed class Checkpoints(Database database) : IPeriodic
{
    public TimeSpan Every => TimeSpan.FromSeconds(1);

    public void Run(Work work) => work.Afterwards(database.Checkpoint);
}
