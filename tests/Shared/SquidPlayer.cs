using System.Numerics;

namespace Velmora.Tests;

/// <summary>Plays the squid game. It looks at the next gap and makes a stroke when the squid would sink below it.</summary>
public sealed class SquidPlayer(AppHost host, MG_RereRazov game)
{
    private const float Behind = 130,
        MinBetween = 0.12f,
        Beside = 100,
        Room = 190;

    private static readonly float[] Heights = [.. Enumerable.Range(-16, 33).Select(step => step * 25f)];

    private double _last;

    /// <summary>Call it before each frame.</summary>
    public void Play()
    {
        if (!game.GamePlaying || App.Clock.Time - _last < MinBetween)
            return;
        var (body, water) = (game.Hero.Node.Get<Body>()!, game.Water);
        var rise = water.Thrust.Y * water.Thrust.Y / (2 * 9.81f * water.Gravity);
        // With reversed gravity, strokes move the squid down.
        var up = water.ReverseGravity ? -1 : 1;
        var lowest = Goal(body.Place) * up - rise * 0.42f;
        if (body.Place.Y * up + MathF.Min(0, body.Velocity.Y * up) * 0.05f > lowest && !body.Asleep)
            return;
        _last = App.Clock.Time;
        host.Keyboard.KeyDown(Key.Space);
        host.Keyboard.KeyUp(Key.Space);
    }

    private float Goal(Vector2 place)
    {
        var next = game.Course.FirstOrDefault(obstacle => obstacle.AssetGameObject.Position.X > place.X - Behind);
        return next switch
        {
            null => 0,
            GapObstacle wall => wall.Gap.Position.Y,
            TintedGapObstacle wall => wall.Gap.Position.Y,
            AnchoredObstacle column => Middle(column.Gap),
            TintedAnchoredObstacle column => Middle(column.Gap),
            _ => Between(place, next.AssetGameObject.Position.X),
        };
    }

    /// <summary>The nearest height with room above and below, among all floating obstacles there.</summary>
    private float Between(Vector2 place, float x)
    {
        var things = game
            .Course.Where(thing => MathF.Abs(thing.AssetGameObject.Position.X - x) < Beside)
            .Select(thing => (thing as FloatingObstacle)?.Obstacle ?? (thing as TintedFloatingObstacle)?.Obstacle)
            .OfType<Node>()
            .ToList();
        return Heights.MaxBy(y =>
            MathF.Min(Room, things.Min(thing => MathF.Abs(y - thing.Position.Y) - thing.Box.Height / 2)) - MathF.Abs(y - place.Y) * 0.2f
        );
    }

    // Aim at the nearer part of a wide gap.
    private static float Middle(Node gap) => Math.Clamp(gap.Position.Y + gap.Box.Area.Center.Y, -250, 250);
}
