using System.Text.Json.Nodes;
using Velmora.Server;

namespace Server.Tests;

/// <summary>The server's own trouble is no answer: the game keeps its score and sends it again. A refusal is one.</summary>
public sealed class TroubleTests
{
    /// <summary>Gives the server's own connection trouble: a disk with no room left, a feature with a fault.</summary>
    [Service]
    internal sealed class Trouble : ICalls
    {
        public void AddTo(Functions functions)
        {
            functions.Add("Room", call =>
            {
                var pages = call.Request.Number("pages") ?? call.Database.Number("PRAGMA page_count");
                call.Database.Number($"PRAGMA max_page_count = {pages}");
                return Reply.Done;
            });
            functions.Add("Fault", JsonObject (Call _) => throw new InvalidOperationException("A fault"));
        }
    }

    [Fact]
    public async Task On_a_full_disk_no_score_is_answered_and_all_arrive_later()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        await player.OpenSocket();
        server.Clock.Ahead = TimeSpan.FromMinutes(30);
        await player.Ask("Room");

        var waiting = new List<JsonObject>();
        for (var i = 0; i < 200; i++)
        {
            // Long ids soon fill what room the last pages have.
            var round = Player.Round("reflex", i, $"{i}".PadLeft(64, 'r'));
            var failure = await Player.Failure(() => player.Ask("SubmitPracticeEntry", round));
            Assert.True(failure is 0 or 500);
            if (failure != 0)
                waiting.Add(round);
        }
        Assert.InRange(waiting.Count, 1, 199);
        await player.Ask("Room", new() { ["pages"] = 1_000_000 });
        foreach (var round in waiting)
            await player.Ask("SubmitPracticeEntry", round);

        Assert.Equal(2000, (int)(await player.Call("AccountDetailsRequest"))["currency5"]!);
    }

    [Fact]
    public async Task While_the_database_is_locked_nothing_is_answered()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        using (var other = server.OpenDatabase())
        {
            other.Run("BEGIN IMMEDIATE");
            Assert.Equal(500, await Player.Failure(() => player.Play("reflex", 100)));
            Assert.Equal(500, await Player.Failure(() => server.Join("tablet")));
            other.Run("ROLLBACK");
        }
        await player.Play("reflex", 100);
        Assert.Equal(10, (int)(await player.Call("AccountDetailsRequest"))["currency5"]!);
    }

    [Fact]
    public async Task A_fault_is_no_answer_and_leaves_the_socket_open()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        await player.OpenSocket();

        Assert.Equal(500, await Player.Failure(() => player.Call("Fault")));
        await Assert.ThrowsAnyAsync<Exception>(() => player.Socket!.RpcAsync("Fault", "{}"));

        Assert.Contains("error", (await player.Socket!.RpcAsync("ReplayMinigames", "{}")).Payload);
    }
}
