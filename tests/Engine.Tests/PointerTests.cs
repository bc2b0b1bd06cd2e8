/*
 * Feeds simulated fingers, mouse buttons and keys to an engine host and checks which nodes receive
 * which pointer events, and in what order. The constructor sizes a root node, Make puts touchable
 * nodes under it, and small private components append what they receive to the shared list _seen.
 * A test queues input on the host's pointers, steps frames so that it is processed, and then
 * compares the list. xUnit creates a new instance for each test, so the host and the list start
 * fresh.
 */
using System.Numerics;

namespace Engine.Tests;

public sealed class PointerTests : IDisposable
{
    /// <summary>
    /// Stays above the node field: initialisers run in textual order, so the host exists before the
    /// first node is created.
    /// </summary>
    private readonly AppHost _host = new();
    private readonly List<string> _seen = [];
    private readonly Node _screen = new("screen");

    public PointerTests() => _screen.Box.Size = new(750, 1540);

    public void Dispose() => _host.Dispose();

    /// <summary>
    /// Without a parent the node goes under _screen. Among siblings, a node made later lies in
    /// front of an earlier one, which the cover test below depends on. The added Box component is
    /// what catches the pointer; disabling it lets touches through.
    /// </summary>
    private Node Make(string name, Vector2 place, Vector2 size, Node? parent = null)
    {
        var node = new Node(name, parent ?? _screen);
        node.Box.Size = size;
        node.Box.Place = place;
        node.Add<Box>();
        return node;
    }

    /// <summary>
    /// Takes coordinates with the origin in the middle of the screen, the same ones Make uses for a
    /// place directly under _screen, so At(-100, 0) is the centre of a node placed at (-100, 0).
    /// </summary>
    private static Vector2 At(float x, float y) => PointerSystem.ToScreen(new(x, y));

    /// <summary>Records its pointer events.</summary>
    private class Presser(List<string> seen) : Component, IPointerDown, IPointerUp, IPointerClick, IPointerEnter, IPointerExit
    {
        /// <summary>
        /// Several nodes can write to one list, so the node name in front tells them apart.
        /// </summary>
        protected void Note(string what) => seen.Add($"{Node.Name} {what}");

        public void OnPointerDown(PointerEvent e) => Note("down");

        public void OnPointerUp(PointerEvent e) => Note("up");

        public void OnPointerClick(PointerEvent e) => Note("click");

        public void OnPointerEnter(PointerEvent e) => Note("enter");

        public void OnPointerExit(PointerEvent e) => Note("exit");
    }

    private sealed class Dragger(List<string> seen) : Component, IPotentialDrag, IBeginDrag, IDrag, IEndDrag
    {
        /// <summary>
        /// Handed to the event in OnPotentialDrag, before a drag has begun. False lets a drag begin
        /// after a very small movement.
        /// </summary>
        public bool Threshold = true;

        public void OnPotentialDrag(PointerEvent e)
        {
            seen.Add("potential");
            e.UseThreshold = Threshold;
        }

        public void OnBeginDrag(PointerEvent e) => seen.Add("begin");

        /// <summary>
        /// Logs the pointer id and the horizontal movement rounded to a whole number, so the
        /// expected lists can show how moves were merged.
        /// </summary>
        public void OnDrag(PointerEvent e) => seen.Add($"drag{e.Id} {e.Delta.X:0}");

        public void OnEndDrag(PointerEvent e) => seen.Add("end");
    }

    /// <summary>
    /// IHoldable lets a finger that is already down take hold of this component when it becomes
    /// reachable, without a new press.
    /// </summary>
    private sealed class Holder(List<string> seen) : Component, IHoldable, IPointerUp
    {
        public void OnPointerDown(PointerEvent e) => seen.Add("held");

        public void OnPointerUp(PointerEvent e) => seen.Add("let go");
    }

    /// <summary>
    /// Throws whenever it is asked about a point, to show that the exception stays confined to this
    /// one element.
    /// </summary>
    private sealed class Untouchable : Graphic
    {
        public override void Draw(SkiaSharp.SKCanvas canvas, float width, float height, float alpha) { }

        public override bool Contains(Vector2 local) => throw new InvalidOperationException("on purpose");
    }

    [Fact]
    public void A_failing_hit_test_does_not_block_other_elements()
    {
        var button = Make("button", default, new(100, 100));
        button.Add(new Presser(_seen));
        // Added after the button, so it takes part in the same hit test. If its exception escaped,
        // the button would get no click.
        new Node("broken", _screen).Add<Untouchable>();
        _host.Tap(button);
        Assert.Contains("button click", _seen);
    }

