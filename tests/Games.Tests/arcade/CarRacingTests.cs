/*
 * Races cars in the simulated app and checks laps, road shapes, items, crashes, steering and
 * unreadable levels. Open turns a short text into a config, lets the test change it and begins the
 * game, while Drive lets a RacePlayer steer until a condition holds. The race goes on where the
 * previous Drive left it, so the calls in a test form one run and their order matters. Between
 * them, some tests set the car's position, angle or velocity directly to create a situation. The
 * tests of nodes and stored tracks need no running game.
 */
using System.Numerics;
using Newtonsoft.Json.Linq;

namespace Games.Tests;

public sealed class CarRacingTests() : GameTests(Key)
{
    private const string Key = "racing";

    [CarefulPlayer(Key, Idle = 4000, Richest = """{"lapCount":5}""")]
    private static Action Play(AppHost host, IMiniGameController game) => new RacePlayer(host, (MG_CarRacing)game).Play;

    /// <summary>All twenty shapes of tiles, and a bridge.</summary>
    private const string EveryRoad = "88424412317479332699";

    private MG_CarRacing Open(string level, Action<MG_CarRacing.CarRacingConfig>? change = null)
    {
        // In the track text, each digit is a step in the direction of that key on a number pad: 8
        // goes up, 6 right and 1 down to the left. The start is a node too, so three digits give
        // four nodes.
        var config = RaceLevel.Read(level);
        change?.Invoke(config);
        return Begin<MG_CarRacing>(Json.Write(config));
    }

    /// <summary>Drives carefully until the race ends or the condition is true.</summary>
    private bool Drive(MG_CarRacing game, double seconds = 120, Func<bool>? until = null)
    {
        var player = new RacePlayer(Host, game);
        return Host.StepUntil(
            () =>
            {
                // A given condition replaces the check for the end of the race. If it never
                // becomes true, driving goes on until the seconds run out and the result is false,
                // even when the race is over.
                if (until?.Invoke() ?? !game.IsRacing)
                    return true;
                player.Play();
                return false;
            },
            seconds
        );
    }

    private IEnumerable<Label> Labels => Stage.Game.Node.FindChildren<Label>();

    public static TheoryData<string> Levels => [.. StockGames.PlayedBy(Key)];

    [Theory, MemberData(nameof(Levels))]
    public void A_careful_driver_finishes_and_earns_far_more(string record)
    {
        var game = Begin<MG_CarRacing>(Record(record));
        Assert.True(Drive(game));
        var laps = Json.Read<MG_CarRacing.CarRacingConfig>(Record(record))!.lapCount;
        Assert.Equal(Enumerable.Range(1, laps), game.Laps.Select(lap => lap.lapNumber));
        // The summary alone must not report the result. Stage.Finished stays empty until the
        // player taps Continue.
        Host.StepFor(4);
        Assert.Empty(Stage.Finished);
        var onwards = game.Node.FindChildren<RaisedButton>().Single(slab => slab.Text == "Continue").Node;
        // The button appears after the last row of the summary.
        Assert.True(Host.StepUntil(() => onwards.Scale.X == 1, 4));
        Host.Tap(onwards);
        Host.StepFor(0.2);
        var earned = Stage.Finished.Single().userScore;
        Assert.Equal(game.ScoreEarned, earned);

        // The same level runs again without a player. Forty seconds of doing nothing may earn at
        // most a twentieth of the careful driver's score.
        game = Begin<MG_CarRacing>(Record(record));
        Host.StepFor(40);
        Assert.InRange(game.ScoreEarned, 0, earned / 20);
    }

