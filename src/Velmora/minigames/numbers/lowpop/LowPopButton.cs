/*
 * Builds one numbered balloon for a cell of the grid and bursts it when it is popped. New puts the
 * click area, picture and number on a node as large as the cell, and Balloon makes the bare
 * picture, which is also used for balloons without a number. Pop handles only the button and the
 * looks; the caller decides whether a tap was right and counts the pops.
 */
using System.Globalization;

namespace Velmora;

/// <summary>A balloon with a number.</summary>
public sealed class LowPopButton : Component
{
    /// <summary>
    /// Part of the side by which the picture sticks out of its cell at each edge: with a side of
    /// 100 it starts at -8 and is 116 wide.
    /// </summary>
    private const float Over = 0.08f;

    private SpritePicture _balloon = null!;

    public int Number { get; private set; }
    public ClickReaction Button { get; private set; } = null!;

    public static LowPopButton New(Node field, LowPopGrid.Cell cell, Rgba color, float side)
    {
        // Rows count from the bottom but places from the top, so row 0 lands at 3 * side.
        var node = field.Put(
            FormattableString.Invariant($"Cell: {cell.Column}, {cell.Row}"),
            cell.Column * side,
            (3 - cell.Row) * side,
            side,
            side
        );
        // A round box, because the marks around the balloon take its shape.
        node.AddBox(new BoxStyle { Fill = Rgba.Clear, Corner = side / 2 });
        var button = node.Add<LowPopButton>();
        button.Number = cell.Number;
        button.Button = node.Add<ClickReaction>();
        button.Button.ClickSound = "";
        var (over, wide) = (side * Over, side * (1 + 2 * Over));
        button._balloon = Balloon(node, -over, -over, wide, color);
        var balloon = button._balloon.Node.Parent!;
        var number = cell.Number.ToString(CultureInfo.InvariantCulture);
        balloon
            .Text(
                OperatorSign.InPrint(number),
                TextStyle.Board.At(0.6f * side),
                side / 6,
                0,
                wide - side / 2.7f,
                wide - side / 13,
                Align.Middle
            )
            .Tone(Look.Ink)
            .Shrink(40)
            .Wrap = false;
        return button;
    }

    /// <summary>Adds a balloon without a number.</summary>
    public static SpritePicture Balloon(Node parent, float x, float y, float side, Rgba color)
    {
        var balloon = parent.Put("Balloon", x, y, side, side);
        var picture = balloon.Sprite("balloons/balloon", 0, 0, side, side);
        picture.Color = color;
        balloon.Sprite("balloons/balloon-light", 0, 0, side, side);
        return picture;
    }

    /// <summary>Removes the balloon and shows a burst.</summary>
    public void Pop()
    {
        Button.Interactable = false;
        var (side, parent) = (1.1f * Node.Box.Size.X, Node.Parent!);
        // The burst hangs beside the balloon, not in it, or it would shrink along with it.
        var burst = new Node("Burst", parent) { Position = Node.Position };
        burst.Box.Pin(0, 1, pivotToo: false);
        (burst.Box.Size, burst.Position) = (new(side), Node.Position);
        burst.Sprite("balloons/pop", 0, 0, side, side);
        burst.Sprite("balloons/scraps", -10, -10, side + 20, side + 20).Color = _balloon.Color;
        burst.ScaleTo(1.1f, 0.2f).From(new(0.5f));
        burst.Add<OpacityGroup>().FadeTo(0, 0.15f).Delay(0.15f).OnEnd(burst.Destroy);
        // Swaying and appearing end here, so that they don't compete with the shrinking. The node
        // is only switched off, because the controller still reads its place after the pop.
        Tweens.KillAll(Node);
        Node.ScaleTo(0, 0.2f).Ease(Ease.InSine).OnEnd(() => Node.On = false);
    }
}
