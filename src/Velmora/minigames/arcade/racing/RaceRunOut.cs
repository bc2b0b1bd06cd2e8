/*
 * Covers the end of an open track with a straight piece of road and uncovers it through a growing
 * circle. Build creates the hidden node with its mask, ground and road, Setup then gives them
 * their path and loads them, and Reveal comes last, at the finish. Reveal writes _middle and
 * _radius, and the mask reads both through Circle.
 */
using System.Numerics;
using SkiaSharp;

namespace Velmora;

/// <summary>
/// A straight road behind the finish of an open track, where the car can roll out. It appears in a growing circle around the car.
/// </summary>
public sealed class RaceRunOut : Component
{
    private const int Tiles = 5,
        Order = 10;
    private const float Time = 1.5f,
        Farthest = 6000,
        Aside = 620;

    private static readonly string[] Trees = ["race/tree-round", "race/tree-blossom", "race/tree-pine"];

    internal CarRacingBackground _backgroundOverlay = null!;
    internal Racetrack _overlayTrack = null!;

    private Vector2 _middle;
    private float _radius;

    /// <summary>Builds the road while the race loads.</summary>
    public async Task Setup(Racetrack.RacetrackConfig track, CarRacingBackground.CarRacingBackgroundConfig ground)
    {
        // The last two nodes give the direction, so the track needs at least two.
        var (before, last) = (track.trackNodes[^2].position, track.trackNodes[^1].position);
        var road = Json.Copy(track);
        // Eleven nodes, with the last node of the track in the middle. If the track ends with (0,
        // 1000) and (0, 2000), they run from (0, -3000) to (0, 7000).
        road.trackNodes = [.. Enumerable.Range(-Tiles, 2 * Tiles + 1).Select(i => new TrackNode(last + (last - before) * i))];
        await Task.WhenAll(_overlayTrack.Setup(road, null), _backgroundOverlay.Setup(ground));
        var ahead = Vector2.Normalize(last - before);
        // Thirteen trees, 480 apart, on alternating sides. The test for even numbers also works
        // below zero, but the index into Trees needs the + 4, because the remainder of a negative
        // number would be negative.
        for (var i = -4; i <= 8; i++)
        {
            var aside = Heading.Aside(ahead) * (i % 2 == 0 ? Aside : -Aside);
            var tree = new Node("Tree", Node) { Position = last + ahead * (i * 480) + aside };
            tree.Box.Size = new(300);
            tree.Picture(Trees[(i + 4) % Trees.Length]).Order = 1;
        }
    }

    public void Reveal(CarRacingHero car, FinishLine finish)
    {
        // Taken once, so the circle stays centred here while the car rolls on.
        _middle = car.Node.Position;
        var mask = Node.Get<Mask>()!;
        Node.On = true;
        TweenExtensions.Value(
            this,
            () => 0,
            radius =>
            {
                _radius = radius;
                mask.Redraw();
            },
            Farthest,
            Time
        );
        // One above the order of this node's group, as the new road would otherwise cover the car
        // and the finish line.
        car.SetSortingOrder(Order + 1);
        finish.SetSortingOrder(Order + 1);
    }

    // The node has no rectangle, so the circle is relative to its position, with y downwards.
    private SKPath Circle(float width, float height)
    {
        using var path = new SKPathBuilder();
        path.AddCircle(_middle.X, -_middle.Y, MathF.Max(1, _radius));
        return path.Detach();
    }

    internal static RaceRunOut Build(Node scene, Camera camera)
    {
        var node = new Node("RunOut", scene) { On = false };
        var runOut = node.Add<RaceRunOut>();
        node.Add<Mask>().Outline = runOut.Circle;
        node.Add<SortingGroup>().Order = Order;
        runOut._backgroundOverlay = RacingTemplate.BuildGround(node, camera);
        runOut._overlayTrack = RacingTemplate.BuildTrack(node);
        return runOut;
    }
}
