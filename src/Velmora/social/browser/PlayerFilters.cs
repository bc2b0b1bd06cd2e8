/*
 * Holds the switches that CommunityFiltersPopup sets and tests players for BrowserPanel: a switch
 * that is off lets everyone pass, and a player must meet all that are on.
 */
namespace Velmora;

/// <summary>The filter of the player browser.</summary>
public sealed class PlayerFilters(ILocalUser localUser)
{
    public bool isOnline,
        hasPhoto,
        isFemale,
        isMale,
        isMyCountry;

    public bool AnyFiltersOn => isOnline || hasPhoto || isFemale || isMale || isMyCountry;

    public bool DoesPlayerPassFilters(IPlayer player) =>
        (!hasPhoto || player.hasPhoto)
        && (!isMyCountry || player.country == localUser.country)
        && (!isMale || player.genderEnum == Gender.Male)
        && (!isFemale || player.genderEnum == Gender.Female)
        && (!isOnline || player.isOnline);
}
