/*
 * Opens one puzzle at a time as an exhibit and plays it by dragging and tapping at fixed positions
 * in game units. Some plays read colours from a picture of the screen to work out the next move,
 * others go through all answers. Until repeats such a step while it returns null and stops at the
 * first other value, mostly once the game counts a right answer. Grid supplies the positions, and
 * Part and WaitForStart convert game units to pixels of the picture.
 */
using SkiaSharp;

namespace Velmora.Play;

/// <summary>Plays puzzles with a real pointer. Tries all answers where the screen does not show enough to solve the puzzle.</summary>
internal static class LogicPlays
{
    [Play]
    private static void A_jigsaw_is_put_together_piece_by_piece(Table table)
    {
        var player = table.Exhibit("games/jigsawpuzzle");
        PutTogether(player, Grid(3, 3, 175, 350, 200, 200), Grid(3, 3, 147, 1015, 228, 197));
    }

    /// <summary>Solves a puzzle with four pieces, the smallest number.</summary>
    internal static void PutTogetherFourPieces(Player player) =>
        PutTogether(player, Grid(2, 2, 225, 400, 300, 300), Grid(2, 2, 204, 1064, 342, 296));

    /// <summary>
    /// Drags each piece to one free cell after another until the score shows that it fits. With
    /// nine pieces, the first needs up to nine drags, and later ones fewer, because filled cells
    /// leave the list.
    /// </summary>
    private static void PutTogether(Player player, IEnumerable<SKPoint> cells, IEnumerable<SKPoint> pool)
    {
        WaitForStart(player);
        List<SKPoint> free = [.. cells];
        foreach (var lying in pool)
        {
            var piece = lying;
            foreach (var cell in free.ToList())
            {
                using var before = Part(player, 300, 20, 170, 80);
                player.Drag(piece.X, piece.Y, cell.X, cell.Y);
                // A piece that does not fit stays where it was dropped, so the next drag must
                // start from there.
                piece = cell;
                Thread.Sleep(450);
                using var after = Part(player, 300, 20, 170, 80);
                // The score changes only when a piece is in its right place.
                if (Player.Distance(before, after) < 0.01)
                    continue;
                free.Remove(cell);
                Thread.Sleep(1000);
                break;
            }
        }
        // Each piece that fits takes one cell off the list, so the cells left over equal the
        // pieces without a place.
        if (free.Count > 0)
            throw new Disappointment($"{free.Count} pieces found no place");
    }

    [Play]
    private static void Numbers_are_carried_to_the_gaps(Table table)
    {
        var player = table.Exhibit("games/latinsquares");
        WaitForStart(player);
        var cells = Grid(4, 4, 124, 349, 167, 167).ToList();
        player.Until(
            60,
            "a board is full",
            () =>
            {
                // Tries all four numbers in each of the 16 cells, which makes 64 drags before the
                // answers are counted. The numbers lie at x = 124, 291, 458 and 625.
                foreach (var cell in cells)
                {
                    for (var number = 0; number < 4; number++)
                        player.Drag(124 + number * 167, 1360, cell.X, cell.Y, steps: 5);
                }

                return GamePlays.RightAnswers(player) > 0 ? "" : null;
            }
        );
    }

    [Play]
    private static void Mirrors_leave_the_tray_and_come_back(Table table)
    {
        var player = table.Exhibit("games/lightbeams");
        WaitForStart(player);
        // Drags the mirror out of the tray to the board. The later tap on its empty place in the
        // tray must bring it back.
        player.Drag(196, 1264, 375, 600);
        player.Until(10, "a mirror has gone", () => LiesInTray() ? null : "");
        player.TapAt(196, 1264);
        player.Until(10, "it is back", () => LiesInTray() ? "" : null);

        // Check the glass of the mirror. Its frame turns gold at the first touch and stays gold.
        bool LiesInTray()
        {
            using var screen = player.Picture();
            return AttentionPlays.Color(screen, 192, 1276) is { Green: > 180 };
        }
    }

    [Play]
    private static void Tiles_slide_as_often_as_they_are_touched(Table table)
    {
        foreach (var game in (ReadOnlySpan<string>)["slidingpuzzle", "imagepuzzle"])
        {
            var player = table.Exhibit("games/" + game);
            player.Until(
                20,
                $"tiles of {game} move",
                () =>
                {
                    // Move several tiles before reading the counter again: a single digit is hard to read.
                    for (var time = 0; time < 3; time++)
                    {
                        foreach (var tile in Grid(3, 3, 155, 306, 220, 220))
                            player.TapAt(tile.X, tile.Y);
                    }
                    // Text that is not a number counts as not yet, just as a low count does, and
                    // leads to another 27 taps.
                    return int.TryParse(player.Read(530, 1040, 180, 105), out var count) && count > 5 ? "" : null;
                }
            );
            player.End();
        }
    }

