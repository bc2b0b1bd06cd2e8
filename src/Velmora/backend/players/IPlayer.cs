using SkiaSharp;

namespace Velmora;

/// <summary>The public profile of one player, as every screen sees it.</summary>
public interface IPlayer
{
    string? name { get; set; }
    string? gender { get; set; }
    Gender genderEnum { get; }
    string velmoraID { get; set; }
    bool isFavorite { get; }

    /// <summary>The short id that other players type to find this one.</summary>
    string? pvpId { get; set; }
    string? unlockedMinigames { get; set; }

    /// <summary>The level, 1 or more.</summary>
    int iq { get; set; }
    string? country { get; set; }
    string countryName { get; }

    /// <summary>A photo of the player's own; stock pictures do not count.</summary>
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

    /// <summary>"Blue F." for Blue Fox; a guest's number for a player without a name.</summary>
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

    /// <summary>Duels in which the signed-in player has something to do.</summary>
    int activePingPongRelationships { get; }
    bool isBot { get; }

    /// <summary>Has deleted the account, as far as is known here.</summary>
    bool hasLeft { get; }

    /// <summary>The drawing that stands for the player while there is no photo to show.</summary>
    string portrait { get; }

    /// <summary>The photo, to be given back with <see cref="ReleaseProfilePicture"/>; none when the portrait is all there is.</summary>
    /// <param name="owner">Whoever shows it.</param>
    /// <param name="width">In pixels.</param>
    Task<SKImage?> GetProfilePicture(object owner, int width);
    void ReleaseProfilePicture(SKImage texture, object owner);

    List<string> favMinigames();
    void ComputeIQ(int newXP);
    bool IsChatGeneralBlocked { get; }

    /// <summary>Asks for a fresh profile when this one is old; done when it has arrived, or will not.</summary>
    Task<IPlayer> RefreshPlayer(bool requireFullProfile);
    void UpdateWithProfileResponse(RLData record, Action? updateHandler);
}
