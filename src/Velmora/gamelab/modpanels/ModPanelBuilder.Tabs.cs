namespace Velmora;

/// <summary>Ready-made tabs. Each passes the player's choice to the game's callback and then updates the panel.</summary>
public abstract partial class ModPanelBuilder<TConfig, TInterface>
{
    /// <summary>A callback for pickers: applies the choice and updates the panel. Null is ignored.</summary>
    protected Action<T?> Change<T>(Action<T> write)
        where T : class =>
        picked =>
        {
            if (picked != null)
                Apply(() => write(picked));
        };

    /// <summary>The same for pickers whose selection may be empty: null is applied too.</summary>
    protected Action<T?> ChangeOrNone<T>(Action<T?> write)
        where T : class => picked => Apply(() => write(picked));

    /// <summary>The same for colours. A colour with all channels 0 is ignored.</summary>
    protected Action<Rgba> ChangeColor(Action<Rgba> write) =>
        picked =>
        {
            if (picked != default)
                Apply(() => write(picked));
        };

    /// <summary>The same for controls of the settings tab.</summary>
    protected Action<int> ChangeValue(Action<int> write) => picked => Apply(() => write(picked));

    private void Apply(Action write)
    {
        if (_disposed)
            return;
        write();
        _onConfigUpdated?.Invoke();
    }

    /// <param name="colorKeys">The stock colours to offer; null for all.</param>
    /// <param name="of">
    /// Reads the colour from the options. The game's original colour is offered first, and the current one is marked.
    /// </param>
    protected async Task BuildColorTab(
        ModPanelTabBuilder tabBuilder,
        string title,
        int tabIndex,
        Action<Rgba> colorSelectionCallback,
        IEnumerable<string>? colorKeys = null,
        Func<TInterface, Rgba>? of = null
    )
    {
        var colors = await tabBuilder.AddTab<ColorAssetList>(title, tabIndex, ModWidgetKeys.COLOR_LIST);
        var own = of?.Invoke(_stockConfig) ?? default;
        if (colorKeys == null)
            colors?.Init(ChangeColor(colorSelectionCallback), own);
        else
            colors?.Init(colorKeys, ChangeColor(colorSelectionCallback), own);
        if (of != null)
            colors?.ShowPresent(of(_moddedConfig));
    }

    protected async Task<GradientAssetList?> BuildGradientTab(
        ModPanelTabBuilder tabBuilder,
        string title,
        int tabIndex,
        Action<Gradient> gradientSelectionCallback
    )
    {
        var gradients = await tabBuilder.AddTab<GradientAssetList>(title, tabIndex, ModWidgetKeys.GRADIENT_LIST);
        gradients?.Init(Change(gradientSelectionCallback), (_stockConfig as IBackgroundModData)?.gradient);
        if (_moddedConfig is IBackgroundModData ground and not IPictureGround { backgroundInfo: not null })
            gradients?.ShowPresent(ground.gradient);
        return gradients;
    }

    /// <summary>A tab that offers the player's own pictures as the background.</summary>
    protected async Task<ModImageList?> BuildBackgroundImageTab(
        ModPanelTabBuilder tabBuilder,
        int tabIndex,
        Action<ConfigurableMinigameAssetInfo> imageSelectionCallback
    )
    {
        var images = await tabBuilder.AddTab<ModImageList>("Back Image", tabIndex, ModWidgetKeys.MOD_IMAGE_LIST);
        images?.IncludeStockLibrary(false).Init(Change<IModImage>(image => imageSelectionCallback(BackgroundOf(image))));
        if (_moddedConfig is IPictureGround { backgroundInfo: { } present })
            images?.ShowPresent(images.Data!.Find(image => present.configJson?.Contains(image.fileName) == true));
        return images;
    }

    /// <summary>Two tabs for the background: gradients, and the player's own pictures. The last choice on either of them counts.</summary>
    /// <param name="ground">Returns the current options.</param>
    protected async Task BuildGroundTabs(ModPanelTabBuilder tabBuilder, string title, int tabIndex, Func<IPictureGround> ground)
    {
        GradientAssetList? gradients = null;
        ModImageList? images = null;
        var gradientTab = BuildGradientTab(
            tabBuilder,
            title,
            tabIndex,
            gradient =>
            {
                (ground().gradient, ground().backgroundInfo) = (gradient, null);
                // While the player only tries a locked gradient, keep the picture's selection to return to it.
                if (gradients?.IsLockedChosen == false)
                    images?.Forget();
            }
        );
        var imageTab = BuildBackgroundImageTab(
            tabBuilder,
            tabIndex + 1,
            image =>
            {
                ground().backgroundInfo = image;
                gradients?.Forget();
            }
        );
        (gradients, images) = (await gradientTab, await imageTab);
    }

    /// <summary>A tab that offers gradients and the player's pictures as the background.</summary>
    /// <param name="backgroundSelectionCallback">Receives the choice; the other argument is null.</param>
    protected async Task BuildBackgroundTab(
        ModPanelTabBuilder tabBuilder,
        string title,
        int tabIndex,
        Action<Gradient?, ConfigurableMinigameAssetInfo?> backgroundSelectionCallback
    )
    {
        var grounds = await tabBuilder.AddTab<BackgroundList>(title, tabIndex, ModWidgetKeys.MOD_BACKGROUND_LIST);
        grounds?.Init(
            Change<BackgroundInfo>(ground =>
                backgroundSelectionCallback(ground.gradient, ground.image == null ? null : BackgroundOf(ground.image))
            ),
            (_stockConfig as IBackgroundModData)?.gradient
        );
        if (_moddedConfig is IPictureGround { backgroundInfo: null } present)
            grounds?.ShowPresent(present.gradient);
    }

