namespace Velmora;

public sealed class RotatorTemplate : MinigameAssetLocation
{
    private const float X = 375,
        Y = 892,
        Ring = 738,
        Disc = 1150,
        Arrow = 580,
        ArrowHeight = 181;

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
            board.Sprite("rotator/arrow", X - Arrow / 2, 380, Arrow, ArrowHeight).Node,
            board.Sprite("rotator/arrow", X - Arrow / 2, 1240, Arrow, ArrowHeight).Node,
        ];
        game.arrows[1].Angle = 180;
        game.answerTilesContainer = board.Put("Ring", X - Ring / 2, Y - Ring / 2, Ring, Ring);
        game.questionTile = RotatorTile.New(game.answerTilesContainer, "Question");
        return board;
    }
}

public sealed class ModPanelBuilder_rotator : ThemeModPanelBuilder<MG_rotator.rotatorConfig, MG_rotator.IModData>
{
    protected override string GroundTitle => "Background";
}
