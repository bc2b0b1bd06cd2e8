namespace Velmora;

/// <summary>The screen or button where a duel was started. Sent by name.</summary>
public enum PingPongCreateRelationshipPlacement
{
    Unknown,
    EditorDebug,
    BasicProfilePlay,
    FullProfilePlay,
    ChatPlay,
    SmartMatch,
    CarouselRandom,
    CarouselSuggested,
    CarouselFavorite,
    FTUE,
    GameLab,
    GameSummaryNew,
    GameSummaryPlayTurn,
    BrowsePlayersFavorite,
    BrowsePlayersPlay,
    Tournament,
    RelationshipList,
    HomeScreenRandom,
    GameFirstSuggestions,
}
