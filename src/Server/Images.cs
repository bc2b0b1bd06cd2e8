using System.Security.Cryptography;
using System.Text.RegularExpressions;
using Microsoft.AspNetCore.Http.Extensions;
using Microsoft.AspNetCore.Http.Features;
using Microsoft.AspNetCore.WebUtilities;

namespace Velmora.Server;

/// <summary>
/// Keeps the pictures that players upload, where no picture host does. Names are made here at random, so nobody can change or
/// guess another player's picture; only the profile, which takes a sign-in to change, says whose it is.
/// </summary>
[Service]
[DatabaseStep(
    "picture",
    """
        -- Whose the uploaded pictures are; the files lie in a folder under the same names.
        CREATE TABLE picture (
            name TEXT PRIMARY KEY, player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, bytes INTEGER NOT NULL
        ) WITHOUT ROWID;
        CREATE INDEX picture_player ON picture (player);
        INSERT OR IGNORE INTO picture
            SELECT substr(photo_url, instr(photo_url, '/PlayerContent/') + 15, 32), id, 0 FROM player
            WHERE instr(photo_url, '/PlayerContent/') > 0 ORDER BY created;
        """,
    After = "player"
)]
[DatabaseStep(
    "removed picture",
    """
        -- When its player took it out of the library.
        ALTER TABLE picture ADD COLUMN removed INTEGER;
        """,
    After = "picture"
)]
[DatabaseStep(
    "photo looked at",
    """
        -- Photos from before their address and size were looked at: some show in place of another player's, and boards wait for others.
        UPDATE player SET photo_url = NULL WHERE photo_url GLOB '*[?#\]*' OR EXISTS (
            SELECT 1 FROM picture WHERE picture.player = player.id AND bytes > 2 * 1024 * 1024 AND instr(photo_url, name) > 0
        );
        """,
    After = "picture"
)]
internal sealed partial class Images(ServerOptions options, Database database, Thumbnails thumbnails, TimeProvider clock)
{
    public const string UploadPath = "/v1_1/zingwell/upload",
        DownloadPath = "/zingwell/image/upload/";

    /// <summary>The game shows none in more points than this on a side.</summary>
    public const int LongestSide = 2048;

    /// <summary>An upload is called so until the database knows it.</summary>
    private const string Part = ".part";

    private const int LargestPicture = 6 * 1024 * 1024;

    /// <summary>So much of a picture is read and sent at a time.</summary>
    private const int Piece = 16 * 1024;

    /// <summary>Boards and comments show dozens of faces. The game sends none of half the size.</summary>
    private const int LargestPhoto = 2 * 1024 * 1024;

    private const int MostParts = 100;

    private const int RoomPerPlayer = 50 * 1024 * 1024;

    /// <summary>Digits.</summary>
    private const int NameLength = 32;

    // Another server on the same folder may be in the middle of an upload.
    private static readonly TimeSpan Unfinished = TimeSpan.FromMinutes(1);

    /// <summary>The game uses a picture right after it was sent. One that nothing came of, as when the answer was lost, goes like a removed one.</summary>
    private static readonly TimeSpan Unused = TimeSpan.FromDays(1);

    private readonly string _folder = Path.Combine(options.DataFolder, "images");
    private readonly Uri _host = new(options.ImageHost);

    /// <summary>Bytes of the pictures that are on their way.</summary>
    private long _coming;

    // The folder and width in front of the name are for hosts that sort and scale.
    // Games know a picture by its name, whatever the ending.
    [GeneratedRegex("/([0-9a-f]{32})(\\.[^/]*)?$")]
    private static partial Regex Name { get; }

    /// <summary>
    /// Ends what a server that was killed in the middle of an upload has left. A whole picture stays even if this database does not
    /// know it: with an older one in its place, or a new one, all would be gone for good.
    /// </summary>
    public void Sweep()
    {
        // There from the first day, so that a backup finds it.
        PrivateFiles.CreateFolder(_folder);
        foreach (var file in new DirectoryInfo(_folder).EnumerateFiles($"*{Part}*"))
        {
            var name = Path.GetFileNameWithoutExtension(file.Name);
            if (database.Number("SELECT count(*) FROM picture WHERE name = ?1", name) > 0)
                Finish(name);
            else if (file.LastWriteTimeUtc < DateTime.UtcNow - Unfinished)
                file.Delete();
        }
    }

