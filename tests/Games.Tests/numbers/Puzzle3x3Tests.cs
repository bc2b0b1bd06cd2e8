/*
 * Checks the puzzle in which nine number tiles have to form three correct equations with the same
 * operator. EquationGridPuzzle is tested alone for solvable grids and for Finish, which looks for
 * a solution with the numbers that are left, and Equation for choosing a fitting operator. The
 * stage tests tap tiles into the slots and cover wrong rows, the pause after repeated mistakes and
 * the end of the time. They compare Tiles, in the order drawn, with Placed, in the order of the
 * slots.
 */
namespace Games.Tests;

public sealed class Puzzle3x3Tests : TestApp
{
    /// <summary>Solves the equations in the order in which they were drawn, after taking back wrong numbers.</summary>
    [CarefulPlayer("puzzle3x3", 1.5, 6)]
    private static Node Tap(IMiniGameController playing)
    {
        var game = (MG_puzzle3x3)playing;
        var forwards = game.Puzzle.Operator is Equation.Operator.Addition or Equation.Operator.Multiplication;
        for (var i = 0; i < EquationGridPuzzle.Numbers; i++)
        {
            // Finds the tile that belongs in slot i. For slot 3, the start of the second row, it
            // is tile 3 when the equations run forwards and tile 5 when they are reversed.
            var right = game.Tiles[i / 3 * 3 + (forwards ? i % 3 : 2 - i % 3)];
            // A wrong tile in the slot is tapped to take it back, and an empty slot gets the right
            // one. Going from the first slot on keeps the placed tiles without gaps.
            if (game.Placed[i] != right)
                return (game.Placed[i] ?? right).Node;
        }
        return game.Tiles[0].Node;
    }

    [SeededPuzzle("puzzle3x3", "Multiplication: 9@8 2@6 18@4 1@2 2@5 2@1 Five@3 (3+2)@0 25@7", "2de3b10e375f4343")]
    private static IEnumerable<string> Puzzle(ISeededRandom random, ISeededRandom forms)
    {
        var puzzle = new EquationGridPuzzle("x+-/", 10, "t+", random, forms);
        return [puzzle.Operator + ": " + string.Join(" ", puzzle.Tiles.Select(tile => $"{tile.Text}@{tile.Slot}"))];
    }

    [Theory]
    [InlineData("+")]
    [InlineData("-")]
    [InlineData("x")]
    [InlineData("/")]
    [InlineData("?")]
    public void A_grid_of_equations_can_be_solved(string operatorTypes)
    {
        for (var seed = 0; seed < 100; seed++)
        {
            var puzzle = new EquationGridPuzzle(operatorTypes, 10, "-t/sp+x", Seeds.Random($"{seed}"), Seeds.Random("f"));
            var numbers = puzzle.Tiles.Select(tile => tile.Number).ToArray();
            // Leaves out the first drawn equation, and then the first two, as if those rows were
            // already filled. The remaining numbers still have to be solvable.
            Assert.NotNull(puzzle.Finish(numbers[3..]));
            Assert.NotNull(puzzle.Finish(numbers[6..]));
            // The slots have to be 0 to 8 with none used twice, otherwise two tiles would share a
            // place.
            Assert.Equal(Enumerable.Range(0, 9), puzzle.Tiles.Select(tile => tile.Slot).Order());
            Assert.All(puzzle.Tiles, tile => Assert.Equal(tile.Number, Numbers.Value(tile.Text)));
        }
    }

    [Fact]
    public void Numbers_that_cannot_fill_the_rows_have_no_solution()
    {
        var puzzle = new EquationGridPuzzle("+", 10, "", Seeds.Random("1"), Seeds.Random("f"));
        Assert.Null(puzzle.Finish([1, 2, 4]));
        // 1 + 2 = 3 would leave 1, 1 and 7, and 1 + 1 = 2 would leave 1, 3 and 7, so no split
        // fills both rows. The numbers below work as 2 + 3 = 5 and 1 + 4 = 5.
        Assert.Null(puzzle.Finish([1, 2, 3, 1, 1, 7]));
        Assert.NotNull(puzzle.Finish([5, 2, 3, 1, 4, 5]));
    }

    /// <summary>
    /// When several operators fit, one has a fixed preference: 2, 2, 4 is both a sum and a product,
    /// and addition is expected. Any is the result when none fits, as for 5, 0, 7.
    /// </summary>
    [Theory]
    [InlineData(8, 2, 4, Equation.Operator.Division)]
    [InlineData(2, 3, 6, Equation.Operator.Multiplication)]
    [InlineData(2, 2, 4, Equation.Operator.Addition)]
    [InlineData(5, 0, 7, Equation.Operator.Any)]
    [InlineData(6, 0, 0, Equation.Operator.Multiplication)]
    public void An_equation_with_any_operator_finds_the_fitting_one(int x, int y, int result, Equation.Operator found) =>
        Assert.Equal(found, new Equation { op = Equation.Operator.Any }.FittingOperator(x, y, result));

    [Fact]
    public void A_division_by_zero_is_wrong() => Assert.False(new Equation { op = Equation.Operator.Division }.isCorrect(6, 0, 0));

