/*
 * Tests a scrolling list that keeps widgets only for the entries in or near its view and takes
 * them from a pool. The constructor builds a window 400 high with the list in it and fills the
 * pool; Fill then passes in the entries and the callbacks that record clicks and selections. Shown
 * lists the entries that have a widget at the moment. After scrolling, a host step must run before
 * the widgets are checked.
 */
using System.Numerics;

namespace Velmora.Tests;

public sealed class InfiniteListTests : IDisposable
{
    private const float RowHeight = Words.RowHeight;

    private readonly AppHost _host = new();
    private readonly Scope _scope;
    private readonly Node _window;
    private readonly Words _list;
    /// <summary>
    /// Each report of a selection becomes one string with its entries joined by spaces, so an empty
    /// selection is recorded as an empty string.
    /// </summary>
    private readonly List<string> _clicks = [],
        _selections = [];

    public InfiniteListTests()
    {
        _window = new Node("Window");
        _window.Box.Size = new(300, 400);
        _window.AddScrolling<InfiniteVerticalLayoutGroup>().childForceExpandHeight = false;
        _list = _window.Add<Words>();
        _scope = _list.FillPool();
    }

    public void Dispose()
    {
        _scope.Dispose();
        _host.Dispose();
    }

    private void Fill(int count) => Fill(Enumerable.Range(0, count).Select(i => "w" + i));

    private void Fill(IEnumerable<string> words)
    {
        _list.Init(words, _clicks.Add, selected => _selections.Add(string.Join(" ", selected)));
        _host.Step();
    }

    private string Shown => string.Join(" ", _list.ListItems!.Select(item => item.Data));

    [Fact]
    public void Ten_thousand_entries_need_only_the_widgets_in_view()
    {
        _list.VerticalVisibilityBuffer = 100;
        Fill(10000);
        Assert.Equal(10000 * RowHeight, _list.ScrollRect!.Content.Box.Size.Y);
        // 8 visible rows, 2 in the buffer, and one that touches its edge.
        Assert.Equal("w0 w1 w2 w3 w4 w5 w6 w7 w8 w9 w10", Shown);
        _list.ScrollRect.Offset = new(0, 5000 * RowHeight + 10);
        _host.Step();
        Assert.Equal("w4998 w4999 w5000 w5001 w5002 w5003 w5004 w5005 w5006 w5007 w5008 w5009 w5010", Shown);
        Assert.Equal(13, _list.Pool!.NumActive);
        // The first view used 11 widgets and this one needs 13. Together they make 24, the most
        // that can exist even if none was reused.
        Assert.InRange(_list.Pool.NumTotal, 13, 24);
        var row = _list.GetListItemForData("w5000")!.Node;
        // Local y is 0 in the middle of the window, so its upper edge is at 200. The list is
        // scrolled 10 into w5000, whose upper edge is therefore at 210.
        Assert.Equal(200 + 10 - RowHeight / 2, _window.ToLocal(row.ToWorld(row.Box.Area.Center)).Y, 0.01f);
        Assert.Equal(new(300, RowHeight), row.Box.Size);
    }

    [Fact]
    public void A_reused_widget_shows_its_entry_and_the_current_selection()
    {
        _list.Mode = InfiniteListItemSelectionType.Single;
        Fill(100);
        _host.Tap(_list.GetListItemForData("w2")!.Node);
        Assert.Equal((true, true), _list.GetListItemForData("w2")!.Selected);
        // Scrolling takes w2 out of view and its widget may serve another entry, which must not
        // look selected.
        _list.ScrollRect!.Offset = new(0, 2000);
        _host.Step();
        Assert.Null(_list.GetListItemForData("w2"));
        Assert.DoesNotContain(_list.ListItems!, item => item.Selected.On);
        _list.ScrollRect.Offset = default;
        _host.Step();
        Assert.Equal((true, false), _list.GetListItemForData("w2")!.Selected);
        Assert.Equal(["w2"], _clicks);
    }

    [Theory]
    [InlineData(InfiniteListItemSelectionType.None, "||")]
    [InlineData(InfiniteListItemSelectionType.Single, "w1|w0|w0")]
    [InlineData(InfiniteListItemSelectionType.SingleOrNone, "w1|w0|")]
    [InlineData(InfiniteListItemSelectionType.Multiple, "w1|w1 w0|w1")]
    public void Clicks_select_by_the_selection_type_and_are_always_reported(InfiniteListItemSelectionType mode, string told)
    {
        _list.Mode = mode;
        Fill(5);
        foreach (var word in new[] { "w1", "w0", "w0" })
            _host.Tap(_list.GetListItemForData(word)!.Node);
        // One piece for each of the three taps. The last tap hits the selected w0 again: Single
        // keeps it, SingleOrNone clears it and Multiple removes it while w1 stays. With None the
        // three reports are all empty.
        Assert.Equal(told, string.Join("|", _selections));
        Assert.Equal(["w1", "w0", "w0"], _clicks);
    }

