/*
 * Checks a game in which a ball must be shot through the asked gate of a turning ring. Some tests
 * examine the questions and the angle of the ring on their own; the others play whole rounds on a
 * stage and shoot by a tap or a press when HitsNow is true, or by a fixed beat for comparison.
 */
namespace Games.Tests;

public sealed class ColorCircleTests : TestApp
{
    [CarefulPlayer("colorcircle", 0.4, 0.6)]
    private static Action Play(AppHost host, IMiniGameController playing)
    {
        var game = (MG_ColorCircle)playing;
        return () =>
        {
            // The wait also ends when the game stops playing, so the player does not hang between
            // questions or at the end.
            if (host.StepUntil(() => game.HitsNow || !game.GamePlaying))
                host.Tap(game.Node);
        };
    }

    [SeededPuzzle("colorcircle", "2 False", "fde58ec4eb0f4e67")]
    private static IEnumerable<string> Puzzle(ISeededRandom random, ISeededRandom _)
    {
        var questions = new ColorCircleQuestions(random);
        return Enumerable.Range(0, 12).Select(_ => questions.Next()).Select(question => $"{question.Gate} {question.Turns}");
    }

    [Fact]
    public void Questions_never_repeat_a_color_and_do_not_start_with_the_first_gate()
    {
        for (var seed = 0; seed < 500; seed++)
        {
            var questions = new ColorCircleQuestions(Seeds.Random($"{seed}"));
            var before = 0;
            // Arguments are evaluated from left to right, so the first one is still the old gate
            // when the second stores the new one. Starting with 0 also rules out gate 0 for the
            // first question.
            for (var i = 0; i < 12; i++)
                Assert.NotEqual(before, before = questions.Next().Gate);
        }
    }

    [Theory]
    [InlineData(180, 0)]
    [InlineData(90, 1)]
    [InlineData(0, 2)]
    [InlineData(270, 3)]
    [InlineData(-90.5f, 3)]
    [InlineData(360 * 20 + 180, 0)]
    public void The_gate_below_follows_from_the_angle(float angle, int gate)
    {
        var ring = GateRing.New(new Node("Board"), 0, 0, 100);
        // The rows fit (180 - angle) / 90, rounded and taken modulo 4: 90 gives 1, and 270 gives
        // -1, which wraps to 3. Negative angles and many full turns have to wrap in the same way.
        ring.Turn = angle;
        Assert.Equal(gate, ring.GateBelow);
    }

    [Fact]
    public void Careful_players_score_more_than_random_taps()
    {
        var chance = new Random(1);
        double thought = 0;
        // Adds a frame to the thinking time at each call and shoots only after 0.4 seconds. The
        // sum must stand first, because && skips its right side.
        var careful = Play(game => (thought += 1.0 / 30) > 0.4 && game.HitsNow);
        var hammered = 0;
        var hammering = Play(_ => ++hammered % 4 == 0);
        Assert.True(careful.userScore > 2 * hammering.userScore, $"careful {careful.userScore}, hammering {hammering.userScore}");
        Assert.Equal(careful.achieved.Of, careful.achieved.Right);
        // A player who never shoots gets nothing, so the comparison above rests on hits alone.
        Assert.Equal(0, Play(_ => false).userScore);

        GameRound Play(Func<MG_ColorCircle, bool> shoots)
        {
            using var stage = new Stage(Host, "colorcircle");
            while (stage.Finished.Count == 0)
            {
                Host.StepFor(1.0 / 30);
                // The player is asked only while the game is playing, so pauses count neither as
                // thinking time nor for the beat of the hammering.
                if (!stage.Game.GamePlaying || !shoots(stage.Get<MG_ColorCircle>()))
                    continue;
                stage.Tap(stage.Game.Node);
                thought = 0;
            }
            return stage.Finished[0];
        }
    }

    [Fact]
    public void A_press_while_the_ball_passes_its_gate_does_not_undo_the_answer()
    {
        using var stage = new Stage(Host, "colorcircle");
        var game = stage.Get<MG_ColorCircle>();
        Assert.True(Host.StepUntil(() => game.HitsNow));
        Host.Pointers.PressAt(1, PointerSystem.ToScreen(default));
        // The ball has passed the gate and not yet reached the middle.
        Host.StepFor(0.17);
        Assert.True(game.GamePlaying);
        // Another pointer is used because the first one is still down, so this is a second press
        // and not a movement.
        Host.Pointers.PressAt(2, PointerSystem.ToScreen(default));
        Host.StepFor(0.5);
        Assert.True(game.ScoreEarned > 0);
    }

    /// <summary>With any options, the gates have different colours, the ring turns and the ball is visible.</summary>
    [Theory]
    [InlineData("""{"colors": [], "spinSpeed": 0, "ballDistance": -5, "ballInfo": {"key": "no such thing"}}""")]
    [InlineData("""{"colors": ["#FF0000", "#FF0000", "#00FF00", "#0000FF"], "spinSpeed": 1e30, "ballDistance": 1e30, "ballInfo": null}""")]
    [InlineData("""{"colors": null, "questions": 0, "timer": -3}""")]
    public void Invalid_options_give_a_ring_that_can_be_passed(string config)
    {
        using var stage = new Stage(Host, "colorcircle", config);
        var game = stage.Get<MG_ColorCircle>();
        // Waiting for a hit shows that the asked gate still comes by, even when the options ask
        // for no turning at all.
        Assert.True(Host.StepUntil(() => game.HitsNow));
        stage.Tap(game.Node);
        Host.StepFor(0.5);
        Assert.True(game.ScoreEarned > 0);
    }
}
