using System.Numerics;

namespace Engine;

/// <summary>Moves the camera beside it after something in its world.</summary>
public sealed class CameraFollow : Component
{
    private Camera _camera = null!;

    /// <summary>None: the camera stays where it is.</summary>
    public Node? Target { get; set; }

    /// <summary>Looks this many seconds ahead of a target that has a body.</summary>
    public float LookAhead { get; set; }

    /// <summary>Units a second, by the distance still to go; without it the camera never falls behind.</summary>
    public Func<float, float>? Speed { get; set; }

    /// <summary>What may be seen. A world smaller than the view stands in its middle.</summary>
    public Area? Limits { get; set; }

    /// <summary>Switched off, the camera keeps its height (or its place sideways).</summary>
    public bool Upwards { get; set; } = true;
    public bool Sideways { get; set; } = true;

    /// <summary>Goes to the target at once.</summary>
    public void Jump() => Go(float.PositiveInfinity);

    protected override void OnCreate() => _camera = Node.Get<Camera>()!;

    protected override void OnLate() => Go(Speed == null ? float.PositiveInfinity : -1);

    private void Go(float most)
    {
        if (!Target.Exists())
            return;
        var goal = WorldRoot.Of(Node).PlaceOf(Target);
        if (LookAhead != 0 && Target.Get<Body>() is { } body)
            goal += body.Velocity * LookAhead;
        var place = Node.Position;
        if (!Sideways)
            goal.X = place.X;
        if (!Upwards)
            goal.Y = place.Y;
        if (Limits is { } limits)
            goal = Inside(limits, goal);
        var way = goal - place;
        var distance = way.Length();
        if (most < 0)
            most = Speed!(distance) * App.Clock.Delta;
        Node.Position = distance <= most ? goal : place + way * (most / distance);
        _camera.Aim();
    }

    private Vector2 Inside(in Area limits, Vector2 goal)
    {
        var half = _camera.Seen.Size / 2;
        var (min, max) = (limits.Min + half, limits.Min + limits.Size - half);
        return new(
            min.X > max.X ? limits.Center.X : Math.Clamp(goal.X, min.X, max.X),
            min.Y > max.Y ? limits.Center.Y : Math.Clamp(goal.Y, min.Y, max.Y)
        );
    }
}
