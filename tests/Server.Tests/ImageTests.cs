/*
 * Tests uploading, serving, scaling and deleting of player pictures against a real server that
 * runs for each test. Most tests build bytes with Jpeg, Png or Photo, send them through Upload or
 * Stored, and then compare the HTTP status, the picture sent back and the names in the server's
 * image folder. Added, Library and Listed do the same for the player's asset library. Tests that
 * restart the server or move its clock have to join again where they need a fresh session, because
 * uploads take their token from the current player. Many expected numbers follow from one limit of
 * 50 MB per player.
 */
using System.Buffers.Binary;
using System.Net;
using System.Net.Http.Headers;
using System.Text;
using System.Text.Json.Nodes;
using SkiaSharp;
using TcpClient = System.Net.Sockets.TcpClient;

namespace Server.Tests;

public sealed class ImageTests : IAsyncLifetime
{
    private TestServer _server = null!;
    private Player _player = null!;
    /// <summary>
    /// Bound to the address that the server had when the client was made, so tests that restart the
    /// server make a new client before they load pictures again.
    /// </summary>
    private HttpClient _web = null!;

    private string Folder => Path.Combine(_server.Folder, "data", "images");

    /// <summary>
    /// Reads the folder anew at each use, so two uses in one test can give different names. A
    /// missing folder counts as empty.
    /// </summary>
    private string[] Files => Directory.Exists(Folder) ? [.. Directory.GetFiles(Folder).Select(file => Path.GetFileName(file))] : [];

    public async ValueTask InitializeAsync()
    {
        _server = await TestServer.Start();
        _player = await _server.Join("phone");
        _web = new() { BaseAddress = _server.Address };
    }

    /// <summary>
    /// xUnit makes a new instance for each test and calls this afterwards, so no picture or player
    /// passes from one test to the next.
    /// </summary>
    public async ValueTask DisposeAsync()
    {
        _web.Dispose();
        await _server.DisposeAsync();
    }

    /// <summary>
    /// Gives only the headers of a JPEG, followed by zeros, so it has a size but cannot be decoded.
    /// The file is 20 bytes longer than the given length, which the sums in the tests below ignore.
    /// </summary>
    private static byte[] Jpeg(int width, int height, int length = 1000)
    {
        // A segment before the size, as cameras write it.
        byte[] head = [0xFF, 0xD8, 0xFF, 0xE0, 0, 6, 1, 2, 3, 4, 0xFF, 0xC2, 0, 17, 8, 0, 0, 0, 0, 3];
        // The first segment starts at byte 2. Its length of 6 counts the two length bytes, so the
        // next marker is at 4 + 6 = 10. After that marker, the length and one more byte, the
        // height is at 15 and the width at 17, height first.
        BinaryPrimitives.WriteUInt16BigEndian(head.AsSpan(15), (ushort)height);
        BinaryPrimitives.WriteUInt16BigEndian(head.AsSpan(17), (ushort)width);
        return [.. head, .. new byte[length]];
    }

    /// <summary>
    /// A signature and a header with a size, but no pixels. The file has 24 + 1000 = 1024 bytes
    /// whatever size it claims.
    /// </summary>
    internal static byte[] Png(int width, int height)
    {
        byte[] head = [0x89, .. "PNG\r\n\u001a\n"u8, 0, 0, 0, 13, .. "IHDR"u8, .. new byte[8]];
        // 8 bytes of signature, 4 of length and 4 of chunk type come first, so the width is at 16
        // and the height at 20. Unlike in a JPEG the width comes first, and both take four bytes.
        BinaryPrimitives.WriteInt32BigEndian(head.AsSpan(16), width);
        BinaryPrimitives.WriteInt32BigEndian(head.AsSpan(20), height);
        return [.. head, .. new byte[1000]];
    }

    /// <summary>
    /// Without a token the session of the current player is used, also after a test has replaced
    /// the player.
    /// </summary>
    private Task<HttpResponseMessage> Upload(byte[] bytes, string? token = null) => Upload(_web, bytes, token ?? _player.Session.AuthToken);

