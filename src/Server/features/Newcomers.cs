namespace Velmora.Server;

/// <summary>
/// Anybody can be many players, who come without end. Nobody is sent away for it, nor kept from anything, or all who are new at the same address
/// would be. But of one address only so many an hour are players at once. Whoever comes after them first has to play a round: until then he waits
/// behind the others there, and crowds that never do are forgotten.
/// </summary>
[Service]
[DatabaseStep(
    "player waits",
    """
        ALTER TABLE player ADD COLUMN waits INTEGER NOT NULL DEFAULT 0;
        DROP INDEX player_login_day;
        CREATE INDEX player_here ON player (login_day) WHERE name IS NOT NULL AND NOT waits;
        """,
    After = "last seen"
)]
[DatabaseStep(
    "player who never played",
    "CREATE INDEX player_idle ON player (created) WHERE waits AND xp = 0 AND name IS NULL AND email IS NULL",
    After = "player waits"
)]
[DatabaseStep(
    "player who waits",
    $"""
        DROP INDEX player_idle;
        UPDATE player SET waits = 0 WHERE email IS NOT NULL;
        CREATE INDEX player_waiting ON player ({LastSeen}) WHERE waits;
        """,
    After = "player who never played"
)]
internal sealed class Newcomers(ServerOptions options, Database database, Lazy<Departures> departures, TimeProvider clock)
    : IPeriodic,
        IAfterXp
{
    // The day since 1970.
    private const string LastSeen = "max(login_day, created / 86400000)";

    /// <summary>A school's late ones come back a week later and find all as it was.</summary>
    private const int Remembered = 10_000;

    /// <summary>At once: everybody else waits meanwhile.</summary>
    private const int MostForgotten = 5;

    public const long Week = 7 * 86_400_000;

    /// <summary>Among so many it is looked for where the crowd comes from.</summary>
    private const int LookedAt = 2000;

    /// <summary>From two players of a crowd to the next two, and once a school has come. All of its 500 are in before their games give up.</summary>
    private static readonly TimeSpan Entry = TimeSpan.FromSeconds(0.1),
        LaterEntry = TimeSpan.FromSeconds(2);

    private static readonly TimeSpan Hour = TimeSpan.FromHours(1);

    // Enough for a household with all its devices, for a class too.
    private readonly Attempts _atOnce = new(30, Hour, clock),
        _soon = new(500, Hour, clock);

    // By device, in seconds. Somebody may send others without end, who stand beside whoever comes again: he goes before them.
    private readonly Attempts _inVain = new(int.MaxValue, Hour, clock);

    // Who waits to come in at an address: first who has waited in vain for longest, then in the order in which they came.
    private readonly Dictionary<string, LinkedList<Turn>> _lines = [];

    private sealed class Turn(int inVain) : TaskCompletionSource(TaskCreationOptions.RunContinuationsAsynchronously)
    {
        public int InVain => inVain;
    }

    /// <summary>Takes in somebody who comes for the first time; beyond an hour's room, one after the other.</summary>
    /// <returns>Whether he is a player at once.</returns>
    public async Task<bool> Receive(string device, string sender, CancellationToken gone)
    {
        if (_atOnce.Take(sender))
            return true;
        await StandInLine(device, sender, gone);
        return options.HasRoomFor(0)
            ? false
            : throw ProtocolError.TooMany("There is no room for new players at the moment. Please try again later.");
    }

    private async Task StandInLine(string device, string sender, CancellationToken gone)
    {
        var turn = new LinkedListNode<Turn>(new(_inVain.Taken(device)));
        var since = clock.GetTimestamp();
        lock (_lines)
        {
            var isThere = _lines.TryGetValue(sender, out var line);
            if (!isThere)
                _lines[sender] = line = [];
            var next = line!.First;
            while (next?.Value.InVain >= turn.Value.InVain)
                next = next.Next;
            if (next == null)
                line.AddLast(turn);
            else
                line.AddBefore(next, turn);
            // When the machine stands still this admits him at once, and would leave an empty line to nobody.
            if (!isThere)
                _ = Admit(sender, line);
        }
        using var patience = CancellationTokenSource.CreateLinkedTokenSource(gone);
        patience.CancelAfter(Http.LongestCall);
        await using var end = patience.Token.Register(() =>
        {
            lock (_lines)
                turn.List?.Remove(turn);
            turn.Value.TrySetCanceled(patience.Token);
        });
        try
        {
            await turn.Value.Task;
        }
        catch (OperationCanceledException)
        {
            _inVain.Take(device, (int)clock.GetElapsedTime(since).TotalSeconds);
            if (gone.IsCancellationRequested)
                throw;
            throw ProtocolError.TooMany("Many new players come in at your place right now. Please try again.");
        }
    }

    /// <summary>
    /// Each time whoever came last and whoever has waited the longest: somebody who holds hundreds of places in the line, or who leaves it
    /// and comes again and again, keeps the others waiting for a moment only.
    /// </summary>
    private async Task Admit(string sender, LinkedList<Turn> line)
    {
        while (true)
        {
            // Each of the two takes one of the quick places.
            await Task.Delay(_soon.Take(sender, 2) ? Entry : LaterEntry, clock);
            lock (_lines)
            {
                if (line.Last is not { } last)
                {
                    _lines.Remove(sender);
                    return;
                }
                Enter(last);
                if (line.First is { } first)
                    Enter(first);
            }
        }

        void Enter(LinkedListNode<Turn> turn)
        {
            line.Remove(turn);
            turn.Value.TrySetResult();
        }
    }

    // Those who go next. To find them takes longer than to forget them.
    private Queue<string> _next = [];

    public TimeSpan Every => _next.Count > 0 ? TimeSpan.FromSeconds(0.1) : TimeSpan.FromMinutes(1);

    /// <summary>
    /// Of crowds that wait, those who have not been here for a day are forgotten, from where most of them are: somebody with a script would
    /// have a school's late ones forgotten. Whoever has played has something to lose, and stays.
    /// </summary>
    public void Run(Work work)
    {
        var day = work.Now.ToUnixTimeSeconds() / 86400 - 1;
        if (_next.Count == 0)
            _next = new(Find(work, day));
        for (var i = 0; i < MostForgotten && _next.TryPeek(out var player); i++)
        {
            // Somebody may have come back since, and who has much goes little by little.
            var isIdle = work.Database.Number($"SELECT waits AND {LastSeen} < ?2 FROM player WHERE id = ?1", player, day) != 0;
            if (isIdle && HasMuch(player))
            {
                LetIn(player);
                isIdle = false;
            }
            if (!isIdle || departures.Value.Forget(work.For(player)))
                _next.Dequeue();
        }
    }

    public void AfterXp(Call call, int amount, int xp) => LetIn(call.Player);

    private void LetIn(string player) => database.Execute("UPDATE player SET waits = 0 WHERE id = ?1 AND waits", player);

    /// <summary>
    /// Some only build games, or have just signed up with an address so that nothing is lost. Whoever has chosen a name may have played without
    /// a connection, which comes when it is there again.
    /// </summary>
    private bool HasMuch(string player) =>
        database.Number(
            """
            SELECT xp > 0 OR name IS NOT NULL OR email IS NOT NULL OR EXISTS (SELECT 1 FROM identity WHERE player = ?1 AND kind <> 'device')
                OR EXISTS (SELECT 1 FROM lab_game WHERE creator = ?1)
            FROM player WHERE id = ?1
            """,
            player
        ) != 0;

    private static List<string> Find(Work work, long day)
    {
        const string Waiting = $"FROM player INDEXED BY player_waiting WHERE waits AND {LastSeen} < ?1";
        const int Kept = Remembered - LookedAt / 2;
        var tooMany = work.Database.Number($"SELECT count(*) FROM (SELECT 1 {Waiting} LIMIT ?2)", day, Kept + LookedAt) - Remembered;
        return tooMany <= 0
            ? []
            : work.Database.All(
                $"""
                SELECT id FROM (
                    SELECT id, {LastSeen} AS seen, {Places.Of("player.id")} AS place
                    {Waiting} ORDER BY {LastSeen} DESC LIMIT ?3 OFFSET ?4
                ) ORDER BY row_number() OVER (PARTITION BY place ORDER BY seen DESC) DESC LIMIT ?2
                """,
                r => r.GetString(0),
                day,
                tooMany,
                LookedAt,
                Kept
            );
    }

    /// <summary>
    /// SQL for how new a player is: 2 if he came in the last seven days, 1 in the last four weeks, 0 before. Somebody who is many players seldom
    /// has the patience to wait so long: what he takes from others at his address he takes from those who are as new.
    /// </summary>
    /// <param name="now">The parameter that holds the time.</param>
    public static string Newness(string player, string now) =>
        $"(SELECT (created > {now} - {Week}) + (created > {now} - {4 * Week}) FROM player WHERE id = {player})";

    public static long Newness(Call call) =>
        call.Database.Number($"SELECT {Newness("?1", "?2")}", call.Player, call.Now.ToUnixTimeMilliseconds());

    /// <summary>SQL for the day on which a player came. Somebody's guests came on a few.</summary>
    public static string DayOf(string player) => $"(SELECT created / 86400000 FROM player WHERE id = {player})";

    /// <summary>SQL that says whether a player came in the last four weeks.</summary>
    /// <param name="now">The parameter that holds the time.</param>
    public static string IsNew(string player, string now) => $"({Newness(player, now)} > 0)";

    /// <summary>SQL that says whether a player came in the last seven days.</summary>
    /// <param name="now">The parameter that holds the time.</param>
    public static string CameLately(string player, string now) => $"({Newness(player, now)} = 2)";

    public static bool CameLately(Call call) => Newness(call) == 2;

    /// <summary>The crowd of all who wait.</summary>
    public const string Waiting = "waits";

    /// <summary>
    /// With whom a player shares what an address has: all who wait, and in his first four weeks those who came on the same day. However old
    /// somebody's guests are, they came on a few days, and take little from those of other days.
    /// </summary>
    /// <returns>None when he has been here for longer.</returns>
    public static string? CrowdOf(Database database, string player, DateTimeOffset now) =>
        database.First(
            $"SELECT iif(waits, '{Waiting}', created / 86400000) FROM player WHERE id = ?1 AND (waits OR created > ?2)",
            r => r.GetString(0),
            player,
            now.ToUnixTimeMilliseconds() - 4 * Week
        );
}
