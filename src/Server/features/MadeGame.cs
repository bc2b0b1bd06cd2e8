namespace Velmora.Server;

/// <summary>A game that somebody has made, in a list of such games.</summary>
internal sealed record MadeGame(string Key, string Creator)
{
    private const int MostInFront = 3;

    /// <summary>Of each maker a few games stand in front and the others behind everybody's. The robots' come after the players'.</summary>
    /// <param name="players">The newest first.</param>
    public static IEnumerable<string> InTurns(IEnumerable<MadeGame> players, IEnumerable<MadeGame> robots)
    {
        var (byPlayers, byRobots) = (ByRank(players), ByRank(robots));
        return new[] { false, true }.SelectMany(behind => byPlayers[behind].Concat(byRobots[behind])).Select(game => game.Key);
    }

    private static ILookup<bool, MadeGame> ByRank(IEnumerable<MadeGame> games)
    {
        var made = new Dictionary<string, int>();
        return games.ToLookup(game => (made[game.Creator] = made.GetValueOrDefault(game.Creator) + 1) > MostInFront);
    }
}
