/*
 * Opens the counting game through Play, with "Sheep" as the thing to tap.
 */
using Engine;
using Velmora.Tests;
using static Velmora.Gallery.GameExhibits;

namespace Velmora.Gallery;

internal static class SheepGameExhibits
{
    [Exhibit("games/counting-wrong", After = 1.4)]
    private static void CountingWrong(Node page) => Play(page, "counting", "Sheep");
}
