/*
 * Gives boxes a gradient through derived styles, which all instances share in one cache.
 */
namespace Velmora;

/// <summary>Fills the box of the node with a gradient.</summary>
public sealed class GradientEffect : Component
{
    private static readonly Dictionary<(BoxStyle, Gradient), BoxStyle> Styles = [];
    private BoxStyle? _plain;

    public Gradient Gradient
    {
        set
        {
            var box = Node.GetOrAdd<Box>();
            // Keeps the first style, so that a later gradient replaces the earlier one.
            _plain ??= box.Style;
            if (!Styles.TryGetValue((_plain, value), out var style))
                Styles[(_plain, value)] = style = _plain with { Gradient = value };
            box.Style = style;
        }
    }
}
