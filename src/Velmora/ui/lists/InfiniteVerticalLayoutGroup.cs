/*
 * Stacks records in one column, working out the slot of each from its minimum, preferred and
 * flexible size. Measure totals these sizes for one axis, and Place reads the totals back to set
 * sizes and positions; both go through GetChildSizes, so totals and slots agree. The vertical pass
 * also needs _totalFlexible, which measuring axis 0 resets to zero, so the vertical axis must be
 * measured last before it is placed.
 */
namespace Velmora;

/// <summary>Records under each other.</summary>
public sealed class InfiniteVerticalLayoutGroup : InfiniteLayoutGroup
{
    private float _totalFlexible;

    public float spacing { get; set => SetProperty(ref field, value); }
    public bool childForceExpandWidth { get; set => SetProperty(ref field, value); } = true;
    public bool childForceExpandHeight { get; set => SetProperty(ref field, value); } = true;

    /// <summary>The group gives the records their size; otherwise they keep their own.</summary>
    public bool childControlWidth { get; set => SetProperty(ref field, value); } = true;
    public bool childControlHeight { get; set => SetProperty(ref field, value); } = true;

    /// <summary>The last record comes first.</summary>
    public bool reverseArrangement { get; set => SetProperty(ref field, value); }

    private bool Controls(int axis) => axis == 0 ? childControlWidth : childControlHeight;

    private (float Min, float Preferred, float Flexible) GetChildSizes(InfiniteLayoutElement child, int axis)
    {
        // A record that keeps its own size reports it as both minimum and preferred, so its slot
        // never shrinks below it. Forced expansion can still widen the slot; the record is then
        // aligned inside it.
        var (min, preferred, flexible) = Controls(axis)
            ? (child.Min(axis), child.Preferred(axis), child.Flexible(axis))
            : (child.sizeDelta[axis], child.sizeDelta[axis], 0);
        if (axis == 0 ? childForceExpandWidth : childForceExpandHeight) flexible = MathF.Max(flexible, 1);
        return (min, preferred, flexible);
    }

    protected override void Measure(int axis)
    {
        float around = PaddingSum(axis), totalMin = around, totalPreferred = around;
        _totalFlexible = 0;
        foreach (var child in ChildElements)
        {
            var (min, preferred, flexible) = GetChildSizes(child, axis);
            if (axis == 0)
            {
                // Rows share the width, so the widest one decides, while heights add up.
                totalMin = MathF.Max(min + around, totalMin);
                totalPreferred = MathF.Max(preferred + around, totalPreferred);
                continue;
            }
            totalMin += min + spacing;
            totalPreferred += preferred + spacing;
            _totalFlexible += flexible;
        }
        // The loop adds a gap after each row, but n rows have n - 1 gaps. An empty group has none
        // to take back.
        if (axis == 1 && ChildElements.Count > 0)
        {
            totalMin -= spacing;
            totalPreferred -= spacing;
        }
        SetLayoutInputForAxis(totalMin, MathF.Max(totalMin, totalPreferred), axis);
    }

    protected override void Place(int axis)
    {
        if (axis == 0) PlaceAcross();
        else PlaceAlong();
    }

    private void PlaceAcross()
    {
        var (size, inner) = (Size(0), Size(0) - PaddingSum(0));
        foreach (var child in ChildElements)
        {
            var (min, preferred, flexible) = GetChildSizes(child, 0);
            // With width 300 and 20 of padding, a flexible record gets 280 and a rigid one that
            // prefers 100 gets 100. A minimum above 280 wins and overflows.
            var needed = inner < min ? min : MathF.Min(inner, flexible > 0 ? size : preferred);
            var start = GetStartOffset(0, needed);
            if (childControlWidth) SetChildAlongAxis(child, 0, start, needed);
            else SetChildAlongAxis(child, 0, start + (needed - child.sizeDelta.X) * GetAlignmentOnAxis(0));
        }
    }

    private void PlaceAlong()
    {
        var (size, totalMin, totalPreferred) = (Size(1), GetTotalMinSize(1), GetTotalPreferredSize(1));
        float position = padding.Top, multiplier = 0, surplus = size - totalPreferred;
        if (surplus > 0)
        {
            // Without flexible rows, spare height moves the whole block by the alignment;
            // otherwise the rows divide it by their flexible shares.
            if (_totalFlexible == 0) position = GetStartOffset(1, totalPreferred - PaddingSum(1));
            else multiplier = surplus / _totalFlexible;
        }
        // Totals of 100 and 200 in a height of 150 give 0.5, so each row gets halfway from minimum
        // to preferred. Equal totals would divide by zero.
        var blend = totalMin == totalPreferred ? 0 : Math.Clamp((size - totalMin) / (totalPreferred - totalMin), 0, 1);
        for (var i = 0; i < ChildElements.Count; i++)
        {
            var child = ChildElements[reverseArrangement ? ChildElements.Count - 1 - i : i];
            var (min, preferred, flexible) = GetChildSizes(child, 1);
            var height = min + (preferred - min) * blend + flexible * multiplier;
            if (childControlHeight) SetChildAlongAxis(child, 1, position, height);
            else SetChildAlongAxis(child, 1, position + (height - child.sizeDelta.Y) * GetAlignmentOnAxis(1));
            position += height + spacing;
        }
    }
}
