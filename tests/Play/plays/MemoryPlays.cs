/*
 * Plays memory games without knowing their cards: it cuts parts out of pictures of the screen and
 * compares them with Player.Distance, where a smaller value means more alike. Most plays hand a
 * step to Play, which waits with Still for a quiet screen, runs the step and repeats this until an
 * answer is right. Plays with phases of their own, such as pairs or pails, call Still or Until
 * themselves. Positions are centres in game units, and Part converts them to pixels.
 */
using SkiaSharp;

namespace Velmora.Play;

/// <summary>Plays memory games by comparing parts of the screen.</summary>
internal static class MemoryPlays
{
    /// <summary>
    /// Two cards count as the same below this distance. It serves where there is only one card to
    /// compare with, so that the nearest of several cannot be chosen.
    /// </summary>
    private const double Same = 0.02;

    [Play]
    private static void Cards_are_sorted_by_what_they_show(Table table)
    {
        var player = table.Exhibit("games/speedsort");
        Play(
            player,
            (375, 1136),
            screen =>
            {
                using var card = Part(screen, 375, 1136, 130);
                using var left = Part(screen, 145, 1126, 147);
                using var right = Part(screen, 605, 1126, 147);
                // Chooses the side that looks more like the card in the middle. The left button is
                // at x = 196, the right one at 554.
                player.TapAt(Player.Distance(card, left) < Player.Distance(card, right) ? 196 : 554, 1400);
            }
        );
    }

    [Play]
    private static void A_stack_is_emptied_with_two_buttons(Table table)
    {
        var player = table.Exhibit("games/targetsmadness");
        Play(
            player,
            (180, 976),
            screen =>
            {
                using var wanted = Part(screen, 375, 332, 100);
                using var left = Part(screen, 180, 976, 100);
                using var right = Part(screen, 570, 976, 100);
                // Taps below the stack whose front looks more like the wanted picture at the top.
                player.TapAt(Player.Distance(left, wanted) < Player.Distance(right, wanted) ? 120 : 630, 1415);
            }
        );
    }

    [Play]
    private static void What_the_funnel_kept_is_known_from_before(Table table)
    {
        var player = table.Exhibit("games/funnel");
        float[] places = [109, 286, 464, 641];
        Play(
            player,
            (375, 413),
            before =>
            {
                // This tap sends the cards off. The picture from before it is the only record of
                // what the four places showed.
                player.TapAt(375, 700);
                Thread.Sleep(1600);
                using var after = player.Picture();
                // Rates each answer by its distance to the most similar card seen before, and
                // takes the answer with the smallest value. An answer that was not among the four
                // cards is far from all of them.
                var missing = places.MinBy(answer =>
                {
                    using var card = Part(after, answer, 1318, 150);
                    return places.Min(place =>
                    {
                        using var seen = Part(before, place, 408, 150);
                        return Player.Distance(card, seen);
                    });
                });
                player.TapAt(missing, 1318);
                Thread.Sleep(500);
            }
        );
    }

    [Play]
    private static void Twins_are_seen_among_nine_cards(Table table)
    {
        var player = table.Exhibit("games/pairfinder");
        var places = Places(3, 3, 141, 491, 234, 412);
        Play(
            player,
            (375, 903),
            screen =>
            {
                // Nine cards make 36 pairs, and the closest pair must be the twins. Tapping one of
                // the two is enough.
                var (one, _) = Twins(screen, places, 150).MinBy(pair => pair.Distance).Pair;
                player.TapAt(one.X, one.Y);
            }
        );
    }

