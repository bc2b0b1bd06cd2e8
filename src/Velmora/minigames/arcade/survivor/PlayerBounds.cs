using System.Numerics;

namespace Velmora;

/// <summary>
/// Limits of the level, around the middle of the world. The hero stays inside, bullets end at the edge of the view, and hazards come from outside.
/// </summary>
public static class PlayerBounds
{
    /// <summary>Distance that the hero keeps from the edge.</summary>
    private const float _baseSpriteSize = 64;

    private const float _gameObjectSize = 100;

    public static readonly Area Box = new(-850, -1200, 1700, 2400);

    /// <summary>
    /// Area that the camera may show. It is higher than the level, so that neither the score nor the thumb hides the hero.
    /// </summary>
    public static readonly Area View = new(-850, -1500, 1700, 2810);

    /// <summary>Distance from the view at which hazards appear.</summary>
    public const float SpawnOffset = _gameObjectSize / 2;

    public static Vector2 Clamp(Vector2 position)
    {
        var max = Box.Size / 2 - new Vector2(_baseSpriteSize);
        return Vector2.Clamp(position, -max, max);
    }
}
