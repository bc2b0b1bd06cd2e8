using System.Numerics;

namespace Velmora;

/// <summary>Points over the place of a bubble. They come in dozens, so they are small and short.</summary>
public sealed class BubbleShooterPointsVfx : WorldPointsVfx
{
    public const string TemplateKey = "Injected/Effects/BubblePoints";

    private const float Rise = 25, Time = 0.9f, Worthwhile = 500;

    private float _rise;

    protected override float AnimationDistance => _rise;
    protected override float Size => Points >= Worthwhile ? 0.62f : 0.46f;

    [Template(TemplateKey)] private static Node Build() => Build<BubbleShooterPointsVfx>(chips: false);

    public void Show(int points, Vector2 worldPosition, Camera gameCamera, bool animUp)
    {
        _rise = animUp ? Rise : 0;
        SetPlace(worldPosition, gameCamera);
        SetAnimationDuration(Time).SetPointsValue(points).Animate();
    }
}

/// <summary>A few large words for a large deed, where it was done.</summary>
public sealed class BubbleShooterPraise : Component
{
    private const float Pop = 0.3f, Margin = 310;

    private Label _words = null!;

    /// <param name="place">In the world.</param>
    public void Show(string words, Vector2 place, float duration)
    {
        Tweens.KillAll(Node);
        _words.Text = words;
        Node.Position = new(Math.Clamp(place.X, Margin - Look.Width / 2, Look.Width / 2 - Margin), place.Y);
        (Node.Scale, Node.On) = (Vector2.Zero, true);
        new Sequence(Node)
            .Append(Node.ScaleTo(1, Pop).Ease(Ease.OutBack))
            .Pause(duration - 2 * Pop)
            .Append(Node.ScaleTo(0, Pop).Ease(Ease.InBack))
            .OnEnd(() => Node.On = false);
    }

    internal static BubbleShooterPraise Build(Node world)
    {
        var node = new Node("Praise", world) { On = false, Angle = 4 };
        node.Box.Size = new(2 * Margin, 130);
        var praise = node.Add<BubbleShooterPraise>();
        praise._words = node.Write("", TextStyle.Board.At(104), Align.Middle).Tone(Look.Gold).Shrink(60);
        (praise._words.Wrap, praise._words.Outline, praise._words.OutlineColor) = (false, 14, Look.Ink);
        return praise;
    }
}
