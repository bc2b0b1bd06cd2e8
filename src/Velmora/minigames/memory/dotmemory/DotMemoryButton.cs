namespace Velmora;

/// <summary>A ball in its bed. The bed is bright while the ball is awake.</summary>
public sealed class DotMemoryButton : DotButton
{
    private const float Round = 400;

    private static readonly BoxStyle Night =
            new()
            {
                Fill = "#2C2480A8",
                FillTo = "#1D195CB8",
                Corner = Round,
            },
        Day =
            new()
            {
                Fill = "#FFF0C0",
                FillTo = "#FFB45E",
                Corner = Round,
            };

    private static readonly BoxStyle Mistake = new()
    {
        Fill = Look.Coral,
        FillTo = "#B5304A",
        Corner = Round,
    };

    private Box _bed = null!;
    private Node _stars = null!;

    /// <summary>Makes a hidden template for dots of any size.</summary>
    public static DotMemoryButton New(Node parent)
    {
        var node = new Node("Dot", parent) { On = false };
        node.Add<TapArea>();
        var dot = node.Add<DotMemoryButton>();
        dot.lamp = node.Fill("Light", -90).Add<Lamp>();
        (dot.lamp.Tone, dot.lamp.Strength) = ("#FFE9A8", 0.9f);
        dot._bed = node.Fill("Bed").AddBox(Night);
        dot._bed.Hits = false;
        dot._stars = node.Fill("Stars");
        dot._stars.Picture("dots/stars");
        dot.Furnish(node.Fill("Figure", 4));
        return dot;
    }

    /// <summary>Marks a dot that the player tapped although it had not been awake.</summary>
    internal void ShowMistake() => _bed.Style = Mistake;

    internal override bool Lit
    {
        set
        {
            base.Lit = value;
            _bed.Style = value ? Day : Night;
            _stars.On = !value;
        }
    }
}
