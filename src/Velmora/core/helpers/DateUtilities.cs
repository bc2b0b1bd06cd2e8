using System.Globalization;

namespace Velmora;

/// <summary>Converts the server's Unix times and formats durations for timers and expiry labels.</summary>
public static class DateUtilities
{
    private static readonly string[] Months =
    [
        "January",
        "February",
        "March",
        "April",
        "May",
        "June",
        "July",
        "August",
        "September",
        "October",
        "November",
        "December",
    ];

    public static DateTime DateTimeFromUnixTime(long unixTime) => FromEpoch(unixTime, TimeSpan.TicksPerSecond);

    public static DateTime DateTimeFromUnixTimeMilliseconds(long unixTime) => FromEpoch(unixTime, TimeSpan.TicksPerMillisecond);

    /// <summary>Treats the date as UTC, whatever its kind.</summary>
    public static long DateTimeToUnixTime(DateTime date) => (long)Math.Round((date - DateTime.UnixEpoch).TotalSeconds);

    public static long DateTimeToUnixTimeMilliseconds(DateTime date) => (long)Math.Round((date - DateTime.UnixEpoch).TotalMilliseconds);

    /// <summary>"1:23.456", or from one hour on "1:02:03.004".</summary>
    public static string FormatGameTime(TimeSpan gameTime)
    {
        var ms = (int)gameTime.TotalMilliseconds;
        return ms < 3_600_000
            ? $"{ms / 60_000}:{ms / 1000 % 60:00}.{ms % 1000:000}"
            : $"{ms / 3_600_000}:{ms / 60_000 % 60:00}:{ms / 1000 % 60:00}.{ms % 1000:000}";
    }

    /// <summary>Only the parts above zero, each followed by a space: "1d 05m ".</summary>
    public static string FormatTimeSpanExpiration(TimeSpan expiration) =>
        Part(expiration.Days, "0", "d ")
        + Part(expiration.Hours, "00", "h ")
        + Part(expiration.Minutes, "00", "m ")
        + Part(expiration.Seconds, "00", "s ");

    /// <summary>"5h 03m 09s", or from one day on "2d 04h 05m 06s".</summary>
    public static string FormatTimeSpanDHMMSS(TimeSpan timeSpan) =>
        timeSpan.Days < 1
            ? $"{timeSpan.Hours}h {timeSpan.Minutes:00}m {timeSpan.Seconds:00}s"
            : $"{timeSpan.Days}d {timeSpan.Hours:00}h {timeSpan.Minutes:00}m {timeSpan.Seconds:00}s";

    /// <summary>"today", "3 days ago", then weeks, months and years.</summary>
    public static string FormatAge(long days)
    {
        return days switch
        {
            > 365 => Ago(days / 365f, "year"),
            > 30 => Ago(days / 30f, "month"),
            > 7 => Ago(days / 7f, "week"),
            > 2 => $"{days} days ago",
            2 => "yesterday",
            _ => "today",
        };

        static string Ago(float number, string what)
        {
            var whole = (int)MathF.Round(number);
            return $"{whole} {what}{(whole > 1 ? "s" : "")} ago";
        }
    }

    public static string MonthForIndex(int i) => Months[i - 1];

    /// <summary>"Mar '24".</summary>
    public static string FormatAsAbbreviatedMonth(DateTime time) => $"{MonthForIndex(time.Month)[..3]} '{time.Year % 100:00}";

    /// <summary>Hours ahead of UTC, for example 5.5.</summary>
    public static double getUserTimeZoneOffset() => TimeZoneInfo.Local.GetUtcOffset(App.Clock.LocalNow.Date).TotalHours;

    private static string Part(int value, string format, string unit) =>
        value > 0 ? value.ToString(format, CultureInfo.InvariantCulture) + unit : "";

    private static DateTime FromEpoch(long units, long ticksPerUnit)
    {
        var largest = (DateTime.MaxValue - DateTime.UnixEpoch).Ticks / ticksPerUnit;
        var smallest = (DateTime.MinValue - DateTime.UnixEpoch).Ticks / ticksPerUnit;
        if (units >= smallest && units <= largest)
            return DateTime.UnixEpoch.AddTicks(units * ticksPerUnit);
        Log.Info($"Error Parsing Date: {units}");
        return DateTime.UnixEpoch;
    }
}
