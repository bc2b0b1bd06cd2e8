using System.Numerics;

namespace Engine;

/// <summary>
/// Shows a part of the world that contains it. It moves and scales its parent node (the world) so that the camera's position is
/// in the middle of the viewport. The world's own parent must fill the screen. With several cameras, the first active one is
/// used.
/// </summary>
public sealed class Camera : Component
{
    /// <summary>Half the visible height in world units. By default, one world unit is one screen unit.</summary>
    public float Size { get; set; } = Renderer.Height / 2;

    /// <summary>The part of the screen that it uses, as shares (0 to 1) from the lower left corner.</summary>
    public Area Viewport { get; set; } = new(0, 0, 1, 1);

    /// <summary>
    /// Moves the picture without moving the camera's node, so that shaking and following do not disturb each other.
    /// </summary>
    public Vector2 Offset { get; set; }

    /// <summary>Width of the viewport divided by its height.</summary>
    public float Aspect => Viewport.Width * Renderer.Width / (Viewport.Height * Renderer.Height);

    /// <summary>The visible part of the world.</summary>
    public Area Seen => new(Node.Position.X - Size * Aspect, Node.Position.Y - Size, 2 * Size * Aspect, 2 * Size);

    private float Zoom => Viewport.Height * Renderer.Height / (2 * Size);
    private Vector2 Middle => (Viewport.Center - new Vector2(0.5f)) * new Vector2(Renderer.Width, Renderer.Height);

    /// <summary>Where a point of its world appears on the screen, in the coordinates of nodes outside that world.</summary>
    public Vector2 ToScreen(Vector2 point)
    {
        var place = Middle + (point - Node.Position - Offset) * Zoom;
        return Node.Parent?.Parent?.ToWorld(place) ?? place;
    }

    /// <summary>The opposite of <see cref="ToScreen"/>: the point of its world that appears at this place.</summary>
    public Vector2 FromScreen(Vector2 place) => Node.Position + Offset + ((Node.Parent?.Parent?.ToLocal(place) ?? place) - Middle) / Zoom;

    /// <summary>Shakes the picture, which then returns to its place.</summary>
    public Tween Shake(float seconds, float strength = 3, int vibrato = 10) =>
        TweenExtensions.Shake(this, seconds, strength, vibrato, offset => Offset += offset);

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
