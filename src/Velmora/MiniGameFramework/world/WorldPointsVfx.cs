using System.Numerics;

namespace Velmora;

/// <summary>Points that stay above their place in the game's world while the camera moves.</summary>
public abstract class WorldPointsVfx : DefaultPointsVfx
{
    private Vector2 _worldPosition;
    private Camera? _gameCamera;

    /// <summary>How far they rise.</summary>
    protected abstract float AnimationDistance { get; }

    /// <summary>Of the capsule, when it stands there.</summary>
    protected virtual float Size => 1;

    public void SetPlace(Vector2 worldPosition, Camera gameCamera)
    {
        (_worldPosition, _gameCamera) = (worldPosition, gameCamera);
        // Shown in the frame that asks for it, also when that comes after the late updates.
        OnLate();
    }

    public override Sequence Animate()
    {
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
        if (_gameCamera.Exists()) Node.WorldPosition = _gameCamera.ToScreen(_worldPosition);
    }
}
