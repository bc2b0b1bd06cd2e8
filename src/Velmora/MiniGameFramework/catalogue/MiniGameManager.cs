namespace Velmora;

/// <summary>
/// The catalogue of all minigames. It loads the built-in games, adds records that arrive later and knows which games can be
/// played, are locked or are listed.
/// </summary>
[Service]
public sealed partial class MiniGameManager : RLConfig, IMiniGameManager
{
    /// <summary>The key that stands for a random game.</summary>
    public const string randomKey = "random";

    private const string UnlockedKey = "unlockedMinigames";
    private const int MinGamesForSmartMatch = 3,
        LevelForMods = 3,
        PreviewWidth = 720,
        MaxPreloaded = 200;

    /// <summary>
    /// Letters of other players' levels that stay in memory. Their lists contain hundreds of games, each with up to megabytes of
    /// data.
    /// </summary>
    private const int MaxLetters = 30_000_000;

    private readonly Scope _container;
    private readonly Config _config;
    private readonly IService _service;
    private readonly IConfigLoader _configLoader;
    private readonly ILocalUser _localUser;
    private readonly MinigameAssetList _assetList;
    private readonly MinigameDetailsQueue _detailsQueue;

    [Inject]
    private readonly Lazy<ConfigurableMinigameAssetManager> _minigameAssets = null!;

    [Inject]
    private readonly Lazy<TextureManager> _textures = null!;

    [Inject]
    private readonly Payments _payments = null!;

    private readonly OrderedDictionary<string, MinigameDetails> _minigameDetails = [];

    // Games of other players whose levels are in memory. The last one arrived or was played most recently.
    private readonly List<MinigameDetails> _levels = [];
    private readonly Dictionary<string, InstantGameConfig> _instantConfigs = [];
    private readonly Dictionary<string, GameAssetStoreItem> _gameAssetStoreItems = [];
    private readonly HashSet<string> _tutorialInfo = [];
    private bool _isLoading;

    private readonly Dictionary<string, string> categories = new()
    {
        ["visual"] = "Focus",
        ["focus"] = "Focus",
        ["numbers"] = "Numbers",
        ["memory"] = "Memory",
        ["speed"] = "Speed",
        ["logic"] = "Logic",
    };

    public MiniGameManager(
        Scope container,
        Config config,
        IService service,
        IConfigLoader configLoader,
        ILocalUser localUser,
        MinigameAssetList assetList,
        MinigameDetailsQueue detailsQueue,
        SignalBus signalBus
    )
        : base(signalBus)
    {
        _container = container;
        _config = config;
        _service = service;
        _configLoader = configLoader;
        _localUser = localUser;
        _assetList = assetList;
        _detailsQueue = detailsQueue;
        // The balance from the sign-in does not include the XP of rounds that are sent only now.
        Scores = new RetryQueue(
            service,
            localUser,
            (reply, isOfThisStart) =>
            {
                if (!isOfThisStart)
                    Wallet.Xp.Credit(reply.ScriptData?.GetInt("xp") ?? 0);
            }
        ).In(UntilDisposed);

        ScriptMessage_MiniGameUnlocked.Subscribe(OnMiniGameUnlocked).In(UntilDisposed);
        signalBus.Subscribe<MinigameDetailsUpdate>(Store).In(UntilDisposed);
        signalBus.Subscribe<InstantGameConfigsUpdate>(Store).In(UntilDisposed);
        signalBus.Subscribe<FinishedRoundSignal>(signal => CountPlay(signal.round)).In(UntilDisposed);
        signalBus.Subscribe<MiniGameEventSignal>(OnRoundScreen).In(UntilDisposed);
        signalBus.Subscribe<PlayerMinigameInfoSignal>(signal => ResetLeaderboards(signal.info.minigame)).In(UntilDisposed);
        WaitForRequiredConfigs([localUser], Load);
    }

    public string version { get; private set; } = "";
    public bool areMiniGamesLoaded { get; private set; }

