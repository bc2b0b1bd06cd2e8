using System.Numerics;

namespace Velmora;

/// <summary>A short, large message for a special success, shown where it happened. It is coral for a loss.</summary>
public sealed class Praise : Component
{
    private const float Pop = 0.3f,
        HalfWidth = 310;

    /// <summary>Minimum distance from the edge of the screen. It includes the outline and the growing animation.</summary>
    private const float Room = HalfWidth + 35;

    private Label _words = null!;

    /// <param name="place">Position of the text, relative to the middle of its screen or world.</param>
    public void Show(string words, Vector2 place, float duration, Rgba? tone = null)
    {
        Tweens.KillAll(Node);
        _words.Text = words;
        _words.Tone(tone ?? Look.Gold);
        Node.Position = new(Math.Clamp(place.X, Room - Look.Width / 2, Look.Width / 2 - Room), place.Y);
        (Node.Scale, Node.On) = (Vector2.Zero, true);
        new Sequence(Node)
            .Append(Node.ScaleTo(1, Pop).Ease(GameBoard.Appearing))
            .Pause(duration - 2 * Pop)
            .Append(Node.ScaleTo(0, Pop).Ease(Ease.InBack))
            .OnEnd(() => Node.On = false);
    }

    public static Praise Build(Node parent, float size = 104)
    {
        var node = new Node("Praise", parent) { On = false, Angle = 4 };
        node.Box.Size = new(2 * HalfWidth, 130);
        var praise = node.Add<Praise>();
        praise._words = node.Write("", TextStyle.Board.At(size), Align.Middle).Tone(Look.Gold).Shrink(60);
        (praise._words.Wrap, praise._words.Outline, praise._words.OutlineColor) = (false, 14, Look.Ink);
        return praise;
    }
}