    public async Task<object> Take(HttpContext context, Session session)
    {
        // Before the picture itself is read, and again when it is there: many may come at once.
        await database.Transaction(() => MakeRoom(session, 0, []));
        // Also what is refused is sent to its end, or the player would not hear why.
        context.Features.Get<IHttpMaxRequestBodySizeFeature>()!.MaxRequestBodySize = LargestPicture;
        // What comes lies on the disk before it is a picture. Somebody with many players would fill it with uploads that never end.
        var most = (int)Math.Clamp(context.Request.ContentLength ?? LargestPicture, PrivateFiles.LeastRoom, LargestPicture);
        var name = Convert.ToHexStringLower(RandomNumberGenerator.GetBytes(16));
        PictureHead picture;
        try
        {
            // With what others are sending: it has room now, and may take it all together.
            if (!options.HasRoomFor(Interlocked.Add(ref _coming, most)))
                throw ProtocolError.TooMany("There is no room for pictures at the moment.");
            var file = await Receive(context);
            (var bytes, picture) = Store(file, name + Part);
            var counted = Math.Max(bytes, PrivateFiles.LeastRoom);
            HashSet<string>? shown = null;
            List<string>? gone;
            while ((gone = await database.Transaction(Add)) == null)
                shown = await FindShown(session.Player);
            gone.ForEach(DeleteFile);

            List<string>? Add()
            {
                if (shown == null && Left(session.Player, counted) < 0)
                    return null;
                var needless = MakeRoom(session, counted, shown ?? []);
                database.Execute(
                    "INSERT INTO picture (name, player, bytes, removed) VALUES (?1, ?2, ?3, ?4)",
                    name,
                    session.Player,
                    counted,
                    (clock.GetUtcNow() + Unused).ToUnixTimeMilliseconds()
                );
                return needless;
            }
        }
        catch
        {
            DeleteFile(name + Part);
            throw;
        }
        finally
        {
            Interlocked.Add(ref _coming, -most);
        }
        Finish(name);
        var version = clock.GetUtcNow().ToUnixTimeSeconds();
        return new
        {
            url = $"{options.ImageHost.TrimEnd('/')}{DownloadPath}v{version}/PlayerContent/{name}.{picture.Kind}",
            version,
            public_id = "PlayerContent/" + name,
        };
    }

    public async Task Give(HttpContext context, string path)
    {
        var file = Name.Match(path) is { Success: true } match ? FileOf(match.Groups[1].Value) : null;
        if (!File.Exists(file))
            throw new ProtocolError(404, 5, "There is no such picture");
        file = await thumbnails.Find(file, path);
        context.Response.ContentType = IsPng(file) ? "image/png" : "image/jpeg";
        context.Response.Headers.CacheControl = "public, max-age=31536000, immutable";
        // Nothing of it is sent then, so no line would slow its reading down.
        if (HttpMethods.IsHead(context.Request.Method))
            return;
        // Never whole in memory: anybody may ask for it, many times, and read nothing. Nor open for as long: whenever somebody opens or closes a
        // file, the system looks through all who have it open, and with thousands of them everybody would wait for his pictures.
        var body = context.Response.BodyWriter;
        try
        {
            for (var (at, read) = (0L, 0); (read = Read(file, at, body.GetMemory(Piece).Span[..Piece])) > 0; at += read)
            {
                body.Advance(read);
                if ((await body.FlushAsync(context.RequestAborted)).IsCompleted)
                    return;
            }
        }
        catch (FileNotFoundException)
        {
            // Its player has just deleted it.
            context.Abort();
        }
    }

    // What is stored is one or the other.
    private static bool IsPng(string file)
    {
        Span<byte> first = stackalloc byte[1];
        return Read(file, 0, first) == 1 && first[0] == 0x89;
    }

    private static int Read(string file, long at, Span<byte> piece)
    {
        using var handle = File.OpenHandle(file, share: FileShare.Read | FileShare.Delete);
        return RandomAccess.Read(handle, piece, at);
    }

