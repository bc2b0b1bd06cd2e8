/*
 * Checks single components of the UI toolkit: sizes and scaling, typed texts and links, swipes and
 * drags, charts, tiles and motions. Add puts a component on a node of its own below _screen, and
 * the test then steps the AppHost, or sends it keys and fingers, and reads the state of the nodes.
 * Time advances only through these steps, so the expected values can be worked out from the
 * seconds passed.
 */
using System.Numerics;

namespace Velmora.Tests;

public sealed class ToolkitTests : IDisposable
{
    private readonly AppHost _host = new();
    private readonly Node _screen = new("Screen");

    public ToolkitTests() => _screen.Box.Size = new(Look.Width, Look.Height);

    public void Dispose() => _host.Dispose();

    /// <summary>
    /// The node has its size and parent before the component is added, so a component that measures
    /// on arrival finds the final values.
    /// </summary>
    private T Add<T>(T component, float width = 100, float height = 100, Node? under = null)
        where T : Component
    {
        var node = new Node(typeof(T).Name, under ?? _screen);
        node.Box.Size = new(width, height);
        node.Add(component);
        return component;
    }

    /// <summary>
    /// Compares positions with a tolerance because they come from float arithmetic.
    /// </summary>
    private static void Near(Vector2 expected, Vector2 actual, float tolerance = 0.01f) =>
        Assert.True(Vector2.Distance(expected, actual) <= tolerance, $"{actual} is not {expected}");

    [Fact]
    public void A_message_field_grows_with_its_text_until_Enter_submits_it()
    {
        var field = _screen.PutLow("Bar", 122).AddMessageInput(100, 400, _ => { });
        // The field does not clear itself on Enter. This handler does, and the height must follow
        // the empty text.
        field.Submitted += _ => field.Text = "";
        _host.Tap(field.Node);
        // The text adds up over the calls, to 1, 16, 76 and 136 words.
        float Type(int words)
        {
            _host.Type(string.Concat(Enumerable.Repeat("word ", words)));
            return field.Node.Box.Size.Y;
        }
        Assert.Equal(72, Type(1));
        var three = Type(15);
        Assert.InRange(three, 110, 180);
        var most = Type(60);
        Assert.InRange(most, three + 1, 220);
        // 60 further words no longer change the height, so the field has reached its maximum.
        Assert.Equal(most, Type(60));
        _host.Press(Key.Enter);
        Assert.Equal(("", 72), (field.Text, field.Node.Box.Size.Y));
    }

    // ---- sizes

    [Theory]
    [InlineData(900, 1200, false, 0.75f)]
    [InlineData(900, 1600, false, 1)]
    [InlineData(900, 1950, false, 1)]
    [InlineData(900, 1950, true, 1.21875f)]
    public void A_popup_scales_with_the_aspect_ratio_of_the_screen_and_keeps_its_margin(float width, float height, bool grows, float scale)
    {
        var reference = Add(new LayoutElement(), width, height).Node;
        var room = Add(new LayoutElement(), 1000, 1000).Node;
        var popup = Add(
            new PopupScaler
            {
                ReferenceRect = reference,
                UseMaxAspectRatio = grows,
                HorizontalMargin = 100,
            },
            under: room
        );
        // The scale is the height divided by 16/9 of the width: 1200 / 1600 = 0.75 and 1950 / 1600
        // = 1.21875. Values above 1 are cut to 1 unless UseMaxAspectRatio is set.
        Near(new(scale), popup.Node.Scale);
        // The room is 1000 wide and the margin takes 100 of it. The size is divided by the scale
        // so that 900 remain on the screen, for example 1200 × 0.75.
        Near(new(900 / scale, 100), popup.Node.Box.Size);
    }

