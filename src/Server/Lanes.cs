namespace Velmora.Server;

/// <summary>
/// Runs a few things at a time for a session, a player or an address. More of them wait for each other, so that nobody ever waits behind
/// a crowd of one's. A session's requests run until their answers are sent: nobody has heaps of answers that nobody reads.
/// </summary>
[Service]
internal sealed class Lanes
{
    // A game sends one after the other, and now and then a second one beside it.
    private const int AtOnce = 2,
        MostWaiting = 100;

    // Most turns are over in a thousandth of a second. The machine itself may stand still for long.
    private static readonly TimeSpan Short = TimeSpan.FromMilliseconds(20),
        LongestRest = TimeSpan.FromSeconds(10);

    private readonly Dictionary<string, Lane> _lanes = [];

    private sealed class Lane
    {
        public SemaphoreSlim Free { get; } = new(AtOnce);
        public int Requests { get; set; }
    }

    /// <summary>
    /// Runs what takes the machine's time for an address, however many players are behind it. Nothing that waits for others belongs in
    /// here, such as sending: a school behind one address shares these lanes, and never notices as long as all is over in a moment.
    /// </summary>
    public Task<T> Work<T>(string address, Func<Task<T>> work) => Run(address, work, int.MaxValue);

    /// <summary>
    /// Runs what everybody else waits for meanwhile. Whoever makes them wait long lets them go first for nine times as long: no call,
    /// however much it has to look through, keeps the server from others by coming again and again.
    /// </summary>
    /// <param name="waited">How long the others have waited, asked at the end.</param>
    public Task<T> Turn<T>(string player, Func<Task<T>> turn, Func<TimeSpan> waited) =>
        Run("turn " + player, turn, int.MaxValue, () => waited() is var time && time > Short ? Shorter(9 * time, LongestRest) : default);

    /// <param name="whose">A session's id, or something of a player or an address.</param>
    public Task Run(string whose, Func<Task> request) =>
        Run(
            whose,
            async () =>
            {
                await request();
                return true;
            }
        );

    /// <inheritdoc cref="Run(string, Func{Task})"/>
    public async Task<T> Run<T>(string whose, Func<Task<T>> request, int mostWaiting = MostWaiting, Func<TimeSpan>? rest = null)
    {
        Lane? lane;
        lock (_lanes)
        {
            if (!_lanes.TryGetValue(whose, out lane))
                _lanes[whose] = lane = new();
            if (lane.Requests - AtOnce >= mostWaiting)
                throw ProtocolError.TooMany("These are a lot of calls at once.");
            lane.Requests++;
        }
        await lane.Free.WaitAsync();
        try
        {
            return await request();
        }
        finally
        {
            // The answer doesn't wait for it.
            _ = Leave(whose, lane, rest?.Invoke() ?? default);
        }
    }

    private static TimeSpan Shorter(TimeSpan one, TimeSpan other) => one < other ? one : other;

    private async Task Leave(string whose, Lane lane, TimeSpan rest)
    {
        if (rest > default(TimeSpan))
            await Task.Delay(rest);
        lane.Free.Release();
        lock (_lanes)
        {
            if (--lane.Requests == 0)
                _lanes.Remove(whose);
        }
    }
}