    [Fact]
    public void Removing_an_entry_closes_the_gap_and_reports_the_changed_selection_once()
    {
        _list.Mode = InfiniteListItemSelectionType.Multiple;
        Fill(4);
        _list.SelectItem("w1");
        // An entry can be selected before it is in the list; its row then appears selected when it
        // is added below.
        _list.SelectItem("new");
        _selections.Clear();
        _list.RemoveItem("w1");
        Assert.Equal(["new"], _selections);
        Assert.Equal(-1.5f * RowHeight, _list.GetLayoutElementForData("w2")!.CenterLocalPos.Y);
        Assert.Equal(3, _list.Pool!.NumActive);
        _list.AddItem("new");
        Assert.True(_list.GetListItemForData("new")!.Selected.On);
    }

    [Fact]
    public void A_widget_that_the_screen_adds_keeps_its_position_among_the_entries()
    {
        Fill(["b", "c"]);
        var button = new Node("Add", _list.Layout.Node);
        // The button takes place 0 in the layout but is no entry. Index 1 therefore puts a after b
        // in the data, while in the layout a comes directly below the button, with its centre at
        // 80 plus half a row.
        _list.Layout.AddChild(new() { Transform = button, minHeight = 80 }, 0);
        _list.AddItem("a", index: 1);
        Assert.Equal(["b", "a", "c"], _list.Data!);
        Assert.Equal((-40, -80 - RowHeight / 2), (button.Box.Place.Y, _list.GetLayoutElementForData("a")!.CenterLocalPos.Y));
    }

    [Fact]
    public void The_filter_hides_rows_but_only_an_empty_list_shows_its_notice()
    {
        _list.NoItemsGroup = new Node("Nothing");
        Fill(["fox", "hen", "ox"]);
        _list.Filter = "ox";
        _list.RefreshFilter();
        _host.Step();
        Assert.Equal("fox ox", Shown);
        Assert.Equal(2 * RowHeight, _list.ScrollRect!.Content.Box.Size.Y);
        _list.Filter = "cat";
        _list.RefreshFilter();
        // The notice depends on the data and not on the visible rows, so a filter that matches
        // nothing leaves it off.
        Assert.Equal(("", false), (Shown, _list.NoItemsGroup.On));
        _list.ClearListData();
        Assert.Empty(_list.Data!);
        Assert.True(_list.NoItemsGroup.On);
    }

    [Fact]
    public void Snapping_moves_a_row_to_the_middle_and_the_list_springs_back_at_its_end()
    {
        Fill(100);
        _list.SnapToItem("w50", 0.3f);
        _host.StepFor(0.5);
        var row = _list.GetListItemForData("w50")!.Node;
        Assert.Equal(0, _window.ToLocal(row.ToWorld(row.Box.Area.Center)).Y, 0.01f);
        _list.SnapToItem("w0");
        // Without a duration the jump happens at once. Centring the first row needs a negative
        // offset, beyond the start of the list, so it then springs back to 0.
        Assert.Equal(RowHeight / 2 - 200, _list.ScrollRect!.Offset.Y);
        _host.StepFor(1);
        Assert.Equal(0, _list.ScrollRect.Offset.Y);
    }

    [Fact]
    public void A_touch_stops_a_moving_list_without_pressing_a_row()
    {
        Fill(1000);
        _list.SnapToItem("w900", 2);
        _host.Drag(new(0, -100), new(0, 100), 20);
        var there = _list.ScrollRect!.Offset.Y;
        // The drag itself moves the list by 200, and the upper limit shows that the snap to w900
        // was stopped on its way. Afterwards it may only glide on a little.
        Assert.InRange(there, 200, 800 * RowHeight);
        _host.StepFor(3);
        Assert.InRange(_list.ScrollRect.Offset.Y, there, there + 1500);
        Assert.Empty(_clicks);
    }

    [Fact]
    public void Entries_added_at_the_top_do_not_move_a_list_that_grows_upwards()
    {
        // Anchors and pivot at the lower edge make the content grow upwards. Entries added at
        // index 0 then lengthen it at the top, and the rows below keep their places.
        var box = _list.ScrollRect!.Content.Box;
        (box.AnchorMin, box.AnchorMax, box.Pivot, box.Place) = (Vector2.Zero, new(1, 0), Vector2.Zero, default);
        Fill(20);
        var row = _list.GetListItemForData("w15")!.Node;
        var before = row.WorldPosition;
        // Only the last of the five additions recalculates the layout.
        for (var i = 0; i < 5; i++)
            _list.AddItem("old" + i, recalculateLayout: i == 4, index: 0);
        _host.Step();
        Assert.Equal(before, _list.GetListItemForData("w15")!.Node.WorldPosition);
    }

    [Fact]
    public void A_widget_returned_during_its_animation_stays_where_it_is_used_next()
    {
        _list.Layout.AllowAnimatedItemPosition = true;
        Fill(["a", "b"]);
        _list.AddItem("c", index: 0);
        var row = _list.GetListItemForData("b")!;
        // Adding c sets b's row moving, and removing b returns the widget to the pool during that
        // movement. The place 7,7 is then set as a new user would, and the old animation must not
        // overwrite it.
        _list.RemoveItem("b", recalculateLayout: false);
        row.Node.Box.Place = new(7, 7);
        _host.StepFor(0.5);
        Assert.Equal(new(7, 7), row.Node.Box.Place);
        Assert.Equal(_list.GetLayoutElementForData("a")!.anchoredPosition, _list.GetListItemForData("a")!.Node.Box.Place);
    }
}
