/*
 * Checks the dot sequence game, where the dots must be tapped in their order and the answer
 * decides how many dots come next. Each case plays one question, waits for the following one and
 * compares the counts. The number of dots stays between 2 and 12.
 */
namespace Games.Tests;

[BuildsOnAnswers("dotsequence")]
public sealed class DotSequenceTests : TestApp
{
    [CarefulPlayer("dotsequence", 0.4, 0.9)]
    private static Node Tap(IMiniGameController playing) => ((MG_dotSequence)playing).Next?.Node ?? playing.Node;

    [SeededPuzzle("dotsequence", "6 4", "2ff73e08f88cd6ad")]
    private static IEnumerable<string> Puzzle(ISeededRandom random, ISeededRandom _) =>
        Enumerable.Range(2, 6).Select(dots => string.Join(" ", FreePlaces.Draw(dots, 12, random)));

    [Theory]
    [InlineData(2, true, 3)]
    [InlineData(2, false, 2)]
    [InlineData(12, true, 12)]
    [InlineData(30, false, 12)]
    public void Right_answers_add_a_dot_and_mistakes_remove_one(int dots, bool right, int next)
    {
        using var stage = new Stage(Host, "dotsequence", $"{{\"questions\": 2, \"timer\": 8, \"dotCount\": {dots}}}");
        var game = stage.Get<MG_dotSequence>();
        Ready();
        Assert.Equal(Math.Min(dots, 12), game.Dots.Count);
        // Dots are due in the order of the list, so the second one is a mistake as the first tap.
        if (!right)
            stage.Tap(game.Dots[1].Node);
        while (right && game.Next is { } due)
            stage.Tap(due.Node);
        Host.StepFor(0.3);
        Assert.False(game.GamePlaying);
        // Waits until the answered question is gone, so that Ready sees the new dots and not the
        // old ones.
        Assert.True(Host.StepUntil(() => game.Next == null || !game.Dots[0].pressEnabled, 3));
        Ready();
        Assert.Equal(next, game.Dots.Count);

        void Ready() => Assert.True(Host.StepUntil(() => game.GamePlaying && game.Next is { pressEnabled: true }, 15));
    }
}
