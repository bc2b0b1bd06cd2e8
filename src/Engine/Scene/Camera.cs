using System.Numerics;

namespace Engine;

/// <summary>
/// Shows a part of the world that it stands in: the node above it is moved and scaled so that the camera's own place lies in
/// the middle of the viewport. That node's parent fills the screen. When a world has several, the first one that is on shows it.
/// </summary>
public sealed class Camera : Component
{
    /// <summary>Half the height of what it sees, in units of its world. At first a world unit is a screen unit.</summary>
    public float Size { get; set; } = Renderer.Height / 2;

    /// <summary>Its part of the screen, in shares from the lower left corner.</summary>
    public Area Viewport { get; set; } = new(0, 0, 1, 1);

    /// <summary>Moves the picture and not the camera, so that a shake and a follower do not disturb each other.</summary>
    public Vector2 Offset { get; set; }

    /// <summary>Width of the viewport for each unit of its height.</summary>
    public float Aspect => Viewport.Width * Renderer.Width / (Viewport.Height * Renderer.Height);

    /// <summary>The part of its world that it sees.</summary>
    public Area Seen => new(Node.Position.X - Size * Aspect, Node.Position.Y - Size, 2 * Size * Aspect, 2 * Size);

    private float Zoom => Viewport.Height * Renderer.Height / (2 * Size);
    private Vector2 Middle => (Viewport.Center - new Vector2(0.5f)) * new Vector2(Renderer.Width, Renderer.Height);

    /// <summary>Where a point of its world is to be seen, for nodes outside that world.</summary>
    public Vector2 ToScreen(Vector2 point)
    {
        var place = Middle + (point - Node.Position - Offset) * Zoom;
        return Node.Parent?.Parent?.ToWorld(place) ?? place;
    }

    /// <summary>The point of its world that is to be seen there.</summary>
    public Vector2 FromScreen(Vector2 place) => Node.Position + Offset + ((Node.Parent?.Parent?.ToLocal(place) ?? place) - Middle) / Zoom;

    /// <summary>Shakes the picture; it comes to rest where it was.</summary>
    public Tween Shake(float seconds, float strength = 3, int vibrato = 10) =>
        TweenExtensions.Shake(this, seconds, strength, vibrato, way => Offset += way);

    protected internal override void Attached() => Node.Parent?.GetOrAdd<WorldRoot>();

    protected override void OnShow()
    {
        Node.Parent?.GetOrAdd<WorldRoot>().Enter(this);
        Aim();
    }

    protected override void OnHide() => Node.Parent?.Get<WorldRoot>()?.Leave(this);

    protected override void OnLate() => Aim();

    internal void Aim()
    {
        if (Node.Parent is not { } world || world.Get<WorldRoot>()?.Camera != this)
            return;
        world.Scale = new(Zoom);
        world.Position = Middle - (Node.Position + Offset) * Zoom;
    }
}
