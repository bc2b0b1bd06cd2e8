/*
 * Keeps a paged cache of games for each week, which ListRelationshipGames fills from the server
 * and then trims. Replies to other requests and pushes also add new games to these caches through
 * ProcessScriptData, so a week can hold games before its first page was requested. The games also
 * stay in the manager's index by id, and trimming removes them from both.
 */
namespace Velmora;

// The games of each week of a duel, fetched while the player scrolls.
public sealed partial class PingPongManager
{
    private const int MaxGames = 300;

    private readonly OrderedDictionary<string, GameListCache> _weeks = [];
    private GameListCache? _activeWeek;

    public bool IsAllDataLoadedForWeek(string weekId) => _weeks.TryGetValue(weekId, out var week) && week.HasAllData;

    public bool HasInitialDataLoadedForWeek(string weekId, int entries)
    {
        if (!_weeks.TryGetValue(weekId, out var week))
            return false;
        if (week.HasAllData)
            return true;
        week.LastAccessed = App.Clock.UtcNow;
        return week.Games.Count >= entries;
    }

    /// <summary>
    /// All games of the week that were fetched so far, newest first. Fetches more until the requested number is reached or the week has
    /// no more.
    /// </summary>
    public async Task<(bool success, List<PingPongGame> games)> ListRelationshipGames(ListRelationshipGamesParams listParams)
    {
        if (!RelationshipExists(listParams.relationshipId))
            throw new ArgumentException($"Duel {listParams.relationshipId} does not exist", nameof(listParams));
        var week = _activeWeek = WeekCache(listParams.weekId);
        week.LastAccessed = App.Clock.UtcNow;
        var success = true;
        // A null cursor forces a request even when pushes already cached enough games. Otherwise,
        // with 20 games cached, offset 10 and 15 entries, 10 < 15 asks for one more page.
        if (!week.HasAllData && (week.NextCursor == null || week.Games.Count - listParams.offset < listParams.entries))
        {
            var (reply, _, games) = await SendRequest(PingPongRequestType.ListRelationshipGames, listParams.ToData(week.NextCursor));
            success = reply != null;
            // After a failure the cursor stays, so the next call asks for the same page again.
            if (reply != null)
            {
                week.NextCursor = reply.ScriptData?.GetString("pagingToken");
                week.HasAllData = string.IsNullOrEmpty(week.NextCursor);
                week.CacheGames(games);
            }
        }
        TrimCacheIfCapacityReached();
        return (success, week.Games);
    }

    private GameListCache WeekCache(string weekId)
    {
        if (!_weeks.TryGetValue(weekId, out var week))
            _weeks[weekId] = week = new();
        return week;
    }

    private void TrimCacheIfCapacityReached()
    {
        if (_games.Count <= MaxGames || _weeks.Count < 2)
            return;
        // Limit on games removed per call, shared by all weeks: 5 cached weeks allow 2.
        var left = _weeks.Count / 2;
        var inUse = _relationships.Values.SelectMany(duel => new[] { duel.ActivePingPongGame, duel.PendingRewardsGame }).ToHashSet();
        // Least recently used weeks go first. The copy is needed because the loop removes weeks.
        foreach (var (id, week) in _weeks.Where(week => week.Value != _activeWeek).OrderBy(week => week.Value.LastAccessed).ToList())
        {
            // Reversing the newest-first list drops the oldest games first.
            foreach (var game in week.Games.AsEnumerable().Reverse().Where(game => !inUse.Contains(game)).Take(left).ToList())
            {
                week.Cut(game);
                _games.Remove(game.GameId);
                left--;
            }
            if (week.Games.Count == 0)
                _weeks.Remove(id);
            if (left == 0)
                return;
        }
    }
}
