/*
 * Shows the controls of the selected level item and passes drags on to it. Setup stores the item,
 * turns the gizmos off and lets the item turn on the ones it wants through the Add methods. After
 * that, OnLate measures the item through the level camera and moves the frame, the handles and the
 * plate of buttons with it, until OnHide forgets the item. A drag goes either to the gizmo under
 * the press or to the item itself; OnPotentialDrag decides which. On builds the nodes and has to
 * run before Setup.
 */
using System.Numerics;
using Material.Icons;

namespace Velmora;

/// <summary>
/// The frame around the selected item, with handles to drag and a bar of buttons below it. It is drawn over the level and keeps its size
/// while the player zooms.
/// </summary>
public sealed class GameLabSelectionWidget : Component, IPotentialDrag, IBeginDrag, IDrag, IEndDrag
{
    /// <summary>
    /// Gap is added on both sides of the item, and Smallest is the least width and height of the
    /// frame, both in screen units. Handle is the touch size and Knob the smaller drawn size.
    /// </summary>
    private const float FadeTime = 0.15f,
        Gap = 9,
        Smallest = 56,
        Handle = 64,
        Knob = 34;

    /// <summary>Minimum width and height between the two round handles, so that a finger can still touch a small item between them.</summary>
    private const float Graspable = 140;

    /// <summary>
    /// PlateHeight is one Button plus 10 above and below. Head and ButtonRow keep the plate clear
    /// of the page header and the row of buttons above the drawer, which GameLabPanelControls lays
    /// out with its own numbers, so change them together.
    /// </summary>
    private const float PlateHeight = 86,
        Button = 66,
        PlateGap = 20,
        PlateMargin = 16,
        Head = 130,
        ButtonRow = 112;

    private static readonly BoxStyle Rim = new()
    {
        Fill = default,
        Border = 6,
        BorderColor = Look.Cream,
        Corner = 22,
    };
    private static readonly BoxStyle Grip = new()
    {
        Fill = Look.MintLip,
        Border = 6,
        BorderColor = Look.Cream,
        Corner = Knob / 2,
    };
    private static readonly BoxStyle Plate = new() { Fill = Look.Ink.WithAlpha(0.86f), Corner = 30 };

    private GameLabWorkspace _workspace = null!;
    private Node _frame = null!,
        _plate = null!;
    private GameLabGizmo_Button _deleteGizmo = null!;
    private GameLabGizmo_Toggle _attributesGizmo = null!,
        _lockGizmo = null!;
    private GameLabGizmo_DragSize _sizeGizmo = null!;
    private GameLabGizmo_Drag _rotateGizmo = null!,
        _resizeVerticalGizmo = null!,
        _resizeHorizontalGizmo = null!;
    private GameLabWorkspaceItem? _targetItem;
    /// <summary>
    /// Null while a drag belongs to the item itself.
    /// </summary>
    private IDragGizmo? _currentDraggedGizmo;

    public OpacityGroup CanvasGroup { get; private set; } = null!;

    /// <summary>
    /// A gizmo missing from this list would stay visible from the previous item, because Setup
    /// turns off just these.
    /// </summary>
    private GameLabGizmo[] Gizmos =>
        [_deleteGizmo, _attributesGizmo, _lockGizmo, _sizeGizmo, _rotateGizmo, _resizeVerticalGizmo, _resizeHorizontalGizmo];

    public void Setup(GameLabWorkspaceItem item)
    {
        _targetItem = item;
        // Hides the border alone. The frame node stays on because it carries the handles.
        _frame.Get<Box>()!.Enabled = item.IsHighlightable;
        // A fade left over from a drag would otherwise go on changing the alpha that is set next.
        Tweens.Kill(CanvasGroup);
        CanvasGroup.Alpha = 1;
        foreach (var gizmo in Gizmos)
            gizmo.Node.On = false;
        item.BuildGizmos(this);
        // Some items show their selection themselves and need no frame.
        if (!Node.On)
            return;
        // Counts the buttons that BuildGizmos has just turned on, so it has to come after that
        // call. Follow comes last because PlacePlate reads the new width of the plate.
        ArrangePlate();
        Follow();
    }

