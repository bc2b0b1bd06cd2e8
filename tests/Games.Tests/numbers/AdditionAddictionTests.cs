/*
 * Checks the game that taps number tiles until their sum reaches a target. Targets and Solution
 * are called directly, and one staged game goes through three questions: a hit, a sum that is too
 * high and another hit. The tile with value n is _buttons[n - 1], and a tapped tile needs a pause
 * before it counts again.
 */
namespace Games.Tests;

public sealed class AdditionAddictionTests : TestApp
{
    [CarefulPlayer("additionaddiction", 0.7, 1.4)]
    private static Node Tap(IMiniGameController playing)
    {
        var game = (MG_additionAddiction)playing;
        // Avoid the last tile, which may not be ready yet.
        var left = game.Target - game.Sum;
        // Takes the largest useful tile, switching between 9 and 8 by the parity of the sum so
        // that none is repeated at once. For 20 this gives 9, then 8 at the odd sum 9, then the
        // remaining 3.
        return game._buttons[Math.Min(left, game.Sum % 2 == 0 ? 9 : 8) - 1].Node;
    }

    [SeededPuzzle("additionaddiction", "19, 18, 19, 15, 9, 17, 6, 13, 13, 6, 12, 12, 9, 13, 8", "151caf6174a2b147")]
    private static IEnumerable<string> Puzzle(ISeededRandom random, ISeededRandom forms) =>
        [
            string.Join(
                ", ",
                MG_additionAddiction.Targets(
                    new()
                    {
                        x = 20,
                        y = 6,
                        questions = 10,
                    },
                    random
                )
            ),
        ];

    [Fact]
    public void The_solution_reaches_the_number_without_the_tile_of_the_mistake()
    {
        for (var target = 6; target <= 20; target++)
        {
            // Mistake 0 excludes nothing, as the tiles start at 1. The tiles must be distinct
            // because a tile just tapped cannot be used again at once.
            for (var mistake = 0; mistake <= 9; mistake++)
            {
                var tiles = MG_additionAddiction.Solution(target, mistake)!;
                Assert.Equal(target, tiles.Sum());
                Assert.Equal(tiles.Count, tiles.Distinct().Count());
                Assert.DoesNotContain(mistake, tiles);
            }
        }
    }

    [Fact]
    public void Tapped_tiles_are_added_and_can_be_tapped_again_after_a_pause()
    {
        using var stage = new Stage(Host, "additionaddiction", """{"timer":8,"questions":3,"x":9,"y":9,"z":11}""");
        var game = stage.Get<MG_additionAddiction>();

        Tap(3);
        // Only 0.1 seconds have passed since the first tap, so this one is ignored and the sum
        // stays 3.
        Tap(3);
        Assert.Equal(3, game.Sum);
        Host.StepFor(1.3);
        Tap(3);
        Assert.Equal(6, game.Sum);
        Host.StepFor(1.3);
        Tap(3);
        stage.WaitForTurn();
        Assert.Equal((0, 0), (game.penaltyCount, game.Sum));
        var score = game.ScoreEarned;
        Assert.InRange(score, 500, 800);

        // A sum above the target ends the question too.
        Tap(8);
        Tap(3);
        stage.WaitForTurn();
        // 8 + 3 is 11 and misses the target 9, so there is a penalty and the score stays as it was
        // after the first question.
        Assert.Equal((1, score), (game.penaltyCount, game.ScoreEarned));

        Tap(9);
        stage.WaitForTurn();
        Assert.Single(stage.Finished);

        void Tap(int value)
        {
            stage.Tap(game._buttons[value - 1].Node);
            Host.StepFor(0.1);
        }
    }
}
