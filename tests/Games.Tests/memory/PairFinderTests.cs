/*
 * Checks the game that hides one equal pair among different cards. HiddenPair.Make is tested alone
 * over many seeds, while the running game is driven through a Stage that taps nodes and steps the
 * Host's time. Tap and Puzzle supply a right answer and printed deals under their attributes.
 */
namespace Games.Tests;

public sealed class PairFinderTests : TestApp
{
    [CarefulPlayer("pairfinder", 1.2, 4)]
    private static Node Tap(IMiniGameController game) => ((MG_pairFinder)game).Pair.First().Node;

    [SeededPuzzle("pairfinder", "4 16 29 6 8 26 2 6 18", "ebc9415b5f27fab6")]
    private static IEnumerable<string> Puzzle(ISeededRandom random, ISeededRandom _) =>
        Enumerable.Range(0, 5).Select(_ => string.Join(" ", HiddenPair.Make(9, 33, random).Cards));

    [Theory]
    [InlineData(9, 8)]
    [InlineData(3, 2)]
    [InlineData(48, 100)]
    public void One_card_is_there_twice_and_all_others_once(int count, int collectionSize)
    {
        // A collection of 8 is just enough for 9 cards: 8 different ones plus the repeated one, so
        // (9, 8) leaves no spare.
        for (var seed = 0; seed < 200; seed++)
        {
            var (twice, cards) = HiddenPair.Make(count, collectionSize, Seeds.Random($"{seed}"));
            Assert.Equal((count, count - 1, 2), (cards.Count, cards.Distinct().Count(), cards.Count(card => card == twice)));
        }
    }

    [Fact]
    public void Either_card_of_the_pair_is_right_and_only_the_first_tap_counts()
    {
        using var stage = new Stage(Host, "pairfinder");
        var game = stage.Get<MG_pairFinder>();
        foreach (var which in new[] { 0, 1 })
        {
            Host.StepFor(0.8);
            var (right, wrong) = (game.Pair.ElementAt(which), game.Others.First());
            stage.Tap(right.Node);
            // This tap would be a mistake if it counted. A penalty count of 0 shows that the right
            // tap before it had already decided the turn.
            stage.Tap(wrong.Node);
            stage.WaitForTurn();
            Assert.Equal(0, game.penaltyCount);
        }
        Assert.InRange(game.ScoreEarned, 1500, 2000);
        Host.StepFor(0.8);
        stage.Tap(game.Others.First().Node);
        stage.WaitForTurn();
        Assert.Equal(1, game.penaltyCount);
    }
}
