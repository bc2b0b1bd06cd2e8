/*
 * Steers a skier who can only go down to the left or to the right, by tapping to switch between
 * the two. Play has FreeWay walk along both directions and compares how far each is free and how
 * many prizes it offers. It keeps no state between calls and reads the game anew each time.
 */
using System.Numerics;

namespace Velmora.Tests;

/// <summary>Skis with one finger. It turns when the present direction is blocked and the other one is better.</summary>
public sealed class SkiPlayer(AppHost host, MG_DownhillSkiing game)
{
    private const int Finger = 0;
    private const float Step = 40,
        Far = 3600,
        Room = 95;

    /// <summary>Minimum time to an obstacle, in seconds.</summary>
    private const float Caution = 0.28f;

    private static readonly Vector2 Thumb = new(375, 500);

    /// <summary>Call it before each frame.</summary>
    public void Play()
    {
        var skier = game.Hero;
        // During a turn it waits, since another tap then would rest on a direction that is still
        // changing.
        if (!skier.Exists() || skier.CurrentMoveSpeed <= 0 || skier.HasReachedGoal || skier.IsChangingDirection)
            return;
        var (ahead, aside) = (FreeWay(skier.IsHeadingLeft), FreeWay(!skier.IsHeadingLeft));
        // Turns for safety if the way ahead is shorter than 0.28 seconds of travel, but at least
        // 350: at speed 2000 the limit is 560. Turns for prizes only if the other way is free for
        // more than 1200.
        if (
            ahead.Length < MathF.Max(350, skier.CurrentMoveSpeed * Caution) && aside.Length > ahead.Length
            || ahead.Length < 2500 && aside.Prizes > ahead.Prizes && aside.Length > 1200
        )
        {
            host.Pointers.PressAt(Finger, Thumb);
            host.Pointers.ReleaseAt(Finger, Thumb);
        }
    }

    private (float Length, int Prizes) FreeWay(bool left)
    {
        var skier = game.Hero;
        var world = WorldRoot.Of(skier.Node);
        // The direction has a length of about 1, so at is the distance travelled.
        var (from, direction, prizes) = (skier.Place + new Vector2(0, -130), new Vector2(left ? -0.5f : 0.5f, -0.866f), 0);
        var near = game
            .Obstacles.Where(item => item is { IsSolid: true, Node.On: true, IsCheckPoint: false })
            .Select(item => (item, Hull: item.Node.FindChild<Collider>()))
            .Where(thing => thing.Hull != null)
            .Select(thing => (thing.item, Place: world.PlaceOf(thing.Hull!.Node), thing.Hull!.Node.Box.Size))
            .Where(thing => thing.Place.Y < from.Y + 300 && thing.Place.Y > from.Y - Far)
            .ToList();
        for (var at = Step; at < Far; at += Step)
        {
            var place = from + direction * at;
            if (MathF.Abs(place.X) > MG_DownhillSkiing.SlopeWidth / 2 - 250)
                return (at, prizes);
            foreach (var (item, middle, size) in near)
            {
                // Measures from the edge of the box: a hull 100 wide is touched within 50 + 95 =
                // 145 of its middle, on both axes.
                var off = Vector2.Abs(place - middle) - size / 2;
                if (off.X > Room || off.Y > Room)
                    continue;
                if (item.Effect == MG_DownhillSkiing.StatusEffect.None)
                    return (at, prizes);
                // Counts once per step, so one item can add several. Prizes is a weight for
                // comparison, not a number of items.
                if (item.Effect == MG_DownhillSkiing.StatusEffect.Points && at < 1500)
                    prizes++;
            }
        }
        return (Far, prizes);
    }
}
