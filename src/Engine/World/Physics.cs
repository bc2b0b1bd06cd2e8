using System.Numerics;
using nkast.Aether.Physics2D;
using nkast.Aether.Physics2D.Collision;
using nkast.Aether.Physics2D.Collision.Shapes;
using nkast.Aether.Physics2D.Dynamics;
using AetherBody = nkast.Aether.Physics2D.Dynamics.Body;
using AetherContact = nkast.Aether.Physics2D.Dynamics.Contacts.Contact;
using Metres = nkast.Aether.Physics2D.Common.Vector2;

namespace Engine;

/// <summary>Simulates the bodies of one world in 50 steps per second and reports their contacts.</summary>
public sealed partial class Physics
{
    /// <summary>
    /// Metres of the simulation per unit. The simulation is made for things between the size of a ball and a house.
    /// </summary>
    internal const float Metre = 0.01f;

    // Units per second. Below this speed the simulation does not let things bounce, and a slow ball would stick to a wall. So
    // these bounces are added here.
    private const float MaxSlowSpeed = 1 / Metre;

    private enum Kind
    {
        Hit,
        Left,
        Entered,
    }

    private readonly record struct News(Kind Kind, Collider A, Collider B, Vector2 Place, Vector2 Normal);

    private readonly record struct SlowHit(AetherBody A, AetherBody B, Vector2 Normal, float Speed);

    private readonly World _world = new(Metres.Zero);
    private readonly List<Body> _bodies = [];
    private readonly List<News> _news = [],
        _telling = [];
    private readonly List<SlowHit> _slow = [];
    private readonly HashSet<(int, int)> _ignored = [],
        _touching = [];
    private HashSet<(int, int)> _inside = [],
        _insideBefore = [];
    private readonly Comparer<News> _byAge = Comparer<News>.Create((one, two) => (one.A.Id, one.B.Id).CompareTo((two.A.Id, two.B.Id)));
    private Node _root = null!;

    internal Physics()
    {
        _world.ContactManager.PreSolve = Meet;
        _world.ContactManager.EndContact = Part;
        _world.ContactManager.ContactFilter = static (a, b) => !a.IsSensor && !b.IsSensor;
    }

    internal static Metres ToMetres(Vector2 v) => new(v.X * Metre, v.Y * Metre);

    internal static Vector2 FromMetres(Metres v) => new Vector2(v.X, v.Y) / Metre;

    /// <summary>Lets two colliders pass through each other, until this is undone or one of them is disabled.</summary>
    public void Ignore(Collider a, Collider b, bool ignore = true)
    {
        if (ignore)
            _ignored.Add(Pair(a, b));
        else
            _ignored.Remove(Pair(a, b));
    }

    private static (int, int) Pair(Collider a, Collider b) => a.Id < b.Id ? (a.Id, b.Id) : (b.Id, a.Id);

    // ---- calls from the world and its bodies

    internal void Begin(Node root)
    {
        _root = root;
        App.Host.Worlds.Add(this);
    }

    internal void Pause() => App.Host.Worlds.Remove(this);

    internal void Add(Body body, AetherBody rigid)
    {
        _bodies.Add(body);
        _world.Add(rigid);
    }

    internal void Remove(Body body, AetherBody rigid)
    {
        _bodies.Remove(body);
        foreach (var collider in body.Colliders)
            Forget(collider);
        if (rigid.World == _world)
            _world.Remove(rigid);
    }

    internal void Forget(Collider collider) => _ignored.RemoveWhere(pair => pair.Item1 == collider.Id || pair.Item2 == collider.Id);

    // ---- the step

    /// <summary>Call before the first step of a frame. Puts all nodes at their latest positions.</summary>
    internal void Settle() => Show(1);

    internal void Show(float share)
    {
        for (var i = 0; i < _bodies.Count; i++)
            _bodies[i].Show(share);
    }

    internal void Step()
    {
        if (_bodies.Count == 0)
            return;
        Sync();
        for (var i = 0; i < _bodies.Count; i++)
            _bodies[i].BeforeStep();
        Settings.ContinuousPhysics = !_bodies.Exists(static body => body.IsBuried);
        _world.Step(App.Clock.StepDelta);
        BounceSlowOnes();
        for (var i = 0; i < _bodies.Count; i++)
            _bodies[i].AfterStep();
        FindEntered();
        Tell();
    }

    /// <summary>Updates the bodies whose nodes were moved by other code.</summary>
    private void Sync()
    {
        var moved = false;
        for (var i = 0; i < _bodies.Count; i++)
            moved |= _bodies[i].Sync();
        // Without this the simulation searches for new contacts only in its next step.
        if (moved)
            _bodies[^1].FindNeighbours();
    }

    // Runs inside the simulation's step, where nothing may be changed yet.
    private void Meet(AetherContact contact, ref Manifold before)
    {
        if (contact.Manifold.PointCount == 0)
            return;
        var (a, b) = ((Collider)contact.FixtureA.Tag, (Collider)contact.FixtureB.Tag);
        var pair = Pair(a, b);
        if (_ignored.Contains(pair))
        {
            contact.Enabled = false;
            if (_touching.Remove(pair))
                _news.Add(new(Kind.Left, a, b, default, default));
            return;
        }
        if (IsSeam(contact))
        {
            contact.Enabled = false;
            return;
        }
        contact.GetWorldManifold(out var direction, out var points);
        var normal = new Vector2(direction.X, direction.Y);
        if (_touching.Add(pair) && !StillThere(a, b))
            _news.Add(new(Kind.Hit, a, b, FromMetres(points[0]), normal));
        if (contact.Restitution <= 0)
            return;
        var (one, other) = (contact.FixtureA.Body, contact.FixtureB.Body);
        var speed = Vector2.Dot(FromMetres(one.LinearVelocity - other.LinearVelocity), normal);
        if (speed is > 0 and <= MaxSlowSpeed)
            _slow.Add(new(one, other, normal, speed * contact.Restitution));
    }

