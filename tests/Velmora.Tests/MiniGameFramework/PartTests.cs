/*
 * Drives draggable tiles, swipe areas, buttons and picture pieces through simulated pointers and
 * checks their positions, looks and callbacks. The constructor builds one screen with two places
 * and a tile, and a test adds the component it needs. Finger presses and moves, Lift releases, and
 * both step the host so that the parts can react. Callbacks write short texts to _seen, whose
 * order is then compared. Coordinates have their origin in the middle of the screen with y
 * pointing up, and PointerSystem.ToScreen converts them for the pointers.
 */
using System.Numerics;
using SkiaSharp;

namespace Velmora.Tests;

/// <summary>Tests the shared parts of games with simulated fingers.</summary>
public sealed class PartTests : TestApp
{
    private static readonly Vector2 Home = new(-200, -400),
        Left = new(-100, 300),
        Right = new(150, 300);

    private readonly Node _screen,
        _tile;
    private readonly Node[] _places;
    private readonly List<string> _seen = [];
    /// <summary>
    /// Stands for a game that waits for the player. MayHold and IsOpen read it through lambdas, so
    /// a test can change it in the middle of a drag.
    /// </summary>
    private bool _waits = true;

    public PartTests()
    {
        _screen = new Node("Screen");
        _screen.Box.Size = new(Look.Width, Look.Height);
        _places = [Make("left", Left, 200), Make("right", Right, 200)];
        _tile = Make("tile", Home, 150);
        // The slight tilt lets the tests tell a return home, which restores the angle of 4, from a
        // landing on a place, which sets it to 0.
        _tile.Angle = 4;
    }

    private Node Make(string name, Vector2 place, float size)
    {
        var node = new Node(name, _screen);
        node.Box.Size = new(size);
        node.Box.Place = place;
        node.Add<Box>();
        return node;
    }

    /// <summary>
    /// Makes the tile draggable and logs its callbacks. The right place accepts the tile and the
    /// left one refuses it, so a test picks the outcome by where it drops. Call it once per test,
    /// because it adds a component.
    /// </summary>
    private Draggable Drag()
    {
        var drag = _tile.Add<Draggable>();
        drag.Places.AddRange(_places);
        drag.MayHold = () => _waits;
        drag.Hovers += place => _seen.Add("over " + (place?.Name ?? "none"));
        drag.Accepts = place =>
        {
            _seen.Add("on " + place.Name);
            return place.Name == "right";
        };
        drag.Landed += place => _seen.Add("landed " + place.Name);
        return drag;
    }

    /// <summary>
    /// Presses at the first point and moves through the others with one host step after each, so
    /// the number of points also sets the speed of the movement. The finger stays down until Lift
    /// is called with the same id.
    /// </summary>
    private void Finger(int id, Vector2 from, params Vector2[] way)
    {
        Host.Pointers.PressAt(id, PointerSystem.ToScreen(from));
        Host.Step();
        foreach (var at in way)
        {
            Host.Pointers.MoveTo(id, PointerSystem.ToScreen(at));
            Host.Step();
        }
    }

    private void Lift(int id, Vector2 at)
    {
        Host.Pointers.ReleaseAt(id, PointerSystem.ToScreen(at));
        Host.Step();
    }

