/*
 * Tests the skiing game on small slopes written by Open and on stored ones. Both go through
 * OpenStored, which returns only when the skier is moving, so a test can act at once. SkiPlayer
 * steers where skill matters, while Sway and Hammer tap without looking and stand for blind
 * players. The slope runs towards negative Y, so a smaller Y is further down.
 */
using System.Numerics;
using Newtonsoft.Json.Linq;

namespace Games.Tests;

public sealed class SkiingTests() : GameTests(Game)
{
    private const string Game = "skiing";

    [CarefulPlayer(Game)]
    private static Action Play(AppHost host, IMiniGameController game) => new SkiPlayer(host, (MG_DownhillSkiing)game).Play;

    /// <param name="things">Items as "key x y", separated by semicolons.</param>
    private MG_DownhillSkiing Open(string things = "", Action<MG_DownhillSkiing.DownhillSkiingConfig>? change = null)
    {
        var config = new MG_DownhillSkiing.DownhillSkiingConfig();
        // "Ramp -600 -3090" becomes the key DHSkiing_Ramp at x -600 and y -3090. Coordinates must
        // be whole numbers, and an empty text leaves the slope without items.
        foreach (var words in things.Split(';', StringSplitOptions.RemoveEmptyEntries).Select(thing => thing.Split(' ')))
        {
            var record = new DownhillSkiingTrackItem.SkiingItemConfig { localPosition = new(int.Parse(words[1]), int.Parse(words[2])) };
            config.levelAssets.Add(new() { key = "DHSkiing_" + words[0], configJson = Json.Write(record) });
        }
        // Runs after the items were added, so it can change them or add some that the short text
        // cannot describe.
        change?.Invoke(config);
        return OpenStored(Json.Write(config));
    }

    private MG_DownhillSkiing OpenStored(string level)
    {
        var game = Begin<MG_DownhillSkiing>(level);
        Assert.True(Until(() => game.Hero.Exists() && game.Hero.CurrentMoveSpeed > 0, 10));
        return game;
    }

    private bool Until(Func<bool> done, double seconds = 60) => Host.StepUntil(done, seconds);

    private void Tap()
    {
        // Press and release come without a step between them; the two frames afterwards let the
        // game handle the tap. Sway relies on this number.
        Host.Pointers.PressAt(0, new(375, 500));
        Host.Pointers.ReleaseAt(0, new(375, 500));
        Host.Step(2);
    }

    /// <param name="every">Number of frames between two looks at the slope.</param>
    /// <returns>Whether the skier reaches the finish.</returns>
    private bool Ski(MG_DownhillSkiing game, int every = 1)
    {
        var (player, frame) = (new SkiPlayer(Host, game), 0);
        // Ends at the finish or with the last life. A run that does neither within 120 seconds
        // fails the test instead of returning false.
        Assert.True(
            Until(
                () =>
                {
                    if (frame++ % every == 0)
                        player.Play();
                    return game.Hero.HasReachedGoal || game.LivesRemaining == 0;
                },
                120
            )
        );
        return game.Hero.HasReachedGoal;
    }

    [Fact]
    public void A_slow_player_finishes_only_the_first_slope()
    {
        // The same slow player, who looks only every 24 frames, must succeed on the first slope
        // and fail on the last, so the slopes have to get harder.
        var levels = StockGames.PlayedBy(Game).ToList();
        Assert.True(Ski(OpenStored(Record(levels[0])), every: 24));
        Assert.False(Ski(OpenStored(Record(levels[^1])), every: 24));
    }

    public static TheoryData<string> Levels => [.. StockGames.PlayedBy(Game)];

    [Theory, MemberData(nameof(Levels))]
    public void A_careful_player_finishes_and_earns_more(string record)
    {
        MG_DownhillSkiing game = null!;
        // A yeti may catch even a careful player, but not every time.
        Assert.Contains([1, 2, 3], every => Ski(game = OpenStored(Record(record)), every));
        // On a long slope, only the items near the skier are solid.
        Assert.InRange(game.Obstacles.Count(item => item.IsSolid), 1, game.Obstacles.Count / 3);
        // The round must not finish by itself: even after 8 seconds it waits for the tap on
        // Continue.
        Host.StepFor(8);
        Assert.Empty(Stage.Finished);
        Host.Tap(game.Node, "Continue");
        Host.StepFor(0.2);
        var earned = Stage.Finished.Single().userScore;
        Assert.Equal(game.ScoreEarned, earned);

        game = OpenStored(Record(record));
        // Nobody steers here. Losing all lives this way may earn an eighth of the careful result
        // at most.
        Assert.True(Until(() => game.LivesRemaining == 0));
        Assert.InRange(game.ScoreEarned, 0, earned / 8);

        // The mean of three seeds is used, since a single blind run may be lucky.
        Assert.InRange(Enumerable.Range(0, 3).Average(seed => Hammer(OpenStored(Record(record)), new(seed))), 0, earned * 0.6);
        var rhythms = new[] { (1, 0.25), (1, 0.5), (1.1, 0.25), (1.1, 0.5) };
        Assert.InRange(rhythms.Average(rhythm => Sway(OpenStored(Record(record)), rhythm)), 0, earned * 0.6);
    }

