/*
 * Builds pages on which a SquidPlayer swims the courses. The exhibits choose a stock record or
 * supply a course of their own, and PlaySquid turns that choice into the JSON config that
 * PlayItself starts the game with.
 */
using Engine;
using Velmora.Tests;
using static Velmora.Gallery.GameExhibits;

namespace Velmora.Gallery;

/// <summary>The courses of the squid game, played by an automatic player.</summary>
internal static class SquidGameExhibits
{
    [Exhibit("games/rererazov-played", After = 7)]
    private static void SquidPlayed(Node page) => PlaySquid(page, "rererazov");

    [Exhibit("games/rererazov-pier-played", After = 9)]
    private static void SquidPierPlayed(Node page) => PlaySquid(page, "rererazov-pier");

    [Exhibit("games/rererazov-deep-played", After = 12)]
    private static void SquidDeepPlayed(Node page) => PlaySquid(page, "rererazov-deep");

    /// <summary>
    /// The short course ends at 1300 and has one obstacle. Because a course is given, the record
    /// name loads nothing.
    /// </summary>
    [Exhibit("games/rererazov-bump", After = 2.6)]
    private static void SquidBump(Node page) =>
        PlaySquid(
            page,
            "rererazov",
            SquidLevel.Read("water = #6BEBE6 #1B4FA8\nweight = Light\nplants = 3\nend = 1300\nPier_Bottom 420 100")
        );

    /// <summary>Plays the course automatically.</summary>
    internal static void PlaySquid(Node page, string record, MG_RereRazov.RereRazovConfig? course = null) =>
        PlayItself<MG_RereRazov>(
            page,
            "rererazov",
            course == null ? StockGames.Level(record) : Json.Write(course),
            game => new SquidPlayer(App.Host, game).Play
        );
}
