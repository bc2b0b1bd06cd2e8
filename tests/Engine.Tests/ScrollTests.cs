/*
 * Checks the movement of scroll views and of the snapping carousel under simulated drags, taps,
 * wheel turns and changes made by code. MakeView and MakeCarousel build the view, the tests move
 * it through the host and then read offsets, speeds and panel positions. The time is simulated, so
 * glides and springs can be compared with calculated numbers. A vertical offset of 0 is the top of
 * a list, and larger values lie further down.
 */
using System.Numerics;

namespace Engine.Tests;

public sealed class ScrollTests : IDisposable
{
    private readonly AppHost _host = new();

    public void Dispose() => _host.Dispose();

    /// <summary>
    /// The view scrolls along exactly one axis, chosen by the flag. The content hangs from the
    /// upper left corner, so it starts at offset 0.
    /// </summary>
    private static ScrollView MakeView(Vector2 size, Vector2 content, bool horizontal = false, Node? parent = null)
    {
        var node = new Node("view", parent);
        node.Box.Size = size;
        node.Add<Box>();
        var view = node.Add<ScrollView>();
        (view.Horizontal, view.Vertical) = (horizontal, !horizontal);
        view.Content = new Node("content", node);
        view.Content.Box.Pin(0, 1);
        view.Content.Box.Size = content;
        return view;
    }

    [Fact]
    public void A_list_pulled_beyond_its_top_springs_back()
    {
        var view = MakeView(new(300, 400), new(300, 2000));
        var back = new List<float>();
        view.Moved += position =>
        {
            // Position 1 is the top, so this collects the speed while the content is beyond it and
            // no finger holds it.
            if (position.Y > 1 && !view.Dragging)
                back.Add(view.Velocity.Y);
        };
        _host.Drag(new(0, 100), new(0, -150), 10);
        // The finger moved 250 down, but the content follows by less, because pulling beyond the
        // end is damped.
        Assert.InRange(-view.Offset.Y, 50, 200);
        _host.StepFor(1);
        Assert.Equal(0, view.Offset.Y);
        // The speed while springing back is positive, towards larger offsets.
        Assert.Contains(back, v => v >= 1);
        Assert.Equal(Vector2.Zero, view.Velocity);
    }

    [Fact]
    public void A_glide_slows_down_and_a_resting_finger_causes_none()
    {
        var view = MakeView(new(300, 400), new(300, 100000));
        view.Velocity = new(0, 1000);
        _host.StepFor(1);
        // The speed falls to 13.5 percent each second. The way covered is 1000 * (1 - 0.135) /
        // -ln(0.135), about 432.
        Assert.Equal(135, view.Velocity.Y, 0);
        Assert.InRange(view.Offset.Y, 420, 440);
        _host.StepFor(4);
        // After five seconds the formula still gives about 0.05, but the glide ends at exactly
        // zero.
        Assert.Equal(0, view.Velocity.Y);

        _host.Pointers.PressAt(0, PointerSystem.ToScreen(default));
        _host.Pointers.MoveTo(0, PointerSystem.ToScreen(new(0, 100)));
        // The finger rests for a second before the release, so the speed of its earlier move must
        // have faded.
        _host.StepFor(1);
        _host.Pointers.ReleaseAt(0, PointerSystem.ToScreen(new(0, 100)));
        _host.Step();
        Assert.InRange(view.Velocity.Y, -5, 5);
    }

    [Fact]
    public void A_touch_that_stops_a_fast_list_clicks_nothing()
    {
        var view = MakeView(new(300, 400), new(300, 100000));
        var row = view.Content;
        row.Add<Box>();
        var clicks = 0;
        row.Add<Button>().Clicked += () => clicks++;
        view.Velocity = new(0, 2000);
        _host.Step(5);
        // The first tap lands on a gliding list and is used up by stopping it. The second finds it
        // at rest and clicks.
        _host.Tap(view.Node);
        Assert.Equal((0, 0f), (clicks, view.Velocity.Y));
        _host.Tap(view.Node);
        Assert.Equal(1, clicks);
    }

    [Fact]
    public void Content_moved_by_code_gets_no_speed_and_returns_into_range()
    {
        var view = MakeView(new(300, 400), new(300, 1000));
        view.Offset = new(0, 300);
        _host.Step(5);
        Assert.Equal((300f, 0f), (view.Offset.Y, view.Velocity.Y));
        // The content is 1000 high in a view of 400, so the furthest offset is 600 and 900 is
        // brought back to it.
        view.Offset = new(0, 900);
        _host.StepFor(1);
        Assert.Equal(600, view.Offset.Y);
    }

