using System.Numerics;
using Newtonsoft.Json;

namespace Velmora;

public enum BrickObjectType
{
    None = 0,
    BallMultiplier = 1,
    BallHorizontalMultiplier = 2,
    BonusPoints = 3,
    PenaltyPoints = 4,
    FloorShield = 5,
    PaddleShooter = 6,
    FireBall = 7,
    PaddleExpansion = 8,
    PaddleShrink = 9,
    Bomb = 10,
    Wall = 11,
}

/// <summary>Where the balls of a multiplier go: straight to the sides, or aslant up and down.</summary>
public enum BallDirection
{
    HorizontalAxis = 0,
    AllAxis = 1,
}

/// <summary>What every brick of a level has.</summary>
public class BrickObjectConfig : MinigameAssetConfig, IArtInfoContainer
{
    /// <summary>Its middle, from the lower left corner of the field.</summary>
    public Vector2 localPosition;
    public Vector2 sizeDelta;
    public int hitBreakCount = 1;
    public bool flipX;
    public bool flipY;
    public ConfigurableMinigameAssetInfo? artAssetInfo;

    /// <summary>Its size in cells, for the editor.</summary>
    public int xCount;
    public int yCount;

    /// <summary>Players may put a picture of their own on it.</summary>
    public bool canAddImage;

    [DefaultModSoundValue("SFX_DefaultBrick_Ping_01")]
    public ModSound defaultBrickSound = new("SFX_DefaultBrick_Ping_01");

    [DefaultModSoundValue("SFX_UnbreakableBrick_01")]
    public ModSound unbreakableBrickSound = new("SFX_UnbreakableBrick_01");

    [DefaultModSoundValue("SFX_BrickCrack_01")]
    public ModSound crackedStagesSound = new("SFX_BrickCrack_01");

    [DefaultModSoundValue("SFX_SpecialBrick_Positive_01")]
    public ModSound droppableCollectSound = new("SFX_SpecialBrick_Positive_01");

    /// <summary>It has a size, and a place where a ball can meet it.</summary>
    [JsonIgnore]
    public bool IsInField =>
        sizeDelta is { X: > 0 and <= BrickBreakerTemplate.Width, Y: > 0 and <= BrickBreakerTemplate.Height }
        && localPosition is { X: > 0 and < BrickBreakerTemplate.Width, Y: > 0 and < BrickBreakerTemplate.Height };

    [JsonIgnore]
    public ConfigurableMinigameAssetInfo? ArtAssetInfo
    {
        get => artAssetInfo;
        set => artAssetInfo = value;
    }

    /// <summary>
    /// For the editor, which goes through all cells of a brick and shows all bricks at once: whole ones, no more than the field has, and in it.
    /// </summary>
    internal void KeepToCells()
    {
        (xCount, yCount) = (Math.Clamp(xCount, 1, BrickBreakerTemplate.Columns), Math.Clamp(yCount, 1, BrickBreakerTemplate.Rows));
        sizeDelta = BrickBreakerTemplate.Cell * new Vector2(xCount, yCount);
        localPosition = Vector2.Clamp(localPosition, default, new(BrickBreakerTemplate.Width, BrickBreakerTemplate.Height));
    }

    /// <summary>The cells of the field that it touches with its middle there.</summary>
    internal IEnumerable<(int X, int Y)> CellsAt(Vector2 middle)
    {
        var (low, high) = ((middle - sizeDelta / 2) / BrickBreakerTemplate.Cell, (middle + sizeDelta / 2) / BrickBreakerTemplate.Cell);
        for (var x = (int)MathF.Floor(low.X); x < high.X; x++)
        {
            for (var y = (int)MathF.Floor(low.Y); y < high.Y; y++)
                yield return (x, y);
        }
    }
}
