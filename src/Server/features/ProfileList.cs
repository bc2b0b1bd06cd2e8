using System.Text.Json;
using System.Text.Json.Nodes;
using Microsoft.Data.Sqlite;

namespace Velmora.Server;

/// <summary>Profiles of several players. Each feature adds its part with one SQL statement for all of them.</summary>
internal sealed class ProfileList
{
    private readonly Database _database;
    private readonly Dictionary<string, JsonObject> _byPlayer;
    private readonly string _players;

    /// <param name="profiles">Each with the player's "id".</param>
    public ProfileList(Database database, List<JsonObject> profiles)
    {
        (_database, Profiles) = (database, profiles);
        _byPlayer = profiles.ToDictionary(profile => profile.Text("id")!);
        _players = JsonSerializer.Serialize(_byPlayer.Keys);
    }

    public List<JsonObject> Profiles { get; }

    /// <param name="sql">Reads rows for the players in the JSON list ?1. The first column is the player's id.</param>
    /// <param name="add">Adds a row to the player's profile.</param>
    /// <param name="values">Parameters from ?2 on.</param>
    public void Add(string sql, Action<JsonObject, SqliteDataReader> add, params ReadOnlySpan<object?> values) =>
        _database.Each(sql, row => add(_byPlayer[row.GetString(0)], row), [_players, .. values]);
}
