/*
 * Checks the game in which a chain of additions and subtractions leads to one of the answers 1, 2
 * and 3. The generator test recalculates the chain from its text and follows its running totals,
 * with numbers of terms that include zero, negative and huge ones. The stage test answers ten
 * questions correctly by the index that the question itself gives.
 */
namespace Games.Tests;

public sealed class NonplussedTests : TestApp
{
    [CarefulPlayer("nonplussed", 1.2, 3.5)]
    private static Node Tap(IMiniGameController playing)
    {
        var game = (MG_Nonplussed)playing;
        return game._buttons[game.Question.Correct].Node;
    }

    private static NonplussedQuestions Questions(int terms, ISeededRandom random)
    {
        var config = new MG_Nonplussed.nonplussedConfig { x = terms };
        // Without the limits, terms such as -4 or int.MaxValue would reach the generator as they
        // are.
        config.Clamp();
        return MG_Nonplussed.Questions(config, random);
    }

    [SeededPuzzle("nonplussed", "3 - 1 + 1 | 2, 1, 3 | 3, 1, 2", "96d61a91fb7e07ba")]
    private static IEnumerable<string> Puzzle(ISeededRandom random, ISeededRandom forms)
    {
        var questions = Questions(3, random);
        for (var i = 0; i < 10; i++)
        {
            var question = questions.Next();
            yield return $"{question.Text} | {string.Join(", ", question.Values)} | {string.Join(", ", question.Colors)}";
        }
    }

    [Theory, InlineData(3), InlineData(0), InlineData(-4), InlineData(int.MaxValue)]
    public void The_chain_leads_to_the_right_answer_and_stays_on_the_stones(int terms)
    {
        for (var seed = 0; seed < 500; seed++)
        {
            var questions = Questions(terms, Seeds.Random($"{seed}"));
            var question = questions.Next();
            // Checks the total after each step and not just the last one: a chain of 3, -1, 1 has
            // the totals 3, 2, 3, and each has to lie between Lowest and Highest.
            for (var i = 1; i <= question.Chain.Count; i++)
                Assert.InRange(question.Chain.Take(i).Sum(), questions.Lowest, questions.Highest);
            Assert.Equal(question.Values[question.Correct], Sum(question.Text));
            Assert.Equal([1, 2, 3], question.Values.Order());
            Assert.Equal(3, question.Colors.Distinct().Count());
        }
    }

    /// <summary>
    /// Joins each sign to its number so that the parts can be parsed and added: "3 - 1 + 1" becomes
    /// "3 -1 1", which gives 3.
    /// </summary>
    private static int Sum(string text) => text.Replace("- ", "-").Replace("+ ", "").Split(' ').Sum(int.Parse);

    [Fact]
    public void Right_answers_give_nearly_full_points()
    {
        using var stage = new Stage(Host, "nonplussed");
        var game = stage.Get<MG_Nonplussed>();
        for (var i = 0; i < 10; i++)
        {
            Host.StepFor(0.4);
            stage.Tap(game._buttons[game.Question.Correct].Node);
            stage.WaitForTurn();
        }
        // Ten questions have to bring more than 900 points each on average.
        Assert.True(Assert.Single(stage.Finished).userScore > 9000);
    }
}
