namespace Velmora;

/// <summary>Which list of players <see cref="ISocial.GetSocialList"/> fetches. Sent by name.</summary>
public enum FollowListType
{
    FOLLOWERS,
    FOLLOWING,
}

/// <summary>Followed, recently viewed and blocked players, and the links that invite friends.</summary>
public interface ISocial : IRLConfig
{
    event Action OnFavoritesUpdated;
    event Action OnRecentlyViewedUpdated;

    /// <summary>Ids of the players that the local player follows, newest first.</summary>
    List<string> playerFavorites { get; }

    /// <summary>Ids of the players viewed since the start, most recent first.</summary>
    List<string> playerRecentlyViewed { get; }
    bool hasFavorites { get; }

    /// <summary>The link that invites a friend.</summary>
    string link { get; }

    /// <summary>The link that opened the app, until it is used; null when there is none.</summary>
    LoginContext? LoginContext { get; }

    /// <summary>Whether the local player follows this player. A follow that is not answered yet already counts.</summary>
    bool IsFollowed(string id);

    void SetInviteLink(string link);

    /// <summary>Shares a game; null shares the app.</summary>
    void SendInviteExternal(MinigameDetails? gameDetails);
    void AddMinigameShareLink(string link);
    Task<string?> GetMinigameShareLink(string minigameKey);

    /// <param name="contextJSON">The link's parameters as JSON, with the names of <see cref="Velmora.LoginContext"/>.</param>
    /// <param name="fromLink">The link was opened just now. False when it was stored before a restart.</param>
    void SetLoginContext(string contextJSON, bool fromLink);
    void ClearLoginContext(LoginContextField fields);

    /// <summary>Player ids; null when the request failed.</summary>
    Task<List<string>?> GetSocialList(string targetPlayerId, FollowListType listType);

    void AddFavoritePlayerId(string id);

    /// <param name="favoritesList">A JSON array of player ids.</param>
    void SetLocalFavorites(string favoritesList);
    void AddRecentlyViewedPlayerId(string id);
    void RemoveFavoritePlayerId(string id);

    /// <summary>Ids of the blocked players; null when the request failed.</summary>
    Task<List<string>?> GetBlockList();

    /// <param name="explanation">What the player complains about, for the moderator.</param>
    /// <returns>True when the player is blocked now.</returns>
    Task<bool> BlockPlayer(string playerId, bool reportAbuse, string explanation, Action<Error>? whyNot = null);
    Task<bool> UnblockPlayer(string playerId, Action<Error>? whyNot = null);
}
