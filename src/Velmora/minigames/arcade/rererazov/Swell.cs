using System.Numerics;

namespace Velmora;

/// <summary>
/// The water moves it a little, up and down and from side to side. It must fill its parent: what swims into that meets it where
/// it rests.
/// </summary>
public sealed class Swell : Component
{
    /// <summary>Units.</summary>
    private const float Lift = 7;

    private float _phase;

    /// <summary>Degrees.</summary>
    public float Turn { get; set; } = 2.5f;

    public float Seconds { get; set; } = 3;

    /// <summary>It grows from the middle of its lower edge.</summary>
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
