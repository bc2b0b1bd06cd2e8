using System.Numerics;

namespace Velmora;

/// <summary>Points that stay at their position in the game world while the camera moves.</summary>
public abstract class WorldPointsVfx : DefaultPointsVfx
{
    private const float Room = 40,
        FadeWay = 60,
        Apart = 8,
        StepTime = 0.08f;

    private Vector2 _worldPosition;
    private Camera? _gameCamera;
    private float _lowered,
        _steps,
        _lifted;

    /// <summary>Distance that the points rise.</summary>
    protected abstract float AnimationDistance { get; }

    protected override float Size => 1;

    /// <summary>Height at the upper edge of the screen that the points never cover.</summary>
    protected virtual float FreeHead => 0;

    private float Highest => Look.Height / 2 - FreeHead - AnimationDistance - Room;

    public void SetPlace(Vector2 worldPosition, Camera gameCamera)
    {
        (_worldPosition, _gameCamera) = (worldPosition, gameCamera);
        _lowered = FreeHead > 0 ? MathF.Max(0, gameCamera.ToScreen(worldPosition).Y - Highest) : 0;
        _steps = _lifted = 0;
        // Update the position at once, because the late updates of this frame may be over.
        OnLate();
    }

    /// <summary>Final position after moving up for newer points.</summary>
    private Vector2 Place => Node.WorldPosition + new Vector2(0, _steps - _lifted);

    /// <summary>Moves older points at the same position up, and also the points above them.</summary>
    private void TakePlace()
    {
        var placed = new List<WorldPointsVfx> { this };
        foreach (
            var standing in Node.Parent!.Children.Where(node => node != Node && node.On)
                .Select(node => node.Get<WorldPointsVfx>())
                .OfType<WorldPointsVfx>()
                .OrderBy(points => points.Place.Y)
        )
        {
            while (placed.Find(standing.Covers) is { } below)
                standing._steps += (standing.Extent.Y + below.Extent.Y) / 2 + Apart - (standing.Place - below.Place).Y;
            placed.Add(standing);
        }
    }

    private bool Covers(WorldPointsVfx other)
    {
        var (room, distance) = ((Extent + other.Extent) / 2, Vector2.Abs(Place - other.Place));
        return distance.X < room.X && distance.Y < room.Y;
    }

    public override Sequence Animate()
    {
        TakePlace();
        var quarter = AnimationDuration / 4;
        var plate = CanvasGroup.Node;
        plate.Position = Vector2.One;
        plate.Scale = Vector2.Zero;
        CanvasGroup.Alpha = 1;
        var sequence = new Sequence(Node);
        sequence.Insert(0, CanvasGroup.Fade(1, quarter));
        sequence.Insert(0, plate.ScaleTo(Size, quarter));
        sequence.Insert(0, plate.MoveYTo(AnimationDistance, 2 * quarter));
        sequence.Pause(quarter);
        sequence.Append(CanvasGroup.Fade(0, quarter));
        sequence.OnEnd(VfxComplete);
        return sequence;
    }

    protected override void OnLate()
    {
        if (!_gameCamera.Exists())
            return;
        _lifted += (_steps - _lifted) * MathF.Min(1, App.Clock.Delta / StepTime);
        var place = _gameCamera.ToScreen(_worldPosition) + new Vector2(0, _lifted - _lowered);
        Node.WorldPosition = OnScreen(place, new(0, AnimationDistance));
        // Fade out at the upper limit, because the camera may keep moving.
        if (FreeHead > 0)
            Node.GetOrAdd<OpacityGroup>().Alpha = Math.Clamp(1 - (place.Y - Highest) / FadeWay, 0, 1);
    }
}
