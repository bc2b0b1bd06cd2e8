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
}
