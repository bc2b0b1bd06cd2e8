/*
 * Checks the sliding puzzle on two levels: SlidingBoard alone, with seeded shuffles and fixed
 * slides, and whole rounds on a Stage driven by the shared Host. The rounds are played through
 * NextTile, which asks the solver about the current board, so no test has to know how the board
 * was shuffled. Those tests tap, step the Host's time and then read positions, moves or the
 * finished score.
 */
using System.Numerics;

namespace Games.Tests;

public sealed class SlidingPuzzleTests : TestApp
{
    [CarefulPlayer("slidingpuzzle", 0.5, 1.5, Idle = 1000)]
    private static Node Tap(IMiniGameController playing) => NextTile((MG_SlidingPuzzle)playing);

    [CarefulPlayer("imagepuzzle", 0.5, 1.5, Idle = 1000)]
    private static Node TapPicture(IMiniGameController playing) => NextTile((MG_ImagePuzzle)playing);

    /// <summary>
    /// The solver's answer can be null and Value would then throw, so the board must still have a
    /// next move. Being generic, it serves the number and the picture puzzle alike.
    /// </summary>
    private static Node NextTile<T>(MG_SlidingPuzzle<T> game)
        where T : SlidingPuzzleConfig, new() => game.Tiles[SlidingPuzzlePlayer.Next(game.Board)!.Value].Node;

    /// <summary>
    /// Both boards draw from the same random, the one with 3 columns first, so the second board
    /// depends on what the first shuffle has used up.
    /// </summary>
    [SeededPuzzle("slidingpuzzle", "0 5 1 4 6 2 3 8", "8384a6067b182e29")]
    private static IEnumerable<string> Puzzle(ISeededRandom random, ISeededRandom _) =>
        new[] { 3, 4 }.Select(columns => SlidingPuzzlePlayer.Show(Shuffled(columns, random)));

    private static SlidingBoard Shuffled(int columns, ISeededRandom random, int steps = 8)
    {
        var board = new SlidingBoard(columns);
        foreach (var moved in board.Shuffle(steps, random))
            Assert.NotEmpty(moved);
        return board;
    }

    /// <summary>
    /// Eight is the least number of steps, not the exact one: a shuffle may take more, up to the
    /// limit for its size. The solver is tried only on boards with 3 columns.
    /// </summary>
    [Theory]
    [InlineData(2, 8)]
    [InlineData(3, 60)]
    [InlineData(4, 200)]
    [InlineData(5, 400)]
    public void Every_board_is_well_shuffled_in_a_short_time(int columns, int maxSteps)
    {
        for (var seed = 0; seed < 3000; seed++)
        {
            var board = new SlidingBoard(columns);
            var steps = board.Shuffle(8, Seeds.Random($"{seed}")).Count();
            Assert.InRange(steps, 8, maxSteps);
            Assert.False(board.IsSolved);
            if (columns == 3)
                Assert.NotNull(SlidingPuzzlePlayer.Next(board));
        }
    }

    /// <summary>
    /// The gap starts in cell 8. Tile 0 shares no row or column with it and stays. Tile 6 pushes 7
    /// into cell 8 and follows into cell 7, which leaves the gap in cell 6. Now tile 0 is in the
    /// gap's column, so 3 goes to cell 6 and 0 to cell 3. The tile nearest to the gap is listed
    /// first.
    /// </summary>
    [Fact]
    public void A_tile_moves_all_tiles_between_it_and_the_gap()
    {
        var board = new SlidingBoard(3);
        Assert.Empty(board.Slide(0));
        Assert.Equal([7, 6], board.Slide(6));
        Assert.Equal([3, 0], board.Slide(0));
        Assert.Equal([3, 1, 2, 6, 4, 5, 7, 8], Enumerable.Range(0, 8).Select(board.CellOf));
        Assert.Equal(0, board.Gap);
    }

