namespace Velmora;

public sealed class Reflex2Template : MinigameAssetLocation
{
    public override string key => "reflex2";

    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_Reflex2();

    public override Node BuildController()
    {
        var board = GameBoard.New(key);
        var game = board.Add<MG_reflex2>();
        game.questionLBL = board.AddPaper("Top", 65, 372, 620, 272, 4, 210);
        game.twins = [Onlooker.On(board, "penguin", 287, 380), Onlooker.On(board, "penguin", 463, 368)];
        game.Answers = board.AddAnswers(25, 690, 700, GameBoard.Bottom - 690, Reflex2Questions.Tiles);
        foreach (var tile in game.Answers.Tiles)
            tile.Label.Size = 190;
        game.worths = game
            .Answers.Tiles.Select(tile => tile.Face.PutLow("Worth", 130, 10).Write("", TextStyle.Hero.At(100), Align.Middle).Tone(Look.Ink))
            .ToArray();
        return board;
    }
}

public sealed class ModPanelBuilder_Reflex2 : BackgroundModPanelBuilder<MG_reflex2.Reflex2Config, MG_reflex2.IModData>;
