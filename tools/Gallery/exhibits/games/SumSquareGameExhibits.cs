using Engine;
using Velmora.Tests;
using static Velmora.Gallery.GameExhibits;

namespace Velmora.Gallery;

/// <summary>Moments of the square of sums.</summary>
internal static class SumSquareGameExhibits
{
    [Exhibit("games/puzzle3x3-begun", After = 4)]
    private static void Puzzle3x3Begun(Node page) => Play(page, "puzzle3x3", "Tile", 2.5);

    [Exhibit("games/puzzle3x3-intro", After = 1)]
    private static void Puzzle3x3Intro(Node page) => Play(page, "puzzle3x3");

    /// <summary>The first try is wrong.</summary>
    [Exhibit("games/puzzle3x3-played", After = 4)]
    private static void Puzzle3x3Played(Node page) =>
        MemoryExhibits.Played<MG_puzzle3x3>(
            page,
            "puzzle3x3",
            0.4,
            (game, tap) =>
            {
                var free = Array.IndexOf([.. game.Placed], null);
                if (free < 0 || game.Tiles[^1].Node.Scale.X < 1)
                    return null;
                var backwards = game.Puzzle.Operator is Equation.Operator.Subtraction or Equation.Operator.Division;
                var right = game.Tiles[free / 3 * 3 + (backwards ? 2 - free % 3 : free % 3)];
                var taken = game.Placed.Contains(right) || (tap < 8 && free == 2);
                return (taken ? game.Tiles.First(tile => tile != right && !game.Placed.Contains(tile)) : right).Node;
            }
        );
}
