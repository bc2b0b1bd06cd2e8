/*
 * Runs the physics, cameras, trails and particles of a small world inside a simulated app. The
 * constructor hangs a world node with a WorldRoot under a window node; Put, Ball and Walls fill it
 * with bodies, and the tests step the host and check places, velocities, events and queries. A
 * host step is 1/60 s, while a pushed force acts for 0.02 s, so frames and physics steps do not
 * coincide. Every test gets its own host and world, which Dispose ends.
 */
using System.Numerics;

namespace Engine.Tests;

public sealed class WorldTests : IDisposable
{
    private readonly AppHost _host = new();
    private readonly WorldRoot _root;
    private readonly Node _world;

    public WorldTests()
    {
        var window = new Node("Window");
        window.Box.Size = new(Renderer.Width, Renderer.Height);
        // The window stays outside the WorldRoot, so a test can put interface nodes there, beside
        // the world.
        _world = new Node("World", window);
        _root = _world.Add<WorldRoot>();
    }

    public void Dispose() => _host.Dispose();

    /// <summary>
    /// Builds a node with a body and a collider of the same size. Bounce 1 and friction 0 make
    /// things rebound without loss, so a test about resting or sliding has to set Bounce to 0
    /// itself.
    /// </summary>
    private Body Put(
        BodyKind kind,
        Vector2 place,
        Vector2 size,
        ColliderForm form = ColliderForm.Box,
        bool trigger = false,
        string name = "Thing"
    )
    {
        var node = new Node(name, _world) { Position = place };
        node.Box.Size = size;
        var body = node.Add<Body>();
        body.Kind = kind;
        var collider = node.Add<Collider>();
        (collider.Form, collider.Trigger, collider.Bounce, collider.Friction) = (form, trigger, 1, 0);
        return body;
    }

    private Body Ball(Vector2 place, Vector2 velocity, float radius = 20)
    {
        var ball = Put(BodyKind.Free, place, new(2 * radius), ColliderForm.Circle, name: "Ball");
        (ball.Upright, ball.Velocity) = (true, velocity);
        return ball;
    }

    /// <summary>
    /// Closes a square whose inner faces lie at half. For 300 the centres are at 320 and the walls
    /// 40 thick, so the faces are at 300; the length of 680 reaches 340 both ways and covers the
    /// corners.
    /// </summary>
    private void Walls(float half)
    {
        foreach (var side in (ReadOnlySpan<int>)[-1, 1])
        {
            Put(BodyKind.Still, new(side * (half + 20), 0), new(40, 2 * half + 80), name: "Wall");
            Put(BodyKind.Still, new(0, side * (half + 20)), new(2 * half + 80, 40), name: "Wall");
        }
    }

    /// <summary>
    /// A curve of separate lines. A body that slides along it is never stopped between two of them and touches it almost all
    /// the time.
    /// </summary>
    [Theory]
    [InlineData(ColliderForm.Circle)]
    [InlineData(ColliderForm.Capsule)]
    public void Consecutive_lines_do_not_stop_what_slides_along_them(ColliderForm form)
    {
        const float radius = 1000;
        // Six pieces of eight segments make half a circle of 48. Each piece takes nine points, so
        // that its last point is the first of the next: piece 0 covers 0 to 8, piece 1 covers 8 to
        // 16.
        for (var piece = 0; piece < 6; piece++)
        {
            var line = new Node("Line", _world);
            line.Box.Size = new(2 * radius, 2 * radius);
            var collider = line.Add<Collider>();
            (collider.Form, collider.Friction) = (ColliderForm.Line, 0);
            // Outline points are fractions of the node's box, with 0.5 as its middle. In a box
            // 2000 wide, half a cosine around 0.5 gives an arc of radius 1000 around the world's
            // origin.
            collider.Outline =
            [
                .. Enumerable
                    .Range(piece * 8, 9)
                    .Select(i => i * MathF.PI / 48)
                    .Select(angle => new Vector2(0.5f) + new Vector2(MathF.Cos(angle), MathF.Sin(angle)) / 2),
            ];
        }
        var car = Put(BodyKind.Free, new(radius - 45, 20), new(60, 90), form);
        car.Node.Get<Collider>()!.Bounce = 0;
        car.Velocity = new(0, 900);
        var hits = 0;
        car.Hit += _ => hits++;
        // The way to x = -500 is a third of a circle, roughly 2000 units or 2.2 s at 900. The
        // limit of 600 steps ends the loop for a car that got stuck, and the check after the loop
        // then fails.
        for (var step = 0; step < 600 && car.Place.X > -radius / 2; step++)
        {
            // Steer the car along the curve, as a driver does.
            car.Spin = 0;
            car.Node.Angle = MathF.Atan2(car.Place.Y, car.Place.X) * 180 / MathF.PI;
            _host.Step();
            // Catching on a joint between two lines would show here as a sudden loss of speed.
            Assert.InRange(car.Velocity.Length(), 700, 901);
            Assert.InRange(car.Place.Length(), 900, radius - 25);
        }
        Assert.True(car.Place.X <= -radius / 2);
        // Few hits mean lasting contact: a car that hopped along the curve would report a new hit
        // at each landing.
        Assert.InRange(hits, 3, 30);
    }

