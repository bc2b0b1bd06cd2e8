namespace Velmora.Server;

/// <summary>
/// Runs a few requests of a player, or of an address, at a time, each until its answer is sent. More of them wait for each other, so
/// that nobody's requests ever wait behind a crowd of one's, and nobody has heaps of answers that nobody reads.
/// </summary>
[Service]
internal sealed class Lanes
{
    // A game sends one after the other, and now and then a second one beside it.
    private const int AtOnce = 2,
        MostWaiting = 100;

    private readonly Dictionary<string, Lane> _lanes = [];

    private sealed class Lane
    {
        public SemaphoreSlim Free { get; } = new(AtOnce);
        public int Requests { get; set; }
    }

    /// <param name="whose">A player's id, or an address.</param>
    public async Task Run(string whose, Func<Task> request)
    {
        Lane? lane;
        lock (_lanes)
        {
            if (!_lanes.TryGetValue(whose, out lane))
                _lanes[whose] = lane = new();
            if (lane.Requests >= AtOnce + MostWaiting)
                throw ProtocolError.TooMany("These are a lot of calls at once.");
            lane.Requests++;
        }
        await lane.Free.WaitAsync();
        try
        {
            await request();
        }
        finally
        {
            lane.Free.Release();
            lock (_lanes)
            {
                if (--lane.Requests == 0)
                    _lanes.Remove(whose);
            }
        }
    }
}
