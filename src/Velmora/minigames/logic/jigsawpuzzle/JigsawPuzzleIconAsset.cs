/*
 * Builds the icon of a jigsaw puzzle and fills it from a config. Build nests the layers once:
 * board colour, cream frame, then a masked window with the picture and the seams above it.
 * ProcessConfig later changes only the colour and the picture. The seams come from a fixed sample
 * cut, so they do not show the cut of a real round.
 */
using SkiaSharp;

namespace Velmora;

public sealed class JigsawPuzzleIconConfig : MinigameAssetConfig
{
    public IModImage? modImage;
    public Rgba boardColor = Rgba.White;
}

/// <summary>Icon of a jigsaw puzzle: its picture with the seams of the pieces, on the colour of its board.</summary>
public sealed class JigsawPuzzleIconAsset : ConfigurableMinigameAsset<JigsawPuzzleIconConfig>
{
    private const float Side = 750,
        Board = 36,
        Edge = 14,
        Cut = 9;

    private Box _bgSprite = null!;
    private ModPicture _imageSprite = null!;

    public override bool HasFixedDetails => true;

    public override async Task ProcessConfig()
    {
        // Copies the style with a new fill, so its other values stay as Build set them.
        _bgSprite.Style = _bgSprite.Style with { Fill = config!.boardColor };
        await _imageSprite.Show(config.modImage);
        await base.ProcessConfig();
    }

    [Template(nameof(JigsawPuzzleIconAsset))]
    private static Node Build()
    {
        var node = PictureAsset.Square(out JigsawPuzzleIconAsset asset);
        asset._bgSprite = node.Fill("Board").AddBox(new BoxStyle { Fill = Rgba.White });
        asset._bgSprite.Hits = false;
        // Icons have round corners, so the inner frame has them too.
        node.Box.Size = new(Side);
        // Each inner radius is smaller by the inset, which keeps the curves parallel: 172.5
        // outside, 136.5 for the frame and 122.5 for the window.
        const float corner = Side * 0.23f;
        var frame = node.Fill("Frame", Board);
        frame.AddBox(new BoxStyle { Fill = Look.Cream, Corner = corner - Board }).Hits = false;
        var window = frame.Fill("Window", Edge);
        window.Add<Mask>().Corner = corner - Board - Edge;
        asset._imageSprite = ModPicture.On(window.Fill("Picture"));
        window.Fill("Cut").Add<Seams>().Hits = false;
        asset.DetectSpriteRenderers();
        return node;
    }

    /// <summary>Painted once and cached, because a level may show the icon hundreds of times.</summary>
    private sealed class Seams : PaintedGraphic
    {
        /// <summary>
        /// The same value for each instance, as the drawing depends on nothing but its size.
        /// Anything else that changes the drawing would have to be part of this value.
        /// </summary>
        protected override object Look => typeof(Seams);
        protected override bool PaintsApart => true;

        protected override void Paint(SKCanvas canvas, float width, float height)
        {
            using var paint = new SKPaint
            {
                IsAntialias = true,
                IsStroke = true,
                StrokeWidth = Cut,
                StrokeJoin = SKStrokeJoin.Round,
            };
            // The namespace is needed because the property Look hides the class of that name here.
            paint.Color = Velmora.Look.Cream.ToSkColor(0.85f);
            // Neighbours both outline their shared seam. As all outlines are in one path, the
            // translucent stroke does not get denser there.
            using var lines = JigsawCut.Sample(3).Lines(width);
            canvas.DrawPath(lines, paint);
        }
    }
}
