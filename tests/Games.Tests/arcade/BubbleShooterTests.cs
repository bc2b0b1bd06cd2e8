/*
 * Plays the bubble shooter through a test host and checks the score, the shots left and the
 * bubbles on the wall. Small levels are written as text: Open loads one, Shoot aims and fires by
 * pointer, and Settle waits for the game to rest before the assertions read its state. Whole
 * rounds are left to a BubblePlayer, which is asked to play again and again while the host steps.
 * The game only moves on when the host is stepped, so a check made straight after a shot would see
 * it still on its way. Cells are given as column and row; in the short walls here the first line
 * of text is row 23 and lower lines count down.
 */
using System.Numerics;

namespace Games.Tests;

public sealed class BubbleShooterTests() : GameTests(Key)
{
    /// <summary>
    /// Colors goes in front of the level texts, so their rows can use the letters c, g, m and s. A
    /// level adds its own legend lines, such as one for X, after it. Tests that shoot Look.Coral,
    /// Look.Gold or Look.Mint rely on these matching c, g and m.
    /// </summary>
    private const string Key = "bubbleshooter",
        Colors = "c = #FF6D63\ng = #FFC53D\nm = #3BDCC0\ns = #6BDEF9\npowers: 0\n";

    /// <summary>
    /// Hands out the Play method bound to a new player, to be called repeatedly between steps as
    /// the loops below do. The cast throws if the key is ever attached to another kind of game.
    /// </summary>
    [CarefulPlayer(Key)]
    private static Action Play(AppHost host, IMiniGameController game) => new BubblePlayer(host, (MG_BubbleShooter)game).Play;

    private MG_BubbleShooter Open(string level)
    {
        // The text is read into a level and written as JSON, so these levels enter the game in the
        // same form as a record does.
        var game = Begin<MG_BubbleShooter>(Json.Write(BubbleLevel.Read(Colors + level)));
        Assert.True(Host.StepUntil(() => game.CanShoot, 5), "The shooter was not loaded");
        return game;
    }

    /// <summary>
    /// The indexer throws when the cell is empty, so a shot that landed elsewhere fails the test
    /// here.
    /// </summary>
    private static IBubbleObject At(MG_BubbleShooter game, int column, int row) =>
        game.PlacedBubbles[BubbleShooterHelper.BubbleKey(column, row)];

    /// <summary>Colours the loaded bubble and shoots it straight at a cell of the wall.</summary>
    private void Shoot(MG_BubbleShooter game, int column, int row, Rgba? color = null)
    {
        // Without a colour the loaded bubble stays as it is, which the tests of collected powers
        // need.
        if (color is { } tone)
            game.ShootingBubble!.ChangeBubbleColor(tone);
        var goal = game._levelSpawner._bubblesLayer.ToWorld(game.Grid.GetLocalPositionBasedOnRowCol(column, row));
        Host.Pointers.PressAt(0, PointerSystem.ToScreen(goal));
        // The pointer must be held for some steps so that the aim follows it before the release
        // fires the shot.
        Host.StepFor(0.4);
        Host.Pointers.ReleaseAt(0, PointerSystem.ToScreen(goal));
        // Gives the game time to handle the release. Otherwise CanShoot could still be true and
        // Settle would return before the shot has flown.
        Host.StepFor(0.1);
    }

    /// <summary>
    /// The end of the game counts as rest too, because after the last shot CanShoot need not become
    /// true again.
    /// </summary>
    private void Settle(MG_BubbleShooter game) =>
        Assert.True(Host.StepUntil(() => game.CanShoot || !game.GamePlaying, 15), "The game stands still");

    /// <summary>Plays until the wall is empty or the last shot is used.</summary>
    /// <param name="slips">Share of the shots that go in a random direction.</param>
    /// <param name="deal">Called before each shot.</param>
    private MG_BubbleShooter Play(string record, double slips = 0, Action<MG_BubbleShooter>? deal = null)
    {
        var game = Begin<MG_BubbleShooter>(Record(record));
        // The fixed seed gives the player the same random source in each round, so rounds of one
        // level differ only through the game itself.
        var player = new BubblePlayer(Host, game) { Blind = new(5), Slips = slips };
        var dealt = 0;
        Assert.True(
            Host.StepUntil(
                () =>
                {
                    // This runs many times while one shot is being aimed. Comparing ShotsLeft with
                    // the value last dealt calls deal once per shot, not once per step.
                    if (game.CanShoot && game.ShotsLeft != dealt)
                    {
                        dealt = game.ShotsLeft;
                        deal?.Invoke(game);
                    }
                    player.Play();
                    // Either end stops the round, so callers tell a win from a loss by whether
                    // PlacedBubbles is empty.
                    return game.PlacedBubbles.Count == 0 || game.LevelCompleted;
                },
                900
            ),
            "The round does not end"
        );
        return game;
    }