    /// <summary>
    /// Whether the address leads to the picture host and nowhere else, by either scheme. Games know a picture by its address's last name:
    /// behind a question mark it could be that of another player's photo, and this one would show in its place. So it could before a backslash,
    /// which is sent as a slash. And behind signs for letters nobody would see whose picture it is.
    /// </summary>
    public bool IsHosted(string address) =>
        Uri.TryCreate(address, UriKind.Absolute, out var uri)
        && uri.Scheme is "https" or "http"
        && uri.Authority.Equals(_host.Authority, StringComparison.OrdinalIgnoreCase)
        && uri.AbsolutePath.StartsWith(DownloadPath, StringComparison.Ordinal)
        && address.AsSpan().IndexOfAny("?#\\% \t\r\n") < 0;

    /// <summary>Whether a player's face may be there.</summary>
    public bool IsPhoto(string address) =>
        IsHosted(address)
        && database.Number("SELECT sum(bytes) FROM picture WHERE name = ?1", Name.Match(address).Groups[1].Value) <= LargestPhoto;

    /// <summary>
    /// Deletes the picture at an address when it is the player's own and another has taken its place. Others may have copied a game that shows it.
    /// </summary>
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

    /// <summary>
    /// Deletes a picture of the player's. It counts little for his place from then on: a class that builds levels sends new ones with
    /// every save.
    /// </summary>
    public void Delete(Call call, string name)
    {
        var bytes = (int)call.Database.Number("DELETE FROM picture WHERE name = ?1 AND player = ?2 RETURNING bytes", name, call.Player);
        if (bytes == 0)
            return;
        call.Afterwards(() => DeleteFile(name));
    }

    /// <summary>False for another player's picture. What lies at another host is not known here.</summary>
    public bool Keep(Call call, string name)
    {
        if (call.Database.Number("SELECT count(*) FROM picture WHERE name = ?1 AND player <> ?2", name, call.Player) > 0)
            return false;
        call.Database.Execute("UPDATE picture SET removed = NULL WHERE name = ?1", name);
        return true;
    }

    /// <summary>The player no longer needs the picture. His own games still show it, and those of others until its room is needed.</summary>
    public void GiveUp(Call call, string name) =>
        call.Database.Execute(
            "UPDATE picture SET removed = ?3 WHERE name = ?1 AND player = ?2",
            name,
            call.Player,
            call.Now.ToUnixTimeMilliseconds()
        );

    /// <summary>The player leaves. He may have thousands, and everybody waits until their files are gone.</summary>
    /// <returns>Whether there may be more.</returns>
    public bool DeleteSome(Call call, int most)
    {
        var names = call.Database.All(
            "DELETE FROM picture WHERE name IN (SELECT name FROM picture WHERE player = ?1 LIMIT ?2) RETURNING name",
            r => r.GetString(0),
            call.Player,
            most
        );
        foreach (var name in names)
            call.Afterwards(() => DeleteFile(name));
        return names.Count == most;
    }

    private string FileOf(string name) => Path.Combine(_folder, name);

    private void Finish(string name)
    {
        try
        {
            File.Move(FileOf(name + Part), FileOf(name));
        }
        catch (FileNotFoundException) when (File.Exists(FileOf(name)))
        {
            // Another server on the same folder has just swept it.
        }
    }

    private void DeleteFile(string name)
    {
        // A picture from before may lie at another host.
        File.Delete(FileOf(name));
        Thumbnails.Delete(FileOf(name));
    }

    private long Left(string player, int bytes) =>
        RoomPerPlayer - bytes - database.Number("SELECT sum(bytes) FROM picture WHERE player = ?1", player);

