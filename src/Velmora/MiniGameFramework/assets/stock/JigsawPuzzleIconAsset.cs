/*
 * Draws a puzzle's icon in layers: a board that fills the node, an inset cream frame, and the
 * picture inside the frame. Build creates them and hands the board and the picture to the asset.
 * ProcessConfig then applies the configured colour and image, and needs config to be set.
 */
namespace Velmora;

public sealed class JigsawPuzzleIconConfig : MinigameAssetConfig
{
    public IModImage? modImage;
    public Rgba boardColor = Rgba.White;
}

/// <summary>The icon of a jigsaw puzzle: its picture on the colour of its board.</summary>
public sealed class JigsawPuzzleIconAsset : ConfigurableMinigameAsset<JigsawPuzzleIconConfig>
{
    private Box _bgSprite = null!;
    private ModPicture _imageSprite = null!;

    public override async Task ProcessConfig()
    {
        _bgSprite.Style = _bgSprite.Style with { Fill = config!.boardColor };
        // The board already has its colour while this waits for the picture.
        await _imageSprite.Show(config.modImage);
        await base.ProcessConfig();
    }

    [Template(nameof(JigsawPuzzleIconAsset))]
    private static Node Build()
    {
        var node = PictureAsset.Square(out JigsawPuzzleIconAsset asset);
        asset._bgSprite = node.Fill("Board").Dress(new BoxStyle { Fill = Rgba.White });
        asset._bgSprite.Hits = false;
        var frame = node.Fill("Frame", 26);
        frame.Dress(new BoxStyle { Fill = Look.Cream, Corner = 8 }).Hits = false;
        asset._imageSprite = ModPicture.On(frame.Fill("Picture", 6));
        asset.DetectSpriteRenderers();
        return node;
    }
}