    public static TheoryData<string> Levels => [.. StockGames.PlayedBy(Key)];

    /// <summary>
    /// The colours of shots are random, and even a careful player may be unlucky. Here they follow the colours of the wall in turn.
    /// </summary>
    private static void DealInTurn(MG_BubbleShooter game)
    {
        List<Rgba> colors =
        [
            .. game.PlacedBubbles.Where(cell => !cell.Value.IsNegativePower).Select(cell => cell.Value.BubbleColor).Distinct(),
        ];
        foreach (var (place, shot) in new[] { game.ShootingBubble, game.NextShootingBubble }.Index())
        {
            // The index falls with ShotsLeft. With three colours and 7 shots left, the loaded
            // bubble gets colour 7 % 3 = 1 and the next one 8 % 3 = 2; with 6 left the loaded one
            // gets colour 0. Bubbles with a power are left alone, and an empty list is skipped
            // because the remainder by zero would throw.
            if (shot is { HasPower: false } && colors.Count > 0)
                shot.ChangeBubbleColor(colors[(game.ShotsLeft + place) % colors.Count]);
        }
    }

    /// <summary>A careful player can clear every released wall, sees the summary and continues.</summary>
    [Theory, MemberData(nameof(Levels))]
    public void A_careful_player_clears_every_level(string record)
    {
        var game = Play(record, deal: DealInTurn);
        Assert.Empty(game.PlacedBubbles);

        // Play returns as soon as the wall is empty, so the summary still needs time to appear.
        // The result must not be reported before Continue is tapped.
        Host.StepFor(8);
        Assert.Empty(Stage.Finished);
        Host.Tap(((Component)game).Node, "Continue");
        Host.StepFor(0.2);
        Assert.Equal(game.ScoreEarned, Stage.Finished.Single().userScore);
        Assert.True(game.ScoreEarned > 3000, $"{record} is worth {game.ScoreEarned}");
    }

    /// <summary>A third of this player's shots go in a random direction.</summary>
    [Fact]
    public void A_clumsy_player_often_clears_the_first_wall_but_rarely_the_last()
    {
        // Enough rounds, so that the random colours do not decide.
        const int Rounds = 8;
        var levels = StockGames.PlayedBy(Key).ToList();
        Assert.InRange(Won(levels[0]), 5, Rounds);
        // Depends on StockGames listing the levels from the easiest to the hardest.
        Assert.InRange(Won(levels[^1]), 0, 3);

        // A round is won when no bubble is left; one that ended with bubbles on the wall is not
        // counted.
        int Won(string level) => Enumerable.Range(0, Rounds).Count(_ => Play(level, slips: 0.35).PlacedBubbles.Count == 0);
    }

    /// <summary>The line shows where the shot will end, also after it bounced off the walls.</summary>
    [Fact]
    public void The_shot_lands_where_the_line_ends()
    {
        var game = Open("shots: 60\ncgmscgmsc\nmscgmscgms\n.gm...cg.");
        var random = new Random(4);
        // The 40 shots stay below the 60 of the level, so the round cannot run out of shots during
        // the loop.
        for (var i = 0; i < 40; i++)
        {
            // Angles run from 12 to just under 168 degrees, which leaves out nearly level shots. A
            // random value of 0.5 gives 90 degrees and puts the finger at (375, 660).
            var (sin, cos) = MathF.SinCos((12 + 156 * random.NextSingle()) * MathF.PI / 180);
            var finger = new Vector2(375, 300) + new Vector2(cos, sin) * 360;
            Host.Pointers.PressAt(0, finger);
            Host.StepFor(0.3);
            // Both must be read before the release: afterwards another bubble is loaded and the
            // aim no longer describes this shot.
            var (loaded, cell) = (game.ShootingBubble!, game.Aim.Cell!.Value);
            // A colour that no other bubble has, so that the shot stays.
            loaded.ChangeBubbleColor(new(i / 100f, 1, 0));
            Host.Pointers.ReleaseAt(0, finger);
            Host.StepFor(0.1);
            Settle(game);
            Assert.Same(loaded, At(game, cell.X, cell.Y));
            var there = game.Grid.GetLocalPositionBasedOnRowCol(cell.X, cell.Y);
            Assert.InRange(Vector2.Distance(there, loaded.AssetGameObject.Position), 0, 25);
        }
    }

