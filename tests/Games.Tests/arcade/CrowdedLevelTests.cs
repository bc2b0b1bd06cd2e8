/*
 * Opens levels with masses of items, extreme numbers, endless texts or art within art, and checks
 * that the round stays within bounds. A test changes the JSON of a level, often with a list from
 * Things, and hands it to a Stage, which loads it at once. It then steps the Host or draws frames
 * and compares processor time, allocated memory or the number of items left. Where the starting
 * value is read decides whether loading counts. Lower bounds on the counts make sure that a limit
 * does not empty the level.
 */
using Newtonsoft.Json.Linq;

namespace Games.Tests;

/// <summary>Levels of other players with far more items than a game needs.</summary>
public sealed class CrowdedLevelTests(ITestOutputHelper output) : TestApp
{
    /// <summary>Seconds of processor time, which do not depend on other programs.</summary>
    private static double Work => Environment.CpuUsage.TotalTime.TotalSeconds;

    /// <summary>
    /// The config becomes a text inside the JSON and not a nested object, as levels store it. The
    /// function receives the index of the item, from 0 to count - 1, so a test can spread items
    /// out.
    /// </summary>
    private static JArray Things(string key, int count, Func<int, string> config) =>
        new(Enumerable.Range(0, count).Select(i => new JObject { ["key"] = key, ["configJson"] = config(i) }));

    /// <summary>Plays for some seconds and draws one frame in each.</summary>
    private void Watch(int seconds)
    {
        // The picture has a tenth of the screen's width and height, to match the scale of 0.1.
        // Stepping and drawing are both needed, because a bad value may do its harm only when it
        // is painted.
        using var screen = new SkiaSharp.SKBitmap(75, 154);
        using var canvas = new SkiaSharp.SKCanvas(screen);
        for (var i = 0; i < seconds; i++)
        {
            Host.StepFor(1);
            Renderer.Draw(canvas, 0.1f);
        }
    }

    [Theory]
    [InlineData("racing", "CR_Points_Star", """{"localPosition":{"x":0,"y":600},"size":{"x":140,"y":140}}""")]
    [InlineData("racing", "CR_Obstacle_HayBale", """{"localPosition":{"x":0,"y":600},"size":{"x":140,"y":140}}""")]
    [InlineData("racing", "CR_Obstacle_HayBale", """{"localPosition":{"x":0,"y":0},"size":{"x":5000,"y":5}}""")]
    [InlineData("skiing", "DHSkiing_Slider_Bear", """{"localPosition":{"x":0,"y":-1500}}""")]
    [InlineData("skiing", "DHSkiing_Obstacle_Snowman", """{"localPosition":{"x":0,"y":-1500}}""")]
    [InlineData("rererazov", "RR_Puffer", """{"localPosition":{"x":600,"y":0}}""")]
    [InlineData("brickbreaker", "BB_Brick_Bomb", """{"localPosition":{"x":0,"y":300}}""")]
    public void Thousands_of_items_in_one_place_do_not_freeze_a_round(string game, string key, string config)
    {
        var level = JObject.Parse(VersionedMiniGameList.Shipped.miniGameList.Find(shipped => shipped.key == game)!.GetGameConfigJson()!);
        // The name of the list depends on the game: rererazov writes it with a capital letter. The
        // wrong spelling would leave the stock items in place and test nothing.
        level[game == "rererazov" ? "LevelAssets" : "levelAssets"] = Things(key, 5000, _ => config);
        if (game == "racing")
        {
            // The race also gets a straight road of 5000 nodes, 1000 units apart, so that long
            // roads and crowded places are tested together.
            level["trackConfig"]!["trackNodes"] = new JArray(
                Enumerable.Range(0, 5000).Select(i => JObject.Parse($$$"""{"position":{"x":0,"y":{{{1000 * i}}}}}"""))
            );
        }

        // Read after the level text is built, so preparing the test does not count. The bound
        // below covers both loading and the five seconds of play.
        var before = Work;
        using var stage = new Stage(Host, game, level.ToString());
        var loaded = Work;
        Host.StepFor(5);
        output.WriteLine($"{game} {key}: ready after {loaded - before:N1} s, five seconds took {Work - loaded:N1}");
        // Without limits this hardly ended.
        Assert.InRange(Work - before, 0, 60);
    }