    /// <summary>No border or bridge stops the car, and each lap counts once.</summary>
    [Fact]
    public void A_car_drives_through_every_kind_of_road()
    {
        var game = Open("track = " + EveryRoad);
        Assert.Equal(20, game._track.SpawnedTiles.Select(tile => tile.TrackNode!.NodeType).Distinct().Count());
        Assert.Contains(game._track.SpawnedTiles, tile => tile.Layer == 1);
        Assert.True(Drive(game, until: () => game.CurrentLap == 1));
        var (slowest, order) = (float.MaxValue, new List<int>());
        Assert.True(
            Drive(
                game,
                until: () =>
                {
                    // The first lap includes the start from rest, so the lowest speed is measured
                    // only from the second lap on.
                    if (game.CurrentLap > 1)
                        slowest = MathF.Min(slowest, game.Hero.Rigidbody.Velocity.Length());
                    // The pattern matches any value and only gives it a name. A tile is noted when
                    // it differs from the last one, so the list shows the order of tiles and not
                    // the number of frames.
                    if (game._track.CurrentTileIndex is var tile && (order.Count == 0 || order[^1] != tile))
                        order.Add(tile);
                    return !game.IsRacing;
                }
            )
        );
        Assert.True(slowest > 500, $"The car fell to {slowest} units a second");
        // Twenty steps and the start make 21 tiles. Three laps visit them in order, and the finish
        // lies on tile 0 again, which gives 64 entries. A skipped or repeated tile would break the
        // sequence.
        Assert.Equal(Enumerable.Range(0, 3 * 21 + 1).Select(i => i % 21), order);
        Assert.Equal(3, game.Laps.Count);
    }

    [Fact]
    public void Crossing_the_line_again_counts_no_lap()
    {
        var game = Open("track = 88963222147");
        Assert.True(Drive(game, until: () => game.CurrentLap == 1));
        for (var i = 0; i < 3; i++)
        {
            // The car is put back near the start without having gone round. Driving past 800
            // again, three times over, must neither raise CurrentLap nor add a finished lap.
            game.Hero.Node.Position = new(0, 100);
            Assert.True(Drive(game, until: () => game.Hero.Rigidbody.Place.Y > 800));
        }
        Assert.Equal((1, 0), (game.CurrentLap, game.Laps.Count));
        // The car may reach the next tile before the line. That tile counts for the new lap.
        game._track.StartNewLap();
        Assert.True(Drive(game, until: () => game.CurrentLap == 2));
    }

    /// <summary>The car drives on by itself, so the player needs a sign.</summary>
    [Fact]
    public void A_sign_warns_of_the_wrong_direction()
    {
        var game = Open("track = 88888");
        Assert.True(Drive(game, until: () => game.Hero.Rigidbody.Place.Y > 2500));
        Assert.False(game._wrongWay.Node.On);
        (game.Hero.Node.Angle, game.Hero.Rigidbody.Velocity) = (180, new(0, -500));
        Assert.True(Host.StepUntil(() => game._wrongWay.Node.On, 2));
        (game.Hero.Node.Angle, game.Hero.Rigidbody.Velocity) = (0, new(0, 500));
        Assert.True(Host.StepUntil(() => !game._wrongWay.Node.On, 2));
    }

    /// <summary>The car turns by itself, without steering.</summary>
    [Theory]
    [InlineData(120)]
    [InlineData(-150)]
    public void A_car_turns_back_to_the_road_after_a_crash(float slant)
    {
        var game = Open("track = 88888888");
        Assert.True(Drive(game, until: () => game.Hero.Rigidbody.Place.Y > 2500));
        var car = game.Hero;
        car.Node.Angle = slant;
        // The velocity follows the new heading, so the car really drives the wrong way. Ahead.Y is
        // the cosine of the angle: -0.5 at 120 degrees and about -0.87 at -150. After the wait it
        // must be at least -0.2, which is sideways at worst.
        car.Rigidbody.Velocity = 1000 * car.Ahead;
        Host.StepFor(3.5);
        Assert.InRange(car.Ahead.Y, -0.2f, 1);
    }

    [Fact]
    public void An_open_track_has_one_lap_and_the_car_rolls_out()
    {
        // This road never returns to its start, so a second lap is impossible. The three laps of
        // the config must shrink to one, or the race could not end.
        var game = Open("track = 88988\nstar 2 0", config => config.lapCount = 3);
        Assert.True(Drive(game));
        Assert.Equal(1, Assert.Single(game.Laps).lapNumber);
        Host.StepFor(4);
        Assert.InRange(game.Hero.Rigidbody.Velocity.Length(), 0, 100);
        Assert.Contains(Labels, label => label.Text == "Bonus");
    }

