/*
 * Checks the jigsaw game, from the cutting of the pieces to the score of a finished picture.
 * JigsawCut and JigsawPool are tested directly for edges that fit and for places inside the pool.
 * The other tests play through a Stage: a piece is dragged, or selected by a tap and then sent to
 * a cell by a second tap. The private Tap method chooses the next sensible tap and is shared by
 * the tests that finish a whole picture, while Carry drags a node and lets it settle.
 */
using System.Numerics;

namespace Games.Tests;

public sealed class JigsawPuzzleTests : TestApp
{
    [CarefulPlayer("jigsawpuzzle", 0.5, 2)]
    private static Action Play(AppHost host, IMiniGameController playing) =>
        () =>
        {
            var game = (MG_JigsawPuzzle)playing;
            // With turning pieces, a tap cannot take a piece off a wrong cell.
            if (game.PuzzleTiles.Find(piece => piece.droppedCell is { } cell && cell != piece.correctCell) is { } astray)
                host.Drag(astray.Node.WorldPosition, game.poolWG.WorldPosition);
            else
                host.Tap(Tap(game));
        };

    /// <summary>
    /// Chooses the node to tap next: first the selected piece if it needs turning, then its cell if
    /// that is free, otherwise a piece that is not yet right. At least one such piece must be left,
    /// or loose[0] fails, so callers ask only while the game is being played.
    /// </summary>
    private static Node Tap(MG_JigsawPuzzle game)
    {
        // A further tap turns the selected piece.
        if (game.movingTile is { isCorrectRotation: false } turned)
            return turned.Node;
        if (game.movingTile is { correctCell.droppedTile: null } chosen)
            return chosen.correctCell.Node;
        var loose = game.PuzzleTiles.Where(piece => !piece.isCorrect).ToList();
        // Prefer a piece whose cell is free.
        return (loose.Find(piece => piece.correctCell.droppedTile == null) ?? loose[0]).Node;
    }

    [SeededPuzzle("jigsawpuzzle", "1100 110-1 100-1 11-10 -1-1-1-1 10-11 01-10 011-1 00-1-1", "4ddad3f363cb35cd")]
    private static IEnumerable<string> Puzzle(ISeededRandom random, ISeededRandom _)
    {
        var cut = new JigsawCut(3, random);
        // Each group gives top, right, bottom and left; 0 is a straight edge. In "1100 110-1" the
        // first piece has 1 on its right and the second has -1 on its left, so they fit.
        yield return string.Join(" ", Enumerable.Range(0, 9).Select(i => $"{cut[i].Top}{cut[i].Right}{cut[i].Bottom}{cut[i].Left}"));
        yield return string.Join(" ", JigsawPool.Spread(9, 200, new(700, 592), random).Select(at => $"{at.X:0} {at.Y:0}"));
    }

    [Fact]
    public void Neighbours_interlock_and_the_border_is_straight_and_all_pieces_fit_in_the_pool()
    {
        for (var columns = 2; columns <= 7; columns++)
        {
            for (var seed = 0; seed < 200; seed++)
            {
                var random = Seeds.Random($"{seed}");
                var cut = new JigsawCut(columns, random);
                for (var i = 0; i < cut.Pieces; i++)
                {
                    // Pieces are numbered row by row from the bottom, so the piece below number i
                    // is i - columns.
                    var (row, column) = Math.DivRem(i, columns);
                    // A tab (1) and a hole (-1) add up to 0. In the first column there is no
                    // neighbour, so the edge itself must be 0.
                    Assert.Equal(0, column == 0 ? cut[i].Left : cut[i].Left + cut[i - 1].Right);
                    Assert.Equal(0, row == 0 ? cut[i].Bottom : cut[i].Bottom + cut[i - columns].Top);
                    Assert.Equal(row < columns - 1, cut[i].Top != 0);
                    Assert.Equal(column < columns - 1, cut[i].Right != 0);
                }
                var places = JigsawPool.Spread(cut.Pieces, 600f / columns, new(700, 592), random);
                Assert.Equal(cut.Pieces, places.Count);
                // Places are measured from the centre of the pool, so the limits are half of 700
                // and half of 592.
                Assert.All(places, at => Assert.True(Math.Abs(at.X) < 350 && Math.Abs(at.Y) < 296));
            }
        }

        // Four pieces of size 300 cannot lie apart in a pool of 100 by 100, but each must still
        // get a place.
        Assert.Equal(4, JigsawPool.Spread(4, 300, new(100, 100), Seeds.Random("narrow")).Count);
    }

