/*
 * Tests the riddle1 game at two levels: the question generator alone, and a whole game on a stage.
 * Generator tests pass their settings through Config, which clamps them, and use seeded random
 * sources, so a failing seed can be repeated. One test solves the riddles row by row as a player
 * would, and the last one taps the right tile for three turns and looks at the final score.
 */
namespace Games.Tests;

public sealed class Riddle2Tests : TestApp
{
    [CarefulPlayer("riddle1", 6, 16)]
    private static Node Tap(IMiniGameController playing)
    {
        var game = (MG_riddle2)playing;
        return game.answerButtons[game.Question.Correct].Node;
    }

    private static MG_riddle2.Riddle2Config Config(int unknowns, int largest)
    {
        var config = new MG_riddle2.Riddle2Config { numberOfUnknowns = unknowns, maxNumberRange = largest };
        config.Clamp();
        return config;
    }

    /// <summary>
    /// The unknown's number is an index into "ABC", so this works for at most three unknowns.
    /// Coefficients 5 and 11 of unknowns 0 and 1 with total 110 give "5A + 11B = 110".
    /// </summary>
    private static string Text(Riddle2Questions.Row row) =>
        string.Join(" + ", row.Terms.Select(term => $"{term.Coefficient}{"ABC"[term.Unknown]}")) + $" = {row.Total}";

    [SeededPuzzle("riddle1", "4A = 44, 5A + 11B = 110, 7A + 2B = 87 | 84 | 4, 26", "a3d9e59c1daa0910")]
    private static IEnumerable<string> Puzzle(ISeededRandom random, ISeededRandom forms)
    {
        var questions = new Riddle2Questions(Config(2, 11), 33, random, forms);
        for (var i = 0; i < 5; i++)
        {
            var question = questions.Next(i);
            yield return $"{string.Join(", ", question.Rows.Select(Text))} | {question.FirstAnswer} | {string.Join(", ", question.Pictures)}";
        }
    }

    /// <summary>
    /// Seven unknowns with three pictures can pass only if Clamp lowers the count to three or
    /// fewer, because the unknowns need distinct pictures.
    /// </summary>
    [Theory, InlineData(1, 11, 1), InlineData(2, 11, 2), InlineData(3, 11, 8), InlineData(7, 1, 3), InlineData(3, int.MaxValue, 33)]
    public void Each_row_reveals_one_number_and_the_last_sum_follows_from_them(int unknowns, int largest, int pictures)
    {
        var config = Config(unknowns, largest);
        for (var seed = 0; seed < 500; seed++)
        {
            var questions = new Riddle2Questions(config, pictures, Seeds.Random($"{seed}"), Seeds.Random("p"));
            for (var i = 0; i < 8; i++)
            {
                var question = questions.Next(i);
                var known = new Dictionary<int, int>();
                foreach (var row in question.Rows.SkipLast(1))
                {
                    // A row before the last must bring in exactly one unsolved unknown; with none
                    // or two, Assert.Single fails.
                    var unknown = Assert.Single(row.Terms, term => !known.ContainsKey(term.Unknown));
                    var rest = row.Total - row.Terms.Where(term => term != unknown).Sum(term => term.Coefficient * known[term.Unknown]);
                    // Checked before the division, which would silently drop a remainder. With A =
                    // 11, the row 5A + 11B = 110 leaves 55, and 55 / 11 gives B = 5.
                    Assert.Equal(0, rest % unknown.Coefficient);
                    known[unknown.Unknown] = rest / unknown.Coefficient;
                }
                // The last row may use solved unknowns only: the lookup throws for another one.
                Assert.Equal(question.Answer, question.Rows[^1].Terms.Sum(term => term.Coefficient * known[term.Unknown]));
                Assert.InRange(question.Correct, 0, 3);
                // Each unknown needs a picture of its own.
                Assert.Equal(config.numberOfUnknowns, question.Pictures.Distinct().Count());
                Assert.All(question.Pictures, picture => Assert.InRange(picture, 0, pictures - 1));
            }
        }
    }

    [Theory, InlineData(1), InlineData(3)]
    public void Right_answers_give_nearly_full_points(int unknowns)
    {
        using var stage = new Stage(Host, "riddle1", $$"""{"timer":30,"questions":3,"numberOfUnknowns":{{unknowns}}}""");
        var game = stage.Get<MG_riddle2>();
        for (var i = 0; i < 3; i++)
        {
            Host.StepFor(0.4);
            // Finds the tile by its label instead of by Correct, so the test also fails if no tile
            // shows the answer.
            stage.Tap(game.answerButtons.First(tile => tile.Label.Text == $"{game.Question.Answer}").Node);
            stage.WaitForTurn();
        }
        Assert.True(Assert.Single(stage.Finished).userScore > 2700);
    }
}