    [Theory]
    [InlineData(ScaleToFitInParent.AspectMode.FitInParent, 200, 100, 2)]
    [InlineData(ScaleToFitInParent.AspectMode.EnvelopeParent, 200, 100, 4)]
    [InlineData(ScaleToFitInParent.AspectMode.FitInParent, 0, 0, 1)]
    public void A_node_is_scaled_to_its_parent_also_when_the_parent_grows(
        ScaleToFitInParent.AspectMode mode,
        float width,
        float height,
        float scale
    )
    {
        var frame = Add(new LayoutElement(), 400, 400).Node;
        var picture = Add(new ScaleToFitInParent { Mode = mode, Alignment = Corner.LowerRight }, width, height, frame).Node;
        // The parent allows 400 / 200 = 2 by width and 400 / 100 = 4 by height. Fitting takes the
        // smaller factor and enveloping the larger one. A node without a size starts at 1.
        Near(new(scale), picture.Scale);
        // The y axis points up, so the lower right corner is (1, 0).
        Near(new(1, 0), picture.Box.AnchorMin);
        frame.Box.Size = new(800, 800);
        // The larger parent is noticed in the next step, not when its size is set.
        _host.Step();
        Near(new(scale * 2), picture.Scale);
    }

    [Fact]
    public void A_header_scrolls_with_its_list_and_stops_at_the_edge()
    {
        var window = Add(new LayoutElement(), 400, 600).Node;
        var place = Add(new LayoutElement(), 400, 80, window).Node;
        var ground = new OpacityGroup();
        var header = Add(
            new StickyHeader
            {
                ReferenceRect = place,
                ContainmentRect = window,
                TopFadeTarget = ground,
            },
            under: window
        );
        header.Node.Add(ground);
        // The y of a header of height 80 whose upper edge touches that of the window, which is 600
        // high and has its origin in the middle.
        const float top = 300 - 40;
        // The values are the distance of the place below the top, the distance expected for the
        // header, and the opacity of its ground. At -300 the place has scrolled out above and the
        // header stays at the top. At 900 it stops at 600 - 80 = 520, the lower edge.
        foreach (var (below, at, alpha) in new[] { (100f, 100f, 0f), (25, 25, 0.5f), (0, 0, 1), (-300, 0, 1), (900, 520, 0) })
        {
            place.Position = new(0, top - below);
            _host.Step();
            Near(new(0, top - at), header.Node.Position);
            Assert.Equal(alpha, ground.Alpha, 0.01f);
            // A ground that is half faded still lets taps through to the list.
            Assert.Equal(alpha > 0.75f, ground.BlocksHits);
        }
    }

    // ---- words

    [Theory]
    [InlineData("Hello. World!", new[] { 6 })]
    [InlineData("Wait... what?", new int[0])]
    [InlineData("Oh? Yes! No", new[] { 3, 8 })]
    public void A_typed_text_pauses_after_sentences(string text, int[] stops) => Assert.Equal(stops, TextAnimator.Stops(text));

    [Fact]
    public void A_text_is_typed_in_its_time_and_again_when_it_changes()
    {
        var label = Add(new Label { Text = "Hello. World!" }, 600);
        label.Node.Add<TextAnimator>();
        // After 0.65 seconds the text rests behind "Hello.", its stop at 6 characters. After 0.9
        // seconds it is within the second sentence, and after 1.1 seconds all 13 characters are
        // visible.
        _host.StepFor(0.4 + 0.15 + 0.1);
        Assert.Equal(6, label.VisibleChars);
        _host.StepFor(0.15 + 0.1);
        Assert.InRange(label.VisibleChars, 8, 12);
        _host.StepFor(0.2);
        Assert.Equal(13, label.VisibleChars);
        label.Text = "Bye";
        _host.Step();
        Assert.Equal(0, label.VisibleChars);
    }

    [Fact]
    public void A_partly_revealed_text_keeps_its_size_and_ignores_hidden_tags()
    {
        var pieces = TextFX.Pieces("<b>Hi</b> there");
        // Eight characters and two tags, each of them one piece.
        Assert.Equal(10, pieces.Count);
        // The first two pieces are "<b>" and "H". The rest follows a tag that makes it
        // transparent, so it still takes up its room, and the closing tag in it is dropped.
        Assert.Equal("<b>H<alpha=#00>i there", TextFX.Covered(pieces, 2));

        // With Rich off the "<" is plain text. The effect needs tags of its own, so it has to
        // escape this one.
        var label = Add(new Label { Text = "1 < 2", Rich = false }, 600);
        label.Node.Add<TextFX>();
        _host.StepFor(1);
        Assert.Contains(TextFX.HideText, label.Text);
        // Hiding and showing the node in the middle of the effect must not leave the hiding tag in
        // the text for good.
        label.Node.On = false;
        label.Node.On = true;
        _host.StepFor(2);
        // The end state is the escaped text, not the one that was assigned.
        Assert.Equal(Label.Literal("1 < 2"), label.Text);
    }

