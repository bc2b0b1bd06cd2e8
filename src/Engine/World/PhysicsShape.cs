using System.Numerics;
using nkast.Aether.Physics2D.Collision.Shapes;
using nkast.Aether.Physics2D.Common;
using nkast.Aether.Physics2D.Common.Decomposition;
using nkast.Aether.Physics2D.Dynamics;
using Form = nkast.Aether.Physics2D.Collision.Shapes.Shape;
using Vector2 = System.Numerics.Vector2;

namespace Engine;

/// <summary>What the simulation knows of a collider. It is made anew when the collider changes its size, form or manner.</summary>
internal sealed class PhysicsShape
{
    private readonly record struct Look(
        Area Area,
        Matrix3x2 Way,
        ColliderForm Form,
        bool Envelops,
        Vector2[] Outline,
        bool Trigger,
        float Bounce,
        float Friction
    );

    /// <summary>Of one convex part.</summary>
    private const int MaxCorners = 8;

    /// <summary>
    /// The simulation gives boxes a skin. The box of a capsule is so much narrower on each side than its round ends, or what slides
    /// down there would be caught on its corner.
    /// </summary>
    private const float Ledge = 2;

    // Square metres.
    private const float MinArea = 1e-5f;

    /// <summary>A capsule with nearer ends is a circle.</summary>
    private const float MinLength = 0.01f;

    private Look _look;

    /// <summary>Found at first use, and again after the collider went elsewhere.</summary>
    public Body? Body;

    public List<Fixture> Fixtures { get; } = [];

    /// <param name="way">From the collider's own coordinates to those of its body, which has a place and an angle but no scale.</param>
    /// <returns>Whether anything changed.</returns>
    public bool Fit(Collider collider, in Matrix3x2 way, nkast.Aether.Physics2D.Dynamics.Body rigid)
    {
        var look = new Look(
            collider.Node.Rect?.Area ?? default,
            way,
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
        // By far the most, and some change in every step.
        if (look.Form == ColliderForm.Box)
        {
            Add(Box(look.Area, way));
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
            // The simulation keeps the places of what is gone until it needs them: the things would stay with them.
            fixture.Tag = null;
        }
        Fixtures.Clear();
    }

    private static PolygonShape? Box(in Area area, in Matrix3x2 way)
    {
        var corners = new Vertices(4)
        {
            Corner(area.X, area.Y, way),
            Corner(area.Right, area.Y, way),
            Corner(area.Right, area.Top, way),
            Corner(area.X, area.Top, way),
        };
        // A mirrored thing would be inside out; one without any size has no inside.
        corners.ForceCounterClockWise();
        return corners.GetArea() < MinArea ? null : new(corners, 1);

        static nkast.Aether.Physics2D.Common.Vector2 Corner(float x, float y, in Matrix3x2 way) =>
            Physics.ToMetres(Vector2.Transform(new(x, y), way));
    }

    private static IEnumerable<Form> Shapes(Look look)
    {
        var (area, way) = (look.Area, look.Way);
        if (look.Form is ColliderForm.Circle or ColliderForm.Capsule)
        {
            var scale = MathF.Min(
                Vector2.TransformNormal(Vector2.UnitX, way).Length(),
                Vector2.TransformNormal(Vector2.UnitY, way).Length()
            );
            var (least, most) = (MathF.Min(area.Width, area.Height) / 2, MathF.Max(area.Width, area.Height) / 2);
            var round = look.Form == ColliderForm.Circle;
            var radius = round && look.Envelops ? most : least;
            // Where the middles of a capsule's ends lie; a circle has one middle.
            var end = round ? default : (area.Width > area.Height ? Vector2.UnitX : Vector2.UnitY) * (most - least);
            yield return End(area.Center - end);
            if (!(end.Length() >= MinLength))
                yield break;
            yield return End(area.Center + end);
            var side = new Vector2(end.Y, end.X) / end.Length() * MathF.Max(least / 2, least - Ledge / scale);
            yield return new PolygonShape(Corners([-end - side, end - side, end + side, side - end], area.Center, way), 1);
            yield break;

            CircleShape End(Vector2 middle) =>
                new(MathF.Max(0.5f, radius * scale) * Physics.Metre, 1) { Position = Physics.ToMetres(Vector2.Transform(middle, way)) };
        }
        if (look.Form == ColliderForm.Line)
        {
            var line = new Vertices(look.Outline.Select(c => Physics.ToMetres(Vector2.Transform(area.Min + c * area.Size, way))));
            if (line.Count < 2)
                yield break;
            yield return new ChainShape(line) { PrevVertex = 2 * line[0] - line[1], NextVertex = 2 * line[^1] - line[^2] };
            yield break;
        }
        var outline = Corners(look.Outline.Select(c => c * area.Size), area.Min, way);
        if (MathF.Abs(outline.GetArea()) < MinArea)
            yield break;
        var parts =
            outline.Count <= MaxCorners && outline.IsConvex()
                ? [outline]
                : Triangulate.ConvexPartition(outline, TriangulationAlgorithm.Bayazit);
        foreach (var part in parts)
            yield return new PolygonShape(part, 1);
    }

    private static Vertices Corners(IEnumerable<Vector2> corners, Vector2 from, Matrix3x2 way)
    {
        var outline = new Vertices(corners.Select(c => Physics.ToMetres(Vector2.Transform(from + c, way))));
        // A mirrored thing would be inside out.
        outline.ForceCounterClockWise();
        return outline;
    }
}
