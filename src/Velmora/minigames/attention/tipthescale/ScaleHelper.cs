/*
 * Draws and animates one balance scale. `New` builds the parts without real sizes, and `OnResize`
 * lays them out from the node's size. The `Tilt` setter turns the beam and moves both pans with
 * it, so all tipping has to go through it. A weighing runs `SetSymbols`, then `MoveToPosition`,
 * and ends with `DropScale` or `ResetScale`, which also hides the scale.
 */
using System.Numerics;

namespace Velmora;

/// <summary>A scale. It comes down level, then tips to its heavier side. Build one and clone it for the others.</summary>
public sealed class ScaleHelper : Component
{
    private const float MoveTime = 0.6f,
        TiltTime = 0.6f,
        PanSwing = 7;

    // Measures of a scale with the height `High`. Narrow cells move the pans closer together.
    private const float High = 330,
        Narrowest = 340,
        PanWidth = 260,
        Reach = 212,
        Rise = 33,
        SteepestTilt = 20;
    /// <summary>
    /// Lengths at a scale height of 330. They are multiplied by `_unit` when laid out.
    /// </summary>
    private const float BeamAt = 50,
        BeamThick = 28,
        BeamLip = 8,
        KnobSide = 72,
        Rope = 120,
        Alone = 192,
        InPair = 156;

    private static readonly BoxStyle Coral = new()
    {
        Fill = Look.Coral,
        Lip = 8,
        LipColor = "#B83848",
        Corner = 100,
        TopLight = 4,
    };

    private Node _visualContainer = null!,
        leverTransform = null!,
        _stand = null!,
        _knob = null!;
    private LineStrip[] _beam = [];
    private Pan _left = null!,
        _right = null!;
    /// <summary>
    /// Results of the last `OnResize`: the size factor, half the length of the beam and its largest
    /// angle in degrees.
    /// </summary>
    private float _unit = 1,
        _reach = Reach,
        _steepest;
    /// <summary>
    /// From -1, right pan lowest, to 1, left pan lowest. Easing may carry it a little past either
    /// end.
    /// </summary>
    private float _tilt;

    /// <summary>One pan with its ropes, hanging from its end of the beam.</summary>
    private sealed class Pan : Component
    {
        private Node[] _symbols = [];
        private Node _plate = null!;
        private Lamp _light = null!;
        private LineStrip _ropes = null!;
        /// <summary>
        /// Remembered so that `Load` can arrange the pan again when the number of things changes
        /// without a resize.
        /// </summary>
        private float _unit,
            _width;

        public static Pan New(Node parent, string name)
        {
            var node = parent.Put(name, 0, 0, 0, 0);
            var pan = node.Add<Pan>();
            pan._light = node.Put("Light", 0, 0, 10, 10).Add<Lamp>();
            (pan._light.Tone, pan._light.Strength) = ("#FFF0B8", 0.85f);
            pan._ropes = node.Put("Ropes", 0, 0, 0, 0).Add<LineStrip>();
            pan._ropes.Color = "#FFE9A8";
            pan._symbols = [node.Put("First", 0, 0, 10, 10), node.Put("Second", 0, 0, 10, 10)];
            pan._plate = node.Sprite("scale/pan", 0, 0, 10, 10).Node;
            return pan;
        }

        public void Load(IReadOnlyList<ScaleQuestions.Thing> things, GameItems items)
        {
            // A pan holds one or two things. An unused place is hidden and cleared, so nothing of
            // the last question remains in it.
            for (var i = 0; i < _symbols.Length; i++)
            {
                _symbols[i].On = i < things.Count;
                if (i < things.Count)
                    _ = items.Show(_symbols[i], things[i].Item, card: false);
                else
                    GameItems.Clear(_symbols[i]);
            }
            // The size of the things depends on whether the second place is on, so this must
            // follow the loop.
            Arrange(_unit, _width);
        }

