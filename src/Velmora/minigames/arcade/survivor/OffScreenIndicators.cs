/*
 * Points arrows at places in the world that may lie out of view. The manager takes an arrow from
 * its pool, colours and aims it, and the arrow then places itself again on each late update,
 * because the camera moves while the target stays. The caller keeps the returned arrow and gives
 * it back through HideIndicator.
 */
using System.Numerics;

namespace Velmora;

/// <summary>An arrow at the edge of the view that points to a position in the world.</summary>
public sealed class OffScreenIndicator : Component
{
    private const float Size = 76,
        Margin = 0.04f;

    /// <summary>Distance from the top that keeps the arrows clear of the score.</summary>
    private const float Top = 150;

    private SpritePicture _spriteRenderer = null!;
    private Vector2 _targetPosition;

    /// <summary>
    /// Must be set before the first Aim, which already converts the target to the screen.
    /// </summary>
    internal Camera _gameCamera = null!;

    public void Aim(Vector2 position, Rgba color)
    {
        (_targetPosition, _spriteRenderer.Color) = (position, color);
        // A pooled arrow still has the place and angle of its last use, so it is moved at once.
        UpdatePosition();
    }

    protected override void OnLate() => UpdatePosition();

    private void UpdatePosition()
    {
        var area = Node.Parent!.Box.Area;
        var margin = area.Size * Margin;
        var target = Node.Parent.ToLocal(_gameCamera.ToScreen(_targetPosition));
        // In an area from (-500, -1000) to (500, 1000), places range from (-460, -920) to (460,
        // 850). A target at (800, 0) puts the arrow at (460, 0) with angle 0.
        var place = Vector2.Clamp(target, area.Min + margin, new(area.Right - margin.X, area.Top - Top));
        Node.Position = place;
        var offset = target - place;
        // A target within the limits leaves no direction, so the arrow keeps its last angle.
        if (offset != default)
            Node.Angle = MathF.Atan2(offset.Y, offset.X) * 180 / MathF.PI;
    }

    internal static OffScreenIndicator Build(Node parent)
    {
        var node = new Node("Arrow", parent);
        // The tip of the arrow is at the edge.
        (node.Box.Size, node.Box.Pivot) = (new(Size), new(0.9f, 0.5f));
        var arrow = node.Add<OffScreenIndicator>();
        arrow._spriteRenderer = node.Add<SpritePicture>();
        (arrow._spriteRenderer.Key, arrow._spriteRenderer.Hits) = ("survivor/arrow", false);
        return arrow;
    }
}

/// <summary>Pool of the arrows. Orange ones warn of hazards, blue ones lead to powers.</summary>
public sealed class OffScreenIndicatorManager : Component
{
    private static readonly Rgba _hazardColor = "#FF9F45",
        _powerColor = Look.Sky;

    private readonly ObjectPool<OffScreenIndicator> _pool;

    internal Camera _gameCamera = null!;

    /// <summary>
    /// The factory reads _gameCamera when it makes an arrow, so the camera must be set before the
    /// first arrow is shown.
    /// </summary>
    public OffScreenIndicatorManager() =>
        _pool = new(
            () =>
            {
                var arrow = OffScreenIndicator.Build(Node);
                arrow._gameCamera = _gameCamera;
                return arrow;
            },
            arrow => arrow.Node.On = true,
            arrow => arrow.Node.On = false
        );

    public OffScreenIndicator ShowIncomingHazardIndicator(Vector2 position) => Show(position, _hazardColor);

    public OffScreenIndicator ShowPowerIndicator(Vector2 position) => Show(position, _powerColor);

    private OffScreenIndicator Show(Vector2 position, Rgba color)
    {
        var arrow = _pool.Get();
        arrow.Aim(position, color);
        return arrow;
    }

    /// <summary>
    /// The caller must drop its reference afterwards, because the arrow may be handed out again for
    /// another target. Arrows that no longer exist stay out of the pool.
    /// </summary>
    public void HideIndicator(OffScreenIndicator indicator)
    {
        if (indicator.Exists())
            _pool.Release(indicator);
    }
}
