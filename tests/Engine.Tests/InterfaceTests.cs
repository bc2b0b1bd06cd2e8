/*
 * Drives interface components with simulated input on a screen of 750 by 1540 units and checks
 * what a user would get: clicks, scrolling, layout, text editing and toggles. xUnit creates a new
 * instance of the class for each test, so each starts with its own host and an empty screen, and
 * Dispose ends that host. A test builds its nodes with the Make methods, acts through the host and
 * then reads the state of the components. Motion needs Step or StepFor before it can be checked.
 */
using System.Numerics;

namespace Engine.Tests;

public sealed class InterfaceTests : IDisposable
{
    private readonly AppHost _host = new();
    private readonly Node _screen = new("screen");

    public InterfaceTests() => _screen.Box.Size = new(750, 1540);

    public void Dispose() => _host.Dispose();

    /// <summary>
    /// Without a parent the node goes onto the screen, after the nodes that are already there, and
    /// so lies above them. Places count from the centre, with Y pointing up.
    /// </summary>
    private Node Make(string name, Vector2 place, Vector2 size, Node? parent = null)
    {
        var node = new Node(name, parent ?? _screen);
        node.Box.Size = size;
        node.Box.Place = place;
        return node;
    }

    private Button MakeButton(string name, Vector2 place, Node? parent = null)
    {
        var node = Make(name, place, new(100, 50), parent);
        node.Add<Box>();
        return node.Add<Button>();
    }

    [Fact]
    public void The_topmost_element_takes_the_tap_unless_its_group_lets_it_through()
    {
        int below = 0,
            above = 0;
        MakeButton("below", new(0, 0)).Clicked += () => below++;
        var cover = Make("cover", new(0, 0), new(750, 1540));
        cover.Add<Box>();
        var group = cover.Add<OpacityGroup>();
        // Being invisible does not let a tap through: the cover still takes it at Alpha 0, until
        // BlocksHits is off.
        group.Alpha = 0;
        _host.Tap(_screen.Find("below")!);
        Assert.Equal(0, below);
        group.BlocksHits = false;
        _host.Tap(_screen.Find("below")!);
        Assert.Equal(1, below);

        var lifted = MakeButton("lifted", new(0, 0));
        // Index 0 puts the new button beneath its siblings, so a tap at the shared place still
        // goes to "below" and raises its count to 2.
        lifted.Node.Index = 0;
        lifted.Clicked += () => above++;
        _host.Tap(lifted.Node);
        Assert.Equal((2, 0), (below, above));
        // The layer order outranks the order among siblings: the same tap now reaches this button,
        // although its index is still 0.
        lifted.Node.Add<CanvasLayer>().Order = 5;
        _host.Tap(lifted.Node);
        Assert.Equal((2, 1), (below, above));
    }

    [Fact]
    public void A_drag_ends_the_press_and_no_click_follows()
    {
        var clicks = 0;
        var view = MakeList(20, out _);
        var button = view.Content.Children[1].Add<Button>();
        button.Clicked += () => clicks++;
        _host.Tap(button.Node);
        Assert.Equal(1, clicks);
        var at = button.Node.WorldPosition;
        // Moving by 5 units still counts as a click, but 60 units scroll the list and take the
        // press away from the button.
        _host.Drag(at, at + new Vector2(0, 5));
        Assert.Equal(2, clicks);
        _host.Drag(at, at + new Vector2(0, 60));
        Assert.Equal(2, clicks);
        Assert.True(view.Offset.Y > 0);
    }

    /// <summary>
    /// Rows are 90 high with gaps of 10, so n rows need 100n - 10 units: 1990 for 20 rows, 290 for
    /// 3. The view shows 400 of them.
    /// </summary>
    private ScrollView MakeList(int rows, out Column column)
    {
        var node = Make("view", new(0, 0), new(300, 400));
        node.Add<Mask>();
        node.Add<Box>();
        var view = node.Add<ScrollView>();
        var content = new Node("content", node);
        content.Box.Pin(0, 1);
        // The height of 10 is a start value, which FitContent replaces by the height of the rows.
        content.Box.Size = new(300, 10);
        column = content.Add<Column>();
        column.Spacing = 10;
        content.Add<FitContent>();
        for (var i = 0; i < rows; i++)
        {
            var row = new Node("row" + i, content);
            row.Box.Size = new(300, 90);
            row.Add<Box>();
        }
        view.Content = content;
        return view;
    }

