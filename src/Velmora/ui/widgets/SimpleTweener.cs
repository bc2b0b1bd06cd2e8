using System.Numerics;

namespace Velmora;

/// <summary>
/// How a rotation reaches its end: by the shorter direction, through all degrees, or by adding the end value to the start.
/// </summary>
public enum RotateMode
{
    Fast,
    FastBeyond360,
    WorldAxisAdd,
    LocalAxisAdd,
}

/// <summary>
/// A tween of its node that is defined in a template. It plays each time the node is shown, and when <see cref="Play"/> is called.
/// </summary>
public sealed class SimpleTweener : Component
{
    public enum TweenType
    {
        None = 0,
        Position = 5,
        AnchoredPosition = 6,
        Scale = 10,
        Rotation = 15,
        Color = 20,
        Fade = 25,
        UVScroll = 30,
        AnchorMin = 35,
        AnchorMax = 36,
        Fill = 40,
    }

    public bool autoPlay { get; set; } = true;
    public TweenType Type { get; set; }

    /// <summary>For positions, scales, sizes, and anchors x and y. For rotations, the degrees about the x, y and z axis.</summary>
    public Vector3 FromVec3 { get; set; }
    public Vector3 ToVec3 { get; set; }
    public float FromFloat { get; set; }
    public float ToFloat { get; set; }
    public Rgba FromColor { get; set; } = Rgba.White;
    public Rgba ToColor { get; set; } = Rgba.White;

    /// <summary>Positions and rotations are relative to the parent.</summary>
    public bool IsLocal { get; set; }
    public RotateMode RotateMode { get; set; } = RotateMode.FastBeyond360;

    /// <summary>-1 repeats without end; 0 and 1 play once.</summary>
    public int Loops { get; set; }
    public Loop LoopType { get; set; }
    public Ease Ease { get; set; } = Ease.InOutQuad;

    /// <summary>A custom easing curve.</summary>
    public Curve CustomEaseCurve
    {
        set => Ease = new(value.At);
    }
    public float Duration { get; set; } = 0.25f;
    public float Delay { get; set; }

    public float TotalDuration => Loops == -1 ? float.PositiveInfinity : Delay + Duration * Math.Max(Loops, 1);

    protected override void OnShow()
    {
        if (autoPlay)
            Play();
    }

    /// <summary>Restarts the tween; the start value is set at once. Null when the node lacks the property to tween.</summary>
    public Tween? Play()
    {
        Tweens.KillId(this);
        return Make()?.Loops(Loops, LoopType).Delay(Delay).Ease(Ease).Id(this);
    }

    /// <summary>Sets the start value without playing.</summary>
    public void GoToStartPosition()
    {
        if (Play() is not { } tween)
            return;
        tween.Paused = true;
        // A rotation sets its start value only after the delay, so set it here.
        if (Type == TweenType.Rotation)
            Turn(FromVec3);
    }

    /// <summary>Uses the node's current value as the start.</summary>
    public void SetCurrentAsStart() => FromVec3 = Current() ?? FromVec3;

    /// <summary>Uses the node's current value as the end.</summary>
    public void SetCurrentAsEnd() => ToVec3 = Current() ?? ToVec3;

    private Vector3? Current()
    {
        switch (Type)
        {
            case TweenType.AnchorMin:
                return new(Node.Box.AnchorMin, 0);
            case TweenType.AnchorMax:
                return new(Node.Box.AnchorMax, 0);
            case TweenType.AnchoredPosition or TweenType.None:
                return null;
            default:
                Log.Error("TODO: Not Yet Supported");
                return null;
        }
    }