    [Theory]
    [InlineData(2)]
    [InlineData(3)]
    [InlineData(4)]
    [InlineData(5)]
    public void Pieces_in_the_pool_do_not_overlap_and_can_be_touched_anywhere(int columns)
    {
        using var stage = new Stage(Host, "jigsawpuzzle", $"{{\"timer\": 60, \"rotatePieces\": true, \"x\": {columns}}}");
        var game = stage.Get<MG_JigsawPuzzle>();
        var pictures = game.PuzzleTiles.ConvertAll(piece => piece.Face.FindChild<PicturePiece>()!);
        var seen = pictures.ConvertAll(Seen);
        var pool = game.poolWG.Box.Corners;
        foreach (var (i, area) in seen.Index())
        {
            // Corner 0 is compared as the lower left and corner 2 as the upper right of the pool.
            Assert.True(pool[0].X < area.X && pool[0].Y < area.Y && area.Right < pool[2].X && area.Top < pool[2].Y);
            // Comparing each area only with the later ones covers every pair once.
            Assert.DoesNotContain(seen.Skip(i + 1), area.Overlaps);
            // The outline of the piece may curve inwards near the edge of its cell.
            var edge = pictures[i].Node.ToWorld(new(0.4f * pictures[i].Node.Box.Size.X, 0));
            // A drag that ends where it began acts as a tap. The point is 0.4 of the width from
            // the centre, where the edge of the cell would be at 0.5.
            Host.Drag(edge, edge);
            Host.StepFor(0.2);
            // If another piece lay on top at this point, that one would have been selected.
            Assert.Equal(game.PuzzleTiles[i], game.movingTile);
        }

        static Area Seen(PicturePiece picture)
        {
            var (cell, outline) = (picture.Node.Box.Area, picture.Piece!.Outline.Bounds);
            // The y axis of the outline points down and that of the node points up, so the
            // outline's offsets are subtracted from the top of the cell.
            var a = picture.Node.ToWorld(new(cell.X + outline.Left, cell.Top - outline.Top));
            var b = picture.Node.ToWorld(new(cell.X + outline.Right, cell.Top - outline.Bottom));
            // Turning a piece can change which corner is lower or further left, so the size is
            // made positive and the smaller coordinates become the origin.
            var size = Vector2.Abs(b - a);
            return new(MathF.Min(a.X, b.X), MathF.Min(a.Y, b.Y), size.X, size.Y);
        }
    }

    [Fact]
    public void Pieces_are_fixed_on_their_right_cell_only()
    {
        using var stage = new Stage(Host, "jigsawpuzzle");
        var game = stage.Get<MG_JigsawPuzzle>();
        var (piece, other) = (game.PuzzleTiles[0], game.PuzzleTiles[1]);
        // The last piece that was moved is on top.
        piece.Node.Index = 100;
        Carry(piece.Node, other.correctCell.Node);
        // The piece stays on the wrong cell, at the cost of one penalty and without points.
        Assert.Equal((other.correctCell, 1, 0), (piece.droppedCell, game.penaltyCount, game.ScoreEarned));
        Carry(piece.Node, piece.correctCell.Node);
        Assert.True(piece.isCorrect);
        Assert.InRange(game.ScoreEarned, 400, 500);
        Carry(piece.Node, game.poolWG);
        // A piece on its right cell is fixed, so dragging it to the pool must have no effect.
        Assert.True(piece.isCorrect);

        // From here on, the second piece is placed by two taps instead of a drag.
        other.Node.Index = 100;
        stage.Tap(other.Node);
        Host.StepFor(0.5);
        Assert.Equal(other, game.movingTile);
        stage.Tap(other.correctCell.Node);
        Host.StepFor(0.5);
        Assert.True(other.isCorrect);
    }

    [Fact]
    public void A_mistake_can_be_corrected_by_taps()
    {
        using var stage = new Stage(Host, "jigsawpuzzle");
        var game = stage.Get<MG_JigsawPuzzle>();
        var (piece, other) = (game.PuzzleTiles[0], game.PuzzleTiles[1]);
        // Select the piece, put it on a wrong cell, select it again and put it on the right one.
        foreach (var tapped in new[] { piece.Node, other.correctCell.Node, piece.Node, piece.correctCell.Node })
        {
            tapped.Index = 100;
            stage.Tap(tapped);
            Host.StepFor(0.5);
        }
        Assert.True(piece.isCorrect);
        // Only the wrong drop costs a penalty, and the wrong cell must be empty again afterwards.
        Assert.Equal((1, null), (game.penaltyCount, other.correctCell.droppedTile));
    }

