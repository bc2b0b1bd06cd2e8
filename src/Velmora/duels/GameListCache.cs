namespace Velmora;

/// <summary>The games of one week of a duel that were fetched so far, newest first.</summary>
internal sealed class GameListCache
{
    public List<PingPongGame> Games { get; } = [];

    /// <summary>The server's cursor for the next page; null before the first page.</summary>
    public string? NextCursor { get; set; }

    /// <summary>The server has no further page.</summary>
    public bool HasAllData { get; set; }

    public DateTimeOffset LastAccessed { get; set; } = DateTimeOffset.MinValue;

    public void CacheGames(IEnumerable<PingPongGame> newGames)
    {
        var count = Games.Count;
        foreach (var game in newGames)
        {
            if (!Games.Contains(game))
                Games.Add(game);
        }
        if (Games.Count > count)
        {
            var sorted = Games.OrderByDescending(game => game.LastUpdatedTime).ToList();
            Games.Clear();
            Games.AddRange(sorted);
        }
        LastAccessed = App.Clock.UtcNow;
    }

    /// <summary>Removes a game and lists the week from its start the next time, so that the game comes back.</summary>
    public void Cut(PingPongGame game)
    {
        Games.Remove(game);
        (NextCursor, HasAllData) = (null, false);
    }
}
