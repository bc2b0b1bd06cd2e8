namespace Velmora;

/// <summary>The player's own games, as confirmed by the server, and the templates for new ones.</summary>
[Service(Eager = true)]
public sealed class GameLabManager : RLConfig
{
    private readonly IService _service;
    private readonly MiniGameManager _miniGameManager;
    private readonly IConfigLoader _configLoader;
    private readonly Config _config;
    private readonly AttributionManager _attributionManager;

    private readonly OrderedDictionary<string, MinigameDetails> _playerGames = [];
    private readonly HashSet<string> _duplicates = [];
    private readonly OrderedDictionary<string, GameLabTemplate> _gameLabTemplates = [];
    private readonly List<MinigameDetails> _gamesPublishedThisSession = [];
    private GameLabCreateStartLocation _trackSource;

    public GameLabManager(
        IService service,
        MiniGameManager miniGameManager,
        IConfigLoader configLoader,
        Config config,
        AttributionManager attributionManager,
        SignalBus signalBus
    )
        : base(signalBus)
    {
        (_service, _miniGameManager, _configLoader) = (service, miniGameManager, configLoader);
        (_config, _attributionManager) = (config, attributionManager);
        signalBus.Subscribe<GameLabCreateSourceSignal>(signal => _trackSource = signal.trackSource).In(UntilDisposed);
        Initialize();
    }

    /// <summary>The player's own games that this version of the app can play.</summary>
    public List<MinigameDetails> PlayerGames => [.. _playerGames.Values];

    /// <summary>Waits until the games were loaded.</summary>
    public async Task<List<MinigameDetails>?> GetPlayerGames()
    {
        await WhenReady();
        return PlayerGames;
    }

    public List<GameLabTemplate> GameLabTemplates => [.. _gameLabTemplates.Values.OrderBy(template => template.order)];

    /// <summary>In the order in which they were published. Empty at each start of the app.</summary>
    public IReadOnlyList<MinigameDetails> GamesPublishedThisSession => _gamesPublishedThisSession;

    public GameLabTemplate? GetTemplate(string? assetId)
    {
        if (_gameLabTemplates.TryGetValue(assetId ?? "", out var template))
            return template;
        Log.Error("Error: No template found with key " + assetId);
        return null;
    }

    // ---- loading

    private void Initialize() => WaitForRequiredConfigs([_miniGameManager], LoadTemplates);

    private void LoadTemplates() =>
        _configLoader.GetBlob<List<GameLabTemplate>>(
            _config.gameLabKey,
            _config.gameLabVersion,
            templates =>
            {
                Log.Info("Found GameLab Templates: " + (templates?.Count ?? 0));
                foreach (var template in templates ?? [])
                {
                    if (_miniGameManager.HasGameLabTemplate(template.assetId))
                        _gameLabTemplates[template.assetId] = template;
                }
                LoadPlayerGames();
            }
        );

    private async void LoadPlayerGames()
    {
        // Load the games without their levels, which would take too long on a slow connection.
        var reply = await AskUntilAnswered(_service, Request("List", new RLRequestData().AddBoolean("forList", true)));
        if (reply == null)
            return;
        if (reply.HasErrors)
        {
            Log.Error("[GameLab] Failed to Load Player Minigames: " + reply.Errors?.JSON);
            AskAgainLater(LoadPlayerGames);
            return;
        }
        foreach (var game in Games(reply))
        {
            if (_miniGameManager.HasGameControllerPrefab(game.assetId))
                _playerGames[game.key] = game;
        }
        RLInitComplete();
    }

    public override void Reset()
    {
        _playerGames.Clear();
        _gameLabTemplates.Clear();
        InitAgainSoon(Initialize);
    }

    // ---- making games. These return null or false when the server refused or did not answer, and pass the reason to whyNot.

    public Task<MinigameDetails?> CreateGame(string templateId, Action<Error>? whyNot = null)
    {
        var source = _trackSource;
        _trackSource = GameLabCreateStartLocation.Unknown;
        return MakeGame("Create", "New", new RLRequestData().AddString("templateId", templateId).Add("trackSource", source), whyNot);
    }

    public Task<MinigameDetails?> RemixGame(string key, string title, Action<Error>? whyNot = null) =>
        MakeGame("Remix", "Remix", Copy(key, title), whyNot);

    /// <summary>Copies a game of the player. Use <see cref="RemixGame"/> for games of others.</summary>
    public async Task<MinigameDetails?> DuplicateGame(string key, string title, Action<Error>? whyNot = null)
    {
        var copy = await MakeGame("Duplicate", "Duplicate", Copy(key, title), whyNot);
        if (copy != null)
            _duplicates.Add(copy.key);
        return copy;
    }

    /// <summary>Whether the game was made by <see cref="DuplicateGame"/> since the app started.</summary>
    public bool IsDuplicate(string key) => _duplicates.Contains(key);

    private static RLRequestData Copy(string key, string title) => new RLRequestData().AddString("key", key).AddString("title", title);

