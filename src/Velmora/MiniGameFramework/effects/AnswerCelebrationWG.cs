/*
 * Pops up a check mark on a painted flower, together with a burst of particles. New builds it
 * hidden, and Animate may be called again at any time, since it first cancels what an earlier run
 * left behind. Unless the mark is to stay, Animate also schedules Hide, which shrinks the flower
 * and then turns it off. The nested Flower paints the petals.
 */
using Material.Icons;

namespace Velmora;

/// <summary>The large check mark after a solved game.</summary>
public sealed class AnswerCelebrationWG : Component
{
    private const float Side = 300,
        Stay = 0.9f;
    private Node _checkMarkFlowerTF = null!;
    private ParticlesBurst _particlesBurst = null!;

    /// <summary>Adds a hidden check mark to the middle of the parent.</summary>
    public static AnswerCelebrationWG New(Node parent)
    {
        var node = new Node("Celebration", parent);
        node.Box.Size = new(Side);
        var celebration = node.Add<AnswerCelebrationWG>();
        celebration._particlesBurst = node.Add<ParticlesBurst>();
        var flower = celebration._checkMarkFlowerTF = node.Fill("Flower");
        flower.Fill("Petals").Add<Flower>();
        // Centred: 66 on either side of a sign of 168 gives 300.
        flower.Sign(MaterialIconKind.CheckBold, Look.Ink, Side * 0.22f, Side * 0.22f, Side * 0.56f);
        flower.On = false;
        return celebration;
    }

    /// <param name="stays">Keeps the check mark visible. Use this only if it covers nothing important.</param>
    public void Animate(float delay, bool stays = false)
    {
        // A shrink still running from Hide would work against the new growth and turn the flower
        // off at its end.
        Tweens.KillAll(_checkMarkFlowerTF);
        // An earlier call's pending Hide would end this run too soon, or remove a mark that should
        // stay.
        CancelCalls(Hide);
        // With a delay of 0.5, Hide runs after 1.4 seconds. The growth ends at 0.7, so the mark
        // stands at full size for 0.7 seconds.
        if (!stays)
            CallLater(Hide, delay + Stay);
        _checkMarkFlowerTF.On = true;
        _checkMarkFlowerTF.ScaleTo(1, 0.2f).From(default).Ease(Ease.OutBack).Delay(delay);
        _checkMarkFlowerTF.SpinTo(0, 0.2f).From(-90).Ease(Ease.OutBack).Delay(delay);
        _particlesBurst.AnimateParticleFX(Node, delay, 0.3f, 300, true);
    }

    public void Hide()
    {
        // Does nothing if the flower is already off. It is turned off only after the shrink, which
        // would otherwise not be seen.
        if (_checkMarkFlowerTF.On)
            _checkMarkFlowerTF.ScaleTo(0, 0.15f).Ease(Ease.InBack).OnEnd(() => _checkMarkFlowerTF.On = false);
    }

    private sealed class Flower : PaintedGraphic
    {
        private const int Petals = 10;

        public Flower() => Hits = false;

        /// <summary>
        /// Hides the Look class inside this type, which is why Paint writes Velmora.Look for the
        /// colours.
        /// </summary>
        protected override object Look => typeof(Flower);
        /// <summary>
        /// Room for what is painted outside the box. At a side of 300, the lowest petals of the
        /// lowered copy end about 5 below it.
        /// </summary>
        public override float Overflow => 30;

        protected override void Paint(SkiaSharp.SKCanvas canvas, float width, float height)
        {
            using var paint = new SkiaSharp.SKPaint { IsAntialias = true };
            // The copy that is 10 lower comes first, so that the second one covers all but its
            // lower rim.
            Draw(Velmora.Look.MintLip, 10);
            Draw(Velmora.Look.Mint, 0);

            void Draw(Rgba color, float down)
            {
                paint.Color = color.ToSkColor();
                for (var i = 0; i < Petals; i++)
                {
                    // Petals are 36 degrees apart, and the first one points to the right.
                    var (sin, cos) = MathF.SinCos(MathF.Tau * i / Petals);
                    canvas.DrawCircle(width / 2 + cos * width * 0.36f, height / 2 + sin * height * 0.36f + down, width * 0.14f, paint);
                }
                // Fills the middle. Its radius of 0.38 reaches just past the petals' centres at
                // 0.36, so no gap remains.
                canvas.DrawCircle(width / 2, height / 2 + down, width * 0.38f, paint);
            }
        }
    }
}
