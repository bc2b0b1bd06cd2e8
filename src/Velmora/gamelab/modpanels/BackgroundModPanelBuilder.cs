namespace Velmora;

/// <summary>
/// The background of the board. It is already shown before the game begins. Games without other options declare: <c>public interface
/// IModData : IBackgroundModData, IGameOptions;</c>
/// </summary>
public interface IBackgroundModData
{
    /// <summary>
    /// The colors of the board. Most games have them in their record, under <c>gameConfigs</c>, which overrides the value in the class.
    /// </summary>
    Gradient gradient { get; set; }
}

/// <summary>For games whose background can also be a picture, which covers the gradient.</summary>
public interface IPictureGround : IBackgroundModData
{
    ConfigurableMinigameAssetInfo? backgroundInfo { get; set; }
}

/// <summary>The configuration of question games whose background can be changed.</summary>
public class GroundGameConfig : LegacyGameConfig, IBackgroundModData
{
    public Gradient gradient { get; set; } = GameBoard.Numbers;

    public override void Clamp()
    {
        questions = Math.Max(questions, 1);
        base.Clamp();
    }
}

/// <summary>The options of games whose background can be changed.</summary>
public abstract class BackgroundModPanelBuilder<TConfig, TInterface> : ModPanelBuilder<TConfig, TInterface>
    where TConfig : BaseGameConfig, TInterface, new()
    where TInterface : class, IBackgroundModData, IGameOptions
{
    public override Task BuildTabs(ModPanelTabBuilder tabBuilder) =>
        BuildGradientTab(tabBuilder, "Background", 0, gradient => _moddedConfig.gradient = gradient);
}
