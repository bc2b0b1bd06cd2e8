using System.Numerics;
using SkiaSharp;

namespace Engine;

/// <summary>
/// The node that holds a game's world. Places in the world count from it, so they stay true while a camera moves, zooms or
/// shakes. A camera puts one on the node above it.
/// </summary>
public sealed class WorldRoot : Component
{
    private readonly List<Camera> _cameras = [];

    /// <summary>The camera that shows the world; others only serve when they are asked.</summary>
    public Camera? Camera => _cameras.Count > 0 ? _cameras[0] : null;

    /// <summary>The bodies of this world. They rest while the world is hidden.</summary>
    public Physics Physics { get; } = new();

    public static WorldRoot Of(Node node) =>
        node.FindParent<WorldRoot>() ?? throw new InvalidOperationException($"'{node.Path}' stands in no world");

    /// <summary>Where a node of the world stands.</summary>
    public Vector2 PlaceOf(Node node) => node.ToAbove(Node).Translation;

    /// <summary>Puts a node of the world there, whatever it stands under.</summary>
    public void Put(Node node, Vector2 place)
    {
        var parent = node.Parent!;
        node.Position = parent != Node && Matrix3x2.Invert(parent.ToAbove(Node), out var inward) ? Vector2.Transform(place, inward) : place;
    }

    /// <summary>What lies under a finger or the mouse.</summary>
    public Vector2 PlaceOf(PointerEvent pointer) => Node.ToLocal(pointer.World);

    public Vector2 PlaceOf(in Touch touch) => Node.ToLocal(PointerSystem.ToWorld(touch.Position));

    /// <summary>A part of the world as it looks now, whatever the camera sees. The caller frees it.</summary>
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
