/*
 * Plays games with one tap per answer on a stage and checks marks, scoring, drawing order and the
 * column choice for tiles. The stage tests step the host's clock between taps, because marks,
 * shaking and the next turn take time, and then read the result from the node tree.
 */
namespace Velmora.Tests;

/// <summary>Tests the shared behaviour of all games with one tap per answer, using one of them.</summary>
public sealed class TapAnswerTests : TestApp
{
    /// <summary>
    /// Null means that the tile has no frame, so it is neither marked right nor wrong.
    /// </summary>
    private static bool? Mark(AnswerTile tile) => tile.Node.FindChild<AnswerFrame>()?.Correct;

    [Fact]
    public void Mistake_and_solution_are_marked_and_further_taps_ignored()
    {
        using var stage = new Stage(Host, "whichsign");
        var game = stage.Get<MG_speedSign>();
        Host.StepFor(0.3);
        // The tiles stand in the numeric order of the sign values, so the value serves as index.
        var right = game.answerButtons[(int)game.Question.Sign];
        var others = game.answerButtons.Where(tile => tile != right).ToList();
        var home = others[0].Node.Position;
        stage.Tap(others[0].Node);
        Host.StepFor(0.1);
        // With the solution put first, this reads: solution right, tapped tile wrong, two others
        // unmarked.
        Assert.Equal([true, false, null, null], others.Prepend(right).Select(Mark));

        stage.Tap(right.Node);
        Host.StepFor(0.6);
        Assert.Equal((0, 1), (game.ScoreEarned, game.penaltyCount));
        // The answer has stopped shaking.
        Assert.Equal(home, others[0].Node.Position);

        stage.WaitForTurn();
        Host.StepFor(0.2);
        Assert.All(game.answerButtons, tile => Assert.Null(Mark(tile)));
    }

    [Theory]
    [InlineData("whichsign")]
    [InlineData("reflex")]
    public void Marked_answers_are_drawn_on_top_until_the_next_question(string key)
    {
        using var stage = new Stage(Host, key);
        var buttons = stage.Game.Node.FindChildren<RaisedButton>().Select(slab => slab.Node).ToList();
        var area = buttons[0].Parent!;
        Host.StepFor(0.3);
        // Frames are left out here, and the later comparison ignores nodes outside this list.
        var order = area.Children.Where(node => node.Get<AnswerFrame>() == null).ToList();
        var places = buttons.ConvertAll(button => button.Position);
        stage.Tap(buttons[0]);
        var solution = buttons.Single(button => button.FindChild<AnswerFrame>() is { Correct: true });
        // The last child is drawn on top.
        Assert.Same(solution, area.Children[^1]);

        stage.WaitForTurn();
        Host.StepFor(0.3);
        Assert.Equal(order, area.Children.Where(order.Contains));
        Assert.Equal(places, buttons.ConvertAll(button => button.Position));
    }

    [Theory]
    [InlineData(2, 700, 290, 2)]
    [InlineData(4, 700, 826, 2)]
    [InlineData(5, 700, 500, 3)]
    [InlineData(9, 700, 1276, 3)]
    [InlineData(12, 700, 1276, 3)]
    [InlineData(3, 700, 250, 3)]
    public void Answer_tiles_use_the_number_of_columns_that_makes_them_largest(int count, float width, float height, int columns) =>
        Assert.Equal(columns, AnswerGrid.BestColumns(count, width, height));
}
