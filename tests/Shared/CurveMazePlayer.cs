namespace Velmora.Tests;

/// <summary>Knows the way through a maze.</summary>
public static class CurveMazePlayer
{
    /// <summary>The fewest tiles to turn, in an order in which no path ever ends at an enemy; none when there is no such way.</summary>
    public static List<int>? Solve(CurveMaze maze)
    {
        // Ways to the goal, those with the fewest turns first. What a way has once crossed it cannot turn any more.
        var ways = new PriorityQueue<(int Tile, CurveMaze.Way Way, Dictionary<int, bool> Flipped, List<int> Turned), int>();
        ways.Enqueue((maze.Start, CurveMaze.Way.Down, [], []), 0);
        for (var tries = 0; tries < 20000 && ways.TryDequeue(out var way, out _); tries++)
        {
            foreach (var flipped in way.Flipped.TryGetValue(way.Tile, out var known) ? [known] : new[] { false, true })
            {
                var turned = way.Flipped.ContainsKey(way.Tile) || flipped == maze.IsFlipped(way.Tile) ? way.Turned : [.. way.Turned, way.Tile];
                var next = CurveMaze.Next(way.Way, flipped).Way;
                if (way.Tile < maze.Columns && next == CurveMaze.Way.Down)
                {
                    if (way.Tile == 2 * maze.GoalDot && SafeOrder(maze, turned, []) is { } order) return order;
                    continue;
                }
                if (maze.Neighbour(way.Tile, next) is { } tile)
                    ways.Enqueue((tile, next, new(way.Flipped) { [way.Tile] = flipped }, turned), turned.Count);
            }
        }
        return null;
    }

    private static List<int>? SafeOrder(CurveMaze maze, List<int> left, List<int> order)
    {
        if (left.Count == 0) return maze.Trace().Dot == maze.GoalDot ? order : null;
        foreach (var tile in left)
        {
            maze.Flip(tile);
            var dot = maze.Trace().Dot;
            var found = dot == maze.GoalDot ? [.. order, tile]
                : dot == null ? SafeOrder(maze, [.. left.Where(other => other != tile)], [.. order, tile])
                : null;
            maze.Flip(tile);
            if (found != null) return found;
        }
        return null;
    }
}
