namespace Velmora;

/// <summary>The coloured star on a favourite.</summary>
public enum GameLabFavoriteIcon
{
    Default,
    YellowStar,
    RedStar,
    BlueStar,
    GreenStar,
    PurpleStar,
    OrangeStar,
}

/// <summary>The player's own version of a stock preset. Stored with the game that uses it.</summary>
public sealed class GameLabFavoritePreset
{
    public string? presetName;
    public GameLabFavoriteIcon favoriteBadgeIcon;
    public string? presetJson;
}
