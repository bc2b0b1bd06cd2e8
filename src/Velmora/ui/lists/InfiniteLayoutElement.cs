using System.Numerics;

namespace Velmora;

/// <summary>
/// The layout record of an entry in a long list: its position and size, which are known before a widget shows it. The list sets the
/// size hints from the entry's data.
/// </summary>
public sealed class InfiniteLayoutElement
{
    private const float MoveTime = 0.25f;
    private static readonly Vector2 TopLeft = new(0, 1);

    private Node? _transform;
    private Tween? _move;

    /// <summary>Position of the pivot, measured from the upper left corner of the group. Y is negative below it.</summary>
    public Vector2 anchoredPosition;
    public Vector2 sizeDelta = new(100, 100);
    public Vector2 pivot = new(0.5f, 0.5f);
    public float minWidth,
        preferredWidth,
        flexibleWidth;
    public float minHeight,
        preferredHeight,
        flexibleHeight;
    public int layoutPriority;

    /// <summary>False takes no space in the layout.</summary>
    public bool isActive = true;

    public Vector2 CenterLocalPos => anchoredPosition + (new Vector2(0.5f) - pivot) * sizeDelta;
    public float TopEdgeLocalPos => anchoredPosition.Y + (1 - pivot.Y) * sizeDelta.Y;
    public float BotEdgeLocalPos => TopEdgeLocalPos - sizeDelta.Y;
    public float LeftEdgeLocalPos => anchoredPosition.X - pivot.X * sizeDelta.X;
    public float RightEdgeLocalPos => LeftEdgeLocalPos + sizeDelta.X;

    /// <summary>The widget that shows the record. It moves to the record's position at once.</summary>
    public Node? Transform
    {
        get => _transform;
        set
        {
            if (_transform == value)
                return;
            // Stop the animation of a widget that returns to its pool.
            _move?.Kill();
            _transform = value;
            UpdateTransform(false);
        }
    }

    /// <summary>Moves the widget to the record's position.</summary>
    public void UpdateTransform(bool animate)
    {
        if (!_transform.Exists())
            return;
        _move?.Kill();
        var box = _transform.Box;
        box.Pivot = pivot;
        box.SetByLayout(TopLeft, TopLeft, animate ? box.Place : anchoredPosition, sizeDelta);
        if (animate && box.Place != anchoredPosition)
            _move = _transform.PlaceTo(anchoredPosition, MoveTime);
    }

    internal float Min(int axis) => axis == 0 ? minWidth : minHeight;

    internal float Preferred(int axis) => axis == 0 ? preferredWidth : preferredHeight;

    internal float Flexible(int axis) => axis == 0 ? flexibleWidth : flexibleHeight;
}