    [Fact]
    public void A_distant_track_node_does_not_slow_a_race_down()
    {
        var level = JObject.Parse(
            VersionedMiniGameList.Shipped.miniGameList.Find(shipped => shipped.key == "racing")!.GetGameConfigJson()!
        );
        // This number is far too large for a float, and positions consist of floats. A single node
        // of the road is enough for the test.
        level["trackConfig"]!["trackNodes"]![10]!["position"]!["y"] = double.MaxValue;
        using var stage = new Stage(Host, "racing", level.ToString());
        // Loading is already over, so only the two seconds of racing are measured.
        var before = Work;
        Host.StepFor(2);
        // Without the limit this took half a minute.
        Assert.InRange(Work - before, 0, 10);
    }

    /// <summary>A road that goes around one square again and again. All of it would be drawn in every frame.</summary>
    [Fact]
    public void A_road_uses_each_cell_at_most_twice()
    {
        var level = JObject.Parse(StockGames.Level("racing"));
        // Node i takes corner i % 4, so 200 nodes go around the same four cells fifty times. With
        // at most two uses of a cell, 2 * 4 = 8 tiles remain.
        int[] across = [0, 0, 1000, 1000],
            along = [0, 1000, 1000, 0];
        level["trackConfig"]!["trackNodes"] = new JArray(
            Enumerable.Range(0, 200).Select(i => JObject.Parse($$$"""{"position":{"x":{{{across[i % 4]}}},"y":{{{along[i % 4]}}}}}"""))
        );
        using var stage = new Stage(Host, "racing", level.ToString());
        Assert.Equal(8, stage.Get<MG_CarRacing>()._track.SpawnedTiles.Count);
    }

    /// <summary>Extreme positions or sizes would make an animation or a drawing endless.</summary>
    [Theory]
    [InlineData("skiing", "DHSkiing_Obstacle_Checkpoint_001", """{"localPosition":{"x":0,"y":1e38}}""")]
    [InlineData("skiing", "DHSkiing_Crasher_Goat", """{"localPosition":{"x":0,"y":-1500},"size":{"x":1e-20,"y":1e-20}}""")]
    [InlineData("rererazov", "RR_Reef_Bottom", """{"xPos":400,"gapHeight":-1e10}""")]
    [InlineData("rererazov", "RR_Pier_Gap", """{"xPos":400,"gapPosition":1e10}""")]
    public void Extreme_numbers_do_not_freeze_a_round(string game, string key, string config)
    {
        var level = JObject.Parse(StockGames.Level(game));
        level[game == "rererazov" ? "LevelAssets" : "levelAssets"] = new JArray(new JObject { ["key"] = key, ["configJson"] = config });
        using var stage = new Stage(Host, game, level.ToString());
        // Long enough for the skier to leave the slope and restart at the last flag.
        Watch(12);
        // No flag is left on either slope: the one at 1e38 is dropped, and the goat's level has
        // none. Fewer than five lives show that the skier did leave the slope and restart, so that
        // animation was really run.
        if (stage.Game is MG_DownhillSkiing slope)
            Assert.Equal((0, true), (slope.Checkpoints.Count, slope.LivesRemaining < 5));
    }

    /// <summary>Far longer lists than the server accepts, to show what grows too fast.</summary>
    [Theory]
    [InlineData("brickbreaker", "note", "null", 600_000)]
    [InlineData("brickbreaker", "levelAssets", "1", 2_000_000)]
    [InlineData("bubbleshooter", "bubbleColors", "\"#F00\"", 5000)]
    public void Long_lists_do_not_freeze_a_round(string game, string member, string item, int count)
    {
        // The closing brace is cut off and the new member added as text, which avoids building
        // millions of JSON objects in the test. For example, {"a":1} becomes
        // {"a":1,"note":[null,null]}.
        var level = StockGames.Level(game).TrimEnd()[..^1] + $",\"{member}\":[{string.Join(',', Enumerable.Repeat(item, count))}]}}";
        var before = Work;
        using var stage = new Stage(Host, game, level);
        output.WriteLine($"{game} {member}: ready after {Work - before:N1} s");
        // Without the limit this took more than half a minute.
        Assert.InRange(Work - before, 0, 15);
    }

