/*
 * Tests the way of a player's photo from a file through cropping and turning to the upload, and
 * the refusal of harmful or broken picture files. Open brings up the upload panel with a generated
 * picture; a tap then sends the crop to Web, a handler that answers from _status and _reply once
 * _line is completed. Requests, sent bytes and the addresses passed to the account are collected
 * in fields that the tests check. Work runs in the background, so the tests wait with
 * StepWhileWaiting. The last tests call PhotoFile directly, without a panel.
 */
using System.Diagnostics;
using System.Net;
using SkiaSharp;
using WebClient = Engine.WebClient;

namespace Velmora.Tests;

public class PhotoUploadTests : StageTests
{
    /// <summary>
    /// The _photos list holds the addresses handed to the account, and _requests the path and
    /// authorization of each upload. An upload can thus be under way while _photos is still empty.
    /// </summary>
    private readonly List<string> _photos = [],
        _requests = [];
    private byte[] _sent = [];
    private HttpStatusCode _status = HttpStatusCode.OK;
    /// <summary>
    /// Each answer waits for this task. The completed default answers at once; an unfinished one
    /// acts as a connection that hangs.
    /// </summary>
    private Task _line = Task.CompletedTask;
    private string _reply =
        """{"url":"http://images.invalid/zingwell/image/upload/v7/PlayerContent/abc.jpg","version":7,"public_id":"PlayerContent/abc"}""";

