/*
 * Keeps the details of built-in games in memory and answers lookups from there with completed
 * tasks. The constructor combines each asset location with its catalogue record and stores one
 * entry per configuration, under the game's key followed by the configuration's index.
 * GetMinigameDetails joins the key with UIButtonPressed in the same way, so that property must be
 * set before the details are requested.
 */
namespace Velmora;

/// <summary>The built-in games without the app and its server, for testing single games.</summary>
public sealed class DevMiniGameManager : IMiniGameManager
{
    public const int Configurations = 4;

    private readonly Dictionary<string, MinigameDetails> _gameConfigs = [];
    private readonly Scope _container;
    private readonly MinigameAssetList _assets;

    public DevMiniGameManager(Scope container, MinigameAssetList assets)
    {
        (_container, _assets) = (container, assets);
        var records = VersionedMiniGameList.Shipped.miniGameList;
        foreach (var location in assets.Locations)
        {
            // Null if the catalogue has no record with this key. The details are then built from
            // the asset location alone.
            var record = records.Find(details => details.key == location.key);
            // A game with the key "quiz" gets the entries "quiz0" to "quiz3".
            for (var config = 0; config < Configurations; config++)
                _gameConfigs[location.key + config] = new DevMinigameDetails(location, config, record);
        }
    }

    /// <summary>Index of the configuration to play. A game without its own configurations uses the one in the catalogue.</summary>
    public int UIButtonPressed { get; set; }

    public string version => "Development";

    public IEnumerable<string> allGameKeys => _assets.Keys;

    public Task<MinigameDetails?> GetMinigameDetails(string? key) =>
        Task.FromResult(_gameConfigs.GetValueOrDefault($"{key}{UIButtonPressed}"));

    /// <summary>
    /// Reads configuration 0 whatever UIButtonPressed is, so the titles in the list do not change
    /// with the played configuration.
    /// </summary>
    public string GetMiniGameTitle(string? key) => _gameConfigs.GetValueOrDefault(key + "0")?.title ?? "Game Title";

    public Task<ModPanelBuilder?> GetModPanelBuilder(string? key) => Task.FromResult<ModPanelBuilder?>(null);

    public Task<IMiniGameController?> GetControllerPrefabForKey(string key, bool instantiate) =>
        Task.FromResult(
            _assets.MinigameControllerReference(key) is { } template ? _container.Instantiate(template)?.Get<IMiniGameController>() : null
        );

    public Task<DynamicDetails?> GetMinigameDynamicDetails(string? key) => Task.FromResult<DynamicDetails?>(null);
}