    [Fact]
    public void Groups_in_a_row_earn_more_until_a_miss()
    {
        // Row 22 holds two pairs of c, at columns 1 and 2 and at 7 and 8. Each coral shot
        // completes one of them to a group of three.
        var game = Open("shots: 9\ngggmmmsss\ngccs.s.ccg\n.........\n");
        Shoot(game, 2, 21, Look.Coral);
        Settle(game);
        Assert.Equal(30, game.ScoreEarned);
        Shoot(game, 7, 21, Look.Coral);
        Settle(game);
        // The first group earns 3 * 10 = 30, and the second in a row earns double, 60. The gold
        // shot then finds no group, so the score stays at 90 and 9 - 3 = 6 shots remain.
        Assert.Equal(30 + 60, game.ScoreEarned);
        Shoot(game, 5, 21, Look.Gold);
        Settle(game);
        Assert.Equal((90, 6), (game.ScoreEarned, game.ShotsLeft));
    }

    [Fact]
    public void The_points_of_a_large_fall_are_shown_together()
    {
        var game = Open("shots: 9\n....cc...\ngmgmg....\nmgmgm....");
        Shoot(game, 6, 23, Look.Coral);
        Host.StepFor(0.6);
        var shown = Stage.Host.PointsManager.Node.FindChildren<BubbleShooterPointsVfx>();
        // The shot and the two c make a group of three at 10 points each. The ten bubbles below
        // hung only from them and fall for 50 each, 530 in all.
        Assert.Equal(3 * 10 + 10 * 50, game.ScoreEarned);
        Assert.Equal(game.ScoreEarned, shown.Sum(points => points.Points));
        Assert.InRange(shown.Count, 1, 4);
    }

    [Fact]
    public void A_tall_wall_is_hidden_behind_the_score()
    {
        // Eight pairs of lines make 16 rows, enough to reach behind the score.
        var game = Open("shots: 9\n" + string.Concat(Enumerable.Repeat("cgmscgmsc\nmscgmscgm\n", 8)));
        Host.StepFor(1);
        var bubbles = game.PlacedBubbles.Select(entry => entry.Value.AssetGameObject).ToList();
        var score = Stage.Host.View.ScoreCounter.Node;
        // The lower edge of the counter: its centre less half its height. A bubble counts as
        // behind it when its upper edge lies above this line.
        var foot = score.WorldPosition.Y - score.Box.CurrentSize.Y / 2;
        var behind = bubbles.FindAll(bubble => bubble.WorldPosition.Y + BubbleArt.Size / 2 > foot);
        Assert.NotEmpty(behind);
        Assert.All(behind, bubble => Assert.Equal(0, bubble.Get<OpacityGroup>()!.Alpha, 0.05f));
        Assert.All(bubbles.Except(behind), bubble => Assert.Equal(1, bubble.Get<OpacityGroup>()!.Alpha));
    }

    /// <summary>Clearing the wall with the last shot wins, with a bonus for collected powers.</summary>
    [Fact]
    public void Clearing_the_wall_with_the_last_shot_wins()
    {
        var game = Open("B = #FF6D63 BubblePower_Bomb\nshots: 1\n...cB....");
        Shoot(game, 4, 22, Look.Coral);
        Host.StepFor(3);
        Assert.Empty(game.PlacedBubbles);
        // The c, the bomb bubble and the shot form a group worth 30, and the collected bomb adds
        // the bonus of 500.
        Assert.Equal(30 + 500, game.ScoreEarned);
        Assert.Contains(((Component)game).Node.FindChildren<Label>(), label => label.Text == "Bubbles bonus");
        // The bomb arrived after the end, so the list of powers must not show it.
        Assert.False(game._powersQueueDisplay.SectionOf(BubbleObjectType.BombBubble).On);
    }

