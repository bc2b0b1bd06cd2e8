namespace Velmora;

/// <summary>Whose list <see cref="ISocial.GetSocialList"/> brings. Sent by name.</summary>
public enum FollowListType
{
    FOLLOWERS,
    FOLLOWING,
}

/// <summary>Whom the local player follows, has looked at and keeps away; and the links that bring friends here.</summary>
public interface ISocial : IRLConfig
{
    event Action OnFavoritesUpdated;
    event Action OnRecentlyViewedUpdated;

    /// <summary>Ids of the players that the local player follows, newest first.</summary>
    List<string> playerFavorites { get; }

    /// <summary>Ids of the players looked at since the start, the last one first.</summary>
    List<string> playerRecentlyViewed { get; }
    bool hasFavorites { get; }

    /// <summary>Invites a friend.</summary>
    string link { get; }

    /// <summary>The link through which the player arrived, until it is used.</summary>
    LoginContext? LoginContext { get; }

    /// <summary>What was asked for counts at once, before the server has answered.</summary>
    bool IsFollowed(string id);

    void SetInviteLink(string link);

    /// <summary>Shares the game, or the app when there is none.</summary>
    void SendInviteExternal(MinigameDetails? gameDetails);
    void AddMinigameShareLink(string link);
    Task<string?> GetMinigameShareLink(string minigameKey);

    /// <param name="contextJSON">What the link says, by the names of <see cref="Velmora.LoginContext"/>.</param>
    /// <param name="fromLink">It was opened now, and not only kept over a new start.</param>
    void SetLoginContext(string contextJSON, bool fromLink);
    void ClearLoginContext(LoginContextField fields);

    /// <summary>Player ids; none when the server did not say.</summary>
    Task<List<string>?> GetSocialList(string targetPlayerId, FollowListType listType);

    void AddFavoritePlayerId(string id);

    /// <param name="favoritesList">A JSON array of ids.</param>
    void SetLocalFavorites(string favoritesList);
    void AddRecentlyViewedPlayerId(string id);
    void RemoveFavoritePlayerId(string id);

    /// <summary>Ids of the players kept away; none when the server did not say.</summary>
    Task<List<string>?> GetBlockList();

    /// <param name="explanation">What the player complains about, for whoever reads the report.</param>
    /// <returns>Whether the player is blocked now.</returns>
    Task<bool> BlockPlayer(string playerId, bool reportAbuse, string explanation, Action<Error>? whyNot = null);
    Task<bool> UnblockPlayer(string playerId, Action<Error>? whyNot = null);
}