    [Play]
    private static void Who_tries_all_answers_is_right_at_some_time(Table table)
    {
        Try("objects3d", Grid(2, 2, 196, 925, 358, 393));
        Try("suitcase", Grid(3, 3, 216, 981, 159, 159));
        Try("puzzlepieces", Grid(2, 2, 196, 1143, 358, 250));
        // The six answers lie on an ellipse around (375, 880), clockwise from the top. For i = 0
        // the point is (375, 372), for i = 1 about (615, 626).
        Try(
            "rotator",
            Enumerable
                .Range(0, 6)
                .Select(i => new SKPoint(375 + 277 * MathF.Sin(i * MathF.Tau / 6), 880 - 508 * MathF.Cos(i * MathF.Tau / 6)))
        );

        void Try(string game, IEnumerable<SKPoint> answers)
        {
            var player = table.Exhibit("games/" + game);
            var places = answers.ToList();
            var taps = 0;
            player.Until(
                90,
                $"{game} gives points",
                () =>
                {
                    // Steps of 7 reach all places, because 4, 6 and 9 share no factor with 7. Four
                    // places are tapped in the order 0, 3, 2, 1, then again from 0. A list whose
                    // length is a multiple of 7 would not be covered.
                    var place = places[taps++ * 7 % places.Count];
                    player.TapAt(place.X, place.Y);
                    return GamePlays.RightAnswers(player) > 0 ? "" : null;
                }
            );
            player.End();
        }
    }

    [Play]
    private static void The_mouse_finds_its_cheese(Table table)
    {
        const float side = 130;
        var player = table.Exhibit("games/curvemaze");
        WaitForStart(player);
        // Wait until the animals have arrived.
        Thread.Sleep(1500);
        // The colour in the upper left corner of a tile shows which way it is turned, because only one side has a bend.
        var tiles = Grid(5, 5, 50, 508 + 4 * side, side, -side).ToList();
        // One picture serves for all colours below. It must be taken before the first tap, because
        // the model of the maze is built from this state.
        using var screen = player.Picture();
        // Takes the colour near the upper left corner of the middle tile, number 12, as the one
        // without a bend.
        var plain = AttentionPlays.Color(screen, 50 + 2 * side + 12, 508 + 2 * side + 12);
        // Tiles are counted from the bottom left, so 20 to 24 form the top row. Nearly white just
        // above the second column means that the way starts at tile 21, otherwise at 23.
        var start = AttentionPlays.Difference(AttentionPlays.Color(screen, 50 + 1.5f * side, 500), SKColors.White) < 60 ? 21 : 23;
        CurveMaze maze;
        // Looks for any maze that starts at the same tile as the one on the screen. How its tiles
        // are turned does not matter here, because the next loop copies that from the picture.
        for (var seed = 0; ; seed++)
        {
            maze = new CurveMaze(5, 5, 0, Velmora.Tests.Seeds.Random($"{seed}"));
            if (maze.Start == start)
                break;
        }
        for (var i = 0; i < tiles.Count; i++)
        {
            var bend = AttentionPlays.Color(screen, tiles[i].X + 35, tiles[i].Y + 35);
            // The comparison with the plain colour comes first and tells whether the tile on the
            // screen is flipped. Only if the model disagrees is its tile flipped.
            if (AttentionPlays.Difference(bend, plain) < 60 != maze.IsFlipped(i))
                maze.Flip(i);
        }
        // Taps the tiles in the order that the solver returns. The positions are upper left
        // corners, so half a side is added to hit the middle.
        foreach (var tile in Velmora.Tests.CurveMazePlayer.Solve(maze)!)
        {
            player.TapAt(tiles[tile].X + side / 2, tiles[tile].Y + side / 2);
            // The path grows tile by tile, and the game ignores taps meanwhile.
            Thread.Sleep(2200);
        }
        player.Until(10, "the cheese is found", () => GamePlays.RightAnswers(player) > 0 ? "" : null);
    }

