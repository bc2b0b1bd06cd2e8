using System.Numerics;

namespace Velmora;

/// <summary>The scrolling window that long lists stand in.</summary>
public static class ListTemplates
{
    /// <summary>
    /// Makes the node a window on scrolling content and returns the group that lays the content out. A list added to the
    /// same node finds both: <c>node.AddScrolling&lt;InfiniteVerticalLayoutGroup&gt;().spacing = 12; node.Add&lt;PlayerList&gt;();</c>
    /// </summary>
    /// <param name="horizontal">Runs to the right in place of downwards.</param>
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

    /// <summary>A window on things that are placed by hand: the content's inset says how long it is.</summary>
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

    /// <summary>The same for rows that are as high as their list says.</summary>
    public static InfiniteVerticalLayoutGroup AddScrollingColumn(this Node window, float gap = 0, Padding padding = default)
    {
        var column = window.AddScrolling<InfiniteVerticalLayoutGroup>();
        (column.childForceExpandHeight, column.spacing, column.padding) = (false, gap, padding);
        return column;
    }

    /// <summary>The same for a single row of equal cells that runs to the right, from one of the screen's margins to the other.</summary>
    public static InfiniteGridLayoutGroup AddScrollingRow(this Node window, Vector2 cell, float gap)
    {
        var row = window.AddScrolling<InfiniteGridLayoutGroup>(horizontal: true);
        (row.constraint, row.constraintCount) = (InfiniteGridLayoutGroup.Constraint.FixedRowCount, 1);
        (row.cellSize, row.spacing) = (cell, new(gap, 0));
        row.padding = new((int)Look.Margin, (int)Look.Margin, 0, 0);
        return row;
    }
}