    /// <summary>Games whose tutorial the player has seen since the app started.</summary>
    public ISet<string> TutorialInfo => _tutorialInfo;

    // ---- loading

    private void Load()
    {
        if (areMiniGamesLoaded || _isLoading)
            return;
        _isLoading = true;
        var missing = 2;
        _configLoader.GetBlob<VersionedMiniGameList>(
            _config.minigamesInventoryKey,
            _config.minigamesInventoryVersion,
            list =>
            {
                Log.Info($"Found minigame list: {list?.version}");
                version = $"{_config.minigamesInventoryVersion}";
                Merge(list?.miniGameList ?? []);
                Arrived();
            }
        );
        _configLoader.GetBlob<List<GameAssetStoreItem>>(
            _config.gameAssetStoreListKey,
            _config.gameAssetStoreListVersion,
            items =>
            {
                foreach (var item in items ?? [])
                    _gameAssetStoreItems[item.key] = item;
                Arrived();
            }
        );

        void Arrived()
        {
            if (--missing > 0)
                return;
            areMiniGamesLoaded = true;
            _isLoading = false;
            RLInitComplete();
            _ = Scores.SendWaiting();
        }
    }

    public override void Reset()
    {
        areMiniGamesLoaded = _isLoading = false;
        _minigameDetails.Clear();
        _levels.Clear();
        _instantConfigs.Clear();
        _withoutRecord.Clear();
        _detailsQueue.PurgeQueue();
        InitAgainSoon(() => WaitForRequiredConfigs([_localUser], Load));
    }

    public override void Dispose()
    {
        _detailsQueue.PurgeQueue();
        base.Dispose();
    }

    private static T Read<T>(RLData record) => Json.ReadWhatFits<T>(record.JSON)!;

    private static MinigameDetails ReadGame(RLData record) => (record as MinigameRecord)?.Details ?? Read<MinigameDetails>(record);

    private void Merge(IEnumerable<MinigameDetails> records)
    {
        foreach (var details in records)
        {
            if (details.releaseStatus == MiniGameReleaseStatus.Inactive)
                continue;
            var known = Find(details.key);
            // Ignore older records: replies may arrive in the wrong order.
            if (known?.modified > details.modified || details.LevelIsForgotten && known?.modified == details.modified)
                continue;
            // Add the level to the old record too, because a round may already use it.
            if (known is { LevelIsForgotten: true } && !details.LevelIsForgotten)
                known.TakeLevel(details);
            _minigameDetails[details.key] = details;
            if (known != null)
                _signalBus.Fire(new MinigameDetailsUpdateSignal { gameDetails = details });
        }
    }

    private void Store(MinigameDetailsUpdate update)
    {
        var games = update.minigameList.Select(ReadGame).ToList();
        Merge(games);
        foreach (var game in games.Where(game => game.IsPlayerGame && game.creatorId != _localUser.velmoraID && Find(game.key) == game))
            KeepLevel(game);
    }

    /// <summary>
    /// Keeps the level of this game in memory and removes the oldest ones above the limit. Their records stay, because open lists
    /// show them.
    /// </summary>
    private void KeepLevel(MinigameDetails game)
    {
        // The new record replaces an older one of the same game.
        _levels.RemoveAll(level => level.key == game.key);
        _levels.Add(game);
        for (var letters = _levels.Sum(level => (long)level.LevelSize); letters > MaxLetters; _levels.RemoveAt(0))
        {
            letters -= _levels[0].LevelSize;
            _levels[0].ForgetLevel();
        }
    }

    private void Store(InstantGameConfigsUpdate update)
    {
        foreach (var config in update.instantGameConfigs.Select(Read<InstantGameConfig>))
            _instantConfigs[config.Id] = config;
    }

    // ---- records

    public List<MinigameDetails> MinigameDetails => [.. _minigameDetails.Values];

    /// <summary>The player's own games. The most recently changed one comes first.</summary>
    public List<MinigameDetails> PlayerGameDetails =>
        _minigameDetails
            .Values.Where(details => details.creatorId == _localUser.velmoraID)
            .OrderByDescending(details => details.modified)
            .ToList();