    [Fact]
    public void A_dragged_object_stays_on_a_place_that_accepts_it_and_otherwise_returns()
    {
        var drag = Drag();
        Finger(1, Home, Left);
        Assert.True(drag.IsHeld);
        Assert.True(_tile.Get<CanvasLayer>()!.Enabled);
        Lift(1, Left);
        // The hover ends before the place is asked whether it accepts the tile. The left place
        // refuses, so no landing follows.
        Assert.Equal(["over left", "over none", "on left"], _seen);
        Host.StepFor(1);
        Assert.Equal((Home, 4f, Vector2.One), (_tile.Position, _tile.Angle, _tile.Scale));
        Assert.Equal(Left, _places[0].Position);

        _seen.Clear();
        // The middle of the screen belongs to neither place, so the drop goes home without asking
        // Accepts, and the log stays empty.
        Finger(1, Home, Vector2.Zero);
        Lift(1, new(0, 0));
        Host.StepFor(1);
        Assert.Equal((Home, 0), (_tile.Position, _seen.Count));

        // The drop is 40 units beside the centre of the right place. The tile must still end
        // exactly on Right, so landing centres it.
        Finger(1, Home, Left, Right + new Vector2(40, 0));
        Lift(1, Right + new Vector2(40, 0));
        Host.StepFor(1);
        Assert.Equal(["over left", "over right", "over none", "on right", "landed right"], _seen);
        Assert.Equal((Right, 0f, Vector2.One), (_tile.Position, _tile.Angle, _tile.Scale));
        Assert.False(_tile.Get<CanvasLayer>()!.Enabled);
        Assert.Null(_screen.Find("Shade"));

        // When the object is taken off a place, it still returns to its first position.
        Finger(1, Right, new Vector2(0, -100));
        Lift(1, new(0, -100));
        Host.StepFor(1);
        Assert.Equal(Home, _tile.Position);
    }

    /// <summary>The game waits for the object to land. The player can then pick it up only at its new position.</summary>
    [Theory]
    [InlineData(true, true)]
    [InlineData(false, false)]
    public void An_object_touched_in_flight_lands_before_it_can_be_held(bool atItsPlace, bool held)
    {
        // The flight takes 0.3 s. After 0.25 s the tile is almost at its place, and after 0.05 s
        // it is still near home. The touch ends the flight at once in both cases, but only in the
        // first is the finger on the tile after it has landed.
        var drag = Drag();
        drag.PutOn(_places[1], 0.3f);
        Host.StepFor(atItsPlace ? 0.25 : 0.05);
        Finger(1, atItsPlace ? Vector2.Lerp(_tile.Position, Right, 0.5f) : _tile.Position);
        // Only the first two entries are compared, because a tile that is held after landing may
        // add hover entries.
        Assert.Equal(["on right", "landed right"], _seen.Take(2));
        Assert.Equal(held, drag.IsHeld);
        Assert.InRange(Vector2.Distance(Right, _tile.Position), 0, 20);

        // An object that is returning home can be caught in flight.
        Host.Pointers.ReleaseAt(1, default);
        drag.GoHome(0.3f);
        Host.StepFor(0.1);
        var caught = _tile.Position;
        // Another finger is used here. The limit of 40 units shows that the tile is held where it
        // was caught and has not jumped home or back to the place.
        Finger(2, caught);
        Assert.True(drag.IsHeld);
        Assert.InRange(Vector2.Distance(caught, _tile.Position), 0, 40);
    }

    [Theory]
    [InlineData("round ends")]
    [InlineData("hidden")]
    [InlineData("window put away")]
    [InlineData("called back")]
    [InlineData("destroyed")]
    public void A_held_object_returns_home_without_a_drop_if_the_game_continues(string end)
    {
        var drag = Drag();
        Finger(1, Home, Right);
        // Removes the "over right" entry of the drag, so what remains must come from the
        // interruption.
        _seen.Clear();
        switch (end)
        {
            case "round ends":
                // The finger is already down here, so MayHold has to be asked during a drag too
                // and not just when it starts.
                _waits = false;
                break;
            case "hidden":
                _tile.On = false;
                break;
            case "window put away":
                // No host step runs between pausing and resuming, so the pause itself must end the
                // drag.
                Host.SetPaused(true);
                Host.SetPaused(false);
                break;
            case "called back":
                drag.GoHome();
                break;
            default:
                _tile.Destroy();
                break;
        }
        Host.Step();
        // The game waits again before the finger is lifted. If the tile were still held over the
        // right place, the lift would log "on right" and the check below would fail.
        _waits = true;
        Lift(1, Right);
        Host.StepFor(1);
        Assert.Equal(["over none"], _seen);
        Assert.Null(_screen.Find("Shade"));
        // A destroyed tile has no position worth checking, so that case ends with the log and the
        // missing shade.
        if (end != "destroyed")
            Assert.Equal((Home, Vector2.One, false), (_tile.Position, _tile.Scale, drag.IsHeld));
    }

