namespace Velmora.Server;

/// <summary>
/// Calls lie in the memory until they are answered, and answers until they are taken. An address has so many of them that are large, and
/// whoever there has the most makes room for others: nobody is cut off when somebody asks for much and takes it slowly, or sends much and
/// never ends. Before them do those who wait to be let in: anybody can be a crowd of these who ask for little each. Small ones always pass.
/// </summary>
[Service]
internal sealed class Cargo
{
    private const int Small = 64 * 1024,
        MostForAddress = 100 * 1024 * 1024;

    private readonly List<Load> _large = [];

    private sealed class Load(Session of, int bytes, Action giveUp)
    {
        public Session Of => of;
        public int Bytes => bytes;
        public Action GiveUp => giveUp;
    }

    /// <param name="giveUp">Ends the connection that brings or takes it.</param>
    public async Task Carry(Session of, int bytes, Func<Task> carry, Action giveUp)
    {
        if (bytes <= Small)
        {
            await carry();
            return;
        }
        var load = new Load(of, bytes, giveUp);
        List<Load> gone;
        lock (_large)
        {
            gone = InTheWay(load);
            _large.RemoveAll(gone.Contains);
            _large.Add(load);
        }
        gone.ForEach(old => old.GiveUp());
        try
        {
            await carry();
        }
        finally
        {
            lock (_large)
                _large.Remove(load);
        }
    }

    /// <returns>What has to go for it, of each player the oldest first.</returns>
    private List<Load> InTheWay(Load load)
    {
        var here = _large.FindAll(other => other.Of.Sender == load.Of.Sender);
        here.Add(load);
        var gone = new List<Load>();
        while (here.Sum(other => (long)other.Bytes) > MostForAddress)
        {
            var most = here.GroupBy(other => other.Of.Player)
                .MaxBy(player => (!player.First().Of.IsLetIn, player.Sum(other => (long)other.Bytes)))!;
            if (most.Key == load.Of.Player)
                throw ProtocolError.TooMany("Your place has a lot on its way at once.");
            gone.Add(most.First());
            here.Remove(most.First());
        }
        return gone;
    }
}
