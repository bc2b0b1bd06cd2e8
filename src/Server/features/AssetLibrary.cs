/*
 * Keeps a player's library in one table that holds two kinds of rows: pictures, whose id is their
 * file name, and collections, which have a generated id, a name and a JSON list of file names.
 * Pictures have to be added before a collection can name them, because Members checks the list
 * against the stored picture rows. Create and Remove also tell Images when a picture is taken up
 * or given up. Create and Remove can be repeated by a client that retries, and Create and Update
 * answer with the row as stored.
 */
using System.Text.Json.Nodes;
using System.Text.RegularExpressions;
using Microsoft.Data.Sqlite;

namespace Velmora.Server;

/// <summary>A player's pictures for the games they make, and named collections of these pictures.</summary>
[Service]
[DatabaseStep(
    "library asset",
    """
        CREATE TABLE library_asset (
            -- Keeps the order.
            number INTEGER PRIMARY KEY,
            player TEXT NOT NULL REFERENCES player ON DELETE CASCADE,
            -- A picture's id is its file name.
            id TEXT NOT NULL,
            kind TEXT NOT NULL, name TEXT,
            -- The pictures of a collection, as JSON.
            files TEXT,
            created INTEGER NOT NULL,
            UNIQUE (player, id)
        );
        """
)]
internal sealed partial class AssetLibrary(Images images) : ICalls
{
    /// <summary>
    /// Entry reads these columns by position, so a change of their order must be made there too.
    /// The SQL below also spells out the two kinds as literals.
    /// </summary>
    private const string Image = "Image",
        Collection = "ImageCollection",
        Columns = "id, kind, name, files, created";
    private const int MaxEntries = 500,
        MaxInCollection = 200,
        MaxName = 100;

    /// <summary>
    /// Ends in \z because $ would also accept a line break after the name. Dots and slashes do not
    /// match, so a name cannot lead into another folder.
    /// </summary>
    [GeneratedRegex(@"^[0-9A-Za-z_-]{1,64}\z")]
    private static partial Regex FileName { get; }

    public void AddTo(Functions functions)
    {
        functions.Add("AssetLibraryRequest", "List", List);
        functions.Add("AssetLibraryRequest", "Create", Create);
        functions.Add("AssetLibraryRequest", "UpdateCollection", Update);
        functions.Add("AssetLibraryRequest", "Remove", Remove);
    }

    private static JsonObject List(Call call) =>
        Reply.Data(
            new()
            {
                ["playerAssets"] = new JsonArray([
                    .. call.Database.All($"SELECT {Columns} FROM library_asset WHERE player = ?1 ORDER BY number", Entry, call.Player),
                ]),
            }
        );

    private JsonObject Create(Call call)
    {
        // Pictures and collections count together towards the limit: with 499 entries one more is
        // accepted, with 500 none.
        if (call.Database.Number("SELECT count(*) FROM library_asset WHERE player = ?1", call.Player) >= MaxEntries)
            throw new Refusal("Your library is full. Remove something to make room.");
        var kind = call.Params.Need("assetType");
        // A picture leaves both values null; Entry does not read them for that kind.
        var (name, files) = kind == Collection ? Members(call) : default;
        // A picture's id comes from the client and is checked by OwnPicture. A collection reuses
        // the id of an identical one, so the insert below then meets the UNIQUE constraint and
        // adds nothing.
        var id = kind switch
        {
            Image => OwnPicture(call),
            Collection => FindSame(call, name, files) ?? Ids.New(),
            _ => throw new Refusal("The library does not keep this."),
        };
        // The entry is there already when the call is a retry.
        call.Database.Execute(
            "INSERT OR IGNORE INTO library_asset (player, id, kind, name, files, created) VALUES (?1, ?2, ?3, ?4, ?5, ?6)",
            call.Player,
            id,
            kind,
            name,
            files,
            call.Now.ToUnixTimeMilliseconds()
        );
        // Read back instead of built from the call, so that a retry gets the creation time of the
        // first call.
        return Stored(call, id);
    }