    // ---- buttons and handles of an item

    public void AddDeleteGizmo(Action click) => Show(_deleteGizmo).Setup(click);

    /// <summary>
    /// Starts from the present state of the panel; OnLate corrects the toggle when the panel opens
    /// or closes later.
    /// </summary>
    public void AddAttributesGizmo(Action<bool> toggle) => Show(_attributesGizmo).Setup(_workspace.AttributesPanelIsOpen, toggle);

    public void AddMoveGizmo(bool isCurrentlyLocked, Action<bool> setLocked) => Show(_lockGizmo).Setup(isCurrentlyLocked, setLocked);

    public void AddSizeGizmo(
        bool allowLockedScale,
        bool allowFreeScale,
        Action<PointerEvent, bool>? initDrag,
        Action<PointerEvent, bool> drag
    ) => Show(_sizeGizmo).Setup(allowLockedScale, allowFreeScale, initDrag, drag);

    public void AddRotateGizmo(Action<PointerEvent>? initDrag, Action<PointerEvent> drag) => Show(_rotateGizmo).Setup(initDrag, drag);

    public void AddResizeVerticalGizmo(Action<PointerEvent>? initDrag, Action<PointerEvent> drag) =>
        Show(_resizeVerticalGizmo).Setup(initDrag, drag);

    public void AddResizeHorizontalGizmo(Action<PointerEvent>? initDrag, Action<PointerEvent> drag) =>
        Show(_resizeHorizontalGizmo).Setup(initDrag, drag);

    private static T Show<T>(T gizmo)
        where T : GameLabGizmo
    {
        gizmo.Node.On = true;
        return gizmo;
    }

    // ---- position

    private void ArrangePlate()
    {
        // Hidden buttons leave no hole. Three shown buttons give a width of 3 * 76 + 10 = 238,
        // with left edges at 10, 86 and 162.
        var shown = _plate.Children.Where(button => button.On).ToList();
        _plate.On = shown.Count > 0;
        _plate.Box.Size = new(shown.Count * (Button + 10) + 10, PlateHeight);
        for (var i = 0; i < shown.Count; i++)
            shown[i].At(10 + i * (Button + 10), 10, Button, Button);
    }

    protected override void OnLate()
    {
        // The item can disappear while it is selected, and Follow relies on it being there.
        if (!_targetItem.Exists())
            return;
        Follow();
        if (_attributesGizmo.Node.On && _attributesGizmo.IsOn != _workspace.AttributesPanelIsOpen)
            _attributesGizmo.IsOn = _workspace.AttributesPanelIsOpen;
    }

    private void Follow()
    {
        var target = _targetItem!.SelectionHighlightTarget;
        var camera = _workspace.LevelCamera;
        // Includes the rotation and scale of the parents up to the world root, so a nested item is
        // framed as it appears.
        var inWorld = target.ToAbove(WorldRoot.Of(target).Node);
        var area = target.Box.Area;
        var middle = camera.ToScreen(Vector2.Transform(area.Center, inWorld));
        // TransformNormal ignores the translation, which leaves the sides of the item as world
        // vectors. Their lengths give the size and the direction of the lower side gives the
        // angle.
        var across = Vector2.TransformNormal(new(area.Width, 0), inWorld);
        var upwards = Vector2.TransformNormal(new(0, area.Height), inWorld);
        // Screen units per world unit, as the camera size is half the visible height. With a
        // height of 1600 and a size of 400 the zoom is 2, so an item 100 wide gets a frame of 200
        // + 18 = 218.
        var zoom = Renderer.Height / (2 * camera.Size);
        _frame.WorldPosition = middle;
        _frame.Angle = MathF.Atan2(across.Y, across.X) * 180 / MathF.PI;
        _frame.Box.Size = Vector2.Max(new Vector2(across.Length(), upwards.Length()) * zoom + new Vector2(2 * Gap), new(Smallest));
        PlaceHandles();
        PlacePlate(middle);
    }