    protected static ConfigurableMinigameAssetInfo BackgroundOf(IModImage image) =>
        new()
        {
            key = PlayerImageMinigameAsset.Rectangle,
            configJson = ConfigurableMinigameAssetManager.GetConfigJson(new PlayerImageConfig { fileId = image.fileName }),
        };

    /// <param name="setupCallback">Adds the controls. Pass their callbacks through <see cref="ChangeValue"/>.</param>
    protected async Task BuildSettingsTab(
        ModPanelTabBuilder tabBuilder,
        string title,
        int tabIndex,
        Func<SettingsList, Task>? setupCallback
    )
    {
        var settings = await tabBuilder.AddTab<SettingsList>(title, tabIndex, ModWidgetKeys.MOD_SETTINGS_LIST);
        if (settings != null && setupCallback != null)
            await setupCallback(settings);
    }

    /// <param name="customPresetParams">For games that also accept the player's own picture; null for others.</param>
    protected async Task BuildPresetTab(
        ModPanelTabBuilder tabBuilder,
        string title,
        int tabIndex,
        IEnumerable<ConfigurableMinigameAssetPreset> listData,
        ModWidgetAssetPresetList.CustomPresetParams? customPresetParams,
        Action<ConfigurableMinigameAssetPreset> presetSelectionCallback,
        AssetPresetList.ItemStyle? style = null,
        ConfigurableMinigameAssetPreset? present = null
    )
    {
        var presets = await tabBuilder.AddTab<ModWidgetAssetPresetList>(title, tabIndex, ModWidgetKeys.ASSET_PRESET_LIST);
        if (presets != null && style is { } other)
            presets.CurrentItemStyle = other;
        presets?.Init(listData, customPresetParams, Change(presetSelectionCallback));
        presets?.ShowPresent(present);
    }

    /// <summary>For games whose assets are chosen elsewhere: adds nothing.</summary>
    protected Task BuildAssetTab(ModPanelTabBuilder tabBuilder) => Task.CompletedTask;

    /// <summary>A tab for one asset, such as a target or a shape.</summary>
    /// <param name="ownPictures">True also offers the player's own pictures, on cards.</param>
    protected async Task BuildObjectTab(
        ModPanelTabBuilder tabBuilder,
        string title,
        int tabIndex,
        IEnumerable<string> assetKeys,
        Action<ConfigurableMinigameAssetInfo> assetSelectionCallback,
        ConfigurableMinigameAssetInfo? present = null,
        bool ownPictures = false
    )
    {
        var assets = await tabBuilder.AddTab<ModAssetList>(title, tabIndex, ModWidgetKeys.ASSET_LIST);
        if (ownPictures)
            assets?.UsePlayerImages();
        assets?.SetSelectionType(InfiniteListItemSelectionType.Single).Init(assetKeys, null, Change(assetSelectionCallback));
        assets?.ShowPresent(present);
    }

    /// <summary>A tab for the set of objects that a game is played with: a stock collection or one of the player's.</summary>
    /// <param name="minSize">Minimum number of pictures in a player's collection.</param>
    protected async Task BuildThemeTab(
        ModPanelTabBuilder tabBuilder,
        string title,
        int tabIndex,
        IEnumerable<string> collectionKeys,
        int minSize,
        Action<ConfigurableAssetCollectionInfo> collectionSelectionCallback,
        AssetCollectionList.Style style = AssetCollectionList.Style.Floating,
        ConfigurableAssetCollectionInfo? present = null
    )
    {
        var themes = await tabBuilder.AddTab<AssetCollectionList>(title, tabIndex, ModWidgetKeys.ASSET_COLLECTION_LIST);
        themes?.SetStyle(style).Init(collectionKeys, PlayerImageMinigameAsset.Card, minSize, Change(collectionSelectionCallback));
        themes?.ShowPresent(present ?? (_moddedConfig as IThemeModData)?.collectionInfo);
    }

    /// <summary>A tab for the cards of a game: a stock collection or one of the player's.</summary>
    /// <param name="minSize">Minimum number of cards.</param>
    /// <param name="present">The game's current collection; null for random cards.</param>
    /// <param name="onlyPictures">True leaves out letters and numbers.</param>
    protected async Task BuildCardsTab(
        ModPanelTabBuilder tabBuilder,
        string title,
        int tabIndex,
        int minSize,
        Action<IModCardCollection> collectionSelectionCallback,
        IModCardCollection? present,
        bool onlyPictures = false
    )
    {
        var cards = await tabBuilder.AddTab<ModImageCollectionList>(title, tabIndex, ModWidgetKeys.MOD_IMAGE_COLLECTION_LIST);
        cards?.SetExcludeTextCollections(onlyPictures).Init(minSize, Change(collectionSelectionCallback));
        cards?.ShowPresent(present);
    }
}