    internal static Task<HttpResponseMessage> Upload(HttpClient web, byte[] bytes, string token)
    {
        // Type and file name are the same for all bytes, also for a PNG. The server has to judge
        // by the content, and the path in the file name must not decide where the picture is
        // stored.
        var file = new ByteArrayContent(bytes) { Headers = { ContentType = new MediaTypeHeaderValue("image/jpeg") } };
        var form = new MultipartFormDataContent
        {
            { new StringContent("zingwell_upload"), "upload_preset" },
            { file, "file", "../../user.jpg" },
        };
        return web.SendAsync(
            new(HttpMethod.Post, "/v1_1/zingwell/upload") { Content = form, Headers = { Authorization = new("Bearer", token) } }
        );
    }

    /// <summary>
    /// Doesn't check the status, so it is only for uploads that must succeed. A refused one shows
    /// up as a parse error or as a missing address later.
    /// </summary>
    private async Task<string> Stored(byte[] bytes) =>
        (string)JsonNode.Parse(await (await Upload(bytes)).Content.ReadAsStringAsync())!["url"]!;

    /// <summary>
    /// Uploads are answered with an http address, but the photo is set with https. The server has
    /// to recognise its own picture all the same.
    /// </summary>
    private Task SetPhoto(Player player, string url) =>
        player.Ask("SetStringDataToMyProfile", new() { ["key"] = "photoUrl", ["value"] = url.Replace("http:", "https:") });

    /// <summary>An upload of 5 MB that never ends.</summary>
    private Task<TcpClient> Begin(Player player, int sent) => Begin(_server.Address, player, sent);

    /// <summary>
    /// Writes the request by hand because the body stays shorter than the promised 5,000,000 bytes,
    /// which leaves the server waiting for the rest. The caller owns the connection and has to keep
    /// it open for as long as the upload shall hang.
    /// </summary>
    internal static async Task<TcpClient> Begin(Uri server, Player player, int sent)
    {
        var line = new TcpClient();
        await line.ConnectAsync(server.Host, server.Port);
        var head =
            $"POST /v1_1/zingwell/upload HTTP/1.1\r\nHost: fair\r\nAuthorization: Bearer {player.Session.AuthToken}\r\n"
            + "Content-Type: multipart/form-data; boundary=x\r\nContent-Length: 5000000\r\n\r\n"
            + "--x\r\nContent-Disposition: form-data; name=\"file\"; filename=\"a.jpg\"\r\n\r\n";
        await line.GetStream().WriteAsync(Encoding.UTF8.GetBytes(head + new string('x', sent)));
        return line;
    }

    /// <summary>A phone may lose its connection in the middle of an upload and retry.</summary>
    [Fact]
    public async Task Interrupted_uploads_delay_neither_calls_nor_further_uploads()
    {
        // Each upload sends 1 MB and then stops.
        using var first = await Begin(_player, 1_000_000);
        using var second = await Begin(_player, 1_000_000);
        await _player.Ask("SetXPMultiplier", new() { ["large"] = new string('x', 100_000) });
        // No byte of an answer has arrived on either line, so both uploads were still pending
        // while the call was answered.
        Assert.Equal((0, 0), (first.Available, second.Available));
        Assert.Equal(HttpStatusCode.OK, (await Upload(Jpeg(10, 10))).StatusCode);
    }

    [Fact]
    public async Task Other_parts_of_an_upload_form_are_ignored()
    {
        // The form has one part named "file" and 50 others of one byte each. Only the first may
        // count as the picture.
        var form = new MultipartFormDataContent { { new ByteArrayContent(Jpeg(10, 10)), "file", "picture" } };
        for (var i = 0; i < 50; i++)
            form.Add(new ByteArrayContent([1]), $"more{i}", "more");
        var request = new HttpRequestMessage(HttpMethod.Post, "/v1_1/zingwell/upload")
        {
            Content = form,
            Headers = { Authorization = new("Bearer", _player.Session.AuthToken) },
        };
        Assert.Equal(HttpStatusCode.OK, (await _web.SendAsync(request)).StatusCode);
    }

    [Fact]
    public async Task A_HEAD_request_reads_no_picture()
    {
        var url = new Uri(await Stored(Jpeg(20, 20, 1000)));
        // Pictures lie in the folder under their name without the extension that the address has.
        var file = Path.Combine(Folder, Path.GetFileNameWithoutExtension(url.AbsolutePath));
        await using (var picture = File.OpenWrite(file))
            // A sparse file: it takes no disk space, but reading it would take over ten minutes.
            picture.SetLength(1L << 40);
        using var line = new HttpClient(new SocketsHttpHandler { MaxConnectionsPerServer = 1 }) { BaseAddress = _web.BaseAddress };
        // On one connection the second request waits for the first.
        for (var times = 0; times < 2; times++)
        {
            using var question = new HttpRequestMessage(HttpMethod.Head, url.AbsolutePath);
            Assert.Equal(HttpStatusCode.OK, (await line.SendAsync(question)).StatusCode);
        }
    }

