using System.Numerics;
using nkast.Aether.Physics2D.Collision.Shapes;
using nkast.Aether.Physics2D.Common;
using nkast.Aether.Physics2D.Common.Decomposition;
using nkast.Aether.Physics2D.Dynamics;
using Form = nkast.Aether.Physics2D.Collision.Shapes.Shape;
using Vector2 = System.Numerics.Vector2;

namespace Engine;

/// <summary>
/// The simulation's shapes for one collider. They are replaced when the collider changes its size, form or properties.
/// </summary>
internal sealed class PhysicsShape
{
    private readonly record struct Look(
        Area Area,
        Matrix3x2 Transform,
        ColliderForm Form,
        bool Envelops,
        Vector2[] Outline,
        bool Trigger,
        float Bounce,
        float Friction
    );

    /// <summary>Maximum number of corners of a convex part.</summary>
    private const int MaxCorners = 8;

    /// <summary>
    /// Units. The simulation adds a margin to boxes. So the middle part of a capsule is this much narrower on each side than
    /// the round ends, and nothing gets caught on its corners.
    /// </summary>
    private const float Margin = 2;

    // Square metres of the simulation. Smaller shapes are left out.
    private const float MinArea = 1e-5f;

    /// <summary>A capsule whose ends are closer together than this is a circle.</summary>
    private const float MinLength = 0.01f;

    private Look _look;

    /// <summary>Searched on the first use, and again after the collider has moved to another parent.</summary>
    public Body? Body;

    public List<Fixture> Fixtures { get; } = [];

    /// <param name="transform">Transformation from the collider's coordinates to those of its body, without the scale of the body.</param>
    /// <returns>Whether the shapes were replaced.</returns>
    public bool Fit(Collider collider, in Matrix3x2 transform, nkast.Aether.Physics2D.Dynamics.Body rigid)
    {
        var look = new Look(
            collider.Node.Rect?.Area ?? default,
            transform,
            collider.Form,
            collider.Envelops,
            collider.Outline,
            collider.Trigger,
            collider.Bounce,
            collider.Friction
        );
        if (Fixtures.Count > 0 && look == _look)
            return false;
        _look = look;
        Clear();
        // Fast path for boxes. Most colliders are boxes, and some change in every step.
        if (look.Form == ColliderForm.Box)
        {
            Add(Box(look.Area, transform));
        }
        else
        {
            foreach (var shape in Shapes(look))
                Add(shape);
        }

        return true;

        void Add(Form? shape)
        {
            if (shape == null)
                return;
            var fixture = new Fixture(shape)
            {
                IsSensor = look.Trigger,
                Restitution = look.Bounce,
                Friction = look.Friction,
                Tag = collider,
            };
            rigid.Add(fixture);
            Fixtures.Add(fixture);
        }
    }

    public void Clear()
    {
        foreach (var fixture in Fixtures)
        {
            fixture.Body?.Remove(fixture);
            // The simulation reuses its lists without clearing them, which would keep the removed collider in memory.
            fixture.Tag = null;
        }
        Fixtures.Clear();
    }

    private static PolygonShape? Box(in Area area, in Matrix3x2 transform)
    {
        var corners = new Vertices(4)
        {
            Corner(area.X, area.Y, transform),
            Corner(area.Right, area.Y, transform),
            Corner(area.Right, area.Top, transform),
            Corner(area.X, area.Top, transform),
        };
        // A mirrored box has its corners in the wrong order, and a box without an area is left out.
        corners.ForceCounterClockWise();
        return corners.GetArea() < MinArea ? null : new(corners, 1);

        static nkast.Aether.Physics2D.Common.Vector2 Corner(float x, float y, in Matrix3x2 transform) =>
            Physics.ToMetres(Vector2.Transform(new(x, y), transform));
    }

    private static IEnumerable<Form> Shapes(Look look)
    {
        var (area, transform) = (look.Area, look.Transform);
        if (look.Form is ColliderForm.Circle or ColliderForm.Capsule)
        {
            var scale = MathF.Min(
                Vector2.TransformNormal(Vector2.UnitX, transform).Length(),
                Vector2.TransformNormal(Vector2.UnitY, transform).Length()
            );
            var (least, most) = (MathF.Min(area.Width, area.Height) / 2, MathF.Max(area.Width, area.Height) / 2);
            var round = look.Form == ColliderForm.Circle;
            var radius = round && look.Envelops ? most : least;
            // Distance from the middle to the centres of a capsule's ends. Zero for a circle.
            var end = round ? default : (area.Width > area.Height ? Vector2.UnitX : Vector2.UnitY) * (most - least);
            yield return End(area.Center - end);
            if (!(end.Length() >= MinLength))
                yield break;
            yield return End(area.Center + end);
            var side = new Vector2(end.Y, end.X) / end.Length() * MathF.Max(least / 2, least - Margin / scale);
            yield return new PolygonShape(Corners([-end - side, end - side, end + side, side - end], area.Center, transform), 1);
            yield break;

            CircleShape End(Vector2 middle) =>
                new(MathF.Max(0.5f, radius * scale) * Physics.Metre, 1)
                {
                    Position = Physics.ToMetres(Vector2.Transform(middle, transform)),
                };
        }
        if (look.Form == ColliderForm.Line)
        {
            var line = new Vertices(look.Outline.Select(c => Physics.ToMetres(Vector2.Transform(area.Min + c * area.Size, transform))));
            if (line.Count < 2)
                yield break;
            yield return new ChainShape(line) { PrevVertex = 2 * line[0] - line[1], NextVertex = 2 * line[^1] - line[^2] };
            yield break;
        }
        var outline = Corners(look.Outline.Select(c => c * area.Size), area.Min, transform);
        if (MathF.Abs(outline.GetArea()) < MinArea)
            yield break;
        var parts =
            outline.Count <= MaxCorners && outline.IsConvex()
                ? [outline]
                : Triangulate.ConvexPartition(outline, TriangulationAlgorithm.Bayazit);
        foreach (var part in parts)
            yield return new PolygonShape(part, 1);
    }

    private static Vertices Corners(IEnumerable<Vector2> corners, Vector2 from, Matrix3x2 transform)
    {
        var outline = new Vertices(corners.Select(c => Physics.ToMetres(Vector2.Transform(from + c, transform))));
        // The corners of a mirrored shape are in the wrong order.
        outline.ForceCounterClockWise();
        return outline;
    }
}
