using System.Diagnostics;
using System.Text;
using System.Text.Json.Nodes;
using Microsoft.Data.Sqlite;
using Nakama;

namespace Velmora.Play;

/// <summary>A game server for several players. Also prepares their accounts, duels and rounds before a play begins.</summary>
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
        // The first line is "Listening on http://127.0.0.1:40123/, data in ..."
        _address = new(_program.StandardOutput.ReadLine()!.Split(' ')[2].TrimEnd(','));
        _database = Path.Combine(folder, "game.db");
        _key = File.ReadAllText(Path.Combine(folder, "server.key")).Trim();
    }

    /// <summary>Environment variables that connect a game to this server.</summary>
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

    /// <summary>
    /// Creates a player who joined yesterday and has played some rounds. Start the game with <see cref="Table.GameOf"/> and the same
    /// name.
    /// </summary>
    /// <param name="xp">Experience points. The Game Lab needs 180.</param>
    public Guest Invite(string name, int xp = Xp)
    {
        // The first answer of a server that has just started takes more than ten seconds when many plays run.
        var guest = Guest.Arrive(new Client(_address, _key) { Timeout = 60 }, name, Rounds).Result;
        using var database = new SqliteConnection($"Data Source={_database};Pooling=False");
        database.Open();
        using var command = database.CreateCommand();
        // Mark the daily reward and the tutorials of these games as done, so that they do not open.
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

    /// <summary>The id of a player's device, in the format of the game.</summary>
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

    /// <summary>Starts a duel between the two players, which also lets them send messages to each other.</summary>
    /// <param name="game">Key of the first game, in which this player has already played a round. Null to leave the choice open.</param>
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