    [Fact]
    public void A_tapped_link_opens_but_the_text_beside_it_does_not()
    {
        var opened = new List<string>();
        // The links get an opener that only records the address, so no browser starts.
        using var scope = new Scope(
            null,
            bindings =>
                bindings.Instance<ILinks>(
                    new Links(open: address =>
                    {
                        opened.Add(address);
                        return true;
                    })
                )
        );
        var label = Add(
            new Label
            {
                Text = "<link=https://fair.example/a>Rules</link> and more words",
                Rich = true,
                Wrap = false,
            },
            700,
            60
        );
        // Added through the scope, which provides the component with the ILinks bound above.
        scope.Add<TextLink>(label.Node);
        // Distances from the left edge of the label: 20 lies on the word "Rules" and 250 on the
        // words behind the link.
        foreach (var x in new[] { 20f, 250 })
        {
            var finger = PointerSystem.ToScreen(label.Node.ToWorld(new(label.Node.Box.Area.X + x, 0)));
            _host.Pointers.PressAt(0, finger);
            // The press gets a step of its own, so that it is handled before the finger is lifted.
            _host.Step();
            _host.Pointers.ReleaseAt(0, finger);
            _host.Step();
        }
        Assert.Equal(["https://fair.example/a"], opened);
    }

    // ---- fingers

    [Theory]
    [InlineData(-600, 20, false, MoveDirection.Left)]
    [InlineData(600, 20, false, MoveDirection.Right)]
    [InlineData(20, -600, true, MoveDirection.Down)]
    [InlineData(20, 600, false, null)]
    [InlineData(-120, 0, false, null)]
    public void A_fast_drag_is_one_swipe(float x, float y, bool vertical, MoveDirection? expected)
    {
        var swipes = new List<MoveDirection>();
        var area = Add(new TapArea(), 700, 1400);
        var handler = new SwipeHandler { AllowVertical = vertical };
        handler.OnSwipe += swipes.Add;
        area.Node.Add(handler);
        // The drag is centred on the area and passes through its middle, so that both ends stay
        // inside.
        _host.Drag(-new Vector2(x, y) / 2, new Vector2(x, y) / 2);
        // Null stands for no swipe: a vertical drag without AllowVertical, or one of only 120
        // units. A list with one entry also proves that a long drag is not reported repeatedly.
        Assert.Equal(expected is { } way ? [way] : [], swipes);
    }

    [Fact]
    public void A_drag_is_passed_to_one_target_by_its_initial_direction()
    {
        // The listeners sit on the screen and not on the dragged area, so they hear of a drag only
        // through the delegator.
        var (across, down) = (new Listener(), new Listener());
        var area = Add(new TapArea(), 700, 700);
        _screen.Add(across);
        _screen.Add(down);
        area.Node.Add(new DragDelegator { HorizontalTarget = across, VerticalTarget = down });
        // Mostly sideways, so it belongs to the horizontal target. The next drag is mostly upwards
        // and belongs to the other one.
        _host.Drag(default, new(200, 60));
        _host.Drag(default, new(60, 200));
        Assert.Equal((1, 1, 1, 1), (across.Begun, across.Ended, down.Begun, down.Ended));

        // With a TapArea as the vertical target the delegator switches itself off when it is
        // added.
        Assert.False(Add(new DragDelegator { HorizontalTarget = across, VerticalTarget = area }).Enabled);
    }

    /// <summary>
    /// Counts the starts and ends of drags, so that a drag passed on twice or to both targets is
    /// noticed.
    /// </summary>
    private sealed class Listener : Component, IBeginDrag, IDrag, IEndDrag
    {
        public int Begun,
            Ended;

        public void OnBeginDrag(PointerEvent e) => Begun++;

        public void OnDrag(PointerEvent e) { }

