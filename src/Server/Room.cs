namespace Velmora.Server;

/// <summary>
/// Anybody can be many players, and a full disk stops everybody. So what those at one address store has an end each day, newcomers take
/// nothing of it from those who were there before, nor do all who came in the last week, and those who wait to be let in store little at
/// all. What a player usually plays in a day has room whatever the others do.
/// </summary>
[Service]
internal sealed class Room(ServerOptions options, Database database, Newcomers newcomers, TimeProvider clock, ILogger log) : IPeriodic
{
    private const int ForAddress = 500 * 1024 * 1024,
        ForItsNewcomers = 300 * 1024 * 1024,
        ForItsWaiting = 20 * 1024 * 1024;

    /// <summary>
    /// Of what is kept free, an address a fiftieth a day. Thousands of players at a handful of addresses would fill that in a day, and with
    /// as much every day in ten: then nobody could play.
    /// </summary>
    private const int OfTheLast = 10 * 1024 * 1024,
        Last = 50 * OfTheLast;

    /// <summary>Playing, writing and following add no more than that at once.</summary>
    private const int Little = 64 * 1024;

    /// <summary>Letters of a call that says no more than a round does.</summary>
    private const int Short = 1000;

    /// <summary>Some sixty rounds; of somebody who waits some eight, and twenty more if there is room at his address.</summary>
    private const int ForPlayer = 64 * 1024,
        FirstOfWaiting = 8 * 1024,
        ForWaiting = 24 * 1024;

    private const string Full = "So much is stored for your place! Please go on tomorrow.",
        NoRoom = "There is no room at the moment. Please try again later.";

    private static readonly TimeSpan Day = TimeSpan.FromDays(1);

    private readonly Attempts _ofAddress = new(ForAddress, Day, clock),
        _ofItsLate = new(ForAddress, Day, clock),
        _ofItsNewcomers = new(ForItsNewcomers, Day, clock),
        _ofItsWaiting = new(ForItsWaiting, Day, clock),
        _ofTheLast = new(OfTheLast, Day, clock),
        _ofPlayer = new(ForPlayer, Day, clock),
        _firstOfWaiting = new(FirstOfWaiting, Day, clock),
        _ofWaiting = new(ForWaiting, Day, clock),
        _warned = new(1, Day, clock);

    public TimeSpan Every => TimeSpan.FromSeconds(1);

    /// <summary>Also where nobody can write any more: the log would never be emptied.</summary>
    public void Run(Work work)
    {
        work.Afterwards(database.EmptyLog);
        // A few addresses may fill gigabytes a day: whoever runs the server needs some days to make room.
        if (options.Free / 20 < options.KeptFree && _warned.Take(""))
        {
            log.LogWarning(
                "The disk has {Free} MB left. When it is nearly full, players store no pictures and only small levels",
                options.Free >> 20
            );
        }
    }

    /// <summary>What the player may still use at his address.</summary>
    public Attempts For(string player)
    {
        var now = clock.GetUtcNow();
        var (isNew, cameLately) = database.First(
            $"SELECT created > ?2 OR waits, {Newcomers.CameLately("?1", "?3")} FROM player WHERE id = ?1",
            r => (r.GetBoolean(0), r.GetBoolean(1)),
            player,
            Rules.NewSince(now),
            now.ToUnixTimeMilliseconds()
        );
        return isNew ? _ofItsNewcomers
            : cameLately ? _ofItsLate
            : _ofAddress;
    }

    /// <summary>Does what a player has called for, in a transaction: all of it is undone when there is no room for what it stores.</summary>
    public T Run<T>(Call call, Func<T> run)
    {
        // It needs room to be emptied. On a disk that it has filled the server would stand still for good.
        if (database.HasLongLog && !options.HasRoomFor(0))
            throw ProtocolError.TooMany(NoRoom);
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
        var (player, sender, waits) = (call.Player, call.Sender, Newcomers.Waits(database, call.Player));
        if (!options.HasRoomFor(more) && (more > Little || waits || !_ofTheLast.Take(sender, OfWhatIsLeft())))
            return NoRoom;
        if (waits && !HasRoomToWait() && newcomers.LetIn(player, sender) is { } later)
            return later;
        return more <= Little && _ofPlayer.TakeSome(player, more) || For(player).Take(sender, more) ? null : Full;

        // The less there is, the more it counts.
        int OfWhatIsLeft() => (int)Math.Min(more * Math.Max(Last / Math.Max(options.Free, 1), 1), int.MaxValue);

        // A round is told in a few words, and what it adds to the file by chance has room for the next players' too.
        bool HasRoomToWait() =>
            more <= Little
            && (
                call.Request.ToJsonString().Length <= Short && _firstOfWaiting.TakeSome(player, more)
                || _ofWaiting.TakeSome(player, more) && _ofItsWaiting.Take(sender, more)
            );
    }
}
