namespace Velmora.Server;

/// <summary>
/// Anybody can be many players, and a full disk stops everybody. So those at one address store a small part a day of what is left: a handful
/// of crowds needs weeks to fill it. And the more of that part is gone, the less each of them may have stored: whoever has the most gives way,
/// or somebody would use it up for all others there.
/// </summary>
[Service]
internal sealed class Room(ServerOptions options, Database database, TimeProvider clock, ILogger log) : IPeriodic
{
    private const int PartForAddress = 200,
        LeastForAddress = 10 * 1024 * 1024,
        MostForAddress = 500 * 1024 * 1024;

    /// <summary>
    /// Of what is kept free, an address a fiftieth a day. Thousands of players at a handful of addresses would fill that in a day, and with
    /// as much every day in ten: then nobody could play.
    /// </summary>
    private const int OfTheLast = 10 * 1024 * 1024,
        Last = 50 * OfTheLast;

    /// <summary>What a whole school plays during a backup.</summary>
    private const long Log = 800 * 1024 * 1024;

    /// <summary>Playing, writing and following add no more than that at once.</summary>
    private const int Little = 64 * 1024;

    /// <summary>Some five hundred rounds, or a morning in the Game Lab: a class that has stored many pictures plays and builds on.</summary>
    private const int ForPlayer = 512 * 1024;

    /// <summary>What a usual call stores beside what was written in it.</summary>
    private const int LeastStored = 256;

    private const string Full = "So much is stored for your place! Please go on tomorrow.",
        NoRoom = "There is no room at the moment. Please try again later.";

    private static readonly TimeSpan Day = TimeSpan.FromDays(1);

    // By address, in bytes, and by player.
    private readonly Attempts _stored = new(int.MaxValue, Day, clock),
        _played = new(int.MaxValue, Day, clock),
        _ofPlayer = new(ForPlayer, Day, clock),
        _ofTheLast = new(OfTheLast, Day, clock),
        _warned = new(1, Day, clock);

    /// <summary>A player's disk may be slow, and all that she has just played is written to it each time.</summary>
    public TimeSpan Every => TimeSpan.FromSeconds(options.IsPlayersOwn ? 5 : 1);

    /// <summary>Also where nobody can write any more: the log would never be emptied.</summary>
    public void Run(Work work)
    {
        // A player copies her folder to a new PC. What a game that was ended there has left in its log would be written into her database.
        work.Afterwards(() => database.EmptyLog(all: options.IsPlayersOwn));
        // A few addresses may fill gigabytes a day: whoever runs the server needs some days to make room.
        if (options.Free / 20 < options.KeptFree && _warned.Take(""))
        {
            log.LogWarning(
                "The disk has {Free} MB left. When it is nearly full, players store no pictures and only small levels",
                options.Free >> 20
            );
        }
    }

    // On her own PC a player shares it with nobody.
    private double ForAddress =>
        Math.Clamp(
            (options.Free - options.KeptFree) / (options.IsPlayersOwn ? 1 : PartForAddress),
            (double)LeastForAddress,
            MostForAddress
        );

    /// <summary>Those who were there before a crowd came share nothing with it.</summary>
    private string Group(string player, string sender) =>
        $"{sender} {database.Number($"SELECT {Newcomers.Newness("?1", "?2")}", player, clock.GetUtcNow().ToUnixTimeMilliseconds())}";

    /// <summary>What the player may store today beside his usual play.</summary>
    public Share For(string player, string sender) => new(this, Group(player, sender), player);

    public sealed class Share(Room room, string group, string player)
    {
        /// <returns>False when not enough is left for him.</returns>
        public bool Take(int bytes)
        {
            lock (room._stored)
            {
                // Once half of it is gone, each eighth more halves what a single one may have.
                var all = room.ForAddress;
                return room._stored.Taken(player) + bytes <= all * Math.Pow(2, 4 - 8 * (room._stored.Taken(group) / all))
                    && room._stored.Take(player, bytes)
                    && room._stored.Take(group, bytes);
            }
        }

        public void GiveBack(int bytes)
        {
            room._stored.GiveBack(player, bytes);
            room._stored.GiveBack(group, bytes);
        }
    }

    /// <summary>As long as the disk has plenty, nobody waits for the log to be emptied: at one address hundreds would stand still.</summary>
    public bool IsLogTooLong => database.HasLongLog && (database.LogLength > Log || !options.HasRoomFor(10 * Log));

    /// <summary>It needs room to be emptied. On a disk that it has filled the server would stand still for good.</summary>
    public void CheckLog()
    {
        if (database.HasLongLog && !options.HasRoomFor(0))
            throw ProtocolError.TooMany(NoRoom);
    }

    /// <summary>
    /// Whether there is room for what is no call of a player's, such as a session that he opens. Somebody with hundreds of thousands of players
    /// would fill what is kept free.
    /// </summary>
    public bool Has(string sender, int bytes) => options.HasRoomFor(bytes) || TakeOfTheLast(sender, bytes);

    /// <summary>Does what a player has called for, in a transaction: all of it is undone when there is no room for what it stores.</summary>
    public T Run<T>(Call call, Func<T> run)
    {
        CheckLog();
        var before = Bytes;
        var result = run();
        // What was deleted before makes room for the next.
        var more = (int)Math.Min(Bytes - before, int.MaxValue);
        if (more > 0 && WhyNot(call, more) is { } why)
            // A score comes again when there is room, a level's maker reads why it was not saved.
            throw more > Little ? new Refusal(why) : ProtocolError.TooMany(why);
        return result;
    }

    private long Bytes => database.Number("PRAGMA page_count") * database.Number("PRAGMA page_size");

    private string? WhyNot(Call call, int more)
    {
        var (player, sender) = (call.Player, call.Sender);
        if (!options.HasRoomFor(more) && (more > Little || !TakeOfTheLast(sender, more)))
            return NoRoom;
        if (more <= Little && IsUsual(Group(player, sender), call, more))
            return null;
        return For(player, sender).Take(more) ? null : Full;
    }

    /// <summary>The less there is, the more it counts.</summary>
    private bool TakeOfTheLast(string sender, int bytes) =>
        _ofTheLast.Take(sender, (int)Math.Min(bytes * Math.Max(Last / Math.Max(options.Free, 1), 1), OfTheLast + 1));

    /// <summary>
    /// What somebody usually plays in a day has room whatever the others store. Only when thousands play at his address, which are hardly all
    /// somebody, does it count for more, the more there is of it. But a short call stores a few hundred bytes, and it is by chance that one of
    /// them needs some new pages: else a newcomer there could not even begin.
    /// </summary>
    private bool IsUsual(string group, Call call, int more)
    {
        var times = Math.Max(Math.Pow(_played.Taken(group) / (ForAddress / 2), 3), 1);
        var counted = more + (times - 1) * Math.Min(more, LeastStored + 2 * call.Length);
        return _ofPlayer.Take(call.Player, (int)Math.Min(counted, ForPlayer + 1)) && _played.Take(group, more);
    }
}
