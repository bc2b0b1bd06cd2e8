/*
 * Reads the setup of the discovery screens from the server once the game manager is ready, then
 * serves the games of each list. Init seeds the pools and stores the enabled lists, categories and
 * genres, whose getters wait for it through WhenReady. GetMinigameSurfacingList picks the source
 * by list type: a server pool, the local user or the game manager. Pools are cached by list and
 * subtype, so callers of the same list share its loaded keys and paging position.
 */
namespace Velmora;

/// <summary>Knows which lists of games the discovery screens show, and loads each of them page by page.</summary>
[Service]
public sealed class MinigameSurfacingManager : RLConfig
{
    private readonly IService _service;
    private readonly ILocalUser _localUser;
    private readonly MiniGameManager _miniGameManager;
    private readonly MinigameSurfacingPool.Factory _poolFactory;
    private readonly GenreSurfacingPool.Factory _genreFactory;
    private readonly Dictionary<string, MinigameSurfacingPool> _surfacingPools = [];
    private readonly Dictionary<string, GenreSurfacingPool> _genrePools = [];
    private List<SurfacingListData> _enabledLists = [],
        _enabledCategories = [];
    private List<MinigameGenre> _enabledGenreLists = [];

    public MinigameSurfacingManager(
        IService service,
        ILocalUser localUser,
        MiniGameManager miniGameManager,
        MinigameSurfacingPool.Factory poolFactory,
        GenreSurfacingPool.Factory genreFactory,
        SignalBus signalBus
    )
        : base(signalBus)
    {
        (_service, _localUser, _miniGameManager, _poolFactory, _genreFactory) = (
            service,
            localUser,
            miniGameManager,
            poolFactory,
            genreFactory
        );
        // Comes after the assignments, because it reads _miniGameManager.
        WaitForGames();
    }

    private void WaitForGames() => WaitForRequiredConfigs([_miniGameManager], Init);

    private async void Init()
    {
        var reply = await AskUntilAnswered(_service, new LogEventRequest_ListMinigameRequest().Set_type("All"));
        if (reply is not { HasErrors: false })
            return;
        // A reply without data counts as empty: all lists stay empty, but the setup still
        // completes.
        var data = reply.ScriptData ?? new RLData();
        foreach (var list in data.GetRLDataList("SurfacingLists") ?? [])
        {
            if (list.GetString("key") is not { } key)
                continue;
            // Seeds the pool with the games already in this reply, so the first page may need no
            // request of its own. Keys such as "Favorites" are skipped, because their games come
            // from the local user.
            if (SurfacingListData.ParseListType(key) is MinigameSurfacingListType.Remote or MinigameSurfacingListType.Genre)
                GetSurfacingPool(key, null).UpdatePoolMinigames(list);
        }

        _enabledGenreLists = Read<MinigameGenre>(data, "enabledGenres");
        _enabledLists = Read<SurfacingListData>(data, "enabledLists");
        // The type is derived from the key and replaces any value that was read. The subtype is
        // set to the default, since only categories carry one in their key.
        foreach (var list in _enabledLists)
            (list.listType, list.subType) = (SurfacingListData.ParseListType(list.key), SurfacingListData.DefaultSubType);
        _enabledCategories = Read<SurfacingListData>(data, "enabledCategories");
        foreach (var category in _enabledCategories)
        {
            // "g_numbers/quick" is the list "g_numbers" filtered by "quick".
            var parts = category.key.Split('/', 2);
            (category.key, category.subType) = (parts[0], parts.Length > 1 ? parts[1] : SurfacingListData.DefaultSubType);
            // Parsed after the split, because a name such as "Stock/quick" would not match the
            // enum and would count as Remote.
            category.listType = SurfacingListData.ParseListType(category.key);
        }
        // Comes last, so that callers waiting in WhenReady find all three lists filled.
        RLInitComplete();
    }

    private static List<T> Read<T>(RLData data, string key) => RLDataUtilities.GetObjectListIfContainsKey<T>(data, key)?.ToList() ?? [];

    public async Task<List<SurfacingListData>> GetEnabledSurfacingListTypes()
    {
        await WhenReady();
        // This is the stored list itself, so a change by one caller is seen by all others.
        return _enabledLists;
    }

    public async Task<List<SurfacingListData>> GetEnabledCategories()
    {
        await WhenReady();
        return _enabledCategories;
    }

    public async Task<List<MinigameGenre>> GetEnabledGenres()
    {
        await WhenReady();
        return _enabledGenreLists;
    }

