using System.Numerics;

namespace Velmora;

/// <summary>An offer in the row at the top of the store. Cards beside the middle are tilted and a little lower.</summary>
public sealed class StoreCard : Component, IScrollSnapTransitionEffect
{
    public const float Width = 440,
        Height = 300;
    private const float Lean = 8,
        Drop = 30;

    private Node _card = null!,
        _flair = null!;

    /// <summary>Whether the offer is available now.</summary>
    public Func<bool> ShouldShow { get; private set; } = () => true;

    public void UpdateTransitionEffect(Vector2 displacementFromCenter, SnapScroller view)
    {
        var away = Math.Clamp(displacementFromCenter.X / Width, -1, 1);
        _card.Angle = -Lean * away;
        _card.Position = new(0, -Drop * MathF.Abs(away));
    }

    /// <summary>Shakes the picture to attract attention.</summary>
    public void PlayFlair()
    {
        Tweens.Complete(_flair);
        _flair.PunchAngle(9, 0.8f, 4, 1);
    }

    /// <param name="picture">Adds the picture to its node on the right.</param>
    public static RaisedButton On(
        Node parent,
        string tag,
        string words,
        string lead,
        Pair colors,
        Rgba lip,
        Action<Node> picture,
        Func<bool>? shouldShow = null
    )
    {
        var node = new Node(tag, parent);
        node.Box.Size = new(Width, Height);
        var card = node.Add<StoreCard>();
        if (shouldShow != null)
            card.ShouldShow = shouldShow;
        card._card = new Node("Card", node);
        card._card.Box.Size = new(Width, Height);
        card._card.AddBox(
            new BoxStyle
            {
                Fill = colors.From,
                FillTo = colors.To,
                Diagonal = true,
                Corner = 40,
                Lip = 10,
                LipColor = lip,
                Shadow = Styles.CardShadow,
            }
        );
        card._flair = card._card.Put("Picture", 220, 60, 200, 200);
        picture(card._flair);
        card._card.AddTag(tag, Look.Cream, 28, 0, 42);
        card._card.Text(words, TextStyle.Hero.At(62), 28, 50, 220, 136).Tone(Look.Ink);
        return card._card.AddButton(lead, ButtonKind.OnBright, 28, 208, 176, 64);
    }
}
