namespace Velmora;

/// <summary>The options of games that offer their ground and, beside it, four signs that change nothing yet.</summary>
public abstract class ShapeModPanelBuilder<TConfig, TInterface> : ModPanelBuilder<TConfig, TInterface>
    where TConfig : BaseGameConfig, TInterface, new()
    where TInterface : class, IBackgroundModData
{
    public override Task BuildTabs(ModPanelTabBuilder tabs) =>
        Task.WhenAll(
            BuildGradientTab(tabs, "Background", 0, gradient => _moddedConfig.gradient = gradient),
            BuildObjectTab(tabs, "Shape", 1, ShapeSigns.Keys, _ => { })
        );
}