        public void OnEndDrag(PointerEvent e) => Ended++;
    }

    // ---- charts and pictures

    [Fact]
    public void Slices_are_in_order_and_a_chart_without_values_is_empty()
    {
        var chart = Add(new PieChartWidget(), 400, 400);
        chart.Init([new("A", Look.Gold, 30), new("B", Look.Mint, 70)]);
        var slices = chart.Node.FindChildren<Sector>();
        // Slices are fractions of the circle with a gap of 0.01 at both ends. The first covers 0
        // to 0.3 and starts at 0.01, the second starts at 0.3 + 0.01.
        Assert.Equal([0.01f, 0.31f], slices.Select(slice => MathF.Round(slice.From, 4)));
        // The gaps are taken off the share: 0.3 - 0.02 and 0.7 - 0.02.
        Assert.Equal([0.28f, 0.68f], slices.Select(slice => MathF.Round(slice.Arc, 4)));
        Assert.Equal(["30", "A", "70", "B"], chart.Node.FindChildren<Label>().Select(label => label.Text));

        // The sum is 0 here, so there are no shares to compute, and the slices of the first call
        // must go.
        chart.Init([new("A", Look.Gold, 0), new("B", Look.Mint, 0)]);
        _host.Step();
        Assert.Empty(chart.Node.Children);
    }

    [Fact]
    public void Tiles_keep_their_size_or_fill_the_height_without_a_rest()
    {
        using var image = SkiaSharp.SKImage.Create(new(100, 100));
        var picture = Add(new TexturePicture { Image = image }, 300, 205);
        var tiler = new RawImageTiler { CenterX = true };
        picture.Node.Add(tiler);
        // A tile of 100 pixels covers 10 units, so 300 × 205 units hold 30 × 20.5 tiles. CenterX
        // moves the window left by half of its 30 tiles.
        Assert.Equal(new Area(-15, 0, 30, 20.5f), picture.Window);
        tiler.ForceFitHeight = true;
        tiler.UpdateRawImage();
        // The height is cut to 20 whole tiles, each now 205 / 20 = 10.25 units high. The tiles
        // stay square, so 300 / 10.25 = 29.27 of them fit into the width.
        Assert.Equal(
            (20, 300 * (20 * 100 / 205f) / 100),
            (picture.Window.Height, picture.Window.Width),
            (a, b) => a.Item1 == b.Item1 && MathF.Abs(a.Item2 - b.Item2) < 0.01f
        );
    }

    // ---- motions

    [Fact]
    public void Widgets_appear_one_after_another_each_time_they_are_shown()
    {
        var widgets = Enumerable.Range(0, 3).Select(_ => Add(new LayoutElement()).Node).ToList();
        var reveal = Add(new WidgetReveal { widgets = widgets });
        // The second round proves that hiding and showing starts the motion again from the
        // beginning.
        for (var round = 0; round < 2; round++)
        {
            _host.StepFor(0.35);
            // At 0.35 seconds the first widget is nearly complete, the second has begun and the
            // third still waits.
            Assert.True(widgets[0].Scale.X > 0.9f && widgets[1].Scale.X > 0 && widgets[2].Scale.X == 0);
            reveal.Node.On = false;
            reveal.Node.On = true;
        }
        _host.StepFor(1);
        Assert.All(widgets, widget => Near(Vector2.One, widget.Scale));
    }

    [Fact]
    public void A_change_within_a_page_looks_like_a_slide_between_pages()
    {
        var page = Add(new LayoutElement(), 400, 300).Node;
        var content = page.Fill("Content");
        var pages = FakeTransitioner.On(page, content);
        var built = 0;
        pages.DoTransition(() => built++);
        // The change is not made during the call, because the old look must first be captured as a
        // picture.
        Assert.Equal(0, built);
        _host.Step();
        var old = page.FindChild<TexturePicture>()!;
        // The new content starts one page width to the right, at 400, while the picture of the old
        // content covers the page.
        Assert.Equal((1, 400), (built, content.Box.Place.X));
        Assert.NotNull(old.Image);
        _host.StepFor(0.4);
        Assert.Equal((0, false), (content.Box.Place.X, old.Node.On));
        // The captured picture is let go after the slide and does not stay in memory with the
        // hidden node.
        Assert.Null(old.Image);
    }