    [Play]
    private static void Tiles_are_swiped_into_their_pattern(Table table)
    {
        var player = table.Exhibit("games/tileswipe");
        WaitForStart(player);
        player.Until(
            60,
            "a pattern is copied",
            () =>
            {
                Thread.Sleep(600);
                using var screen = player.Picture();
                var (goal, tiles) = (Read(Grid(3, 3, 232, 629, 143, -143)), Read(Grid(3, 3, 147, 1382, 228, -228)));
                // Do not swipe while the tiles are changing.
                if (goal.Order().SequenceEqual(tiles.Order()) && goal != tiles)
                {
                    var (cell, direction) = Velmora.Tests.TileSwipePlayer.Next(goal, tiles);
                    // Cells are counted from the bottom row upwards, as the negative step of the
                    // grid shows, while y on the screen grows downwards. The vertical part of the
                    // swipe is therefore subtracted.
                    var (from, step) = (Grid(3, 3, 147, 1382, 228, -228).ElementAt(cell), 110 * direction.Direction());
                    player.Drag(from.X, from.Y, from.X + step.X, from.Y - step.Y, steps: 5);
                }
                return GamePlays.RightAnswers(player) > 0 ? "" : null;

                // Turns nine places into a string of palette numbers, taking the nearest palette
                // colour for each. The nearest one is found even for a colour between two, so the
                // caller must check the result.
                string Read(IEnumerable<SKPoint> places) =>
                    string.Concat(
                        places.Select(place =>
                        {
                            var seen = AttentionPlays.Color(screen, place.X, place.Y);
                            return PuzzleColors.All.Index().MinBy(color => AttentionPlays.Difference(seen, color.Item.ToSkColor())).Index;
                        })
                    );
            }
        );
    }

    [Play]
    private static void Blocks_that_the_picture_lacks_are_tapped_away(Table table)
    {
        var player = table.Exhibit("games/puzzleblox");
        WaitForStart(player);
        player.Until(
            60,
            "a heap is right",
            () =>
            {
                Thread.Sleep(900);
                using var screen = player.Picture();
                // Collects the colours of the whole picture, including its background. A block is
                // kept if its colour occurs anywhere in it, whatever the position.
                var wanted = Grid(5, 5, 215, 310, 80, 80).Select(cell => AttentionPlays.Color(screen, cell.X, cell.Y)).ToList();
                foreach (var cell in Grid(5, 5, 111, 828, 132, 132))
                {
                    var seen = AttentionPlays.Color(screen, cell.X, cell.Y);
                    // A colour far from the whole palette is no block, so there is nothing to tap
                    // in this cell.
                    if (!PuzzleColors.All.Any(color => AttentionPlays.Difference(seen, color.ToSkColor()) < 20))
                        continue;
                    if (wanted.Exists(color => AttentionPlays.Difference(seen, color) < 20))
                        continue;
                    player.TapAt(cell.X, cell.Y);
                    // Only one block is tapped for each picture, because the picture no longer
                    // shows the heap after that.
                    break;
                }
                return GamePlays.RightAnswers(player) > 0 ? "" : null;
            }
        );
    }

    /// <summary>
    /// Lists points row by row from (x, y). In Grid(3, 3, 175, 350, 200, 200), number 5 is column 2
    /// of row 1 and gives (575, 550). A negative down lists the rows from the bottom up.
    /// </summary>
    private static IEnumerable<SKPoint> Grid(int columns, int rows, float x, float y, float right, float down) =>
        Enumerable.Range(0, columns * rows).Select(i => new SKPoint(x + i % columns * right, y + i / columns * down));

    /// <summary>
    /// Cuts out a part whose upper left corner and size are given in game units. On a picture twice
    /// as wide as Look.Width, the part at (300, 20) starts at pixel (600, 40). The caller disposes
    /// of the result.
    /// </summary>
    internal static SKBitmap Part(Player player, float x, float y, float width, float height)
    {
        using var screen = player.Picture();
        var scale = screen.Width / Look.Width;
        using var part = new SKBitmap();
        screen.ExtractSubset(part, SKRectI.Round(SKRect.Create(x * scale, y * scale, width * scale, height * scale)));
        // The subset shares its pixels with the screen, which is disposed of on return, so a copy
        // is needed.
        return part.Copy();
    }

    /// <summary>Waits until the timer is running.</summary>
    private static void WaitForStart(Player player) =>
        player.Until(
            30,
            "the game begins",
            () =>
            {
                using var screen = player.Picture();
                var scale = screen.Width / Look.Width;
                // Looks at one pixel near the left end of the timer. The game has begun once it is
                // yellow.
                var bar = screen.GetPixel((int)(32 * scale), (int)(130 * scale));
                return bar is { Red: > 220, Green: > 160, Blue: < 120 } ? "" : null;
            }
        );
}
