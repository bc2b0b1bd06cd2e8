/*
 * Checks the renderer by its pixels. Most tests build a scene with Put, change it, and read single
 * points with At, which steps a frame and draws the whole screen into _screen; Near then compares
 * colours with a small tolerance. Since bitmaps may be cached between frames, several tests draw
 * repeatedly before or after a change. The tests of partial redrawing use ScreenWatch to learn
 * which part has changed. Small nested graphics serve as probes that count their drawings, throw,
 * or paint slowly.
 */
using System.Numerics;
using SkiaSharp;

namespace Engine.Tests;

/// <summary>Draws small scenes into a bitmap. The world's origin is in the middle of the screen.</summary>
public sealed class DrawingTests : IDisposable
{
    private readonly AppHost _host = new();
    private readonly SKBitmap _screen = new((int)Renderer.Width, (int)Renderer.Height);

    public void Dispose()
    {
        _host.Dispose();
        _screen.Dispose();
    }

    /// <summary>
    /// Makes a square node, placed relative to its parent. With a transparent colour it gets no
    /// Box, so it can serve as a bare container or carry another graphic.
    /// </summary>
    private static Node Put(string name, Node? parent, float x, float y, float size, Rgba color)
    {
        var node = new Node(name, parent);
        node.Box.Size = new(size);
        node.Box.Place = new(x, y);
        if (color.A > 0)
            node.Add<Box>().Style = new BoxStyle { Fill = color };
        return node;
    }

    /// <summary>
    /// Takes world coordinates with y upwards, while bitmap rows count downwards: At(40, 10) reads
    /// the pixel 40 to the right of the middle and 10 above it. Each call also advances the app by
    /// one frame.
    /// </summary>
    private SKColor At(float x, float y)
    {
        _host.Step();
        using var canvas = new SKCanvas(_screen);
        canvas.Clear(SKColors.Black);
        Renderer.Draw(canvas, 1);
        return _screen.GetPixel((int)(x + Renderer.Width / 2), (int)(Renderer.Height / 2 - y));
    }

    /// <summary>
    /// The differences of the three channels are added up, so 127 instead of 128 in each makes 3
    /// and passes. Alpha is not compared.
    /// </summary>
    private static void Near(SKColor color, int red, int green, int blue) =>
        Assert.True(
            Math.Abs(color.Red - red) + Math.Abs(color.Green - green) + Math.Abs(color.Blue - blue) <= 6,
            $"{color} is not ({red}, {green}, {blue})"
        );

    [Fact]
    public void Later_siblings_cover_earlier_ones_and_a_layer_covers_all()
    {
        var red = Put("red", null, 0, 0, 100, "#FF0000");
        Put("green", null, 0, 0, 100, "#00FF00");
        Near(At(0, 0), 0, 255, 0);
        var layer = red.Add<CanvasLayer>();
        layer.Order = 1;
        Near(At(0, 0), 255, 0, 0);
        // A negative order puts the layer below nodes without one, although nothing else has
        // changed.
        layer.Order = -1;
        Near(At(0, 0), 0, 255, 0);
    }

    /// <summary>Otherwise an old board would show through the new one for a frame.</summary>
    [Theory, InlineData(false), InlineData(true)]
    public void A_destroyed_node_is_not_drawn_in_its_last_frame(bool sorted)
    {
        // With a sorting group, the children are drawn in sorted order instead of plain tree
        // order; both ways must leave out the destroyed node.
        var board = Put("board", null, 0, 0, 200, Rgba.Clear);
        if (sorted)
            board.Add<SortingGroup>();
        var old = Put("old", board, 0, 0, 100, "#FF0000");
        Near(At(0, 0), 255, 0, 0);
        SKColor? seen = null;
        _host.Draw += () =>
        {
            using var canvas = new SKCanvas(_screen);
            canvas.Clear(SKColors.Black);
            Renderer.Draw(canvas, 1);
            // Keeps the first drawing after Destroy, the one in which the old node could still
            // appear.
            seen ??= _screen.GetPixel((int)Renderer.Width / 2, (int)Renderer.Height / 2);
        };
        old.Destroy();
        _host.Step();
        Near(seen!.Value, 0, 0, 0);
    }

