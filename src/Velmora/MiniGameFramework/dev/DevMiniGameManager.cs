namespace Velmora;

/// <summary>A catalogue for playing single games without the app and its server: every game of the build, as it ships.</summary>
public sealed class DevMiniGameManager(Scope container, MinigameAssetList assets, ContentStore content) : IMiniGameManager
{
    private readonly Dictionary<string, MinigameDetails> _games =
        (Json.Read<VersionedMiniGameList>(content.Text("cache/minigamesInventory_0") ?? "{}")?.miniGameList ?? [])
        .ToDictionary(details => details.key);

    public string version => "Development";

    public IEnumerable<string> allGameKeys => assets.Keys;

    /// <summary>The game's own record; a game that has none yet plays with its defaults.</summary>
    public Task<MinigameDetails?> GetMinigameDetails(string? key) => Task.FromResult<MinigameDetails?>(
        key is null ? null : _games.GetValueOrDefault(key) ?? new MinigameDetails { key = key, assetId = key, state = MinigameState.Complete });

    public string GetMiniGameTitle(string? key) => _games.GetValueOrDefault(key ?? "")?.title ?? "Game Title";

    public Task<ModPanelBuilder?> GetModPanelBuilder(string? key) => Task.FromResult(assets.ModPanelBuilder(key));

    public Task<IMiniGameController?> GetControllerPrefabForKey(string key, bool instantiate) => Task.FromResult(
        assets.MinigameControllerReference(key) is { } template ? container.Instantiate(template)?.Get<IMiniGameController>() : null);

    public Task<DynamicDetails?> GetMinigameDynamicDetails(string? key) => Task.FromResult<DynamicDetails?>(null);
}
