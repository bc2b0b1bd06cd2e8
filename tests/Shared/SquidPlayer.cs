using System.Numerics;

namespace Velmora.Tests;

/// <summary>Swims a course: looks at the next gap and strokes when the squid would sink below it.</summary>
public sealed class SquidPlayer(AppHost host, MG_RereRazov game)
{
    private const float Behind = 130,
        LeastBetween = 0.12f,
        Beside = 100;

    private double _last;

    /// <summary>Before each frame.</summary>
    public void Play()
    {
        if (!game.GamePlaying || App.Clock.Time - _last < LeastBetween)
            return;
        var (body, water) = (game.Hero.Node.Get<Body>()!, game.Water);
        var rise = water.Thrust.Y * water.Thrust.Y / (2 * 9.81f * water.Gravity);
        var lowest = Goal(body.Place) - rise * 0.42f;
        if (body.Place.Y + MathF.Min(0, body.Velocity.Y) * 0.05f > lowest && !body.Asleep)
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
            _ => next.GapPositions.Where(gap => IsFree(gap, next)).MinBy(gap => MathF.Abs(gap.Y - place.Y)).Y,
        };
    }

    /// <summary>Not in front of another one that stands at the same place.</summary>
    private bool IsFree(Vector2 gap, IObstacle of) =>
        game
            .Course.Where(other => other != of && MathF.Abs(other.AssetGameObject.Position.X - gap.X) < Beside)
            .All(other => other.GapPositions.Exists(way => MathF.Abs(way.Y - gap.Y) < Beside));

    // Wide gaps are passed at their nearer part.
    private static float Middle(Node gap) => Math.Clamp(gap.Position.Y + gap.Box.Area.Center.Y, -250, 250);
}
