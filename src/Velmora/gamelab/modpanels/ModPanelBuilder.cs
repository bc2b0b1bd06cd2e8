namespace Velmora;

/// <summary>
/// Defines the options of one stock game for the <see cref="ModPanel"/>. The panel creates a new builder each time it opens, and
/// disposes it. Games without a builder have no options.
/// </summary>
public abstract class ModPanelBuilder : IDisposable
{
    /// <summary>Prefix of the keys of all previews.</summary>
    public const string PreviewPrefix = "ModPreview_";

    /// <summary>Key of the preview's template. The preview receives the changed options as its configuration.</summary>
    public virtual string PreviewAssetKey => GetType().Name.Replace("ModPanelBuilder_", PreviewPrefix);

    /// <summary>True shows the whole board in the preview, but smaller. For games with an option that changes the lower part.</summary>
    protected virtual bool PreviewsWholeBoard => false;

    /// <summary>True shows a picture of the asset in the preview instead of the asset itself.</summary>
    public virtual bool SpriteBasedGame => false;

    /// <param name="onConfigUpdated">Called after each change of an option.</param>
    public abstract void Setup(MinigameDetails gameDetails, Action onConfigUpdated);

    /// <summary>Only the options, without the rest of the configuration. A round applies them to the stock game.</summary>
    public abstract string GetModdedConfigJson();

    /// <summary>Replaces all choices. Throws for text that cannot be read, and changes nothing then.</summary>
    public abstract void SetModdedConfigJson(string configJson);

    /// <summary>Throws when there is no preview.</summary>
    public abstract Task<ConfigurableMinigameAsset> BuildPreview(Node previewParent, LivePicture previewRawImage);

    /// <summary>Adds all tabs, each with its index from the left, starting at 0. Completes when all of them are ready.</summary>
    public abstract Task BuildTabs(ModPanelTabBuilder tabBuilder);

    /// <summary>An error message for the player if the choices cannot be played; null if they can.</summary>
    public virtual string? ValidateConfig() => null;

    /// <summary>The assets of the player's library that the choices use.</summary>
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

    /// <summary>The original configuration. It is never changed.</summary>
    protected TConfig _stockConfig { get; private set; } = new();

    /// <summary>The changed configuration. Tabs write the choices into it.</summary>
    protected TConfig _moddedConfig { get; private set; } = new();

    /// <summary>True when earlier choices were restored. Tabs that start without a selection then mark the earlier one.</summary>
    protected bool _goesOn { get; private set; }

    public override void Setup(MinigameDetails gameDetails, Action onConfigUpdated)
    {
        (_gameDetails, _onConfigUpdated) = (gameDetails, onConfigUpdated);
        _stockConfig = gameDetails.GetGameConfig<TConfig>();
        _moddedConfig = Json.Copy(_stockConfig, asStored: true);
        _goesOn = false;
    }

    public override string GetModdedConfigJson() => Json.WriteOnly<TInterface>(_moddedConfig);

    // Applies the choices to the original game, as a round does. Missing options get the original value.
    public override void SetModdedConfigJson(string configJson)
    {
        var config = Json.Copy(_stockConfig, asStored: true);
        if (!Json.FillWhatFits(configJson, config, typeof(TInterface)))
            throw new FormatException($"The options cannot be read as {typeof(TConfig).Name}");
        (_moddedConfig, _goesOn) = (config, true);
    }

    /// <summary>Called for the new preview before it receives the options.</summary>
    protected virtual void PreProcessPreview(ConfigurableMinigameAsset previewAsset) { }

    public override async Task<ConfigurableMinigameAsset> BuildPreview(Node previewParent, LivePicture previewRawImage)
    {
        var info = new ConfigurableMinigameAssetInfo { key = PreviewAssetKey, configJson = GetModdedConfigJson() };
        _previewAsset = SpriteBasedGame ? await ShowPicture(info, previewRawImage) : await ShowAsset(info, previewParent);
        // The panel may have been closed meanwhile.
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
