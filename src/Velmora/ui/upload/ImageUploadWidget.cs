using Material.Icons;
using SkiaSharp;

namespace Velmora;

/// <summary>Lets the player crop a picture, and uploads the part in the frame as profile photo or into the library.</summary>
public sealed class ImageUploadWidget : Component
{
    public enum UploadMode
    {
        ProfilePicture = 0,
        PlayerImageAsset = 5,
    }

    private const int MAX_LOAD_SIZE = 2048;
    private const float TurnTime = 0.3f,
        UploadAfter = 0.4f,
        EventAfter = 0.5f;
    private const string PhotoAchievement = "Photo_Upload";

    [Inject]
    private readonly SignalBus _signalBus = null!;

    [Inject]
    private readonly DisplayManager _displayManager = null!;

    [Inject]
    private readonly AchievementManager _achievementManager = null!;

    [Inject]
    private readonly AttributionManager _attributionManager = null!;

    [Inject]
    private readonly PhotoDelivery _photos = null!;

    private TexturePicture _imageTexture = null!;
    private Box _paper = null!;
    private Node _cropBorder = null!;
    private ScrollView _cropScrollView = null!;
    private RaisedButton _selectButton = null!,
        _rotate = null!;
    private Node _circleMaskPreview = null!;
    private UploadMode _mode;
    private Action<bool>? _onImageUploadResult;
    private Task _work = Task.CompletedTask;

    // Quarter turns. They are kept for the next picture.
    private int _turns;

    protected override void OnCreate()
    {
        _selectButton.Clicked += Upload;
        _rotate.Clicked += TurnPicture;
    }

    protected override void OnHide()
    {
        Ready = false;
        Show(null);
    }

    /// <param name="circleMode">Shows the frame as a disc, for pictures that are shown round.</param>
    /// <param name="callback">Receives true when the picture is uploaded, false when it was refused or could not be loaded.</param>
    public async void Setup(string imagePath, bool circleMode, UploadMode mode, Action<bool> callback)
    {
        (_onImageUploadResult, _mode, _circleMaskPreview.On) = (callback, mode, circleMode);
        Ready = false;
        var image = await Task.Run(() => Load(imagePath, _turns));
        // The player may have left meanwhile.
        if (!ActiveAndEnabled)
        {
            image?.Dispose();
            return;
        }
        if (image == null)
        {
            // Leave only after the message: leaving would close it.
            _signalBus.Fire(new AlertSignal("Error: there was a problem loading the image", () => callback(false)).SetTimer(2));
            return;
        }
        Ready = true;
        Show(image);
    }

    private static SKImage? Load(string path, int turns)
    {
        var image = PhotoFile.Load(path, MAX_LOAD_SIZE);
        if (image == null || turns == 0)
            return image;
        using (image)
            return PhotoFile.Turn(image, turns);
    }

    private bool Ready
    {
        set => _selectButton.Interactable = _rotate.Interactable = value;
    }

    // Runs on another thread: large pictures take longer than a frame.
    private Task<T> Work<T>(Func<T> work)
    {
        var task = Task.Run(work);
        _work = task;
        return task;
    }

    // Scales the picture so that its shorter side fills the frame.
    private void Show(SKImage? image)
    {
        // Another thread may still use the old picture.
        if (_imageTexture.Image is { } old)
            _ = _work.ContinueWith(_ => old.Dispose(), TaskScheduler.Default);
        _imageTexture.Image = image;
        // A profile photo gets a white background where it is transparent. Show it like that.
        _paper.Enabled = image != null && _mode == UploadMode.ProfilePicture;
        if (image == null)
            return;
        var scale = _cropBorder.Box.CurrentSize.X / Math.Min(image.Width, image.Height);
        _imageTexture.Node.Box.Size = new(image.Width * scale, image.Height * scale);
        _cropScrollView.Velocity = default;
        _cropScrollView.Offset = _cropScrollView.Range / 2;
    }

    private async void TurnPicture()
    {
        if (_imageTexture.Image is not { } image)
            return;
        Ready = false;
        var turned = await Work(() => PhotoFile.Turn(image, 1));
        if (_imageTexture.Image != image)
        {
            turned.Dispose();
            return;
        }
        _turns = (_turns + 1) % 4;
        Ready = true;
        Show(turned);
        var turning = _cropBorder;
        Tweens.Complete(turning);
        turning.Angle = 90;
        _ = turning.SpinTo(0, TurnTime);
    }