    [Fact]
    public void A_sorting_group_draws_and_hits_by_order_then_depth_then_tree()
    {
        var world = Put("world", null, 0, 0, 100, Rgba.Clear);
        world.Add<SortingGroup>();
        var red = Put("red", world, 0, 0, 100, "#FF0000");
        var green = Put("green", world, 0, 0, 100, "#00FF00");
        var inner = Put("inner", world, 0, 0, 100, Rgba.Clear);
        inner.Add<SortingGroup>().Order = -1;
        var blue = Put("blue", inner, 0, 0, 100, "#0000FF");
        // The high order counts only within the inner group, which itself has -1, so green stays
        // on top.
        blue.Get<Box>()!.Order = 9;
        Shows(green, 0, 255, 0);
        // At equal order, the greater Z lies further back, so red now covers green.
        green.Z = 1;
        Shows(red, 255, 0, 0);
        // Order outweighs depth: green returns to the top although its Z is still 1.
        green.Get<Box>()!.Order = 1;
        Shows(green, 0, 255, 0);
        // Nodes in a nested group are only sorted inside it.
        inner.Get<SortingGroup>()!.Order = 2;
        Shows(blue, 0, 0, 255);
        // A later sibling of the whole group covers it, whatever orders are used inside.
        Put("menu", null, 0, 0, 100, "#FFFFFF");
        Near(At(0, 0), 255, 255, 255);

        // Checks the drawing and the hit test together, so that a touch reaches the node that is
        // seen.
        void Shows(Node top, int r, int g, int b)
        {
            Near(At(0, 0), r, g, b);
            Assert.Equal(top, HitTest.Topmost(Vector2.Zero));
        }
    }

    /// <summary>A player's level may contain thousands of simultaneous bursts.</summary>
    [Fact]
    public void A_frame_limits_the_number_of_drawn_particles()
    {
        for (var i = 0; i < 100; i++)
        {
            // A long life and no further emission keep the number of particles constant during the
            // test.
            var sparks = Put("sparks", null, 5 * i - 250, 0, 10, Rgba.Clear).Add<Emitter>();
            (sparks.Life, sparks.Playing) = (100, false);
            sparks.Burst(24);
        }
        // The 100 bursts ask for 2400 particles. The first emitter, at -250, must be drawn and the
        // last, at 245, left out, in the same way in each of three frames, so nothing flickers.
        for (var frame = 0; frame < 3; frame++)
        {
            Near(At(-250, 0), 255, 255, 255);
            Near(At(245, 0), 0, 0, 0);
        }
    }

    [Fact]
    public void A_trail_follows_its_node_pauses_and_fades()
    {
        var node = Put("comet", null, -100, 0, 10, Rgba.Clear);
        var trail = node.Add<Trail>();
        trail.EndColor = Rgba.White;
        trail.EndWidth = 20;
        for (var x = -100; x <= 100; x += 20)
        {
            node.Box.Place = new(x, 0);
            // Emission pauses at -20, 0 and 20, which leaves a gap that the trail must not bridge.
            trail.Emitting = x is < -20 or > 20;
            _host.Step();
        }
        Assert.True(At(-60, 5).Red > 250);
        Assert.Equal(0, At(0, 0).Red);
        Assert.True(At(70, 5).Red > 250);
        // A width of 20 reaches 10 to each side, so 5 above the path is covered and 15 is not.
        Assert.Equal(0, At(70, 15).Red);
        _host.StepFor(1);
        Assert.Equal(0, At(70, 5).Red);
    }