    public string GetMiniGameTitle(string? key) => Find(key)?.ShownTitle ?? "Game Title";

    public string CategoryForKey(string? key) => categories.GetValueOrDefault(Find(key)?.category ?? "", "other");

    public GameAssetStoreItem? GetGameAssetStoreItem(string? assetKey) => _gameAssetStoreItems.GetValueOrDefault(assetKey ?? "");

    private MinigameDetails? Find(string? key) => key is null ? null : _minigameDetails.GetValueOrDefault(key);

    // ---- what can be played

    /// <summary>The record is loaded and this build supports the game.</summary>
    public bool IsLocal(string key) => Find(key) is { } details && _assetList.MinigameAvailable(details.assetId ?? details.key);

    public bool IsMiniGameAvailableLocally(string key) =>
        key == randomKey || IsLocal(key) && Find(key)?.releaseStatus >= VelmoraPrefs.thisAppReleaseStatus;

    /// <summary>
    /// The game may be playable. Records of other players' games are loaded only when needed, so an unknown game counts as
    /// available.
    /// </summary>
    public bool MayBeAvailable(string key) => Find(key) == null || IsMiniGameAvailableLocally(key);

    /// <summary>The message for the player if a game has no details.</summary>
    public string WhyMissing(string? key) => Find(key) == null ? "This game is gone." : "This game needs a newer version.";

    public bool IsLocked(string key)
    {
        if (Find(key) is not { } details || details.releaseStatus < VelmoraPrefs.thisAppReleaseStatus)
            return true;
        if (details.unlockType != MinigameUnlockType.league)
            return false;
        var unlocked = VelmoraPrefs.Store.Has(UnlockedKey) ? VelmoraPrefs.Store.GetString(UnlockedKey) : _localUser.unlockedMinigames;
        return unlocked is null || !unlocked.Contains(key + ",");
    }

    public IEnumerable<MinigameDetails> AvailableMiniGames =>
        _minigameDetails.Values.Where(details =>
            details.key != randomKey && !details.IsPlayerGame && IsMiniGameAvailableLocally(details.key) && !IsLocked(details.key)
        );

    public MinigameDetails[] MinigamesForGrid() => AvailableMiniGames.ToArray();

    /// <summary>Games that the player has already finished. If there are too few, returns all games.</summary>
    public MinigameDetails[] AvailableMiniGamesForSmartMatch()
    {
        var all = MinigamesForGrid();
        var played = all.Where(details => BestTimeForGame(details.key) < int.MaxValue).ToArray();
        return played.Length < MinGamesForSmartMatch ? all : played;
    }

    public long BestTimeForGame(string key) =>
        _localUser.detailedMinigameStats.minigames.TryGetValue(key, out var stats) && stats.bestTimes.TryGetValue("easy", out var best)
            ? best
            : int.MaxValue;

    /// <summary>The player may change the options of this game before a round.</summary>
    public bool IsModdable(string? key) =>
        Find(key) is { GameType: MinigameGameType.Stock } details
        && _localUser.iq >= LevelForMods
        && _assetList.HasModPanel(details.assetId);

    public bool HasGameLabTemplate(string? key) => _assetList.HasGameLabPanel(key);

    public bool HasGameControllerPrefab(string? assetId) => _assetList.MinigameAvailable(assetId);

    /// <summary>Saves the list of unlocked games and sends a signal if it has changed.</summary>
    public void SyncUnlockedMgList()
    {
        var unlocked = _localUser.unlockedMinigames ??= "";
        if (VelmoraPrefs.Store.GetString(UnlockedKey) == unlocked)
            return;
        VelmoraPrefs.Store.Set(UnlockedKey, unlocked);
        _signalBus.Fire<MinigameListUpdateSignal>();
    }

