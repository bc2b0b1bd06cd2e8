/*
 * Tests the shooting game with simulated fingers and by changing its state directly. The balance
 * test plays whole rounds through Play with aiming, blind and idle players and compares their mean
 * points. The other tests create a situation quickly, by clearing targets through their active
 * flag or by placing an enemy bullet on the cannon, and then step the host so that the game reacts
 * before they look at the result. A finger at 375 stands for the middle, where the cannon has X 0.
 */
using System.Numerics;

namespace Games.Tests;

public sealed class ShootUpTests(ITestOutputHelper output) : TestApp
{
    private const string Key = "shootup";

    [CarefulPlayer(Key)]
    private static Action Play(AppHost host, IMiniGameController game) => new ShootUpPlayer(host, (MG_ShootUp)game).Play;

    /// <summary>
    /// Pointer number of the main finger. Tests with a second finger use the next number.
    /// </summary>
    private const int Finger = 1;

    private const string Alone = """{"timer": 60, "questions": 1, "MinPointsPerCorrectAnswer": 2000, "MaxPointsPerCorrectAnswer": 8000}""";

    /// <summary>
    /// A player who aims must earn more than any blind strategy, such as moving evenly from side to side or jumping about. Without
    /// shooting, nobody earns anything.
    /// </summary>
    [Fact]
    public void Aiming_earns_more_than_shooting_blindly()
    {
        // More rounds give steadier means. The round number is used as a minute of the clock, so
        // more than 60 rounds would throw.
        var rounds = int.Parse(Environment.GetEnvironmentVariable("VELMORA_ROUNDS") ?? "5");
        var aiming = Mean("good hands", game => new ShootUpPlayer(Host, game, delay: 0.2, slip: 20).Play);
        var hesitant = Mean("hesitant hands", game => new ShootUpPlayer(Host, game, delay: 0.35, slip: 45).Play);
        (double Period, double Pause)[] sweeps = [(2, 0), (3, 0), (4.2, 0), (6, 0), (8, 0), (4.2, 0.2), (4.2, 0.5)];
        // The aiming player is measured against the best of the blind means, not their average.
        // The jumping player seeds its random number with the count of quarter seconds, so it
        // stays in one place for 0.25 s and then jumps.
        var blind = sweeps
            .Select(sweep =>
                Mean($"to and fro in {sweep.Period} s, pausing {sweep.Pause} s", _ => () => Hold(Sweep(sweep.Period, sweep.Pause)))
            )
            .Append(Mean("jumping about", _ => () => Hold(new Random((int)(4 * App.Clock.Time)).NextDouble())))
            .Max();
        Assert.True(aiming > 1.6 * blind, $"good hands {aiming:N0}, the best blind ones {blind:N0}");
        Assert.True(hesitant > blind, $"hesitant hands {hesitant:N0}, the best blind ones {blind:N0}");
        Assert.Equal(0, Mean("none", _ => () => { }));

        // Position of the finger: from one side to the other and back, evenly or in steps.
        static double Sweep(double period, double pause)
        {
            // With a pause, time advances in steps: for a pause of 0.5, time 1.3 counts as 1.0,
            // and the finger rests there until 1.5.
            var time = pause > 0 ? Math.Floor(App.Clock.Time / pause) * pause : App.Clock.Time;
            // Runs from 1 down to 0 and back within a period. With a period of 4 s the result is 1
            // at 0 s, 0.5 at 1 s, 0 at 2 s and 1 again at 4 s.
            return 2 * Math.Abs(time / period % 1 - 0.5);
        }

        // A share from 0 to 1 becomes 75 to 675, which is 300 to either side of the middle and so
        // covers the whole way of the cannon.
        void Hold(double share) => Host.Pointers.PressAt(Finger, new(75 + 600 * (float)share, 200));

        double Mean(string who, Func<MG_ShootUp, Action> player)
        {
            // The list keeps the results. Without it, each later use of the points would play all
            // rounds again.
            var points = Enumerable.Range(0, rounds).Select(round => Play(round, player)).ToList();
            output.WriteLine($"{who, -34} {points.Average(), 6:0}   {string.Join(" ", points)}");
            return points.Average();
        }
    }

