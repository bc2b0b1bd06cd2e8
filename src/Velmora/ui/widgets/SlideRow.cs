using System.Numerics;

namespace Velmora;

/// <summary>
/// A list row that slides to the left and reveals a button. After a short slide it stays open; after a long one, the release triggers
/// the button.
/// </summary>
public sealed class SlideRow : ScrollView
{
    private const float LockWidth = 150,
        AutoTriggerDistance = 380,
        Swiftness = 18;

    private ClickReaction _optionButton = null!;
    private Action? _slideAction;
    private bool _isExpanded,
        _isPendingAutoTrigger;

    /// <summary>1 when the row is closed, 0 when it is open.</summary>
    public float NormalizedLockPosition => Math.Clamp(1 - Offset.X / LockWidth, 0, 1);

    /// <param name="row">Doesn't move. The option is at its right end.</param>
    /// <param name="face">The part of the row that slides. It covers the option while closed.</param>
    public static SlideRow On(Node row, Node face, ClickReaction option)
    {
        var slide = row.Add<SlideRow>();
        (slide.Horizontal, slide.Vertical, slide.Content, slide._optionButton) = (true, false, face, option);
        option.Clicked += slide.OnClick_Option;
        return slide;
    }

    /// <param name="slideAction">Called when the option is triggered.</param>
    public void Init(Action slideAction)
    {
        _slideAction = slideAction;
        CloseOptions(instant: true);
    }

    public void OpenOptions() => _isExpanded = true;

    public void CloseOptions(bool instant)
    {
        _isExpanded = false;
        StopGlide();
        if (instant)
            Offset = default;
    }

    public void OnClick_Option()
    {
        _slideAction?.Invoke();
        CloseOptions(instant: false);
    }

    protected override void OnHide()
    {
        base.OnHide();
        Press(false);
        CloseOptions(instant: true);
    }

    // ---- the finger

    public override void OnDrag(PointerEvent e)
    {
        base.OnDrag(e);
        if (Dragging)
            Press(Offset.X >= AutoTriggerDistance);
    }

    public override void OnEndDrag(PointerEvent e)
    {
        var dragged = Dragging;
        base.OnEndDrag(e);
        if (!dragged)
            return;
        StopGlide();
        if (_isPendingAutoTrigger)
        {
            Press(false);
            OnClick_Option();
            return;
        }
        _isExpanded = Offset.X >= LockWidth;
    }

    public override void OnWheel(PointerEvent e) => Outer?.OnWheel(e);

    // The button looks pressed when a release would trigger it.
    private void Press(bool pressed)
    {
        if (pressed == _isPendingAutoTrigger)
            return;
        _isPendingAutoTrigger = pressed;
        if (pressed)
            _optionButton.OnPointerDown(null);
        else
            _optionButton.OnPointerUp(null);
    }

    protected override Vector2 Soften(Vector2 offset) => Vector2.Max(offset, Vector2.Zero);

    protected override Vector2 Travel(Vector2 offset, float delta)
    {
        var goal = _isExpanded ? LockWidth : 0;
        if (offset.X == goal)
            return offset;
        var next = float.Lerp(offset.X, goal, 1 - MathF.Exp(-Swiftness * delta));
        return new(MathF.Abs(next - goal) < 0.5f ? goal : next, offset.Y);
    }
}
