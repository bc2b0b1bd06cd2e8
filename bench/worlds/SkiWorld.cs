using Engine;
using Velmora.Tests;

namespace Velmora.Bench;

internal static class SkiWorld
{
    [BusyWorld]
    private static void Slopes()
    {
        foreach (var record in (ReadOnlySpan<string>)["skiing", "skiing-forest", "skiing-yeti"]) Ski(record);
    }

    /// <summary>A stock slope at full speed, between its woods and with everything on it that moves.</summary>
    private static void Ski(string record)
    {
        using var host = new AppHost();
        using var scope = new Scope(null, DevSceneInstaller.InstallBindings);
        var game = WorldBench.Play<MG_DownhillSkiing>(host, scope, "skiing", StockGames.Level(record));
        var player = new SkiPlayer(host, game);
        host.Input += player.Play;
        host.StepUntil(() => game.Hero.IsAtTopSpeed);
        host.Step(60);
        Console.WriteLine($"{record}: {WorldBench.Frames(host, 600)}, {game.Obstacles.Count} things, {game.CheckpointsPassed} flags");
    }
}
