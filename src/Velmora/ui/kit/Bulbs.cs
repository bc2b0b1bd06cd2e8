/*
 * Paints light bulbs and builds two displays from them: a progress wire with a state for each
 * bulb, and a running light for loading. Both call Bulbs.Draw for each bulb, which looks up a
 * bitmap by state, current flag, radius and pixel scale and paints it if it is missing or gone.
 * Position and alpha are applied while drawing, so they need no bitmaps of their own. BulbWire
 * stores its states and calls Touch when they change, while BulbRun works out the lit bulb from
 * the clock.
 */
using Engine;
using SkiaSharp;

namespace Velmora;

/// <summary>Draws light bulbs from cached bitmaps: each size and state is painted only once.</summary>
public static class Bulbs
{
    private static readonly SKPaint Blend = new();
    private static readonly Dictionary<(Shapes.Bulb, bool, float Radius, float Scale), CachedBitmap> Pictures = [];

    public static void Draw(SKCanvas canvas, float x, float y, float radius, Shapes.Bulb state, bool current = false, float alpha = 1)
    {
        // Half the side of the bitmap, wide enough for what is painted around the bulb. A radius
        // of 17 gives 45.9, rounded up to 46, so the square is 92 wide.
        var reach = MathF.Ceiling(radius * 2.7f);
        var scale = Renderer.PixelScale;
        // A stored bitmap can be gone by now. It is then painted again and replaces the old entry
        // under the same key.
        if (!Pictures.TryGetValue((state, current, radius, scale), out var painting) || painting.IsGone)
            Pictures[(state, current, radius, scale)] = painting = Painted(state, current, radius, reach, scale);
        Blend.Color = Rgba.White.ToSkColor(alpha);
        canvas.DrawImage(
            painting.Use(),
            new SKRect(x - reach, y - reach, x + reach, y + reach),
            new SKSamplingOptions(SKFilterMode.Linear),
            Blend
        );
    }

    /// <summary>
    /// The bulb's centre is at (reach, reach), the middle of the square, which Draw relies on when
    /// it places the bitmap around x and y.
    /// </summary>
    private static CachedBitmap Painted(Shapes.Bulb state, bool current, float radius, float reach, float scale) =>
        PaintCache.Get(
            (state, current, radius),
            reach * 2,
            reach * 2,
            0,
            scale,
            c => Shapes.DrawBulb(c, reach, reach, radius, state, current)
        );
}

/// <summary>A progress display: light bulbs on a sagging wire, each with its own state.</summary>
public sealed class BulbWire : Graphic
{
    private static readonly SKPaint Wire = new()
    {
        IsAntialias = true,
        IsStroke = true,
        StrokeWidth = 4,
    };
    private readonly List<Shapes.Bulb> _bulbs = [];
    /// <summary>
    /// Additional size of each bulb, 0 at rest. It must stay as long as _bulbs, because Draw reads
    /// both with the same index.
    /// </summary>
    private float[] _growth = [];

    public BulbWire() => Hits = false;

    public float Radius
    {
        get;
        set => Change(ref field, value);
    } = 17;
    public float Sag
    {
        get;
        set => Change(ref field, value);
    } = 24;

    /// <summary>Index of the bulb for the current step; negative for none.</summary>
    public int Current
    {
        get;
        set => Change(ref field, value);
    } = -1;

    /// <summary>
    /// Setting it starts over, even with the same number: all bulbs become unlit and running flares
    /// end. Set it before the states of the bulbs.
    /// </summary>
    public int Count
    {
        get => _bulbs.Count;
        set
        {
            _bulbs.Clear();
            for (var i = 0; i < value; i++)
                _bulbs.Add(Shapes.Bulb.Unlit);
            _growth = new float[value];
            Tweens.Kill(this);
            Touch();
        }
    }

    public Shapes.Bulb this[int index]
    {
        get => _bulbs[index];
        set
        {
            _bulbs[index] = value;
            Touch();
        }
    }

    public override float Overflow => 60;
    protected override bool TellsChanges => true;

    /// <summary>Enlarges a bulb for a moment.</summary>
    public void Flare(int index, float delay = 0)
    {
        const float growth = 0.8f,
            rise = 0.08f,
            fall = 0.35f;
        // The tween keeps this array, so a late callback can't write past the end of a shorter one
        // that Count has created since.
        var bulbs = _growth;
        // Draw adds 1 to the growth, so the bulb swells to 1.8 times its size and then shrinks
        // back to 1.
        Grow(growth, rise).Ease(Ease.OutQuad).Delay(delay).OnEnd(() => Grow(0, fall));

        ValueTween<float> Grow(float goal, float seconds) =>
            TweenExtensions.Value(
                this,
                () => bulbs[index],
                value =>
                {
                    bulbs[index] = value;
                    Touch();
                },
                goal,
                seconds
            );
    }

    /// <summary>Middle of a bulb, measured from the upper left corner.</summary>
    public SKPoint At(int index, float width)
    {
        // Bulbs are in the middle of equal parts: of five on a width of 500, the first is at 50
        // and the third at 250. The product 4 * share * (1 - share) is 0 at the ends and 1 in the
        // middle, so Sag is the depth there.
        var share = (index + 0.5f) / Math.Max(1, _bulbs.Count);
        return new(width * share, 4 * Sag * share * (1 - share) + Radius * 1.4f);
    }

    public override void Draw(SKCanvas canvas, float width, float height, float alpha)
    {
        Wire.Color = Look.Ink.ToSkColor(alpha * 0.9f);
        // The wire begins and ends 25 outside the node, so its curve is a little wider than the
        // one in At.
        var last = new SKPoint(-25, 0);
        for (var i = 0; i <= 24; i++)
        {
            var share = i / 24f;
            var next = new SKPoint(-25 + (width + 50) * share, 4 * Sag * share * (1 - share));
            canvas.DrawLine(last, next, Wire);
            last = next;
        }
        for (var i = 0; i < _bulbs.Count; i++)
        {
            var at = At(i, width);
            // Scaling the canvas keeps the cached bitmap in use. A changing radius would need a
            // new one for each step of the flare.
            var scale = 1 + _growth[i];
            canvas.Save();
            canvas.Scale(scale, scale, at.X, at.Y);
            Bulbs.Draw(canvas, at.X, at.Y, Radius, _bulbs[i], i == Current, alpha);
            canvas.Restore();
        }
    }
}

/// <summary>A loading sign: light bulbs that light up one after another.</summary>
public sealed class BulbRun : Graphic
{
    private const float Apart = 0.12f;
    private int _count;

    public static BulbRun On(Node parent, int count, float radius = 8)
    {
        var run = parent.Fill("Loading").Add<BulbRun>();
        run._count = count;
        run.Radius = radius;
        run.Hits = false;
        return run;
    }

    public float Radius { get; private set; }

    public override float Overflow => Radius * 3;

    public override void Draw(SkiaSharp.SKCanvas canvas, float width, float height, float alpha)
    {
        var step = Radius * 3.4f;
        // Two steps more than there are bulbs, so the light pauses between rounds. With five bulbs
        // a round has seven steps, or 0.84 seconds, and none is lit in the last two.
        var phase = App.Clock.RawTime / Apart % (_count + 2);
        for (var i = 0; i < _count; i++)
        {
            Bulbs.Draw(
                canvas,
                width / 2 + (i - (_count - 1) / 2f) * step,
                height / 2,
                Radius,
                (int)phase == i ? Shapes.Bulb.Warm : Shapes.Bulb.Unlit,
                alpha: alpha
            );
        }
    }
}