    private static JsonObject Update(Call call)
    {
        var id = call.Params.Need("id");
        var (name, files) = Members(call);
        // The condition on the kind keeps a picture from getting a list of files. An id that is
        // unknown, belongs to another player or names a picture changes no row and is refused
        // below.
        var changed = call.Database.Execute(
            "UPDATE library_asset SET name = ?3, files = ?4 WHERE player = ?1 AND id = ?2 AND kind = 'ImageCollection'",
            call.Player,
            id,
            name,
            files
        );
        return changed > 0 ? Stored(call, id) : throw new Refusal("You have no such collection.");
    }

    private JsonObject Remove(Call call)
    {
        // GiveUp runs only if a row was really deleted, so a repeated call does not give up the
        // same picture twice.
        var id = call.Params.Need("id");
        // The entry is gone already when the call is a retry.
        if (call.Database.Execute("DELETE FROM library_asset WHERE player = ?1 AND id = ?2", call.Player, id) > 0)
            images.GiveUp(call, id);
        return Reply.Done;
    }

    /// <summary>
    /// The order matters: the name is matched against the pattern before Images gets to see it, and
    /// Keep is not called for a name that fails.
    /// </summary>
    private string OwnPicture(Call call) =>
        call.Params.Need("fileName") is var file && FileName.IsMatch(file) && images.Keep(call, file)
            ? file
            : throw new Refusal("This is not your picture.");

    /// <summary>The name of a collection in a call, and the list of its pictures as JSON.</summary>
    private static (string? Name, string? Files) Members(Call call)
    {
        // Repeated names count once, so 201 names with one duplicate still fit the limit of 200.
        var files = call.Params.Texts("fileNames").Distinct().ToList();
        // Holds just this player's pictures, so a collection can contain neither another player's
        // files nor other collections.
        var own = call
            .Database.All("SELECT id FROM library_asset WHERE player = ?1 AND kind = 'Image'", r => r.GetString(0), call.Player)
            .ToHashSet();
        if (files.Count > MaxInCollection || !files.TrueForAll(own.Contains))
            throw new Refusal($"A collection holds up to {MaxInCollection} pictures of your library. Add them to the library first.");
        // A missing name becomes "", not null, because FindSame compares with "=", which in SQL is
        // never true for null. Longer names are cut to 100 characters, not refused.
        var name = call.Params.Text("displayName") ?? "";
        return (name[..Math.Min(name.Length, MaxName)], files.ToJson().ToJsonString());
    }

    /// <summary>The ID of a stored collection with the same content; null for a new one. A retry must not store a second one.</summary>
    private static string? FindSame(Call call, string? name, string? files) =>
        call.Database.First(
            "SELECT id FROM library_asset WHERE player = ?1 AND kind = 'ImageCollection' AND name = ?2 AND files = ?3",
            r => r.GetString(0),
            call.Player,
            name,
            files
        );

    private static JsonObject Stored(Call call, string id) =>
        Reply.Data(
            new()
            {
                ["libraryAsset"] = call.Database.First(
                    $"SELECT {Columns} FROM library_asset WHERE player = ?1 AND id = ?2",
                    Entry,
                    call.Player,
                    id
                ),
            }
        );

    /// <summary>
    /// Expects the columns in the order of Columns. Name and files are read only for collections,
    /// since they are null for pictures. No time of use is stored, so "used" repeats the creation
    /// time.
    /// </summary>
    private static JsonObject Entry(SqliteDataReader row)
    {
        var created = Reply.Time(row.GetInt64(4));
        var entry = new JsonObject { ["id"] = row.GetString(0), ["assetType"] = row.GetString(1) };
        if (row.GetString(1) == Image)
        {
            entry["fileName"] = row.GetString(0);
        }
        else
        {
            entry["fileNames"] = JsonLater.Of(row.GetFieldValue<byte[]>(3));
            entry["displayName"] = row.GetString(2);
        }
        (entry["created"], entry["used"]) = (created, created);
        return entry;
    }
}
