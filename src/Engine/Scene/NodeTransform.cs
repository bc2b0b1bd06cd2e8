using System.Numerics;

namespace Engine;

public sealed partial class Node
{
    private Vector2 _position;
    private Vector2 _scale = Vector2.One;
    private float _angle,
        _turnX,
        _turnY;
    private Matrix3x2 _world;
    private bool _worldValid;

    /// <summary>Position of the node's origin (the pivot of its rectangle) relative to the parent's origin.</summary>
    public Vector2 Position
    {
        get => Rect == null ? _position : Rect.LocalPosition;
        set
        {
            if (Rect != null)
            {
                Rect.LocalPosition = value;
            }
            else if (_position != value)
            {
                _position = value;
                MarkMoved();
            }
        }
    }

    /// <summary>Depth. Smaller values are nearer.</summary>
    public float Z { get; set; }

    public float WorldZ => Z + (Parent?.WorldZ ?? 0);

    public Vector2 Scale
    {
        get => _scale;
        set
        {
            if (_scale == value)
                return;
            _scale = value;
            MarkMoved();
        }
    }

    /// <summary>Rotation in the plane, in degrees counter-clockwise.</summary>
    public float Angle
    {
        get => _angle;
        set
        {
            if (_angle == value)
                return;
            _angle = value;
            MarkMoved();
        }
    }

    /// <summary>Rotation about the x axis in degrees. At 90 a flat thing is seen from its edge.</summary>
    public float TurnX
    {
        get => _turnX;
        set
        {
            if (_turnX == value)
                return;
            _turnX = value;
            MarkMoved();
        }
    }

    /// <summary>Rotation about the y axis in degrees. A card flip goes from 0 to 90 and back to 0.</summary>
    public float TurnY
    {
        get => _turnY;
        set
        {
            if (_turnY == value)
                return;
            _turnY = value;
            MarkMoved();
        }
    }

    /// <summary>Whether nothing is visible because the scale is 0 or the node is seen from its edge.</summary>
    internal bool IsFlat => _scale.X == 0 || _scale.Y == 0 || IsEdgeOn(_turnX) || IsEdgeOn(_turnY);

    private static bool IsEdgeOn(float turn) => turn != 0 && MathF.Abs(MathF.Cos(turn * MathF.PI / 180)) < 1e-4f;

    /// <summary>
    /// Transformation from the node's own coordinates to the world's, with the origin in the middle of the screen.
    /// </summary>
    public Matrix3x2 World
    {
        get
        {
            if (_worldValid)
                return _world;
            _world = Parent == null ? Local : Local * Parent.World;
            _worldValid = true;
            return _world;
        }
    }

    private Matrix3x2 Local
    {
        get
        {
            var local = Matrix3x2.CreateScale(_scale);
            if (_angle != 0)
                local *= Matrix3x2.CreateRotation(_angle * MathF.PI / 180);
            if (_turnX != 0 || _turnY != 0)
                local *= Matrix3x2.CreateScale(MathF.Cos(_turnY * MathF.PI / 180), MathF.Cos(_turnX * MathF.PI / 180));
            local.Translation = Position;
            return local;
        }
    }

    /// <summary>
    /// Transformation from the node's own coordinates to those of a parent. Movements of that parent, such as a camera's shake,
    /// do not affect it.
    /// </summary>
    public Matrix3x2 ToAbove(Node above)
    {
        var transform = Local;
        for (var node = Parent; node != above; node = node.Parent)
            transform *= (node ?? throw new ArgumentException($"'{above.Path}' is not a parent of '{Path}'")).Local;
        return transform;
    }

    public Vector2 WorldPosition
    {
        get => World.Translation;
        set => Position = Parent == null ? value : Parent.ToLocal(value);
    }

    public float WorldAngle
    {
        get => _angle + (Parent?.WorldAngle ?? 0);
        set => Angle = value - (Parent?.WorldAngle ?? 0);
    }

    /// <summary>The scale of the node multiplied with those of all its parents.</summary>
    public Vector2 LossyScale => _scale * (Parent?.LossyScale ?? Vector2.One);

    public Vector2 ToWorld(Vector2 local) => Vector2.Transform(local, World);

    /// <summary>Converts a world point to the node's own coordinates. Gives zero when the node's scale is 0.</summary>
    public Vector2 ToLocal(Vector2 world) => Matrix3x2.Invert(World, out var inverse) ? Vector2.Transform(world, inverse) : Vector2.Zero;

    internal void MarkMoved()
    {
        if (!_worldValid)
            return;
        _worldValid = false;
        for (var i = 0; i < _children.Count; i++)
            _children[i].MarkMoved();
    }

    // ---- rectangle

    /// <summary>The layout rectangle. Null when the node has none.</summary>
    public NodeRect? Rect { get; private set; }

    /// <summary>The layout rectangle, created on the first use.</summary>
    public NodeRect Box
    {
        get
        {
            if (Rect != null)
                return Rect;
            var place = _position;
            Rect = new NodeRect(this);
            if (place != Vector2.Zero)
                Rect.LocalPosition = place;
            return Rect;
        }
    }
}