    private int Play(int round, Func<MG_ShootUp, Action> player)
    {
        // Set before the stage opens, so that round 3 starts at 12:03 for every strategy and all
        // of them are compared under the same clock.
        Host.Clock.SetCalendar(new(2026, 3, 1, 12, round, 0, TimeSpan.Zero));
        using var stage = new Stage(Host, Key);
        // Made anew for each round, so a player carries nothing over from the last one.
        var act = player(stage.Get<MG_ShootUp>());
        while (stage.Finished.Count == 0)
        {
            if (stage.Game.GamePlaying)
                act();
            Host.StepFor(1 / 30.0);
        }
        // The host is used again for the next round, which must not begin with a finger still
        // down.
        Host.Pointers.ReleaseAt(Finger, default);
        return stage.Finished[0].userScore;
    }

    [Fact]
    public void The_cannon_follows_the_finger_and_one_ball_hits_one_target()
    {
        using var stage = new Stage(Host, Key);
        var game = stage.Get<MG_ShootUp>();
        Host.StepFor(2);
        // Nobody has touched the screen for two seconds, so no target may have been hit.
        Assert.DoesNotContain(game.Enemies, enemy => enemy.exploding);
        Host.Pointers.PressAt(Finger, new(375 + 150, 200));
        Host.StepFor(0.4);
        Assert.Equal(150, game.heroTF.Position.X, 1f);
        Assert.True(Host.StepUntil(() => game.Enemies.Any(enemy => enemy.exploding), 3));
        Assert.Single(game.Enemies, enemy => enemy.exploding);
        Assert.Equal(1, game.tally.Hits);
        // This is 370 to the left of the middle, but the cannon must stop at -300.
        Host.Pointers.MoveTo(Finger, new(5, 200));
        Host.StepFor(0.6);
        Assert.Equal(-300, game.heroTF.Position.X, 1f);
        Host.Pointers.ReleaseAt(Finger, default);
    }

    [Fact]
    public void The_cannon_fires_as_fast_while_it_moves()
    {
        using var stage = new Stage(Host, Key);
        var game = stage.Get<MG_ShootUp>();
        var still = Shots(0);
        Assert.InRange(still, 13, 15);
        // A shot close to the start or end of the two seconds may fall inside or outside them,
        // hence the tolerance of one.
        Assert.InRange(Shots(300), still - 1, still + 1);
        Host.Pointers.ReleaseAt(Finger, default);

        // Shots in two seconds. A ball leaves the muzzle within a frame.
        int Shots(float aside)
        {
            var shots = 0;
            for (var frame = 0; frame < 120; frame++)
            {
                // The finger swings to both sides by the given distance. 120 frames cover 12
                // radians, almost two full swings; with 0 it stays in the middle.
                Host.Pointers.PressAt(Finger, new(375 + aside * MathF.Sin(frame / 10f), 200));
                Host.Step();
                shots += game.bulletGRP.Children.Count(ball => ball.On && ball.Position.Y < game.heroTF.Position.Y + 20);
            }
            return shots;
        }
    }

    [Fact]
    public void A_finger_that_stays_down_keeps_shooting_in_the_next_try()
    {
        using var stage = new Stage(Host, Key);
        var game = stage.Get<MG_ShootUp>();
        Host.Pointers.PressAt(Finger, new(375, 200));
        Host.StepFor(0.1);
        // While the first finger is down, a second one that presses, moves and lifts must not pull
        // the cannon away from 0.
        Host.Pointers.PressAt(Finger + 1, new(650, 200));
        Host.StepFor(0.3);
        Host.Pointers.MoveTo(Finger + 1, new(600, 200));
        Host.StepFor(0.1);
        Host.Pointers.ReleaseAt(Finger + 1, new(600, 200));
        Host.Step();
        Assert.Equal(0, game.heroTF.Position.X, 1f);
        Assert.True(Host.StepUntil(() => game.EnemyBullets.Count > 0, 3));
        // Putting a bullet on the cannon forces a hit without waiting for a lucky shot.
        game.EnemyBullets[0].Node.Position = game.heroTF.Position;
        Host.StepFor(0.2);
        Assert.False(game.GamePlaying);
        stage.WaitForTurn();
        Assert.Equal(0, game.tally.Hits);
        // The first finger has not been lifted since the start, so a hit in the new try shows that
        // its press still counts.
        Assert.True(Host.StepUntil(() => game.tally.Hits > 0, 4));
        Host.Pointers.ReleaseAt(Finger, default);
    }

