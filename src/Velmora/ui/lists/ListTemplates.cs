using System.Numerics;

namespace Velmora;

/// <summary>Functions that build the scroll view for a long list.</summary>
public static class ListTemplates
{
    /// <summary>
    /// Makes the node a scroll view and returns the group that lays out its content. A list on the same node finds both:
    /// <c>node.AddScrolling&lt;InfiniteVerticalLayoutGroup&gt;().spacing = 12; node.Add&lt;PlayerList&gt;();</c>
    /// </summary>
    /// <param name="horizontal">Scrolls to the right instead of down.</param>
    public static T AddScrolling<T>(this Node window, bool horizontal = false)
        where T : InfiniteLayoutGroup, new()
    {
        var scroll = window.AddScrollView(horizontal);
        var content = scroll.Content;
        var group = content.Add<T>();
        var fitter = content.Add<FitContent>();
        (fitter.Width, fitter.Height) = (horizontal, !horizontal);
        return group;
    }

    /// <summary>Makes the node a scroll view for content with fixed positions. Set the length by the inset of the content's box.</summary>
    public static ScrollView AddScrollView(this Node window, bool horizontal = false)
    {
        window.Add<TapArea>();
        window.Add<Mask>();
        var content = new Node("Content", window);
        content.Box.AnchorMin = horizontal ? new(0, 0) : new(0, 1);
        content.Box.AnchorMax = horizontal ? new(0, 1) : new(1, 1);
        content.Box.Pivot = new(0, 1);
        content.Box.InsetMin = content.Box.InsetMax = default;
        var scroll = window.Add<ScrollView>();
        (scroll.Horizontal, scroll.Vertical, scroll.Content) = (horizontal, !horizontal, content);
        return scroll;
    }

    /// <summary>The same for a column of rows, whose heights the list sets.</summary>
    public static InfiniteVerticalLayoutGroup AddScrollingColumn(this Node window, float gap = 0, Padding padding = default)
    {
        var column = window.AddScrolling<InfiniteVerticalLayoutGroup>();
        (column.childForceExpandHeight, column.spacing, column.padding) = (false, gap, padding);
        return column;
    }

    /// <summary>The same for a single row of equal cells that scrolls to the right, with the screen's margins at both ends.</summary>
    public static InfiniteGridLayoutGroup AddScrollingRow(this Node window, Vector2 cell, float gap)
    {
        var row = window.AddScrolling<InfiniteGridLayoutGroup>(horizontal: true);
        (row.constraint, row.constraintCount) = (InfiniteGridLayoutGroup.Constraint.FixedRowCount, 1);
        (row.cellSize, row.spacing) = (cell, new(gap, 0));
        row.padding = new((int)Look.Margin, (int)Look.Margin, 0, 0);
        return row;
    }
}
