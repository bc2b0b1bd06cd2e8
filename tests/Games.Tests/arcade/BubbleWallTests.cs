/*
 * Checks the helpers behind the bubble wall, from grouping and aiming to snapping, colouring and
 * deletion order, without opening a game. Wall builds a wall from the Random that a test passes
 * in, and the fixed seeds make a failure repeat. Touch, Place and Distance judge by the centres of
 * bubbles alone, so the tests of groups and shots compare the helpers with plain geometry. The
 * queue and the weighted choice need no wall and are tested on short lists.
 */
using System.Numerics;

namespace Games.Tests;

/// <summary>Tests the rules of the wall on thousands of random walls.</summary>
public sealed class BubbleWallTests
{
    private const int Walls = 3000;

    private static readonly BubbleGrid Grid = new(75, 65);
    private static readonly Rgba[] Colors = ["#FF0000", "#00FF00", "#0000FF", "#FFFF00"];

    /// <summary>
    /// Wall makes about one bubble in twelve unbreakable and leaves IsNegativePower false, so
    /// HasPower is false too. After creation, only the first colour and the flag can change.
    /// </summary>
    private sealed class Bubble((int, int) cell, Rgba color) : IWallBubble
    {
        public (int X, int Y) Coordinates => cell;
        public Rgba BubbleColor { get; private set; } = color;
        public Rgba SecondBubbleColor => default;
        public bool IsMultiColored => false;
        public bool DontAllowBreak { get; init; }
        public bool HasPower => IsNegativePower;
        public bool IsNegativePower { get; init; }
        public bool IsFlagged { get; set; }

        public void ChangeBubbleColor(Rgba color) => BubbleColor = color;

        public void ChangeBubbleColors(Rgba color, Rgba second) => BubbleColor = color;
    }

    /// <summary>A connected random wall of any height and density.</summary>
    private static SlotMap<string, Bubble> Wall(Random chance, int topRow)
    {
        var wall = new SlotMap<string, Bubble>();
        // Next leaves out its upper bound, so there are 1 to 17 rows, and 0.3 to 1 of the cells
        // are filled. Row numbers grow upwards, so the loop runs down from topRow.
        var (rows, full) = (chance.Next(1, 18), 0.3 + 0.7 * chance.NextDouble());
        for (var row = topRow; row > topRow - rows; row--)
        {
            for (var column = 0; column < BubbleGrid.totalColumns; column++)
            {
                // No random number is drawn for a cell outside the grid. With the conditions
                // swapped, the same seed would give another wall.
                if (!BubbleGrid.Has((column, row)) || chance.NextDouble() > full)
                    continue;
                wall[BubbleShooterHelper.BubbleKey(column, row)] = new((column, row), Colors[chance.Next(Colors.Length)])
                {
                    DontAllowBreak = chance.Next(12) == 0,
                };
            }
        }
        // Gaps can cut bubbles off from the top row, and these are removed here. If the top row
        // itself stayed empty, nothing holds the rest, so callers must expect an empty wall.
        foreach (var group in BubbleShooterHelper.FindFloatingClusters(wall, topRow))
        {
            foreach (var bubble in group)
                wall.Remove(BubbleShooterHelper.BubbleKey(bubble.Coordinates));
        }

        return wall;
    }

    private static bool Touch(Bubble a, Bubble b)
    {
        var (from, to) = (Place(a), Place(b));
        // Neighbours in a row are 75 apart. Those in the next row are 37.5 to the side and 65 up
        // or down, which is about 75.04. The next nearest centres are about 130 away, so 80
        // separates the two cases.
        return a != b && Vector2.Distance(from, to) < 80;
    }

    private static Vector2 Place(Bubble bubble) => Grid.GetLocalPositionBasedOnRowCol(bubble.Coordinates.X, bubble.Coordinates.Y);

    /// <summary>The tables of neighbours match the distances between the bubbles.</summary>
    [Fact]
    public void Groups_contain_all_touching_bubbles_of_a_colour()
    {
        var chance = new Random(1);
        for (var i = 0; i < 300; i++)
        {
            var wall = Wall(chance, chance.Next(-3, 30));
            foreach (var (_, start) in wall.Take(5))
            {
                var group = BubbleShooterHelper.GetCluster(wall, start, matchColors: true, resetFlags: true);
                HashSet<Bubble> expected = [start];
                // The group grows by one bubble at a time until no breakable bubble of the same
                // colour touches it. The start belongs to it even if it is unbreakable itself.
                while (Next() is { } next)
                    expected.Add(next);
                Assert.Equal(expected, [.. group]);

                Bubble? Next() =>
                    wall.Select(entry => entry.Value)
                        .FirstOrDefault(bubble =>
                            !bubble.DontAllowBreak
                            && !expected.Contains(bubble)
                            && expected.Any(one => one.BubbleColor == bubble.BubbleColor && Touch(one, bubble))
                        );
            }
        }
    }

