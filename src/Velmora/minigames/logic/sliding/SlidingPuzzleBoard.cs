/*
 * Lays out the parts shared by the sliding puzzles as extensions on the board node. AddBox adds
 * the frame and returns a separate square node for the tiles, which is a sibling of the frame, not
 * its child. AddCounter returns the empty number label, whose text the caller has to set.
 */
using Material.Icons;

namespace Velmora;

/// <summary>Adds the parts that both sliding puzzles have.</summary>
internal static class SlidingPuzzleBoard
{
    private const float Left = 45,
        Top = 196,
        Side = 660,
        Rim = 20,
        Lip = 16;

    /// <summary>Adds the box for the tiles.</summary>
    public static Node AddBox(this Node board, BoxStyle style, out Box box)
    {
        // The rim surrounds the tile square evenly, giving a width of 700; the lip is added only
        // below, for a height of 716.
        var node = board.Put("Box", Left - Rim, Top - Rim, Side + 2 * Rim, Side + 2 * Rim + Lip);
        node.Add<PreviewEnd>();
        box = node.AddBox(style);
        box.Hits = false;
        return board.Put("Tiles", Left, Top, Side, Side);
    }

    public static BoxStyle BoxStyle(Rgba color) =>
        new()
        {
            Fill = color,
            Corner = 48,
            Lip = Lip,
            LipColor = RaisedButton.Shade(color),
            Shadow = Styles.CardShadow,
        };

    /// <summary>Adds a window with a number, such as the moves.</summary>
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
        plate.AddBox(new BoxStyle { Fill = fill, Corner = 40 }).Hits = false;
        // Both sizes keep their centre at y = 48.
        var side = sign == MaterialIconKind.GestureTap ? 74 : 60;
        plate.Sign(sign, Look.Gold, (width - side) / 2, 48 - side / 2, side);
        // Placed from the bottom, while the number ends at y = 176, so a height under 236 makes
        // them overlap.
        plate.Put("Words", 4, height - 60, width - 8, 40).Write(words, TextStyle.Strong.At(26), Align.Middle).Color = tone;
        var number = plate.Put("Number", 10, 76, width - 20, 100).Write("", TextStyle.Board.At(88), Align.Middle);
        number.Shrink(50).Wrap = false;
        return number;
    }
}