    /// <summary>A label would lay out such a text letter by letter, and each bubble of the wall would have a copy of the style.</summary>
    [Theory]
    [InlineData("skiing", "straightSlidePromptText")]
    [InlineData("bubbleshooter", "bubbleStyle")]
    public void Long_texts_do_not_fill_the_memory(string game, string member)
    {
        var level = JObject.Parse(StockGames.Level(game));
        // Three letters repeated 250,000 times make a text of 750,000 characters.
        level[member] = string.Concat(Enumerable.Repeat("Wa ", 250_000));
        // On a free slope, the text soon appears.
        if (game == "skiing")
            level["levelAssets"] = new JArray();
        // This counter only grows and includes memory that was already freed, so many short-lived
        // copies of the text show up as well.
        var before = GC.GetTotalAllocatedBytes();
        using var stage = new Stage(Host, game, level.ToString());
        using var screen = new SkiaSharp.SKBitmap(75, 154);
        using var canvas = new SkiaSharp.SKCanvas(screen);
        // The skier needs a player to get down the slope to the place where the text appears. The
        // bubble wall shows its style without one.
        var player = stage.Game is MG_DownhillSkiing slope ? new SkiPlayer(Host, slope) : null;
        // Of the 1200 steps, every twentieth is drawn, which makes 60 frames.
        for (var i = 0; i < 1200; i++)
        {
            player?.Play();
            Host.Step();
            if (i % 20 == 0)
                Renderer.Draw(canvas, 0.1f);
        }
        // Without the limit this took one and four gigabytes.
        Assert.InRange(GC.GetTotalAllocatedBytes() - before, 0, 500_000_000);
    }

    /// <summary>Each decoration starts far from the others, but all of them meet after ten seconds.</summary>
    [Theory]
    [InlineData("bubbleshooter", "MovingDecoration")]
    [InlineData("brickbreaker", "MovingDecoration")]
    public void Moving_decorations_that_could_overlap_are_limited(string game, string key)
    {
        var level = JObject.Parse(StockGames.Level(game));
        // The distance 7000 * (i + 1) divided by the speed 700 * (i + 1) is 10 seconds for each
        // item. At the start they lie 7000 apart and are only 2000 wide, so a limit that looked at
        // the starting places alone would keep all 40.
        level["levelAssets"] = Things(
            key,
            40,
            i =>
                $$$"""{"localPosition":{"x":{{{7000 * (i + 1)}}},"y":0},"size":{"x":2000,"y":2000},"moveSpeed":{{{700 * (i + 1)}}},"""
                + """ "artAssetInfo":{"key":"Card_Kite"}}"""
        );
        using var stage = new Stage(Host, game, level.ToString());
        Assert.InRange(stage.Game!.Node.FindChildren<MovingDecorationMinigameAsset>(true).Count, 1, 20);
    }

    /// <summary>Without graphics hardware, a hundred large photos would take a third of a second per frame.</summary>
    [Theory]
    [InlineData("brickbreaker", "Decoration", 2000, 9, 20)]
    [InlineData("brickbreaker", "Decoration", 2000, 9, 20, PlayerImageMinigameAsset.Rectangle)]
    [InlineData("brickbreaker", "Decoration", 2000, 1, 20, CarRacingBackground.Key)]
    [InlineData("rererazov", "RR_Item_Crown", 2000, 1, 20)]
    [InlineData("skiing", "DHSkiing_Points_Star", 2000, 1, 20)]
    // In their normal size, all the snowballs that a slope may hold stay.
    [InlineData("skiing", "DHSkiing_Crasher_Snowball", 420, 100, 100)]
    public void Overlapping_large_items_are_limited(string game, string key, int size, int min, int max, string art = "AS_Background_Candy")
    {
        var level = JObject.Parse(StockGames.Level(game));
        // Three braces mark a value to insert, so the single braces of the JSON stay as they are.
        var config = $$$"""{"localPosition":{"x":0,"y":-1500},"size":{"x":{{{size}}},"y":{{{size}}}},"artAssetInfo":{"key":"{{{art}}}"}}""";
        level[game == "rererazov" ? "LevelAssets" : "levelAssets"] = Things(key, 100, _ => config);
        using var stage = new Stage(Host, game, level.ToString());
        // Only items with the tested key count, because the game has others of the same base type.
        // The lower bound guards the opposite mistake: a hundred snowballs of size 420 must all
        // stay.
        Assert.InRange(stage.Game!.Node.FindChildren<ConfigurableMinigameAsset>(true).Count(thing => thing.key == key), min, max);
    }

