/*
 * Describes easing curves as functions of a share from 0 to 1. Most families define the slow
 * start, and Out and Both derive the other two forms from it. At evaluates the curve and gives a
 * default Ease the OutQuad curve.
 */
namespace Engine;

/// <summary>The curve of a tween between start and end. The default is <see cref="OutQuad"/>.</summary>
public readonly record struct Ease(Func<float, float> Function)
{
    /// <summary>
    /// Static fields are set in textual order, so a curve must stand above those built from it.
    /// Otherwise Out or Both would capture a default Ease with a null Function.
    /// </summary>
    public static readonly Ease Linear = new(t => t);
    public static readonly Ease InSine = new(t => 1 - MathF.Cos(t * MathF.PI / 2)),
        OutSine = Out(InSine),
        InOutSine = Both(InSine);
    public static readonly Ease InQuad = new(t => t * t),
        OutQuad = Out(InQuad),
        InOutQuad = Both(InQuad);
    public static readonly Ease InCubic = new(t => t * t * t),
        OutCubic = Out(InCubic),
        InOutCubic = Both(InCubic);
    public static readonly Ease InQuart = new(t => t * t * t * t),
        OutQuart = Out(InQuart),
        InOutQuart = Both(InQuart);
    public static readonly Ease InQuint = new(t => t * t * t * t * t),
        OutQuint = Out(InQuint),
        InOutQuint = Both(InQuint);
    /// <summary>
    /// The power alone gives about 0.001 at 0, so the start is pinned to 0.
    /// </summary>
    public static readonly Ease InExpo = new(t => t <= 0 ? 0 : MathF.Pow(2, 10 * (t - 1))),
        OutExpo = Out(InExpo),
        InOutExpo = Both(InExpo);
    /// <summary>
    /// Max keeps the root from giving NaN when t lies outside 0 to 1.
    /// </summary>
    public static readonly Ease InCirc = new(t => 1 - MathF.Sqrt(MathF.Max(0, 1 - t * t))),
        OutCirc = Out(InCirc),
        InOutCirc = Both(InCirc);
    public static readonly Ease InBack = Back(1.70158f),
        OutBack = Out(InBack),
        InOutBack = Both(Back(1.70158f * 1.525f));
    /// <summary>
    /// Bounce is written as the Out form. Mirroring it with Out therefore gives the In form.
    /// </summary>
    public static readonly Ease OutBounce = new(Bounce),
        InBounce = Out(OutBounce),
        InOutBounce = Both(InBounce);
    public static readonly Ease InElastic = Elastic(1, 0.3f),
        OutElastic = Out(InElastic),
        InOutElastic = Both(InElastic);

    /// <summary>Moves back by the overshoot before it moves forward. Use <see cref="Out"/> to overshoot at the end.</summary>
    public static Ease Back(float overshoot) => new(t => t * t * ((overshoot + 1) * t - overshoot));

    /// <summary>Swings before it moves. Amplitudes below 1 count as 1.</summary>
    public static Ease Elastic(float amplitude, float period)
    {
        var a = MathF.Max(1, amplitude);
        // Makes the curve meet 1 at the end. With amplitude 1 and period 0.3 the shift is 0.075, a
        // quarter period, where the sine is -1. Asin needs 1 / a to be at most 1, hence the limit
        // above.
        var shift = period / (2 * MathF.PI) * MathF.Asin(1 / a);
        return new(t =>
            t <= 0 ? 0
            : t >= 1 ? 1
            : -a * MathF.Pow(2, 10 * (t - 1)) * MathF.Sin((t - 1 - shift) * 2 * MathF.PI / period)
        );
    }

    /// <summary>
    /// Turns the curve by half a turn: Out(InQuad) at 0.25 is 1 - 0.75² = 0.4375.
    /// </summary>
    public static Ease Out(Ease ease) => new(t => 1 - ease.Function(1 - t));

    /// <summary>
    /// Runs the curve at half size, then its mirror image: Both(InQuad) gives 0.125 at 0.25 and
    /// 0.875 at 0.75.
    /// </summary>
    public static Ease Both(Ease ease) => new(t => t < 0.5f ? ease.Function(2 * t) / 2 : 1 - ease.Function(2 - 2 * t) / 2);

    public float At(float t) => (Function ?? OutQuad.Function)(t);

    private static float Bounce(float t)
    {
        const float n = 7.5625f,
            d = 2.75f;
        if (t < 1 / d)
            return n * t * t;
        // The assignment inside the product runs first, so the second t is already measured from
        // the middle of this bounce.
        if (t < 2 / d)
            return n * (t -= 1.5f / d) * t + 0.75f;
        if (t < 2.5f / d)
            return n * (t -= 2.25f / d) * t + 0.9375f;
        return n * (t -= 2.625f / d) * t + 0.984375f;
    }
}
