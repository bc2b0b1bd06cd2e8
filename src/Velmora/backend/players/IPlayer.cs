using SkiaSharp;

namespace Velmora;

/// <summary>The public profile of a player.</summary>
public interface IPlayer
{
    string? name { get; set; }
    string? gender { get; set; }
    Gender genderEnum { get; }
    string velmoraID { get; set; }
    bool isFavorite { get; }

    /// <summary>The short id by which other players find this one.</summary>
    string? pvpId { get; set; }
    string? unlockedMinigames { get; set; }

    /// <summary>The level, 1 or more.</summary>
    int iq { get; set; }
    string? country { get; set; }
    string countryName { get; }

    /// <summary>The player has uploaded a photo. Stock portraits do not count.</summary>
    bool hasPhoto { get; }
    string? photoUrl { get; set; }
    bool isOnline { get; }
    int newMessageCount { get; set; }
    bool chatBlocked { get; set; }
    bool chatBanned { get; set; }
    int xp { get; }
    int wins { get; }
    int gamesCount { get; }
    int leaguesDivision { get; set; }

    /// <summary>For example "Blue F." for Blue Fox. A player without a name has a guest number.</summary>
    string shortenedName { get; }
    List<AchievementManager.AchievementProgress> achievements { get; set; }
    TimedInt? tournaments { get; set; }
    TimedMinigameStats basicMinigameStats { get; set; }
    DetailedMinigameStats detailedMinigameStats { get; set; }
    Wardrobe? wardrobe { get; set; }
    bool isLocalPlayer { get; }
    int followers { get; set; }
    int following { get; set; }
    List<string> publishedGameIds { get; }
    bool hasPingPongRelationship { get; set; }

    /// <summary>Number of duels that wait for the signed-in player.</summary>
    int activePingPongRelationships { get; }
    bool isBot { get; }

    /// <summary>The player is known to have deleted the account.</summary>
    bool hasLeft { get; }

    /// <summary>Content key of the drawing that is shown while there is no photo.</summary>
    string portrait { get; }

    /// <summary>Loads the photo. Return it with <see cref="ReleaseProfilePicture"/>. Null if the player only has a portrait.</summary>
    /// <param name="owner">The object that shows the photo.</param>
    /// <param name="width">Pixels.</param>
    Task<SKImage?> GetProfilePicture(object owner, int width);
    void ReleaseProfilePicture(SKImage texture, object owner);

    List<string> favMinigames();
    void ComputeIQ(int newXP);
    bool IsChatGeneralBlocked { get; }

    /// <summary>Requests a new profile if this one is old. The task also ends if the request fails.</summary>
    Task<IPlayer> RefreshPlayer(bool requireFullProfile);
    void UpdateWithProfileResponse(RLData record, Action? updateHandler);
}
