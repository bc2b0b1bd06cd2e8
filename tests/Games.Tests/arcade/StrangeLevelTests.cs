/*
 * Plays generated levels of five games and checks that each round begins, stays within limits on
 * allocated memory and nodes, and is reported exactly once. Play creates a new host and stage for
 * each seed, picks a careful, a hammering or an idle player by the seed, and steps until the round
 * is finished or the time is over. A round that is still open is then left with the back button.
 * At the end the collected log must not contain failures other than those of reading JSON.
 */
using System.Numerics;

namespace Games.Tests;

/// <summary>
/// Whatever a level of another player contains, its round begins, continues and can be left, and the window never freezes.
/// </summary>
public sealed class StrangeLevelTests(ITestOutputHelper output)
{
    /// <summary>
    /// Measured on the host's clock, not in real time.
    /// </summary>
    private const double Longest = 180;

    /// <summary>Allocated bytes measure the work in a frame, even on a busy machine.</summary>
    private const long MaxInFrame = 100_000_000,
        MaxToBegin = 1_000_000_000;

    private const int MaxNewNodes = 3000;

    /// <summary>
    /// The default of 3 covers each way of playing once, because the player follows from seed % 3.
    /// </summary>
    private static readonly int Levels = int.Parse(Environment.GetEnvironmentVariable("VELMORA_LEVELS") ?? "3");

    [Theory]
    [InlineData("racing")]
    [InlineData("skiing")]
    [InlineData("rererazov")]
    [InlineData("brickbreaker")]
    [InlineData("bubbleshooter")]
    public void Any_level_can_be_played_and_left(string game)
    {
        for (var seed = 0; seed < Levels; seed++)
        {
            output.WriteLine($"Level {seed}");
            Play(game, seed);
        }
    }

    private static void Play(string game, int seed)
    {
        using var app = new AppHost { FrameRate = 30 };
        using (new Scope(null, DevSceneInstaller.InstallBindings)) { }
        // Built before the first measurement, so its own allocations do not count for the game.
        var level = new StrangeLevel(game, seed).Json;
        using var log = new LogLines();
        var before = GC.GetTotalAllocatedBytes();
        using var stage = new Stage(app, game, level);
        Assert.InRange(GC.GetTotalAllocatedBytes() - before, 0, MaxToBegin);

        var play = (seed % 3) switch
        {
            0 => Careful(app, stage.Game),
            1 => Hammering(app, new Random(seed)),
            _ => () => { },
        };
        // Counted once the round has begun, so only nodes added while playing use up the
        // allowance.
        var (nodes, end) = (Count(stage.Game.Node), app.Clock.RawTime + Longest);
        while (stage.Finished.Count == 0 && app.Clock.RawTime < end)
        {
            before = GC.GetAllocatedBytesForCurrentThread();
            // A visible Continue button goes first; the player would otherwise act on a game that
            // waits for it.
            if (stage.Game.Node.FindChildren<RaisedButton>().Find(slab => slab is { Text: "Continue", Node.OnInTree: true }) is { } goOn)
                stage.Tap(goOn.Node);
            else
                play();
            // The hammering player has already made two steps in play(), so for it the limit
            // covers three frames.
            app.Step();
            Assert.InRange(GC.GetAllocatedBytesForCurrentThread() - before, 0, MaxInFrame);
        }
        Assert.InRange(Count(stage.Game.Node), 0, nodes + MaxNewNodes);
        // An idle or unlucky player may not reach an end, so leaving must also produce a result.
        if (stage.Finished.Count == 0)
            stage.Tap(stage.Host.View.BackButton.Node);
        Assert.Single(stage.Finished);
        // A failed step may be the one that the player waits for.
        Assert.DoesNotContain(
            log.Errors,
            line => line.Contains(" failed") && !line.StartsWith("Json read") || line.Contains("could not go on")
        );
    }

    private static Action Careful(AppHost app, IMiniGameController game) =>
        game switch
        {
            MG_CarRacing race => new RacePlayer(app, race).Play,
            MG_DownhillSkiing slope => new SkiPlayer(app, slope).Play,
            MG_RereRazov sea => new SquidPlayer(app, sea).Play,
            MG_brickBreaker bricks => new BrickPlayer(app, bricks).Play,
            MG_BubbleShooter bubbles => new BubblePlayer(app, bubbles).Play,
            _ => throw new ArgumentException(game.MgKey),
        };

    /// <summary>
    /// Drags between two random points. The release has no step of its own and relies on the one
    /// that the caller makes next.
    /// </summary>
    private static Action Hammering(AppHost app, Random random) =>
        () =>
        {
            Vector2 from = new(random.Next(750), random.Next(300, 1400)),
                to = new(random.Next(750), random.Next(300, 1400));
            app.Pointers.PressAt(0, from);
            app.Step();
            app.Pointers.MoveTo(0, to);
            app.Step();
            app.Pointers.ReleaseAt(0, to);
        };

    private static int Count(Node node) => 1 + node.Children.Sum(Count);
}
