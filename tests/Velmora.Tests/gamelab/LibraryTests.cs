/*
 * Runs the asset library and its popups against two simulated services: Keep answers the library
 * requests of the game server, and Answer handles picture downloads and uploads over HTTP. Bind
 * connects both, and the constructor steps the host until the first list has arrived, so the tests
 * start with a filled library. The tests then tap through the real popups and step the host, since
 * requests, loading and animations advance only with it. They check the library itself, the
 * alerts, the requests in Asked and the files in _uploads.
 */
using System.Net;
using System.Numerics;
using SkiaSharp;
using WebClient = Engine.WebClient;

namespace Velmora.Tests;

/// <summary>Tests the player's own pictures: uploading, collecting, fitting into shapes and deleting.</summary>
public sealed class LibraryTests : StageTests
{
    /// <summary>
    /// Filled by Answer with one entry per upload. Name holds the file name and the content type,
    /// separated by a space.
    /// </summary>
    private readonly List<(string Name, byte[] Bytes, string Preset)> _uploads = [];
    /// <summary>
    /// Numbers the collections that are created without an id or a file name: the first becomes
    /// "set1", the next "set2".
    /// </summary>
    private int _entries;

    public LibraryTests() => Host.StepUntil(() => Library.initComplete, 1);

    /// <summary>
    /// Passes each HTTP request to a function, so that the web client needs no network.
    /// </summary>
    private sealed class Web(Func<HttpRequestMessage, Task<HttpResponseMessage>> answer) : HttpMessageHandler
    {
        protected override Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancellationToken) =>
            answer(request);
    }

    protected override void Bind(Bindings bindings)
    {
        // Becomes a part of the upload's file name, "userab1cd.png".
        Player.pvpId = "ab1cd";
        Player.Ready();
        Server.On<LogEventRequest_AssetLibraryRequest>(Keep);
        bindings.Instance(Substitute.For<IIQXPManager>());
        bindings.Instance(new WebClient(new Web(Answer)));
    }

    private PlayerAssetLibraryManager Library => Main.Get<PlayerAssetLibraryManager>();
    /// <summary>
    /// Actions of the library requests so far. The first is the "List" that the library sends while
    /// it loads.
    /// </summary>
    private List<string> Asked => [.. Server.All<LogEventRequest_AssetLibraryRequest>().Select(request => request.Action!)];

    /// <summary>Answers like the server and keeps the library.</summary>
    private Reply Keep(LogEventRequest_AssetLibraryRequest request)
    {
        var entry = request.Params;
        // "List" gives the same four entries each time, whatever was created or removed before.
        // They include a sound, which the library leaves out, and a collection that names a
        // missing picture, "gone". The answer to "Create" and "UpdateCollection" repeats the sent
        // values. Its id is the sent id, else the file name, so that picture "three" gets the id
        // "three".
        return request.Action switch
        {
            "List" => Reply.With(
                new
                {
                    playerAssets = new object[]
                    {
                        new
                        {
                            id = "one",
                            assetType = "Image",
                            fileName = "one",
                            created = "2026-01-01T10:00:00.000Z",
                        },
                        new { id = "tune", assetType = "Audio" },
                        new
                        {
                            id = "set",
                            assetType = "ImageCollection",
                            displayName = "N/A",
                            fileNames = new[] { "two", "one", "gone" },
                        },
                        new
                        {
                            id = "two",
                            assetType = "Image",
                            fileName = "two",
                            created = "2026-01-02T10:00:00.000Z",
                        },
                    },
                }
            ),
            "Create" or "UpdateCollection" => Reply.With(
                new
                {
                    libraryAsset = new
                    {
                        id = entry!.GetString("id") ?? entry.GetString("fileName") ?? $"set{++_entries}",
                        assetType = entry.GetString("assetType"),
                        fileName = entry.GetString("fileName"),
                        fileNames = entry.GetStringList("fileNames"),
                        displayName = entry.GetString("displayName"),
                    },
                }
            ),
            _ => Reply.With(new { }),
        };
    }

    /// <summary>
    /// Gives the same red picture for each download, whatever the address. Other requests must be
    /// multipart forms with the parts "file" and "upload_preset", or the lookup throws.
    /// </summary>
    private async Task<HttpResponseMessage> Answer(HttpRequestMessage request)
    {
        if (request.Method == HttpMethod.Get)
            return new(HttpStatusCode.OK) { Content = new ByteArrayContent(Picture(SKColors.Red, png: true)) };
        // Names in a content disposition can be in quotes, which would spoil the keys.
        var parts = ((MultipartFormDataContent)request.Content!).ToDictionary(part => part.Headers.ContentDisposition!.Name!.Trim('"'));
        _uploads.Add(
            (
                parts["file"].Headers.ContentDisposition!.FileName!.Trim('"') + " " + parts["file"].Headers.ContentType,
                await parts["file"].ReadAsByteArrayAsync(),
                await parts["upload_preset"].ReadAsStringAsync()
            )
        );
        // The library takes the file name from the end of public_id, so the new picture is called
        // "new".
        return new(HttpStatusCode.OK)
        {
            Content = new StringContent(
                """{"url":"http://images.invalid/zingwell/image/upload/v7/PlayerContent/new.png","version":7,"public_id":"PlayerContent/new"}"""
            ),
        };
    }

    private static byte[] Picture(SKColor color, bool png)
    {
        using var surface = SKSurface.Create(new SKImageInfo(60, 40));
        surface.Canvas.Clear(color);
        using var image = surface.Snapshot();
        using var data = image.Encode(png ? SKEncodedImageFormat.Png : SKEncodedImageFormat.Jpeg, 90);
        return data.ToArray();
    }

    /// <summary>
    /// Writes the bytes to a file without an extension, so only the content tells what it is. Each
    /// call overwrites the same file. The method hides the System.IO class of the same name, which
    /// therefore needs its full name here.
    /// </summary>
    private string File(byte[] bytes)
    {
        var path = Path.Combine(Folders.Root, "picture");
        System.IO.File.WriteAllBytes(path, bytes);
        return path;
    }

    /// <summary>
    /// Centre of the node in screen coordinates, which the simulated pointers expect.
    /// </summary>
    private static Vector2 Place(Node node) => PointerSystem.ToScreen(node.ToWorld(node.Box.Area.Center));

    /// <summary>
    /// Needs an open popup.
    /// </summary>
    private void Press(string text) => Host.Tap(Screens.CurrentPopup!.Node, text);

    [Fact]
    public void The_library_changes_only_after_the_server_has_confirmed()
    {
        Assert.Equal(["one", "set", "two"], Library.allAssets.Select(asset => asset.id));
        // The order follows the creation dates: "two" was created a day after "one".
        Assert.Equal(["two", "one"], Library.playerImageAssets.LastUsedFirst().Select(image => image.fileName));
        var set = Library.PlayerImageCollectionAssets.Single();

        Server.On<LogEventRequest_AssetLibraryRequest>(Reply.Refused());
        Library.UpdateImageCollection(set, "N/A", ["one"]);
        Host.Step(2);
        Assert.Equal("refused", Alert);
        // Still "two", "one" and "gone": the refused change was not applied.
        Assert.Equal(3, set.size);
        Server.On<LogEventRequest_AssetLibraryRequest>(Reply.Lost);
        Library.RemoveAsset(set);
        // A lost reply needs more time than the two steps that are enough for an answer, because
        // the failure is reported later.
        Host.StepFor(2.5);
        Assert.Equal("Failed to remove asset from library", Alert);
        Library.AddImage("three");
        Host.StepFor(2.5);
        Assert.Equal("Failed to add asset to library", Alert);
        // Neither the failed removal nor the failed addition has left a trace.
        Assert.Equal(3, Library.allAssets.Count);

        Server.On<LogEventRequest_AssetLibraryRequest>(Keep);
        Library.AddImage("three");
        Library.UpdateImageCollection(set, "N/A", ["three"]);
        Host.Step(2);
        // The object from the start of the test is updated in place, so popups that hold it see
        // the new pictures.
        Assert.Equal(["three"], set.fileNames!);
        Assert.Equal(["one", "set", "two", "three"], Library.allAssets.Select(asset => asset.id));

        Signals.Fire(new ZingwellReloadSignal());
        // The signal empties the library at once, and the new list arrives some steps later.
        // "three" is then gone because Keep does not store it.
        Assert.Empty(Library.allAssets);
        Host.StepFor(0.5);
        Assert.Equal(["one", "set", "two"], Library.allAssets.Select(asset => asset.id));
    }

    /// <summary>
    /// Random pixels hardly compress as PNG, so JPEG gives the smaller file, as with a real photo.
    /// The fixed seed makes the same picture in each run, and the OR sets full alpha.
    /// </summary>
    private static byte[] Photo()
    {
        using var photo = new SKBitmap(60, 40);
        var chance = new Random(1);
        photo.Pixels = [.. photo.Pixels.Select(_ => new SKColor((uint)chance.Next() | 0xFF000000))];
        using var data = photo.Encode(SKEncodedImageFormat.Png, 100);
        return data.ToArray();
    }

    /// <summary>Uploads the smaller format: JPEG would blur a drawing, and the PNG of a photo is huge.</summary>
    [Theory]
    [InlineData(100, 0x89)]
    [InlineData(255, 0x89)]
    [InlineData(null, 0xFF)]
    public void A_picture_is_uploaded_in_the_smaller_format(int? alpha, byte firstByte)
    {
        // Null stands for the photo. A number is the alpha of a plain red picture, which is small
        // as PNG whether it is transparent or not.
        var picture = alpha is { } visible ? Picture(new(255, 0, 0, (byte)visible), png: true) : Photo();
        Main.Get<PlayerPictures>().Upload(File(picture), circleMode: false);
        var popup = Screens.FindPanel<UploadModImagePopup>();
        Assert.True(Host.StepWhileWaiting(() => popup.Node.FindChild<TexturePicture>(true)?.Image != null));
        Press("Use this photo");
        // The list starts with three assets, so the fourth is the upload.
        Assert.True(Host.StepWhileWaiting(() => Library.allAssets.Count == 4));
        var (name, bytes, preset) = Assert.Single(_uploads);
        // The name and the content type say PNG in all three cases, so the format shows only in
        // the first byte: 0x89 begins a PNG file and 0xFF a JPEG file.
        Assert.Equal(("userab1cd.png image/png", "zingwell_library", firstByte), (name, preset, bytes[0]));
        Assert.Equal("new", Library.playerImageAssets.Last().fileName);
        Host.StepFor(1);
        Assert.Null(Screens.CurrentPopup);
    }

    [Fact]
    public void A_file_that_is_not_a_picture_is_refused()
    {
        Main.Get<PlayerPictures>().Upload(File("<script>"u8.ToArray()), circleMode: false);
        Assert.True(Host.StepWhileWaiting(() => Alert == "Error: there was a problem loading the image"));
        Host.StepFor(4);
        Assert.Null(Screens.CurrentPopup);
        Assert.Empty(_uploads);
    }

    [Fact]
    public void A_new_collection_needs_enough_pictures_and_selects_new_uploads()
    {
        var editor = Screens.OpenPopup<EditImageCollectionPopup>(animate: false);
        // Three pictures are required, and null starts a new collection. After one tap, two are
        // still needed and there is no Save button yet.
        editor.Setup(3, null);
        Host.StepFor(0.5);
        var list = editor.Node.FindChild<CustomImageList_AssetLibrary>()!;
        Host.Tap(list.GetListItemForData("two")!.Node);
        Assert.Contains(editor.Node.FindChildren<Label>(), label => label.Text == "2 Images Needed");
        Assert.DoesNotContain(editor.Node.FindChildren<RaisedButton>(), slab => slab.Text == "Save");
        // The upload arrives while the editor is open and is selected without a tap. It therefore
        // comes second in the saved order, between the two tapped pictures.
        Library.AddImage("three");
        Host.StepFor(0.5);
        Host.Tap(list.GetListItemForData("one")!.Node);
        Host.StepFor(0.5);
        Press("Save");
        Host.Step(2);
        Assert.Equal(["two", "three", "one"], Library.PlayerImageCollectionAssets.Last().fileNames!);
    }

    [Fact]
    public void A_collection_is_sent_only_when_it_has_changed()
    {
        var set = Library.PlayerImageCollectionAssets.Single();
        // Drops "gone", so that the collection holds just the two pictures that exist.
        set.fileNames = ["two", "one"];
        var editor = Screens.OpenPopup<EditImageCollectionPopup>(animate: false);
        editor.Setup(0, set);
        Host.StepFor(0.5);
        var list = editor.Node.FindChild<CustomImageList_AssetLibrary>()!;
        Assert.Equal(["one", "two"], list.Data!);
        // The selection is empty until OnClick_Edit starts the editing.
        Assert.Empty(list.SelectedData);
        editor.OnClick_Edit();
        Press("Save");
        // Saving without a change sends nothing, so only the request from the start is there.
        Assert.Equal(["List"], Asked);

        Host.StepFor(1);
        // Opens the same popup object again, which is why editor and list can still be used below.
        Screens.OpenPopup<EditImageCollectionPopup>(animate: false).Setup(0, set);
        Host.StepFor(0.5);
        editor.OnClick_Edit();
        Host.StepFor(0.5);
        Host.Tap(list.GetListItemForData("two")!.Node);
        Host.StepFor(0.5);
        // The first tap takes "two" out of "two", "one", and the second adds it at the end. The
        // pictures are the same, but the new order "one", "two" counts as a change and is sent.
        Host.Tap(list.GetListItemForData("two")!.Node);
        Press("Save");
        Assert.Equal(["List", "UpdateCollection"], Asked);
        Assert.Equal(["one", "two"], set.fileNames!);
    }

    [Fact]
    public void A_long_press_removes_a_picture_without_selecting_it()
    {
        var editor = Screens.OpenPopup<EditImageCollectionPopup>(animate: false);
        editor.Setup(0, null);
        Host.StepFor(0.5);
        var list = editor.Node.FindChild<CustomImageList_AssetLibrary>()!;
        var place = Place(list.GetListItemForData("one")!.Node);
        Host.Pointers.PressAt(0, place);
        // Holds long enough for a long press. The release at the same place must then not count as
        // a tap, which would select the picture.
        Host.StepFor(0.6);
        Host.Pointers.ReleaseAt(0, place);
        Host.StepFor(1);
        Assert.Empty(list.SelectedData);
        Press("Remove");
        Assert.True(Host.StepUntil(() => !list.Data!.Contains("one"), 1));
        // The collection stays, although it names the removed picture.
        Assert.Equal(["set", "two"], Library.allAssets.Select(asset => asset.id));
    }

    /// <summary>
    /// Waits for the asset with the key of this shape, because the picture is loaded anew after a
    /// change of shape and the asset is empty until then.
    /// </summary>
    private void WaitForPicture(ConfigurableMinigameAssetPreset shape)
    {
        Assert.True(
            Host.StepWhileWaiting(() =>
                App.Scenes.All<AdvancedPlayerImageMinigameAsset>().Any(asset => asset.key == shape.Info.key && !asset.IsEmpty)
            )
        );
        Host.StepFor(0.5);
    }

    [Fact]
    public void A_new_shape_keeps_the_picture_and_its_crop()
    {
        Main.Get<TextureManager>().playerImageAssetURL = "http://images.invalid/";
        ConfigurableMinigameAssetInfo? hero = null;
        var popup = Screens.OpenPopup<GameLabCustomHeroPopup>(animate: false);
        // The callback receives the finished shape, so hero stays null until Done is pressed.
        popup.Setup(null, PictureShapes.Presets, made => hero = made);
        var list = popup.Node.FindChild<CustomImageList_AssetLibrary>()!;
        Host.StepFor(0.5);
        Host.Tap(list.GetListItemForData("two")!.Node);
        WaitForPicture(PictureShapes.Presets[0]);
        var zoom = popup.Node.FindChild<ZoomScrollRect>()!;
        // Doubles the picture around its centre. The anchors go from 0 and 1 to 0.5 - 1 = -0.5 and
        // 0.5 + 1 = 1.5, which the last check expects.
        zoom.Zoom(2, Place(zoom.Node));
        Host.Step(2);
        // The first two buttons turn and mirror the picture. This happens before the change of
        // shape, so the check shows that the new shape takes over these settings too.
        Host.Tap(popup.Node.FindChildren<RaisedButton>()[0].Node);
        Host.Tap(popup.Node.FindChildren<RaisedButton>()[1].Node);
        popup.Node.FindChild<AssetPresetList>()!.SelectItem(PictureShapes.Presets[2]);
        WaitForPicture(PictureShapes.Presets[2]);
        Press("Done");
        Host.StepFor(1);

        Assert.Equal("PictureShape_Heart", hero!.key);
        var config = ConfigurableMinigameAssetManager.DeserializeConfigJson<AdvancedPlayerImageConfig>(hero.configJson)!;
        Assert.Equal(("two", 270f, true, false, true), (config.fileId, config.rotation, config.flipx, config.flipy, config.showFrame));
        Assert.True(Vector2.Distance(config.anchorMin, new(-0.5f)) + Vector2.Distance(config.anchorMax, new(1.5f)) < 0.01f);
    }

    [Fact]
    public void Two_fingers_zoom_around_their_middle_and_one_can_continue_to_drag()
    {
        // The popup only provides a place on the screen. The scroll view is built by hand, with
        // content of the same size as the view.
        var view = Screens.OpenPopup<GameLabCustomHeroPopup>(animate: false).Node.Put("View", 100, 100, 400, 400);
        view.Add<TapArea>();
        var zoom = view.Add<ZoomScrollRect>();
        (zoom.Horizontal, zoom.Vertical, zoom.Mode) = (true, true, ScrollMode.Free);
        zoom.Content = new Node("Content", view);
        zoom.Content.Box.Size = new(400);
        Host.Step();
        var middle = Place(view);
        // Distance of each finger from the middle: 50 to the right, plus any gap between the
        // centres of content and view.
        var way = Place(zoom.Content) - middle + new Vector2(50, 0);
        Host.Pointers.PressAt(1, middle - way);
        Host.Pointers.PressAt(2, middle + way);
        Host.Step();
        // Both fingers move to 1.5 times their distance, so the content grows from 400 to 600.
        // Their middle stays in place, and so must the content.
        Host.Pointers.MoveTo(1, middle - way * 1.5f);
        Host.Pointers.MoveTo(2, middle + way * 1.5f);
        Host.Step();
        Assert.Equal(600, zoom.Content.Box.Size.X, 0.5f);
        Assert.True(zoom.Content.Position.Length() < 0.5f);
        Host.Pointers.ReleaseAt(2, middle + way * 1.5f);
        // The release needs a step of its own, so that the next move is a drag with one finger and
        // not another zoom.
        Host.Step();
        // Moves the remaining finger right by half of way, about 25. The content must follow but
        // keep its size of 600.
        Host.Pointers.MoveTo(1, middle - way);
        Host.Step();
        Assert.True(zoom.Content.Position.X > 5);
        Assert.Equal(600, zoom.Content.Box.Size.X, 0.5f);
    }

    [Fact]
    public void A_second_tap_on_a_screenshot_clears_the_selection()
    {
        using var red = SKImage.FromEncodedData(Picture(SKColors.Red, png: true));
        using var blue = SKImage.FromEncodedData(Picture(SKColors.Blue, png: true));
        var node = Screens.OpenPopup<EditImageCollectionPopup>(animate: false).Node.Put("List", 0, 0, 700, 160);
        var (list, chosen) = (TextureList.On(node), new List<SKImage?>());
        Main.Inject(node);
        // Blue is selected from the start, and this is already reported to the callback. That is
        // why three taps give four entries.
        list.Setup(blue, [red, blue], chosen.Add);
        Host.StepFor(0.5);
        // Tapping the selected blue clears it, the next tap selects red, and the last clears red
        // again.
        foreach (var item in (int[])[1, 0, 0])
        {
            Host.Tap(node.FindChildren<TextureListItem>()[item].Node);
            Host.StepFor(0.5);
        }
        Assert.Equal([blue, null, red, null], chosen);
    }
}
