namespace Velmora;

public sealed class RotatorTemplate : MinigameAssetLocation
{
    private const float X = 375,
        Y = 880,
        RingWidth = 742,
        RingHeight = 1010,
        Disc = 1290,
        Arrow = 640,
        ArrowHeight = 200;

    public override string key => "rotator";

    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_rotator();

    public override Node BuildController()
    {
        var board = GameBoard.New(key, out var background);
        var game = board.Add<MG_rotator>();
        game._bgGradient = background;
        board.Sprite("rotator/turntable", X - Disc / 2, Y - Disc / 2, Disc, Disc);
        game.arrows =
        [
            board.Sprite("rotator/arrow", X - Arrow / 2, 264, Arrow, ArrowHeight).Node,
            board.Sprite("rotator/arrow", X - Arrow / 2, 1290, Arrow, ArrowHeight).Node,
        ];
        game.arrows[1].Angle = 180;
        game.answerTilesContainer = board.Put("Ring", X - RingWidth / 2, Y - RingHeight / 2, RingWidth, RingHeight);
        game.questionTile = RotatorTile.New(game.answerTilesContainer, "Question");
        return board;
    }
}

public sealed class ModPanelBuilder_rotator : ThemeModPanelBuilder<MG_rotator.rotatorConfig, MG_rotator.IModData>
{
    protected override string GroundTitle => "Background";
}
