namespace Velmora.Server;

/// <summary>A game that somebody has made, in a list of such games. Nobody buries those of others there.</summary>
/// <param name="Place">
/// Where it was published, with a word behind it for makers who came lately. Behind one address may be many makers, or one who pretends to be many.
/// </param>
internal sealed record MadeGame(string Key, string Creator, string Place)
{
    private const int MostInFront = 3,
        BetweenTwo = 9;

    /// <summary>
    /// Of each maker a few games stand in front and the others behind everybody's. The robots' come after the players'.
    /// </summary>
    public static IEnumerable<string> InTurns(IEnumerable<MadeGame> players, IEnumerable<MadeGame> robots)
    {
        var (byPlayers, byRobots) = (ByRank(players), ByRank(robots));
        return new[] { false, true }.SelectMany(behind => InTurns(byPlayers[behind]).Concat(byRobots[behind])).Select(game => game.Key);
    }

    private static ILookup<bool, MadeGame> ByRank(IEnumerable<MadeGame> games)
    {
        var made = new Dictionary<string, int>();
        return games.ToLookup(game => (made[game.Creator] = made.GetValueOrDefault(game.Creator) + 1) > MostInFront);
    }

    /// <summary>
    /// After a game from one place come nine from others, as long as there are any. Somebody who is many makers in a handful of places leaves
    /// half of the ten that the first screen shows.
    /// </summary>
    private static IEnumerable<MadeGame> InTurns(IEnumerable<MadeGame> games)
    {
        var places = new PriorityQueue<Queue<(int Index, MadeGame Game)>, int>();
        foreach (var place in games.Index().GroupBy(game => game.Item.Place.Split(' ')[0]))
        {
            // There those who came lately and all others take turns, and among them each maker.
            var turns = place
                .GroupBy(game => game.Item.Place)
                .SelectMany(part =>
                    part.GroupBy(game => game.Item.Creator).SelectMany(made => made.Index()).OrderBy(made => made.Index).Index()
                )
                .OrderBy(turn => turn.Index);
            places.Enqueue(new(turns.Select(turn => turn.Item.Item)), place.First().Index);
        }
        var resting = new Queue<Queue<(int Index, MadeGame Game)>>();
        while (places.Count + resting.Count > 0)
        {
            if (resting.Count > BetweenTwo || places.Count == 0)
            {
                var rested = resting.Dequeue();
                if (rested.TryPeek(out var next))
                    places.Enqueue(rested, next.Index);
                continue;
            }
            var place = places.Dequeue();
            yield return place.Dequeue().Game;
            resting.Enqueue(place);
        }
    }
}
