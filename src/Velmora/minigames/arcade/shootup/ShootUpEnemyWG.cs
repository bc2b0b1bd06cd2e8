using System.Numerics;

namespace Velmora;

/// <summary>A bullet of the cannon or of a target.</summary>
public sealed class ShootUpBullet : Component
{
    internal SpritePicture image = null!;
}

/// <summary>One target of a fleet.</summary>
public sealed class ShootUpEnemyWG : Component
{
    private const float ShootingTime = 0.4f;

    private string _kind = "";

    internal SpritePicture image = null!,
        explosion = null!;
    internal Rgba originalColor = Rgba.White;

    /// <summary>Radius in units within which something touches the target.</summary>
    public int size = 50;

    public bool exploding { get; private set; }

    /// <summary>Alive and counted. The next fleet comes when no target is active.</summary>
    public bool active { get; internal set; }

    /// <summary>Distance from its position in the fleet.</summary>
    internal Vector2 Dived { get; private set; }

    /// <summary>Moves the target out of the fleet, with its mouth open.</summary>
    internal void Dive(Vector2 offset)
    {
        if (Dived == default)
            image.Key = $"shootup/enemy-{_kind}-shoot";
        Dived += offset;
    }

    /// <param name="kind">Kind of target, which selects the picture.</param>
    internal void Prepare(string name, string kind)
    {
        (Node.Name, _kind, image.Key) = (name, kind, $"shootup/enemy-{kind}");
        Tweens.KillAll(Node);
        Tweens.KillAll(image.Node);
        Tweens.KillAll(explosion.Node);
        (active, Node.On, image.Node.On, explosion.Node.On) = (true, true, true, false);
        (image.Node.Scale, image.Color, exploding, Dived) = (Vector2.One, originalColor, false, default);
    }

    /// <param name="point">Position in the world.</param>
    /// <param name="around">Radius of the other object.</param>
    internal bool Collide(Vector2 point, float around = 0) => active && !exploding && Node.ToLocal(point).Length() < size + around;

    /// <summary>Opens the mouth for a moment.</summary>
    internal void Shoot()
    {
        image.Key = $"shootup/enemy-{_kind}-shoot";
        TweenExtensions
            .Value(Node, () => 0f, _ => { }, 1, ShootingTime)
            .OnEnd(() =>
            {
                if (!exploding && Dived == default)
                    image.Key = $"shootup/enemy-{_kind}";
            });
    }

    internal void Explode()
    {
        if (exploding)
            return;
        exploding = true;
        image.Key = $"shootup/enemy-{_kind}-hit";
        Flash(explosion.Node);
        image.Node.ScaleTo(0, 0.3f).Ease(Ease.InBack);
        image.ColorTo(Rgba.Black.WithAlpha(0), 0.2f).OnEnd(() => image.Node.On = active = false);
    }

    /// <summary>Shows an explosion that grows and shrinks.</summary>
    internal static void Flash(Node burst)
    {
        burst.On = true;
        burst.ScaleTo(1, 0.1f).From(Vector2.Zero).Loops(2, Loop.BackAndForth);
    }
}
