/*
 * Helpers for views that keep no state between calls. The SafeSet methods change a target only if
 * it exists, so callers need no check of their own. The list animations start a tween for each
 * element with its own random delay, so the elements do not move as one block. SetButtonColor
 * derives the pressed shade through Darker.
 */
namespace Velmora;

public static class GUIUtilities
{
    public static void SafeSetActive(Node? node, bool active)
    {
        if (node.Exists())
            node.On = active;
    }

    public static void SafeSetLabelText(Label? label, string text)
    {
        if (label.Exists())
            label.Text = text;
    }

    public static void SafeSetTexture(TexturePicture? picture, SkiaSharp.SKImage? texture)
    {
        if (picture.Exists())
            picture.Image = texture;
    }

    /// <summary>Scales the elements up from zero, each after a random delay.</summary>
    public static void RevealList(IEnumerable<Node> elements, float duration = 0.5f, float maxDelay = 0.2f)
    {
        foreach (var element in elements)
            RevealElement(element, duration, maxDelay);
    }

    public static void RevealElement(Node element, float duration = 0.5f, float maxDelay = 0.2f)
    {
        // The scale drops to zero at once, not with the tween, so the element stays invisible
        // during its delay.
        element.Scale = System.Numerics.Vector2.Zero;
        element.ScaleTo(1, duration).Delay(RandomDelay(maxDelay));
    }

    /// <summary>
    /// Unlike RevealList, this leaves the scale alone beforehand, so the elements stay visible
    /// while they wait.
    /// </summary>
    public static void PunchRevealList(IEnumerable<Node> elements, float duration = 0.5f, float maxDelay = 0.2f)
    {
        foreach (var element in elements)
            element.PunchScale(1, duration).Delay(RandomDelay(maxDelay));
    }

    /// <summary>
    /// Only the scale changes. The nodes are neither switched off nor destroyed.
    /// </summary>
    public static void VanishElements(IEnumerable<Node> elements, float duration = 0.5f, float maxDelay = 0.2f)
    {
        foreach (var element in elements)
            element.ScaleTo(0, duration).Delay(RandomDelay(maxDelay));
    }

    /// <summary>
    /// Sets the colour of a button, with a darker shade while it is pressed. The selected colour stays. The disabled colour
    /// changes only if requested.
    /// </summary>
    public static void SetButtonColor(Button button, Rgba mainColor, bool disabledMatchesEnabled = false)
    {
        // Reuses an existing tint, because the colours not named below are carried over from it.
        var tint = button.Node.GetOrAdd<ButtonTint>();
        tint.Colors = tint.Colors with
        {
            Normal = mainColor,
            Highlighted = mainColor,
            Pressed = Darker(mainColor, 60),
            Disabled = disabledMatchesEnabled ? mainColor : tint.Colors.Disabled,
        };
    }

    /// <summary>Darkens a colour. 80 keeps 80 percent of its brightness.</summary>
    public static Rgba Darker(Rgba color, float percentageDarker = 80, bool preserveAlpha = true)
    {
        // With 60, a channel of 0.5 becomes 0.3. 100 changes nothing and 0 gives black.
        var kept = percentageDarker / 100;
        return new(color.R * kept, color.G * kept, color.B * kept, preserveAlpha ? color.A : color.A * kept);
    }

    private static float RandomDelay(float maximum) => Random.Shared.NextSingle() * maximum;
}
