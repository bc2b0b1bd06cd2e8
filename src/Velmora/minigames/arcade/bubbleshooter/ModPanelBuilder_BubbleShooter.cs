/*
 * Builds the tabs in which a player restyles a level; what is picked goes into _moddedConfig.
 * BuildTabs queues one builder per tab and runs them together, with the place in the queue as tab
 * index. The preset tabs report a pick to a Choose method, while the background tab turns it into
 * a config through GroundOf. _stockConfig is only read: it decides whether colours are offered and
 * supplies the fallback gradient.
 */
namespace Velmora;

/// <summary>Options for the shooter with its line, the style of bubbles with its ceiling, the colours and the background.</summary>
public sealed class ModPanelBuilder_BubbleShooter : ModPanelBuilder<MG_BubbleShooter.BubbleShooterConfig, MG_BubbleShooter.IModData>
{
    public override bool SpriteBasedGame => true;

    public override Task BuildTabs(ModPanelTabBuilder tabs)
    {
        List<Func<int, Task>> builders =
        [
            i => Tab("Shooter", i, BubblePresets.Shooters, ChooseShooter, shooter => shooter.key == _moddedConfig.shooterConfig.sprite),
            i => Tab("Bubble Type", i, BubblePresets.Styles, ChooseStyle, style => style.config.style == _moddedConfig.bubbleStyle),
        ];
        // Offer colours only if the level does not keep the ones that its maker painted.
        if (_stockConfig.colorControl != MG_BubbleShooter.BubbleShooterConfig.KeepColors)
        {
            // SequenceEqual compares in order, so a palette with the same colours in another order
            // is not marked as present.
            builders.Add(i =>
                Tab(
                    "Bubble Colors",
                    i,
                    BubblePresets.Palettes,
                    ChooseColors,
                    palette => palette.config.colors.SequenceEqual(_moddedConfig.bubbleColors)
                )
            );
        }
        // Added last because the index comes from the place in the list: the background tab gets
        // index 3 with the colour tab and 2 without it, which leaves no gap.
        builders.Add(i => BuildGroundTab(tabs, i));
        return Task.WhenAll(builders.Select((build, i) => build(i)));

        // The present preset is the first that matches the modded config, or null if none does.
        Task Tab<T>(
            string title,
            int index,
            IReadOnlyList<T> presets,
            Action<ConfigurableMinigameAssetPreset> choose,
            Func<T, bool> isPresent
        )
            where T : ConfigurableMinigameAssetPreset =>
            BuildPresetTab(tabs, title, index, presets, null, choose, present: presets.FirstOrDefault(isPresent));
    }

    private void ChooseShooter(ConfigurableMinigameAssetPreset shooter)
    {
        _moddedConfig.shooterConfig.sprite = shooter.key;
        // The line follows the shooter and has no tab of its own, so both keys must be set
        // together.
        _moddedConfig.lineAssetInfo.key = BubblePresets.KeyBeside(BubblePresets.Shooters, shooter, BubblePresets.Lines);
    }

    private void ChooseStyle(ConfigurableMinigameAssetPreset style)
    {
        // The cast holds because the tab for this method is filled from BubblePresets.Styles,
        // whose items BuildTabs already reads as style presets.
        _moddedConfig.bubbleStyle = ((BubbleStylePreset)style).config.style;
        _moddedConfig.ceilingConfig.sprite = BubblePresets.KeyBeside(BubblePresets.Styles, style, BubblePresets.Ceilings);
    }

    private void ChooseColors(ConfigurableMinigameAssetPreset palette) =>
        _moddedConfig.bubbleColors = ((ColorPaletteAssetPreset)palette).config.colors;

    private async Task BuildGroundTab(ModPanelTabBuilder tabs, int index)
    {
        var grounds = await tabs.AddTab<BackgroundMixedList>("Background", index, ModWidgetKeys.MOD_MIXEDBACKGROUND_LIST);
        // Entry for a picture of the player's own, in the shape of the screen.
        var own = new BubbleShooterBackgroundPreset
        {
            name = "Own",
            ArtAssetInfo = new() { key = PictureShapes.Screen },
        };
        grounds?.Init(
            BubblePresets.Backgrounds,
            Change<BackgroundMixedInfo>(ground => _moddedConfig.backgroundConfig = GroundOf(ground)),
            ModWidgetAssetPresetList.CustomPresetParams.Create(own, []),
            GradientOf(_stockConfig.backgroundConfig)
        );
        // A plain gradient is marked first, otherwise the preset with the same sprite key. With a
        // custom picture nothing is marked, since its sprite key does not tell what is seen.
        var present = _moddedConfig.backgroundConfig;
        if (GradientOf(present) is { } gradient)
            grounds?.ShowPresent(gradient);
        else if (present.customArtAssetInfo == null)
            grounds?.ShowPresent(grounds.Data!.Find(ground => Shown(ground.assetPreset) == present.spriteKey));

        static string? Shown(ConfigurableMinigameAssetPreset? preset) => (preset as BubbleShooterBackgroundPreset)?.config.spriteKey;
    }

    /// <summary>Null if a drawing or a picture covers the gradient.</summary>
    private static Gradient? GradientOf(BubbleShooterBackground.BubbleShooterBackgroundConfig ground) =>
        ground is { backgroundType: BubbleShooterBackground.BubbleShooterBackgroundConfig.Gradient, customArtAssetInfo: null }
            ? ground.gradient
            : null;

    /// <summary>
    /// A pick without a preset gets the Gradient type even if it is a picture. GradientOf still
    /// tells the two apart, because it also requires customArtAssetInfo to be null. A customImage
    /// wins over an image.
    /// </summary>
    private BubbleShooterBackground.BubbleShooterBackgroundConfig GroundOf(BackgroundMixedInfo picked)
    {
        var preset = (picked.assetPreset as BubbleShooterBackgroundPreset)?.config;
        return new()
        {
            backgroundType = preset?.backgroundType ?? BubbleShooterBackground.BubbleShooterBackgroundConfig.Gradient,
            spriteKey = preset?.spriteKey ?? "",
            // Visible while a picture loads.
            gradient = picked.gradient ?? _stockConfig.backgroundConfig.gradient,
            customArtAssetInfo = picked.customImage ?? (picked.image == null ? null : BackgroundOf(picked.image)),
        };
    }
}
