using System.Numerics;

namespace Engine;

/// <summary>
/// A capsule lies along the longer side and has round ends. A line is open and solid from both sides. Things slide along it,
/// and on to a next line in the same direction, without catching on a corner.
/// </summary>
public enum ColliderForm
{
    Box,
    Circle,
    Capsule,
    Outline,
    Line,
}

/// <summary>
/// A shape of a body. It is as large as its node's rectangle, also while that changes. It belongs to the body on its node or
/// the nearest parent, or to a new still one when there is none. A body may have several colliders.
/// </summary>
public sealed class Collider : Component
{
    private static int _count;

    internal readonly int Id = Interlocked.Increment(ref _count);
    internal readonly PhysicsShape Hull = new();

    /// <summary>Number of the last search that has found it, so that a collider with several parts is found only once.</summary>
    internal long FoundBy;

    public ColliderForm Form { get; set; }

    /// <summary>Corners of an outline or a line, as shares (0 to 1) of the rectangle from its lower left.</summary>
    public Vector2[] Outline { get; set; } = [];

    /// <summary>Whether a circle encloses the longer side instead of fitting inside the shorter one.</summary>
    public bool Envelops { get; set; }

    /// <summary>Uses the outline of a sprite as shape.</summary>
    public void Follow(Sprite sprite) => (Form, Outline) = (ColliderForm.Outline, Silhouette.Of(sprite));

    /// <summary>Whether it lets everything through and only reports what enters it.</summary>
    public bool Trigger { get; set; }

    /// <summary>
    /// Share of its speed that a body keeps when it bounces, 0 to 1. The higher value of the two colliders counts.
    /// </summary>
    public float Bounce { get; set; }

    public float Friction { get; set; } = 0.4f;

    public Body Body => Hull.Body ??= Node.FindParent<Body>() ?? Node.Add<Body>();

    protected override void OnShow() => Body.Add(this);

    protected override void OnHide() => Body.Remove(this);

    protected override void OnReparent()
    {
        Hull.Body?.Remove(this);
        Hull.Body = null;
        if (ActiveAndEnabled)
            Body.Add(this);
    }
}
