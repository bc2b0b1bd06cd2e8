/*
 * Sets up two physics scenes from nodes, colliders and bodies. World lays the background and makes
 * a world node with a camera, Wall adds colliders without a body, and the exhibits add moving
 * bodies and react to their hits. Bodies drops its things one after another through a timer, while
 * Emitters starts three balls at once and gives each a different trail. Positions count from the
 * middle of the world, with y pointing up.
 */
using System.Numerics;
using Engine;

namespace Velmora.Gallery;

/// <summary>The building blocks of games with physics.</summary>
internal static class WorldExhibits
{
    /// <summary>
    /// Bodies cycles through these with a remainder, but Emitters indexes the first three directly,
    /// so keep at least three.
    /// </summary>
    private static readonly Rgba[] Colors = [Look.Gold, Look.Coral, Look.Mint, Look.Sky, Look.Cream];

    /// <summary>
    /// The camera is a child of the world node and is handed out for callers that shake it.
    /// </summary>
    private static Node World(Node page, out Camera camera)
    {
        page.AddBox(Styles.Ground(new Pair("#3A44A8", "#7C5BC9")));
        var world = page.Fill("World");
        camera = new Node("Camera", world).Add<Camera>();
        return world;
    }

    /// <summary>
    /// A wall gets no Body, so it stays in place unless a tween moves its node. The tuple
    /// assignment evaluates its targets from left to right, so Add makes the collider before Get
    /// looks it up.
    /// </summary>
    private static Node Wall(Node world, Vector2 place, Vector2 size, float angle = 0)
    {
        var wall = new Node("Wall", world) { Position = place, Angle = angle };
        wall.Box.Size = size;
        wall.AddBox(new BoxStyle { Fill = Look.Night6, Corner = 12 }).Hits = false;
        (wall.Add<Collider>().Bounce, wall.Get<Collider>()!.Friction) = (0.5f, 0.3f);
        return wall;
    }

    /// <summary>Bodies that fall, roll and bounce, and a paddle that is moved by a tween. Hard hits shake the camera.</summary>
    [Exhibit("world/bodies", After = 3)]
    private static void Bodies(Node page)
    {
        var world = World(page, out var camera);
        Wall(world, new(0, -700), new(750, 60));
        Wall(world, new(-385, 0), new(60, 1600));
        Wall(world, new(385, 0), new(60, 1600));
        Wall(world, new(-160, 150), new(430, 30), -18);
        Wall(world, new(170, -150), new(420, 30), 18);
        // The sweeper stands on the floor: -640 less half its height is -670, which is also the
        // floor's top edge. Between -250 and 250 it stays 25 clear of the side walls.
        var sweeper = Wall(world, new(-250, -640), new(160, 60));
        sweeper.MoveXTo(250, 2.5f).Ease(Ease.InOutSine).Loops(-1, Loop.BackAndForth);
        var count = 0;
        void Drop()
        {
            // For count 6, 6 * 37 % 200 is 22, so x is -228. The height of 820 is just above the
            // side walls, which end at 800.
            var thing = new Node("Thing", world) { Position = new(-250 + count * 37 % 200, 820) };
            var round = count % 3 != 0;
            // Round things measure 44, 56, 68 or 80. Every third thing, starting with the first,
            // is a box of 70.
            thing.Box.Size = new(round ? 44 + count % 4 * 12 : 70);
            thing
                .AddBox(
                    new BoxStyle
                    {
                        Fill = Colors[count % Colors.Length],
                        Corner = round ? 60 : 14,
                        TopLight = 4,
                    }
                )
                .Hits = false;
            var body = thing.Add<Body>();
            (body.Kind, body.GravityScale) = (BodyKind.Free, 130);
            var collider = thing.Add<Collider>();
            (collider.Form, collider.Bounce) = (round ? ColliderForm.Circle : ColliderForm.Box, 0.5f);
            body.Hit += meeting =>
            {
                if (body.Velocity.Length() > 700)
                    camera.Shake(0.2f, 5);
            };
            // The increment comes before the test, so Drop runs 45 times, with counts 0 to 44, and
            // then sets no further timer.
            if (++count < 45)
                App.Timers.After(0.15, Drop);
        }
        Drop();
    }

    /// <summary>A ball with a trail of dots, a comet with a ribbon, smoke along a path, and sparks at every bounce.</summary>
    [Exhibit("world/emitters", After = 2.5)]
    private static void Emitters(Node page)
    {
        var world = World(page, out _);
        Wall(world, new(0, -760), new(750, 40));
        Wall(world, new(0, 760), new(750, 40));
        Wall(world, new(-365, 0), new(40, 1600));
        Wall(world, new(365, 0), new(40, 1600));
        for (var i = 0; i < 3; i++)
        {
            var ball = new Node("Ball", world) { Position = new(i * 100 - 100, -100) };
            ball.Box.Size = new(42, 42);
            // Each ball starts faster sideways and slower upwards than the one before: (260, 700),
            // (430, 550), (600, 400).
            var body = ball.Add<Body>();
            (body.Kind, body.Upright, body.Velocity) = (BodyKind.Free, true, new(260 + 170 * i, 700 - 150 * i));
            // Full bounce and no friction keep the balls moving between the four walls.
            var collider = ball.Add<Collider>();
            (collider.Form, collider.Bounce, collider.Friction) = (ColliderForm.Circle, 1, 0);
            if (i == 0)
            {
                var dots = ball.Add<Emitter>();
                (dots.PerUnit, dots.Life, dots.Size, dots.Colors) = (1 / 26f, 0.28f, 38, [Look.Mint.WithAlpha(0.45f)]);
            }
            else if (i == 1)
            {
                (ball.Add<Trail>().StartWidth, ball.Get<Trail>()!.StartColor) = (34, Look.Gold.WithAlpha(0.7f));
            }
            else
            {
                var smoke = ball.Add<Emitter>();
                (smoke.PerUnit, smoke.Life, smoke.Size, smoke.Growth) = (0.05f, new(0.5f, 0.9f), new(24, 40), 2.2f);
                (smoke.Speed, smoke.Colors) = (new(10, 40), [Look.Cream.WithAlpha(0.4f)]);
            }
            ball.AddBox(
                new BoxStyle
                {
                    Fill = Colors[i],
                    Corner = 21,
                    TopLight = 3,
                }
            ).Hits = false;
            body.Hit += meeting =>
            {
                // The sparks get their own node in the world, so they stay at the point of contact
                // while the ball moves on. The emitter serves one hit, so it fades right after its
                // burst.
                var sparks = new Node("Sparks", world) { Position = meeting.Place }.Add<Emitter>();
                (sparks.Size, sparks.Life, sparks.Speed) = (new(8, 16), new(0.3f, 0.6f), new(100, 400));
                (sparks.Pull, sparks.Colors) = (new(0, -900), Colors);
                sparks.Burst(16);
                sparks.FadeAway();
            };
        }
    }
}
