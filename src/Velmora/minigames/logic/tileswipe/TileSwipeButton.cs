/*
 * Makes one tile of a swipe puzzle and maps its cell index to a place on the board. New builds the
 * node with its face and puts it in place, and setting intTag later paints the face. PlaceOf is
 * static, so a place can also be worked out for an index that no tile holds.
 */
using System.Numerics;

namespace Velmora;

/// <summary>A coloured tile that is moved by swipes.</summary>
public sealed class TileSwipeButton : Component
{
    private const float Inset = 0.03f;

    private float _side;
    private int _color;

    /// <summary>Cell of the tile, row by row from the lower left.</summary>
    public int index { get; set; }

    public static TileSwipeButton New(Node parent, string name, int index, float side)
    {
        var node = new Node(name, parent);
        node.Box.Size = new(side);
        var tile = node.Add<TileSwipeButton>();
        (tile._side, tile.index) = (side, index);
        node.Fill("Face", side * Inset).Add<Box>();
        // The _pos property reads index and _side, so both must be set before this line.
        node.Position = tile._pos;
        return tile;
    }

    /// <summary>Position in the grid.</summary>
    public Vector2 _pos => PlaceOf(index, _side);

    /// <summary>
    /// Index 0 lies one tile left of and below the middle. With three tiles to a side, index 5 is
    /// column 2, row 1 and gives (1, 0) * side.
    /// </summary>
    public static Vector2 PlaceOf(int index, float side) => new Vector2(index % TilePattern.Side - 1, index / TilePattern.Side - 1) * side;

    /// <summary>Index of the colour.</summary>
    public int intTag
    {
        get => _color;
        set
        {
            _color = value;
            Node.FindChild<Box>()!.Style = Face(PuzzleColors.All[value], _side);
        }
    }

    private static BoxStyle Face(Rgba color, float side) =>
        new()
        {
            Fill = color,
            Lip = side * 0.105f,
            LipColor = RaisedButton.Shade(color),
            Corner = side * 0.23f,
            TopLight = 4,
            Shadow = Styles.ButtonShadow,
        };
}
