namespace Velmora;

/// <summary>Where creating a game started. Sent to the server.</summary>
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
