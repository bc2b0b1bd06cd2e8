/*
 * Tests the whichsign game, which asks for the sign that completes an equation. The numeric value
 * of a sign serves as the index of its button, of its character in "+-x/" and of its check in the
 * generator test, so these orders must stay equal. The last test plays ten turns: a wrong tap, a
 * timeout and eight right answers.
 */
namespace Games.Tests;

public sealed class WhichSignTests : TestApp
{
    [CarefulPlayer("whichsign", 1.5, 4)]
    private static Node Tap(IMiniGameController playing)
    {
        var game = (MG_speedSign)playing;
        return game.answerButtons[(int)game.Question.Sign].Node;
    }

    [SeededPuzzle("whichsign", "0 + 8 = 8", "e7edecae4061cb36")]
    private static IEnumerable<string> Puzzle(ISeededRandom random, ISeededRandom _)
    {
        var questions = new SpeedSignQuestions(new() { z = 10 }, random);
        return Enumerable.Range(0, 10).Select(_ => questions.Next()).Select(q => $"{q.Left} {"+-x/"[(int)q.Sign]} {q.Right} = {q.Result}");
    }

    [Fact]
    public void Exactly_one_sign_completes_an_equation()
    {
        foreach (var range in (int[])[3, 4, 10, 13])
        {
            var questions = new SpeedSignQuestions(new() { z = range }, Seeds.Random($"{range}"));
            for (var i = 0; i < 500; i++)
            {
                var q = questions.Next();
                // Division is checked by multiplying back, so 7 / 2 = 3 does not hold, as 3 * 2 is
                // 6. A zero divisor is ruled out first.
                bool[] holds =
                [
                    q.Left + q.Right == q.Result,
                    q.Left - q.Right == q.Result,
                    q.Left * q.Right == q.Result,
                    q.Right != 0 && q.Left == q.Result * q.Right,
                ];
                Assert.Equal((int)q.Sign, Array.IndexOf(holds, true));
                // IndexOf stops at the first match, so this rules out a second one, as in 2 + 2 =
                // 4 and 2 x 2 = 4.
                Assert.Single(holds, true);
            }
        }
    }

    [Fact]
    public void A_wrong_answer_and_a_timeout_give_no_points()
    {
        using var stage = new Stage(Host, "whichsign");
        var game = stage.Get<MG_speedSign>();
        Host.StepFor(0.3);
        // Taking the next sign modulo 4 hits a wrong button for all four signs; the last wraps
        // round to the first.
        stage.Tap(game.answerButtons[((int)game.Question.Sign + 1) % 4].Node);
        Host.StepFor(0.2);
        Assert.Equal((0, 1), (game.ScoreEarned, game.penaltyCount));
        stage.WaitForTurn();
        // Lets the second turn run out without a tap, which adds a penalty.
        Host.StepFor(8);
        Assert.Equal((0, 2), (game.ScoreEarned, game.penaltyCount));
        // Starts at 2 because two turns are used up. The eight right answers must average 875 to
        // 1000 points.
        for (var i = 2; i < 10; i++)
        {
            stage.WaitForTurn();
            Host.StepFor(0.1);
            stage.Tap(game.answerButtons[(int)game.Question.Sign].Node);
        }
        stage.WaitForTurn();
        Assert.InRange(Assert.Single(stage.Finished).userScore, 7000, 8000);
    }
}
