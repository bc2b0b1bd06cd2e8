/*
 * Builds brick breaker pages that play themselves. The exhibits only choose arguments; PlayBricks
 * picks the level config and gives PlayItself a function that receives the game and returns the
 * action that plays it.
 */
using Engine;
using Velmora.Tests;
using static Velmora.Gallery.GameExhibits;

namespace Velmora.Gallery;

/// <summary>The brick breaker, played by an automatic player.</summary>
internal static class BrickGameExhibits
{
    [Exhibit("games/brickbreaker-played", After = 8)]
    private static void BrickBreakerPlayed(Node page) => PlayBricks(page);

    /// <summary>
    /// The first two lines define the letters v and g, and each brick row below them is 13
    /// characters wide.
    /// </summary>
    [Exhibit("games/brickbreaker-powers", After = 7)]
    private static void BrickBreakerPowers(Node page) =>
        PlayBricks(
            page,
            level: """
            v = #9C8CFF 3
            g = #FFC53D
            vvvvvvvvvvvvv
            vvvvvvvvvvvvv
            gggggggggggg#
            AAgggBBgggAA#
            LLSSFFEEFFLLS
            LLSSFFEEFFLLS
            """,
            balls: 4
        );

    /// <summary>
    /// One row of bricks keeps the level short, and a ball count of 1 is enough to make PlayBricks
    /// call Storm.
    /// </summary>
    [Exhibit("games/brickbreaker-cleared", After = 7)]
    private static void BrickBreakerCleared(Node page) => PlayBricks(page, level: "c = #FF6D63\nccccccccccccc", balls: 1);

    /// <summary>Plays the level automatically. With a number of balls, it also adds balls up to that number and uses lasers.</summary>
    internal static void PlayBricks(Node page, string record = "brickbreaker", string? level = null, int balls = 0) =>
        PlayItself<MG_brickBreaker>(
            page,
            "brickbreaker",
            level == null ? StockGames.Level(record) : Json.Write(BrickLevel.Read(level)),
            game =>
            {
                // The player is made once per game, so the returned action keeps using the same
                // one.
                var player = new BrickPlayer(App.Host, game);
                return () =>
                {
                    player.Play();
                    if (balls > 0)
                        player.Storm(balls);
                };
            }
        );
}
