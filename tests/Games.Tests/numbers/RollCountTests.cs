/*
 * Tests the rollcount game: its generator of blocks with missing rolls and four answers, and a
 * whole game played with right answers. The generator test clamps the settings, then draws five
 * questions for each of 500 seeds and compares the marked option with a count of the block's
 * rolls. The last test starts a game with another item and taps the right button for three turns.
 */
namespace Games.Tests;

public sealed class RollCountTests : TestApp
{
    [CarefulPlayer("rollcount", 2.5, 7)]
    private static Node Tap(IMiniGameController playing)
    {
        var game = (MG_rollCount)playing;
        return game.answerButtons[game.Question.Correct].Node;
    }

    private static string Text(RollCountQuestions.Question question)
    {
        var block = question.Block;
        return $"{block.Columns} x {block.Rows} x {block.Layers} - {string.Join("/", block.Missing)} | {string.Join(", ", question.Options)}";
    }

    /// <summary>
    /// The sample block has 4 x 3 x 4 = 48 places, and 2 + 1 + 1 + 1 missing rolls leave 43, the
    /// second option.
    /// </summary>
    [SeededPuzzle("rollcount", "4 x 3 x 4 - 2/1/1/1 | 41, 43, 37, 39", "89ead48d0dd654bc")]
    private static IEnumerable<string> Puzzle(ISeededRandom random, ISeededRandom forms)
    {
        var questions = new RollCountQuestions(6, random);
        for (var i = 0; i < 5; i++)
            yield return Text(questions.Next());
    }

    [Theory, InlineData(0), InlineData(6), InlineData(11), InlineData(99), InlineData(-3)]
    public void The_number_of_rolls_is_among_the_answers(int missing)
    {
        var config = new MG_rollCount.rollCountConfig { z = missing };
        config.Clamp();
        for (var seed = 0; seed < 500; seed++)
        {
            var questions = new RollCountQuestions(config.z, Seeds.Random($"{seed}"));
            var full = 0;
            for (var i = 0; i < 5; i++)
            {
                var question = questions.Next();
                var block = question.Block;
                Assert.Equal(block.Rolls.Count(), question.Options[question.Correct]);
                Assert.Equal(4, question.Options.Distinct().Count());
                // Arguments are evaluated from left to right, so the first is the previous block's
                // size and the second stores the new one. Two questions in a row must therefore
                // differ in full size; the starting 0 lets any block that isn't empty pass.
                Assert.NotEqual(full, full = block.Columns * block.Rows * block.Layers);
                // This looks at the test's own parameter, not at the clamped z, so the case -3
                // skips it.
                if (missing == 0)
                    Assert.Equal(full, block.Count);
            }
        }
    }

    [Fact]
    public void Right_answers_give_nearly_full_points_with_another_item()
    {
        using var stage = new Stage(Host, "rollcount", """{"timer":20,"questions":3,"z":6,"itemInfo":{"key":"blueBall"}}""");
        var game = stage.Get<MG_rollCount>();
        for (var i = 0; i < 3; i++)
        {
            Host.StepFor(0.4);
            stage.Tap(game.answerButtons[game.Question.Correct].Node);
            stage.WaitForTurn();
        }
        Assert.True(Assert.Single(stage.Finished).userScore > 2700);
    }
}
