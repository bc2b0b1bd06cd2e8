using System.Diagnostics;
using System.Text;
using System.Text.Json.Nodes;
using Microsoft.Data.Sqlite;
using Nakama;

namespace Velmora.Play;

/// <summary>A game server for several players, and what they did before a play begins.</summary>
internal sealed class Host : IDisposable
{
    private const int Rounds = 4,
        Xp = 130;

    private readonly string _database;
    private readonly Process _program;
    private readonly Uri _address;
    private readonly string _key;

    public Host(string folder, string program)
    {
        _program = Process.Start(new ProcessStartInfo(program, ["--port", "0", "--data", folder]) { RedirectStandardOutput = true })!;
        // "Listening on http://127.0.0.1:40123/, data in ..."
        _address = new(_program.StandardOutput.ReadLine()!.Split(' ')[2].TrimEnd(','));
        _database = Path.Combine(folder, "game.db");
        _key = File.ReadAllText(Path.Combine(folder, "server.key")).Trim();
    }

    /// <summary>Leads a game here.</summary>
    public Dictionary<string, string> Settings =>
        new()
        {
            ["VELMORA_useCustomClientSettings"] = "true",
            ["VELMORA_customClientSettings"] = new JsonObject
            {
                ["scheme"] = _address.Scheme,
                ["hostAddress"] = _address.Host,
                ["port"] = _address.Port,
                ["serverKey"] = _key,
            }.ToJsonString(),
        };

    /// <summary>Somebody who has played since yesterday and knows the whole fair, on a device of that name.</summary>
    /// <param name="xp">From 180 on the Game Lab is open.</param>
    public Guest Invite(string name, int xp = Xp)
    {
        var guest = Guest.Arrive(new Client(_address, _key), name, Rounds).Result;
        using var database = new SqliteConnection($"Data Source={_database};Pooling=False");
        database.Open();
        using var command = database.CreateCommand();
        // The reward of the day has been taken, and nobody is taught these games again.
        command.CommandText = $"""
            UPDATE player SET xp = {xp}, created = created - 86400000 WHERE id = '{guest.Id}';
            INSERT OR REPLACE INTO login_calendar (player, claimed, last) VALUES ('{guest.Id}', 1, unixepoch() / 86400);
            INSERT INTO player_game (player, game, tutorial_seen) SELECT '{guest.Id}', column1, 1 FROM (VALUES ('reflex'), ('counting'))
                WHERE true ON CONFLICT DO UPDATE SET tutorial_seen = 1;
            """;
        command.ExecuteNonQuery();
        return guest;
    }

    public void Dispose()
    {
        if (!_program.HasExited)
            _program.Kill();
        _program.WaitForExit();
        _program.Dispose();
    }
}

internal sealed class Guest(IClient client, ISession session)
{
    public string Id => session.UserId;

    /// <summary>As the game names devices.</summary>
    public static string DeviceOf(string name) => Convert.ToHexStringLower(Encoding.UTF8.GetBytes(name)).PadRight(32, '0');

    public static async Task<Guest> Arrive(IClient client, string name, int rounds)
    {
        var guest = new Guest(client, await client.AuthenticateDeviceAsync(DeviceOf(name)));
        await guest.Ask("FTUERequest", new() { ["step"] = "AcceptTOSVersion" });
        await guest.Ask("ChangeUserDetailsRequest", new() { ["displayName"] = name });
        for (var i = 0; i < rounds; i++)
        {
            await guest.Ask(
                "SubmitPracticeEntry",
                new()
                {
                    ["minigameKey"] = "reflex",
                    ["msTaken"] = 100 + i,
                    ["roundId"] = Guid.NewGuid().ToString(),
                }
            );
        }
        return guest;
    }

    public async Task<JsonNode> Ask(string function, JsonObject request)
    {
        var reply = await client.RpcAsync(session, function, request.ToJsonString());
        return JsonNode.Parse(reply.Payload)!;
    }

    /// <summary>The two have a duel, and may write to each other.</summary>
    /// <param name="game">The first game, which this player has played; none leaves it to be picked.</param>
    public void Duel(Guest other, string? game = null)
    {
        var begun = Duel("CreateRelationship", new() { ["opponentId"] = other.Id, ["placementId"] = "ChatPlay" });
        var duel = (string)begun["relationships"]![0]!["relationshipId"]!;
        other.Duel("AcceptRelationship", new() { ["relationshipId"] = duel });
        if (game == null)
            return;
        var picked = Duel(
            "PickGame",
            new()
            {
                ["relationshipId"] = duel,
                ["minigame"] = game,
                ["minigameGameType"] = "Stock",
            }
        );
        Duel("SubmitScore", new() { ["pingPongGameId"] = (string)picked["pingPongGames"]![0]!["pingPongGameId"]!, ["score"] = 900 });
    }

    private JsonNode Duel(string action, JsonObject parameters) =>
        Ask("PingPongRequest", new() { ["action"] = action, ["params"] = parameters }).Result["scriptData"]!;
}
