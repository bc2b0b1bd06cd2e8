using System.Diagnostics;

namespace Velmora.Server;

/// <summary>
/// Says whose call is next. All calls wait in one line, and two of them are worked on at a time. Thousands of players at a handful of addresses may
/// call without end: they share what others leave them.
/// </summary>
[Service]
internal sealed class Turns(Lanes lanes, TimeProvider clock)
{
    // Most turns are over in a thousandth of a second. The machine itself may stand still for long.
    private static readonly TimeSpan Short = TimeSpan.FromMilliseconds(20),
        LongestRest = TimeSpan.FromSeconds(10);

    /// <summary>Nobody who plays keeps the machine busy for so many seconds in ten minutes. Whoever does shares one line with all who do.</summary>
    private const double Much = 0.5;

    // Of an address only just now: a school that has played all morning would come behind crowds that have begun a minute ago.
    private readonly BusyTimes _addresses = new(TimeSpan.FromSeconds(10), clock),
        _players = new(TimeSpan.FromMinutes(10), clock);

    // Of whom a turn runs or waits for others.
    private readonly List<string> _callers = [];

    /// <summary>
    /// Runs what a player has called for. Whoever makes others wait long lets them go first for nine times as long: no call, however much it has to
    /// look through, keeps the server from others by coming again and again.
    /// </summary>
    /// <param name="busy">How long the turn has kept the machine busy, asked at the end.</param>
    /// <param name="gone">Whoever has hung up waits no more.</param>
    public Task<T> Run<T>(Session session, Func<Task<T>> turn, Func<TimeSpan> busy, CancellationToken gone)
    {
        var (player, came, hasWaited) = (session.Player, Stopwatch.GetTimestamp(), false);
        // Anybody can be thousands of players. Those who came on the same day in the last four weeks stand in line as one.
        var (address, crowd, own) = (
            _addresses.Of(session.Sender),
            _players.Of($"{session.Sender} {session.Crowd ?? player}"),
            _players.Of(player)
        );
        // At each place: who has found her phone would keep her waiting.
        return lanes.Run($"turn {session.Sender} {player}", Begin, gone, int.MaxValue, End);

        Task<T> Begin()
        {
            lock (_callers)
                _callers.Add(player);
            // They rest together while others wait, or some twenty of them would have nearly all of the time, each with his small share.
            return own.Seconds > Much
                ? InLine("the busiest", Next, () => Rest(3, other => _players.Of(other).Seconds <= Much))
                : InLine("everybody", Turn);
        }

        // The others of the busiest wait for him.
        Task<T> Next()
        {
            hasWaited = true;
            return InLine("everybody", Turn);
        }

        Task<T> InLine(string line, Func<Task<T>> part, Func<TimeSpan>? rest = null) =>
            lanes.Run(line, part, gone, int.MaxValue, rest, PlaceInLine);

        // Four orders take turns. First somebody from the address that has kept the machine busy for least just now: crowds, each of whom has
        // called for little, would stand in front of everybody else. Then whoever has called for least anywhere: behind the address of a mobile
        // network thousands have called for much together. Then whoever has waited the longest, there and at the address whose turn was the longest
        // ago: thousands of players would keep somebody waiting for ever who has called for more than each of them.
        Place PlaceInLine(int turn) =>
            (turn % 4) switch
            {
                1 => new(address.Seconds, crowd.Seconds, own.Seconds),
                // To a tenth: of a crowd's many players each has called for a little less than somebody who plays.
                2 => new(Math.Round(crowd.Seconds, 1), address.Seconds, own.Seconds),
                3 => new(address.Seconds, hasWaited ? 0 : Since()),
                _ => new(address.LastTurn, Since()),
            };

        long Since() => Math.Max(crowd.LastTurn, came);

        async Task<T> Turn()
        {
            address.LastTurn = crowd.LastTurn = Stopwatch.GetTimestamp();
            try
            {
                return await turn();
            }
            finally
            {
                lock (_callers)
                {
                    foreach (var whose in new[] { address, crowd, own })
                        whose.Seconds += busy().TotalSeconds;
                }
            }
        }

        TimeSpan End()
        {
            // Who is alone keeps nobody waiting.
            var rest = Rest(9, other => other != player);
            lock (_callers)
                _callers.Remove(player);
            return rest;
        }

        TimeSpan Rest(int times, Predicate<string> isKeptWaiting)
        {
            var time = busy();
            lock (_callers)
                return time > Short && _callers.Exists(isKeptWaiting) ? Min(times * time, LongestRest) : default;
        }
    }

    private static TimeSpan Min(TimeSpan one, TimeSpan other) => one < other ? one : other;
}
