namespace Velmora.Server;

/// <summary>
/// Runs a few calls of a player at a time. More of them wait for each other, so that nobody's calls ever wait behind a crowd of
/// one player's.
/// </summary>
internal sealed class Lanes
{
    // A game sends one after the other, and now and then a second one beside it.
    private const int AtOnce = 2,
        MostWaiting = 100;

    private readonly Dictionary<string, Lane> _lanes = [];

    private sealed class Lane
    {
        public SemaphoreSlim Free { get; } = new(AtOnce);
        public int Calls { get; set; }
    }

    public async Task<T> Run<T>(string player, Func<Task<T>> call)
    {
        Lane? lane;
        lock (_lanes)
        {
            if (!_lanes.TryGetValue(player, out lane))
                _lanes[player] = lane = new();
            if (lane.Calls >= AtOnce + MostWaiting)
                throw ProtocolError.TooMany("These are a lot of calls at once.");
            lane.Calls++;
        }
        await lane.Free.WaitAsync();
        try
        {
            return await call();
        }
        finally
        {
            lane.Free.Release();
            lock (_lanes)
            {
                if (--lane.Calls == 0)
                    _lanes.Remove(player);
            }
        }
    }
}