    [Fact]
    public async Task An_uploaded_picture_is_served_under_a_random_name()
    {
        var picture = Jpeg(1024, 768, 2_000_000);
        var address = new Uri(await Stored(picture));
        Assert.Equal("images.invalid", address.Host);
        Assert.Matches(@"/v\d+/PlayerContent/[0-9a-f]{32}\.jpg$", address.AbsolutePath);
        // The second address asks for a width of 256. These bytes have a header but no decodable
        // content, so no thumbnail can be made and the stored bytes are expected from both
        // addresses.
        foreach (var path in (string[])[address.AbsolutePath, address.AbsolutePath.Replace("upload/", "upload/w_256/")])
        {
            var got = await _web.GetAsync(path);
            Assert.Equal("image/jpeg", got.Content.Headers.ContentType!.MediaType);
            Assert.Equal(picture, await got.Content.ReadAsByteArrayAsync());
        }
        // The slashes are escaped so that the client sends the dots as they are. With plain
        // slashes it would shorten the path before sending it.
        Assert.Equal(HttpStatusCode.NotFound, (await _web.GetAsync("/zingwell/image/upload/..%2F..%2Fserver.key")).StatusCode);
    }

    /// <summary>
    /// A picture that can really be decoded, for the tests of scaling. The fixed seed draws the
    /// same circles on each run, and their many edges keep the file large, so that a smaller copy
    /// has clearly fewer bytes.
    /// </summary>
    private static byte[] Photo(int width, int height)
    {
        using var bitmap = new SKBitmap(new SKImageInfo(width, height, SKImageInfo.PlatformColorType, SKAlphaType.Opaque));
        var random = new Random(1);
        using (var canvas = new SKCanvas(bitmap))
        using (var paint = new SKPaint())
        {
            for (var i = 0; i < 1000; i++)
            {
                // The highest byte is the alpha value. Setting it makes each colour opaque.
                paint.Color = new((uint)random.Next() | 0xFF000000);
                canvas.DrawCircle(random.Next(width), random.Next(height), 30, paint);
            }
        }
        using var file = bitmap.Encode(SKEncodedImageFormat.Jpeg, 90);
        return file.ToArray();
    }

    [Theory]
    [InlineData(1200, 800, 800)]
    [InlineData(700, 1100, 1100)]
    public async Task A_picture_is_sent_in_the_width_that_a_game_asks_for(int width, int height, int whole)
    {
        var sent = Photo(width, height);
        var path = new Uri(await Stored(sent)).AbsolutePath;
        foreach (var asked in new[] { 100, 256, 300, 640, 720, 1024, 500, 99_999 })
        {
            var got = await _web.GetByteArrayAsync(path.Replace("upload/", $"upload/w_{asked}/"));
            // The whole picture is sent for a width of 500, which is not offered, and for widths
            // above its own. A picture 700 wide is therefore scaled for 640 but not for 720.
            if (asked is 500 || asked > width)
            {
                Assert.Equal(sent, got);
                continue;
            }
            var size = SKBitmap.DecodeBounds(got);
            // The height is rounded down: 1200 x 800 asked for at 256 gives 256 * 800 / 1200 =
            // 170, and 700 x 1100 gives 402.
            Assert.Equal((asked, asked * whole / width), (size.Width, size.Height));
            Assert.True(got.Length < sent.Length);
        }
    }

