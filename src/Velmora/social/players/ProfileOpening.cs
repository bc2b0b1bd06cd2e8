namespace Velmora;

/// <summary>Methods to open a player's profile. Robots get a popup that explains why they have none.</summary>
public static class ProfileOpening
{
    /// <summary>Opens the whole profile.</summary>
    /// <param name="creations">Start with the games that the player has made.</param>
    public static void ShowProfile(this DisplayManager display, IPlayer player, bool creations = false)
    {
        if (player.isBot)
        {
            display.OpenPopup<BotsNoProfilePopup>().Bot = player;
            return;
        }
        var profile = display.PushGeneric<FullPlayerProfilePanel>();
        profile.Player = player;
        if (creations)
            profile.FocusCreations();
    }

    public static void ShowPicture(this DisplayManager display, IPlayer player) => display.OpenPopup<BigPicturePopup>().Player = player;

    /// <summary>Opens the player's card above the page.</summary>
    public static void ShowProfileCard(this DisplayManager display, IPlayer player)
    {
        if (player.isBot)
            display.OpenPopup<BotsNoProfilePopup>().Bot = player;
        else
            display.OpenPopup<PlayerProfilePopup>().Player = player;
    }
}
