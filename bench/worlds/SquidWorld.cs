/*
 * Generates a dense swimming course, lets a simulated player swim it, and times the frames from
 * shortly after the start.
 */
using Engine;
using Velmora.Tests;

namespace Velmora.Bench;

internal static class SquidWorld
{
    /// <summary>A course with as many moving walls and plants as can still be passed.</summary>
    [BusyWorld]
    private static void Squid()
    {
        using var host = new AppHost();
        using var scope = new Scope(null, DevSceneInstaller.InstallBindings);
        // Each of the 40 steps adds three things: a gap at x = 400, then a puffer and a pearl at
        // 600, and so on up to 16200, before the end at 17000.
        var things = Enumerable
            .Range(1, 40)
            .Select(i => i * 400)
            .Select(x => $"Rings_Gap {x} 0 420 moves\nPuffer {x + 200} 360 200\nItem_Pearl {x + 200} -20 100");
        var level = SquidLevel.Read("weight = Medium\nplants = 5\nend = 17000\n" + string.Join('\n', things));
        var game = WorldBench.Play<MG_RereRazov>(host, scope, "rererazov", Json.Write(level));
        host.Input += new SquidPlayer(host, game).Play;
        // Measured before the text is built, or the sections swum would be those at the start.
        var times = WorldBench.Frames(host, 600);
        Console.WriteLine($"swimming squid, {level.LevelAssets.Count} things, {game.LastCheckpoint} sections swum: {times}");
    }
}
