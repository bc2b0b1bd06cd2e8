using System.Numerics;

namespace Velmora;

/// <summary>
/// Lays out records instead of widgets, so that a list with thousands of entries needs widgets only for the visible ones. Without
/// <see cref="AllowAutoRebuild"/>, the layout changes only in <see cref="ForceLayoutCalculations"/>, not while scrolling.
/// </summary>
public abstract class InfiniteLayoutGroup : Component, IPreferSize, ILayoutController
{
    /// <summary>The direction of a row or column.</summary>
    public enum Axis
    {
        Horizontal,
        Vertical,
    }

    private readonly List<InfiniteLayoutElement> _childElements = [],
        _activeChildElements = [];
    private Vector2 _totalMinSize = Vector2.Zero,
        _totalPreferredSize = Vector2.Zero,
        _totalFlexibleSize = Vector2.Zero;
    private bool _layingOut;

    public Padding padding
    {
        get;
        set => SetProperty(ref field, value);
    }

    /// <summary>Free space below the records, for a temporary element such as a loading sign.</summary>
    public int FootRoom
    {
        get;
        set => SetProperty(ref field, value);
    }

    public Corner childAlignment
    {
        get;
        set => SetProperty(ref field, value);
    }

    /// <summary>Updates the layout whenever the screen's layout is updated.</summary>
    public bool AllowAutoRebuild { get; set; }

    /// <summary>Animates widgets to their new positions.</summary>
    public bool AllowAnimatedItemPosition { get; set; }

    public float minWidth => _totalMinSize.X;
    public float minHeight => _totalMinSize.Y;
    public float preferredWidth => _totalPreferredSize.X;
    public float preferredHeight => _totalPreferredSize.Y;
    public float flexibleWidth => _totalFlexibleSize.X;
    public float flexibleHeight => _totalFlexibleSize.Y;
    public int layoutPriority => 0;

    /// <summary>The active records at the last layout.</summary>
    protected List<InfiniteLayoutElement> ChildElements => _activeChildElements;

    /// <param name="index">Position among all records; negative for the end.</param>
    public void AddChild(InfiniteLayoutElement? element, int index = -1)
    {
        if (element == null)
            return;
        if (index < 0)
            _childElements.Add(element);
        else
            _childElements.Insert(index, element);
        SetDirty();
    }

    public void RemoveChild(InfiniteLayoutElement? element)
    {
        if (element == null)
            return;
        _childElements.Remove(element);
        SetDirty();
    }

    public void ClearChildren()
    {
        _childElements.Clear();
        SetDirty();
    }

    /// <summary>Updates the layout now.</summary>
    public void ForceLayoutCalculations()
    {
        if (_layingOut)
            return;
        LayoutSystem.Settle(Node);
        var before = (_totalMinSize, _totalPreferredSize);
        LayOut(0);
        LayOut(1);
        if (before != (_totalMinSize, _totalPreferredSize))
            SetDirty();
    }

    private void LayOut(int axis)
    {
        if (axis == 0)
        {
            _activeChildElements.Clear();
            foreach (var element in _childElements)
            {
                if (element.isActive)
                    _activeChildElements.Add(element);
            }
        }
        _layingOut = true;
        try
        {
            Measure(axis);
            // The content must have its new size first, because aligned records depend on it.
            if (Node.Get<FitContent>() is { Enabled: true } fitter)
                ((ILayoutController)fitter).Arrange(axis);
            Place(axis);
        }
        finally
        {
            _layingOut = false;
        }
    }

    void ILayoutController.Arrange(int axis)
    {
        if (AllowAutoRebuild)
            LayOut(axis);
    }

    float IPreferSize.Preferred(int axis) => MathF.Max(0, MathF.Max(_totalMinSize[axis], _totalPreferredSize[axis]));

    /// <summary>Calculates the group's total size along one axis.</summary>
    protected abstract void Measure(int axis);

