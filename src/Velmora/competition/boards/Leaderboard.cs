using System.Globalization;

namespace Velmora;

/// <summary>A part of a board. The total is the number of players on it, -1 when the server did not say.</summary>
public sealed record BoardPage<T>(IReadOnlyList<T> Entries, long Total = -1);

/// <summary>Reads the server's boards, and knows the names of those that begin anew every week or month.</summary>
[Service]
public sealed class Leaderboard(IService service)
{
    /// <summary>None (null) when the server did not say; a board that nobody is on yet is an empty page.</summary>
    public async Task<BoardPage<T>?> RetrieveLeaderboard<T>(string boardCode, int count, int offset, Func<RLData, T> read)
    {
        var reply = await service.Ask(
            new LeaderboardDataRequest().SetLeaderboardShortCode(boardCode).SetEntryCount(count).SetOffset(offset).SetSocial(false)
        );
        if (reply is { HasErrors: false })
            return new([.. reply.BaseData.GetRLDataList("data")?.Select(read) ?? []], reply.ScriptData?.GetLong("entryCount") ?? -1);
        Log.Error($"Error getting Players for Leaderboard {boardCode}, error = {reply?.JSONString ?? "no answer"}");
        return null;
    }

    /// <summary>The player's own entry alone, nothing when the player is not on the board, and null when the server did not say.</summary>
    public async Task<IReadOnlyList<T>?> RetrieveMyBoard<T>(string boardCode, Func<RLData, T> read)
    {
        var reply = await service.Ask(new GetLeaderboardEntriesRequest().SetLeaderboards([boardCode]).SetSocial(false));
        if (reply is not { HasErrors: false })
            return null;
        return reply.BaseData.GetObject(boardCode) is { BaseData.Count: > 0 } own ? [read(own)] : [];
    }

    // ---- names

    /// <summary>The Sunday on or before the day: "2024_12_29".</summary>
    public static string FormatDateForWeeklyLeaderboardPartition(DateTime date, bool useZeroIndexedMonth)
    {
        var sunday = date.AddDays(-(int)date.DayOfWeek);
        return string.Create(CultureInfo.InvariantCulture, $"{sunday.Year}_{Month(sunday, useZeroIndexedMonth)}_{sunday.Day}");
    }

    /// <summary>"1_2025".</summary>
    public static string FormatDateForLeaderboardPartition(DateTime date, bool useZeroIndexedMonth) =>
        string.Create(CultureInfo.InvariantCulture, $"{Month(date, useZeroIndexedMonth)}_{date.Year}");

    private static int Month(DateTime date, bool fromZero) => date.Month - (fromZero ? 1 : 0);

    /// <summary>The board of the XP earned in a week or a month, by everybody or in one country.</summary>
    /// <param name="country">None for the whole world.</param>
    /// <param name="weeksAgo">None for the month.</param>
    public static string XpBoard(DateTime serverDate, string? country, int? weeksAgo)
    {
        var (period, key) = weeksAgo is { } weeks
            ? ("PartWeekly", "week." + FormatDateForWeeklyLeaderboardPartition(serverDate.AddDays(-7 * weeks), true))
            : ("Monthly", "month." + FormatDateForLeaderboardPartition(serverDate, true));
        return country == null ? $"XPBoardGlobal{period}.{key}" : $"XPBoardCountry{period}.country.{country}.{key}";
    }
}
