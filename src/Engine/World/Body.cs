using System.Numerics;
using nkast.Aether.Physics2D.Dynamics;

namespace Engine;

/// <summary>
/// <c>Still</c> bodies only move when their node is moved. <c>Driven</c> ones also move at a constant speed that collisions do
/// not change. <c>Free</c> ones fall, bounce and can be pushed.
/// </summary>
public enum BodyKind
{
    Still,
    Driven,
    Free,
}

/// <summary>A contact of two colliders, as one of them sees it.</summary>
/// <param name="Place">In world coordinates.</param>
/// <param name="Normal">Points away from the other collider. Zero for triggers.</param>
public readonly record struct Meeting(Collider Own, Collider Other, Vector2 Place, Vector2 Normal);

/// <summary>
/// A solid body in a game world. The simulation moves its node, and moving the node moves the body. Speeds are in units per
/// second, in the coordinates of the world's root. Its shape consists of the colliders on its node and the children.
/// </summary>
public sealed class Body : Component
{
    /// <summary>State of the simulation. In a class of its own, so that a clone of the node gets a new one.</summary>
    private sealed class State
    {
        public readonly nkast.Aether.Physics2D.Dynamics.Body Rigid = new() { IgnoreGravity = true };
        public readonly List<Collider> Colliders = [];
        public Node? Root;
        public Matrix3x2 Seen;
        public Vector2 Before,
            After;
        public float AngleBefore,
            AngleAfter,
            AngleSeen;
        public bool Moves;
    }

    private const float Gravity = -9.81f;
    private const int MaxMet = 32;

    private readonly State _state = new();
    private BodyKind _kind;
    private bool _upright;
    private float _mass = 1;

    public BodyKind Kind
    {
        get => _kind;
        set
        {
            _kind = value;
            _state.Rigid.BodyType = value switch
            {
                BodyKind.Still => BodyType.Static,
                BodyKind.Driven => BodyType.Kinematic,
                _ => BodyType.Dynamic,
            };
            Weigh();
        }
    }

    public float Mass
    {
        get => _mass;
        set
        {
            _mass = value;
            Weigh();
        }
    }

    /// <summary>Whether the body keeps its angle in collisions.</summary>
    public bool Upright
    {
        get => _upright;
        set
        {
            _upright = value;
            _state.Rigid.FixedRotation = value;
            Weigh();
        }
    }

    public Vector2 Velocity
    {
        get => Physics.FromMetres(_state.Rigid.LinearVelocity);
        set => _state.Rigid.LinearVelocity = Physics.ToMetres(value);
    }

    /// <summary>Degrees per second, counter-clockwise.</summary>
    public float Spin
    {
        get => _state.Rigid.AngularVelocity * 180 / MathF.PI;
        set => _state.Rigid.AngularVelocity = value * MathF.PI / 180;
    }

    /// <summary>Strength of gravity. 0 floats. 1 accelerates slowly, by 9.81 units per second each second.</summary>
    public float GravityScale { get; set; }

    /// <summary>Approximate share of its speed that the body loses per second.</summary>
    public float Drag
    {
        get => _state.Rigid.LinearDamping;
        set => _state.Rigid.LinearDamping = value;
    }
    public float SpinDrag
    {
        get => _state.Rigid.AngularDamping;
        set => _state.Rigid.AngularDamping = value;
    }

    /// <summary>Whether the body rests. It wakes up when it is hit or gets a speed.</summary>
    public bool Asleep
    {
        get => !_state.Rigid.Awake;
        set => _state.Rigid.Awake = !value;
    }

    /// <summary>Position in the world after the last step. The node is shown up to one step behind it.</summary>
    public Vector2 Place => _state.After;

    /// <summary>
    /// Raised when a solid collider is touched. Comes after the step, so the speed is already the one after the bounce.
    /// </summary>
    public event Action<Meeting>? Hit;

    /// <summary>Raised when a solid collider is no longer touched.</summary>
    public event Action<Meeting>? Left;

    /// <summary>Raised when the body enters a trigger, or when something enters a trigger of the body.</summary>
    public event Action<Meeting>? Entered;

    internal bool HearsEntered => Entered != null;

    /// <summary>Applies a force for one step of 0.02 s. Several forces add up.</summary>
    public void Push(Vector2 force) => Kick(force * App.Clock.StepDelta);

    /// <summary>Changes the speed by the impulse divided by the mass.</summary>
    public void Kick(Vector2 impulse)
    {
        if (_kind == BodyKind.Free)
            Velocity += impulse / _mass;
    }

    internal List<Collider> Colliders => _state.Colliders;

    // ---- calls from the colliders

    internal void Add(Collider collider)
    {
        if (_state.Colliders.Contains(collider))
            return;
        _state.Colliders.Add(collider);
        if (_state.Root != null)
            Fit(collider);
    }

    internal void Remove(Collider collider)
    {
        if (!_state.Colliders.Remove(collider))
            return;
        collider.Hull.Clear();
        if (_state.Root != null)
            WorldRoot.Of(_state.Root).Physics.Forget(collider);
    }

    // ---- calls from the world

    protected override void OnShow()
    {
        var root = WorldRoot.Of(Node);
        _state.Root = root.Node;
        // A clone has the values of the original, but a new simulation state.
        (Kind, Upright) = (_kind, _upright);
        root.Physics.Add(this, _state.Rigid);
        Teleport();
        foreach (var collider in _state.Colliders)
            Fit(collider);
    }

