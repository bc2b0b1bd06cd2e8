using System.Numerics;
using SkiaSharp;

namespace Engine;

/// <summary>
/// The root node of a game world. Positions in the world are relative to it, so they do not change when a camera moves, zooms
/// or shakes. A camera adds this component to its parent.
/// </summary>
public sealed class WorldRoot : Component
{
    private readonly List<Camera> _cameras = [];

    /// <summary>The camera that shows the world: the first active one. Null when there is none.</summary>
    public Camera? Camera => _cameras.Count > 0 ? _cameras[0] : null;

    /// <summary>The bodies of this world. They pause while the world is hidden.</summary>
    public Physics Physics { get; } = new();

    public static WorldRoot Of(Node node) =>
        node.FindParent<WorldRoot>() ?? throw new InvalidOperationException($"'{node.Path}' is not inside a world");

    /// <summary>Position of a node in the world.</summary>
    public Vector2 PlaceOf(Node node) => node.ToAbove(Node).Translation;

    /// <summary>Moves a node to this position in the world, whatever its parent is.</summary>
    public void Put(Node node, Vector2 place)
    {
        var parent = node.Parent!;
        node.Position = parent != Node && Matrix3x2.Invert(parent.ToAbove(Node), out var inward) ? Vector2.Transform(place, inward) : place;
    }

    /// <summary>Position of a finger or the mouse in the world.</summary>
    public Vector2 PlaceOf(PointerEvent pointer) => Node.ToLocal(pointer.World);

    public Vector2 PlaceOf(in Touch touch) => Node.ToLocal(PointerSystem.ToWorld(touch.Position));

    /// <summary>A picture of a part of the world, independent of the camera. The caller disposes it.</summary>
    public SKImage Picture(Area part, int width, int height) => Engine.Picture.Of(Node, part, width, height);

    internal void Enter(Camera camera)
    {
        if (!_cameras.Contains(camera))
            _cameras.Add(camera);
    }

    internal void Leave(Camera camera) => _cameras.Remove(camera);

    protected override void OnShow() => Physics.Begin(Node);

    protected override void OnHide() => Physics.Pause();
}