    [Play]
    private static void Pairs_are_remembered(Table table)
    {
        var player = table.Exhibit("games/pairmemory");
        var places = Places(3, 4, 136, 342, 239, 336);
        // On a busy machine, this may miss the first round and wait for the start of the next one.
        var pairs = player.Until(
            30,
            "all cards lie open",
            () =>
            {
                using var turning = player.Picture();
                // Looks near the upper left corner of each card, where the back is plainly blue.
                // One card still face down means that the cards are not ready.
                if (places.Any(place => IsCardBack(turning, place.X - 80, place.Y - 110)))
                    return null;
                Thread.Sleep(100);
                using var screen = player.Picture();
                // Two pictures 100 ms apart must be almost equal, or the cards are still turning
                // and would be compared at different angles.
                if (Player.Distance(turning, screen) > 0.0005)
                    return null;
                // Find the six most similar pairs. A fixed limit would not work, because it differs between card sets. On an empty board
                // all positions look the same, so check that each card is in one pair.
                var found = Twins(screen, places, 150).OrderBy(pair => pair.Distance).Take(6).Select(pair => pair.Pair).ToList();
                // Six pairs have twelve ends. Only if all twelve differ does each card have one
                // partner. A card in two pairs would leave eleven or fewer.
                return found.SelectMany(pair => (SKPoint[])[pair.One, pair.Other]).Distinct().Count() == places.Length ? found : null;
            }
        );
        // The cards must be covered again before the first tap, and the found pairs are kept as
        // positions, which stay valid.
        player.Until(
            10,
            "all cards lie face down",
            () =>
            {
                using var screen = player.Picture();
                return places.All(place => IsCardBack(screen, place.X - 80, place.Y - 110)) ? "" : null;
            }
        );
        Thread.Sleep(500);
        // Leave out the last pair, which would end the round.
        foreach (var (one, other) in pairs.Take(5))
        {
            player.TapAt(one.X, one.Y);
            player.TapAt(other.X, other.Y);
            Thread.Sleep(700);
        }
        player.Until(10, "five pairs count", () => GamePlays.Score(player) > 2000 ? "" : null);
    }

    [Play]
    private static void Each_card_is_compared_to_the_one_before(Table table)
    {
        var player = table.Exhibit("games/cardmemory");
        // A tap on the first card starts the questions.
        var before = new SKBitmap(1, 1);
        Play(
            player,
            (375, 810),
            screen =>
            {
                // The card is face down between two questions. Leaving here keeps the remembered
                // card, and Play calls again with a new picture.
                if (IsCardBack(screen, 200, 600))
                    return;
                // Takes over the remembered picture to dispose of it at the end, while the field
                // for the next question already holds the new card. Swapping the order would
                // compare the card with itself.
                using var card = before;
                before = Part(screen, 375, 810, 330);
                player.TapAt(Player.Distance(card, before) < Same ? 554 : 196, 1340);
            }
        );
    }

    [Play]
    private static void Drops_find_their_pails(Table table)
    {
        var player = table.Exhibit("games/tapthecolor");
        var pails = Places(2, 2, 196, 904, 358, 472);
        // On a busy machine, a question may time out before its drops were read.
        for (var question = 0; question < 4 && GamePlays.RightAnswers(player) == 0; question++)
        {
            var go = player.See("Go");
            // The labels are read from this picture for the whole question, so it must be taken
            // before the tap on Go.
            using var open = Still(player, (pails[0].X, pails[0].Y));
            player.TapAt(go.X, go.Y);
            Thread.Sleep(900);
            // Gives each drop to the pail whose label looks most like it. A drop is read only
            // after it has come to rest at the top.
            for (var drop = 0; drop < pails.Length; drop++)
            {
                using var screen = Still(player, (195, 402));
                using var wanted = Part(screen, 195, 402, 72);
                var pail = pails.MinBy(place =>
                {
                    using var label = Part(open, place.X, place.Y, 111);
                    return Player.Distance(label, wanted);
                });
                player.TapAt(pail.X, pail.Y);
                Thread.Sleep(600);
            }
            Thread.Sleep(1000);
        }
        player.Until(10, "the right pails count", () => GamePlays.RightAnswers(player) > 0 ? "" : null);
    }

    [Play]
    private static void A_finger_draws_a_line_over_the_letters(Table table)
    {
        var player = table.Exhibit("games/wordsearch");
        // Wait for the list of words, because the single letters of the board are hard to read.
        player.Until(15, "words are to be seen", () => player.Read(20, 160, 710, 370).Length > 12 ? "" : null);
        Thread.Sleep(1500);
        using var before = player.Picture();
        // Holds the pointer down along one row without letting go, so that the row can be checked
        // while the line is drawn.
        player.Hold(60, 1030);
        player.MoveTo(400, 1030);
        player.MoveTo(690, 1030);
        player.Until(3, "the row lights up", () => Change() > 0.003 ? "" : null);
        player.LetGo();
        // After letting go, the row must look as before. This limit is far below the one for
        // lighting up, so a line that is only fading does not pass.
        player.Until(3, "the row is as it was", () => Change() < 0.0005 ? "" : null);

        // Compares a new picture with the one from before the touch, in a square from x = 75 to
        // 675 around the row.
        double Change()
        {
            using var now = player.Picture();
            using var row = Part(now, 375, 1030, 600);
            using var was = Part(before, 375, 1030, 600);
            return Player.Distance(row, was);
        }
    }

