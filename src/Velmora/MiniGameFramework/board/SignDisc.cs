using System.Numerics;

namespace Velmora;

/// <summary>A round plate with a sign. It can flip and show another sign.</summary>
public sealed class SignDisc : Component
{
    private const float HalfTurn = 0.08f;

    private SpritePicture _sign = null!;

    /// <summary>Adds the disc to the node, whose height must be its width plus the lip.</summary>
    public static SignDisc On(Node node, BoxStyle plate, float margin)
    {
        var disc = node.Add<SignDisc>();
        node.AddBox(plate).Hits = false;
        var side = node.Box.Size.X;
        disc._sign = node.Sprite("", side * margin, side * margin, side * (1 - 2 * margin), side * (1 - 2 * margin));
        return disc;
    }

    public void Show(string sign, Rgba color)
    {
        Tweens.KillId(this);
        Tweens.KillSwings(Node);
        Node.Scale = Vector2.One;
        (_sign.Key, _sign.Color) = (sign, color);
    }

    public void Flip(string sign, Rgba color)
    {
        Tweens.KillId(this);
        Node.ScaleTo(new Vector2(0, 1), HalfTurn)
            .Id(this)
            .OnEnd(() =>
            {
                (_sign.Key, _sign.Color) = (sign, color);
                Node.ScaleTo(1, 2 * HalfTurn).Ease(Ease.OutBack).Id(this);
            });
    }
}
