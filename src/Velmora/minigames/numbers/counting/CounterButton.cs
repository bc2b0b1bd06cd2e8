using System.Numerics;
using Material.Icons;

namespace Velmora;

/// <summary>A sheep with a number.</summary>
public sealed class CounterButton : Component
{
    private const float FadeTime = 0.25f,
        JumpHeight = 36,
        JumpTime = 0.3f,
        PoseTime = 1.2f;

    /// <summary>Offset of every second column, as a share of the cell's height, so that the flock looks less regular.</summary>
    private const float Lower = 0.165f;

    private static readonly BoxStyle Normal = Coin(Look.Gold, Look.GoldLip),
        Correct = Coin(Look.Mint, Look.MintLip),
        Incorrect = Coin(Look.Coral, Look.CoralLip),
        Deaf = Coin("#D5CCF0", "#A195CF"),
        Shadow = new() { Fill = Look.Ink.WithAlpha(0.28f), Corner = 30 };

    private Label _label = null!;
    private Box _coin = null!;
    private OpacityGroup _groupCorrect = null!,
        _groupIncorrect = null!;

    public ClickReaction button { get; private set; } = null!;

    /// <summary>Parent of the shape.</summary>
    public Node AssetParent { get; private set; } = null!;

    /// <summary>True after the right tap: the sheep sleeps and ignores the mistakes that follow.</summary>
    public bool Asleep { get; private set; }

    public string Text => _label.Text;

    /// <summary>Position above the head, from the cell's middle. Points there don't hide the sleeping face.</summary>
    public Vector2 OverHead => AssetParent.Position + new Vector2(0, 0.4f * AssetParent.Box.CurrentSize.Y);

    /// <summary>Adds a hidden sheep of any size. The coin with the number is at its feet.</summary>
    public static CounterButton New(Node parent, string text, bool low)
    {
        var node = new Node("Sheep " + text, parent) { On = false };
        var sheep = node.Add<CounterButton>();
        node.Add<TapArea>();
        sheep.button = node.Add<ClickReaction>();
        sheep.button.ClickSound = "";
        var down = low ? Lower : 0;
        Part(node, "Shadow", 0.2f, 0.36f - down, 0.85f, 0.43f - down).AddBox(Shadow).Hits = false;
        // Larger than the cell, because drawings of animals have a margin.
        sheep.AssetParent = Part(node, "Shape", -0.14f, 0.33f - down, 1.14f, 1.05f - down);
        var coin = Part(node, "Coin", text.Length > 1 ? 0.28f : 0.48f, 0.2f - down, 1, 0.5f - down);
        sheep._coin = coin.AddBox(Normal);
        sheep._coin.Hits = false;
        var words = coin.Fill("Number", 12);
        words.Box.InsetMin += new Vector2(0, 10);
        sheep._label = words.Write(OperatorSign.InPrint(text), TextStyle.Hero.At(80), Align.Middle).Tone(Look.Ink).Shrink(30);
        sheep._label.Wrap = false;
        sheep._groupCorrect = Verdict(coin, MaterialIconKind.CheckBold);
        sheep._groupIncorrect = Verdict(coin, MaterialIconKind.CloseThick);
        node.On = true;
        return sheep;
    }

    /// <summary>Keeps a photo inside the cell. It has no margin and would hide the numbers of the neighbours.</summary>
    public void KeepWithinCell()
    {
        var box = AssetParent.Box;
        (box.AnchorMin, box.AnchorMax) = (box.AnchorMin with { X = 0.04f }, new(0.96f, box.AnchorMax.Y - 0.07f));
    }

    private static BoxStyle Coin(Rgba face, Rgba lip) =>
        new()
        {
            Fill = face,
            Lip = 10,
            LipColor = lip,
            Corner = 62,
            TopLight = 4,
            Shadow = Styles.ButtonShadow,
        };

    private static Node Part(Node parent, string name, float left, float low, float right, float top)
    {
        var node = new Node(name, parent);
        (node.Box.AnchorMin, node.Box.AnchorMax) = (new(left, low), new(right, top));
        node.Box.InsetMin = node.Box.InsetMax = Vector2.Zero;
        return node;
    }

    private static OpacityGroup Verdict(Node coin, MaterialIconKind sign)
    {
        var node = coin.Fill("Verdict", 20);
        node.Box.InsetMin += new Vector2(0, 10);
        var glyph = node.Add<Glyph>();
        glyph.Kind = sign;
        glyph.Color = Look.Ink;
        node.On = false;
        return node.Add<OpacityGroup>();
    }

    protected override void OnShow() => _coin.Style = Normal;

    private string Pose
    {
        set
        {
            if (AssetParent.FindChild<LivingSheep>() is { } sheep)
                sheep.Pose = value;
        }
    }

    /// <summary>Shows a pose for a moment, unless the sheep sleeps.</summary>
    public void Do(string pose, float seconds = PoseTime)
    {
        if (Asleep)
            return;
        Pose = pose;
        CancelCalls(StandStill);
        CallLater(StandStill, seconds);
    }

    private void StandStill()
    {
        if (!Asleep)
            Pose = LivingSheep.Stand;
    }

    public void GoToSleep()
    {
        Asleep = true;
        Pose = LivingSheep.Sleep;
    }

    /// <summary>Lets the sheep look away and its coin fade for some seconds, in which taps are ignored.</summary>
    public void TurnAway(float seconds)
    {
        Do(LivingSheep.LookAround, seconds);
        _coin.Style = Deaf;
        FadeNumber(0.45f, 0.1f);
        // This sheep may have been the previous mistake.
        Tweens.KillAll(_groupIncorrect.Node);
        _groupIncorrect.Node.On = false;
        ComeBack(seconds);
    }

    public void MarkAsCorrect()
    {
        // The coin may not yet have recovered from a mistake.
        CancelCalls(SetToNormal);
        SetToNormal();
        Mark(_groupCorrect, Correct, 0.1f);
        Do(LivingSheep.Jump);
        Asleep = true;
        AssetParent.Hop(JumpHeight, JumpTime);
        CallLater(GoToSleep, JumpTime);
    }

    /// <summary>Marks the tapped sheep as wrong. It stands out from those that turn away.</summary>
    public void MarkAsWrong(float seconds)
    {
        Mark(_groupIncorrect, Incorrect, 0);
        Do(LivingSheep.Startled, seconds);
        ComeBack(seconds);
    }

    /// <summary>Replaces a fade that is still running, because the next mistake may come before it ends.</summary>
    private void FadeNumber(float alpha, float seconds)
    {
        Tweens.Kill(_label);
        _label.FadeTo(alpha, seconds);
    }

    private void ComeBack(float seconds)
    {
        CancelCalls(SetToNormal);
        CallLater(SetToNormal, seconds);
    }

    private void Mark(OpacityGroup group, BoxStyle coin, float delay)
    {
        button.Interactable = false;
        _coin.Style = coin;
        FadeNumber(0, FadeTime);
        Tweens.KillAll(group.Node);
        group.Alpha = 1;
        group.Node.On = true;
        group.Node.ScaleTo(1, 0.25f).From(Vector2.Zero).Ease(Ease.OutBack).Delay(delay);
    }

    public void SetToNormal()
    {
        button.Interactable = true;
        _coin.Style = Normal;
        FadeNumber(1, FadeTime);
        _groupIncorrect.FadeOut(FadeTime).OnEnd(() => _groupIncorrect.Node.On = false);
    }
}
