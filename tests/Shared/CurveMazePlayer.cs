namespace Velmora.Tests;

/// <summary>Solves the curve maze.</summary>
public static class CurveMazePlayer
{
    /// <summary>
    /// Returns the smallest set of tiles to turn, in an order in which the path never leads to an enemy. Null if there is no solution.
    /// </summary>
    public static List<int>? Solve(CurveMaze maze) =>
        maze.TurnsToGoal().Select(turned => SafeOrder(maze, turned, [])).FirstOrDefault(order => order != null);

    private static List<int>? SafeOrder(CurveMaze maze, List<int> left, List<int> order)
    {
        if (left.Count == 0)
            return maze.Trace().Dot == maze.GoalDot ? order : null;
        foreach (var tile in left)
        {
            maze.Flip(tile);
            var dot = maze.Trace().Dot;
            var found =
                dot == maze.GoalDot ? [.. order, tile]
                : dot == null ? SafeOrder(maze, [.. left.Where(other => other != tile)], [.. order, tile])
                : null;
            maze.Flip(tile);
            if (found != null)
                return found;
        }
        return null;
    }
}
