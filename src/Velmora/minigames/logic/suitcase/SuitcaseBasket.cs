using System.Numerics;

namespace Velmora;

/// <summary>An open suitcase with cells for fruit. It turns as a whole, while its shadow stays below.</summary>
public sealed class SuitcaseBasket : Component
{
    // Measures as shares of the picture's side.
    private const float Body = 0.76f,
        Room = 0.65f,
        Filled = 0.93f,
        ShadeDrop = 0.0266f;

    private readonly List<SuitcaseCell> _cells = [];
    private Node _shadow = null!,
        _shade = null!,
        _case = null!,
        _room = null!;

    /// <summary>Cells, row by row from the original upper left corner.</summary>
    public IReadOnlyList<SuitcaseCell> Cells => _cells;

    /// <param name="body">Side of the suitcase, without the handle.</param>
    public static SuitcaseBasket New(Node board, string name, float x, float y, float body)
    {
        var side = body / Body;
        var node = board.Put(name, x - side / 2, y - side / 2, side, side);
        var basket = node.Add<SuitcaseBasket>();
        var inset = (side - body) / 2;
        basket._shadow = node.Fill("Shadow", inset);
        var shadow = new Shadow(0, 0, 34, Look.Ink.WithAlpha(0.5f));
        basket
            ._shadow.AddBox(
                new BoxStyle
                {
                    Fill = Rgba.Clear,
                    Corner = body * 0.14f,
                    Shadow = shadow,
                }
            )
            .Hits = false;
        basket._shadow.Box.Place += new Vector2(0, -32);
        basket._shade = node.Sprite("suitcase/case-shade", 0, side * ShadeDrop, side, side).Node;
        basket._case = node.Sprite("suitcase/case", 0, 0, side, side).Node;
        basket._room = basket._case.Put("Room", side * (1 - Room) / 2, side * (1 - Room) / 2, side * Room, side * Room);
        return basket;
    }

    public void Build(int columns, int rows)
    {
        foreach (var cell in _cells)
            cell.Node.Destroy();
        _cells.Clear();
        var pitch = _room.Box.Size.X / Math.Max(columns, rows);
        for (var i = 0; i < columns * rows; i++)
        {
            var cell = SuitcaseCell.New(_room, $"Cell {i}", pitch * Filled);
            cell.Node.Position = new Vector2(i % columns - (columns - 1) / 2f, (rows - 1) / 2f - i / columns) * pitch;
            _cells.Add(cell);
        }
    }

    /// <summary>Turns the suitcase by further degrees, and mirrors it or not.</summary>
    public void Turn(float degrees, bool mirrored, float seconds)
    {
        foreach (var layer in new[] { _shadow, _shade, _case })
        {
            Tweens.Complete(layer);
            layer.Scale = new(mirrored ? -1 : 1, 1);
            layer.SpinTo(layer.Angle + degrees, seconds).Ease(Ease.InOutSine);
        }
    }
}
