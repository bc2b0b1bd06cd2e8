/*
 * Stacks the layers of the game from back to front: backdrop for taps, discs, paint, outlines.
 * MG_background fills the two circle layers later and drives the paint.
 */
namespace Velmora;

/// <summary>Builds the game with the key "background", in which players remember coloured circles.</summary>
public sealed class BackgroundTemplate : MinigameAssetLocation
{
    public override string key => "background";

    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_background();

    public override Node BuildController()
    {
        var board = GameBoard.New(key, out var background);
        board.AddFairView(view: FarView.Carousel);
        var game = board.Add<MG_background>();
        game.backdrop = board.Fill("Backdrop").Add<ClickReaction>();
        game.backdrop.Node.Add<TapArea>();
        (game.backdrop.PulseOnClick, game.backdrop.ClickSound) = (false, "");
        game.discs = Circles("Discs");
        // Add the paint between the two circle layers, so that it can cover the discs but not the
        // outlines.
        game.background = ColorPour.New(board);
        game.outlines = Circles("Outlines");
        return board;

        Node Circles(string name)
        {
            // Both layers get the same box, so a cell lies at the same spot in each. Starting at
            // 248, the height ends it at GameBoard.Bottom.
            var circles = board.Put(name, 25, 248, Look.Content, GameBoard.Bottom - 248);
            circles.Add<PreviewEnd>().Shrinks = true;
            return circles;
        }
    }
}

public sealed class ModPanelBuilder_background : BackgroundModPanelBuilder<MG_background.BackgroundConfig, MG_background.IModData>;
