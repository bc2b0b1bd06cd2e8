using System.Numerics;
using Material.Icons;

namespace Velmora;

/// <summary>One numbered sheep.</summary>
public sealed class CounterButton : Component
{
    private const float FadeTime = 0.25f, WrongTime = 1;

    private static readonly Gradient Normal = new("#FFFFFF", Look.Cream),
        Correct = new("#7FF3DD", Look.Mint),
        Incorrect = new("#FF9A8F", Look.Coral);

    private static readonly BoxStyle Plate = new()
    {
        Fill = Look.Cream,
        Lip = 10,
        LipColor = Look.CreamLip,
        Corner = 34,
        Shadow = Styles.SlabShadow,
    };

    private Label _label = null!;
    private GradientEffect _gradientTarget = null!;
    private OpacityGroup _groupCorrect = null!, _groupIncorrect = null!;

    public ClickReaction button { get; private set; } = null!;

    /// <summary>The shape stands here.</summary>
    public Node AssetParent { get; private set; } = null!;

    public string Text => _label.Text;

    /// <summary>Takes any size; the picture stands above the plate with the number.</summary>
    public static CounterButton New(Node parent, string text)
    {
        var node = new Node("Sheep " + text, parent) { On = false };
        var sheep = node.Add<CounterButton>();
        node.Add<TapArea>();
        sheep.button = node.Add<ClickReaction>();
        sheep.button.ClickSound = "";
        // Pictures keep a margin of their own, so they may reach over the cell.
        sheep.AssetParent = Part(node, "Shape", -0.13f, 0.2f, 1.13f, 1);
        var plate = Part(node, "Plate", 0.08f, 0.03f, 0.92f, 0.31f);
        plate.Dress(Plate).Hits = false;
        sheep._gradientTarget = plate.Add<GradientEffect>();
        var words = plate.Fill("Number", 6);
        words.Box.InsetMin += new Vector2(0, 10);
        sheep._label = words.Write(text, TextStyle.Hero.At(84), Align.Middle).Tone(Look.Ink).Shrink(30);
        sheep._label.Wrap = false;
        sheep._groupCorrect = Verdict(plate, MaterialIconKind.CheckBold);
        sheep._groupIncorrect = Verdict(plate, MaterialIconKind.CloseThick);
        node.On = true;
        return sheep;
    }

    private static Node Part(Node parent, string name, float left, float low, float right, float top)
    {
        var node = new Node(name, parent);
        (node.Box.AnchorMin, node.Box.AnchorMax) = (new(left, low), new(right, top));
        node.Box.InsetMin = node.Box.InsetMax = Vector2.Zero;
        return node;
    }

    private static OpacityGroup Verdict(Node plate, MaterialIconKind sign)
    {
        var node = plate.Fill("Verdict", 14);
        node.Box.InsetMin += new Vector2(0, 10);
        var glyph = node.Add<Glyph>();
        glyph.Kind = sign;
        glyph.Color = Look.Ink;
        node.On = false;
        return node.Add<OpacityGroup>();
    }

    protected override void OnShow() => _gradientTarget.Gradient = Normal;

    public void MarkAsCorrect(bool isCorrect)
    {
        button.Interactable = false;
        _gradientTarget.Gradient = isCorrect ? Correct : Incorrect;
        _label.FadeTo(0, FadeTime);
        var group = isCorrect ? _groupCorrect : _groupIncorrect;
        Tweens.KillAll(group.Node);
        group.Alpha = 1;
        group.Node.On = true;
        group.Node.ScaleTo(1, 0.25f).From(Vector2.Zero).Ease(Ease.OutBack).Delay(isCorrect ? 0.1f : 0);
        if (!isCorrect) CallLater(SetToNormal, WrongTime);
    }

    public void SetToNormal()
    {
        button.Interactable = true;
        _gradientTarget.Gradient = Normal;
        _label.FadeTo(1, FadeTime);
        _groupIncorrect.FadeOut(FadeTime).OnEnd(() => _groupIncorrect.Node.On = false);
    }
}
