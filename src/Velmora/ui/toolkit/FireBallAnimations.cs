/*
 * Runs a looping effect while the node is shown. OnShow starts both lights and the Trail
 * coroutine, which calls Flame for each new flame. The tweens carry this component as their id, so
 * that OnHide can stop them together before it removes the remaining flames.
 */
using System.Numerics;

namespace Velmora;

/// <summary>Animates a drawn fireball: two lights circle around it, and flames rise behind it.</summary>
public sealed class FireBallAnimations : Component
{
    private const int Flames = 5;
    private const float Orbit = 2,
        FlameEvery = 0.5f,
        TrailEvery = 3,
        FlameTime = 0.3f,
        FlameHeight = 3;

    /// <summary>The flames start within the width of this node.</summary>
    public Node MainShape { get; set; } = null!;
    public Node? FirstCircle { get; set; }
    public Node? SecondCircle { get; set; }

    /// <summary>The flame that is copied for each new one. The original is hidden.</summary>
    public Node TrailShape { get; set; } = null!;
    public Node TrailParticlesParent { get; set; } = null!;

    protected override void OnShow()
    {
        Circle(FirstCircle);
        Circle(SecondCircle);
        Run(Trail());
    }

    protected override void OnHide()
    {
        Tweens.KillId(this);
        // Iterates over a copy, because destroying a flame may change the list of children.
        foreach (var flame in TrailParticlesParent.Children.ToArray())
        {
            if (flame != TrailShape)
                flame.Destroy();
        }
    }

    private void Circle(Node? circle)
    {
        if (circle == null)
            return;
        (circle.Position, circle.Scale) = (default, Vector2.One);
        // One loop takes three seconds: from the centre to (2, 2), on to (-2, -2), and back to
        // where the next loop starts.
        new Sequence(circle)
            .Append(circle.MoveTo(new(Orbit), 1))
            .Join(circle.PunchScale(Orbit, 2, 0, 0.5f))
            .Append(circle.MoveTo(new(-Orbit), 1))
            .Append(circle.MoveTo(default, 1))
            .Loops(-1)
            .Id(this);
    }

    private IEnumerator<Wait> Trail()
    {
        while (true)
        {
            for (var i = 0; i < Flames; i++)
            {
                Flame();
                yield return Wait.Seconds(FlameEvery);
            }
            // Five flames take 5 * 0.5 = 2.5 seconds, so 0.5 is left of the 3. TrailEvery must not
            // be less than that product.
            yield return Wait.Seconds(TrailEvery - Flames * FlameEvery);
        }
    }

    private void Flame()
    {
        var flame = TrailShape.Clone(TrailParticlesParent);
        flame.On = true;
        flame.Scale = new(1, 0);
        flame.Position = new((Random.Shared.NextSingle() - 0.5f) * MainShape.Box.Width, 0);
        new Sequence(flame)
            .Append(flame.ScaleTo(new Vector2(1, FlameHeight), FlameTime))
            .Append(flame.ScaleTo(new Vector2(1, 0), FlameTime).Ease(Ease.InOutSine))
            .Id(this);
        // Rises for 2 * 0.3 = 0.6 seconds, as long as the flame grows and shrinks, so it is
        // destroyed when its height is back at 0.
        flame.MoveYTo(Random.Shared.Next(40, 70), 2 * FlameTime).Id(this).OnEnd(flame.Destroy);
    }
}