    /// <summary>
    /// A player who holds the stick during the countdown can steer from the start. A finger that holds something else cannot.
    /// </summary>
    [Fact]
    public void A_finger_already_down_can_hold_a_new_element()
    {
        Make("stick", default, new(100, 100)).Add(new Holder(_seen));
        var cover = Make("cover", default, new(300, 300));
        Make("button", new(0, 120), new(60, 60), cover).Add(new Presser([]));
        // Finger 1 lands on the cover, which hides the stick and has no handler. Finger 2 presses
        // the button, whose events go into a throwaway list.
        _host.Pointers.PressAt(1, At(0, 0));
        _host.Pointers.PressAt(2, At(0, 120));
        _host.Step(2);
        Assert.Empty(_seen);
        // The stick reaches from -50 to 50, so both fingers are now over it, but finger 2 still
        // holds the button.
        _host.Pointers.MoveTo(2, At(0, 10));
        // Disables just the Box, so the cover stops catching touches while its node and the button
        // stay alive.
        cover.Get<Box>()!.Enabled = false;
        _host.Step(2);
        // A single entry shows that finger 1 took the stick and finger 2 did not.
        Assert.Equal(["held"], _seen);
        _host.Pointers.ReleaseAt(1, At(0, 0));
        _host.Step();
        Assert.Equal(["held", "let go"], _seen);
    }

    [Fact]
    public void A_press_and_a_drag_come_in_order_with_one_drag_event_a_frame()
    {
        var board = Make("board", default, new(400, 400));
        // The drag handler sits on the parent and the press handler on the child, so one touch on
        // the tile has to serve both nodes.
        board.Add(new Dragger(_seen));
        var tile = Make("tile", default, new(100, 100), board);
        tile.Add(new Presser(_seen));
        _host.Tap(tile);
        Assert.Equal(["tile enter", "tile down", "potential", "tile up", "tile click"], _seen);

        _seen.Clear();
        _host.Pointers.PressAt(0, At(0, 0));
        // Four units are too few to begin a drag; the later move to 20 is enough.
        _host.Pointers.MoveTo(0, At(4, 0));
        _host.Step();
        foreach (var x in new[] { 8, 13, 20 })
            _host.Pointers.MoveTo(0, At(x, 0));
        _host.Step(3);
        _host.Pointers.MoveTo(0, At(70, 0));
        _host.Pointers.ReleaseAt(0, At(75, 0));
        _host.Step();
        // The moves to 8, 13 and 20 give one event with 20 - 4 = 16, and the idle frames give
        // none. The last one is 75 - 20 = 55 and still comes before the end. Beginning the drag
        // releases the tile without a click. There is no second "tile enter" because pointer 0
        // stayed over the tile after the tap.
        Assert.Equal(["tile down", "potential", "tile up", "begin", "drag0 16", "tile exit", "drag0 55", "end"], _seen);
    }

    [Fact]
    public void A_click_needs_press_and_release_on_the_same_element()
    {
        var (a, b) = (Make("a", new(-100, 0), new(100, 100)), Make("b", new(100, 0), new(100, 100)));
        foreach (var node in new[] { a, b })
            node.Add(new Presser(_seen));
        _host.Drag(a.Position, b.Position, 2);
        // The release goes to the element that was pressed, although the pointer is over b by
        // then. Neither of them gets a click.
        Assert.Equal(["a enter", "a down", "a exit", "b enter", "a up"], _seen);
        _seen.Clear();
        // Leaving the element and coming back is still a click when nothing can be dragged.
        _host.Pointers.PressAt(0, At(100, 0));
        _host.Step();
        // b reaches from 50 to 150, so 300 is outside it and the release at (100, 10) is inside
        // again.
        _host.Pointers.MoveTo(0, At(300, 0));
        _host.Step();
        _host.Pointers.ReleaseAt(0, At(100, 10));
        _host.Step();
        Assert.Equal("b click", _seen[^1]);
    }

    [Fact]
    public void Several_fingers_press_independently()
    {
        foreach (var (name, x) in new[] { ("a", -100), ("b", 100) })
            Make(name, new(x, 0), new(100, 100)).Add(new Presser(_seen));
        _host.Pointers.PressAt(1, At(-100, 0));
        _host.Pointers.PressAt(2, At(100, 0));
        _host.Step();
        _host.Pointers.ReleaseAt(2, At(100, 0));
        _host.Step();
        _host.Pointers.ReleaseAt(1, At(-100, 0));
        _host.Step();
        // A lifted finger also leaves its element, so an exit follows the click. The events of one
        // finger do not disturb the press of the other.
        Assert.Equal(["a enter", "a down", "b enter", "b down", "b up", "b click", "b exit", "a up", "a click", "a exit"], _seen);
    }

