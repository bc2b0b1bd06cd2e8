/*
 * Drives the squid game through a simulated host and checks strokes, collisions, scoring, the
 * finish, random gaps and stored settings. A test starts a round either from short level text,
 * which Open turns into JSON, or from ready JSON handed to Begin, then moves time forward with
 * Host and reads the game, its bodies and the rounds recorded in Stage. Input comes from Stroke,
 * which uses the keyboard, or from Swim, which lets a SquidPlayer steer until a round is recorded.
 * The GapChoice tests call the choosing functions directly and need no running game.
 */
using System.Numerics;

namespace Games.Tests;

public sealed class SquidTests() : GameTests(Game)
{
    private const string Game = "rererazov";

    [CarefulPlayer(Game)]
    private static Action Play(AppHost host, IMiniGameController game) => new SquidPlayer(host, (MG_RereRazov)game).Play;

    /// <summary>
    /// Applies the change to the parsed configuration before writing it as JSON, so the game reads
    /// the changed values from text and shares no object with the test.
    /// </summary>
    private MG_RereRazov Open(string level, Action<MG_RereRazov.RereRazovConfig>? change = null)
    {
        var config = SquidLevel.Read(level);
        change?.Invoke(config);
        return Begin<MG_RereRazov>(Json.Write(config));
    }

    /// <summary>
    /// Presses and releases the key before a single step, so one call is one stroke and costs one
    /// frame. Two calls in a row are strokes in neighbouring frames.
    /// </summary>
    private void Stroke()
    {
        Host.Keyboard.KeyDown(Key.Space);
        Host.Keyboard.KeyUp(Key.Space);
        Host.Step();
    }

    /// <summary>Plays until the round is over.</summary>
    /// <param name="every">Number of frames between two looks at the course.</param>
    private GameRound Swim(MG_RereRazov game, int every = 1)
    {
        var (player, frame) = (new SquidPlayer(Host, game), 0);
        Assert.True(
            Host.StepUntil(
                () =>
                {
                    // With every = 24 the player acts in frames 0, 24, 48 and so on, which
                    // imitates slow reactions. The end of the round is still looked for in each
                    // frame.
                    if (frame++ % every == 0)
                        player.Play();
                    return Stage.Finished.Count > 0;
                },
                120
            ),
            "The squid does not arrive"
        );
        // Single also fails if the same round was reported twice.
        return Stage.Finished.Single();
    }

    private Body Squid(MG_RereRazov game) => game.Hero.Node.Get<Body>()!;

    public static TheoryData<string> Levels => [.. StockGames.PlayedBy(Game)];

    [Theory, MemberData(nameof(Levels))]
    public void A_careful_player_finishes_and_earns_more(string record)
    {
        var careful = Swim(Begin<MG_RereRazov>(Record(record)));
        Assert.True(careful.WentWell);

        var game = Begin<MG_RereRazov>(Record(record));
        // Strokes at a steady beat for a little more than 30 seconds, without a look at the
        // course, may earn at most a third of the careful score.
        for (var i = 0; i < 8 * 30; i++)
        {
            Stroke();
            Host.StepFor(0.125);
        }
        Assert.InRange(game.ScoreEarned, 0, careful.userScore / 3);

        // Without a stroke nothing may be earned, so time alone gives no score.
        game = Begin<MG_RereRazov>(Record(record));
        Host.StepFor(20);
        Assert.Equal(0, game.ScoreEarned);
    }

    [Fact]
    public void A_slow_player_succeeds_only_on_the_first_course()
    {
        var levels = StockGames.PlayedBy(Game).ToList();
        // Relies on the order of the stock levels: the first must forgive a look only every 24
        // frames, the last must not.
        Assert.True(Swim(Begin<MG_RereRazov>(Record(levels[0])), every: 24).WentWell);
        Assert.False(Swim(Begin<MG_RereRazov>(Record(levels[^1])), every: 24).WentWell);
    }