        public void Arrange(float unit, float width)
        {
            (_unit, _width) = (unit, width);
            // Narrow pans hang lower, which leaves room for things as wide as the pan.
            var (rope, half) = (Rope * unit + 0.45f * (PanWidth * unit - width), width * 0.415f);
            _ropes.Width = 7 * unit;
            // One line from the left edge of the plate up to the end of the beam, which is the
            // pan's origin, and down to the right edge.
            _ropes.Set(new(-half, -rope - 8 * unit), default, new(half, -rope - 8 * unit));
            _plate.At(-width / 2, rope, width, width * 0.292f);
            var alone = !_symbols[1].On;
            // At unit 1 and a width of 260 a single thing is 192 wide. Two are 156 each and 124.8
            // apart, so they overlap by about 31.
            var side = alone ? MathF.Min(Alone * unit, width) : MathF.Min(InPair * unit, 0.62f * width);
            var step = alone ? 0 : 0.8f * side;
            for (var i = 0; i < _symbols.Length; i++)
                _symbols[i].At((i - 0.5f) * step - side / 2, rope - 0.84f * side, side, side);

            // A square of 1.2 pan widths, shifted left by half of that to centre it on the pan.
            _light.Node.At(-width * 0.6f, rope - width * 0.75f, width * 1.2f, width * 1.2f);
        }

        public bool Lit
        {
            set => _light.Node.On = value;
        }
    }

    public static ScaleHelper New(Node parent)
    {
        var node = new Node("Scale", parent);
        var scale = node.Add<ScaleHelper>();
        var container = scale._visualContainer = node.Fill("Moving");
        scale._stand = container.Sprite("scale/stand", 0, 0, 10, 10).Node;
        scale.leverTransform = container.Put("Beam", 0, 0, 0, 0);
        scale._beam = [scale.leverTransform.Fill("Lip").Add<LineStrip>(), scale.leverTransform.Fill("Face").Add<LineStrip>()];
        (scale._beam[0].Color, scale._beam[1].Color) = ("#C9AE82", Look.Cream);
        scale._knob = container.Put("Knob", 0, 0, 10, 10);
        scale._knob.AddBox(Coral).Hits = false;
        // In front of the beam, which would otherwise cover the things.
        scale._left = Pan.New(container, "Left");
        scale._right = Pan.New(container, "Right");
        return scale;
    }

    protected override void OnShow() => OnResize();

    protected override void OnResize()
    {
        var size = Node.Box.CurrentSize;
        // Without a size there is nothing to lay out, and the divisions below would have a zero
        // reach.
        if (size.X <= 0 || size.Y <= 0)
            return;
        // The tighter side sets the factor: a cell of 340 by 330 gives exactly 1, and a narrower
        // one less.
        _unit = MathF.Min(size.Y / High, size.X / Narrowest);
        var pan = MathF.Min(PanWidth * _unit, size.X * 0.47f);
        // Keeps the outer edges of the pans inside the cell. At 340 by 330 the pan is 159.8 wide
        // and the reach 90.1 instead of 212.
        _reach = MathF.Min(Reach * _unit, (size.X - pan) / 2);
        // The angle that lifts the end of the beam by 33 units. A reach of 212 gives about 9
        // degrees; a reach of 90.1 would give 21.5 and is capped at 20.
        _steepest = MathF.Min(MathF.Asin(Rise * _unit / _reach) * 180 / MathF.PI, SteepestTilt);

        var (middle, top) = (size.X / 2, (size.Y - High * _unit) / 2);
        _stand.At(middle - 100 * _unit, top + 20 * _unit, 200 * _unit, 290 * _unit);
        leverTransform.At(middle, top + BeamAt * _unit, 0, 0);
        for (var i = 0; i < _beam.Length; i++)
        {
            var down = i == 0 ? -BeamLip * _unit : 0;
            _beam[i].Width = BeamThick * _unit;
            _beam[i].Set(new(-_reach, down), new(_reach, down));
        }
        var knob = KnobSide * _unit;
        _knob.At(middle - knob / 2, top + BeamAt * _unit - knob / 2, knob, knob * 1.08f);
        _left.Arrange(_unit, pan);
        _right.Arrange(_unit, pan);
        // Sets the same tilt again, because the pans must move to the new ends of the beam.
        Tilt = _tilt;
    }

