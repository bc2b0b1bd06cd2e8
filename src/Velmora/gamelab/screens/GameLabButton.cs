/*
 * Sends a tap to the Game Lab page or to the popup that names the required level, depending on the
 * player's level at that moment, and then reports the tap to analytics in both cases.
 */
namespace Velmora;

/// <summary>Opens the Game Lab, or shows which level unlocks it.</summary>
public sealed class GameLabButton : Component
{
    [Inject]
    private readonly Config _config = null!;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    [Inject]
    private readonly Lazy<DisplayManager> _displayManager = null!;

    [Inject]
    private readonly ClientAnalytics ClientAnalytics = null!;

    /// <summary>
    /// Reaching exactly the required value already unlocks it: with a requirement of 50, 49 is
    /// locked and 50 is not.
    /// </summary>
    public bool GameLabUnlocked => _localUser.iq >= _config.iqToUnlockGameLab;

    protected override void OnCreate() => Node.Get<ClickReaction>()!.Clicked += HandleClick;

    private void HandleClick()
    {
        if (GameLabUnlocked)
            _displayManager.Value.SetRootPanelGeneric<GameLabCreatePanel>();
        else
            _displayManager.Value.OpenPopup<GameLabSplashPopup>();
        ClientAnalytics.SendQuickReactionForceEvent("GameLab", "Button");
    }
}
