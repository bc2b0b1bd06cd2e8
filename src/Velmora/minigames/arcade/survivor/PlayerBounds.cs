using System.Numerics;

namespace Velmora;

/// <summary>The level: a box around the middle of the world. The hero stays inside, shots end there, hazards come from outside.</summary>
public static class PlayerBounds
{
    /// <summary>What stands inside keeps this far from the edge.</summary>
    private const float _baseSpriteSize = 64;

    private const float _gameObjectSize = 100;

    public static readonly Area Box = new(-850, -1200, 1700, 2400);

    /// <summary>What the camera may show: more above and below, so that the hero is never hidden by the score or the thumb.</summary>
    public static readonly Area View = new(-850, -1500, 1700, 2810);

    /// <summary>How far beyond the view a hazard begins.</summary>
    public const float SpawnOffset = _gameObjectSize / 2;

    public static Vector2 Clamp(Vector2 position)
    {
        var most = Box.Size / 2 - new Vector2(_baseSpriteSize);
        return Vector2.Clamp(position, -most, most);
    }
}
