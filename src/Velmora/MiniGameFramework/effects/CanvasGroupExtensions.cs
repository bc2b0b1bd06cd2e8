namespace Velmora;

public static class CanvasGroupExtensions
{
    /// <summary>Without an ease the usual one is taken.</summary>
    public static Tween Fade(this OpacityGroup group, float target, float duration, Ease ease = default, float delay = 0) =>
        group.FadeTo(target, duration).Ease(ease).Delay(MathF.Max(delay, 0));

    /// <summary>From nothing, also when the group is visible already.</summary>
    public static Tween FadeIn(this OpacityGroup group, float duration, Ease ease = default, float delay = 0)
    {
        group.Alpha = 0;
        return group.Fade(1, duration, ease, delay);
    }

    public static Tween FadeOut(this OpacityGroup group, float duration, Ease ease = default, float delay = 0) =>
        group.Fade(0, duration, ease, delay);
}
