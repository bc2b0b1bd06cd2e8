/*
 * Compares a window that is repainted only where ScreenWatch reports a change with a surface that
 * Renderer.Draw paints in full. The constructor builds a page below a popup whose chip moves with
 * the frame number. Frame steps the host and repaints the window; LooksRight calls Frame and then
 * compares both surfaces. Since the window keeps its pixels from frame to frame, a part missed by
 * the watch stays visible as a difference. Counted sits on the page and shows how often the page
 * was drawn.
 */
using System.Numerics;
using SkiaSharp;

namespace Engine.Tests;

/// <summary>Draws a page that rests under a moving popup, in the same way as the window does.</summary>
public sealed class StillGroundTests : IDisposable
{
    private readonly AppHost _host = new();
    private readonly ScreenWatch _watch = new();
    private readonly Node _page = new("Page"),
        _popup = new("Popup");
    private readonly Counted _counted;
    private readonly Node _chip;
    private SKSurface _window = Surface(750, 1540),
        _plain = Surface(750, 1540);
    private SKSizeI _size = new(750, 1540);
    private float _scale = 1,
        _left;

    public StillGroundTests()
    {
        // The window is not cleared between frames, so something must cover all of it.
        Box(new("Back"), "Night", 0, 0, 4000, "#000000");
        _page.Add<CanvasLayer>();
        _popup.Add<CanvasLayer>().Order = 5;
        Box(_page, "Ground", 0, 0, 1600, "#203060");
        for (var i = 0; i < 12; i++)
            Box(_page, "Row " + i, i * 10, i * 40, 60, new Rgba(0.1f * (i % 8), 0.5f, 0.7f));
        var counted = new Node("Counted", _page);
        counted.Box.Size = new(50);
        _counted = counted.Add<Counted>();
        Box(_popup, "Dimmer", 0, 0, 1600, new Rgba(0, 0, 0.2f, 0.8f));
        _chip = Box(_popup, "Chip", 0, 0, 700, "#FFCC00");
        // Bitmaps that an earlier test has ordered may still be painted. When they arrive, everything is drawn again.
        _host.StepWhileWaiting(() =>
        {
            Frame();
            return !PaintCache.Refines;
        });
    }

    public void Dispose()
    {
        _host.Dispose();
        _window.Dispose();
        _plain.Dispose();
    }

    /// <summary>
    /// Paints no pixels, so it counts the drawings of the page without influencing the comparison.
    /// </summary>
    private sealed class Counted : Graphic
    {
        public int Drawn { get; private set; }
        protected override bool TellsChanges => true;

        public override void Draw(SKCanvas canvas, float width, float height, float alpha) => Drawn++;
    }

    private static Node Box(Node parent, string name, float x, float y, float size, Rgba color)
    {
        var node = new Node(name, parent);
        node.Box.Size = new(size);
        node.Box.Place = new(x, y);
        node.Add<Box>().Style = new BoxStyle { Fill = color };
        return node;
    }

    [Fact]
    public void A_resting_page_is_not_drawn_again_while_a_popup_moves_over_it()
    {
        Live(20, "before");
        // Taken after the compared frames, because LooksRight draws the page itself. From here
        // only Frame runs, so any drawing of the page comes from the watch.
        var drawn = _counted.Drawn;
        for (var i = 0; i < 10; i++)
            Frame();
        Assert.Equal(drawn, _counted.Drawn);
    }

    [Fact]
    public void Opening_a_popup_does_not_redraw_the_page()
    {
        _popup.On = false;
        Live(20, "the page came");
        var drawn = _counted.Drawn;
        for (var i = 0; i < 3; i++)
        {
            _popup.On = true;
            Frame();
            _popup.On = false;
            // Drawing the page in both frames of a round would add 6 in total instead of 3.
            Frame();
        }
        // The page is drawn only in the frames in which no popup covers it.
        Assert.Equal(drawn + 3, _counted.Drawn);
    }

    [Fact]
    public void Small_movements_under_a_popup_do_not_redraw_the_page()
    {
        Live(20, "before");
        var drawn = _counted.Drawn;
        for (var i = 0; i < 30; i++)
        {
            // Adds up to (90, -60) over the 30 frames. Each step is compared, so the place the row
            // left and the place it reached must both be right at once.
            _page.Children[8].Position += new Vector2(3, -2);
            Assert.True(LooksRight(), $"Frame {i}");
        }
        // One drawing per frame comes from the comparison in this test.
        Assert.Equal(drawn + 30, _counted.Drawn);
    }

