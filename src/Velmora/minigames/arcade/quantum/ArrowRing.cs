using System.Numerics;

namespace Velmora;

/// <summary>Discs around the hero, one for each arrow. After a few hops they begin to circle, faster with each hop.</summary>
public sealed class ArrowRing : Component
{
    public const float Disc = 140;
    private const int Calm = 3;
    private const float Faster = 9,
        Fastest = 90;
    private static readonly Vector2 Radius = new(284, 290);
    private static readonly BoxStyle Plate = Styles.Paper with { Corner = Disc / 2, Lip = 10 };

    private readonly List<Node> _discs = [];

    /// <summary>Angle in degrees, and its change per second.</summary>
    private float _turn,
        _speed;

    public IReadOnlyList<Node> Discs => _discs;

    public static ArrowRing On(Node middle)
    {
        var ring = middle.Add<ArrowRing>();
        for (var i = 0; i < HopField.Arrows; i++)
        {
            var disc = middle.PutMiddle($"Disc {i}", default, Disc);
            disc.AddBox(Plate).Hits = false;
            ring._discs.Add(disc);
        }
        ring.Place();
        return ring;
    }

    /// <param name="hops">Hops that the hero has made.</param>
    public void Go(int hops) => _speed = Math.Clamp((hops + 1 - Calm) * Faster, 0, Fastest);

    public void Stop() => _speed = 0;

    public void Leave()
    {
        foreach (var disc in _discs)
            disc.ScaleTo(0, 0.25f).Ease(Ease.InBack);
    }

    protected override void OnFrame()
    {
        if (_speed == 0)
            return;
        _turn += _speed * App.Clock.Delta;
        Place();
    }

    private void Place()
    {
        for (var i = 0; i < _discs.Count; i++)
        {
            var (sin, cos) = MathF.SinCos(float.DegreesToRadians(90 - _turn - 360f * i / _discs.Count));
            _discs[i].Position = Radius * new Vector2(cos, sin);
        }
    }
}