    [Fact]
    public void A_layer_ignores_masks_of_its_parents_but_keeps_their_opacity()
    {
        var window = Put("window", null, 0, 0, 100, Rgba.Clear);
        window.Add<Mask>();
        window.Add<OpacityGroup>().Alpha = 0.5f;
        // Covers x from 30 to 130, while the window's mask ends at 50: point 40 is inside the mask
        // and point 100 outside.
        var inside = Put("inside", window, 80, 0, 100, "#FF0000");
        Near(At(40, 0), 128, 0, 0);
        Near(At(100, 0), 0, 0, 0);
        inside.Add<CanvasLayer>();
        Near(At(100, 0), 128, 0, 0);
    }

    [Theory]
    [InlineData(0, true)]
    [InlineData(30, false)]
    public void Rounded_masks_cut_the_corners(float corner, bool shown)
    {
        var window = Put("window", null, 0, 0, 100, Rgba.Clear);
        window.Add<Mask>().Corner = corner;
        Put("inside", window, 0, 0, 100, "#FF0000");
        // The point is 3 from both edges. With a corner of 30 it is about 38 from the arc's
        // centre, so it is cut away.
        Assert.Equal(shown, At(-47, 47).Red > 128);
        Assert.True(At(0, 0).Red > 250);
    }

    [Fact]
    public void A_mask_hides_and_blocks_touches_outside_its_outline()
    {
        var window = Put("window", null, 0, 0, 100, Rgba.Clear);
        var mask = window.Add<Mask>();
        var left = true;
        // The outline reads the variable left whenever it is called, so the same function can
        // later give the other half.
        mask.Outline = (w, h) =>
            Shape.Polygon(left ? [new(0, 0), new(0.5f, 0), new(0.5f, 1), new(0, 1)] : [new(0.5f, 0), new(1, 0), new(1, 1), new(0.5f, 1)])(
                w,
                h
            );
        Put("inside", window, 0, 0, 100, "#FF0000");
        Assert.True(At(-25, 0).Red > 250 && At(25, 0).Red == 0);
        Assert.True(mask.Shows(new(-25, 0)) && !mask.Shows(new(25, 0)));
        left = false;
        // Assigning left does not touch the mask, so it has to be told to ask its outline again.
        mask.Redraw();
        Assert.True(At(-25, 0).Red == 0 && At(25, 0).Red > 250);
    }

    [Fact]
    public void A_box_shows_its_final_size_after_growing()
    {
        var box = Put("box", null, 0, 0, 20, "#FF0000");
        // Each size is drawn once, so that a bitmap of an earlier size could wrongly be reused for
        // the last one.
        for (var size = 40; size <= 200; size += 20)
        {
            box.Box.Size = new(size);
            At(0, 0);
        }
        // The edge is at 100. Several frames are checked because a late bitmap could replace a
        // correct first picture.
        for (var i = 0; i < 3; i++)
        {
            Near(At(97, 0), 255, 0, 0);
            Near(At(103, 0), 0, 0, 0);
        }
    }

    [Fact]
    public void Things_too_large_for_the_cache_are_drawn_completely()
    {
        var strip = Put("strip", null, 0, 0, 100, "#FF0000");
        strip.Box.Size = new(100, 9000);
        // The strip now reaches from -500 to 8500, so the point read is only 20 from its far lower
        // end.
        strip.Box.Place = new(0, 4000);
        Near(At(0, -480), 255, 0, 0);
        // Fading requires the strip to be treated as one picture, which must not cut it off
        // either.
        strip.Add<OpacityGroup>().Alpha = 0.5f;
        Near(At(0, -480), 128, 0, 0);
    }

    [Fact]
    public void A_rotated_box_looks_the_same_at_rest_and_after_moving()
    {
        var bar = Put("bar", null, 0, 0, 100, "#FF0000");
        bar.Box.Size = new(100, 12);
        bar.Angle = 30;
        // The point is almost at the end of the bar's middle line. It must stay red over several
        // frames at rest, even if the way of drawing changes meanwhile.
        for (var frame = 0; frame < 12; frame++)
        {
            Near(At(39, 22), 255, 0, 0);
            Near(At(39, -22), 0, 0, 0);
        }
        bar.Position += new Vector2(60, 0);
        Near(At(99, 22), 255, 0, 0);
        // This point was on the bar before the move, so it shows that nothing remains at the old
        // place.
        Near(At(-20, -12), 0, 0, 0);
        bar.Angle = -30;
        Near(At(99, -22), 255, 0, 0);
    }

