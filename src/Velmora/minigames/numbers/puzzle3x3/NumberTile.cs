/*
 * Shows one number as a tile that moves between its home in the selection and a slot of an
 * equation. New stores the home and the colours and puts the tile there through GoHome. PutInto
 * and GoHome both pass through Move, which ends earlier animations of the tile, so a new turn must
 * start after it. The game decides when a tile moves; the tile keeps just its looks, home and
 * number.
 */
using System.Numerics;

namespace Velmora;

/// <summary>A number in the selection or in an equation.</summary>
public sealed class NumberTile : Component
{
    private const float MoveTime = 0.25f,
        Lip = 18,
        Margin = 14,
        FlightTilt = -8;
    private static readonly Ease Spring = Ease.Out(Ease.Elastic(1, 0.9f));

    /// <summary>Colours of the tiles for each operator.</summary>
    private static readonly Dictionary<Equation.Operator, (Rgba Face, Rgba Lip)> Colors = new()
    {
        [Equation.Operator.Addition] = (Look.Cream, Look.CreamLip),
        [Equation.Operator.Subtraction] = (Look.Sky, Look.SkyLip),
        [Equation.Operator.Multiplication] = ("#FFB0DC", "#C2439A"),
        [Equation.Operator.Division] = (Look.VioletText, Look.Violet),
        [Equation.Operator.Any] = ("#9BE37A", "#2F9E6A"),
    };

    private static readonly BoxStyle Button = new()
    {
        Lip = Lip,
        Corner = 40,
        Shadow = Styles.ButtonShadow,
    };

    private static readonly BoxStyle Flying = Button with { Fill = Look.Gold, LipColor = Look.GoldLip };
    private static readonly BoxStyle Placed = new() { Fill = Look.Cream, Corner = 34 };

    private BoxStyle _loose = null!;
    private Box _box = null!;
    private Vector2 _home,
        _homeSize;

    public Label label { get; private set; } = null!;
    public ClickReaction Click { get; private set; } = null!;
    public int Number { get; private set; }

    public static NumberTile New(Node parent, EquationGridPuzzle.Tile tile, Node home, Equation.Operator op)
    {
        var node = new Node($"Tile {tile.Number}", parent);
        var number = node.Add<NumberTile>();
        number.Number = tile.Number;
        (number._home, number._homeSize) = (home.Box.Place, home.Box.Size);
        node.Box.Pin(0, 1, pivotToo: false);
        // The table needs an entry for the operator, because a missing key throws.
        number._loose = Button with { Fill = Colors[op].Face, LipColor = Colors[op].Lip };
        number._box = node.AddBox(number._loose);
        number.label = node.Fill("Number", Margin)
            .Write(OperatorSign.InPrint(tile.Text), TextStyle.Hero.At(150), Align.Middle)
            .Tone(Look.Ink)
            .Shrink(30);
        number.label.Wrap = false;
        number.Click = node.Add<ClickReaction>();
        number.Click.ClickSound = "";
        // Must come last, since it uses the box, the label and the stored home.
        number.GoHome(animate: false);
        return number;
    }

    /// <summary>Moves the tile into a slot. It is golden and tilted during the flight.</summary>
    public void PutInto(Node slot)
    {
        _box.Style = Flying;
        Node.Angle = FlightTilt;
        // Takes the slot's place unconverted, so the slot must use the same coordinates as the
        // parent of the tile.
        Move(slot.Box.Place, slot.Box.Size, true);
        Node.TurnTo(0, MoveTime)
            .Ease(Ease.InQuad)
            .OnEnd(() =>
            {
                _box.Style = Placed;
                label.Node.Box.InsetMin = new(Margin);
            });
    }

    public void GoHome(bool animate = true)
    {
        _box.Style = _loose;
        label.Node.Rock(false);
        // The lip takes 18 units at the bottom of a loose tile, so the number gets an inset of 14
        // + 18 = 32 there. PutInto sets it back to 14, because a placed tile has no lip.
        label.Node.Box.InsetMin = new(Margin, Margin + Lip);
        Move(_home, _homeSize, animate);
        Node.Angle = 0;
    }

    private void Move(Vector2 place, Vector2 size, bool animate)
    {
        Tweens.KillAll(Node);
        // A hop or the first growth may have been cut short, which would leave the tile at a wrong
        // size.
        Node.Scale = Vector2.One;
        // A moving tile is above the others.
        Node.Index = int.MaxValue;
        if (!animate)
        {
            Node.Box.Place = place;
            Node.Box.Size = size;
            return;
        }
        Node.PlaceTo(place, MoveTime).Ease(Spring);
        Node.GrowTo(size, MoveTime);
    }
}