    /// <summary>Turns at equal intervals, without looking at the slope.</summary>
    private int Sway(MG_DownhillSkiing game, (double Seconds, double First) rhythm)
    {
        // The first tap comes after a part of the interval, 0.25 s or 0.5 s for an interval of 1
        // s, so that one lucky start does not decide.
        Host.StepFor(rhythm.First * rhythm.Seconds);
        while (game.LivesRemaining > 0 && !game.Hero.HasReachedGoal)
        {
            Tap();
            // The tap has already used two frames. Taking them off keeps the interval between taps
            // exact.
            Host.StepFor(rhythm.Seconds - 2.0 / Host.FrameRate);
        }
        return game.ScoreEarned;
    }

    /// <summary>Taps quickly and never quite evenly, as a hand does, so that the skier drifts to the sides.</summary>
    private int Hammer(MG_DownhillSkiing game, Random chance)
    {
        // The limit ends the run even if the skier neither finishes nor loses all lives. Together
        // with the tap, 5 to 11 frames pass between taps.
        for (var i = 0; i < 900 && game.LivesRemaining > 0 && !game.Hero.HasReachedGoal; i++)
        {
            Tap();
            Host.Step(3 + chance.Next(7));
        }
        return game.ScoreEarned;
    }

    [Fact]
    public void A_tap_turns_the_skier_at_once_and_costs_speed()
    {
        var game = Open();
        var skier = game.Hero;
        // A loss of speed shows only if the skier was at top speed before the tap.
        Assert.True(Until(() => skier.IsAtTopSpeed));
        Assert.True(skier.Rigidbody.Velocity.X < 0);
        Tap();
        Assert.False(skier.IsHeadingLeft);
        // Every sixth frame has no physics step.
        Host.Step();
        Assert.True(skier.Rigidbody.Velocity.X > 0);
        Assert.InRange(skier.CurrentMoveSpeed, 2400, 2550);

        // An arrow key sets the direction. Pressing it again changes nothing.
        for (var i = 0; i < 2; i++)
        {
            Host.Keyboard.KeyDown(Key.Left);
            Host.Keyboard.KeyUp(Key.Left);
            Host.Step(2);
            Assert.True(skier.IsHeadingLeft);
        }
    }

    [Fact]
    public void A_fall_costs_a_life_and_the_points_since_the_last_flag()
    {
        // The skier starts to the left and moves down by 1.73 units for each unit to the side.
        var game = Open("Obstacle_Checkpoint_001 0 -3000;Points_Star -700 -3390;Obstacle_RockBig -1000 -3800");
        Assert.True(Until(() => game.CheckpointsPassed == 1));
        var atFlag = game.ScoreEarned;
        // The star is worth 100 points. They are on top of the score at the flag and so are lost
        // again in the fall.
        Assert.True(Until(() => game.ScoreEarned == atFlag + 100));
        Assert.True(Until(() => game.LivesRemaining == 2));
        Assert.Equal(atFlag, game.ScoreEarned);
        Assert.True(Until(() => game.Hero.CurrentMoveSpeed > 0));
        // The skier has to start again at the flag at -3000, not at the rock or at the top.
        Assert.InRange(game.Hero.Place.Y, -3100, -3000);
        Assert.Equal(1, game.CheckpointsPassed);
        // Beyond the edge, only more falls follow.
        Assert.True(Until(() => game.LivesRemaining == 0));
        Host.StepFor(5);
        Assert.Contains(game.Node.FindChildren<Label>(), label => label.Text == "Flag Points");
    }

