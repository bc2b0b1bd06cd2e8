/*
 * Loads and lists an XP board named by a short code. KickLeaderboard stores the code and opens the
 * board; the base list then gets its pages through Load and the player's own row through LoadOwn,
 * and both read the stored code.
 */
namespace Velmora;

/// <summary>A list of the players who earned the most XP.</summary>
public sealed class TopPlayersList : BoardList<LeaderboardDataResponse._LeaderboardData, TopPlayersEntryWidget>
{
    public const string LEADERBOARD_SCORE_KEY = "xpAmount";

    [Inject]
    private readonly Leaderboard _leaderboard = null!;

    private string? _shortCode;

    public static TopPlayersList On(Node place) =>
        Put<TopPlayersList>(
            place,
            TopPlayersEntryWidget.Height,
            "Nobody is here yet",
            "Play a round to get on the board.",
            closing: "Every round counts here."
        );

    /// <summary>Shows a board. If it is shown already, nothing happens.</summary>
    public void KickLeaderboard(string shortCode)
    {
        // A board that failed to load may be opened again with the same code, so a new call serves
        // as a retry.
        if (_shortCode == shortCode && !HasFailed)
            return;
        // The code must be stored before Open, because the loading methods read it and rely on it
        // not being null.
        _shortCode = shortCode;
        Open(shortCode);
    }

    protected override Task<BoardPage<LeaderboardDataResponse._LeaderboardData>?> Load(int count, int offset) =>
        _leaderboard.RetrieveLeaderboard(_shortCode!, count, offset, Read);

    protected override Task<IReadOnlyList<LeaderboardDataResponse._LeaderboardData>?> LoadOwn() =>
        _leaderboard.RetrieveMyBoard(_shortCode!, Read);

    private static LeaderboardDataResponse._LeaderboardData Read(RLData record) => new(record);

    // The player's own row opens the full profile.
    protected override void OnTap(TopPlayersEntryWidget row)
    {
        if (row.isLocalPlayer)
            _displayManager.ShowProfile(_localUser);
        else
            base.OnTap(row);
    }
}
