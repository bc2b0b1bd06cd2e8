using System.Numerics;

namespace Velmora;

/// <summary>
/// One entry of a long list as its layout sees it: place and size, known before any widget shows it. Whoever makes the
/// record fills the size hints from the data.
/// </summary>
public sealed class InfiniteLayoutElement
{
    private const float MoveTime = 0.25f;
    private static readonly Vector2 TopLeft = new(0, 1);

    private Node? _transform;
    private Tween? _move;

    /// <summary>The pivot's place, seen from the upper left corner of the group; entries lie at negative y.</summary>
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

    /// <summary>Only active records take room.</summary>
    public bool isActive = true;

    public Vector2 CenterLocalPos => anchoredPosition + (new Vector2(0.5f) - pivot) * sizeDelta;
    public float TopEdgeLocalPos => anchoredPosition.Y + (1 - pivot.Y) * sizeDelta.Y;
    public float BotEdgeLocalPos => TopEdgeLocalPos - sizeDelta.Y;
    public float LeftEdgeLocalPos => anchoredPosition.X - pivot.X * sizeDelta.X;
    public float RightEdgeLocalPos => LeftEdgeLocalPos + sizeDelta.X;

    /// <summary>The widget that shows the record; it takes its place at once.</summary>
    public Node? Transform
    {
        get => _transform;
        set
        {
            if (_transform == value)
                return;
            // A widget that goes back to its pool must not travel on.
            _move?.Kill();
            _transform = value;
            UpdateTransform(false);
        }
    }

    /// <summary>Brings the widget to the record's place.</summary>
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
