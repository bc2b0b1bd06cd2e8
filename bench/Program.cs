if (args is ["server"]) { await Velmora.Bench.ServerBench.Run(); }
if (args is ["games"]) Velmora.Bench.GamesBench.Run();