    private void PlaceHandles()
    {
        // Half of what the frame lacks to reach Graspable. A frame of 56 by 56 with the size
        // handle on gives 42, so the rotate handle moves up by 42 and the size handle moves 42
        // right and 42 down. For larger frames it is zero.
        var off = (Taken - _frame.Box.Size) / 2;
        _rotateGizmo.Node.Box.Place = new(0, off.Y);
        _sizeGizmo.Node.Box.Place = new(off.X, -off.Y);
    }

    /// <summary>The size of the frame, including the round handles when they stand outside it.</summary>
    private Vector2 Taken => _sizeGizmo.Node.On ? Vector2.Max(_frame.Box.Size, new(Graspable)) : _frame.Box.Size;

    /// <summary>
    /// Places the bar of buttons below the item, or above it when the buttons of the drawer are in the way. The bar stays on the screen
    /// while any part of the item is visible.
    /// </summary>
    private void PlacePlate(Vector2 middle)
    {
        var size = Taken;
        var (sin, cos) = MathF.SinCos(_frame.Angle * MathF.PI / 180);
        // Distance between the middles of item and plate. The sine and cosine terms give the
        // height of the rotated frame: at 0 degrees with a height of 140 the result is (140 + 86 +
        // 34) / 2 + 20 = 150, while at 90 degrees the width counts instead.
        var reach = (MathF.Abs(sin) * size.X + MathF.Abs(cos) * size.Y + PlateHeight + Knob) / 2 + PlateGap;
        // Lowest and highest allowed middle of the plate. Screen positions count from the middle
        // of the screen with y upwards, hence the half heights.
        var bottom = _workspace.CoveredHeight + ButtonRow - Renderer.Height / 2 + PlateHeight / 2 + PlateMargin;
        var top = Renderer.Height / 2 - Head - PlateHeight / 2;
        var y = middle.Y - reach;
        if (y < bottom)
            y = middle.Y + reach;
        var room = (Renderer.Width - _plate.Box.Width) / 2 - PlateMargin;
        // Once the item has left the view the clamp is skipped, and the plate leaves with it. The
        // inner Max is needed because a tall drawer can push bottom above top, and Math.Clamp
        // throws when its minimum exceeds its maximum.
        if (MathF.Abs(middle.X) < (Renderer.Width + size.X) / 2 && middle.Y > bottom - size.Y && middle.Y < top + size.Y)
            (middle.X, y) = (Math.Clamp(middle.X, -room, room), Math.Clamp(y, bottom, MathF.Max(bottom, top)));
        _plate.WorldPosition = new(middle.X, y);
    }

    // ---- drags

    void IPotentialDrag.OnPotentialDrag(PointerEvent e)
    {
        // Looks upwards from the pressed node, since the press can land on a child of the handle.
        // A new press overwrites the old choice, so a press that never became a drag leaves
        // nothing behind.
        _currentDraggedGizmo = e.RawPressed?.FindParent<IDragGizmo>();
        if (_currentDraggedGizmo != null)
            _currentDraggedGizmo.OnInitializePotentialDrag(e);
        else
            _targetItem?.OnInitializePotentialDrag(e);
    }

    void IBeginDrag.OnBeginDrag(PointerEvent e)
    {
        // Fades out the whole widget so that it does not cover the item during the drag. Gizmos
        // get no call for the begin or the end of a drag, unlike the item.
        CanvasGroup.Fade(0, FadeTime);
        if (_currentDraggedGizmo == null)
            _targetItem?.OnBeginDrag(e);
    }

    void IDrag.OnDrag(PointerEvent e)
    {
        if (_currentDraggedGizmo != null)
            _currentDraggedGizmo.OnDrag(e);
        else
            _targetItem?.OnDrag(e);
    }

    void IEndDrag.OnEndDrag(PointerEvent e)
    {
        CanvasGroup.Fade(1, FadeTime);
        if (_currentDraggedGizmo == null)
            _targetItem?.OnEndDrag(e);
        // Cleared last, because the check above still needs to know who owned the drag.
        _currentDraggedGizmo = null;
    }

    /// <summary>
    /// Without a target, OnLate stops following and the rest of a running drag goes nowhere.
    /// </summary>
    protected override void OnHide() => (_targetItem, _currentDraggedGizmo) = (null, null);

