/*
 * Stacks the active records along the axis `main`, and on the other axis fits each record
 * separately between the paddings. For each axis the base class calls Measure and then Place,
 * horizontal first. Measure stores the group's totals, which PlaceAlong reads back to divide the
 * real size, so the order matters. Both steps take a record's sizes from GetChildSizes, which
 * keeps the totals consistent with the slots handed out.
 */
namespace Velmora;

/// <summary>Lays out records in one row or column.</summary>
/// <param name="main">The axis: 0 for a row, 1 for a column.</param>
public abstract class InfiniteHorizontalOrVerticalLayoutGroup(int main) : InfiniteLayoutGroup
{
    public float spacing
    {
        get;
        set => SetProperty(ref field, value);
    }
    /// <summary>
    /// Gives records a flexible size of at least 1, so that their slots share surplus width. If
    /// childControlWidth is false, only the slot grows and the record is aligned inside it.
    /// </summary>
    public bool childForceExpandWidth
    {
        get;
        set => SetProperty(ref field, value);
    } = true;
    public bool childForceExpandHeight
    {
        get;
        set => SetProperty(ref field, value);
    } = true;

    /// <summary>True sets the size of the records; false keeps their own.</summary>
    public bool childControlWidth
    {
        get;
        set => SetProperty(ref field, value);
    } = true;
    public bool childControlHeight
    {
        get;
        set => SetProperty(ref field, value);
    } = true;

    /// <summary>Has no effect, because records have no scale. Kept for templates that set it.</summary>
    public bool childScaleWidth
    {
        get;
        set => SetProperty(ref field, value);
    }
    public bool childScaleHeight
    {
        get;
        set => SetProperty(ref field, value);
    }

    /// <summary>Starts with the last record.</summary>
    public bool reverseArrangement
    {
        get;
        set => SetProperty(ref field, value);
    }

    private bool Controls(int axis) => axis == 0 ? childControlWidth : childControlHeight;

    /// <summary>
    /// A record whose size isn't controlled reports its current size as both minimum and preferred,
    /// so its slot can't shrink below that.
    /// </summary>
    private (float Min, float Preferred, float Flexible) GetChildSizes(InfiniteLayoutElement child, int axis)
    {
        var (min, preferred, flexible) = Controls(axis)
            ? (child.Min(axis), child.Preferred(axis), child.Flexible(axis))
            : (child.sizeDelta[axis], child.sizeDelta[axis], 0);
        if (axis == 0 ? childForceExpandWidth : childForceExpandHeight)
            flexible = MathF.Max(flexible, 1);
        return (min, preferred, flexible);
    }

    protected override void Measure(int axis)
    {
        float around = PaddingSum(axis),
            totalMin = around,
            totalPreferred = around,
            totalFlexible = 0;
        foreach (var child in ChildElements)
        {
            var (min, preferred, flexible) = GetChildSizes(child, axis);
            if (axis == main)
            {
                totalMin += min + spacing;
                totalPreferred += preferred + spacing;
                totalFlexible += flexible;
                continue;
            }
            totalMin = MathF.Max(min + around, totalMin);
            totalPreferred = MathF.Max(preferred + around, totalPreferred);
            totalFlexible = MathF.Max(flexible, totalFlexible);
        }
        // The loop adds spacing after every record, so the last one is taken off: padding 10, two
        // records of 50 and spacing 5 give 10 + 55 + 55 - 5 = 115. An empty group keeps just its
        // padding.
        if (axis == main && ChildElements.Count > 0)
        {
            totalMin -= spacing;
            totalPreferred -= spacing;
        }
        SetLayoutInputForAxis(totalMin, MathF.Max(totalMin, totalPreferred), totalFlexible, axis);
    }

    protected override void Place(int axis)
    {
        if (axis == main)
            PlaceAlong(axis);
        else
            PlaceAcross(axis);
    }

    private void PlaceAcross(int axis)
    {
        var (size, inner) = (Size(axis), Size(axis) - PaddingSum(axis));
        foreach (var child in ChildElements)
        {
            var (min, preferred, flexible) = GetChildSizes(child, axis);
            // With 200 inside the padding, minimum 50 and preferred 120, a record gets 120, or 200
            // if flexible. Below its minimum it overflows instead of shrinking.
            var needed = inner < min ? min : MathF.Min(inner, flexible > 0 ? size : preferred);
            Put(child, axis, GetStartOffset(axis, needed), needed);
        }
    }

    private void PlaceAlong(int axis)
    {
        var (size, totalMin, totalPreferred, totalFlexible) = (
            Size(axis),
            GetTotalMinSize(axis),
            GetTotalPreferredSize(axis),
            GetTotalFlexibleSize(axis)
        );
        float position = PaddingBefore(axis),
            multiplier = 0,
            surplus = size - totalPreferred;
        // Surplus goes to flexible records by weight: 60 over a total of 3 is 20 per unit. If none
        // is flexible, the whole block is aligned instead.
        if (surplus > 0)
        {
            if (totalFlexible == 0)
                position = GetStartOffset(axis, totalPreferred - PaddingSum(axis));
            else
                multiplier = surplus / totalFlexible;
        }
        // Share of the way from minimum to preferred: totals 100 and 200 at size 150 give 0.5, so
        // a record with 40 and 80 gets 60. Equal totals would divide by zero.
        var blend = totalMin == totalPreferred ? 0 : Math.Clamp((size - totalMin) / (totalPreferred - totalMin), 0, 1);
        for (var i = 0; i < ChildElements.Count; i++)
        {
            var child = ChildElements[reverseArrangement ? ChildElements.Count - 1 - i : i];
            var (min, preferred, flexible) = GetChildSizes(child, axis);
            var room = min + (preferred - min) * blend + flexible * multiplier;
            Put(child, axis, position, room);
            position += room + spacing;
        }
    }

    /// <summary>
    /// An uncontrolled record keeps its size and is aligned in its slot: size 60 in a room of 100,
    /// centered, starts 20 further on.
    /// </summary>
    private void Put(InfiniteLayoutElement child, int axis, float position, float room)
    {
        if (Controls(axis))
            SetChildAlongAxis(child, axis, position, room);
        else
            SetChildAlongAxis(child, axis, position + (room - child.sizeDelta[axis]) * GetAlignmentOnAxis(axis));
    }
}

/// <summary>Lays out records in a column.</summary>
public sealed class InfiniteVerticalLayoutGroup() : InfiniteHorizontalOrVerticalLayoutGroup(1);
