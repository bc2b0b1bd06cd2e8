/*
 * Checks the game in which a background colour is shown first and the circle of that colour is
 * chosen afterwards. The tests step a simulated host, tap through Stage and read the state of the
 * game.
 */
namespace Games.Tests;

public sealed class BackgroundTests : TestApp
{
    [CarefulPlayer("background", 3.7, 5)]
    private static Node Tap(IMiniGameController game) => ((MG_background)game).CorrectButton;

    [SeededPuzzle("background", "0: 10 2 5 1 7 8 3 14", "072b0e6961dfd198")]
    private static IEnumerable<string> Puzzle(ISeededRandom random, ISeededRandom _)
    {
        var questions = new BackgroundQuestions(8, random);
        return Enumerable
            .Range(0, 8)
            .Select(_ => questions.Next())
            .Select(question => $"{question.Correct}: {string.Join(" ", question.Places)}");
    }

    [Fact]
    public void The_colors_are_hidden_after_three_seconds_or_a_tap_and_only_then_circles_can_be_chosen()
    {
        using var stage = new Stage(Host, "background");
        var game = stage.Get<MG_background>();
        Host.StepFor(2.5);
        Assert.False(game.Hidden);
        // The colour can be seen from the first drop on.
        Assert.True(Host.StepUntil(() => game.background.Node.On, 0.6));
        Assert.DoesNotContain(game.discs.Children, disc => disc.On);
        // Passes the three seconds without a tap on the backdrop, so the first answer is a late
        // one.
        Host.StepFor(1);
        stage.Tap(game.CorrectButton);
        stage.WaitForTurn();
        Assert.Equal(0, game.penaltyCount);
        var late = game.ScoreEarned;

        Host.StepFor(0.3);
        Assert.False(game.Hidden);
        // This tap ends the showing early, so the second answer comes sooner than the first.
        stage.Tap(game.backdrop.Node);
        Host.StepFor(0.5);
        Assert.True(game.Hidden);
        stage.Tap(game.CorrectButton);
        stage.WaitForTurn();
        // The score includes the first turn, so the second must bring more than 1.2 times as much:
        // after 100 points, more than 120.
        Assert.True(game.ScoreEarned > 2.2 * late, "who is ready sooner gets more");
    }

    /// <summary>With any options, every circle has a cell and a colour, and there is time to find one.</summary>
    [Theory]
    [InlineData("""{"x": -1, "timer": 0, "questions": 0}""", 1)]
    [InlineData("""{"x": 500, "timer": 1}""", 15)]
    public void Invalid_options_give_a_playable_board(string config, int circles)
    {
        using var stage = new Stage(Host, "background", config);
        var game = stage.Get<MG_background>();
        Assert.Equal(circles, game.discs.Children.Count);
        // Outlasts the time in which the colour is shown, since a circle cannot be chosen before
        // that.
        Host.StepFor(4);
        stage.Tap(game.CorrectButton);
        stage.WaitForTurn();
        Assert.True(game.ScoreEarned > 0);
    }
}
