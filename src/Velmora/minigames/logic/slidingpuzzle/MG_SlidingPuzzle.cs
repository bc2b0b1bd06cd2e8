/*
 * Builds the number puzzle's scenery and passes the moves of the generic base class on to a mouse
 * that lives in the gap. MG_initGame first lets the base set up the board, since the wells, the
 * mouse and the goal note are all laid out from Board, Cell and Tiles. After that the Show methods
 * only forward events to _mouse, which LayWells must have created before.
 */
using System.Numerics;

namespace Velmora;

/// <summary>A sliding puzzle with the numbers from 1 in their order.</summary>
public sealed class MG_SlidingPuzzle : MG_SlidingPuzzle<MG_SlidingPuzzle.NumberSliderConfig>
{
    public interface IModData : IBackgroundModData, IGameOptions;

    public sealed class NumberSliderConfig : SlidingPuzzleConfig, IModData;

    private static readonly BoxStyle Well = new() { Fill = Look.Ink.WithAlpha(0.4f) };

    /// <summary>A note that shows the solved board.</summary>
    internal Node goal = null!;

    /// <summary>
    /// Kept so that LayWells can destroy the earlier dents when the board is set up again.
    /// </summary>
    private readonly List<Node> _wells = [];
    private GapMouse? _mouse;

    public override string MgKey => "slidingpuzzle";

    protected override void MG_initGame()
    {
        base.MG_initGame();
        LayWells();
        DrawGoal();
        foreach (var tile in Tiles)
            tile.Colorize(tile.index % 2 == 0 ? ButtonKind.Primary : ButtonKind.Light);
    }

    /// <summary>Adds a dent for each cell below the tiles, which can be seen in the gap, and the mouse.</summary>
    private void LayWells()
    {
        foreach (var old in _wells)
            old.Destroy();
        _wells.Clear();
        _mouse?.Node.Destroy();
        _mouse = GapMouse.New(puzzleBox, Cell);
        // Each well is later inserted at index 0 too, which pushes the mouse up, so it ends above
        // all wells but below the tiles.
        _mouse.Node.Index = 0;
        _mouse.Move(SlotPosition(Board.Gap), 0);
        // The limit is inclusive because the board has one more cell than tiles, namely the gap.
        for (var i = 0; i <= Board.Tiles; i++)
        {
            var well = new Node("Well", puzzleBox) { Index = 0 };
            well.Box.Size = new(Cell - 8);
            well.Box.Place = SlotPosition(i);
            well.AddBox(Well with { Corner = SlidingPuzzleTileWG.CornerOf(Cell) }).Hits = false;
            _wells.Add(well);
        }
    }

    private void DrawGoal()
    {
        foreach (var old in goal.Children.ToList())
            old.Destroy();
        var side = goal.Box.Size.X / Board.Columns;
        var gap = side * 0.06f;
        // Offset of the last column, also used as the last row. With 4 columns on a side of 412, a
        // cell takes 103 and the mouse's cell starts at 309.
        var last = goal.Box.Size.X - side;
        goal.Sprite("critters/mouse", last + gap, last + gap, side - 2 * gap, side - 2 * gap);
        for (var i = 0; i < Board.Tiles; i++)
        {
            // The integer division gives the row: with 4 columns, i = 5 lands in column 1, row 1.
            var cell = goal.Put(
                $"Cell {i}",
                i % Board.Columns * side + gap,
                i / Board.Columns * side + gap,
                side - 2 * gap,
                side - 2 * gap
            );
            cell.AddBox(new BoxStyle { Fill = i % 2 == 0 ? Look.Gold : "#EADCC0", Corner = MathF.Round(side * 0.17f) }).Hits = false;
            cell.Fill("Number").Write($"{i + 1}", TextStyle.Hero.At(side * 0.62f), Align.Middle).Tone(Look.Ink).Wrap = false;
        }
    }

    protected override void ShowGap(Vector2 place, float seconds) => _mouse!.Move(place, seconds);

    protected override void ShowRow() => _mouse!.Laugh();

    protected override void ShowSolved() => _mouse!.Cheer();

    protected override void MG_hurry(bool late)
    {
        base.MG_hurry(late);
        _mouse!.Hurry(late);
    }
}
