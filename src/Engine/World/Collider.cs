using System.Numerics;

namespace Engine;

/// <summary>
/// A capsule lies along the longer side, with round ends. A line is open and solid from both sides; things slide along it, and
/// from one to the next that goes on in its direction, without catching on a corner.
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
/// The hull of a body: as large as its node's rectangle, also while that changes. It belongs to the nearest body above and to a
/// still one of its own when there is none. A body may have several.
/// </summary>
public sealed class Collider : Component
{
    private static int _count;

    internal readonly int Id = Interlocked.Increment(ref _count);
    internal readonly PhysicsShape Hull = new();

    /// <summary>The last search that found it: one with several parts is found once.</summary>
    internal long FoundBy;

    public ColliderForm Form { get; set; }

    /// <summary>Corners in shares of the rectangle, from its lower left; for an outline or a line.</summary>
    public Vector2[] Outline { get; set; } = [];

    /// <summary>A circle goes round the longer side in place of fitting inside the shorter one.</summary>
    public bool Envelops { get; set; }

    /// <summary>Takes the form of what a picture shows.</summary>
    public void Follow(Sprite sprite) => (Form, Outline) = (ColliderForm.Outline, Silhouette.Of(sprite));

    /// <summary>Lets everything through and only tells who came in.</summary>
    public bool Trigger { get; set; }

    /// <summary>1 throws back as fast as it came. The livelier of two counts.</summary>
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