    [Fact]
    public void Outlined_text_fades_as_one_picture()
    {
        var label = Put("label", null, 0, 0, 200, Rgba.Clear).Add<Label>();
        (label.Text, label.Size, label.Across, label.Down) = ("I", 180, Align.Middle, Align.Middle);
        (label.Color, label.Outline, label.OutlineColor) = ("#FFFFFF", 3, "#0000FF");
        label.Under = new Shadow(0, 10, 0, "#0000FF");
        Near(At(0, 0), 255, 255, 255);
        label.Node.Add<OpacityGroup>().Alpha = 0.5f;
        // If fill, outline and shadow faded separately, the blue would shine through the
        // half-transparent white and raise the blue channel well above 128.
        Near(At(0, 0), 128, 128, 128);
    }

    [Fact]
    public void A_sector_covers_its_share_of_the_disc()
    {
        var node = Put("clock", null, 0, 0, 100, Rgba.Clear);
        var sector = node.Add<Sector>();
        sector.Arc = 0.25f;
        // A quarter fills the upper right only: the points below and to the left of it stay empty.
        Assert.True(At(20, 20).Red > 250 && At(20, -20).Red == 0 && At(-20, 20).Red == 0);
        sector.Ring = 10;
        // A ring of 10 covers radii from 40 to 50. The first point has a radius of about 28, the
        // second about 45.
        Assert.True(At(20, 20).Red == 0 && At(32, 32).Red > 250);
        sector.Arc = 0;
        Assert.Equal(0, At(32, 32).Red);
    }

    [Fact]
    public void A_texture_continues_its_edge_or_repeats_outside_the_image()
    {
        // Four pixels: red and green above, blue and white below.
        using var pixels = new SKBitmap(2, 2);
        pixels.SetPixel(0, 0, SKColors.Red);
        pixels.SetPixel(1, 0, new SKColor(0, 255, 0));
        pixels.SetPixel(0, 1, SKColors.Blue);
        pixels.SetPixel(1, 1, SKColors.White);
        var texture = Put("picture", null, 0, 0, 100, Rgba.Clear).Add<TexturePicture>();
        texture.Image = SKImage.FromBitmap(pixels);
        // The window's y counts from the bottom, so the range from 0.5 to 1 is the upper half,
        // here its red left pixel.
        texture.Window = new(0, 0.5f, 0.5f, 0.5f);
        Near(At(0, 0), 255, 0, 0);
        // The middle of the second half to the right.
        texture.Window = new(1, 0.6f, 0.5f, 0.3f);
        Near(At(0, 0), 0, 255, 0);
        // The middle of the window is at x = 1.25. Repeating brings it back to 0.25, the red
        // pixel, instead of continuing the green edge.
        texture.Repeat = true;
        Near(At(0, 0), 255, 0, 0);
    }

    [Fact]
    public void A_wide_texture_in_a_square_is_cropped_or_leaves_empty_bars()
    {
        // Red, then white, then red again.
        using var pixels = new SKBitmap(30, 10);
        pixels.Erase(SKColors.White);
        for (var x = 0; x < 30; x++)
        {
            for (var y = 0; y < 10; y++)
            {
                if (x is < 10 or >= 20)
                    pixels.SetPixel(x, y, SKColors.Red);
            }
        }

        var texture = Put("picture", null, 0, 0, 90, Rgba.Clear).Add<TexturePicture>();
        texture.Image = SKImage.FromBitmap(pixels);
        texture.Cover = true;
        // Covering scales the image to 270x90, of which only the middle 90 are visible: the white
        // third.
        Near(At(-40, 40), 255, 255, 255);
        (texture.Cover, texture.Fit) = (false, true);
        // Fitting scales it to 90x30, so the red left end is visible again, and a point 40 above
        // the middle falls into the empty bar.
        Near(At(-40, 0), 255, 0, 0);
        Near(At(0, 40), 0, 0, 0);
    }

