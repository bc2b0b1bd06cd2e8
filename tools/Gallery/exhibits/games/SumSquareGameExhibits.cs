/*
 * Shows the sum square at its start, during play, in a dead end and after the time has run out.
 * The simple pages use Play; the two that need chosen tiles give MemoryExhibits.Played a function
 * that returns the next node to tap, or null for no tap.
 */
using Engine;
using Velmora.Tests;
using static Velmora.Gallery.GameExhibits;

namespace Velmora.Gallery;

/// <summary>The game with a square of sums in several states.</summary>
internal static class SumSquareGameExhibits
{
    [Exhibit("games/puzzle3x3-begun", After = 4)]
    private static void Puzzle3x3Begun(Node page) => Play(page, "puzzle3x3", "Tile", 2.5);

    [Exhibit("games/puzzle3x3-intro", After = 1)]
    private static void Puzzle3x3Intro(Node page) => Play(page, "puzzle3x3");

    /// <summary>The first attempt is wrong.</summary>
    [Exhibit("games/puzzle3x3-played", After = 4)]
    private static void Puzzle3x3Played(Node page) =>
        MemoryExhibits.Played<MG_puzzle3x3>(
            page,
            "puzzle3x3",
            0.4,
            (game, tap) =>
            {
                // The first empty place, or -1 when the square is full.
                var free = Array.IndexOf([.. game.Placed], null);
                // The last tile reaches full scale when the tiles have appeared, so nothing is
                // tapped before that.
                if (free < 0 || game.Tiles[^1].Node.Scale.X < 1)
                    return null;
                var backwards = game.Puzzle.Operator is Equation.Operator.Subtraction or Equation.Operator.Division;
                // Subtraction and division take each row's tiles in reverse. For place 3 that is
                // tile 5, while the other operators take tile 3.
                var right = game.Tiles[free / 3 * 3 + (backwards ? 2 - free % 3 : free % 3)];
                // Before tap 8 the third place gets a wrong tile. With addition, tile 3 goes to
                // place 2, so place 3 finds its own tile taken and gets tile 2.
                var taken = game.Placed.Contains(right) || (tap < 8 && free == 2);
                return (taken ? game.Tiles.First(tile => tile != right && !game.Placed.Contains(tile)) : right).Node;
            }
        );

    /// <summary>The first row is correct, but makes the other rows impossible.</summary>
    [Exhibit("games/puzzle3x3-nowhere", After = 5)]
    private static void Puzzle3x3Nowhere(Node page) =>
        MemoryExhibits.Played<MG_puzzle3x3>(
            page,
            "puzzle3x3",
            0.4,
            (game, tap) => tap < 3 && game.Tiles[^1].Node.Scale.X >= 1 ? DeadEnd(game)?[tap].Node : null
        );

    /// <summary>The time runs out, and the game shows the solution.</summary>
    [Exhibit("games/puzzle3x3-unsolved", After = 7.8)]
    private static void Puzzle3x3Unsolved(Node page) => Play(page, "puzzle3x3", config: """{"timer": 5, "operatorTypes": "+"}""");

    /// <summary>
    /// Finds three different tiles that form a correct row while Finish has no solution for the
    /// rest, or null if there are none. It runs again for each tap, and the fixed search order
    /// gives the same three tiles as long as the puzzle is unchanged.
    /// </summary>
    private static NumberTile[]? DeadEnd(MG_puzzle3x3 game) =>
        (
            from x in game.Tiles
            from y in game.Tiles
            from result in game.Tiles
            where x != y && y != result && result != x && game.Puzzle.IsRight(x.Number, y.Number, result.Number)
            where game.Puzzle.Finish([.. game.Tiles.Except([x, y, result]).Select(tile => tile.Number)]) == null
            select (NumberTile[])[x, y, result]
        ).FirstOrDefault();
}