    private Tween? Make()
    {
        var (from, to) = (new Vector2(FromVec3.X, FromVec3.Y), new Vector2(ToVec3.X, ToVec3.Y));
        switch (Type)
        {
            case TweenType.Position:
                return (IsLocal ? Node.MoveTo(to, Duration) : Node.MoveWorldTo(to, Duration)).From(from);
            case TweenType.Scale:
                return Node.ScaleTo(to, Duration).From(from);
            case TweenType.Rotation:
                return Rotate();
            case TweenType.AnchoredPosition or TweenType.AnchorMin or TweenType.AnchorMax:
                if (Node.Rect is not { } box)
                    return Missing("No RectTransform assigned to SimpleTweener!");
                if (Type == TweenType.AnchoredPosition)
                    return Node.PlaceTo(to, Duration).From(from);
                return Type == TweenType.AnchorMin
                    ? TweenExtensions.Value(Node, () => box.AnchorMin, v => box.AnchorMin = v, to, Duration).From(from)
                    : TweenExtensions.Value(Node, () => box.AnchorMax, v => box.AnchorMax = v, to, Duration).From(from);
            case TweenType.Color:
                return Node.Get<Graphic>()?.ColorTo(ToColor, Duration).From(FromColor) ?? Missing("No Graphic on SimpleTweener!");
            case TweenType.Fade:
                return Node.Get<OpacityGroup>()?.FadeTo(ToFloat, Duration).From(FromFloat)
                    ?? Node.Get<Graphic>()?.FadeTo(ToFloat, Duration).From(FromFloat)
                    ?? Missing("No CanvasGroup or Graphic assigned to SimpleTweener!");
            case TweenType.UVScroll:
                if (Node.Get<TexturePicture>() is not { } texture)
                    return Missing("No RawImage on SimpleTweener!");
                var size = texture.Window.Size;
                return TweenExtensions
                    .Value(texture, () => texture.Window.Min, v => texture.Window = new(v.X, v.Y, size.X, size.Y), to, Duration)
                    .From(from);
            case TweenType.Fill:
                if (Node.Get<SpritePicture>() is not { } picture)
                    return Missing("No Image assigned to SimpleTweener!");
                return TweenExtensions.Value(picture, () => picture.Fill, v => picture.Fill = v, ToFloat, Duration).From(FromFloat);
            default:
                return null;
        }
    }

    private ValueTween<float> Rotate()
    {
        var rotation = RotateMode switch
        {
            RotateMode.Fast => new(Short(ToVec3.X - FromVec3.X), Short(ToVec3.Y - FromVec3.Y), Short(ToVec3.Z - FromVec3.Z)),
            RotateMode.FastBeyond360 => ToVec3 - FromVec3,
            _ => ToVec3,
        };
        return TweenExtensions.Value(Node, static () => 0, t => Turn(FromVec3 + rotation * t), 1, Duration);

        static float Short(float degrees) => MathF.IEEERemainder(degrees, 360);
    }

    private void Turn(Vector3 degrees)
    {
        (Node.TurnX, Node.TurnY) = (degrees.X, degrees.Y);
        if (IsLocal)
            Node.Angle = degrees.Z;
        else
            Node.WorldAngle = degrees.Z;
    }

    private static Tween? Missing(string message)
    {
        Log.Error(message);
        return null;
    }
}

/// <summary>Restarts a tweener regularly while this component is shown.</summary>
public sealed class SimpleTweenRepeater : Component
{
    private IDisposable? _next;

    public SimpleTweener? Target { get; set; }

    /// <summary>Seconds between two starts.</summary>
    public float Interval { get; set; }

    protected override void OnCreate()
    {
        // An AnimatedFlair plays its tweeners itself.
        if (Target?.Node.Get<AnimatedFlair>() != null)
            Target = null;
        if (Target == null)
            return;
        Target.autoPlay = false;
        if (float.IsPositiveInfinity(Target.TotalDuration))
            Log.Error("Tween in SimpleTweenRepeater has infinite loops!");
    }

    protected override void OnShow() => Play();

    /// <summary>Plays now, and again after the interval.</summary>
    public void Play()
    {
        _next?.Dispose();
        if (Target == null)
            return;
        Target.Play();
        _next = App.Timers.After(Interval, Play);
    }

    protected override void OnHide() => _next?.Dispose();
}