    private sealed class Web(Func<HttpRequestMessage, Task<HttpResponseMessage>> answer) : HttpMessageHandler
    {
        protected override Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancellationToken) =>
            answer(request);
    }

    protected override void Bind(Bindings bindings)
    {
        Player.pvpId = "ab1cd";
        bindings.Instance(Substitute.For<IIQXPManager>());
        var account = Substitute.For<IConnectionManager>();
        // Stands for an account that accepts every address: it records the address and reports
        // true to the callback at once.
        account
            .WhenForAnyArgs(a => a.UploadPhotoUrl(null, ""))
            .Do(call =>
            {
                _photos.Add(call.ArgAt<string>(0));
                call.Arg<Action<bool>>()(true);
            });
        bindings.Instance(account);
        bindings.Instance(
            new WebClient(
                new Web(async request =>
                {
                    // Recorded before the wait, so that a test can see that an upload has begun
                    // although its answer is outstanding.
                    _requests.Add($"{request.RequestUri!.AbsolutePath} {request.Headers.Authorization}");
                    await _line;
                    foreach (var part in (MultipartFormDataContent)request.Content!)
                    {
                        // The file name contains the pvpId set above. Quotes are trimmed because
                        // the header value may carry them.
                        if (part.Headers.ContentDisposition!.FileName?.Trim('"') == "userab1cd.jpg")
                            _sent = await part.ReadAsByteArrayAsync();
                    }

                    return new(_status) { Content = new StringContent(_reply) };
                })
            )
        );
    }

    /// <summary>A picture with a red, a green and a blue square of 100 pixels, side by side.</summary>
    private string Picture()
    {
        using var surface = SKSurface.Create(new SKImageInfo(300, 100));
        SKColor[] colors = [SKColors.Red, SKColors.Lime, SKColors.Blue];
        for (var i = 0; i < 3; i++)
        {
            using var paint = new SKPaint { Color = colors[i] };
            surface.Canvas.DrawRect(i * 100, 0, 100, 100, paint);
        }
        using var image = surface.Snapshot();
        using var data = image.Encode(SKEncodedImageFormat.Png, 100);
        var path = Path.Combine(Folders.Root, "photo.png");
        File.WriteAllBytes(path, data.ToArray());
        return path;
    }

    /// <summary>
    /// Samples five points, given in tenths of the width and height: left, middle and right at half
    /// height, then top and bottom at half width. A crop of only the green square gives "ggg gg".
    /// The limit of 200 leaves room for JPEG losses, and whatever is neither red nor green counts
    /// as blue.
    /// </summary>
    private static string Colors(byte[] jpeg)
    {
        using var picture = SKBitmap.Decode(jpeg);
        char Name(int x, int y) =>
            picture.GetPixel(x * picture.Width / 10, y * picture.Height / 10) is var c && c.Red > 200 ? 'r'
            : c.Green > 200 ? 'g'
            : 'b';
        return $"{Name(1, 5)}{Name(5, 5)}{Name(9, 5)} {Name(5, 1)}{Name(5, 9)}";
    }

    /// <summary>
    /// ChangePhotoPanel lies below, so closing the upload panel leads back to it. Loading is
    /// asynchronous, so the method returns only after a picture is present and one more frame has
    /// run.
    /// </summary>
    private ImageUploadPanel Open(List<bool> results)
    {
        Screens.SetRootPanelGeneric<ChangePhotoPanel>(animate: false);
        var panel = Screens.PushGeneric<ImageUploadPanel>(animate: false);
        panel.LoadImage(Picture(), results.Add);
        Assert.True(Host.StepWhileWaiting(() => panel.Node.FindChildren<TexturePicture>().Any(picture => picture.Image != null)));
        Host.Step();
        return panel;
    }

    [Fact]
    public void The_part_in_the_frame_becomes_the_photo()
    {
        var results = new List<bool>();
        var panel = Open(results);
        var widget = panel.Node.FindChild<ImageUploadWidget>()!;
        // The picture is three squares wide and the frame shows one, starting at the middle, which
        // is green.
        Assert.Equal("ggg gg", Colors(widget.Crop().Result));
        var frame = panel.Node.FindChild<ScrollView>()!;
        var side = frame.Node.Box.Size.X;
        // An offset of 1.5 sides shows the range from 1.5 to 2.5 squares: green on the left, blue
        // on the right. The middle sample lies on the border, so the pattern accepts any color
        // there.
        frame.Offset = new(side * 1.5f, 0);
        Assert.Matches("g.b", Colors(widget.Crop().Result));
        // A quarter turn clockwise: the left side is now at the top.
        var picture = widget.Node.FindChild<TexturePicture>()!;
        // Turning yields a new image object, so the wait below compares with the old one.
        var upright = picture.Image;
        Host.Tap(panel.Node, "Turn");
        Assert.True(Host.StepWhileWaiting(() => picture.Image != upright));
        Host.StepFor(0.5);
        // The picture is now one square wide and three high, with red on top. Half a side down,
        // the frame shows red above green, and the samples at half height fall on the border.
        frame.Offset = new(0, side * 0.5f);
        Assert.Matches("... rg", Colors(widget.Crop().Result));

        Host.Tap(panel.Node, "Use this photo");
        Assert.True(Host.StepWhileWaiting(() => results.Count > 0));
        Assert.True(results.Single());
        Assert.Equal(["/v1_1/zingwell/upload Bearer token"], _requests);
        // The reply names an http address, but the account must receive it as https.
        Assert.Equal(["https://images.invalid/zingwell/image/upload/v7/PlayerContent/abc.jpg"], _photos);
        Assert.Matches("... rg", Colors(_sent));
        // A JPEG starts with 0xFF and a PNG does not, so the PNG source was encoded anew.
        Assert.Equal(0xFF, _sent[0]);
        Assert.IsType<ChangePhotoPanel>(Screens.CurrentPanel);

        // The next picture gets the same rotation.
        Host.StepFor(1);
        // The variable picture still refers to the object from the first panel, so this part
        // relies on the panel being reused. The source is 300 by 100; 100 by 300 shows that the
        // turn was applied on loading.
        Screens.PushGeneric<ImageUploadPanel>(animate: false).LoadImage(Picture(), results.Add);
        Assert.True(Host.StepWhileWaiting(() => picture.Image != null));
        Assert.Equal((100, 300), (picture.Image!.Width, picture.Image.Height));
    }

    [Fact]
    public void A_chosen_photo_is_uploaded_although_the_window_closes_at_once()
    {
        var panel = Open([]);
        Host.Tap(panel.Node, "Use this photo");
        // No step lies between the tap and the end, so quitting itself must let the upload finish.
        Host.Quit();
        Assert.Single(_photos);
    }

    [Fact]
    public void A_chosen_photo_is_uploaded_at_the_next_start_after_the_game_was_killed()
    {
        var panel = Open([]);
        // This task never completes, so the first request never gets an answer, as if the game had
        // died meanwhile.
        _line = new TaskCompletionSource().Task;
        Host.Tap(panel.Node, "Use this photo");
        Assert.True(Host.StepWhileWaiting(() => _requests.Count == 1));
        Assert.Empty(_photos);
        // The first request keeps waiting for the old task, so the photo recorded below can only
        // come from a new request.
        _line = Task.CompletedTask;
        // The player is signed in again.
        Player.Ready();
        Assert.True(Host.StepWhileWaiting(() => _photos.Count > 0));
        Host.StepFor(0.1);
        // The stored entry must be gone after success, or the photo would be sent again at a later
        // start.
        Assert.False(VelmoraPrefs.Store.Has($"{RetryQueue.Prefix}photo_{Player.velmoraID}"));
        Assert.Single(_photos);
    }

    [Fact]
    public void An_unsent_photo_waits_while_another_player_is_signed_in()
    {
        var (panel, line, chosenBy) = (Open([]), new TaskCompletionSource(), Player.velmoraID);
        _line = line.Task;
        Host.Tap(panel.Node, "Use this photo");
        Assert.True(Host.StepWhileWaiting(() => _requests.Count == 1));
        // The player changes while the request is under way. Its answer must not give the photo to
        // the new player, nor may that player's sign-in send it; it goes out once the first player
        // is back.
        Player.velmoraID = "eva";
        line.SetResult();
        Assert.True(Host.StepWhileWaiting(() => Alert.StartsWith("Upload error")));
        Player.Ready();
        Host.StepFor(1);
        Assert.Empty(_photos);

        Player.velmoraID = chosenBy;
        Player.Ready();
        Assert.True(Host.StepWhileWaiting(() => _photos.Count > 0));
    }

    /// <summary>
    /// The file has 130 bytes whatever size it claims, so the claim alone decides. 4000 by 4000 is
    /// 16 million pixels and is accepted; 400 million and 150 million are refused, the latter
    /// although one side is only 5.
    /// </summary>
    [Theory]
    [InlineData(300, 200, true)]
    [InlineData(4000, 4000, true)]
    [InlineData(20_000, 20_000, false)]
    [InlineData(5, 30_000_000, false)]
    public void A_small_file_that_claims_a_huge_picture_is_not_read(int width, int height, bool read)
    {
        // A bitmap file that ends after its header.
        byte[] file =
        [
            .. "BM"u8,
            .. new byte[8],
            54,
            0,
            0,
            0,
            40,
            0,
            0,
            0,
            .. BitConverter.GetBytes(width),
            .. BitConverter.GetBytes(height),
            1,
            0,
            24,
            0,
            .. new byte[100],
        ];
        using var picture = PhotoFile.Decode(file, 100);
        Assert.Equal(read, picture != null);
    }

    /// <summary>
    /// An archive from another person may contain such files, and the file browser reads every file with a picture's extension.
    /// </summary>
    [Theory, InlineData("mkfifo PIPE && ln -s PIPE photo.png"), InlineData("truncate -s 1G photo.png")]
    public void A_pipe_or_huge_file_named_like_a_photo_is_not_read(string made)
    {
        // The commands need a Unix shell, so on Windows the test ends without checking anything.
        if (OperatingSystem.IsWindows())
            return;
        using (var making = Process.Start(new ProcessStartInfo("sh", ["-c", made]) { WorkingDirectory = Folders.Root })!)
            making.WaitForExit();
        var before = GC.GetTotalAllocatedBytes();
        // Opening a pipe that has no writer can block forever. Reading on another thread lets the
        // wait below fail instead of hanging the test.
        var reading = Task.Run(() => PhotoFile.Load(Path.Combine(Folders.Root, "photo.png"), 100));
        Assert.True(Host.StepWhileWaiting(() => reading.IsCompleted));
        Assert.Null(reading.Result);
        // The counter covers the whole process, so the limit is generous, yet it is under half of
        // the 1 GB that a full read would take.
        Assert.InRange(GC.GetTotalAllocatedBytes() - before, 0, 500_000_000);
    }

    /// <summary>
    /// An empty reply counts as a failure even with status OK. Only the Forbidden case shows the
    /// server's own message, leaves the panel and reports false; in the others the callback is not
    /// called, as the player may retry.
    /// </summary>
    [Theory]
    [InlineData(HttpStatusCode.OK, "", "Upload error.\nTry again later", true)]
    [InlineData(HttpStatusCode.InternalServerError, """{ "message": "Null" }""", "Upload error.\nTry again later", true)]
    [InlineData(HttpStatusCode.Forbidden, """{ "message": "Remove some pictures." }""", "Upload error.\nRemove some pictures.", false)]
    public void A_failed_upload_shows_an_error_and_keeps_the_old_photo(HttpStatusCode status, string reply, string told, bool framed)
    {
        (_status, _reply) = (status, reply);
        var results = new List<bool>();
        var panel = Open(results);
        Host.Tap(panel.Node, "Use this photo");
        Assert.True(Host.StepWhileWaiting(() => Alert == told));
        Host.StepFor(1);
        Host.Tap(Screens.CurrentPopup!.Node, "Close");
        Host.StepFor(1);
        // After an error without a refusal, the picture stays so that the player can retry.
        Assert.Equal(framed, Screens.CurrentPanel == panel);
        Assert.Equal(framed ? [] : [false], results);
        Assert.Empty(_photos);
    }

    [Fact]
    public void A_file_that_is_no_picture_shows_an_error_and_goes_back_once()
    {
        // With a third panel at the bottom, going back twice would end at SocialPanel, which the
        // last assertion would reveal.
        Screens.SetRootPanelGeneric<SocialPanel>(animate: false);
        Screens.PushGeneric<ChangePhotoPanel>(animate: false);
        var panel = Screens.PushGeneric<ImageUploadPanel>(animate: false);
        var results = new List<bool>();
        // The test assembly is a file that surely exists but is no picture.
        panel.LoadImage(typeof(PhotoUploadTests).Assembly.Location, results.Add);
        Assert.True(Host.StepWhileWaiting(() => Alert.Contains("problem loading")));
        Host.StepFor(1.5);
        Assert.Contains("problem loading", Alert);
        Host.StepFor(2);
        Assert.Equal([false], results);
        Assert.IsType<ChangePhotoPanel>(Screens.CurrentPanel);
    }

    /// <summary>Many phones write such files.</summary>
    [Fact]
    public void The_players_own_photo_with_an_appended_video_is_read()
    {
        var (path, film) = (Picture(), new byte[4_000_000]);
        // The fixed seed gives the same bytes in each run.
        new Random(1).NextBytes(film);
        using (var drawing = SKImage.FromEncodedData(path))
        using (var photo = drawing.Encode(SKEncodedImageFormat.Jpeg, 90))
            File.WriteAllBytes(path, [.. photo.ToArray(), .. film]);
        using var picture = PhotoFile.Load(path, 100);
        Assert.NotNull(picture);
    }

    /// <summary>Each scan decodes the whole picture again, but needs only a few bytes in the file.</summary>
    [Theory, InlineData(10, true), InlineData(60, false)]
    public void A_downloaded_JPEG_with_dozens_of_scans_is_not_read(int passes, bool isRead)
    {
        List<byte> file =
        [
            0xFF,
            0xD8,
            .. Part(0xDB, [0, .. Enumerable.Repeat((byte)1, 64)]),
            .. Part(0xC2, [8, 0, 8, 0, 8, 1, 1, 0x11, 0]),
            .. Part(0xC4, [0x00, 1, .. new byte[16]]),
            .. Part(0xC4, [0x10, 1, .. new byte[16]]),
            .. Pass(0, 0, 0),
        ];
        file.AddRange(Pass(1, 63, 0x0D));
        // One pass is in the list above and one was added after it, so the file has exactly the
        // given number: 10 is 1 + 1 + 8. The last byte falls from 0xDC by 0x11 per pass to 0x10
        // and then starts again at 0xDC. A pass takes only 11 bytes, so 60 of them stay under 1
        // KB.
        for (var pass = 2; pass < passes; pass++)
            file.AddRange(Pass(1, 63, (byte)(0xDC - 0x11 * ((pass - 2) % 13))));
        using var picture = PhotoFile.Decode([.. file, 0xFF, 0xD9], 100);
        Assert.Equal(isRead, picture != null);

        // The length in a JPEG segment includes its own two bytes, hence the + 2. Its high byte is
        // fixed at 0, so the content may have at most 253 bytes.
        static byte[] Part(byte kind, byte[] content) => [0xFF, kind, 0, (byte)(content.Length + 2), .. content];
        static byte[] Pass(byte from, byte to, byte bits) => [.. Part(0xDA, [1, 1, 0, from, to, bits]), 0x7F];
    }
}
