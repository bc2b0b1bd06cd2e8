/*
 * Connects the handles and buttons around a selected item to callbacks that the caller supplies.
 * The static On methods attach a button, toggle or size gizmo to a node and wire its events, and a
 * later Setup call stores the callbacks. Until Setup has run, clicks and drags have no effect
 * because the callback fields are null. Drag handles pass the pointer event on without working out
 * any movement, and the size handle adds which of its two modes is in front.
 */
using System.Numerics;
using Material.Icons;

namespace Velmora;

/// <summary>A handle or button next to the selected item.</summary>
public abstract class GameLabGizmo : Component;

/// <summary>A handle that the player drags. The selection widget passes on the drags that begin on it.</summary>
public interface IDragGizmo
{
    Node gameObject { get; }
    void OnInitializePotentialDrag(PointerEvent e);
    void OnDrag(PointerEvent e);
}

public sealed class GameLabGizmo_Button : GameLabGizmo
{
    private Action? _clickCallback;

    public void Setup(Action clickCallback) => _clickCallback = clickCallback;

    public static GameLabGizmo_Button On(RaisedButton slab)
    {
        var gizmo = slab.Node.Add<GameLabGizmo_Button>();
        // Reads the field at the moment of the click, so Setup can come after On, and a second
        // Setup replaces the callback without adding another subscription.
        slab.Clicked += () => gizmo._clickCallback?.Invoke();
        return gizmo;
    }
}

public sealed class GameLabGizmo_Toggle : GameLabGizmo
{
    private Toggle _toggle = null!;
    private Action<bool>? _toggleCallback;

    public bool IsOn
    {
        get => _toggle.IsOn;
        set => _toggle.IsOn = value;
    }

    /// <summary>The callback is not called for the current state, only for later changes.</summary>
    public void Setup(bool currentState, Action<bool> toggleCallback)
    {
        _toggle.SetSilently(currentState);
        _toggleCallback = toggleCallback;
    }

    /// <param name="signOn">Icon of the button while it is on.</param>
    public static GameLabGizmo_Toggle On(RaisedButton slab, MaterialIconKind signOn)
    {
        var gizmo = slab.Node.Add<GameLabGizmo_Toggle>();
        // The icon that the button has now becomes its "off" icon, so the button needs its sign
        // before this call.
        var (sign, signOff) = (slab.Sign!, slab.Sign!.Kind);
        gizmo._toggle = slab.Node.Add<Toggle>();
        gizmo._toggle.Shown += on => sign.Kind = on ? signOn : signOff;
        gizmo._toggle.Changed += on => gizmo._toggleCallback?.Invoke(on);
        return gizmo;
    }
}

public sealed class GameLabGizmo_Drag : GameLabGizmo, IDragGizmo
{
    private Action<PointerEvent>? _initDragCallback,
        _dragCallback;

    public Node gameObject => Node;

    public void Setup(Action<PointerEvent>? initDrag, Action<PointerEvent>? drag) => (_initDragCallback, _dragCallback) = (initDrag, drag);

    public void OnInitializePotentialDrag(PointerEvent e) => _initDragCallback?.Invoke(e);

    public void OnDrag(PointerEvent e) => _dragCallback?.Invoke(e);
}

/// <summary>Resizes an item, freely or with fixed proportions. If both are allowed, a tap switches between them.</summary>
public sealed class GameLabGizmo_DragSize : GameLabGizmo, IDragGizmo
{
    private const float _groupShiftDistance = 5,
        JumpTime = 0.25f;

    private Node _lockedScaleGroup = null!,
        _freeScaleGroup = null!;
    private bool _lockAspectRatio = true,
        _allowLockedScale,
        _allowFreeScale;
    /// <summary>
    /// The bool is true when the proportions are to be kept.
    /// </summary>
    private Action<PointerEvent, bool>? _initDragCallback,
        _dragCallback;

    public Node gameObject => Node;

    public void Setup(bool allowLockedScale, bool allowFreeScale, Action<PointerEvent, bool>? initDrag, Action<PointerEvent, bool>? drag)
    {
        (_allowLockedScale, _allowFreeScale, _initDragCallback, _dragCallback) = (allowLockedScale, allowFreeScale, initDrag, drag);
        if (!allowLockedScale && !allowFreeScale)
        {
            Log.Error("Error: at least one scale mode should be enabled for size gizmo!");
            Node.On = false;
            return;
        }
        // Fixed proportions come first when they are allowed: (true, true) starts locked, (false,
        // true) starts free.
        _lockAspectRatio = allowLockedScale;
        (_lockedScaleGroup.On, _freeScaleGroup.On) = (allowLockedScale, allowFreeScale);
        UpdateState(animate: false);
    }

    private void UpdateState(bool animate)
    {
        var (front, back) = _lockAspectRatio ? (_lockedScaleGroup, _freeScaleGroup) : (_freeScaleGroup, _lockedScaleGroup);
        var behind = new Vector2(-_groupShiftDistance, _groupShiftDistance);
        // The index decides what is drawn on top, so the active mode covers the other one.
        front.Index = int.MaxValue;
        // A quick second tap can arrive while the groups still jump. Completing both jumps first
        // lets the new ones start from the resting places, and keeps an old jump from overwriting
        // positions set directly below.
        Tweens.Complete(front);
        Tweens.Complete(back);
        if (animate)
        {
            // The groups swap places in opposite arcs. With a height of 60, the front one jumps by
            // 20 and the back one by -20.
            var height = front.Box.Height / 3;
            front.JumpTo(default, height, 1, JumpTime);
            back.JumpTo(behind, -height, 1, JumpTime);
            return;
        }
        (front.Position, back.Position) = (default, behind);
    }

    private void OnClick()
    {
        // With a single mode the other group is switched off, so a tap must not bring it to the
        // front.
        if (!_allowLockedScale || !_allowFreeScale)
            return;
        _lockAspectRatio = !_lockAspectRatio;
        UpdateState(animate: true);
    }

    public void OnInitializePotentialDrag(PointerEvent e) => _initDragCallback?.Invoke(e, _lockAspectRatio);

    public void OnDrag(PointerEvent e) => _dragCallback?.Invoke(e, _lockAspectRatio);

    /// <param name="face">Builds the look of one of the two modes.</param>
    public static GameLabGizmo_DragSize On(Node node, Func<MaterialIconKind, Node> face)
    {
        var gizmo = node.Add<GameLabGizmo_DragSize>();
        // Both groups must exist before Setup, which switches and places them.
        gizmo._freeScaleGroup = face(MaterialIconKind.ArrowAll);
        gizmo._lockedScaleGroup = face(MaterialIconKind.ArrowTopLeftBottomRight);
        var click = node.Add<ClickReaction>();
        click.PulseOnClick = false;
        click.Clicked += gizmo.OnClick;
        return gizmo;
    }
}