    [Theory]
    [InlineData(false, 150)]
    [InlineData(true, -150)]
    public void A_stroke_replaces_the_speed(bool floats, float up)
    {
        var game = Open("end = 3000", config => config.physics.ReverseGravity = floats);
        Host.StepFor(0.5);
        Assert.Equal(floats, Squid(game).Velocity.Y > 0);
        // Two strokes in neighbouring frames tell replacing from adding: if speeds added up, the
        // ratio checked below would be near 2 instead of 1.
        Stroke();
        Stroke();
        Assert.InRange(Squid(game).Velocity.X, 265, 276);
        // Dividing by the signed stroke gives both directions the same range. A speed of -140 with
        // up = -150 gives 0.93, and a push the wrong way gives a negative ratio.
        Assert.InRange(Squid(game).Velocity.Y / up, 0.85f, 1.01f);
    }

    [Fact]
    public void The_sea_bed_holds_the_squid_until_the_next_stroke()
    {
        var game = Open("weight = Medium\nend = 3000");
        Host.StepFor(4);
        var place = Squid(game).Place;
        Assert.True(Squid(game).Asleep);
        Host.StepFor(2);
        // The comparison is exact, so a sleeping squid may not drift at all.
        Assert.Equal(place, Squid(game).Place);
        Stroke();
        Host.StepFor(0.3);
        Assert.True(Squid(game).Place.Y > place.Y + 50);
        // The surface pushes the squid back.
        game.Hero.Node.Position = new(0, 480);
        Stroke();
        Host.StepFor(0.2);
        Assert.True(Squid(game).Velocity.Y < -200);
    }

    [Theory]
    [InlineData("Light", -80)]
    [InlineData("Medium", -100)]
    [InlineData("Heavy", -60)]
    public void A_sinking_squid_slides_off_a_jellyfish(string weight, float height)
    {
        var game = Open($"weight = {weight}\nend = 3000\nJellyfish 600 0 260");
        game.Hero.Node.Position = new(380, height + 10);
        Stroke();
        // Sleeping alone proves little, because a squid stuck on top of the jellyfish could sleep
        // too. The height checked next shows that it came to rest far below.
        Assert.True(Host.StepUntil(() => Squid(game).Asleep, 12));
        Assert.InRange(Squid(game).Place.Y, -600, -450);
    }

    /// <summary>Position of the finish, and the number of sections. The squid starts right before the line.</summary>
    [Theory]
    [InlineData(1000, 3)]
    [InlineData(1200, 3)]
    [InlineData(1201, 4)]
    [InlineData(0.001f, 1)]
    public void The_line_ends_the_round_and_completes_one_section(float end, int sections)
    {
        var game = Open($"end = {end}");
        // The rows agree with one section for each started 400 units: 1200 gives 3, 1201 gives 4,
        // and even a tiny course has one.
        Assert.Equal(sections, game.CheckpointCount);
        game.Hero.Node.Position = new(end - 2, 0);
        Host.Step(3);
        Assert.False(game.GamePlaying);
        // A stroke after the line must not alter the result: the score shown by the game still has
        // to equal the reported one after the wait.
        Stroke();
        Host.StepFor(1.2);
        Assert.Equal(game.ScoreEarned, Stage.Finished.Single().userScore);
        Assert.InRange(game.LastCheckpoint, 1, sections);
    }

    /// <summary>A moving wall counts as one collision, not as one in each step. A treasure is collected once.</summary>
    [Fact]
    public void Collisions_and_treasures_count_once()
    {
        var game = Open("weight = Light\nend = 3000\nPier_Gap 250 400 200 moves\nItem_Pearl 90 0 200");
        for (var i = 0; i < 2; i++)
        {
            Stroke();
            Host.StepFor(0.8);
        }
        Assert.Equal(200, game.ScoreEarned);
        // Cleared so that the next check sees only what the section earns, without the treasure.
        game.ScoreEarned = 0;
        // The squid reaches the next section at full speed, but after one collision, so it earns little.
        game.Hero.Node.Position = new(game.EndPosition / game.CheckpointCount + 5, 0);
        Host.Step(3);
        Assert.InRange(game.ScoreEarned, 70, 100);
    }

