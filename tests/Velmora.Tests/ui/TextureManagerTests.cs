/*
 * Checks how TextureManager loads, shares, caches and releases pictures, and how ImageDiskCache
 * cleans its folder. Requests end in the nested Web handler, which notes the path in _asked and
 * answers with a PNG shaped by _side, _width and _added, so a test sets those fields before it
 * asks for a picture. Loads finish only while the host is stepped, which Get and Done do before
 * they read a result. A second manager from New shares the folders of the first but not its
 * memory, and so acts like the next start of the program.
 */
using System.Buffers.Binary;
using System.Diagnostics;
using System.IO.Compression;
using System.Net;
using System.Text;
using SkiaSharp;
using WebClient = Engine.WebClient;

namespace Velmora.Tests;

public class TextureManagerTests : TestApp
{
    private const string Players = "https://host/upload/PlayerContent/";

    /// <summary>
    /// Requested paths in the order of arrival. A picture served from memory or disk adds nothing,
    /// which is how the tests prove that nothing was downloaded.
    /// </summary>
    private readonly List<string> _asked = [];
    private readonly TextureManager _textures;
    /// <summary>
    /// Holds back the answers whose path contains "slow" until a test completes it.
    /// </summary>
    private readonly TaskCompletionSource _slow = new();
    private int _side = 64;
    /// <summary>
    /// Null makes the picture square with the side _side.
    /// </summary>
    private int? _width;
    /// <summary>
    /// Bytes that Web inserts into the encoded PNG at offset At. The default inserts nothing.
    /// </summary>
    private (int At, byte[] Bytes) _added = (0, []);

    private string Pictures => Path.Combine(Folders.Temporary, "images");

    public TextureManagerTests() => _textures = New();

    /// <summary>
    /// The fixed seed gives each manager the same random order, on which the test with two players
    /// relies.
    /// </summary>
    private TextureManager New()
    {
        var signals = new SignalBus();
        signals.Declare<ZingwellReloadSignal>();
        var textures = new TextureManager(Seeds.Random("duel"), new ImageDiskCache(Folders, new WebClient(new Web(this))), signals)
        {
            playerImageAssetURL = Players,
        };
        textures.Initialize();
        return textures;
    }

