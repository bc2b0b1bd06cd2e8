using Material.Icons;
using SkiaSharp;

namespace Velmora;

/// <summary>Makes the icon and the preview picture of a player's game.</summary>
public abstract class GameIconCreatorBase : Component
{
    /// <summary>Top of the button at the bottom of the page.</summary>
    public const float ApplyTop = Kit.MainTop - GameLabDrawer.FullHeaderHeight;

    protected List<MinigameScreenshot> _textureOptions { get; private set; } = [];
    protected Dictionary<MinigameScreenshot, SKImage> _iconScreenshots { get; } = [];
    protected Action<SKImage>? _iconImageCallback { get; private set; }
    protected Action<SKImage?>? _previewImageCallback { get; private set; }

    /// <summary>The last picture that was made.</summary>
    protected SKImage? _currentPreviewTexture { get; set; }

    protected RaisedButton _applyButton { get; set; } = null!;

    protected IEnumerable<SKImage> _previewScreenshots => _textureOptions.Select(option => option.screenshotTexture);

    /// <summary>Whether the pictures are cut from screenshots of a trial round.</summary>
    public abstract bool UsesPreviewScreenshots { get; }

    /// <summary>Whether the player must play a trial round first, because there are no screenshots yet.</summary>
    public bool RequiresPreview => UsesPreviewScreenshots && _textureOptions.Count == 0;

    public virtual void SetPreviewScreenshots(List<MinigameScreenshot> screenshots)
    {
        DestroyPreviewScreenshots();
        _textureOptions = screenshots;
    }

    /// <summary>Clears the screenshots. A picture that is still being uploaded stays usable.</summary>
    public virtual void DestroyPreviewScreenshots()
    {
        _textureOptions = [];
        _iconScreenshots.Clear();
    }

    public abstract void OnClick_Apply();

    /// <summary>Makes an icon and a preview for a game without chosen pictures. Returns null for each one that cannot be made.</summary>
    public abstract void CreateDefaultTextures(Action<(SKImage? icon, SKImage? preview)>? callback);

    /// <param name="previewCallback">Gets null when the icon is also used as the preview.</param>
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

    /// <summary>Cuts a square around the focal point of the screenshot, shifted to stay inside the picture.</summary>
    public static SKImage GenerateCroppedTexture(MinigameScreenshot screenshot)
    {
        var (picture, focus) = (screenshot.screenshotTexture, screenshot.focalPoint ?? new(0.5f));
        var side = (int)(screenshot.cropSize * picture.Width);
        // Return the same picture object: the caller then uploads it only once, as icon and preview.
        if (side <= 0 || side > picture.Width || side > picture.Height || (side == picture.Width && side == picture.Height))
            return picture;
        var left = Math.Clamp((int)(focus.X * picture.Width - side / 2f), 0, picture.Width - side);
        var top = Math.Clamp((int)((1 - focus.Y) * picture.Height - side / 2f), 0, picture.Height - side);
        return picture.Subset(SKRectI.Create(left, top, side, side));
    }
}