    [Fact]
    public void The_level_ends_after_the_last_shot()
    {
        var game = Open("shots: 2\ncgmscgmsc");
        Shoot(game, 5, 21, Look.Violet);
        // Only one bubble is left once the first of two shots is fired, so there is nothing to
        // swap, neither during the flight nor after it.
        Assert.False(game._swapShooterBubblesButton.Node.On);
        Settle(game);
        Assert.False(game._swapShooterBubblesButton.Node.On);
        Shoot(game, 7, 21, Look.Violet);
        Host.StepFor(3);
        Assert.Equal(0, game.ScoreEarned);
        Assert.Contains(((Component)game).Node.FindChildren<RaisedButton>(), slab => slab.Text == "Continue");
    }

    /// <summary>Collects a power beside the first shot and loads it.</summary>
    private MG_BubbleShooter Hold(string power, string level)
    {
        // The level must start with Xc and leave column 1 of its second row empty. The coral shot
        // lands there and completes a group of three that contains the power.
        var game = Open($"X = #FF6D63 BubblePower_{power}\n" + level);
        Shoot(game, 1, 22, Look.Coral);
        Host.StepFor(2.5);
        var type = BubbleArt.TypeOf("BubblePower_" + power);
        var shots = game.ShotsLeft;
        Host.Tap(game._powersQueueDisplay.SectionOf(type));
        Settle(game);
        // Loading the power adds one shot to the count and empties the queue of powers.
        Assert.Equal((type, shots + 1, 0), (game.ShootingBubble!.BubbleType, game.ShotsLeft, game._powersQueueDisplay.PowersToUse));
        return game;
    }

    [Fact]
    public void A_bomb_destroys_the_bubbles_around_it()
    {
        var game = Hold("Bomb", "Xcggmmssg\n...ggmmssg\n...ggmmss\n....gmms..\n");
        // Taken after Hold, whose own shot has already scored.
        var before = game.ScoreEarned;
        Shoot(game, 5, 19);
        Settle(game);
        // The bomb removes two rows above its cell, and nothing else floats afterwards.
        Assert.DoesNotContain(game.PlacedBubbles, entry => entry.Value.Coordinates is { Y: 20 or 21, X: 4 or 5 });
        Assert.True(game.ScoreEarned >= before + 7 * 250);
    }

    [Fact]
    public void A_rainbow_takes_the_colour_of_the_largest_group()
    {
        // After the first shot, five touching m remain, two in the top row and three below, more
        // than any group of g or s.
        var game = Hold("Rainbow", "Xcggmmssg\n....gmmms.\n");
        Shoot(game, 5, 21);
        Settle(game);
        Assert.DoesNotContain(game.PlacedBubbles, entry => entry.Value.BubbleColor == Look.Mint);
    }

    [Fact]
    public void An_eliminator_destroys_all_bubbles_of_its_colour()
    {
        // The g at column 8 of the top row touches no other g and hangs from the ceiling, so it
        // can only go because of its colour.
        var game = Hold("ColorEliminator", "Xcmgmgsmg\n....ggs.m.\n");
        Shoot(game, 5, 21);
        Settle(game);
        Assert.DoesNotContain(game.PlacedBubbles, entry => entry.Value.BubbleColor == Look.Gold);
        Assert.Contains(game.PlacedBubbles, entry => entry.Value.BubbleColor == Look.Mint);
    }

    [Fact]
    public void A_fire_ball_burns_a_path_up_to_the_ceiling()
    {
        var game = Hold("Fire", "Xcmgmgsmg\n...gsmgsms\n..mgsmgsm\n...gsmgsms\n");
        var (count, score) = (game.PlacedBubbles.Count, game.ScoreEarned);
        Shoot(game, 5, 15);
        Settle(game);
        // Nothing falls, and each bubble is counted once.
        Assert.Equal(250 * (count - game.PlacedBubbles.Count), game.ScoreEarned - score);
        // The burnt path is checked 60 units to each side of the middle at 375. The next check
        // makes sure that the right side of the wall survives.
        Assert.DoesNotContain(game.PlacedBubbles, entry => MathF.Abs(entry.Value.AssetGameObject.Position.X - 375) < 60);
        Assert.Contains(game.PlacedBubbles, entry => entry.Value.Coordinates.X >= 7);
    }