    /// <summary>
    /// Repeats <paramref name="tap"/> until an answer is right. Each time, it waits until the screen around <paramref name="eye"/> stops
    /// moving.
    /// </summary>
    private static void Play(Player player, (float X, float Y) eye, Action<SKBitmap> tap)
    {
        for (var taps = 0; taps < 50; taps++)
        {
            // The count is checked before each tap, so no further tap follows a right answer.
            if (GamePlays.RightAnswers(player) > 0)
                return;
            // This picture is disposed of after each round, so a step must copy what it wants to
            // keep, as Part does.
            using var screen = Still(player, eye);
            tap(screen);
            Thread.Sleep(200);
        }
        throw new Disappointment("Nothing was right");
    }

    /// <summary>Waits until nothing moves around this position, and returns a picture of the screen.</summary>
    private static SKBitmap Still(Player player, (float X, float Y) eye) =>
        player.Until(
            10,
            "the board stands still",
            () =>
            {
                using var one = player.Picture();
                Thread.Sleep(50);
                var two = player.Picture();
                using var before = Part(one, eye.X, eye.Y, 150);
                using var now = Part(two, eye.X, eye.Y, 150);
                // Returns the later picture, which the caller must dispose of. If something moved,
                // it is released here and two new ones are taken.
                if (Player.Distance(before, now) < 0.0005)
                    return two;
                two.Dispose();
                return null;
            }
        );

    /// <summary>
    /// Compares each pair of places once, as j starts after i: 12 places give 66 pairs. The work is
    /// done only when the result is read, so the screen must still exist then.
    /// </summary>
    private static IEnumerable<((SKPoint One, SKPoint Other) Pair, double Distance)> Twins(SKBitmap screen, SKPoint[] places, float side)
    {
        var parts = places.Select(place => Part(screen, place.X, place.Y, side)).ToArray();
        for (var i = 0; i < parts.Length; i++)
        {
            for (var j = i + 1; j < parts.Length; j++)
                yield return ((places[i], places[j]), Player.Distance(parts[i], parts[j]));
        }
    }

    /// <summary>
    /// Lists centres row by row. In Places(3, 4, 136, 342, 239, 336), number 7 is column 1 of row 2
    /// and gives (375, 1014).
    /// </summary>
    private static SKPoint[] Places(int columns, int rows, float x, float y, float stepX, float stepY) =>
        [.. Enumerable.Range(0, columns * rows).Select(i => new SKPoint(x + i % columns * stepX, y + i / columns * stepY))];

    /// <summary>
    /// Tells a blue card back by one pixel. The upper limits for red and green keep out white and
    /// other light colours, whose blue is high too.
    /// </summary>
    private static bool IsCardBack(SKBitmap screen, float x, float y)
    {
        var scale = screen.Width / Look.Width;
        var color = screen.GetPixel((int)(x * scale), (int)(y * scale));
        return color.Blue > 200 && color.Red < 170 && color.Green < 140;
    }

    /// <summary>Copies a square part of the screen. Position and side are in game units.</summary>
    private static SKBitmap Part(SKBitmap screen, float x, float y, float side)
    {
        var scale = screen.Width / Look.Width;
        using var part = new SKBitmap();
        // The position is the centre, so half a side is taken off: (375, 1136) with side 130
        // starts at (310, 1071).
        screen.ExtractSubset(
            part,
            SKRectI.Round(SKRect.Create((x - side / 2) * scale, (y - side / 2) * scale, side * scale, side * scale))
        );
        // The subset only points into the pixels of the screen. The copy outlives it and belongs
        // to the caller.
        return part.Copy();
    }
}
