using System.Security.Cryptography;
using System.Text.RegularExpressions;
using Microsoft.AspNetCore.Http.Extensions;
using Microsoft.AspNetCore.Http.Features;
using Microsoft.AspNetCore.WebUtilities;

namespace Velmora.Server;

/// <summary>
/// The pictures that players upload: faces, pictures for their games, and previews of their levels. Each is a file with a random name that
/// belongs to its player.
/// </summary>
[Service]
[DatabaseStep(
    "picture",
    """
        -- The name is that of the file.
        CREATE TABLE picture (
            name TEXT PRIMARY KEY, player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, bytes INTEGER NOT NULL,
            -- Since when nothing uses it, in Unix milliseconds; null while it is used.
            removed INTEGER
        ) WITHOUT ROWID;
        CREATE INDEX picture_player ON picture (player);
        """
)]
internal sealed partial class Images(ServerOptions options, Database database, Thumbnails thumbnails, TimeProvider clock)
{
    public const string UploadPath = "/v1_1/zingwell/upload",
        DownloadPath = "/zingwell/image/upload/";

    /// <summary>Maximum width and height in pixels.</summary>
    public const int MaxSide = 2048;

    /// <summary>Maximum bytes of an upload, of a profile photo, and of all pictures of a player.</summary>
    private const int MaxPicture = 6 * 1024 * 1024,
        MaxPhoto = 2 * 1024 * 1024,
        RoomPerPlayer = 50 * 1024 * 1024;

    /// <summary>Bytes that the smallest picture counts, so that a player has at most 2,500.</summary>
    private const int MinCounted = 20 * 1024;

    /// <summary>The ending of a file that is still being uploaded.</summary>
    private const string Part = ".part";

    /// <summary>Time after which an unused upload may be deleted: the client probably never got the reply and uploaded it again.</summary>
    private static readonly TimeSpan Unused = TimeSpan.FromDays(1);

    private readonly string _folder = Path.Combine(options.DataFolder, "images");
    private readonly Uri _host = new(options.ImageHost);

    /// <summary>The name in a picture's address, as in "…/upload/w_256/v1/PlayerContent/NAME.png".</summary>
    [GeneratedRegex("/([0-9a-f]{32})(\\.[^/]*)?$")]
    private static partial Regex Name { get; }

    /// <summary>Names of pictures within a level. The digits of an escaped letter may come right before a name.</summary>
    [GeneratedRegex("[0-9a-f]{32}(?![0-9a-f])")]
    private static partial Regex NameInLevel { get; }

    /// <summary>Makes the folder, and deletes uploads that a killed server left unfinished.</summary>
    public void Sweep()
    {
        PrivateFiles.CreateFolder(_folder);
        // Another server on the same folder may be receiving one.
        var old = DateTime.UtcNow.AddMinutes(-1);
        foreach (var file in new DirectoryInfo(_folder).EnumerateFiles($"*{Part}*").Where(file => file.LastWriteTimeUtc < old))
            file.Delete();
    }

    // ---- upload

    /// <summary>Stores the picture in an upload form.</summary>
    /// <returns>The reply, with the picture's address.</returns>
    public async Task<object> Take(HttpContext context, Session session)
    {
        if (!options.HasRoomFor(MaxPicture))
            throw ProtocolError.TooMany("The server has no room for pictures now. Please try again later.");
        context.Features.Get<IHttpMaxRequestBodySizeFeature>()!.MaxRequestBodySize = MaxPicture;
        var name = Convert.ToHexStringLower(RandomNumberGenerator.GetBytes(16));
        var part = FileOf(name) + Part;
        try
        {
            await Receive(context, part);
            var picture = await File.ReadAllBytesAsync(part);
            var kind = KindOf(picture);
            await Add(session, name, Math.Max(picture.Length, MinCounted));
            File.Move(part, FileOf(name));
            var version = clock.GetUtcNow().ToUnixTimeSeconds();
            return new
            {
                url = $"{options.ImageHost.TrimEnd('/')}{DownloadPath}v{version}/PlayerContent/{name}.{kind}",
                version,
                public_id = "PlayerContent/" + name,
            };
        }
        catch
        {
            File.Delete(part);
            throw;
        }
    }