    private void OnMiniGameUnlocked(ScriptMessage_MiniGameUnlocked message)
    {
        if (Find(message.Data?.GetString("minigame")) is { } details)
            details.recentlyUnlocked = true;
        if (message.Data?.GetString("unlockedMinigames") is not { } unlocked || unlocked == _localUser.unlockedMinigames)
            return;
        _localUser.unlockedMinigames = unlocked;
        SyncUnlockedMgList();
    }

    // ---- content

    public async Task<IMiniGameController?> GetControllerPrefabForKey(string key, bool instantiate)
    {
        if (!IsLocal(key) || await GetWithLevel(key) is not { } details)
            return null;
        if (_levels.Contains(details))
            KeepLevel(details);
        if (!instantiate || _assetList.MinigameControllerReference(details.assetId) is not { } template)
            return null;
        return _container.Instantiate(template)?.Get<IMiniGameController>();
    }

    public async Task<ModPanelBuilder?> GetModPanelBuilder(string? key) =>
        await GetMinigameDetails(key) is { GameType: MinigameGameType.Stock } details ? _assetList.ModPanelBuilder(details.assetId) : null;

    /// <summary>Creates the level editor of a game with the services of the screens. Null if the game has none.</summary>
    public Node? GetGameLabPanelPrefab(string key, Scope screens) =>
        _assetList.HasGameLabPanel(key) ? screens.Instantiate(_assetList.GameLabPanelReference(key)!) : null;

    /// <summary>Loads all pictures and sounds of a game.</summary>
    public async Task PreloadMinigameAssets(string key)
    {
        if (await GetMinigameDetails(key) is not { } details)
            return;
        // Load the level first, because the list of assets belongs to it.
        await GetControllerPrefabForKey(key, instantiate: false);
        List<Task> pieces = [];
        // Built-in games need no download for their pictures.
        if (!string.IsNullOrEmpty(details.previewImageUrl) && MinigameArt.Things(details) == null)
            pieces.Add(_textures.Value.GetGamePicture(MinigameArt.Address(_config, details.previewImageUrl), null, PreviewWidth));
        foreach (var entry in details.assetManifest.Take(MaxPreloaded))
        {
            if (entry.Split(':') is [var kind, var name])
            {
                pieces.Add(
                    kind switch
                    {
                        "asset" => _minigameAssets.Value.PreloadAsset(new() { key = name }),
                        "image" => _textures.Value.GetModImageSprite(
                            new ModImage { isCustom = true, fileName = name },
                            ModImageSize.Thumbnail,
                            null
                        ),
                        "sound" => _minigameAssets.Value.LoadAudioClip(new(name)),
                        _ => Task.CompletedTask,
                    }
                );
            }
        }

        await Task.WhenAll(pieces);
        Log.Info($"Preload Complete: {key}");
    }

    // ---- tutorials

    public async Task<bool> GetTutorialSeen(string key)
    {
        if (await GetMinigameDetails(key) is { assetId: { } assetId })
            key = assetId;
        Log.Info($"[Tutorial Info] Checking Tutorial Status for {key}");
        if (_tutorialInfo.Contains(key) || _localUser.GetPlayerMinigameInfo(key) is { bestScore: > 0 })
        {
            Log.Info("[Tutorial Info] Tutorial seen from server, no tut needed");
            return true;
        }
        Log.Info("[Tutorial Info] Tutorial has not been seen and no best score set. Show the tutorial");
        return false;
    }

    public async void SetTutorialViewed(string key)
    {
        if (await GetMinigameDetails(key) is { assetId: { } assetId } && _tutorialInfo.Add(assetId))
            Log.Info($"[Tutorial Info] Setting local tutorial info for {assetId}");
    }

    private void CountPlay(GameRound round)
    {
        if (round is not { mode: not MiniGameModes.Tutorial, isSurrender: false, minigameDetails: { } details })
            return;
        if (details.GameType == MinigameGameType.Private)
            return;
        if (_dynamicDetails.TryGetValue(details.key, out var counters))
            counters.playCount++;
    }
}
