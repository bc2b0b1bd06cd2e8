/*
 * Opens the whichsign game through Play, with "Tile 0" as the tile to tap.
 */
using Engine;
using Velmora.Tests;
using static Velmora.Gallery.GameExhibits;

namespace Velmora.Gallery;

internal static class WhichSignGameExhibits
{
    [Exhibit("games/whichsign-answered", After = 1.5)]
    private static void WhichSignAnswered(Node page) => Play(page, "whichsign", "Tile 0");
}
