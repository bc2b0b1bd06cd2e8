/*
 * Shows a picture inside a shape and returns the shape's key and settings to the caller. Setup
 * picks a shape, and OnShapeSelected fades out the old one, releases it and requests the next,
 * which Show then prepares and fades in. Changes by the player go into the config of the shape on
 * view, and Process applies them. An invisible scroll area takes the drags and zooms:
 * SetupZoomScrollRect places it from the config, and OnLaidOut writes its movement back.
 * OnCloseComplete reports the result, so it needs the shape before Release lets go of it.
 */
using System.Numerics;
using Material.Icons;

namespace Velmora;

/// <summary>Fits one of the player's pictures into a shape. The player can move, zoom, turn and mirror the picture.</summary>
[Screen("Popups")]
public sealed class GameLabCustomHeroPopup : Popup
{
    private const float FadeTime = 0.15f,
        TurnTime = 0.25f;

    [Inject]
    private readonly ConfigurableMinigameAssetManager _assetManager = null!;

    private OpacityGroup _previewGroup = null!;
    /// <summary>
    /// Shows the texture of _icon. The two are set and cleared together.
    /// </summary>
    private LivePicture _previewImage = null!;
    private CustomImageList_AssetLibrary _imageList = null!;
    private AssetPresetList _shapeList = null!;
    private RaisedButton _rotateButton = null!,
        _flipXToggle = null!,
        _flipYToggle = null!;
    private ZoomScrollRect _zoomScrollRect = null!;
    /// <summary>
    /// Gives out a token per shape request. A newer request makes the older tokens stale, so late
    /// answers can be told apart.
    /// </summary>
    private Latest _latest = null!;

    /// <summary>
    /// Held from Show until Release, which has to give the texture back to the asset manager.
    /// </summary>
    private LiveAssetIcon? _icon;
    /// <summary>
    /// Carries the player's picture, position, turn and flips from one shape to the next. Setup
    /// clears it, so that nothing passes from one opening to another.
    /// </summary>
    private AdvancedPlayerImageConfig? _keptConfig;
    private Action<ConfigurableMinigameAssetInfo>? _customHeroCallback;
    /// <summary>
    /// True only while the scroll area matches the config. OnLaidOut must not read the area before
    /// that, or it would overwrite the stored position with an outdated one.
    /// </summary>
    private bool _zoomScrollRectIsSetup;

    /// <summary>The shape that shows the picture. Null while another one is loading.</summary>
    private AdvancedPlayerImageMinigameAsset? _previewAsset => _icon?.asset as AdvancedPlayerImageMinigameAsset;

    /// <param name="currentInfo">The picture and shape to start with. Null to start with the first shape.</param>
    /// <param name="customShapes">Shapes to choose from. Null to keep the current one.</param>
    /// <param name="customHeroCallback">Called when the player confirms the picture.</param>
    public void Setup(
        ConfigurableMinigameAssetInfo? currentInfo,
        IReadOnlyList<ConfigurableMinigameAssetPreset>? customShapes,
        Action<ConfigurableMinigameAssetInfo> customHeroCallback
    )
    {
        _customHeroCallback = customHeroCallback;
        _keptConfig = null;
        // OnImageSelected takes a list, so this call resolves to the Init that shows the whole
        // library. The null is the click callback, not the data.
        _imageList.Init(null, OnImageSelected);
        var hasShapes = customShapes is { Count: > 0 };
        var hasPreviousInfo = !string.IsNullOrEmpty(currentInfo?.key);
        _shapeList.Node.On = hasShapes;
        // Both layouts end at the same height: 840 + 560 and 690 + 710 are both 1400.
        PlaceList(hasShapes);
        if (hasShapes)
        {
            _shapeList.ClearPresets();
            _shapeList.AddAssetPreset(customShapes!);
            _shapeList.Init(
                null,
                selected =>
                {
                    if (selected is [var shape, ..])
                        OnShapeSelected(shape.Info);
                }
            );
        }
        // A shape from the caller wins over the first in the list. SelectFirstItem relies on the
        // callback passed to Init above to get to OnShapeSelected, so it has to come after it.
        if (hasPreviousInfo)
            OnShapeSelected(currentInfo!);
        else if (hasShapes)
            _shapeList.SelectFirstItem();
        // Without any shape the picture would not be visible.
        else
            OnShapeSelected(new() { key = PictureShapes.Square });
    }