    [Fact]
    public void The_right_button_pans_like_two_fingers_and_clicks_nothing()
    {
        var board = Make("board", default, new(400, 400));
        board.Add(new Presser(_seen));
        // With the threshold off, the movement of 5 units below is enough to drag.
        board.Add(new Dragger(_seen) { Threshold = false });
        _host.Pointers.PressAt(0, At(0, 0), PointerButton.Right);
        _host.Step();
        _host.Pointers.MoveTo(0, At(5, 0));
        _host.Step();
        _host.Pointers.ReleaseAt(0, At(5, 0), PointerButton.Right);
        _host.Step();
        // One right button acts as two pointers, -1 and -2, which both move by the full 5 units
        // and both end their drag.
        Assert.Equal(["drag-1 5", "drag-2 5"], _seen.Where(s => s.StartsWith("drag")));
        Assert.Equal(2, _seen.Count(s => s == "end"));
        Assert.DoesNotContain("board click", _seen);
    }

    [Fact]
    public void A_quick_tap_shows_each_phase_in_a_frame_of_its_own()
    {
        var phases = new List<string>();
        void Look() => phases.Add(string.Join(' ', _host.Pointers.Touches.Now.Select(t => t.Phase.ToString())));
        // Press and release arrive before the same frame. They are spread over two frames, "Began"
        // then "Ended", so code that reads the touches once a frame misses neither; the third
        // frame is empty.
        _host.Pointers.PressAt(0, At(0, 0));
        _host.Pointers.ReleaseAt(0, At(0, 0));
        for (var i = 0; i < 3; i++)
        {
            _host.Step();
            Look();
        }
        _host.Pointers.PressAt(0, At(0, 0));
        _host.Step();
        Look();
        _host.Step();
        Look();
        _host.Pointers.MoveTo(0, At(3, 0));
        _host.Step();
        Look();
        _host.Pointers.ReleaseAt(0, At(3, 0));
        _host.Step();
        Look();
        Assert.Equal(["Began", "Ended", "", "Began", "Stationary", "Moved", "Ended"], phases);
    }

    /// <summary>
    /// Refuses points at x = 0 and to the right, which makes half of a node transparent to hits.
    /// </summary>
    private sealed class Half : Component, IHitFilter
    {
        public bool Accepts(Vector2 world) => world.X < 0;
    }

    [Fact]
    public void Hits_refused_by_a_filter_or_mask_reach_the_node_below()
    {
        _screen.Layer = "UI";
        Make("back", default, new(400, 400)).Layer = "Default";
        var window = Make("window", default, new(200, 200));
        window.Add<Mask>();
        Make("front", default, new(400, 400), window).Add<Half>();
        // Lists the hit nodes from front to back.
        string Under(float x) => string.Join(' ', HitTest.All(new(x, 0)).Select(h => h.Node.Name));
        Assert.Equal("front window back", Under(-50));
        Assert.Equal("window back", Under(50));
        // The front node reaches to -200, but the mask of the 200 wide window cuts it off at -100.
        Assert.Equal("back", Under(-150));
        // At x = 0 the filter refuses the front node, so the first hit is the window. It was given
        // no layer itself; "UI" comes from the screen.
        Assert.Equal("UI", HitTest.All(default)[0].Layer);
    }

    /// <summary>The scale is 0, or a card is seen from its edge in the middle of a flip.</summary>
    [Fact]
    public void Flat_nodes_are_not_hit()
    {
        var card = Make("card", default, new(100, 100));
        Assert.Equal(card, HitTest.Topmost(default));
        card.Scale = new(1, 0);
        Assert.Null(HitTest.Topmost(default));
        (card.Scale, card.TurnY) = (Vector2.One, 90);
        // The scale is back at one, so the quarter turn alone makes the card too thin to hit.
        Assert.Null(HitTest.Topmost(default));
    }

    [Fact]
    public void Minimizing_the_window_releases_pointers_and_keys_without_a_click()
    {
        var board = Make("board", default, new(400, 400));
        board.Add(new Presser(_seen));
        board.Add(new Dragger(_seen));
        _host.Pointers.PressAt(0, At(0, 0));
        _host.Keyboard.KeyDown(Key.Left);
        _host.Step();
        _host.Background(5);
        _host.Step();
        // In a tap the click follows "up", so "up" as the last entry rules a click out.
        Assert.Equal(["board up"], _seen[^1..]);
        Assert.False(_host.Keyboard.Held(Key.Left));
    }
}
