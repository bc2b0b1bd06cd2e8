/*
 * Checks the maze whose path changes when tiles are turned. CurveMaze holds the tiles, Trace
 * follows the path from the start and gives the dot it ends at or null, and CurveMazePlayer.Solve
 * gives the tiles to turn. The generator is tested on many sizes, and the running game for
 * mistakes, for a solution in the last moment and for odd options. After a tap the game draws the
 * path, so the tests wait for IsDrawingPath to end before the next one.
 */
namespace Games.Tests;

public sealed class CurveMazeTests : TestApp
{
    [CarefulPlayer("curvemaze", 0.8, 2)]
    private static Node Tap(IMiniGameController playing)
    {
        var game = (MG_curveMaze)playing;
        // Only the first tile of the solution is needed, because it is solved again for each tap.
        // Tile 0 is tapped if there is no solution or nothing left to turn.
        return game.Tiles[CurveMazePlayer.Solve(game.Maze)?.FirstOrDefault() ?? 0].Node;
    }

    [SeededPuzzle("curvemaze", "21 0 1110010000101010010010100", "b41ef8e3cc83b318")]
    private static IEnumerable<string> Puzzle(ISeededRandom random, ISeededRandom _) =>
        Enumerable.Range(0, 5).Select(question => Show(new CurveMaze(5, 5, question, random)));

    private static string Show(CurveMaze maze) =>
        $"{maze.Start} {maze.GoalDot} "
        + string.Concat(Enumerable.Range(0, maze.Columns * maze.Rows).Select(tile => maze.IsFlipped(tile) ? 1 : 0));

    [Theory]
    [InlineData(5, 5, 2000)]
    [InlineData(3, 3, 500)]
    [InlineData(7, 3, 500)]
    [InlineData(3, 7, 500)]
    [InlineData(7, 7, 200)]
    public void Every_maze_starts_unsolved_and_can_be_solved(int columns, int rows, int mazes)
    {
        var random = Seeds.Random($"maze {columns} {rows}");
        for (var i = 0; i < mazes; i++)
        {
            var maze = new CurveMaze(columns, rows, i, random);
            // A new maze must not lead to any dot yet, neither to the goal nor to an enemy.
            Assert.Null(maze.Trace().Dot);
            Assert.True(CurveMazePlayer.Solve(maze) != null, Show(maze));
        }
    }

    [Fact]
    public void Lanes_are_visible_on_tiles_of_any_color()
    {
        // The colours are looked up by key below, so the stock assets have to be registered first.
        StockCollection.RegisterAll(App.Content);
        var tiles = StockColors.Keys.Concat(StockColors.StrongKeys).Select(key => App.Content.Asset<ColorAsset>(key)!.color);
        foreach (var tile in tiles.Append(new MG_curveMaze.CurveMazeConfig().tileColor))
        {
            foreach (var gradient in StockGradients.Gradients)
            {
                var lane = MG_curveMaze.LaneColor(new() { gradient = gradient, tileColor = tile });
                // Sum of the differences in red, green and blue. A lane may match the tile in one
                // channel if the others differ enough.
                var difference = MathF.Abs(lane.R - tile.R) + MathF.Abs(lane.G - tile.G) + MathF.Abs(lane.B - tile.B);
                Assert.True(difference > 0.9f, $"{lane.ToHex()} on {tile.ToHex()}");
            }
        }
    }

    [Fact]
    public void A_path_to_an_enemy_is_a_mistake_and_the_next_maze_is_new()
    {
        using var stage = new Stage(Host, "curvemaze");
        var game = stage.Get<MG_curveMaze>();
        var maze = game.Maze;
        while (stage.Game.GamePlaying)
        {
            Assert.True(Host.StepUntil(() => !game.IsDrawingPath, 5));
            // The first tile whose turning leads to an enemy at once; -1 if there is none.
            var wrong = Enumerable.Range(0, 25).Where(tile => Ending(maze, tile) is { } dot && dot != maze.GoalDot).Append(-1).First();
            // If no single turn leads to an enemy, the last tile of the current path is turned.
            // This changes where the path goes on, and the search starts again.
            stage.Tap(game.Tiles[wrong >= 0 ? wrong : maze.Trace().Steps[^1].Tile].Node);
            Host.StepFor(0.2);
            if (wrong >= 0)
                break;
        }
        Assert.True(Host.StepUntil(() => !stage.Game.GamePlaying, 8));
        Assert.Equal(0, game.ScoreEarned);
        stage.WaitForTurn();
        Assert.NotSame(maze, game.Maze);
        Assert.True(Host.StepUntil(() => !game.IsDrawingPath, 5));
    }

    [Fact]
    public void A_solution_counts_if_the_time_ends_while_the_mouse_is_running()
    {
        using var stage = new Stage(Host, "curvemaze");
        var game = stage.Get<MG_curveMaze>();
        var turns = CurveMazePlayer.Solve(game.Maze)!;
        foreach (var tile in turns)
        {
            Assert.True(Host.StepUntil(() => !game.IsDrawingPath, 5));
            // The last turn waits until less than 0.2 seconds are left, so the time runs out while
            // the path is still being followed.
            if (tile == turns[^1])
                Assert.True(Host.StepUntil(() => game.TimeRemaining < 0.2, 60));
            stage.Tap(game.Tiles[tile].Node);
        }
        Assert.True(Host.StepUntil(() => game.ScoreEarned > 0, 4));
        Assert.True(game.TimeRemaining <= 0);
    }

    /// <summary>
    /// Tells where the path would end if this tile were turned, or null if at no dot. The second
    /// Flip puts the tile back, which matters because this is the maze the game is playing with.
    /// </summary>
    private static int? Ending(CurveMaze maze, int turned)
    {
        maze.Flip(turned);
        var dot = maze.Trace().Dot;
        maze.Flip(turned);
        return dot;
    }

    [Theory]
    [InlineData("{\"timer\": 1, \"questions\": 0, \"columns\": 0, \"rows\": -4, \"themeIcons\": []}", 9)]
    [InlineData("{\"timer\": 1, \"columns\": 9999, \"rows\": 4, \"themeIcons\": [null, {\"key\": \"gone\"}]}", 35)]
    [InlineData("{\"timer\": 1, \"themeIcons\": null, \"gradient\": [\"#FF974C\", 0]}", 25)]
    public void Invalid_options_are_limited_to_playable_ones(string options, int tiles)
    {
        using var stage = new Stage(Host, "curvemaze", options);
        Assert.Equal(tiles, stage.Get<MG_curveMaze>().Tiles.Count);
        Assert.True(Host.StepUntil(() => stage.Finished.Count > 0, 15));
    }
}