    [Fact]
    public void Resting_on_a_moving_floor_counts_as_one_hit()
    {
        var floor = Put(BodyKind.Still, new(0, -100), new(600, 40));
        floor.Node.Get<Collider>()!.Bounce = 0;
        // The box's lower edge is at -75 and the floor's top at -80, so it falls 5 units and lands
        // once.
        var box = Put(BodyKind.Free, new(0, -55), new(40, 40));
        (box.Node.Get<Collider>()!.Bounce, box.Upright, box.GravityScale) = (0, true, 40);
        var (hits, left) = (0, 0);
        box.Hit += _ => hits++;
        box.Left += _ => left++;
        for (var frame = 0; frame < 180; frame++)
        {
            // Only the size of the floor changes.
            floor.Node.Box.Width = 600 + frame;
            _host.Step();
        }
        Assert.Equal((1, 0), (hits, left));
        // Throwing the box upwards ends the contact, which shows that Left does work and was not
        // merely silent before.
        box.Velocity = new(0, 500);
        _host.StepFor(0.2);
        Assert.Equal((1, 1), (hits, left));
    }

    [Fact]
    public void A_ball_keeps_its_speed_for_a_minute_between_four_walls()
    {
        Walls(300);
        // The speed is √(412² + 566²), about 700. With radius 20 the centre can reach 280, and the
        // checks below allow 5 more.
        var ball = Ball(new(13, 40), new(412, 566));
        for (var i = 0; i < 3600; i++)
        {
            _host.Step();
            Assert.InRange(ball.Velocity.Length(), 699, 701);
            Assert.InRange(ball.Place.X, -285, 285);
            Assert.InRange(ball.Place.Y, -285, 285);
        }
    }

    [Theory]
    [InlineData(60)]
    [InlineData(4)]
    public void A_ball_at_a_flat_angle_bounces_off_a_wall(float sideways)
    {
        Walls(300);
        // The ball's edge is at 299, one unit from the wall, so even at 4 units per second it
        // arrives after 0.25 s. In 0.9 s it rises 450 units to 200, short of the upper wall, so
        // the vertical speed must stay as it was.
        var ball = Ball(new(279, -250), new(sideways, 500));
        _host.StepFor(0.9);
        Assert.Equal(-sideways, ball.Velocity.X, 0.1f);
        Assert.Equal(500, Math.Abs(ball.Velocity.Y), 0.1f);
    }