    // Nodes as steps from the start, and the expected shapes of the tiles.
    [Theory]
    [InlineData("862", true, "CornerG CornerA CornerC CornerE")]
    [InlineData("86", false, "Vertical CornerA Horizontal")]
    [InlineData("88", false, "Vertical Vertical Vertical")]
    [InlineData("96", false, "DiagonalUp CornerWideB Horizontal")]
    [InlineData("9317", false, "DiagonalUp CornerB CornerD CornerF DiagonalDown")]
    public void The_neighbours_of_a_node_decide_its_shape(string steps, bool looped, string kinds)
    {
        // The steps 862 end at (1, 0), beside the start, and close the loop. The steps 86 end at
        // (1, 1) and leave the road open, although that cell touches the start at a corner.
        var game = Open("track = " + steps);
        Assert.Equal(looped, game._track.IsLooped);
        Assert.Equal(kinds, string.Join(' ', game._track.SpawnedTiles.Select(tile => tile.TrackNode!.NodeType)));
    }

    [Fact]
    public void A_road_crosses_itself_once_and_never_turns_back()
    {
        var track = new Racetrack();
        // Gives the cells where the road may go on after these steps, in units of the grid, each
        // with its layer. Layer 1 is a bridge over an older tile.
        List<(Vector2, int)> Next(string steps)
        {
            track.config = new() { trackNodes = RaceLevel.Track(steps) };
            return [.. track.CalculateEligibleNodePositions(false).Select(node => (node.position / Racetrack.Grid, node.layer))];
        }
        // From (0, 1), heading up, the road may go straight on, to either side or to either slant
        // ahead. The start and the two cells beside it lie behind and are missing.
        Assert.Equal([(new(0, 2), 0), (new(-1, 1), 0), (new(1, 1), 0), (new(-1, 2), 0), (new(1, 2), 0)], Next("8"));
        // A bridge may cross the start, but not a third road.
        Assert.Contains((Vector2.Zero, 1), Next("88631"));
        Assert.DoesNotContain(Next("886224426"), next => next.Item1 == Vector2.Zero);
    }

    [Fact]
    public void Items_on_the_road_take_effect()
    {
        var game = Open("track = 88888888888888888888\nstar 2 0\nboost 6 0\noil 12 0");
        // The first number of an item is its tile, so the car meets the star, the boost and the
        // oil in this order. The checks must follow the same order, since the car passes each
        // place once.
        Assert.True(Drive(game, until: () => game.ScoreEarned >= 100));
        var star = game._levelSpawner._obstacleLayer.Children[0];
        Host.StepFor(0.3);
        Assert.False(star.On);

        var car = game.Hero.Rigidbody;
        // The test takes a speed above 2300 as proof that the boost worked.
        Assert.True(Drive(game, until: () => car.Velocity.Length() > 2300));
        Host.StepFor(2.5);
        Assert.True(Drive(game, until: () => game.Hero.Node.Find("Wheel")!.Get<Trail>()!.Emitting));
        Assert.True(Drive(game));
        // Only the oil has spoiled the perfect lap.
        Assert.DoesNotContain(game.Node.FindChildren<LapBanner>(), banner => banner.Node.Name == "Perfect lap");
    }

    [Fact]
    public void Items_on_a_bridge_are_not_collected_from_below()
    {
        // Step 12 returns to (0, 1), the cell of tile 1, so tile 12 is the bridge and carries the
        // star. The car passes below it first and over it later in the same lap.
        var game = Open("track = 88889632214441239\nstar 12 0", config => config.lapCount = 2);
        var bridge = game._track.SpawnedTiles.Single(tile => tile.Layer == 1);
        var item = game._levelSpawner._obstacleLayer.FindChild<TrackItem>()!;
        Assert.True(item.Node.Z < bridge.Node.Z);
        // On tile 5 the car has left the crossing behind, so a star that is still on was not taken
        // from below.
        Assert.True(Drive(game, until: () => game._track.CurrentTileIndex == 5));
        Assert.True(item.Node.On);
        Assert.True(Drive(game, until: () => !item.Node.On));
        Assert.True(Drive(game, until: () => game.CurrentLap == 2));
        // The star taken on the bridge is back for the second lap and must again survive the
        // passage below.
        Assert.True(Drive(game, until: () => game._track.CurrentTileIndex == 5));
        Assert.True(item.Node.On);
    }

    [Fact]
    public void A_head_on_crash_keeps_a_quarter_of_the_speed_and_throws_the_car_back()
    {
        var game = Open("track = 8888");
        Assert.True(Drive(game, until: () => game.CurrentLap == 1));
        var car = game.Hero;
        car.Rigidbody.Velocity = new(0, 1000);
        car.PlayCollisionAnimation(new(car.Collider, car.Collider, default, new(0, -1)));
        // A quarter of 1000 is 250, and the throw back takes 1000 from it, which leaves -750.
        Assert.Equal(250 - 1000, car.Rigidbody.Velocity.Y, 1f);
    }

