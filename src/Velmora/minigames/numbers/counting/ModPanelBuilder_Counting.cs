/*
 * Builds the option tabs for the counting game, which write the player's choices into the modded
 * config. The background tabs get a delegate, so they read _moddedConfig when they call it.
 */
namespace Velmora;

/// <summary>Options for the things to count and the background.</summary>
public sealed class ModPanelBuilder_Counting : ModPanelBuilder<MG_Counting.CountingConfig, MG_Counting.IModData>
{
    /// <summary>
    /// The first four keys are templates of CountingTemplate. The critter presets follow in their
    /// own order.
    /// </summary>
    private static readonly string[] _objectKeys =
    [
        "Kawaii_sheep001",
        "Kawaii_sheep002",
        "Kawaii_sheep003",
        "Kawaii_sheep004",
        .. new Critters().Presets.Select(preset => preset.key).Where(key => key != "Critter_Sheep"),
    ];

    public override Task BuildTabs(ModPanelTabBuilder tabBuilder) =>
        Task.WhenAll(
            BuildObjectTab(
                tabBuilder,
                "Object",
                0,
                _objectKeys,
                shape => _moddedConfig.shapeInfo = shape,
                ownPictures: true,
                present: _moddedConfig.shapeInfo
            ),
            BuildGroundTabs(tabBuilder, "Background", 1, () => _moddedConfig)
        );
}
