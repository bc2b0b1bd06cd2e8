namespace Velmora.Server;

/// <summary>
/// Tells features which day it is, for everything that players get once a day. On a player's own server the player can change the clock, so a new
/// day begins only when the clock moves forward to a date that it has not shown before.
/// </summary>
[DatabaseStep(
    "server day",
    """
        -- A row for each time the clock has come to another date, with the day that counted from then on. Both are days since 1970.
        CREATE TABLE server_day (turn INTEGER PRIMARY KEY, date INTEGER NOT NULL, day INTEGER NOT NULL);
        CREATE INDEX server_day_date ON server_day (date);
        """
)]
internal static class Days
{
    /// <summary>Number of the current day since 1970. After the clock was ahead, the next day may have a lower number.</summary>
    public static long Today(Work work)
    {
        var date = Date(work);
        var (lastDate, day) = work.Database.First(
            "SELECT date, day FROM server_day ORDER BY turn DESC LIMIT 1",
            r => (r.GetInt64(0), r.GetInt64(1))
        );
        if (date == lastDate)
            return day;
        if (date > lastDate && !WasHere(work, date))
            day = date;
        work.Database.Execute("INSERT INTO server_day (date, day) VALUES (?1, ?2)", date, day);
        return day;
    }

    /// <summary>When the next day begins, in Unix milliseconds.</summary>
    public static long Tomorrow(Work work)
    {
        var next = Date(work) + 1;
        while (WasHere(work, next))
            next++;
        return next * 86_400_000;
    }

    private static long Date(Work work) => work.Now.ToUnixTimeSeconds() / 86400;

    private static bool WasHere(Work work, long date) => work.Database.Number("SELECT count(*) FROM server_day WHERE date = ?1", date) > 0;
}
