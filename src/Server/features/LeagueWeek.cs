using System.Globalization;

namespace Velmora.Server;

/// <summary>The weeks of the leagues. They begin on Monday, and their numbers count from 1970.</summary>
internal static class LeagueWeek
{
    private static readonly DateTimeOffset FirstMonday = new(1970, 1, 5, 0, 0, 0, TimeSpan.Zero);

    public static int Of(DateTimeOffset time) => (int)((time - FirstMonday).Days / 7);

    public static DateTimeOffset Start(int week) => FirstMonday.AddDays(7 * week);

    /// <summary>The week as clients name it, such as "2026-53".</summary>
    public static string Name(int week) =>
        string.Create(
            CultureInfo.InvariantCulture,
            $"{ISOWeek.GetYear(Start(week).DateTime)}-{ISOWeek.GetWeekOfYear(Start(week).DateTime):00}"
        );
}
