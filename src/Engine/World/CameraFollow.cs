using System.Numerics;

namespace Engine;

/// <summary>Moves the camera on its node to follow a target in the world.</summary>
public sealed class CameraFollow : Component
{
    private Camera _camera = null!;

    /// <summary>Null keeps the camera where it is.</summary>
    public Node? Target { get; set; }

    /// <summary>Seconds to look ahead of a target that has a body.</summary>
    public float LookAhead { get; set; }

    /// <summary>
    /// Returns the camera's speed in units per second for a remaining distance. Null keeps the camera exactly at the target.
    /// </summary>
    public Func<float, float>? Speed { get; set; }

    /// <summary>The area that may be visible. When it is smaller than the view, it is centred.</summary>
    public Area? Limits { get; set; }

    /// <summary>Whether the camera follows vertically.</summary>
    public bool Upwards { get; set; } = true;
    public bool Sideways { get; set; } = true;

    /// <summary>Moves to the target at once.</summary>
    public void Jump() => Go(float.PositiveInfinity);

    protected override void OnCreate() => _camera = Node.Get<Camera>()!;

    protected override void OnLate() => Go(Speed == null ? float.PositiveInfinity : -1);

    private void Go(float maxDistance)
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
        var remaining = goal - place;
        var distance = remaining.Length();
        if (maxDistance < 0)
            maxDistance = Speed!(distance) * App.Clock.Delta;
        Node.Position = distance <= maxDistance ? goal : place + remaining * (maxDistance / distance);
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
