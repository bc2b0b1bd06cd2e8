using System.Numerics;

namespace Velmora;

/// <summary>Makes a rectangle always cover the view of a camera. For the background of a scrolling world.</summary>
public sealed class RectTransformCameraStretch : Component
{
    private Camera? _targetCamera;

    /// <summary>Adjusts the size if the rectangle and the camera are in worlds of different scale.</summary>
    public bool AccountForRelativeScale { get; set; } = true;

    /// <summary>Extra size as a fraction of the view: 0.2 adds a fifth.</summary>
    public float Overflow { get; set; }

    /// <summary>Uses a square that covers the view. For backgrounds that rotate.</summary>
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