    [Fact]
    public void Items_on_the_slope_take_effect()
    {
        var game = Open("Ramp -600 -3090");
        var skier = game.Hero;
        // There has been no tap, so the change of direction marks the moment when the ramp takes
        // effect.
        Assert.True(Until(() => !skier.IsHeadingLeft));
        Assert.InRange(skier.CurrentMoveSpeed, 3100, 4500);
        for (var i = 0; i < 5; i++)
        {
            // Turn from side to side. No turn slows the skier during the boost.
            Assert.True(i > 3 || skier.CurrentMoveSpeed > 3100);
            Host.StepFor(0.36);
            Tap();
        }
        Assert.InRange(skier.CurrentMoveSpeed, 2400, 3000);

        game = Open("Slow_Powder -600 -3090");
        // The skier starts slowly, so waiting for a low speed alone could succeed before the
        // powder is reached.
        Assert.True(Until(() => game.Hero.CurrentMoveSpeed > 2000));
        Assert.True(Until(() => game.Hero.CurrentMoveSpeed < 1600, 1));
        Assert.Equal(3, game.LivesRemaining);
    }

    /// <summary>Mirrored, the log is parallel to the skier's first direction.</summary>
    [Theory]
    [InlineData(false, 0, true)]
    [InlineData(true, 0, true)]
    [InlineData(true, 260, false)]
    [InlineData(true, -260, false)]
    public void A_log_stops_skiers_who_hit_it_but_not_those_who_pass_along_it(bool mirrored, int aside, bool falls)
    {
        // A first run on an empty slope finds a point on the skier's track below -4000. The log is
        // then placed there, or 260 to one side, for a second run without taps.
        var free = Open();
        Assert.True(Until(() => free.Hero.Place.Y < -4000));
        var place = free.Hero.Place + new Vector2(aside, 0);
        var record = new DownhillSkiingTrackItem.SkiingItemConfig { localPosition = place, flipX = mirrored };
        var game = Open(change: config => config.levelAssets.Add(new() { key = "DHSkiing_Obstacle_Log", configJson = Json.Write(record) }));
        // Stops when the skier is well past the log or has lost a life, whichever comes first.
        Assert.True(Until(() => game.Hero.Place.Y < -4600 || game.LivesRemaining < 3));
        Assert.Equal(falls, game.LivesRemaining < 3);
    }

    [Fact]
    public void A_long_straight_slide_earns_a_bonus()
    {
        // A short distance brings the bonus early. Without taps the skier slides straight on, and
        // the score of 1000 consists of the bonus alone.
        var game = Open(change: config => config.superSlideDistance = 1000);
        Assert.True(Until(() => game.ScoreEarned == 1000));
        Assert.Contains(game.Node.FindChildren<Label>(), label => label.Text == "Super Slide");
    }

    /// <summary>Also with a behaviour without settings before it, and with a speed of 0.</summary>
    [Fact]
    public async Task Items_keep_their_settings()
    {
        var game = Open();
        var info = new ConfigurableMinigameAssetInfo { key = "DHSkiing_Crasher_Snowball" };
        var thing = (DownhillSkiingTrackItem)(await game._levelSpawner.Make(info))!;
        ((OB_CrashIntoTarget)thing.ObstacleBehaviours.First(behaviour => behaviour is OB_CrashIntoTarget)).config!.moveSpd = 0;
        var stored = thing.GetConfigJson();
        // The twin knows only the stored text, so writing it out again must give the same text if
        // nothing was lost in reading.
        var twin = (DownhillSkiingTrackItem)(await game._levelSpawner.Make(new() { key = info.key, configJson = stored }))!;
        Assert.Equal(0, twin.ObstacleBehaviours.OfType<OB_CrashIntoTarget>().Single().config!.moveSpd);
        Assert.Equal(stored, twin.GetConfigJson());
        Assert.NotNull(JObject.Parse(stored)["size"]);
    }

    /// <summary>Slopes of other players may contain anything.</summary>
    [Theory]
    [InlineData("""{"finishLineConfigJson":"{"}""")]
    [InlineData("""{"finishLineConfigJson":"{\"position\":5}","totalLives":0}""")]
    [InlineData("""{"heroConfig":{"key":"cactus","configJson":"{}"}}""")]
    [InlineData("""{"heroConfig":{"key":"nobody","configJson":"{\"maxTopSpeed\":0}"}}""")]
    [InlineData("""{"levelAssets":[{"key":"nothing"},{"key":"DHSkiing_Ramp","configJson":"?"}],"backgroundConfig":{"spriteKey":"../x"}}""")]
    [InlineData("""{"heroConfig":{"key":"DHSkiing_Hero_Turtle_001","configJson":"{\"minAcceleration\":0,\"minTopSpeed\":-9}"}}""")]
    public void A_broken_slope_can_still_be_skied(string level)
    {
        var game = OpenStored(level);
        // Even a level that asks for 0 lives or a top speed of 0 must leave the skier with a life
        // and reach top speed within 5 seconds.
        Assert.True(game.LivesRemaining > 0 && Until(() => game.Hero.IsAtTopSpeed, 5));
    }
}