    [Fact]
    public void A_second_finger_takes_over_when_the_first_is_lifted()
    {
        using var stage = new Stage(Host, Key);
        var game = stage.Get<MG_ShootUp>();
        Host.Pointers.PressAt(Finger, new(375, 200));
        Host.Pointers.PressAt(Finger + 1, new(500, 200));
        Host.StepFor(0.2);
        Host.Pointers.ReleaseAt(Finger, new(375, 200));
        Host.Step();
        // Only now may the second finger steer: 525 is 150 to the right of the middle, where the
        // cannon must arrive.
        Host.Pointers.MoveTo(Finger + 1, new(525, 200));
        Host.StepFor(1);
        Assert.Equal(150, game.heroTF.Position.X, 5f);
        Host.Pointers.ReleaseAt(Finger + 1, new(525, 200));
    }

    /// <summary>A new try removes the rest of a large fleet, so that it can be won.</summary>
    [Fact]
    public void A_new_try_begins_with_one_row()
    {
        using var stage = new Stage(Host, Key);
        var game = stage.Get<MG_ShootUp>();
        // Clearing two fleets brings the third, with 15 targets in three rows, so the new try has
        // something to remove.
        for (var fleet = 1; fleet < 3; fleet++)
        {
            foreach (var enemy in game.Enemies)
                enemy.active = false;
            Host.Step();
        }
        Assert.True(Host.StepUntil(() => game.EnemyBullets.Count > 0, 3));
        game.EnemyBullets[0].Node.Position = game.heroTF.Position;
        Host.StepFor(0.2);
        stage.WaitForTurn();
        Assert.Equal((1, 5), (game.Fleet, game.Enemies.Count(enemy => enemy.active)));
        // Counted by visibility as well, because a target that is no longer active could still be
        // shown.
        Assert.Equal(5, game.Enemies.Count(enemy => enemy.Node.On));
    }

    /// <summary>The next fleet has one more row, also when the last one got through.</summary>
    [Fact]
    public void Fleets_that_pass_count_as_gone()
    {
        using var stage = new Stage(Host, Key, Alone);
        var game = stage.Get<MG_ShootUp>();
        for (var fleet = 1; fleet <= 5; fleet++)
        {
            // Each fleet has five targets more than the last: 5, 10, 15, 20 and 25.
            Assert.Equal((fleet, 5 * fleet), (game.Fleet, game.Enemies.Count(enemy => enemy.active)));
            foreach (var enemy in game.Enemies)
                enemy.active = false;
            Host.Step();
        }
        Host.StepFor(3);
        Assert.Equal(5, stage.Finished.Single().achieved.Right);
        // The targets vanished without being shot, so the tally is not full although all five
        // fleets count.
        Assert.False(game.tally.Full);
        Assert.True(stage.Finished[0].userScore > 7500);
    }

