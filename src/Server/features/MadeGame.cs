namespace Velmora.Server;

/// <summary>A game that somebody has made, in a list of such games. Nobody buries those of others there.</summary>
/// <param name="Place">Where it was published. There may be many makers, or one who pretends to be many.</param>
/// <param name="Newness">How new its maker was.</param>
internal sealed record MadeGame(string Key, string Creator, string Place, long Newness = 0)
{
    private const int MostInFront = 3;

    /// <summary>Of each maker a few games stand in front and the others behind everybody's. The robots' come after the players'.</summary>
    /// <param name="players">The newest first.</param>
    /// <param name="draw">Says who comes first. It stays the same for as long as somebody turns the pages.</param>
    public static IEnumerable<string> InTurns(IEnumerable<MadeGame> players, IEnumerable<MadeGame> robots, int draw)
    {
        var (byPlayers, byRobots) = (ByRank(players), ByRank(robots));
        return new[] { false, true }
            .SelectMany(behind => InTurns(byPlayers[behind], draw).Concat(byRobots[behind]))
            .Select(game => game.Key);
    }

    private static ILookup<bool, MadeGame> ByRank(IEnumerable<MadeGame> games)
    {
        var made = new Dictionary<string, int>();
        return games.ToLookup(game => (made[game.Creator] = made.GetValueOrDefault(game.Creator) + 1) > MostInFront);
    }

    /// <summary>
    /// Places take turns, at each place those who came lately and who was there before, and among them the makers. Who comes first is drawn each
    /// time: else it would be whoever publishes all the time, and nobody would find what is older.
    /// </summary>
    private static IEnumerable<MadeGame> InTurns(IEnumerable<MadeGame> games, int draw)
    {
        return TakeTurns(TakeTurns(TakeTurns(games, game => game.Creator), game => (game.Place, game.Newness)), game => game.Place);

        IEnumerable<MadeGame> TakeTurns<T>(IEnumerable<MadeGame> all, Func<MadeGame, T> each) =>
            all.GroupBy(each)
                .SelectMany(group => group.Select((game, turn) => (Game: game, Turn: turn, Draw: HashCode.Combine(draw, group.Key))))
                .OrderBy(next => (next.Turn, next.Draw))
                .Select(next => next.Game);
    }
}