    [Theory]
    [InlineData(700)]
    [InlineData(4500)]
    public void A_thin_wall_stops_fast_balls(float speed)
    {
        Put(BodyKind.Still, new(0, 0), new(800, 4));
        // At 4500 a ball covers 90 units in 0.02 s, more than its own 40 and the wall's 4
        // together, so testing end positions alone could miss the wall. The steps of 7.3 give the
        // balls different distances to it, and the spacing of 70 keeps them apart.
        var balls = Enumerable.Range(0, 10).Select(i => Ball(new(-350 + i * 70, -100 - i * 7.3f), new(0, speed))).ToList();
        _host.StepFor(0.4);
        Assert.All(balls, ball => Assert.True(ball.Place.Y < 0 && ball.Velocity.Y < 0, $"at {ball.Place}, {ball.Velocity}"));
    }

    /// <summary>The edges between the boxes must not act as corners, or players could not predict the ball.</summary>
    [Fact]
    public void A_row_of_boxes_reflects_a_ball_like_one_wall()
    {
        // 25 boxes, 50 wide, stand side by side with their lower faces at y = 0.
        for (var i = -12; i <= 12; i++)
            Put(BodyKind.Still, new(i * 50, 25), new(50, 50));
        for (var i = 0; i < 200; i++)
        {
            var angle = (20 + i % 14 * 10) * MathF.PI / 180;
            var way = new Vector2(MathF.Cos(angle), MathF.Sin(angle)) * 700;
            // Angles run from 20 to 150 degrees. Each ball starts a quarter of a second before its
            // centre would reach y = 0, at an x that shifts by 0.5 per round; over 200 rounds this
            // sweeps two box widths and so the joints too.
            var ball = Ball(new Vector2(i * 0.5f, 0) - way * 0.25f, way);
            _host.StepUntil(() => ball.Velocity.Y < 0, 1);
            Assert.Equal(way.X, ball.Velocity.X, 1f);
            Assert.Equal(-way.Y, ball.Velocity.Y, 1f);
            // Removed at once, so that the next ball does not meet this one.
            ball.Node.DestroyNow();
        }
    }

    [Fact]
    public void Movement_is_interpolated_between_steps()
    {
        var ball = Ball(new(-350, 0), new(60, 0));
        _host.Step(5);
        var last = ball.Node.Position.X;
        for (var i = 0; i < 300; i++)
        {
            _host.Step();
            // 60 units per second are 1 unit per host step. A physics step of 0.02 s moves the
            // ball 1.2 units, so without interpolation the node would advance unevenly from frame
            // to frame.
            Assert.Equal(1, ball.Node.Position.X - last, 0.01f);
            last = ball.Node.Position.X;
        }
    }

    [Fact]
    public void Both_sides_are_told_of_a_hit_after_the_bounce()
    {
        var wall = Put(BodyKind.Still, new(0, 100), new(200, 40), name: "Wall");
        var ball = Ball(new(0, 0), new(0, 500));
        var told = new List<string>();
        ball.Hit += m => told.Add($"{m.Other.Node.Name} {m.Normal.Y} {ball.Velocity.Y:0}");
        wall.Hit += m => told.Add($"{m.Other.Node.Name} {m.Normal.Y}");
        ball.Left += m => told.Add($"left {m.Other.Node.Name}");
        _host.StepFor(0.5);
        // The normal points from the other body towards the one being told: up for the wall, down
        // for the ball below it. The velocity of -500 shows that the bounce is already done when
        // the ball hears of it.
        Assert.Equal(["Ball 1", "Wall -1 -500", "left Wall"], told);
    }

    [Fact]
    public void Triggers_report_bodies_moved_in_any_way()
    {
        var told = new List<string>();
        var area = Put(BodyKind.Still, new(0, 0), new(100, 100), trigger: true);
        area.Entered += m => told.Add(m.Other.Node.Name);
        // One body is moved by a tween on its node, the other by its velocity, and the second is
        // itself a trigger. The area must report both; the names are sorted because their order of
        // arrival is not part of the check.
        var tweened = Put(BodyKind.Still, new(300, 0), new(40, 40), name: "tweened");
        tweened.Node.MoveTo(new(0, 0), 0.3f);
        var trigger = Put(BodyKind.Driven, new(-300, 0), new(40, 40), trigger: true, name: "trigger");
        trigger.Velocity = new(1000, 0);
        _host.StepFor(0.35);
        Assert.Equal(["trigger", "tweened"], told.Order());

        // A collider that is disabled and enabled inside the trigger enters it again.
        var collider = tweened.Node.Get<Collider>()!;
        collider.Enabled = false;
        // These steps let the physics run without the collider, so that its return counts as a new
        // entry.
        _host.Step(3);
        collider.Enabled = true;
        _host.Step(3);
        Assert.Equal(2, told.Count(name => name == "tweened"));
    }

