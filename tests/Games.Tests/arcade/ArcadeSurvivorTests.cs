/*
 * Plays the survival game in a simulated host and checks its score, hazards, powers, lives and
 * joystick. Most tests open a round with Open, put hazards, bullets or powers straight into the
 * managers of the game, step the clock and compare the counters. The comparison of a careful and
 * an idle player instead runs two whole rounds in separate apps up to the summary. Puzzle needs no
 * round, because it draws directly from the random it is given.
 */
using System.Numerics;

namespace Games.Tests;

public sealed class ArcadeSurvivorTests() : GameTests(Key)
{
    private const string Key = "arcadesurvivor";

    [CarefulPlayer(Key, Idle = 200, Room = 12)]
    private static Action Play(AppHost host, IMiniGameController game) => new SurvivorPlayer(host, (MG_ArcadeSurvivor)game).Play;

    private MG_ArcadeSurvivor Open(string? config = null) => Begin<MG_ArcadeSurvivor>(config);

    /// <summary>Drops of the hazards in a round, and the positions of those from the edges.</summary>
    [SeededPuzzle(Key, "False  -425 474", "2b758c551ba21eb9")]
    private static IEnumerable<string> Puzzle(ISeededRandom random, ISeededRandom forms)
    {
        // The text of a drop without power has nothing between its two spaces. In "False  -425
        // 474" there is no pickup and no power, and the place is 50 to the left of the box, which
        // begins at -375.
        var drops = new ArcadeSurvivorPowerUpManager();
        drops.SetupStreakAssist();
        for (var i = 1; i <= 260; i++)
        {
            // The power is drawn before the place, from the same random. Another order or an
            // additional draw would change the later texts and so the hash.
            var drop = drops.GetNextPower(random, i);
            var place = ArcadeSurvivorHazardManager.EdgePlace(new(-375, -770, 750, 1540), random);
            // The invariant culture keeps the numbers, and with them the hash, the same on
            // computers with other regional settings.
            yield return FormattableString.Invariant($"{drop.SpawnsPickup} {drop.Power} {place.X:0} {place.Y:0}");
        }
    }

    /// <summary>
    /// Relies on Spawn adding the new hazard at the end of the active list. Without a drop
    /// argument, the hazard leaves no pickup.
    /// </summary>
    private static ArcadeSurvivorHazard Hazard(MG_ArcadeSurvivor game, Vector2 place, HazardDrop drop = default)
    {
        game._hazardManager.Spawn(place, drop);
        return game._hazardManager.Active[^1];
    }

    /// <summary>
    /// Returns when no bullet is flying any more, so that callers can read the points at once.
    /// Running into the limit is not reported here and only shows in the checks of the caller.
    /// </summary>
    private void Shoot(MG_ArcadeSurvivor game, Vector2 from, float angle, bool pierces = false)
    {
        game._bulletManager.FireBullet(from, angle, pierces, null);
        Host.StepUntil(() => game._bulletManager.Flying == 0, 3);
    }

    [Fact]
    public void The_hero_draws_its_trail() => Assert.NotEmpty(Open().Node.FindChildren<AdvancedTrailFx>());

    /// <summary>
    /// A careful player survives for minutes and earns far more than one who never steers. Both get to the summary and can continue.
    /// </summary>
    [Fact]
    public void A_careful_player_survives_and_earns_more()
    {
        var (careful, idle) = (Play(steers: true), Play(steers: false));
        Assert.InRange(careful.Seconds, 60, 400);
        Assert.InRange(idle.Seconds, 8, 25);
        Assert.True(careful.Score > 10 * idle.Score, $"careful {careful}, idle {idle}");
        Assert.Equal((true, false), (careful.WentWell, idle.WentWell));
    }

    /// <summary>
    /// Plays one round to its summary and leaves it with Continue. Both rounds begin at the same
    /// calendar time, so steering is the only difference between them.
    /// </summary>
    private static (double Seconds, int Score, bool WentWell) Play(bool steers)
    {
        using var app = new AppHost { FrameRate = 50 };
        app.Clock.SetCalendar(new(2026, 3, 1, 12, 0, 0, TimeSpan.Zero));
        using var stage = new Stage(app, Key);
        var game = stage.Get<MG_ArcadeSurvivor>();
        var player = new SurvivorPlayer(app, game);
        var begin = app.Clock.Time;
        // The limit keeps a round without end from blocking the test run. It is above the 400
        // seconds that the caller accepts, so such a round still fails.
        while (game.CoreGameLoopRunning && app.Clock.Time - begin < 600)
        {
            if (steers)
                player.Play();
            app.Step();
        }
        var seconds = app.Clock.Time - begin;
        var points = game.Points;
        // Surviving earns ten points per second: 100 seconds give 1000 points. The tolerance of 3
        // points stands for 0.3 seconds.
        Assert.Equal(seconds * 10, points.SurvivalPoints, 3.0);
        Assert.DoesNotContain(game._hazardManager.Active, hazard => !hazard.Node.On);

        // The summary must wait for the player. Five seconds later the score is unchanged and the
        // stage is not finished, and the tap must then finish it exactly once.
        app.StepFor(5);
        Assert.Equal(points, game.Points);
        Assert.Empty(stage.Finished);
        stage.Tap(((Component)game).Node.FindChildren<RaisedButton>().Single(slab => slab.Text == "Continue").Node);
        app.StepFor(0.2);
        Assert.Equal(points.Total, stage.Finished.Single().userScore);
        return (seconds, points.Total, stage.Finished[0].WentWell);
    }

