/*
 * Builds racing pages of two sorts: those that call PlayLevel leave the driving to the viewer, and
 * those that call PlayRace let a RacePlayer drive. PlayRace takes a stock level by its record name
 * unless a level object is given, and passes the player's Play method to PlayItself.
 */
using Engine;
using Velmora.Tests;
using static Velmora.Gallery.GameExhibits;

namespace Velmora.Gallery;

/// <summary>The race tracks, driven by an automatic player.</summary>
internal static class RaceGameExhibits
{
    // The other levels, for viewers to drive.
    [Exhibit("games/racing-bridge")]
    private static void RacingBridge(Node page) => PlayLevel(page, "racing", "racing-bridge");

    [Exhibit("games/racing-night")]
    private static void RacingNight(Node page) => PlayLevel(page, "racing", "racing-night");

    [Exhibit("games/racing-played", After = 9)]
    private static void RacingPlayed(Node page) => PlayRace(page, "racing");

    [Exhibit("games/racing-bridge-played", After = 14)]
    private static void RacingBridgePlayed(Node page) => PlayRace(page, "racing-bridge");

    [Exhibit("games/racing-night-played", After = 12)]
    private static void RacingNightPlayed(Node page) => PlayRace(page, "racing-night");

    /// <summary>
    /// The same race as RacingPlayed; only After differs, with 60 in place of 9.
    /// </summary>
    [Exhibit("games/racing-finished", After = 60)]
    private static void RacingFinished(Node page) => PlayRace(page, "racing");

    /// <summary>
    /// The level is read from the text, so the record name is not used here.
    /// </summary>
    [Exhibit("games/racing-open", After = 9.5)]
    private static void RacingOpen(Node page) => PlayRace(page, "racing", RaceLevel.Read("track = 8 8 9 8 8\ntrees = round pine"));

    /// <summary>
    /// With ahead at 0 instead of 0.42 the player reacts only to what it has already reached.
    /// </summary>
    [Exhibit("games/racing-crash", After = 9)]
    private static void RacingCrash(Node page) => PlayRace(page, "racing", ahead: 0);

    /// <param name="ahead">Seconds that the automatic player looks ahead. With a small value it crashes.</param>
    internal static void PlayRace(Node page, string record, MG_CarRacing.CarRacingConfig? level = null, float ahead = 0.42f) =>
        PlayItself<MG_CarRacing>(
            page,
            "racing",
            level == null ? StockGames.Level(record) : Json.Write(level),
            game => new RacePlayer(App.Host, game) { Ahead = ahead }.Play
        );
}
