namespace Velmora.Server;

/// <summary>
/// Answers lie in the memory until they are taken, and calls until all of them has come. An address has so many that are large, and all
/// together have no more than the machine can hold. Whoever has the most, where most of them are, makes room for others: nobody is cut off
/// when somebody sends or asks for much and does it slowly. Before them do those who came in a crowd and have not played yet: anybody can
/// be many of these who ask for little each. Small ones always go out.
/// </summary>
[Service]
internal sealed class Unsent(TimeProvider clock)
{
    private const int Small = 64 * 1024,
        MostForAddress = 100 * 1024 * 1024;

    /// <summary>Of all addresses together: a handful of them would fill a small machine.</summary>
    public long Most { get; init; } = GC.GetGCMemoryInfo().TotalAvailableMemoryBytes / 5;

    private readonly List<Answer> _large = [];

    // By player, in kilobytes times seconds. Who has the most is said by this: somebody may be hundreds of players who keep a little each.
    private readonly Attempts _held = new(int.MaxValue, TimeSpan.FromMinutes(10), clock);

    private sealed class Answer(Session to, int bytes, Action giveUp, DateTimeOffset since)
    {
        public int Held(DateTimeOffset now) => (int)Math.Clamp(bytes / 1000 * (now - since).TotalSeconds, 0, int.MaxValue / 1000);

        public Session To => to;
        public int Bytes => bytes;
        public Action GiveUp => giveUp;
    }

    /// <param name="send">Over once they lie there no more.</param>
    /// <param name="giveUp">Ends the connection that brings or takes them.</param>
    public async Task Hold(Session to, int bytes, Func<Task> send, Action giveUp)
    {
        if (bytes <= Small)
        {
            await send();
            return;
        }
        var answer = new Answer(to, bytes, giveUp, clock.GetUtcNow());
        List<Answer> gone;
        lock (_large)
        {
            gone = InTheWay(answer);
            _large.RemoveAll(gone.Contains);
            _large.Add(answer);
        }
        gone.ForEach(old => old.GiveUp());
        try
        {
            await send();
        }
        finally
        {
            lock (_large)
                _large.Remove(answer);
            _held.TakeSome(to.Player, answer.Held(clock.GetUtcNow()));
        }
    }

    /// <returns>What has to go for it, of each player the oldest first.</returns>
    private List<Answer> InTheWay(Answer answer)
    {
        var now = clock.GetUtcNow();
        List<Answer> all = [.. _large, answer],
            gone = [];
        while (true)
        {
            var here = all.GroupBy(other => other.To.Sender).MaxBy(Bytes)!;
            if (Bytes(here) <= MostForAddress && Bytes(all) <= Most)
                return gone;
            var most = here.GroupBy(other => other.To.Player).MaxBy(player => (!player.First().To.IsLetIn, Held(player), Bytes(player)))!;
            if (most.Key == answer.To.Player)
                throw ProtocolError.TooMany("Your place has asked for a lot at once.");
            gone.Add(most.First());
            all.Remove(most.First());
        }

        long Held(IGrouping<string, Answer> player) => _held.Taken(player.Key) + player.Sum(other => (long)other.Held(now));

        static long Bytes(IEnumerable<Answer> answers) => answers.Sum(other => (long)other.Bytes);
    }
}
