using Engine;

namespace Velmora;

/// <summary>An amount of one currency in its well, the coin overlapping the left end.</summary>
public sealed class CurrencyChip : Component
{
    public Label Amount { get; private set; } = null!;
    public Slider? Fill { get; private set; }

    /// <param name="progress">XP: the well fills with violet.</param>
    public static CurrencyChip On(Node node, string sprite, bool progress = false)
    {
        var size = node.Box.Size;
        var chip = node.Add<CurrencyChip>();
        node.Dress(new BoxStyle { Fill = Look.Well, Corner = size.Y / 2 });
        if (progress)
        {
            chip.Fill = node.AddBar(0, 0, size.X, size.Y, "#6F57E6");
            chip.Fill.Node.Get<Box>()!.Enabled = false;
        }
        // From level 30 on there are four digits on both sides: narrow ones.
        chip.Amount = node.Put("Amount", progress ? 42 : 46, 0, size.X - 52, size.Y)
            .Write("0", progress ? TextStyle.Number.At(27) : TextStyle.Name.At(25), Align.Middle)
            .Shrink(20);
        chip.Amount.Wrap = false;
        node.Sprite(sprite, -12, (size.Y - 52) / 2, 52, 52);
        return chip;
    }
}
