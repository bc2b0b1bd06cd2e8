using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>What players see of each other.</summary>
[Service]
internal sealed class Profiles(
    Levels levels,
    Sockets sockets,
    Images images,
    Rounds rounds,
    Lazy<IEnumerable<IProfileSection>> sections,
    Lazy<Goals> goals
) : ICalls
{
    private const int MostProfiles = 10;

    public void AddTo(Functions functions)
    {
        functions.Add("PlayerProfiles", List);
        functions.Add("GetPlayerForPvPID", Find);
        functions.Add("SetStringDataToMyProfile", SetText);
    }

    /// <summary>Whether there is such a player, and it is not the one who calls.</summary>
    public static bool IsAnother(Call call, string id) =>
        id != call.Player && call.Database.Number("SELECT count(*) FROM player WHERE id = ?1", id) > 0;

    /// <summary>What a list of players needs.</summary>
    public JsonObject? Record(Call of)
    {
        var profile = of.Database.First(
            "SELECT name, pvp_id, gender, country, photo_url, xp, coalesce(division, -1) FROM player WHERE id = ?1",
            r => new JsonObject
            {
                ["id"] = of.Player,
                ["displayName"] = r.Text(0),
                ["pvpId"] = r.GetString(1),
                ["gender"] = r.Text(2),
                ["country"] = r.Text(3),
                ["photoUrl"] = r.Text(4),
                ["xp"] = r.GetInt32(5),
                ["iq"] = levels.Of(r.GetInt32(5)),
                ["leaguesDivision"] = r.GetInt32(6),
            },
            of.Player
        );
        if (profile == null)
            return null;
        profile["online"] = sockets.IsOnline(of.Player) ? 1 : 0;
        profile["unlockedMinigames"] = "";
        // The client empties these lists before it reads a record, so every record carries them.
        profile["favoriteGames"] = new JsonArray();
        profile["publishedGameIds"] = new JsonArray();
        profile["achievements"] = new JsonArray();
        foreach (var section in sections.Value)
            section.AddToProfile(of, profile);
        return profile;
    }

    /// <summary>All of it, with what the player has played.</summary>
    public JsonObject? Whole(Call viewer, string player)
    {
        var profile = SeenBy(viewer, player);
        if (profile != null)
            rounds.AddStatistics(viewer.For(player), profile, viewer.Player);
        return profile;
    }

    /// <summary>The profile with what there is between the two players.</summary>
    public JsonObject? SeenBy(Call viewer, string player)
    {
        var profile = Record(viewer.For(player));
        if (profile == null)
            return null;
        profile["hasPingPongRelationship"] = Duel.Exists(viewer.Database, viewer.Player, player);
        profile["newMessageCount"] = Chats.Unread(viewer.Database, viewer.Player, player);
        Blocks.Mark(viewer, player, profile);
        return profile;
    }

    private JsonObject List(Call call) =>
        Reply.Data(
            new()
            {
                ["profiles"] = new JsonArray([
                    .. call
                        .Request.Need("playerIDs")
                        .Split(',')
                        .Distinct()
                        .Take(MostProfiles)
                        .Select(id => Whole(call, id))
                        .OfType<JsonObject>(),
                ]),
            }
        );

    private static JsonObject Find(Call call) =>
        call.Database.First("SELECT id FROM player WHERE pvp_id = ?1", r => r.GetString(0), call.Request.Need("pvpId").Trim()) is { } id
            ? Reply.Data(new() { ["playerId"] = id })
            : Reply.Data([]);

    /// <summary>Players may write these texts of their profile and no others.</summary>
    private JsonObject SetText(Call call)
    {
        var value = call.Request.Text("value") ?? "";
        var (column, fits) = call.Request.Text("key") switch
        {
            "country" => ("country", Country.IsCode(value)),
            "photoUrl" => ("photo_url", value.Length <= 1000 && images.IsHosted(value)),
            "afData" => ("af_data", value.Length <= 20_000),
            _ => throw new Refusal("This cannot be changed."),
        };
        if (!fits)
            throw new Refusal("The server cannot take this value.");
        if (column == "photo_url")
            images.Replace(call, call.Database.First("SELECT photo_url FROM player WHERE id = ?1", r => r.Text(0), call.Player), by: value);
        call.Database.Execute($"UPDATE player SET {column} = ?2 WHERE id = ?1", call.Player, value);
        // The faces that the game lends are no photo of one's own.
        if (column == "photo_url" && value.Length > 0 && !value.Contains("/profileStockPhotos/"))
            goals.Value.Count(call, "Photo_Upload");
        return Reply.Done;
    }
}