    // ---- building

    /// <param name="node">Fills the editor's page, above the workspace.</param>
    public static GameLabSelectionWidget On(Node node, GameLabWorkspace workspace)
    {
        node.On = false;
        var widget = node.Add<GameLabSelectionWidget>();
        widget._workspace = workspace;
        widget.CanvasGroup = node.Add<OpacityGroup>();
        var frame = widget._frame = new Node("Frame", node);
        // The box would take touches over its full area; FrameEdge takes them at the border
        // instead.
        frame.AddBox(Rim).Hits = false;
        frame.Add<FrameEdge>();
        widget._rotateGizmo = Gripped("Rotate", 0.5f, 1, MaterialIconKind.RotateRight).Add<GameLabGizmo_Drag>();
        widget._resizeHorizontalGizmo = Gripped("Wider", 1, 0.5f).Add<GameLabGizmo_Drag>();
        widget._resizeVerticalGizmo = Gripped("Higher", 0.5f, 0).Add<GameLabGizmo_Drag>();
        var corner = Place("Size", 1, 0);
        widget._sizeGizmo = GameLabGizmo_DragSize.On(corner, sign => Face(corner, sign));

        var plate = widget._plate = new Node("Plate", node);
        plate.AddBox(Plate);
        widget._deleteGizmo = GameLabGizmo_Button.On(Slabbed("Delete", MaterialIconKind.Delete, ButtonKind.Destructive));
        widget._attributesGizmo = GameLabGizmo_Toggle.On(
            Slabbed("Attributes", MaterialIconKind.Tune, ButtonKind.Positive),
            MaterialIconKind.Tune
        );
        widget._lockGizmo = GameLabGizmo_Toggle.On(
            Slabbed("Lock", MaterialIconKind.LockOpenVariant, ButtonKind.Light),
            MaterialIconKind.Lock
        );
        return widget;

        RaisedButton Slabbed(string name, MaterialIconKind sign, ButtonKind kind)
        {
            var slab = plate.AddIconButton(sign, kind, 0, 0, Button);
            slab.Node.Name = name;
            return slab;
        }

        Node Place(string name, float x, float y)
        {
            var place = new Node(name, frame);
            // Pinned to a fraction of the frame, with (1, 0) as the lower right corner, so the
            // handles move along when Follow resizes or turns it.
            place.Box.Pin(x, y, pivotToo: false);
            place.Box.Size = new(Handle);
            place.Add<TapArea>();
            return place;
        }

        Node Gripped(string name, float x, float y, MaterialIconKind? sign = null)
        {
            var place = Place(name, x, y);
            if (sign is { } kind)
                Face(place, kind);
            else
                place.PutMiddle("Knob", default, Knob).AddBox(Grip).Hits = false;
            return place;
        }

        static Node Face(Node place, MaterialIconKind sign)
        {
            var face = place.PutMiddle("Face", default, Knob + 12);
            face.AddBox(Grip with { Corner = Knob / 2 + 6, Border = 5 }).Hits = false;
            var glyph = face.Fill("Sign", 9).Add<Glyph>();
            (glyph.Kind, glyph.Color, glyph.Hits) = (sign, Look.Cream, false);
            return face;
        }
    }

    /// <summary>Only the edge of the frame accepts touches, so that the player can still touch items inside it.</summary>
    private sealed class FrameEdge : Graphic
    {
        private const float Width = 16;

        protected override bool TellsChanges => true;

        /// <summary>
        /// Draws nothing, as the visible border comes from the box. This graphic exists for its
        /// touch area.
        /// </summary>
        public override void Draw(SkiaSharp.SKCanvas canvas, float width, float height, float alpha) { }

        public override bool Contains(Vector2 local)
        {
            // A frame of 100 by 100 accepts touches in a ring 16 wide and lets them through in the
            // inner 68 by 68.
            var area = Node.Box.Area;
            var inside = new Area(area.X + Width, area.Y + Width, area.Width - 2 * Width, area.Height - 2 * Width);
            return area.Contains(local) && !inside.Contains(local);
        }
    }
}
