/*
 * Checks where layout groups put their children, how sizes follow from content and free space, and
 * when a group is laid out again. The tests build small trees of nodes without a screen, with Y
 * pointing up and the centre of the root at zero. Several read sizes or corners right after a
 * change, without a step, and so require that pending layout is done by the time of the read.
 * Others use Step, Settle or LayoutNow, since the moment of the layout is what they examine or
 * they need a settled start.
 */
using System.Numerics;

namespace Engine.Tests;

public sealed class LayoutTests : IDisposable
{
    private readonly AppHost _host = new();

    public void Dispose() => _host.Dispose();

    private static Node Make(string name, Vector2 size, Node? parent = null)
    {
        var node = new Node(name, parent);
        node.Box.Size = size;
        return node;
    }

    /// <summary>
    /// The first corner is the lower left one. Width and height come from the box itself, so the
    /// area is right just for nodes that are neither scaled nor turned.
    /// </summary>
    private static Area Seen(Node node)
    {
        var corners = node.Box.Corners;
        return new(corners[0].X, corners[0].Y, node.Box.Size.X, node.Box.Size.Y);
    }

    [Fact]
    public void A_nested_group_follows_a_stretched_parent()
    {
        var list = Make("list", new(400, 600));
        list.Add<Column>().Stretch = true;
        var card = Make("card", new(100, 80), list);
        var strip = new Node("strip", card);
        strip.Box.Stretch(10);
        strip.Add<Row>().Align = Corner.Right;
        var sign = Make("sign", new(40, 40), strip);
        _host.Step();
        // The card fills the width of 400 and lies at the top, from Y 220 to 300. Inset by 10, the
        // strip ends at X 190, so the sign starts at 190 - 40 = 150, and centred on Y 260 it
        // starts at 240.
        Assert.Equal(new Area(150, 240, 40, 40), Seen(sign));
        list.Box.Size = new(500, 600);
        // The right edge moves by half of the added 100 units, from 150 to 200. The change has to
        // pass through the card and the strip to the sign.
        Assert.Equal(new Area(200, 240, 40, 40), Seen(sign));
    }

    [Fact]
    public void Only_changed_groups_place_their_children()
    {
        var page = Make("page", new(400, 600));
        page.Add<Column>().Stretch = true;
        var (still, busy) = (Make("still", new(400, 100), page), Make("busy", new(400, 100), page));
        still.Add<Row>();
        busy.Add<Row>();
        // Fixed heights keep the two groups independent: a new child in one cannot move or resize
        // the other.
        still.Add<LayoutElement>().PreferredHeight = busy.Add<LayoutElement>().PreferredHeight = 100;
        var flying = Make("flying", new(50, 50), still);
        var badge = Make("badge", new(20, 20), still);
        badge.Add<LayoutElement>().Ignore = true;
        _host.Step();
        var home = flying.Position;
        // This shift serves as a marker: it survives as long as the group is left alone, and a new
        // layout wipes it out.
        flying.Position += new Vector2(5, 5);
        Make("more", new(50, 50), busy);
        // The badge is ignored by the layout, so even its new size gives its group no reason to
        // place the children again.
        badge.Box.Size = new(30, 30);
        _host.Step();
        Assert.Equal(home + new Vector2(5, 5), flying.Position);
        Make("more", new(50, 50), still);
        _host.Step();
        Assert.Equal(home, flying.Position);
        flying.Position += new Vector2(5, 5);
        // LayoutNow places all children below the page, even though nothing has changed since the
        // last step.
        LayoutSystem.LayoutNow(page);
        Assert.Equal(home, flying.Position);
    }

    [Fact]
    public void Text_wraps_at_the_available_width_and_grows_in_height()
    {
        var card = Make("card", new(300, 10));
        var column = card.Add<Column>();
        column.Padding = 20;
        card.Add<FitContent>();
        var label = new Node("words", card).Add<Label>();
        label.Text = string.Concat(Enumerable.Repeat("some more words ", 12));
        // A hidden card must be measured as well, so that it has its proper size when it appears.
        card.On = false;
        // The padding of 20 on both sides leaves 300 - 40 = 260 for the text. The same 40 is added
        // to the height of the text, and the card must also shrink again for a short text.
        Assert.Equal(260, label.Node.Box.Size.X);
        var lines = label.Measure(260).Y;
        Assert.True(lines > 2 * label.Measure().Y);
        Assert.Equal(lines + 40, card.Box.Size.Y, 1);
        label.Text = "short";
        Assert.Equal(label.Measure().Y + 40, card.Box.Size.Y, 1);
    }