    [Fact]
    public void Changes_under_a_popup_are_visible_at_once()
    {
        var row = _page.Children[3];
        var last = Box(_page, "Last", 100, 100, 80, "#FF00FF");
        (string, Action)[] changes =
        [
            ("a row moves", () => row.Position += new Vector2(30, 0)),
            ("a row changes its colour", () => row.Get<Box>()!.Style = new() { Fill = "#FF0000" }),
            ("the last thing leaves", () => last.Destroy()),
            ("something comes", () => Box(_page, "New", 200, 0, 90, "#00FF00")),
            ("a row comes to the front", () => row.Index = 9),
            ("the page fades", () => _page.Add<OpacityGroup>().Alpha = 0.5f),
            ("the page slides", () => _page.MoveBy(new(300, 0), 0.5f)),
            ("the popup closes", () => _popup.On = false),
            ("it opens again", () => _popup.On = true),
            ("another layer comes between", () => Box(_page, "Bar", 0, 300, 100, "#00FFFF").Add<CanvasLayer>().Order = 2),
            ("the popup goes below the page", () => _popup.Get<CanvasLayer>()!.Order = -1),
            ("and above it", () => _popup.Get<CanvasLayer>()!.Order = 5),
        ];
        // A difference that shows up here was not caused by any of the changes.
        Live(20, "nothing changes");
        // The changes build on each other, so their order matters: the popup can open again only
        // after it has closed, and the last change takes back the order of -1.
        foreach (var (what, change) in changes)
        {
            change();
            // One frame would not do, because the slide goes on after its action has returned.
            Live(50, what);
        }
    }

    [Fact]
    public void A_new_scale_position_or_window_size_redraws_everything()
    {
        (string, Action)[] changes =
        [
            ("another scale", () => _scale = 0.7f),
            ("the screen stands elsewhere", () => _left = 41),
            (
                "another window",
                () =>
                {
                    // Dispose frees only the surfaces that the fields hold at the end, so the old
                    // pair must go here. The size changes with them, because Frame passes it to
                    // the watch.
                    _window.Dispose();
                    _plain.Dispose();
                    _size = new(600, 1100);
                    (_window, _plain) = (Surface(600, 1100), Surface(600, 1100));
                }
            ),
        ];
        Live(20, "nothing changes");
        foreach (var (what, change) in changes)
        {
            change();
            // The sharper bitmaps arrive when they are painted.
            var right = 0;
            // Counts right frames in a row and falls back to 0 on a wrong one. After 19 right
            // frames and a wrong one, another 20 are needed.
            Assert.True(_host.StepWhileWaiting(() => (right = LooksRight() ? right + 1 : 0) == 20), what);
        }
    }

    private void Live(int frames, string what)
    {
        for (var i = 0; i < frames; i++)
            Assert.True(LooksRight(), $"Frame {i} after '{what}' is not as it should be");
    }

    /// <summary>
    /// Each call moves the host on by one frame and draws the page once more than Frame does. Tests
    /// that count drawings must allow for that.
    /// </summary>
    private bool LooksRight()
    {
        Frame();
        // The reference starts from black each time, while the window is never cleared.
        _plain.Canvas.Clear(SKColors.Black);
        Renderer.Draw(_plain.Canvas, _scale, _left);
        using var right = _plain.PeekPixels();
        using var seen = _window.PeekPixels();
        return right.GetPixelSpan().SequenceEqual(seen.GetPixelSpan());
    }

    private void Frame()
    {
        // Gives places from 0 to 99. As 7 and 100 share no factor, a place returns only after 100
        // frames: frame 14 gives 98, frame 15 gives 5.
        _chip.Position = new(_host.Clock.Frame * 7 % 100, 0);
        _host.Step();
        // Must follow the step, so that the watch compares the state that is drawn next.
        var part = _watch.Changes(_size.Width, _size.Height, _scale, _left);
        var canvas = _window.Canvas;
        canvas.Save();
        // Outside this part the pixels of earlier frames remain. Without the Restore below, the
        // clips would add up and the drawn area could only shrink.
        canvas.ClipRect(part);
        _watch.Draw(canvas);
        canvas.Restore();
    }

    private static SKSurface Surface(int width, int height) => SKSurface.Create(new SKImageInfo(width, height));
}
