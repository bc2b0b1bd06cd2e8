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
            var equal = NumberGameTests.Value(game.questionLBL.Text) == NumberGameTests.Value(game.answerLBL.Text);
            stage.Tap((equal ? game.yesButton : game.noButton).Node);
            stage.WaitForTurn();
        }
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
        stage.Tap(game.answerButtons[(game.Question.Sign + 1) % 4].Node);
        Host.StepFor(0.2);
        Assert.Equal((0, 1), (game.ScoreEarned, game.penaltyCount));
        stage.WaitForTurn();
        Host.StepFor(8);
        Assert.Equal((0, 2), (game.ScoreEarned, game.penaltyCount));
        for (var i = 2; i < 10; i++)
        {
            stage.WaitForTurn();
            Host.StepFor(0.1);
            stage.Tap(game.answerButtons[game.Question.Sign].Node);
        }
        stage.WaitForTurn();
        Assert.InRange(Assert.Single(stage.Finished).userScore, 7000, 8000);
    }
}
