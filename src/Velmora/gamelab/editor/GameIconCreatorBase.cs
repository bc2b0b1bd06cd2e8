using Material.Icons;
using SkiaSharp;

namespace Velmora;

/// <summary>Makes the small picture of a player's game, and its preview.</summary>
public abstract class GameIconCreatorBase : Component
{
    /// <summary>Where the button at the foot of the page begins.</summary>
    public const float ApplyTop = Kit.MainTop - GameLabDrawer.FullHeaderHeight;

    protected List<MinigameScreenshot> _textureOptions { get; private set; } = [];
    protected Dictionary<MinigameScreenshot, SKImage> _iconScreenshots { get; } = [];
    protected Action<SKImage>? _iconImageCallback { get; private set; }
    protected Action<SKImage?>? _previewImageCallback { get; private set; }

    /// <summary>The picture that was taken last.</summary>
    protected SKImage? _currentPreviewTexture { get; set; }

    protected RaisedButton _applyButton { get; set; } = null!;

    protected IEnumerable<SKImage> _previewScreenshots => _textureOptions.Select(option => option.screenshotTexture);

    /// <summary>It cuts its pictures from those of a round.</summary>
    public abstract bool UsesPreviewScreenshots { get; }

    /// <summary>The level has to be played first.</summary>
    public bool RequiresPreview => UsesPreviewScreenshots && _textureOptions.Count == 0;

    public virtual void SetPreviewScreenshots(List<MinigameScreenshot> screenshots)
    {
        DestroyPreviewScreenshots();
        _textureOptions = screenshots;
    }

    /// <summary>Lets them go. One that is still to be stored lives on with whoever holds it.</summary>
    public virtual void DestroyPreviewScreenshots()
    {
        _textureOptions = [];
        _iconScreenshots.Clear();
    }

    public abstract void OnClick_Apply();

    /// <summary>Gives an icon and a preview where the player chose none; nothing when there is nothing to make them of.</summary>
    public abstract void CreateDefaultTextures(Action<(SKImage? icon, SKImage? preview)>? callback);

    /// <param name="previewCallback">Gets none when the icon serves as preview too.</param>
    public void RegisterCallbacks(Action<SKImage> iconCallback, Action<SKImage?> previewCallback) =>
        (_iconImageCallback, _previewImageCallback) = (iconCallback, previewCallback);

    protected void AddApply(Node node) =>
        _applyButton = node.AddButton(
            "Use this picture",
            ButtonKind.Primary,
            Look.SheetMargin,
            ApplyTop,
            Look.Width - 2 * Look.SheetMargin,
            88,
            MaterialIconKind.CheckBold
        );

    protected override void OnStart() => _applyButton.Clicked += OnClick_Apply;

    /// <summary>The square about the point that is worth seeing, moved inside the picture.</summary>
    public static SKImage GenerateCroppedTexture(MinigameScreenshot screenshot)
    {
        var (picture, focus) = (screenshot.screenshotTexture, screenshot.focalPoint ?? new(0.5f));
        var side = (int)(screenshot.cropSize * picture.Width);
        // The whole picture is sent and stored once then.
        if (side <= 0 || side > picture.Width || side > picture.Height || (side == picture.Width && side == picture.Height))
            return picture;
        var left = Math.Clamp((int)(focus.X * picture.Width - side / 2f), 0, picture.Width - side);
        var top = Math.Clamp((int)((1 - focus.Y) * picture.Height - side / 2f), 0, picture.Height - side);
        return picture.Subset(SKRectI.Create(left, top, side, side));
    }
}