    [Fact]
    public void Thousands_of_overlapping_triggers_do_not_slow_the_game()
    {
        // The triggers share one place, from x = 230 to 370, and overlap one another as well as
        // the car. The car's front starts at 50, and in one second at 1000 it enters and leaves
        // them all.
        for (var i = 0; i < 2000; i++)
            Put(BodyKind.Still, new(300, 0), new(140, 140), trigger: true);
        var car = Put(BodyKind.Free, new(0, 0), new(100, 100));
        var met = 0;
        car.Entered += _ => met++;
        // Takes the first step before the clock is read, so that the cost of adding 2000 bodies is
        // not measured.
        _host.Step();
        var before = Environment.CpuUsage.TotalTime;
        car.Velocity = new(1000, 0);
        _host.StepFor(1);
        Assert.Equal(2000, met);
        // This once took over a minute. Measured in processor time, because the machine may be busy.
        Assert.InRange((Environment.CpuUsage.TotalTime - before).TotalSeconds, 0, 5);
    }

    [Fact]
    public void A_pair_that_ignores_each_other_passes_until_one_is_switched_off()
    {
        var wall = Put(BodyKind.Still, new(0, 100), new(400, 40)).Node.Get<Collider>()!;
        var ball = Ball(new(0, 0), new(0, 500));
        var hits = 0;
        ball.Hit += _ => hits++;
        _root.Physics.Ignore(wall, ball.Node.Get<Collider>()!);
        _host.StepFor(0.5);
        // The ball has flown 250 units, straight through the wall that spans 80 to 120.
        Assert.True(ball.Place.Y > 200 && hits == 0);

        // Switching the node off and on ends the ignoring. On its way back down the ball then
        // bounces off the wall's upper face and stays above 100.
        ball.Node.On = false;
        ball.Node.On = true;
        ball.Velocity = new(0, -500);
        _host.StepFor(0.5);
        Assert.True(ball.Place.Y > 100 && hits == 1);
    }

    [Fact]
    public void Ignoring_a_touched_collider_raises_Left()
    {
        var ground = Put(BodyKind.Still, new(0, -40), new(400, 40)).Node.Get<Collider>()!;
        var box = Put(BodyKind.Free, new(0, 5), new(40, 40));
        box.GravityScale = 75;
        box.Node.Get<Collider>()!.Bounce = ground.Bounce = 0;
        // Hits minus leaves: 1 while the box rests on the ground, 0 once the contact is over.
        // Ignoring the pair in the middle of a contact has to end it with Left.
        var touching = 0;
        box.Hit += _ => touching++;
        box.Left += _ => touching--;
        _host.StepFor(0.3);
        Assert.Equal(1, touching);
        _root.Physics.Ignore(ground, box.Node.Get<Collider>()!);
        _host.StepFor(0.1);
        Assert.Equal(0, touching);
    }

