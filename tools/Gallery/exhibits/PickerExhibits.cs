/*
 * Puts the option pickers of the reflex game on gallery pages, one tab to a page. An exhibit
 * method gives Show a delegate that adds its tab; Show wraps the delegate in a new PickerExhibits
 * and hands that to OptionExhibits with the game's location. BuildTabs then runs the delegate with
 * the builder itself and the tab builder. The delegates either call an inherited Build method or
 * add a list widget directly and fill it with Init. Most selection callbacks are empty; the one in
 * Grounds writes to the config.
 */
using Engine;

namespace Velmora.Gallery;

/// <summary>All pickers of the options panel, each on its own tab.</summary>
internal sealed class PickerExhibits(Func<PickerExhibits, ModPanelTabBuilder, Task> _tab)
    : ModPanelBuilder<MG_reflex.ReflexConfig, MG_reflex.IModData>
{
    /// <summary>
    /// Flattens the presets of the stock collections into one list of keys. Distinct keeps a shared
    /// key once: a, b from one collection and b, c from another give a, b, c.
    /// </summary>
    private static readonly string[] Things =
    [
        .. StockCollection.All.SelectMany(collection => collection.Presets).Select(preset => preset.key).Distinct(),
    ];

    private static readonly string[] Themes = [.. StockCollection.All.Select(collection => collection.Key)];

    public override string PreviewAssetKey => "ModPreview_Reflex";

    /// <summary>
    /// Passes itself along because the exhibit methods are static and need an instance to reach the
    /// Build methods and _moddedConfig.
    /// </summary>
    public override Task BuildTabs(ModPanelTabBuilder tabBuilder) => _tab(this, tabBuilder);

    [Exhibit("pickers/colors")]
    private static void Colors(Node page) => Show(page, (on, tabs) => on.BuildColorTab(tabs, "Color", 0, _ => { }));

    /// <summary>
    /// Adds the list widget without a Build method, so it has to call Init itself. AddTab can yield
    /// null, and then Init is skipped.
    /// </summary>
    [Exhibit("pickers/palettes")]
    private static void Palettes(Node page) =>
        Show(
            page,
            async (_, tabs) =>
                (await tabs.AddTab<ColorPaletteList>("Colors", 0, ModWidgetKeys.COLOR_PALETTE_LIST))?.Init(StockPalettes.Keys, _ => { })
        );

    [Exhibit("pickers/grounds")]
    private static void Grounds(Node page) =>
        Show(
            page,
            (on, tabs) =>
                on.BuildBackgroundTab(
                    tabs,
                    "Background",
                    0,
                    (gradient, _) =>
                    {
                        // A null gradient leaves the config with the one it had.
                        if (gradient != null)
                            on._moddedConfig.gradient = gradient;
                    }
                )
        );

    [Exhibit("pickers/pictures")]
    private static void Pictures(Node page)
    {
        // Blocks until the sprites under MG_Image are warmed, so this has to stay ahead of Show,
        // which builds the list that displays them.
        Sprites.Warm(App.Content.Under("MG_Image")).Wait();
        Show(page, async (_, tabs) => (await tabs.AddTab<ModImageList>("Picture", 0, ModWidgetKeys.MOD_IMAGE_LIST))?.Init(_ => { }));
    }

    [Exhibit("pickers/no-pictures")]
    private static void NoPictures(Node page) => Show(page, (on, tabs) => on.BuildBackgroundImageTab(tabs, 0, _ => { }));

    [Exhibit("pickers/objects")]
    private static void Objects(Node page) =>
        Show(page, (on, tabs) => on.BuildObjectTab(tabs, "Object", 0, Things, _ => { }, ownPictures: true));

    [Exhibit("pickers/themes")]
    private static void Collections(Node page) => Show(page, (on, tabs) => on.BuildThemeTab(tabs, "Theme", 0, Themes, 2, _ => { }));

    [Exhibit("pickers/theme-cards")]
    private static void Cards(Node page) =>
        Show(page, (on, tabs) => on.BuildThemeTab(tabs, "Theme", 0, Themes, 2, _ => { }, AssetCollectionList.Style.Card));

    [Exhibit("pickers/cards")]
    private static void CardSets(Node page) => Show(page, (on, tabs) => on.BuildCardsTab(tabs, "Cards", 0, 2, _ => { }, null));

    [Exhibit("pickers/own-cards", After = 1.5, Of = typeof(FTUE_EditImageCollection))]
    private static void OwnCardSets(Node page) =>
        Show(
            page,
            (on, tabs) =>
            {
                // Runs when the tabs are built, and before BuildCardsTab, so that the collection
                // is in the library when the tab is made. AddUploads registers the pictures and
                // returns their names, which gives each name in the collection a picture.
                var own = new PlayerImageCollectionAsset
                {
                    id = "own",
                    displayName = "Pets",
                    fileNames = PictureExhibits.AddUploads(),
                };
                ScreenStage.Scope.Get<PlayerAssetLibraryManager>().allAssets.Add(own);
                return on.BuildCardsTab(tabs, "Cards", 0, 2, _ => { }, null);
            }
        );

    /// <summary>
    /// Even positions keep the stock preset; odd ones get a new preset with the same key and a red
    /// star, so of positions 0 to 3 the star goes to 1 and 3.
    /// </summary>
    [Exhibit("pickers/presets")]
    private static void Presets(Node page)
    {
        // Some presets have their own icon. Others show the asset itself.
        var presets = new Fruits().Presets.Select(
            (preset, i) => i % 2 == 0 ? preset : new() { key = preset.key, badgeIcon = GameLabFavoriteIcon.RedStar }
        );
        Show(page, (on, tabs) => on.BuildPresetTab(tabs, "Look", 0, presets, new([], new(), new Art()), _ => { }));
    }

    [Exhibit("pickers/mixed-grounds")]
    private static void MixedGrounds(Node page) =>
        Show(
            page,
            async (_, tabs) =>
            {
                var list = await tabs.AddTab<BackgroundMixedList>("Background", 0, ModWidgetKeys.MOD_MIXEDBACKGROUND_LIST);
                list?.Init(new PictureItems().Presets, _ => { }, new([], new(), new Art()));
                // Scrolls down by 400 once Init has supplied the items, as there is nothing to
                // scroll through before that.
                if (list != null)
                    list.ScrollRect!.Offset = new(0, 400);
            }
        );

    private sealed class Art : IArtInfoContainer
    {
        public ConfigurableMinigameAssetInfo? ArtAssetInfo { get; set; }
    }

    [Exhibit("pickers/words")]
    private static void Words(Node page) =>
        Show(
            page,
            async (_, tabs) =>
                (await tabs.AddTab<WordInputList>("Words", 0, ModWidgetKeys.WORD_INPUT_LIST))?.Init(12, "Type a word", (_, _) => { })
        );

    [Exhibit("pickers/settings")]
    private static void Settings(Node page) =>
        Show(
            page,
            (on, tabs) =>
                on.BuildSettingsTab(
                    tabs,
                    "Settings",
                    0,
                    async settings =>
                    {
                        // Each control is awaited before the next is requested, which fixes their
                        // order in the tab. If one comes back null, its Setup is skipped and the
                        // others are still added.
                        var laps = await settings.AddControl<SettingsListSteppedSlider>("SettingsList_Slider", on.ChangeValue(_ => { }));
                        laps?.Setup([new("1", "", 1), new("2", "", 2), new("3", "", 3), new("4", "", 4), new("5", "", 5)], "Lap Count", 2);
                        var sizes = await settings.AddControl<SettingsListToggleWidget>(
                            "SettingsList_ButtonToggleWidget",
                            on.ChangeValue(_ => { })
                        );
                        sizes?.Setup([new("Small", "critters/mouse", 1), new("Large", "critters/bear", 2), new("Any", "", 3)], "", 0);
                        var turned = await settings.AddControl<SettingsListOnOffWidget>(
                            "SettingsList_OnOffWidget",
                            on.ChangeValue(_ => { })
                        );
                        turned?.Setup([new("Turned", "", 1), new("Upright", "", 0)], "", 0);
                    }
                )
        );

    /// <summary>
    /// First throws if no location has the key "reflex". The builder goes in as a factory, so
    /// OptionExhibits decides when to create it.
    /// </summary>
    private static void Show(Node page, Func<PickerExhibits, ModPanelTabBuilder, Task> tab) =>
        OptionExhibits.Show(new MinigameAssetList().Locations.First(game => game.key == "reflex"), () => new PickerExhibits(tab));
}
