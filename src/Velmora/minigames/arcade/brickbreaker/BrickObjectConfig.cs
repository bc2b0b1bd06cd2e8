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

/// <summary>Directions of the released balls: straight to the sides, or diagonally up and down.</summary>
public enum BallDirection
{
    HorizontalAxis = 0,
    AllAxis = 1,
}

/// <summary>Settings that all bricks of a level share.</summary>
public class BrickObjectConfig : MinigameAssetConfig, IArtInfoContainer
{
    /// <summary>Centre of the brick, from the lower left corner of the field.</summary>
    public Vector2 localPosition;
    public Vector2 sizeDelta;
    public int hitBreakCount = 1;
    public bool flipX;
    public bool flipY;
    public ConfigurableMinigameAssetInfo? artAssetInfo;

    /// <summary>Size in cells, for the editor.</summary>
    public int xCount;
    public int yCount;

    /// <summary>Whether players may put their own picture on it.</summary>
    public bool canAddImage;

    [DefaultModSoundValue("SFX_DefaultBrick_Ping_01")]
    public ModSound defaultBrickSound = new("SFX_DefaultBrick_Ping_01");

    [DefaultModSoundValue("SFX_UnbreakableBrick_01")]
    public ModSound unbreakableBrickSound = new("SFX_UnbreakableBrick_01");

    [DefaultModSoundValue("SFX_BrickCrack_01")]
    public ModSound crackedStagesSound = new("SFX_BrickCrack_01");

    [DefaultModSoundValue("SFX_SpecialBrick_Positive_01")]
    public ModSound droppableCollectSound = new("SFX_SpecialBrick_Positive_01");

    /// <summary>Whether the brick has a valid size and a position in the field, where a ball can hit it.</summary>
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

    /// <summary>Limits the brick to whole cells within the field. The editor loops over all cells of a brick.</summary>
    internal void KeepToCells()
    {
        (xCount, yCount) = (Math.Clamp(xCount, 1, BrickBreakerTemplate.Columns), Math.Clamp(yCount, 1, BrickBreakerTemplate.Rows));
        sizeDelta = BrickBreakerTemplate.Cell * new Vector2(xCount, yCount);
        localPosition = Vector2.Clamp(localPosition, default, new(BrickBreakerTemplate.Width, BrickBreakerTemplate.Height));
    }

    /// <summary>Cells that the brick covers if its centre is at this position.</summary>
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