    [Fact]
    public void A_second_finger_or_leaving_the_window_does_not_affect_a_drag()
    {
        Drag();
        Finger(1, Home, Right);
        // The second finger presses on the tile that the first one holds and moves to the left
        // place. The tile must not follow it, so "over left" must not appear.
        Finger(2, Right, Left);
        Lift(2, Left);
        Assert.Equal(["over right"], _seen);
        Host.Pointers.MoveTo(1, PointerSystem.ToScreen(new(4000, 300)));
        Host.Step();
        // The finger is far outside at x = 4000, but the tile's centre stays within 75 units, half
        // its width, of the screen edge.
        Assert.InRange(_tile.Position.X, Right.X, Look.Width / 2 + 75);
        Lift(1, new(4000, 300));
        Host.StepFor(1);
        Assert.Equal(Home, _tile.Position);
    }

    [Fact]
    public void A_touch_without_movement_is_a_tap()
    {
        var drag = Drag();
        drag.Tapped += () => _seen.Add("tapped");
        // A movement of 3 units in both directions still counts as a tap.
        Finger(1, Home, Home + new Vector2(3, 3));
        Lift(1, Home + new Vector2(3, 3));
        Host.StepFor(1);
        Assert.Equal(Home, _tile.Position);
        // PutOn also asks Accepts and raises Landed, so a move made by code leaves the same two
        // entries as a drop by hand.
        drag.PutOn(_places[1]);
        Host.StepFor(1);
        Assert.Equal(["tapped", "on right", "landed right"], _seen);
    }

    /// <summary>
    /// One direction must clearly outweigh the other: 40 against 15 is a swipe to the right, while
    /// 40 against 40 gives neither a swipe nor a tap. The three equal steps check that a longer
    /// drag does not report its direction again.
    /// </summary>
    [Theory]
    [InlineData(-40, 5, "Left")]
    [InlineData(40, -15, "Right")]
    [InlineData(5, 40, "Up")]
    [InlineData(5, -40, "Down")]
    [InlineData(40, 40, "")]
    public void A_drag_gives_at_most_one_swipe_in_one_direction(float x, float y, string way)
    {
        var area = Make("area", default, 700).Add<SwipeArea>();
        area.Swiped += found => _seen.Add(found.ToString());
        area.Tapped += () => _seen.Add("tap");
        var step = new Vector2(x, y);
        Finger(1, default, step, 2 * step, 3 * step);
        Lift(1, 3 * step);
        Assert.Equal(way, string.Join(' ', _seen));
    }

    [Fact]
    public void A_slow_drag_or_a_tap_is_no_swipe()
    {
        var area = Make("area", default, 700).Add<SwipeArea>();
        var offsets = new List<Vector2>();
        area.Moved += offsets.Add;
        area.Swiped += way => _seen.Add(way.ToString());
        area.Tapped += () => _seen.Add("tap");
        // Ten steps of 4 units cover 40 units, the length of a single step in the swipe test
        // above. The lower speed is what keeps this from being a swipe.
        Finger(1, default, [.. Enumerable.Range(1, 10).Select(i => new Vector2(4 * i, 0))]);
        Assert.Equal(40, offsets[^1].X, 3f);
        Lift(1, new(40, 0));
        // Moved reports a zero offset when the finger is lifted, so a listener that shifts
        // something along gets it back to the start.
        Assert.Equal(Vector2.Zero, offsets[^1]);
        Host.Tap(area.Node);
        Assert.Equal(["tap"], _seen);

        // Swipes do not count while the game does not wait for one, or in a direction that is not allowed.
        area.IsOpen = () => _waits;
        (_waits, area.Ways) = (false, SwipeWay.Up);
        // Up is an allowed way, but IsOpen returns false during this movement.
        Finger(1, default, new Vector2(0, 50));
        _waits = true;
        // The area is open now, but the finger goes from (0, 50) to (60, 50), and Right is not
        // among the allowed ways.
        Host.Pointers.MoveTo(1, PointerSystem.ToScreen(new(60, 50)));
        Host.Step();
        Lift(1, new(60, 50));
        Assert.Equal(["tap"], _seen);
    }

