using Engine;
using Velmora.Tests;
using static Velmora.Gallery.GameExhibits;

namespace Velmora.Gallery;

/// <summary>Moments of the two games that compare sums.</summary>
internal static class ReflexGameExhibits
{
    // The first pair never matches.
    [Exhibit("games/reflex-right", After = 1.15)]
    private static void ReflexRight(Node page) => Play(page, "reflex", "No");

    [Exhibit("games/reflex-wrong", After = 1.08)]
    private static void ReflexWrong(Node page) => Play(page, "reflex", "Yes");

    // Each tile once: one of them is right.
    [Exhibit("games/reflex2-answered", After = 1.17)]
    private static void Reflex2Answered(Node page) => Play(page, "reflex2", "Tile 1");
}