    /// <summary>Even in strong water the squid never leaves the course.</summary>
    [Theory]
    [InlineData(75, 50)]
    [InlineData(1000, 300)]
    public void A_bump_throws_the_squid_back_and_shakes_the_wall(float thrust, float minDistance)
    {
        var game = Open("end = 3000\nReef_Gap 400 400 200", config => config.physics.Thrust = new(thrust, 150));
        var wall = (GapObstacle)game.Course[0];
        var (hit, shaken, back) = (0f, false, float.MaxValue);
        game.Hero.Node.Position = new(250, 0);
        // Keeps the place of the latest contact with an obstacle and ignores other bodies. Zero
        // stands for no contact yet, which works because the squid starts at 250.
        Squid(game).Hit += meeting => hit = meeting.Other.Body == game.Obstacles ? Squid(game).Place.X : hit;
        Stroke();
        Host.StepUntil(
            () =>
            {
                shaken |= wall.Art.Exists(part => part.Position != Vector2.Zero);
                // Follows the leftmost place only after a contact. Without one it stays at
                // float.MaxValue, so the range check at the end fails.
                back = hit == 0 ? back : MathF.Min(back, Squid(game).Place.X);
                // Never ends the wait early, so the callback samples the whole 2.5 seconds.
                return false;
            },
            2.5
        );
        Assert.True(shaken);
        // The upper bound asks for a real throw: after a hit at 350 with minDistance 300, the
        // squid must get back to 50 or less. The lower bound keeps it from leaving the course at
        // the start.
        Assert.InRange(back, -60, hit - minDistance);
    }

    [Fact]
    public void A_moving_gap_stays_inside_the_course()
    {
        foreach (var home in (ReadOnlySpan<float>)[0, 300])
        {
            var game = Open($"end = 3000\nReef_Gap 900 {home} 300 moves");
            var gap = ((GapObstacle)game.Course[0]).Gap;
            var seen = new List<float>();
            Host.StepUntil(
                () =>
                {
                    seen.Add(gap.Position.Y);
                    return false;
                },
                14
            );
            // The gap travels 300 in total. Around home 0 that is -150 to 150; for home 300 a
            // lowest point of 150 means a path up to 450, and 100 means one up to 400.
            Assert.Equal(300, seen.Max() - seen.Min(), 1f);
            // The first movement ends at the edge of the course.
            Assert.True(MathF.Round(seen.Min()) is -150 or 100 or 150);
            // Pairs each sample with the next one, so a jump between two frames is noticed even if
            // both places are allowed.
            Assert.All(seen.Zip(seen.Skip(1)), pair => Assert.InRange(MathF.Abs(pair.First - pair.Second), 0, 3));
        }
    }

    // ---- the gaps that a round chooses

    [Theory]
    [InlineData(399, new[] { 50f })]
    [InlineData(400, new[] { -50f, 150 })]
    [InlineData(1000, new[] { -350f, -150, 50, 250, 450 })]
    public void A_wide_gap_has_several_points(float height, float[] points) =>
        Assert.Equal(points, GapChoice.SplitGap(50, -height / 2, height));

    [SeededPuzzle(Game, "57 530", "48adede01d2d4211")]
    private static IEnumerable<string> Puzzle(ISeededRandom random, ISeededRandom forms)
    {
        // The first gap has no predecessor, so its centre is drawn without one to be reached from.
        IReadOnlyList<Vector2> before = [];
        for (var x = 500; x < 9000; x += 400)
        {
            // Centre and height come from the same random source, so swapping the two draws or
            // adding one changes the whole list.
            var center = GapChoice.DrawCenter(random, before, x, 0.75f, 400);
            var height = GapChoice.DrawHeight(
                random,
                [new(x, center!.Value)],
                x + 200,
                0.75f,
                height => GapChoice.SplitGap(550, -height, height)
            );
            // Only the latest gap is handed on, which makes the course a chain: each centre is
            // drawn in relation to the one before it.
            before = [new(x, center.Value)];
            yield return FormattableString.Invariant($"{center:0} {height}");
        }
    }