    [Fact]
    public async Task Thumbnails_are_made_once_and_deleted_with_their_picture()
    {
        var url = await Stored(Photo(1024, 1024));
        await SetPhoto(_player, url);
        var small = new Uri(url).AbsolutePath.Replace("upload/", "upload/w_256/");
        // Thirty requests at once ask for a thumbnail that doesn't exist yet. Equal copies and two
        // files, the picture and one thumbnail, show that they did not disturb each other.
        var copies = await Task.WhenAll(Enumerable.Range(0, 30).Select(_ => _web.GetByteArrayAsync(small)));
        Assert.All(copies, copy => Assert.Equal(copies[0], copy));
        Assert.Equal(2, Files.Length);
        // The thumbnail is taken to be the name that sorts last. Its time of writing must stay the
        // same when it is asked for again.
        var made = Folder + "/" + Files.Max(StringComparer.Ordinal);
        var time = File.GetLastWriteTimeUtc(made);
        await _web.GetByteArrayAsync(small);
        Assert.Equal(time, File.GetLastWriteTimeUtc(made));

        // Replacing the photo has to remove both old files, so only the new picture is left.
        await SetPhoto(_player, await Stored(Png(10, 10)));
        Assert.Single(Files);
        Assert.Equal(HttpStatusCode.NotFound, (await _web.GetAsync(small)).StatusCode);
    }

    /// <summary>
    /// Png(100, 2049) and Jpeg(65_000, 10) have fewer pixels than the 1024 x 768 picture accepted
    /// above, so they are refused for one long side and not for their area. The last entry ends
    /// where the length of a segment should follow.
    /// </summary>
    public static TheoryData<byte[]> NoPictures =>
        new(
            "<script>"u8.ToArray(),
            Png(20_000, 20_000),
            Png(100, 2049),
            Png(0, 100),
            Jpeg(65_000, 10),
            // A decoder may skip this segment, which has no length, and find another size after it.
            [0xFF, 0xD8, 0xFF, 0x01, .. Jpeg(10, 10)[2..]],
            [0xFF, 0xD8, 0xFF, 0xE0]
        );

    [Theory]
    [MemberData(nameof(NoPictures))]
    public async Task Files_that_are_no_pictures_or_have_too_many_pixels_are_refused(byte[] bytes)
    {
        Assert.Equal(HttpStatusCode.BadRequest, (await Upload(bytes)).StatusCode);
        Assert.Empty(Files);
    }

    [Fact]
    public async Task On_a_nearly_full_disk_scores_are_stored_but_no_pictures()
    {
        await _server.RestartWithLeft(-1);
        using var web = new HttpClient { BaseAddress = _server.Address };
        _player = await _server.Join("phone");
        // The upload goes through a client made after the restart, with the token of the player
        // who joined after it.
        Assert.Equal(HttpStatusCode.TooManyRequests, (await Upload(web, Png(10, 10), _player.Session.AuthToken)).StatusCode);
        await _player.Play("reflex", 100);
    }

    [Fact]
    public async Task Tiny_pictures_count_20_KB_each()
    {
        using (var database = _server.OpenDatabase())
        {
            // 50 MB are 2560 times 20 KB. The 2558 rows leave room for two pictures, and each
            // upload of 1024 bytes has to count as 20 KB, so the third is refused. Counted by
            // their real size, all three would fit.
            database.Run(
                $"""
                WITH RECURSIVE n (i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 2558)
                INSERT INTO picture (name, player, bytes) SELECT printf('%032x', i), '{_player.Id}', 20 * 1024 FROM n
                """
            );
        }

        Assert.Equal(HttpStatusCode.OK, (await Upload(Png(10, 10))).StatusCode);
        Assert.Equal(HttpStatusCode.OK, (await Upload(Png(10, 10))).StatusCode);
        Assert.Equal(HttpStatusCode.Forbidden, (await Upload(Png(10, 10))).StatusCode);
    }

    [Fact]
    public async Task The_start_deletes_unfinished_uploads_and_no_pictures()
    {
        // The ages are in hours. Only the file that ends in .part and is an hour old may go: a
        // younger one may still be growing, and an unknown name without that ending is kept.
        foreach (var (name, age) in new[] { ("unknown", 1), ("left.part", 1), ("coming.part", 0) })
        {
            await File.WriteAllTextAsync(Path.Combine(Folder, name), "?");
            File.SetLastWriteTimeUtc(Path.Combine(Folder, name), DateTime.UtcNow.AddHours(-age));
        }
        await _server.Restart();
        Assert.Equal(["coming.part", "unknown"], Files.Order());
    }

