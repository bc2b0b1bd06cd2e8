/*
 * Builds skiing pages: some open a stock slope with PlayLevel for the viewer, others let a
 * SkiPlayer ski it through PlaySlope. The crash page uses neither, because it needs its own slope
 * and nobody steering.
 */
using Engine;
using Velmora.Tests;
using static Velmora.Gallery.GameExhibits;

namespace Velmora.Gallery;

/// <summary>The ski slopes, played by an automatic player.</summary>
internal static class SkiGameExhibits
{
    [Exhibit("games/skiing-forest")]
    private static void SkiingForest(Node page) => PlayLevel(page, "skiing", "skiing-forest");

    [Exhibit("games/skiing-yeti")]
    private static void SkiingYeti(Node page) => PlayLevel(page, "skiing", "skiing-yeti");

    [Exhibit("games/skiing-played", After = 9)]
    private static void SkiingPlayed(Node page) => PlaySlope(page, "skiing");

    [Exhibit("games/skiing-forest-played", After = 9)]
    private static void SkiingForestPlayed(Node page) => PlaySlope(page, "skiing-forest");

    [Exhibit("games/skiing-yeti-played", After = 9)]
    private static void SkiingYetiPlayed(Node page) => PlaySlope(page, "skiing-yeti");

    /// <summary>
    /// Play gets no automatic player, so nothing steers around the yeti that the level text puts on
    /// the slope.
    /// </summary>
    [Exhibit("games/skiing-crash", After = 9)]
    private static void SkiingCrash(Node page) =>
        Play(page, "skiing", config: Json.Write(SkiLevel.Read("ground = Dusk\nturns = -1200 1200 -1200\nYeti_Hungry 0.8 -330")));

    /// <summary>
    /// The same run as SkiingPlayed; only After differs, with 50 in place of 9.
    /// </summary>
    [Exhibit("games/skiing-finished", After = 50)]
    private static void SkiingFinished(Node page) => PlaySlope(page, "skiing");

    internal static void PlaySlope(Node page, string record) =>
        PlayItself<MG_DownhillSkiing>(page, "skiing", StockGames.Level(record), game => new SkiPlayer(App.Host, game).Play);
}
