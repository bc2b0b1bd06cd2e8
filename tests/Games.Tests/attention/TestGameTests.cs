/*
 * Plays one round of the test game with three right and two wrong taps and expects the result (3,
 * 5), although the options ask for 99 questions.
 */
namespace Games.Tests;

public sealed class TestGameTests : TestApp
{
    [Fact]
    public void The_test_game_has_five_questions_and_only_the_right_button_gives_points()
    {
        using var stage = new Stage(Host, "test", """{"questions": 99}""");
        var game = stage.Get<MG_test>();
        for (var i = 0; i < 5; i++)
        {
            Assert.Empty(stage.Finished);
            stage.Tap((i < 3 ? game._buttonAnswerCorrect : game._buttonAnswerWrong).Node);
            stage.WaitForTurn();
        }
        Assert.True(Host.StepUntil(() => stage.Finished.Count > 0));
        Assert.Equal((3, 5), stage.Finished[0].achieved);
    }
}
