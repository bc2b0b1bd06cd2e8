using Engine;
using R3;

namespace Velmora;

/// <summary>
/// The app's button behaviour: it grows while pressed, plays a click sound, ignores double taps and detects long presses.
/// </summary>
public class ClickReaction : Component, IPointerDown, IPointerUp, IPointerClick, IPressable
{
    private const double LongPressTime = 0.5;

    private readonly Dictionary<Graphic, Rgba> _colors = [];
    private Rgba _originalColor = Rgba.White;
    private System.Numerics.Vector2 _scale = System.Numerics.Vector2.One;
    private double _lastClick = double.NegativeInfinity,
        _pressStart;
    private bool _pressing,
        _grown,
        _longPressed,
        _ignored,
        _interactable = true;

    [Inject(Optional = true)]
    private ISoundManager? _sounds = null;

    [Inject(Optional = true)]
    private IDevice? _device = null;

    /// <summary>The node that grows and shakes. By default the first opacity group below this node, or the node itself.</summary>
    public Node? Scaled { get; set; }
    public bool PulseOnClick { get; set; } = true;

    /// <summary>Scale while pressed. Very large buttons use a smaller value.</summary>
    public float PressScale { get; set; } = 1.1f;

    /// <summary>The picture that changes its colour while pressed.</summary>
    public Graphic? ButtonSPT { get; set; }

    /// <summary>Tints the picture and <see cref="TintTargets"/> with <see cref="TintColor"/> while pressed.</summary>
    public bool TintOnClick { get; set; }
    public Rgba TintColor { get; set; } = Rgba.White;
    public List<Graphic> TintTargets { get; } = [];

    /// <summary>Factor of the picture's brightness while pressed; negative for no change.</summary>
    public float LightenOnClick { get; set; } = -1;

    /// <summary>Key of the sound for an accepted click.</summary>
    public string ClickSound { get; set; } = "click";
    public bool ReactOnPress { get; set; } = true;
    public bool ReactOnClick { get; set; } = true;
    public bool LongPressEnabled { get; set; }

    /// <summary>Seconds after a click in which further clicks are ignored. 0 in games that need fast taps.</summary>
    public double ClickGuard { get; set; } = 0.25;
    public bool WasClicked { get; private set; }

    /// <summary>True after a long press: its release does not count as a click.</summary>
    public bool WasLongPress => _longPressed;

    /// <summary>False makes the button ignore presses.</summary>
    public bool Interactable
    {
        get => _interactable;
        set
        {
            if (_interactable == value)
                return;
            _interactable = value;
            InteractableChanged?.Invoke(value);
        }
    }

    public event Action? Clicked;
    public event Action? LongPressed;

    /// <summary>For the button's look: true when it is pressed, false when it is released.</summary>
    public event Action<bool>? Held;
    public event Action<bool>? InteractableChanged;

    protected override void OnCreate()
    {
        Scaled ??= Node.FindChild<OpacityGroup>()?.Node ?? Node;
        if (Scaled.Scale.Length() > 0.01f)
            _scale = Scaled.Scale;
        if (ButtonSPT != null)
            _originalColor = ButtonSPT.Color;
        foreach (var target in TintTargets)
            _colors[target] = target.Color;
    }

    protected override void OnShow()
    {
        // Tweens that began in this frame stay: the parent may be animating this button in.
        Tweens.KillEarlier(Scaled!);
        WasClicked = false;
    }

    protected override void OnHide() => OnPointerUp(null);

    private bool Reacts => _interactable && PointerSystem.Interactable(Node);

    public void OnPointerDown(PointerEvent? e)
    {
        _ignored = !Reacts;
        if (_ignored)
            return;
        _pressing = LongPressEnabled;
        _longPressed = false;
        _pressStart = App.Clock.RawTime;
        Held?.Invoke(true);
        if (!ReactOnPress)
            return;
        if (TintOnClick)
            Tint(TintColor);
        if (LightenOnClick > 0 && ButtonSPT != null)
            ButtonSPT.Color = _originalColor * LightenOnClick;
        _grown = PulseOnClick;
        if (_grown)
            Resize(PressScale);
    }

    public void OnPointerUp(PointerEvent? e)
    {
        _pressing = false;
        Held?.Invoke(false);
        if (TintOnClick)
            Tint(Rgba.White);
        else if (LightenOnClick > 0 && ButtonSPT != null)
            ButtonSPT.Color = _originalColor;
        // Resize only after a press that counted. Otherwise a release would stop an animation that is hiding the button.
        if (_grown)
            Resize(1);
        _grown = false;
    }

    public void OnPointerClick(PointerEvent? e)
    {
        // A press that began while the button was disabled is not a click, even if the button is enabled at its release.
        var early = e != null && _ignored;
        if (early || !Reacts || !ReactOnClick || _longPressed || App.Clock.RawTime - _lastClick < ClickGuard - 1e-6)
            return;
        if (ClickSound.Length > 0)
            _sounds?.PlayOneShot(ClickSound);
        _lastClick = App.Clock.RawTime;
        Clicked?.Invoke();
        WasClicked = true;
        if (ReactOnPress || !PulseOnClick)
            return;
        Resize(1);
        Scaled!.PunchScale(0.2f, 0.2f, 1, 0);
    }

    protected override void OnFrame()
    {
        if (!_pressing || _longPressed || App.Clock.RawTime - _pressStart < LongPressTime)
            return;
        _longPressed = true;
        LongPressed?.Invoke();
        if (VelmoraPrefs.VibrateOnInvalidEquation)
            _device?.Vibrate();
        if (PulseOnClick)
            Resize(1);
        Scaled!.PunchAngle(10, 0.5f, 10, 100);
    }

    /// <summary>Ends a running punch first: it would subtract its offset from the new size.</summary>
    private void Resize(float scale)
    {
        Tweens.KillSwings(Scaled!);
        Scaled!.Scale = _scale * scale;
    }

    private void Tint(Rgba tint)
    {
        if (ButtonSPT != null)
            ButtonSPT.Color = tint * _originalColor;
        foreach (var (target, color) in _colors)
            target.Color = tint * color;
    }
}

public static class ClickReactionExtensions
{
    public static Observable<Unit> OnClickAsObservable(this ClickReaction reaction) =>
        Observable.FromEvent(handler => reaction.Clicked += handler, handler => reaction.Clicked -= handler);

    public static Observable<Unit> OnLongPressAsObservable(this ClickReaction reaction) =>
        Observable.FromEvent(handler => reaction.LongPressed += handler, handler => reaction.LongPressed -= handler);
}