    [Fact]
    public void A_live_picture_shows_an_offscreen_node_and_its_changes()
    {
        var far = Put("far", null, 5000, 0, 400, "#FF0000");
        var part = Put("part", far, 100, 100, 200, "#0000FF");
        var live = Put("live", null, 0, 0, 100, Rgba.Clear).Add<LivePicture>();
        live.Of = far;
        // The 400 wide node is shown at a quarter of its size: 25 here stands for 100 there, which
        // is the middle of the blue part.
        Near(At(-25, -25), 255, 0, 0);
        Near(At(25, 25), 0, 0, 255);
        part.On = false;
        Near(At(25, 25), 255, 0, 0);
        // A picture that contains itself must not loop forever.
        live.Of = live.Node;
        Near(At(25, 25), 0, 0, 0);

        using var once = SKBitmap.FromImage(Picture.Of(far, 8, 8));
        // The upper right of this small picture is where the part was; it is red because the part
        // is still off.
        Near(once.GetPixel(6, 1), 255, 0, 0);
    }

    /// <summary>
    /// Half-transparent, so painting it twice in one frame would give a denser red, and it counts
    /// its drawings.
    /// </summary>
    private sealed class Veil : Graphic
    {
        private readonly SKPaint _paint = new() { Color = new(255, 0, 0, 100) };
        public int Drawn { get; private set; }

        public override void Draw(SKCanvas canvas, float width, float height, float alpha)
        {
            Drawn++;
            canvas.DrawRect(0, 0, width, height, _paint);
        }
    }

    [Theory]
    [InlineData(false, 1)]
    [InlineData(true, 2)]
    public void A_frame_continues_where_it_stopped_for_missing_bitmaps(bool insideAnother, int times)
    {
        // Paint the ground first, so that the frame stops above the veil.
        Put("ground", null, 0, 0, 700, "#202040");
        At(0, 0);
        var veil = Put("veil", null, 0, 0, 500, Rgba.Clear).Add<Veil>();
        Put("broken", null, 0, 0, 100, Rgba.Clear).Add<Broken>();
        // Too large to be painted within a frame, and not cached yet.
        var size = 431 + times;
        // The size is 432 in one case and 433 in the other, so the second cannot find a bitmap
        // left by the first.
        var fresh = Put("new", null, insideAnother ? 5000 : 40, 0, size, new(0, 1, 0, 0.5f));
        if (insideAnother)
            Put("live", null, 40, 0, size, Rgba.Clear).Add<LivePicture>().Of = fresh;
        Put("over it", null, 90, 0, size + 10, new(0, 0, 1, 0.5f));
        At(0, 0);
        // A missing bitmap in the scene itself lets the frame go on above the veil, which is drawn
        // once. Inside a live picture, the veil is drawn a second time.
        Assert.Equal(times, veil.Drawn);
        // Copied, because the next At draws into the same bitmap. Both frames must be identical,
        // however often the first one was interrupted.
        var first = _screen.GetPixelSpan().ToArray();
        At(0, 0);
        Assert.True(_screen.GetPixelSpan().SequenceEqual(first));
    }

    [Fact]
    public void A_failing_graphic_is_logged_once_and_the_others_are_drawn()
    {
        var errors = new List<string>();
        void Note(LogEntry entry) => errors.Add(entry.Text);
        Log.Received += Note;
        try
        {
            Put("broken", null, 0, 0, 100, Rgba.Clear).Add<Broken>();
            Put("red", null, 0, 0, 100, "#FF0000");
            // Red comes after the broken node, so it also shows that the failure has not left its
            // clip on the canvas.
            Near(At(0, 0), 255, 0, 0);
            Near(At(0, 0), 255, 0, 0);
        }
        finally
        {
            Log.Received -= Note;
        }
        Assert.Single(errors, error => error.Contains("broken"));
    }

