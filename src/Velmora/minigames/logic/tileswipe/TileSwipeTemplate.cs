/*
 * Builds the board of the swipe puzzle and hands its nodes to the fields of MG_tileSwipe, which
 * finds nothing by name here. The goal sits in a small well at the top, and the playing field
 * below it stacks track, tiles and arrow in that order.
 */
namespace Velmora;

public sealed class TileSwipeTemplate : MinigameAssetLocation
{
    private static readonly BoxStyle Well = new() { Fill = ((Rgba)"#43107A").WithAlpha(0.42f), Corner = 44 };

    public override string key => "tileswipe";

    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_tileswipe();

    public override Node BuildController()
    {
        var board = GameBoard.New(key);
        var game = board.Add<MG_tileSwipe>();
        game.particlesBurst = board.AddBurst();
        var sample = board.Put("Goal", 139, 250, 472, 472);
        sample.AddBox(Well).Hits = false;
        game._goalDisplay = sample.Fill("Cells", 22);
        game._gridRoot = board.Put("Field", 25, 804, 700, 700);
        game._gridRoot.AddBox(Well).Hits = false;
        game.fox = Spectator.On(board, "fox", 72, 804);
        // The mask hides tiles outside the field.
        game._gridRoot.Add<Mask>().Corner = 44;
        // The track covers the middle third of the 700 high field, from 234 to 466, and the arrow
        // is centred on the same line at 350.
        game.track = game._gridRoot.Put("Track", 0, 234, 700, 232);
        game.track.AddBox(new BoxStyle { Fill = Rgba.White.WithAlpha(0.22f) }).Hits = false;
        game._playerGrid = game._gridRoot.Fill("Tiles", 8);
        game.arrow = game._gridRoot.Put("Arrow", 130, 286, 440, 128);
        // The dark copy goes in first and 12 lower, so it shows as a rim below the white one.
        Arrow(game.arrow, "#4B2A78", 12);
        Arrow(game.arrow, Rgba.White, 0);
        // The default vector is zero, so both stay invisible until they are scaled up.
        game.track.Scale = game.arrow.Scale = default;
        sample.Add<PreviewSide>();
        game._gridRoot.Add<PreviewSide>();
        game._scoreBubbleTarget = board.Put("Points", 668, 560, 0, 0);
        return board;
    }

    private static void Arrow(Node parent, Rgba color, float down)
    {
        var shape = parent.Put("Shape", 0, down, 440, 128).Add<Shape>();
        // Points are shares of the 440 by 128 box: the head begins at 0.62 of the width and its
        // tip is at (1, 0.5).
        shape.Outline = Shape.Polygon(
            new(0, 0.34f),
            new(0.62f, 0.34f),
            new(0.62f, 0.04f),
            new(1, 0.5f),
            new(0.62f, 0.96f),
            new(0.62f, 0.66f),
            new(0, 0.66f)
        );
        (shape.Color, shape.BorderColor, shape.Border, shape.Hits) = (color, color, 22, false);
    }
}

public sealed class ModPanelBuilder_tileswipe : BackgroundModPanelBuilder<MG_tileSwipe.TileSwipeConfig, MG_tileSwipe.IModData>;