    /// <summary>The next row swoops down to the middle and marches from there, so that the player need not wait.</summary>
    [Fact]
    public void Rows_swoop_to_the_middle()
    {
        using var stage = new Stage(Host, Key, Alone);
        var game = stage.Get<MG_ShootUp>();
        foreach (var enemy in game.Enemies)
            enemy.active = false;
        Host.Step();
        // The second fleet has two rows, and the first five targets are the front one. Without
        // them, the row that starts at index 5 has to come down.
        foreach (var enemy in game.Enemies.Take(5))
            enemy.active = false;
        Host.StepFor(1.3);
        Assert.InRange(game.Enemies[5].Node.Position.Y, 50, 250);
        // Out of the way of attackers.
        Host.Pointers.PressAt(Finger, new(700, 200));
        Host.StepFor(0.7);
        var height = game.Enemies[5].Node.Position.Y;
        // Seconds for a wave up and down.
        const double wave = 1.7;
        // Over a whole wave the up and down movement cancels out and only the march remains. A
        // drop of 170 in 1.7 s would be 100 units a second.
        Host.StepFor(wave);
        Assert.InRange((height - game.Enemies[5].Node.Position.Y) / wave, game.enemySpeed - 15, game.enemySpeed + 15);
        Host.Pointers.ReleaseAt(Finger, default);
    }

    /// <summary>Waiting does not win. From the second fleet on, the nearest target leaves its row and dives at the cannon.</summary>
    [Fact]
    public void Low_targets_attack()
    {
        using var stage = new Stage(Host, Key, Alone);
        var game = stage.Get<MG_ShootUp>();
        foreach (var enemy in game.Enemies)
            enemy.active = false;
        Host.Step();
        // Column 2 is the middle one and thus nearest to the cannon, which has not moved. The
        // other columns have to stay in their row.
        Assert.True(Host.StepUntil(() => Behind(2) > 100, 5));
        Assert.All([0, 1, 3, 4], column => Assert.InRange(Behind(column), -30, 30));
        // The cannon makes way, so the attacker passes it and becomes inactive while the round
        // goes on.
        Host.Pointers.PressAt(Finger, new(700, 200));
        Assert.True(Host.StepUntil(() => !game.Enemies[2].active, 4));
        Assert.True(game.GamePlaying);
        Host.Pointers.ReleaseAt(Finger, default);

        // The rows are 300 units apart.
        float Behind(int column) => game.Enemies[5 + column].Node.Position.Y - 300 - game.Enemies[column].Node.Position.Y;
    }

    /// <summary>The prize grows with every hit, and is lost when the cannon is hit.</summary>
    [Fact]
    public void A_hit_on_the_cannon_loses_the_prize()
    {
        using var stage = new Stage(Host, Key);
        var game = stage.Get<MG_ShootUp>();
        Host.Pointers.PressAt(Finger, new(375, 200));
        Assert.True(Host.StepUntil(() => game.tally.Hits > 0, 4));
        // The prize on display follows the hit with a delay, so it is read only after half a
        // second.
        Host.StepFor(0.5);
        Assert.NotEqual("0", game.tally.Prize);
        // Needs an enemy bullet in flight by now; with an empty list the index would throw.
        game.EnemyBullets[0].Node.Position = game.heroTF.Position;
        Host.StepFor(0.5);
        Assert.Equal("0", game.tally.Prize);
        Host.Pointers.ReleaseAt(Finger, default);
    }

    /// <summary>The last bullseye arrives after the win. It must not show an older prize.</summary>
    [Fact]
    public void A_prize_that_was_won_stays_visible()
    {
        using var stage = new Stage(Host, Key, Alone);
        var game = stage.Get<MG_ShootUp>();
        for (var fleet = 1; fleet <= 5; fleet++)
        {
            // In the fifth fleet the target at index 2 is spared. It is in the middle column,
            // above a cannon at 375, so one shot decides the round. Targets that are already
            // inactive must not be passed a second time.
            foreach (var enemy in game.Enemies.Where((_, i) => fleet < 5 || i != 2).Where(enemy => enemy.active))
            {
                enemy.active = false;
                game.tally.Pass();
            }
            Host.Step();
        }
        Host.Pointers.PressAt(Finger, new(375, 200));
        Assert.True(Host.StepUntil(() => game.tally.Hits > 0, 6));
        Host.Pointers.ReleaseAt(Finger, default);
        Assert.True(Host.StepUntil(() => stage.Finished.Count > 0, 10));
        // The text is compared with the final score, including the separators for thousands.
        Assert.Equal($"{stage.Finished.Single().userScore:N0}", game.tally.Prize);
    }
}