    /// <summary>
    /// Of the pictures that the player has removed, those that his own games show. One game at a time: everybody waits while a long level is read.
    /// </summary>
    private async Task<HashSet<string>> FindShown(string player)
    {
        var (removed, games) = await database.Transaction(() =>
            (
                database.All("SELECT name FROM picture WHERE player = ?1 AND removed IS NOT NULL", r => r.GetString(0), player),
                database.All("SELECT number FROM lab_game WHERE creator = ?1 AND state <> 'Hidden'", r => r.GetInt64(0), player)
            )
        );
        var (shown, asked) = (new HashSet<string>(), removed.ToHashSet().GetAlternateLookup<ReadOnlySpan<char>>());
        foreach (var game in removed.Count > 0 ? games : [])
        {
            const string Level = "SELECT record FROM lab_game WHERE number = ?1";
            var level = await database.Transaction(() => database.First(Level, r => r.GetString(0), game)) ?? "";
            // Texts lie within texts: whatever stands around a name, it ends where its digits do.
            for (var (at, digits) = (0, 0); at <= level.Length; at++)
            {
                if (at < level.Length && char.IsAsciiHexDigitLower(level[at]))
                {
                    digits++;
                    continue;
                }
                if (digits >= NameLength && asked.TryGetValue(level.AsSpan(at - NameLength, NameLength), out var name))
                    shown.Add(name);
                digits = 0;
            }
        }
        return shown;
    }

    /// <param name="shown">These stay.</param>
    /// <returns>The pictures that had to go for it, the longest removed first.</returns>
    private List<string> MakeRoom(Session session, int bytes, HashSet<string> shown)
    {
        var now = clock.GetUtcNow();
        if (!Sessions.IsOpen(database, session, now))
            throw ProtocolError.SessionEnded;
        var left = Left(session.Player, bytes);
        var gone = new List<string>();
        if (left < 0)
        {
            foreach (
                var (name, size) in database.All(
                    "SELECT name, bytes FROM picture WHERE player = ?1 AND removed NOT BETWEEN ?2 + 1 AND ?3 ORDER BY removed",
                    r => (r.GetString(0), r.GetInt64(1)),
                    session.Player,
                    now.ToUnixTimeMilliseconds(),
                    (now + Unused).ToUnixTimeMilliseconds()
                )
            )
            {
                if (left >= 0)
                    break;
                if (shown.Contains(name))
                    continue;
                left += size;
                gone.Add(name);
                database.Execute("DELETE FROM picture WHERE name = ?1", name);
            }
        }
        return left >= 0
            ? gone
            : throw new ProtocolError(
                403,
                8,
                "Your pictures take up all the room there is for them. Remove some from your library, or a game that shows them."
            );
    }

    private (int Bytes, PictureHead Head) Store(Stream file, string name)
    {
        var bytes = new byte[file.Length];
        file.Position = 0;
        file.ReadExactly(bytes);
        if (PictureHead.Read(bytes) is not { Width: > 0, Height: > 0 } picture)
            throw new ProtocolError(400, 3, "The file is no picture");
        if (Math.Max(picture.Width, picture.Height) > LongestSide)
            throw new ProtocolError(400, 3, $"A picture may be {LongestSide} points wide and high");
        PrivateFiles.Write(FileOf(name), bytes);
        return (bytes.Length, picture);
    }

    /// <summary>
    /// It may come slowly, so it waits on the disk. Whatever a form holds beside it is passed over: kept until the end, it would take three
    /// times its length of the memory.
    /// </summary>
    private static async Task<Stream> Receive(HttpContext context)
    {
        if (context.Request.GetMultipartBoundary() is not { Length: > 0 } boundary)
            throw new ProtocolError(400, 3, "This is no form");
        Stream? file = null;
        try
        {
            var form = new MultipartReader(boundary, context.Request.Body);
            for (var parts = 1; await form.ReadNextSectionAsync(context.RequestAborted) is { } part; parts++)
            {
                // Hundreds of thousands of tiny ones are work for many seconds.
                if (parts > MostParts)
                    throw new ProtocolError(400, 3, "The form has too many parts");
                if (file != null || part.AsFileSection()?.Name != "file")
                    continue;
                context.Response.RegisterForDispose(file = PrivateFiles.OpenUnnamed());
                await part.Body.CopyToAsync(file, context.RequestAborted);
            }
            return file is { Length: > 0 } ? file : throw new ProtocolError(400, 3, "The form holds no file");
        }
        catch (Exception e) when (e is InvalidDataException or BadHttpRequestException)
        {
            throw new ProtocolError(400, 3, "The form cannot be read");
        }
    }
}