    [Fact]
    public void A_wrong_equation_gives_no_points_and_can_be_corrected()
    {
        using var stage = new Stage(Host, "puzzle3x3");
        var game = stage.Get<MG_puzzle3x3>();
        Host.StepFor(2.2);
        var tiles = game.Tiles;
        // The tiles have the order in which the equations were drawn. Subtractions and divisions start with the result.
        var forwards = game.Puzzle.Operator is Equation.Operator.Addition or Equation.Operator.Multiplication;
        int[] order = forwards ? [0, 1, 2] : [2, 1, 0];

        var (x, y) = (tiles[order[0]], tiles[order[1]]);
        // Skipping the first three tiles keeps x and y out of the search. Those two are right for
        // the first row, so only the third tile spoils it.
        var wrong = tiles.Skip(3).First(tile => !game.Puzzle.IsRight(x.Number, y.Number, tile.Number));
        foreach (var tile in new[] { x, y, wrong })
            stage.Tap(tile.Node);
        // A wrong row gives no points, but it isn't counted as a penalty either.
        Assert.Equal((0, 0), (game.ScoreEarned, game.penaltyCount));
        // A tap while the wrong row is still shown starts the next try.
        var free = tiles.First(tile => tile != x && tile != y && tile != wrong);
        // This is the first slot, where the next try has to begin. The tile must still be there
        // after 0.7, so the delayed clearing of the wrong row must not take it away.
        var slot = x.Node.Parent;
        stage.Tap(free.Node);
        Assert.Same(slot, free.Node.Parent);
        Host.StepFor(0.7);
        Assert.Same(slot, free.Node.Parent);
        // Takes the tile back, so that the board is empty before the solution is tapped in.
        stage.Tap(free.Node);
        Host.StepFor(0.3);

        for (var row = 0; row < 3; row++)
        {
            foreach (var i in order)
            {
                Host.StepFor(0.3);
                stage.Tap(tiles[row * 3 + i].Node);
            }
        }

        Assert.True(Host.StepUntil(() => stage.Finished.Count > 0, 5));
        Assert.InRange(stage.Finished[0].userScore, 4500, 5000);
    }

    [Fact]
    public void Several_guesses_in_a_row_cause_a_pause()
    {
        using var stage = new Stage(Host, "puzzle3x3");
        var game = stage.Get<MG_puzzle3x3>();
        Host.StepFor(2.2);
        var wrong = WrongRow(game);
        var free = game.Tiles.Except(wrong).First();
        Fill();
        Host.StepFor(0.6);
        // After a first mistake 0.6 is enough to clear the row. The same wait after the second one
        // isn't, and the row is gone only after the further 0.6 below.
        Assert.All(game.Placed, Assert.Null);

        // After the second mistake in a row the pause is longer, and no number can be placed.
        Fill();
        Host.StepFor(0.6);
        stage.Tap(free.Node);
        Assert.Equal(wrong, game.Placed.Where(tile => tile != null));
        Host.StepFor(0.6);
        stage.Tap(free.Node);
        Assert.Equal(free, Assert.Single(game.Placed, tile => tile != null));

        void Fill()
        {
            foreach (var tile in wrong)
                stage.Tap(tile.Node);
        }
    }

    [Fact]
    public void When_the_time_is_up_the_solution_is_shown_without_points()
    {
        using var stage = new Stage(Host, "puzzle3x3", "{\"timer\": 8}");
        var game = stage.Get<MG_puzzle3x3>();
        Host.StepFor(2.2);
        // A wrong number is in the way of the solution.
        stage.Tap(game.Tiles[0].Node);
        Assert.True(Host.StepUntil(() => !game.GamePlaying, 12));
        // Taps must have no effect once the time is up, so the tile placed earlier remains the
        // only one until the solution appears.
        stage.Tap(game.Tiles[1].Node);
        Assert.Single(game.Placed, tile => tile != null);
        Assert.True(Host.StepUntil(() => game.Placed.All(tile => tile != null), 12));
        // Placed runs row by row, so each group of three holds the two operands and the result of
        // one equation.
        Assert.All(
            game.Placed.Select(tile => tile!.Number).Chunk(3),
            row => Assert.True(game.Puzzle.IsRight(row[0], row[1], row[2]), string.Join(" ", row))
        );
        Assert.True(Host.StepUntil(() => stage.Finished.Count > 0, 5));
        // The board ends up solved, but rows that the game filled in count neither as points nor
        // as right answers.
        Assert.Equal((0, 0), (stage.Finished[0].userScore, stage.Finished[0].achieved.Right));
    }

    /// <summary>
    /// Tries ordered triples of different tiles until one breaks the equation. The order matters,
    /// because x and y aren't interchangeable in subtractions and divisions.
    /// </summary>
    private static NumberTile[] WrongRow(MG_puzzle3x3 game) =>
        (
            from x in game.Tiles
            from y in game.Tiles
            from result in game.Tiles
            where x != y && y != result && result != x && !game.Puzzle.IsRight(x.Number, y.Number, result.Number)
            select (NumberTile[])[x, y, result]
        ).First();
}
