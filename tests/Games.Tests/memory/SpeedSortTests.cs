/*
 * Checks the game that sorts a stack of cards to two sides. SortingStack.Make is tested for an
 * even split and different samples, and a staged game for fast tapping. Next is the answer button
 * for the current card, so it has to be read again before each tap.
 */
namespace Games.Tests;

public sealed class SpeedSortTests : TestApp
{
    [CarefulPlayer("speedsort", 0.4, 0.9)]
    private static Node Tap(IMiniGameController game) => ((MG_SpeedSort)game).Next.Node;

    [SeededPuzzle("speedsort", "1001101010 12 7", "3385827a1ec3247a")]
    private static IEnumerable<string> Puzzle(ISeededRandom random, ISeededRandom _) =>
        Enumerable
            .Range(0, 5)
            .Select(_ => SortingStack.Make(10, 33, random))
            .Select(stack => $"{string.Join("", stack.Sides)} {stack.Left} {stack.Right}");

    [Theory]
    [InlineData(1, 1)]
    [InlineData(5, 3)]
    [InlineData(10, 5)]
    public void Half_of_the_cards_belong_to_each_side_and_the_samples_differ(int cards, int left)
    {
        for (var seed = 0; seed < 1000; seed++)
        {
            // The collection size runs from 2 to 6; two is the least that allows different
            // samples. An odd stack gives its extra card to side 0, so 5 cards split into 3 and 2.
            var stack = SortingStack.Make(cards, 2 + seed % 5, Seeds.Random($"{seed}"));
            Assert.Equal((cards, left), (stack.Sides.Length, stack.Sides.Count(side => side == 0)));
            Assert.NotEqual(stack.Left, stack.Right);
        }
    }

    [Fact]
    public void Each_quick_tap_counts_and_a_wrong_one_ends_the_stack()
    {
        using var stage = new Stage(Host, "speedsort");
        var game = stage.Get<MG_SpeedSort>();
        // The second tap of a double tap would belong to the previous stack.
        stage.Tap(game.answerButtons.First(side => side != game.Next).Node);
        Host.StepFor(0.2);
        for (var card = 0; card < 6; card++)
            stage.Tap(game.Next.Node);
        Assert.False(game.GamePlaying);
        stage.WaitForTurn();
        Assert.InRange(game.ScoreEarned, 900, 1000);
        Host.StepFor(0.2);
        stage.Tap(game.Next.Node);
        stage.Tap(game.answerButtons.First(side => side != game.Next).Node);
        Host.StepFor(0.2);
        // One penalty in all: the wrong tap just before counted, the one at the very start of the
        // game did not.
        Assert.Equal((false, 1), (game.GamePlaying, game.penaltyCount));
    }
}