    /// <summary>Returns the games from the offset on, with their catalogue records, and whether the list ends there.</summary>
    public async Task<(List<SurfacingItemInfo> Entries, bool EndOfData)> GetMinigameSurfacingList(
        SurfacingListData list,
        int entries,
        int offset,
        string? genrePath = null
    )
    {
        // Only the three pooled types use entries and offset. The others return all their games at
        // once and report the end. The genre path matters only for Genre and Stock, while Remix
        // filters by the list's own subtype.
        var found = list.listType switch
        {
            MinigameSurfacingListType.Remote => await Page(GetSurfacingPool(list.key, null), entries, offset),
            MinigameSurfacingListType.Genre => await Page(GetSurfacingPool(list.key, genrePath), entries, offset),
            MinigameSurfacingListType.Remix => await Page(GetSurfacingPool(list.key, list.subType), entries, offset),
            MinigameSurfacingListType.Favorites => (Keys(_localUser.favMinigames()), true),
            MinigameSurfacingListType.Recent => (Keys(_localUser.MiniGameShortCuts), true),
            MinigameSurfacingListType.MyCreations => (
                Entries(_miniGameManager.PlayerGameDetails.Where(game => game.state != MinigameState.Modified)),
                true
            ),
            MinigameSurfacingListType.Stock => (Stock(genrePath), true),
            _ => ([], true),
        };
        // Works on the same list object that is returned, and may shorten it. A page can therefore
        // hold fewer games than were asked for.
        await PopulateGameDetails(found.Item1);
        return found;
    }

    /// <summary>Checks whether a loaded list has changed on the server. Returns true when it has other games now.</summary>
    public async Task<bool> Renew(SurfacingListData list, string? genrePath = null) =>
        list.listType switch
        {
            MinigameSurfacingListType.Remote => await GetSurfacingPool(list.key, null).Renew(),
            MinigameSurfacingListType.Genre => await GetSurfacingPool(list.key, genrePath).Renew(),
            MinigameSurfacingListType.Remix => await GetSurfacingPool(list.key, list.subType).Renew(),
            _ => false,
        };

    private static async Task<(List<SurfacingItemInfo>, bool)> Page(MinigameSurfacingPool pool, int entries, int offset)
    {
        var page = await pool.GetMinigameKeys(entries, offset);
        // Read after the wait, because the request for the keys may have just reached the end.
        return (page, pool.endOfData);
    }

    private static List<SurfacingItemInfo> Keys(IEnumerable<string> keys) =>
        keys.Select(key => new SurfacingItemInfo { key = key }).ToList();

    /// <summary>
    /// An empty genre path keeps all games. Recently unlocked games come first, and the stable sort
    /// keeps the grid order within both groups.
    /// </summary>
    private List<SurfacingItemInfo> Stock(string? genrePath) =>
        Entries(
            _miniGameManager
                .MinigamesForGrid()
                .Where(game => string.IsNullOrEmpty(genrePath) || game.genreTags.Contains(genrePath))
                .OrderByDescending(game => game.recentlyUnlocked)
        );

    /// <summary>
    /// The details are filled in here, so PopulateGameDetails has nothing to look up for these
    /// entries.
    /// </summary>
    private static List<SurfacingItemInfo> Entries(IEnumerable<MinigameDetails> games) =>
        games.Select(game => new SurfacingItemInfo { key = game.key, minigameDetails = game }).ToList();

    /// <summary>Adds the catalogue records, and removes games that are not available here.</summary>
    public async Task PopulateGameDetails(List<SurfacingItemInfo> itemInfos)
    {
        // Looks up only entries that have no details yet.
        var found = await PopulateGameDetails(itemInfos.Where(item => item.minigameDetails == null).Select(item => item.key).ToList());
        foreach (var item in itemInfos)
            item.minigameDetails ??= found.Find(game => game.key == item.key);
        // Must follow the loop above, since an entry without details at this point has no playable
        // game.
        itemInfos.RemoveAll(item => item.minigameDetails == null);
    }

    public Task<List<MinigameDetails>> PopulateGameDetails(IReadOnlyCollection<string> gameKeys)
    {
        // Only logs. The keys still go to GetPlayableGames with all the others.
        foreach (var key in gameKeys.Where(key => !_miniGameManager.MayBeAvailable(key)))
            Log.Error($"[PopulateGameDetails] Minigame of key {key} is not locally available");
        return _miniGameManager.GetPlayableGames(gameKeys);
    }

    public MinigameSurfacingPool GetSurfacingPool(string listKey, string? subtype)
    {
        // "g_numbers" with "quick" becomes "g_numbers.quick", while a null or empty subtype leaves
        // "g_numbers". Each filter thus has its own keys and paging.
        var key = string.IsNullOrEmpty(subtype) ? listKey : $"{listKey}.{subtype}";
        if (!_surfacingPools.TryGetValue(key, out var pool))
            _surfacingPools[key] = pool = _poolFactory.Create(listKey, subtype ?? "");
        return pool;
    }

    public GenreSurfacingPool GetGenreSurfacingPool(string genrePath)
    {
        // These pools have their own dictionary, keyed by genre alone, because all of them share
        // the list key "Genre" and send the path as the subtype.
        if (!_genrePools.TryGetValue(genrePath, out var pool))
            _genrePools[genrePath] = pool = _genreFactory.Create(nameof(MinigameSurfacingListType.Genre), genrePath);
        return pool;
    }

    public override void Reset()
    {
        // The next request for a list creates a new pool. A caller that still holds an old one
        // keeps its old keys.
        _surfacingPools.Clear();
        _enabledLists = [];
        // Starts from WaitForGames rather than Init, so the game manager is waited for again
        // before the server is asked.
        InitAgainSoon(WaitForGames);
    }
}