    [Fact]
    public void Pressing_a_cloned_button_does_not_press_the_original()
    {
        var slab = _screen.AddButton("One", ButtonKind.Light, 50, 900, 300, 88);
        slab.Clicked += () => _seen.Add("one");
        Host.Step();
        var copy = slab.Node.Clone(_screen).Get<RaisedButton>()!;
        // Moves the copy aside, so the press at its position does not also hit the original.
        copy.Node.Position += new Vector2(350, 0);
        copy.Text = "Two";
        copy.Clicked += () => _seen.Add("two");
        // Compares the faces of both buttons, because a clone that still referred to the
        // original's parts would change the wrong one when pressed.
        var (face, other) = (copy.Node.Find("Face")!.Get<Box>()!, slab.Node.Find("Face")!.Get<Box>()!);
        var (up, rest) = (face.Style, other.Style);
        Finger(1, copy.Node.Position);
        Assert.NotEqual(up, face.Style);
        Assert.Equal(rest, other.Style);
        Lift(1, copy.Node.Position);
        Assert.Equal(("One", up), (slab.Text, face.Style));
        Assert.Equal(["two"], _seen);
    }

    [Fact]
    public void Pieces_form_the_whole_picture_and_react_only_inside_their_outline()
    {
        // The test picture is red on the left and blue on the right, with the border at x = 100,
        // exactly where the two pieces meet. The colour of a pixel therefore tells which half of
        // the picture it came from.
        using var surface = SKSurface.Create(new SKImageInfo(200, 100));
        surface.Canvas.Clear(SKColors.Red);
        surface.Canvas.DrawRect(100, 0, 100, 100, new SKPaint { Color = SKColors.Blue });
        using var image = surface.Snapshot();
        var cutting = CutPicture.Cut(
            Sprite.Of(image),
            new(200, 100),
            [
                new(new JigsawOutline(0, 1, 0, 0).Path(100, 100), SKRect.Create(0, 0, 100, 100)),
                new(new JigsawOutline(0, 0, 0, -1).Path(100, 100), SKRect.Create(100, 0, 100, 100)),
            ]
        );
        // Cutting finishes asynchronously. Each turn steps the host and then sleeps briefly, so
        // the work can go on whether it needs the app or another thread. The result is fetched
        // only after completion.
        while (!cutting.IsCompleted)
        {
            Host.Step();
            Thread.Sleep(1);
        }
        var board = new Node("board", _screen);
        board.Box.Size = new(200, 100);
        var pieces = cutting
            .GetAwaiter()
            .GetResult()
            .Select(
                (cut, i) =>
                {
                    var piece = board.Put($"{i}", i * 100, 0, 100, 100).Add<PicturePiece>();
                    piece.Piece = cut;
                    return piece;
                }
            )
            .ToArray();

        using var seen = SKBitmap.FromImage(Picture.Of(board, 200, 100));
        Assert.Equal((SKColors.Red, SKColors.Blue), (seen.GetPixel(40, 50), seen.GetPixel(160, 50)));
        // The knob of the left piece contains a part of the right half.
        pieces[1].Node.On = false;
        // With the right piece hidden, x = 112 lies 12 units beyond the left piece's cell. At half
        // height the knob shows blue there, and at y = 10 there is no knob, so the pixel is
        // transparent.
        using var alone = SKBitmap.FromImage(Picture.Of(board, 200, 100));
        Assert.Equal((SKColors.Blue, 0), (alone.GetPixel(112, 50), (int)alone.GetPixel(112, 10).Alpha));
        // Contains takes points relative to the middle of the piece. The left piece ends at x = 50
        // apart from its knob, so (62, 0) is inside the knob and (62, 40) is beside it.
        Assert.Equal((true, false), (pieces[0].Contains(new(62, 0)), pieces[0].Contains(new(62, 40))));
        // This is the same spot of the picture seen from the right piece: 150 - 38 = 112, as 50 +
        // 62 = 112 on the left. Only the piece with the knob may react there.
        Assert.False(pieces[1].Contains(new(-38, 0)));
    }
}
