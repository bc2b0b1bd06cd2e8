/*
 * Builds pages where a viewer can try dragging, a jigsaw and swiping outside any minigame. Each
 * page draws its background and title with Head, places its nodes, and then connects the control's
 * callbacks to rules of its own. In both drag pages a set of taken places is shared by all the
 * pieces: IsFree reads it and Accepts adds to it, so it must change nowhere else. Jigsaw also has
 * to cut its picture first, and steps the host until that is done.
 */
using System.Numerics;
using Engine;
using SkiaSharp;

namespace Velmora.Gallery;

/// <summary>Controls that many minigames share. Viewers can try them.</summary>
internal static class PartExhibits
{
    private static readonly BoxStyle Plum = new()
    {
        Fill = "#5E1A62",
        Corner = 52,
        Lip = 16,
        LipColor = "#3D0F45",
        Shadow = Styles.CardShadow,
    };

    /// <summary>
    /// Returns the label so that a page can replace the title later with the result of a move.
    /// </summary>
    private static Label Head(Node page, Gradient ground, string text)
    {
        page.Fill("Ground").Add<BoardGround>().Gradient = ground;
        return page.Text(text, TextStyle.Title, 40, 90, 670, 90, Align.Middle);
    }

    /// <summary>The grid copies its first cell. Only the correct number is accepted.</summary>
    [Exhibit("parts/draggable")]
    private static void Numbers(Node page)
    {
        // A step is one cell plus a gap of 12. Three cells then end at 20 + 2 * 232 + 220 = 704,
        // which leaves the same margin of 20 on the right of the 724 wide board.
        const float cell = 220,
            step = 232;
        var head = Head(page, new("#FF9AD4", "#8A2390"), "Carry the numbers home");
        var board = page.Put("Board", 13, 246, 724, 276);
        board.AddBox(Plum);
        page.Put("Row", 13, 1180, 724, 276).AddBox(Plum);

        var blank = board.Put("1", 20, 20, cell, cell);
        blank.AddBox(
            new BoxStyle
            {
                Fill = Look.Gold,
                LipColor = Look.GoldLip,
                Lip = 12,
                Corner = 44,
                TopLight = 3,
            }
        );
        blank
            .Put("Blank", 26, 22, 168, 164)
            .AddBox(
                new BoxStyle
                {
                    Fill = Look.Ink.WithAlpha(0.12f),
                    Corner = 34,
                    Border = 8,
                    BorderColor = Look.Ink.WithAlpha(0.55f),
                    Dashed = true,
                }
            );
        // The tile belongs to the page and not to the row, so its position includes the row's: 13
        // + 20 and 1180 + 20.
        var tile = page.Put("1", 33, 1200, cell, cell);
        tile.AddBox(Styles.Paper with { Corner = 44 });
        tile.Put("Number", 0, 0, cell, cell - 16).Write("1", TextStyle.Board.At(160), Align.Middle).Tone(Look.Ink);

        // The first blank and tile serve as models for the copies, so they must be complete before
        // the loop.
        var (blanks, tiles) = (new List<Node> { blank }, new List<Node> { tile });
        for (var i = 1; i < 3; i++)
        {
            blanks.Add(blank.Clone(board));
            tiles.Add(tile.Clone(page));
            foreach (var copy in (ReadOnlySpan<Node>)[blanks[i], tiles[i]])
            {
                // The name is more than a label: a tile is accepted only by the blank with the
                // same name.
                copy.Name = $"{i + 1}";
                copy.Position += new Vector2(i * step, 0);
            }

            tiles[i].FindChild<Label>()!.Text = tiles[i].Name;
        }

        var filled = new HashSet<Node>();
        foreach (var node in tiles)
        {
            var drag = node.Add<Draggable>();
            drag.Reach = 200;
            drag.Places.AddRange(blanks);
            drag.IsFree = place => !filled.Contains(place);
            // Once the tile's own blank is filled, it can't be picked up again.
            drag.MayHold = () => !blanks.Exists(place => place.Name == node.Name && filled.Contains(place));
            // The name is tested first, so a wrong drop never marks the blank as filled. Add then
            // records the right one.
            drag.Accepts = place => place.Name == node.Name && filled.Add(place);
            // Goes through all the blanks, so the one the tile has just left shrinks back to
            // normal size.
            drag.Hovers += over => blanks.ForEach(place => place.ScaleTo(place == over ? 1.1f : 1, 0.1f));
            // Counts on Accepts having added this tile already, so the third one brings the count
            // to 3.
            drag.Landed += _ => head.Text = filled.Count < 3 ? "Right!" : "All of them are home";
        }
    }