    private async Task<MinigameDetails?> MakeGame(string action, string createType, RLData parameters, Action<Error>? whyNot)
    {
        // Don't retry: each request that arrives makes another game.
        var reply = await _service.Ask(Request(action, parameters)).OrWhyNot(whyNot);
        if (reply == null || Games(reply).FirstOrDefault() is not { } game)
            return null;
        _playerGames[game.key] = game;
        _attributionManager.RecordEvent("CreateGameLabGame", new() { ["miniGame"] = game.key, ["CreateType"] = createType });
        return game;
    }

    // ---- changing games

    /// <summary>
    /// Saves the game and returns the stored record. If the game was changed or deleted on another device meanwhile, the server stores
    /// this version as a new game with a new key.
    /// </summary>
    public async Task<MinigameDetails?> SaveGame(MinigameDetails game, Action<Error>? whyNot = null)
    {
        var record = new RLRequestData(game.ParamObject.BaseData)
            .Add("iconIsChosen", game.iconIsChosen)
            .Add("previewIsChosen", game.previewIsChosen);
        if (game.modified != default)
            record.AddNumber("modified", new DateTimeOffset(game.modified).ToUnixTimeMilliseconds()).AddString("assetId", game.assetId);
        Log.Info($"Sending Save Request - configLength: {game.GetGameConfigJson()?.Length}, requestLength: {record.JSON.Length}");
        var listed = _playerGames.GetValueOrDefault(game.key);
        game.unansweredSave ??= listed?.unansweredSave ?? Guid.NewGuid().ToString("N");
        // Keep the id in the list too: if the player leaves the editor without saving and opens the game again, the next save continues
        // this one.
        listed?.unansweredSave = game.unansweredSave;
        record.AddString("saveId", game.unansweredSave);
        if (await Ask("Save", record, whyNot) is not { } reply || Games(reply).ToList() is not [var saved, ..] stored)
            return null;
        game.unansweredSave = null;
        // If another device has changed the game, the reply also contains that version.
        if (stored.All(now => now.key != game.key))
            _playerGames.Remove(game.key);
        foreach (var now in stored)
            _playerGames[now.key] = now;
        return saved;
    }

    public Task<MinigameDetails?> UpdatePublishedGame(
        string key,
        string title,
        string description,
        bool isRemixable,
        Action<Error>? whyNot = null
    ) =>
        ChangeGame(
            "Update",
            key,
            new RLRequestData()
                .AddString("key", key)
                .AddString("title", title)
                .AddString("description", description)
                .AddBoolean("isRemixable", isRemixable),
            whyNot
        );

    private async Task<MinigameDetails?> ChangeGame(string action, string key, RLData parameters, Action<Error>? whyNot) =>
        await Ask(action, parameters, whyNot) is { } reply && Games(reply).FirstOrDefault() is { } game ? _playerGames[key] = game : null;

    public async Task<bool> PublishGame(string key, bool isRemixable, Action<Error>? whyNot = null)
    {
        var parameters = new RLRequestData().AddString("key", key).AddBoolean("isRemixable", isRemixable);
        if (await Ask("Publish", parameters, whyNot) == null)
            return false;
        _attributionManager.RecordEvent("PublishGameLabGame", "miniGame", key);
        // The game is published. Don't make the player wait too long for its new record.
        await Task.WhenAny(TakePublished(key), Task.Delay(MiniGameManager.PatienceWithDetails, App.Timers));
        return true;
    }

    /// <summary>
    /// Asks the server whether the game is published, and retries until it answers. The game may be published even if the reply to <see
    /// cref="PublishGame"/> was lost.
    /// </summary>
    public async Task<bool> IsPublished(string key)
    {
        await _miniGameManager.AskAgain(key, untilAnswered: true);
        if (await _miniGameManager.GetMinigameDetails(key) is not { state: MinigameState.Published })
            return false;
        await TakePublished(key);
        return true;
    }

    private async Task TakePublished(string key)
    {
        if (await _miniGameManager.GetMinigameDetails(key) is not { } published)
            return;
        _playerGames[key] = published;
        if (!_gamesPublishedThisSession.Exists(game => game.key == key))
            _gamesPublishedThisSession.Add(published);
    }

    /// <summary>Deletes a game that was never published.</summary>
    public Task<bool> DeleteGame(string key, Action<Error>? whyNot = null) => RemoveGame("Delete", key, whyNot);

    /// <summary>Removes a published game for all players.</summary>
    public Task<bool> HidePublishedGame(string key, Action<Error>? whyNot = null) => RemoveGame("Hide", key, whyNot);

    private async Task<bool> RemoveGame(string action, string key, Action<Error>? whyNot)
    {
        if (await Ask(action, new RLRequestData().AddString("key", key), whyNot) == null)
            return false;
        _playerGames.Remove(key);
        return true;
    }

    // ---- requests

    private Task<LogEventResponse?> Ask(string action, RLData parameters, Action<Error>? whyNot) =>
        _service.AskWithRetry(Request(action, parameters)).OrWhyNot(whyNot);

    private static LogEventRequest_GameLabRequest Request(string action, RLData parameters) =>
        new LogEventRequest_GameLabRequest().Set_action(action).Set_params(parameters);

    private static IEnumerable<MinigameDetails> Games(LogEventResponse reply) =>
        RLDataUtilities.GetObjectListIfContainsKey<MinigameDetails>(reply.ScriptData ?? new RLData(), "miniGameList") ?? [];
}
