/*
 * Lets the player choose the icon crop by dragging and zooming a screenshot under a fixed square.
 * On builds the nodes and sets the private fields, so it has to run before anything else here.
 * SetPreviewScreenshots fills the row of pictures, and a tap there leads to ShowPicture, which
 * turns the stored crop into a size and position. OnClick_Apply does the reverse, stores the new
 * crop and hands the results to the callbacks.
 */
using System.Numerics;
using SkiaSharp;

namespace Velmora;

/// <summary>Cuts the icon from a screenshot of the last trial round. The player moves and zooms the picture under a square frame.</summary>
public sealed class GameIconCreator_Standard : GameIconCreatorBase
{
    /// <summary>
    /// The square, the hole in the veil and the border all take this side, and the crop fraction is
    /// calculated from it, so they stay aligned only while they share it.
    /// </summary>
    private const float CropSide = 600,
        CropCorner = 138;

    private TexturePicture _imageTexture = null!;
    private Node _cropSquare = null!;
    private TextureList _iconTextureList = null!;

    public override bool UsesPreviewScreenshots => true;

    private MinigameScreenshot? Find(SKImage? picture)
    {
        var found = _textureOptions.Find(option => option.screenshotTexture == picture);
        if (found == null)
            Log.Error("No MinigameScreenshot found for selected preview texture");
        return found;
    }

    public override void SetPreviewScreenshots(List<MinigameScreenshot> screenshots)
    {
        base.SetPreviewScreenshots(screenshots);
        // Keeps the last applied picture if it is still offered, otherwise takes the first, or
        // null when the list is empty.
        var current = _previewScreenshots.Contains(_currentPreviewTexture) ? _currentPreviewTexture : _previewScreenshots.FirstOrDefault();
        _iconTextureList.Setup(current, _previewScreenshots, ShowPicture);
        if (current == null)
            _imageTexture.Image = null;
    }

    /// <summary>Shows the picture with the position and zoom that the player chose for it last.</summary>
    private void ShowPicture(SKImage? picture)
    {
        // A second tap clears the selection but keeps the picture visible.
        if (picture == null || Find(picture) is not { } option)
            return;
        // The crop size is the fraction of the picture's side that fills the frame: 0.5 gives 600
        // / 0.5 = 1200.
        var side = CropSide / option.cropSize;
        var focus = Vector2.Clamp(option.focalPoint ?? new(0.5f), Vector2.Zero, Vector2.One);
        _imageTexture.Image = picture;
        _imageTexture.Node.Box.Size = new(side);
        // With side 1200 and focus (0.25, 0.5) the picture moves by (300, 0), which brings that
        // point to the middle of the frame.
        _imageTexture.Node.Position = side * (new Vector2(0.5f) - focus);
    }

    public override void OnClick_Apply()
    {
        if (_imageTexture.Image is not { } picture || Find(picture) is not { } option)
            return;
        var side = _imageTexture.Node.Box.Width;
        // Inverts the calculation in ShowPicture: side 1200 and position (300, 0) give crop size
        // 0.5 and focus (0.25, 0.5) again.
        var cut = option with { cropSize = CropSide / side, focalPoint = new Vector2(0.5f) - _imageTexture.Node.Position / side };
        // Replaces the entry in place, so the next ShowPicture for this picture starts from the
        // new crop.
        _textureOptions[_textureOptions.IndexOf(option)] = cut;
        var icon = _iconScreenshots[cut] = GenerateCroppedTexture(cut);
        _currentPreviewTexture = picture;
        _previewImageCallback?.Invoke(picture);
        _iconImageCallback?.Invoke(icon);
    }

    public override void CreateDefaultTextures(Action<(SKImage? icon, SKImage? preview)>? callback)
    {
        // Without a screenshot the callback still runs, with two nulls, so that a caller waiting
        // for it can go on.
        if (_textureOptions is not [var first, ..])
        {
            callback?.Invoke((null, null));
            return;
        }
        if (!_iconScreenshots.TryGetValue(first, out var icon))
            icon = _iconScreenshots[first] = GenerateCroppedTexture(first);
        callback?.Invoke((icon, first.screenshotTexture));
    }

    /// <param name="node">As wide as the screen.</param>
    public static GameIconCreator_Standard On(Node node)
    {
        const float wide = Look.Width - 2 * Look.SheetMargin,
            high = 840;
        var creator = new GameIconCreator_Standard();
        var view = node.Put("View", Look.SheetMargin, 16, wide, high);
        view.Add<Mask>().Corner = 44;
        view.AddBox(Styles.Well);
        creator._cropSquare = new Node("Square", view);
        creator._cropSquare.Box.Size = new(CropSide);
        // A child of the square, because the crop calculation reads its position as the offset
        // from the middle of the frame.
        var picture = new Node("Picture", creator._cropSquare);
        creator._imageTexture = picture.Add<TexturePicture>();
        creator._imageTexture.Hits = false;
        // Keeps the frame filled, however far the player drags the picture.
        var scroll = view.Add<ZoomScrollRect>();
        (scroll.Horizontal, scroll.Vertical, scroll.Mode) = (true, true, ScrollMode.Clamped);
        (scroll.Content, scroll.BoundingRect) = (picture, creator._cropSquare);
        var veil = view.Fill("Veil").Add<Shape>();
        (veil.Hits, veil.Color) = (false, Look.Night9.WithAlpha(0.6f));
        veil.Outline = (width, height) =>
        {
            // Under the even-odd rule the rounded square inside the outer rectangle stays
            // unfilled, which leaves the picture undimmed there.
            using var path = new SKPathBuilder { FillType = SKPathFillType.EvenOdd };
            path.AddRect(new SKRect(0, 0, width, height));
            path.AddRoundRect(
                new SKRoundRect(SKRect.Create((width - CropSide) / 2, (height - CropSide) / 2, CropSide, CropSide), CropCorner)
            );
            return path.Detach();
        };
        var frame = new Node("Frame", view);
        frame.Box.Size = new(CropSide);
        frame
            .AddBox(
                new BoxStyle
                {
                    Fill = default,
                    Border = 6,
                    BorderColor = Look.Cream,
                    Corner = CropCorner,
                }
            )
            .Hits = false;
        // The view ends at 16 + 840 = 856 and this row starts at 870, which leaves a gap of 14.
        creator._iconTextureList = TextureList.On(node.Put("Pictures", Look.SheetMargin, high + 30, wide, TextureListItem.Side));
        creator.AddApply(node);
        node.Add(creator);
        return creator;
    }
}
