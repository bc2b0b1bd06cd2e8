using System.Numerics;
using SkiaSharp;

namespace Velmora;

/// <summary>Throws coloured chips out of something. Its chance is its own and never touches the round's.</summary>
public sealed class ParticlesBurst : Component
{
    public static readonly Rgba[] Party = [Look.Gold, Look.Coral, Look.Mint, Look.Sky, Look.Violet, Look.Cream, "#FF9AC8"];

    private readonly VelmoraRandom _random = new();

    [Inject(Optional = true)] private readonly ISoundManager? _sounds = null;

    public IReadOnlyList<Rgba> particleColors { get; set; } = Party;

    /// <summary>Key of the sound that goes with it.</summary>
    public string? particleSFX { get; set; }

    /// <summary>The chips start at the rim of the source, so that what stands on it can still be read.</summary>
    /// <param name="parentedToSource">The chips move along with the source; otherwise they stay where it was.</param>
    public void AnimateParticleFX(Node source, float delay, float duration, float radius, bool parentedToSource)
    {
        var node = new Node("Burst", parentedToSource ? source : Node);
        node.Box.Size = new(2 * radius);
        if (!parentedToSource) node.WorldPosition = source.ToWorld(source.Box.Area.Center);
        node.Add<LayoutElement>().Ignore = true;
        node.Add<Chips>().Fly(_random, particleColors, new Vector2(source.Box.Area.Width, source.Box.Area.Height) / 2, radius, delay, duration);
        if (particleSFX is { } sound) _sounds?.PlayOneShot(sound);
    }

    /// <summary>All chips of one burst, drawn by one graphic.</summary>
    private sealed class Chips : Graphic
    {
        private const int Count = 20;
        private const float Grown = 0.3f;
        private static readonly SKPaint Paint = new() { IsAntialias = true };

        private readonly (SKColor Color, Vector2 Start, Vector2 Way, float Turn, float Size)[] _chips = new (SKColor, Vector2, Vector2, float, float)[Count];
        private float _time;

        public Chips() => Hits = false;

        public override float Overflow => 40;

        public void Fly(VelmoraRandom random, IReadOnlyList<Rgba> colors, Vector2 rim, float radius, float delay, float duration)
        {
            for (var i = 0; i < Count; i++)
            {
                float turn = random.Range(0, 90);
                var color = random.GetRandomFromList(colors).ToSkColor();
                var way = random.Range(radius / 2, radius);
                var (sin, cos) = MathF.SinCos(random.Range(0, 360));
                _chips[i] = (color, new Vector2(cos, sin) * rim, new Vector2(cos, sin) * way, turn, random.Range(0.1f, 1f));
            }
            TweenExtensions.Value(this, () => _time, time => _time = time, 1, duration)
                .Ease(Ease.Linear).Delay(delay).OnEnd(Node.Destroy);
        }

        public override void Draw(SKCanvas canvas, float width, float height, float alpha)
        {
            if (_time <= 0) return;
            var way = Ease.OutQuad.At(_time);
            var grown = _time < Grown ? Ease.OutQuad.At(_time / Grown) : 1 - Ease.InOutSine.At((_time - Grown) / (1 - Grown));
            foreach (var (color, start, goal, turn, size) in _chips)
            {
                Paint.Color = color.WithAlpha((byte)(255 * alpha));
                canvas.Save();
                var place = start + goal * way;
                canvas.Translate(width / 2 + place.X, height / 2 - place.Y);
                canvas.RotateDegrees(turn);
                canvas.Scale(size * grown);
                canvas.DrawRoundRect(-26, -16, 52, 32, 10, 10, Paint);
                canvas.Restore();
            }
        }
    }
}