    [Fact]
    public void A_collider_follows_its_rectangle_and_its_parents()
    {
        var holder = new Node("Holder", _world);
        var gate = new Node("Gate", holder) { Scale = new(2) };
        gate.Box.Size = new(50, 20);
        gate.Add<Collider>().Bounce = 1;
        var found = new List<Collider>();
        // Counts the colliders at a small square. Overlapping replaces the content of the list, so
        // the counts of successive calls do not add up.
        int At(float x, float y)
        {
            _root.Physics.Overlapping(new Area(x, y, 1, 1), found);
            return found.Count;
        }
        _host.Step(2);
        // The scale of 2 makes the gate 100 wide, from -50 to 50: 45 is inside, 60 is not. Width
        // 70 stretches it to 70 either way.
        Assert.Equal((1, 0), (At(45, 0), At(60, 0)));
        gate.Box.Width = 70;
        // No step is taken from here on, so a query has to see changes of size, position and angle
        // at once.
        Assert.Equal(1, At(60, 0));
        holder.Position = new(0, 300);
        Assert.Equal((0, 1), (At(60, 0), At(60, 300)));
        holder.Angle = 90;
        // A quarter turn carries the point 60 to the right of the gate's centre to 60 above it, at
        // y = 360. The gate is now only 20 wide to each side, so x = 60 is outside.
        Assert.Equal((0, 1), (At(60, 300), At(0, 360)));
    }

    [Fact]
    public void A_force_acts_for_one_step_and_moving_the_node_teleports_the_body()
    {
        var ball = Ball(default, default);
        ball.Mass = 2;
        ball.Push(new(0, 70_000));
        // 70,000 / mass 2 × 0.02 s = 700.
        Assert.Equal(700, ball.Velocity.Y, 0.01f);
        _host.Step(3);
        ball.Node.Position = new(-200, -300);
        _host.Step();
        // The body goes on from the new place with its speed of 700, so it may have risen a
        // little, but it must not return to the old place.
        Assert.InRange(ball.Place.Y, -300, -270);
        Assert.Equal(-200, ball.Place.X, 0.01f);
    }

    [Fact]
    public void A_cloned_body_moves_independently()
    {
        var ball = Ball(new(0, 0), new(100, 0));
        ball.Mass = 2;
        _host.Step(2);
        var copy = ball.Node.Clone(_world).Get<Body>()!;
        copy.Node.Position = new(0, 200);
        copy.Push(new(10_000, 0));
        _host.StepFor(1);
        // 10,000 / 2 × 0.02 s = 100, so the copy took over the mass but not the original's
        // velocity, which would have made it 200.
        Assert.Equal((100, 100), (MathF.Round(copy.Velocity.X), MathF.Round(ball.Velocity.X)));
        // The copy's collider has to stay in the physics when the original goes.
        ball.Node.DestroyNow();
        _root.Physics.Overlapping(new Area(copy.Place.X, copy.Place.Y, 1, 1), [], null);
        var found = new List<Collider>();
        _root.Physics.Overlapping(new Area(copy.Place.X, copy.Place.Y, 1, 1), found);
        Assert.Equal([copy.Node], found.Select(c => c.Node));
    }

    [Fact]
    public void Casts_find_the_first_solid_thing_on_a_layer()
    {
        Put(BodyKind.Still, new(0, 100), new(40, 40), trigger: true);
        Put(BodyKind.Still, new(0, 200), new(40, 40), name: "near");
        Put(BodyKind.Still, new(0, 400), new(40, 40), ColliderForm.Circle, name: "far").Node.Layer = "Obstacle";
        _host.Step();
        var physics = _root.Physics;
        // The trigger at 100 lies nearer but is not solid, so the cast passes through it.
        Assert.Equal("near", physics.Cast(default, new(0, 900))!.Value.Collider.Node.Name);
        Assert.Equal(new Vector2(0, 180), physics.Cast(default, new(0, 900))!.Value.Place);
        // The layer leaves out the near box. The circle of 25 stops before the far one of 20: 400
        // - 20 - 25 = 355.
        Assert.Equal(355, physics.Cast(default, new(0, 900), 25, "Obstacle")!.Value.Center.Y, 0.01f);
        Assert.Null(physics.Cast(new(30, 0), new(0, 900)));
        // The circle passes the corner at less than its radius and is deflected to the side.
        var corner = physics.Cast(new(30, 0), new(0, 900), 20)!.Value;
        // The centre passes 10 beside the corner at (20, 180) with radius 20, so the normal is
        // about (0.5, -0.87).
        Assert.True(corner.Normal is { X: > 0.4f, Y: < -0.4f } && Vector2.Distance(corner.Place, new(20, 180)) < 0.01f, $"{corner}");
        // A cast that starts inside a collider does not report it, and this one ends at 300,
        // before the far circle.
        Assert.Null(physics.Cast(new(0, 200), new(0, 100)));
    }

