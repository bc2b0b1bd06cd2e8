/*
 * Checks the game in which one of four tiles has the same value as the number above. Texts are
 * compared through Numbers.Value, because the two sides can be written in different forms. The
 * generator test looks at the order and the values of the tiles, and the stage tests answer eight
 * questions, once correctly and once wrongly, to check the score and the values revealed after a
 * mistake.
 */
namespace Games.Tests;

public sealed class Reflex2Tests : TestApp
{
    [CarefulPlayer("reflex2", 1.8, 5)]
    private static Node Tap(IMiniGameController playing)
    {
        var game = (MG_reflex2)playing;
        // Compares values and not texts, so "Two" above finds a tile with "2" or "1 + 1".
        return game.answerButtons.First(tile => Numbers.Value(tile.Text) == Numbers.Value(game.questionLBL.Text)).Node;
    }

    [SeededPuzzle("reflex2", "Two | 1, 2, 1 + 2, 10 - 6 | 1", "102158dc196f303f")]
    private static IEnumerable<string> Puzzle(ISeededRandom random, ISeededRandom forms)
    {
        var questions = new Reflex2Questions(
            new()
            {
                z = 12,
                a = "t+-",
                b = "n+-x",
            },
            random,
            forms
        );
        return Enumerable.Range(0, 8).Select(questions.Next).Select(q => $"{q.Top} | {string.Join(", ", q.Tiles)} | {q.Correct}");
    }

    [Fact]
    public void One_tile_equals_the_number_above()
    {
        for (var seed = 0; seed < 50; seed++)
        {
            var questions = new Reflex2Questions(
                new()
                {
                    z = 12,
                    a = "t+-",
                    b = "n+-x",
                },
                Seeds.Random($"{seed}"),
                Seeds.Random("f")
            );
            for (var i = 0; i < 20; i++)
            {
                var question = questions.Next(i);
                var values = question.Tiles.Select(Numbers.Value).ToList();
                // IndexOf gives -1 when no tile has the value, so this also fails if the right
                // answer is missing.
                Assert.Equal(values.IndexOf(Numbers.Value(question.Top)), question.Correct);
                // The tiles rise by one from left to right: "1, 2, 1 + 2, 10 - 6" has the values 1
                // to 4, so "Two" above belongs to index 1.
                Assert.Equal(Enumerable.Range(values[0], 4), values);
                Assert.True(values[0] >= 1);
            }
        }
    }

    [Fact]
    public void Right_answers_give_nearly_full_points()
    {
        using var stage = new Stage(Host, "reflex2");
        var game = stage.Get<MG_reflex2>();
        for (var i = 0; i < 8; i++)
        {
            Host.StepFor(0.3);
            var value = Numbers.Value(game.questionLBL.Text);
            stage.Tap(game.answerButtons.First(tile => Numbers.Value(tile.Label.Text) == value).Node);
            stage.WaitForTurn();
        }
        // Eight questions have to bring more than 875 points each on average.
        Assert.True(Assert.Single(stage.Finished).userScore > 7000);
    }

    [Fact]
    public void After_a_mistake_the_values_are_shown()
    {
        using var stage = new Stage(Host, "reflex2");
        var game = stage.Get<MG_reflex2>();
        for (var i = 0; i < 8; i++)
        {
            Host.StepFor(0.3);
            var value = Numbers.Value(game.questionLBL.Text);
            var values = game.answerButtons.Select(tile => Numbers.Value(tile.Text)).ToList();
            // Runs before each answer, so it also makes sure that the values revealed in the last
            // turn are gone.
            Assert.All(game.worths, worth => Assert.Empty(worth.Text));
            var wrong = values.FindIndex(other => other != value);
            stage.Tap(game.answerButtons[wrong].Node);
            Host.StepFor(0.1);
            // Both the tapped tile and the right one explain themselves, but only if they show a
            // calculation. The space tells them apart: "10 - 6" gets "= 4", while "4" or "Four"
            // stays without a text.
            foreach (var k in new[] { wrong, values.IndexOf(value) })
                Assert.Equal(game.answerButtons[k].Text.Contains(' ') ? $"= {values[k]}" : "", game.worths[k].Text);
            stage.WaitForTurn();
        }
    }
}
