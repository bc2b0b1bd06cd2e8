/*
 * Builds the rotator board: BuildController centres turntable, rays, hub, arrows and ring on one
 * point and hands the nodes that change during play to MG_rotator through its fields. The ring
 * must exist before the question tile, which becomes its child. The panel builder ties the game's
 * config and mod data to the theme panel.
 */
namespace Velmora;

public sealed class RotatorTemplate : MinigameAssetLocation
{
    /// <summary>
    /// X and Y are the shared centre, from which parts subtract half their size; the turntable
    /// therefore starts at x = 375 - 645 = -270.
    /// </summary>
    private const float X = 375,
        Y = 880,
        RingWidth = 714,
        RingHeight = 1250,
        Disc = 1290,
        Hub = 408,
        Lip = 8,
        Arrows = 400;

    private static readonly BoxStyle Middle = new()
    {
        Fill = "#1F6CA8",
        Corner = Hub / 2,
        Lip = Lip,
        LipColor = "#14487A",
    };

    public override string key => "rotator";

    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_rotator();

    public override Node BuildController()
    {
        var board = GameBoard.New(key);
        var game = board.Add<MG_rotator>();
        board.Sprite("rotator/turntable", X - Disc / 2, Y - Disc / 2, Disc, Disc);
        game.table = board.Sprite("rotator/rays", X - Disc / 2, Y - Disc / 2 - Lip, Disc, Disc).Node;
        board.Put("Hub", X - Hub / 2, Y - Hub / 2 - Lip, Hub, Hub + Lip).AddBox(Middle).Hits = false;
        game.arrows = board.Sprite("rotator/arrows", X - Arrows / 2, Y - Arrows / 2, Arrows, Arrows).Node;
        game.answerTilesContainer = board.Put("Ring", X - RingWidth / 2, Y - RingHeight / 2, RingWidth, RingHeight);
        game.questionTile = RotatorTile.New(game.answerTilesContainer, "Question", isRound: true);
        game.koala = Spectator.On(board, "koala", 88, 1540);
        return board;
    }
}

public sealed class ModPanelBuilder_rotator : ThemeModPanelBuilder<MG_rotator.rotatorConfig, MG_rotator.IModData>
{
    protected override bool PreviewsWholeBoard => true;

    protected override string GroundTitle => "Background";
}