    /// <summary>A remix once lost its bricks because of photos that were not visible.</summary>
    [Fact]
    public void Decorations_are_left_out_before_bricks()
    {
        var level = JObject.Parse(StockGames.Level("brickbreaker"));
        var bricks = (JArray)level["levelAssets"]!;
        const string config =
            """{"localPosition":{"x":325,"y":500},"size":{"x":2050,"y":2050},"artAssetInfo":{"key":"RectanglePlayerImageAsset"}}""";
        // The decorations stand before the bricks in the list. A limit that simply served items in
        // their order would spend its room on them and drop bricks.
        level["levelAssets"] = new JArray(Things("Decoration", 40, _ => config).Concat(bricks));
        using var stage = new Stage(Host, "brickbreaker", level.ToString());
        Assert.Equal(bricks.Count, stage.Get<MG_brickBreaker>().Bricks.Count);
        Assert.InRange(stage.Game!.Node.FindChildren<DecorationMinigameAsset>(true).Count, 0, 20);
    }

    [Fact]
    public void Nine_large_photos_fit_behind_a_full_bubble_wall()
    {
        var level = JObject.Parse(StockGames.Level("bubbleshooter"));
        const string photo =
            """{"localPosition":{"x":325,"y":1000},"size":{"x":2000,"y":2000},"artAssetInfo":{"key":"RectanglePlayerImageAsset"}}""";
        // The 230 bubbles fill 23 rows of ten, and each second row is shifted by 34. Bubble 13,
        // for example, gets x = 68 * 3 + 34 = 238 and y = 65 * 22 + 5 = 1435.
        var wall = Things(
            BubbleObjectDefault.Key,
            230,
            i => $$$"""{"localPosition":{"x":{{{68 * (i % 10) + i / 10 % 2 * 34}}},"y":{{{65 * (23 - i / 10) + 5}}}}}"""
        );
        level["levelAssets"] = new JArray(wall.Concat(Things("Decoration", 9, _ => photo)));
        using var stage = new Stage(Host, "bubbleshooter", level.ToString());
        // The photos cover the same area as the bubbles. A full wall must not use up the room for
        // them, so all nine have to stay.
        Assert.Equal(9, stage.Game.Node.FindChildren<DecorationMinigameAsset>(true).Count);
    }

    [Fact]
    public void Yetis_fit_close_together_on_a_slope()
    {
        var level = JObject.Parse(StockGames.Level("skiing"));
        // The 39 animals share eight places, 100 apart and at the same height, so four or five
        // stand in each. None may fall to the limit, since such a crowd is still playable.
        level["levelAssets"] = Things("DHSkiing_Yeti_Hungry", 39, i => $$$"""{"localPosition":{"x":{{{100 * (i % 8)}}},"y":-3000}}""");
        using var stage = new Stage(Host, "skiing", level.ToString());
        Assert.Equal(39, stage.Get<MG_DownhillSkiing>().Obstacles.Count);
    }

    /// <summary>In the middle of a cell, and where four cells meet.</summary>
    [Theory]
    [InlineData(2500)]
    [InlineData(2000)]
    public void The_limit_for_overlapping_items_is_the_same_everywhere(int place)
    {
        var level = JObject.Parse(StockGames.Level("racing"));
        // At 2500 an item of size 500 lies within one cell, while at 2000 it reaches into four. A
        // limit that treated the cells separately could keep different numbers, so both cases must
        // meet the same bounds.
        var config =
            $$$"""{"localPosition":{"x":{{{place}}},"y":{{{place}}}},"size":{"x":500,"y":500},"artAssetInfo":{"key":"AS_Background_Candy"}}""";
        level["levelAssets"] = Things("Decoration", 200, _ => config);
        using var stage = new Stage(Host, "racing", level.ToString());
        // Without the fix, all of them stayed.
        Assert.InRange(stage.Game!.Node.FindChildren<DecorationMinigameAsset>(true).Count, 60, 90);
    }

