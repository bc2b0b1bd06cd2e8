namespace Velmora;

/// <summary>Limits the camera of a minigame to the area that the host reserves for games.</summary>
public sealed class MiniGameControllerScaffold : Component
{
    public required Camera _camera { get; init; }

    /// <param name="gameController">The host of the round.</param>
    public void Setup(Node gameController)
    {
        var corners = gameController.Get<GameControllerView>()!.MinigameParent.Box.Corners;
        var (lowerLeft, upperRight) = (PointerSystem.ToScreen(corners[0]), PointerSystem.ToScreen(corners[2]));
        var size = upperRight - lowerLeft;
        _camera.Viewport = new(0, lowerLeft.Y / Look.Height, size.X / Look.Width, size.Y / Look.Height);
    }
}
