using Engine;

namespace Velmora;

/// <summary>An amount of one currency in its well, the coin overlapping the left end.</summary>
public sealed class CurrencyChip : Component
{
    private const float Coin = 52,
        CoinOut = 12,
        Air = 8;

    public Label Amount { get; private set; } = null!;
    public Slider? Fill { get; private set; }

    /// <param name="progress">XP: a violet line fills below the number.</param>
    public static CurrencyChip On(Node node, string sprite, bool progress = false)
    {
        var size = node.Box.Size;
        var chip = node.Add<CurrencyChip>();
        node.Dress(new BoxStyle { Fill = Look.Well, Corner = size.Y / 2 });
        const float left = Coin - CoinOut + Air;
        var room = size.X - left - Air - 4;
        if (progress)
        {
            chip.Fill = node.AddBar(left, size.Y - 8, room, 4, Look.Violet);
            chip.Fill.Node.Get<Box>()!.Style = new BoxStyle { Fill = Look.Night6, Corner = 2 };
        }
        chip.Amount = node.Put("Amount", left, 0, room, size.Y - 2).Write("0", TextStyle.Number.At(25), Align.Middle).Shrink(20);
        chip.Amount.Wrap = false;
        node.Sprite(sprite, -CoinOut, (size.Y - Coin) / 2, Coin, Coin);
        return chip;
    }
}
