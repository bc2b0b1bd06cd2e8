namespace Velmora;

public sealed class CountingTemplate : MinigameAssetLocation
{
    public override string key => "counting";

    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_Counting();

    public override Node BuildController()
    {
        var board = GameBoard.New(key, out var background);
        var game = board.Add<MG_Counting>();
        game._bgGradient = background;
        game.grid = MG_GridSizer.On(
            board.Put("Sheep", 25, GameBoard.Top - 40, 700, GameBoard.Bottom - GameBoard.Top + 30),
            ratio: 0,
            spacing: 0.04f
        );
        game.answerCelebrationWG = AnswerCelebrationWG.New(board);
        return board;
    }

    [Template("Kawaii_sheep001")] private static Node Sheep() => PictureAsset.New("sheep/stand");
    [Template("Kawaii_sheep002")] private static Node RoseSheep() => PictureAsset.New("sheep/stand-rose");
    [Template("Kawaii_sheep003")] private static Node GoldSheep() => PictureAsset.New("sheep/stand-gold");
    [Template("Kawaii_sheep004")] private static Node NightSheep() => PictureAsset.New("sheep/stand-night");
}
