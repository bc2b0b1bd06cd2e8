/*
 * Puts together the board of the sheep counting game and supplies its four sheep pictures.
 * BuildController creates MG_Counting and hands it the grid and the check mark, which the game
 * uses without null checks, so both must be set before it starts.
 */
namespace Velmora;

public sealed class CountingTemplate : MinigameAssetLocation
{
    public override string key => "counting";

    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_Counting();

    public override Node BuildController()
    {
        var board = GameBoard.New(key);
        board.Fill("Meadow").Add<Meadow>();
        var game = board.Add<MG_Counting>();
        game.grid = MG_GridSizer.On(board.Put("Sheep", 15, 196, 720, GameBoard.Bottom - 196), ratio: 0, spacing: 0.02f);
        game.answerCelebrationWG = AnswerCelebrationWG.New(board);
        return board;
    }

    [Template("Kawaii_sheep001")]
    private static Node Sheep()
    {
        // LivingSheep lets this sheep show poses; the other three are plain pictures.
        var sheep = PictureAsset.New("sheep/stand");
        sheep.Add<LivingSheep>();
        return sheep;
    }

    [Template("Kawaii_sheep002")]
    private static Node RoseSheep() => PictureAsset.New("sheep/stand-rose");

    [Template("Kawaii_sheep003")]
    private static Node GoldSheep() => PictureAsset.New("sheep/stand-gold");

    [Template("Kawaii_sheep004")]
    private static Node NightSheep() => PictureAsset.New("sheep/stand-night");
}