    private sealed class Web(TextureManagerTests test) : HttpMessageHandler
    {
        protected override async Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancellationToken)
        {
            var path = request.RequestUri!.AbsolutePath;
            test._asked.Add(path);
            if (path.Contains("missing"))
                return new HttpResponseMessage(HttpStatusCode.NotFound);
            if (path.Contains("slow"))
                await test._slow.Task;
            // The size is read after the wait above, so a held answer gets the size that is set
            // when it is released.
            using var surface = SKSurface.Create(new SKImageInfo(test._width ?? test._side, test._side));
            using var image = surface.Snapshot();
            using var data = image.Encode(SKEncodedImageFormat.Png, 100);
            var (at, added) = test._added;
            // A "broken" picture arrives with status OK but three bytes that are no image, so it
            // fails in decoding, while a "missing" one fails in the download.
            return new HttpResponseMessage(HttpStatusCode.OK)
            {
                Content = new ByteArrayContent(
                    path.Contains("broken") ? [1, 2, 3] : [.. data.AsSpan()[..at], .. added, .. data.AsSpan()[at..]]
                ),
            };
        }
    }

    /// <summary>
    /// The address has a v1 segment that other tests leave out. Both forms lead to the same cached
    /// picture.
    /// </summary>
    private SKImage? Get(string name, object user, int size = 0, TextureManager? from = null)
    {
        var load = (from ?? _textures).GetTexture($"https://host/upload/v1/{name}.jpg", user, size);
        Assert.True(Host.StepWhileWaiting(() => load.IsCompleted));
        return load.Result;
    }

    [Fact]
    public void A_picture_is_downloaded_once_for_all_users_and_cached_for_the_next_start()
    {
        // Both loads start before the host is stepped, so the second request meets the first one
        // while it is still running.
        var both = Task.WhenAll(
            _textures.GetTexture("https://host/upload/a.jpg", 1, 64),
            _textures.GetTexture("https://host/upload/a.jpg", 2, 64)
        );
        Assert.True(Host.StepWhileWaiting(() => both.IsCompleted));
        Assert.Same(both.Result[0], both.Result[1]);
        // The 64 pixels in memory are enough for a request of 32, so no smaller version is
        // fetched.
        Assert.Same(both.Result[0], Get("a", 3, 32));
        // The wanted width is put into the path as w_64 directly after "upload".
        Assert.Equal(["/upload/w_64/a.jpg"], _asked);
        Get("kept", 1);
        // The files are written after the pictures are handed out. Without this wait the second
        // manager could look before "kept" is on the disk.
        Assert.True(Host.StepWhileWaiting(() => Directory.GetFiles(Pictures, "*.cachedImage").Length == 2));
        Assert.NotNull(Get("kept", 1, from: New()));
        Assert.Equal(2, _asked.Count);
    }

    /// <summary>Unpacked, they would take five gigabytes of memory.</summary>
    [Fact]
    public void Compressed_texts_in_a_PNG_are_not_unpacked()
    {
        var text = new MemoryStream();
        // The chunk type zTXt, the keyword "a" with its closing zero, and the zero for the
        // compression method. The packed text follows.
        text.Write("zTXta\0\0"u8);
        using (var packed = new ZLibStream(text, CompressionLevel.Optimal, leaveOpen: true))
            packed.Write(Encoding.ASCII.GetBytes(new string('a', 7_900_000)));
        // 700 chunks of 7.9 MB are 5.5 GB when unpacked. Hide puts them at offset 33, behind the
        // signature of 8 bytes and the header chunk of 4 + 4 + 13 + 4 bytes.
        Hide([.. Enumerable.Repeat(Part(text.ToArray()), 700).SelectMany(bytes => bytes)]);

        using var process = Process.GetCurrentProcess();
        // The peak of a process only grows, so memory that was already freed again by the end of
        // the load is still counted.
        var before = process.PeakWorkingSet64;
        Assert.NotNull(Get("a", 1));
        // Process keeps the values it has read until it is refreshed. Without this the difference
        // would be 0.
        process.Refresh();
        Assert.InRange(process.PeakWorkingSet64 - before, 0, 1_000_000_000);
    }

    /// <summary>It unpacks 6 MB to 6 GB, which would take seconds for each such photo in a list.</summary>
    [Fact]
    public void A_compressed_colour_profile_in_a_PNG_is_not_unpacked()
    {
        var profile = new MemoryStream();
        profile.Write("iCCPa\0\0"u8);
        var zeros = new byte[1 << 20];
        using (var packed = new ZLibStream(profile, CompressionLevel.Optimal, leaveOpen: true))
        {
            packed.Write(zeros);
            packed.Flush();
            // A flush ends the packed data at a whole byte. What the second megabyte adds from
            // here on can therefore be copied as it is, and each copy unpacks to another megabyte
            // of zeros.
            var before = (int)profile.Length;
            packed.Write(zeros);
            packed.Flush();
            // The rest of the compressed data repeats itself.
            var again = profile.ToArray()[before..];
            while (profile.Length < 6_000_000)
                profile.Write(again);
        }
        Hide(Part(profile.ToArray()));

        // Processor time leaves out the time spent waiting, so a slow disk does not fail the test.
        var work = Environment.CpuUsage.TotalTime;
        Assert.NotNull(Get("a", 1));
        Assert.InRange((Environment.CpuUsage.TotalTime - work).TotalSeconds, 0, 1);
    }

    /// <summary>Adds chunks between the header and the pixels of a picture.</summary>
    private void Hide(byte[] parts) => _added = (33, parts);

    /// <summary>A chunk of a PNG with its checksum. Chunks with a wrong one are ignored.</summary>
    private static byte[] Part(byte[] content)
    {
        // This is the CRC-32 that PNG uses: it starts with all bits set, covers the chunk type and
        // the data but not the length, and is inverted at the end.
        var sum = uint.MaxValue;
        foreach (var one in content)
        {
            sum ^= one;
            // The multiplication applies the polynomial only if the bit shifted out is 1.
            for (var bit = 0; bit < 8; bit++)
                sum = (sum >> 1) ^ ((sum & 1) * 0xEDB88320);
        }
        // Four bytes for the length in front and four for the checksum behind.
        var part = new byte[content.Length + 8];
        // The content starts with the chunk type of four letters, which the length in a PNG does
        // not count.
        BinaryPrimitives.WriteInt32BigEndian(part, content.Length - 4);
        content.CopyTo(part, 4);
        BinaryPrimitives.WriteUInt32BigEndian(part.AsSpan(^4..), ~sum);
        return part;
    }

    [Fact]
    public void A_larger_picture_replaces_a_smaller_one_that_is_no_longer_shown()
    {
        var small = Get("a", "row", 64)!;
        // Later answers are 256 pixels wide, while the picture already loaded keeps its 64.
        _side = 256;
        var large = Get("a", "page", 256)!;
        Assert.Equal((64, 256), (small.Width, large.Width));
        // The small picture is still held by "row", yet a new user gets the large one, even for a
        // size of 64.
        Assert.Same(large, Get("a", "other row", 64));
        _textures.ReleaseImage(small, "row");
        // A zero handle means that the picture is disposed. It was already replaced, so its last
        // release frees it at once.
        Assert.Equal(IntPtr.Zero, small.Handle);
        _textures.ReleaseImage(large, "page");
        _textures.ReleaseImage(large, "other row");
        // The large picture has no user left but was not replaced, so it stays in memory for the
        // next request.
        Assert.Same(large, Get("a", "page", 256));
    }

    /// <summary>Drawing a disposed picture would crash the program.</summary>
    [Fact]
    public void A_picture_released_by_one_user_stays_for_others_who_waited_for_it()
    {
        // This runs to its first await immediately, so its request comes before that of "face".
        // When the picture arrives, it may release and replace it before "face" has looked at its
        // own result.
        var brief = ShowBriefly();
        var shown = _textures.GetTexture("https://host/upload/a.jpg", "face", 64);
        Assert.True(Host.StepWhileWaiting(() => shown.IsCompleted && brief.IsCompleted));
        Assert.True(shown.Result!.Handle != 0);

        async Task ShowBriefly()
        {
            _textures.ReleaseImage(await _textures.GetTexture("https://host/upload/a.jpg", "other face", 64), "other face");
            BringLarger();
        }
    }

    [Fact]
    public void An_avatar_hidden_and_shown_again_while_loading_keeps_its_picture()
    {
        // The same user asks twice for one address, as when an avatar is hidden and shown during
        // the load. The release of the first request must not end the hold of the second.
        var (stale, shown) = (
            _textures.GetTexture("https://host/upload/a.jpg", "face", 64),
            _textures.GetTexture("https://host/upload/a.jpg", "face", 64)
        );
        Assert.True(Host.StepWhileWaiting(() => stale.IsCompleted && shown.IsCompleted));
        _textures.ReleaseImage(stale.Result, "face");
        BringLarger();
        Assert.True(shown.Result!.Handle != 0);
    }

    /// <summary>
    /// Puts a picture of 128 pixels in the place of the one of 64. A replaced picture without users
    /// is disposed, so a lost user shows up as a zero handle in the calling tests.
    /// </summary>
    private void BringLarger()
    {
        using var surface = SKSurface.Create(new SKImageInfo(128, 128));
        _textures.AddUploadedImage("https://host/upload/a.jpg", surface.Snapshot(), []);
    }

    [Fact]
    public void Only_pictures_that_are_not_shown_are_removed_from_a_full_cache()
    {
        // Each picture takes 2000 × 2000 × 4 bytes, which is 16 MB, so the eight of this test need
        // 128 MB.
        _side = 2000;
        var shown = Get("0", "user")!;
        var others = Enumerable
            .Range(1, 7)
            .Select(i =>
            {
                var image = Get($"{i}", "user")!;
                _textures.ReleaseImage(image, "user");
                return image;
            })
            .ToList();
        // The shown picture is the oldest but has a user. Among the released ones the first is
        // dropped and the latest stays.
        Assert.NotEqual(IntPtr.Zero, shown.Handle);
        Assert.Equal(IntPtr.Zero, others[0].Handle);
        Assert.NotEqual(IntPtr.Zero, others[^1].Handle);
    }

    [Theory]
    [InlineData("missing")]
    [InlineData("broken")]
    public void A_picture_that_cannot_be_loaded_is_null(string name) => Assert.Null(Get(name, "user"));

    /// <summary>
    /// Steps the host until the task is complete. Reading Result earlier would block the thread
    /// that has to do the stepping.
    /// </summary>
    private T Done<T>(Task<T> load)
    {
        Assert.True(Host.StepWhileWaiting(() => load.IsCompleted));
        return load.Result;
    }

    [Fact]
    public void Both_players_get_the_same_stock_pictures_and_never_one_twice_in_a_row()
    {
        var theirs = New();
        SKImage? last = null;
        for (var i = 0; i < 5; i++)
        {
            var picture = Done(_textures.GetRandomImage());
            // The managers decode their own copies, so the pixels are compared and not the
            // objects.
            Assert.Equal(picture.PeekPixels().GetPixelSpan(), Done(theirs.GetRandomImage()).PeekPixels().GetPixelSpan());
            Assert.NotSame(last, picture);
            last = picture;
        }
    }

    [Fact]
    public void A_reference_names_a_stock_picture_or_one_of_the_players_own()
    {
        var stock = Done(_textures.GetModImageSprite(_textures.stockImages[3], ModImageSize.Full, this));
        // Only the file name is set here, which is enough to find the stock picture.
        var named = new ModImage { fileName = _textures.stockImages[3].fileName };
        Assert.Same(stock, Done(_textures.GetModImageSprite(named, ModImageSize.Full, this)));
        Assert.Equal(256, Done(_textures.GetModImageSprite(named, ModImageSize.Thumbnail, this))!.Width);
        Assert.NotNull(Done(_textures.GetModImageSprite(new ModImage { fileName = "abc", isCustom = true }, ModImageSize.Thumbnail, this)));
        // Stock pictures caused no request. The custom one is looked up below playerImageAssetURL,
        // with the thumbnail width of 256 in its path.
        Assert.Equal(["/upload/w_256/PlayerContent/abc"], _asked);
        Assert.Null(Done(_textures.GetModImageSprite(new ModImage { fileName = "unknown" }, ModImageSize.Full, this)));
        // References also come from other players.
        foreach (var name in (string[])["../../secret", "https://elsewhere/a", "/a"])
            Assert.Null(Done(_textures.GetModImageSprite(new ModImage { fileName = name, isCustom = true }, ModImageSize.Full, this)));
        // Still only the request for "abc": the unknown name and the three names that point
        // elsewhere gave null without a download.
        Assert.Single(_asked);
    }

    /// <summary>Levels and options of other players can have hundreds of pictures, which would take gigabytes.</summary>
    [Fact]
    public void Pictures_of_a_level_stay_below_the_memory_limit()
    {
        // Loads the pictures in the batches of the level spawner, releases them and returns the
        // megabytes they took together. Pictures refused because of the limit are null and count
        // as nothing.
        float Show(string level, int pictures, ModImageSize size)
        {
            // Levels load all their pictures at the same time.
            var shown = Enumerable
                .Range(0, pictures)
                .Select(i => new ModImage { fileName = $"{level}{i}", isCustom = true })
                .Chunk(GameLabLevelSpawner.Batch)
                .SelectMany(some => Done(Task.WhenAll(some.Select(image => _textures.GetModImageSprite(image, size, this)))))
                .ToList();
            // Four bytes per pixel, so 1024 × 1024 pixels are 4.19 MB.
            var taken = shown.OfType<SKImage>().Sum(image => image.Width * image.Height * 4 / 1e6f);
            foreach (var image in shown)
                _textures.ReleaseImage(image, this);
            return taken;
        }
        _side = 1024;
        // All 60 would take 252 MB. The range allows 22 to 28 of them.
        Assert.InRange(Show("a", 60, ModImageSize.Full), 90, 120);
        // The memory is free again for the next level, which has few pictures.
        Assert.InRange(Show("b", 10, ModImageSize.Full), 41, 43);
        // High and narrow pictures count with their real size.
        _width = 110;
        // One picture of 110 × 1024 pixels takes 0.45 MB, and all 400 would take 180 MB. If they
        // counted as squares, only about 25 would load, or 11 MB.
        Assert.InRange(Show("c", 400, ModImageSize.Full), 90, 120);
    }

    [Fact]
    public void A_level_starts_without_pictures_that_load_too_slowly()
    {
        AppCode.RegisterTemplates();
        using var scope = new Scope(null, bindings => bindings.Instance(_textures));
        var card = scope.Instantiate(PlayerImageMinigameAsset.Card, null)!.FindChild<PlayerImageMinigameAsset>(true)!;
        var ready = card.Setup("""{"fileId":"slow"}""");
        // The picture that the whole round needs.
        var puzzle = scope.Add<RoundPicture>(card.Node).Load(new ModImage { fileName = "slow puzzle", isCustom = true });
        // The two steps add up to 11 seconds, so the limit for waiting lies between 5 and 11.
        Host.StepFor(5);
        Assert.False(ready.IsCompleted || puzzle.IsCompleted);
        Host.StepFor(6);
        Assert.Equal((true, true), (ready.IsCompletedSuccessfully, card.IsEmpty));
        // The download of the puzzle is still held back here, so the round has received another
        // picture in its place.
        Assert.NotNull(Done(puzzle));
        _slow.SetResult();
        // A picture that comes too late for the start still fills its card.
        Assert.True(Host.StepWhileWaiting(() => !card.IsEmpty));
    }

    [Theory]
    [InlineData("level")]
    [InlineData("list of games")]
    public void All_pictures_load_and_avatars_do_not_wait_for_those_of_a(string other)
    {
        Task<SKImage?> Load(string name) =>
            other == "level"
                ? _textures.GetModImageSprite(new ModImage { fileName = name, isCustom = true }, ModImageSize.Thumbnail, this)
                : _textures.GetGamePicture($"https://host/upload/{name}.png", this, 256);
        // 200 loads that hang until _slow is completed. At 64 × 64 pixels they take 3 MB together
        // and do not reach the memory limit.
        var level = Enumerable.Range(0, 200).Select(i => Load($"slow{i}")).ToList();
        var face = _textures.GetTexture("https://host/upload/face.jpg", this);
        Assert.NotNull(Done(face));
        // A round does not wait for the pictures of a list either.
        var puzzle = _textures.GetModImageSprite(new ModImage { fileName = "puzzle", isCustom = true }, ModImageSize.Thumbnail, this);
        // Only the pictures of a list must let the puzzle pass. Those of a level may delay it, so
        // there it is checked after the release.
        if (other != "level")
            Assert.NotNull(Done(puzzle));
        _slow.SetResult();
        Assert.All(level.Append(puzzle), picture => Assert.NotNull(Done(picture)));
    }

    [Fact]
    public void An_uploaded_picture_is_not_downloaded_after_the_next_start_either()
    {
        using var surface = SKSurface.Create(new SKImageInfo(90, 90));
        var image = surface.Snapshot();
        _textures.AddUploadedImage("https://host/upload/PlayerContent/mine.jpg", image, image.Encode().ToArray());
        // The uploaded picture is only 90 pixels wide but satisfies a request for 1024, because no
        // larger version is to be had.
        Assert.Same(image, Done(_textures.GetTexture("https://host/upload/PlayerContent/mine.jpg", this, 1024)));
        // GetFiles throws if the folder does not exist yet, so its existence is checked first.
        Assert.True(Host.StepWhileWaiting(() => Directory.Exists(Pictures) && Directory.GetFiles(Pictures, "*.cachedImage").Length == 1));
        Assert.Equal(90, Done(New().GetTexture("https://host/upload/PlayerContent/mine.jpg", this, 90))!.Width);
        Assert.Empty(_asked);
    }

    [Fact]
    public void A_picture_that_arrives_after_its_address_changed_is_not_shown()
    {
        using var scope = new Scope(null, bindings => bindings.Instance(_textures));
        var node = new Node("Picture");
        var remote = node.Add<RemoteTexture>();
        remote.DefaultKey = "icons/star";
        scope.Inject(node);
        // Both addresses are set before a step, so the first load is still running when the second
        // replaces it.
        remote.url = "https://host/upload/first.jpg";
        remote.url = "https://host/upload/second.jpg";
        Assert.False(remote.isLoaded);
        Assert.True(Host.StepWhileWaiting(() => remote.isLoaded));
        Assert.Same(Get("second", "other"), node.Get<TexturePicture>()!.Image);
        // The file name of this address is the key of a built-in sprite. It is shown at once
        // without a load, and the earlier photo is taken away.
        remote.url = "https://host/upload/v1/coin-1.png";
        Assert.Equal((true, "coin-1", null), (remote.isLoaded, node.Get<SpritePicture>()!.Key, node.Get<TexturePicture>()!.Image));
        node.On = false;
        // Hiding the node brings back the default sprite and forgets the loaded state.
        Assert.Equal((false, "icons/star"), (remote.isLoaded, node.Get<SpritePicture>()!.Key));
    }

    [Fact]
    public void The_disk_cache_deletes_files_unused_for_a_month_and_the_oldest_when_it_is_full()
    {
        // A folder without another cache.
        var folders = new AppFolders(Path.Combine(Folders.Root, "full"));
        var pictures = Directory.CreateDirectory(Path.Combine(folders.Temporary, "images")).FullName;
        void Put(string name, int megabytes, double daysAgo)
        {
            var path = Path.Combine(pictures, name);
            using (var file = File.Create(path))
                file.SetLength(megabytes * 1_000_000);
            // The time of the last write stands for the last use of a file.
            File.SetLastWriteTimeUtc(path, DateTime.UtcNow.AddDays(-daysAgo));
        }
        // Sorted, since the order of GetFiles is not guaranteed.
        string Left() => string.Concat(Directory.GetFiles(pictures).Select(Path.GetFileName).Order());

        Put("a", 1, 30.01);
        Put("b", 10, 29.9);
        var cache = new ImageDiskCache(folders, new WebClient(new Web(this)));
        // A new cache removes expired files by itself, but not before its constructor returns, so
        // the test waits. 30.01 days are too old, 29.9 are not.
        Assert.True(Host.StepWhileWaiting(() => Left() == "b"));
        Put("c", 10, 3);
        Put("d", 10, 2);
        Put("e", 10, 1);
        cache.DownsizeCache(handleExpiration: false);
        // The four files take exactly the capacity of 40 MB, which is still allowed.
        Assert.Equal("bcde", Left());
        Put("f", 1, 0);
        cache.DownsizeCache(handleExpiration: false);
        // With 41 MB the oldest files go first: 31 MB without b, 21 without c and 11 without d.
        // Cleaning thus frees far more than the one megabyte in excess.
        Assert.Equal("ef", Left());
        Assert.Equal("Entries: 2, Size: 11.00mb, Capacity: 27.50%", cache.StatusString());
    }
}
