/*
 * Builds a crowded brick level as text, plays it with a simulated player that keeps adding balls,
 * and times the frames.
 */
using Engine;
using Velmora.Tests;

namespace Velmora.Bench;

internal static class BrickBreakerWorld
{
    /// <summary>A brick breaker level with more items than a level may contain.</summary>
    [BusyWorld]
    private static void Bricks()
    {
        using var host = new AppHost();
        using var scope = new Scope(null, DevSceneInstaller.InstallBindings);
        // The pattern repeats every four rows, and each row is 13 letters wide.
        var rows = Enumerable
            .Range(0, 24)
            .Select(row =>
                row % 4 == 1 ? "cgAAmcgAAmcgm"
                : row % 2 == 0 ? "cgmcgmcgmcgmc"
                : "gmcgmcgmcgmcg"
            );
        var level = BrickLevel.Read("c = #FF6D63 5\ng = #FFC53D 5\nm = #3BDCC0 4\n" + string.Join('\n', rows));
        var game = WorldBench.Play<MG_brickBreaker>(host, scope, "brickbreaker", Json.Write(level));
        var player = new BrickPlayer(host, game);
        // Input is raised before the pointers are processed, so the player's presses can count in
        // the same frame.
        host.Input += () =>
        {
            player.Play();
            player.Storm(balls: 5);
        };
        host.StepUntil(() => game.ActiveBallsCount >= 5);
        // The ball count is read before Frames runs, so it describes the start of the measurement.
        Console.WriteLine(
            $"brick breaker, {level.levelAssets.Count} bricks, {game.ActiveBallsCount} balls, lasers: {WorldBench.Frames(host, 600)}"
        );
    }
}