    [Fact]
    public void A_drag_across_a_row_moves_the_list_around_it()
    {
        var list = MakeView(new(300, 400), new(300, 2000));
        var row = MakeView(new(300, 100), new(900, 100), horizontal: true, parent: list.Content);
        row.Node.Box.Pin(0, 1);
        // Brings the row under the point (0, 0), where both drags and the wheel act.
        row.Node.Box.Place = new(0, -150);
        // Mostly vertical, so the outer list takes the drag although the finger is on the row.
        _host.Drag(new(0, 0), new(5, 90));
        Assert.True(list.Offset.Y > 60);
        Assert.Equal(0, row.Offset.X);
        list.Position = new(0, 1);
        _host.Drag(new(0, 0), new(-90, 5));
        Assert.Equal(0, list.Offset.Y);
        Assert.True(row.Offset.X > 60);
        // A vertical wheel scrolls the list while that can scroll, even when the row rests slightly beyond its end.
        row.StopGlide();
        row.Offset = new(-0.001f, 0);
        _host.Pointers.WheelAt(PointerSystem.ToScreen(default), new(0, -1));
        _host.StepFor(1);
        Assert.Equal((120, 0), (list.Offset.Y, row.Offset.X));
        list.Offset = default;
        // Content as high as the view leaves the list nothing to scroll, so the same wheel turn
        // now moves the row.
        list.Content.Box.Size = new(300, 400);
        _host.Pointers.WheelAt(PointerSystem.ToScreen(default), new(0, -1));
        _host.StepFor(1);
        Assert.True(row.Offset.X > 0);
    }

    // ---- snapping

    private sealed class Card : Component, IScrollSnapTransitionEffect
    {
        /// <summary>
        /// Keeps the latest horizontal distance from the centre that the scroller reported, so
        /// tests can read where a panel stands.
        /// </summary>
        public float Displacement;

        public void UpdateTransitionEffect(Vector2 displacementFromCenter, SnapScroller view) => Displacement = displacementFromCenter.X;
    }

    private static SnapScroller MakeCarousel(int panels, bool infinite)
    {
        var node = new Node("carousel");
        node.Box.Size = new(700, 300);
        node.Add<Box>();
        var view = node.Add<SnapScroller>();
        view.Content = new Node("content", node);
        for (var i = 0; i < panels; i++)
            new Node("card" + i, view.Content).Add<Card>();
        (view.PanelSize, view.Spacing, view.EndSpacing, view.Infinite) = (new(400, 250), 20, 20, infinite);
        // Comes last, after the panels and sizes are in place. Neighbouring panels are then 400 +
        // 20 = 420 apart.
        view.Setup();
        return view;
    }

    private static float Off(SnapScroller view, int panel) => view.Panels[panel].Get<Card>()!.Displacement;

    [Fact]
    public void A_flick_moves_the_next_panel_exactly_to_the_middle()
    {
        var view = MakeCarousel(4, infinite: true);
        var changes = new List<int>();
        view.PanelChanged += changes.Add;
        // 100 units are less than half of 420, so the speed of the flick has to carry the row on.
        _host.Drag(new(0, 0), new(-100, 0), 4);
        _host.StepFor(1);
        Assert.Equal((1, 0f), (view.CurrentPanel, Off(view, 1)));
        // The infinite row continues on the left side as well.
        Assert.Equal([-420f, 0f, 420f], [Off(view, 0), Off(view, 1), Off(view, 2)]);
        // Short and slow, so the row returns to the same panel and reports no change.
        _host.Drag(new(0, 0), new(30, 0), 10);
        _host.StepFor(1);
        Assert.Equal(1, view.NearestPanel);
        view.GoToPanel(0);
        // Replaces the move to panel 0 before a frame has passed, yet both targets are reported.
        view.GoToPanel(3);
        _host.StepFor(1);
        // Panel 0 follows panel 3 in the endless row.
        Assert.Equal(420f, Off(view, 0));
        Assert.Equal([1, 0, 3], changes);
    }

    [Fact]
    public void A_carousel_stops_at_its_ends_and_closes_the_gap_of_a_removed_panel()
    {
        var view = MakeCarousel(3, infinite: false);
        _host.Drag(new(0, 0), new(300, 0), 4);
        // There is nothing before the first panel, so the row follows the 300 units only in part.
        Assert.InRange(Off(view, 0), 50, 220);
        _host.StepFor(1);
        Assert.Equal((0, 0f), (view.CurrentPanel, Off(view, 0)));
        view.GoToPanel(2);
        _host.StepFor(1);
        Node? taken = null;
        // The callback hands the removed node to the caller, who destroys it here.
        view.Remove(1, panel => taken = panel);
        taken!.Destroy();
        // Old panel 2 is now number 1 and still centred, and panel 0 has closed up to a distance
        // of 420, without a frame in between.
        Assert.Equal((1, 0f, -420f), (view.CurrentPanel, Off(view, 1), Off(view, 0)));
    }

    [Fact]
    public void A_carousel_advances_automatically_and_waits_longer_after_a_touch()
    {
        var view = MakeCarousel(3, infinite: true);
        view.AutoAdvance = true;
        _host.StepFor(4.1);
        Assert.Equal(1, view.CurrentPanel);
        _host.Tap(view.Node);
        _host.StepFor(4);
        // Four seconds were enough for the first advance, but not after a touch.
        Assert.Equal(1, view.CurrentPanel);
        _host.StepFor(8);
        Assert.Equal(2, view.CurrentPanel);
        view.AdvancePaused = true;
        _host.StepFor(20);
        Assert.Equal(2, view.CurrentPanel);
    }
}
