namespace Velmora;

/// <summary>The leaderboard of a game, for this week or last week.</summary>
public sealed class MinigameWeeklyLeaderboard : BoardList<MinigameLeaderboardData, MinigameRankWidget>
{
    [Inject]
    private readonly MiniGameManager _miniGameManager = null!;

    private string _minigameKey = "";
    private bool _previousWeek;

    public static MinigameWeeklyLeaderboard On(Node place) =>
        Put<MinigameWeeklyLeaderboard>(place, MinigameRankWidget.Height, "The board is empty", "Play a round to get on the board.");

    public void KickLeaderboard(string minigameKey, bool lastWeek)
    {
        (_minigameKey, _previousWeek) = (minigameKey, lastWeek);
        Open((minigameKey, lastWeek));
    }

    // The catalogue caches the board from the first rank on, so request it from there.
    protected override async Task<BoardPage<MinigameLeaderboardData>?> Load(int count, int offset) =>
        await _miniGameManager.GetMinigameLeaderboard(_minigameKey, offset + count, _previousWeek) is { } entries
            ? new([.. entries.Skip(offset).Take(count)])
            : null;

    // The player's own data covers only this week.
    protected override Task<IReadOnlyList<MinigameLeaderboardData>?> LoadOwn() =>
        Task.FromResult<IReadOnlyList<MinigameLeaderboardData>?>([
            .. (_previousWeek ? null : _localUser.GetPlayerMinigameInfo(_minigameKey))?.LeaderboardData.Where(entry =>
                entry.UserId == _localUser.velmoraID
            ) ?? [],
        ]);
}