    /// <summary>Each minute is announced, and the sun rises with the third.</summary>
    [Fact]
    public void The_sun_rises_after_three_minutes()
    {
        var game = Open();
        var (board, heard) = (((Component)game).Node, new HashSet<string>());
        // Half-second steps up to 182 seconds, just past the sunrise at 180. Nobody steers here,
        // so lives and bomb are renewed in each step. Otherwise the round would be over long
        // before the first minute.
        for (var time = 0; time < 182 * 2; time++)
        {
            game._lifeCounter.LivesRemaining = 3;
            game._hero.ActivateBomb();
            Host.StepFor(0.5);
            heard.UnionWith(board.FindChildren<Praise>().Select(praise => praise.Node.FindChild<Label>()!.Text));
            // Checked in both directions: a sun at 179.5 seconds fails just like a missing one at
            // 180.
            Assert.Equal(game._night.Time >= 180, board.FindChildren<SpritePicture>().Any(picture => picture.Key == "survivor/sun"));
        }
        Assert.Equal(["One minute!", "Two minutes!", "Sunrise!"], heard);
    }

    /// <summary>Bullets and hazards return from their pools, so the same two must be able to collide again.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Two_hits_destroy_a_reused_hazard(bool pierces)
    {
        var game = Open();
        for (var time = 1; time <= 4; time++)
        {
            // The first hit earns nothing and the second earns 10, so the third pass goes from 20
            // to 30. A piercing bullet must count only once per flight, or the first shot alone
            // would destroy the hazard.
            Hazard(game, new(740, 0));
            Shoot(game, new(640, 0), 0, pierces);
            Assert.Equal(10 * (time - 1), game.Points.HazardPoints);
            Shoot(game, new(640, 0), 0, pierces);
            Assert.Equal(10 * time, game.Points.HazardPoints);
        }
    }

    [Fact]
    public void Hits_on_a_destroyed_hazard_earn_nothing()
    {
        var game = Open();
        var hazard = Hazard(game, new(300, 0), new(true, null));
        // The second call already destroys the hazard. The three others and the elimination must
        // add neither points nor a second pickup.
        for (var i = 0; i < 5; i++)
            game._hazardManager.DamageHazard(hazard);
        game._hazardManager.EliminateHazard(hazard);
        Assert.Equal(10, game.Points.HazardPoints);
        Assert.Single(game._pointsPickupManager.Node.Children, pickup => pickup.On);
    }

    /// <summary>
    /// The shield takes the hit within the first second, and protection runs for three seconds from
    /// there. So the hero is still protected after 2.6 seconds and has lost a life after 3.6.
    /// </summary>
    [Fact]
    public void A_hit_costs_a_shield_or_a_life_and_then_protects_for_three_seconds()
    {
        var game = Open();
        var lives = game._lifeCounter;
        game._hero.ActivateShield();
        Hazard(game, new(130, 0));
        Host.StepFor(1);
        Assert.Equal((3, false, true), (lives.LivesRemaining, game._hero.Shielded, game._hero.Invulnerable));
        Host.StepFor(1.6);
        Assert.Equal(3, lives.LivesRemaining);
        // The hazard has not moved away, so it hits again.
        Host.StepFor(1);
        Assert.Equal(2, lives.LivesRemaining);
        // Lives are capped at three: 2 + 5 gives 3 and not 7.
        lives.LivesRemaining += 5;
        Assert.Equal(3, lives.LivesRemaining);
    }

