/*
 * Times skiing on three stock slopes and on one generated slope crowded with animals; all four go
 * through Ski, which takes the level as JSON.
 */
using Engine;
using Velmora.Tests;

namespace Velmora.Bench;

internal static class SkiWorld
{
    [BusyWorld]
    private static void Slopes()
    {
        foreach (var record in (ReadOnlySpan<string>)["skiing", "skiing-forest", "skiing-yeti"])
            Ski(record, StockGames.Level(record));
        Ski("5,000 animals", Herd());
    }

    /// <summary>A very long slope with many moving items, as a player could build it.</summary>
    private static string Herd()
    {
        // The pair repeated 30 times gives 60 turn values.
        var config = SkiLevel.Read("trees = none\nturns = " + string.Join(' ', Enumerable.Repeat("-900 900", 30)));
        // Animals are spread over seven columns from x = -1500 to 1500, each 18 further along than
        // the one before: number 8 is at (-1000, -4144), the last at y = -93982.
        config.levelAssets.AddRange(
            Enumerable
                .Range(0, 5000)
                .Select(i => new ConfigurableMinigameAssetInfo
                {
                    key = "DHSkiing_Slider_Penguin",
                    configJson = Json.Write(
                        new DownhillSkiingTrackItem.SkiingItemConfig { localPosition = new(i % 7 * 500 - 1500, -4000 - i * 18) }
                    ),
                })
        );
        return Json.Write(config);
    }

    /// <summary>A stock slope at full speed, with trees and all kinds of moving items.</summary>
    private static void Ski(string name, string level)
    {
        using var host = new AppHost();
        using var scope = new Scope(null, DevSceneInstaller.InstallBindings);
        var game = WorldBench.Play<MG_DownhillSkiing>(host, scope, "skiing", level);
        var player = new SkiPlayer(host, game);
        host.Input += player.Play;
        // Measuring starts at top speed, or after 10 seconds of frame time if that is not reached.
        host.StepUntil(() => game.Hero.IsAtTopSpeed);
        host.Step(60);
        // The counts are read after the measured frames, so the flags include those passed
        // meanwhile.
        Console.WriteLine($"{name}: {WorldBench.Frames(host, 600)}, {game.Obstacles.Count} things, {game.CheckpointsPassed} flags");
    }
}
