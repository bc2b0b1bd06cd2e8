/*
 * Tests the knife-throwing game by playing it on a simulated host, where time passes only as the
 * tests step it. A tap on the game's node throws a knife, and a predicate over the game decides
 * when to tap. Some tests play whole rounds and compare scores, others stop after a throw or two
 * and check which knives stick, and the angle rule and the turn sequence are checked without a
 * stage.
 */
namespace Games.Tests;

[BuildsOnAnswers("knivesout")]
public sealed class KnivesOutTests(ITestOutputHelper output) : TestApp
{
    private const string Key = "knivesout";

    [CarefulPlayer(Key, 0.3, 0.5, Luck = 0.85)]
    private static Action Play(AppHost host, IMiniGameController playing)
    {
        var game = (MG_KnivesOut)playing;
        return () =>
        {
            // The wait also ends when play stops, because a free spot may not come after that.
            if (host.StepUntil(() => game.IsFree(4) || !game.GamePlaying))
                host.Tap(game.Node);
        };
    }

    [SeededPuzzle(Key, "2 -1", "45e522d9deeaf212")]
    private static IEnumerable<string> Turns(ISeededRandom random, ISeededRandom _) =>
        Enumerable.Range(0, 10).Select(_ => KnifeWheel.Turn(random)).Select(turn => $"{turn.NextLight} {turn.Direction}");

    /// <summary>
    /// The clash range is half open. With a span of 30 and an earlier knife at 100, angles from 85
    /// up to but not including 115 clash. The last two cases are 10 degrees apart across the zero
    /// mark.
    /// </summary>
    [Theory]
    [InlineData(84, 100, false)]
    [InlineData(85, 100, true)]
    [InlineData(114, 100, true)]
    [InlineData(115, 100, false)]
    [InlineData(355, 5, true)]
    [InlineData(5, 355, true)]
    public void Knives_need_half_the_span_between_them(float angle, float earlier, bool clash) =>
        Assert.Equal(clash, KnifeWheel.Clash(angle, earlier, 30));

    /// <summary>Compares a careful player, a blind one and one who never throws.</summary>
    [Fact]
    public void A_careful_player_earns_more()
    {
        var (careful, blind) = (0, 0);
        // Both players meet the same six calendar times, so the sums compare like with like.
        for (var round = 0; round < 6; round++)
        {
            careful += Play(round, 0.35, game => game.IsFree(4)).userScore;
            blind += Play(round, 0.125, _ => true).userScore;
        }
        output.WriteLine($"careful {careful / 6}, blind {blind / 6}");
        Assert.True(careful > 1.4 * blind, $"careful {careful / 6}, blind {blind / 6}");
        Assert.Equal(0, Play(0, 1, _ => false).userScore);
    }

    /// <summary>
    /// Plays one round to its end and returns its result. The pause comes before each throw, then
    /// the game is stepped until the predicate agrees.
    /// </summary>
    private GameRound Play(int round, double pause, Func<MG_KnivesOut, bool> throws)
    {
        Host.Clock.SetCalendar(new(2026, 3, 1, 12, round, 0, TimeSpan.Zero));
        using var stage = new Stage(Host, Key);
        while (stage.Finished.Count == 0)
        {
            Host.StepFor(pause);
            while (stage.Finished.Count == 0 && stage.Game.GamePlaying && !throws(stage.Get<MG_KnivesOut>()))
                Host.Step();
            // The steps above may have ended the round, so this is checked again before the tap.
            if (stage.Finished.Count == 0 && stage.Game.GamePlaying)
                stage.Tap(stage.Game.Node);
        }
        return stage.Finished[0];
    }

    [Fact]
    public void A_clash_takes_both_knives_and_stops_the_wheel_for_a_second()
    {
        using var stage = new Stage(Host, Key);
        var game = stage.Get<MG_KnivesOut>();
        Throw(_ => true);
        Assert.True(game.Knives[0].Sticks);
        // Waits for an occupied spot to force the clash.
        Throw(now => !now.IsFree());
        Assert.False(game.Knives[0].Sticks || game.Knives[1].Sticks);
        var angle = game.WheelAngle;
        Host.StepFor(0.8);
        Assert.Equal(angle, game.WheelAngle);
        // Now 1.1 seconds have passed since the angle was read, so the stop is over.
        Host.StepFor(0.3);
        Assert.NotEqual(angle, game.WheelAngle);

        // The fallen knives have left free space.
        stage.WaitForTurn();
        Throw(_ => true);
        Assert.True(game.Knives[2].Sticks);

        void Throw(Func<MG_KnivesOut, bool> when)
        {
            Assert.True(Host.StepUntil(() => game.GamePlaying && when(game), 6));
            stage.Tap(game.Node);
            Host.StepFor(0.15);
        }
    }

    [Fact]
    public void A_knife_in_flight_falls_when_the_time_is_up()
    {
        using var stage = new Stage(Host, Key, """{"timer": 1, "questions": 2}""");
        var game = stage.Get<MG_KnivesOut>();
        // Throws with under 0.05 seconds left, so that time runs out before the knife lands.
        Assert.True(Host.StepUntil(() => game.TimeRemaining < 0.05, 2));
        stage.Tap(game.Node);
        Host.StepFor(0.5);
        Assert.True(game.Knives[0].thrown);
        Assert.False(game.Knives[0].Sticks);
        Assert.Equal(0, game.ScoreEarned);
    }

    [Theory]
    [InlineData("""{"period": 0, "timer": -3, "questions": -1, "wheelInfo": {"key": "no such thing"}, "projectileInfo": null}""")]
    [InlineData("""{"period": -1e30, "questions": 100000, "backgroundInfo": {"key": "no such thing"}}""")]
    public void Hostile_options_can_be_played(string config)
    {
        using var stage = new Stage(Host, Key, config);
        stage.Tap(stage.Game.Node);
        Host.StepFor(0.3);
        // Even with these options, a single throw must score within 0.3 seconds.
        Assert.True(stage.Game.ScoreEarned > 0);
    }
}
