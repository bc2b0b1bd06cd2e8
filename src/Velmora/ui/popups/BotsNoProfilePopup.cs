/*
 * Tells the player that a bot has no profile page; setting Bot puts its portrait and name over the
 * defaults.
 */
namespace Velmora;

/// <summary>Explains that bots have no profile.</summary>
[Screen("Popups")]
public sealed class BotsNoProfilePopup : AFeatureUnavailablePopup
{
    public IPlayer Bot
    {
        set => Show(value);
    }

    [Template]
    private static Node Build() =>
        Build<BotsNoProfilePopup>("avatars/robot-1001", "Beep", "I'm a robot. There is nothing more to know about me.", "Got it");
}
