using System.Diagnostics;
using System.Text.Json.Nodes;
using Microsoft.Data.Sqlite;
using Nakama;

namespace Server.Tests;

/// <summary>
/// Kills a server at random moments while players save, and checks after each restart that all confirmed rounds are complete.
/// VELMORA_KILLS sets how often: 20 suit every build, a few hundred take an evening.
/// </summary>
public sealed class KillTests
{
    private const int Players = 4;

    [Fact]
    public async Task A_killed_server_keeps_all_confirmed_rounds()
    {
        var kills = int.Parse(Environment.GetEnvironmentVariable("VELMORA_KILLS") ?? "3");
        var folder = Directory.CreateTempSubdirectory("velmora-kill-").FullName;
        var confirmed = new int[Players];
        for (var kill = 0; kill <= kills; kill++)
        {
            using var server = Launch(folder, out var address);
            try
            {
                var key = await File.ReadAllTextAsync(Path.Combine(folder, "server.key"));
                var players = await Task.WhenAll(
                    Enumerable
                        .Range(0, Players)
                        .Select(async i =>
                        {
                            // A busy machine answers late.
                            var client = new Client(address, key) { GlobalRetryConfiguration = new(1, 0), Timeout = 60 };
                            return new Player(client, await client.AuthenticateDeviceAsync("phone" + i));
                        })
                );
                for (var i = 0; i < Players; i++)
                    confirmed[i] = await Check(players[i], confirmed[i]);
                if (kill < kills)
                {
                    // These players play faster than the server allows, so lift the limit.
                    using (var database = new SqliteConnection($"Data Source={Path.Combine(folder, "game.db")};Pooling=False"))
                    {
                        database.Open();
                        database.Run("UPDATE player SET created = 0; DELETE FROM round_pace");
                    }
                    var saving = players.Select((player, i) => Save(player, i, confirmed)).ToArray();
                    // On a busy machine the first rounds take their time.
                    for (var wait = 0; wait < 600 && confirmed.Contains(0); wait++)
                        await Task.Delay(100);
                    await Task.Delay(Random.Shared.Next(300));
                    server.Kill();
                    await Task.WhenAll(saving);
                }
            }
            finally
            {
                server.Kill();
                await server.WaitForExitAsync();
            }
        }
        Assert.All(confirmed, count => Assert.True(count > 0));
        Directory.Delete(folder, recursive: true);
    }

    /// <summary>Round n scores n points, so XP, best score and weekly board each show how many rounds were saved.</summary>
    private static async Task Save(Player player, int index, int[] confirmed)
    {
        try
        {
            while (true)
            {
                await player.Play("reflex", confirmed[index] + 1);
                confirmed[index]++;
            }
        }
        catch (Exception gone) when (gone is HttpRequestException or IOException or TaskCanceledException or ApiResponseException)
        {
            // The server was killed.
        }
    }

    /// <returns>The number of stored rounds: the confirmed ones, and perhaps one more whose reply was lost.</returns>
    private static async Task<int> Check(Player player, int confirmed)
    {
        var xp = (int)(await player.Call("AccountDetailsRequest"))["currency5"]!;
        var saved = xp / 10;
        Assert.InRange(saved, confirmed, confirmed + 1);
        if (saved > 0)
        {
            await player.OpenSocket();
            await player.Ask("AccountDetailsRequest");
            var info = (await player.Pushed("PlayerMinigameInfoUpdate"))["data"]!;
            Assert.Equal(saved, (int)info["allTime"]!);
            Assert.Equal(saved, (int)info["weekly"]!.AsArray().Single(entry => (string)entry!["userId"]! == player.Id)!["score"]!);
            await player.Socket!.CloseAsync();
        }
        return saved;
    }

    private static Process Launch(string folder, out Uri address)
    {
        var program = Path.Combine(AppContext.BaseDirectory, "Velmora.Server.dll");
        var server = Process.Start(
            new ProcessStartInfo("dotnet", [program, "--port", "0", "--data", folder])
            {
                RedirectStandardOutput = true,
                // Otherwise each killed server leaves diagnostic files behind.
                Environment = { ["DOTNET_EnableDiagnostics"] = "0" },
            }
        )!;
        var line = server.StandardOutput.ReadLine() ?? throw new InvalidOperationException("The server did not start.");
        address = new Uri(line.Split(' ', ',')[2]);
        return server;
    }
}
