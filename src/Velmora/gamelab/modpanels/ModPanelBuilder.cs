namespace Velmora;

/// <summary>
/// The options of one stock game, for the panel in which a player changes them. There is a new one each time the panel opens;
/// it ends with the panel. Games without one are played as they are.
/// </summary>
public abstract class ModPanelBuilder : IDisposable
{
    /// <summary>Begins the keys of all previews.</summary>
    public const string PreviewPrefix = "ModPreview_";

    /// <summary>Template of the live preview; it takes the changed options as its configuration.</summary>
    public virtual string PreviewAssetKey => GetType().Name.Replace("ModPanelBuilder_", PreviewPrefix);

    /// <summary>An option changes something far down on the board, so the preview shows all of it, if in small.</summary>
    protected virtual bool PreviewsWholeBoard => false;

    /// <summary>The preview is a picture of the asset instead of the asset itself.</summary>
    public virtual bool SpriteBasedGame => false;

    /// <param name="onConfigUpdated">Called after every change of an option.</param>
    public abstract void Setup(MinigameDetails gameDetails, Action onConfigUpdated);

    /// <summary>The changed options and nothing else; a round lays them over the stock game.</summary>
    public abstract string GetModdedConfigJson();

    /// <summary>Takes the place of all choices. Unreadable text fails and changes nothing.</summary>
    public abstract void SetModdedConfigJson(string configJson);

    /// <summary>Fails when there is no preview to show.</summary>
    public abstract Task<ConfigurableMinigameAsset> BuildPreview(Node previewParent, LivePicture previewRawImage);

    /// <summary>Adds every tab at its place from the left, counted from 0; done when all of them stand.</summary>
    public abstract Task BuildTabs(ModPanelTabBuilder tabBuilder);

    /// <summary>What is wrong with the choices, in the words the player reads; none when they can be played.</summary>
    public virtual string? ValidateConfig() => null;

    /// <summary>Entries of the player's library that the choices use.</summary>
    public virtual List<PlayerAsset> GetUsedPlayerAssets() => [];

    public abstract void Dispose();
}

/// <typeparam name="TConfig">The game's configuration.</typeparam>
/// <typeparam name="TInterface">The part of it that players may change.</typeparam>
public abstract partial class ModPanelBuilder<TConfig, TInterface> : ModPanelBuilder
    where TConfig : BaseGameConfig, TInterface, new()
    where TInterface : class, IGameOptions
{
    [Inject]
    protected readonly ConfigurableMinigameAssetManager _assetManager = null!;

    private MinigameDetails _gameDetails = null!;
    private LiveAssetIcon? _previewLiveAssetIcon;
    private ConfigurableMinigameAsset? _previewAsset;
    private Action? _onConfigUpdated;
    private bool _disposed;

    /// <summary>What the stock game plays with; never changed.</summary>
    protected TConfig _stockConfig { get; private set; } = new();

    /// <summary>The player's copy: tabs write the choices into it.</summary>
    protected TConfig _moddedConfig { get; private set; } = new();

    /// <summary>The player was here before and goes on: tabs that begin empty show what was chosen.</summary>
    protected bool _goesOn { get; private set; }

    public override void Setup(MinigameDetails gameDetails, Action onConfigUpdated)
    {
        (_gameDetails, _onConfigUpdated) = (gameDetails, onConfigUpdated);
        _stockConfig = gameDetails.GetGameConfig<TConfig>();
        _moddedConfig = Json.Copy(_stockConfig, asStored: true);
        _goesOn = false;
    }

    public override string GetModdedConfigJson() => Json.WriteOnly<TInterface>(_moddedConfig);

    // As a round lays them over the game: what they leave out is what the stock game has.
    public override void SetModdedConfigJson(string configJson)
    {
        var config = Json.Copy(_stockConfig, asStored: true);
        if (!Json.FillWhatFits(configJson, config, typeof(TInterface)))
            throw new FormatException("These options cannot be read");
        (_moddedConfig, _goesOn) = (config, true);
    }

    /// <summary>The preview as it is made, before it takes the options.</summary>
    protected virtual void PreProcessPreview(ConfigurableMinigameAsset previewAsset) { }

    public override async Task<ConfigurableMinigameAsset> BuildPreview(Node previewParent, LivePicture previewRawImage)
    {
        var info = new ConfigurableMinigameAssetInfo { key = PreviewAssetKey, configJson = GetModdedConfigJson() };
        _previewAsset = SpriteBasedGame ? await ShowPicture(info, previewRawImage) : await ShowAsset(info, previewParent);
        // The panel was closed meanwhile.
        if (_disposed)
            DestroyPreview();
        return _previewAsset ?? throw new InvalidOperationException($"There is no preview '{info.key}' to show");
    }

    private Task<ConfigurableMinigameAsset?> ShowAsset(ConfigurableMinigameAssetInfo info, Node parent) =>
        _assetManager.Create(info, parent).StretchToFillParent().OnPreSetup(Prepare).Submit();

    private async Task<ConfigurableMinigameAsset?> ShowPicture(ConfigurableMinigameAssetInfo info, LivePicture picture)
    {
        var made = new TaskCompletionSource<LiveAssetIcon?>();
        _assetManager.RequestAssetIcon(info, made.SetResult);
        _previewLiveAssetIcon = await made.Task;
        if (_previewLiveAssetIcon is not { } icon)
            return null;
        picture.Of = icon.texture;
        Prepare(icon.asset);
        return icon.asset;
    }

    private void Prepare(ConfigurableMinigameAsset preview)
    {
        if (preview is GamePreview game)
            (game.Details, game.ShowsAll) = (_gameDetails, PreviewsWholeBoard);
        PreProcessPreview(preview);
    }

    private void DestroyPreview()
    {
        if (_previewLiveAssetIcon is { } icon)
            _assetManager.ReleaseAssetIcon(icon.texture);
        else
            _previewAsset?.Node.Destroy();
        (_previewLiveAssetIcon, _previewAsset) = (null, null);
    }

    public override void Dispose()
    {
        _disposed = true;
        DestroyPreview();
    }
}
