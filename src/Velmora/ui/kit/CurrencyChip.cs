using Engine;

namespace Velmora;

/// <summary>An amount of one currency, with its coin at the left end.</summary>
public sealed class CurrencyChip : Component
{
    private const float Coin = 52,
        CoinOut = 12,
        Air = 8;

    public Label Amount { get; private set; } = null!;
    public Slider? Fill { get; private set; }

    /// <param name="progress">For XP: adds a violet progress bar behind the number.</param>
    public static CurrencyChip On(Node node, string sprite, bool progress = false)
    {
        var size = node.Box.Size;
        var chip = node.Add<CurrencyChip>();
        node.AddBox(new BoxStyle { Fill = Look.Well, Corner = size.Y / 2 });
        const float left = Coin - CoinOut + Air;
        var room = size.X - left - Air - 4;
        if (progress)
        {
            // The bar begins behind the middle of the sign. The sign hides the bar's rounded end, but not the first points.
            const float from = Coin / 2 - CoinOut;
            chip.Fill = node.AddBar(from, 0, size.X - from, size.Y, Look.Violet);
            chip.Fill.Node.Get<Box>()!.Style = new BoxStyle { Fill = Look.Well, Corner = size.Y / 2 };
            chip.Fill.Fill!.Get<Box>()!.Style = new BoxStyle
            {
                Fill = "#6F57E6",
                FillTo = "#5239C6",
                Corner = size.Y / 2,
            };
        }
        chip.Amount = node.Put("Amount", left, 0, room, size.Y).Write("0", TextStyle.Number.At(25), Align.Middle).Shrink(20);
        chip.Amount.Wrap = false;
        node.Sprite(sprite, -CoinOut, (size.Y - Coin) / 2, Coin, Coin);
        return chip;
    }
}
