/*
 * Tests the samesame game, in which a player says whether a card has the same value as the one
 * before. The generator must be asked for First once, then for Next, since a question is judged
 * against the preceding card. One test follows such a chain of cards for many seeds, and another
 * plays a whole game with default settings and expects no penalty.
 */
namespace Games.Tests;

public sealed class SameSameTests : TestApp
{
    [CarefulPlayer("samesame", 1, 2.5)]
    private static Node Tap(IMiniGameController playing)
    {
        var game = (MG_memory)playing;
        return (game.Question.Same ? game._yesButton : game._noButton).Node;
    }

    [SeededPuzzle("samesame", "4", "8cd6a1e7cca307d0")]
    private static IEnumerable<string> Puzzle(ISeededRandom random, ISeededRandom forms)
    {
        var questions = new SameSameQuestions(new(), random, forms);
        yield return questions.First();
        for (var i = 0; i < 10; i++)
            yield return $"{questions.Next(i)}";
    }

    [Theory, InlineData(20, "n+-x/tsp"), InlineData(2, "n"), InlineData(1000, "x"), InlineData(-5, "")]
    public void The_answer_says_if_a_card_equals_the_previous_one(int range, string forms)
    {
        var config = new MG_memory.MemoryConfig { maxNumberRange = range, displayModes = forms };
        config.Clamp();
        for (var seed = 0; seed < 300; seed++)
        {
            var questions = new SameSameQuestions(config, Seeds.Random($"{seed}"), Seeds.Random("f"));
            // With last still null, the first question matches no earlier answer and starts a
            // streak of 1.
            var (text, streak, last) = (questions.First(), 0, (bool?)null);
            for (var i = 0; i < 20; i++)
            {
                var question = questions.Next(i);
                // Compares values, not texts, because one number can be written in several forms.
                Assert.Equal(question.Same, Numbers.Value(question.Text) == Numbers.Value(text));
                // In the case with many forms, an equal card must be written differently, so that
                // comparing the looks is not enough.
                if (question.Same && range == 20)
                    Assert.NotEqual(text, question.Text);
                // Counts equal answers in a row: yes, yes, no gives 1, 2, 1. A fifth equal answer
                // in a row fails below.
                streak = question.Same == last ? streak + 1 : 1;
                Assert.InRange(streak, 1, 4);
                (text, last) = (question.Text, question.Same);
            }
        }
    }

    [Fact]
    public void Right_answers_give_nearly_full_points()
    {
        using var stage = new Stage(Host, "samesame");
        var game = stage.Get<MG_memory>();
        for (var i = 0; i < game.MG_numberOfQuestions; i++)
        {
            Host.StepFor(0.3);
            stage.Tap((game.Question.Same ? game._yesButton : game._noButton).Node);
            stage.WaitForTurn();
        }
        Assert.True(Assert.Single(stage.Finished).userScore > 11000);
        Assert.Equal(0, game.penaltyCount);
    }
}
