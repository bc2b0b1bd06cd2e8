/*
 * Tests the arithmetic of the grid, column, row and flow layouts on records, without any widgets.
 * Group creates a layout of a given size, Fill adds equal records and forces a layout, and Corners
 * writes the resulting places as text to compare. Corners subtracts from 0 instead of negating, so
 * that an edge at zero is written as 0 and not as -0. Settings changed after Fill need another
 * forced layout, unless a test checks just that.
 */
using System.Numerics;

namespace Velmora.Tests;

public sealed class InfiniteLayoutTests : IDisposable
{
    private readonly AppHost _host = new();

    public void Dispose() => _host.Dispose();

    private static T Group<T>(float width, float height)
        where T : InfiniteLayoutGroup, new()
    {
        var node = new Node("Group");
        node.Box.Size = new(width, height);
        return node.Add<T>();
    }

    private static InfiniteLayoutElement[] Fill(InfiniteLayoutGroup group, int count, float width = 0, float height = 0)
    {
        var records = Enumerable
            .Range(0, count)
            .Select(_ => new InfiniteLayoutElement { preferredWidth = width, preferredHeight = height })
            .ToArray();
        foreach (var record in records)
            group.AddChild(record);
        group.ForceLayoutCalculations();
        return records;
    }

    /// <summary>The upper left corners as "x,y", with y downwards.</summary>
    private static string Corners(IEnumerable<InfiniteLayoutElement> records) =>
        string.Join(" ", records.Select(r => $"{r.LeftEdgeLocalPos:0.#},{0 - r.TopEdgeLocalPos:0.#}"));

    [Fact]
    public void Cells_that_fit_a_row_exactly_stay_in_one_row()
    {
        // Ten cells of 100 and nine gaps of 10 take exactly 1090, so cell 9 is the last in its row
        // and cell 10 starts the next. The preferred width is that of a square block instead: 5
        // columns for 25 cells, or 540.
        var grid = Group<InfiniteGridLayoutGroup>(1090, 500);
        grid.spacing = new(10);
        var cells = Fill(grid, 25);
        Assert.Equal((3 * 110 - 10, 5 * 110 - 10), (grid.preferredHeight, grid.preferredWidth));
        Assert.Equal("990,0 0,110", Corners(cells[9..11]));
    }

    [Theory]
    [InlineData(InfiniteGridLayoutGroup.Corner.UpperLeft, InfiniteLayoutGroup.Axis.Horizontal, "0,0 100,0 200,0 0,100")]
    [InlineData(InfiniteGridLayoutGroup.Corner.LowerRight, InfiniteLayoutGroup.Axis.Horizontal, "200,100 100,100 0,100 200,0")]
    [InlineData(InfiniteGridLayoutGroup.Corner.LowerLeft, InfiniteLayoutGroup.Axis.Vertical, "0,100 0,0 100,100 100,0")]
    public void A_grid_starts_at_its_corner(InfiniteGridLayoutGroup.Corner corner, InfiniteLayoutGroup.Axis axis, string places)
    {
        // The size holds three columns and two rows. The corner sets where the first cell goes,
        // and the axis sets whether a row or a column is filled first.
        var grid = Group<InfiniteGridLayoutGroup>(300, 200);
        (grid.startCorner, grid.startAxis) = (corner, axis);
        Assert.Equal(places, Corners(Fill(grid, 4)));
    }

    /// <summary>Three cells fit side by side. All rows are full, except the last one if cells are missing.</summary>
    [Theory]
    [InlineData(2, "2x100")]
    [InlineData(4, "2x155 2x155")]
    [InlineData(5, "3x100 2x100")]
    [InlineData(7, "4x72.5 3x72.5")]
    [InlineData(10, "4x72.5 4x72.5 2x72.5")]
    [InlineData(13, "3x100 3x100 3x100 3x100 1x320")]
    public void A_grid_that_fills_its_rows_has_no_single_cell_in_the_last_row(int count, string rows)
    {
        // Seven cells in threes would leave one alone, so four go side by side, each (320 - 3 *
        // 10) / 4 = 72.5 wide. Four cells go in twos of 155 instead. For 13, rows of three and of
        // four both leave one over, so three stay and the last cell takes all 320.
        var grid = Group<InfiniteGridLayoutGroup>(320, 500);
        (grid.spacing, grid.FillsRows) = (new(10), true);
        var cells = Fill(grid, count);
        Assert.Equal(
            rows,
            string.Join(
                ' ',
                cells
                    .GroupBy(cell => cell.TopEdgeLocalPos)
                    .Select(row => FormattableString.Invariant($"{row.Count()}x{row.First().sizeDelta.X:0.#}"))
            )
        );
    }

    [Fact]
    public void A_grid_without_cells_or_with_empty_cells_has_a_finite_size()
    {
        var grid = Group<InfiniteGridLayoutGroup>(300, 200);
        (grid.spacing, grid.padding, grid.constraintCount) = (new(10), 5, 0);
        Fill(grid, 0);
        // Without cells even the padding does not count, and a constraintCount of 0 is raised to
        // 1.
        Assert.Equal((0, 0, 1), (grid.preferredWidth, grid.preferredHeight, grid.constraintCount));
        (grid.spacing, grid.padding, grid.cellSize) = (default, default, default);
        Assert.Equal("0,0 0,0 0,0", Corners(Fill(grid, 3)));
    }