    [Theory]
    [InlineData(true, 2)]
    [InlineData(false, 4)]
    public void A_flipbook_shows_the_right_sprite_with_and_without_a_loop(bool loop, int shown)
    {
        var frames = Enumerable
            .Range(0, 5)
            .Select(_ =>
            {
                using var image = SkiaSharp.SKImage.Create(new(4, 4));
                return Sprite.Of(image);
            })
            .ToList();
        var picture = Add(new SpritePicture());
        picture.Node.Add(new FlipbookAnimation { Frames = frames, Loop = loop });
        // At 12 frames a second this is the middle of frame 7, counted from 0. A loop shows 7 - 5
        // = 2, and without a loop the last frame, 4, remains.
        _host.StepFor(7.5 / 12);
        Assert.Same(frames[shown], picture.Sprite);
    }

    [Fact]
    public void Particles_appear_at_their_rate_and_disappear_with_the_widget()
    {
        var particles = Add(new ParticleWidget { particleLife = 1 });
        _host.StepFor(3);
        var emitter = particles.Node.FindChild<Emitter>()!;
        Assert.InRange(emitter.Count, 3, 9);
        particles.running = false;
        // Slightly longer than the life of one second, so even the youngest particle has vanished.
        _host.StepFor(1.1);
        Assert.Equal(0, emitter.Count);
    }

    [Fact]
    public void A_hidden_fireball_leaves_no_running_animation()
    {
        var ball = Add(new LayoutElement()).Node;
        // The flame is switched off because it serves only as the pattern for the trail.
        var (flames, flame) = (ball.Fill("Flames"), new Node("Flame", ball) { On = false });
        ball.Add(
            new FireBallAnimations
            {
                MainShape = ball,
                FirstCircle = ball.Fill("Glow"),
                TrailShape = flame,
                TrailParticlesParent = flames,
            }
        );
        _host.StepFor(0.4);
        Assert.NotEmpty(flames.Children);
        ball.On = false;
        // The flames are removed in the steps after the ball is hidden, not at once.
        _host.Step(2);
        Assert.Empty(flames.Children);
        // A tween that outlives the hidden widget would go on changing a node that nobody sees.
        Assert.False(Tweens.Any(ball.Find("Glow")!));
    }

    [Fact]
    public void A_moving_node_never_leaves_its_parent()
    {
        var meadow = Add(new LayoutElement(), 1000, 600).Node;
        var sheep = Add(new MovementInsideParent(), 200, 200, meadow).Node;
        // Both start at the opposite extreme, so the first position replaces them.
        var (least, most) = (new Vector2(float.MaxValue), new Vector2(float.MinValue));
        for (var i = 0; i < 300; i++)
        {
            _host.Step();
            (least, most) = (Vector2.Min(least, sheep.Position), Vector2.Max(most, sheep.Position));
        }
        // The middle of the sheep must stay half its size away from the edges: 500 - 100 = 400
        // sideways and 300 - 100 = 200 in height.
        Assert.True(least is { X: >= -400, Y: >= -200 } && most is { X: <= 400, Y: <= 200 });
        // A sheep that stands still would pass the check above, so it must also have crossed most
        // of the 800 × 400 units open to it.
        Assert.True(most.X - least.X > 700 && most.Y - least.Y > 350);
    }

    [Fact]
    public void A_drawing_that_replaces_a_player_does_not_show_the_photo()
    {
        using var photo = SkiaSharp.SKImage.Create(new(100, 100));
        var player = Substitute.For<IPlayer>();
        // The arguments are placeholders, since the answer holds for whatever size is asked for.
        player.GetProfilePicture(default!, default).ReturnsForAnyArgs(photo);
        var face = Avatar.On(Add(new LayoutElement()).Node, "avatars/default-player");
        face.Show(player);
        Assert.Same(photo, face.Node.FindChild<TexturePicture>()!.Image);
        // A picture set by name takes precedence over the player shown before, whose photo is
        // removed.
        face.Picture = "appicon";
        Assert.Null(face.Node.FindChild<TexturePicture>()!.Image);
    }
}
