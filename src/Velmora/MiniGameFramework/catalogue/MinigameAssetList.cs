namespace Velmora;

/// <summary>
/// What belongs to one stock minigame. Each game has a subclass beside its controller; that is all it takes to add one.
/// </summary>
public abstract class MinigameAssetLocation
{
    /// <summary>The game's key, as its controller gives it.</summary>
    public abstract string key { get; }

    /// <summary>Template of the object that carries the game's controller.</summary>
    public string controller => "Minigames/" + key;

    /// <summary>Builds the game's scene; its root carries the controller.</summary>
    public abstract Node BuildController();

    /// <summary>Template of the game's level editor; empty for a game without one.</summary>
    public virtual string gameLabPanel => "";

    public virtual GameConfigAsset? gameConfigs => null;

    /// <summary>A new one each time; none for a game whose options can't be changed.</summary>
    public virtual ModPanelBuilder? modPanelBuilder => null;
}

/// <summary>The minigames that this build can play.</summary>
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
                    // The game appears when its round begins, not while the intro still runs.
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

    /// <summary>Stored configurations; only a complete set counts.</summary>
    public BaseGameConfig[]? CustomConfigs(string? key) =>
        Find(key)?.gameConfigs?.GameConfigs is { Length: >= MinCustomConfigs } configs ? configs : null;

    private MinigameAssetLocation? Find(string? key) => key is null ? null : _minigames.GetValueOrDefault(key);
}
