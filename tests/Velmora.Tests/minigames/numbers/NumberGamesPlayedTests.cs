/*
 * Plays whole rounds of the number games on a simulated screen and checks score, penalties and the
 * end of the round. A test opens a Stage, finds the right answer from the labels or the game's own
 * question, taps nodes and moves the host's time on. Taps and time steps alternate because points
 * depend on how soon an answer comes, and the next question has to appear before it can be
 * answered. The last test taps nothing and only needs rounds with impossible options to end.
 */
namespace Velmora.Tests;

/// <summary>The games on the screen: a perfect player, one who is always wrong, and one who sleeps.</summary>
public sealed class NumberGamesPlayedTests : TestApp
{
    private Stage Play(string key) => new(Host, key);

    [Fact]
    public void Reflex()
    {
        using var stage = Play("reflex");
        var game = stage.Get<MG_reflex>();
        for (var i = 0; i < 10; i++)
        {
            Host.StepFor(0.3);
            // Judged from the labels, so the test fails if the screen and the buttons disagree
            // about the question.
            var equal = NumberGameTests.Value(game.questionLBL.Text) == NumberGameTests.Value(game.answerLBL.Text);
            stage.Tap((equal ? game.yesButton : game.noButton).Node);
            stage.WaitForTurn();
        }
        // Over 9000 from ten answers means more than 900 on average for answers given after about
        // 0.3 seconds.
        Assert.True(Assert.Single(stage.Finished).userScore > 9000);
        Assert.Equal(0, game.penaltyCount);
    }

    [Fact]
    public void Reflex2()
    {
        using var stage = Play("reflex2");
        var game = stage.Get<MG_reflex2>();
        for (var i = 0; i < 8; i++)
        {
            Host.StepFor(0.3);
            var value = NumberGameTests.Value(game.questionLBL.Text);
            stage.Tap(game.answerButtons.First(tile => NumberGameTests.Value(tile.Label.Text) == value).Node);
            stage.WaitForTurn();
        }
        Assert.True(Assert.Single(stage.Finished).userScore > 7000);
    }

    [Fact]
    public void WhichSign_with_a_wrong_answer_and_none()
    {
        using var stage = Play("whichsign");
        var game = stage.Get<MG_speedSign>();
        Host.StepFor(0.3);
        // One sign further is wrong whatever the question, and the remainder wraps from the last
        // button to the first. The buttons stand in the order of the sign enum.
        stage.Tap(game.answerButtons[((int)game.Question.Sign + 1) % 4].Node);
        Host.StepFor(0.2);
        Assert.Equal((0, 1), (game.ScoreEarned, game.penaltyCount));
        stage.WaitForTurn();
        // Nobody taps in these eight seconds, so the question runs out and costs a second penalty
        // without points.
        Host.StepFor(8);
        Assert.Equal((0, 2), (game.ScoreEarned, game.penaltyCount));
        // Starts at 2 because two of the ten questions are already lost. The eight left must bring
        // 7000 to 8000 points.
        for (var i = 2; i < 10; i++)
        {
            stage.WaitForTurn();
            Host.StepFor(0.1);
            stage.Tap(game.answerButtons[(int)game.Question.Sign].Node);
        }
        stage.WaitForTurn();
        Assert.InRange(Assert.Single(stage.Finished).userScore, 7000, 8000);
    }

    [Fact]
    public void Puzzle3x3_with_one_wrong_equation()
    {
        using var stage = Play("puzzle3x3");
        var game = stage.Get<MG_puzzle3x3>();
        Host.StepFor(2.2);
        var tiles = game.Tiles;
        // The tiles come in the order in which the equations were made; backwards ones start with the result.
        var forwards = game.Puzzle.Operator is Equation.Operator.Addition or Equation.Operator.Multiplication;
        // Taps must follow the equation: first number, second number, result. For subtraction or
        // division a stored row such as 5, 3, 8 means 8 - 3 = 5 and is tapped from the back.
        int[] order = forwards ? [0, 1, 2] : [2, 1, 0];

        var (x, y) = (tiles[order[0]], tiles[order[1]]);
        // A tile from another row may happen to carry the right number too, so one is picked that
        // does not fit.
        var wrong = tiles.Skip(3).First(tile => !game.Puzzle.IsRight(x.Number, y.Number, tile.Number));
        foreach (var tile in new[] { x, y, wrong }) stage.Tap(tile.Node);
        Host.StepFor(0.7);
        // A wrong equation gives no points and no penalty. Its tiles must be free again, as the
        // loop below taps two of them once more.
        Assert.Equal((0, 0), (game.ScoreEarned, game.penaltyCount));

        for (var row = 0; row < 3; row++)
        {
            foreach (var i in order)
            {
                Host.StepFor(0.3);
                stage.Tap(tiles[row * 3 + i].Node);
            }
        }

        Assert.True(Host.StepUntil(() => stage.Finished.Count > 0, 5));
        Assert.InRange(stage.Finished[0].userScore, 4000, 5000);
    }

    [Fact]
    public void Counting()
    {
        using var stage = Play("counting");
        var game = stage.Get<MG_Counting>();
        Host.StepFor(0.5);
        var wrong = game.Sheep[5];
        stage.Tap(wrong.Node);
        // The penalty counts at once, with no step after the tap.
        Assert.Equal((0, 1), (game.ScoreEarned, game.penaltyCount));
        Host.StepFor(1.5);
        // There is no step between these taps, so Next has to move on within each tap.
        for (var i = 1; i <= 9; i++)
        {
            Assert.Equal(i, NumberGameTests.Value(game.Next.Text));
            stage.Tap(game.Next.Node);
        }
        // The last tap does not end the round by itself; that takes some more simulated time.
        Assert.Empty(stage.Finished);
        Assert.True(Host.StepUntil(() => stage.Finished.Count > 0, 6));
        Assert.InRange(stage.Finished[0].userScore, 5000, 7000);
    }

    [Theory]
    [InlineData(0.5f, 1, 246)]
    [InlineData(2, 1, 50)]
    [InlineData(0, 9, 500)]
    public void A_sheep_is_worth_more_the_sooner_it_is_tapped(float seconds, int tapped, int points) =>
        Assert.Equal(points, new MG_Counting.CountingConfig().TapPoints(seconds, tapped));

    /// <summary>
    /// Zeros, negative numbers, empty or unknown operators, and the largest int, which overflows as
    /// soon as one is added to it.
    /// </summary>
    public static TheoryData<string, string> Unplayable => new()
    {
        { "reflex", """{"z":-4,"questions":0,"timer":0}""" },
        { "reflex2", """{"z":0,"a":"","questions":-1}""" },
        { "whichsign", """{"z":1}""" },
        { "puzzle3x3", """{"numberRange":0,"operatorTypes":"abc","timer":-5}""" },
        { "counting", """{"numSelection":-2,"equationOperators":"","timer":0}""" },
        { "reflex", """{"z":2147483647,"questions":2147483647,"timer":1}""" },
        { "puzzle3x3", """{"numberRange":2147483647,"timer":5}""" },
        { "counting", """{"numSelection":2147483647}""" },
    };

    /// <summary>Such options come from other players' games.</summary>
    [Theory]
    [MemberData(nameof(Unplayable))]
    public void Impossible_options_become_the_nearest_playable_ones(string key, string options)
    {
        using var stage = new Stage(Host, key, options);
        // With no taps at all, the round has to run out within 150 simulated seconds. A question
        // count of 2147483647 taken as it stands would never get there.
        Assert.True(Host.StepUntil(() => stage.Finished.Count > 0, 150));
    }
}
