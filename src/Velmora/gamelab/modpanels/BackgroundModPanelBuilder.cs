namespace Velmora;

/// <summary>
/// The board's ground, which has these colors before the game begins. Games that offer nothing else:
/// <c>public interface IModData : IBackgroundModData, IGameOptions;</c>
/// </summary>
public interface IBackgroundModData
{
    /// <summary>
    /// The colors of the board. Most games have them in their record, under <c>gameConfigs</c>, which overrides the value in the class.
    /// </summary>
    Gradient gradient { get; set; }
}

/// <summary>For configurations whose ground may also be a picture, which then covers the gradient.</summary>
public interface IPictureGround : IBackgroundModData
{
    ConfigurableMinigameAssetInfo? backgroundInfo { get; set; }
}

/// <summary>Configuration of the question games among them.</summary>
public class GroundGameConfig : LegacyGameConfig, IBackgroundModData
{
    public Gradient gradient { get; set; } = GameBoard.Numbers;

    public override void Clamp()
    {
        questions = Math.Max(questions, 1);
        base.Clamp();
    }
}

/// <summary>The options of those games.</summary>
public abstract class BackgroundModPanelBuilder<TConfig, TInterface> : ModPanelBuilder<TConfig, TInterface>
    where TConfig : BaseGameConfig, TInterface, new()
    where TInterface : class, IBackgroundModData, IGameOptions
{
    public override Task BuildTabs(ModPanelTabBuilder tabBuilder) =>
        BuildGradientTab(tabBuilder, "Background", 0, gradient => _moddedConfig.gradient = gradient);
}