    [Fact]
    public void A_list_glides_and_springs_back_from_beyond_its_ends()
    {
        var view = MakeList(20, out _);
        Assert.Equal(1990, view.Content.Box.Size.Y);
        Assert.Equal(1, view.Position.Y);
        // Position.Y is 1 at the upper end. Dragging down from there pulls the list beyond its
        // end, and within a second it springs back.
        _host.Drag(new(0, 100), new(0, -100), 5);
        Assert.True(view.Position.Y > 1);
        _host.StepFor(1);
        Assert.Equal(1, view.Position.Y, 3);

        _host.Drag(new(0, -100), new(0, 100), 5);
        var released = view.Offset.Y;
        // The drag covers 200 units. The list must have followed for over 150 and still be moving
        // when released, so that it can glide on.
        Assert.True(released > 150 && view.Velocity.Y > 1);
        _host.StepFor(5);
        Assert.True(view.Offset.Y > released + 100);
        Assert.Equal(0, view.Velocity.Y);

        view.Position = Vector2.Zero;
        // Position 0 is the lower end, where the offset is the hidden part: 1990 - 400 = 1590. One
        // wheel notch then scrolls back by 120.
        Assert.Equal(1590, view.Offset.Y, 1);
        _host.Pointers.WheelAt(PointerSystem.ToScreen(Vector2.Zero), new(0, 1));
        _host.StepFor(1);
        Assert.Equal(1470, view.Offset.Y, 1);
    }

    [Fact]
    public void Groups_place_their_children_only_when_something_changed()
    {
        var view = MakeList(3, out var column);
        _host.Step();
        var row = view.Content.Children[2];
        Assert.Equal(-245, row.Position.Y, 1);
        // Moving a row by hand is no reason for a new layout, so 150 + 7 = 157 survives three
        // steps. The changed padding then brings X back to 150 and lowers the row by 20.
        row.Position += new Vector2(7, 0);
        _host.Step(3);
        Assert.Equal(157, row.Position.X, 1);
        column.Padding = new(0, 0, 20, 0);
        _host.Step();
        Assert.Equal(new Vector2(150, -265), row.Position);
        view.Content.Children[0].On = false;
        // No step comes between hiding the row and reading the size, so the read must already see
        // the new layout: 2 * 90 + 10 + 20 = 210.
        Assert.Equal(210, view.Content.Box.Size.Y);
    }

    [Fact]
    public void A_row_gives_free_space_to_flexible_children()
    {
        var node = Make("row", default, new(500, 60));
        var row = node.Add<Row>();
        row.Spacing = 10;
        row.Align = Corner.Middle;
        var a = Make("a", default, new(100, 40), node);
        var b = Make("b", default, new(50, 60), node);
        b.Add<LayoutElement>().FlexibleWidth = 1;
        b.Get<LayoutElement>()!.PreferredWidth = 50;
        _host.Step();
        // Free space is 500 - 100 - 50 - 10 = 340, and b takes it on top of its preferred 50. From
        // the left edge at -250, a is centred at -200 and b at -250 + 110 + 195 = 55.
        Assert.Equal(390, b.Box.Size.X);
        Assert.Equal((-200f, 0f), (a.Position.X, a.Position.Y));
        Assert.Equal(55, b.Position.X);
    }

    [Fact]
    public void A_field_supports_caret_selection_and_clipboard()
    {
        var node = Make("field", default, new(300, 60));
        var field = node.Add<InputField>();
        var label = new Node("label", node);
        label.Box.Stretch();
        field.Label = label.Add<Label>();
        field.Limit = 10;
        var submitted = "";
        field.Submitted += text => submitted = text;
        _host.Tap(node);
        _host.Type("hello😀");
        // The emoji consists of two UTF-16 units, and one Backspace has to remove both. Shift and
        // Right then select the "h", which the typed "J" replaces.
        _host.Press(Key.Backspace);
        _host.Press(Key.Home);
        _host.Press(Key.Right, shift: true);
        _host.Type("J");
        Assert.Equal("Jello", field.Text);
        _host.Press(Key.A, command: true);
        _host.Press(Key.X, command: true);
        Assert.Equal("", field.Text);
        _host.Press(Key.V, command: true);
        _host.Press(Key.V, command: true);
        // Two pastes fill the limit of 10 characters, so the third adds nothing.
        _host.Press(Key.V, command: true);
        Assert.Equal("JelloJello", field.Text);
        _host.Press(Key.Enter);
        Assert.Equal("JelloJello", submitted);
        Assert.False(field.HasFocus);
    }

    [Fact]
    public void A_group_has_exactly_one_toggle_on()
    {
        // The group's node is no parent of the toggles. They belong to it through their Group
        // property alone.
        var group = new Node("group").Add<ToggleGroup>();
        var toggles = new List<Toggle>();
        var changes = 0;
        for (var i = 0; i < 3; i++)
        {
            var toggle = Make("t" + i, new(0, i * 100), new(50, 50)).Add<Toggle>();
            toggle.Node.Add<Box>();
            toggle.Group = group;
            toggle.Changed += _ => changes++;
            toggles.Add(toggle);
        }
        toggles[0].SetSilently(true);
        Assert.Equal(0, changes);
        _host.Tap(toggles[1].Node);
        // One tap makes two changes: toggle 1 goes on and toggle 0 goes off. Tapping toggle 1
        // again must not leave the group without a choice.
        Assert.Equal(2, changes);
        Assert.Same(toggles[1], group.First);
        _host.Tap(toggles[1].Node);
        Assert.Same(toggles[1], group.First);
    }
}
