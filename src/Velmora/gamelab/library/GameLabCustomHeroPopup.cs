namespace Velmora;

/// <summary>Cuts one of the player's pictures into a shape.</summary>
[Screen("Popups")]
public sealed class GameLabCustomHeroPopup : Popup
{
    /// <param name="currentInfo">The picture to begin with.</param>
    /// <param name="customShapes">To choose from; none keeps the present one.</param>
    /// <param name="customHeroCallback">Gets the picture when the player has chosen one.</param>
    public void Setup(
        ConfigurableMinigameAssetInfo? currentInfo,
        IReadOnlyList<ConfigurableMinigameAssetPreset>? customShapes,
        Action<ConfigurableMinigameAssetInfo> customHeroCallback
    ) { }
}
