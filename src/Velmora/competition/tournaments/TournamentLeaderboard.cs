namespace Velmora;

/// <summary>The leaderboard of a tournament room. While it is running, scores far ahead of the player are hidden.</summary>
public sealed class TournamentLeaderboard : BoardList<_LeaderboardEntry_Tournaments, TournamentRankWidget>
{
    [Inject]
    private readonly TournamentManager _tournamentManager = null!;

    private ITournament _tournament = null!;

    /// <param name="covered">Height of the lower part that the page's footer covers.</param>
    public static TournamentLeaderboard On(Node place, float covered) =>
        Put<TournamentLeaderboard>(
            place,
            TournamentRankWidget.Height,
            "Nobody is here yet",
            "Play a round to get on the board.",
            covered,
            "The best total takes the first prize."
        );

    public void KickLeaderboard(ITournament room)
    {
        _tournament = room;
        Open(room.tournamentId);
    }

    protected override async Task<BoardPage<_LeaderboardEntry_Tournaments>?> Load(int count, int offset)
    {
        var room = _tournament;
        var page = await _tournamentManager.SendLeaderboardRequest(room, count, offset);
        if (page == null || room.isComplete)
            return page;
        return page with { Entries = [.. page.Entries.Select(entry => Process(entry, room.localPlayerRanking))] };
    }

    /// <summary>Hides the score unless the entry is directly ahead of the player or behind.</summary>
    public static _LeaderboardEntry_Tournaments Process(_LeaderboardEntry_Tournaments entry, int? own) =>
        entry.Rank >= own - 1 ? entry : entry.Hidden();

    protected override Task<IReadOnlyList<_LeaderboardEntry_Tournaments>?> LoadOwn() => _tournamentManager.RetrieveMyBoard(_tournament);
}
