using Engine;

namespace Velmora.Bench;

/// <summary>Measures memory after each of ten reloads of the whole game, including the server.</summary>
internal static class ReloadBench
{
    // The client library keeps a closed connection in memory until its connect timeout has passed, in seconds.
    private const int ConnectTimeout = 30;

    private static void Say(string when) => Console.WriteLine($"{when}: {GC.GetTotalMemory(forceFullCollection: true) / 1e6:N1} MB");

    [Bench("reload", "memory after ten reloads")]
    public static void Run()
    {
        var home = Directory.CreateTempSubdirectory("velmora-bench-").FullName;
        using var host = new AppHost();
        var server = VisitBench.Serve(home);
        using (var game = new VelmoraApp(new AppFolders(home)))
        {
            for (var reload = 0; reload <= 10; reload++)
            {
                game.LoadLoader();
                host.Step();
                if (!host.StepWhileWaiting(() => App.Scenes.All<Welcome>().Count > 0 && App.Scenes.All<VelmoraLoader>().Count == 0, 20))
                    throw new TimeoutException("The first screen did not open");
                host.StepFor(3);
                Say($"{reload} reloads");
            }
            Thread.Sleep(TimeSpan.FromSeconds(ConnectTimeout + 1));
            Say("once old connections are let go");
        }
        Task.Run(server.Stop).Wait();
        Directory.Delete(home, recursive: true);
    }
}