    /// <summary>Writes the form's file to the disk as it arrives.</summary>
    private static async Task Receive(HttpContext context, string path)
    {
        if (context.Request.GetMultipartBoundary() is not { Length: > 0 } boundary)
            throw new ProtocolError(400, 3, "The upload is not a form");
        try
        {
            var form = new MultipartReader(boundary, context.Request.Body);
            while (await form.ReadNextSectionAsync(context.RequestAborted) is { } section)
            {
                if (section.AsFileSection()?.Name != "file")
                    continue;
                await using var file = PrivateFiles.Create(path);
                await section.Body.CopyToAsync(file, context.RequestAborted);
                file.Flush(flushToDisk: true);
                return;
            }
        }
        catch (InvalidDataException)
        {
            throw new ProtocolError(400, 3, "The form cannot be read");
        }
        throw new ProtocolError(400, 3, "The form holds no file");
    }

    private static string KindOf(byte[] picture)
    {
        if (PictureHead.Read(picture) is not { Width: > 0, Height: > 0 } head)
            throw new ProtocolError(400, 3, "The file is not a PNG or JPEG picture");
        return Math.Max(head.Width, head.Height) <= MaxSide
            ? head.Kind
            : throw new ProtocolError(400, 3, $"A picture may be up to {MaxSide} pixels wide and high");
    }

    // ---- room

    /// <summary>Adds a new picture. When the player has no room left, pictures that the player has removed are deleted.</summary>
    private async Task Add(Session session, string name, int bytes)
    {
        var player = session.Player;
        List<string> deleted = [];
        // Found out only when there is no room left, because it reads all levels of the player.
        HashSet<string>? shown = null;
        while (!await database.Transaction(TryAdd))
            shown = await FindShown(player);
        deleted.ForEach(DeleteFile);

        bool TryAdd()
        {
            if (!Sessions.IsOpen(database, session, clock.GetUtcNow()))
                throw ProtocolError.SessionEnded;
            var missing = database.Number("SELECT sum(bytes) FROM picture WHERE player = ?1", player) + bytes - RoomPerPlayer;
            if (missing > 0)
            {
                if (shown == null)
                    return false;
                deleted = MakeRoom(player, missing, shown);
            }
            database.Execute(
                "INSERT INTO picture (name, player, bytes, removed) VALUES (?1, ?2, ?3, ?4)",
                name,
                player,
                bytes,
                (clock.GetUtcNow() + Unused).ToUnixTimeMilliseconds()
            );
            return true;
        }
    }

    /// <summary>Deletes pictures that the player has removed, the longest removed first.</summary>
    /// <param name="missing">Bytes.</param>
    /// <param name="shown">Pictures that the player's games show. They stay.</param>
    private List<string> MakeRoom(string player, long missing, HashSet<string> shown)
    {
        var removed = database.All(
            "SELECT name, bytes FROM picture WHERE player = ?1 AND removed <= ?2 ORDER BY removed",
            r => (Name: r.GetString(0), Bytes: r.GetInt64(1)),
            player,
            clock.GetUtcNow().ToUnixTimeMilliseconds()
        );
        var deleted = new List<string>();
        foreach (var (name, bytes) in removed.Where(picture => !shown.Contains(picture.Name)).TakeWhile(_ => missing > 0))
        {
            database.Execute("DELETE FROM picture WHERE name = ?1", name);
            deleted.Add(name);
            missing -= bytes;
        }
        return missing <= 0
            ? deleted
            : throw new ProtocolError(
                403,
                8,
                "You have no room left for pictures. Remove some from your library, or delete a game that shows them."
            );
    }

    /// <summary>The pictures in a player's games. Each game is read in its own transaction, so that other calls run in between.</summary>
    private async Task<HashSet<string>> FindShown(string player)
    {
        var shown = new HashSet<string>();
        var games = await database.Transaction(() =>
            database.All("SELECT number FROM lab_game WHERE creator = ?1 AND state <> 'Hidden'", r => r.GetInt64(0), player)
        );
        foreach (var game in games)
        {
            const string Level = "SELECT record FROM lab_game WHERE number = ?1";
            var level = await database.Transaction(() => database.First(Level, r => r.GetString(0), game)) ?? "";
            foreach (var name in NameInLevel.EnumerateMatches(level))
                shown.Add(level.Substring(name.Index, name.Length));
        }
        return shown;
    }

    // ---- download

