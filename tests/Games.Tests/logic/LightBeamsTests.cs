/*
 * Tests mirror boards both as bare GridMap objects and in a running lightbeams game.
 * LightBeamsPlayer supplies the knowledge of solutions: Solve proves that a board can be solved,
 * and Next gives the move that Tap turns into a node. The stage tests change the board by drags
 * and taps, then compare the tray buttons with the map cells, which must agree on where each
 * mirror is. Carry leaves half a second after a drag before anything is asserted.
 */
namespace Games.Tests;

public sealed class LightBeamsTests : TestApp
{
    [CarefulPlayer("lightbeams", 1.5, 4)]
    private static Node Tap(IMiniGameController playing) => LightBeamsPlayer.Next((MG_lightBeams)playing).Node;

    /// <summary>
    /// Each board becomes one digit per cell, the numeric value of its type, so a 7 by 7 board
    /// gives 49 digits. Renumbering CellType would change this text even if the boards stayed the
    /// same.
    /// </summary>
    [SeededPuzzle("lightbeams", "0000000052222302111100211524021121002222100000000", "ba444d60841ac838")]
    private static IEnumerable<string> Puzzle(ISeededRandom random, ISeededRandom _) =>
        Enumerable.Range(0, 3).Select(_ => string.Concat(new GridMap(7, 4, 2, random).cellList.Select(cell => (int)cell.type)));

    /// <summary>
    /// The pairs are mirrors in total and mirrors taken away for the player: 4 and 2 leave two on
    /// the board, 4 and 4 leave none.
    /// </summary>
    [Theory]
    [InlineData(1, 1)]
    [InlineData(2, 1)]
    [InlineData(4, 2)]
    [InlineData(4, 4)]
    public void Every_board_has_a_gun_a_target_and_a_solution(int mirrors, int missing)
    {
        for (var seed = 0; seed < 3000; seed++)
        {
            var map = new GridMap(7, mirrors, missing, Seeds.Random($"{seed}"));
            foreach (var end in new[] { CellType.LazerGun, CellType.Ufo })
            {
                // Both ends must be on the outer ring but not in a corner: x = 0, y = 3 passes,
                // while x = 0, y = 6 fails because neither coordinate is strictly between 0 and 6.
                var cell = Assert.Single(map.cellList, cell => cell.type == end);
                Assert.True(cell.isOutside && (cell.x is > 0 and < 6 || cell.y is > 0 and < 6));
            }
            Assert.Equal(mirrors - missing, map.cellList.Count(cell => cell.type == CellType.Mirror));
            Assert.Equal(missing, map.Missing.Count);
            Assert.NotNull(LightBeamsPlayer.Solve(map));
        }
    }

    [Fact]
    public void A_mirror_can_be_dragged_to_the_board_moved_and_taken_off()
    {
        using var stage = new Stage(Host, "lightbeams");
        var game = stage.Get<MG_lightBeams>();
        var button = game.UserButtons[0];
        // ToArray fixes the two cells now. The filter reads the live cell type, so a lazy query
        // would pick other cells once a mirror covers the first one.
        var free = game._laserCells.Where(cell => cell.MapCell.type == CellType.Floor).Take(2).ToArray();

        Carry(button.Node, free[0].Node);
        Assert.Equal((free[0], CellType.UserMirror), (button.LaserCell, free[0].MapCell.type));
        Carry(button.Node, free[1].Node);
        // A move has to free the cell it leaves, otherwise one mirror would occupy two cells of
        // the map.
        Assert.Equal((free[1], CellType.Floor), (button.LaserCell, free[0].MapCell.type));
        Carry(free[1].Node, button.Node);
        Assert.False(button.IsOnLaserGrid);
        Assert.Equal(CellType.Floor, free[1].MapCell.type);

        // A mirror that is lifted too little returns to the tray.
        Host.Drag(button.Node.WorldPosition, button.Node.WorldPosition + new System.Numerics.Vector2(0, 60));
        Host.StepFor(0.5);
        Assert.False(button.IsOnLaserGrid);

        // A tap on a cell puts the selected mirror there.
        stage.Tap(game.UserButtons[1].Node);
        stage.Tap(free[0].Node);
        Host.StepFor(0.5);
        // The first button must still have no cell, which shows that the tap placed the mirror
        // selected last.
        Assert.Equal((free[0], null), (game.UserButtons[1].LaserCell, button.LaserCell));
    }

    private void Carry(Node thing, Node to)
    {
        Host.Drag(thing.WorldPosition, to.WorldPosition);
        Host.StepFor(0.5);
    }

    [Fact]
    public void A_new_board_follows_a_solved_one()
    {
        using var stage = new Stage(Host, "lightbeams");
        var game = stage.Get<MG_lightBeams>();
        var first = game.Map;
        while (game.GamePlaying)
        {
            stage.Tap(Tap(game));
            Host.StepFor(0.3);
        }
        Assert.InRange(game.ScoreEarned, 800, 1000);
        stage.WaitForTurn();
        Assert.NotEqual(first, game.Map);
        // Mirrors and selection from the solved board must not carry over to the new one.
        Assert.All(game.UserButtons, button => Assert.False(button.IsOnLaserGrid || button.IsSelected));
    }

    [Fact]
    public void When_the_time_is_up_the_solution_is_shown()
    {
        for (var round = 0; round < 8; round++)
        {
            // Set before the stage is created, so that each round starts in a minute of its own.
            Host.Clock.SetCalendar(new(2026, 3, 1, 12, round, 0, TimeSpan.Zero));
            // Two questions are needed because the end of the test looks at the board that follows
            // the timeout.
            using var stage = new Stage(Host, "lightbeams", "{\"timer\": 2, \"questions\": 2}");
            var game = stage.Get<MG_lightBeams>();
            // The solution must not depend on the player's moves.
            foreach (var cell in game._laserCells.Where(cell => cell.MapCell.type == CellType.Floor).Take(2))
                stage.Tap(cell.Node);
            stage.Tap(game._laserCells.First(cell => cell.MapCell.type == CellType.Mirror).Node);
            Assert.False(game.RunLaser());
            Assert.True(Host.StepUntil(() => !game.GamePlaying, 3));
            // RunLaser was false after the player's stray taps and must be true now, so the shown
            // solution has replaced them. After the next turn it is false again, since the new
            // board is unsolved.
            Assert.True(game.RunLaser());
            stage.WaitForTurn();
            Assert.Equal((0, false), (game.ScoreEarned, game.RunLaser()));
        }
    }

    /// <summary>
    /// Mirror counts of 0 and 9999 and unknown picture keys must still give a solvable board and a
    /// game that ends by itself.
    /// </summary>
    [Theory]
    [InlineData("{\"timer\": 1, \"questions\": 0, \"totalMirrors\": 0, \"numUserMirrors\": 0}")]
    [InlineData("{\"timer\": 1, \"totalMirrors\": 9999, \"numUserMirrors\": 9999}")]
    [InlineData("{\"timer\": 1, \"laserInfo\": {\"key\": \"gone\"}, \"brickInfo\": {\"key\": \"gone\"}}")]
    public void Invalid_options_are_limited_to_playable_ones(string options)
    {
        using var stage = new Stage(Host, "lightbeams", options);
        Assert.NotNull(LightBeamsPlayer.Solve(stage.Get<MG_lightBeams>().Map));
        Assert.True(Host.StepUntil(() => stage.Finished.Count > 0, 10));
    }
}