    [Fact]
    public void Only_changed_parts_are_redrawn_and_nothing_at_rest()
    {
        var ground = Put("ground", null, 0, 0, 700, "#202040");
        var red = Put("red", ground, -100, 0, 60, "#FF0000");
        var window = Put("window", ground, 100, 0, 100, Rgba.Clear);
        var mask = window.Add<Mask>();
        var green = Put("green", window, 0, 0, 100, "#00FF00");
        var label = Put("label", ground, 0, 200, 120, Rgba.Clear).Add<Label>();
        label.Text = "One";
        var sector = Put("clock", ground, 0, -200, 80, Rgba.Clear).Add<Sector>();
        var opacity = red.Add<OpacityGroup>();
        var model = Put("model", null, 9000, 0, 100, "#202020");
        var part = Put("part", model, 20, 0, 30, "#00FFFF");
        var live = Put("live", ground, -200, 200, 100, Rgba.Clear).Add<LivePicture>();
        live.Of = model;
        // An emitter at rest must not keep the screen changing.
        Put("spring", ground, 0, 0, 10, Rgba.Clear).Add<Emitter>().Playing = false;
        Node? late = null;
        (string, Action)[] changes =
        [
            ("moved", () => red.Position += new Vector2(30, 0)),
            ("turned", () => red.Angle = 20),
            ("grown", () => red.Box.Size = new(90)),
            ("dressed", () => red.Get<Box>()!.Style = new() { Fill = "#0000FF" }),
            ("faded", () => opacity.Alpha = 0.5f),
            ("words", () => label.Text = "Two"),
            ("colour", () => label.Color = "#FFFF00"),
            ("filled", () => sector.Arc = 0.3f),
            ("cut", () => mask.Corner = 40),
            ("outlined", () => mask.Outline = Shape.Polygon(new Vector2(0.5f, 0), Vector2.One, Vector2.UnitY)),
            ("came", () => late = Put("late", red, 0, 0, 20, "#FFFFFF")),
            ("covered", () => green.Index = 0),
            ("left", () => late!.Destroy()),
            ("moved in a live picture", () => part.Position += new Vector2(-30, 0)),
            ("another live picture", () => live.Of = Put("other", null, 9000, 300, 100, "#FF00FF")),
            ("faded live picture", () => live.Color = Rgba.White.WithAlpha(0.5f)),
            ("hidden", () => window.On = false),
        ];
        var watch = new ScreenWatch();
        using var whole = new SKBitmap(_screen.Width, _screen.Height);
        _screen.Erase(SKColors.Black);
        Follow();
        // The changes build on one another, so their order matters: "late" must come before it can
        // leave. After each, the screen patched by Follow must equal one drawn completely, byte
        // for byte.
        foreach (var (what, change) in changes)
        {
            // Proves that the last change has settled, so what is seen next comes from the new one
            // alone.
            Assert.True(Look().IsEmpty, $"Something moves before '{what}'");
            change();
            Follow();
            using (var canvas = new SKCanvas(whole))
            {
                canvas.Clear(SKColors.Black);
                Renderer.Draw(canvas, 1);
            }
            Assert.True(whole.GetPixelSpan().SequenceEqual(_screen.GetPixelSpan()), $"'{what}' is not seen whole");
        }
        red.Position += Vector2.One;
        // Red is 90 wide and turned by 20 degrees, so it spans about 115. The changed part may be
        // somewhat larger but not the whole screen.
        Assert.InRange(Look().Width, 60, 200);
        // A graphic with its own Draw method does not report its changes, so it is always drawn again.
        Put("own", ground, 0, 0, 50, Rgba.Clear).Add<OwnBox>();
        Follow();
        Assert.False(Look().IsEmpty);

        // Steps one frame and returns the area that has changed since the previous call; it is
        // empty when nothing has.
        SKRectI Look()
        {
            _host.Step();
            return watch.Changes(_screen.Width, _screen.Height, 1);
        }

        void Follow()
        {
            using var canvas = new SKCanvas(_screen);
            // On a busy machine, the sharper bitmaps of rotated or enlarged things arrive late.
            var part = SKRectI.Empty;
            // Runs at least 20 frames, continues while sharper bitmaps are pending, and gives
            // parts that keep changing up to 60 frames, so a graphic that never rests cannot hold
            // the loop.
            for (var i = 0; i < 20 || PaintCache.Refines || (!part.IsEmpty && i < 60); i++)
            {
                part = Look();
                if (part.IsEmpty)
                    continue;
                canvas.Save();
                // Only the reported part is cleared and redrawn, so a part reported too small
                // leaves old pixels that the comparison finds.
                canvas.ClipRect(part);
                canvas.Clear(SKColors.Black);
                Renderer.Draw(canvas, 1);
                canvas.Restore();
            }
        }
    }