    protected override void OnStart()
    {
        base.OnStart();
        _rotateButton.Clicked += Turn;
        _flipXToggle.Clicked += () => Change(config => config.flipx = !config.flipx);
        _flipYToggle.Clicked += () => Change(config => config.flipy = !config.flipy);
        _signalBus
            .Subscribe<PlayerAssetAddedSignal>(signal =>
            {
                // The image list adds its cell in its own handler of the same signal. Waiting a
                // frame makes sure that the cell exists, whichever handler runs first.
                if (ActiveAndEnabled && signal.AddedAsset is PlayerImageAsset image)
                    Frames.Next(() => _imageList.SelectItem(image.fileName));
            })
            .In(UntilDestroyed);
    }

    // ---- shape

    private void OnShapeSelected(ConfigurableMinigameAssetInfo assetInfo)
    {
        var token = _latest.Begin();
        _zoomScrollRectIsSetup = false;
        Tweens.KillAll(_previewGroup.Node);
        // Without a shape on view there is nothing to fade out, so the request starts without that
        // delay.
        _previewGroup
            .FadeTo(0, _icon == null ? 0 : FadeTime)
            .OnEnd(() =>
            {
                if (token.Stale)
                    return;
                // Keep the player's changes for the new shape.
                _keptConfig = _previewAsset?.config ?? _keptConfig;
                // Has to follow the line above, since _previewAsset reads through _icon, which
                // Release clears. If the player switches again before a shape has loaded, there is
                // no current config, and the one kept earlier stays.
                Release();
                _assetManager.RequestAssetIcon(
                    assetInfo,
                    icon =>
                    {
                        // The player has chosen another shape in the meantime. This icon never
                        // gets into _icon, where Release would find it, so it is given back here.
                        if (icon != null && token.Stale)
                            _assetManager.ReleaseAssetIcon(icon.texture);
                        else if (icon != null)
                            Show(icon, token);
                    }
                );
            });
    }

    private async void Show(LiveAssetIcon icon, Latest.Token token)
    {
        (_icon, _previewImage.Of) = (icon, icon.texture);
        if (_previewAsset is { config: { } own } asset)
        {
            // Uses the shape's own ratio, before the kept config replaces the settings below. The
            // longer side stays: a 460 x 460 box becomes 230 x 460 at ratio 0.5 and 460 x 230 at
            // ratio 2.
            if (own is { overrideAspectRatio: true, aspectRatio: > 0 and var ratio })
            {
                var longer = MathF.Max(asset.Node.Box.Size.X, asset.Node.Box.Size.Y);
                asset.Node.Box.Size = ratio < 1 ? new(ratio * longer, longer) : new(longer, longer / ratio);
            }
            if (_keptConfig != null)
                asset.config = _keptConfig;
            // The player may have selected a picture while the shape was loading.
            if (_imageList.SelectedData is [var chosen, ..])
                asset.config!.fileId = chosen;
            // The preview stays faded out until the picture is ready. If another shape was chosen
            // during the wait, fading in would work against its fade-out.
            await Process();
            if (token.Stale)
                return;
        }
        _ = _previewGroup.FadeTo(1, FadeTime);
    }

