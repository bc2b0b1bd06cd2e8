namespace Velmora;

/// <summary>For games that offer nothing but their ground: <c>public interface IModData : IBackgroundModData;</c></summary>
public interface IBackgroundModData
{
    Gradient gradient { get; set; }
}

/// <summary>The options of those games.</summary>
public abstract class BackgroundModPanelBuilder<TConfig, TInterface> : ModPanelBuilder<TConfig, TInterface>
    where TConfig : BaseGameConfig, TInterface, new()
    where TInterface : class, IBackgroundModData
{
    public override Task BuildTabs(ModPanelTabBuilder tabBuilder) =>
        BuildGradientTab(tabBuilder, "Background", 0, gradient => _moddedConfig.gradient = gradient);
}
