/*
 * Shows a praise sign with confetti for a given time and then hides itself. Build creates it
 * hidden, and each call of Show plays it once.
 */
namespace Velmora;

/// <summary>Praise for a good lap. The sign drops in from above, with confetti.</summary>
public sealed class LapBanner : Component
{
    private const float Drop = 420,
        DropTime = 0.4f;

    private Node _sign = null!;

    public void Show(float seconds)
    {
        Node.On = true;
        // Ends an earlier drop, so that the sign is at rest before it is moved. The shift up by
        // 420 and the tween down by 420 cancel out, and the sign lands in its place.
        Tweens.Complete(_sign);
        _sign.MoveBy(new(0, -Drop), DropTime).Ease(Ease.OutBack);
        _sign.Position += new System.Numerics.Vector2(0, Drop);
        var paper = Confetti.Throw(Node, 30);
        CallLater(
            () =>
            {
                paper.Destroy();
                Node.On = false;
            },
            seconds
        );
    }

    internal static LapBanner Build(Node board, string words)
    {
        var node = board.Fill(words);
        node.On = false;
        var banner = node.Add<LapBanner>();
        banner._sign = node.Put("Sign", 115, 216, 520, 190);
        banner._sign.Angle = 2;
        banner._sign.Add<ScoreSign>().Hits = false;
        banner._sign.Text(words, TextStyle.Hero.At(82), 32, 32, 456, 118, Align.Middle).Tone(Look.Gold).Shrink(40);
        return banner;
    }
}
