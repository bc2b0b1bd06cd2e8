using System.Globalization;

namespace Velmora;

/// <summary>A part of a leaderboard. Total is the number of players on the board, or -1 when unknown.</summary>
public sealed record BoardPage<T>(IReadOnlyList<T> Entries, long Total = -1);

/// <summary>Requests leaderboards from the server, and knows the names of weekly and monthly ones.</summary>
[Service]
public sealed class Leaderboard(IService service)
{
    /// <summary>
    /// Loads a part of a leaderboard. Returns null when the request failed, and an empty page when the board has no players.
    /// </summary>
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

    /// <summary>
    /// Loads the player's own entry. Returns an empty list when the player is not on the board, null when the request failed.
    /// </summary>
    public async Task<IReadOnlyList<T>?> RetrieveMyBoard<T>(string boardCode, Func<RLData, T> read)
    {
        var reply = await service.Ask(new GetLeaderboardEntriesRequest().SetLeaderboards([boardCode]).SetSocial(false));
        if (reply is not { HasErrors: false })
            return null;
        return reply.BaseData.GetObject(boardCode) is { BaseData.Count: > 0 } own ? [read(own)] : [];
    }

    // ---- names

    /// <summary>The Sunday on or before the date, as in "2024_12_29".</summary>
    public static string FormatDateForWeeklyLeaderboardPartition(DateTime date, bool useZeroIndexedMonth)
    {
        var sunday = date.AddDays(-(int)date.DayOfWeek);
        return string.Create(CultureInfo.InvariantCulture, $"{sunday.Year}_{Month(sunday, useZeroIndexedMonth)}_{sunday.Day}");
    }

    /// <summary>Month and year, as in "1_2025".</summary>
    public static string FormatDateForLeaderboardPartition(DateTime date, bool useZeroIndexedMonth) =>
        string.Create(CultureInfo.InvariantCulture, $"{Month(date, useZeroIndexedMonth)}_{date.Year}");

    private static int Month(DateTime date, bool fromZero) => date.Month - (fromZero ? 1 : 0);

    /// <summary>Name of the board for the XP earned in a week or a month.</summary>
    /// <param name="country">Null for all countries.</param>
    /// <param name="weeksAgo">0 for this week; null for this month.</param>
    public static string XpBoard(DateTime serverDate, string? country, int? weeksAgo)
    {
        var (period, key) = weeksAgo is { } weeks
            ? ("PartWeekly", "week." + FormatDateForWeeklyLeaderboardPartition(serverDate.AddDays(-7 * weeks), true))
            : ("Monthly", "month." + FormatDateForLeaderboardPartition(serverDate, true));
        return country == null ? $"XPBoardGlobal{period}.{key}" : $"XPBoardCountry{period}.country.{country}.{key}";
    }
}