    [Fact]
    public void A_random_gap_can_be_reached_and_needs_a_stroke()
    {
        for (var seed = 0; seed < 3000; seed++)
        {
            var random = Seeds.Random($"{seed}");
            var before = new Vector2(1000, random.Range(-400f, 400));
            var y = GapChoice.DrawCenter(random, [before], 1400, 0.75f, 400)!.Value;
            // The gaps lie 400 apart and the slope is 0.75, so the centres may differ by 0.75 ×
            // 400 = 300 at most. The difference of at least 80 is what makes a stroke necessary.
            // The tenths leave room for rounding.
            Assert.InRange(MathF.Abs(y - before.Y), 79.9f, 300.1f);
            Assert.InRange(y, -400, 400);
        }
    }

    /// <summary>Levels of other players may contain anything. Nothing may freeze or break the round.</summary>
    [Fact]
    public void An_impossible_course_can_still_be_loaded()
    {
        var game = Open(
            "end = 1500\nReef_Gap 700 60 400 random\nReef_Gap 700 60 400 random\nReef_Top 1100 600 random\n"
                + "Reef_Gap 1250 0 1000000000 random moves\nReef_Gap 1250 0 400 random",
            config =>
            {
                config.maxGapDifference = 0;
                config.physics = new()
                {
                    MaxVelocity = -5,
                    Thrust = new(0, 0),
                    HorizontalDrag = -3,
                };
                config.LevelAssets.Add(new() { key = "../secrets", configJson = "{" });
                config.LevelAssets.Add(new() { key = "RR_Puffer", configJson = "nothing" });
            }
        );
        // Exactly the five obstacles of the text are on the course. The two assets added in code
        // create none, and do not stop the others from loading.
        Assert.Equal(5, game.Course.Count);
        // A gap marked as random keeps its written centre of 60 when no other can be drawn. The
        // average is used because a wide gap has several points.
        Assert.Equal(60, game.Course[1].GapPositions.Average(gap => gap.Y), 0.5);

        game = Open("end = 1000", config => config.finishLineConfigJson = "broken");
        Assert.Equal(1000, game.EndPosition);
    }

    [Theory]
    [InlineData("""{"finishLineConfigJson":"{\"horizontal\":false}"}""")]
    [InlineData("""{"physics":{"MaxVelocity":1e30,"HorizontalDrag":1e30}}""")]
    [InlineData("""{"physics":{"Gravity":1e30,"Thrust":{"x":1e30,"y":"NaN"}}}""")]
    [InlineData("""{"heroConfig":{"size":{"x":1e9,"y":0}}}""")]
    public void A_broken_course_can_still_be_finished(string level)
    {
        var game = Begin<MG_RereRazov>(level);
        Swim(game);
        // Swim has already shown that the player arrives. None of these levels gives a place for
        // the finish, and three sections are what a course of 1000 has.
        Assert.Equal((3, 3), (game.LastCheckpoint, game.CheckpointCount));
    }

    // ---- what is stored

    [Fact]
    public void Stored_settings_keep_changed_values_and_defaults()
    {
        // The value of heroVisual is read into heroConfig.artAssetInfo, while the size, which the
        // text lacks, keeps its default. Writing uses only the new place, as checked below.
        var config = Json.Read<MG_RereRazov.RereRazovConfig>("""{"heroVisual":{"key":"crab"}}""")!;
        Assert.Equal(("crab", new Vector2(100)), (config.heroConfig.artAssetInfo!.key, config.heroConfig.size));
        config.LevelAssets.Add(new() { key = "RR_Puffer" });
        config.finishLineConfigJson = Json.Write(new FinishLineConfig { position = 0, showVisual = false });
        Assert.Equal("""{"showVisual":false}""", config.finishLineConfigJson);

        var stored = Json.Write(config);
        Assert.DoesNotContain("heroVisual", stored);
        var back = Json.Read<MG_RereRazov.RereRazovConfig>(stored)!;
        // Reading and writing again must give the same text, so repeated saving neither loses nor
        // adds anything.
        Assert.Equal(stored, Json.Write(back));
        Assert.Equal("crab", back.heroConfig.artAssetInfo!.key);
        Assert.Equal("RR_Puffer", Assert.Single(back.LevelAssets).key);
        // A gravity of zero does not survive being stored: it is read back as 75.
        back.physics.Gravity = 0;
        Assert.Equal(75, Json.Read<MG_RereRazov.RereRazovConfig>(Json.Write(back))!.physics.Gravity);
    }
}
