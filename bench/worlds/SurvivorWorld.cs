using Engine;
using Velmora.Tests;

namespace Velmora.Bench;

internal static class SurvivorWorld
{
    /// <summary>
    /// The arcade survivor at its busiest: the maximum number of hazards and all power-ups, while the background changes.
    /// </summary>
    [BusyWorld]
    private static void Survivor()
    {
        using var host = new AppHost();
        using var scope = new Scope(null, DevSceneInstaller.InstallBindings);
        var game = WorldBench.Play<MG_ArcadeSurvivor>(host, scope, "arcadesurvivor", "{}");
        var player = new SurvivorPlayer(host, game);
        game._night.Time = 178;
        var (hazards, shots, frames) = (0, 0, 0);
        host.Input += () =>
        {
            player.Play();
            player.Storm(hazards: 50);
            (hazards, shots, frames) = (hazards + game._hazardManager.Active.Count, shots + game._bulletManager.Flying, frames + 1);
        };
        var times = WorldBench.Frames(host, 600);
        Console.WriteLine($"arcade survivor, {hazards / frames} hazards, {shots / frames} shots, sparks: {times}");
    }
}