    /// <summary>Some of the 25 pieces are in the right place already.</summary>
    [Exhibit("parts/jigsaw")]
    private static void Jigsaw(Node page)
    {
        const int count = 5;
        const float side = 120,
            left = 75,
            top = 220;
        Head(page, new("#FFB5DF", "#B5338C"), "Put the picture together");
        page.Put("Pool", 25, 886, 700, 622).AddBox(new BoxStyle { Fill = ((Rgba)"#5A1250").WithAlpha(0.24f), Corner = 44 });
        page.Put("Frame", left - 28, top - 28, 656, 672)
            .AddBox(
                new BoxStyle
                {
                    Fill = Look.Cream,
                    Corner = 44,
                    Lip = 16,
                    LipColor = "#D9B9B4",
                    Shadow = Styles.CardShadow,
                }
            );
        page.Put("Canvas", left, top, 600, 600).AddBox(new BoxStyle { Fill = "#EBD3CF", Corner = 8 });
        var cells = new List<Node>();
        for (var i = 0; i < count * count; i++)
        {
            // Cells run row by row, and the index of a cell is also the index of the piece that
            // belongs there.
            var cell = page.Put($"Cell {i}", left + i % count * side, top + i / count * side, side, side);
            cell.Fill("Blank", 6).AddBox(new BoxStyle { Fill = "#F5E3DC", Corner = 20 });
            cells.Add(cell);
        }

        // A game would continue meanwhile, but a picture of this page has to wait for the pieces.
        var cutting = Cut();
        while (!cutting.IsCompleted)
        {
            App.Host.Step();
            Thread.Sleep(1);
        }

        async Task Cut()
        {
            // The fixed seed gives the same edges, places and angles on each run. An extra draw
            // before the others would change all that follow.
            var random = new Random(4);
            // Each value is -1 or 1 and sets the shape of the edge that a cell shares with its
            // right or lower neighbour.
            int[] right = [.. cells.Select(_ => random.Next(2) * 2 - 1)],
                below = [.. cells.Select(_ => random.Next(2) * 2 - 1)];
            var pieces = await CutPicture.Cut(
                Sprites.Get("pictures/jungle-friends")!,
                new(count * side, count * side),
                [
                    .. cells.Select(
                        (_, i) =>
                        {
                            var (c, r) = (i % count, i / count);
                            // The order is top, right, bottom, left. A shared edge has opposite
                            // signs on its two sides, so that the pieces interlock, and the rim
                            // gets 0. Piece 7, in column 2 of row 1, uses -below[2] at the top and
                            // -right[6] on the left.
                            var outline = new JigsawOutline(
                                r > 0 ? -below[i - count] : 0,
                                c < count - 1 ? right[i] : 0,
                                r < count - 1 ? below[i] : 0,
                                c > 0 ? -right[i - 1] : 0
                            );
                            // The outline is relative to the piece, while the rectangle is its
                            // place in the whole picture: piece 7 starts at 240, 120.
                            return new PictureCut(outline.Path(side, side), SKRect.Create(c * side, r * side, side, side));
                        }
                    ),
                ]
            );
            // The page may have been removed during the cutting, and then there is nothing to put
            // the pieces on.
            if (!page.Exists())
                return;
            var taken = new HashSet<Node>();
            // Pieces 0, 3, 6 and so on to 24 start at home, which is 9 of 25. The other 16 take
            // one slot each, so this number must change along with the piece count or the rule
            // below.
            var slots = new Stack<int>(Enumerable.Range(0, 16).OrderBy(_ => random.Next()));
            for (var i = 0; i < pieces.Length; i++)
            {
                var home = cells[i];
                var isHome = i % 3 == 0;
                var slot = isHome ? 0 : slots.Pop();
                var piece = JigsawPuzzlePieceWG.New(page, $"Piece {i}", side, pieces[i]);
                piece.State = PieceState.Loose;
                piece.Resize(inPool: true, 0);
                // The pool has four slots to a row: slot 6 is at x = 62 + 2 * 168 = 398 and y =
                // 915 + 148 = 1063. Pieces that start at home use slot 0 only until PutOn moves
                // them.
                var node = piece.Node.At(62 + slot % 4 * 168, 915 + slot / 4 * 148, side, side);
                node.Angle = random.Next(-5, 5);
                var drag = piece.Drag;
                drag.Reach = 110;
                drag.Places.AddRange(cells);
                drag.IsFree = cell => !taken.Contains(cell);
                drag.MayHold = () => piece.State != PieceState.Placed;
                // 311 is half the pool's height of 622.
                drag.StaysHere = () => node.WorldPosition.Y < page.Find("Pool")!.WorldPosition.Y + 311;
                drag.Accepts = cell => cell == home && taken.Add(cell);
                drag.Held += held =>
                {
                    // Letting go makes the piece loose again, so Landed has to come after this for
                    // the piece to end up as placed.
                    piece.State = held ? PieceState.Held : PieceState.Loose;
                    piece.Resize(inPool: !held);
                };
                drag.Landed += _ =>
                {
                    piece.State = PieceState.Placed;
                    piece.Resize(inPool: false);
                };
                // Comes after all the callbacks are set, so the rules and the placed state apply
                // to these pieces as well.
                if (isHome)
                    drag.PutOn(home);
            }
        }
    }