    [Fact]
    public void Collected_powers_take_effect()
    {
        var game = Open();
        // The power appears on the hero itself, so a tenth of a second is enough to collect it.
        void Collect(PowerUpType power)
        {
            game._powerUpManager.SpawnPowerUp(game.HeroPosition, power);
            Host.StepFor(0.1);
        }

        // Only the near hazard is in reach of the bomb. The one at (-600, 600) must remain, and
        // the shield that the near one carries must not appear.
        Hazard(game, new(300, 100), new(true, PowerUpType.Shield));
        Hazard(game, new(-600, 600));
        Collect(PowerUpType.Bomb);
        Host.StepFor(0.6);
        Assert.Equal((10, 200), (game.Points.HazardPoints, game.Points.PickupPowers));
        Assert.Single(game._hazardManager.Active);
        // A hazard that is destroyed by the bomb drops nothing.
        Assert.DoesNotContain(game._powerUpManager.Node.Children, pickup => pickup.On && pickup.Name == nameof(PowerUpType.Shield));

        Collect(PowerUpType.Shield);
        Assert.True(game._hero.Shielded);
        // One life leaves room for the gain. With the full three, the cap would hide it.
        game._lifeCounter.LivesRemaining = 1;
        Collect(PowerUpType.RegainHealth);
        Assert.Equal(2, game._lifeCounter.LivesRemaining);
        // Three collected powers at 200 points each.
        Assert.Equal(600, game.Points.PickupPowers);
    }

    [Fact]
    public void A_finger_that_was_down_before_the_round_steers()
    {
        // The step lets the host handle the press before the round exists. The stick must then
        // take the finger's place as its centre, and 67.5 to the right is half of its reach of
        // 135.
        Host.Pointers.PressAt(1, new(400, 700));
        Host.Step();
        var stick = Open()._joystick;
        Host.Pointers.MoveTo(1, new(400 + 67.5f, 700));
        Host.Step(2);
        Assert.Equal(0.5f, stick.InputVector.X, 0.01f);
        Host.Pointers.ReleaseAt(1, new(400, 700));
        Host.Step(2);
        Assert.Equal(default, stick.InputVector);
    }

    /// <summary>
    /// The centre of a fixed stick stays at (375, 200). A press 67.5 beside it steers at once with
    /// 0.5, where a floating stick would begin with zero.
    /// </summary>
    [Fact]
    public void A_fixed_joystick_does_not_move()
    {
        var stick = Open()._joystick;
        stick._fixedOrFloat = VirtualJoystick.JoystickType.Fixed;
        Host.Pointers.PressAt(1, new(375 + 67.5f, 200));
        Host.Step();
        Assert.Equal(0.5f, stick.InputVector.X, 0.01f);
        Assert.Equal(0, stick.InputVector.Y, 0.01f);
    }

    [Fact]
    public void Only_the_hero_has_a_reticle()
    {
        // The hazards wear the art of the hero, so both nodes have a reticle, and it must be
        // switched off on the hazard.
        const string art = "AS_Hero_SpaceCat";
        var game = Open(
            Json.Write(new MG_ArcadeSurvivor.ArcadeSurvivorConfig { HazardModConfig = new() { _artAssetInfo = new() { key = art } } })
        );
        var hazard = Hazard(game, new(300, 0));
        Host.Step(2);
        Assert.True(game._hero.Node.Find($"Art/{art}/Reticle")!.On);
        Assert.False(hazard.Node.Find($"Look/Art/{art}/Reticle")!.On);
    }

    [Fact]
    public void The_joystick_follows_one_finger_at_a_time()
    {
        var game = Open();
        var stick = game._joystick;
        void Expect(float x, float y)
        {
            Host.Step();
            Assert.Equal(x, stick.InputVector.X, 0.01f);
            Assert.Equal(y, stick.InputVector.Y, 0.01f);
        }

        Host.Pointers.PressAt(1, new(500, 700));
        Expect(0, 0);
        Host.Pointers.MoveTo(1, new(500 + 67.5f, 700));
        Expect(0.5f, 0);
        // The finger is now 600 below its start, far more than the reach of 135, so the input is
        // cut to -1.
        Host.Pointers.MoveTo(1, new(500, 100));
        Expect(0, -1);
        Host.Pointers.PressAt(2, new(100, 900));
        Host.Pointers.MoveTo(2, new(200, 900));
        Expect(0, -1);

        // The hero stops at the edge of the level, and so does the view.
        for (var i = 0; i < 250; i++)
        {
            // Refilled lives keep the round going during the 500 frames of the way down.
            game._lifeCounter.LivesRemaining = 3;
            Host.Step(2);
        }
        Assert.Equal(PlayerBounds.Box.Y + 64, game.HeroPosition.Y, 1f);
        Assert.Equal(PlayerBounds.View.Y, game._gameCamera.Seen.Y, 3f);
        Host.Pointers.ReleaseAt(1, new(500, 100));
        Expect(0, 0);
        // The other thumb steers from its present position.
        Host.Pointers.MoveTo(2, new(210, 900));
        // Measured from 200, this move would give 10 / 135 = 0.07. Zero shows that the finger's
        // place in this frame becomes the new centre.
        Expect(0, 0);
        Host.Pointers.MoveTo(2, new(210 + 67.5f, 900));
        Expect(0.5f, 0);
        Host.Pointers.ReleaseAt(2, new(210 + 67.5f, 900));
        Expect(0, 0);
    }
}