    [Fact]
    public void Harmful_bubbles_act_when_a_shot_lands_beside_them()
    {
        var game = Open("T = #C3CAF8 BubbleHazard_ShotsStealer\nA = #C3CAF8 BubbleHazard_BubblesAdder\nshots: 20\ncgmTscgAc");
        Shoot(game, 4, 22, Look.Violet);
        Settle(game);
        Host.StepFor(1.5);
        // One shot is used and five are stolen: 20 - 1 - 5 = 14.
        Assert.Equal(14, game.ShotsLeft);
        var count = game.PlacedBubbles.Count;
        Shoot(game, 8, 22, Look.Violet);
        Settle(game);
        // The shot and five added bubbles. The adder itself has gone.
        Assert.Equal(count + 5, game.PlacedBubbles.Count);
    }

    [Fact]
    public void The_counter_shows_stolen_shots_before_the_level_ends()
    {
        var game = Open("T = #C3CAF8 BubbleHazard_ShotsStealer\nshots: 4\ncgmTscgmc");
        Shoot(game, 4, 22, Look.Violet);
        // One shot is used and the thief takes the remaining three. The counter must reach 0 while
        // the level still runs, and only then may it end.
        Assert.True(Host.StepUntil(() => game._bubblesLeftText.Text == "0", 5));
        Assert.False(game.LevelCompleted);
        Assert.True(Host.StepUntil(() => game.LevelCompleted, 3));
    }

    /// <summary>Broken parts of another player's level are left out, and the rest is played.</summary>
    [Fact]
    public void Broken_parts_of_a_level_are_left_out()
    {
        var level = BubbleLevel.Read(Colors + "ccggmmssc");
        var twice = level.levelAssets[0];
        // In turn: a copy in a cell already taken, a place far outside the grid, a position that
        // is not a number, text that is not JSON, and two unknown keys.
        level.levelAssets.AddRange([
            new(twice),
            new() { key = "Bubble_Default", configJson = "{\"localPosition\":{\"x\":9000.0,\"y\":900.0}}" },
            new() { key = "Bubble_Default", configJson = "{\"localPosition\":{\"x\":\"NaN\",\"y\":5.0}}" },
            new() { key = "Bubble_Default", configJson = "nonsense" },
            new() { key = "Bubble_Unknown" },
            new() { key = "cactus" },
        ]);
        (level.bubbleStyle, level.lineAssetInfo, level.bubbleWidth, level.bubbleHeight) = (
            "Nothing",
            new() { key = "cactus" },
            0,
            float.NaN
        );
        (level.shotCount, level.randomPowerPercent, level.streakReturnAdjust, level.colorControl) = (-3, 15, 0, "nothing");
        var game = Begin<MG_BubbleShooter>(Json.Write(level));
        Assert.True(Host.StepUntil(() => game.CanShoot, 5));
        // The nine bubbles of the row remain, and the shot count of -3 is raised to 1, so the
        // single shot below ends the level.
        Assert.Equal((9, 1), (game.PlacedBubbles.Count, game.ShotsLeft));
        Shoot(game, 5, 21, Look.Violet);
        Assert.True(Host.StepUntil(() => game.LevelCompleted, 5));
    }

    /// <summary>Huge numbers in another player's level must not end the round or overflow the score.</summary>
    [Theory]
    [InlineData("BubblePower_Points", "pointsToAdd")]
    [InlineData("BubblePower_ShotsAdder", "addAmount")]
    [InlineData("BubbleHazard_ShotsStealer", "stealAmount")]
    public void Huge_amounts_in_a_level_are_limited(string kind, string amount)
    {
        var level = BubbleLevel.Read(Colors + $"X = #FF6D63 {kind}\nshots: 5\nXcgmscgms");
        var odd = level.levelAssets.Single(asset => asset.key == kind);
        // Inserts the amount right after the opening brace. The trailing comma needs another
        // property behind it, so the config must not be an empty object. Stealing uses the
        // smallest integer, where a plain subtraction would overflow.
        odd.configJson = odd.configJson!.Insert(1, $"\"{amount}\":{(amount == "stealAmount" ? int.MinValue : int.MaxValue)},");
        var game = Begin<MG_BubbleShooter>(Json.Write(level));
        Assert.True(Host.StepUntil(() => game.CanShoot, 5));
        Shoot(game, 1, 22, Look.Coral);
        Host.StepFor(2);
        // The lower limit is 5 - 1 = 4, the count after the shot alone.
        Assert.InRange(game.ShotsLeft, 4, 1003);
        Assert.InRange(game.ScoreEarned, 10, 20_000);
    }