    /// <summary>Sends the picture at an address, in the width that the address asks for.</summary>
    public async Task Give(HttpContext context, string path)
    {
        var picture = await Open(context, path) ?? throw new ProtocolError(404, 5, "There is no such picture");
        var kind = picture.ReadByte() == PictureHead.FirstOfPng ? "image/png" : "image/jpeg";
        picture.Position = 0;
        context.Response.Headers.CacheControl = "public, max-age=31536000, immutable";
        await TypedResults.Stream(picture, kind).ExecuteAsync(context);
    }

    private async Task<FileStream?> Open(HttpContext context, string path)
    {
        if (Name.Match(path) is not { Success: true } match)
            return null;
        try
        {
            var file = await thumbnails.Find(
                FileOf(match.Groups[1].Value),
                path,
                RateLimits.Key(context.Connection.RemoteIpAddress),
                context.RequestAborted
            );
            return new(file, FileMode.Open, FileAccess.Read, FileShare.Read | FileShare.Delete);
        }
        catch (FileNotFoundException)
        {
            return null;
        }
    }

    // ---- use

    /// <summary>Whether an address leads to the picture host and nowhere else.</summary>
    private bool IsHosted(string address) =>
        Uri.TryCreate(address, UriKind.Absolute, out var uri)
        && uri.Scheme is "https" or "http"
        && uri.Authority.Equals(_host.Authority, StringComparison.OrdinalIgnoreCase)
        && uri.AbsolutePath.StartsWith(DownloadPath, StringComparison.Ordinal)
        // The client reads the picture's name from the end of the address. With these characters it could be another player's picture.
        && address.AsSpan().IndexOfAny("?#\\% \t\r\n") < 0;

    /// <summary>Whether an address can be a profile photo: hosted here and not too large.</summary>
    public bool IsPhoto(string address) =>
        IsHosted(address)
        && database.Number("SELECT sum(bytes) FROM picture WHERE name = ?1", Name.Match(address).Groups[1].Value) <= MaxPhoto;

    /// <summary>Uses a new photo in place of the old one, which is deleted unless a game shows it.</summary>
    public void Replace(Call call, string? address, string by)
    {
        var (old, next) = (Name.Match(address ?? "").Groups[1].Value, Name.Match(by).Groups[1].Value);
        if (!Keep(call, next))
            throw new Refusal("This is not your picture.");
        if (old == next)
            return;
        const string IsShown = """
            SELECT EXISTS (SELECT 1 FROM lab_game WHERE icon = ?1 AND state <> 'Hidden')
                OR EXISTS (SELECT 1 FROM lab_game WHERE preview = ?1 AND state <> 'Hidden')
            """;
        if (call.Database.Number(IsShown, old + ".png") != 0)
            GiveUp(call, old);
        else
            Delete(call, old);
    }

    /// <summary>Deletes a picture if it is the player's own.</summary>
    public void Delete(Call call, string name)
    {
        if (call.Database.Execute("DELETE FROM picture WHERE name = ?1 AND player = ?2", name, call.Player) > 0)
            call.Afterwards(() => DeleteFile(name));
    }

    /// <summary>Marks a picture as used, so that it is not deleted.</summary>
    /// <returns>False for another player's picture. Pictures at other hosts are not known here.</returns>
    public bool Keep(Call call, string name)
    {
        if (call.Database.Number("SELECT count(*) FROM picture WHERE name = ?1 AND player <> ?2", name, call.Player) > 0)
            return false;
        call.Database.Execute("UPDATE picture SET removed = NULL WHERE name = ?1", name);
        return true;
    }

    /// <summary>Marks a picture as no longer used by its player. Games still show it until its room is needed.</summary>
    public void GiveUp(Call call, string name) =>
        call.Database.Execute(
            "UPDATE picture SET removed = ?3 WHERE name = ?1 AND player = ?2",
            name,
            call.Player,
            call.Now.ToUnixTimeMilliseconds()
        );

    /// <summary>Deletes all pictures of a player who is deleted.</summary>
    public void DeleteAll(Call call)
    {
        var names = call.Database.All("DELETE FROM picture WHERE player = ?1 RETURNING name", r => r.GetString(0), call.Player);
        call.Afterwards(() => names.ForEach(DeleteFile));
    }

    private string FileOf(string name) => Path.Combine(_folder, name);

    private void DeleteFile(string name)
    {
        File.Delete(FileOf(name));
        Thumbnails.Delete(FileOf(name));
    }
}
