using System.Numerics;

namespace Velmora;

/// <summary>Gets a call before its group fades in or out.</summary>
public interface IWillAppear
{
    void WillAppear();
}

/// <summary>Routines for fading and moving. The caller must start them.</summary>
public static class AMGUIHelper
{
    private const float Tiny = 1e-5f;

    public static IEnumerator<Wait> FadeInRoutine(OpacityGroup rect, float duration = 0.25f) => FadeToRoutine(rect, 1, duration);

    public static IEnumerator<Wait> FadeOutRoutine(OpacityGroup rect, float duration = 0.25f) => FadeToRoutine(rect, 0, duration);

    /// <summary>Switches the node on before it fades in, and off after it has faded out completely.</summary>
    public static IEnumerator<Wait> FadeToRoutine(OpacityGroup rect, float toAlpha, float duration)
    {
        var vanishes = MathF.Abs(toAlpha) < Tiny;
        if (!vanishes)
            rect.Node.On = true;
        foreach (var told in rect.Node.FindChildren<IWillAppear>(inactiveToo: true))
            told.WillAppear();
        var from = rect.Alpha;
        for (float progress = 0; duration > 0 && progress < 1; progress += App.Clock.Delta / duration)
        {
            rect.Alpha = from + progress * (toAlpha - from);
            yield return Wait.Frame;
            if (!rect.Exists())
                yield break;
        }
        rect.Alpha = toAlpha;
        if (vanishes)
            rect.Node.On = false;
    }

    public static IEnumerator<Wait> AnimateLocalTo(Node trans, Vector3 toPos, float duration = 0.5f)
    {
        var from = new Vector3(trans.Position, trans.Z);
        for (float progress = 0; duration > 0 && progress < 1; progress += App.Clock.Delta / duration)
        {
            var at = Vector3.Lerp(from, toPos, progress);
            AMHelper.SetLocal(trans, at.X, at.Y, at.Z);
            yield return Wait.Frame;
        }
        AMHelper.SetLocal(trans, toPos.X, toPos.Y, toPos.Z);
    }
}