    [Fact]
    public void Animals_among_many_items_do_not_slow_a_slope_down()
    {
        var level = JObject.Parse(StockGames.Level("skiing"));
        // The bears stand 90 above the corner at (0, -2000), around which the stumps are heaped,
        // so they start close to all of them.
        var bears = Things("DHSkiing_Slider_Bear", 100, _ => """{"localPosition":{"x":0,"y":-1910}}""");
        // Around a corner of the cells, the most items fit.
        var heap = Things(
            "DHSkiing_Obstacle_Stump",
            1100,
            i => $$$"""{"localPosition":{"x":{{{20 - 40 * (i % 2)}}},"y":{{{-1980 - 40 * (i / 2 % 2)}}}},"size":{"x":20,"y":20}}"""
        );
        level["levelAssets"] = new JArray(bears.Concat(heap));
        using var stage = new Stage(Host, "skiing", level.ToString());
        // The level is loaded by now, so the bound covers only the memory that three seconds of
        // moving animals take.
        var before = GC.GetTotalAllocatedBytes();
        Host.StepFor(3);
        // Without the limit this took ten times as much, and a second per frame.
        Assert.InRange(GC.GetTotalAllocatedBytes() - before, 0, 120_000_000);
    }

    [Fact]
    public void A_wall_of_harmful_bubbles_is_coloured_quickly()
    {
        var level = JObject.Parse(StockGames.Level("bubbleshooter"));
        (level["colorControl"], level["bubbleColors"]) = ("random", new JArray(Enumerable.Range(10, 12).Select(i => $"#FF00{i}")));
        // Ten bubbles in a row make 150 rows, from a height of 1500 down to -8185. That is far
        // more than a screen holds, but every one of them may have to be coloured.
        level["levelAssets"] = Things(
            BubbleObjectShotsStealer.Key,
            1500,
            i => $$$"""{"localPosition":{"x":{{{68 * (i % 10)}}},"y":{{{65 * (23 - i / 10) + 5}}}}}"""
        );
        var before = GC.GetTotalAllocatedBytes();
        using var stage = new Stage(Host, "bubbleshooter", level.ToString());
        // Without the fix this took four gigabytes in one frame.
        Assert.InRange(GC.GetTotalAllocatedBytes() - before, 0, 250_000_000);
    }

    [Fact]
    public void Impossible_gaps_are_given_up_quickly()
    {
        var level = JObject.Parse(StockGames.Level("rererazov"));
        // Each place holds up to eight.
        level["LevelAssets"] = Things(
            "RR_Reef_Bottom",
            600,
            i => $$$"""{"xPos":{{{500 + 80 * (i % 75)}}},"gapHeight":3000,"randomize":true}"""
        );
        // The 600 items share 75 places, 80 apart. A gap 3000 high does not fit a screen of 1540,
        // so a search for a random place that suits it has to stop after a limited effort.
        var before = GC.GetTotalAllocatedBytes();
        using var stage = new Stage(Host, "rererazov", level.ToString());
        // Without the fix this took more than a gigabyte in one frame.
        Assert.InRange(GC.GetTotalAllocatedBytes() - before, 0, 400_000_000);
    }

    /// <summary>A trial of a remixed slope full of flags once took six gigabytes of pictures.</summary>
    [Fact]
    public void A_trial_takes_pictures_of_only_some_flags()
    {
        var level = JObject.Parse(StockGames.Level("skiing"));
        // The flags stand in turn 1500 to the left and to the right and only 30 apart in height,
        // so the skier passes many of them within a moment.
        level["levelAssets"] = Things(
            DownhillSkiingTrackItem.CheckpointKey,
            100,
            i => $$$"""{"localPosition":{"x":{{{i % 2 * 3000 - 1500}}},"y":{{{-1500 - 30 * i}}}}}"""
        );
        using var stage = new Stage(Host, "skiing", level.ToString());
        var slope = stage.Get<MG_DownhillSkiing>();
        // Pictures are switched on after loading and before the first step, so none of the flags
        // is passed without them.
        slope.ScreenshotsEnabled = true;
        // All 100 flags must count as passed, although only 10 to 25 pictures are allowed. The
        // limit may cut pictures, not progress.
        Assert.True(Host.StepUntil(() => slope.CheckpointsPassed == 100, 10));
        Assert.InRange(slope.Screenshots.Count, 10, 25);
    }

    [Fact]
    public void Overlapping_columns_are_limited()
    {
        var level = JObject.Parse(StockGames.Level("rererazov"));
        level["LevelAssets"] = Things("RR_Rings_Gap", 200, _ => """{"xPos":900,"gapMoves":true}""");
        using var stage = new Stage(Host, "rererazov", level.ToString());
        // All 200 columns stand at the same place. At least one has to stay, or the course would
        // lose its obstacle altogether.
        Assert.InRange(stage.Get<MG_RereRazov>().Course.Count, 1, 10);
    }

