namespace Velmora;

/// <summary>Where the player started to create a game. Sent to the server.</summary>
public enum GameLabCreateStartLocation
{
    Unknown = 0,
    GameSelectorPanel = 5,
    SeeAllGamesPanel = 10,
    SocialCapsule = 15,
    GameLabCreatePanel = 20,
    CustomGamePopupDuplicate = 25,
    EditorWindowDuplicate = 26,
}
