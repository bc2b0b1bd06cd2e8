/*
 * Tints the graphic on a button's node by polling the button's state in every frame. OnShow finds
 * the button and the graphic and forgets the colour shown before; Follow then picks the wanted
 * colour and acts only when it differs from the last one picked. The pointer handlers merely note
 * hovering, which the next Follow reads.
 */
namespace Engine;

/// <summary>Colours of a button for each state.</summary>
public sealed record ButtonColors
{
    public Rgba Normal { get; init; } = Rgba.White;
    public Rgba Highlighted { get; init; } = Rgba.White;
    public Rgba Pressed { get; init; } = new(0.8f, 0.8f, 0.8f, 1);
    public Rgba Selected { get; init; } = Rgba.White;
    public Rgba Disabled { get; init; } = new(0.8f, 0.8f, 0.8f, 0.5f);
    public float Multiplier { get; init; } = 1;

    /// <summary>Seconds to change from one colour to the next.</summary>
    public float Fade { get; init; } = 0.1f;
}

/// <summary>Tints the graphic on the button's node by the state of the button.</summary>
public sealed class ButtonTint : Component, IPointerEnter, IPointerExit
{
    private Button _button = null!;
    private Graphic? _target;
    private bool _hovered;
    private Rgba? _shown;
    private Tween? _fade;

    public ButtonColors Colors { get; set; } = new();

    void IPointerEnter.OnPointerEnter(PointerEvent e) => _hovered = true;

    void IPointerExit.OnPointerExit(PointerEvent e) => _hovered = false;

    protected override void OnShow()
    {
        _button = Node.GetOrAdd<Button>();
        _target = Node.Get<Graphic>();
        (_shown, _hovered) = (null, false);
        Follow();
    }

    protected override void OnFrame() => Follow();

    private void Follow()
    {
        // The first match wins, so a held button shows Pressed even while it is selected and
        // hovered.
        var wanted =
            !_button.Interactable ? Colors.Disabled
            : _button.IsHeld ? Colors.Pressed
            : App.Host.Keyboard.Selected == Node ? Colors.Selected
            : _hovered ? Colors.Highlighted
            : Colors.Normal;
        if (_target == null || _shown == wanted)
            return;
        var tinted = new Rgba(wanted.R * Colors.Multiplier, wanted.G * Colors.Multiplier, wanted.B * Colors.Multiplier, wanted.A);
        // A fade that still runs would go on writing its colour over the new one.
        _fade?.Kill();
        // Nothing is shown yet right after OnShow, so the first colour is set at once, without a
        // fade.
        if (_shown == null || Colors.Fade <= 0)
            _target.Color = tinted;
        else
            _fade = _target.ColorTo(tinted, Colors.Fade);
        _shown = wanted;
    }
}
