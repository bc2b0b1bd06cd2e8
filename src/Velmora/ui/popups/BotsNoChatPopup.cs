/*
 * Tells the player that bots don't chat; setting Bot swaps the default portrait and title for the
 * bot's own.
 */
namespace Velmora;

/// <summary>Explains that bots don't chat.</summary>
[Screen("Popups")]
public sealed class BotsNoChatPopup : AFeatureUnavailablePopup
{
    public IPlayer Bot
    {
        set => Show(value);
    }

    [Template]
    private static Node Build() =>
        Build<BotsNoChatPopup>("avatars/robot-1000", "Beep", "I'm a robot of few words. Let's play instead.", "Got it");
}