    /// <summary>
    /// Eight tiles give 500 points each, each move takes one point from 200, and the time adds 4000
    /// to 5000. With 20 moves the score is 8180 to 9180.
    /// </summary>
    [Fact]
    public void A_solved_board_gives_points_for_tiles_moves_and_time()
    {
        using var stage = new Stage(Host, "slidingpuzzle");
        var game = stage.Get<MG_SlidingPuzzle>();
        while (game.GamePlaying)
            stage.Tap(NextTile(game));
        var moves = game.MoveCount;
        Assert.True(Host.StepUntil(() => stage.Finished.Count > 0, 15));
        Assert.InRange(stage.Finished[0].userScore, 8 * 500 + 200 - moves + 4000, 8 * 500 + 200 - moves + 5000);
    }

    [Fact]
    public void The_mouse_follows_a_gap_that_moves_fast()
    {
        using var stage = new Stage(Host, "slidingpuzzle");
        var game = stage.Get<MG_SlidingPuzzle>();
        var mouse = game.Node.FindChild<GapMouse>()!.Node;
        // Odd taps are followed by only 0.05 seconds, so the gap moves again while the mouse is
        // still on its way. After even taps it has a second to arrive, and its distance to the
        // tiles shows that it sits in the gap.
        for (var taps = 1; taps < 5; taps++)
        {
            stage.Tap(NextTile(game));
            Host.StepFor(taps % 2 == 0 ? 1 : 0.05);
            if (taps % 2 == 0)
                Assert.All(game.Tiles, tile => Assert.True(Vector2.Distance(tile.Node.Box.Place, mouse.Box.Place) > 200));
        }
    }

    [Fact]
    public void A_tile_that_hops_in_its_row_still_slides_into_its_cell()
    {
        using var stage = new Stage(Host, "slidingpuzzle");
        var game = stage.Get<MG_SlidingPuzzle>();
        while (!game.Board.RowsAtHome.Any())
            stage.Tap(NextTile(game));
        // The tiles hop when the last one has arrived.
        Host.StepFor(0.5);
        var row = game.Board.Row(game.Board.RowsAtHome.First());
        // In a row at home, tile % 3 is the tile's column. The tile in the gap's column is tapped
        // because it leaves the row vertically, in the middle of its hop.
        stage.Tap(game.Tiles[row.First(tile => tile % 3 == game.Board.Gap % 3)].Node);
        Assert.Empty(game.Board.RowsAtHome);
        Host.StepFor(1);
        // A tile at rest lies on a multiple of the cell size, so rounding its place to whole cells
        // must hardly change it.
        var cell = game.puzzleBox.Box.Size.X / game.Board.Columns;
        Assert.All(
            game.Tiles,
            tile => Assert.InRange(Vector2.Distance(tile.Node.Box.Place, cell * Vector2.Round(tile.Node.Box.Place / cell)), 0, 0.01f)
        );
    }

    /// <summary>
    /// An unsolved board earns 200 points for each tile at home and 200 more, so 3 tiles give 800.
    /// The late tap must change neither the moves nor this score.
    /// </summary>
    [Fact]
    public void Taps_after_the_time_is_up_move_no_tile()
    {
        using var stage = new Stage(Host, "imagepuzzle", "{\"timer\": 2}");
        var game = stage.Get<MG_ImagePuzzle>();
        Host.StepUntil(() => !game.GamePlaying, 5);
        var (moves, home) = (game.MoveCount, game.Board.TilesAtHome);
        stage.Tap(NextTile(game));
        Assert.True(Host.StepUntil(() => stage.Finished.Count > 0, 15));
        Assert.Equal(moves, game.MoveCount);
        Assert.Equal(200 + 200 * home, stage.Finished[0].userScore);
    }

    [Theory]
    [InlineData("{\"timer\": 0, \"gridSize\": 0, \"shuffleCount\": -1}")]
    [InlineData("{\"timer\": 1, \"gridSize\": 99, \"shuffleCount\": 99999}")]
    [InlineData("{\"timer\": 1, \"modImage\": {\"fileName\": \"gone\", \"isCustom\": true}, \"boardColor\": \"#00000000\"}")]
    public void Invalid_options_are_limited_to_playable_ones(string options)
    {
        using var stage = new Stage(Host, "imagepuzzle", options);
        Assert.True(Host.StepUntil(() => stage.Finished.Count > 0, 30));
    }
}
