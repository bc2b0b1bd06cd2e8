/*
 * Handles the calls with which players list, create, copy, save, publish and remove their own
 * games, kept as rows of the table lab_game. Create, Remix and Duplicate build a record and share
 * Add, which inserts the row and then checks the player's room. Save, Publish and Remove move a
 * row between its states, and Stored reads the written row back as the reply. Removing only marks
 * a row as hidden; Insert clears out old ones later. Each UPDATE here must raise the column
 * modified, because Save compares it with the time the app sends to notice a copy that is out of
 * date.
 */
using System.Security.Cryptography;
using System.Text;
using System.Text.Json;
using System.Text.Json.Nodes;
using System.Text.RegularExpressions;

namespace Velmora.Server;

/// <summary>
/// Lets players make games, publish them and remix those of others. The record "gamelab" lists the kinds of games. <see cref="LabGames"/> stores
/// the games and decides who may read them.
/// </summary>
[Service]
internal sealed partial class GameLab(Records records, Catalogue catalogue, Images images, Goals goals, Duels duels, Levels levels)
    : ICalls,
        IProfileSection
{
    /// <summary>
    /// MaxGames leaves out removed games, and MaxPublishedInDay counts first publications only. A
    /// save id longer than MaxIdLength is treated as if the app had sent none.
    /// </summary>
    private const int MaxGames = 200,
        MaxInProfile = 60,
        MaxPublishedInDay = 10,
        MaxHistory = 50,
        MaxIdLength = 64;

    /// <summary>Maximum letters of each list stored with a level, such as its presets. The client reads them in one frame for a remix.</summary>
    private const int MaxLengthBeside = 150_000;

    /// <summary>Bytes of all games of a player.</summary>
    private const int RoomPerPlayer = 24_000_000;

    /// <summary>A new game that was never saved is deleted after this time, and so is a game that its maker has removed.</summary>
    private static readonly TimeSpan KeepUnsaved = TimeSpan.FromDays(1),
        KeepRemoved = TimeSpan.FromDays(30);

    /// <summary>Names of the kinds of games that players can make, by the key of the stock game.</summary>
    private readonly Dictionary<string, string> _templates = records
        .Read("gamelab")
        .AsArray()
        .OfType<JsonObject>()
        .ToDictionary(template => template.Text("assetId")!, template => template.Text("name")!);

    // The file name of a stock drawing or an uploaded picture. Paths and web addresses do not match.
    [GeneratedRegex(@"^[0-9A-Za-z_-]{1,80}\.png\z")]
    private static partial Regex Picture { get; }

    /// <summary>
    /// Six hexadecimal digits without a leading #, so "FFcc00" matches and "#FFcc00" does not.
    /// Unlike $, \z also rejects a line break at the end.
    /// </summary>
    [GeneratedRegex(@"^[0-9A-Fa-f]{6}\z")]
    private static partial Regex Color { get; }

    public void AddTo(Functions functions)
    {
        functions.Add("GameLabRequest", "List", call => Games(LabGames.Of(call.Database, call.Player, call.Params.Flag("forList"))));
        functions.Add("GameLabRequest", "Create", Create);
        functions.Add("GameLabRequest", "Save", Save);
        functions.Add("GameLabRequest", "Update", Update);
        functions.Add("GameLabRequest", "Publish", Publish);
        // Hide and Delete share Remove. The flag says which state the caller expects, so a game
        // that was published meanwhile is not deleted by mistake.
        functions.Add("GameLabRequest", "Hide", call => Remove(call, published: true));
        functions.Add("GameLabRequest", "Delete", call => Remove(call, published: false));
        functions.Add("GameLabRequest", "Remix", Remix);
        functions.Add("GameLabRequest", "Duplicate", Duplicate);
    }

    /// <summary>
    /// One query serves all requested profiles: ?1 is a JSON array of player ids, and the inner
    /// query yields the keys of each, latest first publication first. The sort and the limit sit in
    /// a subquery so that they apply before json_group_array joins the keys.
    /// </summary>
    public void AddTo(ProfileList profiles) =>
        profiles.Add(
            """
            SELECT value, (SELECT json_group_array(key) FROM (
                SELECT key FROM lab_game WHERE creator = value AND state = 'Published' ORDER BY published DESC LIMIT ?2
            )) FROM json_each(?1)
            """,
            (profile, r) => profile["publishedGameIds"] = JsonLater.Of(r.GetFieldValue<byte[]>(1)),
            MaxInProfile
        );

    // ---- new games

    private JsonObject Create(Call call)
    {
        var id = call.Params.Need("templateId");
        if (!_templates.TryGetValue(id, out var name))
            throw new Refusal("There is no such kind of game.");
        // The title ends in a number from 1000 to 99999, since the upper bound is exclusive.
        // Nothing keeps titles unique; games are told apart by their key. The level starts as an
        // empty text, which Configuration accepts as well.
        return Add(
            call,
            id,
            new()
            {
                ["title"] = $"New_{name}_{Random.Shared.Next(1000, 100_000)}",
                ["description"] = "",
                ["cellColor"] = catalogue.Shipped(id)?.Text("cellColor"),
                ["iconUrl"] = id + ".png",
                ["previewImageUrl"] = id + "Preview.png",
                ["gameConfigs"] = new JsonObject { ["Easy"] = "" },
            }
        );
    }

    private JsonObject Remix(Call call)
    {
        var key = call.Params.Need("key");
        if (catalogue.Find(key) is not { } source || source.Text("state") != LabGames.Published || !source.Flag("isRemixable"))
            throw new Refusal("This game cannot be remixed.");
        // A history that is too long loses its oldest entry after the first: the original game stays.
        var history = source.Texts("remixHistory").Append(key).ToList();
        // With 50 stored keys, appending makes 51, and removing index 1 brings the list back to
        // 50. One removal is enough while stored histories keep to the limit, and Duplicate and
        // Save only carry a history on unchanged.
        if (history.Count > MaxHistory)
            history.RemoveAt(1);
        return Copy(call, source, history, isOwn: false);
    }

    private JsonObject Duplicate(Call call)
    {
        // Own refuses a removed game or one of another player. The history is passed on without
        // the key of the source, so a duplicate does not count as a remix of it.
        var source = Own(call);
        return Copy(call, source, source.Texts("remixHistory"), isOwn: true);
    }

    /// <param name="isOwn">Whether the player made the source. Only then its presets are copied, and the marks of pictures chosen by hand.</param>
    private JsonObject Copy(Call call, JsonObject source, IEnumerable<string> history, bool isOwn)
    {
        var copy = new JsonObject { ["title"] = Title(call) ?? source.Text("title"), ["remixHistory"] = history.ToJson() };
        foreach (
            var member in (string[])
                ["description", "cellColor", "iconUrl", "previewImageUrl", "gameConfigs", "presetMapping", "assetManifest"]
        )
        {
            // A JsonNode can have only one parent, so a member must be cloned before it is put
            // into another object; assigning it directly would throw.
            copy[member] = source[member]?.DeepClone();
        }
        if (isOwn)
            copy["favoritePresetsJson"] = source["favoritePresetsJson"]?.DeepClone();
        // In a remix both marks become false, whatever the source says. In a duplicate they keep
        // the value of the source, which may be null for unknown.
        foreach (var note in new[] { "iconIsChosen", "previewIsChosen" })
            copy[note] = isOwn ? source[note]?.DeepClone() : false;
        return Add(call, source.Text("assetId")!, copy);
    }

    /// <summary>
    /// The room is measured after the insert, so that the new game is part of the sum.
    /// </summary>
    private JsonObject Add(Call call, string template, JsonObject record)
    {
        var key = Insert(call, template, record);
        CheckRoom(call);
        return Stored(call, key);
    }

    /// <summary>
    /// Adds a game in the state Modified and returns its new key. The given record is changed on
    /// the way: its two picture names move into columns of their own.
    /// </summary>
    private string Insert(Call call, string template, JsonObject record)
    {
        var now = call.Now.ToUnixTimeMilliseconds();
        // Runs before the count below, so that expired games do not use up places. A draft is
        // known as never saved by modified = created, because each UPDATE here raises modified by
        // at least 1. Games that were ever published and games in a duel are spared in both cases.
        // AND binds tighter than OR, so each state has its own time limit: one day for drafts, 30
        // days for removed games.
        call.Database.Execute(
            $"""
            DELETE FROM lab_game WHERE creator = ?1 AND published IS NULL AND NOT {LabGames.IsInDuel}
                AND (state = 'Modified' AND modified = created AND created < ?2 OR state = 'Hidden' AND modified < ?3)
            """,
            call.Player,
            now - (long)KeepUnsaved.TotalMilliseconds,
            now - (long)KeepRemoved.TotalMilliseconds
        );
        // Removed games do not count. With 199 others the new game is accepted, with 200 it is
        // refused.
        if (call.Database.Number("SELECT count(*) FROM lab_game WHERE creator = ?1 AND state <> 'Hidden'", call.Player) >= MaxGames)
            throw new Refusal($"You have {MaxGames} games. Delete one to make room.");
        var key = Ids.New();
        // The order of the arguments matters: C# evaluates them from left to right, so both calls
        // of Take remove the pictures before the record is turned into text. Parameter ?4 fills
        // created and modified alike, which marks the game as not saved yet.
        call.Database.Execute(
            """
            INSERT INTO lab_game (key, creator, template, state, remixable, created, modified, icon, preview, record)
            VALUES (?1, ?2, ?3, 'Modified', 1, ?4, ?4, ?5, ?6, ?7)
            """,
            key,
            call.Player,
            template,
            now,
            Take(record, "iconUrl"),
            Take(record, "previewImageUrl"),
            record.ToJsonString(Http.Json)
        );
        return key;
    }

    /// <summary>
    /// Checks two sums against the same limit. Visible games alone may not exceed it; if only the
    /// removed ones push the total over, those are given up instead. With 20 MB visible and 5 MB
    /// removed, the player is not refused, but DeleteRemoved is called.
    /// </summary>
    private static void CheckRoom(Call call)
    {
        // The condition becomes part of the SQL text, so pass only fixed text here, never input.
        // octet_length counts bytes, where length would count characters.
        long Size(string games) =>
            call.Database.Number($"SELECT sum(octet_length(record)) FROM lab_game WHERE creator = ?1 AND {games}", call.Player);
        if (Size("state <> 'Hidden'") > RoomPerPlayer)
            throw new Refusal("You have no room left for games. Delete one to make room.");
        if (Size("TRUE") > RoomPerPlayer)
            LabGames.DeleteRemoved(call);
    }

    /// <summary>
    /// Returns null when the member is missing, and the column then becomes NULL.
    /// </summary>
    private static string? Take(JsonObject record, string member)
    {
        var text = record.Text(member);
        record.Remove(member);
        return text;
    }

    // ---- changes

    private JsonObject Save(Call call)
    {
        var key = call.Params.Need("key");
        var outdated = OutdatedCopy(call, key);
        // A copy that is out of date skips Own, because its game may be hidden or gone. In the
        // other cases Own decides, and refuses a game that is not the player's.
        var game = outdated ?? Own(call);
        var state = call.Params.Text("state");
        // A save cannot set Published or Hidden. Publish and Remove do that, with checks of their
        // own.
        if (state is not (LabGames.Modified or LabGames.Saved or LabGames.Complete))
            throw new Refusal("A game cannot be saved in this state.");
        // The kind comes from the stored game, not from the request, unless the row is gone: then
        // OutdatedCopy has checked the requested kind against the known ones.
        var level = Configuration(call, game.Text("assetId")!);
        // Likes, comments and scores belong to the level that earned them.
        if (outdated == null && level != (game["gameConfigs"] as JsonObject)?.Text("Easy") && LabGames.IsKnown(call.Database, key))
            throw new Refusal("Others know this level already, so it stays as it is. Duplicate the game to change it.");
        // The record is built anew, so what the app leaves out is not kept by itself. Title and
        // color fall back to the stored ones, while description, presets and manifest become
        // empty. The remix history is taken from the stored game alone, so an app cannot rewrite
        // it.
        var record = new JsonObject
        {
            ["title"] = Title(call) ?? game.Text("title"),
            ["description"] = Description(call),
            ["cellColor"] = call.Params.Text("cellColor") is { } color && Color.IsMatch(color) ? color : game.Text("cellColor"),
            ["gameConfigs"] = new JsonObject { ["Easy"] = level },
            ["presetMapping"] = Texts("presetMapping"),
            ["favoritePresetsJson"] =
                call.Params.Text("favoritePresetsJson") is { } presets && presets.Parsed() is JsonArray ? presets : "[]",
            ["assetManifest"] = call.Params.Texts("assetManifest").ToJson(),
            ["remixHistory"] = game["remixHistory"]?.DeepClone(),
            ["saveId"] = SaveId(call),
            ["iconIsChosen"] = Note("iconIsChosen"),
            ["previewIsChosen"] = Note("previewIsChosen"),
        };
        // The same text is measured, searched for by FindSame and stored. FindSame compares it
        // letter by letter, so the members must keep a fixed order and hold nothing that differs
        // between two tries of one save, such as the current time.
        var text = record.ToJsonString(Http.Json);
        string[] beside = ["presetMapping", "favoritePresetsJson", "assetManifest"];
        // Both limits count UTF-16 characters, not bytes. The presets are a text that holds JSON,
        // so they are measured with their quotes and escapes. None of the three parts can be null,
        // as each has an empty value to fall back on.
        if (text.Length > LevelLimits.Record || beside.Any(part => record[part]!.ToJsonString(Http.Json).Length > MaxLengthBeside))
            throw new Refusal("This game is too large. Take something away, then save it.");
        var (icon, preview) = (PictureOf("iconUrl"), PictureOf("previewImageUrl"));
        var old = key;
        // A repeated call finds the copy that the first one made, instead of adding another.
        // Otherwise an empty game is inserted, which the UPDATE below fills.
        if (outdated != null)
            key = FindSame(call, game, text) ?? Insert(call, game.Text("assetId")!, []);
        // Must stay before the UPDATE, while the row still holds the earlier level. The result is
        // handed to TellBoth once the new level is stored.
        var inDuels = LabGames.KeepForDuels(call, key);
        // Taking the larger of the clock and modified + 1 makes the time grow even if the clock
        // stands still or runs back: with 1000 stored and a clock of 990, it becomes 1001.
        // OutdatedCopy and the cleanup in Insert depend on this.
        call.Database.Execute(
            "UPDATE lab_game SET state = ?2, remixable = ?3, modified = max(?4, modified + 1), icon = ?5, preview = ?6, record = ?7 WHERE key = ?1",
            key,
            state,
            call.Params.Flag("isRemixable"),
            call.Now.ToUnixTimeMilliseconds(),
            icon,
            preview,
            text
        );
        CheckRoom(call);
        // Comes after the UPDATE, because the queries look at the pictures that rows show now. For
        // a copy that is out of date nothing is given up, since the old row was not changed.
        if (outdated == null)
            GiveUpUnused(call, game, icon, preview);
        duels.TellBoth(call, inDuels);
        // After a split the app gets both games, the new copy first, provided that the player may
        // still open the old one.
        return old != key && LabGames.IsOpenTo(call.Database, call.Player, old)
            ? Games(LabGames.Answer(call.Database, key, call.Player)!, LabGames.Answer(call.Database, old, call.Player)!)
            : Stored(call, key);

        // Older apps do not send it. The answer is then unknown.
        bool? Note(string member) => call.Params[member] is JsonValue value && value.TryGetValue(out bool chosen) ? chosen : null;

        // Keeps only the entries whose value is a text: {"a":"x","b":3} becomes {"a":"x"}. A
        // missing object gives an empty one. The values are cloned, because they still belong to
        // the request.
        JsonObject Texts(string member) =>
            new(
                (call.Params[member] as JsonObject ?? [])
                    .Where(entry => entry.Value is JsonValue value && value.TryGetValue(out string? _))
                    .Select(entry => KeyValuePair.Create(entry.Key, entry.Value?.DeepClone()))
            );

        string? PictureOf(string member)
        {
            var (picture, stored) = (call.Params.Text(member), game.Text(member));
            // A missing or empty name clears the picture. An unchanged name passes without a
            // check, except in a copy that is out of date: that one becomes a game of its own, so
            // its pictures go through Keep too.
            if (string.IsNullOrEmpty(picture) || (picture == stored && outdated == null))
                return picture;
            // Must come before the cut below: a match is sure to end in ".png", so dropping four
            // letters turns "abc.png" into "abc".
            if (!Picture.IsMatch(picture))
                throw new Refusal("This is not your picture.");
            // In a remix the picture may belong to the first maker: then the stored one stays.
            return images.Keep(call, picture[..^4]) ? picture : stored;
        }
    }

    /// <summary>
    /// Finds out whether the saved copy is older than the stored game, which was changed or deleted on another device since. Such a copy is saved as
    /// a game of its own, so that no work is lost.
    /// </summary>
    /// <returns>The record that the new game begins with; null when the copy is up to date, or the app does not send its time.</returns>
    private JsonObject? OutdatedCopy(Call call, string key)
    {
        if (call.Params.Number("modified") is not { } began)
            return null;
        var game = LabGames.Find(call.Database, key);
        // The row is gone, so the new game can only begin with its kind. For an unknown kind the
        // result is null, and Own then refuses the save.
        if (game == null)
        {
            var template = call.Params.Need("assetId");
            return _templates.ContainsKey(template) ? new() { ["assetId"] = template } : null;
        }
        // Null sends the call on to Own, which refuses it. The copy of a stranger's game is not
        // turned into a new game here.
        if (game.Text("creatorId") != call.Player)
            return null;
        // The same save id: the reply to the first call was lost.
        var isCurrent = game.Text("modified") == Reply.Time(began) || SaveId(call) is { } id && game.Text("saveId") == id;
        // A removed game counts as out of date even if the times match, so saving it makes a new
        // game and leaves the removed one hidden.
        if (isCurrent && game.Text("state") != LabGames.Hidden)
            return null;
        return game;
    }

    /// <summary>The id that the app gives a save. It stays the same until the server answers.</summary>
    private static string? SaveId(Call call) => call.Params.Text("saveId") is { Length: > 0 and <= MaxIdLength } id ? id : null;

    /// <summary>Finds the game that a repeated call has stored already.</summary>
    private static string? FindSame(Call call, JsonObject game, string record) =>
        call.Database.First(
            "SELECT key FROM lab_game WHERE creator = ?1 AND template = ?2 AND state <> 'Hidden' AND published IS NULL AND record = ?3",
            r => r.GetString(0),
            call.Player,
            game.Text("assetId"),
            record
        );

    /// <summary>
    /// Deletes pictures that the game no longer shows, unless another game of the player or the library needs them. Pictures that others may have
    /// seen or use in remixes stay until the player needs the room.
    /// </summary>
    private void GiveUpUnused(Call call, JsonObject before, params string?[] now)
    {
        // Except works on sets: it drops names that are still shown and yields a name once if icon
        // and preview are the same. Remove passes no current names, so both pictures are looked
        // at.
        foreach (var old in new[] { before.Text("iconUrl"), before.Text("previewImageUrl") }.OfType<string>().Except(now.OfType<string>()))
        {
            // Without its ending such a name would be empty, and one of fewer than four letters
            // could not be cut at all.
            if (old.Length <= 4)
                continue;
            // The first flag asks whether the player still needs the picture, in a visible game or
            // in the library. The second asks whether others may know it, or whether any row of
            // the player, even a removed one, still names it. After Remove the hidden row itself
            // sets the second flag, so its pictures are given up and not deleted at once.
            var (isUsed, isSeen) = call.Database.First(
                """
                SELECT EXISTS (SELECT 1 FROM lab_game WHERE icon = ?1 AND state <> 'Hidden' AND creator = ?2)
                    OR EXISTS (SELECT 1 FROM lab_game WHERE preview = ?1 AND state <> 'Hidden' AND creator = ?2)
                    OR EXISTS (SELECT 1 FROM library_asset WHERE player = ?2 AND id = ?3),
                EXISTS (SELECT 1 FROM lab_game WHERE key = ?4 AND published IS NOT NULL)
                    OR EXISTS (SELECT 1 FROM lab_game WHERE icon = ?1 AND state <> 'Hidden')
                    OR EXISTS (SELECT 1 FROM lab_game WHERE preview = ?1 AND state <> 'Hidden')
                    OR EXISTS (SELECT 1 FROM lab_game WHERE creator = ?2 AND ?1 IN (icon, preview))
                """,
                r => (r.GetBoolean(0), r.GetBoolean(1)),
                old,
                call.Player,
                old[..^4],
                before.Text("key")
            );
            if (isUsed)
                continue;
            if (isSeen)
                images.GiveUp(call, old[..^4]);
            else
                images.Delete(call, old[..^4]);
        }
    }

    /// <summary>
    /// Returns the level text exactly as sent, after checking that it is a JSON object within the
    /// limits of its kind. An empty text stands for a level not begun and skips the checks. The
    /// refusals inside the try pass through, as only JsonException is caught.
    /// </summary>
    private static string Configuration(Call call, string template)
    {
        var text = (call.Params["gameConfigs"] as JsonObject)?.Text("Easy") ?? "";
        if (text.Length == 0)
            return text;
        try
        {
            using var level = JsonReading.Open(Encoding.UTF8.GetBytes(text));
            if (level.RootElement.ValueKind != JsonValueKind.Object)
                throw new Refusal("This game cannot be read.");
            // A kind may have several limits, each for another list. The path to a list is written
            // with dots, and a list of exactly the maximum length is accepted.
            foreach (var (game, list, max) in LevelLimits.All)
            {
                if (game == template && Count(level.RootElement, list.Split('.')) > max)
                    throw new Refusal($"This game holds more than {max:N0} things. Take some away, then save it.");
            }
        }
        catch (JsonException)
        {
            throw new Refusal("This game cannot be read.");
        }
        return text;
    }

    // As the client reads a level: names in any case, and repeated lists joined.
    private static int Count(JsonElement part, ReadOnlySpan<string> path)
    {
        // The path is used up one name per call, and what is left at its end counts only if it is
        // an array. For the path a.b, {"A":{"b":[1,2]},"a":{"B":[3]}} gives 2 + 1 = 3. Counting
        // only one of two repeated members would let a level exceed its limit.
        if (path.Length == 0)
            return part.ValueKind == JsonValueKind.Array ? part.GetArrayLength() : 0;
        var count = 0;
        if (part.ValueKind == JsonValueKind.Object)
        {
            foreach (var member in part.EnumerateObject())
            {
                if (member.Name.Equals(path[0], StringComparison.OrdinalIgnoreCase))
                    count += Count(member.Value, path[1..]);
            }
        }
        return count;
    }

    /// <summary>
    /// Changes title, description and the permission to remix of a published game. The level and
    /// the pictures stay as they are, whatever the call sends.
    /// </summary>
    private static JsonObject Update(Call call)
    {
        var game = Own(call);
        if (game.Text("state") != LabGames.Published)
            throw new Refusal("This game is not published.");
        var key = call.Params.Need("key");
        // json_set replaces two members inside the stored text and leaves the rest alone. A
        // missing title keeps the old one, but a missing description empties it.
        call.Database.Execute(
            "UPDATE lab_game SET remixable = ?2, modified = max(?3, modified + 1), "
                + "record = json_set(record, '$.title', ?4, '$.description', ?5) WHERE key = ?1",
            key,
            call.Params.Flag("isRemixable"),
            call.Now.ToUnixTimeMilliseconds(),
            Title(call) ?? game.Text("title"),
            Description(call)
        );
        return Stored(call, key);
    }

    private JsonObject Publish(Call call)
    {
        var key = call.Params.Need("key");
        var state = Own(call).Text("state");
        // Published is accepted too, so a repeated call succeeds.
        if (state is not (LabGames.Complete or LabGames.Published))
            throw new Refusal("Play your game to the end and save it, then publish it.");
        // Must be read before the UPDATE sets the time of publication. Level, daily limit and goal
        // matter only the first time, so a game that was published before passes without them.
        var isNew = !LabGames.WasPublished(call.Database, key);
        if (isNew)
        {
            // The check throws before the goal is counted.
            CheckMayPublish(call);
            goals.Count(call, "Games_Publish");
        }
        var now = call.Now.ToUnixTimeMilliseconds();
        // coalesce keeps the first time of publication, so publishing again neither moves the game
        // up in the profile nor uses up a place in the daily limit.
        call.Database.Execute(
            "UPDATE lab_game SET state = 'Published', remixable = ?2, modified = max(?3, modified + 1), published = coalesce(published, ?3) "
                + "WHERE key = ?1",
            key,
            call.Params.Flag("isRemixable"),
            now
        );
        return Stored(call, key);
    }

    private void CheckMayPublish(Call call)
    {
        var level = Rules.UnlockLevels["iqToUnlockGameLab"];
        if (levels.Of(call) < level)
            throw new Refusal($"Reach level {level} to publish games.");
        // The window is the last 24 hours, not a calendar day. The state is not asked for, so
        // hiding a game does not free its place. With 9 found the game may be published, with 10
        // it is refused.
        var today = call.Database.Number(
            "SELECT count(*) FROM lab_game WHERE creator = ?1 AND published BETWEEN ?2 AND ?3",
            call.Player,
            call.Now.AddDays(-1).ToUnixTimeMilliseconds(),
            call.Now.ToUnixTimeMilliseconds()
        );
        if (today >= MaxPublishedInDay)
            throw new Refusal($"{MaxPublishedInDay} new games are enough for a day. Please publish this one tomorrow.");
    }

    /// <summary>Takes a game out of all lists. Running rounds and duels go on with it.</summary>
    private JsonObject Remove(Call call, bool published)
    {
        var key = call.Params.Need("key");
        // Removed games are let through here, so that a repeated call gets its answer and not a
        // refusal.
        var game = Own(call, hiddenToo: true);
        var state = game.Text("state");
        // A retry: the reply to the first call was lost.
        if (state == LabGames.Hidden)
            return Stored(call, key);
        // Reads as (state == Published) != published. Hiding a saved game gives false != true and
        // is refused, and so is deleting a published one, with true != false.
        if (state == LabGames.Published != published)
            throw new Refusal(published ? "This game is not published." : "This game is published now. Tap \"Update\" to delete it.");
        // The row stays, and modified now holds the time of removal, from which Insert counts the
        // 30 days. The time of publication stays as well, which exempts the game from that
        // cleanup.
        call.Database.Execute(
            "UPDATE lab_game SET state = 'Hidden', modified = max(?2, modified + 1) WHERE key = ?1",
            key,
            call.Now.ToUnixTimeMilliseconds()
        );
        // Needs the state Hidden to be stored first; otherwise the game would still count as a
        // visible user of its own pictures.
        GiveUpUnused(call, game);
        return Stored(call, key);
    }

    // ---- reading

    private static JsonObject Own(Call call, bool hiddenToo = false) =>
        LabGames.Find(call.Database, call.Params.Need("key")) is { } game
        && game.Text("creatorId") == call.Player
        && (hiddenToo || game.Text("state") != LabGames.Hidden)
            ? game
            : throw new Refusal("You have no such game.");

    /// <summary>
    /// Null when the title is missing or shows nothing after it is trimmed and folded to one line.
    /// Callers then keep the title they have.
    /// </summary>
    private static string? Title(Call call) =>
        call.Params.Text("title")?.Trim() is { } typed
        && Texts.Fold(typed, 1, Limits.GameTitle.Taken) is var title
        && Texts.HasVisible(title)
            ? title
            : null;

    /// <summary>
    /// Differs from Title: a missing description gives an empty text, not null, so callers cannot
    /// tell it from one that was cleared.
    /// </summary>
    private static string Description(Call call) =>
        call.Params.Text("description")?.Trim() is { } typed
            ? Texts.Fold(typed, Texts.LinesInDescription, Limits.GameDescription.Taken)
            : "";

    /// <summary>
    /// Reads the row again, so that the reply shows what was really stored, including the new time
    /// that the app must send with its next save. The key must be of a row that exists.
    /// </summary>
    private static JsonObject Stored(Call call, string key) => Games(LabGames.Answer(call.Database, key, call.Player)!);

    private static JsonObject Games(params IEnumerable<JsonNode> games) =>
        Reply.Data(new() { ["miniGameList"] = new JsonArray([.. games]) });
}
