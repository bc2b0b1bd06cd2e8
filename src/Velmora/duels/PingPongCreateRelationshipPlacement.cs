namespace Velmora;

/// <summary>Where a duel relationship was started. Sent by name.</summary>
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
