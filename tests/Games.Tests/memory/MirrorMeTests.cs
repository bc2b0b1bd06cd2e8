/*
 * Checks two mirror games that share the MirrormeButton tiles: one in which items are placed on
 * the right half, and one in which arcs are turned. Both offer Wrong, the tiles that still need a
 * tap, and _tiles.Pairs, which joins each left tile with its mirror image. The tests tap from
 * these lists until nothing is wrong, or leave tiles wrong on purpose, and then look at light,
 * marks and score.
 */
namespace Games.Tests;

public sealed class MirrorMeTests : TestApp
{
    [CarefulPlayer("mirrorme", 0.4, 0.9)]
    private static Node TapItem(IMiniGameController playing) => ((MG_mirrorMe)playing).Wrong.FirstOrDefault()?.Node ?? playing.Node;

    [CarefulPlayer("mirrorme2", 0.4, 0.9)]
    private static Node TapArc(IMiniGameController playing) => ((MG_mirrorMe2)playing).Wrong.FirstOrDefault()?.Node ?? playing.Node;

    /// <summary>
    /// The number before the colon is drawn first, from the same random as the marked tiles, so the
    /// order inside the text matters.
    /// </summary>
    [SeededPuzzle("mirrorme", "13: 0 16 8 1 9", "9ee57eda19601e3b")]
    private static IEnumerable<string> Items(ISeededRandom random, ISeededRandom _) =>
        Enumerable.Range(0, 5).Select(_ => $"{random.Range(0, 33)}: {string.Join(" ", MirrorPuzzle.Marked(4, 5, 5, random))}");

    /// <summary>
    /// The turned tiles and the wave forms come from separate randoms, so a change in one draw
    /// leaves the other alone. The last three lines pass true to WavePicture.Draw.
    /// </summary>
    [SeededPuzzle("mirrorme2", "0 10 11 3 7 2 6 1 5: 132013201320", "59ad80478fe2c69d")]
    private static IEnumerable<string> Arcs(ISeededRandom random, ISeededRandom forms) =>
        Enumerable
            .Range(0, 5)
            .Select(i => $"{string.Join(" ", MirrorPuzzle.Turned(12, 3, random))}: {string.Concat(WavePicture.Draw(2, 6, i > 1, forms))}");

    [Theory]
    [InlineData(2, 1, 1)]
    [InlineData(4, 5, 5)]
    [InlineData(8, 8, 32)]
    public void Marked_tiles_are_different_and_in_the_left_half(int columns, int rows, int count)
    {
        for (var seed = 0; seed < 300; seed++)
        {
            var marked = MirrorPuzzle.Marked(columns, rows, count, Seeds.Random($"{seed}"));
            Assert.Equal(count, marked.Distinct().Count());
            // The remainder is the tile's column. On 4 columns tile 9 is in column 1 and belongs
            // to the left half, tile 10 in column 2 does not. The case of 8 by 8 fills all 32
            // tiles of that half.
            Assert.All(marked, tile => Assert.True(tile % columns < columns / 2));
        }
    }

    /// <summary>
    /// The left half is only the model, so a tap there changes nothing. An item on the right
    /// opposite an empty tile is a sixth mistake until a second tap takes it away. The loop shows
    /// that the round goes on until the last wrong tile is put right.
    /// </summary>
    [Fact]
    public void A_second_tap_removes_an_item_and_the_last_right_item_completes_the_question()
    {
        using var stage = new Stage(Host, "mirrorme");
        var game = stage.Get<MG_mirrorMe>();
        Host.StepFor(0.8);
        Assert.Equal(5, game.Wrong.Count());
        var empty = game._tiles.Pairs.First(pair => !pair.Left.boolTag);
        stage.Tap(empty.Left.Node);
        Assert.Equal(5, game.Wrong.Count());
        stage.Tap(empty.Right.Node);
        Assert.Equal(6, game.Wrong.Count());
        stage.Tap(empty.Right.Node);
        while (game.Wrong.FirstOrDefault() is { } tile)
        {
            Assert.True(game.GamePlaying);
            stage.Tap(tile.Node);
        }
        Host.StepFor(0.1);
        Assert.False(game.GamePlaying);
        Assert.InRange(game.ScoreEarned, 800, 1000);
    }

