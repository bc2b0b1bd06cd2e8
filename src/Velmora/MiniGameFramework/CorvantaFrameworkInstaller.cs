namespace Velmora;

/// <summary>Registers what lives as long as the process, even after a reload of the app.</summary>
public static class CorvantaFrameworkInstaller
{
    /// <summary>Registers the sprites that can appear inside texts. Texts refer to them by number, so keep the order.</summary>
    public static void NameInlineSprites()
    {
        // Keep these endings when a title is shortened: they distinguish a copy from the original.
        Label.KeptEnds = [" - Remix", " - Duplicate"];
        InlineSprites.Keys.Clear();
        InlineSprites.Keys.AddRange(["icons/replay-token-1", "icons/xp-1", "icons/gem-1", "icons/coin-1", "emoji/EMJ_unknown"]);
        InlineSprites.Unknown = InlineSprites.Keys.Count - 1;
    }

    public static void InstallBindings(Bindings process)
    {
        AppCode.RegisterTemplates();
        StockCollection.RegisterAll(App.Content);
        NameInlineSprites();
        process.Instance(App.Content);
        process.Signal<MiniGameEventSignal>();
        process.Signal<FinishedRoundSignal>();
        process.Signal<InterstialRoundCountSignal>();
        process.Signal<ZingwellReloadSignal>();
        process.Signal<PlayerAssetAddedSignal>();
        process.Signal<PlayerAssetRemovedSignal>();
        process.Signal<PlayerAssetUpdatedSignal>();
        process.Single<Logging>(eager: true);
        process.Single<IObjectStore, PrefsObjectStore>();
        process.Single<ImageDiskCache>();
        process.Single<TextureManager>();
        process.Single<VelmoraRandom>();
        process.Single<MinigameAssetList>();
        process.Single<FrameworkSoundManager>();
        process.Instance(new ConfigurableMinigameAssetCollections([], ""));
        process.Single<ConfigurableMinigameAssetManager>();
        process.Single<CardCollectionManager>();
        process.Single<MG_card.CardFactory>();
        var poolRoot = new Node("poolRoot") { On = false };
        App.Scenes.KeepOnLoad(poolRoot);
        process.Factory<ImageCard.Factory>("Injected/Widgets/ImageCard", 6, poolRoot);
        process.Factory<LabelCard.Factory>("Injected/Widgets/LabelCard", 6, poolRoot);
    }
}
