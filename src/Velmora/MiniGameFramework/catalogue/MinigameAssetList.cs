namespace Velmora;

/// <summary>
/// Describes one built-in minigame. To add a game, create a subclass beside its controller: all subclasses are found
/// automatically.
/// </summary>
public abstract class MinigameAssetLocation
{
    /// <summary>The key of the game. It must be the same as in the controller.</summary>
    public abstract string key { get; }

    /// <summary>Template of the node with the game's controller.</summary>
    public string controller => "Minigames/" + key;

    /// <summary>Builds the scene of the game. The controller must be on the root node.</summary>
    public abstract Node BuildController();

    /// <summary>Template of the level editor. Empty if the game has none.</summary>
    public virtual string gameLabPanel => "";

    public virtual GameConfigAsset? gameConfigs => null;

    /// <summary>Creates the options of the game. Null if players cannot change any.</summary>
    public virtual ModPanelBuilder? modPanelBuilder => null;
}

/// <summary>The minigames that this build supports.</summary>
public sealed class MinigameAssetList
{
    private const int MinCustomConfigs = 4;

    private readonly Dictionary<string, MinigameAssetLocation> _minigames = [];

    public MinigameAssetList()
        : this(AppCode.OneOfEach<MinigameAssetLocation>().OrderBy(location => location.key, StringComparer.Ordinal)) { }

    internal MinigameAssetList(IEnumerable<MinigameAssetLocation> minigames)
    {
        foreach (var location in minigames)
        {
            if (!_minigames.TryAdd(location.key, location))
                continue;
            Templates.Register(
                location.controller,
                () =>
                {
                    // Hide the game until its round starts, because the intro is still visible.
                    var game = location.BuildController();
                    game.On = false;
                    return game;
                }
            );
            if (location.modPanelBuilder is { } options && !Templates.Has(options.PreviewAssetKey))
                Templates.Register(options.PreviewAssetKey, () => GamePreview.Build(location));
        }
    }

    public IEnumerable<string> Keys => _minigames.Keys;
    public IEnumerable<MinigameAssetLocation> Locations => _minigames.Values;

    public bool MinigameAvailable(string? key) => Find(key) is not null;

    public bool HasGameLabPanel(string? key) => !string.IsNullOrEmpty(GameLabPanelReference(key));

    public bool HasModPanel(string? key) => ModPanelBuilder(key) is not null;

    public string? MinigameControllerReference(string? key) => Find(key)?.controller;

    public string? GameLabPanelReference(string? key) => Find(key)?.gameLabPanel;

    public ModPanelBuilder? ModPanelBuilder(string? key) => Find(key)?.modPanelBuilder;

    /// <summary>The built-in configurations of a game. Null if the set is incomplete.</summary>
    public BaseGameConfig[]? CustomConfigs(string? key) =>
        Find(key)?.gameConfigs?.GameConfigs is { Length: >= MinCustomConfigs } configs ? configs : null;

    private MinigameAssetLocation? Find(string? key) => key is null ? null : _minigames.GetValueOrDefault(key);
}
