using System.Net;
using SkiaSharp;
using WebClient = Engine.WebClient;

namespace Velmora.Tests;

public class TextureManagerTests : TestApp
{
    private readonly List<string> _asked = [];
    private readonly TextureManager _textures;
    private int _side = 64;

    public TextureManagerTests() => _textures = New();

    private TextureManager New() => new(new ImageDiskCache(Folders, new WebClient(new Web(this))));

    private sealed class Web(TextureManagerTests test) : HttpMessageHandler
    {
        protected override Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancellationToken)
        {
            string path = request.RequestUri!.AbsolutePath;
            test._asked.Add(path);
            if (path.Contains("missing")) return Task.FromResult(new HttpResponseMessage(HttpStatusCode.NotFound));
            using var surface = SKSurface.Create(new SKImageInfo(test._side, test._side));
            using var image = surface.Snapshot();
            using var data = image.Encode(SKEncodedImageFormat.Png, 100);
            return Task.FromResult(new HttpResponseMessage(HttpStatusCode.OK) { Content = new ByteArrayContent(path.Contains("broken") ? [1, 2, 3] : data.ToArray()) });
        }
    }

    private SKImage? Get(string name, object user, int size = 0, TextureManager? from = null)
    {
        var load = (from ?? _textures).GetTexture($"https://host/upload/v1/{name}.jpg", user, size);
        Assert.True(Host.StepWhileWaiting(() => load.IsCompleted));
        return load.Result;
    }

    [Fact]
    public void A_picture_is_loaded_once_for_all_who_show_it_and_kept_for_the_next_start()
    {
        var both = Task.WhenAll(_textures.GetTexture("https://host/upload/a.jpg", 1, 64), _textures.GetTexture("https://host/upload/a.jpg", 2, 64));
        Assert.True(Host.StepWhileWaiting(() => both.IsCompleted));
        Assert.Same(both.Result[0], both.Result[1]);
        Assert.Same(both.Result[0], Get("a", 3, 32));
        Assert.Equal(["/upload/w_64/a.jpg"], _asked);
        Get("kept", 1);
        Assert.True(Host.StepWhileWaiting(() => Directory.GetFiles(Path.Combine(Folders.Temporary, "images"), "*.cachedImage").Length == 2));
        Assert.NotNull(Get("kept", 1, from: New()));
        Assert.Equal(2, _asked.Count);
    }

    [Fact]
    public void A_larger_one_takes_the_place_of_a_smaller_when_nobody_shows_it_any_more()
    {
        var small = Get("a", "row", 64)!;
        _side = 256;
        var large = Get("a", "page", 256)!;
        Assert.Equal((64, 256), (small.Width, large.Width));
        Assert.Same(large, Get("a", "other row", 64));
        _textures.ReleaseImage(small, "row");
        Assert.Equal(IntPtr.Zero, small.Handle);
        _textures.ReleaseImage(large, "page");
        _textures.ReleaseImage(large, "other row");
        Assert.Same(large, Get("a", "page", 256));
    }

    [Fact]
    public void Only_pictures_that_nobody_shows_make_room()
    {
        _side = 2000;
        var shown = Get("0", "user")!;
        var others = Enumerable.Range(1, 7).Select(i =>
        {
            var image = Get($"{i}", "user")!;
            _textures.ReleaseImage(image, "user");
            return image;
        }).ToList();
        Assert.NotEqual(IntPtr.Zero, shown.Handle);
        Assert.Equal(IntPtr.Zero, others[0].Handle);
        Assert.NotEqual(IntPtr.Zero, others[^1].Handle);
    }

    [Theory]
    [InlineData("missing")]
    [InlineData("broken")]
    public void A_picture_that_cannot_be_had_is_none(string name) => Assert.Null(Get(name, "user"));
}
