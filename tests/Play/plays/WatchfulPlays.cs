/*
 * Each play opens one game and hands Play a turn: a function that reads colours from a picture of
 * the screen, works out the answer and taps it. Play repeats the turn until the game reports a
 * right answer, so a single misread picture does not fail the play. Places lays out the grid of
 * positions to look at, and At reads the colour at one of them. Positions are in the units of
 * Look.Width, with 375 as the vertical middle line.
 */
using SkiaSharp;

namespace Velmora.Play;

/// <summary>Plays games with lights and mirror images by reading colours from the screen.</summary>
internal static class WatchfulPlays
{
    [Play]
    private static void Those_who_were_awake_are_woken_again(Table table)
    {
        var player = table.Exhibit("games/dotmemory");
        var balls = Places(3, 3, 136, 465, 239, 419);
        Play(
            player,
            () =>
            {
                List<SKPoint> awake = [];
                // The function returns null to keep waiting and an empty string when done. Tapping
                // starts only after every ball is dark again.
                player.Until(
                    20,
                    "some have been awake, and all sleep",
                    () =>
                    {
                        using var screen = player.Picture();
                        // Paler ones show what the player missed in the last question.
                        var now = balls.Where(ball => At(screen, ball.X, ball.Y + 60) is { Red: > 230, Blue: < 80 }).ToList();
                        // Each picture with lit balls replaces the list, so the last such picture
                        // before they sleep decides the answer.
                        if (now.Count > 0)
                            awake = now;
                        return awake.Count > 0 && balls.All(ball => At(screen, ball.X, ball.Y + 60) is { Red: < 180, Green: < 120 })
                            ? ""
                            : null;
                    }
                );
                foreach (var ball in awake)
                    player.TapAt(ball.X, ball.Y + 40);
            }
        );
    }

    [Play]
    private static void Cactuses_are_woken_in_their_order(Table table)
    {
        var player = table.Exhibit("games/dotsequence");
        // Three columns and four rows, from (142, 570) to (608, 1269).
        var places = Places(3, 4, 142, 570, 233, 233);
        Play(
            player,
            () =>
            {
                var order = new List<SKPoint>();
                player.Until(
                    20,
                    "the cactuses have come and sleep",
                    () =>
                    {
                        using var screen = player.Picture();
                        var awake = places.Where(place => At(screen, place.X + 40, place.Y + 5) is { Green: > 165, Red: < 130 }).ToList();
                        // Adds only cactuses not yet listed, so one that stays awake over several
                        // pictures keeps its first place. Two that are new in the same picture are
                        // added row by row.
                        order.AddRange(awake.Except(order));
                        // The empty order keeps this waiting before the first cactus wakes.
                        return awake.Count == 0 && order.Count > 0 ? "" : null;
                    }
                );
                Thread.Sleep(300);
                foreach (var place in order)
                    player.TapAt(place.X, place.Y);
                Thread.Sleep(300);
            }
        );
    }

    [Play]
    private static void The_blue_half_mirrors_the_green_one(Table table)
    {
        var player = table.Exhibit("games/mirrorme");
        Play(
            player,
            () =>
            {
                Thread.Sleep(900);
                using var screen = player.Picture();
                // These are the tiles of the left half only, with columns at 81, 198 and 315.
                foreach (var tile in Places(3, 6, 81, 468, 117, 187))
                {
                    // A left tile that is not green calls for a tap on its mirror image: the tile
                    // at 81 is answered at 750 - 81 = 669.
                    if (At(screen, tile.X, tile.Y) is not { Green: > 195, Red: < 150, Blue: < 100 })
                        player.TapAt(750 - tile.X, tile.Y);
                }
            }
        );
    }

    [Play]
    private static void Arcs_are_turned_until_they_mirror_the_others(Table table)
    {
        var player = table.Exhibit("games/mirrorme2");
        Play(
            player,
            () =>
            {
                Thread.Sleep(1200);
                using var screen = player.Picture();
                // Each arc ends at the left or right edge and at the upper or lower edge of its tile, so compare these points.
                foreach (var tile in Places(2, 6, 109, 423, 177, 191))
                {
                    // One point on the right edge and one on the upper edge are enough to tell the
                    // four positions of an arc apart. A tile gets at most one tap per turn; what
                    // still differs is compared again in the next turn.
                    if (Differs(tile.X + 68, tile.Y) || Differs(tile.X, tile.Y - 68))
                        player.TapAt(tile.X, tile.Y);
                }

                bool Differs(float x, float y) => IsCream(x, y) != IsCream(750 - x, y);
                bool IsCream(float x, float y) => At(screen, x, y) is { Red: > 230, Blue: > 190 };
            }
        );
    }

    [Play]
    private static void The_partner_of_each_base_is_known_by_its_colour(Table table)
    {
        var player = table.Exhibit("games/dna2");
        Play(
            player,
            () =>
            {
                Thread.Sleep(600);
                using var screen = player.Picture();
                // The first matching case wins, so their order matters: a colour of red 240, green
                // 220 and blue 100 fits the third and the fourth, and gives (550, 1424). An
                // unknown colour gives (0, 0), which means no tap in this turn.
                var partner = At(screen, 170, 540) switch
                {
                    { Red: > 230, Blue: > 200 } => (550, 1270),
                    { Red: < 140, Blue: > 220 } => (190, 1270),
                    { Red: > 230, Blue: < 120 } => (550, 1424),
                    { Green: > 200 } => (190, 1424),
                    _ => (0, 0),
                };
                if (partner != (0, 0))
                    player.TapAt(partner.Item1, partner.Item2);
            },
            // This game has no lamps for right answers, so read the score.
            () => GamePlays.Score(player) > 0
        );
    }

    /// <summary>Repeats <paramref name="turn"/> until an answer is right.</summary>
    private static void Play(Player player, Action turn, Func<bool>? won = null)
    {
        for (var turns = 0; turns < 40; turns++)
        {
            turn();
            // The lamps are read only if no won function was given; a won that returns false does
            // not fall back to them.
            if (won?.Invoke() ?? GamePlays.RightAnswers(player) > 0)
                return;
        }
        throw new Disappointment("Nothing was right");
    }

    /// <summary>
    /// Lists the positions row by row from the upper left. With 3 columns from (136, 465) and steps
    /// of 239 and 419, index 4 is column 1 of row 1, so (375, 884).
    /// </summary>
    private static SKPoint[] Places(int columns, int rows, float x, float y, float stepX, float stepY) =>
        [.. Enumerable.Range(0, columns * rows).Select(i => new SKPoint(x + i % columns * stepX, y + i / columns * stepY))];

    /// <summary>
    /// Converts a position to a pixel of the picture. The width gives the scale for both
    /// directions: in a picture twice as wide as Look.Width, (136, 525) is read at (272, 1050).
    /// </summary>
    private static SKColor At(SKBitmap screen, float x, float y)
    {
        var scale = screen.Width / Look.Width;
        return screen.GetPixel((int)(x * scale), (int)(y * scale));
    }
}