    /// <summary>
    /// Whether a new contact only continues an old one. The shape of a body that moves over a still one is replaced before each
    /// step, which ends the contact and starts it again.
    /// </summary>
    private bool StillThere(Collider a, Collider b) =>
        _news.Remove(new(Kind.Left, a, b, default, default)) || _news.Remove(new(Kind.Left, b, a, default, default));

    private void Part(AetherContact contact)
    {
        var (a, b) = ((Collider)contact.FixtureA.Tag, (Collider)contact.FixtureB.Tag);
        // When a collider has several parts, another part may still be touching.
        for (var edge = contact.FixtureA.Body.ContactList; edge != null; edge = edge.Next)
        {
            var other = edge.Contact;
            if (other == contact || !other.Enabled || !other.IsTouching)
                continue;
            if (Pair((Collider)other.FixtureA.Tag, (Collider)other.FixtureB.Tag) == Pair(a, b))
                return;
        }
        if (_touching.Remove(Pair(a, b)))
            _news.Add(new(Kind.Left, a, b, default, default));
    }

    private void BounceSlowOnes()
    {
        foreach (var (a, b, normal, wanted) in _slow)
        {
            var missing = wanted - Vector2.Dot(FromMetres(b.LinearVelocity - a.LinearVelocity), normal);
            var (lightA, lightB) = (Lightness(a), Lightness(b));
            if (missing <= 0 || lightA + lightB == 0)
                continue;
            a.LinearVelocity -= ToMetres(normal * (missing * lightA / (lightA + lightB)));
            b.LinearVelocity += ToMetres(normal * (missing * lightB / (lightA + lightB)));
        }
        _slow.Clear();

        static float Lightness(AetherBody body) => body.BodyType == BodyType.Dynamic ? 1 / body.Mass : 0;
    }

    /// <summary>
    /// Whether a ball touches the corner between two neighbouring boxes. When it rolls or bounces along a row of boxes, these
    /// invisible corners would throw it off its path, so they are ignored. The side beside the corner gives the correct
    /// direction.
    /// </summary>
    private bool IsSeam(AetherContact contact)
    {
        if (contact.FixtureA.Shape is not PolygonShape polygon || contact.FixtureB.Shape is not CircleShape)
            return false;
        // For a contact with a side, this point is the middle of the side. For a corner, it is the corner itself.
        var corner = polygon.Vertices.IndexOf(contact.Manifold.LocalPoint);
        if (corner < 0)
            return false;
        var normals = polygon.Normals;
        var offset = (normals[corner] - normals[(corner + normals.Count - 1) % normals.Count]) * (2 * Metre);
        var body = contact.FixtureA.Body;
        return IsSolid(contact, body.GetWorldPoint(polygon.Vertices[corner] + offset))
            || IsSolid(contact, body.GetWorldPoint(polygon.Vertices[corner] - offset));
    }

    private bool IsSolid(AetherContact contact, Metres point)
    {
        var solid = false;
        _world.QueryAABB(
            fixture =>
            {
                solid =
                    fixture != contact.FixtureA
                    && fixture.Body != contact.FixtureB.Body
                    && !fixture.IsSensor
                    && fixture.TestPoint(ref point);
                return !solid;
            },
            new AABB(point, point)
        );
        return solid;
    }

    // The simulation does not report triggers between bodies that are only placed, nor two triggers that overlap. Only bodies
    // with listeners are checked, because a level may contain thousands of triggers.
    private void FindEntered()
    {
        (_inside, _insideBefore) = (_insideBefore, _inside);
        _inside.Clear();
        var known = _news.Count;
        for (var i = 0; i < _bodies.Count; i++)
        {
            if (!_bodies[i].HearsEntered)
                continue;
            foreach (var own in _bodies[i].Colliders)
            {
                Touching(own, _found);
                foreach (var other in _found)
                {
                    var pair = Pair(own, other);
                    if (!own.Trigger && !other.Trigger || _ignored.Contains(pair) || !_inside.Add(pair) || _insideBefore.Contains(pair))
                        continue;
                    var (trigger, guest) = own.Trigger && (!other.Trigger || own.Id < other.Id) ? (own, other) : (other, own);
                    _news.Add(new(Kind.Entered, trigger, guest, WorldRoot.Of(_root).PlaceOf(guest.Node), default));
                }
            }
        }
        if (_news.Count > known + 1)
            _news.Sort(known, _news.Count - known, _byAge);
    }

    // Listeners may disable, destroy and create anything, which can cause further events.
    private void Tell()
    {
        _telling.AddRange(_news);
        _news.Clear();
        foreach (var (kind, a, b, place, normal) in _telling)
        {
            Tell(kind, new(a, b, place, -normal));
            Tell(kind, new(b, a, place, normal));
        }
        _telling.Clear();
    }

    private static void Tell(Kind kind, Meeting meeting)
    {
        // A collider that an earlier listener has disabled gets no more Hit and Entered events, but still gets Left.
        if (!meeting.Own.Exists() || kind != Kind.Left && !(meeting.Own.ActiveAndEnabled && meeting.Other.ActiveAndEnabled))
            return;
        try
        {
            meeting.Own.Body.Tell(kind == Kind.Entered, kind == Kind.Left, meeting);
        }
        catch (Exception e)
        {
            Log.Error($"A contact listener of '{meeting.Own.Node.Path}' failed", e);
        }
    }
}
