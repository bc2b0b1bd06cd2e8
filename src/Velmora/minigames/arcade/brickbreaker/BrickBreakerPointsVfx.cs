using System.Numerics;

namespace Velmora;

/// <summary>Points at the position of a brick: gold for gains, coral for losses.</summary>
public sealed class BrickBreakerPointsVfx : WorldPointsVfx
{
    public const string TemplateKey = "Injected/Effects/BrickPoints";

    private const float TimeOfMany = 0.7f;

    protected override float AnimationDistance => 25;

    protected override float Size => IsOneOfMany ? 0.42f : 0.72f;

    /// <summary>Keeps points between the poles.</summary>
    protected override float Margin => 52;

    protected override float FreeHead => 120;

    /// <summary>Small and short, because many points in a row would cover the bricks.</summary>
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

    /// <summary>Shows a loss, also if it is 0 points.</summary>
    public BrickBreakerPointsVfx SetAsNegativePoints(bool isNegative)
    {
        SetColor(isNegative ? Look.Well : Look.Ink);
        return this;
    }
}
