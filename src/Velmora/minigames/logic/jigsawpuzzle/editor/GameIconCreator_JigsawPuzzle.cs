/*
 * Renders the game's icon from a puzzle picture and the board colour. OnShow requests a live icon
 * and fills the picture list; a tap updates that icon, Apply takes a picture of it, and OnHide
 * gives it back. CreateDefaultTextures makes an icon without the player's choice, through a
 * request of its own. Each texture received from the asset manager has to be released to it again.
 */
using SkiaSharp;

namespace Velmora;

/// <summary>
/// Makes the icon of the game from one of its pictures and the colour of the board. The player does not have to play a round for
/// it.
/// </summary>
public sealed class GameIconCreator_JigsawPuzzle : GameIconCreatorBase
{
    private const int TEX_SIZE = 512;

    [Inject]
    private readonly ConfigurableMinigameAssetManager _mgAssetManager = null!;

    private LivePicture _iconRawImage = null!;
    private CustomImageList _imageList = null!;
    /// <summary>
    /// Null until the request from OnShow has delivered an icon, and again after OnHide. Taps on
    /// pictures and on Apply do nothing during that time.
    /// </summary>
    private LiveAssetIcon? _liveAssetIcon;
    private JigsawPuzzleIconConfig _iconConfig = new();
    private Latest _latest = null!;

    public override bool UsesPreviewScreenshots => false;

    private JigsawPuzzleGameLabPanel _gameLabPanel => Node.FindParent<JigsawPuzzleGameLabPanel>()!;

    /// <summary>
    /// Builds a new config on each read, so choosing another picture for the icon does not change
    /// the picture shown in the editor.
    /// </summary>
    private JigsawPuzzleIconConfig CurrentConfig =>
        new() { boardColor = _gameLabPanel.CurrentBoardColor, modImage = _gameLabPanel.CurrentPuzzleImage };

    /// <summary>
    /// The config travels as JSON text, so changing _iconConfig later has no effect on info already
    /// made. Each change needs new info.
    /// </summary>
    private static ConfigurableMinigameAssetInfo InfoOf(JigsawPuzzleIconConfig config) =>
        new() { key = nameof(JigsawPuzzleIconAsset), configJson = Json.Write(config) };

    protected override void OnShow()
    {
        var images = _gameLabPanel.CurrentPuzzleImages;
        _iconConfig = CurrentConfig;
        var token = _latest.Begin();
        _mgAssetManager.RequestAssetIcon(
            InfoOf(_iconConfig),
            icon =>
            {
                // An icon that arrives for an outdated request is never stored, so OnHide could
                // not release it; it has to be released here.
                if (icon != null && token.Stale)
                    _mgAssetManager.ReleaseAssetIcon(icon.texture);
                else
                    (_liveAssetIcon, _iconRawImage.Of) = (icon, icon?.texture);
            }
        );
        _imageList.Init(
            images.Select(image => image.fileName),
            name =>
            {
                if (_liveAssetIcon is not { } icon)
                    return;
                // Only the picture is replaced; the board colour stays as it was when the view was
                // shown.
                _iconConfig.modImage = images.FirstOrDefault(image => image.fileName == name);
                _mgAssetManager.UpdateAssetIcon(icon, InfoOf(_iconConfig));
            }
        );
        if (_iconConfig.modImage is { } shown)
            _imageList.SelectItem(shown.fileName, animate: false);
    }

    protected override void OnHide()
    {
        // The field is cleared after the release, so a second call does not release the same
        // texture again.
        if (_liveAssetIcon is { } icon)
            _mgAssetManager.ReleaseAssetIcon(icon.texture);
        (_liveAssetIcon, _iconRawImage.Of) = (null, null);
    }

    public override void OnClick_Apply()
    {
        if (_liveAssetIcon is not { } icon)
            return;
        _iconImageCallback?.Invoke(Picture.Of(icon.texture, TEX_SIZE, TEX_SIZE));
        _previewImageCallback?.Invoke(null);
    }

    /// <summary>
    /// Reports through the callback in each case, with two nulls if there is no picture or no icon.
    /// The preview is null even on success.
    /// </summary>
    public override void CreateDefaultTextures(Action<(SKImage? icon, SKImage? preview)>? callback)
    {
        if (_gameLabPanel.CurrentPuzzleImage == null)
        {
            callback?.Invoke((null, null));
            return;
        }
        _mgAssetManager.RequestAssetIcon(
            InfoOf(CurrentConfig),
            icon =>
            {
                if (icon == null)
                {
                    callback?.Invoke((null, null));
                    return;
                }
                // The texture is read only at the end of the next frame, and it must be released
                // after that, because the picture is taken from it.
                Frames.EndOfNext(() =>
                {
                    var picture = Picture.Of(icon.texture, TEX_SIZE, TEX_SIZE);
                    _mgAssetManager.ReleaseAssetIcon(icon.texture);
                    callback?.Invoke((picture, null));
                });
            }
        );
    }

    /// <param name="node">Parent with the width of the screen.</param>
    public static GameIconCreator_JigsawPuzzle On(Node node)
    {
        const float wide = Look.Width - 2 * Look.SheetMargin;
        var view = node.Put("View", Look.SheetMargin, 16, wide, wide);
        view.Add<Mask>().Corner = wide * 0.23f;
        var creator = new GameIconCreator_JigsawPuzzle { _iconRawImage = view.Fill("Icon").Add<LivePicture>() };
        // Needs the finished creator object, so it cannot be part of the initializer above.
        creator._latest = new(creator);
        creator._iconRawImage.Hits = false;
        creator._imageList = CustomImageList.On<CustomImageList>(
            node.Put("Pictures", Look.SheetMargin - CustomImageList.Edge, wide + 28, wide + 2 * CustomImageList.Edge, ApplyTop - wide - 44),
            3,
            14,
            InfiniteListItemSelectionType.Single,
            CustomImageList.ItemStyle.SelectableBorder
        );
        creator.AddApply(node);
        // The creator joins the node last, when its picture, list and request guard are all set.
        node.Add(creator);
        return creator;
    }
}
