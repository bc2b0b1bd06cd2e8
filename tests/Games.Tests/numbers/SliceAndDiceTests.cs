/*
 * Tests the sliceanddice game, where the sum of the negative dice is taken from the sum of the
 * positive ones. The generator test reads settings from JSON, clamps them and checks the first
 * question of 1000 seeds. The play test answers four turns on a stage and also compares the pips
 * left on the dice with the answer.
 */
namespace Games.Tests;

public sealed class SliceAndDiceTests : TestApp
{
    [CarefulPlayer("sliceanddice", 4, 10)]
    private static Node Tap(IMiniGameController playing)
    {
        var game = (MG_SliceAndDice)playing;
        // The answer itself is the button's index, which relies on buttons ordered by value from
        // 0. The generator test keeps answers within 0 to 9.
        return game.answerButtons[game.Question.Answer].Node;
    }

    /// <summary>
    /// In the sample, the positive dice add up to 23 and the negative ones to 19, which leaves 4.
    /// </summary>
    [SeededPuzzle("sliceanddice", "5, 2, 1, 5, 2, 4, 2, 2 - 6, 2, 6, 5 = 4", "e85ec61cae5a53e6")]
    private static IEnumerable<string> Puzzle(ISeededRandom random, ISeededRandom forms)
    {
        var questions = new SliceAndDiceQuestions(new(), random);
        for (var i = 0; i < 5; i++)
        {
            var question = questions.Next();
            yield return $"{string.Join(", ", question.Positive)} - {string.Join(", ", question.Negative)} = {question.Answer}";
        }
    }

    /// <summary>
    /// Covers the defaults, no red dice, a minimum above its maximum, and zero or negative sizes.
    /// Clamp has to turn them all into settings that still give dice from 1 to 6.
    /// </summary>
    public static TheoryData<string> Configurations =>
        [
            "{}",
            """{"redDiceCountMin":0,"redDiceCountMax":0}""",
            """{"redDiceCountMin":99,"redDiceCountMax":-1,"minDiceValue":50,"maxDiceValue":0,"maxAnswerValue":500}""",
            """{"minDiceValue":-5,"maxDiceValue":1,"maxAnswerValue":-2,"numGridColumns":0,"numGridRows":0,"dicePoolSize":-9}""",
        ];

    [Theory, MemberData(nameof(Configurations))]
    public void The_dice_add_up_to_the_answer(string json)
    {
        var config = Json.Read<MG_SliceAndDice.SliceAndDiceConfig>(json)!;
        config.Clamp();
        for (var seed = 0; seed < 1000; seed++)
        {
            var question = new SliceAndDiceQuestions(config, Seeds.Random($"{seed}")).Next();
            Assert.Equal(question.Answer, question.Positive.Sum() - question.Negative.Sum());
            Assert.InRange(question.Answer, 0, 9);
            Assert.All(question.Positive.Concat(question.Negative), die => Assert.InRange(die, 1, 6));
        }
    }

    [Fact]
    public void Right_answers_give_nearly_full_points_with_more_dice_than_the_pool()
    {
        using var stage = new Stage(Host, "sliceanddice", """{"timer":20,"questions":4,"redDiceCountMin":9,"redDiceCountMax":9}""");
        var game = stage.Get<MG_SliceAndDice>();
        for (var i = 0; i < 4; i++)
        {
            Host.StepFor(0.7);
            stage.Tap(game.answerButtons[game.Question.Answer].Node);
            // Gives the dice time to change after the tap; the sum below would otherwise be taken
            // too early.
            Host.StepFor(0.7);
            // The red pips have removed as many white ones, so the remaining pips are the answer.
            Assert.Equal(game.Question.Answer, game._diceGrid.Node.FindChildren<DieWG>().Sum(die => die.Left));
            stage.WaitForTurn();
        }
        // Four turns must average more than 875 points.
        Assert.True(Assert.Single(stage.Finished).userScore > 3500);
    }
}