    /// <summary>
    /// Promises to tell its changes. OwnBox inherits that promise but replaces Draw, and must be
    /// redrawn each frame all the same.
    /// </summary>
    private class StillBox : Graphic
    {
        protected override bool TellsChanges => true;

        public override void Draw(SKCanvas canvas, float width, float height, float alpha) { }
    }

    private sealed class OwnBox : StillBox
    {
        public override void Draw(SKCanvas canvas, float width, float height, float alpha) => canvas.DrawCircle(0, 0, 5, new SKPaint());
    }

    [Fact]
    public void A_sprite_is_drawn_correctly_while_it_rotates_and_changes_colour()
    {
        using var pixels = new SKBitmap(40, 40);
        // White at the top, transparent at the bottom.
        pixels.Erase(SKColors.White, new SKRectI(0, 0, 40, 20));
        var node = Put("half", null, 0, 0, 40, Rgba.Clear);
        var picture = node.Add<SpritePicture>();
        picture.Sprite = Sprite.Of(SKImage.FromBitmap(pixels));
        for (var turn = 0; turn <= 360; turn += 5)
        {
            node.Angle = turn;
            picture.Color = new(1, turn / 360f, 0);
            // The direction in which the sprite's top points after turning, 8 long: at 90 degrees
            // it is (-8, 0). That side must be tinted white and the opposite one empty.
            var up = new Vector2(-MathF.Sin(turn * MathF.PI / 180), MathF.Cos(turn * MathF.PI / 180)) * 8;
            Near(At(up.X, up.Y), 255, turn * 255 / 360, 0);
            Near(At(-up.X, -up.Y), 0, 0, 0);
        }
        node.Scale = new(-1, 1);
        for (var turn = 0; turn <= 90; turn += 5)
        {
            node.Angle = turn;
            At(0, 0);
        }
        // Mirroring x does not move the top, and turning by 90 degrees then brings it to the left.
        // The colour is still the yellow of the last full turn.
        Near(At(-8, 0), 255, 255, 0);
        Near(At(8, 0), 0, 0, 0);
    }

    /// <summary>Hundreds of thin strips, each with a picture as high as it is wide, would take a second per frame.</summary>
    [Fact]
    public void A_covering_sprite_is_cut_at_the_edges_of_its_rectangle()
    {
        using var pixels = new SKBitmap(40, 40);
        pixels.Erase(SKColors.White);
        var strip = Put("strip", null, 0, 0, 40, Rgba.Clear);
        strip.Box.Size = new(200, 10);
        var picture = strip.Add<SpritePicture>();
        (picture.Sprite, picture.Cover) = (Sprite.Of(SKImage.FromBitmap(pixels)), true);
        // To cover the strip, the square picture becomes 200x200, so it reaches the ends but must
        // be cut to a height of 10.
        Near(At(-90, 0), 255, 255, 255);
        Near(At(0, 10), 0, 0, 0);
    }

    /// <summary>Paints red at normal size and green at a higher resolution.</summary>
    private sealed class Fineness : PaintedGraphic
    {
        protected override object Look => typeof(Fineness);
        protected override bool PaintsApart => true;

