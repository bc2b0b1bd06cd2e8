using System.Numerics;
using Newtonsoft.Json;

namespace Velmora;

public enum BubbleObjectType
{
    DefaultBubble = 0,
    FireBubble = 1,
    BombBubble = 2,
    HorizontalBubble = 3,
    RainbowBubble = 4,
    ColorEliminatorBubble = 5,
    ShotsAdderBubble = 6,
    PointsBubble = 7,
    ColorSplashBubble = 8,
    BubblesAdderBubble = 9,
    ShotsStealerBubble = 10,
    MultiColoredBubble = 11,
    ShellBubble = 12,
    ColourSwitchBubble = 13,
}

/// <summary>Settings that all bubbles of a level share.</summary>
public class BubbleObjectConfig : MinigameAssetConfig, IArtInfoContainer
{
    /// <summary>Centre of the bubble, from the lower left corner of the wall.</summary>
    public Vector2 localPosition;

    /// <summary>Art of the bubble, including its colours.</summary>
    public ConfigurableMinigameAssetInfo? artAssetInfo;

    public BubbleObjectType bubbleObjectType;

    /// <summary>Whether it shows the player's own picture.</summary>
    public bool canAddImage;

    [JsonIgnore]
    public ConfigurableMinigameAssetInfo? ArtAssetInfo
    {
        get => artAssetInfo;
        set => artAssetInfo = value;
    }
}

public sealed class BubblePreset : ConfigurableMinigameAssetPreset<BubbleObjectConfig>;
