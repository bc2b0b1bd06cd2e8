using System.Diagnostics;
using Nakama;
using Velmora.Server;

namespace Velmora.Bench;

/// <summary>Calls per second of the game server for one client and for 200, over the real client library and loopback.</summary>
internal static class ServerBench
{
    private static readonly (string Name, string Call, string Payload)[] Calls =
    [
        ("save a score", "SubmitPracticeEntry", """{"minigameKey":"reflex","msTaken":1000}"""),
        ("read a page of a board", "MinigameRequest", """{"action":"GetLeaderboard","params":{"gameId":"reflex","entries":10}}"""),
    ];

    public static async Task Run()
    {
        var folder = Directory.CreateTempSubdirectory("velmora-bench-").FullName;
        var watch = Stopwatch.StartNew();
        var server = await GameServer.Start(new() { DataFolder = folder });
        Console.WriteLine($"server start: {watch.ElapsedMilliseconds} ms");
        var players = await Task.WhenAll(Enumerable.Range(0, 200).Select(async i =>
        {
            var client = new Client(server.Address, server.ServerKey);
            return (Client: client, Session: await client.AuthenticateDeviceAsync("device" + i));
        }));
        foreach (var (name, call, payload) in Calls)
        {
            foreach (var clients in new[] { 1, players.Length })
            {
                await Measure(TimeSpan.FromSeconds(1));
                var (count, slowest) = await Measure(TimeSpan.FromSeconds(5));
                Console.WriteLine($"{name}, {clients} clients: {count / 5:N0} calls/s, 99% within {slowest.TotalMilliseconds:N1} ms");

                async Task<(int Count, TimeSpan Slowest)> Measure(TimeSpan time)
                {
                    var start = Stopwatch.GetTimestamp();
                    var times = await Task.WhenAll(players.Take(clients).Select(async player =>
                    {
                        var own = new List<TimeSpan>();
                        while (Stopwatch.GetElapsedTime(start) < time)
                        {
                            var begin = Stopwatch.GetTimestamp();
                            await player.Client.RpcAsync(player.Session, call, payload);
                            own.Add(Stopwatch.GetElapsedTime(begin));
                        }
                        return own;
                    }));
                    var all = times.SelectMany(t => t).Order().ToArray();
                    return (all.Length, all[all.Length * 99 / 100]);
                }
            }
        }
        await server.Stop();
        Directory.Delete(folder, recursive: true);
    }
}