    [Fact]
    public void World_positions_do_not_change_while_the_camera_shakes()
    {
        var camera = new Node("Camera", _world).Add<Camera>();
        var rock = Put(BodyKind.Still, new(100, 50), new(50, 50));
        var trail = new Node("Mark", _world) { Position = new(100, 50) }.Add<Trail>();
        trail.Life = 100;
        var touched = new Vector2(475, 820);
        camera.Shake(0.5f, 40);
        var seen = new HashSet<Vector2>();
        // 20 steps last 0.33 s, so the shake of 0.5 s goes on throughout.
        for (var i = 0; i < 20; i++)
        {
            _host.Step();
            seen.Add(rock.Node.WorldPosition);
            Assert.Equal(new(100, 50), _root.PlaceOf(rock.Node));
            Assert.Equal(new(100, 50), rock.Place);
            // Takes a touch into the world and back through the camera. It must arrive where it
            // began, although the view is displaced.
            var under = _root.PlaceOf(new Touch(0, TouchPhase.Began, touched, default));
            Assert.Equal(touched.X, PointerSystem.ToScreen(camera.ToScreen(under)).X, 0.01f);
        }
        // Shows that the picture really shook, without which the checks in the loop would prove
        // nothing. The trail kept a single point, because its node stood still in the world.
        Assert.True(seen.Count > 10);
        Assert.Equal(1, trail.Count);
        _host.StepFor(1);
        Assert.True(Vector2.Distance(new(100, 50), rock.Node.WorldPosition) < 0.001f, $"{rock.Node.WorldPosition}");
    }

    [Fact]
    public void A_second_camera_does_not_disturb_the_first()
    {
        var first = new Node("First", _world) { Position = new(100, 0) }.Add<Camera>();
        var second = new Node("Second", _world) { Position = new(900, 0) }.Add<Camera>();
        second.Size = 100;
        _host.Step(2);
        // The world moves against the camera: a camera at 100 puts the world at -100. The second
        // camera takes over once the first is off, and its Size of 100 magnifies the world 7.7
        // times.
        Assert.Equal((new Vector2(-100, 0), Vector2.One), (_world.Position, _world.Scale));
        first.Node.On = false;
        _host.Step();
        Assert.Equal(second, _root.Camera);
        Assert.Equal(new(7.7f), _world.Scale);
    }

    [Fact]
    public void A_camera_follows_within_its_limits()
    {
        var hero = new Node("Hero", _world);
        var camera = new Node("Camera", _world).Add<Camera>();
        var follow = camera.Node.Add<CameraFollow>();
        (follow.Target, follow.Upwards, follow.Limits) = (hero, false, new Area(-375, -770, 2000, 1540));
        hero.Position = new(300, 500);
        _host.Step();
        // Upwards is false, so the camera ignores the hero's height of 500.
        Assert.Equal(new(300, 0), camera.Node.Position);
        Assert.Equal(new(-300, 0), _world.Position);
        hero.Position = new(5000, 0);
        _host.Step();
        // The limits end at -375 + 2000 = 1625, and the camera stops half a view, 375, before
        // that.
        Assert.Equal(1250, camera.Node.Position.X);
        // A constant speed of 60 replaces the jump in one step: 60 steps are one second, so the
        // camera gets from 1250 to 1190.
        follow.Speed = _ => 60;
        hero.Position = default;
        _host.Step(60);
        Assert.Equal(1190, camera.Node.Position.X, 0.1f);
    }