    [Theory]
    // width of the row; expected widths: fixed (100), name (prefers 200, at least 50), filler (takes the rest)
    [InlineData(500, 100, 200, 200)]
    [InlineData(300, 100, 200, 0)]
    [InlineData(220, 100, 120, 0)]
    [InlineData(100, 100, 50, 0)]
    public void A_row_distributes_free_and_missing_space(float room, float first, float name, float filler)
    {
        var row = Make("row", new(room, 50));
        row.Add<Row>();
        // Of 500 units, 100 and 200 are taken and the filler gets the other 200; its own width of
        // 70 does not count. At 220, 80 are missing and the name gives them up. At 100 it stops at
        // its minimum of 50, and the row overflows by 50.
        var nodes = new[] { Make("fixed", new(100, 50), row), Make("name", new(10, 50), row), Make("filler", new(70, 50), row) };
        nodes[1].Add<LayoutElement>().PreferredWidth = 200;
        nodes[1].Get<LayoutElement>()!.MinWidth = 50;
        nodes[2].Add<LayoutElement>().FlexibleWidth = 1;
        Assert.Equal([first, name, filler], nodes.Select(n => MathF.Round(n.Box.Size.X, 2)));
    }

    [Theory]
    // columns, rows, bottom-up, right-to-left, columns first: expected column and row of the five children, from the upper left
    [InlineData(3, 0, false, false, false, "00 10 20 01 11")]
    [InlineData(0, 3, false, false, false, "00 10 01 11 02")]
    [InlineData(0, 0, false, false, false, "00 10 20 30 01")]
    [InlineData(3, 0, true, false, false, "01 11 21 00 10")]
    [InlineData(3, 0, false, true, false, "20 10 00 21 11")]
    [InlineData(0, 0, false, false, true, "00 01 02 10 11")]
    public void A_grid_fills_its_cells_in_order(int columns, int rows, bool bottomUp, bool rightToLeft, bool columnsFirst, string cells)
    {
        var node = Make("grid", new(400, 300));
        // With gaps, cells repeat every 100 units in both directions. If neither count is set, the
        // room decides: four columns fit into 400 (4 * 90 + 3 * 10 = 390) and three rows into 300
        // (3 * 80 + 2 * 20 = 280).
        var grid = node.Add<Grid>();
        (grid.Cell, grid.Spacing) = (new(90, 80), new(10, 20));
        (grid.Columns, grid.Rows, grid.BottomUp, grid.RightToLeft, grid.ColumnsFirst) = (
            columns,
            rows,
            bottomUp,
            rightToLeft,
            columnsFirst
        );
        var children = Enumerable.Range(0, 5).Select(i => Make("cell", new(1, 1), node)).ToList();
        LayoutSystem.Settle(node);
        // Turns each centre back into column and row digits. The first cell's centre is at (-155,
        // 110), which gives "00".
        Assert.Equal(
            cells,
            string.Join(' ', children.Select(c => $"{(c.Position.X - 45 + 200) / 100:0}{(150 - c.Position.Y - 40) / 100:0}"))
        );
        // Argument 1 asks for the height. For n rows it is 100n - 20: 180 for two, 280 for three.
        Assert.Equal(cells.Max(c => c) == '3' ? 180 : 100 * (1 + cells.Split(' ').Max(c => c[1] - '0')) - 20, grid.Preferred(1));
    }

    [Fact]
    public void A_picture_keeps_its_aspect_when_the_frame_changes()
    {
        var frame = Make("frame", new(200, 100));
        var picture = new Node("picture", frame);
        picture.Box.Size = new(10, 10);
        var fit = picture.Add<FitAspect>();
        fit.Ratio = 1.5f;
        // The picture fits inside: 200 / 1.5 is more than the height of 100, so the height
        // decides. In the frame of 90 the width does, with 90 / 1.5 = 60. Cover takes the larger
        // choice and lets the width of 150 stick out evenly.
        Assert.Equal(new Vector2(150, 100), picture.Box.Size);
        frame.Box.Size = new(90, 100);
        Assert.Equal(new Vector2(90, 60), picture.Box.Size);
        fit.Mode = AspectMode.Cover;
        Assert.Equal(new Vector2(150, 100), picture.Box.Size);
        Assert.Equal(Vector2.Zero, picture.Position);
    }

    [Fact]
    public void A_resting_screen_makes_no_garbage()
    {
        var page = Make("page", new(400, 600));
        page.Add<Column>();
        for (var i = 0; i < 20; i++)
            Make("row", new(400, 20), page).Add<Box>();
        _host.Pointers.MoveTo(0, PointerSystem.ToScreen(default));
        // Warms up first, so that the first layout and other work done once are not counted. The
        // measurement covers this thread alone.
        _host.Step(100);
        // The runtime itself allocates sometimes, when it recompiles a method. So the smallest of three measurements counts.
        var made = Enumerable
            .Range(0, 3)
            .Min(_ =>
            {
                var before = GC.GetAllocatedBytesForCurrentThread();
                _host.Step(100);
                return GC.GetAllocatedBytesForCurrentThread() - before;
            });
        Assert.Equal(0, made);
    }
}