    /// <summary>
    /// At any angle, a shot ends in a free cell near the place where it stopped, beside others or below the ceiling. Its path never
    /// crosses a bubble.
    /// </summary>
    [Fact]
    public void Every_shot_ends_in_a_free_and_connected_cell()
    {
        var chance = new Random(2);
        var aim = new BubbleAim();
        for (var i = 0; i < Walls; i++)
        {
            var topRow = chance.Next(10, 30);
            var wall = Wall(chance, topRow);
            var lowest = wall.Count == 0 ? topRow : wall.Min(entry => entry.Value.Coordinates.Y);
            var from = new Vector2(375, Grid.GetLocalPositionBasedOnRowCol(0, lowest).Y - 370);
            // The angle lies between 6 and 174 degrees, so the shot always climbs and cannot
            // bounce between the side walls forever.
            var (sin, cos) = MathF.SinCos((6 + 168 * chance.NextSingle()) * MathF.PI / 180);
            aim.Trace(Grid, wall, topRow, from, new(cos, sin));

            var cell = Assert.NotNull(aim.Cell);
            Assert.True(BubbleGrid.Has(cell) && cell.Y <= topRow, $"{cell} lies outside");
            Assert.False(wall.ContainsKey(BubbleShooterHelper.BubbleKey(cell)), $"{cell} is taken");
            Assert.True(cell.Y == topRow || BubbleShooterHelper.GetNeighbours(wall, cell).Count > 0, $"{cell} hangs in the air");
            Assert.All(aim.Points, point => Assert.InRange(point.X, 37.4f, 712.6f));
            Assert.InRange(Vector2.Distance(aim.Points[^1], aim.Points[^2]), 0, 90);
            // The last leg is left out, because it moves the bubble from where it stopped into its
            // cell and may pass close to others.
            for (var k = 1; k < aim.Points.Count - 1; k++)
            {
                foreach (var (_, bubble) in wall)
                    Assert.InRange(Distance(Place(bubble), aim.Points[k - 1], aim.Points[k]), 57, 1e5f);
            }
        }
    }

    private static float Distance(Vector2 point, Vector2 from, Vector2 to)
    {
        var line = to - from;
        // The share is the nearest place on the line, held between its ends. For a line from (0,
        // 0) to (10, 0) and the point (15, 5), 1.5 becomes 1, and the distance is about 7.07. Two
        // equal ends would otherwise divide zero by zero.
        var share = line == default ? 0 : Math.Clamp(Vector2.Dot(point - from, line) / line.LengthSquared(), 0, 1);
        return Vector2.Distance(point, from + line * share);
    }

    [Theory]
    [InlineData(40, 200, 1, 3, 75, 200)]
    [InlineData(10, 135, 0, 2, 37.5, 135)]
    [InlineData(740, 200, 9, 3, 675, 200)]
    [InlineData(-20, 135, 0, 2, 37.5, 135)]
    public void Positions_snap_to_cells(float x, float y, int column, int row, float centerX, float centerY)
    {
        // Row 3 has column 1 at 75 and column 9 at 675, while row 2 starts at 37.5. A place beyond
        // the edge takes the outermost cell, so 740 gives 675.
        var center = Grid.GetSnappedBubbleLocalPosition(new(x, y), out var xi, out var yi);
        Assert.Equal((column, row), (xi, yi));
        Assert.Equal((centerX, centerY), (center.X, center.Y));
    }

    /// <summary>No palette makes large groups, and both players of a duel get the same wall.</summary>
    [Fact]
    public void A_recoloured_wall_has_no_large_groups()
    {
        var chance = new Random(3);
        for (var i = 0; i < 500; i++)
        {
            // Equal seeds give two equal but separate walls. Each is then coloured with a fresh
            // generator from the same text, as one shared generator would run on and give the
            // second wall other colours.
            var (mine, yours) = (Wall(new Random(i), 23), Wall(new Random(i), 23));
            var palette = BubbleShooterColorController.ColorLists.Keys.ElementAt(chance.Next(3));
            foreach (var wall in (ReadOnlySpan<SlotMap<string, Bubble>>)[mine, yours])
                BubbleShooterColorController.SetUpRandomColors(wall, palette, Seeds.Random($"wall{i}"), [Rgba.White]);
            Assert.Equal(mine.Select(entry => entry.Value.BubbleColor), yours.Select(entry => entry.Value.BubbleColor));
            var cap = mine.Count < 50 ? 5 : 10;
            // A group may be a little larger where every colour would join one.
            Assert.All(mine, entry => Assert.InRange(BubbleShooterHelper.GetCluster(mine, entry.Value, true, true).Count, 1, 2 * cap));
        }
    }

    [Fact]
    public void The_queue_returns_each_bubble_once_and_urgent_ones_first()
    {
        var queue = new BubbleDeletionQueue<string>();
        queue.Add(["a", "b", "a"], BubbleRemoval.Popped);
        // The urgent call moves b ahead of a and changes its removal to Bomb, so the queue now
        // holds c, b, a.
        queue.Add(["c", "b"], BubbleRemoval.Bomb, insertAtStart: true);
        var taken = new List<(string, BubbleRemoval)>();
        while (queue.TryTake(out var item))
        {
            taken.Add((item.Bubble, item.AnimationType));
            // Adding c again while the queue is being emptied must have no effect, because it was
            // already taken. Only d joins the end.
            if (item.Bubble == "c")
                queue.Add(["c", "d"], BubbleRemoval.Floating);
        }
        Assert.Equal(
            [("c", BubbleRemoval.Bomb), ("b", BubbleRemoval.Bomb), ("a", BubbleRemoval.Popped), ("d", BubbleRemoval.Floating)],
            taken
        );
    }

    [Fact]
    public void The_same_colour_never_comes_twice_in_a_row()
    {
        List<int> list = [0, 1, 2, 3];
        var random = new WeightedRandom<int>(list, 40, 1);
        Assert.NotEqual(0, random.GetRandom());
        var last = -1;
        for (var i = 0; i < 1000; i++)
        {
            var next = random.GetRandom();
            Assert.NotEqual(last, next);
            last = next;
        }
        // The generator was given this very list and must follow its changes, even if its last
        // value was one of those removed here.
        list.RemoveRange(2, 2);
        Assert.All(Enumerable.Range(0, 100), _ => Assert.InRange(random.GetRandom(), 0, 1));
        list.Clear();
        Assert.Equal(0, random.GetRandom());
    }
}
