/*
 * Checks the dot counting game on two levels. The generator tests draw questions from a
 * DotPatterns built on a clamped config and compare the count, the answers and the places of the
 * dots with each other. The stage test plays four questions through the host and taps the tile
 * that shows the count. Tap and Puzzle are marked with the game's key: one picks the right tile of
 * a running game, the other writes seeded questions as text.
 */
namespace Games.Tests;

public sealed class DotCountTests : TestApp
{
    [CarefulPlayer("dotcount", 2, 5)]
    private static Node Tap(IMiniGameController playing)
    {
        var game = (MG_countDots)playing;
        return game.answerButtons[game.Question.Correct].Node;
    }

    private static MG_countDots.countDotsConfig Config(int min, int max, string mods)
    {
        var config = new MG_countDots.countDotsConfig
        {
            minDots = min,
            maxDots = max,
            dotMods = mods,
        };
        // The tests pass ranges such as int.MinValue to -5, so the limits have to be applied
        // before a generator gets the config.
        config.Clamp();
        return config;
    }

    [SeededPuzzle(
        "dotcount",
        "18 | 16 | -270.0 -270.0 False, -135.0 -270.0 False, 0.0 -270.0 False, 135.0 -270.0 False, 270.0 -270.0 False, -270.0 -90.0 False, -135.0 -90.0 False, 0.0 -90.0 False, 135.0 -90.0 False, 270.0 -90.0 False, -270.0 90.0 False, -135.0 90.0 False, 0.0 90.0 False, 135.0 90.0 False, 270.0 90.0 False, -135.0 270.0 False, 0.0 270.0 False, 135.0 270.0 False",
        "e630002bd9eb4a5f"
    )]
    private static IEnumerable<string> Puzzle(ISeededRandom random, ISeededRandom forms)
    {
        var patterns = new DotPatterns(Config(4, 24, "+-"), random);
        // The eight questions share one generator and one random source, so each text depends on
        // the draws before it.
        for (var i = 0; i < 8; i++)
        {
            var question = patterns.Next(i);
            var dots = question.Dots.Select(dot => FormattableString.Invariant($"{dot.Place.X:F1} {dot.Place.Y:F1} {dot.Missing}"));
            yield return $"{question.Count} | {question.FirstAnswer} | {string.Join(", ", dots)}";
        }
    }

    [Theory, InlineData(1, 8, ""), InlineData(4, 24, "+-"), InlineData(3, 12, "+"), InlineData(2, 20, "-")]
    public void The_right_number_is_among_the_answers_and_every_dot_can_be_seen(int min, int max, string mods)
    {
        for (var seed = 0; seed < 1000; seed++)
        {
            var patterns = new DotPatterns(Config(min, max, mods), Seeds.Random($"{seed}"));
            var before = 0;
            for (var i = 0; i < 8; i++)
            {
                var question = patterns.Next(i);
                var dots = question.Dots;
                // Missing dots stay in the list. They don't count towards the answer, but the
                // checks of place and distance below include them.
                Assert.Equal(question.Count, dots.Count(dot => !dot.Missing));
                Assert.InRange(question.Count, min, max);
                Assert.NotEqual(before, question.Count);
                Assert.InRange(question.Correct, 0, 3);
                Assert.True(question.FirstAnswer >= 1);
                // The limit is a square and not a circle: a dot at (270, -270) passes, although it
                // is about 382 from the middle.
                foreach (var dot in dots)
                    Assert.True(MathF.Max(MathF.Abs(dot.Place.X), MathF.Abs(dot.Place.Y)) <= 300.5f);
                for (var a = 0; a < dots.Count; a++)
                {
                    for (var b = 0; b < a; b++)
                        Assert.True((dots[a].Place - dots[b].Place).Length() > 25);
                }

                before = question.Count;
            }
        }
    }

    /// <summary>
    /// Only the change from one question to the next is checked, not the range: 1 to 1 holds a
    /// single count, so two different neighbours can't both lie in it.
    /// </summary>
    [Theory, InlineData(1, 1), InlineData(7, 7), InlineData(500, 900), InlineData(int.MinValue, -5)]
    public void A_range_that_no_pattern_reaches_still_gives_questions(int min, int max)
    {
        var patterns = new DotPatterns(Config(min, max, ""), Seeds.Random("narrow"));
        var counts = Enumerable.Range(0, 12).Select(i => patterns.Next(i).Count).ToList();
        Assert.All(counts.Zip(counts.Skip(1)), pair => Assert.NotEqual(pair.First, pair.Second));
    }

    [Fact]
    public void Right_answers_give_nearly_full_points_with_another_shape()
    {
        using var stage = new Stage(Host, "dotcount", """{"timer":8,"questions":4,"maxDots":20,"dotShapeInfo":{"key":"cactus"}}""");
        var game = stage.Get<MG_countDots>();
        for (var i = 0; i < 4; i++)
        {
            Host.StepFor(0.3);
            stage.Tap(game.answerButtons.First(tile => tile.Label.Text == $"{game.Question.Count}").Node);
            stage.WaitForTurn();
        }
        Assert.True(Assert.Single(stage.Finished).userScore > 3500);
    }
}