    /// <summary>The wall falls before the first shot, without points.</summary>
    [Fact]
    public void A_floating_wall_earns_nothing()
    {
        // The first row is empty, so the second has no hold on the ceiling and falls without a
        // shot.
        var game = Begin<MG_BubbleShooter>(Json.Write(BubbleLevel.Read(Colors + ".........\ncgmscgmscg")));
        Assert.True(Host.StepUntil(() => game.LevelCompleted, 5));
        Assert.Equal(0, game.ScoreEarned);
    }

    /// <summary>
    /// Random walls with all kinds of bubbles, played blindly. No bubble floats while the player aims, and every round ends.
    /// </summary>
    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    [InlineData(3)]
    [InlineData(4)]
    [InlineData(5)]
    [InlineData(6)]
    public void Random_walls_never_float_and_every_round_ends(int seed)
    {
        var kinds = BubbleLevel.Kinds.Keys.ToArray();
        var chance = new Random(seed);
        string[] tones = ["#FF6D63", "#FFC53D", "#3BDCC0"];
        // Each kind gets a capital letter from A on and a random tone. The capitals do not clash
        // with the small letters of Colors.
        var legend = string.Concat(kinds.Select((kind, i) => $"{(char)('A' + i)} = {tones[chance.Next(3)]} {kind}\n"));
        // The rows grow from 6 for seed 1 to 16 for seed 6. One cell in five is special on
        // average, and the others are c, g, m or empty in equal parts. The query draws from chance
        // when it is read, so reading it twice would give two different walls.
        var rows = Enumerable
            .Range(0, 4 + seed * 2)
            .Select(_ =>
                string.Concat(
                    Enumerable
                        .Range(0, 10)
                        .Select(_ => chance.Next(5) == 0 ? (char)('A' + chance.Next(kinds.Length)) : "cgm."[chance.Next(4)])
                )
            );
        var game = Open($"{legend}shots: 25\n{string.Join('\n', rows)}");
        var player = new BubblePlayer(Host, game) { Blind = seed % 2 == 0 ? chance : null, Pause = 2 };
        var resting = 0;
        // The frame limit stops a round that never finishes, and the last assertion then fails.
        for (var frame = 0; frame < 60 * 300 && !Stage.Finished.Any(); frame++)
        {
            player.Play();
            Host.Step();
            if (game.CanShoot)
            {
                resting++;
                // Checked only at rest, since bubbles may well hang loose while a shot is being
                // resolved.
                Assert.Empty(BubbleShooterHelper.FindFloatingClusters(game.PlacedBubbles, game.TopRow));
                // Use collected powers as soon as they appear.
                if (
                    frame % 97 == 0
                    && game._powersQueueDisplay.Node.Children.FirstOrDefault(part => part.On && part.Get<ClickReaction>() != null)
                        is { } power
                )
                {
                    Host.Tap(power);
                }
            }
            // The tap waits until the button has nearly its full size.
            if (
                ((Component)game)
                    .Node.FindChildren<RaisedButton>()
                    .FirstOrDefault(slab => slab.Text == "Continue" && slab.Node.Scale.X > 0.9f) is
                { } on
            )
            {
                Host.Tap(on.Node);
            }
        }
        // Proves that the check for floating bubbles ran at least once.
        Assert.True(resting > 0);
        Assert.Single(Stage.Finished);
    }

    [SeededPuzzle("bubbleshooter", "Bubble_Default", "803232afe1a1c0f5")]
    private static IEnumerable<string> Puzzle(ISeededRandom random, ISeededRandom forms)
    {
        // All 120 bubbles are alike before the exchange, so any differing key in the result comes
        // from the powers dealt by the random source.
        var level = BubbleLevel.Read("c = #FF6D63\n" + string.Concat(Enumerable.Repeat("cccccccccc\n", 12)));
        return new BubbleRandomPowers(random, new StreakAssist(), level).Exchange(level.levelAssets).Select(info => info.key!);
    }
}