    [Fact]
    public void An_arc_lights_up_with_its_mirror_image_while_it_is_right()
    {
        using var stage = new Stage(Host, "mirrorme2");
        var game = stage.Get<MG_mirrorMe2>();
        Host.StepFor(1);
        var (tile, image) = game._tiles.Pairs.First(pair => pair.Left == game.Wrong.First());
        // An arc has two states, so the first tap puts it right, the second makes it wrong and the
        // third puts it right again.
        foreach (var lit in new[] { true, false, true })
        {
            stage.Tap(tile.Node);
            Host.StepFor(0.3);
            Assert.Equal((lit, lit), (tile.Lit, image.Lit));
        }
    }

    [Fact]
    public void A_right_item_lights_up_with_its_mirror_image_and_a_wrong_one_does_not()
    {
        using var stage = new Stage(Host, "mirrorme");
        var game = stage.Get<MG_mirrorMe>();
        Host.StepFor(0.8);
        // The five pairs with an item are sorted to the front, so this takes the last of them and
        // the first empty pair.
        foreach (var (left, right) in game._tiles.Pairs.OrderByDescending(pair => pair.Left.boolTag).Skip(4).Take(2).ToList())
        {
            foreach (var lies in new[] { true, false })
            {
                stage.Tap(right.Node);
                Host.StepFor(0.3);
                // The first tap lays an item and the second removes it. It lights up only while it
                // lies opposite an item, and both tiles of the pair change together.
                Assert.Equal(lies && left.boolTag, right.Lit);
                Assert.Equal(right.Lit, left.Lit);
            }
        }
    }

    /// <summary>Tiles look mirrored when they have the opposite state of their mirror image.</summary>
    [Fact]
    public void The_halves_mirror_each_other_as_soon_as_nothing_is_wrong()
    {
        using var stage = new Stage(Host, "mirrorme2");
        var game = stage.Get<MG_mirrorMe2>();
        Host.StepFor(1);
        Assert.Equal(3, game._tiles.Pairs.Count(pair => !Mirrored(pair)));
        while (game.Wrong.FirstOrDefault() is { } tile)
            stage.Tap(tile.Node);
        Assert.All(game._tiles.Pairs, pair => Assert.True(Mirrored(pair)));

        // After a quarter turn from the lower left corner, the arc is in the lower right one.
        static bool Mirrored((MirrormeButton Left, MirrormeButton Right) pair) =>
            ((int)(pair.Left.graphic.Angle + pair.Right.graphic.Angle) + 720) % 360 == 90;
    }

    /// <summary>
    /// Nobody taps, so the marked tiles are exactly those that were wrong at the start.
    /// </summary>
    [Theory]
    [InlineData("mirrorme", 5)]
    [InlineData("mirrorme2", 3)]
    public void Wrong_tiles_are_marked_when_the_time_is_up(string key, int wrong)
    {
        using var stage = new Stage(Host, key);
        Assert.True(Host.StepUntil(() => !stage.Game.GamePlaying, 20));
        Host.StepFor(0.1);
        Assert.Equal(wrong, stage.Game.Node.FindChildren<MirrormeButton>().Count(tile => tile.image.Node.On));
    }

    /// <summary>
    /// The tile count covers both halves: x = 2 and y = 3 give 2 * 2 * 3 = 12. The limits are 2 and
    /// 64 tiles. At least one tile must be wrong even if none is asked for, or there would be
    /// nothing to solve.
    /// </summary>
    [Theory]
    [InlineData("mirrorme", "{\"x\": 0, \"y\": 0, \"z\": 0}", 2)]
    [InlineData("mirrorme", "{\"x\": 2, \"y\": 3, \"z\": 900}", 12)]
    [InlineData("mirrorme2", "{\"x\": 700, \"y\": 700, \"z\": -1, \"timer\": 0}", 64)]
    public void Invalid_boards_are_limited_to_playable_ones(string key, string options, int tiles)
    {
        using var stage = new Stage(Host, key, options);
        Host.StepFor(0.3);
        Assert.Equal(tiles, stage.Game.Node.FindChildren<MirrormeButton>().Count);
        Assert.True(key == "mirrorme" ? stage.Get<MG_mirrorMe>().Wrong.Any() : stage.Get<MG_mirrorMe2>().Wrong.Any());
    }
}
