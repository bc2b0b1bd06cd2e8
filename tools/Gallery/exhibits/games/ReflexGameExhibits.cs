using Engine;
using Velmora.Tests;
using static Velmora.Gallery.GameExhibits;

namespace Velmora.Gallery;

/// <summary>The two games that compare sums in several states.</summary>
internal static class ReflexGameExhibits
{
    // "No" is always the correct answer to the first pair.
    [Exhibit("games/reflex-right", After = 1.15)]
    private static void ReflexRight(Node page) => Play(page, "reflex", "No");

    [Exhibit("games/reflex-wrong", After = 1.08)]
    private static void ReflexWrong(Node page) => Play(page, "reflex", "Yes");

    // The exhibit taps one tile, which may be right or wrong.
    [Exhibit("games/reflex2-answered", After = 1.17)]
    private static void Reflex2Answered(Node page) => Play(page, "reflex2", "Tile 1");
}
