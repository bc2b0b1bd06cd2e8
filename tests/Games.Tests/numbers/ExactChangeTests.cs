/*
 * Plays the coin game by paying amounts with its coin buttons and then pressing the check button.
 * Tap chooses the next press from what is still missing, while the test pays the exact change, one
 * too much, and the exact change again after clearing a pile of coins. Mistakes are read from the
 * game's penalty count.
 */
namespace Games.Tests;

public sealed class ExactChangeTests : TestApp
{
    [CarefulPlayer("exactchange", 0.4, 1.2)]
    private static Node Tap(IMiniGameController playing)
    {
        var game = (MG_ExactChange)playing;
        if (game.Missing <= 0)
            return (game.Missing == 0 ? game.checkBT : game.clearBT).Node;
        // Takes the first coin that still fits. That is the largest one only while CoinValues runs
        // from high to low, and a coin of 1 has to exist or the index would be -1.
        return game._buttons[Array.FindIndex(MG_ExactChange.CoinValues, coin => coin <= game.Missing)];
    }

    [SeededPuzzle("exactchange", "Purchase { Price = 193, Product = 4 }", "0ebee87b4b30a2ea")]
    private static IEnumerable<string> Puzzle(ISeededRandom random, ISeededRandom forms) =>
        Enumerable.Range(0, 6).Select(_ => $"{MG_ExactChange.Purchase.Next(1000, random)}").ToList();

    [Fact]
    public void Only_the_exact_change_is_right()
    {
        using var stage = new Stage(Host, "exactchange", """{"timer":60,"questions":3,"x":1}""");
        var game = stage.Get<MG_ExactChange>();
        Pay(game.Change);
        Assert.Equal(0, game.penaltyCount);
        Pay(game.Change + 1);
        Assert.Equal(1, game.penaltyCount);

        // Removed coins don't count.
        for (var i = 0; i < 30; i++)
            stage.Tap(game._buttons[^1]);
        stage.Tap(game.clearBT.Node);
        Pay(game.Change);
        Assert.Equal(1, game.penaltyCount);
        Assert.Single(stage.Finished);

        void Pay(int change)
        {
            Host.StepFor(0.5);
            for (var i = 0; i < MG_ExactChange.CoinValues.Length; i++)
            {
                // Each coin is used as often as it fits, and CoinValues and _buttons have to share
                // their order because one index serves both.
                for (; change >= MG_ExactChange.CoinValues[i]; change -= MG_ExactChange.CoinValues[i])
                    stage.Tap(game._buttons[i]);
            }

            stage.Tap(game.checkBT.Node);
            stage.WaitForTurn();
        }
    }
}