    protected override void OnHide()
    {
        if (_state.Root is not { } root)
            return;
        foreach (var collider in _state.Colliders)
            collider.Hull.Clear();
        _state.Root = null;
        root.Get<WorldRoot>()?.Physics.Remove(this, _state.Rigid);
    }

    /// <summary>Updates the simulation after other code has moved or resized the node.</summary>
    /// <returns>Whether the body has moved.</returns>
    internal bool Sync()
    {
        var moved = Node.ToAbove(_state.Root!) != _state.Seen;
        if (moved)
            Teleport();
        for (var i = 0; i < _state.Colliders.Count; i++)
            Fit(_state.Colliders[i]);
        return moved;
    }

    private void Teleport()
    {
        _state.Seen = Node.ToAbove(_state.Root!);
        _state.Before = _state.After = _state.Seen.Translation;
        _state.AngleBefore = _state.AngleAfter = _state.AngleSeen = AngleInWorld(Node);
        var place = Physics.ToMetres(_state.After);
        _state.Rigid.SetTransformIgnoreContacts(ref place, _state.AngleAfter * MathF.PI / 180);
    }

    /// <summary>Makes the simulation search for new contacts of all bodies that were moved.</summary>
    internal void FindNeighbours() => _state.Rigid.SetTransform(_state.Rigid.Position, _state.Rigid.Rotation);

    private void Fit(Collider collider)
    {
        var transform = collider.Node == Node ? _state.Seen : collider.Node.ToAbove(_state.Root!);
        transform *= Matrix3x2.CreateTranslation(-_state.Seen.Translation);
        if (_state.AngleSeen != 0)
            transform *= Matrix3x2.CreateRotation(-_state.AngleSeen * MathF.PI / 180);
        if (collider.Hull.Fit(collider, Rounded(transform), _state.Rigid))
            Weigh();
    }

    // Rotating back and forth leaves rounding errors, which would count as a new shape in every step.
    private static Matrix3x2 Rounded(in Matrix3x2 m) =>
        new(
            MathF.Round(m.M11, 3),
            MathF.Round(m.M12, 3),
            MathF.Round(m.M21, 3),
            MathF.Round(m.M22, 3),
            MathF.Round(m.M31, 1),
            MathF.Round(m.M32, 1)
        );

    // The mass is set directly and does not depend on the size. But larger bodies rotate more slowly.
    private void Weigh()
    {
        if (_kind != BodyKind.Free || _state.Rigid.FixtureList.Count == 0)
            return;
        _state.Rigid.ResetMassData();
        var (mass, inertia) = (_state.Rigid.Mass, _state.Rigid.Inertia);
        _state.Rigid.Mass = _mass;
        if (!_upright && mass > 0)
            _state.Rigid.Inertia = inertia * _mass / mass;
    }

    /// <summary>
    /// Whether the body touches more than 32 others. The exact times of collisions are not computed then: in a player's level
    /// with hundreds of piled-up bodies, a single step would take seconds.
    /// </summary>
    internal bool IsBuried
    {
        get
        {
            var met = 0;
            for (var edge = _kind == BodyKind.Free ? _state.Rigid.ContactList : null; edge != null && met <= MaxMet; edge = edge.Next)
                met++;
            return met > MaxMet;
        }
    }

    internal void BeforeStep()
    {
        (_state.Before, _state.AngleBefore) = (_state.After, _state.AngleAfter);
        if (GravityScale != 0 && _kind == BodyKind.Free && !Asleep)
            Velocity += new Vector2(0, Gravity * GravityScale * App.Clock.StepDelta);
    }

    internal void AfterStep()
    {
        if (_kind == BodyKind.Still)
            return;
        _state.After = Physics.FromMetres(_state.Rigid.Position);
        _state.AngleAfter = _state.Rigid.Rotation * 180 / MathF.PI;
        _state.Moves = _state.After != _state.Before || _state.AngleAfter != _state.AngleBefore;
        if (_state.Moves)
            PutNode(_state.After, _state.AngleAfter);
    }

    /// <summary>Shows the node between its last two positions. 1 is the latest.</summary>
    internal void Show(float share)
    {
        if (!_state.Moves || Node.ToAbove(_state.Root!) != _state.Seen)
            return;
        PutNode(Vector2.Lerp(_state.Before, _state.After, share), float.Lerp(_state.AngleBefore, _state.AngleAfter, share));
    }

    private void PutNode(Vector2 place, float angle)
    {
        if (!_upright)
            _state.AngleSeen = angle;
        var parent = Node.Parent!;
        if (parent != _state.Root)
        {
            if (!Matrix3x2.Invert(parent.ToAbove(_state.Root!), out var toParent))
                return;
            place = Vector2.Transform(place, toParent);
            angle -= AngleInWorld(parent);
        }
        Node.Position = place;
        if (!_upright)
            Node.Angle = angle;
        _state.Seen = Node.ToAbove(_state.Root!);
    }

    private float AngleInWorld(Node node)
    {
        var angle = 0f;
        for (var above = node; above != _state.Root; above = above.Parent!)
            angle += above.Angle;
        return angle;
    }

    internal void Tell(bool entered, bool left, in Meeting meeting) =>
        (
            entered ? Entered
            : left ? Left
            : Hit
        )?.Invoke(meeting);
}