    private async Task Process()
    {
        if (_previewAsset is not { config: { } config } asset)
            return;
        // Stops OnLaidOut from writing to the config while the picture is processed.
        // SetupZoomScrollRect allows it again.
        _zoomScrollRectIsSetup = false;
        (_flipXToggle.Kind, _flipYToggle.Kind) = (Pressed(config.flipx), Pressed(config.flipy));
        await asset.ProcessConfig();
        // The shape may have been replaced during the wait. The scroll area then belongs to the
        // new one, which sets it up itself.
        if (asset == _previewAsset)
            SetupZoomScrollRect();

        static ButtonKind Pressed(bool on) => on ? ButtonKind.Positive : ButtonKind.Light;
    }

    private void Change(Action<AdvancedPlayerImageConfig> change)
    {
        // Without a loaded shape the change is dropped. A picture chosen at that time is not lost,
        // because Show reads the selection from the list.
        if (_previewAsset is not { config: { } config })
            return;
        change(config);
        _ = Process();
    }

    /// <summary>
    /// Deselecting the picture stores an empty id, and OnCloseComplete then reports nothing.
    /// </summary>
    private void OnImageSelected(List<string> selectedImageIds) =>
        Change(config => config.fileId = selectedImageIds.FirstOrDefault() ?? "");

    private void Turn()
    {
        if (_previewAsset is not { config: { } config } asset)
            return;
        // Change the value before the animation ends, so that the next tap continues from here.
        config.rotation = (config.rotation + 270) % 360;
        Tweens.Kill(asset.Graphic);
        asset.Graphic.SpinTo(asset.Angle, TurnTime);
    }

    // ---- position and zoom

    /// <summary>Makes the scroll area as large as the shape, and its content as large as the picture.</summary>
    private void SetupZoomScrollRect()
    {
        if (_previewAsset is not { config: { } config } asset)
            return;
        var whole = asset.Node.Box.Size;
        // Converts the shape's units to those of the preview. With a preview 460 wide and a longer
        // side of 920, the scale is 0.5, and a 400 x 200 window becomes 200 x 100.
        var scale = _previewImage.Node.Box.Size.X / MathF.Max(whole.X, whole.Y);
        var (window, view) = (asset.ViewportRect, _zoomScrollRect.Node);
        view.Box.Size = window.Box.Size * scale;
        view.Position = window.Position * scale;
        var (content, size) = (_zoomScrollRect.Content, view.Box.Size);
        // The anchors are fractions of the window and may lie outside 0 to 1. In a window 400
        // wide, anchors 0 and 2 give a content width of 800, and its middle is (0 + 2) / 2 - 0.5 =
        // 0.5 of the window off centre, which is 200.
        content.Box.Size = (config.anchorMax - config.anchorMin) * size;
        content.Position = ((config.anchorMin + config.anchorMax) / 2 - new Vector2(0.5f)) * size;
        // Movement left over from the last drag would shift the new picture.
        _zoomScrollRect.StopGlide();
        _zoomScrollRectIsSetup = true;
    }

    protected override void OnLaidOut()
    {
        if (!_zoomScrollRectIsSetup || _previewAsset is not { IsEmpty: false, config: { } config } asset)
            return;
        var (content, size) = (_zoomScrollRect.Content, _zoomScrollRect.Node.Box.Size);
        // Reverses the sums in SetupZoomScrollRect. Content 800 wide at position 200 in a window
        // of 400 has its middle at 1 and half its width is 1, so the anchors are 0 and 2 again.
        var (middle, half) = (content.Position / size + new Vector2(0.5f), content.Box.Size / size / 2);
        var (min, max) = (middle - half, middle + half);
        // Rounding in these sums gives tiny differences even when nothing has moved. They are
        // ignored, so the config changes only on a real move.
        if (Vector2.DistanceSquared(min, config.anchorMin) + Vector2.DistanceSquared(max, config.anchorMax) < 1e-10f)
            return;
        (config.anchorMin, config.anchorMax) = (min, max);
        // Moves the graphic directly, without another run of Process. Insets of zero make it fill
        // the anchors exactly.
        var box = asset.Graphic.Box;
        (box.AnchorMin, box.AnchorMax, box.InsetMin, box.InsetMax) = (min, max, default, default);
    }

    // ---- confirm and close

