/*
 * Checks the puzzle in which the heaviest thing must be found from a set of scales. ScaleQuestions
 * is tested by drawing conclusions from the scales alone, without looking at weights, and the
 * running game is started with extreme options. In the game, an answer is accepted only after the
 * scales have tipped, so time has to pass before the tap.
 */
namespace Games.Tests;

public sealed class TipTheScaleTests : TestApp
{
    [CarefulPlayer("tipthescale", 3, 7)]
    private static Node Tap(IMiniGameController game) => ((MG_tip_the_scale)game).CorrectButton;

    [SeededPuzzle("tipthescale", "13+12+18 1 18|13, 18|12, 12|13+18", "8fbb13505d354741")]
    private static IEnumerable<string> Puzzle(ISeededRandom random, ISeededRandom _)
    {
        // The expected text lists the answers, the index of the heaviest one and the scales. Index
        // 1 in "13+12+18" is 12, and the scale "12|13+18" alone proves it.
        var questions = new ScaleQuestions(5, 4, 6, 33, random);
        return Enumerable
            .Range(0, 6)
            .Select(_ => questions.Next())
            .Select(question => $"{Text(question.Answers)} {question.Heaviest} {string.Join(", ", question.Scales.Select(Pans))}");

        static string Pans(ScaleQuestions.Scale scale) => $"{Text(scale.Left)}|{Text(scale.Right)}";

        static string Text(IEnumerable<ScaleQuestions.Thing> things) => string.Join("+", things.Select(thing => thing.Item));
    }

    /// <summary>
    /// A thing that outweighs a pan is heavier than each thing on it. From scale to scale this must prove that it is heavier than
    /// all others.
    /// </summary>
    [Theory]
    [InlineData(3, 3, 1)]
    [InlineData(5, 4, 6)]
    [InlineData(8, 4, 7)]
    public void The_scales_prove_which_thing_is_the_heaviest(int scales, int objects, int questions)
    {
        for (var seed = 0; seed < 1000; seed++)
        {
            var round = new ScaleQuestions(scales, objects, questions, 10, Seeds.Random($"{seed}"));
            for (var i = 0; i < questions; i++)
            {
                var question = round.Next();
                // The first half of a round is smaller by two scales and one thing. With 6
                // questions this holds for 0, 1 and 2; with an odd number, the middle question is
                // included.
                var less = questions > 2 * i;
                Assert.Equal(less ? (scales - 2, objects - 1) : (scales, objects), (question.Scales.Count, question.Answers.Count));
                // Holds the heaviest thing and whatever has been proved lighter than it so far.
                var lighter = new HashSet<ScaleQuestions.Thing> { question.Answers[question.Heaviest] };
                // One scale may depend on a link that a later scale provides, so the scales are
                // read repeatedly. A useful pass adds at least one thing, so as many passes as
                // there are things are enough.
                for (var step = 0; step < objects; step++)
                {
                    foreach (var scale in question.Scales)
                    {
                        var (up, down) = scale.RightIsHeavier ? (scale.Left, scale.Right) : (scale.Right, scale.Left);
                        // Only a single thing on the lower pan allows a conclusion. Two things
                        // that outweigh a third do not show that either of them is heavier.
                        if (down.Count == 1 && lighter.Contains(down[0]))
                            lighter.UnionWith(up);
                    }
                }
                // A thing missing from the set could not be ruled out by the player, so the puzzle
                // would have no provable answer.
                Assert.Equal(question.Answers.ToHashSet(), lighter);
            }
        }
    }

    /// <summary>With any options, the scales fit on the board and the right answer is among the answers.</summary>
    [Theory]
    [InlineData("""{"x": 0, "y": 0, "questions": -4}""", 1, 2)]
    [InlineData("""{"x": 999, "y": 999, "collectionInfo": {"assetKey": "no such thing"}}""", 6, 3)]
    public void Invalid_options_give_readable_scales(string config, int scales, int answers)
    {
        using var stage = new Stage(Host, "tipthescale", config);
        var game = stage.Get<MG_tip_the_scale>();
        Assert.Equal((scales, answers), (game.Node.FindChildren<ScaleHelper>().Count, game.answerButtons.Count));
        // This tap comes too early and must be ignored, so the same question is still open for the
        // second tap.
        stage.Tap(game.CorrectButton);
        Assert.True(game.GamePlaying, "nobody answers before the scales have tipped");
        Host.StepFor(2);
        stage.Tap(game.CorrectButton);
        stage.WaitForTurn();
        Assert.True(game.ScoreEarned > 0);
    }
}
