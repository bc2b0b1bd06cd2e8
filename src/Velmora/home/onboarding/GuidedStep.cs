namespace Velmora;

/// <summary>
/// A step of the introduction for new players. The robot explains what to do and a hand shows where to tap, while the rest is dimmed.
/// </summary>
public abstract class GuidedStep : BaseConditionalOverlay
{
    private const int Order = 4;
    private const float Top = 880,
        Height = 448,
        ButtonTop = 364,
        ButtonWidth = 342,
        ButtonHeight = 88;

    [Inject]
    protected readonly ILocalUser _localUser = null!;

    private Node _guide = null!,
        _speech = null!,
        _hand = null!;
    private RaisedButton? _awaited;
    private Label _head = null!,
        _line = null!;
    private bool _isComing;

    protected int Rounds => _localUser.basicMinigameStats.allTime.roundCount;

    /// <summary>The button below the text. When it is hidden, the player continues by tapping where the hand points.</summary>
    protected RaisedButton Continue { get; private set; } = null!;
    protected RaisedButton Other { get; private set; } = null!;

    /// <summary>Y position of the robot.</summary>
    protected float SpeechTop
    {
        set => _speech.At(0, value, Look.Width, Height);
    }

    /// <summary>Only one step is active per visit. It does not take the overlay slot, so other overlays are shown first.</summary>
    public override OverlayTypes Display(bool visible)
    {
        _isComing = visible && !Node.Parent!.Children.Any(other => other != Node && other.Get<GuidedStep>() is { _isComing: true });
        base.Display(_isComing);
        return rootPanel?.currentOverlay ?? OverlayTypes.none;
    }

    /// <summary>The step has been shown during this visit.</summary>
    protected bool HasSpoken => _guide.On;

    internal bool IsSpeaking => _guide.OnInTree;

    /// <summary>A popup covers the page, or a new level is about to be celebrated.</summary>
    protected bool IsCovered => _displayManager.CurrentPopup != null || _localUser.newIQ;

    protected bool IsFree => !IsCovered && rootPanel is not AppPanel { IsCelebrating: true };

    protected void Say(string head, string line, string go = "", string other = "")
    {
        _guide.On = true;
        (_head.Text, _line.Text) = (head, line);
        (Continue.Node.On, Continue.Text) = (go.Length > 0, go);
        (Other.Node.On, Other.Text) = (other.Length > 0, other);
        var alone = Continue.Node.On != Other.Node.On;
        foreach (var (button, x) in new[] { (Other, Look.Margin), (Continue, Look.Width - Look.Margin - ButtonWidth) })
            button.Node.At(alone ? Look.Margin : x, ButtonTop, alone ? Look.Content : ButtonWidth, ButtonHeight);
    }

    /// <summary>Shows a part of the page above the dimmed rest, with the hand on it.</summary>
    /// <param name="x">Offset of the hand from the part's centre.</param>
    protected void PointAt(Node part, float x, float y)
    {
        FocusElement(part, 1);
        ShowHand(part, x, y);
    }

    /// <summary>Shows the hand without dimming the page.</summary>
    protected void ShowHand(Node part, float x, float y)
    {
        _hand.On = true;
        _hand.Position = Node.ToLocal(part.ToWorld(new(x, y)));
    }

    protected void HideHand() => _hand.On = false;

    /// <summary>Also ends the step when the button is pressed.</summary>
    protected void PointAt(RaisedButton button, float x, float y)
    {
        PointAt(button.Node, x, y);
        _awaited = button;
        button.Clicked += HidePanel;
    }

    public void HidePanel() => Node.On = false;

    /// <summary>The player has tapped "Later", so the step does not appear again.</summary>
    protected bool WasPutOff => VelmoraPrefs.Store.GetInt(GetType().Name) > 0;

    protected void PutOff()
    {
        VelmoraPrefs.Store.Set(GetType().Name, 1);
        HidePanel();
    }

    protected override void Reset()
    {
        base.Reset();
        _isComing = false;
        _guide.On = _hand.On = false;
        if (_awaited != null)
            _awaited.Clicked -= HidePanel;
        _awaited = null;
    }

    /// <param name="order">Drawing order. It must be above the page's own layers.</param>
    protected static T On<T>(Node page, int order = Order)
        where T : GuidedStep, new()
    {
        var node = page.Fill(typeof(T).Name);
        var step = node.Add<T>();
        node.Add<CanvasLayer>().Order = order;
        var guide = step._guide = node.Fill("Guide");
        guide.AddBox(Styles.Dimmer);
        // The robot is partly hidden behind its speech bubble.
        var speech = step._speech = guide.Put("Speech", 0, Top, Look.Width, Height);
        speech.Sprite("helpers/robot-greeting", 40, 0, 248, 310);
        var paper = speech.Put("Paper", Look.Margin, 192, Look.Content, 156);
        paper.AddBox(Styles.Paper with { Corner = 36, Lip = 10 });
        step._head = paper.Text("", TextStyle.Head.At(46), 32, 20, 636, 56).Tone(Look.Ink).Shrink(28);
        step._line = paper.Text("", TextStyle.Body, 32, 82, 636, 40).Tone(Look.Ink).OneLine();
        step.Other = speech.AddButton("Later", ButtonKind.Secondary, 0, ButtonTop, ButtonWidth, ButtonHeight);
        step.Continue = speech.AddButton("Go on", ButtonKind.Primary, 0, ButtonTop, ButtonWidth, ButtonHeight);
        step._hand = new Node("Hand", node);
        step._hand.Box.Size = new(150, 150);
        step._hand.Add<CanvasLayer>().Order = order + 2;
        var hand = step._hand.Fill("Picture").Add<SpritePicture>();
        (hand.Key, hand.Hits) = ("hands/tap", false);
        var tap = hand.Node.Add<SimpleTweener>();
        (tap.Type, tap.Duration, tap.Loops, tap.LoopType) = (SimpleTweener.TweenType.Scale, 0.45f, -1, Loop.BackAndForth);
        (tap.FromVec3, tap.ToVec3) = (new(1, 1, 1), new(0.84f, 0.84f, 1));
        guide.On = step._hand.On = node.On = false;
        return step;
    }
}