    [Fact]
    public void Only_some_points_are_shown_when_many_bricks_break()
    {
        var level = JObject.Parse(StockGames.Level("brickbreaker"));
        // Two in each cell.
        level["levelAssets"] = Things(
            NormalBrickObject.Key,
            500,
            i => $$$"""{"localPosition":{"x":{{{25 + 50 * (i % 13)}}},"y":{{{25 + 50 * (i / 13 % 20)}}}},"sizeDelta":{"x":50,"y":50}}"""
        );
        using var stage = new Stage(Host, "brickbreaker", level.ToString());
        var game = stage.Get<MG_brickBreaker>();
        // The loop runs over a copy, because breaking a brick takes it out of game.Bricks, and a
        // list must not change while it is being walked through.
        foreach (var brick in game.Bricks.ToList())
            game.HandleBrickCollision(brick.AssetGameObject, true, 0, true);
        // Each of the 500 bricks must bring at least 200 points, 100,000 in all. The limit applies
        // to the numbers shown, not to the score.
        Assert.Equal((0, true), (game.Bricks.Count, game.ScoreEarned >= 500 * 200));
        // Creating one takes milliseconds.
        Assert.InRange(stage.Host.Node.FindChildren<BrickBreakerPointsVfx>().Count, 1, 100);
    }

    /// <summary>Fifty balls that start inside a pile would freeze the round for seconds.</summary>
    [Fact]
    public void Overlapping_bricks_are_limited()
    {
        var level = JObject.Parse(StockGames.Level("brickbreaker"));
        // Around a corner of the cells, the most items fit.
        level["levelAssets"] = Things(
            WallBrickObject.Key,
            600,
            i => $$$"""{"localPosition":{"x":{{{305 + 40 * (i % 2)}}},"y":{{{362 + 40 * (i / 2 % 2)}}}},"sizeDelta":{"x":39,"y":39}}"""
        );
        // The 600 walls share four places around (325, 382), 150 in each. They are 39 wide and 40
        // apart, so only those in the same place overlap.
        using var stage = new Stage(Host, "brickbreaker", level.ToString());
        Assert.InRange(stage.Game!.Node.FindChildren<WallBrickObject>(true).Count(), 1, 20);
    }

    /// <summary>A wall limits its size only in a level. Elsewhere, painting its stripes would never end.</summary>
    [Theory]
    [InlineData("counting", "shapeInfo")]
    [InlineData("knivesout", "wheelInfo")]
    [InlineData("quantum", "heroAsset")]
    [InlineData("suitcase", "collectionInfo")]
    public void Game_options_cannot_use_items_of_levels(string game, string option)
    {
        var level = JObject.Parse(StockGames.Level(game));
        var wall = new JObject { ["key"] = WallBrickObject.Key, ["configJson"] = """{"sizeDelta":{"x":1e9,"y":1e9}}""" };
        // This option names its item with assetKey and lists files, so the wall needs another form
        // here and carries no size.
        if (option == "collectionInfo")
            wall = new() { ["assetKey"] = WallBrickObject.Key, ["fileNames"] = new JArray(Enumerable.Range(0, 20).Select(i => $"{i}")) };
        level[option] = wall;
        using var stage = new Stage(Host, game, level.ToString());
        // The frames have to be drawn, because painting the stripes is what would not end.
        Watch(3);
        Assert.Empty(stage.Game.Node.FindChildren<WallBrickObject>(true));
        // The option must not stay empty either. Something else has to take the place of the wall,
        // or the round would have nothing to show.
        Assert.NotEmpty(stage.Game.Node.FindChildren<ConfigurableMinigameAsset>(true));
    }

    [Fact]
    public void Moving_animals_ignore_unreadable_settings()
    {
        var level = JObject.Parse(StockGames.Level("skiing"));
        // The animal gets two settings whose speed is null and a third that is not even complete
        // JSON.
        const string config = """{"localPosition":{"x":0,"y":-1500},"obConfigs":["{\"moveSpd\":null}","{\"moveSpd\":null}","{"]}""";
        level["levelAssets"] = new JArray(new JObject { ["key"] = "DHSkiing_Crasher_Goat", ["configJson"] = config });
        using var stage = new Stage(Host, "skiing", level.ToString());
        // The log opens after loading, so it holds only the lines of the ten seconds in which the
        // animal moves.
        using var log = new LogLines();
        Host.StepFor(10);
        Assert.DoesNotContain(log.Errors, line => line.Contains("failed"));
    }

