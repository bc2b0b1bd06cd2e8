using System.Numerics;
using Material.Icons;

namespace Velmora;

/// <summary>Whoever a crash has turned round drives on and earns nothing: the sign says why.</summary>
public sealed class WrongWaySign : Component
{
    private const float Patience = 0.8f, Slow = 200;

    private float _wrongFor;

    /// <summary>Once a frame.</summary>
    /// <param name="road">Where it leads here.</param>
    public void Watch(Vector2 velocity, Vector2 road)
    {
        var along = Vector2.Dot(velocity, Heading.Unit(road));
        // Who bumps into a kerb has not turned round again.
        if (MathF.Abs(along) > Slow) _wrongFor = along < 0 ? _wrongFor + App.Clock.Delta : 0;
        var wrong = _wrongFor > Patience;
        if (wrong == Node.On) return;
        Tweens.Complete(Node);
        Node.On = wrong;
        if (wrong) Node.PunchScale(0.25f, 0.35f, 2, 0.6f);
    }

    internal static WrongWaySign Build(Node board)
    {
        var node = board.Put("Wrong way", 205, 216, 340, 84);
        node.On = false;
        node.Dress(new BoxStyle { Fill = Look.Coral, Corner = 30, Border = 5, BorderColor = Look.Cream }).Hits = false;
        var sign = node.Put("Sign", 20, 14, 56, 56).Add<Glyph>();
        (sign.Kind, sign.Color, sign.Hits) = (MaterialIconKind.UTurnLeft, Look.Cream, false);
        node.Text("Wrong way", TextStyle.Hero.At(44), 84, 14, 236, 56, Align.Middle).Tone(Look.Cream).Shrink(30);
        return node.Add<WrongWaySign>();
    }
}