    [Fact]
    public async Task Pictures_stay_when_the_server_starts_with_an_older_database()
    {
        var today = Path.Combine(_server.Folder, "data", "game.db");
        await _server.Stop();
        // Copied while the server is stopped and before the upload, so this database knows nothing
        // of the picture.
        File.Copy(today, today + ".backup");
        await _server.Restart();
        _web.Dispose();
        _web = new() { BaseAddress = _server.Address };
        var address = new Uri(await Stored(Png(10, 10))).AbsolutePath;
        // Makes the file a day old, so that it cannot survive merely because it is new.
        File.SetLastWriteTimeUtc(Path.Combine(Folder, Files.Single()), DateTime.UtcNow.AddDays(-1));

        await _server.Stop();
        File.Move(today, today + ".today");
        File.Move(today + ".backup", today);
        // This start finds a picture that its database doesn't list. It must leave the file alone,
        // because the newer database comes back below and still refers to it.
        await _server.Restart();
        await _server.Stop();
        File.Move(today + ".today", today, overwrite: true);
        await _server.Restart();

        using var web = new HttpClient { BaseAddress = _server.Address };
        Assert.Equal(Png(10, 10), await web.GetByteArrayAsync(address));
    }

    [Fact]
    public async Task Only_players_can_upload_and_at_most_50_MB()
    {
        Assert.Equal(HttpStatusCode.Unauthorized, (await Upload(Png(10, 10), "made.up.token")).StatusCode);
        try
        {
            // Too large for a single upload. The server may answer or just close the connection
            // while the client is still sending, so both outcomes pass.
            Assert.False((await Upload(Jpeg(10, 10, 9_000_000))).IsSuccessStatusCode);
        }
        catch (HttpRequestException)
        {
            // The server closed the connection during the upload.
        }
        Assert.Empty(Files);

        // Together they exceed 50 MB, in whatever order they arrive.
        var replies = await Task.WhenAll(Enumerable.Range(0, 14).Select(_ => Upload(Jpeg(10, 10, 5_000_000))));
        // Ten uploads make about 50,000,000 bytes, below the limit of 52,428,800. An eleventh
        // would make 55,000,000.
        Assert.Equal(10, replies.Count(reply => reply.IsSuccessStatusCode));
        Assert.Equal(4, replies.Count(reply => reply.StatusCode == HttpStatusCode.Forbidden));
        Assert.Equal(10, Files.Length);

        await _player.Client.SessionLogoutAsync(_player.Session);
        Assert.Equal(HttpStatusCode.Unauthorized, (await Upload(Png(10, 10))).StatusCode);
    }

    [Fact]
    public async Task A_photo_is_deleted_only_when_its_owner_replaces_it()
    {
        var (first, second) = (await Stored(Png(10, 10)), await Stored(Jpeg(10, 10)));
        var other = await _server.Join("tablet");
        await SetPhoto(_player, first);
        // Setting the same photo again must not delete it as if it had been replaced.
        await SetPhoto(_player, first);
        // Another player cannot use the photo by writing its address in another form.
        string[] disguises =
        [
            first,
            first + " ",
            first.Replace("/PlayerContent/", "/PlayerContent/x/"),
            Escaped(first),
            first.Replace(".png", ".PNG"),
            first + ".",
        ];
        foreach (var disguise in disguises)
        {
            var face = new JsonObject { ["key"] = "photoUrl", ["value"] = disguise };
            Assert.NotNull(await other.Refused("SetStringDataToMyProfile", face));
        }
        // The second picture is still unused, and the refused attempts have deleted nothing.
        Assert.Equal(2, Files.Length);

        await SetPhoto(_player, second);
        Assert.Contains(Assert.Single(Files), second);

        await _player.Ask("DeleteAccount");
        Assert.Empty(Files);
    }

    /// <summary>The same address with its last letter escaped.</summary>
    private static string Escaped(string address) => $"{address[..^1]}%{(int)address[^1]:X}";

    [Fact]
    public async Task A_photo_of_more_than_2_MB_is_refused()
    {
        // The upload itself succeeds. Only its use as a photo is refused, so this limit is
        // separate from the one for uploads.
        var heavy = new JsonObject { ["key"] = "photoUrl", ["value"] = await Stored(Jpeg(10, 10, 3_000_000)) };
        Assert.NotNull(await _player.Refused("SetStringDataToMyProfile", heavy));
    }

    /// <summary>
    /// Uploads a picture and enters it in the library of the current player. The name returned
    /// serves as the id of the entry and as the file name in the folder.
    /// </summary>
    private async Task<string> Added(byte[] bytes)
    {
        var name = Path.GetFileNameWithoutExtension(await Stored(bytes));
        var entry = (await Library(_player, "Create", Picture(name)))["libraryAsset"]!;
        Assert.Equal((name, name, "Image"), ((string)entry["id"]!, (string)entry["fileName"]!, (string)entry["assetType"]!));
        return name;
    }

