using System.Numerics;
using nkast.Aether.Physics2D.Collision;
using nkast.Aether.Physics2D.Collision.Shapes;
using nkast.Aether.Physics2D.Common;
using nkast.Aether.Physics2D.Dynamics;
using Form = nkast.Aether.Physics2D.Collision.Shapes.Shape;
using Vector2 = System.Numerics.Vector2;

namespace Engine;

/// <summary>The first thing that a ray or a moving circle hits.</summary>
/// <param name="Center">Centre of the circle at that moment. For a ray it equals <paramref name="Place"/>.</param>
public readonly record struct CastHit(Collider Collider, Vector2 Place, Vector2 Normal, Vector2 Center);

public sealed partial class Physics
{
    /// <summary>
    /// Parameters of the current overlap search. Kept in a field, because a new closure for every trigger in every step would
    /// allocate memory.
    /// </summary>
    private readonly record struct Question(Form Shape, Transform Place, Body? Own, List<Collider> Found, string? Layer);

    private readonly List<Collider> _found = [];
    private Question _question;
    private long _search;
    private QueryReportFixtureDelegate? _answer;

    /// <summary>Finds all colliders that this one touches, including triggers but not those of its own body.</summary>
    /// <param name="layer">Only colliders on this layer. Null for all.</param>
    public void Overlapping(Collider collider, List<Collider> found, string? layer = null)
    {
        Sync();
        Touching(collider, found, layer);
    }

    /// <summary>Finds all colliders that touch this area.</summary>
    public void Overlapping(Area box, List<Collider> found, string? layer = null)
    {
        Sync();
        found.Clear();
        _search++;
        var shape = new PolygonShape(PolygonTools.CreateRectangle(box.Width / 2 * Metre, box.Height / 2 * Metre), 1);
        Collect(shape, new Transform(ToMetres(box.Center), 0), null, found, layer);
    }

    /// <summary>
    /// Finds the first solid collider on a straight path, for a ray or a moving circle. Colliders that contain the start are
    /// ignored. Null when the path is free.
    /// </summary>
    public CastHit? Cast(Vector2 from, Vector2 way, float radius = 0, string? layer = null)
    {
        Sync();
        CastHit? first = null;
        var nearest = 1f;
        var reach = new Vector2(radius);
        _world.QueryAABB(
            fixture =>
            {
                if (fixture.IsSensor || layer != null && ((Collider)fixture.Tag).Node.LayerInTree != layer)
                    return true;
                if (Sweep.Against(fixture, from, way, radius) is { } hit && hit.Share < nearest)
                {
                    nearest = hit.Share;
                    var center = from + way * hit.Share;
                    first = new((Collider)fixture.Tag, center - hit.Normal * radius, hit.Normal, center);
                }
                return true;
            },
            new AABB(ToMetres(Vector2.Min(from, from + way) - reach), ToMetres(Vector2.Max(from, from + way) + reach))
        );
        return first;
    }

    private void Touching(Collider collider, List<Collider> found, string? layer = null)
    {
        found.Clear();
        _search++;
        foreach (var fixture in collider.Hull.Fixtures)
            Collect(fixture.Shape, fixture.Body.GetTransform(), collider.Body, found, layer);
    }

    private void Collect(Form shape, Transform place, Body? own, List<Collider> found, string? layer)
    {
        shape.ComputeAABB(out var area, ref place, 0);
        _question = new(shape, place, own, found, layer);
        _world.QueryAABB(_answer ??= Answer, ref area);
    }

    private bool Answer(Fixture fixture)
    {
        var (shape, place, own, found, layer) = _question;
        var other = (Collider)fixture.Tag;
        if (other.Body == own || other.FoundBy == _search || layer != null && other.Node.LayerInTree != layer)
            return true;
        fixture.Body.GetTransform(out var there);
        if (Collision.TestOverlap(shape, 0, fixture.Shape, 0, ref place, ref there))
        {
            other.FoundBy = _search;
            found.Add(other);
        }
        return true;
    }
}