    [Fact]
    public void A_second_finger_does_not_move_another_piece()
    {
        using var stage = new Stage(Host, "jigsawpuzzle");
        var game = stage.Get<MG_JigsawPuzzle>();
        var (loose, placed, cell) = (game.PuzzleTiles[0], game.PuzzleTiles[1], game.PuzzleTiles[2].correctCell);
        (loose.Node.Index, placed.Node.Index) = (100, 100);
        Carry(placed.Node, cell.Node);
        // Both positions are taken before the first press, so they do not depend on what the
        // presses do to the pieces.
        Vector2[] fingers = [PointerSystem.ToScreen(loose.Node.WorldPosition), PointerSystem.ToScreen(placed.Node.WorldPosition)];
        foreach (var (finger, at) in fingers.Index())
        {
            Host.Pointers.PressAt(finger, at);
            Host.StepFor(0.1);
        }
        // The first finger is lifted while the second is still down. Neither the loose piece nor
        // the placed one may have changed its cell.
        foreach (var (finger, at) in fingers.Index())
        {
            Host.Pointers.ReleaseAt(finger, at);
            Host.StepFor(0.5);
        }
        Assert.Equal((null, cell, placed), (loose.droppedCell, placed.droppedCell, cell.droppedTile));
    }

    [Fact]
    public void Two_last_pieces_that_land_together_give_one_bonus()
    {
        using var stage = new Stage(Host, "jigsawpuzzle");
        var game = stage.Get<MG_JigsawPuzzle>();
        // All pieces but two are placed and settled first, so the score taken below contains only
        // their points.
        foreach (var piece in game.PuzzleTiles.SkipLast(2))
            piece.Drag.PutOn(piece.correctCell.Node);
        Host.StepFor(0.5);
        var before = game.ScoreEarned;
        foreach (var piece in game.PuzzleTiles.TakeLast(2))
            piece.Drag.PutOn(piece.correctCell.Node);
        Assert.True(Host.StepUntil(() => stage.Finished.Count > 0, 10));
        var rules = new MG_JigsawPuzzle.JigsawPuzzleConfig();
        // The upper limit has room for one bonus only. With 400 to 500 for a piece and a bonus of
        // 2000 to 2500, it is 3500, while two bonuses alone would give 4000 or more.
        Assert.InRange(game.ScoreEarned - before, rules.minCompletionBonus, 2 * rules.maxSingleScore + rules.maxCompletionBonus);
    }

    private void Carry(Node thing, Node to)
    {
        Host.Drag(thing.WorldPosition, to.WorldPosition);
        // The drop takes effect over time, so the state is read only after half a second.
        Host.StepFor(0.5);
    }

    [Fact]
    public void Turned_pieces_fit_after_taps_have_turned_them()
    {
        using var stage = new Stage(Host, "jigsawpuzzle", "{\"timer\": 60, \"rotatePieces\": true, \"x\": 4}");
        var game = stage.Get<MG_JigsawPuzzle>();
        Assert.Equal(16, game.PuzzleTiles.Count);
        var piece = game.PuzzleTiles.Find(piece => !piece.isCorrectRotation)!;
        piece.Node.Index = 100;
        Carry(piece.Node, piece.correctCell.Node);
        // The right cell is not enough while the piece is turned. It stays there, and the taps
        // below turn it in place.
        Assert.False(piece.isCorrect);
        for (var i = 0; i < 3 && !piece.isCorrect; i++)
        {
            stage.Tap(piece.Node);
            Host.StepFor(0.5);
        }
        Assert.True(piece.isCorrect);
    }

    public static TheoryData<string> Levels => [.. StockGames.PlayedBy("jigsawpuzzle")];

    [Theory, MemberData(nameof(Levels))]
    public void Every_level_can_be_finished_with_a_second_for_each_tap(string level) => Assert.True(Finishes(level, 1.1));

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Slow_players_finish_the_first_level_but_not_the_last_one(bool first)
    {
        // The first entry is left out, so the first level is the second entry of the list.
        var levels = StockGames.PlayedBy("jigsawpuzzle").Skip(1);
        Assert.Equal(first, Finishes(first ? levels.First() : levels.Last(), 2.5));
    }

