namespace Velmora;

public static class CanvasGroupExtensions
{
    /// <summary>Fades the group. Without an easing, the default one is used.</summary>
    public static Tween Fade(this OpacityGroup group, float target, float duration, Ease ease = default, float delay = 0) =>
        group.FadeTo(target, duration).Ease(ease).Delay(MathF.Max(delay, 0));

    /// <summary>Fades the group in from invisible, even if it is already visible.</summary>
    public static Tween FadeIn(this OpacityGroup group, float duration, Ease ease = default, float delay = 0)
    {
        group.Alpha = 0;
        return group.Fade(1, duration, ease, delay);
    }

    public static Tween FadeOut(this OpacityGroup group, float duration, Ease ease = default, float delay = 0) =>
        group.Fade(0, duration, ease, delay);
}
