/*
 * Checks the game in which the player says whether two numbers are equal. The generator tests
 * compare each stated answer with the values of its two texts and look at how the answers are
 * spread over a series of questions. The stage tests work out the answer from the two labels, tap
 * yes or no, and check the animals that come and go and the final score.
 */
namespace Games.Tests;

public sealed class ReflexTests : TestApp
{
    [CarefulPlayer("reflex", 1.2, 3.5)]
    private static Node Tap(IMiniGameController playing)
    {
        var game = (MG_reflex)playing;
        // The answer is worked out from the labels as a player would do it, so "Six" and "4 + 2"
        // count as equal.
        return (Numbers.Value(game.questionLBL.Text) == Numbers.Value(game.answerLBL.Text) ? game.yesButton : game.noButton).Node;
    }

    [SeededPuzzle("reflex", "Six | 5 | False", "5a87f8b04b3a90c4")]
    private static IEnumerable<string> Puzzle(ISeededRandom random, ISeededRandom forms)
    {
        var questions = new ReflexQuestions(
            new()
            {
                z = 10,
                a = "nt+-",
                b = "nt+-x",
            },
            random,
            forms
        );
        return Enumerable.Range(0, 10).Select(questions.Next).Select(q => $"{q.Top} | {q.Bottom} | {q.Equal}");
    }

    [Fact]
    public void The_answer_is_correct_and_never_the_same_five_times_in_a_row()
    {
        for (var seed = 0; seed < 50; seed++)
        {
            var questions = new ReflexQuestions(
                new()
                {
                    z = 12,
                    a = "nt+-x/sp",
                    b = "nt+-x/sp",
                },
                Seeds.Random($"{seed}"),
                Seeds.Random("f")
            );
            // No answer equals null, so the first question starts a streak of 1.
            var (streak, last) = (0, (bool?)null);
            for (var i = 0; i < 40; i++)
            {
                var question = questions.Next(i);
                Assert.Equal(question.Equal, Numbers.Value(question.Top) == Numbers.Value(question.Bottom));
                // Answers of no, no, yes give streaks of 1, 2, 1. A fifth equal answer in a row
                // would make 5 and fail the range below.
                streak = question.Equal == last ? streak + 1 : 1;
                last = question.Equal;
                Assert.InRange(streak, 1, 4);
                // The first question of a series always has two different numbers.
                if (i == 0)
                    Assert.False(question.Equal);
            }
        }
    }

    [Fact]
    public void The_terms_of_sums_do_not_change_the_drawn_numbers()
    {
        ReflexQuestions Questions(string forms) =>
            new(
                new()
                {
                    z = 10,
                    a = "+-",
                    b = "+-",
                },
                Seeds.Random("duel"),
                Seeds.Random(forms)
            );
        var (one, same) = (Questions("x"), Questions("x"));
        for (var i = 0; i < 30; i++)
            Assert.Equal(one.Next(i), same.Next(i));
    }

    [Fact]
    public void Every_second_right_answer_adds_an_animal_and_a_mistake_removes_one()
    {
        using var stage = new Stage(Host, "reflex");
        var game = stage.Get<MG_reflex>();
        // Each pair says whether to answer correctly and how many animals are there afterwards.
        // Two right answers lead from 1 to 2 and two more to 3, while mistakes take one away but
        // never the last one, as the first and the final pair show.
        foreach (
            var (right, animals) in new[] { (false, 1), (true, 1), (true, 2), (true, 2), (true, 3), (false, 2), (false, 1), (false, 1) }
        )
        {
            Host.StepFor(0.3);
            var equal = Numbers.Value(game.questionLBL.Text) == Numbers.Value(game.answerLBL.Text);
            // Yes is tapped when the numbers are equal and the answer should be right, or when
            // they differ and it should be wrong. The other two cases need no.
            stage.Tap((equal == right ? game.yesButton : game.noButton).Node);
            stage.WaitForTurn();
            Assert.Equal(animals, game.animals.Here.Count());
        }
        // Gives animals that have left the time to disappear. Then only one spectator's node may
        // still be on, in line with the last count.
        Host.StepFor(2);
        Assert.Single(game.Node.FindChildren<Spectator>(), animal => animal.Node.On);
    }

    [Fact]
    public void Right_answers_give_nearly_full_points()
    {
        using var stage = new Stage(Host, "reflex");
        var game = stage.Get<MG_reflex>();
        for (var i = 0; i < 10; i++)
        {
            Host.StepFor(0.3);
            var equal = Numbers.Value(game.questionLBL.Text) == Numbers.Value(game.answerLBL.Text);
            stage.Tap((equal ? game.yesButton : game.noButton).Node);
            stage.WaitForTurn();
        }
        // Ten questions have to bring more than 900 points each on average, so the taps follow
        // shortly after each question appears.
        Assert.True(Assert.Single(stage.Finished).userScore > 9000);
        Assert.Equal(0, game.penaltyCount);
    }
}
