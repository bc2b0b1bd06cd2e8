using System.Numerics;

namespace Velmora;

/// <summary>Points at the position of a bubble. They come in dozens, so they are small and short.</summary>
public sealed class BubbleShooterPointsVfx : WorldPointsVfx
{
    public const string TemplateKey = "Injected/Effects/BubblePoints";

    private const float Rise = 25,
        Time = 0.9f,
        Worthwhile = 500;

    private float _rise;

    protected override float AnimationDistance => _rise;
    protected override float Size => Points >= Worthwhile ? 0.62f : 0.46f;

    protected override float FreeHead => 120;

    [Template(TemplateKey)]
    private static Node Build() => Build<BubbleShooterPointsVfx>(chips: false);

    public void Show(int points, Vector2 worldPosition, Camera gameCamera, bool animUp)
    {
        _rise = animUp ? Rise : 0;
        SetPlace(worldPosition, gameCamera);
        SetAnimationDuration(Time).SetPointsValue(points).Animate();
    }
}
