using System.Numerics;

namespace Velmora;

/// <summary>
/// Moves a node slightly up and down and from side to side, as water does. The node must fill its parent, which keeps still for
/// collisions.
/// </summary>
public sealed class Swell : Component
{
    /// <summary>Units.</summary>
    private const float Lift = 7;

    private float _phase;

    /// <summary>Degrees.</summary>
    public float Turn { get; set; } = 2.5f;

    public float Seconds { get; set; } = 3;

    /// <summary>Sways around the middle of the lower edge, instead of moving up and down.</summary>
    public bool Rooted { get; set; }

    protected override void OnShow() => _phase = Random.Shared.NextSingle() * MathF.Tau;

    protected override void OnLate()
    {
        var wave = (float)(App.Clock.Time / Seconds % 1) * MathF.Tau + _phase;
        Node.Angle = Turn * MathF.Sin(wave + 1);
        if (!Rooted)
        {
            Node.Box.Place = new(0, Lift * MathF.Sin(wave));
            return;
        }
        var (sin, cos) = MathF.SinCos(Node.Angle * MathF.PI / 180);
        Node.Box.Place = new Vector2(-sin, cos - 1) * (Node.Box.CurrentSize.Y / 2);
    }
}
