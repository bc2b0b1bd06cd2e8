using System.Numerics;

namespace Velmora.Tests;

public sealed class FullestViewTests
{
    private const float Side = 400,
        Hero = 100,
        Step = 10;

    /// <summary>Moves the hero past the objects from left to right.</summary>
    /// <param name="things">Positions of the objects, which are squares with a side of 80.</param>
    /// <returns>Position of the hero and middle of the picture, for each screenshot.</returns>
    private static List<(float Hero, Vector2 Middle)> Pass(params Vector2[] things)
    {
        var world = new Node("World").Add<WorldRoot>();
        var nodes = things
            .Select(place =>
            {
                var node = new Node("Thing", world.Node) { Position = place };
                node.Box.Size = new(80);
                return node;
            })
            .ToList();
        var (view, found) = (new FullestView(Side, Hero), new List<(float, Vector2)>());
        for (float x = 0; x <= 6000; x += Step)
        {
            if (view.Look(world, new(x, 0), nodes) is { } middle)
                found.Add((x, middle));
        }
        return found;
    }

    [Fact]
    public void The_last_screenshot_shows_the_hero_and_the_largest_group_of_objects()
    {
        Vector2[] crowd = [new(3000, 150), new(3100, 150), new(3050, 240)];
        var (hero, middle) = Pass([new(1000, 150), .. crowd, new(5000, 150), new(5100, 150)])[^1];
        Assert.All([new(hero, 0), .. crowd], place => Assert.True(Vector2.Abs(place - middle) is { X: <= Side / 2, Y: <= Side / 2 }));
    }

    [Fact]
    public void A_hidden_hero_gives_no_screenshot() =>
        Assert.DoesNotContain(Pass(new(1000, 0), new(1000, 150)), view => MathF.Abs(view.Hero - 1000) < (80 + Hero / 2) / 2 - Step);

    [Fact]
    public void An_empty_level_gives_no_screenshot() => Assert.Empty(Pass());
}