    private static JsonObject Picture(string name) =>
        new()
        {
            ["id"] = name,
            ["assetType"] = "Image",
            ["fileName"] = name,
        };

    /// <summary>
    /// Without an id the server makes one, which is how a new collection is created. Without names
    /// the list is empty, which is enough for calls that only need the id.
    /// </summary>
    private static JsonObject Collection(string? id, params string[] names) =>
        new()
        {
            ["id"] = id,
            ["assetType"] = "ImageCollection",
            ["displayName"] = "N/A",
            ["fileNames"] = new JsonArray([.. names]),
        };

    private static Task<JsonObject> Library(Player player, string action, JsonObject entry) =>
        player.Ask("AssetLibraryRequest", Player.Action(action, entry));

    /// <summary>
    /// Keeps the order of the reply, which the tests compare too.
    /// </summary>
    private static async Task<string[]> Listed(Player player) =>
        [.. (await Library(player, "List", []))["playerAssets"]!.AsArray().Select(entry => (string)entry!["id"]!)];

    [Fact]
    public async Task A_library_belongs_to_its_player_and_survives_a_restart()
    {
        var (one, two) = (await Added(Png(10, 10)), await Added(Png(20, 20)));
        var made = (await Library(_player, "Create", Collection(null, two, one)))["libraryAsset"]!;
        var id = (string)made["id"]!;
        Assert.Equal([one, two, id], await Listed(_player));

        var other = await _server.Join("tablet");
        foreach (
            var (action, entry) in new[]
            {
                ("Create", Picture(one)),
                ("Create", Picture("../" + one)),
                ("Create", Collection(null, one)),
                ("Create", new() { ["assetType"] = "Audio" }),
                ("UpdateCollection", Collection(id)),
            }
        )
        {
            Assert.NotNull(await other.Refused("AssetLibraryRequest", Player.Action(action, entry)));
        }

        // Removing another player's entries is answered like a success but must change nothing.
        // The calls after the restart would fail if it did.
        await Library(other, "Remove", Picture(one));
        await Library(other, "Remove", Collection(id));
        Assert.Empty(await Listed(other));

        // The address under which another player's client loads the picture.
        var pictures = new Uri((string)(await other.Ask("AccountDetailsRequest"))["config"]!["playerImageAssetURL"]!).AbsolutePath;
        // The picture is found by its name without an extension. It is only 10 wide, so asking for
        // 256 gives the original bytes.
        var shown = await _web.GetAsync(pictures.Replace("upload", "upload/w_256") + one);
        Assert.Equal(Png(10, 10), await shown.Content.ReadAsByteArrayAsync());

        await _server.Restart();
        _player = await _server.Join("phone");
        var updated = (await Library(_player, "UpdateCollection", Collection(id, one)))["libraryAsset"]!;
        Assert.Equal([one], updated["fileNames"]!.AsArray().Select(name => (string)name!));
        await Library(_player, "Remove", Picture(two));
        Assert.Equal([one, id], await Listed(_player));

        // Both calls are retries.
        await Library(_player, "Create", Collection(null, one));
        await Library(_player, "Remove", Picture(two));
        Assert.Equal([one, id], await Listed(_player));
    }

    /// <summary>The client uploads a picture again when the reply was lost. The first upload stays unused.</summary>
    [Fact]
    public async Task Unused_pictures_make_room_after_a_day()
    {
        var photo = await Stored(Jpeg(10, 10, 2_000_000));
        await SetPhoto(_player, photo);
        var inLibrary = await Added(Jpeg(10, 10, 6_000_000));
        for (var i = 0; i < 8; i++)
            await Stored(Jpeg(10, 10, 5_000_000));
        // New uploads may still be used, so they are not deleted yet.
        Assert.Equal(HttpStatusCode.Forbidden, (await Upload(Jpeg(10, 10, 5_000_000))).StatusCode);

        for (var day = 0; day < 2; day++)
        {
            // The 8 unused uploads are now old enough to make room for 8 new ones, while the photo
            // and the library picture stay: 2 + 8 = 10 files. The second round repeats this with
            // the uploads of the first.
            _server.Clock.Ahead += TimeSpan.FromDays(2);
            _player = await _server.Join("phone");
            for (var i = 0; i < 8; i++)
                Assert.True((await Upload(Jpeg(10, 10, 5_000_000))).IsSuccessStatusCode);
        }
        Assert.Equal(10, Files.Length);
        Assert.Contains(inLibrary, Files);
        Assert.Contains(Path.GetFileNameWithoutExtension(photo), Files);
    }

