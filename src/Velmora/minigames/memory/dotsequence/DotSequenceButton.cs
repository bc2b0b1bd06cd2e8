namespace Velmora;

/// <summary>A plant on a shelf. A light shines on it while it is awake.</summary>
public sealed class DotSequenceButton : DotButton
{
    private const float Side = 268,
        LightSide = 340;

    /// <summary>Makes a hidden template. Plants reach over the edges of their cell, so only part of them can be pressed.</summary>
    public static DotSequenceButton New(Node parent, float place)
    {
        var node = new Node("Dot", parent) { On = false };
        node.Box.Size = new(place);
        node.Add<TapArea>();
        var dot = node.Add<DotSequenceButton>();
        dot.lamp = node.Fill("Light", (place - LightSide) / 2).Add<Lamp>();
        (dot.lamp.Tone, dot.lamp.Strength) = ("#FFF3C8", 0.85f);
        dot.Furnish(node.Fill("Figure", (place - Side) / 2));
        dot.Figure.Position = new(0, 8);
        return dot;
    }
}
