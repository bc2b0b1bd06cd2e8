/*
 * Times three stock races in turn, each with its own host and scope, which are disposed before the
 * next race begins.
 */
using Engine;
using Velmora.Tests;

namespace Velmora.Bench;

internal static class RaceWorld
{
    [BusyWorld]
    private static void Races()
    {
        foreach (var record in (ReadOnlySpan<string>)["racing", "racing-bridge", "racing-night"])
            Race(record);
    }

    /// <summary>A stock race at full speed, with smoke, bridges and scenery.</summary>
    private static void Race(string record)
    {
        using var host = new AppHost();
        using var scope = new Scope(null, DevSceneInstaller.InstallBindings);
        var game = WorldBench.Play<MG_CarRacing>(host, scope, "racing", StockGames.Level(record));
        var player = new RacePlayer(host, game);
        host.Input += player.Play;
        // Waits for the lap count to rise, for at most 10 seconds of frame time, then drives two
        // seconds more.
        host.StepUntil(() => game.CurrentLap > 0);
        host.Step(120);
        // Frames runs before the speed is read, hence "at the end".
        Console.WriteLine($"{record}: {WorldBench.Frames(host, 600)}, {game.Hero.Rigidbody.Velocity.Length():0} units a second at the end");
    }
}
