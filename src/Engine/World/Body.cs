using System.Numerics;
using nkast.Aether.Physics2D.Dynamics;

namespace Engine;

/// <summary>
/// Still: only moved by whoever places its node. Driven: also goes its way at a steady speed that nothing changes. Free: falls,
/// is pushed and bounces.
/// </summary>
public enum BodyKind
{
    Still,
    Driven,
    Free,
}

/// <summary>One meeting, as one of the two sees it.</summary>
/// <param name="Place">In the world.</param>
/// <param name="Normal">Away from the other one; nothing for triggers.</param>
public readonly record struct Meeting(Collider Own, Collider Other, Vector2 Place, Vector2 Normal);

/// <summary>
/// Something solid in a world: it moves its node, and whoever moves the node moves it. Speeds are units a second, counted like
/// places from the world's root. Its hull are the colliders on its node and below.
/// </summary>
public sealed class Body : Component
{
    /// <summary>What the simulation knows; a copy of the node gets its own.</summary>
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

    /// <summary>Keeps its angle whatever it hits.</summary>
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

    /// <summary>Degrees a second, counter-clockwise.</summary>
    public float Spin
    {
        get => _state.Rigid.AngularVelocity * 180 / MathF.PI;
        set => _state.Rigid.AngularVelocity = value * MathF.PI / 180;
    }

    /// <summary>How strongly it falls; 0 floats. 1 is a slow 9.81 units a second faster every second.</summary>
    public float GravityScale { get; set; }

    /// <summary>Share of its speed that it loses in a second, roughly.</summary>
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

    /// <summary>Rests where it is until somebody wakes it, hits it or gives it a speed.</summary>
    public bool Asleep
    {
        get => !_state.Rigid.Awake;
        set => _state.Rigid.Awake = !value;
    }

    /// <summary>Its true place in the world; its node is shown up to a step behind.</summary>
    public Vector2 Place => _state.After;

    /// <summary>A solid one was touched. Told after the step, so the speed is the one after the bounce.</summary>
    public event Action<Meeting>? Hit;

    /// <summary>A solid one is no longer touched.</summary>
    public event Action<Meeting>? Left;

    /// <summary>Came into a trigger, or something into one of its own.</summary>
    public event Action<Meeting>? Entered;

    internal bool HearsEntered => Entered != null;

    /// <summary>A force that acts for one step of 0.02 s. Several add up.</summary>
    public void Push(Vector2 force) => Kick(force * App.Clock.StepDelta);

    /// <summary>A blow: the speed changes by its strength over the mass.</summary>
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
        // A copy has the values of the original, but not yet its state.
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

    /// <summary>Follows what was moved or resized by others since the last time.</summary>
    /// <returns>Whether it stands elsewhere now.</returns>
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

    /// <summary>Makes the simulation look for new neighbours of everything that was placed.</summary>
    internal void FindNeighbours() => _state.Rigid.SetTransform(_state.Rigid.Position, _state.Rigid.Rotation);

    private void Fit(Collider collider)
    {
        var way = collider.Node == Node ? _state.Seen : collider.Node.ToAbove(_state.Root!);
        way *= Matrix3x2.CreateTranslation(-_state.Seen.Translation);
        if (_state.AngleSeen != 0)
            way *= Matrix3x2.CreateRotation(-_state.AngleSeen * MathF.PI / 180);
        if (collider.Hull.Fit(collider, Rounded(way), _state.Rigid))
            Weigh();
    }

    // Turning there and back leaves traces that would count as a new form in every step.
    private static Matrix3x2 Rounded(in Matrix3x2 m) =>
        new(
            MathF.Round(m.M11, 3),
            MathF.Round(m.M12, 3),
            MathF.Round(m.M21, 3),
            MathF.Round(m.M22, 3),
            MathF.Round(m.M31, 1),
            MathF.Round(m.M32, 1)
        );

    // The weight is given and not the size's, but what is large turns more slowly.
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
    /// It meets so many at once that nobody waits for the exact moment of each blow: in a level of somebody who piles up hundreds, a
    /// single step would take seconds.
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

    /// <summary>Shows the node between the last two places; 1 is where it truly is.</summary>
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