        protected override void Paint(SKCanvas canvas, float width, float height)
        {
            // Makes painting clearly slower than a frame, so a renderer that waited for the sharp
            // version would show green at once.
            Thread.Sleep(50);
            canvas.Clear(canvas.TotalMatrix.ScaleX > 1 ? SKColors.Lime : SKColors.Red);
        }
    }

    [Fact]
    public void A_zoomed_graphic_becomes_sharp_without_delaying_a_frame()
    {
        var thing = Put("thing", null, 0, 0, 40, Rgba.Clear);
        thing.Add<Fineness>();
        Near(At(0, 0), 255, 0, 0);
        thing.Scale = new(3);
        // Right after zooming, the coarse red bitmap is still shown, only enlarged.
        Near(At(0, 0), 255, 0, 0);

        // Nothing moves any more, but the screen must be drawn again when the sharp bitmap is ready.
        var watch = new ScreenWatch();
        // Takes in the changes caused by the zoom itself, so that a later one can announce the
        // finished bitmap.
        for (var i = 0; i < 20; i++)
        {
            _host.Step();
            watch.Changes(_screen.Width, _screen.Height, 1);
        }
        Assert.True(_host.StepWhileWaiting(() => !watch.Changes(_screen.Width, _screen.Height, 1).IsEmpty));
        Near(At(0, 0), 0, 255, 0);
    }

    [Fact]
    public void A_tiled_picture_is_visible_at_every_zoom()
    {
        using var pixels = new SKBitmap(8, 8);
        pixels.Erase(SKColors.Red);
        var ground = Put("ground", null, 0, 0, 40, Rgba.Clear);
        var tiles = ground.Add<TiledPicture>();
        (tiles.Sprite, tiles.Tile) = (Sprite.Of(SKImage.FromBitmap(pixels)), 20);
        // Goes through 1, 2, 4 and so on up to 32, each time with tiles of a different size on the
        // screen.
        for (var scale = 1; scale <= 32; scale *= 2)
        {
            ground.Scale = new(scale);
            Near(At(0, 0), 255, 0, 0);
        }
    }

    private sealed class Broken : Graphic
    {
        public override void Draw(SKCanvas canvas, float width, float height, float alpha)
        {
            // Leaves a saved state and a clip of one pixel behind when it throws. Unless the
            // renderer undoes both, whatever is drawn next is cut to that pixel.
            canvas.Save();
            canvas.ClipRect(new(0, 0, 1, 1));
            throw new InvalidOperationException("no paint left");
        }
    }

    [Fact]
    public void A_resting_screen_makes_no_garbage()
    {
        for (var i = 0; i < 10; i++)
        {
            var window = Put("window", null, i * 20, i * 20, 100, "#202040");
            window.Add<Mask>().Corner = 20;
            var label = Put("label", window, 0, 0, 100, Rgba.Clear).Add<Label>();
            label.Text = "Word " + i;
            Put("clock", window, 0, 0, 40, Rgba.Clear).Add<Sector>().Arc = 0.3f;
            Put("shape", window, 0, 0, 40, Rgba.Clear).Add<Shape>().Outline = Shape.Polygon(
                new Vector2(0.5f, 0),
                Vector2.One,
                Vector2.UnitY
            );
        }
        using var canvas = new SKCanvas(_screen);
        // The first frames fill the caches and may allocate; only the frames after them are
        // measured.
        for (var i = 0; i < 30; i++)
            Frame();
        var before = GC.GetAllocatedBytesForCurrentThread();
        for (var i = 0; i < 100; i++)
            Frame();
        // At most 200 bytes per frame on average, counted on this thread only.
        Assert.InRange((GC.GetAllocatedBytesForCurrentThread() - before) / 100, 0, 200);

        // Uses one canvas throughout, unlike At, whose new canvas per call would itself count as
        // garbage.
        void Frame()
        {
            _host.Step();
            Renderer.Draw(canvas, 1);
        }
    }
}
