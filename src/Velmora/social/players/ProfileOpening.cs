namespace Velmora;

/// <summary>Ways to look at a player more closely. Robots have nothing more to show.</summary>
public static class ProfileOpening
{
    /// <summary>The whole profile.</summary>
    /// <param name="creations">Begins with the games the player has made.</param>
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

    /// <summary>The picture alone, large.</summary>
    public static void ShowPicture(this DisplayManager display, IPlayer player) => display.OpenPopup<BigPicturePopup>().Player = player;

    /// <summary>The player's card over the page.</summary>
    public static void ShowProfileCard(this DisplayManager display, IPlayer player)
    {
        if (player.isBot)
            display.OpenPopup<BotsNoProfilePopup>().Bot = player;
        else
            display.OpenPopup<PlayerProfilePopup>().Player = player;
    }
}