    protected internal override void OnCloseComplete()
    {
        base.OnCloseComplete();
        // Without a picture the caller hears nothing. Clearing the callback afterwards keeps it
        // from being called twice.
        if (_previewAsset is { config.fileId.Length: > 0 } asset)
            _customHeroCallback?.Invoke(new() { key = asset.key, configJson = asset.GetConfigJson() });
        _customHeroCallback = null;
    }

    protected override void OnHide()
    {
        base.OnHide();
        Release();
        _customHeroCallback = null;
        _zoomScrollRectIsSetup = false;
    }

    private void Release()
    {
        // Both a change of shape and OnHide come here, so there may be nothing to release. The
        // fields are cleared first, so the preview no longer points to the texture when it is
        // given back.
        if (_icon is not { } icon)
            return;
        (_icon, _previewImage.Of) = (null, null);
        _assetManager.ReleaseAssetIcon(icon.texture);
    }

    // ---- building

    // Without shapes, the list of pictures uses their space.
    private void PlaceList(bool hasShapes) => _imageList.Node.At(5, hasShapes ? 840 : 690, 740, hasShapes ? 560 : 710);

    [Template]
    private static Node Build()
    {
        var page = new Node("GameLabCustomHeroPopup");
        page.Ground();
        var popup = page.Add<GameLabCustomHeroPopup>();
        popup._latest = new(popup);
        popup._chrome = page.Add<OpacityGroup>();
        page.Text("Your hero", TextStyle.Title, Look.Margin, 28, Look.Content, 66);

        var stage = page.Put("Stage", Look.Margin, 112, Look.Content, 560);
        stage.AddBox(Styles.Tile(Pair.GameLab, 44)).Hits = false;
        stage.Add<Mask>().Corner = 44;
        stage.Fill("Rays").Add<TentRays>();
        // The width of this square is what SetupZoomScrollRect scales the shape to.
        var preview = stage.Put("Preview", 120, 20, 460, 460);
        popup._previewGroup = preview.Add<OpacityGroup>();
        popup._previewImage = preview.Add<LivePicture>();
        popup._previewImage.Hits = false;
        // A child of the preview, so its position and size are in the preview's units. The node
        // named Picture inside it draws nothing: only its place and size count, and OnLaidOut
        // turns them into anchors.
        var view = new Node("Window", preview);
        view.Add<TapArea>();
        var zoom = popup._zoomScrollRect = view.Add<ZoomScrollRect>();
        (zoom.Horizontal, zoom.Vertical, zoom.Mode) = (true, true, ScrollMode.Clamped);
        (zoom.Content, zoom.BoundingRect) = (new Node("Picture", view), view);
        popup._rotateButton = stage.AddIconButton(MaterialIconKind.RotateRight, ButtonKind.Light, 28, 456, 76);
        popup._flipXToggle = stage.AddIconButton(MaterialIconKind.FlipHorizontal, ButtonKind.Light, 504, 456, 76);
        popup._flipYToggle = stage.AddIconButton(MaterialIconKind.FlipVertical, ButtonKind.Light, 596, 456, 76);

        popup._shapeList = AssetPresetList.On<AssetPresetList>(page.Put("Shapes", 0, 690, Look.Width, 150));
        popup._shapeList.SetSelectionType(InfiniteListItemSelectionType.Single);
        // New uploads are not selected by the list, because the popup's own signal handler does
        // that a frame later.
        popup._imageList = CustomImageList_AssetLibrary.On(
            page.Put("Images", 5, 840, 740, 560),
            4,
            15,
            "Photo",
            InfiniteListItemSelectionType.SingleOrNone,
            CustomImageList.ItemStyle.SelectableBorder,
            autoselectNewUploads: false
        );
        popup._dismissButton = page.AddButton(
            "Done",
            ButtonKind.Primary,
            Look.Margin,
            Kit.MainTop,
            Look.Content,
            88,
            MaterialIconKind.CheckBold
        ).Click;
        return page;
    }
}