    [Fact]
    public void Records_in_a_column_share_the_height_or_keep_their_own()
    {
        var group = Group<InfiniteVerticalLayoutGroup>(200, 320);
        group.spacing = 10;
        var rows = Fill(group, 3);
        // Two gaps of 10 leave 300 of the 320, so each row gets 100.
        Assert.Equal("0,0 0,110 0,220", Corners(rows));
        group.childForceExpandHeight = false;
        group.childAlignment = Corner.Middle;
        // An inactive record takes no space and keeps its old place, here 0,110. The other two
        // need 40 + 10 + 50 = 100, so centring starts them at (320 - 100) / 2 = 110. In reverse
        // order the row of 50 comes first and the other starts at 170.
        rows[1].isActive = false;
        (rows[0].preferredHeight, rows[2].preferredHeight) = (40, 50);
        group.ForceLayoutCalculations();
        Assert.Equal("0,110 0,110 0,160", Corners(rows));
        group.reverseArrangement = true;
        group.ForceLayoutCalculations();
        Assert.Equal("0,170 0,110", Corners([rows[0], rows[2]]));
        group.childControlHeight = false;
        group.ForceLayoutCalculations();
        Assert.Equal((40, 50), (rows[0].sizeDelta.Y, rows[2].sizeDelta.Y));
    }

    private sealed class Shelf() : InfiniteHorizontalOrVerticalLayoutGroup(0);

    [Fact]
    public void Records_in_a_row_share_free_space_by_their_flexible_widths()
    {
        var shelf = Group<Shelf>(330, 100);
        (shelf.spacing, shelf.childForceExpandWidth) = (10, false);
        var books = Fill(shelf, 3, width: 40);
        (books[0].flexibleWidth, books[2].flexibleWidth, books[1].flexibleHeight) = (1, 2, 3);
        // The books and gaps need 140, which leaves 190 to share as 1 to 2. The first book grows
        // by 63.3 to 103.3, so the second starts at 113.3 and, still 40 wide, ends at 153.3.
        shelf.ForceLayoutCalculations();
        Assert.Equal("0,0 113.3,0 163.3,0", Corners(books));
        Assert.Equal((140, 3, 3), (shelf.preferredWidth, shelf.flexibleWidth, shelf.flexibleHeight));
    }

    [Fact]
    public void Only_a_forced_layout_moves_records_unless_the_group_may_rebuild()
    {
        var group = Group<InfiniteVerticalLayoutGroup>(200, 300);
        group.childForceExpandHeight = false;
        var rows = Fill(group, 2, height: 50);
        rows[0].preferredHeight = 80;
        group.spacing = 10;
        _host.Step();
        // The new height and spacing are stored but move nothing yet. Once rebuilding is allowed,
        // the second row goes to 80 + 20 = 100.
        Assert.Equal("0,0 0,50", Corners(rows));
        group.AllowAutoRebuild = true;
        group.spacing = 20;
        _host.Step();
        Assert.Equal("0,0 0,100", Corners(rows));
        group.AllowAutoRebuild = false;
        // A new size of the group's own box is applied at once, even with AllowAutoRebuild off and
        // without a step.
        group.Node.Box.Size = new(400, 300);
        Assert.Equal(400, rows[0].sizeDelta.X);
    }

    [Theory]
    [InlineData(10, Corner.UpperLeft, false, "0,0 110,0 0,40 110,40 0,80")]
    [InlineData(0, Corner.UpperLeft, false, "0,0 100,0 200,0 0,40 100,40")]
    [InlineData(0, Corner.UpperRight, false, "0,0 100,0 200,0 100,40 200,40")]
    [InlineData(0, Corner.LowerLeft, false, "200,160 100,160 0,160 100,120 0,120")]
    [InlineData(0, Corner.LowerLeft, true, "0,120 100,120 0,160 100,160 200,160")]
    [InlineData(0, Corner.Left, false, "0,60 100,60 200,60 0,100 100,100")]
    public void Words_wrap_into_rows(float gap, Corner align, bool inverted, string places)
    {
        // Three words of 100 fill 300 exactly without a gap, but with a gap of 10 they need 320,
        // so only two fit. For Left, two rows of 40 are centred in 200 and start at 60. LowerLeft
        // puts the first word in the lowest row, unless the order is inverted.
        var flow = Group<InfiniteFlowLayoutGroup>(300, 200);
        (flow.SpacingX, flow.childAlignment, flow.invertOrder) = (gap, align, inverted);
        Assert.Equal(places, Corners(Fill(flow, 5, 100, 40)));
    }

    [Fact]
    public void A_flow_expands_its_gaps_and_shrinks_records_that_are_too_wide()
    {
        var flow = Group<InfiniteFlowLayoutGroup>(300, 200);
        (flow.SpacingX, flow.ExpandHorizontalSpacing, flow.childAlignment) = (0, true, Corner.UpperRight);
        var words = Fill(flow, 4, 80, 40);
        // Three words leave 60 free, so each of the two gaps becomes 30. The fourth word is alone
        // and has no gap to widen, so it stays at the right.
        Assert.Equal("0,0 110,0 220,0 220,40", Corners(words));
        words[0].preferredWidth = 500;
        flow.ForceLayoutCalculations();
        Assert.Equal(300, words[0].sizeDelta.X);
        Assert.Equal("0,40", Corners([words[1]]));
    }

    [Fact]
    public void A_flow_into_columns_places_new_records_in_their_first_layout()
    {
        var flow = Group<InfiniteFlowLayoutGroup>(300, 100);
        flow.startAxis = InfiniteLayoutGroup.Axis.Vertical;
        // Two records of 40 fit into a height of 100 and the third starts a new column at 60. Fill
        // runs only one forced layout, so the places must be right after that.
        Assert.Equal("0,0 0,40 60,0", Corners(Fill(flow, 3, 60, 40)));
        Assert.Equal(120, flow.preferredWidth);
    }
}
