/*
 * Breaks the child elements into bars and places them by alignment, spacing and padding. Measure
 * and Place both go through SetLayout, which fills the bars anew on each call and hands each full
 * one to PlaceBar when it is not just measuring. The axis only selects which coordinate is
 * written, so both placing passes must come to the same bars. Measuring across the bars needs the
 * final size along them, and has to come before placing, which reads the measured _extent.
 */
namespace Velmora;

/// <summary>
/// Lays out records of different sizes like words in a text: in rows, or in columns with a vertical <see cref="startAxis"/>. In this
/// class, "bar" means such a row or column, and "along" its direction.
/// </summary>
public sealed class InfiniteFlowLayoutGroup : InfiniteLayoutGroup
{
    private readonly List<InfiniteLayoutElement> _itemList = [];
    /// <summary>
    /// Total size across the bars with padding, from the last Measure. PlaceBar needs it to centre
    /// all bars as one block.
    /// </summary>
    private float _extent;

    public float SpacingX
    {
        get;
        set => SetProperty(ref field, value);
    }
    public float SpacingY
    {
        get;
        set => SetProperty(ref field, value);
    }

    /// <summary>Distributes the free space of a bar over its gaps, also in columns.</summary>
    public bool ExpandHorizontalSpacing
    {
        get;
        set => SetProperty(ref field, value);
    }
    public bool ChildForceExpandWidth
    {
        get;
        set => SetProperty(ref field, value);
    }
    public bool ChildForceExpandHeight
    {
        get;
        set => SetProperty(ref field, value);
    }

    /// <summary>
    /// With an alignment to the right or lower side, fills the bars from the last record on, so that they are still read in order.
    /// </summary>
    public bool invertOrder
    {
        get;
        set => SetProperty(ref field, value);
    }
    public Axis startAxis
    {
        get;
        set => SetProperty(ref field, value);
    }

    /// <summary>
    /// Index of the axis along the bars, 0 for x and 1 for y; 1 - Along is the other one.
    /// </summary>
    private int Along => startAxis == Axis.Horizontal ? 0 : 1;

    private float Gap(int axis) => axis == 0 ? SpacingX : SpacingY;

    private bool Expands(int axis) => axis == 0 ? ChildForceExpandWidth : ChildForceExpandHeight;

    public float GetGreatestMinimumChildWidth() => GreatestMinimum(0);

    public float GetGreatestMinimumChildHeight() => GreatestMinimum(1);

    private float GreatestMinimum(int axis)
    {
        var greatest = 0f;
        foreach (var child in ChildElements)
            greatest = MathF.Max(greatest, child.Min(axis));
        return greatest;
    }

    protected override void Measure(int axis)
    {
        // Along the bars, only the widest minimum counts, because records that do not fit move to
        // the next bar. Across them, the size is known only after a trial filling.
        if (axis == Along)
            SetLayoutInputForAxis(GreatestMinimum(axis) + PaddingSum(axis), -1, -1, axis);
        else
            _extent = SetLayout(axis, layoutInput: true);
    }

    protected override void Place(int axis) => SetLayout(axis, layoutInput: false);

    /// <summary>Fills the bars. Returns the space that they take across their direction, with padding.</summary>
    /// <param name="layoutInput">True only measures, for the group's total size.</param>
    public float SetLayout(int axis, bool layoutInput)
    {
        int along = Along,
            across = 1 - along,
            count = ChildElements.Count;
        var far = GetAlignmentOnAxis(across) == 1;
        float working = Size(along) - PaddingSum(along),
            gap = Gap(along);
        float before = PaddingBefore(across),
            after = PaddingSum(across) - before;
        // With far alignment, offset counts from the far edge, so it starts with the padding of
        // that side. The opposite padding is added to the total at the end.
        float offset = far ? after : before,
            length = 0,
            thickness = 0;
        _itemList.Clear();
        for (var i = 0; i < count; i++)
        {
            var child = ChildElements[invertOrder && far ? count - 1 - i : i];
            // Capped at the bar's space, so an oversized record gets a bar of its own and never
            // leaves an empty one before it.
            var own = MathF.Min(child.Preferred(along), working);
            // Here length includes a gap after each record. With a space of 100, a gap of 10 and
            // sizes 40, 40 and 30, it is 100 before the third, which therefore starts a new bar;
            // the first bar is placed with length 90.
            if (length + own > working)
            {
                if (!layoutInput)
                    PlaceBar(axis, length - gap, thickness, working, offset);
                _itemList.Clear();
                offset += thickness + Gap(across);
                length = thickness = 0;
            }
            length += own;
            _itemList.Add(child);
            thickness = MathF.Max(thickness, MathF.Min(child.Preferred(across), working));
            if (i < count - 1)
                length += gap;
        }
        // No gap was added after the last record, so this length is one gap short. Without forced
        // expansion, the available space is reduced by the same gap, and the free space comes out
        // right.
        if (!layoutInput)
            PlaceBar(axis, length - gap, thickness, working - (Expands(along) ? 0 : gap), offset);
        _itemList.Clear();
        var total = offset + thickness + (far ? before : after);
        if (layoutInput)
            SetLayoutInputForAxis(total, total, -1, axis);
        return total;
    }

    private void PlaceBar(int axis, float length, float thickness, float available, float offset)
    {
        int along = Along,
            across = 1 - along,
            count = _itemList.Count;
        float alongAlign = GetAlignmentOnAxis(along),
            acrossAlign = GetAlignmentOnAxis(across);
        var start = acrossAlign switch
        {
            1 => Size(across) - offset - thickness,
            0.5f => Size(across) * 0.5f - _extent * 0.5f + offset,
            _ => offset,
        };
        float free = available - length,
            at = PaddingBefore(along),
            extraSize = 0,
            extraGap = 0;
        // Free space goes to the sizes first, else to the gaps, else before the first record. For
        // 30 free units and three records, that is 10 per record, 15 per gap, or a shift of 15
        // when centred. A single record has no gap to widen and is aligned.
        if (Expands(along))
            extraSize = free / count;
        else if (ExpandHorizontalSpacing && count > 1)
            extraGap = free / (count - 1);
        else
            at += free * alongAlign;
        for (var i = 0; i < count; i++)
        {
            // With invertOrder, the list begins with the last record, and walking it backwards
            // restores the reading order.
            var child = _itemList[acrossAlign == 1 ? count - 1 - i : i];
            var size = MathF.Min(child.Preferred(along) + extraSize, available);
            if (axis == along)
            {
                SetChildAlongAxis(child, axis, at, size);
            }
            else
            {
                // A record thinner than its bar is aligned within it: 30 in a bar of 50 moves by
                // 10 when centred.
                var own = Expands(across) ? thickness : child.Preferred(across);
                SetChildAlongAxis(child, axis, start + (thickness - own) * acrossAlign, own);
            }
            at += size + Gap(along) + extraGap;
        }
    }
}