    [Fact]
    public void Steering_answers_in_the_frame_of_the_touch()
    {
        var game = Open("track = 888888");
        Assert.True(Drive(game, until: () => game.Hero.Rigidbody.Velocity.Length() > 500));
        var angle = game.Hero.Rigidbody.Node.Angle;
        // The height counts from the bottom of a screen 1540 high, so 1430 from the top becomes
        // 110. The touch lands on the button that steers right, which gives a turn of 1 and a
        // falling angle.
        Host.Pointers.PressAt(0, new(615, 1540 - 1430));
        Host.Step(2);
        Assert.Equal(1, game.Hero.LastTurnInput);
        Assert.True(game.Hero.Node.Angle < angle);
        // Another finger touches the same button and leaves it.
        Host.Pointers.PressAt(1, new(600, 1540 - 1430));
        Host.Step(2);
        Host.Pointers.ReleaseAt(1, new(600, 1540 - 1430));
        Host.Step(2);
        // Finger 0 still holds the button. A simple flag, cleared when any finger leaves, would
        // stop the steering here.
        Assert.Equal(1, game.Hero.LastTurnInput);
        Host.Pointers.ReleaseAt(0, new(615, 1540 - 1430));

        // Keys steer as well, but not while the rules cover the buttons.
        Host.Keyboard.KeyDown(Engine.Key.Left);
        Host.Step(2);
        Assert.Equal(-1, game.Hero.LastTurnInput);
        // The left key stays down. Only the area that now covers the buttons brings the turn back
        // to 0.
        var rules = Stage.Host.Node.Fill("Rules");
        rules.Add<TapArea>();
        Host.Step(2);
        Assert.Equal(0, game.Hero.LastTurnInput);
    }

    /// <summary>Levels of other players may contain anything.</summary>
    [Theory]
    [InlineData("""{"trackConfig":{"trackType":"../../secret"}}""")]
    [InlineData("""{"heroInfo":{"key":"cactus"}}""")]
    [InlineData("""{"heroInfo":{"key":"nobody","configJson":"{"}}""")]
    [InlineData("""{"trackConfig":{"trackNodes":[{}]},"lapCount":-3,"physicsConfig":{"defaultSurface":{"maxSpeed":0}}}""")]
    [InlineData("""{"levelAssets":[{"key":"nothing"},{"key":"CR_Boost","configJson":"?"}]}""")]
    [InlineData("""{"physicsConfig":{"defaultSurface":{"engineForce":0,"accelerationTime":1e9,"turnSpeed":"NaN"}}}""")]
    public void A_broken_level_can_still_be_raced(string level)
    {
        var game = Begin<MG_CarRacing>(level);
        // Exceeding 100 units a second shows that values such as a top speed of 0 or an
        // acceleration time of 1e9 did not reach the car unchanged.
        Assert.True(Drive(game, until: () => game.Hero.Rigidbody.Velocity.Length() > 100));
    }

    [Fact]
    public void A_road_ends_before_a_gap()
    {
        var config = RaceLevel.Read("track = 862");
        // The third node moves from (1000, 1000) to (1500, 1000), more than one cell from the
        // second. Clamp ends the road there, so the fourth node goes as well, although it was not
        // touched.
        config.trackConfig.trackNodes[2].position.X += 500;
        config.Clamp();
        Assert.Equal([default, new(0, 1000)], config.trackConfig.trackNodes.Select(node => node.position));
    }

    [Fact]
    public void A_track_stores_only_positions_and_replaces_another_track()
    {
        var config = RaceLevel.Read("track = 862");
        var nodes = (JArray)JObject.Parse(Json.Write(config))["trackConfig"]!["trackNodes"]!;
        Assert.Equal(["position"], nodes.SelectMany(node => ((JObject)node).Properties()).Select(member => member.Name).Distinct());
        // The config already holds four nodes. Filling must replace them, because adding to the
        // list would give six. A node without members becomes the start on layer 0.
        Json.Fill("""{"trackConfig":{"trackNodes":[{},{"position":{"y":1000.0},"layer":1}]}}""", config);
        Assert.Equal([(default, 0), (new(0, 1000), 1)], config.trackConfig.trackNodes.Select(node => (node.position, node.layer)));
    }
}
