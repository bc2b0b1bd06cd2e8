/*
 * Tells the player which level unlocks the chat; Build leaves the message empty, so OnShow writes
 * it from the config each time.
 */
namespace Velmora;

[Screen("Popups")]
public sealed class ChatUnavailablePopup : AFeatureUnavailablePopup
{
    [Inject]
    private readonly Config _config = null!;

    protected override void OnShow()
    {
        _lockedMessage.Text = $"Reach level {_config.iqToUnlockSocialFeatures} to unlock";
        base.OnShow();
    }

    [Template]
    private static Node Build() => Build<ChatUnavailablePopup>("icons/lock", "Chat", "", "Keep playing");
}
