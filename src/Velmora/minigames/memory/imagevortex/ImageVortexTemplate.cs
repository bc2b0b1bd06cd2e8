/*
 * Builds the board of the picture game: a turning vortex in the background, an empty grid, and
 * hidden templates for a slot and a card. MG_whatsNew clones one slot per grid cell at the start
 * and one card per new picture, then moves the cards between the plates of the slots. It finds the
 * inner nodes by name ("Place", "Plate", "Face/Item"), so those names must not change here alone.
 */
namespace Velmora;

public sealed class ImageVortexTemplate : MinigameAssetLocation
{
    /// <summary>Corner radius that makes plates of any size round.</summary>
    private const float Round = 400;

    private static readonly BoxStyle Empty = new()
    {
        Fill = Rgba.White.WithAlpha(0.1f),
        Corner = Round,
        Border = 4,
        BorderColor = Rgba.White.WithAlpha(0.26f),
    };

    public override string key => "imagevortex";

    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_whatsNew();

    public override Node BuildController()
    {
        var board = GameBoard.New(key, out var background);
        background.HasRays = false;
        var game = board.Add<MG_whatsNew>();
        // Larger than the screen on all sides, so that no edge shows while it turns.
        game.vortex = background.Node.Put("Vortex", -785, -466, 2320, 2320);
        var art = game.vortex.Add<SpritePicture>();
        (art.Key, art.Hits) = ("backgrounds/vortex", false);
        game._mgGridSizer = MG_GridSizer.On(board.Put("Plates", 25, 240, 700, 1266), ratio: 0, spacing: 0.03f);
        game._mgGridSizer.Node.Add<PreviewEnd>().Shrinks = true;

        var slot = game.slotTemplate = new Node("Slot", board) { On = false };
        // Two layers, because the game shifts Place to lower a column, while Plate keeps its
        // aspect inside it and becomes the parent of the card.
        var plate = slot.Fill("Place").Fill("Plate");
        plate.Add<FitAspect>();
        plate.AddBox(Empty).Hits = false;

        var card = game.buttonTemplate = new Node("Card", board) { On = false };
        card.Box.Size = new(224, 224);
        RaisedButton.On(card, ButtonKind.Light, "", TextStyle.Hero, null, 12, Round).Click.PressScale = 1.03f;
        var item = card.Find("Face")!.Fill("Item", 16);
        item.Box.InsetMin += new System.Numerics.Vector2(0, 10);
        return board;
    }
}

public sealed class ModPanelBuilder_whatsNew : ThemeModPanelBuilder<MG_whatsNew.whatsNewConfig, MG_whatsNew.IModData>
{
    /// <summary>
    /// Each question adds one picture to the first, so five questions need six different ones.
    /// </summary>
    protected override int MinItems => _moddedConfig.MaxCards;

    protected override AssetCollectionList.Style Style => AssetCollectionList.Style.Card;
}
