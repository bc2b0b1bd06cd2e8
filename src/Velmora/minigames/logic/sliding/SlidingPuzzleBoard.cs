using Material.Icons;

namespace Velmora;

/// <summary>What both sliding puzzles are built of.</summary>
internal static class SlidingPuzzleBoard
{
    private const float Left = 30,
        Top = 184,
        Side = 690,
        Rim = 18,
        Lip = 16;

    /// <summary>The box for the tiles.</summary>
    public static Node AddBox(this Node board, BoxStyle style, out Box box)
    {
        var node = board.Put("Box", Left - Rim, Top - Rim, Side + 2 * Rim, Side + 2 * Rim + Lip);
        box = node.Dress(style);
        box.Hits = false;
        return board.Put("Tiles", Left, Top, Side, Side);
    }

    public static BoxStyle BoxStyle(Rgba color) =>
        new()
        {
            Fill = color,
            Corner = 48,
            Lip = Lip,
            LipColor = Slab.Shade(color),
            Shadow = Styles.CardShadow,
        };

    /// <summary>A window with a number that the game counts; in a wide one the words stand beside it.</summary>
    public static Label AddCounter(
        this Node board,
        MaterialIconKind sign,
        string words,
        Rgba fill,
        Rgba tone,
        float x,
        float y,
        float width,
        float height
    )
    {
        var plate = board.Put(words, x, y, width, height);
        plate.Dress(new BoxStyle { Fill = fill, Corner = 40 }).Hits = false;
        var wide = width > 300;
        var side = (sign == MaterialIconKind.GestureTap ? 1.24f : 1) * (wide ? 100 : 60);
        plate.Sign(sign, Look.Gold, (wide ? 86 : width / 2) - side / 2, (wide ? height / 2 : 48) - side / 2, side);
        var (text, number) = wide
            ? (
                plate.Put("Words", 160, 0, 160, height).Write(words, TextStyle.Name.At(36)),
                plate.Put("Number", 290, 0, width - 330, height).Write("", TextStyle.Board.At(132), Align.End)
            )
            : (
                plate.Put("Words", 4, height - 60, width - 8, 40).Write(words, TextStyle.Strong.At(26), Align.Middle),
                plate.Put("Number", 10, 76, width - 20, 100).Write("", TextStyle.Board.At(88), Align.Middle)
            );
        text.Color = tone;
        number.Shrink(50).Wrap = false;
        return number;
    }
}
