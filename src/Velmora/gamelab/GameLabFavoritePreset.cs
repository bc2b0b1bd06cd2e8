namespace Velmora;

/// <summary>The coloured star that marks a favourite.</summary>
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

/// <summary>A player's own variant of a stock preset, kept with the game that uses it.</summary>
public sealed class GameLabFavoritePreset
{
    public string? presetName;
    public GameLabFavoriteIcon favoriteBadgeIcon;
    public string? presetJson;
}