    [Fact]
    public async Task A_removed_picture_is_shown_in_games_until_its_room_is_needed()
    {
        var names = new List<string>();
        for (var i = 0; i < 10; i++)
            names.Add(await Added(Jpeg(10, 10, 5_000_000)));
        await Library(_player, "Remove", Picture(names[3]));
        // The picture that was removed first is deleted first, so the times must differ.
        await Task.Delay(20);
        await Library(_player, "Remove", Picture(names[1]));
        Assert.Equal(10, Files.Length);

        await Added(Jpeg(10, 10, 5_000_000));
        Assert.Equal(10, Files.Length);
        // Removing the two left all ten files in place. The eleventh picture needs room, and only
        // the one removed first has gone.
        Assert.Equal([names[3]], names.Except(Files));
        await Added(Jpeg(10, 10, 5_000_000));
        // Both removed pictures are used up by now and the other ten are in the library, so
        // nothing can make room.
        Assert.Equal(HttpStatusCode.Forbidden, (await Upload(Jpeg(10, 10, 5_000_000))).StatusCode);
    }

    [Fact]
    public async Task A_picture_in_an_own_game_stays_until_the_game_is_deleted()
    {
        var names = new List<string>();
        for (var i = 0; i < 10; i++)
            names.Add(await Added(Jpeg(10, 10, 5_000_000)));
        // The settings of a thing in a level are JSON inside a text.
        var thing = new JsonObject { ["configJson"] = new JsonObject { ["fileId"] = names[0] }.ToJsonString() };
        // The id of the picture is wrapped twice: the configuration is a text of JSON, and the
        // thing inside it holds another such text. The server has to look through both to see that
        // the picture is in use.
        var game = new JsonObject
        {
            ["key"] = await GameLabTests.Create(_player),
            ["state"] = "Complete",
            ["gameConfigs"] = new JsonObject { ["Easy"] = new JsonObject { ["levelAssets"] = new JsonArray(thing) }.ToJsonString() },
        };
        // A JSON node can have only one parent, so a copy is sent and the original stays free for
        // the call that deletes the game.
        await _player.Ask("GameLabRequest", Player.Action("Save", game.DeepClone().AsObject()));
        await Library(_player, "Remove", Picture(names[0]));
        // The picture has left the library but the saved game still uses it, so it cannot make
        // room.
        Assert.Equal(HttpStatusCode.Forbidden, (await Upload(Jpeg(10, 10, 5_000_000))).StatusCode);
        await Library(_player, "Remove", Picture(names[1]));
        await Added(Jpeg(10, 10, 5_000_000));
        Assert.Equal([names[1]], names.Except(Files));

        await _player.Ask("GameLabRequest", Player.Action("Delete", game));
        await Added(Jpeg(10, 10, 5_000_000));
        Assert.Equal([names[0], names[1]], names.Except(Files));
    }

    [Fact]
    public async Task A_level_that_is_saved_often_keeps_one_preview()
    {
        using (var database = _server.OpenDatabase())
            database.Run("UPDATE player SET xp = 180");
        var level = new JsonObject { ["key"] = await GameLabTests.Create(_player), ["state"] = "Complete" };
        for (var i = 0; i < 30; i++)
        {
            // Thirty previews of 5 MB are far above the limit, so each save has to delete the one
            // before at once. The name is given with .png although a JPEG was uploaded, so the
            // server must not depend on the extension.
            level["previewImageUrl"] = Path.GetFileNameWithoutExtension(await Stored(Jpeg(10, 10, 5_000_000))) + ".png";
            await _player.Ask("GameLabRequest", Player.Action("Save", level.DeepClone().AsObject()));
            Assert.Single(Files);
        }

        // The old preview of a published game stays until the room is needed, because other players may still see it.
        await _player.Ask("GameLabRequest", Player.Action("Publish", level.DeepClone().AsObject()));
        level["previewImageUrl"] = "";
        await _player.Ask("GameLabRequest", Player.Action("Save", level));
        Assert.Single(Files);
    }
}
