namespace Velmora;

/// <summary>A face that spins on a round plate. Build one and clone it for the others.</summary>
public sealed class SmileyButton : Component
{
    /// <summary>Corner radius that makes plates of any size round.</summary>
    private const float Round = 400;

    /// <summary>Keeps spinning hats and horns away from the neighbours.</summary>
    private const float FaceMargin = 0.01f,
        Swollen = 1.08f,
        SlowTurn = 20;
    private static readonly BoxStyle Plate = new() { Fill = Rgba.White.WithAlpha(0.24f), Corner = Round };
    private static readonly BoxStyle Found = new()
    {
        Fill = Look.Cream,
        Corner = Round,
        Shadow = Styles.CardShadow,
    };

    private Box _plate = null!;
    private SpritePicture image = null!;
    private ClickReaction _click = null!;

    public static SmileyButton New(Node parent)
    {
        var node = new Node("Emoji", parent);
        var button = node.Add<SmileyButton>();
        button._plate = node.Fill("Plate").AddBox(Plate);
        button.image = node.Fill("Face").Add<SpritePicture>();
        button.image.Hits = false;
        (button.image.Node.Box.AnchorMin, button.image.Node.Box.AnchorMax) = (new(FaceMargin), new(1 - FaceMargin));
        button._click = node.Add<ClickReaction>();
        return button;
    }

    public void NotifyOnClick(Action<SmileyButton> callback) => _click.Clicked += () => callback(this);

    public void Show(string sprite, int angle, float spin, float delay)
    {
        var face = image.Node;
        image.Key = sprite;
        _plate.Style = Plate;
        Tweens.KillAll(Node);
        Tweens.KillAll(face);
        TweenExtensions.Value(face, static () => 0, turn => face.Angle = angle + 360 * turn, 1, spin).Ease(Ease.Linear).Loops(-1);
        Node.ScaleTo(1, 0.2f).From(default).Ease(GameBoard.Appearing).Delay(delay);
    }

    /// <summary>Lights up the plate.</summary>
    public void Reveal(bool swell)
    {
        _plate.Style = Found;
        if (swell)
            Node.ScaleTo(Swollen, 0.2f).Ease(Ease.OutBack);
    }

    /// <summary>Sets the face upright and turns it slowly, so that it can be compared with the others.</summary>
    public void ShowFace()
    {
        var face = image.Node;
        Tweens.KillAll(face);
        face.TurnTo(0, 0.25f).Ease(Ease.OutCubic).OnEnd(() => face.SpinTo(360, SlowTurn).From(0).Ease(Ease.Linear));
    }

    public void Pulse(bool on) => _plate.Node.Breathe(on, 1.08f, 0.5f);

    public void StandStill() => Tweens.KillAll(image.Node);
}
