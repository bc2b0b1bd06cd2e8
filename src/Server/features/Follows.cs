using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>Whom each player follows, the latest first.</summary>
[Service]
[DatabaseStep("follow", """
    CREATE TABLE follow (
        player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, followed TEXT NOT NULL REFERENCES player ON DELETE CASCADE,
        since INTEGER NOT NULL, PRIMARY KEY (player, followed)
    ) WITHOUT ROWID;
    """, After = "player")]
internal sealed class Follows : ICalls, IAccountSection
{
    private const int Most = 1000;

    public void AddTo(Functions functions)
    {
        functions.Add("UpdateFavoritePlayers", "add", call => Each(call, id => Add(call, id)));
        functions.Add("UpdateFavoritePlayers", "remove", call => Each(call, id =>
            call.Database.Execute("DELETE FROM follow WHERE player = ?1 AND followed = ?2", call.Player, id)));
    }

    public void AddToAccount(Call call, JsonObject data, JsonObject config) =>
        data["favoritePlayers"] = call.Database.All("SELECT followed FROM follow WHERE player = ?1 ORDER BY since DESC",
            r => r.GetString(0), call.Player).ToJson().ToJsonString();

    private static JsonObject Each(Call call, Action<string> change)
    {
        if (call.Request["playerIds"] is not JsonArray { Count: > 0 and <= Most } ids)
            throw new Refusal("No player is named.");
        foreach (var id in ids) change(id?.ToString() ?? "");
        return Reply.Done;
    }

    private static void Add(Call call, string id)
    {
        if (id == call.Player || call.Database.Number("SELECT count(*) FROM player WHERE id = ?1", id) == 0)
            throw new Refusal("There is no such player.");
        if (call.Database.Number("SELECT count(*) FROM follow WHERE player = ?1", call.Player) >= Most)
            throw new Refusal("You follow as many players as one can.");
        call.Database.Execute("INSERT OR IGNORE INTO follow VALUES (?1, ?2, ?3)", call.Player, id, call.Now.ToUnixTimeMilliseconds());
    }
}
