using System.Numerics;

namespace Games.Tests;

public sealed class ArcadeSurvivorTests(ITestOutputHelper output) : TestApp
{
    private const string Key = "arcadesurvivor";

    private Stage? _stage;

    public override void Dispose()
    {
        _stage?.Dispose();
        base.Dispose();
    }

    private MG_ArcadeSurvivor Open(string? config = null)
    {
        _stage = new Stage(Host, Key, config);
        return _stage.Get<MG_ArcadeSurvivor>();
    }

    /// <summary>What the hazards of a round drop, and where those from the edges come from.</summary>
    [SeededPuzzle(Key, "", "")]
    private static IEnumerable<string> Puzzle(ISeededRandom random, ISeededRandom forms)
    {
        var drops = new ArcadeSurvivorPowerUpManager();
        drops.SetupStreakAssist();
        for (var i = 1; i <= 260; i++)
        {
            var drop = drops.GetNextPower(random, i);
            var place = ArcadeSurvivorHazardManager.EdgePlace(new(-375, -770, 750, 1540), random);
            yield return FormattableString.Invariant($"{drop.SpawnsPickup} {drop.Power} {place.X:0} {place.Y:0}");
        }
    }

    [Fact]
    public void Measure()
    {
        for (var seed = 0; seed < 8; seed++)
        {
            using var app = new AppHost { FrameRate = 50 };
            app.Clock.SetCalendar(new(2026, 3, 1, 12, seed, 0, TimeSpan.Zero));
            using var stage = new Stage(app, Key);
            var game = stage.Get<MG_ArcadeSurvivor>();
            var player = new SurvivorPlayer(app, game);
            var begin = app.Clock.Time;
            var lives = new List<string>();
            var left = 3;
            var most = 0;
            while (game.CoreGameLoopRunning && app.Clock.Time - begin < 600)
            {
                if (seed < 6) player.Play();
                app.Step();
                most = Math.Max(most, game._hazardManager.Active.Count);
                if (game._lifeCounter.LivesRemaining != left) lives.Add($"{left = game._lifeCounter.LivesRemaining}@{app.Clock.Time - begin:0}");
            }
            output.WriteLine($"{seed}: {app.Clock.Time - begin:0} s, {game.Points}, most {most}, {string.Join(' ', lives)}");
        }
    }
}
