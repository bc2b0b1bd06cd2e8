namespace Games.Tests;

public sealed class Puzzle3x3Tests : TestApp
{
    /// <summary>The equations in the order in which they were made; what lies wrong is taken back first.</summary>
    [CarefulPlayer("puzzle3x3", 1.5, 6)]
    private static Node Tap(IMiniGameController playing)
    {
        var game = (MG_puzzle3x3)playing;
        var forwards = game.Puzzle.Operator is Equation.Operator.Addition or Equation.Operator.Multiplication;
        for (var i = 0; i < EquationGridPuzzle.Numbers; i++)
        {
            var right = game.Tiles[i / 3 * 3 + (forwards ? i % 3 : 2 - i % 3)];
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
            Assert.NotNull(puzzle.Finish(numbers[3..]));
            Assert.NotNull(puzzle.Finish(numbers[6..]));
            Assert.Equal(Enumerable.Range(0, 9), puzzle.Tiles.Select(tile => tile.Slot).Order());
            Assert.All(puzzle.Tiles, tile => Assert.Equal(tile.Number, Numbers.Value(tile.Text)));
        }
    }

    [Fact]
    public void Numbers_that_cannot_fill_the_rows_are_a_dead_end()
    {
        var puzzle = new EquationGridPuzzle("+", 10, "", Seeds.Random("1"), Seeds.Random("f"));
        Assert.Null(puzzle.Finish([1, 2, 4]));
        Assert.Null(puzzle.Finish([1, 2, 3, 1, 1, 7]));
        Assert.NotNull(puzzle.Finish([5, 2, 3, 1, 4, 5]));
    }

    [Theory]
    [InlineData(8, 2, 4, Equation.Operator.Division)]
    [InlineData(2, 3, 6, Equation.Operator.Multiplication)]
    [InlineData(2, 2, 4, Equation.Operator.Addition)]
    [InlineData(5, 0, 7, Equation.Operator.Any)]
    [InlineData(6, 0, 0, Equation.Operator.Multiplication)]
    public void An_open_equation_finds_its_operator(int x, int y, int result, Equation.Operator found) =>
        Assert.Equal(found, new Equation { op = Equation.Operator.Any }.FittingOperator(x, y, result));

    [Fact]
    public void Nothing_can_be_divided_by_zero() => Assert.False(new Equation { op = Equation.Operator.Division }.isCorrect(6, 0, 0));

    [Fact]
    public void Played_with_one_wrong_equation()
    {
        using var stage = new Stage(Host, "puzzle3x3");
        var game = stage.Get<MG_puzzle3x3>();
        Host.StepFor(2.2);
        var tiles = game.Tiles;
        // The tiles come in the order in which the equations were made; backwards ones start with the result.
        var forwards = game.Puzzle.Operator is Equation.Operator.Addition or Equation.Operator.Multiplication;
        int[] order = forwards ? [0, 1, 2] : [2, 1, 0];

        var (x, y) = (tiles[order[0]], tiles[order[1]]);
        var wrong = tiles.Skip(3).First(tile => !game.Puzzle.IsRight(x.Number, y.Number, tile.Number));
        foreach (var tile in new[] { x, y, wrong })
            stage.Tap(tile.Node);
        Assert.Equal((0, 0), (game.ScoreEarned, game.penaltyCount));
        // Who taps on at once, while the wrong row is still shown, begins the next try.
        var free = tiles.First(tile => tile != x && tile != y && tile != wrong);
        var slot = x.Node.Parent;
        stage.Tap(free.Node);
        Assert.Same(slot, free.Node.Parent);
        Host.StepFor(0.7);
        Assert.Same(slot, free.Node.Parent);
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
    public void Who_guesses_on_has_to_look_at_the_mistake()
    {
        using var stage = new Stage(Host, "puzzle3x3");
        var game = stage.Get<MG_puzzle3x3>();
        Host.StepFor(2.2);
        var wrong = WrongRow(game);
        var free = game.Tiles.Except(wrong).First();
        Fill();
        Host.StepFor(0.6);
        Assert.All(game.Placed, Assert.Null);

        // The second mistake in a row stands longer, and nothing can be placed meanwhile.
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
    public void A_solution_fills_the_open_rows_when_the_time_is_up_and_pays_nothing()
    {
        using var stage = new Stage(Host, "puzzle3x3", "{\"timer\": 8}");
        var game = stage.Get<MG_puzzle3x3>();
        Host.StepFor(2.2);
        // A wrong number stands in the way.
        stage.Tap(game.Tiles[0].Node);
        Assert.True(Host.StepUntil(() => !game.GamePlaying, 12));
        stage.Tap(game.Tiles[1].Node);
        Assert.Single(game.Placed, tile => tile != null);
        Assert.True(Host.StepUntil(() => game.Placed.All(tile => tile != null), 12));
        Assert.All(
            game.Placed.Select(tile => tile!.Number).Chunk(3),
            row => Assert.True(game.Puzzle.IsRight(row[0], row[1], row[2]), string.Join(" ", row))
        );
        Assert.True(Host.StepUntil(() => stage.Finished.Count > 0, 5));
        Assert.Equal((0, 0), (stage.Finished[0].userScore, stage.Finished[0].achieved.Right));
    }

    private static NumberTile[] WrongRow(MG_puzzle3x3 game) =>
        (
            from x in game.Tiles
            from y in game.Tiles
            from result in game.Tiles
            where x != y && y != result && result != x && !game.Puzzle.IsRight(x.Number, y.Number, result.Number)
            select (NumberTile[])[x, y, result]
        ).First();
}
