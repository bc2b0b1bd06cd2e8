using System.Diagnostics;

namespace Velmora.Server;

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

    /// <summary>Who has kept the machine busy for a thousandth of a second lately comes a second later in a line.</summary>
    private const int Behind = 1000;

    // Most turns are over in a thousandth of a second. The machine itself may stand still for long.
    private static readonly TimeSpan Short = TimeSpan.FromMilliseconds(20),
        LongestRest = TimeSpan.FromSeconds(10);

    /// <summary>Nobody who plays keeps the machine busy for so long in ten minutes. Whoever does shares one line with all who do.</summary>
    private static readonly TimeSpan Much = TimeSpan.FromSeconds(0.5);

    private readonly Dictionary<string, Lane> _lanes = [];

    // In microseconds. Of an address only just now: a school that has played all morning would come behind crowds that have begun a minute ago.
    private readonly Attempts _busy = new(int.MaxValue, TimeSpan.FromMinutes(10), clock),
        _busyNow = new(int.MaxValue, TimeSpan.FromSeconds(10), clock);

    // Somebody with thousands of players, each of whom has his first turn, keeps a new one waiting for some minutes: not again and again.
    private readonly Attempts _turns = new(int.MaxValue, TimeSpan.FromHours(1), clock);

    // Of whom a turn runs or waits for others.
    private readonly List<string> _players = [];

    private sealed class Lane
    {
        private int _turns;

        public int Running { get; set; }

        /// <summary>In the order in which they came.</summary>
        public List<Waiter> Waiting { get; } = [];

        /// <summary>
        /// Whose turn it is, by one order and the other in turn, and every third time whoever has waited the longest: with thousands of players,
        /// none of whom has called for much, somebody would keep all others at his address waiting for ever.
        /// </summary>
        /// <returns>None when nobody waits.</returns>
        public Waiter? Next()
        {
            var next = (++_turns % 3) switch
            {
                0 => Waiting.FirstOrDefault(),
                1 => Waiting.MinBy(waiter => waiter.From),
                _ => Waiting.MinBy(waiter => waiter.OrFrom),
            };
            if (next != null)
                Waiting.Remove(next);
            return next;
        }
    }

    private sealed record Waiter(TaskCompletionSource Turn, long From, long OrFrom);

    /// <summary>
    /// Runs what takes the machine's time for an address, whoever is behind it. Nothing that waits for others belongs in here, such as
    /// sending: a school behind one address shares these lanes, and never notices as long as all is over in a moment.
    /// </summary>
    /// <param name="gone">Whoever has hung up waits no more.</param>
    public Task<T> Work<T>(string address, Func<Task<T>> work, CancellationToken gone) => Run(address, work, gone, int.MaxValue);

    /// <summary>
    /// The same for what takes longer. Somebody may ask for it without end: for each time that it was his turn lately he comes a minute later in
    /// the line.
    /// </summary>
    /// <param name="line">Of an address.</param>
    /// <param name="gone">Whoever has hung up waits no more.</param>
    /// <param name="behind">How much later than those who come now it is its turn besides.</param>
    public async Task<T> Fairly<T>(string line, string whose, Func<Task<T>> work, CancellationToken gone, TimeSpan behind = default)
    {
        var key = $"{line} {whose}";
        var before = TimeSpan.FromMinutes(_turns.Taken(key));
        _turns.Take(key);
        try
        {
            // However many wait: a refusal would keep out whoever signs in beside somebody with a hundred guests.
            return await Run(line, work, gone, int.MaxValue, behind: before + behind);
        }
        // He has hung up, or is refused, and took nobody's time: others would send a player back in the line who name her address.
        catch
        {
            _turns.GiveBack(key);
            throw;
        }
    }

    /// <summary>
    /// The same for a player's call. Behind one address he may be beside a crowd that calls without end: whoever has called for least lately
    /// goes first, and those who came on the same day in the last four weeks stand in line as one. And whoever makes others wait long lets them
    /// go first for nine times as long: no call, however much it has to look through, keeps the server from others by coming again and again.
    /// </summary>
    /// <param name="busy">How long the turn has kept the machine busy, asked at the end.</param>
    /// <param name="gone">Whoever has hung up waits no more.</param>
    public Task<T> Turn<T>(Session session, Func<Task<T>> turn, Func<TimeSpan> busy, CancellationToken gone)
    {
        var player = session.Player;
        var crowd = Crowd(session);
        return Run("turn " + player, Begin, gone, int.MaxValue, End);

        Task<T> Begin()
        {
            lock (_players)
                _players.Add(player);
            var before = Busy(player);
            // Anybody can be thousands of players who never play.
            var line =
                before > Much ? "turns of the busiest at "
                : session.IsLetIn ? "turns at "
                : "turns of those who wait at ";
            return Run(line + crowd, InLine, gone, int.MaxValue, behind: Behind * before);

            Task<T> InLine() =>
                Run(
                    line + session.Sender,
                    // Few of an address stand in the line of all: a crowd would lock out whoever has looked through some lists. And it rests
                    // too while others wait, or some twenty of them would have nearly all of the time, each with his small share.
                    before > Much
                        ? () => InOrder("turns of the busiest", session, turn, gone, () => Rest(3, other => Busy(other) <= Much))
                        : turn,
                    gone,
                    int.MaxValue,
                    behind: Behind * Busy(crowd)
                );
        }

        TimeSpan End()
        {
            var time = busy();
            foreach (var whose in new[] { player, crowd })
                _busy.TakeSome(whose, (int)time.TotalMicroseconds);
            _busyNow.TakeSome(session.Sender, (int)time.TotalMicroseconds);
            // Who is alone keeps nobody waiting.
            var rest = Rest(9, other => other != player);
            lock (_players)
                _players.Remove(player);
            return rest;
        }

        TimeSpan Rest(int times, Predicate<string> isKeptWaiting)
        {
            var time = busy();
            lock (_players)
                return time > Short && _players.Exists(isKeptWaiting) ? Shorter(times * time, LongestRest) : default;
        }
    }

    /// <summary>
    /// Runs the part of a turn for which all others wait. First it is somebody's turn from the address that has kept the machine busy for least
    /// just now: crowds at a handful of addresses, each of whom has called for little, would stand in front of everybody else. Then that of whoever
    /// has called for least himself: behind the address of a mobile network thousands have called for much together.
    /// </summary>
    public Task<T> InOrder<T>(Session session, Func<Task<T>> part) => InOrder("everybody", session, part, default, null);

    private Task<T> InOrder<T>(string line, Session session, Func<Task<T>> part, CancellationToken gone, Func<TimeSpan>? rest) =>
        Run(
            line,
            part,
            gone,
            int.MaxValue,
            rest,
            Behind * TimeSpan.FromMicroseconds(_busyNow.Taken(session.Sender)),
            Behind * Busy(Crowd(session))
        );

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
    /// <param name="behind">How much later than those who come now it is its turn, if it has to wait.</param>
    /// <param name="orBehind">The same by another order, which counts every other time.</param>
    public async Task<T> Run<T>(
        string whose,
        Func<Task<T>> request,
        CancellationToken gone,
        int mostWaiting = MostWaiting,
        Func<TimeSpan>? rest = null,
        TimeSpan behind = default,
        TimeSpan? orBehind = null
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
                var now = Stopwatch.GetTimestamp();
                waiter = new(
                    new(TaskCreationOptions.RunContinuationsAsynchronously),
                    now + InTicks(behind),
                    now + InTicks(orBehind ?? behind)
                );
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

    private static string Crowd(Session session) => $"{session.Sender} {session.Crowd ?? session.Player}";

    private TimeSpan Busy(string whose) => TimeSpan.FromMicroseconds(_busy.Taken(whose));

    private static long InTicks(TimeSpan time) => (long)(time.TotalSeconds * Stopwatch.Frequency);

    private static TimeSpan Shorter(TimeSpan one, TimeSpan other) => one < other ? one : other;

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
