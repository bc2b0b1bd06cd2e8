using System.Text.Json;
using System.Text.Json.Nodes;
using Microsoft.Data.Sqlite;

namespace Velmora.Server;

/// <summary>Profiles that are made together: hundreds of them take as many statements as one.</summary>
internal sealed class ProfileList
{
    private readonly Database _database;
    private readonly Dictionary<string, JsonObject> _byPlayer;
    private readonly string _players;

    /// <param name="profiles">They say whose they are, and nothing twice.</param>
    public ProfileList(Database database, List<JsonObject> profiles)
    {
        (_database, Profiles) = (database, profiles);
        _byPlayer = profiles.ToDictionary(profile => profile.Text("id")!);
        _players = JsonSerializer.Serialize(_byPlayer.Keys);
    }

    public List<JsonObject> Profiles { get; }

    /// <param name="sql">Asks for the players of the JSON list ?1. Each row begins with the id of one.</param>
    /// <param name="add">Adds a row to the profile of its player.</param>
    /// <param name="values">The parameters from ?2 on.</param>
    public void Add(string sql, Action<JsonObject, SqliteDataReader> add, params ReadOnlySpan<object?> values) =>
        _database.Each(sql, row => add(_byPlayer[row.GetString(0)], row), [_players, .. values]);
}
