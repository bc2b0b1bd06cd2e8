/*
 * Opens a popup if the player is a bot, and otherwise pushes the full profile panel.
 */
namespace Velmora;

/// <summary>A tap on somebody's face.</summary>
public static class ProfileOpening
{
    public static void ShowProfile(this DisplayManager display, IPlayer player)
    {
        if (player.isBot) display.OpenPopup<BotsNoProfilePopup>().Bot = player;
        else display.PushGeneric<FullPlayerProfilePanel>().Player = player;
    }
}
