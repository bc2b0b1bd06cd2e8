using System.Numerics;

namespace Velmora;

/// <summary>
/// One tween of its node, set up in a template: what moves, from where to where, how long. It plays whenever the node is
/// shown, or when <see cref="Play"/> is called.
/// </summary>
public sealed class SimpleTweener : Component
{
    public enum TweenType { None = 0, Position = 5, AnchoredPosition = 6, Scale = 10, Rotation = 15, Color = 20, Fade = 25, AnchorMin = 35, AnchorMax = 36 }

    private Tween? _playing;

    public bool autoPlay { get; set; } = true;
    public TweenType Type { get; set; }

    /// <summary>For places, scales and anchors x and y; for turns the degrees about the x, y and z axis.</summary>
    public Vector3 FromVec3 { get; set; }
    public Vector3 ToVec3 { get; set; }
    public float FromFloat { get; set; }
    public float ToFloat { get; set; }
    public Rgba FromColor { get; set; } = Rgba.White;
    public Rgba ToColor { get; set; } = Rgba.White;

    /// <summary>Positions count from the parent.</summary>
    public bool IsLocal { get; set; }

    /// <summary>-1 is endless; 0 and 1 play once.</summary>
    public int Loops { get; set; }
    public Loop LoopType { get; set; }
    public Ease Ease { get; set; } = Ease.InOutQuad;
    public float Duration { get; set; } = 0.25f;
    public float Delay { get; set; }

    public float TotalDuration => Loops == -1 ? float.PositiveInfinity : Delay + Duration * Math.Max(Loops, 1);

    protected override void OnShow()
    {
        if (autoPlay) Play();
    }

    /// <summary>Starts anew from the start value, which is there at once; none when the node lacks what is tweened.</summary>
    public Tween? Play()
    {
        _playing?.Kill();
        return _playing = Make()?.Loops(Loops, LoopType).Delay(Delay).Ease(Ease);
    }

    /// <summary>Puts the node where the tween starts and leaves it there.</summary>
    public void GoToStartPosition()
    {
        if (Play() is { } tween) tween.Paused = true;
    }

    private Tween? Make()
    {
        var (from, to) = (new Vector2(FromVec3.X, FromVec3.Y), new Vector2(ToVec3.X, ToVec3.Y));
        return Type switch
        {
            TweenType.Position => (IsLocal ? Node.MoveTo(to, Duration) : Node.MoveWorldTo(to, Duration)).From(from),
            TweenType.AnchoredPosition => Node.PlaceTo(to, Duration).From(from),
            TweenType.Scale => Node.ScaleTo(to, Duration).From(from),
            TweenType.Rotation => Change(t => Turn(Vector3.Lerp(FromVec3, ToVec3, t))),
            TweenType.AnchorMin => Change(t => Node.Box.AnchorMin = Vector2.Lerp(from, to, t)),
            TweenType.AnchorMax => Change(t => Node.Box.AnchorMax = Vector2.Lerp(from, to, t)),
            TweenType.Color when Node.Get<Graphic>() is { } graphic => graphic.ColorTo(ToColor, Duration).From(FromColor),
            TweenType.Fade when Node.Get<OpacityGroup>() is { } group => group.FadeTo(ToFloat, Duration).From(FromFloat),
            TweenType.Fade when Node.Get<Graphic>() is { } graphic => graphic.FadeTo(ToFloat, Duration).From(FromFloat),
            TweenType.None => null,
            _ => Missing(),
        };
    }

    private ValueTween<float> Change(Action<float> set) => TweenExtensions.Value(Node, static () => 0, set, 1, Duration).From(0);

    private void Turn(Vector3 degrees) => (Node.TurnX, Node.TurnY, Node.Angle) = (degrees.X, degrees.Y, degrees.Z);

    private Tween? Missing()
    {
        Log.Error($"The SimpleTweener on '{Node.Path}' finds nothing there for {Type}");
        return null;
    }
}

/// <summary>Plays a tweener again and again while it is shown itself.</summary>
public sealed class SimpleTweenRepeater : Component
{
    public SimpleTweener? Target { get; set; }

    /// <summary>Seconds from one start to the next.</summary>
    public float Interval { get; set; }

    protected override void OnCreate()
    {
        // A flair plays its tweeners itself.
        if (Target?.Node.Get<AnimatedFlair>() != null) Target = null;
        if (Target == null) return;
        Target.autoPlay = false;
        if (float.IsPositiveInfinity(Target.TotalDuration)) Log.Error("Tween in SimpleTweenRepeater has infinite loops!");
    }

    protected override void OnShow()
    {
        if (Target != null) Run(Repeat(Target));
    }

    private IEnumerator<Wait> Repeat(SimpleTweener target)
    {
        while (true)
        {
            target.Play();
            yield return Wait.Seconds(Interval);
        }
    }
}
