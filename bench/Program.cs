if (args is ["server"]) { await Velmora.Bench.ServerBench.Run(); }
