using System.Numerics;

namespace Velmora;

/// <summary>Points over the place of a brick: gold for gains, coral for losses.</summary>
public sealed class BrickBreakerPointsVfx : WorldPointsVfx
{
    public const string TemplateKey = "Injected/Effects/BrickPoints";

    private const float TimeOfMany = 0.7f;

    protected override float AnimationDistance => 25;

    protected override float Size => IsOneOfMany ? 0.42f : 0.72f;

    /// <summary>Inside the poles.</summary>
    protected override float Margin => 52;

    protected override float FreeHead => 120;

    /// <summary>They come so fast that they would cover the bricks: small and soon gone.</summary>
    public bool IsOneOfMany
    {
        get;
        set
        {
            field = value;
            if (value)
                SetAnimationDuration(TimeOfMany);
        }
    }

    [Template(TemplateKey)]
    private static Node Build() => Build<BrickBreakerPointsVfx>(chips: false);

    public BrickBreakerPointsVfx SetWorldPosition(Vector2 worldPosition, Camera gameCamera)
    {
        SetPlace(worldPosition, gameCamera);
        return this;
    }

    /// <summary>A loss that counts nothing is still one.</summary>
    public BrickBreakerPointsVfx SetAsNegativePoints(bool isNegative)
    {
        SetColor(isNegative ? Look.Well : Look.Ink);
        return this;
    }
}
