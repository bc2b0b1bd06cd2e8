using System.Diagnostics;

namespace Velmora.Server;

/// <summary>Where somebody stands in a line: who has the least first, and of equals whoever came first.</summary>
internal readonly record struct Place(double First, double Second = 0, double Third = 0) : IComparable<Place>
{
    public int CompareTo(Place other) =>
        First != other.First ? First.CompareTo(other.First)
        : Second != other.Second ? Second.CompareTo(other.Second)
        : Third.CompareTo(other.Third);
}

/// <summary>
/// Runs a few things at a time for a session, a player or an address. More of them wait for each other, so that nobody ever waits behind
/// a crowd of one's. A session's requests run until their answers are sent: nobody has heaps of answers that nobody reads.
/// </summary>
[Service]
internal sealed class Lanes(TimeProvider clock)
{
    // A game sends one after the other, and now and then a second one beside it.
    private const int AtOnce = 2,
        MostWaiting = 100;

    private readonly Dictionary<string, Lane> _lanes = [];

    // Somebody with thousands of players, each of whom has his first turn, keeps a new one waiting for some minutes: not again and again.
    private readonly Attempts _turns = new(int.MaxValue, TimeSpan.FromHours(1), clock);

    private sealed class Lane
    {
        private int _turns;

        public int Running { get; set; }

        /// <summary>In the order in which they came.</summary>
        public List<Waiter> Waiting { get; } = [];

        /// <returns>None when nobody waits.</returns>
        public Waiter? Next()
        {
            if (Waiting.Count == 0)
                return null;
            _turns++;
            var next = Waiting.MinBy(waiter => waiter.Place(_turns))!;
            Waiting.Remove(next);
            return next;
        }
    }

    private sealed record Waiter(TaskCompletionSource Turn, Func<int, Place> Place);

    /// <summary>
    /// Runs what takes the machine's time for an address, whoever is behind it. Nothing that waits for others belongs in here, such as
    /// sending: a school behind one address shares these lanes, and never notices as long as all is over in a moment.
    /// </summary>
    /// <param name="gone">Whoever has hung up waits no more.</param>
    public Task<T> Work<T>(string address, Func<Task<T>> work, CancellationToken gone) => Run(address, work, gone, int.MaxValue);

    /// <summary>
    /// The same for what takes longer. Somebody may ask for it without end: for each time that it was his turn lately he comes a minute later in
    /// the line. But every third time it is whoever has waited the longest: thousands of players who come once each would keep him waiting for ever.
    /// </summary>
    /// <param name="line">Of an address.</param>
    /// <param name="gone">Whoever has hung up waits no more.</param>
    /// <param name="behind">How much later than those who come now it is its turn besides.</param>
    public async Task<T> Fairly<T>(string line, string whose, Func<Task<T>> work, CancellationToken gone, TimeSpan behind = default)
    {
        var key = $"{line} {whose}";
        var place = new Place(Stopwatch.GetElapsedTime(0).TotalMinutes + _turns.Taken(key) + behind.TotalMinutes);
        _turns.Take(key);
        try
        {
            // However many wait: a refusal would keep out whoever signs in beside somebody with a hundred guests.
            return await Run(line, work, gone, int.MaxValue, place: turn => turn % 3 == 0 ? default : place);
        }
        // He has hung up, or is refused, and took nobody's time: others would send a player back in the line who name her address.
        catch
        {
            _turns.GiveBack(key);
            throw;
        }
    }

    /// <param name="whose">A session's id, or something of a player or an address.</param>
    /// <param name="gone">Whoever has hung up waits no more: without a connection he would have any number of places.</param>
    public Task Run(string whose, Func<Task> request, CancellationToken gone) =>
        Run(
            whose,
            async () =>
            {
                await request();
                return true;
            },
            gone
        );

    /// <inheritdoc cref="Run(string, Func{Task}, CancellationToken)"/>
    /// <param name="rest">For how long nobody else has his turn after it.</param>
    /// <param name="place">Where it stands in the line whenever somebody has the next turn there, by the turn's number; as it came without it.</param>
    public async Task<T> Run<T>(
        string whose,
        Func<Task<T>> request,
        CancellationToken gone,
        int mostWaiting = MostWaiting,
        Func<TimeSpan>? rest = null,
        Func<int, Place>? place = null
    )
    {
        Lane? lane;
        Waiter? waiter = null;
        lock (_lanes)
        {
            if (!_lanes.TryGetValue(whose, out lane))
                _lanes[whose] = lane = new();
            if (lane.Waiting.Count >= mostWaiting)
                throw ProtocolError.TooMany("These are a lot of calls at once.");
            if (lane.Running < AtOnce)
            {
                lane.Running++;
            }
            else
            {
                waiter = new(new(TaskCreationOptions.RunContinuationsAsynchronously), place ?? (_ => default));
                lane.Waiting.Add(waiter);
            }
        }
        if (waiter != null)
        {
            await using var end = gone.Register(() =>
            {
                lock (_lanes)
                {
                    if (lane.Waiting.Remove(waiter))
                        waiter.Turn.SetCanceled(gone);
                }
            });
            await waiter.Turn.Task;
        }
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

    private async Task Leave(string whose, Lane lane, TimeSpan rest)
    {
        if (rest > default(TimeSpan))
            await Task.Delay(rest);
        lock (_lanes)
        {
            if (lane.Next() is { } next)
                next.Turn.SetResult();
            else if (--lane.Running == 0)
                _lanes.Remove(whose);
        }
    }
}