    /// <param name="pause">Seconds between two taps.</param>
    private bool Finishes(string level, double pause)
    {
        using var stage = new Stage(Host, "jigsawpuzzle", StockGames.Level(level));
        var game = stage.Get<MG_JigsawPuzzle>();
        while (game.GamePlaying)
        {
            stage.Tap(Tap(game));
            Host.StepFor(pause);
        }
        return game.PuzzleTiles.TrueForAll(piece => piece.isCorrect);
    }

    [Fact]
    public void A_finished_picture_gives_a_bonus_and_late_pieces_give_nothing()
    {
        using (var stage = new Stage(Host, "jigsawpuzzle", "{\"timer\": 60, \"puzzleDimensions\": 2}"))
        {
            var game = stage.Get<MG_JigsawPuzzle>();
            while (game.GamePlaying)
            {
                stage.Tap(Tap(game));
                Host.StepFor(0.4);
            }
            Assert.True(Host.StepUntil(() => stage.Finished.Count > 0, 10));
            // Four pieces at 400 to 500 each plus a bonus of 2000 to 2500 give 3600 to 4500
            // points.
            Assert.InRange(stage.Finished[0].userScore, 4 * 400 + 2000, 4 * 500 + 2500);
        }

        using (var stage = new Stage(Host, "jigsawpuzzle", "{\"timer\": 1, \"puzzleDimensions\": 2}"))
        {
            var game = stage.Get<MG_JigsawPuzzle>();
            // The game must have stopped before the piece is carried to its cell, as only then is
            // the piece late.
            Host.StepUntil(() => !game.GamePlaying, 5);
            Carry(game.PuzzleTiles[3].Node, game.PuzzleTiles[3].correctCell.Node);
            Assert.True(Host.StepUntil(() => stage.Finished.Count > 0, 10));
            Assert.Equal(0, stage.Finished[0].userScore);
        }
    }

    [Fact]
    public void A_chosen_picture_is_used_instead_of_the_list()
    {
        const string list = "\"imageList\": [{\"fileName\": \"toy-shop\", \"isCustom\": false}]";
        var listed = Shown($"{{{list}}}");
        var chosen = Shown($"{{{list}, \"modImage\": {{\"fileName\": \"harbour\", \"isCustom\": false}}}}");
        // The single picture of the list must look the same as that picture when chosen directly,
        // which shows that the list was really used in the first case.
        Assert.Equal(Shown("{\"modImage\": {\"fileName\": \"toy-shop\", \"isCustom\": false}}"), listed);
        Assert.NotEqual(listed, chosen);
    }

    /// <summary>
    /// Returns a hash of the pixels of the guide picture, so two pictures can be compared after
    /// their stages are gone.
    /// </summary>
    private byte[] Shown(string options)
    {
        using var stage = new Stage(Host, "jigsawpuzzle", options);
        using var pixels = SkiaSharp.SKBitmap.FromImage(stage.Get<MG_JigsawPuzzle>().canvasGuideTXT.Image);
        return System.Security.Cryptography.SHA256.HashData(pixels.Bytes);
    }

    [Theory]
    [InlineData("{\"timer\": 0, \"puzzleDimensions\": 0}")]
    [InlineData("{\"timer\": 1, \"puzzleDimensions\": 99999, \"imageList\": []}")]
    public void Invalid_options_are_limited_to_playable_ones(string options)
    {
        using var stage = new Stage(Host, "jigsawpuzzle", options);
        // From 2 by 2 to 7 by 7 pieces.
        Assert.InRange(stage.Get<MG_JigsawPuzzle>().PuzzleTiles.Count, 4, 49);
        Assert.True(Host.StepUntil(() => stage.Finished.Count > 0, 30));
    }

    [Fact]
    public void Points_configured_by_a_maker_are_limited()
    {
        const string greedy = """
            {"timer": 2147483647, "puzzleDimensions": 2, "minSingleScore": 2147483647, "maxSingleScore": 2147483647,
            "minCompletionBonus": -2147483648, "maxCompletionBonus": 2147483647}
            """;
        using var stage = new Stage(Host, "jigsawpuzzle", greedy);
        var game = stage.Get<MG_JigsawPuzzle>();
        while (game.GamePlaying)
        {
            stage.Tap(Tap(game));
            Host.StepFor(0.4);
        }
        Assert.True(Host.StepUntil(() => stage.Finished.Count > 0, 10));
        Assert.InRange(stage.Finished[0].userScore, 1, 50_000);
    }
}