    /// <summary>The encoded part in the frame. A profile photo gets a white background; a library picture stays transparent.</summary>
    internal Task<byte[]> Crop()
    {
        var image = _imageTexture.Image!;
        float scale = image.Width / _imageTexture.Node.Box.Size.X,
            side = _cropBorder.Box.CurrentSize.X * scale;
        var corner = System.Numerics.Vector2.Clamp(_cropScrollView.Offset, default, _cropScrollView.Range) * scale;
        var size = Math.Clamp((int)side, 1, PhotoDelivery.LargestSide);
        var inLibrary = _mode == UploadMode.PlayerImageAsset;
        var clear = inLibrary && image.AlphaType != SKAlphaType.Opaque;
        return Work(() =>
        {
            using var surface = SKSurface.Create(new SKImageInfo(size, size));
            if (!clear)
                surface.Canvas.Clear(SKColors.White);
            surface.Canvas.DrawImage(image, SKRect.Create(corner.X, corner.Y, side, side), new SKRect(0, 0, size, size), Sampling.Smooth);
            using var cropped = surface.Snapshot();
            return inLibrary ? PhotoFile.Encode(cropped).File : PhotoFile.EncodeJpeg(cropped);
        });
    }

    private async void Upload() => await App.Host.Promise(UploadCropped());

    private async Task UploadCropped()
    {
        AlertPopup? loading = null;
        _signalBus.Fire(new AlertSignal("Uploading Image...", referenceCallback: popup => loading = popup) { Mood = Mood.Calm });
        var shortest = Task.Delay(TimeSpan.FromSeconds(UploadAfter), App.Timers);
        var why = await _photos.Deliver(_mode, await Crop(), _displayManager.CurrentLocation);
        // Wait until the popup's opening animation has ended.
        await shortest;
        if (why != null)
        {
            Fail(loading, why);
            return;
        }
        loading?.Close();
        _onImageUploadResult?.Invoke(true);
        if (_mode == UploadMode.PlayerImageAsset)
            return;
        App.Timers.After(
            EventAfter,
            () =>
            {
                if (_achievementManager.getAchievementProgress(PhotoAchievement) is not { isCompleted: true, canCollect: false })
                    _attributionManager.RecordEvent("pictureUploaded");
            }
        );
    }

    private void Fail(AlertPopup? loading, Error why)
    {
        loading?.Close();
        _signalBus.Fire(
            new QueryAlertSignal(
                Refusals.WhyNot(why, "Upload error.\nTry again later", "Upload error."),
                "Close",
                "",
                _ =>
                {
                    // Without an answer from the server, the picture stays in the frame so that the player can retry.
                    if (!why.IsNoReply)
                        _onImageUploadResult?.Invoke(false);
                },
                popup => popup.Explain(why)
            )
        );
    }

    /// <summary>Builds a square frame as wide as the node, with buttons at the node's lower edge.</summary>
    public static ImageUploadWidget On(Node node)
    {
        var (side, low) = (node.Box.Size.X, node.Box.Size.Y - 100);
        var widget = node.Add<ImageUploadWidget>();
        var border = widget._cropBorder = node.Put("Frame", 0, 0, side, side);
        border.AddBox(Styles.Well with { Corner = 44 });
        border.Add<Mask>().Corner = 44;
        var photo = new Node("Photo", border);
        photo.Box.Pin(0, 1);
        widget._paper = photo.AddBox(new BoxStyle { Fill = Rgba.White });
        (widget._paper.Enabled, widget._paper.Hits) = (false, false);
        widget._imageTexture = photo.Add<TexturePicture>();
        var scroll = widget._cropScrollView = border.Add<ScrollView>();
        (scroll.Horizontal, scroll.Vertical, scroll.Mode, scroll.Content) = (true, true, ScrollMode.Clamped, photo);
        widget._circleMaskPreview = border.Fill("Veil");
        var veil = widget._circleMaskPreview.Add<Shape>();
        veil.Hits = false;
        veil.Color = Look.Night9.WithAlpha(0.66f);
        veil.Outline = (width, height) =>
        {
            using var path = new SKPathBuilder { FillType = SKPathFillType.EvenOdd };
            path.AddRect(new SKRect(0, 0, width, height));
            path.AddCircle(width / 2, height / 2, width / 2 - 8);
            return path.Detach();
        };
        widget._rotate = node.AddButton("Turn", ButtonKind.Secondary, 0, low, 220, 96, MaterialIconKind.RotateRight);
        widget._selectButton = node.AddButton("Use this photo", ButtonKind.Primary, 240, low, side - 240, 96);
        return widget;
    }
}