    [Fact]
    public void A_picture_shows_a_part_of_the_world_that_no_camera_sees()
    {
        new Node("Camera", _world).Add<Camera>();
        var sun = new Node("Sun", _world) { Position = new(5000, 5000) };
        sun.Box.Size = new(50, 50);
        sun.Add<Box>().Style = new BoxStyle { Fill = "#FF0000" };
        _host.Step();
        // 100 units on 100 pixels give one pixel per unit. The sun covers pixels 25 to 75, so the
        // middle is red and (10, 10) is not.
        using var picture = _root.Picture(new Area(4950, 4950, 100, 100), 100, 100);
        using var pixels = picture.PeekPixels();
        Assert.Equal(255, pixels.GetPixelColor(50, 50).Red);
        Assert.Equal(0, pixels.GetPixelColor(10, 10).Red);
    }

    /// <summary>Touches in a game's world must not count as touches on buttons.</summary>
    [Fact]
    public void A_press_on_the_world_does_not_hit_the_interface()
    {
        var rock = Put(BodyKind.Still, default, new(100, 100));
        rock.Node.Add<Box>();
        Assert.Equal(rock.Node, HitTest.Topmost(default));
        Assert.False(HitTest.OverInterface(default));
        // A child of the window, not of the world, so it counts as interface. It reaches 25 from
        // the middle, and at 40 there is just the rock.
        var button = new Node("Button", _world.Parent);
        button.Add<Box>();
        button.Box.Size = new(50, 50);
        Assert.True(HitTest.OverInterface(default));
        Assert.False(HitTest.OverInterface(new(40, 0)));
    }

    [Fact]
    public void A_trail_keeps_only_the_corners_of_its_path()
    {
        var sled = new Node("Sled", _world);
        var trail = sled.Add<Trail>();
        trail.Life = 1e6f;
        for (var i = 0; i < 3600; i++)
        {
            sled.Position += i / 60 % 2 == 0 ? new(3, -5) : new(-3, -5);
            _host.Step();
        }
        // The path turns every 60 steps, which makes 60 legs. The upper bound leaves room for
        // about two points per corner, while a point per step would give 3600.
        Assert.InRange(trail.Count, 60, 130);
    }

    [Fact]
    public void An_emitter_spreads_particles_along_its_path_and_ends_with_the_last_one()
    {
        var car = new Node("Car", _world);
        var smoke = car.Add<Emitter>();
        (smoke.PerUnit, smoke.Life) = (0.05f, 0.5f);
        _host.Step();
        Assert.Equal(0, smoke.Count);
        for (var i = 0; i < 20; i++)
        {
            car.Position += new Vector2(40, 0);
            _host.Step();
        }
        // 40 units × 0.05 are 2 particles per step, or 40 after 20 steps. Those take 0.33 s, less
        // than a life of 0.5 s, so none has expired yet.
        Assert.Equal(40, smoke.Count);
        // No particles are added for the distance moved during a pause.
        smoke.Playing = false;
        car.Position += new Vector2(4000, 0);
        _host.Step();
        smoke.Playing = true;
        _host.Step();
        // The 4000 units moved during the pause would have added 200.
        Assert.InRange(smoke.Count, 1, 40);
        // Endless distances, which a level may cause, must not create endless particles.
        for (var i = 0; i < 20; i++)
        {
            // The square of 1e38 overflows a float to infinity, so the distance moved may be
            // infinite. The count must then stop at the limit of 300.
            car.Position = new(i % 2 == 0 ? 1e38f : 0, 0);
            _host.Step();
            Assert.Equal(300, smoke.Count);
        }
        car.Position = default;
        _host.StepFor(0.6);
        Assert.InRange(smoke.Count, 0, 300);
        // Adds fresh particles after the old ones have expired. FadeAway lets them live out their
        // 0.5 s: at 0.3 s some remain, and at 0.6 s the emitter's node is gone with the last.
        car.Position += new Vector2(40, 0);
        _host.Step();
        smoke.FadeAway();
        _host.StepFor(0.3);
        Assert.True(car.Exists() && smoke.Count > 0);
        _host.StepFor(0.3);
        Assert.False(car.Exists());
    }
}
