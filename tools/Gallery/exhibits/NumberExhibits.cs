/*
 * Answers number games by passing MemoryExhibits.Played a function that picks the next button. The
 * question games share Answer, which turns the index of the correct button into a node and goes
 * wrong once. SumItUp and ExactChange instead work out a button from the amount still missing, and
 * make no deliberate mistake.
 */
using Engine;

namespace Velmora.Gallery;

/// <summary>Number games that play by themselves, with a mistake in the third answer. Use "film" to see them.</summary>
internal static class NumberExhibits
{
    /// <summary>
    /// Taps count from 0, so this is the third.
    /// </summary>
    private const int Mistake = 2;

    [Exhibit("games/dotcount-played", After = 3)]
    private static void DotCount(Node page) =>
        MemoryExhibits.Played<MG_countDots>(page, "dotcount", 1.2, (game, tap) => Answer(game.answerButtons, game.Question.Correct, tap));

    [Exhibit("games/riddle1-played", After = 3)]
    private static void Riddle(Node page) =>
        MemoryExhibits.Played<MG_riddle2>(page, "riddle1", 1.2, (game, tap) => Answer(game.answerButtons, game.Question.Correct, tap));

    [Exhibit("games/rollcount-played", After = 3)]
    private static void RollCount(Node page) =>
        MemoryExhibits.Played<MG_rollCount>(page, "rollcount", 1.2, (game, tap) => Answer(game.answerButtons, game.Question.Correct, tap));

    [Exhibit("games/sliceanddice-played", After = 2.6)]
    private static void SliceAndDice(Node page) =>
        MemoryExhibits.Played<MG_SliceAndDice>(
            page,
            "sliceanddice",
            1.2,
            (game, tap) => Answer(game.answerButtons, game.Question.Answer, tap)
        );

    /// <summary>
    /// Takes the button at index n as worth n + 1. The cap is 9 on even taps and 8 on odd ones:
    /// with 14 missing, tap 0 picks 9, and tap 1 picks the remaining 5 at index 4.
    /// </summary>
    [Exhibit("games/additionaddiction-played", After = 3)]
    private static void SumItUp(Node page) =>
        MemoryExhibits.Played<MG_additionAddiction>(
            page,
            "additionaddiction",
            0.5,
            (game, tap) => game._buttons[Math.Clamp(game.Target - game.Sum, 1, 9 - tap % 2) - 1].Node
        );

    [Exhibit("games/nonplussed-played", After = 2.6)]
    private static void Nonplussed(Node page) =>
        MemoryExhibits.Played<MG_Nonplussed>(page, "nonplussed", 1.2, (game, tap) => Answer(game._buttons, game.Question.Correct, tap));

    [Exhibit("games/lowpop-played", After = 3)]
    private static void LowPop(Node page) =>
        MemoryExhibits.Played<MG_LowPop>(
            page,
            "lowpop",
            0.5,
            (game, tap) =>
            {
                // Cells are tapped in list order, so the first usable cell must be the right one.
                // The mistake takes the last.
                var left = game.Cells.Where(cell => cell.Button.Interactable).ToList();
                return (tap == Mistake ? left.LastOrDefault() : left.FirstOrDefault())?.Node;
            }
        );

    /// <summary>
    /// Picks the first coin that fits, so CoinValues must run from large to small, in the order of
    /// the buttons, and end with a coin that fits any amount. At zero missing it confirms, and
    /// below zero it clears.
    /// </summary>
    [Exhibit("games/exactchange-played", After = 3)]
    private static void ExactChange(Node page) =>
        MemoryExhibits.Played<MG_ExactChange>(
            page,
            "exactchange",
            0.4,
            (game, _) =>
                game.Missing <= 0
                    ? (game.Missing == 0 ? game.checkBT : game.clearBT).Node
                    : game._buttons[Array.FindIndex(MG_ExactChange.CoinValues, coin => coin <= game.Missing)]
        );

    /// <summary>
    /// The mistake is the next button, wrapped: with four buttons, a correct index of 3 gives 0.
    /// </summary>
    private static Node Answer<T>(IReadOnlyList<T> buttons, int correct, int tap)
        where T : Component => buttons[tap == Mistake ? (correct + 1) % buttons.Count : correct].Node;
}
