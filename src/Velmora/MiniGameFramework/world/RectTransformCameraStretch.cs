using System.Numerics;

namespace Velmora;

/// <summary>Keeps a rectangle over all that a camera sees: the ground of a world that scrolls.</summary>
public sealed class RectTransformCameraStretch : Component
{
    private Camera? _targetCamera;

    /// <summary>The rectangle and the camera may stand in worlds of different scale.</summary>
    public bool AccountForRelativeScale { get; set; } = true;

    /// <summary>How much larger than the view it is: 0.2 is a fifth.</summary>
    public float Overflow { get; set; }

    /// <summary>A square that covers the view, for grounds that turn.</summary>
    public bool EnvelopeAsSquare { get; set; }

    public void SetTargetCamera(Camera? camera) => _targetCamera = camera;

    protected override void OnLate()
    {
        if (!_targetCamera.Exists())
            return;
        Node.WorldPosition = _targetCamera.Node.WorldPosition;
        var scale = AccountForRelativeScale ? _targetCamera.Node.LossyScale.Y / Node.LossyScale.Y : 1;
        var height = scale * 2 * _targetCamera.Size;
        var size = new Vector2(height * _targetCamera.Aspect, height) * (1 + Overflow);
        Node.Box.Size = EnvelopeAsSquare ? new(MathF.Max(size.X, size.Y)) : size;
    }
}
