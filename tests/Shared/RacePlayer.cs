/*
 * Plays a race with the left and right keys alone, one decision for each call of Play. Play asks
 * Nearest where the car is along the road nodes, picks a goal further on and compares the
 * direction to it with the car's angle. Steer turns the outcome into key events, and _held carries
 * the pressed key from one call to the next.
 */
using System.Numerics;

namespace Velmora.Tests;

/// <summary>Drives a race with two keys. It looks a little ahead and steers towards the middle of the road.</summary>
public sealed class RacePlayer(AppHost host, MG_CarRacing game)
{
    private const float Dead = 2;

    private int _held;

    /// <summary>Seconds that it looks ahead.</summary>
    public float Ahead { get; set; } = 0.42f;

    /// <summary>Call it before each frame.</summary>
    public void Play()
    {
        if (!game.IsRacing)
        {
            Steer(0);
            return;
        }
        var (nodes, car) = (game._track.config!.trackNodes, game.Hero.Rigidbody);
        var tile = Math.Max(0, game._track.CurrentTileIndex);
        var here = Nearest(nodes, tile, car.Place);
        var speed = car.Velocity.Length();
        // The look-ahead grows with speed: at 1000 with Ahead 0.42 it is 180 + 420 = 600 units,
        // which Grid converts to node steps.
        var goal = RaceLine.At(nodes, here + (180 + speed * Ahead) / Racetrack.Grid).Place - car.Place;
        // Zero degrees points up and positive angles turn left, so a goal straight to the left
        // gives 90.
        var wanted = MathF.Atan2(-goal.X, goal.Y) * 180 / MathF.PI;
        // Brings the difference into -180..180, so that the car turns the short way: 170 wanted at
        // angle -170 gives -20, not 340.
        var off = MathF.IEEERemainder(wanted - game.Hero.Node.Angle, 360);
        Steer(
            off > Dead ? -1
            : off < -Dead ? 1
            : 0
        );
    }

    /// <summary>Whether the car finishes a lap within this many seconds.</summary>
    public bool DrivesALap(double within) =>
        host.StepUntil(
            () =>
            {
                Play();
                return game.Laps.Count > 0;
            },
            within
        );

    private static float Nearest(IReadOnlyList<TrackNode> nodes, int tile, Vector2 place)
    {
        var (best, shortest) = ((float)tile, float.MaxValue);
        for (var along = tile - 0.7f; along <= tile + 0.7f; along += 0.05f)
        {
            var distance = Vector2.DistanceSquared(RaceLine.At(nodes, along).Place, place);
            if (distance < shortest)
                (best, shortest) = (along, distance);
        }
        return best;
    }

    private void Steer(int direction)
    {
        if (direction == _held)
            return;
        // The old key goes up before the other goes down, so the two are not held together.
        if (_held != 0)
            host.Keyboard.KeyUp(_held < 0 ? Key.Left : Key.Right);
        if (direction != 0)
            host.Keyboard.KeyDown(direction < 0 ? Key.Left : Key.Right);
        _held = direction;
    }
}