    /// <summary>Tilt of the beam. 1: the left pan is at its lowest.</summary>
    private float Tilt
    {
        get => _tilt;
        set
        {
            _tilt = value;
            leverTransform.Angle = value * _steepest;
            // The pans are not children of the beam, so their places are worked out from its
            // angle. That way they move with its ends but do not turn with it.
            var (sin, cos) = MathF.SinCos(leverTransform.Angle * MathF.PI / 180);
            var end = new Vector2(cos, sin) * _reach;
            _left.Node.Box.Place = leverTransform.Box.Place - end;
            _right.Node.Box.Place = leverTransform.Box.Place + end;
        }
    }

    /// <summary>Puts the things on the pans. The scale stays out of sight until `MoveToPosition`.</summary>
    public void SetSymbols(ScaleQuestions.Scale scale, GameItems items)
    {
        // The reset hides the node, so it has to come before switching it on.
        ResetScale();
        Node.On = true;
        _left.Load(scale.Left, items);
        _right.Load(scale.Right, items);
    }

    public void ResetScale()
    {
        // Stops the tilt, which belongs to `this`; the loop below stops the movement and the
        // swinging pans. Their `OnEnd` steps could otherwise start on a scale already in use for
        // the next question.
        Tweens.Kill(this);
        foreach (var part in (ReadOnlySpan<Node>)[_visualContainer, _left.Node, _right.Node])
            Tweens.KillAll(part);
        // Rocking must end before `Tilt` is set to 0 below, which gives the beam its level angle.
        leverTransform.Rock(false);
        Node.On = _left.Lit = _right.Lit = false;
        _left.Node.Angle = _right.Node.Angle = Tilt = 0;
    }

    /// <summary>Lets the scale come down from above the screen and tip.</summary>
    public void MoveToPosition(bool right, float distance, float delay, Action callback)
    {
        // Starts one `distance` above its place and falls to it. Tipping begins on landing, so
        // `callback` runs 1.2 seconds after the delay.
        _visualContainer
            .PlaceTo(Vector2.Zero, MoveTime)
            .From(new(0, distance))
            .Delay(delay)
            .OnEnd(() =>
            {
                TiltTo(right ? -1 : 1, TiltTime).Ease(Ease.Out(Ease.Back(2.4f))).OnEnd(callback);
                // Both pans swing for twice the time of the tilt, in a direction that depends on
                // the side that sinks.
                foreach (var pan in (ReadOnlySpan<Pan>)[_left, _right])
                    pan.Node.PunchAngle(right ? PanSwing : -PanSwing, 2 * TiltTime, 4);
            });
    }

    /// <summary>Lets the scale fall off the screen.</summary>
    public void DropScale(float distance, float delay, float seconds = MoveTime) =>
        _visualContainer.PlaceTo(new(0, -distance), seconds).Ease(Ease.InBack).Delay(delay).OnEnd(ResetScale);

    /// <summary>Lights up the pans that hold the item.</summary>
    public void Light(ScaleQuestions.Scale scale, int item)
    {
        _left.Lit = scale.Left.Any(thing => thing.Item == item);
        _right.Lit = scale.Right.Any(thing => thing.Item == item);
    }

    /// <summary>
    /// Rocks the beam alone, starting from its present angle. The pans stay still, since `Tilt`
    /// does not change.
    /// </summary>
    public void Tremble(bool on) => leverTransform.Rock(on, 1, _tilt * _steepest, 0.25f);

    public void Settle() => TiltTo(0, 0.5f).Ease(Ease.OutBack);

    /// <summary>
    /// Owned by `this`, which is how `ResetScale` can stop it.
    /// </summary>
    private Tween TiltTo(float tilt, float seconds) => TweenExtensions.Value(this, () => Tilt, now => Tilt = now, tilt, seconds);
}