    /// <summary>Sets the positions of all active records along one axis. The vertical axis comes last and also moves the widgets.</summary>
    protected abstract void Place(int axis);

    /// <param name="totalFlexible">Negative for a group that never grows.</param>
    protected void SetLayoutInputForAxis(float totalMin, float totalPreferred, float totalFlexible, int axis)
    {
        _totalMinSize[axis] = totalMin;
        _totalPreferredSize[axis] = totalPreferred;
        _totalFlexibleSize[axis] = totalFlexible;
    }

    protected float GetTotalMinSize(int axis) => _totalMinSize[axis];

    protected float GetTotalPreferredSize(int axis) => _totalPreferredSize[axis];

    protected float GetTotalFlexibleSize(int axis) => _totalFlexibleSize[axis];

    protected float Size(int axis) => Node.Box.CurrentSize[axis];

    protected int PaddingBefore(int axis) => axis == 0 ? padding.Left : padding.Top;

    protected int PaddingSum(int axis) => axis == 0 ? padding.Left + padding.Right : padding.Top + padding.Bottom + FootRoom;

    /// <summary>The share of the free space that is before the records: 0, 0.5 or 1.</summary>
    protected float GetAlignmentOnAxis(int axis) => (axis == 0 ? (int)childAlignment % 3 : (int)childAlignment / 3) * 0.5f;

    /// <summary>The start position of a block with this length.</summary>
    protected float GetStartOffset(int axis, float requiredSpaceWithoutPadding) =>
        PaddingBefore(axis) + (Size(axis) - requiredSpaceWithoutPadding - PaddingSum(axis)) * GetAlignmentOnAxis(axis);

    /// <summary>Sets a record's size, and its distance from the upper left corner.</summary>
    protected void SetChildAlongAxis(InfiniteLayoutElement? element, int axis, float pos, float size) =>
        SetChildAlongAxisWithScale(element, axis, pos, size, 1);

    /// <summary>The same without changing the record's size.</summary>
    protected void SetChildAlongAxis(InfiniteLayoutElement? element, int axis, float pos) =>
        SetChildAlongAxisWithScale(element, axis, pos, 1);

    /// <summary>For a record whose widget is scaled.</summary>
    protected void SetChildAlongAxisWithScale(InfiniteLayoutElement? element, int axis, float pos, float size, float scaleFactor)
    {
        if (element == null)
            return;
        element.sizeDelta[axis] = size;
        SetChildAlongAxisWithScale(element, axis, pos, scaleFactor);
    }

    protected void SetChildAlongAxisWithScale(InfiniteLayoutElement? element, int axis, float pos, float scaleFactor)
    {
        if (element == null)
            return;
        if (axis == 0)
        {
            element.anchoredPosition.X = pos + element.sizeDelta.X * element.pivot.X * scaleFactor;
            return;
        }
        element.anchoredPosition.Y = -pos - element.sizeDelta.Y * (1 - element.pivot.Y) * scaleFactor;
        element.UpdateTransform(AllowAnimatedItemPosition);
    }

    protected void SetProperty<T>(ref T current, T value)
    {
        if (EqualityComparer<T>.Default.Equals(current, value))
            return;
        current = value;
        SetDirty();
    }

    protected void SetDirty()
    {
        if (!ActiveAndEnabled)
            return;
        if (LayoutSystem.IsLayingOut)
            Frames.Next(MarkDirty);
        else
            MarkDirty();
    }

    private void MarkDirty()
    {
        if (this.Exists())
            LayoutSystem.MarkDirty(Node);
    }

    protected override void OnShow()
    {
        // Two layout groups on one node would both change the same rectangle.
        if (Node.Get<LayoutGroup>() is { } standard)
            standard.Enabled = false;
        SetDirty();
    }

    protected override void OnResize()
    {
        // Inside another group, that group updates the layout.
        if (Node.Parent?.Get<LayoutGroup>() == null && Node.Parent?.Get<InfiniteLayoutGroup>() == null)
            ForceLayoutCalculations();
    }
}