    /// <summary>The arrow follows the finger and then flies off in the direction of the swipe.</summary>
    [Exhibit("parts/swipe")]
    private static void Swipe(Node page)
    {
        var head = Head(page, new("#FF54AD", "#EF8E86"), "Swipe any way, or tap");
        var arrow = page.Put("Arrow", 95, 560, 560, 560);
        // The same shape is stacked at offsets 56, 28 and 0, which gives the arrow a shadow, a
        // thick edge and a face.
        arrow.Sprite("arrows/right-face", 0, 56, 560, 560).Color = Look.Ink.WithAlpha(0.25f);
        arrow.Sprite("arrows/right-face", 0, 28, 560, 560).Color = "#1F5FB8";
        arrow.Sprite("arrows/right-face", 0, 0, 560, 560).Color = Look.Sky;
        arrow.Sprite("arrows/right-light", 0, 0, 560, 560).Color = Rgba.White.WithAlpha(0.5f);
        var area = page.Fill("Area").Add<SwipeArea>();
        area.Node.AddBox(new BoxStyle { Fill = Rgba.Clear });
        var home = arrow.Position;
        // Measured from the stored home position, so the moves don't add up. An offset of 100
        // shifts the arrow by 20.
        area.Moved += offset => arrow.Position = home + offset * 0.2f;
        area.Tapped += () =>
        {
            head.Text = "A tap";
            arrow.PunchScale(0.1f, 0.3f);
        };
        area.Swiped += direction =>
        {
            head.Text = direction.ToString();
            // The picture points right, so that direction needs no turn and is the default case.
            // Positive Y is up.
            var (angle, off) = direction switch
            {
                SwipeWay.Left => (180, new Vector2(-900, 0)),
                SwipeWay.Up => (90, new(0, 1300)),
                SwipeWay.Down => (-90, new(0, -1300)),
                _ => (0, new(900, 0)),
            };
            arrow.Angle = angle;
            // The copy is made after the turn, so it flies off pointing the right way and is
            // destroyed at the end. The arrow itself stays and grows back from half size, ready
            // for the next swipe.
            var copy = arrow.Clone(page);
            copy.MoveTo(home + off, 0.3f).Ease(Ease.InSine).OnEnd(copy.Destroy);
            arrow.ScaleTo(1, 0.2f).From(new(0.5f));
        };
    }
}
