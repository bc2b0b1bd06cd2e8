using System.Numerics;
using Material.Icons;

namespace Velmora;

/// <summary>Tells a player that the car drives in the wrong direction after a crash, where it earns no points.</summary>
public sealed class WrongWaySign : Component
{
    private const float Patience = 0.8f,
        Back = -0.3f;

    private float _wrongFor;

    /// <summary>Call it in every frame.</summary>
    /// <param name="ahead">Direction that the car faces.</param>
    /// <param name="road">Direction of the road at the car.</param>
    public void Watch(Vector2 ahead, Vector2 road)
    {
        // Hide the sign as soon as the car faces sideways. Otherwise the player would steer too far.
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
