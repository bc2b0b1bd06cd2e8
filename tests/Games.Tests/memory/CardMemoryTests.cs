/*
 * Checks the card memory game, in which the player says whether a card is the same as the one
 * before it. RepeatedCards is tested alone over many seeds, and a played round shows how a mistake
 * affects the score. A sequence begins with First, and each Next then updates Same.
 */
namespace Games.Tests;

public sealed class CardMemoryTests : TestApp
{
    [CarefulPlayer("cardmemory", 0.6, 1.6)]
    private static Node Tap(IMiniGameController game) => ((MG_cardMemory)game).Solution.Node;

    [SeededPuzzle("cardmemory", "2", "595aea5c54c18dd1")]
    private static IEnumerable<string> Puzzle(ISeededRandom random, ISeededRandom _)
    {
        var cards = new RepeatedCards(33, random);
        // Same belongs to the card that Next has just returned, so Next must stay on its left.
        return [$"{cards.First()}", .. Enumerable.Range(0, 20).Select(_ => $"{cards.Next()} {cards.Same}")];
    }

    [Theory]
    [InlineData(2)]
    [InlineData(33)]
    public void The_answer_is_correct_and_never_the_same_six_times_in_a_row(int collectionSize)
    {
        for (var seed = 0; seed < 500; seed++)
        {
            var cards = new RepeatedCards(collectionSize, Seeds.Random($"{seed}"));
            var (before, last, alike) = (cards.First(), (bool?)null, 0);
            for (var i = 0; i < 50; i++)
            {
                var card = cards.Next();
                Assert.Equal(card == before, cards.Same);
                // Counts how long the same answer has been repeated: yes, yes, no gives 1, 2, 1.
                // The null in last makes the first answer start at 1.
                alike = cards.Same == last ? alike + 1 : 1;
                Assert.InRange(alike, 1, 5);
                (before, last) = (card, cards.Same);
            }
        }
    }

    /// <summary>
    /// The third question gets the button that is not the solution. The other three earn 800 to
    /// 1000 points each, hence 2400 to 3000.
    /// </summary>
    [Fact]
    public void One_mistake_of_four_gives_the_points_of_three_answers()
    {
        using var stage = new Stage(Host, "cardmemory", "{\"questions\": 4, \"timer\": 5}");
        var game = stage.Get<MG_cardMemory>();
        for (var i = 0; i < 4; i++)
        {
            Host.StepFor(0.5);
            stage.Tap(
                (
                    i != 2 ? game.Solution
                    : game.Solution == game.yesButton ? game.noButton
                    : game.yesButton
                ).Node
            );
            stage.WaitForTurn();
        }
        Assert.True(Host.StepUntil(() => stage.Finished.Count > 0, 5));
        Assert.Equal(1, game.penaltyCount);
        Assert.InRange(stage.Finished[0].userScore, 2400, 3000);
    }
}
