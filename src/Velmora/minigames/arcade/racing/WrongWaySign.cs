using System.Numerics;
using Material.Icons;

namespace Velmora;

/// <summary>Whoever a crash has turned round drives on and earns nothing: the sign says why.</summary>
public sealed class WrongWaySign : Component
{
    private const float Patience = 0.8f,
        Back = -0.3f;

    private float _wrongFor;

    /// <summary>Once a frame.</summary>
    /// <param name="ahead">Where the car looks.</param>
    /// <param name="road">Where the road leads there.</param>
    public void Watch(Vector2 ahead, Vector2 road)
    {
        // Gone as soon as the car looks aside: one more turn and it would be round again.
        _wrongFor = Vector2.Dot(ahead, Heading.Unit(road)) < Back ? _wrongFor + App.Clock.Delta : 0;
        var wrong = _wrongFor > Patience;
        if (wrong == Node.On)
            return;
        Tweens.Complete(Node);
        Node.On = wrong;
        if (wrong)
            Node.PunchScale(0.25f, 0.35f, 2, 0.6f);
    }

    internal static WrongWaySign Build(Node board)
    {
        var node = board.Put("Wrong way", 205, 216, 340, 84);
        node.On = false;
        node.AddBox(
            new BoxStyle
            {
                Fill = Look.Coral,
                Corner = 30,
                Border = 5,
                BorderColor = Look.Cream,
            }
        ).Hits = false;
        var sign = node.Put("Sign", 20, 14, 56, 56).Add<Glyph>();
        (sign.Kind, sign.Color, sign.Hits) = (MaterialIconKind.UTurnLeft, Look.Cream, false);
        node.Text("Wrong way", TextStyle.Hero.At(44), 84, 14, 236, 56, Align.Middle).Tone(Look.Cream).Shrink(30);
        return node.Add<WrongWaySign>();
    }
}