    /// <summary>Each ball of such a brick would show three more of them, and each sheep of a preview nine more previews.</summary>
    [Theory]
    [InlineData("BB_Brick_Balls", 11, """{"ballConfig":{"artAssetInfo":{"key":"BB_Brick_Balls","configJson":INNER}}}""")]
    [InlineData("ModPreview_Counting", 6, """{"shapeInfo":{"key":"ModPreview_Counting","configJson":INNER}}""")]
    public void Art_inside_art_is_not_loaded(string key, int depth, string config)
    {
        var worn = "{}";
        // Each turn puts the text so far, quoted and escaped, into a new layer. The backslashes
        // multiply with the depth, since a quote first becomes \" and then \\\", so a few layers
        // already make a long text. Fully loaded, eleven layers with three balls each would show
        // 3^11 = 177,147 of them, and six layers of nine previews 9^6 = 531,441.
        for (var i = 0; i < depth; i++)
            worn = config.Replace("INNER", Newtonsoft.Json.JsonConvert.ToString(worn));
        var level = JObject.Parse(StockGames.Level("brickbreaker"));
        ((JArray)level["levelAssets"]!).Add(new JObject { ["key"] = key, ["configJson"] = worn });
        var before = Work;
        using var stage = new Stage(Host, "brickbreaker", level.ToString());
        // Without the limit this never ended.
        Assert.InRange(Work - before, 0, 30);
    }

    [Fact]
    public void Hundreds_of_overlapping_items_do_not_freeze_a_frame()
    {
        var level = JObject.Parse(StockGames.Level("racing"));
        // HEIGHT is replaced by 100000 and 4000 in turn, so two sizes of long bales, slightly
        // turned, lie on the same place.
        const string config = """{"localPosition":{"x":0,"y":600},"size":{"x":3000,"y":HEIGHT},"rotation":-1}""";
        level["levelAssets"] = new JArray(
            Enumerable
                .Range(0, 600)
                .Select(i => new JObject
                {
                    ["key"] = "CR_Obstacle_HayBale",
                    ["configJson"] = config.Replace("HEIGHT", i % 2 == 0 ? "100000" : "4000"),
                })
        );
        using var stage = new Stage(Host, "racing", level.ToString());
        // The picture has the full size of the screen here, because the cost of painting large
        // areas over one another grows with the number of pixels.
        using var screen = new SkiaSharp.SKBitmap(750, 1540);
        using var canvas = new SkiaSharp.SKCanvas(screen);
        // Only the twenty frames count, each with its step and its drawing.
        var before = Work;
        for (var i = 0; i < 20; i++)
        {
            Host.Step();
            Renderer.Draw(canvas, 1);
        }
        output.WriteLine($"Twenty frames took {Work - before:N1} s");
        // Without the limit this took minutes.
        Assert.InRange(Work - before, 0, 20);
    }

    /// <summary>The second hero would replace the one that the round uses, and the player could never finish.</summary>
    [Theory]
    [InlineData("racing", "CarRacingHero_Car001")]
    [InlineData("skiing", "DHSkiing_Hero_Turtle_001")]
    public void A_second_hero_in_a_level_does_not_block_the_finish(string game, string hero)
    {
        var level = JObject.Parse(StockGames.Level(game));
        // The added hero is the only item, so nothing else on the way can explain a round that
        // does not finish.
        level["levelAssets"] = new JArray(new JObject { ["key"] = hero, ["configJson"] = "{}" });
        (level["lapCount"], level["finishLineConfigJson"]) = (1, """{"position":-4000,"horizontal":false}""");
        using var stage = new Stage(Host, game, level.ToString());
        // Both games receive a lap count and a finish line. The type of the opened game decides
        // which player steers it.
        Action play = stage.Game is MG_CarRacing race
            ? new RacePlayer(Host, race).Play
            : new SkiPlayer(Host, stage.Get<MG_DownhillSkiing>()).Play;
        Assert.True(
            Host.StepUntil(
                () =>
                {
                    play();
                    // The race needs one finished lap. On the slope, the hero that the game itself
                    // refers to must reach the goal and have earned points, which fails if another
                    // hero has taken its place.
                    return stage.Game
                        is MG_CarRacing { Laps.Count: > 0 }
                            or MG_DownhillSkiing { Hero.HasReachedGoal: true, ScoreEarned: > 0 };
                },
                60
            )
        );
    }
}
