using System.Numerics;
using SkiaSharp;

namespace Velmora;

/// <summary>Draws the path of a shot as signs at equal distances, which fade towards the end.</summary>
public abstract class BubbleShooterLineFX : Graphic
{
    private const float Size = 18,
        AtShooter = 60,
        AtEnd = 46,
        Fading = 0.4f;

    private readonly List<Vector2> _positions = [];
    private Sprite? _sign;
    private SpriteImage _image;

    protected BubbleShooterLineFX() => Hits = false;

    internal string Sign
    {
        set => _sign = Sprites.Get(value);
    }

    /// <summary>Positions from the lower left corner of the wall. The list is not copied, so it may change between frames.</summary>
    public virtual IReadOnlyList<Vector2> Waypoints { get; set; } = [];

    // Always draw it, because the path leads anywhere on the screen.
    public override float Overflow => -1;

    protected virtual float DistancePerPoint => 34;

    /// <summary>Distance of a sign from the straight path.</summary>
    /// <param name="distance">Units from the shooter.</param>
    protected virtual float Aside(float distance) => 0;

    public override void Draw(SKCanvas canvas, float width, float height, float alpha)
    {
        if (_sign == null)
            return;
        Refill();
        for (var i = 0; i < _positions.Count; i++)
        {
            var (x, y) = (_positions[i].X, _positions[i].Y);
            var into = new SKRect(x - Size / 2, -y - Size / 2, x + Size / 2, -y + Size / 2);
            _sign.Draw(canvas, into, ref _image, alpha * (1 - Fading * i / _positions.Count), Color);
        }
    }

    private void Refill()
    {
        _positions.Clear();
        var distance = 0f;
        for (var i = 1; i < Waypoints.Count; i++)
        {
            var (from, to) = (Waypoints[i - 1], Waypoints[i]);
            var length = Vector2.Distance(from, to);
            if (length < 1)
                continue;
            var count = (int)MathF.Ceiling(length / DistancePerPoint);
            var step = (to - from) / count;
            var side = new Vector2(-step.Y, step.X) / step.Length();
            for (var j = 1; j <= count; j++)
            {
                distance += step.Length();
                var place = from + step * j;
                // The cell at the end has its own mark.
                if (distance > AtShooter && Vector2.Distance(place, Waypoints[^1]) > AtEnd)
                    _positions.Add(place + side * Aside(distance));
            }
        }
    }
}

public sealed class BubbleShooterLineFX_Simple : BubbleShooterLineFX;

/// <summary>Moves in waves along the path.</summary>
public sealed class BubbleShooterLineFX_Wave : BubbleShooterLineFX
{
    private const float Amplitude = 9,
        WaveLength = 0.035f,
        Speed = -9;

    /// <summary>-1 mirrors the waves.</summary>
    internal int Side { get; set; } = 1;

    protected override float DistancePerPoint => 26;

    protected override float Aside(float distance) =>
        Side * Amplitude * MathF.Sin(distance * WaveLength + (float)App.Clock.RawTime % 1000 * Speed);
}

public sealed class BubbleShooterLineFX_Electric : BubbleShooterLineFX
{
    private const float NoiseHeight = 22,
        NoiseLength = 0.03f,
        Speed = 6;

    protected override float DistancePerPoint => 24;

    protected override float Aside(float distance) =>
        (2 * Noise.At(0.5f, distance * NoiseLength + (float)App.Clock.RawTime % 1000 * Speed) - 1) * NoiseHeight;
}

/// <summary>Several lines on the same path.</summary>
public sealed class BubbleShooterLineFXGroup : BubbleShooterLineFX
{
    internal BubbleShooterLineFX[] _childLines = [];

    public override IReadOnlyList<Vector2> Waypoints
    {
        get => base.Waypoints;
        set
        {
            base.Waypoints = value;
            foreach (var line in _childLines)
                line.Waypoints = value;
        }
    }
}
